/** Groups the rows of a table by the units on two axes: what a report server does before it writes an answer. */
import type { LinkMap, SelectorControl } from "../../src/models/gridData";
import { type Choice, testOf } from "./choices";
import { type Attribute, attributeOf, elementId, type Metric, type Row, read, type Table } from "./table";

/** Stands for all metrics among the units of an axis. */
export const METRICS = "metrics";

/** What a report shows of its table. To slice, sort, drill or page is to make another shape. */
export interface Shape {
  /** Ids of the attributes on the axes, outermost first. The metrics follow the columns unless `METRICS` places them. */
  rows: string[];
  columns?: string[];
  /** Ids of the metrics. */
  metrics: string[];
  /** Attributes over whose elements a total is added: after all for the outermost, within each group for others. */
  totals?: string[];
  /** Totals can't be edited. */
  hasPlainTotals?: boolean;
  /** Totals have rows for the elements of the innermost attribute too, as charts over it need them. */
  splitTotals?: boolean;
  /** Element ids: of the attributes that they name, only these elements count, or all but these. */
  only?: readonly string[];
  without?: readonly string[];
  /** What the document's selectors have chosen, by their control keys. */
  choices?: Record<string, Choice>;
  /** Attributes order their own elements; a metric orders the rows within each group, by the first column or `under`. */
  sort?: Sort[];
  /** The rows to deliver; all when absent. */
  block?: { first: number; count: number };
  /** What can be done with the elements of an attribute, or with a metric, by id. */
  actions?: Record<string, Actions>;
  /** Repeated row headers become one cell that spans its rows, as in a plain crosstab. */
  merged?: boolean;
  /** An attribute has one title with a header cell for each form, as charts read it, in place of a title for each form. */
  formCells?: boolean;
  /** The columns of further forms bear the forms' names. */
  formTitles?: boolean;
  /** Parts of the grid that its author hides. */
  hides?: readonly ("titles" | "rows" | "columns")[];
  /** The colour of names and numbers. */
  letters?: string;
  /** The server says nothing of the columns' widths. */
  hasNoWidths?: boolean;
}

export interface Sort {
  /** Id of an attribute or a metric. */
  by: string;
  descending?: boolean;
  /** Element ids of the column whose values count. */
  under?: string[];
}

export interface Actions {
  selector?: SelectorControl;
  /** Ids of the elements that the selector has selected. */
  selected?: string[];
  links?: LinkMap;
  /** Values from there on can't be edited. */
  locksFrom?: number;
  /** Ids of the elements whose rows can't be edited at the moment. */
  locked?: string[];
  /** Ids of the attributes that a drill leads to. */
  drillsTo?: string[];
  /** Further action bits of its cells; titles and headers of metrics don't have them. */
  bits?: number;
}

export interface Element {
  id: string;
  /** A row that belongs to it, from which its forms are read. */
  row: Row;
}

/** A unit on an axis: an attribute with its elements in order, or the metrics, which have no attribute. */
export interface Unit {
  attribute?: Attribute;
  elements: Element[];
}

/** In a path: a total, which stands for all elements of its unit and of the attributes after it. */
export const TOTAL = -1;

/** One row or one value column. */
export interface Line {
  /** For each unit the index of the element or metric. */
  path: number[];
  group: Group;
  metric?: number;
}

export interface Axis {
  units: Unit[];
  lines: Line[];
}

export interface Pivot {
  rows: Axis;
  columns: Axis;
  metrics: Metric[];
  value(row: Line, column: Line): number | undefined;
}

const byId = <T extends { id: string }>(list: T[], id: string): T => {
  const found = list.find((one) => one.id === id);
  if (!found) throw new Error(`The table has no "${id}".`);
  return found;
};

const compareKeys = (a: any, b: any): number => {
  if (a == null || b == null) return Number(a == null) - Number(b == null);
  return typeof a === "number" && typeof b === "number" ? a - b : String(a).localeCompare(String(b), "en");
};

/** The rows that the shape's filters let through. */
export function filtered(table: Table, shape: Shape): readonly Row[] {
  const { rows, calculated } = table;
  if (!calculated) return chosen(table, shape);
  const kept = new Set(chosen(calculated, shape));
  return rows.filter((_, at) => kept.has(calculated.rows[at]!));
}

function chosen(table: Table, { choices = {}, ...shape }: Shape): readonly Row[] {
  const rows = sliced(table, shape);
  const tests = Object.values(choices).map((choice) => testOf(choice, table, rows));
  return tests.length ? rows.filter((row) => tests.every((test) => test(row))) : rows;
}

function sliced({ rows, attributes }: Table, { only = [], without = [] }: Shape): readonly Row[] {
  const tests = [...new Set([...only, ...without].map(attributeOf))].flatMap((id) => {
    // "All elements" names no attribute.
    const attribute = attributes.find((one) => one.id === id);
    if (!attribute) return [];
    const wanted = new Set(only.filter((element) => attributeOf(element) === id));
    const unwanted = new Set(without);
    return (row: Row) => {
      const element = elementId(attribute, read(row, attribute.key));
      return (!wanted.size || wanted.has(element)) && !unwanted.has(element);
    };
  });
  return tests.length ? rows.filter((row) => tests.every((test) => test(row))) : rows;
}

