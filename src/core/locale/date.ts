/** Dates and times as people type them and the server sends them: reading, checking, comparing, writing. */
import { now, publish } from "../root";
import {
  asTyped,
  type DateField,
  type DateInfo,
  formatDateInfo,
  formatInteger,
  formatTimeInfo,
  type Pattern,
  patternOf,
  splitDate,
  splitTime,
  type TimeField,
  type TimeInfo,
  typedPattern,
} from "./dateFormats";
import { DTP } from "./exprCodes";
import { type DateTimeTable, locales } from "./locales";

export type { DateInfo, TimeInfo };

/** What a text holds of both; at least one is there. */
export interface DateTimeInfo {
  date?: DateInfo | null;
  time?: TimeInfo | null;
}

/** A date and time in one record, which serves as either. */
export type DateJson = Required<Omit<DateInfo & TimeInfo, "match">>;

/** A valid date or time within a longer text. */
export interface Formatted {
  match: string;
  formatted: string;
}

/** How many texts a memo holds before it starts anew. */
const MEMO_SIZE = 5000;
const MONTH_DAYS = [31, 28, 31, 30, 31, 30, 31, 31, 30, 31, 30, 31];

type Memo<Info> = Map<string, Info | null>;
type Memos<Info> = { CONTAINS: Memo<Info>; EQUALS: Memo<Info> };
const newMemos = <Info>(): Memos<Info> => ({ CONTAINS: new Map(), EQUALS: new Map() });

/** The names as one pattern, the first one that fits taken first. Without names nothing fits. */
const anyOf = (names: (string | undefined)[] = []) =>
  names
    .filter(Boolean)
    .map((name) => typedPattern(name!))
    .join("|") || "(?!)";

/** The table that the patterns and the memo were made from. */
let madeFrom: DateTimeTable | undefined;

/** The locale's table. When the server has replaced it, whatever was made from the former one starts anew. */
function currentTable(): DateTimeTable {
  const table = locales.datetime;
  if (table === madeFrom) return table;
  madeFrom = table;
  const { AM_NAME: am, PM_NAME: pm } = table;
  date.REGEXPS = {
    DATES: new Map(),
    TIMES: new Map(),
    MONTHNAME_FULL: anyOf(table.MONTHNAME_FULL),
    MONTHNAME_SHORT: anyOf(table.MONTHNAME_SHORT),
  };
  date.REGEXPSTR_AMPM = anyOf([am, pm, am?.toLowerCase(), pm?.toLowerCase()]);
  date.CACHE = { PARSEDATE: newMemos(), PARSETIME: newMemos() };
  return table;
}

function readDate(text: string, contains: boolean | undefined, format: string): DateInfo | null {
  const pattern = date._buildRegExp4DateFormat(format);
  const found = pattern && (contains ? pattern.reContains : pattern.reEquals).exec(text);
  if (!found) return null;
  const { yearIndex, monthIndex, dayIndex } = pattern;
  const info: DateInfo = { match: found[0] };
  if (yearIndex) info.year = date.fourDigitYear(found[yearIndex]!);
  if (monthIndex) info.month = date.numericMonth(found[monthIndex]!);
  if (dayIndex) info.day = Number(found[dayIndex]);
  return info;
}

function readTime(text: string, contains: boolean | undefined, format: string): TimeInfo | null {
  const pattern = date._buildRegExp4TimeFormat(format);
  const found = pattern && (contains ? pattern.reContains : pattern.reEquals).exec(text);
  if (!found) return null;
  const { hourIndex, minIndex, secIndex, ampmIndex } = pattern;
  const info: TimeInfo = { match: found[0] };
  if (hourIndex) info.hour = date.capitalHour(found[hourIndex]!, ampmIndex ? found[ampmIndex] : undefined);
  if (minIndex) info.min = Number(found[minIndex]);
  if (secIndex) info.sec = Number(found[secIndex]);
  return info;
}

/** Reads by the first format that fits, and by the locale's formats once for each text. */
function read<Info>(
  readOne: (text: string, contains: boolean | undefined, format: string) => Info | null,
  given: unknown,
  contains: boolean | undefined,
  format: string | undefined,
  memos: Memos<Info>,
  firstFormat: string,
  otherFormats: string[],
): Info | null {
  if (given == null) return null;
  const text = String(given).trim();
  if (format) return readOne(text, contains, format);
  const memo = contains ? memos.CONTAINS : memos.EQUALS;
  let info = memo.get(text);
  if (info !== undefined) return info;
  info = null;
  for (const one of [firstFormat, ...otherFormats]) if ((info = readOne(text, contains, one))) break;
  if (memo.size >= MEMO_SIZE) memo.clear();
  memo.set(text, info);
  return info;
}

