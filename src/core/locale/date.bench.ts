/*
 * Times writing the same 100,000 local dates through a reused Intl.DateTimeFormat and through the
 * date module, first without and then with the time of day. The module's share includes
 * getDateJson, which takes each Date apart.
 */
import { bench, describe } from "vitest";
import { date } from "./date";

/**
 * Steps of 7919 seconds, or 2:11:59, vary all the parts and reach into 2025.
 */
const moments = Array.from({ length: 100_000 }, (_, n) => new Date(2000, 0, 1, 0, 0, n * 7919));

describe("writing 100,000 dates", () => {
  const intl = new Intl.DateTimeFormat("en-US", { year: "numeric", month: "numeric", day: "numeric" });
  bench("a reused Intl.DateTimeFormat", () => {
    for (const moment of moments) intl.format(moment);
  });
  bench("date.formatDateInfo", () => {
    for (const moment of moments) date.formatDateInfo(date.getDateJson(moment), "M/d/yyyy");
  });
});

describe("writing 100,000 dates with their times", () => {
  const intl = new Intl.DateTimeFormat("en-US", { dateStyle: "medium", timeStyle: "medium" });
  bench("a reused Intl.DateTimeFormat", () => {
    for (const moment of moments) intl.format(moment);
  });
  bench("date.formatDateInfo and date.formatTimeInfo", () => {
    for (const moment of moments) {
      const record = date.getDateJson(moment);
      date.formatDateInfo(record, "MMM d, yyyy");
      date.formatTimeInfo(record, "h:mm:ss a");
    }
  });
});
