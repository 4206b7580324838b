import { plainPixel } from "../../core/density";
import type { Action } from "../../host/_VisSelectionAndLinkDrillHelper";
import type { GridData, Numeric } from "../../models/gridData";
import { COLUMNS, ROWS, type TappedCell } from "../../models/xtab/cell";
import type { BeforeRender, DomEvent } from "../../widgets/_HasMarkup";
import { dom } from "../../widgets/dom";
import type { Cell, Row } from "../rows/cell";
import { type GridSession, headersOf, listingOf } from "./session";
import { LOCKED, toPixels } from "./XtabLayout";
import { XtabRows } from "./XtabRows";

export const GRID_STYLE = "InteractiveGridAjaxVisualizationStyle";

/** Pixels beside the row headers in which the values of a column can be read, however wide it is. */
const ENOUGH = 120 * plainPixel();
/** Row headers are locked, or scroll with the values, from the next rendering on. */
const FIT_HEADERS = { after: "frame", name: "fitHeaders" } as const;
const widestOf = (columns: number[]): number => Math.min(Math.max(0, ...columns), ENOUGH);

/** A unit of a document or report with its data. */
export interface XtabNode {
  data?: GridData | GridData[];
  defn?: any;
  [member: string]: any;
}

/** Title id → unit index → elements of the page. */
export type CellNodes = Record<string, Record<string, HTMLElement[]>>;

/**
 * A crosstab: titles, headers and values of one grid data in up to four zones, with the headers that are locked beside
 * the scrolling values. A tap on a cell becomes an action of the model.
 */
export abstract class Xtab extends XtabRows {
  /** Slice id of the data. */
  sid?: number;
  /** Names the rows on show. */
  listing = "";
  /** Names its columns. */
  private headers = "";
  /** Tree type of the definition. */
  treeType = 1;
  defn?: any;
  selections?: CellNodes;
  /** The cell of the last tap on an interactive grid. */
  IGCurrentSelectedCell?: Cell;
  /** What the last rendering has left, as long as it showed the same rows. */
  session?: GridSession;
  /** The width that so many row headers have needed together with the widest value. */
  private measured?: { titles?: number; width: number };
  /** Titles that have lost a column, since row headers scroll with the values. */
  private cutTitles?: GridData["gts"];
  /** The element of the last tap. */
  _currentSelectedTD?: HTMLElement;
  /** The choice of the last tap was refused: what was marked before it is marked again. */
  takeBackChoice?(): void;
  /** Whether the cell's selector can select all elements. */
  hasSelectAll?(cell: TappedCell): boolean;
  /** Selects cells with the mouse. */
  doSelection?(event: DomEvent, hWin: Window, td: HTMLElement): void;

  // Life

  /** Takes over the grid data of a unit. */
  update(node: XtabNode): boolean {
    const data = Array.isArray(node.data) ? node.data[0] : node.data;
    this.set("gridData", data);
    this.defn ??= node.defn;
    this.sid = data?.sid;
    this.treeType = this.defn?.tt ?? 1;
    this.interactiveCellsArray = this.newCellList();
    return true;
  }

  protected newCellList(): any[] {
    return [];
  }

  setModel(model: any): void {
    this.model = model;
    if (model?.data) this.set("gridData", model.data);
  }

  /** The model tells what taps mean in the data on show. */
  pregridDataChange(): void {
    const { gridData, model } = this;
    if (!model) return;
    model.set("data", gridData);
    this.dataBlocks = [gridData!];
  }

  override preBuildRendering(): boolean | void {
    const { lhv, rw, eg } = this.gridData ?? {};
    const { bc = 0, tc = 0 } = rw?.row ?? {};
    // An empty list is no place of its own.
    if (eg == null) {
      this.nameContent(this.gridData ?? {});
      this.session = this.session && this.continueFrom(this.session);
    }
    this.widthLimit = toPixels(this.width);
    this.heightLimit = toPixels(this.height);
    this.lockHeadersCase = (Number.parseInt(String(lhv), 10) || 0) & (LOCKED.rows | LOCKED.columns);
    if (this.lockHeadersCase & LOCKED.rows) {
      this.restoreTitles();
      if (!this.hasRoomBesideHeaders()) this.freeRowHeaders();
    }
    this.selections = {};
    // Providers make cells of their own, anew for each rendering.
    this.interactiveCellsArray = this.newCellList();
    this.cssDefault = this.lockHeadersCase && this.k ? `r-cssDefault_${this.k}` : "";
    this.numRowFixed = !this.height && bc < tc;
    this.rw = rw;
    this._onDemandCP = undefined;
    return super.preBuildRendering();
  }

  protected nameContent(data: GridData): void {
    this.listing = listingOf(data);
    this.headers = headersOf(data);
  }

