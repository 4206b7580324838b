import { VisChartUtils } from "../../charts/VisChartUtils";
import { mix, type Props, scriptClass } from "../../core/classes";
import { plainPixel } from "../../core/density";
import type { ObjEvent } from "../../core/Obj";
import { AndroidVis } from "../../vis/AndroidVis";
import { getComputedFontStyle } from "../../vis/util/textSize";
import { truncateTextToLineWithWordWrap } from "../../vis/util/truncation";
import type { Point } from "../../widgets/dom";
import { namedSlots } from "../../widgets/namedSlots";
import { _HasTouchScroller, type ScrollerConfig } from "../../widgets/touch/_HasTouchScroller";
import { _NeedSyncScroller } from "../../widgets/touch/_NeedSyncScroller";
import { _TouchGestures } from "../../widgets/touch/_TouchGestures";
import { onTouchStart } from "../../widgets/touch/gestures";
import type { TouchScroller } from "../../widgets/touch/TouchScroller";
import type { Touch } from "../../widgets/touch/touchRecord";
import type { ColumnInfo } from "../model/columns";
import { THEME } from "../theme";
import { _GrowsRows } from "./_GrowsRows";
import { _HasDockedRows } from "./_HasDockedRows";
import { _RendersCells } from "./_RendersCells";

const HEADER_HEIGHT = 32;
/** Lines of a column's title. */
const TITLE_LINES = 2;
const BAR_INSET = 9 * plainPixel();

const HEADERS: Record<number, string> = {
  [THEME.light]: "background-color:#B5BDC4;color:#333333",
  [THEME.dark]: "background-color:#1C273A;color:#e0e0e0",
  [THEME.onLight]: "box-shadow:inset 0 -0.0625rem #808080",
  [THEME.onDark]: "box-shadow:inset 0 -0.0625rem #808080",
};

const table = (slot: string, suffix: string) =>
  `<table data-slot="${slot}" id="{@id}-${suffix}"><tbody></tbody></table>`;

const markupString = `<div id="{@id}-microchart-table" class="zorvquib-Chart quib-micro-table {@cssClass}" style="width:{@width}px;height:{@height}px"
><div id="{@id}-header-bar" class="microchart-header-div"><table data-slot="headerTable" id="{@id}-header-table"><colgroup></colgroup><tbody></tbody></table></div
><div data-slot="itemsContainerNode" id="{@id}-chart-table-container" class="microchart-canvas-div"><div data-slot="rowsNode">${table("chartTable", "charts-body")}</div></div
><div data-slot="dockedBlock" class="quib-docked">${table("dockedHeaderTable", "docked-header")}<div data-slot="dockedHeaderReplaceDiv" id="{@id}-docked-header-replace-div" class="quib-replaced">${table("replacingTable", "docked-header-replace")}</div></div></div>`;

