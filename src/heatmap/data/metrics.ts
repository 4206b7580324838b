/** The metrics among the value columns: their names, and which of them give the rectangles size and colour. */
import type { GridData, HeaderCell, TitleElement } from "../../models/gridData";
import type { HeatMapData } from "./_HasHeatMapData";
import type { SavedHeatMap } from "./properties";

/** How the values of several rows or entities become one. Others than these act as `Sum`. */
export const Aggregation = { Sum: 0, Avg: 1, Cnt: 2, Max: 3, Min: 4, GeoAvg: 5 } as const;

const AGGREGATION_LABELS = [
  "Sum of {0}",
  "Average of {0}",
  "Count of {0}",
  "Maximum of {0}",
  "Minimum of {0}",
  "Geometry Average of {0}",
];

/** Stands for no metric in saved properties. */
export const NO_METRIC = "--";

export const formatAggregationLabel = (name: string, aggregation?: number): string =>
  // A function, since "$&" in a name must not be taken for a pattern.
  (AGGREGATION_LABELS[aggregation!] ?? AGGREGATION_LABELS[0]!).replace("{0}", () => name);

const metricCells = (data: GridData): HeaderCell[] => data.ghs?.chs?.items?.[0]?.items ?? [];

export const countMetrics = (data: GridData): number => metricCells(data).length;

/** The elements of a value column, one for each column title. */
function columnElements(data: GridData, column: number): TitleElement[] {
  const headers = data.ghs?.chs?.items;
  return (data.gts?.col ?? []).flatMap(({ es }, title) => es?.[headers?.[title]?.items?.[column]?.idx ?? -1] ?? []);
}

function getMetricId(data: GridData, column: number): string {
  return columnElements(data, column)
    .map(({ oid, id }) => oid ?? id)
    .join(" ");
}

/** "--" for a column that isn't there. */
export function getMetricName(data: GridData, column: number): string {
  if (!metricCells(data)[column]) return NO_METRIC;
  return columnElements(data, column)
    .map(({ n }) => n)
    .join(" ");
}

/** The mask of the column's numbers; empty when it has none. */
export function getFormatString({ gvs }: GridData, column: number): string {
  return gvs?.items?.[0]?.items?.[column]?.formatstring?.replaceAll("'", '"') ?? "";
}

/** Whether the rows there are have an empty cell each in this column. */
function hasNoValues({ gvs }: GridData, column: number): boolean {
  return (gvs?.items ?? []).every(({ items }) => items?.[column]?.rv === "");
}

/** Finds the columns of the two metrics. A metric without values is no metric: rectangles are then all of one size. */
export function selectMetrics(map: HeatMapData): void {
  const { props, model } = map;
  const count = countMetrics(model!);
  const ids = Array.from({ length: count }, (_, column) => getMetricId(model!, column));
  map.metricArray = [...ids, NO_METRIC];
  const find = (id: string | undefined, byDefault: number) => {
    const found = id === undefined || id === NO_METRIC ? -1 : map.metricArray.lastIndexOf(id);
    return found < 0 ? byDefault : found;
  };
  map.sizeMetricIndex = find(props.sizeMetricID, 0);
  map.colorMetricIndex = find(props.colorMetricID, count > 1 ? 1 : 0);
  props.sizeMetricID ??= map.metricArray[map.sizeMetricIndex]!;
  props.colorMetricID ??= map.metricArray[map.colorMetricIndex]!;
  const isMissing = (id: string, column: number) => id === NO_METRIC || hasNoValues(model!, column);
  map.sizeByMetricMissing = isMissing(props.sizeMetricID, map.sizeMetricIndex);
  map.colorByMetricMissing = isMissing(props.colorMetricID, map.colorMetricIndex);
  if (map.sizeByMetricMissing) {
    props.sizeMetricEnabled = false;
    props.sizeMetricID = NO_METRIC;
    map.sizeMetricIndex = count;
  }
  if (map.colorByMetricMissing) props.colorMetricEnabled = false;
  map.colorTheme.hasNoColorMetric = props.colorMetricID === NO_METRIC;
  if (!props.sizeMetricEnabled && !props.colorMetricEnabled) props.showLegend = false;
}

/** Reads how each metric is summed up, and the limits of the colour range. */
export function readAggregationSettings(map: HeatMapData): void {
  const saved: SavedHeatMap = map.model!.vp ?? {};
  const id = map.props.colorMetricID;
  map.aggFunctions = map.metricArray
    .slice(0, -1)
    .map((metric) => Number.parseInt(saved[`agf${metric}`] ?? "", 10) || Aggregation.Sum);
  const isLimited = id !== NO_METRIC && saved[`mle${id}`] === "true";
  const limit = (key: "mlma" | "mlmi") => (isLimited ? Number.parseFloat(saved[`${key}${id}`] ?? "") : Number.NaN);
  map.mlmax = limit("mlma");
  map.mlmin = limit("mlmi");
}
