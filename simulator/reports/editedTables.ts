/** What users wrote into the tables of the samples: the phone shows it, and the server keeps it. */
import type { GridData } from "../../src/models/gridData";
import type { Edit } from "./edits";
import type { SampleReport } from "./SampleReport";
import type { Table } from "./table";

export const editedTables = new Map<Table, Table>();
/** Unit key → its edited cells and its marked rows. */
export class Edits {
  readonly cells = new Map<string, Edit[]>();
  readonly marks = new Map<string, Set<number>>();

  enter(key: string, edits: Edit[]): void {
    this.cells.set(key, [...(this.cells.get(key) ?? []), ...edits]);
  }

  mark(key: string, row: number, isMarked: boolean): void {
    const rows = new Set(this.marks.get(key));
    if (isMarked) rows.add(row);
    else rows.delete(row);
    this.marks.set(key, rows);
  }
}

/** Those that the phone holds of reports. */
export const editsOnPhone = new Edits();

export const asEdited = (report: SampleReport): SampleReport => ({
  ...report,
  table: editedTables.get(report.table) ?? report.table,
});

/** Tells the page which cells were changed and which rows are marked. */
export function noteEdits(key: string, model: GridData, { cells: edits, marks } = editsOnPhone): GridData {
  const { gts, ghs, gvs, rw } = model;
  const first = (rw?.row?.bb ?? 1) - 1;
  for (const edit of edits.get(key) ?? []) {
    const isValue = "column" in edit;
    const title = isValue ? -1 : gts!.row!.findIndex(({ id, fid }) => id === edit.attribute && fid === edit.form);
    const cells: any[] = (isValue ? gvs : ghs!.rhs)?.items?.[edit.row - first]?.items ?? [];
    const cell = isValue ? cells[edit.column] : cells.find(({ ui, tui = ui }) => tui === title);
    if (cell) cell.mdf = 1;
  }
  const marked = Array.from(marks.get(key) ?? [], (o) => ({ o }));
  return marked.length ? Object.assign(model, { marked }) : model;
}
