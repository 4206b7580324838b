/**
 * The zones of a crosstab show one table, but the browser lays out each for itself. Those beside each other share their rows,
 * those below each other their columns: a row is as high as its higher part, a column as wide as its wider part. That is
 * measured anew whenever one of them has other contents.
 */
import type { ColumnWidth } from "../../models/gridData";
import type { Pages } from "../zone/Pages";

/** What is used of a zone. */
interface SharingZone {
  tableNode?: HTMLTableElement;
  cws: ColumnWidth[];
  isFixedLayout: boolean;
  totalColWidth: number;
  pages?: Pages;
}

const heightOf = (node: Element): number => node.getBoundingClientRect().height;
/** No text is to be cut for a fraction. */
const widthOf = (node: Element): number => Math.ceil(node.getBoundingClientRect().width);

type Zones = { _TL?: SharingZone; _TR?: SharingZone; _BL?: SharingZone; _BR?: SharingZone };

/**
 * The lower zones have other contents on these pages. Columns go first: rows may depend on them. Answers whether rows have got
 * higher.
 */
export function levelZones(zones: Zones, pages?: Iterable<number>): boolean {
  const { _TL, _TR, _BL, _BR } = zones;
  if (_TL && _BL) levelColumns(_TL, _BL);
  if (_TR && _BR) levelColumns(_TR, _BR);
  return levelPages(zones, pages);
}

/** The same for rows alone. */
export function levelPages({ _TL, _TR, _BL, _BR }: Zones, pages: Iterable<number> = []): boolean {
  let hasGrown = !!_TL && !!_TR && levelRows(_TL, _TR);
  for (const page of pages) {
    if (_BL && _BR && levelRows(_BL, _BR, page)) hasGrown = true;
    for (const zone of [_BL, _BR]) zone?.pages?.remeasure(page);
  }
  return hasGrown;
}

function levelRows(left: SharingZone, right: SharingZone, page = 0): boolean {
  const tables = [left, right].map(({ tableNode, pages }) => {
    return !pages || pages.pageStatus[page]?.filled ? Array.from(tableNode?.tBodies[page]?.rows ?? []) : [];
  });
  // Bodies of the same height may still differ in their rows: one is higher here, another one there.
  const heights = tables.map((rows) => rows.map(heightOf));
  let hasGrown = false;
  tables.forEach((rows, at) => {
    const beside = heights[1 - at]!;
    rows.forEach(({ style }, row) => {
      if (!(heights[at]![row]! < beside[row]!)) return;
      style.height = `${beside[row]}px`;
      hasGrown = true;
    });
  });
  return hasGrown;
}

/** Without metrics there are titles of columns that have no values. */
function columnsOf(groups: HTMLTableColElement[]): HTMLTableColElement[][] {
  const count = Math.max(...groups.map(({ children }) => children.length));
  for (const group of groups) {
    while (group.children.length < count) group.append(document.createElement("col"));
  }
  return groups.map(({ children }) => Array.from(children) as HTMLTableColElement[]);
}

function levelColumns(top: SharingZone, bottom: SharingZone): void {
  const zones = [top, bottom];
  // Most grids bring the widths of all columns.
  const areGiven = zones.every(({ isFixedLayout }) => isFixedLayout);
  if (areGiven && top.cws.every(({ w }, column) => w === bottom.cws[column]?.w)) return;
  for (const { isFixedLayout, tableNode } of zones) {
    if (!isFixedLayout) Object.assign(tableNode!.style, { tableLayout: "auto", width: "auto" });
  }
  const columns = columnsOf(zones.map(({ tableNode }) => tableNode!.querySelector("colgroup")!));
  const [above, below] = columns.map((cols) => cols.map(widthOf)) as [number[], number[]];
  // What has been wider stays so: nothing is to jump while people read.
  const before = columns[0]!.map(({ style }) => Number.parseFloat(style.width) || 0);
  const widths = above.map((width, column) => Math.max(width, below[column]!, before[column]!));
  const total = widths.reduce((sum, width) => sum + width, 0);
  // Outside the page nothing has a size.
  if (!total) return;
  zones.forEach((zone, at) => {
    zone.totalColWidth = total;
    Object.assign(zone.tableNode!.style, { tableLayout: "fixed", width: `${total}px` });
    columns[at]!.forEach(({ style }, column) => {
      style.width = `${widths[column]}px`;
    });
  });
}
