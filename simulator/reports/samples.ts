/** Sample reports over public tables, one for each kind of widget. */
import countries from "../../node_modules/vega-datasets/data/gapminder.json";
import states from "../../node_modules/vega-datasets/data/obesity.json";
import jobless from "../../node_modules/vega-datasets/data/unemployment-across-industries.json";
import type { GridData } from "../../src/models/gridData";
import { gridData } from "./gridData";
import { METRICS, type Shape } from "./pivot";
import { seriesData } from "./seriesData";
import type { Metric, Table } from "./table";

export interface SampleReport {
  /** Key of the report's unit in its document. */
  k: string;
  title: string;
  visName: string;
  table: Table;
  shape: Shape;
  /** Opened by itself and not as a part of a document. */
  isReport?: boolean;
  /** Visualization properties. */
  vp?: Record<string, unknown>;
  /** What else the server says of the grid: locked headers, the height of rows, the way it fits its place. */
  grid?: Pick<GridData, "lhv" | "rh" | "afw" | "afc" | "co">;
}

const REGIONS = [
  "South Asia",
  "Europe and Central Asia",
  "Sub-Saharan Africa",
  "America",
  "East Asia and Pacific",
  "Middle East and North Africa",
];

export const population: Table = {
  rows: countries,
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
    { id: "industry", name: "Industry", key: "series" },
    { id: "year", name: "Year", key: "year" },
    { id: "month", name: "Month", key: "date", forms: [{ id: "date", name: "Date", source: "date", type: 8 }] },
  ],
  metrics: [
    { id: "rate", name: "Unemployment in %", source: "rate", total: "avg", format: "0.0" },
    line("average", "Long-term average", 5.9),
    { id: "latest", name: "Rate", source: "rate", total: "avg", format: "0.0" },
    line("highest", "Highest", 25),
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

const latest = ["h2005;year"];

export const reports = {
  heatmap: {
    k: "W1",
    title: "Countries by population and life expectancy",
    visName: "HeatMapVisualizationStyle",
    table: population,
    shape: { rows: ["region", "country"], metrics: ["population", "life"], only: latest, formCells: true },
    vp: {},
  },
  microchart: {
    k: "W2",
    title: "Unemployment by industry",
    visName: "MicroChartsVisualizationStyle",
    table: unemployment,
    shape: {
      rows: ["industry", "month"],
      metrics: ["rate", "average", "latest", "highest", "low", "medium", "target"],
      formCells: true,
    },
    vp: {},
  },
  timeseries: {
    k: "W3",
    title: "Unemployed people by month",
    visName: "TimeSeriesAjaxVisualizationStyle",
    table: unemployment,
    shape: { rows: ["month"], columns: ["industry", METRICS], metrics: ["people"] },
    vp: {
      rl: [
        { n: "1 year", rs: "12", sr: "month", ds: "W3" },
        { n: "5 years", rs: "60", sr: "month", ds: "W3" },
        { n: "All", ds: "W3" },
      ],
    },
  },
  imagelayout: {
    k: "W4",
    title: "Obesity by state",
    visName: "AndroidImageMapStyle",
    table: obesity,
    shape: { rows: ["state"], metrics: ["rate"], formCells: true },
    vp: {},
  },
  grid: {
    k: "W5",
    title: "Countries through the years",
    visName: "InteractiveGridAjaxVisualizationStyle",
    table: population,
    shape: {
      rows: ["region", "country", "year"],
      metrics: ["population", "life", "fertility"],
      block: { first: 1, count: 100 },
    },
    grid: { lhv: 2 },
  },
} satisfies Record<string, SampleReport>;

/** The `model` of the report's widget configuration, or of a server answer after a change of the shape. */
export function modelOf({ k, visName, vp, grid, table, shape }: SampleReport, changed: Shape = shape): GridData {
  const write = visName.startsWith("TimeSeries") ? seriesData : gridData;
  return { ...write(table, changed), k, mid: "M1", sid: 1, visName, ...grid, ...(vp && { vp }) };
}
