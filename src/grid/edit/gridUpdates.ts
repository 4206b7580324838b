/** What an editable grid tells of its edits: to the host at once, and as XML with the next request. */
import type { Change, EditPlace, EditRecord } from "../../models/doc/edits";
import type { Widget } from "../../widgets/Widget";
import { element, findInList, type ListValue, toAttributeValue } from "./records";

/** Where a cell's value belongs. */
export interface KeyContext extends EditPlace {
  /** Of a metric. */
  metric_id?: string;
  /** Of an attribute. */
  ax?: number;
  atid?: string;
  form_id?: string;
  fi?: number;
  ui?: number;
  tui?: number;
  rs?: number;
  tp?: number;
  /** Data type and control type. */
  dt?: number;
  t?: number;
  /** The list that the value was chosen from, and its key. */
  vls?: ListValue[];
  k?: string;
}

export type EditedValue = KeyContext & Pick<Change, "v" | "eid">;

/** Kinds of records. */
const TYPES = { attribute: 1, metric: 2, mark: 4, unmark: 5, unlistedAttribute: 6, unlistedMetric: 7 } as const;

/** States of a row. */
export const [MARKED, UNMARKED] = [1, -1];
/** Stands for all rows. */
export const ALL = -1;

/** A header whose element is marked, with all the rows that it spans. */
export interface HeaderMark {
  o: number;
  rs: number;
  /** Index of the cell. */
  k: number;
}

const [MARK, CHANGE] = [1, 2];
const [ACTION_UNMARK, ACTION_MARK] = [1, 2];

/** Rows rising, the mark of all of them last. */
const inKeyOrder = <T>(map: Record<string, T>): [key: number, value: T][] =>
  Object.entries(map)
    .map(([key, value]): [number, T] => [Number(key), value])
    .sort(([a], [b]) => (a < 0 ? 1 : 0) - (b < 0 ? 1 : 0) || a - b);

/** The row mark that is being told: of a row, or of all (-1). */
export interface MarkChange {
  r: number;
  v: number;
}

interface Grid extends Widget {
  k: string;
  sid?: number;
  treeType?: number;
  mghMarks?: Record<number, HeaderMark> | undefined;
}

export const markUpdate = ({ k, sid }: Grid, { r, v }: MarkChange): EditRecord => ({
  manipulation: MARK,
  actionType: v === UNMARKED ? ACTION_UNMARK : ACTION_MARK,
  rowOrdinal: r,
  nodeKey: k,
  sliceId: sid,
});

/** The entry of the list that the value stands for. */
const listedAs = ({ k, vls, v, eid }: EditedValue): ListValue | undefined =>
  k && vls ? findInList(vls, v, eid) : undefined;

export function changeUpdate({ k, sid }: Grid, value: EditedValue | undefined, autoRefresh: boolean): EditRecord {
  return { manipulation: CHANGE, nodeKey: k, sliceId: sid, cells: value ? [cellUpdate(value)] : [], autoRefresh };
}

function cellUpdate(value: EditedValue): object {
  const { isMv, o, co, atid, form_id, tui, ui, dt, t, k, v } = value;
  const place = isMv ? { colOrdinal: co } : { attId: atid, formId: form_id, unitIndex: Number(tui) ? tui : ui };
  const listed = listedAs(value);
  return {
    rowOrdinal: o,
    ...place,
    newValue: toAttributeValue(v),
    dataType: dt,
    ...(t !== undefined && { transactionType: t }),
    ...(listed && { controlKey: k, elementId: listed.eid }),
  };
}

/** `tellsUnlisted`: a value that its list lacks is told as such, without the value. */
function cellXml(value: EditedValue, marksHeaders: boolean, tellsUnlisted: boolean): string {
  const { isMv, ax, atid, form_id, co, metric_id, o, tp, dt, k, vls, v } = value;
  const listed = listedAs(value);
  const ordinal = isMv ? { rordinal: o } : { ordinal: o };
  const place = isMv ? { cordinal: co, metric_id } : { ax, attribute_id: atid, form_id };
  if (tellsUnlisted && k && vls && !listed) {
    const types = isMv ? TYPES.unlistedMetric : TYPES.unlistedAttribute;
    const flags = isMv ? undefined : 1;
    return element("cli", place, element("updt", { types, ...ordinal, rw_control_key: k, flags }));
  }
  const control = listed && { rw_control_key: k, element_id: listed.eid ?? "" };
  const flags = !isMv && marksHeaders ? 1 : undefined;
  return element("cli", place, element("updt", { types: tp, ...ordinal, ...control, value: v ?? null, dt, flags }));
}

/** The grid's edits and marks, by row; nothing while there are none. */
export function gridXml(
  grid: Grid,
  values: readonly EditedValue[],
  marks: Record<number, number>,
  contextOf: (cell: number) => KeyContext | undefined,
  { tellsUnlisted = false, sortsAsText = false } = {},
): string {
  const { mghMarks, k, sid, treeType } = grid;
  const spans = Object.values(mghMarks ?? {});
  const cells = values.filter(({ rowop }) => !rowop).map((value) => cellXml(value, !!mghMarks, tellsUnlisted));
  const sorted = sortsAsText ? Object.entries(marks).sort(([a], [b]) => (a < b ? -1 : 1)) : inKeyOrder(marks);
  // A marked header stands for its rows.
  const rows = sorted.filter(([row, state]) => {
    return state !== MARKED || !spans.some(({ o, rs }) => Number(row) >= o && Number(row) < o + rs);
  });
  if (!cells.length && !rows.length) return "";
  const headers = inKeyOrder(mghMarks ?? {}).map(([row, { k: cell }]) => {
    const { atid, form_id } = contextOf(cell) ?? {};
    return element("mark", { rordinal: row, types: TYPES.mark, flags: 1, attribute_id: atid, form_id });
  });
  const marked = rows.map(([row, state]) => {
    return element("mark", { rordinal: row, types: state === MARKED ? TYPES.mark : TYPES.unmark });
  });
  const attributes = { rw_tree_type: treeType, rw_node_key: k, slice_id: sid };
  return element("gr", attributes, [...cells, ...headers, ...marked].join(""));
}
