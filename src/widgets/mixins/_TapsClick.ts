/**
 * Lets a finger click a widget that is made for the mouse: in a touch app its hook for "click" hears the end of every
 * touch instead. A tap becomes the widget's event "click", with all its handlers. Boxes to tick change only once the
 * touch is over: there the browser's own click is the event.
 */
import { type Class, defineMixin } from "../../core/classes";
import type { DomEvent } from "../_HasMarkup";
import { isTouchApp } from "../template";
import { followTaps, takeTap } from "../touch/taps";
import type { Widget } from "../Widget";

/** Whether it is an input that a click changes, or the label of one, which passes its clicks on. */
function isTicked(target: Element): boolean {
  const input = target.closest("label")?.control ?? target;
  return input instanceof HTMLInputElement && /^(checkbox|radio|image)$/.test(input.type);
}

export const _TapsClick = defineMixin(
  "zorvquib._TapsClick",
  <S extends Class<Widget>>(Super: S) =>
    class extends Super {
      _isTap?: (event: TouchEvent) => boolean;

      override postBuildRendering(): boolean | void {
        const node = this.domNode;
        if (node && isTouchApp()) {
          this._isTap = followTaps(node);
          node.addEventListener("click", (event) => {
            const target = event.target as Element;
            if (target.nodeName === "INPUT" && isTicked(target)) this.captureDomEvent("click", window, event);
          });
        }
        return super.postBuildRendering();
      }

      _ontouchend(event: DomEvent): boolean | void {
        if (!this._isTap?.(event.e) || isTicked(event.getTarget())) return;
        takeTap(event.e);
        return this.runHandlers("click", event);
      }
    },
);
