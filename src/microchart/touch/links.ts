/** What a tapped cell of a micro chart links to, with the elements around it that answer the link's prompts. */
import { ACTION, type GridTitle, type TitleElement } from "../../models/gridData";
import { ROWS, type TappedCell, type XtabCell } from "../../models/xtab/cell";
import { COLUMN, type ColumnInfo } from "../model/columns";
import type { Element } from "../model/rowModels";
import type { MicroRow } from "../model/rows";
import { hasLinks, type RowTitle } from "../model/titles";
import { ancestorAt } from "../model/tree";

export interface LinkSource {
  k: string;
  columns: readonly ColumnInfo[];
  titles: readonly RowTitle[];
  /** Columns with links, and attributes that show their own form. */
  linkColumnCount: number;
  mainFormAttrColumnCount: number;
  isTree: boolean;
  isKPI: boolean;
}

export interface Link {
  cell: TappedCell;
  isOfRow: boolean;
}

const NOBODY: Element = { id: "", n: "" };

const nodeOf = (titleInfo: GridTitle, element: Element = NOBODY): XtabCell => ({
  ...{ titleInfo, _e: element as TitleElement, v: element.n, axis: ROWS },
});

/** Each node has the next one as its parent. */
const chain = (nodes: XtabCell[]): XtabCell | undefined =>
  nodes.reduceRight<XtabCell | undefined>((_lp, node) => (_lp ? { ...node, _lp } : node), undefined);

/** The title may be a selector as well, but what is left of it here is its link. */
const linkBits = (bits?: number): number => ((bits ?? 0) & ~ACTION.selector) | ACTION.link;

const linkTo = (k: string, node: XtabCell, bits?: number): TappedCell => {
  const { mix } = node;
  return { at: linkBits(bits), k, node, ...(mix !== undefined && { mix }) };
};

function linkInTree({ k, titles }: LinkSource, { treeNode }: MicroRow, column: ColumnInfo): TappedCell | undefined {
  const node = treeNode!;
  if (column.type === COLUMN.attribute) {
    const { title } = titles[node.level]!;
    return hasLinks(title) ? linkTo(k, nodeOf(title, node.es[0])) : undefined;
  }
  if (column.type !== COLUMN.value || !column.lm) return undefined;
  const around = titles
    .slice(0, node.level + 1)
    .map(({ title }, level) => nodeOf(title, ancestorAt(node, level).es[0]));
  return linkTo(k, { titleInfo: column.lm, mix: Number(column.order), axis: ROWS, _lp: chain(around) });
}

function linkInList(source: LinkSource, { model }: MicroRow, column: ColumnInfo): TappedCell | undefined {
  const { k, columns } = source;
  if (column.type === COLUMN.chart || !column.lm) return undefined;
  const { elms, refv } = model!;
  if (column.type === COLUMN.attribute) return linkTo(k, nodeOf(column.lm, elms[column.order]), column.lm.at);
  const attributes = columns.filter(({ type, rowH }) => type === COLUMN.attribute && rowH).reverse();
  const around = attributes.map(({ rowH, order }) => nodeOf(rowH!.title, elms[order]));
  const mix = Number(column.order);
  return linkTo(k, { titleInfo: column.lm, mix, axis: ROWS, _lp: chain(around) }, refv[mix]?.at);
}

/** The row stands for a metric; the titles stand for their last elements. */
function linkOfKpi({ k, titles }: LinkSource, { model }: MicroRow, column: ColumnInfo): TappedCell | undefined {
  const { metricIdx = 0, refv } = model!;
  const { lm } = column;
  if (column.type === COLUMN.chart || !lm || !hasLinks(lm, metricIdx)) return undefined;
  const node = { titleInfo: lm, mix: metricIdx, axis: ROWS };
  if (!column.colIdx) {
    const element = lm.es?.[metricIdx] ?? (NOBODY as TitleElement);
    return linkTo(k, { ...node, _e: element, v: element.n }, refv[0]?.at);
  }
  const around = titles.map(({ title }) => nodeOf(title, title.es?.at(-1)));
  return linkTo(k, { ...node, _lp: chain(around) }, refv[0]?.at);
}

export function findLink(source: LinkSource, row: MicroRow, column: ColumnInfo): Link | undefined {
  const { isTree, isKPI, columns, linkColumnCount, mainFormAttrColumnCount, k } = source;
  const whole = (cell?: TappedCell, isOfRow = false) => cell && { cell, isOfRow };
  if (isTree) return whole(linkInTree(source, row, column));
  if (isKPI) return whole(linkOfKpi(source, row, column));
  // A single link holds for the whole row.
  const only = linkColumnCount === 1 && mainFormAttrColumnCount === 1;
  const linked = only && columns.find(({ type, lm }) => type === COLUMN.attribute && lm);
  if (linked) return whole(linkTo(k, nodeOf(linked.lm!, row.model!.elms[linked.order]), linked.lm!.at), true);
  return whole(linkInList(source, row, column));
}
