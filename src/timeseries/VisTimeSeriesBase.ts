import { contextOf, sizeCanvas } from "../charts/canvas";
import type { ChartModel, ColumnLevel } from "../charts/chart";
import { getRGBWithOpacity, isLight } from "../charts/colors";
import { LABEL_CLASS } from "../charts/labels";
import { VisChartLine } from "../charts/VisChartLine";
import { mix, type Props, scriptClass } from "../core/classes";
import { plainPixel } from "../core/density";
import { desc, localeText } from "../core/locale/descriptors";
import { page } from "../host/page";
import type { DocModel } from "../models/DocModel";
import { getComputedFontStyle, newRuler, type Ruler } from "../vis/util/textSize";
import { _HasTouchScroller, type ScrollerConfig } from "../widgets/touch/_HasTouchScroller";
import { _TouchGestures } from "../widgets/touch/_TouchGestures";
import { _HasTimeSeriesMarkup } from "./_HasTimeSeriesMarkup";
import { type ChartStatus, chartIDOf, newChartID } from "./chartStatus";
import {
  LINE_COLORS,
  readFormats,
  readLineColors,
  type SavedTimeSeries,
  type SeriesFormats,
  THEME,
  type Theme,
} from "./properties";
import type { PointAddress } from "./selections";

const PIXEL = plainPixel();
const OVERVIEW_HEIGHT = 90 * PIXEL;
/** Above and below the plot: intervals, tooltips and labels, or on a low chart the labels alone. */
const ROOMY = { t: 70 * PIXEL, b: 50 * PIXEL };
const TIGHT = { t: 10 * PIXEL, b: 25 * PIXEL };
/** For a lower plot, first the overview gives way and then the intervals. */
const LEAST_PLOT = 70 * PIXEL;

/** The grid data of a time series. */
export interface TimeSeriesModel extends ChartModel {
  k?: string;
  mid?: string;
  vp?: SavedTimeSeries;
  /** The page-by headers. */
  phs?: { show?: boolean };
  docModel?: DocModel;
  layoutModel?: DocModel;
  /** It has been drawn. */
  processed?: boolean;
  /** Added: the point that people have selected. */
  selection?: PointAddress | undefined;
}

/** Font, factor and style class → what measures texts in them, for the life of the page. */
const rulers = new Map<string, { widthOf: Ruler; paddings: number }>();

const isMetric = (items?: ColumnLevel["items"]): boolean => !!items?.[0]?.cs;

/** Why the data makes no time series. */
function findFault({ colHeaders, categories }: TimeSeriesModel): string | undefined {
  if (categories && categories.items.length < 2) {
    return localeText(
      "THERE_IS_NOT_ENOUGH_DATA_TO_PLOT_THE_GRAPH",
      8475,
      "There is not enough data to plot the graph.",
    );
  }
  if (isMetric(colHeaders?.at(-1)?.items)) return undefined;
  return localeText(
    "TIME_SERIES_TEMPLATE_VALIDATION",
    8626,
    "The Time Series widget requires at least one attribute on the row axis and at least one metric on the column axis; optionally, one attribute can be placed above the metrics.",
  );
}

/** What all parts of a time series share: its data, look, size and messages, and what the user has chosen. */
@scriptClass("zorvquib.VisTimeSeriesBase")
export class VisTimeSeriesBase extends mix(VisChartLine, _HasTimeSeriesMarkup, _TouchGestures, _HasTouchScroller) {
  declare model?: TimeSeriesModel;
  declare baseModel?: TimeSeriesModel;
  declare formatProp: SeriesFormats;
  declare tooltip: HTMLElement;
  /** The gestures hear the mouse as well. */
  override isAndroid = true;
  override isTimeSeries = true;
  override chartLineColors = LINE_COLORS;
  override switchSeriesOnTouch = false;
  override multiTouch = true;
  override margin = { ...ROOMY, r: PIXEL, l: 5 * PIXEL };
  /** The most x labels in what is seen. */
  override maxXLabels = 4;
  /** Place and range of the content are the scroller's own: told here they would move a chart that doesn't stand yet. */
  override scrollerConfig: ScrollerConfig = { bounces: false, showScrollbars: false, useTranslate3d: true };
  /** The chart can be dragged beyond its ends, and springs back. */
  scrollPast = true;
  isAndroidTab = false;

  /** Heights of the overview and of the chart above it. */
  masterChartHeight = 0;
  slaveChartHeight = 0;
  /** The plot has taken the room of the intervals, and tooltips lie over it. */
  isLow = false;
  chartID = "";
  declare chartStatus: ChartStatus;
  /** By the chart's background. */
  theme: Theme = THEME.dark;
  glowColor = "";

  override init(props?: Props): void {
    this.formatProp = readFormats(undefined, this.getAppLevelTheme());
    super.init(props);
  }

  // Data

  override initFromVisProps(properties?: SavedTimeSeries): void {
    this.formatProp = readFormats(properties, this.getAppLevelTheme());
    this.chartLineColors = readLineColors(properties);
    this.glowColor = this.utils.rgb2rgbStr(this.formatProp.tooltipClr);
  }

  /** Applications are dark. */
  getAppLevelTheme(): Theme {
    return THEME.dark;
  }

  override getMaxValue(): number | undefined {
    return this.formatProp.maxValue ?? super.getMaxValue();
  }

  override getMinValue(): number | undefined {
    return this.formatProp.minValue ?? super.getMinValue();
  }

  /** Notes in the data why it can't be drawn. What the server says about it comes first. */
  checkData(model: TimeSeriesModel): void {
    if (model.eg != null) return;
    const fault = findFault(model);
    if (fault) model.err = fault;
  }

