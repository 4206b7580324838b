/**
 * The grid data: the JSON record of one crosstab slice, as the host and the server send it. Every visualization and the
 * grid read it; nobody sends it back. Readers keep members of their own on its records, listed last in each type.
 *
 * An index counts from 0 unless its comment says otherwise. An absent member means "no" or "not set".
 */
import type { Edit } from "./doc/edits";

/** A number that may arrive as decimal text: parse it before comparing. */
export type Numeric = number | string;
/** The server writes flags in several ways; any true-like value is a yes. */
export type Flag = boolean | number | string;

/** Bits of `at`: what a tap on a title or a cell may do. */
export const ACTION = { drill: 1, selector: 2, link: 4, input: 32, group: 64, calculate: 128 } as const;

/** Object types (`otp`, `t`) that readers tell apart. */
export const OBJECT_TYPE = { metricsTitle: -1, customGroup: 1, metric: 4, attribute: 12, consolidation: 47 } as const;

export interface GridData {
  gts?: GridTitles;
  ghs?: GridHeaders;
  gvs?: ValueBlock;
  gsi?: SizeInfo;
  /** The style table: cells, titles and thresholds point into it with `cni`. */
  css?: NamedEntry[];
  /** The style of headers and of values as indexes into `css`, where a widget inherits the grid's styles. */
  headercni?: number;
  valuecni?: number;
  /** Metric index → the thresholds of that metric. */
  th?: Record<string, Threshold[]>;
  /** The fill colours: value cells point into them with `ci`. */
  fc?: NamedEntry[];
  /** Number formats by metric index. Without a text `nfs`, that of the metric's cell in value row 0 holds. */
  nf?: { nfs?: string }[];

  /** Key of the unit within its document. */
  k?: string;
  /** Message id of the report or document instance that the slice belongs to. */
  mid?: string;
  /** Slice id; actions on the grid carry it as `sliceId`. */
  sid?: number;
  /** Added: what the server has in the place of these rows, where it may be others: `_IsCalculated` tells it. */
  state?: "awaited" | "moved" | undefined;
  /** Added: row → the last edit of its mark since these rows came; nothing for one that the server has marked. */
  marks?: Map<number, Edit | undefined>;
  /** Added: the number of the choices from which its rows come. */
  choice?: number;
  /** Widget slice: requests for the server's JSON results ask for this slice alone. */
  wid?: number;
  /** The visualization style, which names the widget's class. `vis.vn` is its other place. */
  visName?: string;
  vis?: { vn?: string };
  /** Shown in place of the widget; the grid then has no rows, whatever its headers hold. */
  eg?: string;
  /** Type of an empty grid; its values are never filled in. */
  egt?: unknown;
  /** The unit's data is not here yet: plug-in visualizations ask the server for it before they draw. */
  nsj?: unknown;
  /**
   * What the report saves for its widget, the visualization properties. Each widget declares its own, with a comment for
   * each member, beside the code that reads them: see `SavedHeatMap` in `src/heatmap/data/properties.ts`.
   */
  vp?: Record<string, any>;
  /** Copied onto the widget as they stand. */
  extProps?: Record<string, any>;
  /** Where a visualization finds the grid data of another unit. */
  layoutModel?: any;
  layoutNode?: any;
  /** Style sheet for the classes named in `css`; `cssString` is its name in report grids. */
  xtabStyles?: string;
  cssString?: string;
  /** The selector control of the whole visualization. */
  sc?: SelectorControl;
  /** Which rows are held, of how many; absent when all are. */
  rw?: RowWindow;
  /** Headers that stay in place while the grid scrolls: 1 the row headers, 2 the column headers, 3 both. */
  lhv?: Numeric;
  /** Fit the columns to the window. */
  afw?: boolean;
  /** Fit the columns to their contents; only an explicit false means fixed widths. */
  afc?: boolean;
  /** Row height in pixels, empty when rows are as high as their contents; `xrh` is used when `rh` is empty. */
  rh?: Numeric;
  xrh?: Numeric;
  /** The grid does not scroll. */
  co?: boolean;
  /** Keys of the selectors that target this grid, joined by U+001E. */
  ctlTPKeys?: string;
  /** The page-by headers. */
  phs?: { show?: boolean; [member: string]: any };
  /** Column widths, one record per column of the resize list; the width itself is in `bottom`. */
  twm?: { top?: Record<string, any>[]; bottom?: { w?: Numeric; [member: string]: any }[] };
  /** Template properties, handed to the visualization. */
  prop?: Record<string, any>;
  /** Editable grid: rows already marked for a transaction, by ordinal. */
  marked?: { o: number }[];
  /** Editable grid, bits: 1 rows are marked through their header elements. */
  mgh?: number;
  /** Editable grid: control key → the choices of a list control. */
  dcv?: Record<string, { v: string; eid: string; n: string }[]>;
  /** Id of the visualization's dataset among the document's, its template limit and its view filter. */
  datasetId?: string;
  tpl?: any;
  vfexpr?: any;

