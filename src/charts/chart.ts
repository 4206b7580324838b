/** What the drawing operations read of a chart. Each needs a few of these members only, whatever object has them. */
import type { LaterOptions, Work } from "../core/later";
import type { Triple } from "../core/util/color";
import type { GridTitle } from "../models/gridData";
import type { Point } from "../widgets/dom";

/** Pixels that the plot leaves free. */
export interface Margins {
  t: number;
  r: number;
  b: number;
  l: number;
}

/** Point by data position; a position without a value has none. */
export type Points = (Point | undefined)[];

/** The last label placed on an axis: one with `h` is a y label, one with `w` an x label. */
export type LabelRecord = { x: number; y: number; h: number } | { x: number; y: number; w: number };

export interface ChartFormats {
  backgroundClr: Triple;
  /** From 0, transparent, to 1. */
  backgroundAlpha: number;
  textClr: Triple;
  /** Time series: the axis ends exactly at the values that were chosen, and its labels are short. */
  useCustomAxisScale?: boolean;
  condenseLabels?: boolean;
}

/** A line: formatted and raw texts by data position; the raw text is empty where there is no value. */
export interface Series {
  v: string[];
  rv: string[];
  /** The line's element in each row of the column headers. */
  hi: number[];
  /** Colours by position, where thresholds set them. */
  thClr?: (string | undefined)[];
}

/** A row of headers, with the names and ids of an attribute's elements, and what a tap on them does. */
export interface HeaderLevel extends Pick<GridTitle, "lm" | "sc" | "at"> {
  id?: string;
  n?: string;
  es?: string[];
  eid?: string[];
}

/** Only the level of the metrics has `items`. */
export interface ColumnLevel extends HeaderLevel {
  /** `ds` is the decimal separator of the raw values, `f` the number mask, `cs` marks a metric. */
  items?: { n: string; id?: string; ds?: string; f?: string; cs?: unknown }[];
}

/** `l` points of the axis belong to an element of the level. */
export interface RowLevel extends HeaderLevel {
  l?: number | string;
}

/** An interval that people can choose: `rs` elements of the row level `sr`, of the grid `ds`. */
export interface Interval {
  n: string;
  rs?: number | string;
  sr?: string;
  ds?: string;
}

/** What a chart draws. A chart that shows a part of it works on a record of its own, with the window of the data. */
export interface ChartModel extends Scaled {
  categories: { items: string[]; tn?: string; tp?: string };
  mtrcs?: { items: string[] };
  series: Series[];
  colHeaders?: ColumnLevel[];
  rowHeaders?: RowLevel[];
  /** For each position its element in each row level. */
  ri?: number[][];
  vp?: { rl?: Interval[] };
  /** Shown in place of the chart. */
  err?: string;
  eg?: string;
  /** The first position shown, and the one behind the last. */
  rns?: number;
  rne?: number;
  /** The texts of the y axis, and the longest of them. */
  ylbls?: (string | number)[];
  mls?: string;
}

export interface Scaled {
  /** The values of the y axis, from its bottom to its top. */
  mvalues: number[];
  series: Pick<Series, "rv">[];
}

export interface Chart {
  id: string;
  domNode?: HTMLElement;
  canvas?: HTMLCanvasElement;
  context?: CanvasRenderingContext2D;
  /** The canvas over the first one, with the lines. */
  animationCanvas?: HTMLCanvasElement;
  animationContext?: CanvasRenderingContext2D;
  model?: Partial<Scaled>;
  margin: Margins;
  /** Pixels below the lowest value; those of the page by default. */
  inset?: number;
  /** Pixels for a unit of value. */
  RTY: number;
  /** "#rrggbb" */
  themeColor: string;
  noBackground?: boolean;
  isAndroid?: boolean;
  isTimeSeries?: boolean;
  formatProp: ChartFormats;
  /** The least pixels between neighbouring labels. */
  xLabelPadding: number;
  yLabelPadding: number;

  /** Lines: the colour under them, and the dots, by the bits of `POINTS`. */
  fillinColor?: string;
  isFillLinesArea?: boolean;
  isDrawStartEndPoints: number;
  startEndPointRadius: number;
  startPointColor?: string;
  endPointColor?: string;
  otherPointColor?: string;

  /** Time series: the overview and its pixels for a unit of value, and the width of the plot that is seen. */
  masterCanvas?: HTMLCanvasElement;
  MRTY?: number;
  chartWidth?: number;
  /** Collects x labels until they are shown together. */
  xdiv?: HTMLElement;
  _scroller?: { origin?: Point };
  maxYLblWidth?: number;
  /** Pixels of the content that scrolls. */
  acContentWidth?: number;

  getWidth(): number;
  getChartWidthOnScreen?(): number;
  getTextWidthByElem?(text: string, element: HTMLElement): number;
  drawLabels(): void;
  later(work: Work, options?: LaterOptions): () => void;
}
