/** What the maps of an image layout share: sizes, colours, and the metrics that colour and size their shapes. */

import { groundOf } from "../charts/colors";
import { VisChartUtils } from "../charts/VisChartUtils";
import { rawValue } from "../charts/values";
import { type Props, scriptClass } from "../core/classes";
import { plainPixel } from "../core/density";
import { completeRows, findTitlePlaces, isSubtotal } from "../models/grid/headerRows";
import type { GridData, HeaderCell, ValueCell } from "../models/gridData";
import { AndroidVis } from "../vis/AndroidVis";
import { css } from "../widgets/css";
import { setGround } from "../widgets/ground";
import { CONSTANTS, SIZES } from "./constants";
import type { WidgetMatrixManagerForAndroid } from "./matrix/WidgetMatrixManagerForAndroid";
import { findFormIndices } from "./scopes";

/** What the report saves for its image layout; each member is a text. */
export interface SavedImageLayout {
  /** Background: six hexadecimal digits. */
  bc?: string;
  /** How much wider and higher than their room the maps are. */
  hr?: string;
  vr?: string;
  /** Size of the bubbles: "0" automatic, "1" the ratio `val`, otherwise twice the usual. */
  ty?: string;
  val?: string;
  /** Ids of the metrics that size and colour the shapes. */
  SizeBy?: string;
  ColorBy?: string;
  /** Ids of the attributes of shapes and of maps, in visual analysis. */
  ga?: string;
  PathToMap?: string;
  /** The map file of a report with a single map, and its display mode. */
  mf?: string;
  mt?: string;
  /** Colour of shapes without data. */
  npc?: string;
}

/** Radii by value: the largest, and the values that get the largest and the smallest. */
export interface BubbleSizes {
  maxRadius: number;
  maxValue: number;
  minValue: number;
}

const { THEME, THRESHOLD_TYPE, MAX_RATIO_LIMIT, MAX_SIZE_DEFAULT_RATIO } = CONSTANTS;
const PICTURE_NAME = /(jpe?g|png|gif|tiff|bmp)$/i;
const [COLOR, PICTURE] = [2, 4];
/** A bubble's share of the smaller side of its map, and the least radius. */
const SHARE = 0.15;
const LEAST_RADIUS = 3 * plainPixel();
/** Of a cell before there is a layout. */
const SIDE = CONSTANTS.MIN_WIDTH_OR_HEIGHT;

@scriptClass("zorvquib.ImageLayoutParams")
export class ImageLayoutParams extends AndroidVis {
  CONSTANTS = CONSTANTS;
  utils = VisChartUtils;
  declare model?: any;
  isTablet = false;
  /** The layout serves visual analysis. */
  isQX = false;
  themeMode: number = THEME.DARK;
  bgColor = "";
  /** For each row title the places of its forms in a row. */
  declare attrFormIndices: number[][];
  /** The header cells of every row. */
  declare headerRows: readonly (readonly HeaderCell[])[];
  bubbleSizeParas?: BubbleSizes;
  allBubblesColor?: Record<number, string>;
  private sizeBy?: number;
  private colorBy?: number;

  cellWidth = SIDE;
  cellHeight = SIDE;
  manager?: WidgetMatrixManagerForAndroid;

  // See `SIZES`
  declare hoverBubbleRadiusLarger: number;
  declare bubbleStrokeWidth: number;
  declare baseMaxBubbleSizeAuto: number;
  declare baseMaxBubbleSizeManual: number;
  declare polygonStrokeWidth: number;
  declare highlightPolygonStrokeWidth: number;
  declare borderSpace: number;
  declare tooltipFontSize: number;
  declare tooltipBorderWidth: number;
  declare tooltipBorderRadius: number;
  declare errMsgFontSize: number;
  declare loadingIndicatorFontSize: number;
  declare loadingIndicatorDivHeight: number;
  declare loadingIndicatorDivWidth: number;
  declare bias: number;
  declare tooltipRightShadowWidth: number;
  declare subTitleHeight: number;
  declare subTitleFontSize: number;
  declare subTitlePadding: number;

  override init(props?: Props): void {
    Object.assign(this, SIZES);
    this.attrFormIndices = [];
    this.headerRows = [];
    super.init(props);
  }

  /** A zoom has changed the sizes of the last rendering. */
  initParas(): void {
    Object.assign(this, SIZES, { cellWidth: SIDE, cellHeight: SIDE });
    this.bubbleSizeParas = this.allBubblesColor = this.sizeBy = this.colorBy = undefined;
    const places = findTitlePlaces(this.modelData ?? {});
    this.attrFormIndices = findFormIndices(places);
    this.headerRows = completeRows(this.modelData ?? {}, places);
  }

  /** The grid data. */
  get modelData(): GridData | undefined {
    return this.getData();
  }

  get vp(): SavedImageLayout {
    return this.modelData?.vp ?? {};
  }

  getModelK(): string {
    return this.modelData?.k ?? "";
  }

  get lines(): { items?: ValueCell[] }[] {
    return this.modelData?.gvs?.items ?? [];
  }

  // Background

  getThemeMode(color: string): number {
    return this.utils.isLightColor(color) ? THEME.LIGHT : THEME.DARK;
  }

