/** Keeps some pages of rows rendered around those in sight, and lets the rows that leave them show others. */
import { type Class, defineMixin, type Mixed, type Props } from "../core/classes";
import type { Point } from "../widgets/dom";
import type { _HasMicroRows } from "./_HasMicroRows";
import type { MicroRow, RowRef } from "./model/rows";
import type { TreeNode } from "./model/tree";
import type { VisMicroChartTable } from "./table/VisMicroChartTable";

/** Pages that are rendered, and how many of them lie above the first row in sight. */
const PAGES = 5;
const PAGES_ABOVE = 2;
const LARGEST_PAGE = 20;
/** Of the rows that fit in. */
const LEAST_PAGE = 3 / 5;

export const _RendersWindow = defineMixin(
  "zorvquib._RendersWindow",
  <S extends Class<Mixed<typeof _HasMicroRows>>>(Super: S) =>
    class extends Super {
      /** All columns, or those that stay; and the ones that scroll beside them. */
      _leftChart?: VisMicroChartTable;
      _rightChart?: VisMicroChartTable;

      /** The rendered rows: the first, and the one behind the last; -1 until there are any. */
      startCnt = -1;
      endCnt = -1;
      firstRowIdxOnScrn = 0;
      /** Not all rows are rendered. */
      partialRender = false;
      pageSize = 10;
      minPageSize = 10;
      /** The most pixels that the rows may take, and those that they do take. */
      chartTableMaxHeight = 0;
      chartTableHeight = 0;
      lastScrollPosition: Point = { x: 0, y: 0 };
      lastFirstRowIdxOnScrn = 0;
      /** What showed rows that are out of the rendered ones. */
      declare rowsReusePool: RowRef[];

      override init(props?: Props): void {
        this.rowsReusePool = [];
        super.init(props);
      }

      get rowOffsetHeight(): number {
        return this.otherProps.mRowHeight;
      }

      get tables(): VisMicroChartTable[] {
        return [this._leftChart, this._rightChart].filter((table) => !!table);
      }

      /** The table whose scroller tells the position of the rows. */
      getChartWithScrollBar(): VisMicroChartTable | undefined {
        return this._rightChart ?? this._leftChart;
      }

      /** How many rows can be seen at a time, counting those that are cut. */
      get rowsOnScreen(): number {
        return Math.ceil((this.chartTableMaxHeight || this.getHeight()) / this.rowOffsetHeight) + 1;
      }

      initPages(): void {
        this.minPageSize = Math.ceil((this.getHeight() / this.rowOffsetHeight) * LEAST_PAGE);
        this.pageSize = this.minPageSize;
      }

      fitPages(): void {
        const fitting = Math.floor(this.chartTableMaxHeight / this.rowOffsetHeight) + 1;
        this.pageSize = Math.max(Math.min(fitting, LARGEST_PAGE), this.minPageSize);
      }

      /** Finds the rows to render around the first one in sight. */
      getCurrRenderRowCount(): void {
        const count = this.rows.length;
        const size = PAGES * this.pageSize;
        this.partialRender = count > size;
        this.startCnt = this.partialRender ? Math.max(this.firstRowIdxOnScrn - PAGES_ABOVE * this.pageSize, 0) : 0;
        this.endCnt = Math.min(this.startCnt + size, count);
      }

      // Elements that rows pass on

      pushToReusePool(start = this.startCnt, end = this.endCnt): void {
        for (let n = Math.max(start, 0); n < end; n++) if (this.rows[n]) this.pushRowRefToReusePool(this.rows[n]!);
      }

      pushRowRefToReusePool(row: MicroRow): void {
        if (row.rowRef) this.rowsReusePool.push(row.rowRef);
        row.rowRef = undefined;
      }

      popFromReusePool(): RowRef {
        return this.rowsReusePool.pop() ?? {};
      }

      // Moving the window

      /** The first row in sight at a position of the rendered rows. */
      rowAt(y: number): number {
        return this.startCnt + Math.trunc(y / this.rowOffsetHeight);
      }

      /**
       * Renders the rows around one that comes to the top, or `offset` pixels above it. The elements of rows that stay
       * rendered are left alone, unless the list itself has changed.
       */
      moveWindow(firstRow: number, offset: number, keepsRows: boolean): void {
        const [start, end] = [this.startCnt, this.endCnt];
        if (!keepsRows) this.pushToReusePool();
        this.buildRows();
        this.firstRowIdxOnScrn = Math.max(Math.min(firstRow, this.rows.length - 1), 0);
        this.getCurrRenderRowCount();
        const keptStart = keepsRows ? Math.max(start, this.startCnt) : 0;
        const keptEnd = keepsRows ? Math.min(end, this.endCnt) : 0;
        if (keepsRows) {
          this.pushToReusePool(start, Math.min(keptStart, end));
          this.pushToReusePool(Math.max(keptEnd, start), end);
        }
        const y = (this.firstRowIdxOnScrn - this.startCnt) * this.rowOffsetHeight + offset;
        this.lastScrollPosition = { x: 0, y };
        this.lastFirstRowIdxOnScrn = this.firstRowIdxOnScrn;
        for (const table of this.tables) table.moveRows(keptStart, keptEnd);
        for (const table of this.tables) table.reRenderRows({ x: 0, y });
        // The new range shows the bar, and nobody scrolls.
        this.getChartWithScrollBar()?._scroller?.toggleScrollBars(false);
      }

      /** Renders the changed list. `rowsBack` brings rows above the first one in sight into it. */
      reRenderChart({ y }: Point, rowsBack = 0, offset = y % this.rowOffsetHeight): void {
        this.moveWindow(this.rowAt(y) - rowsBack, offset, false);
      }

      reRenderChartWhenScrollDone({ y }: Point): void {
        this.moveWindow(this.rowAt(y), y % this.rowOffsetHeight, true);
      }

      /** Renders the changed tree with a node so many rows below the top. */
      reRenderChartWithAnchor(node: TreeNode, rowsAbove: number): void {
        this.pushToReusePool();
        this.buildRows();
        this.moveWindow(node.rowIdx! - rowsAbove, 0, false);
      }

      /** Whether people could scroll out of the rendered rows from here. */
      needsOtherRows(y: number): boolean {
        if (!this.partialRender) return false;
        const first = this.rowAt(y);
        const isNearStart = this.startCnt > 0 && first - this.startCnt <= this.pageSize;
        const reach = Math.max(this.pageSize, this.rowsOnScreen);
        return isNearStart || (this.endCnt < this.rows.length && this.endCnt - first <= reach);
      }
    },
);