/** The rows of a micro chart that are rendered, below their header. Beside another table it shows some of the columns. */
@scriptClass("zorvquib.VisMicroChartTable")
export class VisMicroChartTable extends mix(
  AndroidVis,
  _TouchGestures,
  _HasTouchScroller,
  _NeedSyncScroller,
  _RendersCells,
  _GrowsRows,
  _HasDockedRows,
) {
  utils = VisChartUtils;
  override multiTap = true;
  override multiTouch = true;
  override scrollerConfig: ScrollerConfig = {
    bounces: false,
    showScrollbars: false,
    useTranslate3d: false,
    hScroll: false,
    vScroll: true,
  };
  showScrollbars = false;
  backgroundColor = "";

  /** Pixels of the header, and of all rendered rows. */
  headerTableOffsetHeight = 0;
  chartTableOffsetHeight = 0;

  declare headerTable: HTMLTableElement;
  declare itemsContainerNode: HTMLElement;
  /** What scrolls: the rows and their charts. */
  declare rowsNode: HTMLElement;

  override markupString = markupString;
  override markupSlots = namedSlots(markupString);

  // Life

  override init(props?: Props): void {
    super.init(props);
    this._tsCallback = (event) => onTouchStart(this.findTouched(event), event);
  }

  override adjustWidgetOffsets(): void {}

  override postBuildRendering(): boolean | void {
    const { widget, domNode } = this;
    this.scrollerConfig.scrollEl = this.rowsNode;
    this.scrollerConfig.indicatorEl = widget.indicatorEl;
    this.scrollerConfig.showScrollbars = this.showScrollbars;
    this.scrollerConfig.origin = { ...widget.lastScrollPosition };
    domNode!.style.backgroundColor = this.backgroundColor;
    for (const docked of [this.dockedHeaderTable, this.replacingTable]) {
      docked.style.backgroundColor = this.backgroundColor;
    }
    this.renderMicroChart();
    return super.postBuildRendering();
  }

  override destroy(keepDom?: boolean): void {
    if (this.destroyed) return;
    for (const column of this.colInfos) column.thRef = undefined;
    this.rowTemplate = undefined;
    super.destroy(keepDom);
  }

  renderMicroChart(): void {
    const { widget, colInfos } = this;
    for (const column of colInfos) {
      column.contentWidth = Math.round(column.colWidth - column.padding.left - column.padding.right);
    }
    const widths = colInfos.map(({ colWidth }) => {
      const col = document.createElement("col");
      col.style.width = `${colWidth}px`;
      return col;
    });
    this.headerTable.querySelector("colgroup")!.append(...widths);
    this.domNode!.style.setProperty("--quib-row", `${widget.otherProps.mRowHeight}px`);
    this.renderHeader();
    this.rowTemplate = this.buildTemplate();
    this.chartTable.tBodies[0]!.append(this.rowTemplate);
    this.prepareCharts(this.rowsNode);
    this.rowTemplate.remove();
    this.moveRows(0, 0);
    this.showRowsInSight();
  }

  private get leastHeaderHeight(): number {
    return Math.round(HEADER_HEIGHT * plainPixel());
  }

  private renderHeader(): void {
    const { widget, headerTable, colInfos } = this;
    headerTable.hidden = widget.otherProps.mbHideColHeaders;
    headerTable.style.cssText = HEADERS[widget.theme] ?? "";
    const row = headerTable.tBodies[0]!.insertRow();
    row.setAttribute("mrow", "-1");
    for (const column of colInfos) {
      const cell = row.insertCell();
      cell.setAttribute("mcol", String(column.colIdx));
      cell.className = column.headerCssClass;
      const { left, right } = column.padding;
      cell.style.cssText = `padding-left:${left}px;padding-right:${right}px`;
      cell.style.height = `${this.leastHeaderHeight}px`;
      column.thRef = cell;
    }
    if (!headerTable.hidden) for (const column of colInfos) column.titleOverflow = this.showTitle(column);
    this.updateHeaderTableOffsetH();
  }

  /** Cuts the title of a column to what its header can hold, beside so many other pixels. */
  showTitle({ thRef: cell, title, contentWidth }: ColumnInfo, taken = 0): boolean {
    const font = getComputedFontStyle(cell!);
    // A line that is full would count as one that is too long.
    const room = contentWidth! - taken + 0.5;
    const fitted = truncateTextToLineWithWordWrap(title, font, room, TITLE_LINES, true);
    cell!.textContent = fitted.text;
    return fitted.truncated;
  }

  /** Tables that stand side by side have headers of one height. */
  setHeaderHeight(height: number): void {
    if (this.headerTable.hidden) return;
    this.headerTable.style.height = `${height}px`;
    this.updateHeaderTableOffsetH();
  }

  /** Titles have room for two lines, unless the grid's style has larger ones. Asking lays the page out. */
  updateHeaderTableOffsetH(): void {
    const { headerTable, widget } = this;
    const usual = headerTable.hidden ? 0 : this.leastHeaderHeight;
    this.headerTableOffsetHeight = widget.headerCssClass ? headerTable.offsetHeight : usual;
    this.dockedBlock.style.top = `${this.headerTableOffsetHeight}px`;
  }

  // Rows

  get rowOffsetHeight(): number {
    return this.widget.otherProps.mRowHeight;
  }

  /**
   * The window of rendered rows has moved: what is out of the kept range goes. Tables side by side share the references to
   * their rows, so both let go before one of them renders again.
   */
  moveRows(keptStart: number, keptEnd: number): void {
    const { startCnt, endCnt } = this.widget;
    this.chartTableOffsetHeight = (endCnt - startCnt) * this.rowOffsetHeight;
    this.keepRows(keptStart, keptEnd);
    if (keptEnd <= keptStart) this.strips?.clear();
    this.strips?.place(startCnt, endCnt);
  }

  reRenderRows(position: Point): void {
    this.showRowsInSight();
    this.scrollerConfig.origin = { ...position };
    this.updateScroller();
  }

  // Scrolling

  override initScroller(scroller: TouchScroller): void {
    super.initScroller(scroller);
    scroller.updateScrollBars = () => this.measureScrollBar();
  }

  override updateScrollerConfig(): ScrollerConfig {
    const config = this.scrollerConfig;
    const end = Math.max(this.chartTableOffsetHeight + this.headerTableOffsetHeight - this.getHeight(), 0);
    config.vScroll = end > 0;
    config.offset = { y: { start: 0, end } };
    return config;
  }

  /** The bar tells the place in the whole list, of which only some rows are rendered. It stays when charts scroll. */
  private measureScrollBar(): void {
    const scroller = this._scroller;
    const {
      startCnt,
      endCnt,
      rows,
      enableSmoothScroll,
      itemsContainerNode: viewport,
      chartTableHeight: way,
    } = this.widget;
    if (!scroller?.vScroll || !scroller.showScrollbars || !way) return;
    const holder = enableSmoothScroll ? viewport : this.itemsContainerNode;
    const above = enableSmoothScroll ? this.headerTableOffsetHeight : 0;
    const width = enableSmoothScroll ? this.widget.getWidth() - this.widget.leftWidth : this.getWidth();
    const share = (count: number) => (way * count) / rows.length;
    const ratio = way / (rows.length * this.rowOffsetHeight);
    const bar = { left: width - BAR_INSET, top: above + share(startCnt), ratio };
    const length = Math.min(Math.round(way * ratio), way);
    scroller.setScrollBar("y", { ...bar, viewport: Math.round(share(endCnt - startCnt)), length }, holder);
    scroller.placeScrollBars(scroller.origin ?? { x: 0, y: 0 });
  }

  override onScrollMoved(event: ObjEvent): void {
    super.onScrollMoved(event);
    this.widget.onScrollMoved(event as unknown as Point);
  }

  override onScrollDone(event: ObjEvent): void {
    super.onScrollDone(event);
    this.widget.onScrollDone(event as unknown as Point);
  }

  // Touch: the chart decides what it means

  /** Two fingers may lie on tables side by side: that of the first one has both. */
  private findTouched({ touches }: TouchEvent): VisMicroChartTable {
    const first = (touches?.[0]?.target ?? null) as Node | null;
    return this.widget.tables.find(({ domNode }) => domNode!.contains(first)) ?? this;
  }

  override touchBegin(touch: Touch): boolean | void {
    this.widget.closedIfwAttr = undefined;
    return super.touchBegin(touch);
  }

  override touchTap(touch: Touch): void {
    this.widget.touchTap(touch);
  }
  override touchSelectBegin(touch: Touch): boolean | void {
    return this.bubbleTouchEvent(touch);
  }
  override touchMultiBegin(touch: Touch): boolean | void {
    return this.widget.touchMultiBegin(touch);
  }
  override touchMultiMove(touch: Touch): void {
    this.widget.touchMultiMove(touch);
  }
  override touchMultiEnd(touch: Touch): void {
    this.widget.touchMultiEnd(touch);
  }
}
