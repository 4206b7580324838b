/** A table of widgets that may be far larger than its window: only cells that come into view get an element. */

import { type Props, scriptClass } from "../../core/classes";
import { css } from "../../widgets/css";
import { dom, type Point } from "../../widgets/dom";
import { slot } from "../../widgets/slot";
import { Widget } from "../../widgets/Widget";
import { Axis } from "./Axis";

/** What shows of a cell: 0 nothing, 2 all, 1 the part in the record. */
export type Visibility = { flag: 0 | 2 } | { flag: 1; x: number; y: number; width: number; height: number };

interface Box {
  left: number;
  top: number;
  width: number;
  height: number;
}

type Span = [first: number, last: number];

/** What the owner and the manager supply. */
export interface MatrixAPI {
  createUnitChart?(
    width: number,
    height: number,
    top: number,
    left: number,
    row: number,
    column: number,
    rowSpan?: number,
    columnSpan?: number,
    cssClass?: string,
    isPrimary?: boolean,
    visibility?: Visibility,
  ): HTMLElement;
  updateUnitChart?(
    cell: HTMLElement,
    width: number,
    height: number,
    top: number,
    left: number,
    isPrimary?: boolean,
    visibility?: Visibility,
  ): void;
  /** The owner decides what becomes of a cell that has left the view. */
  handleDroppedChart?(canvas: HTMLElement, cell: HTMLElement): void;
  getChartWidth?(row: number, column: number): number;
  getChartHeight?(row: number, column: number): number;
  getRowSpan(row: number, depth?: number): Span;
  getColSpan(column: number, depth?: number): Span;
}

/** The sizes that the manager keeps for all matrices that it binds. */
export interface SizeKeeper {
  widthScale: number;
  heightScale: number;
  widthCache: number[];
  heightCache: number[];
  getChartWidth?(row: number, column: number): number;
  getChartHeight?(row: number, column: number): number;
}

/** Element records by attribute id. */
export type ElementFilter = Record<string, { id: string }[]>;

function intersectRects(view: Box, cell: Box): Visibility {
  const left = Math.max(view.left - cell.left, 0);
  const top = Math.max(view.top - cell.top, 0);
  const width = Math.min(view.left + view.width - cell.left, cell.width) - left;
  const height = Math.min(view.top + view.height - cell.top, cell.height) - top;
  if (width <= 0 || height <= 0) return { flag: 0 };
  if (width === cell.width && height === cell.height) return { flag: 2 };
  return { flag: 1, x: left, y: top, width, height };
}

const placeOf = (cell: Element): [row: number, column: number] => [
  Number(cell.getAttribute("row")),
  Number(cell.getAttribute("col")),
];

const readSize = (text: string | undefined): number => Math.round(Number.parseFloat(text ?? "")) || 0;

@scriptClass("zorvquib.WidgetMatrixForAndroid")
export class WidgetMatrixForAndroid extends Widget {
  declare left: any;
  declare top: any;
  declare width: any;
  declare height: any;
  /** Style class of the cells. */
  phCss = "";
  nRows = 1;
  nCols = 1;
  /** A column's width and a row's height as long as they aren't measured. */
  chartW = 100;
  chartH = 100;
  /** The estimates are the sizes. */
  fixWidth = false;
  fixHeight = false;
  /** Level of a matrix that serves as headers. */
  depth?: number;
  depthOnRow?: boolean;
  isPrimary?: boolean;
  /** A scroller moves the canvas. */
  canvasScrolled = false;
  manager?: SizeKeeper;
  /** Runs the hooks of the cells. */
  APIOwner?: any;
  declare API: MatrixAPI;
  /** The point of the canvas at the window's upper left corner. */
  declare origin: Point;
  declare rows: Axis;
  declare cols: Axis;
  /** Every cell that was made, by row and column. */
  declare chartsPool: Map<string, HTMLElement>;
  /** Those on the canvas. */
  declare activeCharts: Set<HTMLElement>;
  /** Widths of the borders that the cells' style class gives. */
  borderH = 0;
  borderV = 0;
  /** Attribute and element ids of the rows or columns, for filters. */
  contentSummary?: { unit: string; elements: string[] };
  declare domContainer: HTMLElement;
  declare domCanvas: HTMLElement;
  declare domSpan: HTMLElement;
  override markupString =
    `<div id="{@id}" class="{@cssClass}" style="position:absolute;left:{@left}px;top:{@top}px;width:{@width}px;height:{@height}px">` +
    `<div style="position:absolute;left:0;bottom:0;width:100%;height:100%;overflow:hidden"><div class="canvas" style="position:absolute"></div></div>` +
    `<div style="visibility:hidden"></div></div>`;
  override markupSlots: Record<string, (this: any) => any> = {
    domContainer: slot(0),
    domCanvas: slot(0, 0),
    domSpan: slot(-1),
  };

