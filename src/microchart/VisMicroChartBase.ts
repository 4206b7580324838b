import { VisChartUtils } from "../charts/VisChartUtils";
import { mix, type Props, scriptClass } from "../core/classes";
import { plainPixel } from "../core/density";
import { string } from "../core/util/string";
import type { GridData } from "../models/gridData";
import { AndroidVis } from "../vis/AndroidVis";
import { css } from "../widgets/css";
import { namedSlots } from "../widgets/namedSlots";
import { _HasTouchScroller, type ScrollerConfig } from "../widgets/touch/_HasTouchScroller";
import { _TouchGestures } from "../widgets/touch/_TouchGestures";
import { Fonts } from "./fonts";
import { markupString } from "./markup";
import type { ColumnInfo } from "./model/columns";
import {
  type BarProps,
  type BulletProps,
  type OtherProps,
  readProperties,
  type SavedMicroChart,
  type Sizes,
  type SparklineProps,
  sizesAt,
} from "./properties";
import type { MicroChartStatus } from "./status";
import { themeColors } from "./theme";

/** The elements, properties, look and measures of a micro chart. */
@scriptClass("zorvquib.VisMicroChartBase")
export class VisMicroChartBase extends mix(AndroidVis, _TouchGestures, _HasTouchScroller) {
  utils = VisChartUtils;
  declare model?: GridData;
  /** By the key of the unit, what its last rendering has left. */
  declare controller?: { view?: { model?: { mcStatus?: Record<string, MicroChartStatus> } } };
  /** For a new size one rendering is enough. */
  override skipReRender = true;
  /** Charts beside the names scroll. */
  override scrollerConfig: ScrollerConfig = {
    bounces: false,
    showScrollbars: true,
    vScroll: false,
    hScroll: true,
    useTranslate3d: false,
  };
  override multiTap = true;
  override multiTouch = true;

  sparklineProps!: SparklineProps;
  barProps!: BarProps;
  bulletProps!: BulletProps;
  otherProps!: OtherProps;
  sizes: Sizes = sizesAt(plainPixel());

  /** Expandable rows, a level for each attribute. */
  isTreeMode = false;
  /** Each row is a key figure. */
  isKPI = false;
  /** Some bullet begins below its axis: all rows keep room for the label. */
  showMinLabel = false;
  showGauge = false;
  colInfos: ColumnInfo[] = [];

  /** One of `THEME`. */
  theme = 0;
  backgroundColor?: string;
  /** The grid's style classes and font size, where the chart takes them over. */
  headerCssClass = "";
  valueCssClass = "";
  fontSize = "0.8333rem";

  /** Names stay while the charts scroll sideways. */
  enableSmoothScroll = false;
  /** Place in the tables of `sizes`. */
  metricColumnsSpacing = 1;
  leftWidth = 0;
  rightWidth = 0;
  /** Pixels; 0 without a legend. */
  legendHeight = 0;
  legendDis = false;

  declare leftBox: HTMLElement;
  declare leftChart: HTMLElement;
  /** Clips what scrolls sideways. */
  declare itemsContainerNode: HTMLElement;
  declare rightBox: HTMLElement;
  declare rightChart: HTMLElement;
  declare dropShadowDiv: HTMLElement;
  declare legend: HTMLElement;
  declare legendBox: HTMLElement;
  declare legendLowBand: HTMLElement;
  declare legendMidBand: HTMLElement;
  declare legendHighBand: HTMLElement;
  declare legendLowFont: HTMLElement;
  declare legendMidFont: HTMLElement;
  declare legendHighFont: HTMLElement;
  /** Out of sight; tells the fonts of style classes. */
  declare textSpan: HTMLElement;
  /** The ring around the touched point of a chart. */
  declare touchedPoint: HTMLCanvasElement;
  declare loadingMsg: HTMLElement;
  declare tooltip: HTMLElement;
  declare textTooltip: HTMLElement;
  declare errorMsg: HTMLElement;
  /** Glows when the rows are dragged beyond their end. */
  declare indicatorEl: HTMLElement;
  declare indicatorBox: HTMLElement;
  declare sortArrowCanvas: HTMLCanvasElement;

  override markupString = markupString;
  override markupSlots = namedSlots(markupString);
  /** Of this rendering: styles may change with the next one. */
  _fonts?: Fonts;

  override init(props?: Props): void {
    Object.assign(this, readProperties());
    super.init(props);
  }

  override initFromVisProps(properties?: SavedMicroChart): void {
    const vp = properties ?? {};
    Object.assign(this, readProperties(vp));
    this.isTreeMode = String(vp.itd) === "true";
    this.otherProps.mRowHeight = Math.round(this.otherProps.mRowHeight * plainPixel());
  }

  /** Nobody reads them, and the page would be laid out once more. */
  override adjustWidgetOffsets(): void {}

  override unrender(keepDom?: boolean): void {
    this._fonts = undefined;
    super.unrender(keepDom);
  }

  getModelK(): string {
    return this.model?.k ?? "";
  }

  // Messages

  override renderErrorMessage(message: string): void {
    this.errorMsg.textContent = string.decodeHtmlString(message);
    this.errorMsg.style.display = "flex";
  }

  hideErrorMessage(): void {
    this.errorMsg.style.display = "none";
  }

  /** The fonts of this rendering. */
  get fonts(): Fonts {
    this._fonts ??= new Fonts(this.textSpan);
    return this._fonts;
  }

  // Legend

  /** Tells below the rows what the bands of the bullets mean. */
  renderLegend(): void {
    const { legend, legendBox, bulletProps, theme } = this;
    this.legendDis = this.showGauge && bulletProps.mbShowLegend;
    legend.style.display = this.legendDis ? "block" : "none";
    this.legendHeight = 0;
    if (!this.legendDis) return;
    const colors = themeColors(theme, bulletProps);
    css.addClass(legend, this.valueCssClass);
    legend.style.color = colors.legendTextColor ?? "";
    const bands = [
      [this.legendLowFont, this.legendLowBand, bulletProps.zorvBand1, colors.bandColor1],
      [this.legendMidFont, this.legendMidBand, bulletProps.zorvBand2, colors.bandColor2],
      [this.legendHighFont, this.legendHighBand, bulletProps.zorvBand3, colors.bandColor3],
    ] as const;
    for (const [name, swatch, text, background] of bands) {
      name.textContent = string.decodeHtmlString(text);
      swatch.style.backgroundColor = background;
    }
    this.legendHeight = legendBox.offsetHeight;
  }
}