/** Numbers the elements of an attribute in order and tells for each row which one it belongs to. */
function numberElements(attribute: Attribute, rows: readonly Row[], descending = false) {
  const first = new Map<unknown, Row>();
  for (const row of rows) {
    const key = read(row, attribute.key) ?? null;
    if (!first.has(key)) first.set(key, row);
  }
  const keys = [...first.keys()].sort(compareKeys);
  if (descending) keys.reverse();
  const indexes = new Map(keys.map((key, index) => [key, index]));
  const elements = keys.map((key) => ({ id: elementId(attribute, key), row: first.get(key)! }));
  return { elements, of: rows.map((row) => indexes.get(read(row, attribute.key) ?? null)!) };
}

/** The values of one metric under one row group and one column group. */
interface Sum {
  sum: number;
  count: number;
  min: number;
  max: number;
}

/** What belongs together on one axis; a row group holds the sums by column group. */
interface Group {
  path: number[];
  sums: Map<Group, Sum[]>;
}

const RESULTS: Record<NonNullable<Metric["total"]>, (sum: Sum) => number> = {
  sum: ({ sum }) => sum,
  avg: ({ sum, count }) => sum / count,
  min: ({ min }) => min,
  max: ({ max }) => max,
  count: ({ count }) => count,
};

/** The groups of one axis: distinct paths of elements, totals included. */
class Groups {
  readonly list: Group[] = [];
  private readonly known = new Map<string, Group>();

  constructor(
    /** For each attribute the element of every row. */
    private readonly elements: number[][],
    /** Positions of the attributes over which a total is made. */
    private readonly totalsAt: number[],
    private readonly splitsTotals = false,
  ) {}

  /** The groups that count a row: its own, and the totals around it. */
  of(row: number): Group[] {
    const path = this.elements.map((of) => of[row]!);
    const last = path.length - 1;
    const totals = this.totalsAt.flatMap((at) => {
      const total = path.map((element, level) => (level < at ? element : TOTAL));
      return this.splitsTotals && at < last ? [total.with(last, path[last]!), total] : [total];
    });
    return [path, ...totals].map((one) => {
      const key = one.join();
      let group = this.known.get(key);
      if (!group) {
        this.known.set(key, (group = { path: one, sums: new Map() }));
        this.list.push(group);
      }
      return group;
    });
  }
}

function addValues(sums: Sum[], values: unknown[]): void {
  values.forEach((given, metric) => {
    const value = given == null || given === "" ? Number.NaN : Number(given);
    if (Number.isNaN(value)) return;
    const sum = sums[metric]!;
    sum.sum += value;
    sum.count++;
    sum.min = Math.min(sum.min, value);
    sum.max = Math.max(sum.max, value);
  });
}

/** The units of one axis and the groups that they make. */
function prepareAxis(ids: string[], { attributes }: Table, rows: readonly Row[], shape: Shape) {
  const { sort = [], totals = [], splitTotals } = shape;
  const used = ids.filter((id) => id !== METRICS).map((id) => byId(attributes, id));
  const numbered = used.map((attribute) =>
    numberElements(attribute, rows, sort.find(({ by }) => by === attribute.id)?.descending),
  );
  const units: Unit[] = used.map((attribute, at) => ({ attribute, elements: numbered[at]!.elements }));
  const metricsAt = ids.indexOf(METRICS);
  if (metricsAt >= 0) units.splice(metricsAt, 0, { elements: [] });
  const totalsAt = used.flatMap(({ id }, at) => (totals.includes(id) ? [at] : []));
  return {
    units,
    metricsAt,
    groups: new Groups(
      numbered.map(({ of }) => of),
      totalsAt,
      splitTotals,
    ),
  };
}
type PreparedAxis = ReturnType<typeof prepareAxis>;
type Order = (a: Group, b: Group) => number;

/** Fills the sums of every row group by column group. */
function sumUp(rows: readonly Row[], metrics: Metric[], down: Groups, across: Groups): void {
  rows.forEach((row, at) => {
    const values = metrics.map(({ source, total }) => (total === "count" ? 1 : read(row, source)));
    const columns = across.of(at);
    for (const { sums } of down.of(at)) {
      for (const column of columns) {
        let cell = sums.get(column);
        if (!cell) {
          cell = metrics.map(() => ({
            sum: 0,
            count: 0,
            min: Number.POSITIVE_INFINITY,
            max: Number.NEGATIVE_INFINITY,
          }));
          sums.set(column, cell);
        }
        addValues(cell, values);
      }
    }
  });
}

const resultOf = ({ total = "sum" }: Metric, sum?: Sum): number | undefined =>
  sum?.count ? RESULTS[total](sum) : undefined;