  override init(props: Props = {}): void {
    this.origin = { x: 0, y: 0 };
    this.rows = new Axis();
    this.cols = new Axis();
    this.chartsPool = new Map();
    this.activeCharts = new Set();
    this.API = { getRowSpan: (row) => [row, row], getColSpan: (column) => [column, column] };
    const place: HTMLElement | undefined = props.placeholder;
    const taken: Props = {};
    for (const name of ["width", "height", "left", "top"] as const) {
      taken[name] =
        props[name] ?? (place ? readSize(place.style[name]) : name === "width" || name === "height" ? 100 : 0);
    }
    super.init({ ...props, ...taken, ...(place && { cssClass: place.className }) });
  }

  override preBuildRendering(): boolean | void {
    this.resetGrid();
    return super.preBuildRendering();
  }

  override postBuildRendering(): boolean | void {
    const result = super.postBuildRendering();
    css.addClass(this.domSpan, this.phCss);
    const style = getComputedStyle(this.domSpan);
    this.borderH = readSize(style.borderLeftWidth) + readSize(style.borderRightWidth);
    this.borderV = readSize(style.borderTopWidth) + readSize(style.borderBottomWidth);
    this.sizeCanvas();
    return result;
  }

  // Sizes

  resetHGrid(): void {
    this.cols.reset(this.nCols, this.chartW, this.fixWidth);
    this.updateRanges();
  }

  resetVGrid(): void {
    this.rows.reset(this.nRows, this.chartH, this.fixHeight);
    this.updateRanges();
  }

  resetGrid(): void {
    this.resetHGrid();
    this.resetVGrid();
    this.clearActiveCharts();
  }

  get canvasW(): number {
    return this.cols.total;
  }

  get canvasH(): number {
    return this.rows.total;
  }

  private updateRanges(): void {
    this.cols.range.e = Math.max(this.canvasW - this.width, 0);
    this.rows.range.e = Math.max(this.canvasH - this.height, 0);
  }

  private sizeCanvas(): void {
    if (!this.domCanvas) return;
    this.domCanvas.style.width = `${this.canvasW}px`;
    this.domCanvas.style.height = `${this.canvasH}px`;
  }

  getMiniChartWidth(row: number, column: number): number {
    const { manager } = this;
    const width = (this.API.getChartWidth ?? manager?.getChartWidth)?.call(manager, row, column);
    return width === undefined ? this.cols.sizeOf(column) : Math.floor(width * (manager?.widthScale ?? 1));
  }

  getMiniChartHeight(row: number, column: number): number {
    const { manager } = this;
    const height = (this.API.getChartHeight ?? manager?.getChartHeight)?.call(manager, row, column);
    return height === undefined ? this.rows.sizeOf(row) : Math.floor(height * (manager?.heightScale ?? 1));
  }

  /** Makes rows higher or lower by the given pixels. */
  resizeRow(rows: readonly number[], changes: readonly number[]): void {
    this.growAxis(this.rows, rows, changes);
  }

  resizeCol(columns: readonly number[], changes: readonly number[]): void {
    this.growAxis(this.cols, columns, changes);
  }

  private growAxis(axis: Axis, places: readonly number[], changes: readonly number[]): void {
    axis.setSizes(new Map(places.map((place, at) => [place, axis.sizeOf(place) + changes[at]!])));
    this.updateCanvas();
  }

  /** The canvas has another size. A view at its end stays there. */
  updateCanvas(moveX = 0, moveY = 0): void {
    const { cols, rows, origin } = this;
    const wasAtEnd = [cols, rows].map(({ range }, at) => range.e > 0 && (at ? origin.y : origin.x) === range.e);
    this.updateRanges();
    this.sizeCanvas();
    const limit = (axis: Axis, place: number, isPinned?: boolean) =>
      isPinned || place > axis.range.e ? axis.range.e : Math.max(place, axis.range.s);
    this.scrollTo(limit(cols, origin.x + moveX, wasAtEnd[0]), limit(rows, origin.y + moveY, wasAtEnd[1]));
  }

