/** Days on the calendar, free of the page. Months count from 1. */
import { type DateInfo, date } from "../../core/locale/date";
import { locales } from "../../core/locale/locales";

export interface Day {
  day: number;
  month: number;
  year: number;
}

/** A day of the six weeks that show a month; `m` is -1 before the month, 1 after it. */
export interface ShownDay extends Day {
  m: -1 | 0 | 1;
}

export const isSameDay = (a: Day, b: Day): boolean => a.day === b.day && a.month === b.month && a.year === b.year;

/** The day that lies so many days from the given one. */
function addDays({ day, month, year }: Day, count: number): Day {
  const { year: y, month: m, day: d } = date.getDateJson(new Date(year, month - 1, day + count));
  return { day: d, month: m, year: y };
}

/** Every day from one to the other, both included, in that order. */
export function daysBetween(from: Day, to: Day): Day[] {
  const step = date.compareDate(from, to) > 0 ? -1 : 1;
  const days = [from];
  for (let at = from; !isSameDay(at, to); ) days.push((at = addDays(at, step)));
  return days;
}

/** The columns before the 1st, where `firstDay` is the first column's weekday: 1 for Sunday. */
const leadingDays = (month: number, year: number, firstDay: number): number =>
  (new Date(year, month - 1, 1).getDay() - firstDay + 8) % 7;

/** The six weeks that show a month. */
export function weeksOf(month: number, year: number, firstDay: number): ShownDay[] {
  const before = leadingDays(month, year, firstDay);
  const length = date.getDaysOfMonth(year, month);
  const first = { day: 1, month, year };
  return Array.from({ length: 42 }, (_, index) => ({
    ...addDays(first, index - before),
    m: index < before ? -1 : index < before + length ? 0 : 1,
  }));
}

/** The day as text, in the locale's form unless another is given. */
export const formatDay = (day: DateInfo, format = locales.datetime.DATEOUTPUTFORMAT): string =>
  date.formatDateInfo(day, format) ?? "";

/** -1 before the first day allowed, 1 after the last one, 0 between them. Either may be missing. */
export const daySide = (day: Day, min?: string | null, max?: string | null): number =>
  date.inDateTimeRange(formatDay(day), min || null, max || null);

export function today(): Day {
  const { day, month, year } = date.getDateJson(date.now());
  return { day, month, year };
}