  setBgColorTheme(): void {
    const { bc } = this.vp;
    this.bgColor = bc ? `#${bc}` : (groundOf(this) ?? CONSTANTS.DEFAULT_BG_COLOR);
    this.themeMode = this.getThemeMode(this.bgColor);
    this.domNode!.style.backgroundColor = this.bgColor;
    const isLight = this.themeMode === THEME.LIGHT;
    css.toggleClass(this.domNode, "mil-light", isLight);
    css.toggleClass(this.domNode, "mil-dark", !isLight);
    setGround(this.domNode, isLight);
  }

  // Which metric does what

  /** The place of the attribute or metric that the property names; -1 without one. */
  getIndexFromVP(axis: string, key: keyof SavedImageLayout): number {
    const value = this.vp[key];
    if (value === undefined) return -1;
    const { row = [], col = [] } = this.modelData?.gts ?? {};
    const inRows = row.findLastIndex(({ id }) => id === value);
    const inColumns = (col[0]?.es ?? []).findLastIndex(({ oid }) => oid === value);
    if (axis === "ROW") return inRows;
    return axis === "COL" || inRows < 0 ? inColumns : inRows;
  }

  getColCount(): number {
    return this.lines[0]?.items?.length ?? 0;
  }

  getSizeByIndex(): number {
    return (this.sizeBy ??= Math.max(this.getIndexFromVP("COL", "SizeBy"), 0));
  }

  getSizeByIndexForQX(): number {
    return (this.sizeBy ??= this.getIndexFromVP("COL", "SizeBy"));
  }

  getAreaColorByIndex(): number {
    return (this.colorBy ??= this.calculateAreaColorByIndex());
  }

  getAreaColorByIndexForQX(): number {
    return (this.colorBy ??= this.getIndexFromVP("COL", "ColorBy"));
  }

  private calculateAreaColorByIndex(): number {
    const index = this.getIndexFromVP("COL", "ColorBy");
    return index < 0 ? Math.min(this.getColCount(), 2) - 1 : index;
  }

  getThresholdType(column: number): number {
    const thresholds = column >= 0 ? this.modelData?.th?.[column] : undefined;
    const isReady = !!this.modelData?.gts?.row?.at(-1)?.es && column < this.getColCount();
    if (!thresholds?.length || !isReady) return THRESHOLD_TYPE.UNDEFINED;
    const hasKind = (kind: number) => this.lines.some(({ items }) => Number(items?.[column]?.ty) === kind);
    if (hasKind(PICTURE) || thresholds.some(({ n }) => PICTURE_NAME.test(n ?? ""))) return THRESHOLD_TYPE.IMAGE;
    return hasKind(COLOR) ? THRESHOLD_TYPE.COLOR : THRESHOLD_TYPE.UNDEFINED;
  }

  // Bubbles

  getMiniWidth(): number {
    return Math.floor(this.cellWidth * (this.manager?.widthScale ?? 1));
  }

  getMiniHeight(): number {
    return Math.floor(this.cellHeight * (this.manager?.heightScale ?? 1) - this.subTitleHeight);
  }

  getBubbleSizeParas(): BubbleSizes {
    return (this.bubbleSizeParas ??= this.calculateBubbleSizeParas());
  }

  private calculateBubbleSizeParas(): BubbleSizes {
    const sizeBy = this.sizeBy ?? -1;
    const isSized = sizeBy >= 0;
    const { ty = "0", val } = this.vp;
    const usual = isSized ? MAX_SIZE_DEFAULT_RATIO.MANUAL : MAX_SIZE_DEFAULT_RATIO.SCATTER;
    let ratio = ty === "0" ? usual : 2 * usual;
    if (ty === "1") {
      const given = Number.parseFloat(val ?? "");
      const { LOW_LIMIT, UP_LIMIT } = MAX_RATIO_LIMIT;
      ratio = Number.isNaN(given) ? usual : Math.min(Math.max(given, LOW_LIMIT), UP_LIMIT);
    }
    const cap = isSized ? this.baseMaxBubbleSizeManual : this.baseMaxBubbleSizeAuto;
    const radius = ratio * SHARE * Math.min(this.getMiniWidth(), this.getMiniHeight());
    const largest = ty === "0" ? Math.min(radius, cap) : radius;
    let [maxValue, minValue] = [0, Number.MAX_VALUE];
    for (const [line, { items }] of isSized ? this.lines.entries() : []) {
      // Totals are no shapes.
      if (this.headerRows[line]?.some(isSubtotal)) continue;
      const value = Math.abs(rawValue(items?.[sizeBy]));
      if (Number.isNaN(value)) continue;
      maxValue = Math.max(maxValue, value);
      minValue = Math.min(minValue, value);
    }
    return { maxRadius: largest <= (2 * LEAST_RADIUS) / 3 ? LEAST_RADIUS : largest, maxValue, minValue };
  }

  /** Row → the colour of its bubble. */
  getAllBubblesColor(column = -1): Record<number, string> {
    return (this.allBubblesColor ??= this.calculateAllBubblesColor(column));
  }

  /** The colour of the cell's threshold. */
  getBgColorFromCss(_cell: ValueCell, _column: number): string | null {
    return null;
  }

  calculateAllBubblesColor(_column: number): Record<number, string> {
    return {};
  }
}
