import { scriptClass } from "../core/classes";
import { plainPixel } from "../core/density";
import { localeText } from "../core/locale/descriptors";
import { Vis } from "../vis/Vis";
import type { DomEvent } from "../widgets/_HasMarkup";
import { slot } from "../widgets/slot";
import { clearCanvas, contextOf, sizeCanvas, sizeOf } from "./canvas";
import type { ChartFormats, ChartModel, Margins, Series } from "./chart";
import { VisChartData } from "./VisChartData";
import { VisChartUtils } from "./VisChartUtils";

/** Bits of `drawGridLines`. */
export const GRID_LINES = { horizontal: 1, vertical: 2 } as const;

const TIP = "-tooltip";
const PIXEL = plainPixel();
/** Pixels from a point to the tooltip above it. */
const TIP_DISTANCE = 20 * PIXEL;
const LAYER = "position:absolute;top:0;left:0";

/** The name of a line: that of its element in each row of the column headers. */
function seriesName({ hi }: Pick<Series, "hi">, { colHeaders = [] }: Pick<ChartModel, "colHeaders">): string {
  const nameAt = (level: number) => colHeaders[level]?.items?.[hi[level]!]?.n;
  return colHeaders.length === hi.length ? hi.map((_, level) => nameAt(level)).join(" ") : (nameAt(0) ?? "");
}

/** Whether the browser can draw on a canvas, when the first chart has found out that it can. */
let canDraw = false;

/**
 * The base of the canvas charts. Three canvases lie on each other: background and axes, lines, and what is touched.
 * Subclasses draw the data.
 */
@scriptClass("zorvquib.VisChart")
export class VisChart extends Vis {
  /** For a new size one rendering is enough. */
  override skipReRender = true;
  utils = VisChartUtils;
  data = VisChartData;
  declare model?: ChartModel;
  /** The model as it came, while the chart works on one derived from it. */
  baseModel?: ChartModel;
  formatProp: ChartFormats = { backgroundClr: [0, 0, 0], backgroundAlpha: 1, textClr: [255, 255, 255] };

  /** The last labels placed on each axis. */
  prevYLabel = { x: 0, y: 0, h: 0 };
  prevXLabel = { x: 0, y: 0, w: 0 };
  themeColor = "#000000";
  highlightColor = "#ff8833";
  margin: Margins = { t: 50 * PIXEL, r: 2 * PIXEL, b: 30 * PIXEL, l: 2 * PIXEL };
  xLabelPadding = 10 * PIXEL;
  yLabelPadding = 10 * PIXEL;
  isDrawAxis = true;
  drawXAxisLabels = true;
  drawYAxisLabels = true;
  isHighlightOnTouch = true;
  /** The y axis has a scale of round values. */
  isLinearChart = true;
  /** A touch highlights all lines at a position, otherwise one point. */
  showHighlightLine = true;
  /** False when the browser has no canvas to draw on. */
  browserSupportsHtml5 = true;
  /** Off: only the first line is drawn. */
  multiLine = true;
  /** Bits of `GRID_LINES`. */
  drawGridLines = 3;
  /** Each touch finds the line nearest to the finger; otherwise the first one stays. */
  switchSeriesOnTouch = true;
  isAnimateLines = false;
  isTimeSeries = false;

  /** Number of positions in the data. */
  windowSize = 0;
  /** Pixels from one position to the next, and for a unit of value. */
  RTX = 0;
  RTY = 0;
  /** The line and the positions that the touch highlights; -1 for none. */
  seriesIndex = -1;
  prevHighlight?: number;
  currentHighlight?: number;
  tooltipOn = false;

  canvas!: HTMLCanvasElement;
  animationCanvas!: HTMLCanvasElement;
  highlightCanvas!: HTMLCanvasElement;
  declare tooltip: HTMLElement;

  override markupString =
    `<div id="{@id}" class="zorvquib-Chart {@cssClass}" zorvAttach:mousedown,mouseup,mousemove,click ` +
    `style="position:relative;width:{@width}px;height:{@height}px;top:{@top}px;left:{@left}px">` +
    `<canvas></canvas><canvas style="${LAYER}"></canvas><canvas style="${LAYER}"></canvas>` +
    `<div id="{@id}${TIP}" class="zorvquib-Chart-tooltip"></div></div>`;
  override markupSlots: Record<string, ReturnType<typeof slot>> = {
    canvas: slot(0),
    animationCanvas: slot(1),
    highlightCanvas: slot(2),
    tooltip: slot(-1),
  };