  resize(dw: number, dh: number): void {
    this.resizeAbs(this.width + dw, this.height + dh);
  }

  resizeAbs(width: number, height: number): void {
    const [dw, dh] = [width - this.width, height - this.height];
    Object.assign(this, { width, height });
    if (this.domNode) Object.assign(this.domNode.style, { width: `${width}px`, height: `${height}px` });
    if (this.fixHeight && this.nRows === 1) {
      this.chartH += dh;
      this.resizeRow([0], [dh]);
    }
    if (this.fixWidth && this.nCols === 1) {
      this.chartW += dw;
      this.resizeCol([0], [dw]);
    }
    this.updateRanges();
    if (this.hasRendered) this.updateCharts();
  }

  // Scrolling

  scrollTo(x: number = this.origin.x, y: number = this.origin.y): void {
    const { origin } = this;
    if (x === origin.x && y === origin.y) return;
    origin.x = x;
    origin.y = y;
    if (!this.canvasScrolled && this.domCanvas) dom.translate(this.domCanvas, -x, -y, 0);
  }

  adjustOriginIfNeeded(): void {
    const { origin, rows, cols } = this;
    const check = (place: number, { range: { s, e } }: Axis) => (place < s || place > e ? s : place);
    this.scrollTo(check(origin.x, cols), check(origin.y, rows));
  }

  /** For matrices that share the rows of another one. */
  updateVLayout(height: number, y: number): void {
    this.origin.y = y;
    this.domCanvas.style.height = `${height}px`;
    dom.translate(this.domCanvas, 0, -y, 0);
  }

  updateHLayout(width: number, x: number): void {
    this.origin.x = x;
    this.domCanvas.style.width = `${width}px`;
    dom.translate(this.domCanvas, -x, 0, 0);
  }

  // Places

  getChartBBox(row: number, column: number, relative?: boolean): Box {
    const { rows, cols, origin } = this;
    return {
      left: cols.positionOf(column) - (relative ? origin.x : 0),
      top: rows.positionOf(row) - (relative ? origin.y : 0),
      width: cols.sizeOf(column),
      height: rows.sizeOf(row),
    };
  }

  /** The rows between two heights; those in view by default. */
  doRowIntersectionCheck(y1?: number, y2?: number, relative?: boolean): { start: number; end: number } {
    const { origin, height, rows } = this;
    const shift = relative ? origin.y : 0;
    const at = (y: number | undefined, seen: number) => rows.hitTest(y === undefined ? seen : y + shift);
    return { start: at(y1, origin.y), end: at(y2, origin.y + height) };
  }

  doColIntersectionCheck(x1?: number, x2?: number, relative?: boolean): { start: number; end: number } {
    const { origin, width, cols } = this;
    const shift = relative ? origin.x : 0;
    const at = (x: number | undefined, seen: number) => cols.hitTest(x === undefined ? seen : x + shift);
    return { start: at(x1, origin.x), end: at(x2, origin.x + width) };
  }

  isRowInSight(row: number): boolean {
    return [...this.activeCharts].some((cell) => this.holds(this.API.getRowSpan(placeOf(cell)[0], this.depth), row));
  }

  isColInSight(column: number): boolean {
    return [...this.activeCharts].some((cell) => this.holds(this.API.getColSpan(placeOf(cell)[1], this.depth), column));
  }

  private holds([first, last]: Span, at: number): boolean {
    return at >= first && at <= last;
  }

  // Cells

  getChart(row: number, column: number): HTMLElement | undefined {
    return this.chartsPool.get(`${row},${column}`);
  }

  getActiveFlag(row: number, column: number): boolean {
    const cell = this.getChart(row, column);
    return !!cell && this.activeCharts.has(cell);
  }

  clearCharts(): void {
    this.clearActiveCharts();
    this.chartsPool.clear();
  }

  clearActiveCharts(): void {
    for (const cell of this.activeCharts) cell.remove();
    this.activeCharts.clear();
  }

