/** How a language writes numbers, dates and times, for the locale tables that hold until the server sends its own. */

/** Parts of one digit tell whether the language fills them with zeros. */
const MORNING = new Date(2027, 1, 3, 9, 5, 6);
const AFTERNOON = new Date(2027, 1, 3, 15, 5, 6);
const LETTERS: Record<string, string> = { day: "d", month: "M", hour: "H", minute: "m", second: "s" };

/** No keyboard has the special blanks, and letters would stand for a part. */
const quote = (literal: string) => literal.replace(/\s/g, " ").replace(/[a-z]+/gi, "'$&'");

const patternOf = (parts: Intl.DateTimeFormatPart[]): string =>
  parts
    .map(({ type, value }) => {
      if (type === "year") return "yyyy";
      return type === "dayPeriod" ? "a" : (LETTERS[type]?.repeat(value.length) ?? quote(value));
    })
    .join("");

export function phoneForms(language: string) {
  const latin = { numberingSystem: "latn" };
  const numbers = new Intl.NumberFormat(language, latin).formatToParts(12345.6);
  const days = new Intl.DateTimeFormat(language, { ...latin, calendar: "gregory", dateStyle: "short" });
  const times = new Intl.DateTimeFormat(language, { ...latin, timeStyle: "medium" });
  const [day, time] = [days, times].map((format) => patternOf(format.formatToParts(MORNING))) as [string, string];
  const typed = day.replace("dd", "d").replace("MM", "M");
  const separator = (name: string) => numbers.find(({ type }) => type === name)?.value ?? "";
  const halfOf = (when: Date) => times.formatToParts(when).find(({ type }) => type === "dayPeriod")?.value;
  const half = halfOf(MORNING);
  return {
    number: { DECIMALSEPARATOR: separator("decimal"), THOUSANDSEPARATOR: separator("group") },
    datetime: {
      DATEINPUTFORMATS: [typed.replace("yyyy", "yy"), typed, "MMM d, yy"],
      DATEOUTPUTFORMAT: day,
      TIMEOUTPUTFORMAT: half ? time.replace(/H/g, "h") : time,
      ...(half && { AM_NAME: half, PM_NAME: halfOf(AFTERNOON)! }),
    },
  };
}
