/** The sums of placing a popup beside an anchor, with a tip between them. */

import { all } from "../../core/registry";
import { dom, type Rect } from "../dom";
import { EDGE_GAP } from "./placing";

export const PLACEMENT = { AUTO: 1, FIXED: 2, ABOVE: 3, BELOW: 4, LEFT: 5, RIGHT: 6 } as const;

/** The side of the tip that points at the anchor; empty for a hidden tip. */
export type TipSide = "top" | "bottom" | "left" | "right" | "";

export interface AnchoredPlace {
  left: number;
  top: number;
  tipLeft: number;
  tipTop: number;
  tipSide: TipSide;
}

export interface AnchorQuery {
  /** In the coordinates that the popup is placed in. */
  anchor: Rect;
  boundary: { w: number; h: number };
  /** Where the boundary begins. */
  originY: number;
  popup: { w: number; h: number };
  /** How far the tip sticks out, and half its other side. */
  tipDepth: number;
  tipHalf: number;
  /** Pixels by which the popup is drawn back towards the anchor. */
  offset: number;
  placement: number;
  sidesFirst: boolean;
}

/** The widget that a popup points at; graphs have their width in `w`, where others have the widget. */
export function anchorOwner(anchor: any): any {
  if (anchor instanceof Element) return dom.findWidget(anchor);
  const { widget, w, lockInfoWinId } = anchor ?? {};
  return widget ?? (w?.id ? w : all[lockInfoWinId]);
}

/** The upper bound wins, but never puts a thing before the start. */
export const keepWithin = (value: number, low: number, high: number) =>
  Math.min(Math.max(low, value), Math.max(high, 0));

/** Keeps a popup of that length off the edges, which are `start` and `end`. */
const keepOff = (value: number, start: number, end: number, length: number) =>
  keepWithin(value, start + EDGE_GAP, end - length - EDGE_GAP);

function aboveOrBelow(query: AnchorQuery): AnchoredPlace | undefined {
  const { anchor, boundary, popup, tipDepth, tipHalf, offset, placement } = query;
  const bottom = anchor.y + anchor.h;
  const fitsAbove = anchor.y > popup.h;
  const fitsBelow = bottom + popup.h < boundary.h;
  if (anchor.x >= boundary.w || !(fitsAbove || fitsBelow)) return undefined;
  const centre = anchor.x + anchor.w / 2;
  const left = keepOff(centre - popup.w / 2, 0, boundary.w, popup.w);
  const tipLeft = keepWithin(centre, anchor.x, anchor.x + anchor.w) - tipHalf;
  if (!fitsAbove || (placement === PLACEMENT.BELOW && fitsBelow)) {
    return { left, top: bottom + tipDepth - offset, tipLeft, tipTop: bottom, tipSide: "top" };
  }
  const tipTop = anchor.y - tipDepth;
  return { left, top: tipTop - popup.h + offset, tipLeft, tipTop, tipSide: "bottom" };
}

function besides(query: AnchorQuery): AnchoredPlace | undefined {
  const { anchor, boundary, originY, popup, tipDepth, tipHalf, offset, placement } = query;
  const right = anchor.x + anchor.w;
  const fitsRight = right + popup.w < boundary.w;
  const fitsLeft = anchor.x > popup.w;
  if (anchor.y >= boundary.h || !(fitsRight || fitsLeft)) return undefined;
  const centre = anchor.y + anchor.h / 2;
  const top = keepOff(centre - popup.h / 2, originY, boundary.h, popup.h);
  const tipTop = keepWithin(centre, anchor.y, anchor.y + anchor.h) - tipHalf;
  if (fitsRight && !(placement === PLACEMENT.LEFT && fitsLeft)) {
    return { left: right + tipDepth - offset, top, tipLeft: right, tipTop, tipSide: "left" };
  }
  const tipLeft = anchor.x - tipDepth;
  return { left: tipLeft - popup.w + offset, top, tipLeft, tipTop, tipSide: "right" };
}

/** The first side with room, else the middle of the boundary without a tip. */
export function placeBeside(query: AnchorQuery): AnchoredPlace {
  const { boundary, popup, originY, sidesFirst } = query;
  const found = sidesFirst ? (besides(query) ?? aboveOrBelow(query)) : (aboveOrBelow(query) ?? besides(query));
  const place = found ?? {
    left: boundary.w / 2 - popup.w / 2,
    top: boundary.h / 2 - popup.h / 2 + originY,
    tipLeft: -1000,
    tipTop: -1000,
    tipSide: "",
  };
  // The end of one that is too large may be out of reach, but never its title.
  const top = Math.max(Math.min(place.top, originY + boundary.h - popup.h), originY);
  const hasRoomForTip = top === place.top;
  const left = Math.max(Math.min(place.left, boundary.w - popup.w), 0);
  return { ...place, left, top, tipSide: hasRoomForTip ? place.tipSide : "" };
}
