/** The labels of the axes: elements over the canvas, placed by the size that they have. */
import { plainPixel } from "../core/density";
import { dom } from "../widgets/dom";
import { sizeOf } from "./canvas";
import type { Chart, LabelRecord } from "./chart";
import { rgb2rgbStr } from "./colors";

export const LABEL_CLASS = "zorvquib-Chart-lbl";
export const Y_LABELS_CLASS = "zorvquib-chart-ylbl-div";

const PIXEL = plainPixel();
/** Pixels from the edge of a margin to its labels. */
const INSET = 5 * PIXEL;
/** Pixels from the top of a y label to its value. */
const RISE = 10 * PIXEL;
const DEFAULT_HEIGHT = 22 * PIXEL;
const DEFAULT_WIDTH = 60 * PIXEL;
const DEFAULT_SLOT = 100 * PIXEL;

/** All labels are one line high. Measured once for the page: each time, the page would have to be laid out. */
let labelHeight = 0;

export type Labelled = Pick<Chart, "domNode" | "canvas" | "margin" | "formatProp" | "getWidth"> &
  Pick<Chart, "xLabelPadding" | "yLabelPadding" | "isTimeSeries" | "acContentWidth" | "xdiv" | "_scroller"> &
  Pick<Chart, "maxYLblWidth" | "getChartWidthOnScreen" | "getTextWidthByElem">;

export function translateCSS(x: number, y: number, rotate: unknown, element: HTMLElement): void {
  dom.translate(element, x, y, 0, rotate ? "rotate(45deg)" : "");
}

function newLabel(text: string): HTMLElement {
  const label = document.createElement("div");
  label.className = LABEL_CLASS;
  label.textContent = text;
  return label;
}

/** The width of the label, which is on the page only where the chart can't measure texts by itself. */
function widthOf(chart: Pick<Labelled, "getTextWidthByElem">, label: HTMLElement, holder: HTMLElement): number {
  if (chart.getTextWidthByElem) return chart.getTextWidthByElem(label.textContent!, label);
  holder.append(label);
  return label.offsetWidth;
}

/** Pixels that a margin needs for the text. */
export function getLabelWidthForMargin(chart: Pick<Labelled, "domNode" | "getTextWidthByElem">, text: string): number {
  const label = newLabel(text);
  const width = widthOf(chart, label, chart.domNode!) || DEFAULT_WIDTH;
  label.remove();
  return width + 2 * INSET;
}

/** The element beside the plot of a time series that holds its y labels. */
function yLabelsOf({ domNode, margin }: Labelled): HTMLElement {
  let holder = domNode!.querySelector<HTMLElement>(`.${Y_LABELS_CLASS}`);
  if (!holder) {
    holder = domNode!.appendChild(document.createElement("div"));
    holder.id = holder.className = Y_LABELS_CLASS;
  }
  holder.style.width = `${margin.l - 1}px`;
  return holder;
}

/**
 * Whether an x label belongs to a point beside what is seen of a time series and reaches into it, or would be cut off at
 * its end. On the left there is room below the y labels.
 */
function liesAcrossEdge(chart: Labelled, x: number, width: number): boolean {
  const origin = chart._scroller?.origin;
  if (!origin) return false;
  const middle = x - origin.x;
  const [left, right] = [middle - width / 2, middle + width / 2];
  const [first, last] = [-chart.maxYLblWidth!, chart.getChartWidthOnScreen!()];
  return (right > first && (middle <= 0 || left < first)) || (left <= last && right > last);
}

/**
 * Places a label, unless it would lie over the one before or outside the chart. The record tells of that one, and
 * becomes this one's.
 */
export function addLabel(
  chart: Labelled,
  text: string,
  x: number,
  y: number,
  width: number | undefined,
  rotate: unknown,
  record: LabelRecord,
): HTMLElement | undefined {
  const { margin, isTimeSeries } = chart;
  const isX = "w" in record;
  const label = newLabel(text);
  label.style.color = rgb2rgbStr(chart.formatProp.textClr, 0.8);
  if (width) label.style.width = `${width}px`;
  const holder = !isTimeSeries ? chart.domNode! : isX ? chart.xdiv! : yLabelsOf(chart);
  const shownWidth = isX || !width ? widthOf(chart, label, holder) : width;
  const slot = width || shownWidth || DEFAULT_SLOT;
  if (!labelHeight) {
    holder.append(label);
    labelHeight = label.offsetHeight;
  }
  const height = labelHeight || DEFAULT_HEIGHT;
  const bottom = sizeOf(chart.canvas!).height - margin.b;
  let fits: boolean;
  if (isX) {
    // What holds the x labels of a time series begins where its plot begins, and is as wide as its content.
    const [first, last] = isTimeSeries ? [0, chart.acContentWidth!] : [margin.l, chart.getWidth()];
    const isCut = isTimeSeries && liesAcrossEdge(chart, x, shownWidth);
    x -= slot / 2;
    const free = record.w ? record.x + record.w + chart.xLabelPadding / 2 : record.x;
    fits = !isCut && x >= free && x >= first && x + slot <= last;
  } else {
    const isTaken = (at: number) => at >= record.y - chart.yLabelPadding / 2 && at <= record.y + record.h;
    fits = !isTaken(y) && !isTaken(y + height) && y + height < bottom;
  }
  if (!fits) {
    label.remove();
    return undefined;
  }

  if (!label.parentNode) holder.append(label);
  if (isTimeSeries && !isX) {
    const top = margin.t - height / 2;
    holder.style.top = `${top}px`;
    holder.style.height = `${bottom - 1 - top}px`;
    translateCSS(x, y - top, rotate, label);
  } else translateCSS(x, y, rotate, label);
  if (isX && width) label.style.textAlign = "center";
  Object.assign(record, { x, y }, isX ? { w: slot } : { h: height });
  return label;
}

/** A label of the y axis, in the wider of the side margins. */
export function addDataLabel(chart: Labelled, text: string, y: number, record: LabelRecord): HTMLElement | undefined {
  const { l, r } = chart.margin;
  const x = l > r ? INSET : chart.getWidth() - r + INSET;
  return addLabel(chart, text, x, y - RISE, Math.max(l, r) - 2 * INSET, false, record);
}
