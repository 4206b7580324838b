/**
 * Numbers written by the spreadsheet-style masks that the server attaches to metrics, as `"$"#,##0.00;("$"#,##0.00)`.
 * The first section serves positive values, the second negative ones and the third zero, unless they have conditions.
 */
import { zorvquib } from "../root";
import { compileDateMask, type DateMask, writeMoment } from "./dateMasks";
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

/** A section of a mask taken apart. */
interface Section {
  /** What the digits are, a `NumberKind`; absent where a text alone stands for the value. */
  kind?: number;
  /** What stands around the digits, the sign included. */
  before: string;
  after: string;
  /** The placeholders after the point: "0" always writes a digit, "#" only those that the value has. */
  decimals: string;
  hasOptionalDecimals: boolean;
  /** What the value is divided by. */
  unit: number;
  isGrouped: boolean;
  /** The least number of digits of a scientific exponent. */
  exponentDigits: number;
  /** Denominators of a fraction stay below it. */
  denominatorLimit: number;
  hasWholePart: boolean;
}

/** How values from zero up and those below it are written; zero may have a section of its own. */
interface Pair {
  positive: Section;
  negative: Section;
  zero?: Section;
}

interface Rules extends Pair {
  /** The whole mask, when it is one of dates. */
  date?: DateMask;
  /** The sections of a mask with conditions, as [>=1000]: the first that fits is taken. */
  choices?: (Pair & { fits(value: number): boolean })[];
  /** Only an outside formatter can honour the whole mask. */
  exceedsRules: boolean;
}

const MAX_DECIMALS = 20;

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

/** A currency tag, as [$€-407]. It may stand within quotes. */
const CURRENCY_TAG = /\[\$([^\]-]*)[^\]]*\]/g;
/**
 * Texts, which are quoted, tagged or behind a backslash; other brackets, fillings and blanks as wide as a character, which
 * write nothing; the digits with all that stands among them; single characters.
 */
