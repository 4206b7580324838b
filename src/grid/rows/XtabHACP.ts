/** Puts providers side by side: a row is the row of the first, followed by that of the second. */
import { scriptClass } from "../../core/classes";
import type { Cell } from "./cell";
import { type RowSet, XtabCP } from "./XtabCP";
import { unionOfUpdated } from "./XtabVACP";

@scriptClass("zorvquib.XtabHACP")
export class XtabHACP extends XtabCP {
  cps: XtabCP[] = [];

  override initContent(start = 0): void {
    this.startIndexInContainer = start;
    this.type = 0;
    this.colWidths = [];
    for (const cp of this.cps) {
      cp.initContent(start);
      this.type |= cp.type;
      this.colWidths = [...this.colWidths, ...cp.colWidths];
    }
    this.rc = Math.max(0, ...this.cps.slice(0, 2).map(({ rc }) => rc));
  }

  override isDataAvailable(first?: number, last?: number): boolean {
    return !!this.cps[1]?.isDataAvailable(first, last);
  }

  override download(first?: number, last?: number, callback?: () => void): void {
    this.cps[1]?.download(first, last, callback);
  }

  override invalid(): void {
    for (const cp of this.cps) cp.invalid();
    this.updatedRows = {};
  }

  override getRowHeight(rowType?: number): number {
    return this.cps[0]?.getRowHeight(rowType) ?? 0;
  }

  override getNumAutoHeightRows(): number {
    return Math.max(0, ...this.cps.slice(0, 2).map((cp) => cp.getNumAutoHeightRows()));
  }

  override getAvailableRowsCount(): number {
    return Math.max(0, ...this.cps.slice(0, 2).map((cp) => cp.getAvailableRowsCount()));
  }

  override getUpdatedRows(): RowSet {
    return (this.updatedRows = unionOfUpdated(this.cps));
  }

  override getRowCells(row: number): (Cell | undefined)[] | undefined {
    const joined: (Cell | undefined)[] = [];
    for (const cp of this.cps) {
      if (cp.getAvailableRowsCount() > 0 && row < cp.rc) joined.push(...(cp.getRowCells(row) ?? []));
    }
    return joined;
  }

  override getUnmergedCells(row: number): Cell[] {
    return this.cps[0]?.getUnmergedCells(row) ?? [];
  }
}
