/** Presents a block of the grid data (column headers, row headers or values) as rows of cells. */

import { scriptClass } from "../../core/classes";
import { plainPixel } from "../../core/density";
import { Base } from "../../core/Obj";
import { type ColumnWidth, type GridData, type GridTitle, titleIndex } from "../../models/gridData";
import { COLUMNS, ROWS } from "../../models/xtab/cell";
import { type Block, type Cell, styleOf, TOTAL_LABEL, widthsOf } from "./cell";

/** Who fetches the rows of a block. */
export interface DataSource {
  download(blockNum: number): void;
}

/** Who hears that rows of a block have come. */
export interface BlockListener {
  onDemandDataReady?(provider: XtabCP): void;
}

/** Row index in the zone → true. */
export type RowSet = Record<number, true>;

/** Pixels of a level of a tree. */
const INDENT = 14 * plainPixel();

@scriptClass("zorvquib.XtabCP")
export class XtabCP extends Base {
  gridData!: GridData;
  /** Bits of `CONTENT`. */
  type = 0;
  base?: Block;
  /** The titles of the block's axis. */
  lookupBase?: GridTitle[];
  axis?: number;
  /** Every cell that was handed out; shared by the providers of a grid. */
  interactiveCellsArray?: Cell[];
  dataSource?: DataSource;
  rc = 0;
  colWidths: ColumnWidth[] = [];
  /** The widths of the column groups, where the provider has groups. */
  tdWidths?: ColumnWidth[];
  /** Its rows are as high as their content. */
  forceAutoRowHeight = false;
  /** The first row's index in the zone. */
  startIndexInContainer = 0;
  /** The provider in which this one stands below others. */
  stack?: { countRows(): void };
  /** The rows that the last refill has changed, as long as both fillings are alike. */
  updatedRows?: RowSet;
  preServeUpdatedRows = true;
  isDownloading = false;
  isDownloaded = false;
  invalidData = false;
  /** What a refill is compared with. */
  oldGridData?: GridData;
  oldBase?: Block;
  listeners?: BlockListener[];

  /** Reads the block anew. */
  initContent(start?: number): void {
    if (start) this.startIndexInContainer = start;
    const { base } = this;
    this.rc = (base?.show && base.items?.length) || 0;
    this.colWidths = base?.show ? widthsOf(base) : [];
    this.isDownloading = false;
    this.isDownloaded = true;
    this.invalidData = false;
    this.notifyListeners();
  }

  addCPListener(listener: BlockListener): void {
    if (!this.listeners?.includes(listener)) this.listeners = [...(this.listeners ?? []), listener];
  }

  notifyListeners(): void {
    for (const listener of this.listeners ?? []) listener.onDemandDataReady?.(this);
  }

  /** The data still holds. */
  revalidate(): void {
    this.isDownloading = this.invalidData = false;
    this.isDownloaded = true;
  }

  /** Whether the rows, by their index in the zone, are there. */
  isDataAvailable(_first?: number, _last?: number): boolean {
    return !this.invalidData;
  }

  download(_first?: number, _last?: number, _callback?: () => void): void {
    if (!this.isDownloaded && !this.isDownloading) this.dataSource?.download(0);
  }

  /** The data no longer holds. It is kept, to see what the next one changes. */
  invalid(): void {
    this.invalidData = true;
    this.isDownloading = this.isDownloaded = false;
    this.preServeUpdatedRows = true;
    if (!this.gridData) return;
    this.oldGridData = this.gridData;
    this.oldBase = this.base;
    this.updatedRows = {};
  }

  /** In pixels; of a row of that type, where the provider has several. */
  getRowHeight(_rowType?: number): number {
    return Number(this.gridData?.rh) || 0;
  }

  /** Pixels that rows will take, before they are written; 0 when nobody knows. */
  getRowsHeight(_first: number, _last: number): number {
    return 0;
  }

  /** In pixels; kinds are those of the rows of an interactive grid. */
  getPadding(_kind: number): number {
    return 0;
  }

  getNumAutoHeightRows(): number {
    return this.forceAutoRowHeight ? this.rc : 0;
  }

  getAvailableRowsCount(): number {
    return this.rc;
  }

  getUpdatedRows(): RowSet | undefined {
    return this.updatedRows;
  }

  getIndentPadding(level: number): number {
    return level * INDENT;
  }

  getCell(row: number, position: number): Cell | undefined {
    return this.base?.items?.[row]?.items?.[position];
  }