  /** Added: a widget found the data unfit and shows this text. */
  err?: string;
  /** Added by the grid: number of the fetched row block. */
  _bidx?: number;
  /** Added by heat maps and maps of areas: what people have selected. */
  selection?: any;
  /** Added by the micro chart: its model is built; its selection and the cells that this leaves out. */
  processed?: boolean;
  prevSelected?: any;
  unselectedRemainCells?: any;
  ctlMatrixs?: any;
}

/** An entry of a style or colour table. */
export interface NamedEntry {
  n: string;
}

export interface ColumnWidth {
  /** A length in pixels, or empty for an automatic width. */
  w?: string;
}

// Titles: the units on the axes

export interface GridTitles {
  /** In display order. A grid has a title per shown form of a unit; a chart has one title for all its forms. */
  row?: GridTitle[];
  col?: GridTitle[];
  show?: boolean;
  cws?: ColumnWidth[];
  /** The titles area drops the extra column that the metrics title would take. */
  rec?: boolean;
  /** Positions of the subtotals; sorts carry them. */
  rowSubPos?: number;
  colSubPos?: number;
}

/** A unit on an axis. All metrics together form one unit, the metrics title. */
export interface GridTitle {
  /** Object id of the unit; the metrics title may have none. */
  id?: string;
  n: string;
  /** Display name, preferred to `n` where a chart labels its axis. */
  dn?: string;
  /** Object type of the unit, see `OBJECT_TYPE`. */
  otp?: Numeric;
  /** The shown form, its type, and its place among the shown forms, counted from 1 (only when there are several). */
  fid?: string;
  ftp?: number;
  fix?: number;
  /** Display forms, passed on in the answers of a link. */
  dfi?: any;
  fs?: TitleForm[];
  /** Header cells point into them. A chart's title lists each element once per form, in form order. */
  es?: TitleElement[];
  at?: number;
  dp?: DrillPath[];
  /** Drill paths of the widget's crosstab model: the first entry lists them by metric index. */
  dpsArray?: DrillPath[][];
  /** Link maps by metric index on the metrics title, else at 0. */
  lm?: LinkMap[];
  /** Present when the unit acts as a selector. */
  sc?: SelectorControl;
  /** Index into `css`. */
  cni?: number;
  /** Subtotal type; on the metrics title it turns sorts by a metric into subtotal sorts. */
  stt?: any;
  /** Spans of the title's cell, 1 when absent. */
  cs?: number;
  rs?: number;

  /** Added by the titles area: 1 rows, 2 columns; the title's position; whether the area hides it. */
  axis?: number;
  ui?: number;
  _hid?: boolean;
  /** Added by the micro chart: its column and its selections. */
  colIdx?: number;
  ctlMatrix?: any;
  /** Added by the editable grid: position counted from 1. */
  ci?: number;
}

export interface TitleForm {
  id: string;
  /** Base form type: 4 a picture, 7 markup, 8 a date. */
  bftp?: number;
}

export interface TitleElement {
  /** Element id. One that begins with "D" names a total. */
  id?: string;
  n: string;
  /** Raw value, taken over by the header cell that shows the element. */
  rv?: string;
  /** Metrics: object id, type 4, formula of a derived metric, and properties handed to the visualization. */
  oid?: string;
  otp?: Numeric;
  v?: string;
  prop?: any;
  cni?: number;

  /** Added: the columns that show this metric. */
  _ridx?: number[];
}

export interface DrillPath {
  /** Key and index of the path; drills carry both. */
  k?: string;
  dpi?: number;
  /** A drill within the document. */
  within?: boolean;
  /** Only for cells whose element has this object id (paths of a metric). */
  oid?: string;
  /** The attribute that it leads to, and its name. */
  id?: string;
  n?: string;
}

export interface LinkMap {
  links?: GridLink[];
  /** Open the target in a new window. */
  onw?: boolean;
  /** Index of the default link. */
  di?: number;
}

