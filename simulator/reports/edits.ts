/** What users enter into grids and text fields, and the rows that they mark, until they submit or discard it. */
import { readEdited } from "./fieldValues";
import { filtered, type Line, pivot, TOTAL, type Unit } from "./pivot";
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
  /** Names the goods in the row: these move when the server sorts anew. */
  goods?: string;
  edit?: Edit;
  isMarked?: boolean;
  /** It was submitted without a network, and came with the document. */
  wasSubmitted?: boolean;
  /** Enters the value, whatever was entered or taken back meanwhile. */
  writeTo?(contents: Contents): void;
}

/** Names the rows that a unit shows, in any order: after a choice, the same goods are those of another one. */
export const rowsOf = ({ k, shape }: Pick<SampleReport, "k" | "shape">): string =>
  JSON.stringify([k, { ...shape, actions: undefined, block: undefined, sort: undefined }]);

/** The elements of a row's headers, outside in. */
function nameLine({ path, metric }: Line, units: Unit[]): string {
  return JSON.stringify([metric, ...path.map((index, level) => units[level]!.elements[index]?.id ?? index)]);
}

/** A mark of this row is one of all rows. */
const ALL = -1;

/** Where the goods of a unit are by now. */
export function placesIn({ table, shape }: SampleReport): Map<string | undefined, number> {
  const { units, lines } = pivot(table, shape).rows;
  return new Map([[`${ALL}`, ALL], ...lines.map((line, row) => [nameLine(line, units), row] as const)]);
}

export class Edits {
  entries: Entry[] = [];
  /** Unit → its table when the server last worked out its rows. The numbers in edits are those of these rows. */
  calculated = new Map<string, Table>();

  /** `contents` is what shows. */
  constructor(
    readonly submitted: Contents,
    readonly contents = copyOf(submitted),
  ) {}

  copy(): Edits {
    const copy = new Edits(copyOf(this.submitted), copyOf(this.contents));
    return Object.assign(copy, { entries: [...this.entries], calculated: new Map(this.calculated) });
  }

  private tableOf({ table }: SampleReport): Table {
    return this.contents.tables.get(table) ?? table;
  }

  /** The unit with what users wrote into its table, in the rows that it had when these were last worked out. */
  show(unit: SampleReport): SampleReport {
    const table = this.tableOf(unit);
    const calculated = this.calculated.get(unit.k) ?? table;
    return { ...unit, table: calculated === table ? table : { ...table, calculated } };
  }

  /** The server sorts and filters the units by what they hold now. */
  calculate(units: readonly SampleReport[]): void {
    for (const unit of units) this.calculated.set(unit.k, this.tableOf(unit));
  }

  private nameGoods(unit: SampleReport, row: number): string | undefined {
    return [...placesIn(this.show(unit))].find(([, place]) => place === row)?.[0];
  }

  enterValue(unit: SampleReport, edit: Edit): void {
    const { table } = unit;
    const change = findChange(this.show(unit), edit);
    this.add({
      unit: unit.k,
      rows: rowsOf(unit),
      goods: this.nameGoods(unit, edit.row),
      edit,
      writeTo: ({ tables }) => void tables.set(table, change(tables.get(table) ?? table)),
    });
  }

  /** `fields` are all that show the value, beginning with the one in which it was entered. */
  fillIn(fields: readonly string[], text: string): void {
    const writeTo = ({ texts }: Contents) => {
      for (const field of fields) texts.set(field, text);
    };
    this.add({ unit: fields[0]!, writeTo });
  }

  markRow(unit: SampleReport, row: number, isMarked: boolean): void {
    this.add({ unit: unit.k, rows: rowsOf(unit), goods: this.nameGoods(unit, row), isMarked });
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
  const parts = isSum ? counted.length : 1;
  const total = Number(text);
  // A whole sum has whole parts.
  const rest = Number.isInteger(total) ? total % parts : 0;
  const partOf = (nth: number) => (total - rest) / parts + Number(nth < rest);
  // Edited tables keep their rows in place.
  const changed = new Map(counted.map((row, nth) => [table.rows.indexOf(row), metric ? partOf(nth) : text]));
  const change = (row: Row, at: number) => (changed.has(at) ? { ...row, [source]: changed.get(at) } : row);
  return (now) => ({ ...now, rows: now.rows.map(change) });
}