const PIECES =
  /"([^"]*)"|'([^']*)'|\[\$([^\]-]*)[^\]]*\]|\\(.)|\[[^\]]*\]|[_*].|(General|\.?[#?\d](?:(?:[^"'\\[_*()]|'(?=[#\d]))*[#?\d])?[.,]*)|(.)/gs;

const countTrailingCommas = (digits: string): number => /,*$/.exec(digits)![0].length;

/** A text among the digits can't be honoured: then nothing stands around them. */
function compileSection(section: string, mayBeText: boolean): Section {
  const around: [before: string, after: string] = ["", ""];
  const runs: string[] = [];
  let isPercent = false;
  for (const [, quoted, apostrophed, tag, escaped, run, single] of section.matchAll(PIECES)) {
    if (run) runs.push(run);
    if (single === "%") isPercent = true;
    around[runs.length ? 1 : 0] += quoted?.replace(CURRENCY_TAG, "$1") ?? apostrophed ?? tag ?? escaped ?? single ?? "";
  }
  const digits = runs.join("");
  // Question marks alone only keep room for digits.
  const isText = mayBeText && /^\?*$/.test(digits) && !!around[0];
  const [before, after] = runs.length === 1 || isText ? around : ["", isPercent ? "%" : ""];
  const [whole = "", ...rest] = digits.split(".");
  const afterPoint = rest.join(".");
  const decimals = afterPoint.split("E+")[0]!.replace(/[^0#]/g, "");
  let kind = isPercent ? NumberKind.PERCENT : NumberKind.FIXED;
  if (digits.includes("E+")) kind = NumberKind.SCIENTIFIC;
  else if (digits.includes("?/?")) kind = NumberKind.FRACTION;
  else if (digits === "General") kind = NumberKind.GENERAL;
  // Each comma at the end stands for thousands, whether a text names them or the metric's name does.
  const commas = countTrailingCommas(whole) + countTrailingCommas(afterPoint);
  return {
    kind: isText ? undefined : kind,
    before,
    after,
    decimals,
    hasOptionalDecimals: decimals.includes("#"),
    unit: 1000 ** commas,
    isGrouped: /[#\d][^.#\d]+[#\d]/.test(digits),
    exponentDigits: /E\+([0#?]*)/.exec(digits)?.[1]?.length ?? 0,
    denominatorLimit: 10 ** (/\/(\?{1,5})/.exec(digits)?.[1]?.length ?? 1),
    hasWholePart: digits.includes("# "),
  };
}

const withMinus = (section: Section): Section =>
  section.kind === undefined ? section : { ...section, before: `-${section.before}` };

/**
 * How a section writes negative values. It says in its own way that they are negative, unless only a colour sets it off
 * from the others: no text of the page gets its colour from a mask.
 */
function signed(section: Section, others: Section[]): Section {
  const textsOf = ({ before, after }: Section) => `${before}0${after}`.replace(/[\s%]/g, "");
  const texts = textsOf(section);
  return texts === "0" || others.some((other) => textsOf(other) === texts) ? withMinus(section) : section;
}

const CONDITION = /\[(<>|[<>]=?|=)(-?[\d.]+)\]/;
const COMPARISONS: Record<string, (value: number, bound: number) => boolean> = {
  "<": (value, bound) => value < bound,
  "<=": (value, bound) => value <= bound,
  ">": (value, bound) => value > bound,
  ">=": (value, bound) => value >= bound,
  "=": (value, bound) => value === bound,
  "<>": (value, bound) => value !== bound,
};

function compileChoices(texts: string[]): Rules["choices"] {
  const sections = texts.map((text) => compileSection(text, true));
  return sections.map((section, index) => {
    // Of three sections the second is for negative values, unless it says otherwise.
    const [, sign, bound] = CONDITION.exec(texts[index]!) ?? (index === 1 && texts[2] ? ["", "<", "0"] : []);
    const isBelowZero = sign?.[0] === "<" && sign !== "<>" && Number(bound) <= 0;
    const others = sections.filter((other) => other !== section);
    return {
      fits: (value) => !sign || COMPARISONS[sign]!(value, Number(bound)),
      positive: section,
      negative: isBelowZero ? signed(section, others) : withMinus(section),
    };
  });
}

/** A section that holds nothing, or only a colour. */
const EMPTY = /^(?:\s|\[[^\]]*\])*$/;

function compile(mask: string): Rules {
  const texts = mask.split(";");
  const [first = "", second = "", third = ""] = texts;
  const positive = compileSection(first, false);
  let negative = positive;
  if (EMPTY.test(second)) negative = withMinus(positive);
  else if (second !== first) negative = signed(compileSection(second, true), [positive]);
  return {
    positive,
    negative,
    zero: EMPTY.test(third) ? undefined : compileSection(third, true),
    date: compileDateMask(mask),
    choices: CONDITION.test(mask) ? compileChoices(texts) : undefined,
    exceedsRules: positive.kind === NumberKind.FIXED && /[<>=a-z]|,,/i.test(first.replace(CURRENCY_TAG, "$1")),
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

function countDecimals({ decimals }: Section, available: number): number {
  let count = 0;
  for (let n = 0; n < decimals.length; n++) if (decimals[n] === "0" || count < available) count++;
  return count;
}

/** The digits of a fixed or percent number. */
function writeDecimal(section: Section, value: unknown, size: number): string {
  let amount = size;
  if (section.kind === NumberKind.PERCENT) amount *= 100;
  if (section.unit > 1) amount /= section.unit;
  const decimals = section.hasOptionalDecimals
    ? countDecimals(section, getDecimalLength(String(amount === size ? value : amount)))
    : section.decimals.length;
  const text = amount.toFixed(Math.min(decimals, MAX_DECIMALS));
  const { DECIMALSEPARATOR, THOUSANDSEPARATOR } = locales.number;
  const point = text.indexOf(".");
  let whole = point < 0 ? text : text.slice(0, point);
  // From 10^21 on it is no run of digits.
  if (section.isGrouped && whole.length > 3 && amount < 1e21) whole = groupRun(whole, THOUSANDSEPARATOR);
  return point < 0 ? whole : whole + DECIMALSEPARATOR + text.slice(point + 1);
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

function writeFraction(section: Section, size: number): string {
  const whole = section.hasWholePart ? Math.floor(size) : 0;
  const amount = size - whole;
  const denominator = findDenominator(amount, section.denominatorLimit);
  const numerator = Math.round(amount * denominator);
  if (numerator === denominator) return String(whole + 1);
  if (!numerator) return String(whole);
  let divisor = denominator;
  for (let rest = numerator % divisor; rest; ) [divisor, rest] = [rest, divisor % rest];
  return `${whole ? `${whole} ` : ""}${numerator / divisor}/${denominator / divisor}`;
}

function writeScientific(section: Section, size: number): string {
  if (!size) return "0";
  const exponent = Math.floor(Math.log(size) / Math.LN10);
  const mantissa = (size / 10 ** exponent).toFixed(Math.min(section.decimals.length, MAX_DECIMALS));
  const digits = String(Math.abs(exponent)).padStart(section.exponentDigits, "0");
  return `${mantissa}E${exponent < 0 ? "-" : "+"}${digits}`;
}

function writeDigits(section: Section, value: unknown, size: number): string {
  switch (section.kind) {
    case undefined:
      return "";
    case NumberKind.GENERAL:
      return size.toFixed(2);
    case NumberKind.SCIENTIFIC:
      return writeScientific(section, size);
    case NumberKind.FRACTION:
      return writeFraction(section, size);
    default:
      return writeDecimal(section, value, size);
  }
}

const pairFor = (rules: Rules, value: number): Pair | undefined =>
  rules.choices ? rules.choices.find(({ fits }) => fits(value)) : rules;

/** What a mask multiplies such a value with, and the text that names it: 100 and "%", a millionth and "M" or nothing. */
export function unitOfMask(mask: string, value: number): { factor: number; name: string } {
  const section = pairFor(rulesOf(mask), value)?.positive;
  const factor = section ? (section.kind === NumberKind.PERCENT ? 100 : 1) / section.unit : 1;
  return { factor, name: factor === 1 ? "" : section!.after };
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
  if (rules.date) {
    const text = writeMoment(rules.date, number, value);
    return text === undefined ? value : (hasOutsideFormatter() && formatBySSF(mask, value)) || text;
  }
  if (!Number.isFinite(number)) return value;

  const outside = rules.exceedsRules && hasOutsideFormatter() && formatBySSF(mask, value);
  if (outside) return outside;
  const pair = pairFor(rules, number);
  if (!pair) return writePlainly(number);
  const section = number < 0 ? pair.negative : (!number && pair.zero) || pair.positive;
  return section.before + writeDigits(section, value, Math.abs(number)) + section.after;
}
