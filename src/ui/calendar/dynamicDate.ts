/** A date that moves with the calendar: today, so many days and months before or after. It travels as a text. */
import { date } from "../../core/locale/date";
import type { Day } from "./days";

/** What the date counts from: nothing, or the current day. */
export const NO_BASE = 0;
export const TODAY = 3;

export interface DynamicDate {
  days: number;
  months: number;
}

const SEPARATOR = "::";

/** Twelve fields: a mark, the base, both offsets, four that nobody fills, the date that it makes now, and the time. */
export function writeDynamicDate(
  { days, months }: DynamicDate,
  value: string,
  time: { hour: number; min: number; sec: number },
): string {
  return ["isDyn", TODAY, days, months, 0, 0, 0, 0, value, time.hour, time.min, time.sec].join(SEPARATOR);
}

export function readDynamicDate(text: string | null | undefined): DynamicDate {
  const [, , days, months] = (text ?? "").split(SEPARATOR);
  return { days: Number.parseInt(days!, 10) || 0, months: Number.parseInt(months!, 10) || 0 };
}

/** The months count first; a day that its month hasn't runs on into the next. */
export function resolveDynamicDate({ days, months }: DynamicDate): Day {
  const now = new Date(date.now());
  now.setMonth(now.getMonth() + months);
  now.setDate(now.getDate() + days);
  const { day, month, year } = date.getDateJson(now);
  return { day, month, year };
}
