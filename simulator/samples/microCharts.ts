/** Micro charts of every kind: lists, a tree of three levels, and a list of key figures. */
import places from "../../node_modules/vega-datasets/data/airports.csv?raw";
import flights from "../../node_modules/vega-datasets/data/flights-10k.json";
import { reportsOf } from "../reports/SampleReport";
import type { Row, Table } from "../reports/table";
import { population, unemployment } from "./tables";
import { NAMES, worldGoods } from "./worldGoods";

/** Cities of these names lie in two states. */
const TWINS = ["Charleston", "Jackson", "Portland", "Rochester"];

/** Airport → its name, state and city. Some names have commas. */
const airports = new Map(
  places
    .trim()
    .split(/\r?\n/)
    .slice(1)
    .map((line) => {
      // Splits at every comma, even one inside quotes, so a name such as "A, B" makes two pieces
      // and shifts what follows. Only the code at the start has a fixed place; all else must be
      // counted from the end.
      const [code, ...rest] = line.split(",");
      // Drops the last three fields and reads backwards: "A", "B", Springfield, IL and three more
      // give IL first, then Springfield, however many pieces the name had. A line with fewer
      // fields leaves `place` undefined, and the next line throws while the module loads.
      const [state, place] = rest.slice(0, -3).reverse();
      const name = place!.replaceAll('"', "");
      // Cuts what follows a slash, or the second half of a double name: "Dallas-Fort Worth"
      // becomes "Dallas". Airports of one city thus share a key, while `name` keeps the full text.
      const city = name.replace(/\/.*|-Fort Worth/, "");
      // The code in the name keeps two airports of one city apart. The state joins the city only
      // for the twins, as in "Portland, OR"; without it, two cities would fall into one row.
      return [
        code!,
        { state: state!, name: `${name} (${code})`, city: TWINS.includes(city) ? `${city}, ${state}` : city },
      ];
    }),
);

/**
 * An unknown code stands for itself, so unknown airports stay separate rows instead of merging
 * into one.
 */
const nameOf = (code: string) => airports.get(code)?.name ?? code;
const cityOf = (code: string) => airports.get(code)?.city ?? code;

/**
 * "From" and "To" exist twice: `origin` and `destination` split by airport, `from` and `to` by
 * city. The hour is cut from fixed positions of the date, so "2001/01/14 21:55" gives "21:00" and
 * flights of different days meet there. The usual delay is 8 in each row and its total is the
 * maximum, so it stays 8 at every level.
 */
const connections: Table = {
  rows: flights,
  attributes: [
    { id: "state", name: "State", key: ({ origin }) => airports.get(origin)?.state ?? "Elsewhere" },
    { id: "origin", name: "From", key: ({ origin }) => nameOf(origin) },
    { id: "destination", name: "To", key: ({ destination }) => nameOf(destination) },
    { id: "from", name: "From", key: ({ origin }) => cityOf(origin) },
    { id: "to", name: "To", key: ({ destination }) => cityOf(destination) },
    { id: "hour", name: "Hour", key: ({ date }: Row) => `${date.slice(11, 13)}:00` },
  ],
  metrics: [
    {
      id: "delay",
      name: "Delay in minutes",
      source: "delay",
      total: "avg",
      format: "0",
      thresholds: [{ from: 15, color: "#f3b4a8" }],
    },
    { id: "usual", name: "Usual delay", source: () => 8, total: "max", format: "0" },
    {
      id: "flights",
      name: "Flights",
      source: "delay",
      total: "count",
      format: "#,##0",
    },
  ],
};

/** Bands of bullets: low, medium and high rates, as numbers. */
const BANDS = { gpc: `${0xcfe8d2}`, grc: `${0xf8e3a6}`, gsc: `${0xf3b9ad}` };

/**
 * Follows the order above: delay, usual, flights. A metric added there also appears in the
 * `delays` report.
 */
const metrics = connections.metrics.map(({ id }) => id);
/**
 * Two reports below share this object, so a change here reaches both.
 */
const industries = {
  rows: ["industry", "month"],
  metrics: ["rate", "average", "latest", "highest", "low", "medium", "target"],
  formCells: true,
};

/**
 * Settings in `vp` are text, even numbers and booleans, and each list of widths adds up to 100, as
 * in 36+24+12+28. The key `microchart` is also read by the night shift for its `visName`.
 */
export const microCharts = reportsOf("MicroChartsVisualizationStyle", {
  microchart: {
    title: "Unemployment by industry",
    table: unemployment,
    shape: industries,
    vp: { lh: "Ten years", lmsh: "false", gh: "Now and target", gtam: "Now", gmt: "Mid", cw: "36,24,12,28", ...BANDS },
  },
  delays: {
    title: "A tree of three levels: delays of flights",
    table: connections,
    shape: {
      rows: ["state", "origin", "destination", "hour"],
      metrics,
      totals: ["origin", "destination", "hour"],
      splitTotals: true,
      formCells: true,
    },
    vp: { itd: "true", ct: "2", lsh: "false", bsg: "true", bl: "false", bh: "By hour", tcw: "52,15,18,15" },
  },
  routes: {
    title: "A long list, on dark: all connections",
    table: connections,
    shape: { rows: ["from", "to", "hour"], metrics: ["delay", "usual"], totals: ["to", "hour"], formCells: true },
    vp: { ct: "1", lh: "Delay by hour", cw: "32,32,18,18" },
  },
  figures: {
    title: "Key figures: the world through the years",
    table: population,
    shape: { rows: ["year"], metrics: ["population", "life", "fertility"], formCells: true },
    vp: {
      ct: "2",
      bsg: "true",
      lh: "Since 1955",
      lam: "Value",
      bh: "Every 5 years",
      bl: "false",
      cw: "38,17,17,28",
    },
  },
  regions: {
    title: "On dark, over a grid with black letters: regions",
    table: population,
    shape: { rows: ["region", "year"], metrics: ["population"], formCells: true, letters: "#000" },
    vp: { ct: "1", igf: "true", bsg: "true", lh: "Since 1955", bh: "Every 5 years", cw: "24,24,26,26" },
  },
  people: {
    title: "Large numbers: the people of each country",
    table: population,
    shape: { rows: ["region", "country", "year"], metrics: ["population"], formCells: true },
    vp: { ct: "2", bsg: "true", lh: "Since 1955", bh: "Every 5 years", cw: "17,25,16,16,26" },
  },
  lettersInCharts: {
    title: "Letters of the world: goods by month",
    table: worldGoods,
    shape: { rows: ["language", "goods", "month"], metrics: ["count"], formCells: true },
    vp: {
      ct: "2",
      bsg: "true",
      lh: NAMES["ไทย"]![1],
      lam: "ẤM ĐIỆN HUẾ",
      bh: NAMES["العربية"]![1],
      cw: "20,26,14,14,26",
    },
  },
  industries: {
    title: "Names stay while the charts scroll: unemployment",
    table: unemployment,
    shape: industries,
    vp: {
      ss: "true",
      mcs: "1",
      bsg: "true",
      lh: "Ten years",
      bh: "Months",
      gh: "Now &amp; target",
      lmsh: "false",
      gtam: "Now",
      ...BANDS,
    },
  },
});
