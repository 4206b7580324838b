/** The column layout of an interactive grid: a table column for each group of attribute forms or metrics. */
import { type ColumnWidth, type GridData, type HeaderCell, type Numeric, OBJECT_TYPE } from "../../models/gridData";
import type { SavedGrid } from "./properties";

/**
 * Its columns share a place and one shows at a time (`tg`), or they are stacked. Metrics stand in the members "mix0" and
 * on, as positions in a row of values; an attribute's forms have theirs in `attForms`.
 */
export interface ColumnGroup {
  tg?: boolean;
  /** Number of columns, and the one on show. */
  cl: number;
  cc: number;
  sh?: boolean;
  attForms?: { idx: number; n?: string }[];
  [metric: string]: any;
}

export interface ColumnLayout {
  cws: (ColumnWidth & { xc?: unknown })[];
  /** The groups by number, and how many there are. */
  cg: { cgc: number; [index: number]: ColumnGroup };
  /** The groups hold positions, no longer the metric indexes that the server sends. */
  hasPositions?: boolean;
}

const METRIC = /[mix]\d+$/i;

export const groupsOf = ({ cg }: ColumnLayout): ColumnGroup[] =>
  Array.from({ length: Number(cg.cgc) }, (_, index) => cg[index]!);

/** The headers of the value columns. */
export const valueHeaders = ({ ghs }: GridData): HeaderCell[] => ghs?.chs?.items?.[0]?.items ?? [];

const toggled = (cl: number, more: object): ColumnGroup => ({ tg: true, cl, cc: 0, sh: true, ...more });

/** What a grid without properties looks like: all attributes in one column, all metrics in another. */
export function defaultProperties(data: GridData): SavedGrid {
  const { row = [], col = [] } = data.gts ?? {};
  const groups = [toggled(row.length, { attForms: row.map((_, idx) => ({ idx, n: "" })) })];
  if (col.length) {
    const headers = valueHeaders(data);
    const metrics = headers.map(({ mix }, index) => [`mix${index}`, mix]);
    groups.push(toggled(headers.length, Object.fromEntries(metrics)));
  }
  const w = `${100 / groups.length}`;
  const cols: ColumnLayout = { cws: groups.map(() => ({ w })), cg: { cgc: groups.length, ...groups } };
  return { bn: "0", gr: "0", ar: "1", ct: "1", daf: `${row[0]?.id}:${row[0]?.fid}`, cols };
}

/** The server may send the numbers as texts. */
function readNumbers(group: ColumnGroup): void {
  group.cl = Number(group.cl);
  group.cc = Number(group.cc);
  for (const form of group.attForms ?? []) form.idx = Number(form.idx);
}

/** Looks up where the metrics stand. What the grid doesn't hold is left out, and so are groups without anything left. */
export function findPositions(layout: ColumnLayout, headers: readonly HeaderCell[]): void {
  groupsOf(layout).forEach(readNumbers);
  if (layout.hasPositions || !headers.length) return;
  layout.hasPositions = true;
  const kept = groupsOf(layout).flatMap((group, index) => {
    const names = Object.keys(group).filter((name) => METRIC.test(name));
    const found = names.map((name) => headers.findIndex(({ mix }) => String(mix) === String(group[name])));
    const positions = found.filter((position) => position >= 0);
    if (!positions.length && !group.attForms) return [];
    for (const name of names) delete group[name];
    positions.forEach((position, at) => {
      group[`mix${at}`] = position;
    });
    if (positions.length) {
      group.cl = positions.length;
      group.cc = Math.max(positions.indexOf(found[group.cc]!), 0);
    }
    return { group, width: layout.cws[index]! };
  });
  layout.cws = kept.map(({ width }) => width);
  layout.cg = { cgc: kept.length, ...kept.map(({ group }) => group) };
}

/** What a tap on a title or a metric's header tells. */
interface TitleCell {
  otp?: Numeric;
  _e?: { otp?: Numeric };
  /** The title's position, counted from 1 where there is a column before the titles. */
  ci?: number;
  ui?: number;
  mix?: Numeric;
}

/** The groups that a title or header stands for and that have another column to show, each with its first column. */
export function findToggled(
  layout: ColumnLayout,
  headers: readonly HeaderCell[],
  { otp, _e, ci, ui, mix }: TitleCell,
): { group: ColumnGroup; first: number }[] {
  const isAttribute = Number(otp) === OBJECT_TYPE.attribute;
  const isMetric = Number(_e?.otp) === OBJECT_TYPE.metric;
  let first = 0;
  return groupsOf(layout).flatMap((group) => {
    const at = first;
    first += group.tg ? group.cl : 1;
    const isMeant = isAttribute
      ? group.attForms?.some(({ idx }) => idx === (ci || ui))
      : isMetric && headers[group[`mix${group.cc}`]]?.mix === mix;
    return isMeant && group.tg && group.cl > 1 ? { group, first: at } : [];
  });
}
