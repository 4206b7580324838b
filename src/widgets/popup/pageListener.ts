/** Listeners of the page and the window for objects with an identity: they find the object again and end without it. */
import { all } from "../../core/registry";

/** A method of the object, by name, or a callback that runs on it. */
export type PageWork = string | ((this: any, event: any, hWin: Window) => void);

function run(object: any, work: PageWork, event: Event): void {
  if (typeof work === "string") object[work](event, window);
  else work.call(object, event, window);
}

/** Runs the work on the object for each event of that type. Answers the operation that ends it. */
export function listenFor({ id }: { id: string }, target: EventTarget, type: string, work: PageWork, capture = false) {
  const stop = () => target.removeEventListener(type, hear, capture);
  function hear(event: Event) {
    const found = all[id];
    if (found) run(found, work, event);
    else stop();
  }
  target.addEventListener(type, hear, capture);
  return stop;
}

/** Runs the work whenever the window's size changes. */
export const onWindowResize = (object: { id: string }, work: PageWork) => listenFor(object, window, "resize", work);

/** Whether the browser made the mouse event of a touch, which has been heard already. */
export const isTouchCopy = (event: any): boolean => !event.touches && !!event.sourceCapabilities?.firesTouchEvents;

/** Runs the work for each press on the page, by mouse or finger, before the pressed element hears of it. */
export function onPagePress(object: { id: string }, work: PageWork): () => void {
  const stopTouch = listenFor(object, document.body, "touchstart", work, true);
  const press = function (this: any, event: Event) {
    if (!isTouchCopy(event)) run(this, work, event);
  };
  const stopMouse = listenFor(object, document.body, "mousedown", press, true);
  return () => {
    stopTouch();
    stopMouse();
  };
}