/** The orders of row groups that sorts by a metric ask for. */
function valueOrders({ sort = [] }: Shape, metrics: Metric[], { units, groups }: PreparedAxis): Order[] {
  const attributes = units.filter(({ attribute }) => attribute);
  return sort.flatMap(({ by, descending, under = [] }) => {
    const metric = metrics.findIndex(({ id }) => id === by);
    const column = groups.list.find(({ path }) =>
      under.every((id) => attributes.some(({ elements }, level) => elements[path[level]!]?.id === id)),
    );
    if (metric < 0 || !column) return [];
    const result = ({ sums }: Group) =>
      resultOf(metrics[metric]!, sums.get(column)?.[metric]) ?? Number.NEGATIVE_INFINITY;
    return (a: Group, b: Group) => {
      const [left, right] = descending ? [result(b), result(a)] : [result(a), result(b)];
      return left === right ? 0 : left - right;
    };
  });
}

/** The groups in the order of their elements, one line for each metric where the axis holds them. Totals come last. */
function linesOf({ units, metricsAt, groups }: PreparedAxis, metrics: Metric[], orders: Order[]): Line[] {
  const innermost = units.findLastIndex(({ attribute }) => attribute);
  const lines = groups.list.flatMap((group): Line[] =>
    metricsAt < 0
      ? [{ path: group.path, group }]
      : metrics.map((_, metric) => ({ path: group.path.toSpliced(metricsAt, 0, metric), group, metric })),
  );
  return lines.sort((a, b) => {
    const at = a.path.findIndex((index, level) => index !== b.path[level]);
    const [left, right] = [a.path[at]!, b.path[at]!];
    if (left === TOTAL || right === TOTAL) return left === TOTAL ? 1 : -1;
    for (const order of at === innermost ? orders : []) {
      const difference = order(a.group, b.group);
      if (difference) return difference;
    }
    return left - right;
  });
}

/** The last pivot of each table: the blocks of a large one are asked for one by one. */
const made = new WeakMap<Table, { key: string; pivot: Pivot }>();

export function pivot(table: Table, shape: Shape): Pivot {
  const key = JSON.stringify({ ...shape, block: undefined });
  let found = made.get(table);
  if (found?.key !== key) made.set(table, (found = { key, pivot: group(table, shape) }));
  return found.pivot;
}

function inOrderOf({ rows }: Pivot, lines: Line[]): Line[] {
  const places = new Map(rows.lines.map(({ path }, at) => [path.join(), at]));
  return lines.sort((a, b) => places.get(a.path.join())! - places.get(b.path.join())!);
}

function group(table: Table, shape: Shape): Pivot {
  const { columns = [] } = shape;
  const rows = filtered(table, shape);
  const metrics = shape.metrics.map((id) => byId(table.metrics, id));
  const placed = !metrics.length || [...shape.rows, ...columns].includes(METRICS);
  const down = prepareAxis(shape.rows, table, rows, shape);
  const across = prepareAxis(placed ? columns : [...columns, METRICS], table, rows, shape);
  sumUp(rows, metrics, down.groups, across.groups);
  const lines = linesOf(down, metrics, valueOrders(shape, metrics, across));
  const plainValue = (row: Line, column: Line) => {
    const metric = row.metric ?? column.metric ?? 0;
    return metrics[metric] && resultOf(metrics[metric], row.group.sums.get(column.group)?.[metric]);
  };
  const made: Pivot = {
    metrics,
    rows: { units: down.units, lines: table.calculated ? inOrderOf(pivot(table.calculated, shape), lines) : lines },
    columns: { units: across.units, lines: linesOf(across, metrics, []) },
    value(row, column) {
      const { over } = metrics[row.metric ?? column.metric ?? 0] ?? {};
      const own = plainValue(row, column);
      if (!over || own === undefined || row.path.includes(TOTAL)) return own;
      const parts = made.rows.lines.filter((line) => line.metric === row.metric && !line.path.includes(TOTAL));
      const counted = over === "share" ? parts : parts.slice(0, parts.indexOf(row) + 1);
      const sum = counted.reduce((total, line) => total + (plainValue(line, column) ?? 0), 0);
      return over === "share" ? Math.round((own * 1000) / (sum || 1)) : sum;
    },
  };
  return made;
}

/** The shape after a selection: of the attribute only these elements count, all when none of them is its own. */
export const slice = (shape: Shape, attribute: string, elements: readonly string[]): Shape => ({
  ...shape,
  only: [
    ...(shape.only ?? []).filter((id) => attributeOf(id) !== attribute),
    ...elements.filter((id) => attributeOf(id) === attribute),
  ],
});

/** The shape after a drill from elements of one attribute: another attribute takes its place, within these elements. */
export function drill(shape: Shape, elements: readonly string[], to: string): Shape {
  const from = attributeOf(elements[0]!);
  const replace = (ids: string[] = []) => ids.filter((id) => id !== to).map((id) => (id === from ? to : id));
  return slice({ ...shape, rows: replace(shape.rows), columns: replace(shape.columns) }, from, elements);
}
