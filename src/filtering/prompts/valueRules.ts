/** Which answers a value prompt takes. The errors are read by the user. */
import { date } from "../../core/locale/date";
import { desc, fillPlaces } from "../../core/locale/descriptors";
import { DTP, NUMBER_DTPS } from "../../core/locale/exprCodes";
import { num } from "../../core/locale/num";

type Limit = string | number | undefined;
type Rule = (answer: string, min: Limit, max: Limit) => void;

const fail = (id: number, text: string, ...values: unknown[]): never => {
  throw new Error(fillPlaces(desc(id, text), ...values));
};

/** A limit may be a text in the locale's form or with a point, as the server wrote it, or absent. */
export function readLimit(limit: Limit): number {
  if (limit === "" || limit == null) return Number.NaN;
  return num.isNumeric(limit) ? num.parseNumeric(limit) : Number(limit);
}

function checkNumber(answer: string, min: Limit, max: Limit): void {
  // An optional prompt may stay without an answer.
  if (!answer.trim()) return;
  const value = Number(answer);
  if (Number.isNaN(value)) fail(8401, "Not a number");
  const shown = num.toLocaleString(answer);
  if (value < readLimit(min))
    fail(8399, "Invalid answer: #. Answer is smaller than the minimum limit: ##.", shown, min);
  if (value > readLimit(max)) fail(8400, "Invalid answer: #. Answer is bigger than the maximum limit: ##.", shown, max);
}

function checkLength(answer: string, min: Limit, max: Limit): void {
  if (!answer) return;
  if (answer.length < readLimit(min)) {
    fail(8402, "Invalid answer: #. The length of the answer is smaller than the minimum limit: ##.", answer, min);
  }
  if (answer.length > readLimit(max)) {
    fail(8403, "Invalid answer: #. The length of the answer is bigger than the maximum limit: ##.", answer, max);
  }
}

function checkDate(answer: string, min: Limit, max: Limit): void {
  const side = date.inDateTimeRange(answer, min, max);
  if (side < 0) fail(8404, "Invalid answer: #. The date/time is earlier than the earliest limit: ##.", answer, min);
  if (side > 0) fail(8405, "Invalid answer: #. The date/time is later than the latest limit: ##.", answer, max);
}

function checkFlag(answer: string): void {
  if (answer !== "0" && answer !== "1") fail(8398, "Invalid answer: #. Boolean values required.", answer);
}

export const isNumericType = (type: number): boolean => NUMBER_DTPS.has(type);
/** Answers of these types are taken as they are. */
const UNCHECKED: readonly number[] = [DTP.UNSIGNED, DTP.SHORT];

const RULES = new Map<number, Rule>([
  ...[...NUMBER_DTPS].filter((type) => !UNCHECKED.includes(type)).map((type): [number, Rule] => [type, checkNumber]),
  [DTP.BOOLEAN, checkFlag],
  [DTP.CHAR, checkLength],
  [DTP.DATE, checkDate],
]);

/** The answer has a decimal point, whatever the language. */
export const checkValue = (type: number, answer: unknown, min: Limit, max: Limit): void =>
  RULES.get(type)?.(String(answer ?? ""), min, max);
