/** The server writes and reads numbers, dates and times as the language of the phone does that asks it. */
import { DTP } from "../../src/core/locale/exprCodes";

let reader = { locale: "en-US" };

/** From now on this phone asks. Its language may change. */
export function speakTo(phone: { locale: string }): void {
  reader = phone;
}

/** The English text of a number, with a point and perhaps commas: some languages part thousands by blanks. */
export function toEnglish(text: string): string {
  const [, decimal] = new Intl.NumberFormat(reader.locale, { numberingSystem: "latn" }).format(1.5);
  return text.replace(/[.,'’\s]/g, (sign) => (sign === decimal ? "." : ","));
}

/** The number of an English text, perhaps with a percent sign. */
export const parseNumber = (text: string): number => Number(text.replace(/[%,]/g, ""));

const formats = new Map<string, (value: number) => string>();

/** Writes a number by its mask, such as "#,##0.00", "$#,##0", "0.0%" or, in millions, "#,##0.0,,". */
export function formatNumber(value: number, mask: string): string {
  const key = mask + reader.locale;
  let format = formats.get(key);
  if (!format) {
    const [, before = "", digits = "", commas = "", after = ""] = /^([^#0]*)([#0.,]*?)(,*)(?![#0.,])(.*)$/.exec(mask)!;
    const decimals = digits.split(".")[1] ?? "";
    const { format: write } = new Intl.NumberFormat(reader.locale, {
      useGrouping: digits.includes(","),
      // No "-0".
      signDisplay: "negative",
      minimumFractionDigits: decimals.replaceAll("#", "").length,
      maximumFractionDigits: decimals.length,
    });
    const factor = (after.includes("%") ? 100 : 1) / 1000 ** commas.length;
    formats.set(key, (format = (number) => before + write(number * factor) + after));
  }
  return format(value);
}

/** What a text of that data type consists of. */
function partsOf(when: Date, type: unknown, locale: string): Intl.DateTimeFormatPart[] {
  const day = new Intl.DateTimeFormat(locale, { dateStyle: "short" }).formatToParts(when);
  const year = { type: "year", value: `${when.getFullYear()}` } as const;
  const time = new Intl.DateTimeFormat(locale, { timeStyle: "medium" }).formatToParts(when);
  return [
    ...(type === DTP.TIME ? [] : day.map((part) => (part.type === "year" ? year : part))),
    ...(type === DTP.TIMESTAMP ? [{ type: "literal", value: " " } as const] : []),
    ...(type === DTP.DATE ? [] : time),
  ];
}

const NUMBERS = ["year", "month", "day", "hour", "minute", "second"] as const;

/** Writes a date, a time or both in another language; other texts stay. */
function translate(text: string, type: unknown, from: string, to: string): string {
  const isOne = type === DTP.DATE || type === DTP.TIME || type === DTP.TIMESTAMP;
  if (!isOne || !text || from === to) return text;
  const afternoon = partsOf(new Date(2000, 0, 1, 15), type, from);
  const order = afternoon.map((part) => part.type).filter((part) => NUMBERS.includes(part as "year"));
  const numbers = text.match(/\d+/g) ?? [];
  const half = afternoon.find((part) => part.type === "dayPeriod")?.value;
  const [year = 2000, month = 1, day = 1, hour = 0, ...rest] = NUMBERS.map((name) => {
    const at = order.indexOf(name);
    return at < 0 ? undefined : Number(numbers[at]);
  });
  const isLater = half && (text.includes(half) || text.includes("PM"));
  const hours = half ? (hour % 12) + (isLater ? 12 : 0) : hour;
  const parts = partsOf(new Date(year, month - 1, day, hours, ...(rest as number[]).map((one) => one ?? 0)), type, to);
  // No keyboard has the special blanks.
  return parts.map(({ value }) => value.replace(/\s/g, " ")).join("");
}

/** Dates and times of the samples are English texts. */
export const writeWhen = (text: string, type: unknown): string => translate(text, type, "en-US", reader.locale);
export const readWhen = (text: string, type: unknown): string => translate(text, type, reader.locale, "en-US");
