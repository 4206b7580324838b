/** Backgrounds and simple shapes. Without a context of their own, the operations draw on the chart's base canvas. */
import { plainPixel } from "../core/density";
import { contextOf, sizeOf } from "./canvas";
import type { Chart } from "./chart";
import { rgb2rgbStr } from "./colors";

type Context = CanvasRenderingContext2D;

export const paint = (context: Context, fill: unknown): void => (fill ? context.fill() : context.stroke());

/** Runs the work and gives the context back as it was. */
export function withState(context: Context, work: () => void): void {
  context.save();
  work();
  context.restore();
}

const background = ({ formatProp }: Pick<Chart, "formatProp">) => rgb2rgbStr(formatProp.backgroundClr) || "#000000";

export function fillBackground(
  chart: Pick<Chart, "canvas" | "themeColor" | "noBackground" | "isAndroid" | "isTimeSeries" | "formatProp">,
  width = sizeOf(chart.canvas!).width,
  height = sizeOf(chart.canvas!).height,
  context = contextOf(chart.canvas!),
  alpha = 1,
): void {
  if (!context || chart.noBackground) return;
  const { themeColor } = chart;
  const fill = (style: string | CanvasGradient, opacity: number, bottom: number) => {
    context.globalAlpha = opacity;
    context.fillStyle = style;
    context.fillRect(0, 0, width, bottom);
  };
  withState(context, () => {
    if (chart.isTimeSeries) fill(background(chart), chart.formatProp.backgroundAlpha, height);
    else if (chart.isAndroid) fill(themeColor, alpha, height);
    else {
      // A shine on the upper half.
      const shine = context.createLinearGradient(0, 0, 0, height / 2);
      shine.addColorStop(0, "#fff");
      shine.addColorStop(0.1, "#fff");
      shine.addColorStop(1, themeColor);
      fill(themeColor, 1, height);
      fill(shine, 0.4, height / 2);
      fill("#fff", 0.1, height / 2);
    }
  });
}

/** The background of a time series' overview, between two lines. */
export function fillMasterChartBackground(
  chart: Pick<Chart, "masterCanvas" | "context" | "formatProp">,
  x: number,
  top: number,
  width = sizeOf(chart.masterCanvas!).width,
  height: number,
  bottom: number,
  context = chart.context!,
): void {
  withState(context, () => {
    context.globalAlpha = chart.formatProp.backgroundAlpha;
    context.fillStyle = background(chart);
    context.fillRect(0, 0, width, top + height + bottom);
    context.globalAlpha = 1;
    context.lineWidth = 1;
    context.strokeStyle = rgb2rgbStr(chart.formatProp.textClr, 0.5);
    context.beginPath();
    for (const y of [top + 0.5, top + height - 0.5]) {
      context.moveTo(x, y);
      context.lineTo(x + width, y);
    }
    context.stroke();
  });
}

export function drawRectangle(
  chart: Pick<Chart, "context">,
  x: number,
  y: number,
  width: number,
  height: number,
  fill?: unknown,
  context = chart.context!,
): void {
  if (fill) context.fillRect(x, y, width, height);
  else context.strokeRect(x, y, width, height);
}

export function drawArc(
  chart: Pick<Chart, "context">,
  x: number,
  y: number,
  radius: number,
  startAngle: number,
  endAngle: number,
  anticlockwise?: boolean,
  fill?: unknown,
  context = chart.context!,
): void {
  context.beginPath();
  context.arc(x, y, radius, startAngle, endAngle, anticlockwise);
  paint(context, fill);
}

export function drawRoundRect(
  context: Context,
  x: number,
  y: number,
  width: number,
  height: number,
  radius: number,
  fill?: unknown,
): void {
  const r = Math.min(radius, width / 2, height / 2);
  context.beginPath();
  context.moveTo(x + r, y);
  context.arcTo(x + width, y, x + width, y + height, r);
  context.arcTo(x + width, y + height, x, y + height, r);
  context.arcTo(x, y + height, x, y, r);
  context.arcTo(x, y, x + width, y, r);
  context.closePath();
  paint(context, fill);
}

/** Round on its left side and open on its right one. */
export function drawHalfRoundedRectangle(
  chart: Pick<Chart, "context">,
  x: number,
  y: number,
  width: number,
  height: number,
  radius: number,
  fill?: unknown,
  context = chart.context!,
): void {
  context.beginPath();
  context.moveTo(x + width, y);
  context.arcTo(x, y, x, y + height, radius);
  context.arcTo(x, y + height, x + width, y + height, radius);
  context.lineTo(x + width, y + height);
  paint(context, fill);
}

const DASH = 2 * plainPixel();
const GAP = 3 * plainPixel();

/** A dotted line across the plot. */
export function drawHighlightLine(
  chart: Pick<Chart, "context" | "margin" | "formatProp" | "isTimeSeries" | "chartWidth" | "getWidth">,
  y: number,
): void {
  const { margin, formatProp } = chart;
  const context = chart.context!;
  const end = chart.isTimeSeries ? chart.chartWidth! + margin.l : chart.getWidth() - margin.r;
  const dashes = Math.ceil((end - margin.l) / (DASH + GAP));
  if (dashes <= 0) return;
  withState(context, () => {
    context.globalAlpha = 1;
    context.lineWidth = plainPixel();
    context.lineCap = "round";
    context.strokeStyle = rgb2rgbStr(formatProp.textClr, 0.35);
    context.setLineDash([DASH, GAP]);
    context.beginPath();
    context.moveTo(margin.l, y);
    // The last dash is a whole one.
    context.lineTo(margin.l + dashes * (DASH + GAP) - GAP, y);
    context.stroke();
  });
}
