/** Serial days: dates that arrive as the number of days since 30 December 1899. */
import { date } from "../core/locale/date";
import { DTP } from "../core/locale/exprCodes";
import { locales } from "../core/locale/locales";

/** The serial day of 1 January 1970. */
const EPOCH = 25569;
const DAY = 86_400_000;
const DAY_SECONDS = DAY / 1000;

/** Local midnight of the day, whatever its fraction. */
export function convertRawValueToMilliseconds(day: number | string): number {
  const date = new Date(Math.floor(Number(day) - EPOCH) * DAY);
  return new Date(date.getUTCFullYear(), date.getUTCMonth(), date.getUTCDate()).getTime();
}

/**
 * The day as a text of that data type in the locale's form. Its fraction is the time of day, also where clocks change between
 * midnight and then.
 */
export function writeDay(day: number | string | null | undefined, dtp: number): string {
  if (day == null || day === "") return "";
  const seconds = Math.round(Number(day) * DAY_SECONDS);
  const time = { hour: Math.trunc(seconds / 3600) % 24, min: Math.trunc(seconds / 60) % 60, sec: seconds % 60 };
  const parts = date.getDateJson(convertRawValueToMilliseconds(seconds / DAY_SECONDS));
  const hasTime = dtp === DTP.TIMESTAMP || dtp === DTP.TIME;
  return date.formatDateAndOrTime({ date: parts, time: hasTime ? time : null }, dtp);
}

/** The date that a text stands for; a text that is no serial day has none. */
function dateOf(text: string): Date | undefined {
  const day = String(text).trim() === "" ? Number.NaN : Number(text);
  const date = new Date(convertRawValueToMilliseconds(day));
  return Number.isNaN(date.getTime()) ? undefined : date;
}

const shortYear = (date: Date) => String(date.getFullYear()).slice(2);

/** "January 5, 2023", or "Jan-5-23". Other texts come back as they are. */
export function getFormattedDate(text: string, isLong?: unknown): string {
  const date = dateOf(text);
  if (!date) return text;
  const { MONTHNAME_FULL, MONTHNAME_SHORT } = locales.datetime;
  const month = date.getMonth();
  return isLong
    ? `${MONTHNAME_FULL[month]} ${date.getDate()}, ${date.getFullYear()}`
    : `${MONTHNAME_SHORT[month]}-${date.getDate()}-${shortYear(date)}`;
}

/** The date of a label, of which the next label says only what has changed. */
export interface DateRecord {
  month: string | number;
  day: number;
  year: string | number;
}

/** "Jan 5 23", "Feb 2" or "12", by what differs from the label before. Fills the record. */
export function getFormattedDateLabel(text: string, record: DateRecord, before?: DateRecord): string {
  const date = dateOf(text);
  if (!date) return text;
  record.month = locales.datetime.MONTHNAME_SHORT[date.getMonth()]!;
  record.day = date.getDate();
  record.year = shortYear(date);
  const { month, day, year } = record;
  if (year !== before?.year) return `${month} ${day} ${year}`;
  return month === before.month ? String(day) : `${month} ${day}`;
}
