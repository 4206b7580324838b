/** Where values lie in a chart, and where a finger is. */
import { plainPixel } from "../core/density";
import type { Obj } from "../core/Obj";
import type { Point } from "../widgets/dom";
import { TouchScroller } from "../widgets/touch/TouchScroller";
import { sizeOf } from "./canvas";
import type { Chart, Margins, Scaled } from "./chart";

/** Pixels between the lowest value and the edge of the plot: lines have a width. */
export const INSET = 4 * plainPixel();
export const MASTER_INSET = 3 * plainPixel();

/** How many of the pixels a unit of value takes. Where the scale is a single value, everything lies at the bottom. */
export function pixelsPerUnit(scale: readonly number[], pixels: number): number {
  const range = scale.at(-1)! - scale[0]!;
  return range ? pixels / range : 0;
}

/** The y of the lowest value of a plot. */
export const plotBase = ({ canvas, margin, inset = INSET }: Pick<Chart, "canvas" | "margin" | "inset">): number =>
  sizeOf(canvas!).height - margin.b - inset;

export const masterBase = ({ masterCanvas }: Pick<Chart, "masterCanvas">, margins: Pick<Margins, "b">): number =>
  sizeOf(masterCanvas!).height - margins.b - MASTER_INSET;

const height = (value: string | number, model: Partial<Scaled> | undefined, ratio: number) =>
  (Number.parseFloat(value as string) - model!.mvalues![0]!) * ratio;

export const getYValue = (
  chart: Pick<Chart, "canvas" | "margin" | "inset" | "model" | "RTY">,
  value: string | number,
): number => plotBase(chart) - height(value, chart.model, chart.RTY);

export const getMasterYValue = (
  chart: Pick<Chart, "masterCanvas" | "model" | "MRTY">,
  value: string | number,
  margins: Pick<Margins, "b">,
): number => masterBase(chart, margins) - height(value, chart.model, chart.MRTY!);

/** The line that passes nearest to a height at a position of the data. One without a value there passes nowhere. */
export function getSeriesIndexAndYValue(
  chart: Pick<Chart, "canvas" | "margin" | "inset" | "model" | "RTY">,
  index: number,
  touchY: number,
): { y: number; si: number } {
  const nearest = { y: 0, si: 0 };
  let least = Infinity;
  chart.model!.series!.forEach(({ rv }, si) => {
    const y = getYValue(chart, rv[index]!);
    const distance = Math.abs(y - touchY);
    if (!(distance < least)) return;
    least = distance;
    Object.assign(nearest, { y, si });
  });
  return nearest;
}

/** A point of the page in pixels of the widget, however far what is around it has scrolled. */
export function getTouchXYOnWidget(
  pageX: number,
  pageY: number,
  widget: Pick<Obj, "parent"> & { offsetLeft?: number; offsetTop?: number },
): { touchX: number; touchY: number } {
  const { x, y } = TouchScroller.getScrollPositionTotals(widget.parent);
  return { touchX: pageX - widget.offsetLeft! + x, touchY: pageY - widget.offsetTop! + y };
}

export const getPointDistanceSquare = (a: Point, b: Point): number => (a.x - b.x) ** 2 + (a.y - b.y) ** 2;

const DEFAULT_GAP = 45 * plainPixel();

/** Puts a tooltip beside a point of its container, where there is room. */
export function positionTooltip(
  tooltip?: HTMLElement | null,
  point?: Point | null,
  container?: HTMLElement | null,
  gap?: number,
): void {
  if (!tooltip || !point || !container) return;
  const { offsetWidth: W, offsetHeight: H } = container;
  const { offsetWidth: w, offsetHeight: h } = tooltip;
  const { x: X, y: Y } = point;
  const g = typeof gap === "number" && !Number.isNaN(gap) ? gap : DEFAULT_GAP;
  const [isLower, isNarrower] = [h < H, w < W];
  const left = isLower && w + g < X && X - g - w;
  const right = isLower && X + g + w < W && X + g;
  const across = X > w / 2 && W - X > w / 2 && X - w / 2;
  const above = isNarrower && h + g < Y && Y - g - h;
  const below = isNarrower && Y + g + h < H && Y + g;
  const along = Y > h / 2 && H - Y > h / 2 && Y - h / 2;
  const places = [
    [left, above],
    [across, above],
    [right, above],
    [left, along],
    [left, below],
    [right, along],
    [across, below],
    [right, below],
  ] as const;
  const [x, y] = places.find((place) => place.every((side) => side !== false)) ?? [0, 0];
  tooltip.style.left = `${x}px`;
  tooltip.style.top = `${y}px`;
}
