import { rawValue } from "../../charts/values";
import { scriptClass } from "../../core/classes";
import { localeText } from "../../core/locale/descriptors";
import { measureTextWidthWithCanvas } from "../../vis/util/textSize";
import { truncateTextToLineWithWordWrap } from "../../vis/util/truncation";
import { VALUE } from "../model/rowModels";
import type { BulletProps } from "../properties";
import { isFixed, type ThemeColors, themeColors } from "../theme";
import { type BulletLayout, findFault, formatMinimum, layOutBullet, type Span } from "./bulletLayout";
import { type TouchedPoint, VisMicroChartCell } from "./VisMicroChartCell";

const LABEL = { fontFamily: "Arial, sans-serif", fontSize: "7pt" };
const MESSAGE = { fontFamily: "Arial, sans-serif", fontSize: "10pt" };

const messages = {
  insufficient: () =>
    localeText("MICROCHARTS_BULLET_METRIC_INSUFFICIENT", 10860, "Insufficient data to plot the graph"),
  outOfRange: () =>
    localeText("METRIC_OF_BULLET_OUT_OF_MAX_GRAPH_RANGE", 10381, "Metric of Bullet is out of the max graph range"),
};

/** A value as a bar before three bands, with its target as a line. */
@scriptClass("zorvquib.VisMicroChartBullet")
export class VisMicroChartBullet extends VisMicroChartCell {
  declare config: BulletProps;
  declare colors: ThemeColors;
  /** All rows keep room for the label of the minimum. */
  showMinLabel = false;

  override postApplyProperties(): void {
    this.colors = themeColors(this.theme, this.config);
    if (isFixed(this.theme)) this.colors.blueBarNegColor = this.config.mwNegCol;
  }

  /** The values, counted from the minimum of the axis. */
  private get values() {
    const valueAt = (place: number) => rawValue(this.refv[place]) - this.config.mfMinValue;
    return {
      value: valueAt(VALUE.bullet),
      maximum: valueAt(VALUE.maximum),
      low: valueAt(VALUE.low),
      medium: valueAt(VALUE.medium),
      target: valueAt(VALUE.target),
    };
  }

  private get isNegative(): boolean {
    return rawValue(this.refv[VALUE.bullet]) < 0;
  }
  get targetColor(): string {
    return this.isNegative ? this.colors.blueBarNegColor : this.colors.blueBarPosColor;
  }
  get refLineColor(): string {
    return this.isNegative ? this.colors.refLineNegColor : this.colors.refLinePosColor;
  }

  override drawChart(): void {
    const { values, canvas, config } = this;
    const fault = findFault(values);
    if (fault) {
      this.drawMessage(messages[fault]());
      return;
    }
    const layout = layOutBullet(values, canvas, config.mbInvertAxis, this.showMinLabel);
    this.drawParts(layout);
    if (layout.minimum) this.labelMinimum(layout.minimum.x);
  }

  private drawMessage(message: string): void {
    const { context, canvas, textColor } = this;
    context.font = `${MESSAGE.fontSize} ${MESSAGE.fontFamily}`;
    context.fillStyle = textColor;
    context.textBaseline = "middle";
    context.fillText(truncateTextToLineWithWordWrap(message, MESSAGE, canvas.width, 1), 0, canvas.height / 2);
  }

  private drawParts(layout: BulletLayout): void {
    const { config, colors, context, canvas } = this;
    const { top, height } = layout;
    const draw = (part: Span | undefined, color: string, y = top, tall = height) => {
      if (!part) return;
      context.fillStyle = color;
      context.fillRect(...([part.x, y, part.width, tall].map(Math.round) as [number, number, number, number]));
    };
    if (config.mbRefBands) {
      draw({ x: 0, width: canvas.width }, colors.bandColor3);
      draw(layout.medium, colors.bandColor2);
      draw(layout.low, colors.bandColor1);
    }
    draw(layout.bar, this.targetColor, top + height / 4, height / 2);
    if (config.mbRefLine) draw(layout.target, this.refLineColor);
    draw(layout.minimum, "#000000");
  }

  /** The label keeps to the cell. */
  private labelMinimum(x: number): void {
    const { context, canvas, textColor, config } = this;
    const text = formatMinimum(config.mfMinValue);
    const width = measureTextWidthWithCanvas(text, LABEL) - 1;
    context.font = `${LABEL.fontSize} ${LABEL.fontFamily}`;
    context.fillStyle = textColor;
    context.textBaseline = "bottom";
    context.fillText(text, Math.max(Math.min(x - width / 2, canvas.width - width), 0), canvas.height - 1);
  }

  /** Value and target, wherever the cell is touched. */
  override touch(): TouchedPoint | undefined {
    const { config, refv } = this;
    if (!config.mbShowTooltip) return undefined;
    const fault = findFault(this.values);
    const items = [{ n: `${config.zorvAssMetric || this.nameOf(VALUE.bullet)}:`, v: refv[VALUE.bullet]?.v ?? "" }];
    if (config.mbRefLine) items.push({ n: `${this.nameOf(VALUE.target)}:`, v: refv[VALUE.target]?.v ?? "" });
    return { index: 0, items, color: this.targetColor, message: fault && messages[fault]() };
  }
}
