/** What the page in the web view hears of the user. */

type Place = Pick<MouseEvent, "clientX" | "clientY" | "screenX" | "screenY">;

/** Milliseconds without a turn of the wheel after which the finger that it drags goes up. */
const WHEEL_REST = 120;
/** Pixels that a finger moves before the browser scrolls. */
const SLOP = 15;

/** What the browser itself scrolls under a finger that goes up or down, or to a side. */
function findScrolled(target: Element, isUpright: boolean): Element | undefined {
  for (let at: Element | null = target; at; at = at.parentElement) {
    const { overflowX, overflowY, touchAction } = getComputedStyle(at);
    if (touchAction === "none") return undefined;
    const room = isUpright ? at.scrollHeight - at.clientHeight : at.scrollWidth - at.clientWidth;
    if (room > 0 && /auto|scroll/.test(isUpright ? overflowY : overflowX)) return at;
  }
  return undefined;
}

/** Lets the mouse act as a finger in a page, beside the fingers of a touch screen. Its wheel drags the finger. */
export function giveFinger(page: Window & typeof globalThis): void {
  // The page looks for this member to learn whether there are touches.
  if (!("ontouchstart" in page)) (page as any).ontouchstart = null;
  /** The last press was that of a real finger: mouse events follow it that the page is to hear. */
  let isTouched = false;
  page.addEventListener("pointerdown", ({ pointerType }) => (isTouched = pointerType !== "mouse"), true);
  /** What the finger came down on; it hears the whole touch. */
  let target: EventTarget | null = null;
  let clickIsPrevented = false;
  /** Where the wheel has dragged the finger. */
  let dragged: Place | undefined;
  let rest = 0;
  /** What the mouse scrolls in the browser's place, and where it was last. */
  let scrolled: Element | undefined;
  let isUpright = false;
  let last: Place;

  /** Answers whether the page prevented what would follow. */
  function touch(type: string, { clientX, clientY, screenX, screenY }: Place, isDown: boolean): boolean {
    const { scrollX, scrollY } = page;
    const at = { clientX, clientY, screenX, screenY, pageX: clientX + scrollX, pageY: clientY + scrollY };
    const point = new page.Touch({ identifier: 1, target: target!, ...at });
    const touches = isDown ? [point] : [];
    const lists = { touches, targetTouches: touches, changedTouches: [point] };
    return !target!.dispatchEvent(new page.TouchEvent(type, { bubbles: true, cancelable: true, view: page, ...lists }));
  }

  const listen = <E extends MouseEvent>(type: string, hear: (event: E) => void) =>
    page.addEventListener(
      type,
      (event) => {
        if (!event.isTrusted || (isTouched && type !== "wheel")) return;
        if (type !== "click") event.stopImmediatePropagation();
        hear(event as E);
      },
      { capture: true, passive: false },
    );

  /** Ends what the wheel does. A finger that has come to rest throws nothing, and one that is taken away taps nothing. */
  function stopWheel(): void {
    if (!dragged) return;
    page.clearTimeout(rest);
    for (let moves = 0; moves < 2; moves++) touch("touchmove", dragged, true);
    touch("touchcancel", dragged, false);
    target = null;
    dragged = undefined;
  }

  /** Follows a move that the page has left to the browser, which scrolls nothing under a mouse. */
  function scroll(event: MouseEvent): void {
    const [left, top] = [last.clientX - event.clientX, last.clientY - event.clientY];
    if (!scrolled) {
      if (Math.hypot(left, top) < SLOP) return;
      isUpright = Math.abs(top) > Math.abs(left);
      scrolled = findScrolled(target as Element, isUpright);
    }
    last = event;
    if (!scrolled) return;
    scrolled.scrollBy(isUpright ? { top } : { left });
    page.getSelection()?.empty();
  }

  listen("mousedown", (event) => {
    if (event.button !== 0) return;
    stopWheel();
    target = event.target;
    scrolled = undefined;
    last = event;
    clickIsPrevented = touch("touchstart", event, true);
    if (clickIsPrevented) event.preventDefault();
  });
  listen("mousemove", (event) => {
    if (target && !dragged && !touch("touchmove", event, true)) scroll(event);
  });
  // The browser would go off with a picture, and the finger would never go up.
  listen("dragstart", (event) => event.preventDefault());
  listen("mouseup", (event) => {
    if (!target || dragged) return;
    clickIsPrevented = touch("touchend", event, false) || clickIsPrevented || !!scrolled;
    target = null;
  });
  listen("click", (event) => {
    if (!clickIsPrevented) return;
    event.preventDefault();
    event.stopImmediatePropagation();
  });
  listen<WheelEvent>("wheel", (event) => {
    if (target && !dragged) return;
    // A finger that has reached the edge of the screen comes down anew.
    if (dragged && !page.document.elementFromPoint(dragged.clientX, dragged.clientY)) stopWheel();
    if (!dragged) {
      dragged = event;
      target = event.target;
      touch("touchstart", dragged, true);
    }
    const { clientX, clientY, screenX, screenY } = dragged;
    dragged = { clientX: clientX - event.deltaX, clientY: clientY - event.deltaY, screenX, screenY };
    // What the browser scrolls itself it goes on scrolling.
    if (touch("touchmove", dragged, true)) event.preventDefault();
    page.clearTimeout(rest);
    rest = page.setTimeout(stopWheel, WHEEL_REST);
  });
}

/** Makes the page that of a browser on a computer, where clicks are clicks. */
export function giveMouse(page: Window & typeof globalThis): void {
  let app: any;
  Object.defineProperty(page, "zorvApp", {
    get: () => app,
    set(value) {
      app = value;
      app.isTouchApp = () => false;
    },
  });
}
