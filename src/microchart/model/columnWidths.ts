/** How wide the columns are: as stored, in equal shares, or by their contents when the charts scroll beside the names. */
import { plainPixel } from "../../core/density";
import type { Sizes } from "../properties";
import { COLUMN, type ColumnInfo } from "./columns";
import type { RowModel } from "./rowModels";
import type { TreeNode } from "./tree";

/** Pixels that the title of a sorted column has beside it, for its arrow. */
export const ARROW_ROOM = 8 * plainPixel();

const isArrow = ({ type }: ColumnInfo): boolean => type === COLUMN.treeArrow;
const sum = (columns: readonly ColumnInfo[]): number => columns.reduce((all, { colWidth }) => all + colWidth, 0);

/** Stretches the columns to the width; the tree's arrows keep theirs. */
function scaleColumnWidthsToFit(columns: readonly ColumnInfo[], width: number, arrow: number): void {
  for (const column of columns) if (isArrow(column)) column.colWidth = arrow;
  const others = columns.filter((column) => !isArrow(column));
  const free = width - arrow * (columns.length - others.length);
  const factor = free / sum(others);
  for (const column of others) column.colWidth = Math.round(column.colWidth * factor);
}

/** All columns in one table: stored widths hold in proportion, otherwise the columns are equal. */
export function fitColumns(columns: readonly ColumnInfo[], width: number, { treeArrow, cellPadding }: Sizes): void {
  const isStored = columns.some((column) => column.colWidth > 0);
  if (!isStored) for (const column of columns) column.colWidth = 1;
  scaleColumnWidthsToFit(columns, width, treeArrow);
  const beside = Math.round(cellPadding[0]! / 2);
  for (const column of columns)
    if (!isArrow(column) && column.type !== COLUMN.chart) column.padding = { left: beside, right: beside };
}

interface Font {
  cssClass: string;
  isBold?: boolean;
}

/** A row whose texts decide the widths. */
export interface MeasuredRow {
  model?: RowModel;
  treeNode?: TreeNode;
}

export interface Measuring {
  sizes: Sizes;
  /** Place in `sizes`. */
  spacing: number;
  rows: readonly MeasuredRow[];
  textIn(column: ColumnInfo, row: MeasuredRow): { text: string; font: Font };
  widthOf(text: string, font: Font): number;
}

function contentWidth(column: ColumnInfo, { rows, textIn, widthOf }: Measuring): number {
  let widest = 0;
  for (const row of rows) {
    const { text, font } = textIn(column, row);
    widest = Math.max(widest, widthOf(text, font));
  }
  return widest;
}

/** The least width in which the title needs two lines only. Words stay whole. */
export function widthOfTwoLines(title: string, widthOf: (text: string) => number): number {
  const words = title.split(" ");
  const breaks = words.map((_, n) => Math.max(widthOf(words.slice(0, n).join(" ")), widthOf(words.slice(n).join(" "))));
  return Math.min(...breaks);
}

/** Gives each column the width that its contents ask for, within limits. A title has two lines. */
export function measureColumns(columns: readonly ColumnInfo[], measuring: Measuring): void {
  const { sizes, spacing, widthOf } = measuring;
  const padding = sizes.cellPadding[spacing]!;
  const [most, extra] = [sizes.textWidth[spacing]!, sizes.textExtra[spacing]!];
  for (const column of columns) {
    if (isArrow(column)) {
      column.colWidth = sizes.treeArrow;
      continue;
    }
    column.padding = { left: Math.floor(padding / 2), right: Math.ceil(padding / 2) };
    let width = sizes.chartWidth[spacing]!;
    if (column.type !== COLUMN.chart) {
      const { title, headerCssClass: cssClass } = column;
      const header = widthOfTwoLines(title, (text) => widthOf(text, { cssClass, isBold: true })) + ARROW_ROOM;
      const content = contentWidth(column, measuring);
      width = content > header ? Math.min(content, most) : Math.min(content + extra, header, most);
    }
    column.colWidth = Math.round(width + padding);
  }
}

export interface Parts {
  left: number;
  right: number;
  /** Some charts are out of sight. */
  scrolls: boolean;
}

/** Divides the width between the columns that stay and those that scroll, or fits them in together. */
export function divideColumns(columns: readonly ColumnInfo[], staying: number, width: number, sizes: Sizes): Parts {
  const names = columns.slice(0, staying);
  const charts = columns.slice(staying);
  let [left, right] = [sum(names), sum(charts)];
  if (left + right < width) {
    scaleColumnWidthsToFit(columns, width, sizes.treeArrow);
    return { left: width, right: 0, scrolls: false };
  }
  right += sizes.dropShadow;
  const widest = Math.max(0, ...charts.map(({ colWidth }) => colWidth)) + sizes.dropShadow;
  if (names.length && width < left + widest) {
    left = width - Math.min(widest, 0.75 * width);
    const arrows = names.filter(isArrow).length;
    const share = (left - arrows * sizes.treeArrow) / (names.length - arrows);
    for (const column of names) if (!isArrow(column)) column.colWidth = share;
  }
  return { left, right, scrolls: true };
}
