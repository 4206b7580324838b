/*
 * Pins down how the date module reads, checks, compares and writes dates and times. The module
 * takes its formats and names from locales.datetime, which the tests share, so the hooks put a
 * copy of the English table there before each test and the original back afterwards. Reading and
 * validity are separate steps: the first two tables give a text, the parts read from it, and
 * whether those parts exist on the calendar or clock.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { date } from "./date";
import { locales } from "./locales";

const english = locales.datetime;
/**
 * Sets a new object because the module notices a change by identity; altering a member in place
 * would leave the former patterns and memos in use. The changes start from the English table, so a
 * second call in one test drops those of the first.
 */
const use = (changes: Partial<typeof english>) => {
  locales.datetime = { ...english, ...changes };
};
beforeEach(() => use({}));
afterEach(() => {
  locales.datetime = english;
});

/** A record as year-month-day or hour:minute:second. */
const ymd = (info?: { year?: number; month?: number; day?: number } | null) =>
  info && [info.year, info.month, info.day].join("-");
/**
 * A missing part joins as empty text, so a time without seconds ends in a colon. Null stays null.
 */
const hms = (info?: { hour?: number; min?: number; sec?: number } | null) =>
  info && [info.hour, info.min, info.sec].join(":");

// A record may come back for a date that doesn't exist: 13/1/2024 is read as month 13, which has 0
// days. Years 29 and 30 mark the two sides of the pivot, 2029 and 1930.
test.each([
  ["1/2/2024", "2024-1-2", true],
  [" 1/2/24 ", "2024-1-2", true],
  ["1/2/29", "2029-1-2", true],
  ["1/2/30", "1930-1-2", true],
  ["Jan 5, 24", "2024-1-5", true],
  ["jan 5, 24", null, false],
  ["13/1/2024", "2024-13-1", false],
  ["2/29/2023", "2023-2-29", false],
  ["2/29/2000", "2000-2-29", true],
  ["2/29/1900", "1900-2-29", false],
  ["1/2/2024 and more", null, false],
  ["", null, false],
  [null, null, false],
])("the date %j", (text, expected, exists) => {
  expect(ymd(date.parseDate(text))).toBe(expected);
  expect(date.isDate(text)).toBe(exists);
});

// With a marker the hour is taken modulo 12, and PM adds 12: 12 AM gives 0, 12 pm gives 12, and 13
// PM gives 1 + 12 = 13. Hour 24 is read but lies outside 0 to 23.
test.each([
  ["12:00 AM", "0:0:", true],
  ["12:30 pm", "12:30:", true],
  ["13:00", "13:0:", true],
  ["13:00 PM", "13:0:", true],
  ["1:05:07 PM EST", "13:5:7", true],
  ["24:00", "24:0:", false],
  ["10:60", "10:60:", false],
  ["ten", null, false],
])("the time %j", (text, expected, exists) => {
  expect(hms(date.parseTime(text))).toBe(expected);
  expect(date.isTime(text)).toBe(exists);
});

test("a date comes first, and the rest must be a time", () => {
  const read = (text: string) => {
    const both = date.parseDateAndOrTime(text);
    return both && [ymd(both.date), hms(both.time)];
  };
  expect(read("1/2/2024 10:00 AM")).toEqual(["2024-1-2", "10:0:"]);
  // The rest after the date is no time, yet the date is still returned.
  expect(read("1/2/2024 tomorrow")).toEqual(["2024-1-2", null]);
  expect(read("10:15")).toEqual([null, "10:15:"]);
  // The date is sought only at the beginning, and the whole text is no time either, so nothing is
  // read.
  expect(read("10:00 AM 1/2/2024")).toBeNull();
  expect(date.parseTime("at 10:15 sharp", true)).toMatchObject({ match: "10:15", hour: 10, min: 15 });
});

test("valid texts come back in the output format", () => {
  expect(date.isDateTime("1/2/24 13:05", true)).toBe("1/2/2024 1:05:00 PM");
  expect(date.isDateTime("1/2/24 25:05", true)).toBeNull();
  // The text is tried as date with time, then as date, then as time, and the first valid form is
  // written.
  expect(date.isDateAndOrTime("  1/2/24 ", true)).toBe("1/2/2024");
  expect(date.isDateAndOrTime("0:05", true)).toBe("12:05:00 AM");
  expect(date.isDateAndOrTime("2/30/24")).toBe(false);
  expect(date.isDate("1/2/24, by noon", true, true)).toEqual({ match: "1/2/24", formatted: "1/2/2024" });
});

