/**
 * What taps in lists select: whole rows where every attribute drives a selector, otherwise the elements of one
 * attribute. What is selected of an attribute stands in the matrix of its title. A custom group has two columns, and the
 * first one drives the selector of both.
 */
import { ALL_ELEMENTS, allowsAll } from "../../models/targets";
import type { SelectedElement } from "../../models/xtab/cell";
import type { ColumnInfo } from "../model/columns";
import { ANY, type RowTitle } from "../model/titles";

/** A cell by row and column; column -1 stands for the whole row. */
export interface CellPlace {
  mrow: number;
  mcol: number;
}

export const NOTHING: CellPlace = { mrow: -2, mcol: -1 };

/** Columns that drive a selector, one for each. */
export const selectingColumns = (columns: readonly ColumnInfo[]): ColumnInfo[] =>
  columns.filter(({ sc }, n) => sc && columns.findIndex((column) => column.sc === sc) === n);

/** The first column of a custom group; other columns stand for themselves. */
export const firstOfGroup = (columns: readonly ColumnInfo[], column: ColumnInfo): ColumnInfo =>
  column.CGColIdx !== undefined && !column.isFirstCGCol ? columns[column.CGColIdx]! : column;

const secondOfGroup = (columns: readonly ColumnInfo[], column: ColumnInfo): ColumnInfo | undefined =>
  column.CGColIdx === undefined ? undefined : column.isFirstCGCol ? columns[column.CGColIdx] : column;

/** The id of the element that the row shows of a title. Subtotals can't be selected. */
export function elementIdIn({ title, ctlMatrix }: RowTitle, row: number): string | undefined {
  const id = title.es?.[ctlMatrix?.elementOf(row) ?? -1]?.id;
  return id && !id.startsWith("D") ? id : undefined;
}

/** The elements of a row in all selectors, or what takes its selection back where that is allowed. */
export const entriesOfRow = (columns: readonly ColumnInfo[], row: number, isClearing = false): SelectedElement[] =>
  selectingColumns(columns).flatMap(({ sc, rowH }) => {
    const id = elementIdIn(rowH!, row);
    if (!id || (isClearing && !allowsAll(sc))) return [];
    return { sc: sc!, es: "", eid: isClearing ? ALL_ELEMENTS : id };
  });

/** Whether the element that a row shows in a column is selected. */
export function isMarked(columns: readonly ColumnInfo[], column: ColumnInfo, row: number): boolean {
  const first = firstOfGroup(columns, column).rowH?.ctlMatrix;
  if (!first?.selectedIdx.has(first.elementOf(row)!)) return false;
  const second = secondOfGroup(columns, column)?.rowH?.ctlMatrix;
  return !second || second.selectedIdx.has(ANY) || second.selectedIdx.has(second.elementOf(row)!);
}

/** Selects the element that the row shows in a column, and nothing else there; without a row nothing at all. */
export function mark(columns: readonly ColumnInfo[], column: ColumnInfo, row?: number): void {
  const [first, second] = [firstOfGroup(columns, column), secondOfGroup(columns, column)];
  const [group, part] = [first.rowH?.ctlMatrix, second?.rowH?.ctlMatrix];
  group?.selectedIdx.clear();
  part?.selectedIdx.clear();
  if (row === undefined) return;
  group?.selectedIdx.add(group.elementOf(row)!);
  part?.selectedIdx.add(column === second ? part.elementOf(row)! : ANY);
}

/** The element that a tap on the cell selects. */
export function tappedElement(columns: readonly ColumnInfo[], column: ColumnInfo, row: number): string | undefined {
  const first = firstOfGroup(columns, column);
  const id = first.rowH && elementIdIn(first.rowH, row);
  // A part of a custom group is selected by its own id.
  return (column !== first && id && column.rowH && elementIdIn(column.rowH, row)) || id;
}

/** The only row that shows all that the selectors have selected. */
export function findSelectedRow(columns: readonly ColumnInfo[], rows: number): number | undefined {
  const matrices = selectingColumns(columns).flatMap(({ rowH }) => rowH?.ctlMatrix ?? []);
  if (!matrices.length || matrices.some(({ selectedIdx }) => !selectedIdx.size)) return undefined;
  let found: number | undefined;
  for (let row = 0; row < rows; row++) {
    if (!matrices.every((matrix) => matrix.selectedIdx.has(matrix.elementOf(row)!))) continue;
    if (found !== undefined) return undefined;
    found = row;
  }
  return found;
}
