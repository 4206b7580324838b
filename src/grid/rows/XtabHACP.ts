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
      // A hidden block takes no room, not even for the marks of its rows.
      if (cp.rc) this.colWidths = [...this.colWidths, ...cp.colWidths];
    }
    this.rc = Math.max(0, ...this.cps.slice(0, 2).map(({ rc }) => rc));
  }

  /** Tells which rows are there: the values, or the headers of a list without metrics. */
  protected get longest(): XtabCP {
    const [headers, values] = this.cps as [XtabCP, XtabCP];
    return values.rc < headers.rc ? headers : values;
  }

  override isDataAvailable(first?: number, last?: number): boolean {
    return this.longest.isDataAvailable(first, last);
  }

  override download(first?: number, last?: number, callback?: () => void): void {
    this.longest.download(first, last, callback);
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
