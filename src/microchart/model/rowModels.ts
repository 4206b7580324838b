/**
 * What the rows of a micro chart show. In lists and trees a row stands for the header rows that differ in the last
 * attribute only, which are the points of its charts; in a list of key figures it stands for some metrics. Large grids
 * have thousands of rows of which few are seen, so what a row shows is worked out when it is asked for.
 */
import type { ChartModel, Series } from "../../charts/chart";
import type { GridData, GridTitle, TitleElement, ValueCell } from "../../models/gridData";
import { type ControlMatrix, type HeaderGroups, isTotal, type RowTitle } from "./titles";

/** Places of the values of a row among its metrics. */
export const VALUE = { series: 0, reference: 1, bullet: 2, maximum: 3, low: 4, medium: 5, target: 6 } as const;
/** How many metrics a bullet needs. */
export const BULLET_METRICS = 7;

export type Element = Pick<TitleElement, "id" | "n">;

export interface RowModel {
  /** A row of totals, which has no points. */
  isTotal: boolean;
  /** The values of its metrics, see `VALUE`. */
  readonly refv: (ValueCell | undefined)[];
  /** Column token → the element that the column shows. */
  readonly elms: Record<string, Element | undefined>;
  /** The text of the last point. */
  readonly tr?: string;
  /** What its charts draw. */
  readonly model: ChartModel;
  /** The first of its metrics, in a list of key figures. */
  metricIdx?: number;
}

/** The parts of the grid data that all rows need. */
export interface Source {
  data: GridData;
  titles: RowTitle[];
  headers: HeaderGroups;
  /** The titles from this one on make the points. */
  firstCategory: number;
  /** The title of the metrics. */
  metrics: GridTitle;
  /** The background colour of a style class; absent where thresholds don't colour the points. */
  colorOf?(cssClass: string): string | undefined;
}

/** What is worked out once and then a member of the object itself. */
function keep<T>(owner: object, name: string, value: T): T {
  Object.defineProperty(owner, name, { value });
  return value;
}

const valuesAt = ({ gvs }: GridData, row: number): ValueCell[] => gvs?.items?.[row]?.items ?? [];
/** What a group of rows shows of an outer title. */
const outerElement = ({ headers }: Source, { title, first }: RowTitle, group: number, form = 0) =>
  title.es?.[headers.elementOf(group, first + form)];
/** What a row shows of a title whose elements are the points. */
const pointElement = ({ headers }: Source, { title, first }: RowTitle, row: number, form = 0) =>
  title.es?.[headers.pointOf(row, first + form)];

/** Names, values and texts as charts take them. */
function chartModel(
  categories: string[],
  title: GridTitle,
  { metrics }: Source,
  first: number,
  line: Omit<Series, "hi">,
) {
  const names = (metrics.es ?? []).map(({ n }) => n);
  return {
    categories: { items: categories, tn: title.dn ?? title.n },
    mtrcs: { items: names },
    colHeaders: [{ items: [{ n: names[first] ?? "" }] }],
    series: [{ ...line, hi: [0] }],
    rowHeaders: [{ n: title.n }],
    mvalues: [],
  } satisfies ChartModel;
}

class GroupRow implements RowModel {
  constructor(
    private readonly source: Source,
    readonly group: number,
    /** Its header rows: the first one, and the one behind the last. */
    readonly start: number,
    readonly end: number,
    readonly isTotal: boolean,
  ) {}

  get refv(): ValueCell[] {
    return valuesAt(this.source.data, this.end - 1);
  }

  get elms(): Record<string, Element | undefined> {
    const { source } = this;
    const elements: Record<string, Element | undefined> = Object.create(null);
    for (const title of source.titles.slice(0, source.firstCategory)) {
      const { id, forms } = title;
      const shown = forms.map((_, form) => outerElement(source, title, this.group, form));
      forms.forEach((form, n) => {
        elements[`${id}:${form}`] = shown[n];
      });
      const main = shown[Math.max(forms.indexOf(title.title.fid!), 0)] ?? outerElement(source, title, this.group);
      elements[id] = main;
      if (title.title.fid) elements[`${id}:${title.title.fid}`] ??= main;
    }
    return keep(this, "elms", elements);
  }

  get tr(): string | undefined {
    return this.model.series[0]!.v.at(-1);
  }

