/** Numbers as people type them in the locale's form, lengths in the device's units, and numbers written by masks. */
import { publish, zorvquib } from "../root";
import { string } from "../util/string";
import { locales } from "./locales";
import { formatByMask, formatBySSF, getDecimalLength, groupDigits, NumberKind } from "./numberMasks";

const UNIT = { CM: 1, IN: 2, MM: 3, PT: 4, PC: 5, PX: 6 };
const UNIT_SYMBOL: Record<number, string> = { 1: "cm", 2: "in", 3: "mm", 4: "pt", 5: "pc", 6: "px" };
/** How many of a unit make an inch. */
const PER_INCH: Record<number, number> = { 1: 2.54, 3: 25.4, 4: 72, 5: 6, 6: 96 };
const defaultUnit: number | undefined = zorvquib.global.zorvConfig?.units;

const ALIKE = [" \u00a0\u202f", "'’"];
/** What may be typed for the separator: many locales have a special blank or apostrophe, which keyboards lack. */
export const thousandsSigns = (separator: string): string =>
  (separator && ALIKE.find((signs) => signs.includes(separator))) || separator;
const thousandsPattern = (separator: string) => `[${string.regEscape(thousandsSigns(separator))}]`;

/** What recognises numbers in the locale's form, made anew when a separator changes. */
let patterns: { thousands: string; decimal: string; integer: RegExp; numeric: RegExp } | undefined;

function currentPatterns() {
  const { THOUSANDSEPARATOR: thousands, DECIMALSEPARATOR: decimal } = locales.number;
  if (thousands !== patterns?.thousands || decimal !== patterns.decimal) {
    const t = thousandsPattern(thousands);
    const d = string.regEscape(decimal);
    // "0.125" typed where the point parts thousands is no number: it was meant as an eighth.
    const grouped = `[1-9]\\d{0,2}(?:${t}\\d{3})+`;
    patterns = {
      thousands,
      decimal,
      integer: new RegExp(`^-?(?:\\d+|${grouped})$`),
      numeric: new RegExp(`^-?(?:${grouped}(?:${d}\\d+)?|\\d+|\\d*${d}\\d+|\\d${d}[1-9]+[eE]-?\\d+)$`),
    };
  }
  return patterns;
}

/** The separator that the kept pattern was made from. */
let strippedSeparator: string | undefined;

/** A bound is a number, or its text with a point; 0 is a bound too. */
const readBound = (bound: number | string) =>
  num.parseNumeric(typeof bound === "number" ? bound : num.toLocaleString(bound));

const localized = (value: number | string, isRaw: unknown) => (isRaw ? value : num.toLocaleString(value));

