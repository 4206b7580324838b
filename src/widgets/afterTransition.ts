import type { Obj } from "../core/Obj";
import { css } from "./css";

/** Milliseconds by which a transition may end late. */
const LATE = 100;

const longest = (times: string): number =>
  Math.max(...times.split(",").map((time) => Number.parseFloat(time) * (time.endsWith("ms") ? 1 : 1000)));

/**
 * Runs the work once, on the widget, when the element's transition has ended. To be called when the new style is set: a
 * timer stands behind it, since an element that is hidden or doesn't change has no transition. With `survivesUnrender`
 * the work is done although the widget is out of the page by then. Answers what stops it.
 */
export function afterTransition<W extends Obj>(
  widget: W,
  node: Element,
  work: (this: W) => void,
  survivesUnrender?: boolean,
): () => void {
  const { transitionDuration, transitionDelay } = getComputedStyle(node);
  let isOver = false;
  const run = () => {
    if (isOver) return;
    stop();
    work.call(widget);
  };
  const time = longest(transitionDuration) + longest(transitionDelay);
  const stopTimer = widget.later(run, { after: time ? time + LATE : 0, survivesUnrender });
  const stop = () => {
    isOver = true;
    stopTimer();
  };
  css.onTransitionEnd(node, run);
  return stop;
}
