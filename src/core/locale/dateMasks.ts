/**
 * Dates and times written by spreadsheet-style masks, as "m/d/yy h:mm AM/PM". Each placeholder is written once, where it
 * first stands. The formats that people type dates in are those of `date`.
 */
import { locales } from "./locales";

/** Quoted texts and bracketed parts (colours, conditions, currency tags): nothing in them is a placeholder. */
export const LITERALS = /"[^"]*"|\[[^\]]*\]/g;

const DAY = 86_400_000;
const HOUR = 3_600_000;
/** Spreadsheet dates are rounded to the second: their fractions are seldom exact. */
const HALF_SECOND = 500;

export const isDateMask = (mask: string): boolean => /[mydhs]/.test(mask.replace(LITERALS, ""));

/**
 * The moment that a date text or a spreadsheet date (a count of days, with the time as its fraction) stands for. Its
 * UTC fields hold the local date and time, so that no change of the clocks shifts them.
 */
export function readMoment(value: unknown, number: number): Date | undefined {
  let time: number;
  if (Number.isFinite(number)) {
    // From the serial 59 on, spreadsheets count a day that 1900 didn't have.
    const days = Math.floor(number) - (number < 59 ? 1 : 2);
    time = Date.UTC(1900, 0, 1) + (days + number - Math.floor(number)) * DAY + HALF_SECOND;
  } else {
    const text = String(value ?? "");
    // A date alone would be read as midnight in UTC: the day before, west of Greenwich.
    const local = new Date(/^\d{4}-\d\d-\d\d$/.test(text) ? `${text}T00:00` : text);
    time = local.getTime() - local.getTimezoneOffset() * 60_000;
  }
  return Number.isNaN(time) ? undefined : new Date(time);
}

const pad = (run: string, number: number) => String(number).padStart(run.length > 1 ? 2 : 1, "0");

function writeMonth(text: string, month: number): string {
  const { MONTHNAME_FULL, MONTHNAME_SHORT } = locales.datetime;
  if (text.includes("mmmm")) return text.replace("mmmm", () => MONTHNAME_FULL[month]!);
  if (text.includes("mmm")) return text.replace("mmm", () => MONTHNAME_SHORT[month]!.slice(0, 3));
  return text.replace(/m+|M+/, (run) => pad(run, month + 1));
}

/** `serial` is the spreadsheet date that the moment was read from, if it was one. */
export function writeMoment(mask: string, moment: Date, serial: number): string {
  // Texts that are final stand aside, so that their letters aren't taken for placeholders.
  const kept: string[] = [];
  const keep = (text: string) => String.fromCharCode(0xe000 + kept.push(text) - 1);
  let hour = moment.getUTCHours();
  const text = mask
    // The colon before the minutes may be quoted. Of brackets only elapsed times count, of sections the first.
    .replace(/"([^"]*)"|\[(?![hms]+\])[^\]]*\]|;.*$/gs, (_, quoted = "") => (quoted === ":" ? quoted : keep(quoted)))
    .replace(/y+/, (run) => {
      const year = String(moment.getUTCFullYear());
      return run.length === 2 ? year.slice(-2) : year;
    })
    .replace(/^\[h\]/, () => String(Number.isFinite(serial) ? Math.trunc((serial * DAY + HALF_SECOND) / HOUR) : hour))
    .replace(":mm", () => `:${pad("mm", moment.getUTCMinutes())}`)
    .replace("AM/PM", () => {
      if (hour < 12) return keep("AM");
      hour -= 12;
      return keep("PM");
    })
    .replace(/d+/, (run) => pad(run, moment.getUTCDate()))
    .replace(/h+|H/, (run) => pad(run, hour))
    .replace(/s+/, (run) => pad(run, moment.getUTCSeconds()));
  return writeMonth(text, moment.getUTCMonth()).replace(
    /[\ue000-\uf8ff]/g,
    (mark) => kept[mark.charCodeAt(0) - 0xe000] ?? mark,
  );
}
