/** Shows the rows of a report on maps: one for all, or one for each element of an attribute, in a table that scrolls. */
import { mobileTransport } from "../core/bridges";
import { type Props, scriptClass } from "../core/classes";
import { localeText } from "../core/locale/descriptors";
import { publish } from "../core/root";
import type { RequestConfig } from "../host/request";
import type { GridTitle } from "../models/gridData";
import { findCellLayout } from "./cellLayout";
import { CONSTANTS } from "./constants";
import { type MapFile, shapeNames } from "./geometry";
import { ImageLayoutSelections } from "./ImageLayoutSelections";
import type { AndroidBaseImageLayoutPrototype as ImageMap } from "./map/AndroidBaseImageLayoutPrototype";
import { canFetchMapFiles, fetchMapFile, prepareCoordsName, showError, withSlash } from "./mapFiles";
import { WidgetMatrixManagerForAndroid } from "./matrix/WidgetMatrixManagerForAndroid";
import { findScopes, type Scope } from "./scopes";

/**
 * Reads the row attributes of the report, finds which element each map stands for and lays the
 * maps out as cells of one table. A rendering runs from initParas through setWidgetParas to
 * layoutSubwidgets. With several attributes, probe first looks for a map file whose proportions
 * shape the grid, and only then is the table built and drawn. Files arrive later, so a rendering
 * number shared by initParas, unrender and probe lets late answers be dropped. The table and its
 * cells come from hooks that a subclass has to fill in.
 */
const { SCROLL_BAR_STATUS, THEME, ERROR_MSG_FONT_COLOR } = CONSTANTS;
const REQUIRES = "The Image Layout requires:";
const SHAPE_FILE = "shapefile";

/** The message of the server, in the language of the phone where it has it. */
function errorText(text: string): string {
  // Only the message about what the layout requires is translated; others pass unchanged.
  if (!text.includes(REQUIRES)) return text;
  const getText: ((key: string, text: string) => string) | undefined = (globalThis as any).getLocaleString;
  const lines = [
    ["IMAGELAYOUT_INVALID_DATESET_FORMAT1", REQUIRES],
    ["IMAGELAYOUT_INVALID_DATESET_FORMAT2", "-at least one attribute on the row axis"],
    ["IMAGELAYOUT_INVALID_DATESET_FORMAT3", "-all metrics to be placed on the column axis."],
  ].map(([key, line]) => getText?.(key!, line!));
  // Without a lookup, or with a single line untranslated, the whole text goes to localeText
  // instead, so the three lines never appear half translated.
  return lines.every(Boolean) ? lines.join("\n") : localeText("", 9853, text);
}

/** Height by width of what the file's shapes cover. */
function findRatio(file: MapFile): number {
  // Left and top start at the largest number so that coordinates replace them. A file without
  // shapes keeps this start, which makes the width negative and the ratio 1.
  const box = { left: Number.MAX_VALUE, top: Number.MAX_VALUE, right: 0, bottom: 0 };
  for (const name of shapeNames(file)) {
    for (const ring of file[name]!) {
      for (let at = 0; at < ring.length; at++) {
        // A ring is a flat list in which even places hold x and odd ones y. For 0, 0, 40, 0, 40,
        // 20 the box is 40 wide and 20 high, so the ratio is 0.5.
        const [low, high] = at % 2 ? (["top", "bottom"] as const) : (["left", "right"] as const);
        box[low] = Math.min(box[low], ring[at]!);
        box[high] = Math.max(box[high], ring[at]!);
      }
    }
  }
  const [width, height] = [box.right - box.left, box.bottom - box.top];
  return width > 0 && height > 0 ? height / width : 1;
}

