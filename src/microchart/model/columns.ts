/** The columns of a micro chart: what each one shows, selects and links to, and how it looks. */
import { localeText } from "../../core/locale/descriptors";
import { string } from "../../core/util/string";
import type { GridData, GridTitle, SelectorControl } from "../../models/gridData";
import { type ChartToken, isChart, isMetric, type Layout, shows, TOKEN } from "./columnOrder";
import { drivesSelector, GROUP_MARK, hasLinks, type RowTitle } from "./titles";

export const COLUMN = { attribute: 0, kpi: 1, value: 2, chart: 3, treeArrow: 4, shadow: 5 } as const;

export interface ColumnInfo {
  /** Its token, see `TOKEN`. That of the tree's arrows is the one of their attribute. */
  order: string;
  /** One of `COLUMN`. */
  type: number;
  title: string;
  /** Pixels, with the padding. */
  colWidth: number;
  padding: { left: number; right: number };
  headerCssClass: string;
  valueCssClass: string;
  /** One of `SORT_ORDER`. */
  sortOrder?: number;
  colIdx: number;

  /** Attributes: the title shown, its id, the form, and the selector that it drives. */
  rowH?: RowTitle;
  id?: string;
  fid?: string;
  sc?: SelectorControl;
  /** The title that has the column's links. */
  lm?: GridTitle;
  /** The columns that show other forms of the attribute, or the tree's arrows. They are marked together. */
  associateAttr?: number[];
  /** The other column of a custom group. */
  CGColIdx?: number;
  isFirstCGCol?: boolean;
  /** Metrics: object id. */
  mid?: string;

  // Added by the table that shows the column
  thRef?: HTMLElement;
  /** The title had to be cut short. */
  titleOverflow?: boolean;
  contentWidth?: number;
}

/** The grid's style classes, where the chart takes them over. */
export interface Styles {
  headerCssClass: string;
  valueCssClass: string;
}

export interface Columns {
  colInfos: ColumnInfo[];
  showGauge: boolean;
  /** Every attribute drives a selector: taps select whole rows. */
  isAllAttrSelectable: boolean;
  /** Columns with links, and attributes that show their own form: one of each makes the row a link. */
  linkColumnCount: number;
  mainFormAttrColumnCount: number;
  /** Columns that stay when the charts scroll. */
  attrColumnCount: number;
}

export interface ColumnSource extends Layout {
  data: GridData;
  styles: Styles;
  /** Names and values have the styles of their grid. */
  inheritsStyles: boolean;
  order: readonly string[];
  widths: readonly number[];
  /** Pixels beside a chart. */
  chartPadding: number;
}

const [LEFT, MIDDLE, RIGHT] = ["L", "M", "R"].map((side) => `microchart-table-text-${side}`) as [
  string,
  string,
  string,
];
const joinClasses = (...names: (string | undefined)[]) => names.filter(Boolean).join(" ");

const isText = ({ type }: ColumnInfo): boolean =>
  type === COLUMN.attribute || type === COLUMN.kpi || type === COLUMN.treeArrow;

/** A column without contents of its own. */
export const plainColumn = (type: number, order: string, { headerCssClass }: Styles): ColumnInfo => ({
  ...{ order, type, title: "", colWidth: 0, colIdx: -1, headerCssClass, valueCssClass: "" },
  padding: { left: 0, right: 0 },
});

