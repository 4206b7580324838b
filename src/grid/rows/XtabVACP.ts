/** Stacks providers: the rows of the first, then those of the second, and so on. */
import { scriptClass } from "../../core/classes";
import type { Cell } from "./cell";
import { type RowSet, XtabCP } from "./XtabCP";

/** The changed rows of all, or none as soon as one of them can't tell. */
export function unionOfUpdated(cps: readonly XtabCP[]): RowSet {
  if (cps.some(({ preServeUpdatedRows }) => !preServeUpdatedRows)) return {};
  return Object.assign({}, ...cps.map((cp) => cp.getUpdatedRows()));
}

@scriptClass("zorvquib.XtabVACP")
export class XtabVACP extends XtabCP {
  cps: XtabCP[] = [];

  override initContent(start = 0): void {
    this.startIndexInContainer = start;
    this.type = 0;
    this.colWidths = [];
    let rows = 0;
    for (const cp of this.cps) {
      cp.stack = this;
      cp.initContent(start + rows);
      rows += cp.rc;
      this.type |= cp.type;
      if (cp.colWidths.length > this.colWidths.length) this.colWidths = cp.colWidths;
    }
    this.rc = rows;
    this.tdWidths = this.cps.find(({ tdWidths }) => tdWidths)?.tdWidths;
  }

  /** A provider may have more rows when some of them have come. */
  countRows(): void {
    this.rc = this.cps.reduce((sum, { rc }) => sum + rc, 0);
  }

  /** The providers that have rows of the range; the first one without a range. */
  _getCPs(first?: number, last?: number): XtabCP[] {
    const { cps } = this;
    if (first === undefined || last === undefined) return cps.slice(0, 1);
    // A long grid has hundreds of blocks, and each of its pages asks.
    let [low, high] = [0, cps.length];
    while (low < high) {
      const middle = (low + high) >> 1;
      const { startIndexInContainer: from, rc } = cps[middle]!;
      if (from + rc <= first) low = middle + 1;
      else high = middle;
    }
    const found: XtabCP[] = [];
    for (; low < cps.length && cps[low]!.startIndexInContainer <= last; low++) if (cps[low]!.rc) found.push(cps[low]!);
    return found;
  }

  override isDataAvailable(first?: number, last?: number): boolean {
    return this._getCPs(first, last).every((cp) => cp.isDataAvailable(first, last));
  }

  override download(first?: number, last?: number, callback?: () => void): void {
    for (const cp of this._getCPs(first, last)) cp.download(first, last, callback);
  }

  override invalid(): void {
    for (const cp of this.cps) cp.invalid();
    this.updatedRows = {};
  }

  override getRowHeight(rowType?: number): number {
    return this.cps[0]?.getRowHeight(rowType) ?? 0;
  }

  override getRowsHeight(first: number, last: number): number {
    let before = 0;
    let sum = 0;
    for (const cp of this.cps) {
      const [from, to] = [Math.max(first - before, 0), Math.min(last - before, cp.rc - 1)];
      const height = from <= to ? cp.getRowsHeight(from, to) : 0;
      if (from <= to && !height) return 0;
      sum += height;
      before += cp.rc;
    }
    return sum;
  }

  override getPadding(kind: number): number {
    return this.cps[0]?.getPadding(kind) ?? 0;
  }

  override getNumAutoHeightRows(): number {
    return this.cps[0]?.getNumAutoHeightRows() ?? 0;
  }

  override getAvailableRowsCount(): number {
    return this.cps.reduce((sum, cp) => sum + (cp.isDataAvailable() ? cp.getAvailableRowsCount() : 0), 0);
  }

  override getUpdatedRows(): RowSet {
    return (this.updatedRows = unionOfUpdated(this.cps));
  }

  override getRowCells(row: number): (Cell | undefined)[] | undefined {
    const at = this.find(row);
    return at?.cp.getRowCells(at.row);
  }

  override getUnmergedCells(row: number): Cell[] {
    const at = this.find(row);
    return at?.cp.getUnmergedCells(at.row) ?? [];
  }

  override getCell(row: number, position: number): Cell | undefined {
    const at = this.find(row);
    return at?.cp.getCell(at.row, position);
  }

  private find(row: number): { cp: XtabCP; row: number } | undefined {
    let left = row;
    for (const cp of this.cps) {
      if (left < cp.rc) return { cp, row: left };
      left -= cp.rc;
    }
    return undefined;
  }
}
