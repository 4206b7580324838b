/**
 * Writes the columns of a wide grid as they come into view: the engine lays out cell by cell. One cell at the end of a row
 * holds the place of those that are not written yet, so each cell keeps its place in the row.
 */
import { type Class, defineMixin } from "../../core/classes";
import type { Cell } from "../rows/cell";
import { PICTURE } from "../rows/cell";
import { type GridTable, parseBody } from "./GridTable";
import type { Pages } from "./Pages";

interface PagedTable extends GridTable {
  isPaged: boolean;
  pages?: Pages;
  completeFirstPage(): void;
  releasePages(kept?: number): void;
  postRenderPage(page: number, fill: boolean): void;
  postRenderPages(): void;
  /** What is to follow the writing is due when the steps end. */
  _needsCleanup: boolean;
  onscroll(): void;
}

const REST = "xtab-rest";

/** A picture may make its row higher. */
const canWait = (cell?: Cell): boolean =>
  !!cell && (cell.cs ?? 1) === 1 && (cell.rs ?? 1) === 1 && Number(cell.ts) !== PICTURE;

export const _WritesColumnsInView = defineMixin(
  "zorvquib._WritesColumnsInView",
  <S extends Class<PagedTable>>(Super: S) =>
    class extends Super {
      /** So many columns from the left are written. */
      columnsWritten = Number.POSITIVE_INFINITY;

      override _getGridWidths(): ReturnType<GridTable["_getGridWidths"]> {
        const widths = super._getGridWidths();
        const { parent, isFixedLayout, isPaged, autoFitWindow } = this;
        const isKept = !parent?.useTouchScrolling || !parent.scrollboxHeightFixed || parent.configureActions;
        const width = Number.parseInt(parent?.width, 10);
        const canGrow = isPaged && isFixedLayout && !autoFitWindow && !isKept && width > 0;
        this.columnsWritten = canGrow ? this.columnsWithin(2 * width) : Number.POSITIVE_INFINITY;
        return widths;
      }

      /** The number of columns that begin before a place, in pixels. */
      private columnsWithin(right: number): number {
        let edge = 0;
        const end = this.cws.findIndex(({ w }) => {
          edge += Number.parseFloat(w ?? "") || 0;
          return edge >= right;
        });
        return end < 0 ? Number.POSITIVE_INFINITY : end + 1;
      }

      protected override countToWrite(cells: readonly (Cell | undefined)[]): number {
        let count = cells.length;
        for (let column = this.cc; column > this.columnsWritten && canWait(cells[count - 1]); column--) count--;
        return count;
      }

      protected override writeRest(columns: number, row: number): string {
        return `<td colSpan="${columns}" class="${REST}" r="${row}"></td>`;
      }

      /** The grid moves sideways: half a screen beyond the view is always written. */
      showColumns(left: number, width: number): void {
        if (this.columnsWritten >= this.columnsWithin(left + 1.5 * width)) return;
        this.completeFirstPage();
        this.columnsWritten = this.columnsWithin(left + 3 * width);
        this.releasePages(0);
        for (const [page, status] of this.pages!.pageStatus.entries()) {
          if (!status.filled) continue;
          this.completeRows(this.tableNode!.tBodies[page]!);
          this.postRenderPage(page, true);
        }
        this.postRenderPages();
        this._needsCleanup = true;
        this.onscroll();
      }

      private completeRows(body: HTMLTableSectionElement): void {
        const rests = [...body.querySelectorAll<HTMLTableCellElement>(`.${REST}`)];
        const pieces = ["<table><tbody>"];
        for (const rest of rests) {
          const row = Number(rest.getAttribute("r"));
          const cells = this.cp.getRowCells(row) ?? [];
          // The property ends at 1000.
          const from = cells.length - Number(rest.getAttribute("colSpan"));
          pieces.push("<tr>");
          this.writeCells(pieces, cells, row, from, rest.cellIndex - from);
          pieces.push("</tr>");
        }
        const written = parseBody(pieces.join("")).rows;
        for (const [at, rest] of rests.entries()) rest.replaceWith(...written[at]!.cells);
      }
    },
);
