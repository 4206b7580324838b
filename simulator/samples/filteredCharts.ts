/** Charts below filters, which leave them only a few values for a while. */
import { SELECTOR_STYLES as STYLE, EnumRWUnitType as T } from "../../src/models/document";
import type { AuthoredDocument, AuthoredUnit } from "../reports/authored";
import type { SampleReport } from "../reports/SampleReport";
import type { SampleSelector } from "../reports/selectorUnits";
import type { Table } from "../reports/table";
import { newLayout, TITLE } from "./forms";
import { heatMaps } from "./heatMaps";
import { population } from "./tables";
import { timeSeries } from "./timeSeries";

const FONT = "14px Arial";

const peopleIn = (year: number) => population.rows.filter((row) => row["year"] === year);
/**
 * The people of 1955 by country, as the base for the growth of the rows of 2005. A country has to
 * be in both years, since dividing by undefined gives NaN.
 */
const before = new Map(peopleIn(1955).map(({ country, pop }) => [country, pop]));

/** Some countries have three times as many people as they had. */
const growth: Table = {
  ...population,
  rows: peopleIn(2005),
  metrics: [
    { ...population.metrics[0]!, name: "People" },
    {
      id: "growth",
      name: "Growth since 1955",
      // Three times as many people give 3 - 1 = 2, which shows as 200%.
      source: ({ country, pop }) => pop / before.get(country) - 1,
      total: "avg",
      format: "0%",
    },
  ],
};
const grown: SampleReport = {
  ...heatMaps.heatmap,
  title: "Countries by their growth",
  table: growth,
  shape: { ...heatMaps.heatmap.shape, metrics: ["population", "growth"] },
};

/** The chart below the selector that filters it. */
function below(sketch: Omit<SampleSelector, "k" | "ckey">, sample: SampleReport): AuthoredUnit[] {
  // The samples are objects of other modules, so the selector goes into a copy, and the prefix
  // gives that copy a key apart from the sample's own.
  const k = `filtered-${sample.k}`;
  const selector: SampleSelector = { ...sketch, k: `${k}-by`, ckey: `${k}-by` };
  // The new list replaces whatever selectors the sample had. The control below gets the same
  // selector object.
  const report: SampleReport = { ...sample, k, selectors: [selector] };
  const look = { font: FONT, ttl: { height: "20px", font: FONT } };
  return [
    { k: selector.k, t: T.SELECTOR, at: [8, 8, 344, 96], look, selector: [report, selector] },
    { k, t: T.QUIBVISUALIZATION, at: [8, 112, 344, 440], look: TITLE, defn: { ttl: report.title }, report },
  ];
}

const years = { title: "Years", style: STYLE.PULLDOWN, attribute: "year", more: { multi: true, showall: true } };
const companies = { title: "Company", style: STYLE.PULLDOWN, attribute: "company", more: { showall: true } };
/** One of the companies came later than the others. */
const { stocks } = timeSeries as { stocks: SampleReport };
/**
 * Empty actions replace those of the sample's shape. The spreads make new objects, so stocks
 * itself stays as it was.
 */
const prices: SampleReport = { ...stocks, title: "Share prices", shape: { ...stocks.shape, actions: {} } };
/**
 * The metric is the id of one that the growth table adds, so this selector belongs to a chart of
 * that table.
 */
const shares = { title: "Growth since 1955", style: STYLE.METRIC_SLIDER, metric: "growth" };

export const filteredCharts: AuthoredDocument = {
  title: "Charts below filters",
  layouts: [
    newLayout("L1", "Work", below(years, timeSeries.timeseries)),
    newLayout("L2", "Growth", below(shares, grown)),
    newLayout("L3", "Prices", below(companies, prices)),
  ],
};
