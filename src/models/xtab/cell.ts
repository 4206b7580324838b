/** The cells that a widget asks its model about. */
import type { GridData, GridTitle, Numeric, SelectorControl, TitleElement } from "../gridData";

/** The axes of a grid. */
export const ROWS = 1;
export const COLUMNS = 2;

/** A title, a header cell or a value cell of the grid, or the node that a chart makes of a touched point. */
export interface XtabCell {
  axis?: Numeric;
  /** Position of the unit, and of its title where the unit has several. */
  ui?: number;
  tui?: number;
  /** Ordinal of the element; titles have none. */
  o?: number;
  idx?: number;
  /** Metric index, on header and value cells of a metric. */
  mix?: Numeric;
  otp?: Numeric;
  v?: string;
  so?: boolean;
  stt?: any;
  _e?: TitleElement;
  /** The cell around a header cell; the row header and the column header of a value cell. */
  _p?: XtabCell;
  _lp?: XtabCell;
  _tp?: XtabCell;
  /** On a chart's node: its title. */
  titleInfo?: GridTitle;
}

/** A cell with what a tap on it may do. */
export interface TappedCell extends XtabCell {
  /** Action bits, see `ACTION`. */
  at?: number;
  /** A chart's tap: key of its unit, the element to anchor the result at, the selected elements, the touched node. */
  k?: string;
  anchor?: Element | null;
  /** The header that the cell repeats in another row. */
  _src?: XtabCell;
  scObjList?: SelectedElement[];
  node?: XtabCell;
}

/** An element that a tap on a chart selects, with the selector that it belongs to. */
export interface SelectedElement {
  sc: SelectorControl;
  /** Element id, or "OA:(All)". */
  eid?: string;
  es?: string;
  /** What its row selects in all selectors, where the tap selects in this one alone. */
  around?: (string | undefined)[];
}

/** The widget that shows the model's grid data. */
export interface XtabWidget {
  k?: string;
  /** Slice id. */
  sid?: number;
  treeType?: number;
  /** A tap on the selected element selects all again. */
  allowToggleSelections?: boolean;
  gridData?: GridData;
  /** The same with the rows that have come since. */
  dataBlocks?: (GridData | undefined)[];
  isVis?(): boolean;
  onCGBMapChange?(event: object): void;
}

export const isMetricCell = (cell: XtabCell): boolean => cell.mix !== undefined;

export const isValueCell = (cell: XtabCell): boolean => isMetricCell(cell) && !!(cell._lp || cell._tp);

/** The header cells that a cell belongs to, innermost first: itself, or the row and then the column header of a value. */
export const headersOf = (cell: XtabCell): XtabCell[] =>
  isValueCell(cell) ? [cell._lp, cell._tp].filter((header) => !!header) : [cell];
