/** Heat maps as people use them, then those that try the widget's limits. */
import budget from "../../node_modules/vega-datasets/data/budget.json";
import cars from "../../node_modules/vega-datasets/data/cars.json";
import flights from "../../node_modules/vega-datasets/data/flights-10k.json";
import { reportsOf } from "../reports/SampleReport";
import { type Row, read, type Table } from "../reports/table";
import { carName, obesity, population, unemployment } from "./tables";
import { worldGoods } from "./worldGoods";

/** In dollars: the table has thousands. */
const amount = (year: string) => (row: Row) => Number(row[year].replaceAll(",", "")) * 1000;

/** The revenue of the United States: long names, some amounts below 0. They show in millions. */
const revenue: Table = {
  rows: budget,
  attributes: [
    { id: "category", name: "Category", key: "Source category name" },
    { id: "agency", name: "Agency", key: "Agency name" },
    { id: "bureau", name: "Bureau", key: "Bureau name" },
    { id: "account", name: "Account", key: "Account name" },
  ],
  metrics: [
    { id: "y2013", name: "Millions in 2013", source: amount("2013"), format: "#,##0.0,," },
    {
      id: "change",
      name: "Change since 2012",
      // Both years pass through `amount`, which removes the commas, as `Number` would make NaN of
      // them. With "1,200" for 2013 and "1,500" for 2012 the result is 1,200,000 - 1,500,000 =
      // -300,000, which shows as -0.3 million.
      source: (row) => amount("2013")(row) - amount("2012")(row),
      format: "#,##0.0,,",
    },
  ],
};

/** Some models have no power or no consumption. */
const models: Table = {
  rows: cars,
  attributes: [
    { id: "origin", name: "Origin", key: "Origin" },
    { id: "year", name: "Year", key: ({ Year }) => Year.slice(0, 4) },
    { id: "model", name: "Model", key: carName },
  ],
  metrics: [
    { id: "models", name: "Models", source: "Name", total: "count", format: "0" },
    { id: "power", name: "Power", source: "Horsepower", total: "avg", format: "0" },
    { id: "distance", name: "Miles per gallon", source: "Miles_per_Gallon", total: "avg", format: "0.0" },
  ],
};

/**
 * The list does two things: it names the airports for `connections`, and it decides which flights
 * `lateFlights` keeps. Adding a code therefore also adds the flights from there to that map. The
 * sample `flights` groups by the code itself and needs no entry here.
 */
const AIRPORTS: Record<string, string> = {
  ATL: "Atlanta",
  CLT: "Charlotte",
  DFW: "Dallas",
  DTW: "Detroit",
  EWR: "Newark",
  IAH: "Houston",
  LAS: "Las Vegas",
  LAX: "Los Angeles",
  MSP: "Minneapolis",
  ORD: "Chicago",
  PHX: "Phoenix",
  STL: "Saint Louis",
};

/**
 * Serves as the key of the attribute `part`, so the three texts are both what flights are grouped
 * by and what the map can show.
 */
function partOfDay({ date }: Row): string {
  // The hour has to stand at the characters 11 and 12 of the date: "2001/01/14 09:55" gives "09"
  // and then 9.
  const hour = Number(date.slice(11, 13));
  // The upper bounds are excluded: 11 is still morning, 12 and 16 are afternoon, 17 is evening.
  // The hours just after midnight count as morning. An hour that can't be read is NaN, fails both
  // comparisons and ends up as evening.
  return hour < 12 ? "Morning" : hour < 17 ? "Afternoon" : "Evening";
}

/**
 * Both metrics read `delay`: one counts the values, the other averages them. The hour keeps its
 * two digits, so "09:00" comes before "10:00" even when sorted as text. `airport` has no key for a
 * code outside `AIRPORTS`, which is why `lateFlights` filters its rows before it groups by it.
 */
const connections: Table = {
  rows: flights,
  attributes: [
    { id: "part", name: "Time of day", key: partOfDay },
    { id: "airport", name: "Airport", key: ({ origin }) => AIRPORTS[origin] },
    { id: "origin", name: "From", key: "origin" },
    { id: "destination", name: "To", key: "destination" },
    { id: "hour", name: "Hour", key: ({ date }) => `${date.slice(11, 13)}:00` },
  ],
  metrics: [
    { id: "flights", name: "Flights", source: "delay", total: "count", format: "#,##0" },
    { id: "delay", name: "Delay in minutes", source: "delay", total: "avg", format: "#,##0" },
  ],
};

/** The rates don't add up, so each state stands for its rate alone. */
const states: Table = {
  ...obesity,
  metrics: [{ ...obesity.metrics[0]!, source: (row) => Number(read(row, "rate")) }],
};

