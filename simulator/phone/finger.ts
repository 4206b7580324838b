/** What the page in the web view hears of the user. */

/** Lets the mouse act as a finger in a page, on a computer that has no touch screen. */
export function giveFinger(page: Window & typeof globalThis): void {
  if ("ontouchstart" in page) return;
  // The page looks for this member to learn whether there are touches.
  (page as any).ontouchstart = null;
  /** What the finger came down on; it hears the whole touch. */
  let target: EventTarget | null = null;
  let clickIsPrevented = false;

  /** Answers whether the page prevented what would follow. */
  function touch(type: string, { clientX, clientY, screenX, screenY }: MouseEvent, isDown: boolean): boolean {
    const { scrollX, scrollY } = page;
    const at = { clientX, clientY, screenX, screenY, pageX: clientX + scrollX, pageY: clientY + scrollY };
    const point = new page.Touch({ identifier: 1, target: target!, ...at });
    const touches = isDown ? [point] : [];
    const lists = { touches, targetTouches: touches, changedTouches: [point] };
    return !target!.dispatchEvent(new page.TouchEvent(type, { bubbles: true, cancelable: true, view: page, ...lists }));
  }

  const listen = (type: string, hear: (event: MouseEvent) => void) =>
    page.addEventListener(
      type as "click",
      (event) => {
        if (!event.isTrusted) return;
        if (type !== "click") event.stopImmediatePropagation();
        hear(event);
      },
      { capture: true },
    );

  listen("mousedown", (event) => {
    if (event.button !== 0) return;
    target = event.target;
    clickIsPrevented = touch("touchstart", event, true);
    if (clickIsPrevented) event.preventDefault();
  });
  listen("mousemove", (event) => {
    if (target) touch("touchmove", event, true);
  });
  listen("mouseup", (event) => {
    if (!target) return;
    clickIsPrevented = touch("touchend", event, false) || clickIsPrevented;
    target = null;
  });
  listen("click", (event) => {
    if (!clickIsPrevented) return;
    event.preventDefault();
    event.stopImmediatePropagation();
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
