/** Writes the rows of a content provider as a table, and notes where its cells went. */

import { scriptClass } from "../../core/classes";
import { toInteger } from "../../core/util/number";
import type { ColumnWidth, Numeric } from "../../models/gridData";
import { css } from "../../widgets/css";
import { slot } from "../../widgets/slot";
import { Widget } from "../../widgets/Widget";
import { type Cell, isCalculated, isPicture } from "../rows/cell";
import { ROW } from "../rows/rowTypes";
import type { XtabCP } from "../rows/XtabCP";
import { textOf } from "./cellText";
import type { Hilites, Position } from "./position";

/** Where a cell goes on above or below the rows that are written together. */
const GOES_ON_BELOW = "fsbp_1";
const GOES_ON = "fsbp_2";
const ENDS_HERE = "fsbp_3";

/** Browsers end a cell after so many columns. */
const MOST_COLUMNS = 1000;

const STACK_CLASSES: Record<number, string> = {
  [ROW.stackTop]: " stack-top",
  [ROW.stackMiddle]: " stack-middle",
  [ROW.stackBottom]: " stack-bottom",
  [ROW.stackBottomLast]: " stack-bottom-last",
  [ROW.single]: " no-stack",
  [ROW.stackFull]: " stack-full",
};

/** A header that may go on in rows that are appended later. */
interface OpenHeader {
  rows: number;
  cells: number;
  v: string;
}

/** What a cell is written from. */
export interface CellParts {
  style: string;
  content: string;
}

const parser = document.createElement("template");

/** The only body of a table in markup. */
export function parseBody(markup: string): HTMLTableSectionElement {
  parser.innerHTML = markup;
  return parser.content.querySelector("tbody")!;
}

@scriptClass("zorvquib.GridTable")
export class GridTable extends Widget {
  declare parent?: any;
  cp!: XtabCP;
  rc = 0;
  cws: ColumnWidth[] = [];
  cc = 0;
  tdWidths: ColumnWidth[] = [];
  tdCnt = 0;
  numAutoHeightRows = 0;
  /** Pixels of a row, as the grid data has it. */
  rh?: Numeric;
  autoFitWindow = false;
  tableCssClass?: string;
  /** Pixels. */
  totalColWidth = 0;
  /** No column is as wide as its content. */
  isFixedLayout = true;
  /** So many leading columns hold headers that may go on in appended rows. */
  numColumnCanMerge = 0;
  /** Title id → the cells that show its selection. */
  hiliteCellsMap: Record<string, Hilites> = {};
  /** Index in the grid's list of cells → every place that shows a part of the cell, and the first place. */
  eiMap: Record<number, Position[]> = {};
  posMap: Position[] = [];
  thPosMap: Position[] = [];
  mergeHdrsAcrossBlks = false;
  rowHdsAcrossBlks: OpenHeader[] = [];
  matchedHdrsAcrossBlks: OpenHeader[] = [];
  gridContainerNode?: HTMLElement;
  tableNode?: HTMLTableElement;

  override markupString = `<span id="{@id}" class="zorvquib-Grid {@cssClass}" style="{@cssText}"></span>`;
  override markupSlots: Record<string, (this: any) => any> = {
    gridContainerNode: slot(),
  };

  override preBuildRendering(): boolean | void {
    this.readProvider();
    return super.preBuildRendering();
  }

  protected readProvider(): void {
    const { cp } = this;
    if (!cp) return;
    cp.initContent();
    this.rc = cp.rc;
    this.cws = cp.rc ? cp.colWidths : [];
    this.cc = this.cws.length;
    this.tdWidths = cp.tdWidths ?? [];
    this.tdCnt = this.tdWidths.length;
    this.numAutoHeightRows = cp.getNumAutoHeightRows?.() ?? 0;
    this.hiliteCellsMap = {};
    this.eiMap = {};
    this.posMap = [];
    this.thPosMap = [];
    this.totalColWidth = 0;
  }

  override buildRendering(): boolean {
    if (super.buildRendering() === false) return false;
    this.renderGrid();
    return true;
  }

