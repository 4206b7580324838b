/** A unit of a document that is a link as a whole: a tap lights it up and counts as its click. */
import { type Class, defineMixin, mix } from "../../core/classes";
import type { Obj } from "../../core/Obj";
import type { DomEvent } from "../_HasMarkup";
import { _TouchGestures } from "../touch/_TouchGestures";
import type { Widget } from "../Widget";
import { _TapsClick } from "./_TapsClick";

/** Milliseconds that a touched link stays lit, and that its light takes to fade (as the style sheet has it). */
const FLASH_TIME = 200;
const FADE_TIME = 250;

/** Lights up the node, which a click of the widget follows. Answers the light: it covers the node around it. */
export function flashLink(widget: Obj, node: HTMLElement): HTMLElement {
  const light = document.createElement("div");
  light.className = "activeLink on";
  node.append(light);
  widget.later(() => light.classList.remove("on"), { after: FLASH_TIME });
  widget.later(() => light.remove(), { after: FLASH_TIME + FADE_TIME });
  return light;
}

export const _IsTouchLink = defineMixin(
  "zorvquib.android.ui._IsTouchLink",
  <S extends Class<Widget & { linkEnabled?: boolean }>>(Super: S) =>
    class extends mix(Super, _TouchGestures, _TapsClick) {
      override _ontouchend(event: DomEvent): boolean | void {
        const { domNode } = this;
        // The page may have turned under the finger, or something within the unit has used the touch.
        if (!domNode || this.linkEnabled === false || event.e.handled || !this._isTap?.(event.e)) return;
        flashLink(this, domNode);
        return super._ontouchend(event);
      }
    },
);
