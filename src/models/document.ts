/**
 * The document: its definition (layouts with the definitions of their units), its data (the tree of sections, panels and
 * units) and the server's answers that change both. The host hands the definition over in the widget configuration; the
 * server sends definition and data.
 *
 * Unit widgets read further members of their own definitions and data. Lists of keys travel as one text, joined by
 * U+001E. An absent member means "no" or "not set". Members that the page adds are listed last in each type.
 */
import { publish } from "../core/root";
import type { Flag, Numeric } from "./gridData";

/** What a unit is: `t` of its definition. A definition without a type is a layout's. */
export const EnumRWUnitType = publish("zorvquib.EnumRWUnitType", {
  LAYOUT: 0,
  HEADER: 2,
  FOOTER: 3,
  SUBSECTION: 4,
  DETAILS: 5,
  PAGEHEADER: 6,
  PAGEFOOTER: 7,
  PANELSTACK: 8,
  PANEL: 9,
  UNITCONTAINER: 11,
  RECTANGLE: 101,
  IMAGE: 102,
  LINE: 105,
  TEXTFIELD: 106,
  HTMLCONTAINER: 107,
  SELECTOR: 111,
  ROUNDEDRECTANGLE: 112,
  /** Drawn by a plug-in of the server. */
  VISUALIZATION: 114,
  /** Drawn by a visualization widget of the page. */
  QUIBVISUALIZATION: 115,
  GRID: 521,
  GRAPH: 522,
  /** A grid and a graph of the same data in one unit. */
  GRIDGRAPH: 527,
} as const);

/** What a selector looks like: `style` of its definition. */
export const SELECTOR_STYLES = {
  PULLDOWN: 0,
  /** A slider over the elements, which selects some that follow each other. */
  SCROLLER: 1,
  LIST: 2,
  RADIO: 3,
  CHECKBOX: 4,
  BUTTON: 5,
  LINK: 6,
  /** A condition on a metric, as a slider over its values or as operator and values. */
  METRIC_SLIDER: 7,
  METRIC_QUAL: 8,
  SEARCH_BOX: 9,
  /** Values that the user types. */
  TEXT_BOX: 10,
  /** A range of an attribute's form, of dates mostly. */
  ATTR_QUAL: 11,
  /** A grid or a visualization whose selections filter others. */
  VISUALIZATION: 12,
} as const;

// Definition

export interface DocumentDefinition {
  /** In document order. */
  layouts?: LayoutDefinition[];
  /** The colours that were given to elements by hand. */
  epm?: ManualColors[];
  /** The document's views for the orientations of the device. */
  views?: { orientation?: Numeric; [member: string]: any }[];

  /** Added: the layouts by key. */
  layoutMap?: Record<string, LayoutDefinition>;
}

/** Member names that every definition may get once the model has looked it up. */
interface Looked {
  /** Added: key of the layout in which the definition was last looked up. */
  _lkz?: string;
  /** Added: the definition is an observable object by now, of this class and with this id. */
  scriptClass?: string;
  id?: string;
  audibles?: Record<string, boolean>;
  set?(name: string, value: unknown): unknown;
  /** State of the unit's request, see `EnumReadystate`. */
  readyState?: number;
}

export interface LayoutDefinition extends Looked {
  k: string;
  t?: Numeric;
  /** Every unit of the layout, at any depth, by its key. */
  units?: Record<string, UnitDefinition>;
  /** Group-by key → key of the unit that follows it. */
  cgbMap?: Record<string, string>;
  /** Zoom factor, 1 when absent; the second one applies to the place of a touch on a graph. */
  zf?: Numeric;
  dzf?: Numeric;
  /** The page holds the layout's contents. */
  loaded?: boolean;
  /** Added: the orientation of the device for which the server has made it. */
  lastOrientation?: number;
  /** Added: it may show something that was edited in another one since, or what the server has calculated from edits. */
  isOutdated?: boolean;
  [member: string]: any;
}

