/** Micro charts of every kind: lists, a tree of three levels, and a list of key figures. */
import places from "../../node_modules/vega-datasets/data/airports.csv?raw";
import flights from "../../node_modules/vega-datasets/data/flights-10k.json";
import { reportsOf } from "../reports/SampleReport";
import type { Row, Table } from "../reports/table";
import { population, unemployment } from "./tables";

/** Airport → its name and state. Some names have commas. */
const airports = new Map(
  places
    .trim()
    .split(/\r?\n/)
    .slice(1)
    .map((line) => {
      const [code, ...rest] = line.split(",");
      const [state, city] = rest.slice(0, -3).reverse();
      return [code!, { state: state!, name: `${city!.replaceAll('"', "")} (${code})` }];
    }),
);

const nameOf = (code: string) => airports.get(code)?.name ?? code;

const connections: Table = {
  rows: flights,
  attributes: [
    { id: "state", name: "State", key: ({ origin }) => airports.get(origin)?.state ?? "Elsewhere" },
    { id: "origin", name: "From", key: ({ origin }) => nameOf(origin) },
    { id: "destination", name: "To", key: ({ destination }) => nameOf(destination) },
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

const metrics = connections.metrics.map(({ id }) => id);
const industries = {
  rows: ["industry", "month"],
  metrics: ["rate", "average", "latest", "highest", "low", "medium", "target"],
  formCells: true,
};

export const microCharts = reportsOf("MicroChartsVisualizationStyle", {
  microchart: {
    title: "Unemployment by industry",
    table: unemployment,
    shape: industries,
    vp: { ct: "2", lh: "Ten years", lmsh: "false", gh: "Now and target", gtam: "Now", gmt: "Mid" },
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
    vp: { itd: "true", ct: "2", lsh: "false", bsg: "true", bl: "false", bh: "Delay by hour" },
  },
  routes: {
    title: "A long list, on dark: all connections",
    table: connections,
    shape: { rows: ["origin", "destination", "hour"], metrics, totals: ["hour"], formCells: true },
    vp: { ct: "1", lh: "Delay by hour" },
  },
  figures: {
    title: "Key figures: the world through the years",
    table: population,
    shape: { rows: ["year"], metrics: ["population", "life", "fertility"], formCells: true },
    vp: { ct: "2", bsg: "true", lh: "Since 1955", bh: "Every five years", bl: "false" },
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
      gh: "Now and target",
      lam: "Now",
      gtam: "Rate",
    },
  },
});