  /** The zones are written one after the other: until then nobody must find the old cells. */
  override unrender(keepDom?: boolean): void {
    this.posMap = [];
    this.thPosMap = [];
    super.unrender(keepDom);
  }

  /** Writes these rows; appended ones as a new body of the table that is there. */
  renderGrid(append?: boolean, first = 0, last = this.lastAtFirst()): void {
    this.preBuildGridTable();
    this.buildGridTable(this.getGridContainer(), first, last, append);
    this.postBuildGridTable();
  }

  /** The last row that is written with the table. */
  protected lastAtFirst(): number {
    return this.rc - 1;
  }

  preBuildGridTable(): void {}

  postBuildGridTable(): void {
    this.tableNode = this.getGridContainer().firstElementChild as HTMLTableElement;
  }

  getGridContainer(): HTMLElement {
    return this.gridContainerNode!;
  }

  buildGridTable(container: HTMLElement, first: number, last: number, append?: boolean): void {
    if (append) this.mergeHdrsAcrossBlks = true;
    this.matchedHdrsAcrossBlks = [];
    // A list of its own: the first one is shared by all grids.
    this.rowHdsAcrossBlks = [...this.rowHdsAcrossBlks];
    const markup = this.buildTableRowsMarkup(first, last, this.getTableStartMarkup(), this.getTableEndMarkup()).join(
      "",
    );
    if (!append) {
      container.innerHTML = markup;
      return;
    }
    const body = parseBody(markup);
    const before = this.tableNode!.tBodies[this.tableNode!.tBodies.length - 1];
    this.tableNode!.append(body);
    for (const { rows, cells } of this.matchedHdrsAcrossBlks) {
      css.addClass(before?.rows[rows]?.cells[cells], GOES_ON_BELOW);
    }
  }

  // The table around the rows

  getTableStartMarkup(): string {
    const { columns, layout, width } = this._getGridWidths();
    const cssClass = this.tableCssClass ? ` class="${this.tableCssClass}"` : "";
    return (
      `<table cellspacing="0" cellpadding="0" style="table-layout:${layout};width:${width};"${cssClass}>` +
      `<colgroup>${columns}</colgroup><tbody>`
    );
  }

  getTableEndMarkup(): string {
    return "</tbody></table>";
  }

  _getGridWidths(): { columns: string; layout: "fixed" | "auto"; width: string } {
    const { cws } = this;
    this.totalColWidth = cws.reduce((sum, { w }) => sum + (toInteger(w) || 0), 0);
    const columns = cws.map(({ w }) => {
      if (!w) return "<col />";
      return toInteger(w) === 0 ? `<col style="width:-1px"></col>` : `<col style="width:${w}"></col>`;
    });
    this.isFixedLayout = cws.every(({ w }) => w);
    // Shares of the screen are no whole pixels, and together they fill it.
    const exact = cws.reduce((sum, { w }) => sum + (Number.parseFloat(w ?? "") || 0), 0);
    const own = this.isFixedLayout ? `${Math.round(exact)}px` : "auto";
    return {
      columns: columns.join(""),
      layout: this.isFixedLayout ? "fixed" : "auto",
      width: this.autoFitWindow ? "100%" : own,
    };
  }

  // Rows

  /** The pieces of a table's markup with these rows. */
  buildTableRowsMarkup(
    first: number,
    last: number,
    opening = "<table><tbody>",
    closing = this.getTableEndMarkup(),
  ): string[] {
    const { cp, cc } = this;
    const pieces = [opening];
    const defaultHeight = cp.getRowHeight();
    // Headers that are to go on in appended rows are matched there.
    const repeats = first > 0 && !this.mergeHdrsAcrossBlks;
    for (let row = first; row <= last; row++) {
      const left = last - row + 1;
      const cells = cp.getRowCells(row) ?? [];
      const copies = repeats && row === first && cells.length < cc ? cp.getUnmergedCells(row) : [];
      const type = cells.findLast((cell) => cell?.rowType && cp.getRowHeight(cell.rowType))?.rowType;
      const height = type ? cp.getRowHeight(type) : row < this.numAutoHeightRows ? 0 : defaultHeight;
      pieces.push(height ? `<tr style="${this.styleOfRow(height, type)}">` : `<tr class="xtab-grows">`);
      for (const [at, copy] of copies.entries()) pieces.push(this.writeCopy(copy, row, at, left));
      this.writeCells(pieces, cells, row, 0, copies.length, left, first);
      pieces.push("</tr>");
    }
    pieces.push(closing);
    return pieces;
  }

