/** What users write into a grid changes the table behind it. */
import { readEdited } from "./fieldValues";
import { filtered, pivot, TOTAL, type Unit } from "./pivot";
import type { SampleReport } from "./SampleReport";
import { elementId, formsOf, type Row, read, type Table } from "./table";

/** A new value in a grid, in the row with that ordinal. */
export type Edit = { row: number; value: string } & ({ column: number } | { attribute: string; form: string });

const isUnder = (units: Unit[], path: number[], row: Row): boolean =>
  units.every(({ attribute, elements }, level) => {
    const element = elements[path[level]!];
    return !attribute || path[level] === TOTAL || elementId(attribute, read(row, attribute.key)) === element?.id;
  });

/** The table of the unit with the value. A sum is spread over the rows that it counts. */
export function enterValue({ table, shape, txi }: SampleReport, edit: Edit): Table {
  const { rows, columns, metrics } = pivot(table, shape);
  const line = rows.lines[edit.row];
  const top = "column" in edit ? columns.lines[edit.column] : undefined;
  const metric = top && metrics[line?.metric ?? top.metric ?? 0];
  const attribute = "attribute" in edit ? table.attributes.find(({ id }) => id === edit.attribute) : undefined;
  const form = attribute && formsOf(attribute).find(({ id }) => "form" in edit && id === edit.form);
  const source = (metric ?? form)?.source;
  const counted = filtered(table, shape).filter(
    (row) => line && isUnder(rows.units, line.path, row) && (!top || isUnder(columns.units, top.path, row)),
  );
  if (!counted.length || typeof source !== "string") throw new Error(`Row ${edit.row} can't be changed there.`);
  const isSum = metric && (metric.total ?? "sum") === "sum";
  const control = metric ? txi?.dic?.mtx?.[metric.id] : txi?.dic?.att?.[attribute!.id]?.[form!.id];
  const text = readEdited(control ?? {}, edit.value);
  const value = metric ? Number(text) / (isSum ? counted.length : 1) : text;
  const changed = new Set(counted);
  return { ...table, rows: table.rows.map((row) => (changed.has(row) ? { ...row, [source]: value } : row)) };
}
