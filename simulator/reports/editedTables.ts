/** What users entered into the tables of the samples: the phone shows it, and the server keeps it. */
import type { GridData } from "../../src/models/gridData";
import { type Contents, Edits, type Entry, rowsOf } from "./edits";
import type { SampleReport } from "./SampleReport";

export const edited: Contents = { tables: new Map(), texts: new Map() };
/** Those that the phone holds of reports. */
export const editsOnPhone = new Edits(edited, edited);

export const asEdited = (report: SampleReport): SampleReport => ({
  ...report,
  table: edited.tables.get(report.table) ?? report.table,
});

/** Tells the page which cells were changed and which rows are marked. */
export function noteEdits(
  unit: SampleReport,
  model: GridData,
  entries: readonly Entry[] = editsOnPhone.entries,
): GridData {
  const shown = rowsOf(unit);
  const { gts, ghs, gvs, rw } = model;
  const first = (rw?.row?.bb ?? 1) - 1;
  const marked = new Set<number>();
  for (const { rows, edit, mark } of entries) {
    if (rows !== shown) continue;
    if (mark?.isMarked) marked.add(mark.row);
    else if (mark) marked.delete(mark.row);
    if (!edit) continue;
    const isValue = "column" in edit;
    const title = isValue ? -1 : gts!.row!.findIndex(({ id, fid }) => id === edit.attribute && fid === edit.form);
    const cells: any[] = (isValue ? gvs : ghs!.rhs)?.items?.[edit.row - first]?.items ?? [];
    const cell = isValue ? cells[edit.column] : cells.find(({ ui, tui = ui }) => tui === title);
    if (cell) cell.mdf = 1;
  }
  return marked.size ? Object.assign(model, { marked: Array.from(marked, (o) => ({ o })) }) : model;
}