  protected styleOfRow(height: number, _type?: number): string {
    return `height:${height}px`;
  }

  /** Writes the cells of a row from one on; `shift` is how much further right they stand in the page. */
  protected writeCells(
    pieces: string[],
    cells: readonly (Cell | undefined)[],
    row: number,
    from: number,
    shift: number,
    left = 1,
    first = row,
  ): void {
    this.beginRow(cells);
    const end = this.countToWrite(cells);
    for (let at = from; at < end; at++) {
      const cell = cells[at];
      if (!cell) continue;
      pieces.push(this.writeCell(cell, row, at, at + shift, left, first));
      // Others go on for it, so that what follows stands over its own columns.
      for (let columns = (cell.cs ?? 1) - MOST_COLUMNS; columns > 0; columns -= MOST_COLUMNS) {
        pieces.push(
          this.writeTd(Math.min(cell.rs ?? 1, left), columns, `${cell.css} xtab-td`, cell._ei ?? "", "", row, ""),
        );
        shift++;
      }
    }
    if (end < cells.length) pieces.push(this.writeRest(cells.length - end, row));
  }

  /** For subclasses that must know where a cell's first column is. */
  protected beginRow(_cells: readonly (Cell | undefined)[]): void {}

  /** For subclasses that write the last cells of a row later, and something in their place. */
  protected countToWrite(cells: readonly (Cell | undefined)[]): number {
    return cells.length;
  }

  protected writeRest(_columns: number, _row: number): string {
    return "";
  }

  /** The part of a cell above that reaches into the first row. */
  private writeCopy(cell: Cell, row: number, at: number, left: number): string {
    const span = cell.rs ?? 1;
    let classes = span <= left ? `${ENDS_HERE} ${cell.css}` : `${GOES_ON} ${cell.css}`;
    if (cell.cet) {
      classes += " zorvquib-selected-cell";
      this.addHilitePosition(cell.cet, row, at);
    }
    const index = this.indexOfCopy(cell, row);
    if (index !== "") {
      classes += " pt";
      this.addExtraInfoMap(index, row, at);
    }
    return this.writeTd(Math.min(span, left), cell.cs ?? 1, classes, index, "", row, "&nbsp;");
  }

  protected indexOfCopy(cell: Cell, _row: number): number | "" {
    return cell._ei ?? "";
  }

  private writeCell(cell: Cell, row: number, at: number, position: number, left: number, first: number): string {
    const span = cell.rs ?? 1;
    const index = cell._ei ?? "";
    const isCut = span > left;
    let classes = cell.css ?? "";
    if (isCut) {
      classes = `${GOES_ON_BELOW} ${classes}`;
      if (index !== "") this.addExtraInfoMap(index, row, position);
    }
    classes += this.ownClasses(cell, at);
    if (cell.rowType !== ROW.stackTop) classes += " xtab-td";
    if (isCalculated(cell)) classes += " calculated";
    if (cell.cet) {
      classes += ` sc_${this.parent?.k}`;
      this.addHilitePosition(cell.cet, row, position);
    }
    if (cell.rowType) classes += STACK_CLASSES[cell.rowType] ?? "";
    if (cell.fs || cell._e) this.addTitleHeaderPositionMap(row, position, cell);
    if (index !== "") this.addPositionMap(index, row, position);
    let { style, content } = this.buildContent(cell);
    if (this.mergeHdrsAcrossBlks && at < this.numColumnCanMerge && this.goesOn(cell, row, at, first)) {
      classes = `${ENDS_HERE} ${cell.css}`;
      content = "";
    }
    const written = isCut ? left : span;
    if (at < this.numColumnCanMerge && written === left && cell.v) {
      this.rowHdsAcrossBlks[at] = { rows: row - first, cells: position, v: cell.v };
    }
    return this.writeTd(written, cell.cs ?? 1, classes, index, style, row, content);
  }