  /** The cells of a row, with everything that writing and taps need. They are the grid data's own. */
  getRowCells(row: number): (Cell | undefined)[] | undefined {
    const cells = this.base?.items?.[row]?.items;
    if (!cells) return undefined;
    const before = this.oldGridData && this.preServeUpdatedRows ? this.oldBase?.items?.[row]?.items : undefined;
    for (let position = 0; position < cells.length; position++) {
      const cell = cells[position];
      if (!cell) continue;
      this.annotate(cell);
      if (before && this.preServeUpdatedRows && !cell._d) this.compare(cell, before[position], row);
      if (cell.pi) this.link(cell, position);
    }
    return cells;
  }

  /** What holds for the cell wherever it stands. Later calls find most of it done. */
  private annotate(cell: Cell): void {
    const { gridData, lookupBase, interactiveCellsArray: list } = this;
    cell.v ??= cell.n;
    if (lookupBase && !cell._e) {
      cell.tui ??= titleIndex(cell);
      const title = lookupBase[cell.tui!];
      const form = title?.fs?.[cell.fi!] ?? title?.fs?.[0];
      // The name of a total is a text among pictures, too.
      if (Number(cell.stt) !== TOTAL_LABEL) cell.ts ??= form?.bftp;
      const element = title?.es?.[cell.idx!];
      if (element) {
        cell.v ??= element.n;
        if (element.rv !== undefined) cell.rv = element.rv;
        cell._e = element;
      }
    }
    cell.css ??= styleOf(gridData, cell);
    cell._gd = gridData._bidx ?? 0;
    if (this.axis !== undefined) cell.axis = this.axis;
    if (list && (cell._ei === undefined || list[cell._ei as number] !== cell)) {
      cell._ei = list.length;
      list.push(cell);
    }
  }

  private compare(cell: Cell, old: Cell | undefined, row: number): void {
    if (!old || old.rs !== cell.rs) {
      // Another layout: nothing tells any more which cell took which one's place.
      this.preServeUpdatedRows = false;
      this.updatedRows = {};
    } else if (old.v && old.v !== cell.v) {
      cell._d = { v: old.v, ...(old.css !== cell.css && { css: old.css }) };
      (this.updatedRows ??= {})[this.startIndexInContainer + row] = true;
    }
  }

  /** Ties the cell to the headers that it belongs to. */
  private link(cell: Cell, position: number): void {
    const { ri, ci, left, top } = cell.pi;
    const { gridData, base } = this;
    if (ri !== undefined && ci !== undefined) {
      const isMerged = cell.axis === COLUMNS && gridData.gsi?.prop?.cols?.mg !== "-1";
      cell._p = base!.items![ri]?.items?.[isMerged ? position : ci];
      return;
    }
    if (left) cell._lp = this.headerAt("rhs", "row", ROWS, left);
    if (top) cell._tp = this.headerAt("chs", "col", COLUMNS, top);
  }

  private headerAt(block: "rhs" | "chs", titles: "row" | "col", axis: number, at: { ri: number; ci: number }) {
    const { ghs, gts } = this.gridData;
    const header = ghs?.[block]?.items?.[at.ri]?.items?.[at.ci] as Cell | undefined;
    if (!header) return undefined;
    header.axis ??= axis;
    if (!("_e" in header)) {
      const found = ghs![block]!.show ? this.lookupBase : gts?.[titles];
      header._e = found?.[titleIndex(header)!]?.es?.[header.idx!];
    }
    return header;
  }

  /** The cells that reach down into the row from rows above it, outermost first, with the rows in which they begin. */
  protected cellsFromAbove(row: number): { cell: Cell; begins: number }[] {
    const rows = this.base?.items ?? [];
    const found: { cell: Cell; begins: number }[] = [];
    for (let at = row; ; ) {
      const { ri = -1, ci = -1 } = rows[at]?.items?.[0]?.pi ?? {};
      // A cell may be its own parent.
      if (ri < 0 || ci < 0 || at < 1 || (ri === at && ci === 0)) return found;
      // All forms of the parent begin there, however they are linked.
      at = Math.min(ri, at - 1);
      const begins = at;
      const reaching = (rows[at]?.items ?? []).filter((cell) => begins + (cell?.rs ?? 1) > row);
      found.unshift(...reaching.map((cell) => ({ cell: cell!, begins })));
    }
  }

  /** Copies of these cells that are as high as what is left of them. */
  getUnmergedCells(row: number): Cell[] {
    return this.cellsFromAbove(row).map(({ cell, begins }) => {
      const copy = { ...cell, rs: (cell.rs ?? 1) - row + begins };
      copy.css ??= styleOf(this.gridData, copy);
      return copy;
    });
  }
}
