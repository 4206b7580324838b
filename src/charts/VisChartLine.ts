import { scriptClass } from "../core/classes";
import { plainPixel } from "../core/density";
import { clearCanvas, sizeOf } from "./canvas";
import type { Points } from "./chart";
import { type DateRecord, getFormattedDateLabel } from "./dates";
import { pixelsPerUnit } from "./geometry";
import { LABEL_CLASS } from "./labels";
import { POINTS } from "./lines";
import { GRID_LINES, VisChart } from "./VisChart";

const PIXEL = plainPixel();
/** The margin below turned labels, how far they are moved to the left, and how far above the canvas's end labels lie. */
const TURNED = { margin: 75 * PIXEL, shift: 20 * PIXEL, rise: 20 * PIXEL };
const RISE = 25 * PIXEL;
/** Frames of a line that grows. */
const RATE = 6;
const DOT = 5 * PIXEL;
/** Pixels on each side of a highlighted position that its highlight may take. */
const AROUND = 10 * PIXEL;

/** What a report saves for its line chart: `vp` of the grid data. */
interface SavedLineChart {
  /** "rrggbb" of the theme. */
  thc?: string;
  /** "0": a touch highlights one point; "1": the chart is as small as a cell. */
  shl?: string;
  mc?: string;
}

/** A chart of lines. A line alone grows out of the one that was drawn before. */
@scriptClass("zorvquib.VisChartLine")
export class VisChartLine extends VisChart {
  /** The form type of categories that are dates. */
  TZL_XML_BASE_FORM_DATE = "8";
  override isAnimateLines = true;
  /** "#rrggbb" of the area under a line. */
  fillinColor?: string;
  isFillLinesArea?: boolean = false;
  /** Bits of `POINTS`. */
  isDrawStartEndPoints = 0;
  startEndPointRadius = 5 * PIXEL;
  startPointColor?: string;
  endPointColor?: string;
  otherPointColor?: string;
  rotateXLabels = false;
  /** The most labels over the chart's width. */
  maxXLabels = 6;
  chartLineColors = ["#0099FF", "#FFB03C", "#F26AE1", "#888BF4", "#93CA20", "#FE2F68"];
  /** The points of the line drawn last. */
  prevLines?: Points;
  /** The last date label that has its grid line. */
  prevDate?: DateRecord;

  override postApplyProperties(): void {
    super.postApplyProperties();
    if (this.rotateXLabels) this.margin.b = TURNED.margin;
    if (this.isFillLinesArea == null && !this.multiLine) this.isFillLinesArea = true;
  }

  override initFromVisProps(properties?: SavedLineChart): void {
    const { thc, shl, mc } = properties ?? {};
    if (thc) this.themeColor = `#${thc}`;
    if (shl === "0") this.showHighlightLine = false;
    if (mc === "1") this.setMicroChartProperties();
  }

  setMicroChartProperties(): void {
    this.isDrawAxis = this.showHighlightLine = false;
    this.isDrawStartEndPoints = POINTS.start | POINTS.end;
    this.margin = { t: 0, r: 5 * PIXEL, b: 0, l: 5 * PIXEL };
  }

  getSerieColor(index: number): string {
    return this.chartLineColors[index % this.chartLineColors.length]!;
  }

  // Drawing

  override drawChart(): void {
    const { margin, utils, multiLine, windowSize } = this;
    const { err, series, mvalues, mls = "" } = this.model!;
    if (err || !series) return;
    if (this.isDrawAxis && this.drawYAxisLabels) margin.l = utils.getLabelWidthForMargin(this, mls);
    this.RTY = pixelsPerUnit(mvalues, this.getHeight() - margin.t - margin.b - 5 * PIXEL);
    this.RTX = (this.getWidth() - margin.l - margin.r - 1) / (windowSize - 1);
    const middle = utils.getYValue(this, (mvalues[0]! + mvalues.at(-1)!) / 2);
    let points: Points = [];
    for (const [index, { rv }] of series.slice(0, multiLine ? undefined : 1).entries()) {
      points = rv.flatMap((raw, n) => (raw ? { x: n * this.RTX + margin.l, y: utils.getYValue(this, raw) } : []));
      const start = points.map((point) => ({ x: point!.x, y: middle }));
      this.drawChartLine(points, start, series.length, index, this.animationContext!);
    }
    this.prevLines = points;
  }

  // biome-ignore lint/suspicious/noExplicitAny: a time series has a method of this name with other arguments
  drawChartLine(points: Points, start: any, count: any, index: any, context: any, lineWidth = 2): void {
    const { utils } = this;
    Object.assign(context, { lineCap: "round", lineJoin: "round", strokeStyle: utils.getColor(this) });
    context.lineWidth = lineWidth * PIXEL;
    if (this.animatesLine()) {
      const from: Points = this.prevLines ?? start;
      // An added point grows out of its neighbour.
      while (from.length < points.length) from.push(points[Math.max(from.length - 1, 0)]);
      utils.animateLineSet(this, from, points, { rate: RATE });
      return;
    }
    if (this.multiLine && count > 1) context.strokeStyle = this.getSerieColor(index);
    utils.drawLineSet(this, points, false, context);
    if (this.isFillLinesArea) utils.fillLinesArea(this, [...points]);
    if (this.isDrawStartEndPoints) utils.drawStartEndPoints(this, points, context, this.isDrawStartEndPoints);
  }

