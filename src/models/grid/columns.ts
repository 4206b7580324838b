/** The columns of a grid as lists: what each one shows, and how wide it is. */
import {
  type GridData,
  type GridTitle,
  type HeaderCell,
  OBJECT_TYPE,
  type TitleElement,
  type TitleForm,
  type UnitInfo,
} from "../gridData";
import { isMetricsTitle, parentIn } from "./cells";
import { type Datasets, datasetReader } from "./datasets";

/** A row title, or the element of the metric in that column. */
export type ColumnDescriptor = GridTitle | TitleElement;

export interface ResizableColumn {
  n: string;
  did: string;
  /** Place of the form among the unit's forms, counted from 1. */
  depth: number;
  t: number;
  width: number;
  widthModel: { top: Record<string, any>; bottom: Record<string, any> };
}

/** What stands in the title's columns: its own form where the unit has a title per form, else each of the unit's forms. */
function columnsOf({ fs = [], fix, fid }: GridTitle): (TitleForm | undefined)[] {
  if (fix) return [fs.find(({ id }) => id === fid) ?? fs[fix - 1]];
  return fs.length ? fs : [undefined];
}

/** The header of the metric that a column header stands under, or is itself. */
function metricHeader(data: GridData, cell: HeaderCell): HeaderCell | undefined {
  let at: HeaderCell | undefined = cell;
  while (at && at.mix == null) at = parentIn(data.ghs?.chs, at);
  return at;
}

/** One descriptor for each column: the row titles, then the metrics, each with the columns that show it (`_ridx`). */
export function columnDescriptors(data: GridData): ColumnDescriptor[] {
  const { row = [], col = [], rec } = data.gts ?? {};
  let metrics = row.find(isMetricsTitle)?.es ?? [];
  const columns: ColumnDescriptor[] = row.flatMap((title) => columnsOf(title).map(() => title));
  if (!col.length) return metrics[0] ? [...columns, metrics[0]] : columns;

  for (const title of col.filter(isMetricsTitle)) {
    metrics = title.es ?? [];
    if (!rec || !row.length) columns.push(title);
  }
  const first = columns.length;
  const cells = data.ghs?.chs?.items?.at(-1)?.items ?? [];
  const headers = cells.map((cell) => metricHeader(data, cell)?.mix);
  const everyColumn = cells.map((_, position) => first + position);
  const shownBy = new Map<number | undefined, number[]>([[undefined, everyColumn]]);
  headers.forEach((mix, position) => {
    if (mix == null) return;
    if (!shownBy.has(mix)) shownBy.set(mix, []);
    shownBy.get(mix)!.push(first + position);
  });
  cells.forEach((cell, position) => {
    const mix = headers[position];
    const metric = metrics[mix ?? (cell.pi ? 0 : cell.idx)] ?? metrics[0];
    if (!metric) return;
    metric._ridx = shownBy.get(mix)!;
    columns.push(metric);
  });
  return columns;
}

/** The columns that can be resized: one for each form of the row units, then the metrics. */
export function resizableColumns(data: GridData, datasets?: Datasets): ResizableColumn[] {
  const { rows = [], mx = [], tma } = data.gsi ?? {};
  const titles = [...(data.gts?.row ?? []), ...(data.gts?.col ?? [])];
  const { top = [], bottom = [] } = data.twm ?? {};
  const columns: ResizableColumn[] = [];
  const add = ({ did, n, t = OBJECT_TYPE.metric }: UnitInfo, forms: (TitleForm | undefined)[]) => {
    const known = datasetReader.getFormsByAttrId(did, datasets);
    forms.forEach((form, position) => {
      const at = columns.length;
      const name = known.find(({ fid }) => fid === form?.id)?.fnm;
      columns.push({
        n: name ? `${n} - ${name}` : n,
        did,
        depth: position + 1,
        t,
        width: Number.parseInt(String(bottom[at]?.w), 10) || 0,
        widthModel: { top: top[at] ?? {}, bottom: bottom[at] ?? {} },
      });
    });
  };
  for (const unit of rows) add(unit, titles.filter(({ id }) => id === unit.did).flatMap(columnsOf));
  for (const metric of Number(tma) === 1 ? mx.slice(0, 1) : mx) add(metric, [undefined]);
  return columns;
}