@scriptClass("AndroidBaseMultipleImageLayoutPrototype")
export class AndroidBaseMultipleImageLayoutPrototype extends ImageLayoutSelections {
  /**
   * Height by width of a map; stays 1 unless a file could be measured.
   */
  aspectRatio = 1;
  finalRowCnt = 1;
  finalColCnt = 1;
  miniChartCount = 1;
  scrollBarStatus: number = SCROLL_BAR_STATUS.NONE;
  /** Pixels kept free for a scroll bar. */
  sbwh = 0;
  /**
   * More than one attribute on the rows. Decides between one map that fills the widget and a grid
   * of maps with titles.
   */
  hasMultiAttr = false;
  /** The attribute whose elements get a map each, its number of forms, and what two of them are for. */
  layoutAttrIndex = -1;
  layoutAttrFormCount = 0;
  shapeFileFormIndex = -1;
  subTitleFormIndex = -1;
  /**
   * One scope for each map, in the order of the cells, row by row. The header row at its startLine
   * gives the names of the map.
   */
  declare mapLineScopes: Scope[];
  /** Path → file. */
  declare mapFilePool: Record<string, MapFile>;
  /** The first map whose file was not found missing. */
  firstSuccessLoadedMapFileIndex = 0;
  /**
   * Calls of showLoadingIndicator that still wait for their hideLoadingIndicator.
   */
  serverRequestCount = 0;
  showLoadingIndicatorFlag = false;
  private hasAdjustedOffsets = false;
  /** The rendering that requests belong to. */
  private rendering = 0;
  /** For the requests of map files. */
  requestConfig: RequestConfig = {};
  declare loadingIndicator: HTMLElement;
  declare loadingIndicatorTextDiv: HTMLElement;
  declare errorMessage: HTMLElement;

  /**
   * The containers are made before super.init, so code that runs there finds them, and no two
   * widgets share one.
   */
  override init(props?: Props): void {
    this.mapFilePool = {};
    this.mapLineScopes = [];
    this.miniCharts = {};
    this.defaultSelectedObjs = {};
    super.init(props);
  }

  // Rendering

  override preBuildRendering(): boolean | void {
    // Comes first, so that the inherited step doesn't see values of the last rendering.
    this.initParas();
    return super.preBuildRendering();
  }

  override initParas(): void {
    super.initParas();
    // The pool of map files is not reset here, so a file fetched for an earlier rendering needs no
    // second request.
    Object.assign(this, {
      aspectRatio: 1,
      finalRowCnt: 1,
      finalColCnt: 1,
      miniChartCount: 1,
      hasMultiAttr: false,
      layoutAttrIndex: -1,
      areaBubbleAttrIndex: -1,
      layoutAttrFormCount: 0,
      shapeFileFormIndex: -1,
      subTitleFormIndex: -1,
      mapLineScopes: [],
      firstSuccessLoadedMapFileIndex: 0,
      serverRequestCount: 0,
      showLoadingIndicatorFlag: false,
      scrollBarStatus: SCROLL_BAR_STATUS.NONE,
      hasAdjustedOffsets: false,
      currSelectedObjMiniChart: null,
    });
    // Requests still under way hold the old number, and isCurrent in probe then ignores their
    // answers.
    this.rendering++;
  }

  override postBuildRendering(): boolean | void {
    const result = super.postBuildRendering();
    this.setBgColorTheme();
    const { eg } = this.modelData ?? {};
    // Any eg, even an empty one, ends the rendering without maps, table or listeners. Only one
    // with text is shown, and the phone hears that rendering is complete in both cases.
    if (eg !== undefined && eg !== null) {
      if (eg) this.renderErrorMessage(errorText(eg));
      mobileTransport()?.onRenderComplete();
      return result;
    }
    // Has to precede layoutSubwidgets, which reads hasMultiAttr and the scopes. The manager must
    // exist by then too, as initImageLayoutTable uses it unchecked.
    this.setWidgetParas();
    this.manager ??= new WidgetMatrixManagerForAndroid();
    this.attachListeners();
    this.layoutSubwidgets();
    return result;
  }