export const num = publish("zorvquib.num", {
  UNIT,
  UNIT_SYMBOL,

  /** Matches every thousands separator; absent until `getThousandSepRegex` is first called. */
  thousandSeparatorRegex: undefined as RegExp | undefined,

  getThousandSepRegex(): RegExp {
    const separator = locales.number.THOUSANDSEPARATOR;
    if (!num.thousandSeparatorRegex || separator !== strippedSeparator) {
      num.thousandSeparatorRegex = new RegExp(thousandsPattern(separator), "g");
      strippedSeparator = separator;
    }
    return num.thousandSeparatorRegex;
  },

  /** Whether a number, or a text in the locale's form, is a whole number. */
  isInt(value: unknown): boolean {
    // Beyond 10^21 a number has no text of plain digits.
    if (typeof value === "number") return Number.isInteger(value) && Math.abs(value) < 1e21;
    return currentPatterns().integer.test(String(value));
  },

  /** Whether a value is a number, or a text that is one in the locale's form. */
  isNumeric(value: unknown): boolean {
    return typeof value === "number" ? Number.isFinite(value) : currentPatterns().numeric.test(String(value));
  },

  parseInteger(value: unknown, radix?: number): number {
    return num.isInt(value) ? Number.parseInt(num.toString(value, true), radix) : Number.NaN;
  },

  parseNumeric(value: unknown): number {
    if (!num.isNumeric(value)) return Number.NaN;
    return typeof value === "number" ? value : Number.parseFloat(num.toString(value, true));
  },

  /** 1 above the range or no number, -1 below it, 0 inside. A bound that is absent or null doesn't limit. */
  inNumericRange(value: unknown, min?: number | string | null, max?: number | string | null): -1 | 0 | 1 {
    const number = num.parseNumeric(value);
    if (max != null && (Number.isNaN(number) || number > readBound(max))) return 1;
    if (min != null && (Number.isNaN(number) || number < readBound(min))) return -1;
    return 0;
  },

  /** The value's text with a decimal point. Only exactly true strips the thousands separators. */
  toString(value: unknown, strip?: boolean): string {
    const text = String(value);
    if (typeof value === "number") return text;
    const digits = strip === true ? text.replace(num.getThousandSepRegex(), "") : text;
    return digits.replace(locales.number.DECIMALSEPARATOR, ".");
  },

  /** The value's text, its first point replaced by the locale's decimal separator. */
  toLocaleString(value: unknown): string {
    const separator = locales.number.DECIMALSEPARATOR;
    const text = String(value);
    return separator === "." ? text : text.replace(".", separator);
  },

  /** A length in inches. With `isRaw` it has a decimal point, else the locale's separator. */
  convertToUSUnits(value: number | string, unit = defaultUnit, isRaw?: boolean): number | string {
    const perInch = PER_INCH[unit!];
    return localized(perInch ? String(Number.parseFloat(num.toString(value)) / perInch) : value, isRaw);
  },

  /** A length given in inches, to four decimals except for pixels. */
  convertToLocalUnits(value: number | string, unit = defaultUnit, isRaw?: boolean): string {
    const length = Number.parseFloat(num.toString(value)) * (PER_INCH[unit!] ?? 1);
    return localized(unit === UNIT.PX ? String(length) : length.toFixed(4), isRaw) as string;
  },

  convertUnits: (from: number, to: number, value: number | string): string =>
    num.convertToLocalUnits(num.convertToUSUnits(value, from, true), to, true),

  /** Puts the separator between groups of three in every run of digits, decimals too: meant for whole numbers. */
  addSeparators: groupDigits,
  addSeparators2: groupDigits,

  /** Writes a value as a number of that kind (`NumberKind`). */
  format<T>(kind: number, decimals: number, symbol: string | null | undefined, value: T): T | string {
    const places = decimals > 0 ? `.${"0".repeat(decimals)}` : "";
    let mask = `"${symbol || ""}"#,##0${places}`;
    if (kind === NumberKind.PERCENT) mask = `0${places}%`;
    else if (kind === NumberKind.SCIENTIFIC) mask = `0${places}E+00`;
    else if (kind === NumberKind.GENERAL) mask = "0.00";
    return formatByMask(mask, value);
  },

  getDecimalLength,
  formatByMask,
  /** What the page's own spreadsheet formatter writes; the fallback when there is none or it fails. */
  formatBySSF,

  /** Whether the form for negative values, if there is one, is built on the form for positive ones. */
  validateFormat(mask: string): boolean {
    const [positive, negative] = mask.split(";");
    return !negative || negative.includes(positive!);
  },

  /** Random upper-case hexadecimal digits. */
  generateUniqueID(length: number): string {
    let id = "";
    while (id.length < length) id += "0123456789ABCDEF"[Math.floor(Math.random() * 16)];
    return id;
  },

  /** The number of characters after the separator: by default the point in a number, the locale's in a text. */
  countOfDecimals(value: number | string, separator?: string): number {
    const text = String(value);
    const mark = separator || (typeof value === "number" ? "." : locales.number.DECIMALSEPARATOR);
    const at = text.indexOf(mark);
    return at < 0 ? 0 : text.length - at - mark.length;
  },
});
