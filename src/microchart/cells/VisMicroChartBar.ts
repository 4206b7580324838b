import { condense } from "../../charts/scale";
import { valuesOf } from "../../charts/values";
import { scriptClass } from "../../core/classes";
import { num } from "../../core/locale/num";
import { page } from "../../host/page";
import { measureTextWidthWithCanvas } from "../../vis/util/textSize";
import type { Point } from "../../widgets/dom";
import type { BarProps } from "../properties";
import { isFixed } from "../theme";
import { type TouchedPoint, VisMicroChartCell } from "./VisMicroChartCell";

/** Pixels above the highest bar and below the lowest one. */
const PAD = 5;
/** Share of the width that lies between the bars. */
const GAPS = 0.4;
/** Font sizes of the legend, in pixels. */
const LARGEST = 12;
const SMALLEST = 6;
/** Characters of a value that is written short. */
const SHORT = 3;
const FAMILY = "Roboto, sans-serif";
/** Pixels between the legend and the first bar's place. */
const LEGEND_GAP = 2;

/** The y of 0, and the pixels for a unit of value. */
export function scaleBars(least: number, greatest: number, height: number): { zero: number; unit: number } {
  const usable = height - 2 * PAD;
  const [top, bottom] = [PAD, height - PAD];
  if (!least && !greatest) return { zero: height / 2, unit: 0 };
  if (greatest < 0) return { zero: top, unit: usable / -least };
  if (least >= 0) return { zero: bottom, unit: usable / greatest };
  const range = greatest - least;
  return { zero: (greatest / range) * usable + PAD, unit: usable / range };
}

const hostText = (key: string, text: string): string => page.getLocaleString?.(key, text) ?? text;
const withoutBlanks = (text = ""): string => text.replace(/\s/g, "");

/** A bar for each category of the row, with a line for its second metric, and the least and greatest value. */
@scriptClass("zorvquib.VisMicroChartBar")
export class VisMicroChartBar extends VisMicroChartCell {
  declare config: BarProps;
  override margin = { t: 0, r: 1, b: 0, l: 1 };
  posBarColor = "";
  negBarColor = "";
  xAxisLineColor = "";
  refLineColor = "";
  /** What stands before the least and the greatest value. */
  minText = "";
  maxText = "";

  /** Where the plot begins, beside the legend. */
  labelLen = 0;
  /** 0 where there is no legend. */
  labelSize = 0;
  labels: [least: string, greatest: string] = ["", ""];
  zero = 0;
  /** Pixels of a bar and of the gap behind it. */
  barWidth = 0;
  gap = 0;
  /** The places of the least and the greatest value; -1 when there is none. */
  leastAt = -1;
  greatestAt = -1;

  override postApplyProperties(): void {
    const { config } = this;
    const own = !isFixed(this.theme);
    this.posBarColor = own ? config.mwPosCol || "#009900" : "#598200";
    this.negBarColor = own ? config.mwNegCol || "#ff0000" : "#CC3A06";
    this.xAxisLineColor = own ? "#000000" : "#7F7F7F";
    this.refLineColor = own ? config.mwRefLineCol : "#00A6EF";
    this.minText = hostText("MICROCHARTS_MIN", "Min:");
    this.maxText = hostText("MICROCHARTS_MAX", "Max:");
  }

  override prepare(): void {
    const values = valuesOf(this.series);
    this.leastAt = this.greatestAt = -1;
    for (let n = 0; n < values.length; n++) {
      if (Number.isNaN(values[n]!)) continue;
      if (this.leastAt < 0 || values[n]! < values[this.leastAt]!) this.leastAt = n;
      if (this.greatestAt < 0 || values[n]! > values[this.greatestAt]!) this.greatestAt = n;
    }
    if (this.leastAt < 0) return;
    this.fitLegend();
    const reference = this.findReference(this.config) ?? Number.NaN;
    let [least, greatest] = [values[this.leastAt]!, values[this.greatestAt]!];
    if (reference < least) least = reference;
    if (reference > greatest) greatest = reference;
    const { zero, unit } = scaleBars(least, greatest, this.canvas.height);
    this.zero = zero;
    this.RTY = unit;
    const pitch = (this.canvas.width - this.labelLen - this.margin.r) / values.length;
    // Gaps of a pixel would leave nothing of many bars.
    this.gap = pitch < 2 ? 0 : Math.max(pitch * GAPS, 1);
    this.barWidth = pitch - this.gap;
  }

