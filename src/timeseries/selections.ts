/** What a point of a time series selects or links to, by the headers of its row and its line. */
import type { ChartModel, HeaderLevel } from "../charts/chart";
import { ACTION } from "../models/gridData";
import { ALL_ELEMENTS, allowsAll } from "../models/targets";
import type { SelectedElement, TappedCell, XtabCell } from "../models/xtab/cell";

/** A point by its position in the data and its line. */
export interface PointAddress {
  rowIdx: number;
  serieIdx: number;
}

/** The element of a header level that a point belongs to. */
interface PointElement {
  level: HeaderLevel;
  /** Position among the metrics; attributes have none. */
  metric?: number;
  _e: { id?: string; n?: string };
  hasLinks: boolean;
}

const hasSelector = ({ sc }: HeaderLevel): boolean => !!sc?.tks;
const hasLinks = ({ lm }: HeaderLevel, map = 0): boolean => !!lm?.[map]?.links?.length;

function attributeElement(level: HeaderLevel, index: number): PointElement {
  return { level, _e: { id: level.eid?.[index], n: level.es?.[index] }, hasLinks: hasLinks(level) };
}

const rowElements = ({ rowHeaders = [], ri }: ChartModel, { rowIdx }: PointAddress): PointElement[] =>
  rowHeaders.map((level, n) => attributeElement(level, ri?.[rowIdx]?.[n] ?? -1));

/** From the innermost level, that of the metrics, outwards. */
function columnElements({ colHeaders = [], series }: ChartModel, { serieIdx }: PointAddress): PointElement[] {
  const elements = colHeaders.map((level, n) => {
    const index = series[serieIdx]!.hi[n]!;
    const item = level.items?.[index];
    if (!item?.cs) return attributeElement(level, index);
    return { level, metric: index, _e: { id: item.id!, n: item.n }, hasLinks: hasLinks(level, index) };
  });
  return elements.reverse();
}

/** Whether any row does something when it is tapped. */
export const rowsAct = ({ rowHeaders = [] }: ChartModel): boolean =>
  rowHeaders.some((level) => hasSelector(level) || hasLinks(level));

export const lineActs = (model: ChartModel, point: PointAddress): boolean =>
  columnElements(model, point).some((element) => hasSelector(element.level) || element.hasLinks);

/** A chain of header nodes, each of which has the next one as its parent under that name. */
const chain = (elements: PointElement[], link: "_lp" | "_tp", axis: number): XtabCell | undefined =>
  elements.reduceRight<XtabCell | undefined>(
    (next, { level, _e }) => ({ titleInfo: level, _e, ...(next && { [link]: next, axis }) }) as XtabCell,
    undefined,
  );

/** The node of a metric's link: it knows all headers of its point. */
function metricNode(element: PointElement, rows: PointElement[], columns: PointElement[]): XtabCell {
  const _lp = chain(rows, "_lp", 1);
  const _tp = chain(columns, "_tp", 2);
  const axis = _tp ? 2 : _lp ? 1 : undefined;
  return { titleInfo: element.level, mix: element.metric, _lp, _tp, axis } as XtabCell;
}

/**
 * What a tap on the point means, or with `toAll` what takes its selection back. Nothing when it means nothing, or when
 * the selection can't be taken back.
 */
export function tappedPoint(
  model: ChartModel,
  point: PointAddress,
  toAll: boolean,
): Pick<TappedCell, "at" | "scObjList" | "node"> | undefined {
  const rows = rowElements(model, point);
  const columns = columnElements(model, point);
  const elements = [...rows, ...columns];
  const selecting = elements.flatMap(({ level: { sc, at }, _e }) => (sc?.tks ? { sc, at, _e } : []));
  if (toAll && selecting.some(({ sc }) => !allowsAll(sc))) return undefined;
  if (selecting.length) {
    const scObjList = selecting.map(
      ({ sc, _e }): SelectedElement => ({ sc, es: _e.n, eid: toAll ? ALL_ELEMENTS : _e.id }),
    );
    return { at: (Number(selecting.at(-1)!.at) || 0) | ACTION.selector, scObjList };
  }
  const linked = elements.find((element) => element.hasLinks && element.metric === undefined);
  if (linked) return { at: ACTION.link, node: { titleInfo: linked.level, _e: linked._e } as XtabCell };
  const metric = columns.find((element) => element.hasLinks);
  const attributes = columns.filter((element) => element.metric === undefined);
  return metric && { at: ACTION.link, node: metricNode(metric, rows, attributes) };
}

/** The name of a line: that of its element in each level of the column headers. */
export function legendName(
  { colHeaders }: Pick<ChartModel, "colHeaders">,
  { hi }: { hi: number[] },
  n: number,
): string {
  if (!colHeaders?.length) return "null";
  const nameAt = (level: number, index: number) =>
    colHeaders[level]!.items?.[index]?.n ?? colHeaders[level]!.es?.[index] ?? "";
  if (colHeaders.length === hi.length) {
    return hi
      .map((index, level) => nameAt(level, index))
      .filter((name) => name)
      .join(" ");
  }
  const [first] = colHeaders;
  const count = first!.items?.length ?? first!.es?.length ?? 1;
  return nameAt(0, n % count);
}