  get model(): ChartModel {
    const { source, start, end } = this;
    const { data, titles, firstCategory } = source;
    const categories = titles.slice(firstCategory);
    const labels: string[] = [];
    const line = { v: [] as string[], rv: [] as string[], thClr: [] as (string | undefined)[] };
    for (let row = start; row < end && !this.isTotal; row++) {
      const category = pointElement(source, categories[0]!, row);
      if (!category || isTotal(category)) continue;
      const value = valuesAt(data, row)[VALUE.series];
      labels.push(categoryLabel(source, categories, row));
      line.v.push(value?.v ?? "");
      line.rv.push(String(value?.rv ?? ""));
      line.thClr.push(value && this.thresholdColor(value));
    }
    return keep(this, "model", chartModel(labels, categories[0]!.title, source, 0, line));
  }

  private thresholdColor({ ti, ty }: ValueCell): string | undefined {
    const { data, colorOf } = this.source;
    if (!colorOf || ti == null || Number(ty) !== COLOR) return undefined;
    const style = data.css?.[data.th?.["0"]?.[Number(ti)]?.cni ?? -1];
    return style && colorOf(style.n);
  }
}

/** Type of a threshold that colours. */
const COLOR = 2;

function categoryLabel(source: Source, categories: RowTitle[], row: number): string {
  const names = categories.flatMap((title) =>
    Array.from({ length: Math.max(title.forms.length, 1) }, (_, form) => pointElement(source, title, row, form)?.n),
  );
  return names.filter((name) => name !== undefined).join(" ");
}

/** What the rows of a list show. A list of any length takes no time before its rows are asked for. */
export interface RowModels {
  readonly length: number;
  at(row: number): RowModel | undefined;
}

/** A row for each group. Totals of the outer attributes have no points, unless a tree takes them in. */
export class GroupRows implements RowModels {
  readonly length: number;
  /** The outer titles that have totals. */
  private readonly totalled: RowTitle[];

  constructor(
    private readonly source: Source,
    isTree: boolean,
  ) {
    const { headers, titles, firstCategory } = source;
    this.length = headers.count;
    this.totalled = isTree ? [] : titles.slice(0, firstCategory).filter(({ title }) => title.es?.some(isTotal));
  }

  at(group: number): GroupRow | undefined {
    if (group >= this.length) return undefined;
    const { source, totalled } = this;
    const { starts } = source.headers;
    const isOfTotal = totalled.some((title) => isTotal(outerElement(source, title, group)));
    return new GroupRow(source, group, starts[group]!, starts[group + 1]!, isOfTotal);
  }
}

/** Which element a row shows of a title. */
export const matrixOf = (rows: GroupRows, { headers }: Source, { first }: RowTitle): ControlMatrix => ({
  selectedIdx: new Set(),
  elementOf(row) {
    const { group, end } = rows.at(row) ?? {};
    if (group === undefined) return undefined;
    return first < headers.outer ? headers.elementOf(group, first) : headers.pointOf(end! - 1, first);
  },
});

/** Each row shows so many metrics; what remains at the end is not shown. */
export function buildKpiRowModels(source: Source, size: number): RowModel[] {
  const { data, titles, headers, metrics } = source;
  const [{ title }] = titles as [RowTitle];
  const last = valuesAt(data, headers.rowCount - 1);
  // A total is no point of the line.
  const points = Array.from({ length: headers.rowCount }, (_, row) => row).filter(
    (row) => !isTotal(pointElement(source, titles[0]!, row)),
  );
  let categories: string[] | undefined;
  const makeRow = (metricIdx: number): RowModel => {
    const name: Element = { n: metrics.es?.[metricIdx]?.n ?? "" };
    const ids = [title.id, `${title.id}:${title.fid}`, "Metric"];
    return {
      isTotal: false,
      metricIdx,
      refv: last.slice(metricIdx, metricIdx + size),
      elms: Object.fromEntries(ids.map((id) => [id, name])),
      get tr() {
        return this.model.series[0]!.v.at(-1);
      },
      get model() {
        categories ??= points.map((row) => categoryLabel(source, titles, row));
        const values = points.map((row) => valuesAt(data, row)[metricIdx]);
        const line = { v: values.map((value) => value?.v ?? ""), rv: values.map((value) => String(value?.rv ?? "")) };
        return keep(this, "model", chartModel(categories, title, source, metricIdx, line));
      },
    };
  };
  const count = headers.rowCount ? Math.floor(last.length / size) : 0;
  return Array.from({ length: count }, (_, n) => makeRow(n * size));
}
