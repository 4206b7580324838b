/** Charts of data that nobody has thought of: every number stands for another one, below a choice of years. */
import { SELECTOR_STYLES, EnumRWUnitType as T } from "../../src/models/document";
import { METRICS, type Shape } from "../reports/pivot";
import type { SampleReport } from "../reports/SampleReport";
import type { SampleSelector } from "../reports/selectorUnits";
import { type Attribute, formsOf, type Metric, read, type Table } from "../reports/table";
import { type AnyGrid, Dice } from "./anyGrid";
import { newLayout } from "./forms";
import { population } from "./tables";

const STYLES = {
  heatMap: "HeatMapVisualizationStyle",
  microChart: "MicroChartsVisualizationStyle",
  timeSeries: "TimeSeriesAjaxVisualizationStyle",
};

/** Other names: some that several elements share, and further forms. */
function drawAttribute(dice: Dice, attribute: Attribute): Attribute {
  const [first] = formsOf(attribute);
  const { id, name, key } = attribute;
  const short = { ...first!, source: (row: object) => String(read(row, key)).slice(0, 2) };
  const forms = [dice.chance(20) ? short : first!];
  if (dice.chance(25)) forms.push({ id: `${id}-code`, name, source: (row) => `#${read(row, key)}` });
  return { ...attribute, forms };
}

/** Values that are missing, below 0, huge or tiny; some metrics have one name. */
function drawMetric(dice: Dice, metric: Metric): Metric {
  const factor = dice.one(1, 1, 1, -1, 1e9, 1e-3);
  const isSparse = dice.chance(25);
  const isMixed = dice.chance(20);
  return {
    ...metric,
    name: dice.chance(15) ? "Value" : metric.name,
    format: dice.chance(15) ? "0.0%" : metric.format,
    thresholds: metric.thresholds?.some(({ image }) => image) || dice.chance(50) ? undefined : metric.thresholds,
    source(row) {
      const letters = Object.values(row).join("").length;
      if (isSparse && letters % 3 === 0) return null;
      return read(row, metric.source) * factor * (isMixed && letters % 2 ? -1 : 1);
    },
  };
}

const choice: SampleSelector = {
  ...{ k: "choice", ckey: "choice", title: "Year", style: SELECTOR_STYLES.BUTTON, attribute: "year" },
  more: { horiz: true, showall: true },
};

export function anyChart(seed: number): AnyGrid {
  const dice = new Dice(seed);
  const kind = dice.one("heatMap", "microChart", "timeSeries");
  const step = dice.one(1, 3, 7, 31, 700);
  const table: Table = {
    rows: population.rows.filter((_, at) => at % step === 0),
    attributes: population.attributes.map((one) => drawAttribute(dice, one)),
    metrics: population.metrics.map((one) => drawMetric(dice, one)),
  };
  const ids = (list: { id: string }[], count: number) => dice.some(list, count).map(({ id }) => id);
  const used = ids(table.attributes, dice.one(1, 2, 2, 3));
  const columns = kind === "timeSeries" && used.length > 1 ? [used.pop()!, METRICS] : undefined;
  const shape: Shape = {
    rows: used,
    columns,
    metrics: ids(table.metrics, dice.one(1, 2, 3, 4)),
    totals: columns ? [] : used.filter(() => dice.chance(25)),
    formCells: dice.chance(75) && kind !== "timeSeries",
    merged: dice.chance(30),
  };
  const k = `chart-${seed}`;
  const report: SampleReport = {
    k,
    title: `Chart ${seed}`,
    visName: STYLES[kind],
    table,
    shape,
    vp: {},
    selectors: [choice],
  };
  const layout = newLayout("L1", "Chart", [
    { k: choice.k, t: T.SELECTOR, at: [8, 8, 344, 60], look: { font: "13px Arial" }, selector: [report, choice] },
    { k, t: T.QUIBVISUALIZATION, at: [8, 76, 344, 480], report, defn: {} },
  ]);
  return { ...report, document: { title: report.title, layouts: [layout] } };
}

/** The same by its key. */
export function drawChart(key: string): AnyGrid | undefined {
  const [, seed] = /^chart-(\d+)$/.exec(key) ?? [];
  return seed ? anyChart(Number(seed)) : undefined;
}
