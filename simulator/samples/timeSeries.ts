/** Time series of all lengths: months, days and years, with many lines and with one, on dark and on light ground. */
import temperatures from "../../node_modules/vega-datasets/data/global-temp.csv?raw";
import hourly from "../../node_modules/vega-datasets/data/seattle-weather-hourly-normals.csv?raw";
import index from "../../node_modules/vega-datasets/data/sp500-2000.csv?raw";
import stocks from "../../node_modules/vega-datasets/data/stocks.csv?raw";
import weather from "../../node_modules/vega-datasets/data/weather.csv?raw";
import { METRICS } from "../reports/pivot";
import { reportsOf } from "../reports/SampleReport";
import type { Attribute, Row, Table } from "../reports/table";
import { unemployment } from "./tables";
import { worldGoods } from "./worldGoods";

/**
 * Keyed by the whole text of a file, so tables made from the same file share one array and the
 * same row objects. `cities` and `rain` both read the weather this way, and a row changed for one
 * would change for the other.
 */
const known = new Map<string, Row[]>();

/** The rows of a file, read when a report wants them. None of these files quotes its values. */
function rowsOf(text: string): Row[] {
  // The rows are stored before they are looked up, so the `!` below holds. A second call with the
  // same text returns the same array without splitting it again.
  if (!known.has(text)) known.set(text, readRows(text));
  return known.get(text)!;
}

/**
 * The first line gives the names and the others become rows: "a,b\n1,2\n" turns into one row { a:
 * "1", b: "2" }. Without the trim, the line break at the end would add a row with an empty first
 * value. Values stay strings, so a sum has to turn them into numbers first.
 */
function readRows(text: string): Row[] {
  const [names, ...lines] = text
    .trim()
    .split(/\r?\n/)
    .map((line) => line.split(","));
  // Values are matched to names by position alone. A line that is too short leaves its last names
  // out of the row.
  return lines.map((values) => Object.fromEntries(values.map((value, n) => [names![n], value])));
}

/**
 * Shared by the tables that go by days. They need a column called `date`.
 */
const day: Attribute = {
  id: "day",
  name: "Day",
  // Equal dates give equal numbers, whatever text they are shown by. The form below turns
  // "2012-01-01" into "2012-01-01T00:00", which is midnight in local time. A date that begins with
  // a letter goes through as it is, because the added time would not suit it.
  key: ({ date }) => new Date(date).getTime(),
  // Without a time, dates are read as those of Greenwich.
  forms: [{ id: "date", name: "Date", source: ({ date }) => (/^\d/.test(date) ? `${date}T00:00` : date), type: 8 }],
};

/** Without a name of its own, the metric leaves the legend to the industries. */
const unemployed: Table = {
  ...unemployment,
  metrics: [{ id: "people", name: "", source: ({ count }) => count * 1000, format: "#,##0" }],
};

/**
 * From the symbol in the file to the name that is shown. A symbol that is missing here would get
 * undefined as its key.
 */
const COMPANIES: Record<string, string> = {
  MSFT: "Microsoft",
  AMZN: "Amazon",
  IBM: "IBM",
  GOOG: "Google",
  AAPL: "Apple",
};

const prices: Table = {
  // A getter, so the file is split when the rows are first read and not when this module loads.
  // Spreading the table into another object would read them at once.
  get rows() {
    return rowsOf(stocks);
  },
  attributes: [day, { id: "company", name: "Company", key: ({ symbol }) => COMPANIES[symbol] }],
  metrics: [{ id: "price", name: "", source: "price", format: "$#,##0.00" }],
};

export const cities: Table = {
  get rows() {
    return rowsOf(weather);
  },
  attributes: [day, { id: "city", name: "City", key: "location" }],
  metrics: [
    { id: "warmest", name: "°C", source: "temp_max", format: "0.0" },
    { id: "rain", name: "mm of rain", source: "precipitation", format: "0.0" },
  ],
};

/**
 * A day's millimetres are divided by 86,400 seconds and by 1,000 to give metres a second: 8.64 mm
 * become 0.0000001. The division also turns the string from the file into a number.
 */
const rain: Table = {
  get rows() {
    // Dates are compared as text, which works because year and month come first. "2014-05-01" is
    // longer than "2014-05" and so greater, while "2014-04-30" is smaller: the rows begin with the
    // first of May.
    return rowsOf(weather).filter(({ location, date }) => location === "New York" && date > "2014-05");
  },
  attributes: [day],
  metrics: [
    { id: "rain", name: "Metres a second", source: ({ precipitation }) => precipitation / 86_400_000, format: "" },
  ],
};

