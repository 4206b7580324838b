/** A metric's condition in a few words, with numbers that are short. */
import { desc, fillPlaces } from "../../core/locale/descriptors";
import { num } from "../../core/locale/num";
import { NumberKind } from "../../core/locale/numberMasks";
import { isPercent, isRank, MetricSelectorUtility, type NumberFormat, OP, Q } from "./MetricSelectorUtility";

/** What a letter behind a number stands for: thousands, millions, … */
const LETTERS = "KMBTPEZY";
const SHORTENED: readonly number[] = [NumberKind.DEFAULT, NumberKind.FIXED, NumberKind.GENERAL, NumberKind.CURR];

/** As 1.5K; negative numbers stand in parentheses. */
export function shortNumber(kind: number, value: number, format: NumberFormat = {}): string {
  const size = Math.abs(value);
  const power = LETTERS.split("").findIndex((_, index) => size / 1000 ** (index + 1) < 1000);
  if (!(size >= 1000) || power < 0 || !SHORTENED.includes(Number(format.cat ?? NumberKind.DEFAULT))) {
    return MetricSelectorUtility.formatNumber(kind, value, format);
  }
  const tenths = Math.round((size / 1000 ** (power + 1)) * 10);
  const text = `${num.toLocaleString(tenths / 10)}${LETTERS[power]}`;
  return value < 0 ? `(${text})` : text;
}

type Text = readonly [id: number, text: string];
/** For ranks and for percentages. */
const RANKED: Record<string, readonly [rank: Text, percent: Text]> = {
  equal: [
    [8155, "Rank ="],
    [8165, "Percent ="],
  ],
  notEqual: [
    [8156, "Rank <>"],
    [8166, "Percent <>"],
  ],
  notBottom: [
    [8157, "Rank exclude bottom"],
    [8167, "Exclude bottom"],
  ],
  notTop: [
    [8158, "Rank exclude top"],
    [8168, "Exclude top"],
  ],
  bottom: [
    [8159, "Rank bottom"],
    [7576, "Bottom"],
  ],
  top: [
    [8160, "Rank top"],
    [7575, "Top"],
  ],
  between: [
    [8161, "Rank between ## and ###"],
    [8153, "Between ## and ###"],
  ],
  notBetween: [
    [8162, "Rank not between ## and ###"],
    [8154, "Not between ## and ###"],
  ],
  in: [
    [8163, "Rank in"],
    [8169, "Percent in"],
  ],
  notIn: [
    [8164, "Rank not in"],
    [8170, "Percent not in"],
  ],
};

/** What a condition says of the values from `x` to `y`, or of those in a list. */
export function summarize(
  kind: number,
  operator: number,
  x: number,
  y: number,
  list: string,
  write: (value: number) => string,
): string {
  // What begins with the third rank leaves out two.
  const isNextTo = isRank(kind) && (operator === OP._GREATER_EQUAL || operator === OP._LESS);
  const [from, to] = [write(isNextTo ? Math.max(Math.ceil(x) - 1, 0) : x), write(y)];
  return kind === Q._G ? summarizeValues(operator, from, to, list) : summarizeRanks(kind, operator, from, to, list);
}

function summarizeValues(operator: number, x: string, y: string, list: string): string {
  switch (operator) {
    case OP._EQUALS:
      return `= ${x}`;
    case OP._NOT_EQUALS:
      return `≠ ${x}`;
    case OP._GREATER:
      return `> ${y}`;
    case OP._GREATER_EQUAL:
      return `≥ ${x}`;
    case OP._LESS:
      return `< ${x}`;
    case OP._LESS_EQUAL:
      return `≤ ${y}`;
    case OP._BETWEEN:
      return `${x} - ${y}`;
    case OP._NOT_BETWEEN:
      return `${desc(1099, "Not")} ${x} - ${y}`;
    case OP._IN:
      return `${desc(587, "In")} ${list}`;
    case OP._NOT_IN:
      return `${desc(2204, "Not in")} ${list}`;
    case OP._IS_NULL:
      return desc(2202, "Is Null");
    case OP._IS_NOT_NULL:
      return desc(2203, "Is not Null");
    default:
      return "";
  }
}

function summarizeRanks(kind: number, operator: number, x: string, y: string, list: string): string {
  const isTop = kind === Q._RT || kind === Q._PT;
  const text = (name: string) => desc(...RANKED[name]![isPercent(kind) ? 1 : 0]).replace("<>", "≠");
  switch (operator) {
    case OP._EQUALS:
      return `${text("equal")} ${x}`;
    case OP._NOT_EQUALS:
      return `${text("notEqual")} ${x}`;
    case OP._GREATER:
    case OP._GREATER_EQUAL:
      return `${text(isTop ? "notTop" : "notBottom")} ${operator === OP._GREATER ? y : x}`;
    case OP._LESS:
    case OP._LESS_EQUAL:
      return `${text(isTop ? "top" : "bottom")} ${operator === OP._LESS_EQUAL ? y : x}`;
    case OP._BETWEEN:
      return fillPlaces(text("between"), undefined, x, y);
    case OP._NOT_BETWEEN:
      return fillPlaces(text("notBetween"), undefined, x, y);
    case OP._IN:
      return `${text("in")} ${list}`;
    case OP._NOT_IN:
      return `${text("notIn")} ${list}`;
    default:
      return "";
  }
}
