/** Heat maps that try the widget's limits: deep and flat, large and small, with negative, missing and equal values. */
import budget from "../../node_modules/vega-datasets/data/budget.json";
import cars from "../../node_modules/vega-datasets/data/cars.json";
import flights from "../../node_modules/vega-datasets/data/flights-10k.json";
import { reportsOf } from "../reports/SampleReport";
import { type Row, read, type Table } from "../reports/table";
import { obesity, population } from "./tables";

const amount = (year: string) => (row: Row) => Number(row[year].replaceAll(",", "")) / 1000;

/** The revenue of the United States: long names, some amounts below 0. */
const revenue: Table = {
  rows: budget,
  attributes: [
    { id: "category", name: "Category", key: "Source category name" },
    { id: "agency", name: "Agency", key: "Agency name" },
    { id: "bureau", name: "Bureau", key: "Bureau name" },
    { id: "account", name: "Account", key: "Account name" },
  ],
  metrics: [
    { id: "y2013", name: "Millions in 2013", source: amount("2013"), format: "#,##0.0" },
    {
      id: "change",
      name: "Change since 2012",
      source: (row) => amount("2013")(row) - amount("2012")(row),
      format: "#,##0.0",
    },
  ],
};

/** Some models have no power or no consumption. */
const models: Table = {
  rows: cars,
  attributes: [
    { id: "origin", name: "Origin", key: "Origin" },
    { id: "maker", name: "Maker", key: ({ Name }) => Name.split(" ")[0] },
    { id: "model", name: "Model", key: "Name" },
  ],
  metrics: [
    { id: "power", name: "Horsepower", source: "Horsepower", total: "avg", format: "0" },
    { id: "distance", name: "Miles per gallon", source: "Miles_per_Gallon", total: "avg", format: "0.0" },
    { id: "weight", name: "Weight in pounds", source: "Weight_in_lbs", total: "avg", format: "#,##0" },
  ],
};

const connections: Table = {
  rows: flights,
  attributes: [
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

export const heatMaps = reportsOf("HeatMapVisualizationStyle", {
  heatmap: {
    k: "W1",
    title: "Countries by population and life expectancy",
    table: population,
    shape: { rows: ["region", "country"], metrics: ["population", "life"], only: ["h2005;year"], formCells: true },
    vp: {},
  },
  revenue: {
    title: "Four levels: revenue of the United States",
    table: revenue,
    shape: { rows: ["category", "agency", "bureau", "account"], metrics: ["y2013", "change"], formCells: true },
    vp: {},
  },
  cars: {
    title: "Values in the labels, some missing: cars",
    table: models,
    shape: { rows: ["origin", "model"], metrics: ["power", "distance", "weight"], formCells: true },
    vp: { mv: "true", la: "1" },
  },
  flights: {
    title: "Thousands of rectangles: flights by hour",
    table: connections,
    shape: { rows: ["origin", "destination", "hour"], metrics: ["flights", "delay"], formCells: true },
    vp: {},
  },
  states: {
    title: "One level, filled with text: obesity by state",
    table: states,
    shape: { rows: ["state"], metrics: ["rate"], formCells: true },
    vp: { mv: "true", lb: "Proportional" },
  },
  one: {
    title: "A single rectangle: Iceland",
    table: population,
    shape: {
      rows: ["country"],
      metrics: ["population", "fertility"],
      only: ["h2005;year", "hIceland;country"],
      formCells: true,
    },
    vp: {},
  },
});