test("each text is read once for each way of reading, and a given format is always heeded", () => {
  // The same object is expected, not just an equal one: texts are trimmed before the memo is
  // asked.
  expect(date.parseDate("3/4/2024")).toBe(date.parseDate(" 3/4/2024"));
  // Reading with contains has its own memo, since the same text can give another result there.
  expect(date.parseDate("3/4/2024", true)).not.toBe(date.parseDate("3/4/2024"));
  // A given format bypasses the memo both ways, so the next line still gets month 3.
  expect(ymd(date.parseDate("3/4/2024", false, "d/M/yyyy"))).toBe("2024-4-3");
  expect(ymd(date.parseDate("3/4/2024"))).toBe("2024-3-4");
  // Failures are remembered too. The memo is emptied whenever it holds 5000 texts, so these and
  // the one date before them leave 2001.
  for (let n = 0; n < 12_000; n++) date.parseDate(`no date ${n}`);
  expect(date.CACHE.PARSEDATE.EQUALS.size).toBeLessThan(10_000);
});

test("another locale table is followed at once", () => {
  // This fills the memo, so the same text further down shows that the new table also discards
  // earlier results.
  expect(ymd(date.parseDate("1/2/2024"))).toBe("2024-1-2");
  expect(date.parseTime("1:05 nachm.")).toBeNull();
  const MONTHNAME_SHORT = [...english.MONTHNAME_SHORT];
  MONTHNAME_SHORT[0] = "janv.";
  MONTHNAME_SHORT[8] = "Sept";
  use({ DATEOUTPUTFORMAT: "d/M/yyyy", MONTHNAME_SHORT, AM_NAME: "vorm.", PM_NAME: "Nachm." });
  expect(ymd(date.parseDate("1/2/2024"))).toBe("2024-2-1");
  // The names are texts, not patterns, and may be long.
  expect(ymd(date.parseDate("janv. 5, 24"))).toBe("2024-1-5");
  expect(date.parseDate("janvi 5, 24")).toBeNull();
  expect(date.isDate("Sept 5, 24")).toBe(true);
  const time = date.formatTimeInfo({ hour: 13, min: 5 }, "h:mm a");
  expect(time).toBe("1:05 Nachm.");
  expect(hms(date.parseTime(time))).toBe("13:5:");
  // The lower-case form of each marker is accepted beside the table's own spelling.
  expect(hms(date.parseTime("1:05 nachm."))).toBe("13:5:");
  // No keyboard has the special blanks.
  use({ TIMEOUTPUTFORMAT: "h:mm:ss\u202fa", AM_NAME: "a.\u00a0m.", PM_NAME: "p.\u00a0m." });
  // The first text has plain blanks where the table has no-break ones; the second has the table's
  // own characters.
  const afternoon = ["1:05:07 p. m.", "1:05:07\u202fp.\u00a0m."].map((text) => hms(date.parseTime(text)));
  expect(afternoon).toEqual(["13:5:7", "13:5:7"]);
});

test.each([
  ["yyyy. MM. dd.", "2024. 03. 05. 10:15"],
  ["d.MM.yyyy г.", "5.03.2024 г. 10:15"],
  ["yyyy年M月d日", "2024年3月5日10:15"],
  ["d\u200f/M\u200f/yyyy", "5/3/2024 10:15"],
])("the date form %s stands beside a time, and its limits hold", (format, text) => {
  // Without input formats, only the output format can read the date.
  use({ DATEOUTPUTFORMAT: format, DATEINPUTFORMATS: [] });
  const read = date.parseDateAndOrTime(text)!;
  expect([ymd(read.date), hms(read.time)]).toEqual(["2024-3-5", "10:15:"]);
  const limit = date.formatDateInfo({ year: 2024, month: 3, day: 6 }, format);
  // The limit is one day later, so the value lies before it as a minimum but within it as a
  // maximum.
  expect([date.inDateTimeRange(text, limit), date.inDateTimeRange(text, undefined, limit)]).toEqual([-1, 0]);
});

// Without time formats no time can be read, and without a pivot it counts as 0, so 24 falls in the
// 1900s.
test("a server's table may lack members", () => {
  locales.datetime = { DATEOUTPUTFORMAT: "yyyy-MM-dd" } as typeof english;
  expect(date.isDate("2024-01-31")).toBe(true);
  expect(date.isTime("10:15")).toBe(false);
  expect(date.fourDigitYear("24")).toBe(1924);
});

test.each([
  ["M/d/yyyy", "4/7/1998"],
  ["dd/MM/yy", "07/04/98"],
  ["MMMM d, yyyy", "April 7, 1998"],
  ["dd.MMM", "07.Apr"],
  ["", ""],
])("a date written as %j", (format, expected) => {
  expect(date.formatDateInfo({ day: 7, month: 4, year: 1998 }, format)).toBe(expected);
});