/** Compares two records or texts: 0 for the same, -1 when the first is missing or unreadable, 1 when the second is. */
function compare<Info extends object>(
  a: Info | string | null | undefined,
  b: Info | string | null | undefined,
  parse: (text: string) => Info | null,
  difference: (a: Info, b: Info) => number,
): number {
  if (a === b || (a == null && b == null)) return 0;
  const first = typeof a === "string" ? parse(a) : a;
  if (!first) return -1;
  const second = typeof b === "string" ? parse(b) : b;
  return second ? difference(first, second) : 1;
}

type Checked<F, C> = F extends true ? (C extends true ? Formatted : string) | null : boolean;

/** The answer of a test: whether it is valid, or the formatted text, with the part that was read in contains mode. */
function checked<F, C>(valid: boolean, wantFormatted: F, write: () => string, contains?: C, match?: string) {
  let result: boolean | string | Formatted | null = valid;
  if (wantFormatted) result = valid ? write() : null;
  if (typeof result === "string" && contains) result = { match: match!, formatted: result };
  return result as Checked<F, C>;
}

const writeDate = (info?: DateInfo | null) => formatDateInfo(info, locales.datetime.DATEOUTPUTFORMAT);
const writeTime = (info?: TimeInfo | null) => formatTimeInfo(info, locales.datetime.TIMEOUTPUTFORMAT);

