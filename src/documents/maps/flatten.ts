/** Writes grid data as two texts for the map of the phone app. */
import { completeRows, findTitlePlaces } from "../../models/grid/headerRows";
import type { GridData, GridTitle } from "../../models/gridData";

const [UNIT, ROW, CELL, PART, THRESHOLD] = ["\u001f", "\u001e", "\u001d", "\u001c", "\u001b"] as const;

export interface FlatData {
  prop: Record<string, any>;
  /** The names of all elements. */
  es: string;
  /** The rows: elements and values. */
  data: string;
}

const pick = (title: GridTitle, names: readonly string[]): object =>
  Object.fromEntries(
    names.flatMap((name) => ((title as any)[name] === undefined ? [] : [[name, (title as any)[name]]])),
  );

const namesOf = (titles: readonly GridTitle[]): string =>
  titles.map(({ es }) => (es ?? []).map(({ n }) => n ?? "").join(PART)).join(ROW);

/** Reports list the thresholds of one metric, or those of each metric by its place. */
export function thresholdOf(thresholds: any, metric: number, cell: any): any {
  if (cell?.ti === undefined) return undefined;
  return (Array.isArray(thresholds) ? thresholds : thresholds?.[metric])?.[cell.ti];
}

/** The thresholds get their types, which only the cells know. */
function cellText(cell: any, metric: number, thresholds: any): string {
  const { v = "", rv, ti, ts } = cell;
  const text = `${v}${PART}${rv || 0}`;
  if (ti === undefined && ts === undefined) return text;
  const threshold = thresholdOf(thresholds, metric, cell);
  if (threshold) threshold.ty = cell.ty;
  return `${text}${PART}${ti ?? ""}${THRESHOLD}${ts ?? ""}`;
}

export function flatten(data: GridData & Record<string, any>): FlatData {
  const { gts, ghs, gvs, th, vp } = data;
  const { row = [], col = [] } = gts ?? {};
  if (!ghs || !row.length) data.eg ||= "no data returned";
  if (data.eg) return { prop: {}, es: "", data: "" };
  const rows = completeRows(data, findTitlePlaces(data));
  const headers = rows.map((cells) => cells.map(({ idx }) => idx).join(CELL));
  const values = (gvs?.items ?? []).map(({ items }) =>
    (items ?? []).map((cell, metric) => cellText(cell, metric, th)).join(CELL),
  );
  return {
    prop: {
      vp,
      th,
      gts: {
        row: row.map((title) => pick(title, ["n", "id", "fid", "fs", "sc"])),
        col: col.map((title) => pick(title, ["n", "id", "fid"])),
      },
    },
    es: `${namesOf(row)}${UNIT}${namesOf(col)}`,
    data: `${headers.join(ROW)}${UNIT}${values.join(ROW)}`,
  };
}
