/**
 * How a released scroller moves along one axis: it loses a fixed share of its speed every millisecond, bounces at the
 * ends of its range, and springs back from beyond them. Speeds are pixels per millisecond.
 */
import { plainPixel } from "../../core/density";

export interface ScrollRange {
  /** Lowest and highest scroll position. */
  start: number;
  end: number;
  /** More content can be fetched at the edges that `supportedEdges` names. */
  incFetch?: boolean;
  /** Bits of `IncFetchEdges`. */
  supportedEdges?: number;
  /** How far beyond an edge a fling may go while more is being fetched. */
  pageSize?: number;
}

export const IncFetchEdges = { start: 1, end: 2 } as const;

/** A fling ends below this speed, a spring-back below the other. */
const SLOWEST = 0.15 * plainPixel();
const SLOWEST_SPRING = 0.45 * plainPixel();

/** How far a speed carries in a time. */
const travel = (speed: number, time: number, friction: number): number =>
  (speed * (1 - (1 - friction) ** time)) / friction;

/** Milliseconds until the speed has fallen to the limit; below 1 when it is lower from the start. */
const timeToSlow = (limit: number, speed: number, friction: number): number =>
  Math.ceil(1 + Math.log(limit / speed) / Math.log(1 - friction));

/** The speed that, falling to the limit, covers exactly the distance. */
function springSpeed(distance: number, limit: number, friction: number): number {
  const growth = 1 / (1 - friction);
  const time = Math.log(1 - (distance * (1 - growth)) / limit) / Math.log(growth);
  return limit * growth ** (time - 1);
}

/** The nearest whole position within the range. Without a range any position will do. */
export const limit = (position: number, range?: ScrollRange): number =>
  range ? Math.min(Math.max(Math.round(position), range.start), range.end) : position;

export const isOutside = (position: number, range?: ScrollRange): boolean =>
  !!range && (position < range.start || position > range.end);

export const fetchesAt = (range: ScrollRange, edge: number): boolean =>
  !!range.incFetch && ((range.supportedEdges ?? 0) & edge) !== 0;

/** Some of the content stays in view while more is being fetched. */
function withinPage(position: number, { start, end, pageSize = Infinity }: ScrollRange): number {
  return Math.round(Math.min(Math.max(position, start - pageSize), end + pageSize));
}

interface Bounce {
  /** Milliseconds from the release to the edge. */
  since: number;
  speed: number;
  /** Way out and back. */
  distance: number;
}

/** The movement of one axis after a release. */
export class Momentum {
  isDone = false;
  /** Set in the frame in which the content hits an end and begins to bounce. */
  hasHitEdge = false;
  /** The edge at which more content is wanted, 0 for none. */
  wantsMoreAt = 0;
  private duration: number;
  /** Beyond the range at the release: the edge to go back to. */
  private backTo?: number;
  private springs = false;
  private bounce?: Bounce;

  constructor(
    private from: number,
    /** Towards the end of the range. */
    public isForward: boolean,
    private speed: number,
    range: ScrollRange,
    private friction: number,
  ) {
    let slowest = SLOWEST;
    if (isOutside(from, range)) {
      this.isForward = from < range.start;
      this.backTo = this.isForward ? range.start : range.end;
      this.springs = this.isForward || !fetchesAt(range, IncFetchEdges.end);
      if (this.springs) {
        slowest = SLOWEST_SPRING;
        this.speed = springSpeed(Math.abs(from - this.backTo), slowest, friction);
      }
    }
    this.duration = timeToSlow(slowest, this.speed, friction);
  }

  /** The position that many milliseconds after the release. The range may have changed since. */
  positionAt(elapsed: number, range: ScrollRange, bounces: boolean): number {
    this.hasHitEdge = false;
    this.wantsMoreAt = 0;
    // The last frame comes at any time; scrollers that were released together still end on the same pixel.
    const time = Math.max(Math.min(elapsed, this.duration), 0);
    if (elapsed > this.duration && !this.bounce) this.isDone = true;
    const sign = this.isForward ? 1 : -1;
    const position = this.from + sign * travel(this.speed, time, this.friction);

    if (this.backTo !== undefined) {
      const isBack = this.isForward ? position >= this.backTo : position <= this.backTo;
      if (isBack || (this.springs && this.isDone)) {
        this.isDone = true;
        return this.backTo;
      }
      if (this.springs) return Math.round(position);
      this.wantsMoreAt = IncFetchEdges.end;
      return withinPage(position, range);
    }

    const edge = this.isForward ? range.end : range.start;
    if (this.isForward ? position < edge : position > edge) return Math.round(position);
    const edgeBit = this.isForward ? IncFetchEdges.end : IncFetchEdges.start;
    if (fetchesAt(range, edgeBit)) {
      this.wantsMoreAt = edgeBit;
      return withinPage(position, range);
    }
    if (bounces) return edge + sign * this.bounceAt(elapsed, time);
    this.isDone = true;
    return edge;
  }

  /** How far the content stands beyond the edge. */
  private bounceAt(elapsed: number, time: number): number {
    const friction = 2 * this.friction;
    if (!this.bounce) {
      const speed = this.speed * (1 - this.friction) ** time;
      const distance = travel(speed, Math.max(timeToSlow(SLOWEST, speed, friction), 0), friction);
      this.bounce = { since: elapsed, speed, distance };
      this.hasHitEdge = true;
    }
    const { since, speed, distance } = this.bounce;
    const way = travel(speed, elapsed - since, friction);
    this.isDone = way >= distance;
    if (this.isDone) return 0;
    return way < distance / 2 ? way : Math.round(distance - way);
  }
}