export interface GridLink {
  n?: string;
  /** An address; "&CurrentElement" in it stands for the id of the tapped element. */
  url?: string;
  /** Or an object: type (55 a document, 3 a report), subtype, id, and the view modes of a document as bits. */
  target?: { t: Numeric; st?: Numeric; did: string; dvm?: number };
  /** Answer mode for prompts that `ans` does not list. */
  daMode?: Numeric;
  ans?: LinkAnswer[];
}

/** How a link answers one prompt of its target. */
export interface LinkAnswer {
  pid: string;
  /** Answer mode, see `ResSetLink`. */
  m: Numeric;
  /** Prompt type: 1 asks for a value, others for elements. */
  pt?: Numeric;
  /** Origin object of the prompt. */
  po?: { did: string; t: number };
  /** Fixed answer. */
  es?: { id: string; n: string }[];
  /** Units whose current element is the answer. */
  dunits?: { id: string }[];
  /** Base form by which the answer's text is found. */
  bfi?: string;
}

export interface SelectorControl {
  /** Control key; `ckey` is sent as `ctlKey`. */
  ck?: string;
  ckey?: string;
  /** Keys of the target units, joined by U+001E. */
  tks?: string;
  /** Group-by keys, whose targets join `tks`. */
  cgb?: string[] | Record<string, string>;
  /** "All" can be selected. Visualizations take the text "false" for a no, the grid for a yes. */
  all?: Flag;
  /** Targets units on a dataset. */
  isUConDS?: Flag;
  /** Lives in an information window; the window that a selection opens. */
  ifw?: Flag;
  infowindowTarget?: string;
  /** Control type: 6 selects several elements. */
  ct?: Numeric;
  /** Filter definition, on the selector of a whole visualization. */
  exp?: any;
}

// Headers and values

export interface GridHeaders {
  /** Row headers: a row for each row of the grid, a cell for each title. */
  rhs?: HeaderBlock;
  /** Column headers: a row for each column title, a cell for each value column. */
  chs?: HeaderBlock;
  /** Page-by headers of a report grid. */
  phs?: GridData["phs"];
}

export interface HeaderBlock {
  /** Cells under the span of a cell above or to the left are left out, so a row may be short. */
  items?: { items?: HeaderCell[] }[];
  show?: boolean;
  cws?: ColumnWidth[];
}

export interface ValueBlock {
  /** A row for each row header row, a cell for each value column. */
  items?: { items?: ValueCell[] }[];
  show?: boolean;
  cws?: ColumnWidth[];
}

/** Row and cell of a header block. */
export interface CellPosition {
  ri: number;
  ci: number;
}

interface GridCell {
  /** Shown text and raw value; a header cell without them shows its element's. */
  v?: string;
  rv?: string;
  /** Index into `css`. */
  cni?: number;
  /** Text style, a base form type: 4 is a picture. */
  ts?: Numeric;
  /** Metric index. */
  mix?: number;
  at?: number;
  rs?: number;
  cs?: number;

  /** Added: style class text, place in the grid's list of cells, number of the cell's row block. */
  css?: string;
  _ei?: number;
  _gd?: number;
  /** Added after a refill: what the cell showed before. */
  _d?: { v: string; css?: string };
}

/** The index of a header cell's title on its axis, if it has one: see `HeaderCell`. It may arrive as a text. */
export function titleIndex(cell?: { ui?: Numeric; tui?: Numeric }): number | undefined {
  const index = cell?.tui ?? cell?.ui;
  return index === undefined ? undefined : Number(index);
}

export interface HeaderCell extends GridCell {
  /** Index into the title's `es`; -1 for an empty cell. */
  idx: number;
  /** Index of the unit and of the title on the axis; they differ after a unit with several titles, else `ui` may do. */
  ui?: number;
  tui?: number;
  /** Ordinal of the element within its unit. */
  o?: number;
  /** Which form the cell shows, of a unit with several. */
  fi?: number;
  /** 1 rows, 2 columns; readers fill it in. */
  axis?: Numeric;
  /** Fallback text. */
  n?: string;
  /** 1 marks a total. */
  otr?: number;
  /** Below 0 for a subtotal. */
  etk?: Numeric;
  /** Subtotal type; 1 on the cell that holds the label. */
  stt?: any;
  /** The grid is sorted by this header. */
  so?: boolean;
  /** Part of a selector's current selection: key of the highlight group. */
  cet?: any;
  /** The cell of the next outer level, in the same block. */
  pi?: CellPosition;
  /** Outline: indentation level, has children, is expanded. */
  lv?: number;
  hcd?: boolean;
  epd?: boolean;
  /** Shows a derived element. */
  dei?: any;