  get context(): CanvasRenderingContext2D {
    return contextOf(this.canvas);
  }
  get animationContext(): CanvasRenderingContext2D {
    return contextOf(this.animationCanvas);
  }
  get highlightContext(): CanvasRenderingContext2D {
    return contextOf(this.highlightCanvas);
  }

  /** Every chart has margins and label records of its own: they change while it draws. */
  override postApplyProperties(): void {
    super.postApplyProperties?.();
    this.margin = { ...this.margin };
    this.prevYLabel = { ...this.prevYLabel };
    this.prevXLabel = { ...this.prevXLabel };
  }

  // Rendering

  override postBuildRendering(): boolean | void {
    super.postBuildRendering();
    const message = this.findObstacle();
    if (message) {
      this.renderErrorMessage(message);
      return;
    }
    if (this.isLinearChart) this.data.processLinearData(this);
    else this.data.process(this);
    this.windowSize = this.model!.series?.[0]?.rv.length ?? 0;
    this.sizeCanvases();
    this.drawBackground();
    if (this.windowSize > 1) this.plot();
  }

  /** Why nothing can be drawn; empty when something can. */
  findObstacle(): string {
    this.browserSupportsHtml5 = canDraw ||= !!this.canvas.getContext("2d");
    if (!this.browserSupportsHtml5) {
      return localeText("YOUR_BROWSER_NOT_SUPPORT_HTML5", 8126, "Your browser does not support HTML5");
    }
    if (!this.model) return localeText("NO_MODEL_PROVIDED", 8426, "No model provided");
    return this.model.err || this.model.eg || "";
  }

  sizeCanvases(): void {
    for (const name of ["canvas", "animationCanvas", "highlightCanvas"] as const) {
      sizeCanvas(this[name], this.getWidth(), this.getHeight());
    }
  }

  drawBackground(): void {
    this.utils.fillBackground(this);
  }

  /** The greatest value, or the end of the scale once there is one. */
  getMaxValue(): number | undefined {
    return this.model?.mvalues?.at(-1);
  }

  getMinValue(): number | undefined {
    return this.model?.mvalues?.[0];
  }

  plot(): void {
    this.drawChart();
    if (this.model!.err || this.model!.eg || !this.isDrawAxis) return;
    // A line on its way gets its labels when it is there.
    if (this.animatesLine() && !this.isTimeSeries) this.drawAxis();
    else this.drawLabels();
  }

  /** Whether the chart draws one line only, and lets it grow. */
  animatesLine(): boolean {
    return this.isAnimateLines && (!this.multiLine || this.model!.series.length === 1);
  }

  drawChart(): void {}

  drawAxis(): void {
    const context = this.context!;
    const { t, r, b, l } = this.margin;
    const { width, height } = sizeOf(this.canvas);
    context.save();
    Object.assign(context, { strokeStyle: this.utils.getColor(this), lineWidth: 2 * PIXEL, globalAlpha: 0.3 });
    context.strokeRect(l, t, width - l - r, height - t - b);
    context.restore();
  }

  /** The labels of the y axis, with dotted lines between its ends. */
  drawLabels(): void {
    if (!this.isDrawAxis || !this.drawYAxisLabels) return;
    Object.assign(this.prevYLabel, { x: 0, y: 0, h: 0 });
    const { mvalues, ylbls = [] } = this.model!;
    const end = this.isTimeSeries ? mvalues.length : mvalues.length - 1;
    mvalues.forEach((value, n) => {
      const y = this.utils.getYValue(this, value);
      const isPlaced = this.utils.addDataLabel(this, String(ylbls[n]), y, this.prevYLabel);
      if (isPlaced && this.drawGridLines & GRID_LINES.horizontal && n > 0 && n < end) {
        this.drawHorizontalLine(Math.floor(y));
      }
    });
  }

  drawHorizontalLine(y: number): void {
    this.utils.drawHighlightLine(this, y + 0.5);
  }

  // Touch

