import { dom } from "../widgets/dom";
import type { TouchScroller } from "../widgets/touch/TouchScroller";

/** Lets the content scroll along an axis when it is longer than its room, which is what this answers. */
export function scrollContent(scroller: TouchScroller, axis: "x" | "y", length: number, room: number): boolean {
  const isLong = length > room;
  scroller.initScroller({
    origin: { x: 0, y: 0 },
    showScrollbars: isLong,
    [axis === "x" ? "hScroll" : "vScroll"]: isLong,
    offset: { [axis]: { start: 0, end: Math.max(length - room, 0) }, scrollPast: isLong },
  });
  dom.translate(scroller.scrollEl!, 0, 0, 0, "", true);
  scroller.updateScrollBars();
  return isLong;
}
