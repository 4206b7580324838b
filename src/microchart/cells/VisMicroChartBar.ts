import { sizeOf } from "../../charts/canvas";
import { valuesOf } from "../../charts/values";
import { scriptClass } from "../../core/classes";
import { page } from "../../host/page";
import type { Point } from "../../widgets/dom";
import { rawValue, VALUE } from "../model/rowModels";
import type { BarProps } from "../properties";
import { isFixed } from "../theme";
import { VisMicroChartCell } from "./VisMicroChartCell";

/** Pixels above the highest bar and below the lowest one. */
const PAD = 5;
/** Share of the width that lies between the bars. */
const GAPS = 0.4;
/** Font sizes of the legend, in pixels. */
const LARGEST = 12;
const SMALLEST = 6;

/** Where the values of a cell lie. */
interface Scale {
  /** The y of 0. */
  zero: number;
  /** Pixels for a unit of value. */
  unit: number;
}

export function scaleBars(least: number, greatest: number, height: number): Scale {
  const usable = height - 2 * PAD;
  const [top, bottom] = [PAD, height - PAD];
  if (!least && !greatest) return { zero: height / 2, unit: 0 };
  if (greatest < 0) return { zero: top, unit: usable / -least };
  if (least >= 0) return { zero: bottom, unit: usable / greatest };
  const range = greatest - least;
  return { zero: (greatest / range) * usable + PAD, unit: usable / range };
}

/** A bar for each category of the row, with a line for its second metric, and the least and greatest value. */
@scriptClass("zorvquib.VisMicroChartBar")
export class VisMicroChartBar extends VisMicroChartCell {
  declare config: BarProps;
  override margin = { t: 0, r: 1, b: 0, l: 1 };
  /** In a tree: the row belongs to the outermost level. */
  isTextBold = false;
  /** Where the plot begins, beside the legend. */
  labelLen = 0;
  /** For each bar the middle of its free end. */
  hightLightPos: Point[] = [];
  noDataToShowTtp = false;

  posBarColor = "";
  negBarColor = "";
  xAxisLineColor = "";
  xAxisLineWidth = 1;
  refLineColor = "";

  declare minLabel: HTMLElement;
  declare maxLabel: HTMLElement;

  override markupString =
    `<div id="{@id}" class="zorvquib-Chart quib-cell-chart {@cssClass}" style="width:{@width}px;height:{@height}px">` +
    `<canvas></canvas><canvas class="quib-touched-point" width="0" height="0"></canvas>` +
    `<div class="quib-bar-label"></div><div class="quib-bar-label quib-lower"></div></div>`;
  override markupSlots: Record<string, (this: any) => any> = {
    canvas(this: VisMicroChartBar) {
      return this.domNode!.firstChild;
    },
    highlightCanvas(this: VisMicroChartBar) {
      return this.domNode!.children[1];
    },
    minLabel(this: VisMicroChartBar) {
      return this.domNode!.children[2];
    },
    maxLabel(this: VisMicroChartBar) {
      return this.domNode!.lastChild;
    },
  };

  override postBuildRendering(): boolean | void {
    super.postBuildRendering();
    // One value is a bar, where it is no line.
    if (this.windowSize === 1) this.plotRow();
  }

  override plotRow(): void {
    if (this.windowSize) this.plot();
    else this.showNothing();
  }

  private showNothing(): void {
    this.minLabel.textContent = this.maxLabel.textContent = "";
    this.noDataToShowTtp = true;
  }

  setColorByTheme(): void {
    const { config } = this;
    if (isFixed(this.theme)) {
      this.posBarColor = "#598200";
      this.negBarColor = "#CC3A06";
      this.xAxisLineColor = "#7F7F7F";
      this.refLineColor = "#00A6EF";
      return;
    }
    this.posBarColor = config.mwPosCol || "#009900";
    this.negBarColor = config.mwNegCol || "#ff0000";
    this.xAxisLineColor = "#000000";
    this.refLineColor = config.mwRefLineCol;
  }

  override drawChart(): void {
    if (this.model!.err) {
      this.showNothing();
      return;
    }
    this.setColorByTheme();
    const values = valuesOf(this.series);
    let [leastAt, greatestAt] = [-1, -1];
    for (let n = 0; n < values.length; n++) {
      if (values[n]! < values[leastAt]! || (leastAt < 0 && !Number.isNaN(values[n]!))) leastAt = n;
      if (values[n]! > values[greatestAt]! || (greatestAt < 0 && !Number.isNaN(values[n]!))) greatestAt = n;
    }
    if (leastAt < 0) {
      this.showNothing();
      return;
    }
    this.noDataToShowTtp = false;
    this.drawLegend(this.series.v[leastAt]!, this.series.v[greatestAt]!);
    const reference = this.refv.length > 1 && this.config.mbRefLine ? rawValue(this.refv[VALUE.reference]) : Number.NaN;
    let [least, greatest] = [values[leastAt]!, values[greatestAt]!];
    if (reference < least) least = reference;
    if (reference > greatest) greatest = reference;
    const scale = scaleBars(least, greatest, this.getHeight());
    this.drawBars(values, scale);
    const right = sizeOf(this.canvas).width - this.margin.r;
    const drawLine = (y: number, color?: string) =>
      this.drawHorizontal(this.sharpen(y, this.xAxisLineWidth), this.labelLen, right, this.xAxisLineWidth, color);
    drawLine(scale.zero, this.xAxisLineColor);
    if (!Number.isNaN(reference)) drawLine(scale.zero - reference * scale.unit, this.refLineColor);
  }

