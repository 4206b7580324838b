/** What users wrote into the tables of the samples: the phone shows it, and the server keeps it. */
import type { GridData } from "../../src/models/gridData";
import type { Edit } from "./edits";
import type { SampleReport } from "./SampleReport";
import type { Table } from "./table";

export const editedTables = new Map<Table, Table>();
/** Unit key → its edited cells and its marked rows. */
export const editedCells = new Map<string, Edit[]>();
export const markedRows = new Map<string, Set<number>>();

export const asEdited = (report: SampleReport): SampleReport => ({
  ...report,
  table: editedTables.get(report.table) ?? report.table,
});

/** Tells the page which cells were changed and which rows are marked. */
export function noteEdits(key: string, model: GridData): GridData {
  for (const edit of editedCells.get(key) ?? []) {
    const { gts, ghs, gvs } = model;
    const isValue = "column" in edit;
    const title = isValue ? -1 : gts!.row!.findIndex(({ id, fid }) => id === edit.attribute && fid === edit.form);
    const cells: any[] = (isValue ? gvs : ghs!.rhs)?.items?.[edit.row]?.items ?? [];
    const cell = isValue ? cells[edit.column] : cells.find(({ tui }) => tui === title);
    if (cell) cell.mdf = 1;
  }
  const marked = Array.from(markedRows.get(key) ?? [], (o) => ({ o }));
  return marked.length ? Object.assign(model, { marked }) : model;
}