/** The first weeks of a normal year. */
const hours: Table = {
  get rows() {
    // 21 days of 24 hours, the same 504 as the longest interval of the report below. A slice is a
    // copy, so the stored rows stay complete.
    return rowsOf(hourly).slice(0, 504);
  },
  attributes: [
    {
      ...{ id: "hour", name: "Hour", key: ({ date }) => new Date(date).getTime() },
      forms: [{ id: "moment", name: "Hour", source: "date", type: 1 }],
    },
  ],
  metrics: [{ id: "warmth", name: "°C", source: "temperature", format: "0.0" }],
};

const market: Table = {
  get rows() {
    return rowsOf(index);
  },
  attributes: [day],
  metrics: [
    { id: "high", name: "S&amp;P high", source: "high", format: "#,##0.00" },
    { id: "low", name: "S&amp;P low", source: "low", format: "#,##0.00" },
  ],
};

const warming: Table = {
  get rows() {
    return rowsOf(temperatures);
  },
  attributes: [{ id: "year", name: "Year", key: "year" }],
  metrics: [{ id: "change", name: "Change in °C", source: "temp", format: "0.00" }],
};

/** Intervals by name and number of points. */
const intervals = (sr: string, lengths: Record<string, number>) =>
  Object.entries(lengths).map(([n, length]) => ({ n, rs: String(length), sr }));

/**
 * The names in a shape are ids from its table, as `company` and `price` are for the shares. An
 * interval counts points, not days of the calendar: a month of the share index is 21 rows, and a
 * year of share prices is 12. `intervals("month", { "1 year": 12 })` gives [{ n: "1 year", rs:
 * "12", sr: "month" }], in the order in which the lengths are written.
 */
export const timeSeries = reportsOf("TimeSeriesAjaxVisualizationStyle", {
  timeseries: {
    title: "Unemployed people by month",
    table: unemployed,
    shape: { rows: ["month"], columns: ["industry", METRICS], metrics: ["people"] },
    // The lines from the ninth on: the usual colours are much like the first ones.
    vp: {
      ...{ fs20: "FF7AC6", fs21: "B07A4A", fs22: "5B6CFF", fs23: "A6F28F", fs30: "FFE9A8", fs31: "00857A" },
      rl: intervals("month", { "1 year": 12, "5 years": 60, All: 122 }),
    },
  },
  stocks: {
    title: "Lines that can be selected: share prices",
    table: prices,
    shape: {
      rows: ["day"],
      columns: ["company", METRICS],
      metrics: ["price"],
      actions: { company: { selector: { ck: "C1", ckey: "company", tks: "W5" } as any } },
    },
    vp: { rl: intervals("day", { "1 year": 12, "3 years": 36, "10 years": 123 }) },
  },
  weather: {
    title: "Four years of days, on white: warmest hours",
    table: cities,
    shape: { rows: ["day"], columns: ["city", METRICS], metrics: ["warmest"] },
    vp: {
      ...{ fbg: "FFFFFF", flt: "333333", ftt: "333333", fs00: "0B6FB8", fs01: "D1495B" },
      rl: intervals("day", { "3 months": 91, "1 year": 365, All: 1461 }),
    },
  },
  rain: {
    title: "Very small values: rain by the second",
    table: rain,
    shape: { rows: ["day"], metrics: ["rain"] },
    vp: { rl: intervals("day", { "3 months": 91, "1 year": 365, All: 610 }) },
  },
  hours: {
    title: "Hour by hour: three weeks in winter",
    table: hours,
    shape: { rows: ["hour"], metrics: ["warmth"] },
    vp: { rl: intervals("hour", { "1 day": 24, "1 week": 168, All: 504 }) },
  },
  market: {
    title: "Twenty years of days: a share index",
    table: market,
    shape: { rows: ["day"], metrics: ["high", "low"] },
    vp: { rl: intervals("day", { "2 years": 504, "1 month": 21, All: 5105 }) },
  },
  lettersByMonth: {
    title: "Letters of the world: goods by month",
    table: { ...worldGoods, metrics: [{ ...worldGoods.metrics[0]!, name: "" }] },
    shape: { rows: ["month"], columns: ["goods", METRICS], metrics: ["count"] },
    vp: { rl: intervals("month", { "6 months": 6, All: 12 }) },
  },
  warming: {
    title: "A line alone, by years: the climate",
    table: warming,
    shape: { rows: ["year"], metrics: ["change"] },
    vp: {},
  },
});
