/*
 * Checks that dates, times and amounts written in a language's phone forms have the expected look
 * and parse back to the same values. Each case lays those forms over the shared locale tables,
 * which the formatters and parsers then read.
 */
import { afterEach, expect, test } from "vitest";
import { date } from "./date";
import { locales } from "./locales";
import { num } from "./num";
import { phoneForms } from "./phoneForms";

const { datetime, number } = locales;
afterEach(() => locales.update({ datetime, number }));

test.each([
  ["en-US", "2/3/2027", "2:30:00 PM", "1,234.5"],
  ["en-GB", "03/02/2027", "14:30:00", "1,234.5"],
  ["de-DE", "03.02.2027", "14:30:00", "1.234,5"],
  ["fr-CA", "2027-02-03", "14 h 30 min 00 s", "1 234,5"],
  ["ja-JP", "2027/02/03", "14:30:00", "1,234.5"],
  ["ko-KR", "2027. 2. 3.", "오후 2:30:00", "1,234.5"],
  ["ar-EG", "3/2/2027", "2:30:00 م", "1,234.5"],
])("what is written on a phone in %s is read again", (language, day, time, amount) => {
  const forms = phoneForms(language);
  locales.update({ datetime: { ...datetime, ...forms.datetime }, number: { ...number, ...forms.number } });
  // Day 3 and month 2 would show a swap, and hour 14 a lost half of the day.
  const when = { year: 2027, month: 2, day: 3, hour: 14, min: 30, sec: 0 };
  const written = [
    date.formatDateInfo(when, locales.datetime.DATEOUTPUTFORMAT),
    date.formatTimeInfo(when, locales.datetime.TIMEOUTPUTFORMAT),
    num.formatByMask("#,##0.0", 1234.5) as string,
  ];
  // Only the comparison evens out blanks and drops direction marks; the parsers below get the
  // texts as written.
  expect(written.map((text) => text.replace(/\s/g, " ").replaceAll("\u200f", ""))).toEqual([day, time, amount]);
  expect(date.parseDateAndOrTime(`${written[0]} ${written[1]}`)).toMatchObject({
    date: { year: 2027, month: 2, day: 3 },
    time: { hour: 14, min: 30 },
  });
  // In de-DE "1.234,5" loses its point, then the comma becomes one: 1234.5.
  expect(num.parseNumeric(written[2])).toBe(1234.5);
});
