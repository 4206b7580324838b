/** Keeps the page still under a finger, but for the elements that the page itself scrolls. */
import { dom } from "../dom";

const config = (globalThis as any).zorvConfig as { allowDefaultTouches?: boolean } | undefined;
const allowedAtLoad = config?.allowDefaultTouches;

/** The scroll nodes of widgets with own bars or the platform's, and text areas. The style sheet keeps them apart. */
const SCROLL_NODES = ".zorvquib-scrollNode, .zorvquib-sb-show-default, textarea";

/** False stops the page's own panning and zooming; true brings back what the page was loaded with. */
export function restoreDefaultTouches(flag: boolean): void {
  if (config) config.allowDefaultTouches = flag && allowedAtLoad;
}

/** Whether the page scrolls something under a finger that went down on the target and moves along the axis. */
export function isScrolledByPage(target: any, axis?: "x" | "y"): boolean {
  for (let at = target?.closest?.(SCROLL_NODES); at; at = at.parentElement?.closest(SCROLL_NODES)) {
    const { overflowX, overflowY } = getComputedStyle(at);
    if (axis !== "x" && overflowY !== "hidden" && at.scrollHeight > at.clientHeight) return true;
    if (axis !== "y" && overflowX !== "hidden" && at.scrollWidth > at.clientWidth) return true;
  }
  return false;
}

/** Whether the moves of this touch are left to the page. Asked once: an event for every frame must not measure it. */
let isLeft: boolean | undefined;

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
