/** How a list moves, from one scroll event to the next. What it renders ahead of the view depends on it. */
import { now } from "../../core/root";

/** Milliseconds without a scroll event after which a list stands still. */
const REST = 150;
/** Milliseconds between two frames of a page that can't keep up. */
const LATE = 25;
const STEP = 1 / 8;

export class ScrollPace {
  /** The share of the work ahead for which a frame has time: it falls quickly when frames come late, and recovers. */
  share = 1;
  private at = 0;
  private time = 0;

  /** Milliseconds until the list can be taken to stand still. */
  get rest(): number {
    return Math.max(this.time + REST - now(), 0);
  }

  /** Takes a new scroll position and answers the way since the last one. */
  move(at: number): number {
    const way = at - this.at;
    const time = now();
    const isLate = this.rest > 0 && time - this.time > LATE;
    this.share = isLate ? this.share / 2 : Math.min(this.share + STEP, 1);
    this.at = at;
    this.time = time;
    return way;
  }
}
