import type { ChartModel, Margins, Series } from "../../charts/chart";
import { VisChartData } from "../../charts/VisChartData";
import { VisChartUtils } from "../../charts/VisChartUtils";
import { rawValue } from "../../charts/values";
import { scriptClass } from "../../core/classes";
import { Base } from "../../core/Obj";
import type { ValueCell } from "../../models/gridData";
import type { TooltipItem } from "../../vis/AndroidVisTooltip";
import type { Point } from "../../widgets/dom";
import { type RowModel, VALUE } from "../model/rowModels";
import type { VisMicroChart } from "../VisMicroChart";

/** What a touched cell tells. */
export interface TouchedPoint {
  /** What it is about, so that nothing is shown twice. */
  index: number;
  items: TooltipItem[];
  color: string;
  /** Gets a ring, in pixels of the cell. */
  point?: Point;
  /** Takes the place of the items. */
  message?: string;
}

/**
 * The charts of a column. One object draws them all, row after row, and answers what a touched one shows: thousands of
 * rows need neither an object nor a canvas each.
 */
@scriptClass("zorvquib.VisMicroChartCell")
export class VisMicroChartCell extends Base {
  utils = VisChartUtils;
  declare widget: VisMicroChart;
  declare context: CanvasRenderingContext2D;
  /** The size of a cell, where the drawing operations look for it. */
  declare canvas: HTMLCanvasElement;
  margin: Margins = { t: 0, r: 0, b: 0, l: 0 };
  inset = 4;
  /** One of `THEME`. */
  theme = 0;
  /** Of texts. */
  textColor = "";

  // The row
  declare model: ChartModel;
  baseModel?: ChartModel;
  /** Its values, see `VALUE`. */
  refv: (ValueCell | undefined)[] = [];
  /** Its first metric, in a list of key figures. */
  kpiOffset = 0;
  /** In a tree: it belongs to the outermost level. */
  isTextBold = false;

  /** Pixels for a unit of value. */
  RTY = 0;

  get series(): Series {
    return this.model.series[0]!;
  }
  getMaxValue(): number | undefined {
    return this.model.mvalues.at(-1);
  }
  getMinValue(): number | undefined {
    return this.model.mvalues[0];
  }

  setRow({ model, refv }: RowModel, rowIdx: number, isTextBold: boolean): void {
    this.model = model;
    this.refv = refv;
    this.kpiOffset = this.widget.kpiSize * rowIdx;
    this.isTextBold = isTextBold;
  }

  /** Works out the scale of the row's values. */
  prepare(): void {
    this.baseModel = undefined;
    VisChartData.processLinearData(this);
  }

  /** Draws the row with its corner at the context's origin. */
  drawChart(): void {}

  /** What is at a place of the cell, if there is anything to tell. */
  touch(_at: Point): TouchedPoint | undefined {
    return undefined;
  }

  /** The value of the row's second metric, when it has a line. */
  findReference({ mbRefLine }: { mbRefLine: boolean }): number | undefined {
    const value = this.refv.length > 1 && mbRefLine ? rawValue(this.refv[VALUE.reference]) : Number.NaN;
    return Number.isNaN(value) ? undefined : value;
  }

  drawHorizontal(y: number, left: number, right: number, lineWidth: number, color?: string): void {
    const { context } = this;
    // Where a line of that width is sharp.
    const sharp = lineWidth % 2 ? Math.floor(y) + 0.5 : y;
    context.lineWidth = lineWidth;
    if (color) context.strokeStyle = color;
    context.beginPath();
    context.moveTo(left, sharp);
    context.lineTo(right, sharp);
    context.stroke();
  }

  nameOf(metric: number): string {
    return this.model.mtrcs?.items[this.kpiOffset + metric] ?? "";
  }

  /** Name and value of what is at a position, and of the reference. */
  describe(index: number, { mbRefLine }: { mbRefLine: boolean }): TooltipItem[] {
    const { refv, series, widget } = this;
    const { categories } = this.model;
    const items = [
      { n: categories.tn ?? "", v: categories.items[index] ?? "" },
      { n: widget.sparklineProps.zorvAssMetric || this.nameOf(VALUE.series), v: series.v[index] ?? "" },
    ];
    if (refv.length > 1 && mbRefLine) {
      items.push({ n: this.nameOf(VALUE.reference), v: refv[VALUE.reference]?.v ?? "" });
    }
    return items;
  }
}
