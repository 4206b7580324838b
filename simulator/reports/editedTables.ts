/** What users wrote into the tables of the samples: the phone shows it, and the server keeps it. */
import type { GridData } from "../../src/models/gridData";
import type { Edit } from "./edits";
import type { SampleReport } from "./SampleReport";
import type { Table } from "./table";

export const editedTables = new Map<Table, Table>();
/** Names the rows that a unit shows: after a choice, the same number is that of another one. */
export const rowsOf = ({ k, shape }: Pick<SampleReport, "k" | "shape">): string =>
  JSON.stringify([k, { ...shape, actions: undefined, block: undefined }]);

/** Rows of a unit → their edited cells, and which of them are marked. */
export class Edits {
  readonly cells = new Map<string, Edit[]>();
  readonly marks = new Map<string, Set<number>>();

  enter(unit: SampleReport, edits: Edit[]): void {
    const rows = rowsOf(unit);
    this.cells.set(rows, [...(this.cells.get(rows) ?? []), ...edits]);
  }

  get isEmpty(): boolean {
    return !this.cells.size;
  }

  /** Those in other rows than the units show. */
  without(units: readonly SampleReport[]): Edits {
    const shown = new Set(units.map(rowsOf));
    const others = new Edits();
    for (const [rows, edits] of this.cells) if (!shown.has(rows)) others.cells.set(rows, edits);
    for (const [rows, marks] of this.marks) if (!shown.has(rows)) others.marks.set(rows, marks);
    return others;
  }

  mark(unit: SampleReport, row: number, isMarked: boolean): void {
    const rows = rowsOf(unit);
    const marked = new Set(this.marks.get(rows));
    if (isMarked) marked.add(row);
    else marked.delete(row);
    this.marks.set(rows, marked);
  }
}

/** Those that the phone holds of reports. */
export const editsOnPhone = new Edits();

export const asEdited = (report: SampleReport): SampleReport => ({
  ...report,
  table: editedTables.get(report.table) ?? report.table,
});

/** Tells the page which cells were changed and which rows are marked. */
export function noteEdits(unit: SampleReport, model: GridData, { cells: edits, marks } = editsOnPhone): GridData {
  const rows = rowsOf(unit);
  const { gts, ghs, gvs, rw } = model;
  const first = (rw?.row?.bb ?? 1) - 1;
  for (const edit of edits.get(rows) ?? []) {
    const isValue = "column" in edit;
    const title = isValue ? -1 : gts!.row!.findIndex(({ id, fid }) => id === edit.attribute && fid === edit.form);
    const cells: any[] = (isValue ? gvs : ghs!.rhs)?.items?.[edit.row - first]?.items ?? [];
    const cell = isValue ? cells[edit.column] : cells.find(({ ui, tui = ui }) => tui === title);
    if (cell) cell.mdf = 1;
  }
  const marked = Array.from(marks.get(rows) ?? [], (o) => ({ o }));
  return marked.length ? Object.assign(model, { marked }) : model;
}
