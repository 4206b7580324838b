/** The sums of placing a popup: which sides it runs over, which corners it takes instead, and where these put it. */
import { plainPixel } from "../../core/density";
import type { Rect } from "../dom";
import { type Alignment, type Corner, ENUM_CORNERS } from "./PopupConfig";

/** Pixels between the page's edge and what would run over it. */
export const EDGE_GAP = 5 * plainPixel();

const { TOP_LEFT, TOP_RIGHT, BOTTOM_RIGHT, BOTTOM_LEFT } = ENUM_CORNERS;

export const isLeft = (corner: Corner): boolean => corner === TOP_LEFT || corner === BOTTOM_LEFT;
export const isTop = (corner: Corner): boolean => corner === TOP_LEFT || corner === TOP_RIGHT;

/** Corner → the other corner of the same edge, above or below it. */
const acrossWidth: Record<Corner, Corner> = {
  [TOP_LEFT]: TOP_RIGHT,
  [TOP_RIGHT]: TOP_LEFT,
  [BOTTOM_RIGHT]: BOTTOM_LEFT,
  [BOTTOM_LEFT]: BOTTOM_RIGHT,
};
const acrossHeight: Record<Corner, Corner> = {
  [TOP_LEFT]: BOTTOM_LEFT,
  [TOP_RIGHT]: BOTTOM_RIGHT,
  [BOTTOM_RIGHT]: TOP_RIGHT,
  [BOTTOM_LEFT]: TOP_LEFT,
};

/** The sides of the page that a popup would run over. */
export interface Overflow {
  right: boolean;
  bottom: boolean;
  left: boolean;
  top: boolean;
}

type Size = Pick<Rect, "w" | "h">;

export function findOverflow({ host, popup }: Alignment, anchor: Partial<Rect>, size: Size, page: Size): Overflow {
  const { x = 0, y = 0, w = 0, h = 0 } = anchor;
  const edgeX = x + (isLeft(host) ? 0 : w);
  const edgeY = y + (isTop(host) ? 0 : h);
  return {
    right: isLeft(popup) && edgeX + size.w > page.w,
    bottom: isTop(popup) && edgeY + size.h > page.h,
    left: !isLeft(popup) && edgeX - size.w < 0,
    top: !isTop(popup) && edgeY - size.h < 0,
  };
}

/** Opens to the other side of the host on each axis that has no room. */
export function flipCorners({ host, popup }: Alignment, { right, bottom, left, top }: Overflow): Alignment {
  if (right || left) {
    host = acrossWidth[host];
    if (isLeft(popup) ? right : left) popup = acrossWidth[popup];
  }
  if (bottom || top) {
    host = acrossHeight[host];
    if (isTop(popup) ? bottom : top) popup = acrossHeight[popup];
  }
  return { host, popup };
}

const FAR_EDGE = "calc(100% + 0px)";

/** The style of a popup inside its host element that puts the popup's corner on the host's. */
export function cornerOffsets({ host, popup }: Alignment) {
  const offsets = { top: "auto", right: "auto", bottom: "auto", left: "auto" };
  if (isTop(popup)) offsets.top = isTop(host) ? "0px" : FAR_EDGE;
  else offsets.bottom = isTop(host) ? FAR_EDGE : "0px";
  if (isLeft(popup)) offsets.left = isLeft(host) ? "0px" : FAR_EDGE;
  else offsets.right = isLeft(host) ? FAR_EDGE : "0px";
  return offsets;
}
