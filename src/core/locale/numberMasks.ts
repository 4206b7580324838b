/**
 * Numbers written by the spreadsheet-style masks that the server attaches to metrics, as `"$"#,##0.00;("$"#,##0.00)`.
 * The first section serves positive values and zero, the second negative ones.
 */
import { zorvquib } from "../root";
import { isDateMask, LITERALS, readMoment, writeMoment } from "./dateMasks";
import { locales } from "./locales";

/** Number categories as the server numbers them. */
export const NumberKind = {
  DEFAULT: -2,
  FIXED: 0,
  CURR: 1,
  DATE: 2,
  TIME: 3,
  PERCENT: 4,
  FRACTION: 5,
  SCIENTIFIC: 6,
  GENERAL: 9,
};

/** The texts before and after a number. */
type Frame = readonly [before: string, after: string];

/** A mask taken apart. */
interface Rules {
  isDate: boolean;
  kind: number;
  /** The placeholders after the point: "0" always writes a digit, "#" only those that the value has. */
  decimals: string;
  hasOptionalDecimals: boolean;
  inThousands: boolean;
  isGrouped: boolean;
  /** What a currency mask writes around the number. */
  frame: Frame;
  /** What a negative value gets: a frame around its text, or a text of its own. */
  negative: Frame | string;
  /** Only an outside formatter can honour the whole mask. */
  exceedsRules: boolean;
  /** The least number of digits of a scientific exponent. */
  exponentDigits: number;
  /** Denominators of a fraction stay below it. */
  denominatorLimit: number;
  hasWholePart: boolean;
}

const MAX_DECIMALS = 20;
const MINUS: Frame = ["-", ""];
const BARE: Frame = ["", ""];

/** A currency tag, as [$€-407]. */
const CURRENCY_TAG = /\[\$([^\]-]*)[^\]]*\]/g;

/** The page may offer a spreadsheet formatter of its own. The phone's page doesn't. */
const hasOutsideFormatter = () => Boolean(zorvquib.global.SSF);

export function formatBySSF(mask: string, value: unknown, fallback = ""): string {
  try {
    return zorvquib.global.SSF.format(mask, value);
  } catch (error) {
    zorvquib.global.zorv_profile?.log(error);
    return fallback;
  }
}

/** The length of the run of digits after the first point. */
export function getDecimalLength(text: string): number {
  const point = text.indexOf(".");
  if (point < 0) return 0;
  let end = point + 1;
  while (text.charCodeAt(end) >= 48 && text.charCodeAt(end) <= 57) end++;
  return end - point - 1;
}

function groupRun(digits: string, separator: string): string {
  let end = digits.length - 3;
  let grouped = digits.slice(end);
  for (; end > 3; end -= 3) grouped = digits.slice(end - 3, end) + separator + grouped;
  return digits.slice(0, end) + separator + grouped;
}

/** Puts the separator between groups of three, from the right, in every run of digits. */
export const groupDigits = (text: string | number, separator: string): string =>
  String(text).replace(/\d{4,}/g, (digits) => groupRun(digits, separator));

