/**
 * Dates, times and durations written by spreadsheet-style masks, as "m/d/yy h:mm AM/PM" or "[h]:mm". The formats that
 * people type dates in are those of `date`.
 */
import { locales } from "./locales";

const DAY_SECONDS = 86_400;

/** Writes one field of a moment. `seconds` are all those that passed: since midnight where the value is a date text. */
type Field = (moment: Date, seconds: number) => string | number | undefined;

/** A mask taken apart: texts and fields. */
export interface DateMask {
  pieces: (string | Field)[];
  /** A mask of days and times alone may tell how long something took, which can be less than nothing. */
  isDuration: boolean;
}

/** What holds no placeholder: texts, and brackets but for those of elapsed times. */
const LITERALS = /"[^"]*"|\\.|\[(?!(?:h+|m+|s+)\])[^\]]*\]/g;
/** Texts, elapsed times, other brackets, further sections, placeholders, and single characters. */
const PIECES = /"([^"]*)"|\\(.)|\[(h+|m+|s+)\]|\[[^\]]*\]|;.*|(AM\/PM|y+|m+|M+|d+|h+|H+|s+)|(.)/gs;

/** A run of one letter gives the number as it is. */
const pad = (run: string, number: number): string | number => (run.length > 1 && number < 10 ? `0${number}` : number);

/** Three letters of the day's name, or all of it where other days begin alike. */
function shortDay(day: number): string {
  const { dayNames } = locales.datetime;
  const short = dayNames[day]?.slice(0, 3) ?? "";
  return dayNames.filter((name) => name.startsWith(short)).length > 1 ? dayNames[day]! : short;
}

const UNITS: Record<string, number> = { h: 3600, m: 60, s: 1 };

/** All hours, minutes or seconds that passed. */
function elapsedField(run: string): Field {
  const unit = UNITS[run[0]!]!;
  return (_, seconds) => pad(run, Math.floor(seconds / unit));
}

function fieldOf(run: string, has12Hours: boolean): Field {
  const { length } = run;
  switch (run[0]!.toLowerCase()) {
    case "a":
      return (moment) => (moment.getUTCHours() < 12 ? "AM" : "PM");
    case "y":
      return (moment) => (length === 2 ? String(moment.getUTCFullYear()).slice(-2) : moment.getUTCFullYear());
    case "m":
      if (length < 3) return (moment) => pad(run, moment.getUTCMonth() + 1);
      return (moment) => locales.datetime[length > 3 ? "MONTHNAME_FULL" : "MONTHNAME_SHORT"][moment.getUTCMonth()];
    case "d":
      if (length < 3) return (moment) => pad(run, moment.getUTCDate());
      return (moment) => (length > 3 ? locales.datetime.dayNames[moment.getUTCDay()] : shortDay(moment.getUTCDay()));
    case "h":
      return (moment) => pad(run, moment.getUTCHours() % (has12Hours ? 12 : 24));
    default:
      return (moment) => pad(run, moment.getUTCSeconds());
  }
}

const minutesField =
  (run: string): Field =>
  (moment) =>
    pad(run, moment.getUTCMinutes());

/** Nothing when it is the mask of a number. */
export function compileDateMask(mask: string): DateMask | undefined {
  if (!/[mydhs]/.test(mask.replace(LITERALS, ""))) return undefined;
  const found = [...mask.matchAll(PIECES)];
  const runs = found.flatMap(([, , , elapsed, run]) => elapsed ?? run ?? []);
  const has12Hours = runs.includes("AM/PM");
  let isDuration = true;
  let at = -1;
  const pieces = found.map(([, quoted, escaped, elapsed, run, single]) => {
    if (elapsed || run) at++;
    if (elapsed) return elapsedField(elapsed);
    if (!run) return quoted ?? escaped ?? single ?? "";
    // Behind hours or before seconds an "m" is about minutes.
    if (/^mm?$/i.test(run) && (/^h/i.test(runs[at - 1] ?? "") || runs[at + 1]?.[0] === "s")) return minutesField(run);
    if (!/^(?:h|s|dd?$)/i.test(run)) isDuration = false;
    return fieldOf(run, has12Hours);
  });
  return { pieces, isDuration };
}

/**
 * Writes a spreadsheet date (a count of days, with the time as its fraction) or, where that is no number, a date text.
 * Nothing when the text is no date.
 */
export function writeMoment({ pieces, isDuration }: DateMask, serial: number, value: unknown): string | undefined {
  const isNegative = isDuration && serial < 0;
  let seconds: number;
  // Its UTC fields hold the local date and time, so that no change of the clocks shifts them.
  let moment: Date;
  if (Number.isFinite(serial)) {
    // Rounded to the second: the fractions are seldom exact.
    seconds = Math.round((isNegative ? -serial : serial) * DAY_SECONDS);
    // From the serial 59 on, spreadsheets count a day that 1900 didn't have.
    moment = new Date(Date.UTC(1900, 0, serial < 59 ? 0 : -1) + seconds * 1000);
  } else {
    const text = String(value ?? "");
    // A date alone would be read as midnight in UTC: the day before, west of Greenwich.
    const local = new Date(/^\d{4}-\d\d-\d\d$/.test(text) ? `${text}T00:00` : text);
    moment = new Date(local.getTime() - local.getTimezoneOffset() * 60_000);
    seconds = (moment.getUTCHours() * 60 + moment.getUTCMinutes()) * 60 + moment.getUTCSeconds();
  }
  if (Number.isNaN(moment.getTime())) return undefined;
  let text = isNegative && seconds ? "-" : "";
  for (const piece of pieces) text += typeof piece === "string" ? piece : (piece(moment, seconds) ?? "");
  return text;
}
