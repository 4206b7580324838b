import type { Points } from "../../charts/chart";
import { pixelsPerUnit } from "../../charts/geometry";
import { POINTS } from "../../charts/lines";
import { valuesOf } from "../../charts/values";
import { scriptClass } from "../../core/classes";
import type { Point } from "../../widgets/dom";
import type { SparklineProps } from "../properties";
import { isFixed } from "../theme";
import { type TouchedPoint, VisMicroChartCell } from "./VisMicroChartCell";

/** A line over the row's categories, before the band of its values and with a line for its second metric. */
@scriptClass("zorvquib.VisMicroChartLine")
export class VisMicroChartLine extends VisMicroChartCell {
  declare config: SparklineProps;

  isDrawRefArea = true;
  sparkLineColor = "";
  sparkLineWidth = 1;
  refLineColor = "";
  startPointColor = "";
  endPointColor = "";
  otherPointColor = "";
  startEndPointRadius = 2;
  /** Bits of `POINTS`. */
  dots = 0;
  /** Pixels from one point to the next. */
  RTX = 0;
  /** The scale of the line, which the reference may widen. */
  band: [bottom: number, top: number] = [0, 0];

  override postApplyProperties(): void {
    this.setColorByTheme();
    const { mbAllPoints, mbEndPoints } = this.config;
    const ends = POINTS.start | POINTS.end;
    this.dots = mbAllPoints ? ends | POINTS.inner : mbEndPoints ? ends : 0;
    const radius = this.dots && this.startEndPointRadius;
    this.margin = { t: 5, r: Math.max(2, radius - 1), b: 1, l: Math.max(2, radius) };
  }

  setColorByTheme(): void {
    const { config } = this;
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

  /** Pixels for a unit and from point to point. The scale reaches to the reference. */
  override prepare(): void {
    super.prepare();
    const { margin, canvas, model } = this;
    const scale = model.mvalues;
    this.band = [scale[0]!, scale.at(-1)!];
    const reference = this.findReference(this.config);
    if (reference! > scale.at(-1)!) scale[Math.max(scale.length - 1, 1)] = reference!;
    else if (reference! < scale[0]!) {
      if (scale.length > 1) scale[0] = reference!;
      else scale.unshift(reference!);
    }
    const count = this.series.rv.length;
    this.RTY = pixelsPerUnit(scale, canvas.height - margin.t - margin.b - this.inset);
    this.RTX = count > 1 ? (canvas.width - margin.l - margin.r - 1) / (count - 1) : 0;
  }

  /** The points of the series; positions without a value have none. */
  private findPoints(): Points {
    const { margin, utils, RTX } = this;
    return Array.from(valuesOf(this.series), (value, n) =>
      Number.isNaN(value) ? undefined : { x: n * RTX + margin.l, y: utils.getYValue(this, value) },
    );
  }

  override drawChart(): void {
    // One value makes no line.
    if (this.series.rv.length < 2) return;
    this.prepare();
    const { margin, utils, context, canvas, dots, band } = this;
    const right = canvas.width - margin.r;
    if (this.isDrawRefArea) {
      const [lower, upper] = band.map((value) => utils.getYValue(this, value)) as [number, number];
      context.fillStyle = this.config.mwRefAreaCol || "#dedede";
      context.fillRect(margin.l, upper, right - margin.l, lower - upper);
    }
    const points = this.findPoints();
    context.lineCap = context.lineJoin = "round";
    context.lineWidth = this.sparkLineWidth;
    context.strokeStyle = this.sparkLineColor;
    utils.drawLineSet(this, points, false, context);
    if (dots) utils.drawStartEndPoints(this, points, context, dots);
    const reference = this.findReference(this.config);
    if (reference !== undefined) {
      this.drawHorizontal(utils.getYValue(this, reference), margin.l, right, 1, this.refLineColor);
    }
  }

  override touch({ x, y }: Point): TouchedPoint | undefined {
    const { margin, canvas, series, config } = this;
    const count = series.rv.length;
    if (!config.mbShowTooltip || count < 2) return undefined;
    if (x < margin.l || y < margin.t || y > canvas.height - margin.b) return undefined;
    this.prepare();
    const index = Math.round((x - margin.l) / this.RTX);
    const value = valuesOf(series)[index];
    if (value === undefined || Number.isNaN(value)) return undefined;
    const point = { x: index * this.RTX + margin.l, y: this.utils.getYValue(this, value) };
    return { index, items: this.describe(index, config), color: this.sparkLineColor, point };
  }
}