export const date = publish("zorvquib.date", {
  monthNumbers: { Jan: 1, Feb: 2, Mar: 3, Apr: 4, May: 5, Jun: 6, Jul: 7, Aug: 8, Sep: 9, Oct: 10, Nov: 11, Dec: 12 },
  /** Format → pattern, and the month names as patterns. */
  REGEXPS: {
    DATES: new Map<string, Pattern<DateField>>(),
    TIMES: new Map<string, Pattern<TimeField>>(),
    MONTHNAME_FULL: "",
    MONTHNAME_SHORT: "",
  },
  /** The names of the two halves of a day as a pattern. */
  REGEXPSTR_AMPM: "",
  /** Text → what was read from it, null for nothing. Callers share the records and don't change them. */
  CACHE: { PARSEDATE: newMemos<DateInfo>(), PARSETIME: newMemos<TimeInfo>() },

  now,
  formatDateInfo,
  formatTimeInfo,
  formatInteger,

  _buildRegExp4DateFormat(format?: string | null): Pattern<DateField> | null {
    if (!format) return null;
    currentTable();
    const { DATES, MONTHNAME_FULL, MONTHNAME_SHORT } = date.REGEXPS;
    let pattern = DATES.get(format);
    if (!pattern) {
      pattern = patternOf(format, splitDate(format), { MONTHNAME_FULL, MONTHNAME_SHORT }, true);
      DATES.set(format, pattern);
    }
    return pattern;
  },

  _buildRegExp4TimeFormat(format?: string | null): Pattern<TimeField> | null {
    if (!format) return null;
    currentTable();
    const { TIMES } = date.REGEXPS;
    let pattern = TIMES.get(format);
    if (!pattern) {
      pattern = patternOf(format, splitTime(format), { AMPM: date.REGEXPSTR_AMPM }, false);
      TIMES.set(format, pattern);
    }
    return pattern;
  },

  /** Reads a date: the whole text, or with `contains` its beginning; by the locale's formats unless one is given. */
  parseDate(text: unknown, contains?: boolean, format?: string): DateInfo | null {
    const { DATEOUTPUTFORMAT, DATEINPUTFORMATS = [] } = currentTable();
    return read(readDate, text, contains, format, date.CACHE.PARSEDATE, DATEOUTPUTFORMAT, DATEINPUTFORMATS);
  },

  /** Reads a time: the whole text, or with `contains` the first one in it. A zone is read and dropped. */
  parseTime(text: unknown, contains?: boolean, format?: string): TimeInfo | null {
    const { TIMEOUTPUTFORMAT, TIMEINPUTFORMATS = [] } = currentTable();
    return read(readTime, text, contains, format, date.CACHE.PARSETIME, TIMEOUTPUTFORMAT, TIMEINPUTFORMATS);
  },

  /** Reads a date at the beginning of the text and the rest as a time; either may be missing. */
  parseDateAndOrTime(text: unknown, dateFormat?: string, timeFormat?: string): DateTimeInfo | null {
    if (text == null) return null;
    const day = date.parseDate(text, true, dateFormat);
    const time = date.parseTime(String(text).replace(day?.match ?? "", ""), false, timeFormat);
    return day || time ? { date: day, time } : null;
  },

  /** Whether the text is a date on the calendar; with `wantFormatted` its text in the output format, or null. */
  isDate<F extends boolean = false, C extends boolean = false>(text: unknown, wantFormatted?: F, contains?: C) {
    const info = date.parseDate(text, contains);
    const valid = !!info && date.doesDateExist(info.month, info.day, info.year);
    return checked(valid, wantFormatted as F, () => writeDate(info), contains as C, info?.match);
  },

  /** Whether the text is a time on the clock; with `wantFormatted` its text in the output format, or null. */
  isTime<F extends boolean = false, C extends boolean = false>(text: unknown, wantFormatted?: F, contains?: C) {
    const info = date.parseTime(text, contains);
    const valid = !!info && date.doesTimeExist(info.hour, info.min, info.sec);
    return checked(valid, wantFormatted as F, () => writeTime(info), contains as C, info?.match);
  },

  /** Whether the text is a date followed by a time, both valid. */
  isDateTime<F extends boolean = false>(text: unknown, wantFormatted?: F) {
    const { date: day, time } = date.parseDateAndOrTime(text) ?? {};
    const valid =
      !!day &&
      !!time &&
      date.doesDateExist(day.month, day.day, day.year) &&
      date.doesTimeExist(time.hour, time.min, time.sec);
    return checked(valid, wantFormatted as F, () => `${writeDate(day)} ${writeTime(time)}`);
  },

  isDateAndOrTime<F extends boolean = false>(text: unknown, wantFormatted?: F): Checked<F, false> {
    return date.isDateTime(text, wantFormatted) || date.isDate(text, wantFormatted) || date.isTime(text, wantFormatted);
  },

  /** A date, a time or both as one text in the output formats. A data type for one of them leaves the other out. */
  formatDateAndOrTime({ date: day, time }: DateTimeInfo, dtp?: number | null): string {
    if (dtp === DTP.DATE && day) return writeDate(day);
    if (dtp === DTP.TIME && time) return writeTime(time);
    return [writeDate(day), writeTime(time)].filter(Boolean).join(" ");
  },

  /**
   * -1 when the value lies before `min`, 1 when it lies after `max`, otherwise 0. Times count on the same day only; a
   * value or limit without a date is never out of range.
   */
  inDateTimeRange(value: unknown, min?: unknown, max?: unknown): number {
    const given = date.parseDateAndOrTime(value);
    if (!given?.date) return 0;
    const beyond = (limit: unknown, side: number) => {
      const bound = date.parseDateAndOrTime(limit);
      if (!bound?.date) return false;
      let order = date.compareDate(given.date, bound.date);
      if (!order && given.time && bound.time) order = date.compareTime(given.time, bound.time);
      return order * side > 0;
    };
    if (beyond(min, -1)) return -1;
    return beyond(max, 1) ? 1 : 0;
  },

  compareDate(a?: DateInfo | string | null, b?: DateInfo | string | null): number {
    return compare(a, b, date.parseDate, (first, second) => {
      const { year = 0, month = 0, day = 0 } = second;
      return (first.year ?? 0) - year || (first.month ?? 0) - month || (first.day ?? 0) - day;
    });
  },

  compareTime(a?: TimeInfo | string | null, b?: TimeInfo | string | null): number {
    return compare(a, b, date.parseTime, (first, second) => {
      const { hour = 0, min = 0, sec = 0 } = second;
      return (first.hour ?? 0) - hour || (first.min ?? 0) - min || (first.sec ?? 0) - sec;
    });
  },

  /** Compares combined records, or texts that are each read both as a date and as a time. */
  compareDateTime(a?: (DateInfo & TimeInfo) | string | null, b?: (DateInfo & TimeInfo) | string | null): number {
    return date.compareDate(a, b) || date.compareTime(a, b);
  },

  compareDateAndOrTime(a?: DateTimeInfo | string | null, b?: DateTimeInfo | string | null): number {
    return compare(
      a,
      b,
      date.parseDateAndOrTime,
      (first, second) => date.compareDate(first.date, second.date) || date.compareTime(first.time, second.time),
    );
  },

  doesDateExist(month?: number | string, day?: number | string, year?: number | string): boolean {
    return !!Number(year) && Number(day) >= 1 && Number(day) <= date.getDaysOfMonth(Number(year), Number(month));
  },

  doesTimeExist(hour?: number | string, min?: number | string, sec?: number | string): boolean {
    const within = (value: unknown, end: number) => {
      const whole = Number.parseInt(String(value), 10);
      return whole >= 0 && whole < end;
    };
    return within(hour, 24) && within(min, 60) && (!sec || within(sec, 60));
  },

  /** Places the years 0 to 99 around the locale's pivot: up to it in the 2000s, the others in the 1900s. */
  fourDigitYear(given: number | string): number {
    const year = Math.trunc(Number.parseFloat(given as string));
    // What is no number comes back as it is.
    if (Number.isNaN(year)) return given as number;
    if (year < 0 || year > 99) return year;
    const pivot = Number.parseInt(locales.datetime.TWODIGITYEARSTART, 10) % 100 || 0;
    return year + (year > pivot ? 1900 : 2000);
  },

  /** The number of a month given in digits or by its short or full name; 0 for a name that no month has. */
  numericMonth(month: number | string): number {
    if (!Number.isNaN(Number(month))) return Math.trunc(Number(month));
    const { MONTHNAME_SHORT: short = [], MONTHNAME_FULL: full = [] } = locales.datetime;
    return short.indexOf(month as string) + 1 || full.indexOf(month as string) + 1;
  },

  /** The hour from 0 to 23 that an hour and its AM or PM marker mean. */
  capitalHour(text: number | string, marker?: string): number {
    const hour = Number.parseInt(text as string, 10);
    if (!marker) return hour;
    const given = asTyped(marker).toLowerCase();
    const means = (name: string | undefined, letters: string) =>
      given.includes(letters) || (!!name && given.includes(asTyped(name).toLowerCase()));
    if (means(locales.datetime.AM_NAME, "am")) return hour % 12;
    return means(locales.datetime.PM_NAME, "pm") ? 12 + (hour % 12) : hour;
  },

  /** The current local time as a short stamp, the same in every locale: "3-7-2024 30507 PM". */
  getTimeStamp(): string {
    const current = date.getDateJson(now());
    const half = current.hour < 12 ? "AM" : "PM";
    return `${formatDateInfo(current, "M-d-yyyy")} ${formatTimeInfo(current, "hmmss")} ${half}`;
  },

  getFirstDateOfMonth: (year: number, month: number): Date => new Date(year, month - 1, 1),

  /** A local date and time; missing parts are those of 1 January 1900, 00:00:00. */
  getDateObject(year?: number, month?: number, day?: number, hour?: number, min?: number, sec?: number): Date {
    return new Date(year || 1900, (month || 1) - 1, day || 1, hour || 0, min || 0, sec || 0);
  },

  getDateFromDateInfo({ date: day, time }: DateTimeInfo): Date {
    return date.getDateObject(day?.year, day?.month, day?.day, time?.hour, time?.min, time?.sec);
  },

  /** The parts of a local date and time, given as such or in milliseconds. */
  getDateJson(when: Date | number): DateJson {
    const local = typeof when === "number" ? new Date(when) : when;
    return {
      year: local.getFullYear(),
      month: local.getMonth() + 1,
      day: local.getDate(),
      hour: local.getHours(),
      min: local.getMinutes(),
      sec: local.getSeconds(),
    };
  },

  isLeapYear: (year: number): boolean => year % 400 === 0 || (year % 4 === 0 && year % 100 !== 0),

  /** 0 for a month that there isn't. */
  getDaysOfMonth(year: number, month: number): number {
    return month === 2 && date.isLeapYear(year) ? 29 : (MONTH_DAYS[month - 1] ?? 0);
  },

  getPreMonth: (year: number, month: number) => (month === 1 ? { y: year - 1, m: 12 } : { y: year, m: month - 1 }),
  getNextMonth: (year: number, month: number) => (month === 12 ? { y: year + 1, m: 1 } : { y: year, m: month + 1 }),
});

/** Reads a value of that data type. Where points part its numbers, a time also reads as a date. */
export function readWhen(text: unknown, dtp: unknown): DateTimeInfo | null {
  const time = Number(dtp) === DTP.TIME ? date.parseTime(text) : null;
  return time ? { date: null, time } : date.parseDateAndOrTime(text);
}