  // Labels

  override drawLabels(skipVerticalLines?: unknown): void {
    if (!this.isDrawAxis) return;
    super.drawLabels();
    if (!this.drawXAxisLabels) return;
    Object.assign(this.prevXLabel, { x: 0, y: 0, w: 0 });
    this.prevDate = undefined;
    this.drawXLabels(skipVerticalLines);
  }

  /** How many positions lie between two labels, when there is room for so many. */
  labelStep(labels: number): number {
    return Math.max(Math.round(this.model!.categories.items.length / labels), 1);
  }

  drawXLabels(skipVerticalLines?: unknown): void {
    const { items } = this.model!.categories;
    const step = this.labelStep(Math.min(items.length, this.maxXLabels));
    const width = Math.round(step * this.RTX) - this.xLabelPadding;
    for (let n = 0; n < items.length; n += step) {
      this.addXLabel(items[n]!, n * this.RTX + this.margin.l, width, skipVerticalLines);
    }
  }

  /** Places a label with its grid line, unless it would overlap. Answers whether it is there. */
  addXLabel(text: string, x: number, width?: number, skipVerticalLine?: unknown): boolean {
    const { utils, rotateXLabels, prevXLabel } = this;
    const { height } = sizeOf(this.canvas);
    const label = rotateXLabels
      ? utils.addLabel(this, text, x - TURNED.shift, height - TURNED.rise, undefined, true, prevXLabel)
      : utils.addLabel(this, text, x, this.labelTop(height), width, false, prevXLabel);
    if (!label || !(this.drawGridLines & GRID_LINES.vertical)) return false;
    if (!skipVerticalLine) this.drawVerticalLine(Math.floor(x));
    return true;
  }

  drawVerticalLine(x: number): void {
    const context = this.animationContext!;
    context.save();
    Object.assign(context, { globalAlpha: 1, lineWidth: PIXEL, lineCap: "round" });
    context.strokeStyle = this.utils.rgb2rgbStr(this.formatProp.textClr, 0.35);
    context.beginPath();
    context.moveTo(x + 0.5, sizeOf(this.canvas).height - this.margin.b);
    context.lineTo(x + 0.5, this.margin.t);
    context.stroke();
    context.restore();
  }

  /** Where plain labels begin on a canvas of that height. */
  labelTop(height: number): number {
    return height - RISE;
  }

  /** The short text of a date; fills the record with what it is made of. */
  getFormattedDateLabel(text: string, record: DateRecord): string {
    return getFormattedDateLabel(text, record, this.prevDate);
  }

  removeLabels(): void {
    for (const label of this.domNode!.querySelectorAll(`.${LABEL_CLASS}`)) label.remove();
  }

  /** The time series has a method of this name with other arguments. */
  refreshChart(..._how: unknown[]): void {
    clearCanvas(this.highlightCanvas);
    clearCanvas(this.animationCanvas);
    this.removeLabels();
    this.drawChart();
    // A line that grows gets them with its last frame.
    if (!this.animatesLine()) this.drawLabels();
  }

  // Touch

  override highlightPoint(index: number, ..._touch: number[]): void {
    const { utils, margin, seriesIndex, multiLine, showHighlightLine } = this;
    const context = this.highlightContext!;
    const bottom = this.getHeight() - margin.b;
    const xOf = (position: number) => position * this.RTX + margin.l;
    if (this.prevHighlight! >= 0) {
      const top = Math.max(margin.t - 8 * PIXEL, 0);
      context.clearRect(xOf(this.prevHighlight!) - AROUND, top, 2 * AROUND, bottom - top);
    }
    if (index < 0) return;
    const x = xOf(index);
    const contrast = utils.getColor(this);
    const style = showHighlightLine ? this.highlightColor : contrast;
    Object.assign(context, {
      shadowBlur: 5 * PIXEL,
      shadowColor: "#000",
      globalAlpha: 1,
      strokeStyle: style,
      fillStyle: style,
    });
    if (showHighlightLine) {
      Object.assign(context, { lineWidth: 2 * PIXEL, lineCap: "round" });
      context.beginPath();
      context.moveTo(x, margin.t);
      context.lineTo(x, bottom);
      context.stroke();
    }
    const { series } = this.model!;
    const shown = multiLine && showHighlightLine ? series.keys() : [seriesIndex];
    for (const line of shown) {
      if (multiLine && series.length > 1) context.fillStyle = this.getSerieColor(line);
      const y = utils.getYValue(this, series[line]!.rv[index]!);
      if (!Number.isNaN(y)) utils.drawArc(this, x, y, DOT, 0, 2 * Math.PI, true, true, context);
    }
  }
}
