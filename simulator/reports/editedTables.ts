/** What users wrote into the tables of the samples: the phone shows it, and the server keeps it. */
import type { SampleReport } from "./SampleReport";
import type { Table } from "./table";

export const editedTables = new Map<Table, Table>();

export const asEdited = (report: SampleReport): SampleReport => ({
  ...report,
  table: editedTables.get(report.table) ?? report.table,
});