export interface UnitDefinition extends Looked {
  /** Unit type, see `EnumRWUnitType`. */
  t?: Numeric;
  n?: string;
  /**
   * Key context: keys joined by U+001E, of which the second is the unit's node key and the third a selector's control key.
   * On a subsection a map with the keys of the units that its size depends on.
   */
  ck?: string | Record<string, unknown>;
  /** Formats. A grid-graph has them apart, in `gd` for the grid and `gp` for the graph. */
  fmts?: Record<string, any>;
  /** What can be edited in a grid. */
  txi?: any;
  /** Panel stack: shown as an information window. */
  ifw?: Flag;
  /** Panel stack: its data holds the selected panel only. */
  od?: Flag;
  /** Page header or footer: -1 keeps it in place on a phone. Panel stack, and selector of its panels: dots show them. */
  dk?: Flag;
  /** Text field, picture or HTML container: key of its field group. */
  fgk?: string;
  /** Panel: its layout as markup. */
  layoutXML?: string;
  /** Selector: state that ends with a transaction. */
  cek?: any;

  /** Panel stack: key of the selected panel, and of the one being selected. */
  selKey?: string;
  newSelKey?: string;
  /** Added: the one that people have chosen last, whatever has come since. */
  lastChosen?: string;
  /** Panel: its contents were loaded once; the units in it whose data is out of date. */
  l?: boolean;
  dirtyKeys?: Record<string, unknown>;
  /** Added: the subsection is a detail row. */
  dt?: boolean;
  /** Added: the map layer is being removed. */
  _isDeleted?: boolean;
  [member: string]: any;
}

/** Colours of element combinations. */
export interface ManualColors {
  epmv?: ManualColor[];
}

export interface ManualColor {
  /** The elements of the combination. An item of type 2 names a metric. */
  k: { chn: { emt?: Numeric; at?: { did: string }; mt?: { did: string }; ei?: string }[] };
  /** The colour record as JSON text; absent when the colour was taken back. */
  v?: { vv: string };
}

// Data

export interface DocumentData {
  layouts?: LayoutData[];
  /** The document's element table. */
  elems?: any;
  [member: string]: any;
}

/** The lists under which a data node holds its children; the first one that is there counts, even when it is empty. */
export const CHILD_LISTS = ["sections", "subsections", "objects", "panels", "layouts", "children"] as const;

/** One unit's place in the tree, with the unit's own data: grid data on grids, graphs and visualizations. */
export interface DataNode extends Partial<Record<(typeof CHILD_LISTS)[number], DataNode[]>> {
  /** Unit key. */
  k: string;
  /** Instance number, from 1, of a unit that occurs several times. */
  wid?: Numeric;
  /** Panel stack: key of the selected panel. */
  selKey?: string;
  [member: string]: any;
}

/** The styles of a layout's grids: one style sheet, or its parts by name. A part with `app` goes behind the one held. */
export type XtabStyles = string | Record<string, { css?: string; app?: Flag }>;

export interface LayoutData extends DataNode {
  /** The answer carries the contents of this layout. */
  loaded?: boolean;
  xtabStyles?: XtabStyles;
  gbys?: GroupBys;
}

/** A selector of the elements of an attribute, of which the layout shows one at a time. */
export interface GroupBy {
  k: string;
  unit?: {
    elms?: { v: string; n: string }[];
    /** Index of the current element. */
    idx?: number;
    target?: { did: string; t: Numeric; n: string };
  };
}

/** What the layout is grouped by. */
export interface GroupBys {
  groupbys?: GroupBy[];
  [member: string]: any;
}

/** One instance of a unit, as the model hands it out: widgets hold it as `node`. */
export interface UnitNode {
  k: string;
  /** Id of the unit's widget. */
  id: string;
  defn?: UnitDefinition;
  data: DataNode;
  /** Information window: the data node that holds the panel stack. */
  p?: DataNode;
  /** Added: a panel stack whose panels one can switch. */
  sw?: boolean;
}

// Answers