  isMetric(items?: ColumnLevel["items"]): boolean {
    return isMetric(items);
  }

  /** By the widget's document, or else the layout that it fills. */
  getChartID(docModel?: DocModel): string {
    const { model = {} as TimeSeriesModel } = this;
    return chartIDOf(model, docModel ?? this.layoutModel ?? model.layoutModel) ?? (this.chartID || newChartID());
  }

  getModelK(): string {
    return this.baseModel?.k ?? "";
  }

  hasPageBy(): boolean {
    return !!(this.baseModel ?? this.model)?.phs?.show;
  }

  /** The first one, until people choose another. */
  get markedInterval(): number {
    return Math.max(Number(this.chartStatus.currSelectionIdx), 0);
  }

  /** Stores a window of the data, and shows the model the stored one. */
  updateRnsRne(rns?: number, rne?: number): void {
    const { chartStatus } = this;
    const isMoved = rns !== chartStatus.rns || rne !== chartStatus.rne;
    if (rne && rns !== undefined && isMoved) {
      const first = this.model!.categories?.items[rns];
      Object.assign(chartStatus, { rns, rne, first, isAtEnd: rne === this.windowSize });
    }
    this.model!.rns = chartStatus.rns;
    this.model!.rne = chartStatus.rne;
  }

  // Look

  /** The background lies on white. */
  updateTheme(): void {
    const { backgroundClr, backgroundAlpha } = this.formatProp;
    const seen = getRGBWithOpacity([255, 255, 255], backgroundAlpha, backgroundClr)!;
    this.theme = isLight(seen) ? THEME.light : THEME.dark;
  }

  /** The width of the plot that is seen. */
  getChartWidthOnScreen(): number {
    return this.getWidth() - this.margin.r - this.margin.l - this.chartStatus.legendBarWidth;
  }

  override preBuildRendering(): boolean | void {
    this.masterChartHeight = OVERVIEW_HEIGHT;
    return super.preBuildRendering();
  }

  /** A touch asks for them anew; before the first one nobody needs them. */
  override adjustWidgetOffsets(): void {
    if (this.hasRendered) super.adjustWidgetOffsets();
  }

  /** By now the height is a number. */
  override buildDom(): HTMLElement | undefined {
    const height = this.getHeight();
    const isShort = (taken: number) => height - taken - ROOMY.t - ROOMY.b < LEAST_PLOT;
    if (isShort(this.masterChartHeight)) this.masterChartHeight = 0;
    this.isLow = isShort(0);
    Object.assign(this.margin, this.isLow ? TIGHT : ROOMY);
    this.slaveChartHeight = height - this.masterChartHeight;
    return super.buildDom();
  }

  override sizeCanvases(): void {
    for (const name of ["canvas", "highlightCanvas"] as const) {
      sizeCanvas(this[name], this.getWidth(), this.slaveChartHeight);
    }
  }

  get masterContext(): CanvasRenderingContext2D {
    return contextOf(this.masterCanvas);
  }

  // Texts

  /** Gives the hidden element a font or a style class, and makes its text larger by a factor when one is given. */
  private styleSpan(font: string, scale?: number, cssClass = ""): HTMLElement {
    const { textSpan } = this;
    textSpan.className = `quib-measuring-span ${cssClass}`;
    textSpan.style.font = font;
    if (scale && scale !== 1) this.utils.changeElementSize(textSpan, "fontSize", scale);
    return textSpan;
  }

  /** Measures without laying out the page. */
  getTextWidth(text: string, font: string, scale?: number, cssClass?: string): number {
    const key = [font, scale, cssClass].join();
    let known = rulers.get(key);
    if (!known) {
      const style = getComputedFontStyle(this.styleSpan(font, scale, cssClass));
      rulers.set(key, (known = { widthOf: newRuler(style), paddings: style.bonus }));
      this.styleSpan("");
    }
    return known.widthOf(text) + known.paddings;
  }

  getTextHeight(text: string, font: string, scale?: number): number {
    const span = this.styleSpan(font, scale);
    span.textContent = text;
    return span.offsetHeight;
  }

  /** The width of the text in the element, which may be outside the page. */
  getTextWidthByElem(text: string, element: HTMLElement): number {
    return this.getTextWidth(text, "", 1, element.className);
  }

  /** The widest label of the y axis. The lowest one has more room. */
  getMaxTextWidth(labels: readonly (string | number)[], font = ""): number {
    return Math.max(0, ...labels.slice(1).map((label) => this.getTextWidth(String(label), font, 1, LABEL_CLASS)));
  }

  // Messages

  override renderErrorMessage(message: string): void {
    this.errorMsg.textContent = message;
    this.errorMsg.style.display = "flex";
  }

  hideErrorMessage(): void {
    this.errorMsg.style.display = "none";
  }

  showMessage(text?: string): void {
    const { loadingMsg } = this;
    const { getLocaleString } = page;
    const loading = getLocaleString ? `${getLocaleString("LOADING", "Loading")}...` : desc(5674, "Loading...");
    loadingMsg.textContent = text ?? loading;
    loadingMsg.style.opacity = "1";
    loadingMsg.style.left = `${Math.round((this.getWidth() - loadingMsg.offsetWidth) / 2)}px`;
    loadingMsg.style.top = `${Math.round((this.getHeight() - loadingMsg.offsetHeight) / 2)}px`;
  }

  hideMessage(): void {
    this.loadingMsg.style.opacity = "0";
  }

  getLegendBarDiv(): HTMLElement {
    return this.legendBarDiv;
  }

  getTimeSelectorDiv(): HTMLElement {
    return this.timeSelectorDiv;
  }
}