/** More people without work than in the month before, or fewer: in sum hardly any difference. */
const changes: Table = {
  ...unemployment,
  rows: unemployment.rows.filter(({ year }) => year === 2010),
  metrics: [
    {
      id: "change",
      name: "Change in thousands",
      // January is taken as negative, so that adding up the rows of an industry gives the
      // difference: 300 in January and 320 in February make -300 + 320 = 20. This holds only while
      // 2010 has no more than these two months, as a third would be added on top.
      source: ({ month, count }) => (month === 1 ? -count : count),
      format: "#,##0",
    },
  ],
};

/** The legend has little room for names. */
const people: Table = {
  ...population,
  metrics: population.metrics.map((metric) => (metric.id === "population" ? { ...metric, name: "People" } : metric)),
};
/**
 * Each metric is copied with its thresholds blanked, so `people` and `population` keep theirs. The
 * sample `thresholds` draws the same shape from `people`, where they still apply.
 */
const unmarked: Table = { ...people, metrics: people.metrics.map((metric) => ({ ...metric, thresholds: undefined })) };

/** Where less is better: green at the lower end, red at the upper one. */
const LESS_IS_BETTER = { gradientColors: `0,${0x16b932},1,${0xf23225}` };
/**
 * Key and attribute id, joined as `h2005;year`. `one` adds an entry for a second attribute to
 * narrow the year down to a single country.
 */
const IN_2005 = ["h2005;year"];
/**
 * The order of the metrics matters: the first gives the size of a rectangle, the second its
 * colour. `averages` puts its own metrics after the spread, so they win, while region, country and
 * year stay. Several samples hold this very object, so they need a copy, not a change in place, to
 * differ.
 */
const countries = { rows: ["region", "country"], metrics: ["population", "life"], only: IN_2005, formCells: true };

/**
 * Names of entries become ids in the list of samples; where another kind already has the name, the
 * kind is appended. The values in `only` must match what the key functions return: `h1970;year`
 * works for `cars` because `models` cuts the year down to its first four characters. The shapes
 * name attributes and metrics by id, so renaming an id in a table above means changing it here
 * too.
 */
export const heatMaps = reportsOf("HeatMapVisualizationStyle", {
  heatmap: {
    k: "W1",
    title: "Countries by population and life expectancy",
    table: unmarked,
    shape: countries,
    vp: {},
  },
  lateFlights: {
    title: "Late flights, from morning to evening",
    table: { ...connections, rows: flights.filter(({ origin }) => AIRPORTS[origin]) },
    shape: { rows: ["part", "airport"], metrics: ["flights", "delay"], formCells: true },
    vp: LESS_IS_BETTER,
  },
  states: {
    title: "One level, filled with text: obesity by state",
    table: states,
    shape: { rows: ["state"], metrics: ["rate"], formCells: true },
    vp: { ...LESS_IS_BETTER, mv: "true", lb: "Proportional" },
  },
  averages: {
    title: "Sized by averages: how long people live",
    table: unmarked,
    shape: { ...countries, metrics: ["life", "fertility"] },
    vp: LESS_IS_BETTER,
  },
  gains: {
    title: "Gains and losses: people without work, in a month",
    table: changes,
    shape: { rows: ["industry"], metrics: ["change"], formCells: true },
    vp: LESS_IS_BETTER,
  },
  uncolored: {
    title: "Without colours: countries by population",
    table: unmarked,
    shape: countries,
    vp: { ml: "population,--" },
  },
  years: {
    title: "Values in the labels: how far cars go",
    table: models,
    shape: { rows: ["origin", "year"], metrics: ["models", "distance"], formCells: true },
    vp: { mv: "true" },
  },
  thresholds: {
    title: "Thresholds: countries of long and short lives",
    table: people,
    shape: countries,
    vp: {},
  },
  revenue: {
    title: "Four levels, long names: revenue of the United States",
    table: revenue,
    shape: { rows: ["category", "agency", "bureau", "account"], metrics: ["y2013", "change"], formCells: true },
    vp: {},
  },
  cars: {
    title: "Missing values in black: cars of 1970",
    table: models,
    shape: {
      rows: ["origin", "model"],
      metrics: ["power", "distance"],
      only: ["h1970;year"],
      formCells: true,
    },
    // A group is as large as its cars.
    vp: { la: "1", agfpower: "0" },
  },
  one: {
    title: "A single rectangle: Iceland",
    table: unmarked,
    shape: {
      rows: ["country"],
      metrics: ["population", "life"],
      only: [...IN_2005, "hIceland;country"],
      formCells: true,
    },
    vp: {},
  },
  lettersOnMap: {
    title: "Letters of the world: goods by language",
    table: worldGoods,
    shape: { rows: ["language", "goods"], metrics: ["count", "usual"], formCells: true },
    vp: {},
  },
  flights: {
    title: `Load test: ${flights.length.toLocaleString("en-US")} flights by connection and hour`,
    table: connections,
    shape: { rows: ["origin", "destination", "hour"], metrics: ["flights", "delay"], formCells: true },
    vp: LESS_IS_BETTER,
  },
});
