/** The values of an axis: round ones around the data, and their texts. */
import { num } from "../core/locale/num";
import { unitOfMask } from "../core/locale/numberMasks";

/** Values that differ by less than this share are the same but for floating noise. */
const NOISE = 1e-12;
/** A scale of more intervals has only its ends. */
const MOST_INTERVALS = 30;

const isSame = (a: number, b: number) => Math.abs(a - b) <= NOISE * Math.max(Math.abs(a), Math.abs(b));
/** Takes the floating noise off. */
const clean = (value: number) => Number(value.toPrecision(14));

/** The interval between neighbouring values. */
export function calInterval(max: number, min: number, integersOnly?: unknown): number {
  let range = max - min;
  if (!range) range = max ? max * 2 - min / 2 : 2;
  range = Math.min(Math.abs(range), Number.MAX_VALUE);
  let step = 1;
  for (; range >= 10; range /= 10) step *= 10;
  for (; range < 1; range *= 10) step /= 10;
  if (range < 1.8) step *= 0.2;
  else if (range < 3.1) step *= 0.4;
  else if (range < 4.6) step *= 0.5;
  else if (range >= 8.1) step *= 2;
  if (integersOnly) return Math.max(Math.round(step), 1);
  const hundredths = step < 1 ? Math.trunc(Number(step.toFixed(2)) * 100) : 0;
  return hundredths > 0 ? hundredths / 100 : clean(step);
}

/** The next multiple of the interval, by `Math.floor` or `Math.ceil`. */
const roundTo = (interval: number, value: number, round: (value: number) => number): number =>
  clean(round(clean(value / interval)) * interval);

/** The values from the bottom to the top of an axis. With `isExact` it ends where the data does. */
export function scaleValues(max: number, min: number, integersOnly?: unknown, isExact?: unknown): number[] {
  if (isSame(max, min)) return [min < 0 && min, 0, min > 0 && min].filter((value) => value !== false);
  const interval = calInterval(max, min, integersOnly);
  let [bottom, top] = [min, max];
  if (!isExact) {
    bottom = roundTo(interval, min, Math.floor);
    top = roundTo(interval, max, Math.ceil);
    // An interval that would be almost empty is left out.
    if (min - bottom > 0.9 * interval) bottom = roundTo(interval, min, Math.ceil);
    if (top - max > 0.9 * interval) top = roundTo(interval, max, Math.floor);
  }
  if (interval < (top - bottom) / MOST_INTERVALS) return [bottom, top];
  const values = [bottom];
  let value = roundTo(interval, bottom + interval / 100, Math.ceil);
  while (value <= top && value > values.at(-1)!) {
    values.push(value);
    value = clean(value + interval);
  }
  if (values.at(-1)! < top) values.push(top);
  return values;
}

/** The decimals that tell the values of a scale apart. */
const decimalsOf = (interval: number): number => Math.max(-Math.floor(Math.log10(interval) + NOISE), 0);

/** Whether two neighbours read the same. */
export const hasEqualNeighbours = (labels: readonly string[]): boolean =>
  labels.some((label, n) => n > 0 && label === labels[n - 1]);

/** With as many decimals as tell the values apart, in the mask's unit. */
function writePlainly(values: readonly number[], mask?: string | null): string[] {
  const { factor, name } = unitOfMask(mask ?? "", values.at(-1)!);
  const decimals = values.length > 1 ? decimalsOf(calInterval(values.at(-1)!, values[0]!) * factor) + 1 : 2;
  const numbers = values.map((value) => Number((value * factor).toFixed(Math.min(decimals, 100))));
  // Below a millionth a number has an exponent by itself: then all have one.
  const isTiny = numbers.some((number) => number && Math.abs(number) < 1e-6);
  return numbers.map((number) => num.toLocaleString(isTiny && number ? number.toExponential() : number) + name);
}

/** The labels of rising values. A mask may have too few decimals for them. */
export function writeScale(values: readonly number[], mask?: string | null): string[] {
  const labels = mask ? values.map((value) => String(num.formatByMask(mask, value))) : [];
  const isOneValue = values[0] === values.at(-1);
  return mask && (isOneValue || !hasEqualNeighbours(labels)) ? labels : writePlainly(values, mask);
}

const SUFFIXES = ["", "K", "M", "B", "T", "Q"];
const TOLERANCE = 0.000001;

/** A value in few characters: 1.2K, 15M. */
export function condense(value: number, length: number): string {
  const sign = value < 0 ? "-" : "";
  const size = clean(Math.abs(value));
  if (size <= 1 + TOLERANCE) {
    const text = String(size);
    return sign + num.toLocaleString(text.length <= length ? text : Number(size.toFixed(2)));
  }
  const group = Math.min(Math.trunc((Math.log10(size) + TOLERANCE) / 3), SUFFIXES.length - 1);
  const scaled = size / 1000 ** group;
  let text = String(scaled);
  if (text.length > length) text = scaled.toFixed(Math.max(length - text.split(".")[0]!.length - 1, 0));
  return sign + num.toLocaleString(text) + SUFFIXES[group];
}
