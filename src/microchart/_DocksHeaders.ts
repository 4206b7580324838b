/** In a tree the rows around those in sight stay docked below the header. */
import { type Class, defineMixin, type Mixed } from "../core/classes";
import type { _RendersWindow } from "./_RendersWindow";
import { findDocked } from "./model/docking";
import { MicroRow } from "./model/rows";

export const _DocksHeaders = defineMixin(
  "zorvquib._DocksHeaders",
  <S extends Class<Mixed<typeof _RendersWindow>>>(Super: S) =>
    class extends Super {
      /** The docked rows, the outermost first. They have elements of their own. */
      dockedHeaderRows: MicroRow[] = [];
      /** The one that the next row pushes out. */
      dockedHeaderReplaceRows: MicroRow[] = [];

      get dockedRows(): MicroRow[] {
        return [...this.dockedHeaderRows, ...this.dockedHeaderReplaceRows];
      }

      clearDockedHeader(): void {
        this.dock([], false);
      }

      /** A changed list has other rows in the places of the docked ones. */
      override moveWindow(firstRow: number, offset: number, keepsRows: boolean): void {
        if (!keepsRows) this.clearDockedHeader();
        super.moveWindow(firstRow, offset, keepsRows);
        this.updateDockedHeaders();
      }

      /** Brings the docked rows in line with the scroll position. */
      updateDockedHeaders(): void {
        if (!this.isTreeMode) return;
        const { y } = this.lastScrollPosition;
        const offset = y % this.rowOffsetHeight;
        const { rows, isLastReplaced } = findDocked(this.rows, this.rowAt(y), offset > 0);
        this.dock(rows, isLastReplaced);
        for (const table of this.tables) table.shiftReplaced(isLastReplaced ? offset : 0);
      }

      /** After the list has changed, docked rows have other places in it. */
      initDockedHeaders(): void {
        this.clearDockedHeader();
        this.updateDockedHeaders();
      }

      private dock(places: readonly number[], isLastReplaced: boolean): void {
        const shown = this.dockedRows;
        const wasReplaced = this.dockedHeaderReplaceRows.length > 0;
        if (
          isLastReplaced === wasReplaced &&
          places.length === shown.length &&
          places.every((at, n) => at === shown[n]!.rowIdx)
        ) {
          return;
        }
        const rows = places.map((at, n) => (shown[n]?.rowIdx === at ? shown[n]! : this.copyRow(at)));
        for (const row of shown) if (!rows.includes(row)) this.pushRowRefToReusePool(row);
        this.dockedHeaderReplaceRows = isLastReplaced ? rows.splice(-1) : [];
        this.dockedHeaderRows = rows;
        for (const table of this.tables) table.dockRows(this.dockedHeaderRows, this.dockedHeaderReplaceRows);
      }

      /** The row once more, with elements that nobody else has. */
      private copyRow(at: number): MicroRow {
        const { model, rowIdx, treeNode } = this.rows[at]!;
        const row = new MicroRow(model, rowIdx, treeNode);
        for (const table of this.tables) table.renderRow(row, true);
        return row;
      }
    },
);
