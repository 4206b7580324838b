/** Keeps the page still under a finger, but for the elements that the page itself scrolls. */
import { plainPixel } from "../../core/density";
import { dom } from "../dom";
import type { Touch } from "./touchRecord";

const config = (globalThis as any).zorvConfig as { allowDefaultTouches?: boolean } | undefined;
const allowedAtLoad = config?.allowDefaultTouches;

/** The scroll nodes of widgets with own bars or the platform's, and text areas. The style sheet keeps them apart. */
const SCROLL_NODES = ".zorvquib-scrollNode, .zorvquib-sb-show-default, textarea";

/** False stops the page's own panning and zooming; true brings back what the page was loaded with. */
export function restoreDefaultTouches(flag: boolean): void {
  if (config) config.allowDefaultTouches = flag && allowedAtLoad;
}

/** Pixels. Slow swipes would come to a stop shortly before the end of a text. */
const NEAR_END = 4 * plainPixel();

/** `isForward` is that of a swipe; without it, whether anything scrolls there at all. */
function canScroll(at: number, end: number, isForward?: boolean): boolean {
  if (isForward === undefined) return end > 0;
  return isForward ? at < end - NEAR_END : at > NEAR_END;
}

/** Whether the page scrolls something under a finger that went down on the target. What can't go on that way leaves a swipe. */
export function isScrolledByPage(target: any, { isVertical, direction }: Partial<Touch> = {}): boolean {
  for (let at = target?.closest?.(SCROLL_NODES); at; at = at.parentElement?.closest(SCROLL_NODES)) {
    const { overflowX, overflowY } = getComputedStyle(at);
    const [right, bottom] = [at.scrollWidth - at.clientWidth, at.scrollHeight - at.clientHeight];
    if (isVertical !== false && overflowY !== "hidden" && canScroll(at.scrollTop, bottom, direction?.y)) return true;
    if (!isVertical && overflowX !== "hidden" && canScroll(at.scrollLeft, right, direction?.x)) return true;
  }
  return false;
}

/** Whether the moves of this touch are left to the page. Asked once: an event for every frame must not measure it. */
let isLeft: boolean | undefined;

/** A widget has taken the swipe: the page stays still, also when the finger turns back. */
export function takeFromPage(): void {
  isLeft = false;
}

function holdPage(event: TouchEvent): void {
  if (config?.allowDefaultTouches || !event.cancelable) return;
  const target = event.target as any;
  isLeft ??= !!target.closest?.("textarea") || isScrolledByPage(target);
  // Two fingers would zoom the page.
  if (!isLeft || event.touches.length > 1) event.preventDefault();
}

// On the window's way down, since handlers stop events on their way up. A passive listener could not hold the page.
if (dom.supportsTouches) {
  const holding = { capture: true, passive: false };
  const onStart = ({ target }: TouchEvent) => {
    isLeft = undefined;
    // A row that leaves the page under the finger goes on getting the moves, and the window no longer does.
    target?.addEventListener("touchmove", holdPage as EventListener, holding);
  };
  window.addEventListener("touchstart", onStart, { capture: true, passive: true });
  window.addEventListener("touchmove", holdPage, holding);
}