  /** Other rows begin at the top, other columns at the first one. */
  private continueFrom(session: GridSession): GridSession | undefined {
    const { listing, headers } = this;
    const { y = 0, last } = session.place ?? {};
    const isSameTable = session.headers === headers;
    if (session.listing === listing) return isSameTable ? session : { ...session, place: { x: 0, y } };
    return isSameTable && last ? { listing, place: { x: 0, y: 0, last } } : undefined;
  }

  /** Pixels for row headers and a value beside them; 0 when nobody knows. */
  protected getRoom(): number {
    return String(this.width).endsWith("%") ? 0 : this.widthLimit;
  }

  /** Whether every value can be read beside the row headers, by the widths that are given or were measured before. */
  private hasRoomBesideHeaders(): boolean {
    const { gridData, measured } = this;
    const room = this.getRoom();
    const { ghs, gvs } = gridData!;
    const [headers, values] = [ghs?.rhs?.cws ?? [], gvs?.cws ?? []].map((cws) => cws.map(({ w }) => toPixels(w)));
    const given = headers!.reduce((sum, width) => sum + width, this.getMarksWidth()) + widestOf(values!);
    const needed = measured?.titles === gridData!.gts?.row?.length ? Math.max(given, measured!.width) : given;
    return !room || needed <= room;
  }

  /** The row headers scroll with the values. */
  private freeRowHeaders(): void {
    this.lockHeadersCase &= ~LOCKED.rows;
    const { gts, ghs } = this.gridData!;
    // Titles in a zone of their own may have a column more than the headers below them.
    if (!gts?.row || gts.rec || gts.row.length < (ghs?.rhs?.cws?.length ?? 0)) return;
    gts.rec = true;
    this.cutTitles = gts;
  }

  /** There may be room again, as for a phone that was turned back. */
  private restoreTitles(): void {
    const { cutTitles: titles } = this;
    this.cutTitles = undefined;
    if (!titles || titles !== this.gridData?.gts) return;
    titles.rec = undefined;
    for (const title of [titles.row ?? [], titles.col ?? []].flat()) title._hid = undefined;
  }

  override levelPage(page: number): void {
    super.levelPage(page);
    this.measureHeaders();
  }

  override makeRoomForPictures(): void {
    super.makeRoomForPictures();
    this.measureHeaders();
  }

  /** The grid has got another width, which may have no room for a value beside the row headers, or room again. */
  protected fitHeaders(): void {
    const isLocked = !!(this.lockHeadersCase & LOCKED.rows);
    const isWanted = !!(Number(this.gridData?.lhv) & LOCKED.rows);
    if (isWanted && isLocked !== this.hasRoomBesideHeaders()) this.later("refresh", FIT_HEADERS);
    else this.measureHeaders();
  }

  /** Columns that are as wide as their content tell only now how wide that is. */
  private measureHeaders(): void {
    const { _BL, _BR } = this.zones ?? {};
    const room = this.getRoom();
    if (!_BL?.tableNode || !_BR?.tableNode || !room || (_BL.isFixedLayout && _BR.isFixedLayout)) return;
    const values = Array.from(_BR.tableNode.querySelectorAll("col"), (column) => column.offsetWidth);
    const width = _BL.tableNode.offsetWidth + widestOf(values);
    if (width <= room) return;
    this.measured = { titles: this.gridData!.gts?.row?.length, width };
    this.later("refresh", FIT_HEADERS);
  }

  /** Pixels of what stands before the row headers. */
  protected getMarksWidth(): number {
    return 0;
  }

  override postBuildRendering(): boolean | void {
    const { gridData, _BR } = this;
    if (gridData?.eg != null) {
      if (this.showsMessage(gridData.eg)) this.renderEmptyGrid();
      return;
    }
    this.interactiveCellsArray ??= [];
    const isReady = !!(_BR && gridData);
    if (isReady) {
      this._setupZones();
      this._setupCPs(gridData);
      this.connectZones();
    }
    const result = super.postBuildRendering();
    if (this.numRowFixed) this.fitFirstRows();
    if ((this.lockHeadersCase && isReady) || this.numRowFixed) this.resizeScrollBox();
    this.onGridWidthChanged(true);
    if (isReady) this.measureHeaders();
    return result;
  }

  /** What of the grid is on show. */
  getPlace(): GridSession {
    const { pages, effectiveRh: row = 1 } = this.zones?._BR ?? {};
    const heights = pages?.getHeights().map((height) => height / row);
    return {
      listing: this.listing,
      headers: this.headers,
      pages: heights && { rowsPerPage: pages!.rowsPerPage, heights },
    };
  }

  /** What the next rendering, by this widget or by another one in its place, can go on with. */
  getSession(): GridSession {
    return this.getPlace();
  }

  /** The same at the end of a rendering. It must not keep the next one from coming. */
  leaveSession(): GridSession | undefined {
    try {
      return this.hasRendered ? this.getSession() : undefined;
    } catch (error) {
      console.error(error);
      return undefined;
    }
  }

  override refresh(beforeRender?: BeforeRender): void {
    if (this.hasRendered) this.session = this.leaveSession();
    super.refresh(beforeRender);
  }

