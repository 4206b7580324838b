/** Public tables that several reports show. */
import countries from "../../node_modules/vega-datasets/data/gapminder.json";
import states from "../../node_modules/vega-datasets/data/obesity.json";
import numbers from "../../node_modules/vega-datasets/data/population_engineers_hurricanes.csv?raw";
import jobless from "../../node_modules/vega-datasets/data/unemployment-across-industries.json";
import places from "../../node_modules/vega-datasets/data/us-state-capitals.json";
import type { Metric, Row, Table } from "../reports/table";

const REGIONS = ["South Asia", "Europe", "Sub-Sahara", "America", "Asia-Pacific", "Middle East"];

/** Names that phones have room for. */
const SHORT_NAMES: Record<string, string | undefined> = {
  "Business services": "Services",
  "Dominican Republic": "Dominican Rep.",
  "Education and Health": "Schools & care",
  "Hong Kong, China": "Hong Kong",
  "Leisure and hospitality": "Leisure",
  "Mining and Extraction": "Mining",
  "Transportation and Utilities": "Transport",
  "Wholesale and Retail Trade": "Trade",
};
const shorten = (name: string) => SHORT_NAMES[name] ?? name;

export const population: Table = {
  rows: countries.map((row) => ({ ...row, country: shorten(row.country) })),
  attributes: [
    { id: "region", name: "Region", key: ({ cluster }) => REGIONS[cluster] },
    { id: "country", name: "Country", key: "country" },
    { id: "year", name: "Year", key: "year" },
  ],
  metrics: [
    { id: "population", name: "Population", source: "pop", format: "#,##0" },
    {
      id: "life",
      name: "Life expectancy",
      source: "life_expect",
      total: "avg",
      format: "#,##0.0",
      thresholds: [
        { below: 60, color: "#e08a7c" },
        { from: 75, color: "#8fc48a" },
      ],
    },
    { id: "fertility", name: "Children per woman", source: "fertility", total: "avg", format: "#,##0.00" },
    {
      id: "lives",
      name: "Long lives",
      source: "life_expect",
      total: "avg",
      format: "#,##0.0",
      thresholds: [
        { below: 60, image: "/pictures/down.svg" },
        { from: 75, image: "/pictures/up.svg" },
      ],
    },
  ],
};

const line = (id: string, name: string, value: number): Metric => ({
  id,
  name,
  source: () => value,
  total: "max",
  format: "0.0",
});

export const unemployment: Table = {
  rows: jobless,
  attributes: [
    { id: "industry", name: "Industry", key: ({ series }) => shorten(series) },
    { id: "year", name: "Year", key: "year" },
    { id: "month", name: "Month", key: "date", forms: [{ id: "date", name: "Date", source: "date", type: 8 }] },
  ],
  metrics: [
    { id: "rate", name: "Unemployment in %", source: "rate", total: "avg", format: "0.0" },
    line("average", "Long-term average", 5.9),
    { id: "latest", name: "Rate", source: "rate", total: "avg", format: "0.0" },
    line("highest", "Highest", 30),
    line("low", "Low", 5),
    line("medium", "Medium", 10),
    line("target", "Target", 4),
    { id: "people", name: "Unemployed, thousands", source: "count", format: "#,##0" },
  ],
};

export const obesity: Table = {
  rows: states,
  attributes: [{ id: "state", name: "State", key: "state" }],
  metrics: [{ id: "rate", name: "Obesity", source: "rate", total: "avg", format: "0.0%" }],
};

/** Words of a car's name that aren't an abbreviation, however short they are. */
const WORDS = ["air", "bel", "fox", "hi", "new", "st"];

/** The file writes the names of cars without capitals. */
export const carName = ({ Name }: Row): string =>
  Name.replace(/[a-z]+/g, (word: string) =>
    word.length > 3 || WORDS.includes(word) ? word[0]!.toUpperCase() + word.slice(1) : word.toUpperCase(),
  );

/** State → its people and its hurricanes. */
const figures = new Map(
  numbers
    .trim()
    .split(/\r?\n/)
    .slice(1)
    .map((line) => line.split(","))
    .map(([state, , people, , hurricanes]) => [state!, { people: Number(people), hurricanes: Number(hurricanes) }]),
);

/** The capitals of the American states. */
export const capitals: Table = {
  rows: places.map((row) => ({ ...row, ...figures.get(row.state) })),
  attributes: [
    { id: "city", name: "Capital", key: ({ city, state }) => `${city}, ${state}` },
    { id: "longitude", name: "Longitude", key: "lon" },
    { id: "latitude", name: "Latitude", key: "lat" },
  ],
  metrics: [{ id: "people", name: "People of the state", source: "people", format: "#,##0" }],
};