  /** Measures the rows and columns that came into view. What is seen stays where it is. */
  updateGrid(): void {
    const { origin } = this;
    const [dx, dy] = [
      this.measure(this.cols, origin.x, this.width, (column) => this.getMiniChartWidth(0, column)),
      this.measure(this.rows, origin.y, this.height, (row) => this.getMiniChartHeight(row, 0)),
    ];
    if (!dx.total && !dy.total) return;
    this.updateCanvas(dx.before, dy.before);
    this.updateActiveCharts();
  }

  private measure(axis: Axis, from: number, room: number, measureOne: (at: number) => number) {
    const first = axis.hitTest(from);
    const change = { total: 0, before: 0 };
    // Smaller ones let others into view.
    for (let at = first; at < axis.count && axis.positionOf(at) <= from + room; at++) {
      if (axis.sizes[at] !== undefined) continue;
      const grown = axis.setSizes(new Map([[at, measureOne(at)]]));
      change.total += grown;
      if (at === first && from > axis.positionOf(at)) change.before += grown;
    }
    return change;
  }

  /** Lets go of the cells that have left the view, and shows those that are in it. */
  updateCharts(): void {
    this.handleDroppedChart();
    const { start: top, end: bottom } = this.doRowIntersectionCheck();
    const { start: left, end: right } = this.doColIntersectionCheck();
    this.doUpdateCharts(top, bottom, left, right);
  }

  doUpdateChartsGlobally(): void {
    this.updateCharts();
  }

  handleDroppedChart(): void {
    const { API, origin, width, height, domCanvas } = this;
    for (const cell of [...this.activeCharts]) {
      const { left, top, width: w, height: h } = this.getChartBBox(...placeOf(cell));
      const isNear =
        top + h >= origin.y && top <= origin.y + height && left + w >= origin.x && left <= origin.x + width;
      if (isNear) continue;
      if (API.handleDroppedChart) API.handleDroppedChart.call(this.APIOwner, domCanvas, cell);
      else {
        cell.remove();
        this.activeCharts.delete(cell);
      }
    }
  }

  doUpdateCharts(top: number, bottom: number, left: number, right: number, noCreate = false): void {
    const { API, depth } = this;
    for (let row = top; row <= bottom; row++) {
      const rowSpan = API.getRowSpan(row, depth);
      row = rowSpan[1];
      if (this.rows.sizeOf(...rowSpan) <= 0) continue;
      for (let column = left; column <= right; column++) {
        const columnSpan = API.getColSpan(column, depth);
        column = columnSpan[1];
        this.updateCell(rowSpan, columnSpan, noCreate);
      }
    }
  }

  private updateCell(rows: Span, columns: Span, noCreate: boolean): void {
    const { top, left, width, height } = this.boxOf(rows, columns);
    const visibility = this.visibilityOf(rows, columns);
    if (!visibility.flag) return;
    let cell = this.getChart(rows[0], columns[0]);
    if (cell) this.updateMiniChart(cell, width, height, top, left, visibility);
    else if (!noCreate) {
      const spans = [rows[1] - rows[0] + 1, columns[1] - columns[0] + 1] as const;
      cell = this.createMiniChart(width, height, top, left, rows[0], columns[0], ...spans, visibility);
      this.chartsPool.set(`${rows[0]},${columns[0]}`, cell);
    }
    if (!cell || this.activeCharts.has(cell)) return;
    this.domCanvas.append(cell);
    this.activeCharts.add(cell);
  }

  private boxOf(rows: Span, columns: Span): Box {
    return {
      top: this.rows.positionOf(rows[0]),
      left: this.cols.positionOf(columns[0]),
      width: this.cols.sizeOf(...columns),
      height: this.rows.sizeOf(...rows),
    };
  }

  private visibilityOf(rows: Span, columns: Span): Visibility {
    const { origin, width, height, borderH, borderV } = this;
    const box = this.boxOf(rows, columns);
    const cell = { ...box, width: box.width - borderH, height: box.height - borderV };
    return intersectRects({ left: origin.x, top: origin.y, width, height }, cell);
  }