  /** A value of the legend: as the data write it, or in few characters, unless that would be another number. */
  private write(position: number, isShort: boolean): string {
    const text = withoutBlanks(this.series.v[position]);
    const value = valuesOf(this.series)[position]!;
    const [, before, written, after] = /^([^\d-]*)(.*?)(\D*)$/.exec(text)!;
    const isSame = num.parseNumeric(written) === Number(value.toFixed(num.countOfDecimals(written!)));
    return isShort && isSame ? before + condense(value, SHORT) + after : text;
  }

  /**
   * Finds the largest font in which the two values leave half of the cell to the bars. Long values are written short, and may
   * take more: a row without a legend would seem to have the one below it.
   */
  private fitLegend(): void {
    const { margin, canvas } = this;
    this.labelLen = margin.l;
    this.labelSize = 0;
    if (!this.config.mbShowLegend) return;
    const most = canvas.width - 10;
    const font = { fontFamily: FAMILY, fontSize: `${LARGEST}px`, fontWeight: this.isTextBold ? "bold" : "normal" };
    for (const [isShort, share] of [
      [false, 1 / 2],
      [true, 1 / 2],
      [true, 2 / 3],
    ] as const) {
      this.labels = [
        this.minText + this.write(this.leastAt, isShort),
        this.maxText + this.write(this.greatestAt, isShort),
      ];
      const widest = Math.max(...this.labels.map((text) => measureTextWidthWithCanvas(text, font)));
      for (let size = Math.ceil(Math.min(LARGEST, (canvas.height / 2) * 0.7)); size >= SMALLEST; size--) {
        const width = (widest * size) / LARGEST + margin.l + LEGEND_GAP;
        if (width > Math.min(most, Math.floor(canvas.width * share))) continue;
        this.labelSize = size;
        this.labelLen = width;
        return;
      }
    }
  }

  override drawChart(): void {
    this.prepare();
    if (this.leastAt < 0) return;
    const { config, context, canvas, zero } = this;
    if (this.labelSize) this.drawLegend();
    const values = valuesOf(this.series);
    for (let n = 0; n < values.length; n++) this.drawBar(n, values[n]!);
    const right = canvas.width - this.margin.r;
    this.drawHorizontal(zero, this.labelLen, right, 1, this.xAxisLineColor);
    const reference = this.findReference(config);
    if (reference === undefined) return;
    context.strokeStyle = this.refLineColor;
    this.drawHorizontal(zero - reference * this.RTY, this.labelLen, right, 1);
  }

  private drawLegend(): void {
    const { context, canvas, labels } = this;
    context.font = `${this.isTextBold ? "bold " : ""}${this.labelSize}px ${FAMILY}`;
    context.fillStyle = this.textColor;
    context.textBaseline = "top";
    context.fillText(labels[0], 1, 2);
    context.textBaseline = "bottom";
    context.fillText(labels[1], 1, canvas.height - 1);
  }

  private colorOf(position: number): string {
    const isNegative = valuesOf(this.series)[position]! < 0;
    return this.series.thClr?.[position] || (isNegative ? this.negBarColor : this.posBarColor);
  }

  private drawBar(position: number, value: number): void {
    const { zero, barWidth, context } = this;
    const tall = Math.abs(value) * this.RTY;
    // No bar for 0, and none without a value.
    if (!tall) return;
    const isWide = barWidth >= 3;
    const left = this.leftOf(position);
    const [x, y, width] = isWide ? [left, zero, barWidth].map(Math.round) : [left, zero, barWidth];
    const height = Math.max(Math.round(tall), 1);
    context.fillStyle = this.colorOf(position);
    context.fillRect(x!, value < 0 ? y! : y! - height, width!, height);
  }

  private leftOf(position: number): number {
    return this.labelLen + (this.barWidth + this.gap) * position + this.gap / 2;
  }

  override touch({ x }: Point): TouchedPoint | undefined {
    const { config, series } = this;
    const count = series.rv.length;
    if (!config.mbShowTooltip || !count) return undefined;
    this.prepare();
    const { barWidth, gap } = this;
    if (this.leastAt < 0 || x <= this.labelLen + 1 || x >= this.canvas.width - 1) return undefined;
    // Each bar reaches to the middles of the gaps around it.
    const index = Math.min(Math.max(Math.floor((x - this.labelLen) / (barWidth + gap)), 0), count - 1);
    const value = valuesOf(series)[index]! || 0;
    const point = { x: this.leftOf(index) + barWidth / 2, y: this.zero - value * this.RTY };
    return { index, items: this.describe(index, config), color: this.colorOf(index), point };
  }
}
