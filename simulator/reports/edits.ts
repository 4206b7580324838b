/** What users enter into grids and text fields, and the rows that they mark, until they submit or discard it. */
import { readEdited } from "./fieldValues";
import { filtered, pivot, TOTAL, type Unit } from "./pivot";
import type { SampleReport } from "./SampleReport";
import { elementId, formsOf, type Row, read, type Table } from "./table";

/** A new value in a grid, in the row with that ordinal. */
export type Edit = { row: number; value: string } & ({ column: number } | { attribute: string; form: string });

/** Each sample table as users have changed it, and the texts of fields by their keys. */
export interface Contents {
  readonly tables: Map<Table, Table>;
  readonly texts: Map<string, string>;
}

export const copyOf = ({ tables, texts }: Contents): Contents => ({ tables: new Map(tables), texts: new Map(texts) });

export interface Entry {
  /** The key of the unit. */
  unit: string;
  /** Names the rows that it showed; a text field has none. */
  rows?: string;
  edit?: Edit;
  mark?: { row: number; isMarked: boolean };
  /** It was submitted without a network, and came with the document. */
  wasSubmitted?: boolean;
  /** Enters the value, whatever was entered or taken back meanwhile. */
  writeTo?(contents: Contents): void;
}

/** Names the rows that a unit shows: after a choice, the same number is that of another one. */
export const rowsOf = ({ k, shape }: Pick<SampleReport, "k" | "shape">): string =>
  JSON.stringify([k, { ...shape, actions: undefined, block: undefined }]);

export class Edits {
  entries: Entry[] = [];

  /** `contents` is what shows. */
  constructor(
    readonly submitted: Contents,
    readonly contents = copyOf(submitted),
  ) {}

  enterValue(unit: SampleReport, edit: Edit): void {
    const { table } = unit;
    const change = findChange({ ...unit, table: this.contents.tables.get(table) ?? table }, edit);
    this.add({
      unit: unit.k,
      rows: rowsOf(unit),
      edit,
      writeTo: ({ tables }) => void tables.set(table, change(tables.get(table) ?? table)),
    });
  }

  fillIn(field: string, text: string): void {
    this.add({ unit: field, writeTo: ({ texts }) => void texts.set(field, text) });
  }

  markRow(unit: SampleReport, row: number, isMarked: boolean): void {
    this.add({ unit: unit.k, rows: rowsOf(unit), mark: { row, isMarked } });
  }

  submit(entries: readonly Entry[]): void {
    for (const entry of entries) entry.writeTo?.(this.submitted);
    this.discard(entries);
  }

  discard(entries: readonly Entry[]): void {
    this.entries = this.entries.filter((entry) => !entries.includes(entry));
    const { tables, texts } = this.contents;
    const left = copyOf(this.submitted);
    for (const entry of this.entries) entry.writeTo?.(left);
    tables.clear();
    texts.clear();
    for (const [sample, table] of left.tables) tables.set(sample, table);
    for (const [field, text] of left.texts) texts.set(field, text);
  }

  private add(entry: Entry): void {
    this.entries.push(entry);
    entry.writeTo?.(this.contents);
  }
}

const isUnder = (units: Unit[], path: number[], row: Row): boolean =>
  units.every(({ attribute, elements }, level) => {
    const element = elements[path[level]!];
    return !attribute || path[level] === TOTAL || elementId(attribute, read(row, attribute.key)) === element?.id;
  });

/** Answers what enters the value into the unit's table. A sum is spread over the rows that it counts. */
function findChange({ table, shape, txi }: SampleReport, edit: Edit): (table: Table) => Table {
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
  // Edited tables keep their rows in place.
  const changed = new Set(counted.map((row) => table.rows.indexOf(row)));
  return (now) => ({ ...now, rows: now.rows.map((row, at) => (changed.has(at) ? { ...row, [source]: value } : row)) });
}
