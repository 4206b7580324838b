/** A cell of the grid data, with what the providers add to it. Cells are annotated in place and known by identity. */
import { ACTION, type ColumnWidth, type GridData, type Numeric } from "../../models/gridData";
import type { TappedCell } from "../../models/xtab/cell";

/** The bits of a provider's type. */
export const CONTENT = { titles: 1, columnHeaders: 2, rowHeaders: 4, values: 8 } as const;

/** The display type of a picture. */
export const PICTURE = 4;
/** The `stt` of the cell that names a total. */
export const TOTAL_LABEL = 1;

export interface Cell extends TappedCell {
  /** The element's name; markup, like `v`. */
  n?: string;
  rv?: string;
  /** The display type, and the index of the form that tells it. */
  ts?: Numeric;
  fi?: number;
  /** Index of the style, and its text. */
  cni?: number;
  css?: string;
  rs?: number;
  cs?: number;
  pi?: any;
  /** The selected title. */
  cet?: any;
  /** On titles. */
  fs?: any;
  id?: string;
  /** The number of the block that the cell came with. */
  _gd?: number;
  /** Position in the widget's list of cells. */
  _ei?: number | "";
  /** What a refill has changed: the old text and style. */
  _d?: { v: string; css?: string };
  /** The row's part of a stack of rows; see `ROW`. */
  rowType?: number;
  /** The only cell of its column in a stack of rows. */
  singleStack?: boolean;
  /** A picture's column group. */
  colIdx?: number;
  /** A title that shows another column when it is tapped. */
  isToggle?: boolean;
  /** Indent level of a tree, and whether there is a branch and it is open. */
  lv?: number;
  hcd?: boolean;
  epd?: boolean;
  mdf?: Numeric;
  dpt?: number;
}

/** Whether the cell shows a picture. Beside the name of a total, or without an element, there is none to show. */
export const isPicture = ({ ts, v }: Cell): boolean => Number(ts) === PICTURE && !!v;

/** Whether it is a metric's value that nobody edits. */
export const isCalculated = ({ mix, tui, at = 0 }: Cell): boolean =>
  mix !== undefined && tui === undefined && !(at & ACTION.input);

export interface Row {
  items?: (Cell | undefined)[];
}

/** A block of rows as the grid data has it. */
export interface Block {
  show?: boolean;
  items?: Row[];
  cws?: ColumnWidth[];
}

/** The widths of the columns. Those that the server leaves out are as wide as their content. */
export function widthsOf({ cws, items }: Block): ColumnWidth[] {
  if (cws?.length) return cws;
  const first = items?.[0]?.items ?? [];
  return new Array(first.reduce((sum, cell) => sum + (cell?.cs ?? 1), 0)).fill({});
}

/** A row of a title's look that says nothing. */
export const emptyRow = (columns: number, title?: { cni?: number }) => ({
  items: Array.from({ length: columns }, () => ({ idx: -1, cni: title?.cni })),
});

/** The style classes that the grid data lists for the cell. They go into an attribute and can't end it. */
export function styleOf({ css }: GridData, { cni }: Cell): string {
  const text = cni === undefined ? "" : (css?.[cni]?.n ?? "");
  return /["<>]/.test(text) ? text.replace(/["<>]/g, "") : text;
}

/** Adds a style class to a cell that has a style and lacks the class. */
export function addStyle(cell: Cell, name: string): void {
  const { css } = cell;
  if (css && !css.includes(name)) cell.css = `${css} ${name}`;
}
