/** Public tables that several reports show. */
import countries from "../../node_modules/vega-datasets/data/gapminder.json";
import states from "../../node_modules/vega-datasets/data/obesity.json";
import jobless from "../../node_modules/vega-datasets/data/unemployment-across-industries.json";
import type { Metric, Table } from "../reports/table";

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
