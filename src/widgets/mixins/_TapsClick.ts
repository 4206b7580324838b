/**
 * Lets a finger click a widget that is made for the mouse: in a touch app its hook for "click" hears the end of every
 * touch instead. A tap becomes the widget's event "click", with all its handlers.
 */
import { type Class, defineMixin } from "../../core/classes";
import type { DomEvent } from "../_HasMarkup";
import type { Point } from "../dom";
import type { Widget } from "../Widget";

/** Pixels that the finger may move during a tap. */
const STILL = 10;

const pointOf = ({ changedTouches }: TouchEvent): Point => {
  const { clientX: x, clientY: y } = changedTouches[0]!;
  return { x, y };
};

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
        return super.postBuildRendering();
      }

      _ontouchend(event: DomEvent): boolean | void {
        const from = this._touchedAt;
        const to = pointOf(event.e);
        if (!from || Math.hypot(to.x - from.x, to.y - from.y) > STILL) return;
        // The mouse events that the browser makes of a tap would take the focus from an input that the click shows.
        const target = event.getTarget() as HTMLElement;
        if (!target.isContentEditable && !target.closest("input, textarea, select")) event.preventDefault();
        return this.runHandlers("click", event);
      }
    },
);