  /** Added: the element shown, and the parent cell. */
  _e?: TitleElement;
  _p?: HeaderCell;
}

export interface ValueCell extends GridCell {
  /** Index into the metric's list in `th` of the threshold that applies; its type: 2 a colour, 4 a picture. */
  ti?: Numeric;
  ty?: Numeric;
  /** Index into `fc`. */
  ci?: number;
  /** Number format, under two names. */
  nfs?: string;
  formatstring?: string;
  /** Positions of the row header and of the column header. */
  pi?: { left?: CellPosition; top?: CellPosition };

  /** Added: these headers. */
  _lp?: HeaderCell;
  _tp?: HeaderCell;
}

export interface Threshold {
  /** Text shown in place of the value, or the name of the picture. */
  n?: string;
  /** Index into `css`. */
  cni?: number;
  /** 1 when the background colour of the style is painted. */
  udbg?: number;
  fillclr?: string;
}

// Sizes

export interface SizeInfo {
  rows?: UnitInfo[];
  cols?: UnitInfo[];
  mx?: MetricInfo[];
  /** 1 when the metrics are resized through the first one. */
  tma?: Numeric;
  /** Paddings of column headers, row headers and values. */
  fmts?: { ch?: Paddings; rh?: Paddings; va?: Paddings };
  /** `cols.mg` "-1": column headers are not merged. */
  prop?: { cols?: { mg?: string } };
}

/** Top, bottom, right and left, in pixels. */
export interface Paddings {
  tp?: number;
  bp?: number;
  rp?: number;
  lp?: number;
}

export interface UnitInfo {
  did: string;
  n: string;
  /** Object type and subtype. */
  t?: number;
  st?: number;
  /** Derived. */
  de?: boolean;
}

export interface MetricInfo extends UnitInfo {
  /** Range of the metric's values. */
  min?: Numeric;
  max?: Numeric;
}

export interface RowWindow {
  /** First row or column held, counted from 1; block size; total count. */
  row?: { bb: number; bc: number; tc: number };
  col?: { bb: number; bc: number; tc: number };
  /** The same for a report grid outside a document: first row, row count, total. */
  wsr?: number;
  wmr?: number;
  tr?: number;
}

// Datasets of a document, as far as readers of the grid data look into them

export interface Dataset {
  did?: string;
  name?: string;
  /** Subtype. */
  st?: number;
  att?: DatasetAttribute[];
  mx?: DatasetUnit[];
  /** The server holds all of it in memory. */
  idd?: boolean;
  /** The tables of a data-import cube, with the attributes that they hold. */
  tables?: { did: string; attRefs?: { did: string }[] }[];
  /** The attributes of its tables can't be mapped onto each other. */
  hcs?: boolean;
}

export interface DatasetUnit {
  did: string;
  n?: string;
  hide?: boolean;
  /** Description, type and subtype. */
  dsc?: string;
  t?: number;
  st?: number;
  /** Made in the document: an attribute; a metric. */
  da?: boolean;
  dm?: boolean;
  um?: boolean;
  lock?: boolean;
  /** Above 1: it can't be linked to other datasets. */
  art?: number;
  /** Kind of a group of derived elements. */
  ndetype?: number;
  /** What a metric calculates: a function of its arguments. */
  mexp?: { ft: number; args: { did: string; t: number }[] };
}

export interface DatasetAttribute extends DatasetUnit {
  fs?: DatasetForm[];
  /** It has derived elements. */
  de?: boolean;
  /** How many elements it has. */
  card?: number;
}

export interface DatasetForm {
  fid: string;
  fnm?: string;
  /** The form can be shown. */
  obf?: boolean;
  /** It is the attribute's ID form. */
  idf?: boolean;
  /** Conditions are made on it rather than on another one. */
  iidx?: boolean;
  /** Base type, see `BFTP`. */
  bftp?: number;
  /** Geographic role and role in time; 0 is none, -1 that it can't have one. */
  fgr?: number;
  ftr?: number;
  /** Flags for the attributes that are derived from it: country, state and city from bit 28 on. */
  der?: number;
  /** The formula of a derived attribute's form. */
  f?: string;
}