export function buildColumnInfos(source: ColumnSource): Columns {
  const { titles, metrics, isTree, isKPI, isSplit, props, data, styles, order, widths, chartPadding } = source;
  const { sparklineProps, barProps, bulletProps, otherProps } = props;
  const styleOf = (cni?: number) => (source.inheritsStyles && cni !== undefined ? data.css?.[cni]?.n : undefined);
  const showGauge = order.includes(TOKEN.bullet);
  const built: Columns = {
    ...{ colInfos: [], showGauge, isAllAttrSelectable: true },
    ...{ linkColumnCount: 0, mainFormAttrColumnCount: 0, attrColumnCount: 0 },
  };

  const columnOf = (token: string, at: number, type: number, align: string, more: Partial<ColumnInfo>): ColumnInfo => {
    const isName = type === COLUMN.attribute || type === COLUMN.kpi;
    if (more.lm) built.linkColumnCount++;
    return {
      ...{ order: token, type, colIdx: -1, sortOrder: 0, colWidth: widths[at] ?? 0 },
      padding: { left: 0, right: 0 },
      headerCssClass: joinClasses("microchart-table-text", align, styles.headerCssClass),
      valueCssClass: joinClasses(isName ? styles.valueCssClass : "", "microchart-table-text", align),
      ...more,
      // Data may come encoded.
      title: string.decodeHtmlString(more.title),
    };
  };

  function attributeColumn(token: string, at: number): ColumnInfo {
    const rowH = titles.find((one) => shows(one, token));
    if (isTree || !rowH) {
      return columnOf(token, at, COLUMN.attribute, LEFT, { title: rowH?.name ?? "", associateAttr: [] });
    }
    const { title } = rowH;
    const form = rowH.isCustomGroup ? undefined : token.slice(rowH.id.length + 1) || undefined;
    const isMain = !!title.fid && token === `${title.id}:${title.fid}`;
    if (isMain) built.mainFormAttrColumnCount++;
    if (!drivesSelector(rowH)) built.isAllAttrSelectable = false;
    const column = columnOf(token, at, COLUMN.attribute, joinClasses(LEFT, styleOf(title.cni)), {
      // The further forms of an attribute stand beside the first one, which has its name.
      title: !form || rowH.forms.indexOf(form) <= 0 ? rowH.name : " ",
      rowH,
      id: title.id,
      fid: form ?? title.fid,
      sc: drivesSelector(rowH) ? title.sc : undefined,
      associateAttr: [],
    });
    if (hasLinks(title)) {
      column.lm = title;
      if (isMain) built.linkColumnCount++;
    }
    return column;
  }

  function metricColumn(token: string, at: number): ColumnInfo {
    const index = Number(token);
    const { oid, id, n, cni } = metrics.es![index]!;
    const names = { 0: sparklineProps.zorvAssMetric, 2: bulletProps.zorvAssMetric } as Record<number, string>;
    const isUnnamed = isKPI && (index === 0 || (index === 2 && showGauge));
    return columnOf(token, at, COLUMN.value, styleOf(cni) ?? RIGHT, {
      title: names[index] || (isUnnamed ? "" : n),
      mid: oid ?? id,
      lm: hasLinks(metrics, index) ? metrics : undefined,
    });
  }

  const charts: Record<ChartToken, string> = {
    [TOKEN.line]: sparklineProps.zorvHeader,
    [TOKEN.bar]: barProps.zorvHeader,
    [TOKEN.bullet]: bulletProps.zorvHeader,
  };
  const { colInfos } = built;
  order.forEach((token, at) => {
    if (isChart(token)) {
      const padding = { left: chartPadding, right: chartPadding };
      colInfos.push(columnOf(token, at, COLUMN.chart, MIDDLE, { title: charts[token], padding }));
    } else if (isMetric(token)) {
      if (metrics.es?.[Number(token)]) colInfos.push(metricColumn(token, at));
    } else if (otherProps.mbHideTextColumns) return;
    else if (token === TOKEN.metric) {
      const title = localeText("METRICS", 1158, "Metrics");
      colInfos.push(columnOf(token, at, COLUMN.kpi, LEFT, { title, lm: metrics.lm ? metrics : undefined }));
    } else {
      if (isTree) colInfos.push(plainColumn(COLUMN.treeArrow, token, styles));
      colInfos.push(attributeColumn(token, at));
    }
  });
  if (isSplit) {
    colInfos.sort((a, b) => Number(isText(b)) - Number(isText(a)));
    const first = colInfos.findIndex((column) => !isText(column));
    if (first >= 0) built.attrColumnCount = first;
  }
  numberColumns(colInfos);
  return built;
}

/** Tells the columns their places, and those that belong together of each other. */
export function numberColumns(columns: readonly ColumnInfo[]): void {
  const arrow = columns.findIndex(({ type }) => type === COLUMN.treeArrow);
  columns.forEach((column, at) => {
    column.colIdx = at;
  });
  for (const column of columns) {
    const { colIdx, rowH, order } = column;
    if (column.type !== COLUMN.attribute) continue;
    column.associateAttr = arrow >= 0 ? [arrow] : [];
    if (!rowH) continue;
    rowH.colIdx = colIdx;
    const others = columns.filter((other) => other !== column && other.rowH?.id === rowH.id);
    column.associateAttr.push(...others.map((other) => other.colIdx));
    const second = columns.find((other) => other.order === order + GROUP_MARK);
    if (!second) continue;
    column.isFirstCGCol = true;
    column.CGColIdx = second.colIdx;
    second.CGColIdx = colIdx;
  }
}

/** Gives the columns the titles of new data. */
export function rebindColumns(columns: readonly ColumnInfo[], titles: readonly RowTitle[], metrics: GridTitle): void {
  for (const column of columns) {
    const rowH = column.rowH && titles.find((title) => shows(title, column.order));
    if (rowH) {
      column.rowH = rowH;
      rowH.colIdx = column.colIdx;
      column.sc = drivesSelector(rowH) ? rowH.title.sc : undefined;
      column.lm = hasLinks(rowH.title) ? rowH.title : undefined;
    } else if (column.lm) column.lm = metrics;
  }
}
