/** Colours and outlines of shapes on a canvas. */

import { plainPixel } from "../../core/density";
import { color as colors } from "../../core/util/color";
import type { Ring } from "../geometry";

const { hex2rgb } = colors;

/** The colour with another opacity. A text that is no colour of these kinds stays. */
export function colorWithOpacity(color: string | null | undefined, opacity: number): string | undefined {
  if (!color) return undefined;
  const [, inner] = /^rgba?\((.*)\)$/i.exec(color) ?? [];
  if (inner !== undefined) return `RGBA(${inner.split(",").slice(0, 3).join(",")},${opacity})`;
  const [, digits] = /^#([\da-f]{3}|[\da-f]{6})$/i.exec(color) ?? [];
  if (!digits) return color;
  return `RGBA(${hex2rgb(digits).join(",")},${opacity})`;
}

function traceRing(context: CanvasRenderingContext2D, ring: Ring, left: number, top: number): void {
  context.moveTo(ring[0]! + left, ring[1]! + top);
  for (let at = 2; at + 1 < ring.length; at += 2) context.lineTo(ring[at]! + left, ring[at + 1]! + top);
  context.closePath();
}

export interface Look {
  fill?: string;
  stroke?: string;
  line: number;
}

export function fillPolygonRings(
  context: CanvasRenderingContext2D,
  rings: readonly Ring[] | undefined,
  [left, top]: readonly [left: number, top: number],
  { fill, stroke, line }: Look,
): void {
  context.fillStyle = fill ?? "RGBA(0,0,0,0)";
  context.strokeStyle = stroke ?? "RGBA(0,0,0,0)";
  context.lineWidth = line;
  // Thick lines would have spikes at sharp corners of a coast.
  context.lineJoin = "round";
  for (const ring of rings ?? []) {
    context.beginPath();
    traceRing(context, ring, left, top);
    context.fill();
    context.stroke();
  }
}

export function clipToRings(
  context: CanvasRenderingContext2D,
  rings: readonly Ring[],
  left: number,
  top: number,
): void {
  context.beginPath();
  for (const ring of rings) traceRing(context, ring, left, top);
  context.clip();
}

export function drawCircle(context: CanvasRenderingContext2D, x: number, y: number, r: number, look: Look): void {
  context.beginPath();
  context.arc(x, y, r, 0, 2 * Math.PI);
  if (look.fill) {
    context.fillStyle = look.fill;
    context.fill();
  }
  context.lineWidth = look.line;
  context.strokeStyle = look.stroke ?? "RGBA(0,0,0,0)";
  context.stroke();
}

/** Marks at the corners of a box, each a quarter of a side long. */
export function drawSelectionCorners(
  context: CanvasRenderingContext2D,
  x: number,
  y: number,
  w: number,
  h: number,
): void {
  context.beginPath();
  for (const [cx, dx] of [
    [x, 1],
    [x + w, -1],
  ] as const) {
    for (const [cy, dy] of [
      [y, 1],
      [y + h, -1],
    ] as const) {
      context.moveTo(cx + (dx * w) / 4, cy);
      context.lineTo(cx, cy);
      context.lineTo(cx, cy + (dy * h) / 4);
    }
  }
  context.strokeStyle = "#FFF";
  context.lineWidth = 2 * plainPixel();
  context.stroke();
}

/** The colour that makes a shape of one opacity look as if it had another, when it is laid over it. */
export function getNewColorForOpacityChange(
  base: string | undefined,
  isOverPicture: boolean,
  color: string,
  from: number,
  to: number,
): string | undefined {
  if (to >= from) return from + 0.0001 > 1 ? color : colorWithOpacity(color, (to - from) / (1 - from));
  if (from - 0.0001 < 0) return colorWithOpacity(color, 0);
  return colorWithOpacity(isOverPicture ? "#FFFFFF" : base || "#FFFFFF", (from - to) / from);
}
