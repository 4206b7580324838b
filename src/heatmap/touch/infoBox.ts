/**
 * The box that tells about a rectangle. It lies over the page, outside the widget's element, since it may be larger than
 * the room beside the rectangle.
 */

import { plainPixel } from "../../core/density";
import { dom, type Point } from "../../widgets/dom";
import type { Rect } from "../layout/rectangles";

/** Pixels between a text that covers its rectangle and the edges of the page. */
const MARGIN = 10 * plainPixel();

export interface InfoBoxParts {
  infoBox: HTMLElement;
  /** The frame around the rectangle. */
  highlightBox: HTMLElement;
  shadowBox: HTMLElement;
  /** Points from the text to the rectangle: a square on its corner, with its middle where it is placed. */
  triBox: HTMLElement;
  tooltipBox: HTMLElement;
  deleteButton: HTMLElement;
  /** Invisible, over the text. */
  shelter: HTMLElement;
}

const CLASSES = {
  highlightBox: "heatmap-highlight-box heatmap-round-corner",
  shadowBox: "heatmap-shadow-box heatmap-round-corner",
  triBox: "heatmap-triangle",
  tooltipBox: "heatmap-tooltip-box heatmap-round-corner",
  deleteButton: "heatmap-delete-button",
  shelter: "heatmap-tooltip-shelter heatmap-round-corner",
};

/** Makes the box, hidden, and puts it into the page. Touches that start on it reach the target. */
export function makeInfoBox(widgetId: string, frameWidth: number, target: HTMLElement): InfoBoxParts {
  const parts = Object.fromEntries(
    Object.entries(CLASSES).map(([name, className]) => [
      name,
      Object.assign(document.createElement("div"), { className }),
    ]),
  );
  const infoBox = document.createElement("div");
  infoBox.id = `${widgetId}-infobox`;
  infoBox.className = "heatmap-infobox";
  infoBox.style.display = "none";
  infoBox.append(...Object.values(parts));
  const { highlightBox, tooltipBox } = parts as unknown as InfoBoxParts;
  highlightBox.style.borderWidth = `${frameWidth}px`;
  const { clientWidth, clientHeight } = document.body;
  Object.assign(tooltipBox.style, {
    maxWidth: `${clientWidth - 2 * MARGIN}px`,
    maxHeight: `${clientHeight - 2 * MARGIN}px`,
  });

  const wrapper = document.createElement("div");
  wrapper.style.cssText = "position:absolute;top:0;left:0";
  wrapper.append(infoBox);
  forwardTouchEvents(wrapper, target);
  document.body.append(wrapper);
  return { infoBox, ...parts } as unknown as InfoBoxParts;
}

/** Hands the start of every touch on. What follows it reaches the gestures by way of the window. */
function forwardTouchEvents(wrapper: HTMLElement, target: HTMLElement): void {
  dom.attachEvent(wrapper, dom.TOUCHSTART, (event) => target.dispatchEvent(new event.constructor(event.type, event)));
}

// Its place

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

/** Around the middle, but not beyond the edges of the page. */
const startInside = (middle: number, length: number, page: number) =>
  Math.max(Math.min(middle - length / 2, page - length), 0);

/** Finds the place of the info box: beside the framed rectangle, above or below it, else over it. */
export function placeInfoBox(setting: InfoBoxSetting): InfoBoxPlaces {
  const { inside, frame, text, page } = setting;
  const places = placeAt(setting, false);
  if (places) return places;
  const x = frame.x + (frame.w >> 1);
  const y = frame.y + (frame.h >> 1);
  const over = placeAt({ ...setting, frame: { x, y, w: 0, h: 0 }, reach: 0 }, true);
  if (over) return { ...over, triangle: undefined };
  return {
    tooltip: { x: startInside(x, text.w, page.w), y: startInside(y, text.h, page.h) },
    deleteButton: { x: inside.x, y: inside.y },
  };
}
