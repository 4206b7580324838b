/** A report that the simulator offers: what it shows of which table, and in which style. */
import type { TransactionInfo } from "../../src/grid/edit/_HasCellControls";
import { Aggregation } from "../../src/heatmap/data/metrics";
import type { GridData } from "../../src/models/gridData";
import { enlarge } from "./enlarge";
import { gridData } from "./gridData";
import type { Shape } from "./pivot";
import type { SampleSelector } from "./selectorUnits";
import { seriesData } from "./seriesData";
import { sortRows } from "./sortRows";
import type { Table } from "./table";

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
  grid?: Pick<GridData, "lhv" | "rh" | "afw" | "afc" | "co" | "dcv">;
  /** How its cells are edited. */
  txi?: TransactionInfo;
  /** How users have sorted a micro chart: by a metric or an attribute. */
  sorted?: { id: string; isUp: boolean; isTree: boolean };
  /** The selectors of a document that filter it. */
  selectors?: SampleSelector[];
}

/** Reports of one style by their ids, which are their units' keys as well unless others are given. */
export function reportsOf<Id extends string>(
  visName: string,
  reports: Record<Id, Omit<SampleReport, "k" | "visName"> & { k?: string }>,
): Record<Id, SampleReport> {
  const filled = Object.entries<(typeof reports)[Id]>(reports).map(([id, report]) => [
    id,
    { k: id, visName, ...report },
  ]);
  return Object.fromEntries(filled);
}

const { Sum, Avg, Max, Min } = Aggregation;
const AGGREGATIONS = { sum: Sum, count: Sum, avg: Avg, max: Max, min: Min };

/** A heat map would add up what the table takes an average of. */
const aggregationsOf = ({ metrics }: Table) =>
  Object.fromEntries(metrics.map(({ id, total = "sum" }) => [`agf${id}`, String(AGGREGATIONS[total])]));

/**
 * The `model` of the report's widget configuration, or of a server answer after a change of the shape. A grid has its widths
 * in dots of the screen.
 */
export function modelOf(report: SampleReport, changed?: Shape, density?: number): GridData {
  const { visName, table, vp } = report;
  const isHeatMap = visName.startsWith("HeatMap");
  return writeModel(isHeatMap ? { ...report, vp: { ...aggregationsOf(table), ...vp } } : report, changed, density);
}

function writeModel(
  { k, visName, vp, grid, table, shape, sorted }: SampleReport,
  changed: Shape = shape,
  density = 1,
): GridData {
  const write = visName.startsWith("TimeSeries") ? seriesData : gridData;
  const data = write(table, changed);
  const model = { ...data, k, mid: "M1", sid: 1, visName, ...grid, ...(vp && { vp }) };
  if (sorted) return sortRows(model, sorted.id, sorted.isUp, sorted.isTree);
  return grid ? enlarge(model, density) : model;
}
