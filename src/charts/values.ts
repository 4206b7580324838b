/** The numbers behind raw texts. */
import type { ValueCell } from "../models/gridData";
import type { Series } from "./chart";

/** Powers of ten that a double holds exactly. */
const TENS = Array.from({ length: 23 }, (_, power) => 10 ** power);
const MOST_DIGITS = 15;

/**
 * The number that a raw text stands for, or NaN. Plain decimal numbers, of which long lines have hundreds of thousands,
 * are read several times as fast as the engine does it, with the same result. The decimal separator may be a comma.
 */
export function readNumber(text: string): number {
  const { length } = text;
  const first = text.charCodeAt(0) === 45 ? 1 : 0;
  if (length > MOST_DIGITS) return readAny(text);
  let digits = 0;
  let point = -1;
  for (let at = first; at < length; at++) {
    const digit = text.charCodeAt(at) - 48;
    if (digit >= 0 && digit <= 9) digits = digits * 10 + digit;
    else if (digit === -2 && point < 0) point = at;
    else return readAny(text);
  }
  // A sign or a point alone is no number.
  if (length - first < (point < 0 ? 1 : 2)) return Number.NaN;
  const value = point < 0 ? digits : digits / TENS[length - 1 - point]!;
  return first ? -value : value;
}

/** A raw text whose decimal separator is not a point gets one. */
export const withPoint = (text: string, separator = ","): string =>
  separator !== "." && text.includes(separator) && Number.isNaN(Number(text)) ? text.replace(separator, ".") : text;

/** The number behind a value. */
export const rawValue = (value?: Pick<ValueCell, "rv">): number =>
  value?.rv == null ? Number.NaN : readNumber(String(value.rv));

function readAny(text: string): number {
  const value = Number.parseFloat(withPoint(text));
  return Number.isFinite(value) ? value : Number.NaN;
}

const known = new WeakMap<string[], Float64Array>();

/** The values of a line, NaN where there is none. They are read once: the raw texts of a line don't change. */
export function valuesOf({ rv }: Pick<Series, "rv">): Float64Array {
  let values = known.get(rv);
  if (values?.length !== rv.length) {
    values = new Float64Array(rv.length);
    for (let n = 0; n < rv.length; n++) values[n] = readNumber(rv[n]!);
    known.set(rv, values);
  }
  return values;
}

/** The least and the greatest of all values; nothing when there is no value. */
export function rangeOf(lines: readonly Float64Array[]): [min: number, max: number] | undefined {
  let min = Infinity;
  let max = -Infinity;
  for (const values of lines) {
    for (let n = 0; n < values.length; n++) {
      const value = values[n]!;
      if (value < min) min = value;
      if (value > max) max = value;
    }
  }
  return min <= max ? [min, max] : undefined;
}
