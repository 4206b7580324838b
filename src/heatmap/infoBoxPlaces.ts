/** Finds the place of the info box: beside the framed rectangle, above or below it, else over it. */
import type { Point } from "../widgets/dom";
import type { Rect } from "./rectangles";

type Size = Pick<Rect, "w" | "h">;

export interface InfoBoxSetting {
  /** The frame on the page, without and with its borders. */
  inside: Rect;
  frame: Rect;
  text: Size;
  /** Pixels from the text to the tip of the triangle. */
  reach: number;
  page: Size;
}

export interface InfoBoxPlaces {
  tooltip: Point;
  /** On a corner of the frame that the text leaves free. */
  deleteButton: Point;
  /** Absent where the text covers the rectangle. */
  triangle?: Point;
}

/** Pixels between a text that covers its rectangle and the edges of the page. */
const MARGIN = 10;

/** Where a length around a middle begins. It may be moved to fit into the page, or else it must fit as it is. */
function startAround(middle: number, length: number, page: number, canMove: boolean): number | undefined {
  const half = length >> 1;
  if (!canMove) return middle - half > 0 && middle + half < page ? middle - length / 2 : undefined;
  if (length + 2 * MARGIN > page) return undefined;
  return Math.min(Math.max(middle - length / 2, MARGIN), page - MARGIN - length);
}

function placeAt({ inside, frame, text, reach, page }: InfoBoxSetting, canMove: boolean): InfoBoxPlaces | undefined {
  const { w, h } = text;
  const x = frame.x + (frame.w >> 1);
  const y = frame.y + (frame.h >> 1);
  const top = startAround(y, h, page.h, canMove);
  if (top !== undefined) {
    const before = frame.x - reach;
    const after = frame.x + frame.w + reach;
    const isBefore = before >= w;
    if (isBefore || after + w <= page.w) {
      return {
        triangle: { x: isBefore ? before : after, y },
        tooltip: { x: isBefore ? before - w : after, y: top },
        deleteButton: { x: isBefore ? inside.x + inside.w : inside.x, y: inside.y },
      };
    }
  }
  const left = startAround(x, w, page.w, canMove);
  if (left === undefined) return undefined;
  const above = frame.y - reach;
  const below = frame.y + frame.h + reach;
  const isAbove = above >= h;
  if (!isAbove && below + h > page.h) return undefined;
  return {
    triangle: { x, y: isAbove ? above : below },
    tooltip: { x: left, y: isAbove ? above - h : below },
    deleteButton: { x: inside.x, y: isAbove ? inside.y + inside.h : inside.y },
  };
}

export function placeInfoBox(setting: InfoBoxSetting): InfoBoxPlaces {
  const { inside, frame, text } = setting;
  const places = placeAt(setting, false);
  if (places) return places;
  const x = frame.x + (frame.w >> 1);
  const y = frame.y + (frame.h >> 1);
  const over = placeAt({ ...setting, frame: { x, y, w: 0, h: 0 }, reach: 0 }, true);
  if (over) return { ...over, triangle: undefined };
  return { tooltip: { x: x - text.w / 2, y: y - text.h / 2 }, deleteButton: { x: inside.x, y: inside.y } };
}