  override unrender(keepDom?: boolean): void {
    // Raised before the table goes, so that a map file arriving later doesn't start a new one.
    this.rendering++;
    this.detachListeners();
    for (const map of this.maps()) map.destroy();
    this.miniCharts = {};
    this.imageLayoutTable?.destroy();
    this.manager?.destroy();
    this.imageLayoutTable = this.manager = undefined;
    super.unrender(keepDom);
  }

  override renderErrorMessage(text: string): void {
    const { DARK_THEME, LIGHT_THEME } = ERROR_MSG_FONT_COLOR;
    const color = this.themeMode === THEME.LIGHT ? LIGHT_THEME : DARK_THEME;
    showError(this.errorMessage, text, this.getWidth(), this.errMsgFontSize, color);
  }

  /** The maps need it before their first drawing. */
  adjustOffsets(): void {
    if (this.hasAdjustedOffsets) return;
    this.hasAdjustedOffsets = true;
    this.adjustWidgetOffsets();
  }

  // The maps

  setWidgetParas(): void {
    const titles = this.modelData?.gts?.row ?? [];
    this.setLoadingIndicatorFormat();
    this.hasMultiAttr = titles.length > 1;
    if (!this.hasMultiAttr) this.subTitleHeight = 0;
    // Without isQX the places count from the end: of three attributes, 1 gets the maps and 2 is
    // the areaBubble one. A single attribute gives -1 here, so no title is found and the form
    // indices stay -1.
    this.layoutAttrIndex = this.isQX ? this.getIndexFromVP("ROW", "PathToMap") : titles.length - 2;
    this.areaBubbleAttrIndex = this.isQX ? this.getIndexFromVP("ROW", "ga") : titles.length - 1;
    this.setLayoutAttrFormParas(titles[this.layoutAttrIndex]);
    const { headerRows, attrFormIndices, layoutAttrIndex, areaBubbleAttrIndex } = this;
    // Needs both attribute indices from above; the count of maps just below is the length of this
    // list.
    this.mapLineScopes = findScopes(headerRows, titles, attrFormIndices, layoutAttrIndex, areaBubbleAttrIndex);
    this.showLoadingIndicatorFlag = this.getSubWidgetCount() > 1;
    this.hasIfwTarget = this.hasInfowindowTarget();
    this.hasNonifwTarget = this.hasNoninfowindowTarget();
    this.takeSelection();
  }

  private setLayoutAttrFormParas(title?: GridTitle): void {
    const forms: any[] = title?.fs ?? [];
    this.layoutAttrFormCount = forms.length;
    if (!forms.length) return;
    // A form named shapefile, in upper or lower case, gives the file; failing that, the last form
    // does. The title is form 0, or form 1 if the file took form 0 and there is another. A single
    // form serves as both.
    const named = forms.findIndex(({ n }) => String(n ?? "").toLowerCase() === SHAPE_FILE);
    this.shapeFileFormIndex = named < 0 ? forms.length - 1 : named;
    this.subTitleFormIndex = forms.length > 1 && this.shapeFileFormIndex === 0 ? 1 : 0;
  }

  getSubWidgetCount(): number {
    return this.mapLineScopes.length;
  }

  /** A form of the element that the map stands for. */
  getLayoutAttrElemString(scope: number, form: number, fallback: string): string {
    const title = this.modelData?.gts?.row?.[this.layoutAttrIndex];
    const first = this.attrFormIndices[this.layoutAttrIndex]?.[0];
    if (scope < 0 || !title || first === undefined) return fallback;
    const line = this.mapLineScopes[scope]?.startLine;
    // Forms of an attribute lie side by side in the header row: with first at 2, form 1 is read
    // from column 3. A scope that isn't listed, or a cell without idx, means element 0.
    const index = line === undefined ? 0 : (this.headerRows[line]?.[first + form]?.idx ?? 0);
    const name = title.es?.[index]?.n;
    return name === undefined ? fallback : String(name);
  }

  getMapFilePath(scope: number): string {
    return withSlash(this.getLayoutAttrElemString(scope, this.shapeFileFormIndex, ""));
  }