// Each text is also read back by its own format. Missing minutes are written as 00, hence the
// default of 0 in the comparison.
test.each([
  [{ hour: 0, min: 5 }, "h:mm:ss a", "12:05:00 AM"],
  [{ hour: 12, min: 5 }, "hh:m:s tt", "12:5:0 PM"],
  [{ hour: 9 }, "HH:mm z", "09:00 z"],
  [{ hour: 21, min: 5, sec: 7 }, "hh.mm.ss AM/PM", "09.05.07 PM"],
  [{ hour: 9, min: 5 }, "H 'h' mm 'o''clock'", "9 h 05 o'clock"],
])("the time %j written as %j", (time, format, expected) => {
  expect(date.formatTimeInfo(time, format)).toBe(expected);
  const { hour, min = 0 } = time as { hour: number; min?: number };
  expect(date.parseTime(expected, false, format)).toMatchObject({ hour, min });
});

// Both limits are inclusive. Times count only if the days are equal and both sides have one; a
// value or limit without a readable date restricts nothing.
test.each([
  ["1/1/2024", "1/2/2024", undefined, -1],
  ["1/3/2024", "1/2/2024", "1/2/2024", 1],
  ["1/2/2024 9:00 AM", "1/2/2024 10:00 AM", undefined, -1],
  ["1/2/2024 11:00 AM", "1/2/2024 10:00 AM", "1/2/2024 10:30 AM", 1],
  ["1/2/2024", "1/2/2024 10:00 AM", "1/2/2024", 0],
  ["9:00 AM", "10:00 AM", "11:00 AM", 0],
  ["someday", "1/1/2024", "1/2/2024", 0],
  ["1/2/2024", "someday", "", 0],
])("%j against %j to %j is %j", (value, min, max, expected) => {
  expect(date.inDateTimeRange(value, min, max)).toBe(expected);
});

test("comparisons put what is missing or unreadable first", () => {
  expect(date.compareDate("never", "1/1/2024")).toBe(-1);
  expect(date.compareDate("1/1/2024", "never")).toBe(1);
  // Identical arguments are equal before anything is read.
  expect(date.compareDate("never", "never")).toBe(0);
  expect(date.compareDate("12/31/2023", "1/1/2024")).toBeLessThan(0);
  expect(date.compareTime("10:00 AM", "10:00:00 AM")).toBe(0);
  expect(date.compareTime("1:00 PM", "11:59")).toBeGreaterThan(0);
  expect(date.compareDateAndOrTime("1/1/2024", "1/1/24")).toBe(0);
  // A missing time differs from midnight: the days are equal, then the side without a time comes
  // first.
  expect(date.compareDateAndOrTime("1/1/2024", "1/1/24 0:00")).toBe(-1);
  const noon = { year: 2024, month: 1, day: 1, hour: 12, min: 0, sec: 0 };
  expect(date.compareDateTime(noon, { ...noon, sec: 1 })).toBeLessThan(0);
});

test("calendar", () => {
  expect([2024, 2100, 2000].map((year) => date.getDaysOfMonth(year, 2))).toEqual([29, 28, 29]);
  expect(date.getPreMonth(2024, 1)).toEqual({ y: 2023, m: 12 });
  expect(date.getNextMonth(2024, 12)).toEqual({ y: 2025, m: 1 });
  expect(date.getDateObject()).toEqual(new Date(1900, 0, 1));
  // With only a time given, the day falls back to 1 January 1900.
  expect(date.getDateFromDateInfo({ time: { hour: 9, min: 30 } })).toEqual(new Date(1900, 0, 1, 9, 30));
  const record = { year: 2024, month: 3, day: 7, hour: 15, min: 5, sec: 7 };
  const when = new Date(2024, 2, 7, 15, 5, 7);
  expect(date.getDateJson(when)).toEqual(record);
  expect(date.getDateJson(when.getTime())).toEqual(record);
  expect([date.numericMonth("September"), date.numericMonth("May"), date.numericMonth("Mai")]).toEqual([9, 5, 0]);
  // "0030" counts as 30, beyond the pivot, while 1066 is no two-digit year and stays.
  expect([date.fourDigitYear("0030"), date.fourDigitYear(5), date.fourDigitYear(1066)]).toEqual([1930, 2005, 1066]);
  expect([date.formatInteger(7, 2), date.formatInteger(123, 2)]).toEqual(["07", "123"]);
  vi.useFakeTimers({ now: when, toFake: ["Date"] });
  // The hour is unpadded, so 15:05:07 becomes 3, 05 and 07 run together.
  expect(date.getTimeStamp()).toBe("3-7-2024 30507 PM");
  vi.useRealTimers();
});
