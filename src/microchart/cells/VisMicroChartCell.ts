import { clearCanvas, contextOf, sizeCanvas } from "../../charts/canvas";
import type { Points, Series } from "../../charts/chart";
import { VisChart } from "../../charts/VisChart";
import { valuesOf } from "../../charts/values";
import { scriptClass } from "../../core/classes";
import type { ValueCell } from "../../models/gridData";
import type { TooltipItem } from "../../vis/AndroidVisTooltip";
import { dom, type Point } from "../../widgets/dom";
import { VALUE } from "../model/rowModels";
import type { BarProps, SparklineProps } from "../properties";
import type { VisMicroChart } from "../VisMicroChart";

/** Pixels from the finger to the tooltip. */
const FINGER = 45;
const RING = 5;
/** Behind the widget's id, in that of the canvas that shows the touched point. */
export const HIGHLIGHT_ID = "highLightCav";

/** The charts of a row over its categories: their data, their tooltip and the ring around the touched point. */
@scriptClass("zorvquib.VisMicroChartCell")
export class VisMicroChartCell extends VisChart {
  /** The row's table hears the fingers, and the mouse. */
  override isAndroid = true;
  override isDrawAxis = false;
  override showHighlightLine = false;
  override themeColor = "#FFFFFF";

  declare widget: VisMicroChart;
  declare config: SparklineProps | BarProps;
  /** The values of the row, see `VALUE`. */
  declare refv: (ValueCell | undefined)[];
  /** The first metric of the row, in a list of key figures. */
  kpiOffset = 0;
  /** One of `THEME`. */
  theme = 0;

  override markupString =
    `<div id="{@id}" class="zorvquib-Chart quib-cell-chart {@cssClass}" style="width:{@width}px;height:{@height}px">` +
    `<canvas></canvas><canvas class="quib-touched-point" width="0" height="0"></canvas></div>`;
  override markupSlots: Record<string, (this: any) => any> = {
    canvas(this: VisMicroChartCell) {
      return this.domNode!.firstChild;
    },
    highlightCanvas(this: VisMicroChartCell) {
      return this.domNode!.children[1];
    },
  };

  get series(): Series {
    return this.model!.series[0]!;
  }

  /** Nobody reads them, and the page would be laid out for every cell. */
  override adjustWidgetOffsets(): void {}

  override drawBackground(): void {}

  /** The canvas of the touched point gets its size with the first touch. */
  override sizeCanvases(): void {
    sizeCanvas(this.canvas, this.getWidth(), this.getHeight());
  }

  /** Draws the row that it has got. */
  reDrawChart(): void {
    clearCanvas(this.canvas);
    this.baseModel = undefined;
    this.data.processLinearData(this);
    this.windowSize = this.series.rv.length;
    this.currentHighlight = undefined;
    this.plotRow();
  }

  plotRow(): void {
    if (this.windowSize > 1) this.plot();
  }

  /** Where a line of that width is sharp. */
  sharpen(y: number, lineWidth: number): number {
    return lineWidth % 2 ? Math.floor(y) + 0.5 : y;
  }

  drawHorizontal(y: number, left: number, right: number, lineWidth: number, color?: string): void {
    const context = this.context!;
    context.lineWidth = lineWidth;
    if (color) context.strokeStyle = color;
    context.beginPath();
    context.moveTo(left, y);
    context.lineTo(right, y);
    context.stroke();
  }

  /** The points of the series; positions without a value have none. */
  findPoints(): Points {
    const { margin, utils, RTX } = this;
    return Array.from(valuesOf(this.series), (value, n) =>
      Number.isNaN(value) ? undefined : { x: n * RTX + margin.l, y: utils.getYValue(this, value) },
    );
  }

  // Touch

  /** A point of the page in pixels of the cell. */
  toCell(pageX: number, pageY: number): Point {
    const { x, y } = dom.position(this.domNode, true);
    return { x: pageX - x, y: pageY - y };
  }

  /** Whether a place of the cell lies under the columns that stay. */
  isCovered(x: number): boolean {
    const { enableSmoothScroll, _scroller } = this.widget;
    return enableSmoothScroll && this.domNode!.parentElement!.offsetLeft + x < (_scroller?.origin?.x ?? 0);
  }

  /** Name and value of what is at a position, and of the reference. */
  describe(index: number): TooltipItem[] {
    const { categories, mtrcs } = this.model!;
    const { refv, config, series, widget } = this;
    const offset = Number(this.kpiOffset) || 0;
    const nameOf = (metric: number) => mtrcs?.items[offset + metric] ?? "";
    const items = [
      { n: categories.tn ?? "", v: categories.items[index] ?? "" },
      { n: widget.sparklineProps.zorvAssMetric || nameOf(VALUE.series), v: series.v[index] ?? "" },
    ];
    if (refv.length > 1 && config.mbRefLine) {
      items.push({ n: nameOf(VALUE.reference), v: refv[VALUE.reference]?.v ?? "" });
    }
    return items;
  }

  /** Tells in the widget's tooltip what is at the position, and puts a ring around its point. */
  showPoint(index: number, pageX: number, pageY: number, point: Point, color: string): void {
    const { widget, utils } = this;
    const tooltip = widget._tooltip!;
    widget.clearTouchedPoint();
    tooltip.displayInfo(this.describe(index));
    tooltip.toggle(true);
    tooltip.setBorderColor(color);
    const root = dom.position(widget.domNode, true);
    const gap = Math.round(FINGER * utils.getScreenZoomFactor());
    utils.positionTooltip(tooltip.domNode, { x: pageX - root.x, y: pageY - root.y }, widget.domNode, gap);
    this.drawRing(point, color);
  }

  private drawRing(point: Point, color: string): void {
    const { highlightCanvas, utils, widget } = this;
    const [width, height] = [this.getWidth(), this.getHeight()];
    sizeCanvas(highlightCanvas, width, height);
    const context = contextOf(highlightCanvas);
    const x = Math.min(Math.max(point.x, RING), width - RING);
    const y = Math.min(Math.max(point.y, RING), height - RING);
    const drawDisk = (radius: number, fill: boolean) =>
      utils.drawArc(this, x, y, radius, 0, 2 * Math.PI, true, fill, context);
    Object.assign(context, { fillStyle: "#FFFFFF", strokeStyle: color, globalAlpha: 0.8, lineWidth: 1 });
    drawDisk(RING, true);
    context.globalAlpha = 1;
    drawDisk(RING, false);
    context.fillStyle = color;
    drawDisk(RING / 2, true);
    highlightCanvas.id = HIGHLIGHT_ID + widget.domNode!.id;
  }
}
