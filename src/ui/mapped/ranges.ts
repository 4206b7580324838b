/** Which items of a mapped list its scroll box shows. */
import type { ItemRange, Mapper } from "./Mapper";
import { Wrappers } from "./Wrappers";

/** How far each item lies from the start of what the scroll box scrolls. */
export function offsetsIn(mapper: Mapper, container: HTMLElement, start: number): (index: number) => number {
  const wrappers = Wrappers.of(mapper, container);
  // The list may have been hidden until now.
  wrappers.measure();
  const base = wrappers.offsetOf(0);
  return (index) => wrappers.offsetOf(index) - base + start;
}

/**
 * Narrows the range of all items down to the view, in a few steps that measure one item each. They go towards the start
 * of the view, so the range may end far behind it. With `meets`, an item at an edge counts as outside.
 */
export function probeRange(
  count: number,
  from: number,
  size: number,
  offsetOf: (index: number) => number,
  meets = false,
): ItemRange {
  let start = 0;
  let end = Math.max(count - 1, 0);
  let probe = Math.floor(count / 2);
  const steps = count ? Math.floor(Math.log(count) / Math.log(2)) : 0;
  for (let step = 1; step <= steps; step++) {
    const at = offsetOf(probe);
    if (at < from || (meets && at === from)) start = probe;
    else if (at > from + size || (meets && at === from + size)) end = probe;
    const move = Math.round(count / 2 ** (step + 1));
    probe = Math.min(Math.max(at > from ? probe - move : probe + move, 0), count - 1);
  }
  return { start, end };
}
