import { clearCanvas, contextOf, sizeCanvas } from "../../charts/canvas";
import { scriptClass } from "../../core/classes";
import { localeText } from "../../core/locale/descriptors";
import type { GridData, ValueCell } from "../../models/gridData";
import { AndroidVis } from "../../vis/AndroidVis";
import { dom } from "../../widgets/dom";
import { rawValue, VALUE } from "../model/rowModels";
import type { BulletProps } from "../properties";
import { isFixed, themeColors } from "../theme";
import type { VisMicroChart } from "../VisMicroChart";
import { type BulletLayout, findFault, formatMinimum, layOutBullet, type Span } from "./bulletLayout";

/** Pixels between the cell and the tooltip beside it. */
const BESIDE = 10;
const FREE_BELOW = 5;

const messages = {
  insufficient: () =>
    localeText("MICROCHARTS_BULLET_METRIC_INSUFFICIENT", 10860, "Insufficient data to plot the graph"),
  outOfRange: () =>
    localeText("METRIC_OF_BULLET_OUT_OF_MAX_GRAPH_RANGE", 10381, "Metric of Bullet is out of the max graph range"),
};

/** A value as a bar before three bands, with its target as a line. */
@scriptClass("zorvquib.VisMicroChartBullet")
export class VisMicroChartBullet extends AndroidVis {
  declare model?: GridData & { mtrcs?: { items: string[] } };
  declare widget: VisMicroChart;
  declare config: BulletProps;
  /** The values of the row, see `VALUE`. */
  declare refv: (ValueCell | undefined)[];
  kpiOffset = 0;
  /** One of `THEME`. */
  theme = 0;
  /** The colour of the names beside the graph. */
  labelColorRGB?: readonly number[];
  /** All rows keep room for the label of the minimum. */
  showMinLabel = false;
  /** The colours of the last drawing. */
  targetColor = "";
  refLineColor = "";
  tooltipErrMsg?: string;

  declare canvas: HTMLCanvasElement;
  declare minLabel: HTMLElement;
  declare errorMsg: HTMLElement;

  override markupString =
    `<div id="{@id}" class="zorvquib-Chart quib-cell-chart {@cssClass}" style="width:{@width}px;height:{@height}px">` +
    `<canvas></canvas><div class="quib-bullet-label"></div><div class="quib-bullet-message"></div></div>`;
  override markupSlots: Record<string, (this: any) => any> = {
    canvas(this: VisMicroChartBullet) {
      return this.domNode!.firstChild;
    },
    minLabel(this: VisMicroChartBullet) {
      return this.domNode!.children[1];
    },
    errorMsg(this: VisMicroChartBullet) {
      return this.domNode!.lastChild;
    },
  };

  /** Nobody reads them, and the page would be laid out for every cell. */
  override adjustWidgetOffsets(): void {}

  override postBuildRendering(): boolean | void {
    super.postBuildRendering();
    sizeCanvas(this.canvas, this.getWidth(), this.getHeight());
    this.drawChart();
  }

  reDrawChart(): void {
    clearCanvas(this.canvas);
    this.drawChart();
  }

  drawChart(): void {
    const { refv, config } = this;
    const valueAt = (place: number) => rawValue(refv[place]) - config.mfMinValue;
    const values = {
      value: valueAt(VALUE.bullet),
      maximum: valueAt(VALUE.maximum),
      low: valueAt(VALUE.low),
      medium: valueAt(VALUE.medium),
      target: valueAt(VALUE.target),
    };
    const fault = findFault(values);
    this.tooltipErrMsg = fault && messages[fault]();
    this.errorMsg.textContent = this.tooltipErrMsg ?? "";
    this.minLabel.textContent = "";
    if (fault) return;
    const size = { width: this.getWidth(), height: this.getHeight() };
    const layout = layOutBullet(values, size, config.mbInvertAxis, this.showMinLabel);
    this.drawParts(layout, rawValue(refv[VALUE.bullet]) < 0);
    if (layout.minimum) this.labelMinimum(layout.minimum.x, size.width);
  }

  private drawParts(layout: BulletLayout, isNegative: boolean): void {
    const { config, theme } = this;
    const context = contextOf(this.canvas);
    const colors = themeColors(theme, config);
    const negative = isFixed(theme) ? config.mwNegCol : colors.blueBarNegColor;
    this.targetColor = isNegative ? negative : colors.blueBarPosColor;
    this.refLineColor = isNegative ? colors.refLineNegColor : colors.refLinePosColor;
    const { top, height } = layout;
    const draw = (part: Span | undefined, color: string, y = top, tall = height) => {
      if (!part) return;
      context.fillStyle = color;
      context.fillRect(...([part.x, y, part.width, tall].map(Math.round) as [number, number, number, number]));
    };
    if (config.mbRefBands) {
      draw({ x: 0, width: this.getWidth() }, colors.bandColor3);
      draw(layout.medium, colors.bandColor2);
      draw(layout.low, colors.bandColor1);
    }
    draw(layout.bar, this.targetColor, top + height / 4, height / 2);
    if (config.mbRefLine) draw(layout.target, this.refLineColor);
    draw(layout.minimum, "#000000");
  }

  /** The label keeps to the cell. */
  private labelMinimum(x: number, width: number): void {
    const { minLabel, labelColorRGB, widget } = this;
    const text = formatMinimum(this.config.mfMinValue);
    const wide = widget.getTextWidth(text, "", "Arial", 7) - 1;
    minLabel.textContent = text;
    minLabel.style.left = `${Math.max(Math.min(Math.round(x - wide / 2), Math.round(width - wide)), 0)}px`;
    minLabel.style.color = labelColorRGB ? `rgb(${labelColorRGB})` : "";
  }

  // Touch

  /** Tells the value and its target beside the cell, wherever it was touched. */
  override showTooltip(): boolean {
    const { config, tooltipErrMsg, refv, widget } = this;
    if (!config.mbShowTooltip) return false;
    const tooltip = widget._tooltip!;
    widget.clearTouchedPoint();
    if (tooltipErrMsg) tooltip.renderErrMsg(tooltipErrMsg);
    else {
      const nameOf = (metric: number) => this.model?.mtrcs?.items[(Number(this.kpiOffset) || 0) + metric] ?? "";
      const items = [{ n: `${config.zorvAssMetric || nameOf(VALUE.bullet)}:`, v: refv[VALUE.bullet]?.v ?? "" }];
      if (config.mbRefLine) items.push({ n: `${nameOf(VALUE.target)}:`, v: refv[VALUE.target]?.v ?? "" });
      tooltip.displayInfo(items, undefined, true);
      tooltip.setBorderColor(this.targetColor);
    }
    tooltip.toggle(true);
    this.placeTooltip(tooltip.domNode!);
    return true;
  }

  private placeTooltip(node: HTMLElement): void {
    const { widget } = this;
    const table = dom.position(widget._leftChart!.domNode);
    const cell = dom.position(this.domNode);
    const { offsetWidth: w, offsetHeight: h } = node;
    let top = Math.max(cell.y - table.y + Math.floor((this.getHeight() - h) / 2), 0);
    if (top + h > widget.getHeight()) top = widget.getHeight() - h - FREE_BELOW;
    const isRight = cell.x + cell.w / 2 > table.x + table.w / 2;
    const left = cell.x - table.x + (isRight ? -w - BESIDE : cell.w + BESIDE);
    widget._tooltip!.posTo({ x: Math.max(left, 0), y: top });
  }
}