  getSubTitle(row: number, column: number): string {
    // Cells are counted row by row: with 3 columns, row 1 and column 2 is scope 5.
    const scope = row * this.finalColCnt + column;
    return this.getLayoutAttrElemString(scope, this.subTitleFormIndex, "No Title Found!");
  }

  getMiniChart(row: number | string, column: number | string): ImageMap | null {
    // Keys are turned into strings, so numbers and the row and col attributes of a cell find the
    // same map.
    return this.miniCharts[`${row}`]?.[`${column}`] ?? null;
  }

  /** The map of a cell of the table. */
  mapIn(cell: HTMLElement): ImageMap | null {
    return this.getMiniChart(cell.getAttribute("row")!, cell.getAttribute("col")!);
  }

  // The table

  layoutSubwidgets(): void {
    // A single map takes the whole widget, so no file has to be measured first.
    if (!this.hasMultiAttr) {
      this.cellWidth = this.getWidth();
      this.cellHeight = this.getHeight();
      this.resizeCellFromStoration();
      this.initImageLayoutTable(this.createPropsForImageLayoutTable());
    } else if (!this.getSubWidgetCount()) this.drawMultiLayoutsWithAspectRatio();
    else if (canFetchMapFiles()) this.probe(0, new Set());
  }

  /** The first file that there is tells the shape of all maps. */
  private probe(index: number, missing: Set<string>): void {
    const { rendering } = this;
    this.firstSuccessLoadedMapFileIndex = index;
    // No file could be had, so the grid is laid out with the ratio of 1 from initParas.
    if (index >= this.getSubWidgetCount()) {
      this.drawMultiLayoutsWithAspectRatio();
      return;
    }
    const path = this.getMapFilePath(index);
    const pooled = this.mapFilePool[path];
    if (pooled) {
      this.drawMultiLayouts(pooled);
      return;
    }
    // A file that many maps share is asked for once.
    if (missing.has(path)) {
      this.probe(index + 1, missing);
      return;
    }
    const isCurrent = () => this.rendering === rendering && !this.destroyed;
    const goOn = () => this.probe(index + 1, missing.add(path));
    // Spread last, so requestConfig can replace the progress text.
    const config = { progressStateText: ["Loading Map File for Aspect Ratio"], ...this.requestConfig };
    const callbacks = {
      success: (answer?: { coords?: MapFile }) => {
        if (!isCurrent()) return;
        // An answer without coords counts as a missing file, though tellMissing isn't called for
        // it.
        if (!answer?.coords) {
          goOn();
          return;
        }
        this.mapFilePool[path] = prepareCoordsName(answer.coords);
        this.drawMultiLayouts(this.mapFilePool[path]);
      },
      failure: (error: { message?: string }) => {
        if (!isCurrent()) return;
        // Called before goOn adds the path, so the set holds only files that were missing earlier
        // and is empty the first time.
        this.tellMissing(error, missing);
        goOn();
      },
      canceled: () => {
        if (!isCurrent()) return;
        // A cancel ends the search: no further file is asked for, and the ratio stays 1.
        this.firstSuccessLoadedMapFileIndex = 0;
        this.drawMultiLayoutsWithAspectRatio();
      },
    };
    fetchMapFile(this, path, callbacks, config);
  }

  /** For classes that say so. */
  protected tellMissing(_error: { message?: string }, _missing: Set<string>): void {}

  drawMultiLayouts(file: MapFile): void {
    this.aspectRatio = findRatio(file);
    this.drawMultiLayoutsWithAspectRatio();
  }

