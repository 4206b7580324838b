/** Mouse events on widgets that take part in gestures. */
import type { DomEvent } from "../_HasMarkup";
import { dom } from "../dom";
import { isTouchCopy } from "../popup/pageListener";

/** Whether the gestures leave a mouse event to the widget: they hear touches where there are any, else the mouse. */
export const isForMouse = ({ e }: DomEvent): boolean =>
  dom.supportsTouches && !(globalThis as any).zorvApp?.isTouchApp?.() && !isTouchCopy(e);
