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

/** The members of a condition's constant, in the order of the text's fields. */
const MEMBERS = ["dyt", "ddo", "dmo", "dm", "dd", "dw", "dow", "v", "dh", "dmi", "ds"] as const;

/** A constant that moves with the calendar: `v` is the date that it makes now. */
export type DynamicConstant = { isDyn?: unknown; v?: string | null } & {
  [M in Exclude<(typeof MEMBERS)[number], "v">]?: number | string;
};

/** The text of a constant, null for one that stays. */
export function writeDynamicConstant(constant: DynamicConstant): string | null {
  if (!constant.isDyn) return null;
  return ["isDyn", ...MEMBERS.map((name) => constant[name] ?? (name === "v" ? "" : 0))].join(SEPARATOR);
}

export function readDynamicConstant(text: string): DynamicConstant {
  const [, ...fields] = text.split(SEPARATOR);
  const read = (name: string, field = "") => (name === "v" ? field : Number(field) || 0);
  return { isDyn: true, ...Object.fromEntries(MEMBERS.map((name, index) => [name, read(name, fields[index])])) };
}