  drawMultiLayoutsWithAspectRatio(): void {
    const count = this.getSubWidgetCount();
    this.miniChartCount = count;
    // Without maps the grid keeps the one row and one column of initParas.
    if (count) {
      const room = {
        width: this.getWidth() - this.sbwh,
        height: this.getHeight(),
        ratio: this.aspectRatio,
        title: this.subTitleHeight,
        side: CONSTANTS.MIN_WIDTH_OR_HEIGHT,
      };
      const { columns, rows, width, height, scrolls } = findCellLayout(room, count);
      this.scrollBarStatus = scrolls ? SCROLL_BAR_STATUS.VERTICAL : SCROLL_BAR_STATUS.NONE;
      Object.assign(this, { finalColCnt: columns, finalRowCnt: rows, cellWidth: width, cellHeight: height });
    }
    this.resizeCellFromStoration();
    this.initImageLayoutTable(this.createPropsForImageLayoutTable());
  }

  /**
   * Multiplies in place, so a second call without fresh cell sizes would apply the factors twice.
   * A factor that is missing, unreadable or 0 counts as 1; an hr of 1.5 makes a width of 200 into
   * 300.
   */
  private resizeCellFromStoration(): void {
    const { hr, vr } = this.vp;
    this.cellWidth *= Number.parseFloat(hr ?? "") || 1;
    this.cellHeight *= Number.parseFloat(vr ?? "") || 1;
  }

  createPlaceholder(): HTMLElement {
    return this.domNode!.appendChild(document.createElement("div"));
  }

  /** The concrete classes say what the table is made of. */
  createPropsForImageLayoutTable(): Props {
    return {};
  }

  /**
   * Has to be overridden: this one returns undefined, and initImageLayoutTable reads the API of
   * the result at once.
   */
  createWidgetMatrix(_props: Props): any {}
  createUnitChart(..._cell: any[]): any {}
  updateUnitChart(..._cell: any[]): void {}

  handleDroppedChart(..._cell: any[]): void {}

  initImageLayoutTable(props: Props): void {
    const manager = this.manager!;
    const table = (this.imageLayoutTable = this.createWidgetMatrix(props));
    // Taken off the widget unbound, so whoever calls them must supply the widget as this.
    const { createUnitChart, updateUnitChart, handleDroppedChart } = this;
    Object.assign(table.API, { createUnitChart, updateUnitChart, handleDroppedChart });
    table.render();
    table.parent = this;
    // These four come from createPropsForImageLayoutTable, so an override has to return them.
    manager.setDimensions(props.nRows, props.nCols, props.chartW, props.chartH);
    manager.master = table;
    manager.binding();
    manager.drawCharts();
    table.getMapsAndDraw();
    table.domCanvas.style.backgroundColor = "rgba(0,0,0,0)";
  }

  miniChartResizedCallback(_event?: object): void {
    this.imageLayoutTable?.updateScrollerConfig?.();
  }

  // "Loading..."

  private setLoadingIndicatorFormat(): void {
    const { loadingIndicatorDivWidth: w, loadingIndicatorDivHeight: h } = this;
    const [width, height] = [this.getWidth(), this.getHeight()];
    if (width < w) this.loadingIndicatorTextDiv.style.width = `${width}px`;
    // Padding centres the indicator in whole pixels: 400 wide with an indicator of 150 gives 125
    // on each side. A widget smaller than the indicator gets 0, not a negative value.
    const [x, y] = [Math.max(Math.floor((width - w) / 2), 0), Math.max(Math.floor((height - h) / 2), 0)];
    this.loadingIndicator.style.padding = `${y}px ${x}px`;
  }

  showLoadingIndicator(): void {
    if (!this.showLoadingIndicatorFlag) return;
    // Only the step from 0 to 1 shows the indicator; further requests just raise the count.
    if (!this.serverRequestCount++) this.loadingIndicator.style.display = "block";
  }

  hideLoadingIndicator(): void {
    // A call with the count at 0, as after initParas, is ignored, so the count can't go negative.
    if (!this.showLoadingIndicatorFlag || !this.serverRequestCount) return;
    if (!--this.serverRequestCount && this.loadingIndicator) this.loadingIndicator.style.display = "none";
  }
}

publish("zorvquib.AndroidBaseMultipleImageLayoutPrototype", AndroidBaseMultipleImageLayoutPrototype);