  /** Puts the cells on the canvas where they belong now. */
  updateActiveCharts(): void {
    for (const cell of this.activeCharts) {
      const [row, column] = placeOf(cell);
      const [rows, columns] = [this.API.getRowSpan(row, this.depth), this.API.getColSpan(column, this.depth)];
      const { top, left, width, height } = this.boxOf(rows, columns);
      this.updateMiniChart(cell, width, height, top, left, this.visibilityOf(rows, columns));
    }
  }

  createMiniChart(
    width: number,
    height: number,
    top: number,
    left: number,
    row: number,
    column: number,
    rowSpan: number,
    columnSpan: number,
    visibility: Visibility,
  ): HTMLElement {
    const { depth, depthOnRow, phCss, API } = this;
    const place = depth === undefined ? [row, column] : depthOnRow ? [depth, column] : [row, depth];
    const size = [width - this.borderH, height - this.borderV] as const;
    if (API.createUnitChart) {
      const [shownRow, shownColumn] = place as [number, number];
      const more = [rowSpan, columnSpan, phCss, this.isPrimary, visibility] as const;
      return API.createUnitChart.call(this.APIOwner, ...size, top, left, shownRow, shownColumn, ...more);
    }
    const cell = document.createElement("div");
    const attributes = { row: place[0], col: place[1], class: phCss, rowSpan, colSpan: columnSpan };
    for (const [name, value] of Object.entries(attributes)) cell.setAttribute(name, `${value}`);
    cell.style.cssText = `position:absolute;width:${size[0]}px;height:${size[1]}px;top:${top}px;left:${left}px`;
    return cell;
  }

  updateMiniChart(cell: HTMLElement, w: number, h: number, top: number, left: number, visibility: Visibility): void {
    const [width, height] = [w && w - this.borderH, h && h - this.borderV];
    const { API, APIOwner, isPrimary } = this;
    if (API.updateUnitChart) API.updateUnitChart.call(APIOwner, cell, width, height, top, left, isPrimary, visibility);
    else Object.assign(cell.style, { width: `${width}px`, height: `${height}px`, top: `${top}px`, left: `${left}px` });
  }

  // Looks and filters

  highlightText(isOn: boolean): void {
    css.toggleClass(this.domNode, "highlight-label", isOn);
  }

  toggleClsByRows(first: number, last: number, isOn: boolean, name: string): void {
    this.toggleCells(name, isOn, ([row]) => row >= first && row <= last);
  }

  toggleClsByCols(first: number, last: number, isOn: boolean, name: string): void {
    this.toggleCells(name, isOn, ([, column]) => column >= first && column <= last);
  }

  private toggleCells(name: string, isOn: boolean, isMeant: (place: [number, number]) => boolean): void {
    for (const cell of this.chartsPool.values()) if (isMeant(placeOf(cell))) css.toggleClass(cell, name, isOn);
  }

  /** The runs of rows whose elements the filter names; nothing when it is about another attribute. */
  filterChartsByRow(filter: ElementFilter, depth?: number): object[] | undefined {
    return this.findRuns(filter, depth, true);
  }

  filterChartsByCol(filter: ElementFilter, depth?: number): object[] | undefined {
    return this.findRuns(filter, depth, false);
  }

  private findRuns(filter: ElementFilter, depth: number | undefined, byRow: boolean): object[] | undefined {
    const { unit, elements = [] } = this.contentSummary ?? {};
    const [att] = Object.keys(filter);
    if (!att || att !== unit) return undefined;
    const wanted = new Set(filter[att]!.map(({ id }) => id));
    const runs: { start: number; end: number }[] = [];
    elements.forEach((id, at) => {
      if (!wanted.has(id)) return;
      const last = runs.at(-1);
      if (last?.end === at - 1) last.end = at;
      else runs.push({ start: at, end: at, depth, byRow, ...(byRow && { att, elements: filter[att] }) } as any);
    });
    return runs;
  }

  filterRelevantRows(rows: number[], filter: ElementFilter): number[] {
    return this.narrow(rows, filter);
  }

  filterRelevantCols(columns: number[], filter: ElementFilter): number[] {
    return this.narrow(columns, filter);
  }

  private narrow(places: number[], filter: ElementFilter): number[] {
    const { unit, elements = [] } = this.contentSummary ?? {};
    if (!unit || !filter[unit]) return places;
    const wanted = new Set(filter[unit].map(({ id }) => id));
    delete filter[unit];
    return places.filter((at) => wanted.has(elements[at]!));
  }
}
