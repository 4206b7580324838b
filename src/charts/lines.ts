/**
 * Lines with gaps, the areas under them and their dots. Without a context of their own, the operations draw on the
 * chart's base canvas.
 */
import { color } from "../core/util/color";
import type { Point } from "../widgets/dom";
import { clearCanvas, sizeOf } from "./canvas";
import type { Chart, Points } from "./chart";
import { rgb2rgbStr } from "./colors";
import { drawArc, paint, withState } from "./shapes";

/** Which points get dots: bits of `isDrawStartEndPoints`. */
export const POINTS = { start: 1, end: 2, inner: 4 } as const;

const AREA_OPACITY = 0.65;
const FRAME = 40;
const ANIMATION = "animateLines";

/** A point alone before a gap is a dot. */
export function drawLineSet(
  chart: Pick<Chart, "context">,
  points: Points,
  fill?: unknown,
  context = chart.context!,
): void {
  let before: Point | undefined;
  let start: Point | undefined;
  let isEmpty = true;
  for (let n = 0; n < points.length; n++) {
    const point = points[n];
    if (!point) {
      if (before && before === start) {
        context.arc(start.x, start.y, Math.max(context.lineWidth / 2, 1), 0, 2 * Math.PI);
      }
    } else if (before) context.lineTo(point.x, point.y);
    else {
      if (isEmpty) context.beginPath();
      isEmpty = false;
      context.moveTo(point.x, point.y);
      start = point;
    }
    before = point;
  }
  if (isEmpty) return;
  if (fill) context.closePath();
  paint(context, fill);
}

/** Draws the list in pieces, so that no path gets too long for the engine. */
export function drawLineSetWithSplit(
  chart: Pick<Chart, "context">,
  points: Points,
  fill: unknown,
  context: CanvasRenderingContext2D | undefined,
  size: number,
): void {
  // Neighbouring pieces share a point.
  for (let at = 0; at < points.length; at += size) drawLineSet(chart, points.slice(at, at + size + 1), fill, context);
}

/** Fills what lies between the line and its base, from one point to another, both included. */
export function drawLineArea(
  chart: Pick<Chart, "context">,
  points: Points,
  from: number,
  to: number,
  baseY: number,
  rgb: readonly (number | string)[],
  context = chart.context!,
): void {
  withState(context, () => {
    context.lineWidth = 0;
    context.fillStyle = rgb2rgbStr(rgb, 1);
    context.globalAlpha = AREA_OPACITY;
    let before: Point | undefined;
    for (let n = from; n <= to + 1; n++) {
      const point = n <= to ? points[n] : undefined;
      if (point) {
        if (!before) {
          context.beginPath();
          context.moveTo(point.x, baseY);
        }
        context.lineTo(point.x, point.y);
      } else if (before) {
        context.lineTo(before.x, baseY);
        context.closePath();
        context.fill();
      }
      before = point;
    }
  });
}

export function drawLineAreaWithSplit(
  chart: Pick<Chart, "context">,
  points: Points,
  from: number,
  to: number,
  baseY: number,
  rgb: readonly (number | string)[],
  context: CanvasRenderingContext2D | undefined,
  size: number,
): void {
  for (let at = from; at <= to; at += size) {
    drawLineArea(chart, points, at, Math.min(at + size, to), baseY, rgb, context);
  }
}

/** The y of the highest point, if there is any. */
export function getMinYPosition(points: Points, from: number, to: number): number | undefined {
  let highest: number | undefined;
  for (let n = from; n <= to; n++) {
    const y = points[n]?.y;
    if (y !== undefined && !(y >= highest!)) highest = y;
  }
  return highest;
}

/** Without a colour of its own the last dot tells whether the line has risen or fallen. */
function trendColor(first: Point, last: Point, flat: string): string {
  if (first.y === last.y) return flat;
  return first.y > last.y ? "#008000" : "#8d1616";
}

export function drawStartEndPoints(
  chart: Pick<Chart, "context" | "startEndPointRadius" | "startPointColor" | "endPointColor" | "otherPointColor">,
  points: Points,
  context = chart.context!,
  flags: number = 0,
): void {
  const [first, last] = [points[0], points.at(-1)];
  const start = chart.startPointColor || "#f0f43e";
  const drawDot = (point: Point | undefined, style: string) => {
    if (!point) return;
    context.strokeStyle = context.fillStyle = style;
    drawArc(chart, point.x, point.y, chart.startEndPointRadius, 0, 2 * Math.PI, true, true, context);
  };
  withState(context, () => {
    if (flags & POINTS.start) drawDot(first, start);
    if (flags & POINTS.end && last) drawDot(last, chart.endPointColor || trendColor(first ?? last, last, start));
    if (!(flags & POINTS.inner)) return;
    for (const point of points.slice(1, -1)) drawDot(point, chart.otherPointColor || "#663300");
  });
}

/** Fills the plot under the line, darker at its top. The list gets the lower corners of the plot. */
export function fillLinesArea(
  chart: Pick<Chart, "animationContext" | "canvas" | "margin" | "fillinColor" | "getWidth">,
  points: Points,
): void {
  const { margin, fillinColor } = chart;
  const context = chart.animationContext!;
  const { height } = sizeOf(chart.canvas!);
  const bottom = height - margin.b;
  points.push({ x: chart.getWidth() - margin.r, y: bottom }, { x: margin.l, y: bottom });
  const rgb = fillinColor ? color.hex2rgb(fillinColor).join(",") : "255,128,0";
  const gradient = context.createLinearGradient(0, 0, 0, height);
  gradient.addColorStop(0, `rgba(${rgb}, 0.8)`);
  gradient.addColorStop(0.75, `rgba(${rgb}, 0.2)`);
  context.fillStyle = gradient;
  drawLineSet({}, points, true, context);
}

export interface LineAnimation {
  /** How many frames lie before the last one. */
  rate: number;
  index?: number;
}

type Animated = Pick<Chart, "animationContext" | "animationCanvas" | "drawLabels" | "later" | "isFillLinesArea"> &
  Pick<Chart, "isDrawStartEndPoints"> &
  Parameters<typeof fillLinesArea>[0] &
  Parameters<typeof drawStartEndPoints>[0];

/** Draws the next frame of a line on its way to another one with as many points. The last frame has the labels too. */
export function animateLineSet(chart: Animated, from: Points, to: Points, state: LineAnimation): void {
  const { animationContext: context, isDrawStartEndPoints: flags } = chart;
  clearCanvas(chart.animationCanvas!);
  state.index ||= 0;
  if (state.index >= state.rate) {
    drawLineSet(chart, to, false, context);
    chart.drawLabels();
    if (chart.isFillLinesArea) fillLinesArea(chart, [...to]);
    if (flags) drawStartEndPoints(chart, to, context, flags);
    return;
  }
  const share = state.index / state.rate;
  const between = (a: number, b: number) => a + share * (b - a);
  const points = to.map((end, n) => {
    const start = from[n] ?? end;
    return end && { x: between(start!.x, end.x), y: between(start!.y, end.y) };
  });
  drawLineSet(chart, points, false, context);
  state.index++;
  chart.later(() => animateLineSet(chart, from, to, state), { after: FRAME, name: ANIMATION });
}
