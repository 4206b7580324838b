/** Places a dialog-like widget beside an anchor, inside a boundary, with a tip that points at the anchor. */

import { type Class, defineMixin } from "../../core/classes";
import { plainPixel } from "../../core/density";
import type { AnyMap } from "../../core/root";
import { dom, type Rect } from "../dom";
import type { Widget } from "../Widget";
import { keepWithin, PLACEMENT, placeBeside, type TipSide } from "./anchoring";

/** Pixels that a page with scroll bars gives them on each axis. */
const SCROLL_BAR = 15 * plainPixel();

/** The side of the tip → its border that forms the arrow. */
const ARROW_BORDER: Record<TipSide, "bottom" | "top" | "right" | "left"> = {
  "": "bottom",
  top: "bottom",
  bottom: "top",
  left: "right",
  right: "left",
};

export const _IsAnchorable = defineMixin(
  "zorvquib._IsAnchorable",
  <S extends Class<Widget & { positionDialog?(force?: boolean): void }>>(Super: S) =>
    class extends Super {
      /** The element that the popup points at. */
      anchor: any = null;
      /** The anchor's rectangle on the page, when it is not to be measured. */
      anchorPosition: Rect | null = null;
      /** The members that hold the bounding element, the element that is moved, and the tip. */
      boundaryNodeName = "curtainNode";
      popupNodeName = "editorNode";
      tipNodeName = "tipNode";
      baseTipClass = "zorvquib-Editor-tip";
      /** Pixels by which the popup is drawn back towards the anchor. */
      anchorOffset = 25;
      /** "h": beside the anchor first, "v": above or below it first. */
      anchorOrientation = "v";
      /** One of the codes of `PLACEMENT`. */
      placement: number | string = PLACEMENT.AUTO;
      /** Where a popup with fixed placement goes. */
      popPosition: { top: number; left: number } | null = null;
      tipNodeColor?: string;
      /** Runs before each placement. */
      prepareAnchor(): void {}

      hasScrollbars(): boolean {
        return (globalThis as AnyMap).zorvApp?.isTouchApp?.() !== true;
      }

      /** With `force` the anchor is measured although its rectangle was given. */
      override positionDialog(force?: boolean): void {
        this.prepareAnchor();
        if (!this.anchor) {
          super.positionDialog?.(force);
          return;
        }
        const self = this as AnyMap;
        const boundaryNode: HTMLElement = self[this.boundaryNodeName];
        const popupNode: HTMLElement = self[this.popupNodeName];
        const tipNode: HTMLElement = self[this.tipNodeName];

        // The tip is measured as it lies above or below.
        tipNode.className = `${this.baseTipClass} top`;
        const tip = [tipNode.offsetWidth, tipNode.offsetHeight];
        const boundary = dom.position(boundaryNode, true);
        const given = force ? null : this.anchorPosition;
        const anchor = given ? { ...given } : dom.position(this.anchor, true);
        const isInside = boundaryNode.contains(popupNode);
        if (isInside) {
          anchor.x -= boundary.x;
          anchor.y -= boundary.y;
        }
        const scrollBar = this.hasScrollbars() ? SCROLL_BAR : 0;
        const placement = Number.parseInt(`${this.placement}`, 10);
        const sidesFirst =
          placement === PLACEMENT.LEFT ||
          placement === PLACEMENT.RIGHT ||
          (placement === PLACEMENT.AUTO && this.anchorOrientation === "h");
        const { offsetWidth: w, offsetHeight: h } = popupNode;
        const place = placeBeside({
          anchor,
          boundary: { w: boundary.w - scrollBar, h: boundary.h - scrollBar },
          originY: isInside ? 0 : boundary.y,
          popup: { w, h },
          tipDepth: Math.min(...tip),
          tipHalf: Math.max(...tip) / 2,
          offset: this.anchorOffset,
          placement,
          sidesFirst,
        });
        if (placement === PLACEMENT.FIXED) {
          const { left, top } = { ...place, ...this.popPosition };
          // That place may be scrolled out of sight.
          const inside = { left: keepWithin(left, 0, boundary.w - w), top: keepWithin(top, 0, boundary.h - h) };
          Object.assign(place, inside, { tipLeft: -1000, tipTop: -1000, tipSide: "" });
        }

        tipNode.className = `${this.baseTipClass} ${place.tipSide || "hidden"}`;
        moveTo(tipNode, place.tipLeft, place.tipTop);
        if (this.tipNodeColor) {
          tipNode.style.borderColor = "";
          tipNode.style.setProperty(`border-${ARROW_BORDER[place.tipSide]}-color`, this.tipNodeColor);
        }
        moveTo(popupNode, place.left, place.top);
      }
    },
  { PLACEMENT },
);

function moveTo({ style }: HTMLElement, left: number, top: number): void {
  style.left = `${Math.round(left)}px`;
  style.top = `${Math.round(top)}px`;
}