  protected ownClasses(_cell: Cell, _at: number): string {
    return "";
  }

  private writeTd(
    rowSpan: number,
    colSpan: number,
    classes: string,
    index: number | "",
    style: string,
    row: number,
    content: string,
  ): string {
    return (
      `<td rowSpan="${rowSpan}" colSpan="${colSpan}" class="${classes}" ei="${index}" style="${style}" r="${row}">` +
      `${content}</td>`
    );
  }

  /** Whether the cell goes on a header of the rows before; every column to its left must do so too. */
  private goesOn(cell: Cell, row: number, at: number, first: number): boolean {
    const before = this.rowHdsAcrossBlks[at];
    const matches = row === first && this.matchedHdrsAcrossBlks.length === at && !!cell.v && before?.v === cell.v;
    if (matches) this.matchedHdrsAcrossBlks.push(before!);
    return matches;
  }

  // Content

  buildContent(cell: Cell): CellParts {
    const hasPicture = isPicture(cell);
    const parts = hasPicture ? this.buildPicture(cell) : { style: "", content: this.buildText(cell) };
    // In a row of known height the picture hangs from the cell itself.
    const isHung = hasPicture && !!cell.rowType;
    if (cell.css?.includes("hl") && !isHung) parts.content = `<span>${parts.content}</span>`;
    return parts;
  }

  protected buildText(cell: Cell): string {
    return textOf(cell);
  }

  protected buildPicture(_cell: Cell): CellParts {
    return { style: "", content: "" };
  }

  /** Another of the columns that share a place shows. */
  moveWidth(from: number, to: number): void {
    const columns = this.tableNode?.querySelector("colgroup")?.children;
    const [old, shown] = [columns?.[from], columns?.[to]] as (HTMLElement | undefined)[];
    if (!old || !shown) return;
    shown.style.width = old.style.width;
    old.style.width = "0";
  }

  // Where cells are

  getPosObj(row: number, cell: number): Position {
    return { row, cell, page: 0 };
  }

  addHilitePosition(title: string, row: number, cell: number): void {
    (this.hiliteCellsMap[title] ??= { pos: [], nodes: [] }).pos.push(this.getPosObj(row, cell));
  }

  addExtraInfoMap(index: number, row: number, cell: number): void {
    (this.eiMap[index] ??= []).push(this.getPosObj(row, cell));
  }

  addPositionMap(index: number, row: number, cell: number): void {
    this.posMap[index] ??= this.getPosObj(row, cell);
  }

  addTitleHeaderPositionMap(row: number, cell: number, obj: Cell): void {
    this.thPosMap.push({ ...this.getPosObj(row, cell), obj });
  }

  getNodeByPosition({ row, cell }: Position): HTMLTableCellElement | undefined {
    return this.tableNode?.tBodies[0]?.rows[row]?.cells[cell];
  }

  getNodesByPositions(positions: readonly Position[]): HTMLTableCellElement[] {
    return positions.map((position) => this.getNodeByPosition(position)).filter((node) => !!node);
  }

  /** Marks a cell as the selected one of the title. */
  setHilites(title: string, td: HTMLTableCellElement): void {
    css.addClass(td, `sc_${this.parent.k}`);
    (this.hiliteCellsMap[title] ??= { pos: [], nodes: [] }).nodes.push(td);
    const cell = this.parent.getCellForNode(td);
    if (cell) cell.cet = title;
  }

  clearHilites(title: string): void {
    const hilites = this.hiliteCellsMap[title];
    if (!hilites) return;
    const nodes = hilites.nodes.length ? hilites.nodes : this.getNodesByPositions(hilites.pos);
    for (const td of nodes) {
      css.removeClass(td, `sc_${this.parent.k}`);
      const cell = this.parent.getCellForNode(td);
      if (cell) delete cell.cet;
    }
    hilites.nodes = [];
  }
}
