/** What the selectors of a document let through, as the server works it out. */
import { FN, FNT } from "../../src/core/locale/exprCodes";
import { parseNumber } from "./language";
import { elementId, type Metric, type Row, read, serialDay, type Table } from "./table";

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

type Test = (value: number, ...constants: number[]) => boolean;
/** An absent value is no number: of these tests only the one for it lets it through. */
const TESTS = {
  equal: (v, a) => v === a,
  notEqual: (v, a) => v < a || v > a,
  greater: (v, a) => v > a,
  atLeast: (v, a) => v >= a,
  less: (v, a) => v < a,
  atMost: (v, a) => v <= a,
  between: (v, a, b) => v >= a && v <= b,
  notBetween: (v, a, b) => v < a || v > b,
  in: (v, ...list) => list.includes(v),
  notIn: (v, ...list) => !Number.isNaN(v) && !list.includes(v),
  isNull: (v) => Number.isNaN(v),
  isNotNull: (v) => !Number.isNaN(v),
} satisfies Record<string, Test>;
type TestName = keyof typeof TESTS;

const OF_VALUES: Record<number, TestName> = {
  [FN.EQUAL]: "equal",
  [FN.NOT_EQUAL]: "notEqual",
  [FN.GREATER]: "greater",
  [FN.LESS]: "less",
  [FN.GREATER_EQUAL]: "atLeast",
  [FN.LESS_EQUAL]: "atMost",
  [FN.BETWEEN]: "between",
  [FN.NOT_BETWEEN]: "notBetween",
  [FN.IN_LIST]: "in",
  [FN.NOT_IN_LIST]: "notIn",
  [FN.IS_NULL]: "isNull",
  [FN.IS_NOT_NULL]: "isNotNull",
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
  22: "in",
  24: "notIn",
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
  21: "in",
  23: "notIn",
};

function meets(metric: Metric, { f, ft, constants }: Condition, rows: readonly Row[]): (row: Row) => boolean {
  const value = (row: Row) => Number(read(row, metric.source) ?? Number.NaN);
  const numbers = constants.map((text) => (text.includes("/") ? serialDay(text) : parseNumber(text)));
  if (ft !== FNT.RANK && ft !== FNT.PER) {
    const test: Test = TESTS[OF_VALUES[f]!];
    return (row) => test(value(row), ...numbers);
  }
  const isTop = f in FROM_TOP;
  const test: Test = TESTS[isTop ? FROM_TOP[f]! : FROM_BOTTOM[f]!];
  const ordered = rows.filter((row) => !Number.isNaN(value(row)));
  ordered.sort((one, other) => (isTop ? value(other) - value(one) : value(one) - value(other)));
  const unit = ft === FNT.PER ? 100 / ordered.length : 1;
  const ranks = new Map(ordered.map((row, index) => [row, (index + 1) * unit]));
  return (row) => ranks.has(row) && test(ranks.get(row)!, ...numbers);
}

/** Tells whether a row stays. */
export function testOf(choice: Choice, table: Table, rows: readonly Row[]): (row: Row) => boolean {
  const { include, elements, texts, condition } = choice;
  const metric = table.metrics.find(({ id }) => id === choice.metric);
  // A condition says itself what stays.
  if (metric && condition) return meets(metric, condition, rows);
  const attribute = table.attributes.find(({ id }) => id === choice.attribute)!;
  const name = (row: Row) => String(read(row, attribute.key) ?? "").toLowerCase();
  if (condition?.f === FN.SEARCH) return (row) => name(row).includes(condition.constants[0]!.toLowerCase());
  if (condition) {
    const dateOf = (value: unknown) => new Date(value as string).getTime();
    const dates = condition.constants.map(dateOf);
    const test: Test = TESTS[OF_VALUES[condition.f]!];
    return (row) => test(dateOf(read(row, attribute.forms![0]!.source)), ...dates);
  }
  if (texts) return (row) => texts.some((text) => name(row).includes(text.toLowerCase())) === include;
  const chosen = new Set(elements);
  return (row) => chosen.has(elementId(attribute, read(row, attribute.key))) === include;
}
