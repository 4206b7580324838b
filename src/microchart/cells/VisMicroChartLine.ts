import { sizeOf } from "../../charts/canvas";
import { pixelsPerUnit } from "../../charts/geometry";
import { POINTS } from "../../charts/lines";
import { scriptClass } from "../../core/classes";
import { rawValue, VALUE } from "../model/rowModels";
import type { SparklineProps } from "../properties";
import { isFixed } from "../theme";
import { VisMicroChartCell } from "./VisMicroChartCell";

/** Pixels between the lowest value and the end of the plot. */
const INSET = 4;
const PLAIN_DPI = 160;

/** A line over the row's categories, before the band of its values and with a line for its second metric. */
@scriptClass("zorvquib.VisMicroChartLine")
export class VisMicroChartLine extends VisMicroChartCell {
  declare config: SparklineProps;
  override margin = { t: 5, r: 2, b: 1, l: 2 };

  isDrawRefArea = true;
  sparkLineColor = "";
  sparkLineWidth = 1;
  refLineColor = "";
  refLineWidth = 1;
  startPointColor = "";
  endPointColor = "";
  otherPointColor = "";
  startEndPointRadius = 2;

  setColorByTheme(): void {
    const { config, widget } = this;
    const dpi = widget.deviceDPI;
    this.sparkLineWidth = dpi > PLAIN_DPI ? 2 : 1;
    this.startEndPointRadius = dpi >= 320 ? 4 : dpi >= 240 ? 3 : 2;
    if (isFixed(this.theme)) {
      this.startPointColor = this.endPointColor = this.otherPointColor = this.sparkLineColor = "#50B5D8";
      this.refLineColor = "#FF781D";
      this.isDrawRefArea = false;
      return;
    }
    this.startPointColor = "#000000";
    this.endPointColor = "#FF0000";
    this.otherPointColor = "#663300";
    this.sparkLineColor = config.mwSeriesLineCol || "#333333";
    this.refLineColor = config.mwRefLineCol || "#0066ff";
    this.isDrawRefArea = config.mbRefArea;
  }

  /** The value of the second metric, when it has a line. */
  private findReference(): number | undefined {
    const value = this.refv.length > 1 && this.config.mbRefLine ? rawValue(this.refv[VALUE.reference]) : Number.NaN;
    return Number.isNaN(value) ? undefined : value;
  }

  override drawChart(): void {
    const { model, margin, config, utils, windowSize } = this;
    const context = this.context!;
    this.setColorByTheme();
    this.themeColor = config.mwRefAreaCol || "#dedede";
    if (model!.err || !model!.series) return;
    const scale = model!.mvalues;
    const [bottom, top] = [scale[0]!, scale.at(-1)!];
    const reference = this.findReference();
    if (reference !== undefined && reference > top) scale[Math.max(scale.length - 1, 1)] = reference;
    if (reference !== undefined && reference < bottom) {
      if (scale.length > 1) scale[0] = reference;
      else scale.unshift(reference);
    }

    const flags = config.mbAllPoints
      ? POINTS.start | POINTS.end | POINTS.inner
      : config.mbEndPoints
        ? POINTS.start | POINTS.end
        : 0;
    if (flags) {
      margin.l = Math.max(margin.l, this.startEndPointRadius);
      margin.r = Math.max(margin.r, this.startEndPointRadius - 1);
    }
    const { width, height } = sizeOf(this.canvas);
    this.RTY = pixelsPerUnit(scale, height - margin.t - margin.b - INSET);
    this.RTX = windowSize > 1 ? (width - margin.l - margin.r - 1) / (windowSize - 1) : 0;
    if (this.isDrawRefArea) {
      const [upper, lower] = [utils.getYValue(this, top), utils.getYValue(this, bottom)];
      context.fillStyle = this.themeColor;
      context.fillRect(margin.l, upper, width - margin.l - margin.r, lower - upper);
    }
    const points = this.findPoints();
    context.lineCap = context.lineJoin = "round";
    context.lineWidth = this.sparkLineWidth;
    context.strokeStyle = this.sparkLineColor;
    utils.drawLineSet(this, points, false, context);
    if (flags) utils.drawStartEndPoints(this, points, context, flags);
    if (reference === undefined) return;
    const y = this.sharpen(utils.getYValue(this, reference), this.sparkLineWidth);
    this.drawHorizontal(y, margin.l, width - margin.r, this.refLineWidth, this.refLineColor);
  }

  // Touch

  isTouchPointInGraphRange(x: number, y: number): boolean {
    const { l, t, b } = this.margin;
    return x >= l && y >= t && y <= this.getHeight() - b;
  }

  /** Answers whether there is something to show at that point of the page. */
  override showTooltip(pageX: any, pageY: any): boolean {
    if (!this.config.mbShowTooltip || this.series.rv.length <= 1) return false;
    const { x, y } = this.toCell(pageX, pageY);
    if (!this.isTouchPointInGraphRange(x, y)) return false;
    const index = this.getTouchValue(x);
    if (index === undefined) return false;
    const left = index * this.RTX + this.margin.l;
    const raw = this.series.rv[index];
    if (!raw || this.isCovered(left)) return false;
    this.prevHighlight = this.currentHighlight;
    this.currentHighlight = index;
    if (!this.widget.tooltipShow || this.prevHighlight !== index) {
      this.showPoint(index, pageX, pageY, { x: left, y: this.utils.getYValue(this, raw) }, this.sparkLineColor);
    }
    return true;
  }
}