  /** The two values in the largest font in which they leave room for the bars. */
  private drawLegend(least: string, greatest: string): void {
    const { minLabel, maxLabel, margin, widget } = this;
    this.labelLen = margin.l;
    if (!this.config.mbShowLegend) return;
    const hostText = (key: string, text: string) => page.getLocaleString?.(key, text) ?? text;
    const texts = [
      hostText("MICROCHARTS_MIN", "Min:") + least.replace(/\s/g, ""),
      hostText("MICROCHARTS_MAX", "Max:") + greatest.replace(/\s/g, ""),
    ];
    const [width, height] = [this.getWidth(), this.getHeight()];
    const limit = Math.min(width - 10, Math.floor(width / 2));
    const widest = Math.max(
      ...texts.map((text) => widget.getTextWidth(text, "", "Roboto", LARGEST, "px", this.isTextBold)),
    );
    let size = Math.ceil(Math.min(LARGEST, (height / 2) * 0.7));
    const widthAt = () => (widest * size) / LARGEST + margin.l;
    while (widthAt() > limit && size > SMALLEST) size--;
    this.labelLen = widthAt();
    [minLabel, maxLabel].forEach((label, n) => {
      label.textContent = texts[n]!;
      label.style.fontSize = `${size}px`;
    });
  }

  private drawBars(values: Float64Array, { zero, unit }: Scale): void {
    const { labelLen, margin, series } = this;
    const width = sizeOf(this.canvas).width - labelLen - margin.r;
    const gap = Math.max((width * GAPS) / values.length, 1);
    const bar = width / values.length - gap;
    this.hightLightPos = Array.from(values, (value, n) => {
      const color = series.thClr?.[n] || (value < 0 ? this.negBarColor : this.posBarColor);
      return this.drawBar(labelLen + (bar + gap) * n + gap / 2, zero, bar, Math.abs(value) * unit, color, !(value < 0));
    });
  }

  /** Answers the middle of the bar's free end. A bar without a value is not there. */
  drawBar(x: number, zero: number, width: number, height: number, color: string, isUp: boolean): Point {
    const context = this.context!;
    if (width >= 3) [x, zero, width] = [Math.round(x), Math.round(zero), Math.round(width)];
    const tall = height ? Math.max(Math.round(height), 1) : 0;
    const end = isUp ? zero - tall : zero + tall;
    if (tall) {
      context.fillStyle = color;
      context.fillRect(x, Math.min(zero, end), width, tall);
    }
    return { x: x + Math.round(width / 2), y: end };
  }

  // Touch

  /** The bar nearest to an x of the cell. */
  override getTouchValue(x: number): number {
    const right = this.hightLightPos.findIndex((bar) => bar.x > x);
    if (right < 0) return this.hightLightPos.length - 1;
    if (!right) return 0;
    const middle = (this.hightLightPos[right - 1]!.x + this.hightLightPos[right]!.x) / 2;
    return middle > x ? right - 1 : right;
  }

  isTouchPointInGraphRange(x: number, _y?: number): boolean {
    return x > this.labelLen + 1 && x < this.getWidth() - 1;
  }

  /** Answers whether there is something to show at that point of the page. */
  override showTooltip(pageX: any, pageY: any): boolean {
    if (!this.config.mbShowTooltip || this.noDataToShowTtp || !this.series.rv.length) return false;
    const { x, y } = this.toCell(pageX, pageY);
    if (!this.isTouchPointInGraphRange(x, y)) return false;
    const index = this.getTouchValue(x);
    const end = this.hightLightPos[index]!;
    if (this.isCovered(end.x)) return false;
    this.prevHighlight = this.currentHighlight;
    this.currentHighlight = index;
    if (!this.widget.tooltipShow || this.prevHighlight !== index) {
      const isNegative = valuesOf(this.series)[index]! < 0;
      const color = this.series.thClr?.[index] || (isNegative ? this.negBarColor : this.posBarColor);
      this.showPoint(index, pageX, pageY, { x: Math.round(end.x), y: Math.round(end.y) }, color);
    }
    return true;
  }
}