  override unrender(keepDom?: boolean): void {
    this.disconnectScrollbox(this);
    super.unrender(keepDom);
  }

  override destroy(keepDom?: boolean): void {
    if (this.destroyed) return;
    this.model?.destroy?.();
    super.destroy(keepDom);
  }

  /** Whether the message takes the grid's place; otherwise that stays empty. */
  protected showsMessage(message: string): boolean {
    return !!message;
  }

  renderEmptyGrid(): void {
    const { msgNode, viewport, gridData } = this;
    msgNode!.firstElementChild!.textContent = gridData!.eg!;
    msgNode!.classList.add("zorvquib-message");
    Object.assign(msgNode!.style, { display: "block", overflow: "hidden" });
    viewport!.style.display = "none";
  }

  private connectZones(): void {
    for (const zone of Object.values(this.zones!)) if (zone.parent !== this) this.addChildren(zone);
    this.scrollboxHeightFixed = this.heightLimit > 0;
    if (this.scrollboxHeightFixed) this.scrollboxHeight = this.heightLimit;
    this.scrollboxLeft = this.scrollboxTop = 0;
    if (this.lockHeadersCase) this.connectScrollbox(this);
  }

  // Cells

  /** Together with the title id it tells which element the cell shows. */
  getCellUnitIndex({ o, _ei }: TappedCell & { _ei?: number }): number | undefined {
    return o ?? _ei;
  }

  getCellTitleId({ axis, ui, mix }: TappedCell): string {
    if (axis && ui !== undefined) return `${axis}A${ui + 1}`;
    return mix !== undefined ? `0A${mix}` : "";
  }

  /** The cell that an element of the page shows. */
  getCellForNode(td?: Element | null): any {
    const index = Number.parseInt(td?.getAttribute("ei") ?? "", 10);
    return Number.isNaN(index) ? null : (this.interactiveCellsArray?.[index] ?? null);
  }

  /** All rows that have come, on show or not: of an axis's headers, or of values. */
  protected listRows(axis?: Numeric): Row[] {
    return (this.dataBlocks ?? []).flatMap((block) => {
      const headers = Number(axis) === ROWS ? block?.ghs?.rhs : block?.ghs?.chs;
      return ((axis ? headers : block?.gvs)?.items ?? []) as Row[];
    });
  }

  /** People have chosen: rows that were never written say still what was chosen for the title when they came. */
  protected forgetChoice(title: string): void {
    for (const { items = [] } of [ROWS, COLUMNS, undefined].flatMap((axis) => this.listRows(axis))) {
      for (const cell of items) if (cell?.cet === title) delete cell.cet;
    }
  }

  /** All selected elements of the cell's unit when it is one of them, else the cell alone. */
  getActionCells(cell: TappedCell): TappedCell[] {
    const nodes = this.selections?.[`${cell.axis}A${Number(cell.ui ?? 0) + 1}`];
    return nodes?.[cell.o!] ? Object.values(nodes).map(([td]) => this.getCellForNode(td)) : [cell];
  }

  // Actions

  /** In the touch classes a tap arrives as a gesture. */
  preclick(event: DomEvent): void {
    const { viewport } = this;
    const target: HTMLElement = event.getTarget();
    const td = this.interactiveCellsArray?.length ? dom.findAncestorByName(target, "td", true, viewport) : null;
    if (!td) return;
    const isLink = target !== td && !!dom.findAncestorByName(target, "span", true, td);
    if (isLink && !event.shiftKey && !event.ctrlKey) this.defaultAction(td);
    else {
      this.doSelection?.(event, event.hWin, td);
      dom.clearBrowserHighlights(event.hWin);
    }
  }

  pretouchend(event: DomEvent): void {
    this.preclick(event);
  }

  /** Cells aren't to be marked, but all of a text that people write. */
  preselectstart(event: DomEvent): boolean {
    // The target may be a text node.
    if (event.getTarget().matches?.("input, textarea")) return true;
    event.preventDefault();
    return false;
  }

  onscroll(): void {
    this._alignHeaders();
  }

  /** Does what a tap on the cell means, and answers whether it means anything. */
  defaultAction(td: HTMLElement, cell: TappedCell | null = this.getCellForNode(td)): boolean {
    if (!cell) return false;
    const isReselected = this.noteTap(td, cell);
    const action = this.model?.getAction(this.getActionCells(cell), td, isReselected);
    this._currentSelectedTD = td;
    return this.handleAction(action, cell);
  }

  /** Answers whether the cell shows the current selection. */
  protected noteTap(td: HTMLElement, _cell: Cell): boolean {
    return td.className.indexOf("sc_") > 0;
  }

  handleAction(action: Action | undefined, _cell: TappedCell): boolean {
    const handler = action && this.controller?.[action.h];
    if (!handler) return false;
    handler.call(this.controller, this, action.a);
    return true;
  }

  /** Headers have no copies of their own that could fall behind. */
  _refreshClonedNodes(): void {}
}
