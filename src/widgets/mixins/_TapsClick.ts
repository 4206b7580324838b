/**
 * Lets a finger click a widget that is made for the mouse: in a touch app its hook for "click" hears the end of every
 * touch instead. A tap becomes the widget's event "click", with all its handlers. Boxes to tick change only once the
 * touch is over: there the browser's own click is the event.
 */
import { type Class, defineMixin } from "../../core/classes";
import type { DomEvent } from "../_HasMarkup";
import type { Point } from "../dom";
import { isTouchApp } from "../template";
import type { Widget } from "../Widget";

/** Pixels that the finger may move during a tap. */
const STILL = 10;

const pointOf = ({ changedTouches }: TouchEvent): Point => {
  const { clientX: x, clientY: y } = changedTouches[0]!;
  return { x, y };
};

/** Whether it is an input that a click changes, or the label of one, which passes its clicks on. */
function isTicked(target: Element): boolean {
  const input = target.closest("label")?.control ?? target;
  return input instanceof HTMLInputElement && /^(checkbox|radio|image)$/.test(input.type);
}

export const _TapsClick = defineMixin(
  "zorvquib._TapsClick",
  <S extends Class<Widget>>(Super: S) =>
    class extends Super {
      /** Where the last finger went down. */
      _touchedAt?: Point;

      override postBuildRendering(): boolean | void {
        const listener = (event: TouchEvent) => {
          this._touchedAt = pointOf(event);
        };
        // On the way down, so that no element inside keeps it from us.
        this.domNode?.addEventListener("touchstart", listener, { capture: true, passive: true });
        if (isTouchApp()) {
          this.domNode?.addEventListener("click", (event) => {
            const target = event.target as Element;
            if (target.nodeName === "INPUT" && isTicked(target)) this.captureDomEvent("click", window, event);
          });
        }
        return super.postBuildRendering();
      }

      _ontouchend(event: DomEvent): boolean | void {
        const from = this._touchedAt;
        const to = pointOf(event.e);
        if (!from || Math.hypot(to.x - from.x, to.y - from.y) > STILL) return;
        const target = event.getTarget() as HTMLElement;
        if (isTicked(target)) return;
        // The mouse events that the browser makes of a tap would take the focus from an input that the click shows.
        if (!target.isContentEditable && !target.closest("input, textarea, select")) event.preventDefault();
        return this.runHandlers("click", event);
      }
    },
);