/** The literal texts before and after the digits; nothing when a text stands among the digits. */
function currencyFrame(section: string): Frame | undefined {
  const frame: [string, string] = ["", ""];
  let runs = 0;
  for (const [piece] of section.matchAll(/"[^"]*"|\[[^\]]*\]|[^"[]+/g)) {
    if (piece[0] === '"') frame[runs ? 1 : 0] += piece.slice(1, -1).replace(CURRENCY_TAG, "$1");
    else if (piece.startsWith("[$")) frame[runs ? 1 : 0] += piece.replace(CURRENCY_TAG, "$1");
    else if (/[#0?]/.test(piece)) runs++;
  }
  return runs === 1 ? frame : undefined;
}

/** The second section holds the first one and what surrounds it, or a text that stands for every negative value. */
function negativeForm(section: string, positive: string): Frame | string {
  if (!section) return MINUS;
  const plain = (text: string) => text.replace(/\[[^\]]*\]|"/g, "");
  const at = section.indexOf(positive);
  if (at >= 0) return [plain(section.slice(0, at)), plain(section.slice(at + positive.length))];
  // Digits of another form can't be honoured, and their placeholders must not show in place of the value.
  return /[#0?]/.test(section.replace(LITERALS, "")) ? MINUS : plain(section);
}

function kindOf(section: string, placeholders: string): number {
  if (placeholders.includes("E+")) return NumberKind.SCIENTIFIC;
  if (placeholders.includes("%")) return NumberKind.PERCENT;
  if (section.match(/"[^"]*"/g)?.some((text) => /^"[^a-z]+"$/i.test(text))) return NumberKind.CURR;
  return placeholders.includes("?/?") ? NumberKind.FRACTION : NumberKind.FIXED;
}

function compile(mask: string): Rules {
  const [positive = "", negative = ""] = mask.split(";");
  // The mark keeps what stands before a text apart from what stands after it.
  const placeholders = positive.replace(LITERALS, '"');
  const kind = kindOf(positive, placeholders);
  const frame = kind === NumberKind.CURR ? currencyFrame(positive) : BARE;
  const [whole = "", ...rest] = placeholders.replace("%", "").split(".");
  const afterPoint = rest.join(".");
  const decimals = (kind === NumberKind.SCIENTIFIC ? afterPoint.split("E+")[0]! : afterPoint).replace(/[^0#]/g, "");
  return {
    isDate: isDateMask(mask),
    kind: mask === "General" ? NumberKind.GENERAL : kind,
    decimals,
    hasOptionalDecimals: decimals.includes("#"),
    inThousands: /[#0?],$/.test(whole),
    isGrouped: /[#\d][^.#\d"]+[#\d]/.test(placeholders),
    frame: frame ?? BARE,
    negative: negativeForm(negative, positive),
    exceedsRules: !frame || (kind === NumberKind.FIXED && /[[\]<>=a-z]|,,/i.test(positive)),
    exponentDigits: /E\+([0#?]*)/.exec(placeholders)?.[1]?.length ?? 0,
    denominatorLimit: 10 ** (/\/(\?{1,5})/.exec(mask)?.[1]?.length ?? 1),
    hasWholePart: mask.includes("# "),
  };
}

/** Masks come with the reports; a page that stays open for days doesn't keep them all. */
const MAX_MASKS = 1000;
const compiled = new Map<string, Rules>();

function rulesOf(mask: string): Rules {
  let rules = compiled.get(mask);
  if (!rules) {
    if (compiled.size >= MAX_MASKS) compiled.clear();
    compiled.set(mask, (rules = compile(mask)));
  }
  return rules;
}

function countDecimals(rules: Rules, available: number): number {
  const { decimals } = rules;
  let count = 0;
  for (let n = 0; n < decimals.length; n++) if (decimals[n] === "0" || count < available) count++;
  return count;
}

/** A fixed, currency or percent number without its sign. */
function writeDecimal(rules: Rules, value: unknown, size: number): string {
  let amount = size;
  if (rules.kind === NumberKind.PERCENT) amount *= 100;
  if (rules.inThousands) amount /= 1000;
  const decimals = rules.hasOptionalDecimals
    ? countDecimals(rules, getDecimalLength(String(amount === size ? value : amount)))
    : rules.decimals.length;
  const text = amount.toFixed(Math.min(decimals, MAX_DECIMALS));
  const { DECIMALSEPARATOR, THOUSANDSEPARATOR } = locales.number;
  const point = text.indexOf(".");
  let whole = point < 0 ? text : text.slice(0, point);
  // From 10^21 on it is no run of digits.
  if (rules.isGrouped && whole.length > 3 && amount < 1e21) whole = groupRun(whole, THOUSANDSEPARATOR);
  if (point >= 0) whole += DECIMALSEPARATOR + text.slice(point + 1);
  if (rules.kind === NumberKind.PERCENT) return `${whole}%`;
  return rules.frame[0] + whole + rules.frame[1];
}

/** The denominator below the limit that comes closest; the smallest one where several are exact. */
function findDenominator(amount: number, limit: number): number {
  let best = 1;
  let least = limit / 2;
  for (let candidate = limit - 1; candidate > 1; candidate--) {
    const part = (amount * candidate) % 1;
    const error = (limit * Math.min(part, 1 - part)) / candidate;
    if (error < least || (error === 0 && least === 0)) {
      best = candidate;
      least = error;
    }
  }
  return best;
}

function writeFraction(rules: Rules, size: number): string {
  const whole = rules.hasWholePart ? Math.floor(size) : 0;
  const amount = size - whole;
  const denominator = findDenominator(amount, rules.denominatorLimit);
  const numerator = Math.round(amount * denominator);
  if (numerator === denominator) return String(whole + 1);
  if (!numerator) return String(whole);
  let divisor = denominator;
  for (let rest = numerator % divisor; rest; ) [divisor, rest] = [rest, divisor % rest];
  return `${whole ? `${whole} ` : ""}${numerator / divisor}/${denominator / divisor}`;
}

function applySign(rules: Rules, isNegative: boolean, text: string): string {
  if (!isNegative) return text;
  const form = rules.negative;
  if (typeof form !== "string") return form[0] + text + form[1];
  return hasOutsideFormatter() ? formatBySSF(form, text, form) : form;
}

function writeScientific(rules: Rules, size: number, isNegative: boolean): string {
  if (!size) return "0";
  const exponent = Math.floor(Math.log(size) / Math.LN10);
  const mantissa = (size / 10 ** exponent).toFixed(Math.min(rules.decimals.length, MAX_DECIMALS));
  const digits = String(Math.abs(exponent)).padStart(rules.exponentDigits, "0");
  return `${applySign(rules, isNegative, mantissa)}E${exponent < 0 ? "-" : "+"}${digits}`;
}

const PLAIN_DECIMALS = 3;

/** A number without a mask: sums of decimals such as 0.1 + 0.2 have many more digits than anybody entered. */
function writePlainly(value: number): string {
  // One that would vanish keeps its first digits.
  const short = Number(value.toFixed(PLAIN_DECIMALS)) || Number(value.toPrecision(PLAIN_DECIMALS));
  return String(short).replace(".", locales.number.DECIMALSEPARATOR);
}

/**
 * Under a date mask, numbers are spreadsheet dates. A value that the mask can't show comes back as it is, and so does a
 * text without a mask.
 */
export function formatByMask<T>(mask: string | null | undefined, value: T): T | string {
  if (!mask) return typeof value === "number" && Number.isFinite(value) ? writePlainly(value) : value;
  const rules = rulesOf(mask);
  let number = Number.NaN;
  if (typeof value === "number") number = value;
  else if (typeof value === "string" && value.trim()) number = Number(value);
  if (rules.isDate) {
    const moment = readMoment(value, number);
    if (!moment) return value;
    return (hasOutsideFormatter() && formatBySSF(mask, value)) || writeMoment(mask, moment, number);
  }
  if (!Number.isFinite(number)) return value;

  const size = Math.abs(number);
  const isNegative = number < 0;
  switch (rules.kind) {
    case NumberKind.GENERAL:
      return number.toFixed(2);
    case NumberKind.SCIENTIFIC:
      return writeScientific(rules, size, isNegative);
    case NumberKind.FRACTION:
      return applySign(rules, isNegative, writeFraction(rules, size));
    default: {
      const outside = rules.exceedsRules && hasOutsideFormatter() ? formatBySSF(mask, value) : "";
      return outside || applySign(rules, isNegative, writeDecimal(rules, value, size));
    }
  }
}
