/**
 * People see the field that they are in, also where the keyboard's "Next" leads to one out of view. The browser scrolls the boxes
 * around it, even those that hide their overflow, from where no finger would bring them back: their scrollers go there instead. What
 * a scroller has moved out at the top or on the left the browser can't reach at all.
 */
import type { Point } from "../dom";

/** The events after which a box is asked. A finger that has tapped the field still has to end its click: one frame later. */
export const FIELD_EVENTS = ["scroll", "focusin"] as const;

/** What people edit in a window over the page has no focus, and shows all the same. */
export function showInScrollers(widget: any, node: Element): void {
  for (let at = widget; at; at = at.parent) at.showField?.(node);
}

/**
 * Takes back what the browser has scrolled in the box. Answers how far its content has to go instead, if at all, to be seen in the
 * frame: a box that moves together with its content is none itself. At its top, so many pixels of the frame are covered.
 */
export function takeBoxScroll(
  box: HTMLElement,
  edited?: Element,
  frame: Element = box,
  covered = 0,
): Point | undefined {
  const { scrollLeft, scrollTop } = box;
  const way = { x: scrollLeft, y: scrollTop };
  const field = edited ?? document.activeElement?.closest(":read-write");
  if (field && box.contains(field)) {
    const [at, seen] = [field.getBoundingClientRect(), frame.getBoundingClientRect()];
    way.x += distance(at.left, at.right, Math.max(seen.left, 0), Math.min(seen.right, innerWidth));
    way.y += distance(at.top, at.bottom, Math.max(seen.top + covered, 0), Math.min(seen.bottom, innerHeight));
  }
  if (scrollLeft || scrollTop) box.scrollTo(0, 0);
  return way.x || way.y ? way : undefined;
}

/** From a stretch to the part of its line that is seen. */
function distance(from: number, to: number, first: number, last: number): number {
  return from < first ? from - first : Math.max(Math.min(to - last, from - first), 0);
}