/** What the server sends after a request that changed the document. */
export interface DocumentAnswer {
  defn?: DocumentDefinition;
  data?: DocumentData;
  /** The layout that the answer is about. */
  currlaykey?: string;
  /** State of the document on the server; the next request carries it. */
  bs?: string;
  /** 4: the request timed out, nothing else in the answer counts. */
  status?: Numeric;
  message?: string;
  /** Keys of the units whose data the answer updates, in place of the request's targets. */
  pukeys?: string;
  puFilters?: AnswerFilters;
  /** Message id of the document, its state id, and the key that goes with undo sections. */
  mid?: string;
  stid?: number;
  cbKey?: string;
  /** State of the transaction that is not submitted yet. */
  txrcd?: TransactionRecord;
  exopt?: any;
  dty?: any;
  /** Name of a saved document. */
  n?: string;
  thm?: any;
  plt?: Palette;
  defmts?: any;
  [member: string]: any;
}

export interface TransactionRecord {
  pending?: Flag;
  timestamp?: Numeric;
}

export interface Palette {
  /** Colours as integers, blue in the highest byte. */
  colors?: number[];
}

/** Which members an answer holds of a unit that it only brings in part: unit key → filter text, see `parseResponseFilters`. */
export interface AnswerFilters {
  data?: Record<string, string>;
  defn?: Record<string, string>;
}

/** What an answer changed in the page. */
export interface UpdateIds {
  /** Ids of the widgets whose unit nodes were replaced. */
  upd: Record<string, true>;
  /** Ids of the target widgets to refresh. */
  tgts: Record<string, true>;
  /** Ids of the subsections whose size depends on a target. */
  secs: Record<string, true>;
  /** Keys of the units whose nodes were stored. */
  def: Record<string, true>;
  /** Key of an information window's panel stack → id of its node. */
  ifws: Record<string, string>;
}

// Selections

/** A selection that changes other units of the document. */
export interface SelectionEvent {
  /** 3 selects a panel, 521 and 522 come from a grid and a graph, others from a selector. */
  type?: Numeric;
  /** The units that follow; for a panel the panel stack. */
  tks?: string;
  /** The selected elements, or the key of the panel. */
  eid?: string;
  /** In a grid or a list: the elements of what was touched and of what stands around it in its row. */
  around?: (string | undefined)[];
  /** Key context and control key of the selector. */
  ck?: string;
  ctlKey?: string;
  /** Instance number of the unit that selects. */
  sid?: Numeric;
  /** Further selections sent together with this one. */
  events?: Record<string, SelectionEvent> | SelectionEvent[];
  /** Several selectors set at once. */
  multiSelect?: any;
  selectorObjects?: any[];
  /** Graph: its node key, the selector keys, the touched point; `tty` 1 reloads the whole layout. */
  src?: string;
  cks?: string;
  x?: number;
  y?: number;
  tty?: Numeric;
  touched?: GraphTouch | undefined;
  showLoadingIcon?: Flag;
  /** They tell which action is built. */
  fromGM?: Flag;
  srct?: Numeric;
  fid?: string;
  unset?: Flag;
  ct?: Numeric;
  /** The selector targets units on a dataset: other layouts are out of date afterwards. */
  isUConDS?: Flag;
  /** The whole layout is loaded anew, with the information windows that were open. */
  disablePU?: Flag;
  restoreIW?: Flag;
  /** Opens no information window; where those that open are placed. */
  suppressIW?: Flag;
  anchor?: any;
  /** Panel: its stack shows that it loads; nothing is asked of the server that isn't needed. */
  hasLoader?: Flag;
  skipServerCall?: Flag;
  [member: string]: any;
}

/** What people have chosen in a graph, as far as the page can tell. The server knows it by the point. */
export interface GraphTouch {
  /** Equal texts, equal choices; empty where the choice is taken back. */
  chosen: string;
  /** Nothing was chosen when the server drew the graph. */
  isFromNone: boolean;
}

/** What waits in a filter panel, and the number of the choices for that: another group has other elements. */
export interface WaitingFilters {
  events: SelectionEvent[];
  panel: string;
  choice?: number | undefined;
}

/** Asks for further rows or columns of a grid. */
export interface GridFetch {
  /** Id of the grid's widget, and key of its unit. */
  xtabId: string;
  nodeKey: string;
  /** Handed back to the grid. With `recalculating` the graph of a grid-graph follows. */
  memo?: { blockNum?: number; recalculating?: boolean; [member: string]: any };
  [member: string]: any;
}
