/** Which columns a micro chart has, as a list of tokens: that of a stored layout where it still fits, or the usual one. */
import type { GridTitle } from "../../models/gridData";
import type { MicroChartProps, SavedMicroChart } from "../properties";
import { BULLET_METRICS } from "./rowModels";
import type { RowTitle } from "./titles";

const CHARTS = { line: "LineChart", bar: "BarChart", bullet: "GaugeChart" } as const;
const chartTokens: readonly string[] = Object.values(CHARTS);
export type ChartToken = (typeof CHARTS)[keyof typeof CHARTS];
/** Tokens of the charts, and of the names of key figures. A number is a metric, all others are attributes. */
export const TOKEN = { ...CHARTS, metric: "Metric" } as const;
export const isChart = (token: string): token is ChartToken => chartTokens.includes(token);
export const isMetric = (token: string): boolean => /^\d+$/.test(token);

/** What decides the columns. */
export interface Layout {
  titles: RowTitle[];
  firstCategory: number;
  metrics: GridTitle;
  isTree: boolean;
  isKPI: boolean;
  /** Attributes stay while the charts scroll. */
  isSplit: boolean;
  props: MicroChartProps;
}

/** A title has a column for each form. */
function tokensOf({ id, forms, title, isCustomGroup }: RowTitle): string[] {
  if (isCustomGroup) return [id];
  if (forms.length) return forms.map((form) => `${id}:${form}`);
  return [title.fid ? `${id}:${title.fid}` : id];
}

/** Whether the column of that token shows the title. */
export const shows = (title: RowTitle, token: string): boolean =>
  token === title.id || token === `${title.id}:${title.title.fid}` || tokensOf(title).includes(token);

function metricTokens(count: number, { sparklineProps, barProps, bulletProps, otherProps }: MicroChartProps): string[] {
  const { mbShowForHiddenGraphs: showsAll } = otherProps;
  const hasChart = sparklineProps.mbShow || barProps.mbShow || (bulletProps.mbShow && count >= BULLET_METRICS);
  const from = (first: number, end: number) =>
    Array.from({ length: Math.max(Math.min(end, count) - first, 0) }, (_, n) => String(first + n));
  const tokens: string[] = [];
  if (sparklineProps.mbShow) tokens.push(TOKEN.line);
  if (barProps.mbShow) tokens.push(TOKEN.bar);
  if (hasChart ? sparklineProps.mbAssMetric : showsAll) tokens.push("0");
  if (count < BULLET_METRICS) return [...tokens, ...from(2, count)];
  if (bulletProps.mbShow) tokens.push(...(bulletProps.mbAssMetric ? ["2"] : []), TOKEN.bullet);
  else if (showsAll) tokens.push(...from(2, BULLET_METRICS));
  return [...tokens, ...from(BULLET_METRICS, count)];
}

const buildDefaultKpiColumnOrder = ({ props }: Layout): string[] => [
  TOKEN.metric,
  ...metricTokens(props.otherProps.mnMetricsPerKPI, props),
];

function buildDefaultColumnOrder({ titles, firstCategory, metrics, isTree, props }: Layout): string[] {
  const attributes = isTree ? [titles[0]!.id] : titles.slice(0, firstCategory).flatMap(tokensOf);
  return [...attributes, ...metricTokens(metrics.es?.length ?? 0, props)];
}

/** The objects for which a layout is stored. */
function expectedIds({ titles, firstCategory, metrics, isTree, isKPI, props }: Layout): string[] {
  const metricIds = (metrics.es ?? []).map(({ oid, id }) => oid ?? id ?? "");
  if (isTree) return metricIds;
  if (isKPI) return [TOKEN.metric, ...metricIds.slice(2, props.otherProps.mnMetricsPerKPI)];
  return [...titles.slice(0, firstCategory).flatMap(({ id, forms }) => [id, ...forms.slice(1)]), ...metricIds];
}

/** The stored order with metrics as numbers, or nothing when it was made for other columns. */
function validateColumnOrder(stored: readonly string[], layout: Layout): string[] | undefined {
  const { titles, metrics, isTree, isKPI, isSplit, props } = layout;
  if (isSplit) return undefined;
  const { mpColumnIDs, mpColumnIDsInTreeMode } = props.otherProps;
  const ids = isTree ? mpColumnIDsInTreeMode : mpColumnIDs;
  const expected = expectedIds(layout);
  if (ids.length === 1 || (isKPI && !ids.length)) return undefined;
  if (ids.length !== expected.length || !expected.every((id) => ids.includes(id))) return undefined;
  const order: string[] = [];
  for (const given of stored) {
    if (isChart(given) || given === TOKEN.metric) {
      order.push(given);
      continue;
    }
    const token = given.at(-2) === "|" ? given.slice(0, -2) : given;
    const metric = metrics.es?.findIndex(({ oid, n }) => token === oid || token === n) ?? -1;
    const isKnown = metric >= 0 || titles.some((title) => shows(title, token));
    if (given.length < 3 || !isKnown) return undefined;
    order.push(metric >= 0 ? String(metric) : isKPI ? "0" : token);
  }
  return order;
}

/** The columns and their stored widths. Those of a layout that doesn't fit any more are dropped. */
export function findColumnOrder(layout: Layout, vp: SavedMicroChart = {}): { order: string[]; widths: number[] } {
  const usual = () => (layout.isKPI ? buildDefaultKpiColumnOrder(layout) : buildDefaultColumnOrder(layout));
  // A chart that was saved as a list and as a tree has a layout for each.
  const [stored, storedWidths] = layout.isTree
    ? [vp.tco || vp.co, vp.tcw || vp.cw]
    : [vp.co || vp.tco, vp.cw || vp.tcw];
  const order = stored ? validateColumnOrder(String(stored).split(","), layout) : usual();
  if (!order) return { order: usual(), widths: [] };
  const widths = String(storedWidths || "")
    .split(",")
    .map(Number.parseFloat);
  return { order, widths: widths.length === order.length && widths.every((width) => width > 0) ? widths : [] };
}