  /** Shows what is at a position; a negative one hides it. */
  renderTooltip(index: number, touchX: number, _touchY: number): void {
    const { tooltip, margin } = this;
    tooltip.style.display = index < 0 ? "none" : "block";
    if (index < 0) return;
    const { categories, series } = this.model!;
    const shown = !this.multiLine
      ? series.slice(0, 1)
      : this.showHighlightLine
        ? series
        : series.slice(this.seriesIndex, this.seriesIndex + 1);
    const lines = shown.map((line) => `${seriesName(line, this.model!)}: ${line.v[index]}`);
    tooltip.replaceChildren(
      ...[categories.items[index]!, ...lines].map((text) => {
        const line = document.createElement("div");
        line.textContent = text;
        return line;
      }),
    );
    const { offsetWidth, offsetHeight } = tooltip;
    const rightmost = this.getWidth() - margin.r - offsetWidth;
    const left = touchX - offsetWidth / 2;
    let top = 0;
    if (!this.showHighlightLine) {
      const y = this.utils.getYValue(this, series[this.seriesIndex]!.rv[index]!);
      const above = y - offsetHeight - TIP_DISTANCE;
      top = above < 0 ? y : above;
    }
    this.utils.translateCSS(left < margin.l ? margin.l : Math.min(left, rightmost), top, false, tooltip);
  }

  /** How many positions the chart's width shows. A window of one is touched like one of two. */
  shownPositions(): number {
    const { rns = 0, rne = 0 } = this.model!;
    return rne - rns > 0 ? Math.max(rne - rns, 2) : this.windowSize;
  }

  /** The first of them in the data. */
  firstPosition(): number {
    const { rns = 0, rne = 0 } = this.model!;
    return rne - rns === 1 ? Math.max(rns - 1, 0) : rns;
  }

  /** The position under an x of the chart, counted from the first one that is shown. */
  getTouchValue(x: number, _y?: number): number | undefined {
    const { l, r } = this.margin;
    const count = this.shownPositions();
    const position = Math.round(((x - l) * (count - 1)) / (this.getWidth() - l - r - 1));
    return position < count ? position : undefined;
  }

  /** The line that a touch at a position means. */
  findSeries(position: number, touchY: number): number {
    return this.utils.getSeriesIndexAndYValue(this, position, touchY).si;
  }

  /** Subclasses draw the highlight of a position; a negative one takes it away. */
  highlightPoint(_index: number, ..._touch: number[]): void {}

  handleTouchBegin(pageX: number, pageY: number): void {
    if (!this.isHighlightOnTouch || !this.browserSupportsHtml5) return;
    this.tooltipOn = true;
    this.seriesIndex = -1;
    this.adjustWidgetOffsets();
    this.handleTouchMove(pageX, pageY);
  }

  handleTouchMove(pageX: number, pageY: number): void {
    if (!this.tooltipOn || !this.isHighlightOnTouch || !this.browserSupportsHtml5 || this.windowSize <= 1) return;
    const { touchX, touchY } = this.utils.getTouchXYOnWidget(pageX, pageY, this);
    const { l, t, b } = this.margin;
    if (touchX < l || touchY < t || touchY > sizeOf(this.canvas).height - b) return;
    const index = this.getTouchValue(touchX, touchY);
    if (index === undefined) return;
    const position = this.firstPosition() + index;
    const picksLine = this.seriesIndex === -1 || this.switchSeriesOnTouch;
    const line = picksLine ? this.findSeries(position, touchY) : this.seriesIndex;
    if (!this.model!.series[line]!.rv[position]) return;
    this.seriesIndex = line;
    this.prevHighlight = this.currentHighlight;
    this.currentHighlight = index;
    this.renderTooltip(index, touchX, touchY);
    if (this.isTimeSeries) this.highlightPoint(index, touchX, touchY);
    else this.highlightPoint(index, touchY);
  }

  handleTouchEnd(): void {
    if (!this.browserSupportsHtml5 || !this.model || this.model.err) return;
    this.tooltipOn = false;
    this.seriesIndex = -1;
    this.currentHighlight = undefined;
    clearCanvas(this.highlightCanvas);
    this.renderTooltip(-1, 0, 0);
  }

  // On the phone the widgets hear touches themselves.

  _onmousedown({ e }: DomEvent): void {
    if (!this.isAndroid) this.handleTouchBegin(e.pageX, e.pageY);
  }

  _onmouseup(_event: DomEvent): void {
    if (!this.isAndroid) this.handleTouchEnd();
  }

  _onmousemove({ e }: DomEvent): void {
    if (!this.isAndroid) this.handleTouchMove(e.pageX, e.pageY);
  }
}
