/** What the selectors of a document let through, as the server works it out. */
import { elementId, type Metric, type Row, read, type Table } from "./table";

/** The choice of one selector. It names an attribute or a metric. */
export interface Choice {
  attribute?: string;
  metric?: string;
  /** False: what is chosen is left out. */
  include: boolean;
  /** Element ids. */
  elements?: string[];
  /** Typed texts, of which the element's name holds one. */
  texts?: string[];
  condition?: Condition;
}

/** A condition with the numbers of the protocol: function, its type, and how a rank or percentage is counted. */
export interface Condition {
  f: number;
  ft: number;
  constants: string[];
}

type Test<T> = (value: T, a: T, b: T) => boolean;
const TESTS = {
  equal: (v, a) => v === a,
  notEqual: (v, a) => v !== a,
  greater: (v, a) => v > a,
  atLeast: (v, a) => v >= a,
  less: (v, a) => v < a,
  atMost: (v, a) => v <= a,
  between: (v, a, b) => v >= a && v <= b,
  notBetween: (v, a, b) => v < a || v > b,
} satisfies Record<string, Test<number>>;
type TestName = keyof typeof TESTS;

const OF_VALUES: Record<number, TestName> = {
  6: "equal",
  7: "notEqual",
  8: "greater",
  9: "less",
  10: "atLeast",
  11: "atMost",
  17: "between",
  44: "notBetween",
};
/** Ranks from the top, and from the bottom. */
const FROM_TOP: Record<number, TestName> = {
  15: "equal",
  16: "notEqual",
  4: "greater",
  18: "atLeast",
  20: "less",
  1: "atMost",
  13: "between",
  14: "notBetween",
};
const FROM_BOTTOM: Record<number, TestName> = {
  7: "equal",
  8: "notEqual",
  5: "greater",
  17: "atLeast",
  19: "less",
  2: "atMost",
  3: "between",
  6: "notBetween",
};
const RANK = 2;
const PERCENT = 3;
const SEARCH = 158;

const numberOf = (text = "") => Number(text.replace(/[%,]/g, ""));

function meets(metric: Metric, { f, ft, constants }: Condition, rows: readonly Row[]): (row: Row) => boolean {
  const value = (row: Row) => Number(read(row, metric.source) ?? Number.NaN);
  const [a = 0, b = 0] = constants.map(numberOf);
  if (ft !== RANK && ft !== PERCENT) {
    const test = TESTS[OF_VALUES[f]!];
    return (row) => test(value(row), a, b);
  }
  const isTop = f in FROM_TOP;
  const test = TESTS[isTop ? FROM_TOP[f]! : FROM_BOTTOM[f]!];
  const ordered = rows.filter((row) => !Number.isNaN(value(row)));
  ordered.sort((one, other) => (isTop ? value(other) - value(one) : value(one) - value(other)));
  const unit = ft === PERCENT ? 100 / ordered.length : 1;
  const ranks = new Map(ordered.map((row, index) => [row, (index + 1) * unit]));
  return (row) => ranks.has(row) && test(ranks.get(row)!, a, b);
}

/** Tells whether a row stays. */
export function testOf(choice: Choice, table: Table, rows: readonly Row[]): (row: Row) => boolean {
  const { include, elements, texts, condition } = choice;
  const metric = table.metrics.find(({ id }) => id === choice.metric);
  // A condition says itself what stays.
  if (metric && condition) return meets(metric, condition, rows);
  const attribute = table.attributes.find(({ id }) => id === choice.attribute)!;
  const name = (row: Row) => String(read(row, attribute.key) ?? "").toLowerCase();
  if (condition?.f === SEARCH) return (row) => name(row).includes(condition.constants[0]!.toLowerCase());
  if (condition) {
    const dateOf = (value: unknown) => new Date(value as string).getTime();
    const [a = 0, b = 0] = condition.constants.map(dateOf);
    const test = TESTS[OF_VALUES[condition.f]!];
    return (row) => test(dateOf(read(row, attribute.forms![0]!.source)), a, b);
  }
  if (texts) return (row) => texts.some((text) => name(row).includes(text.toLowerCase())) === include;
  const chosen = new Set(elements);
  return (row) => chosen.has(elementId(attribute, read(row, attribute.key))) === include;
}
