/** What users entered into the tables of the samples: the phone shows it, and the server keeps it. */
import type { GridData } from "../../src/models/gridData";
import { type Contents, Edits, type Entry, placesIn, rowsOf } from "./edits";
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
  if (!entries.length) return model;
  const shown = rowsOf(unit);
  const places = placesIn(unit);
  const { gts, ghs, gvs, rw } = model;
  const first = (rw?.row?.bb ?? 1) - 1;
  const marked = new Set<number>();
  for (const { rows, goods, edit, isMarked } of entries) {
    const row = places.get(goods);
    if (rows !== shown || row === undefined) continue;
    if (isMarked) marked.add(row);
    else if (isMarked === false) marked.delete(row);
    if (!edit) continue;
    const isValue = "column" in edit;
    const title = isValue ? -1 : gts!.row!.findIndex(({ id, fid }) => id === edit.attribute && fid === edit.form);
    const cells: any[] = (isValue ? gvs : ghs!.rhs)?.items?.[row - first]?.items ?? [];
    const cell = isValue ? cells[edit.column] : cells.find(({ ui, tui = ui }) => tui === title);
    if (cell) cell.mdf = 1;
  }
  return marked.size ? Object.assign(model, { marked: Array.from(marked, (o) => ({ o })) }) : model;
}
