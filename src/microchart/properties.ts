/** What a report saves for its micro chart, and what the chart makes of it. */
import { color } from "../core/util/color";
import { page } from "../host/page";
import type { ExpandedEntry } from "./model/tree";

/**
 * What a report saves for its micro chart: `vp` of the grid data. All values are texts, flags are "true" or "false", and
 * colours are decimal numbers with red in the high byte. An absent or empty member has its default; an empty header or
 * band stays without a name.
 */
export interface SavedMicroChart {
  /** Lines: on show, dots at all points or at the ends, reference line, band, their metric beside them, tooltips. */
  lsh?: string;
  lap?: string;
  lep?: string;
  lrl?: string;
  lra?: string;
  lmsh?: string;
  let?: string;
  /** Colours of line, reference line and band; headers of the charts and of their metric. */
  llsc?: string;
  lrlc?: string;
  lrac?: string;
  lh?: string;
  lam?: string;

  /** Bars: on show, with their least and greatest value, reference line, tooltips. */
  bsg?: string;
  bl?: string;
  brl?: string;
  bet?: string;
  /** Colours of positive and negative bars and of the reference line; header. */
  bpv?: string;
  bnv?: string;
  brlc?: string;
  bh?: string;

  /** Bullets: on show, target, bands, legend, their metric beside them, from right to left, tooltips, least value. */
  gsh?: string;
  grl?: string;
  gra?: string;
  gl?: string;
  gmsh?: string;
  gia?: string;
  get?: string;
  gmm?: string;
  /** Colours of the bar, also below 0, of the target and of the bands from low to high. */
  ggc?: string;
  gnv?: string;
  grlc?: string;
  gpc?: string;
  grc?: string;
  gsc?: string;
  /** Headers of the graphs and of their metric; names of the bands. */
  gh?: string;
  gtam?: string;
  glt?: string;
  gmt?: string;
  ght?: string;

  /** "1" dark, "2" light, "0" by what the chart stands on, under white of the opacity `wa` (in percent). */
  ct?: string;
  wa?: string;
  /** A tree instead of a list, and the nodes that are open. */
  itd?: string | boolean;
  exps?: { tree?: { allExpanded?: string | boolean; expandedEntry?: ExpandedEntry[] } };
  /** Metrics to a key figure. */
  metkpi?: string;
  /** Names stay while the charts scroll sideways; then "0" narrow, "1" middle or "2" wide columns. */
  ss?: string | boolean;
  mcs?: string;
  /** No header row, no names, metrics even where no chart shows them, styles of the grid, pixels of a row (no number: the least). */
  hch?: string;
  htc?: string;
  gam?: string;
  igf?: string;
  rh?: string;
  /** Header of the column by which the rows arrive sorted, "false" for upwards. */
  sc?: string;
  so?: string;
  /** Columns in order, their widths, and the objects that they were made for; the second ones are for trees. */
  co?: string;
  cw?: string;
  cid?: string;
  tco?: string;
  tcw?: string;
  tcid?: string;
}

export interface SparklineProps {
  mbShow: boolean;
  /** Dots at all points, or at the first and the last one. */
  mbAllPoints: boolean;
  mbEndPoints: boolean;
  /** The line of the row's second metric, and the band behind the series. */
  mbRefLine: boolean;
  mbRefArea: boolean;
  /** The series' metric has a column beside the charts. */
  mbAssMetric: boolean;
  mbShowTooltip: boolean;
  mwSeriesLineCol: string;
  mwRefLineCol: string;
  mwRefAreaCol: string;
  zorvHeader: string;
  /** Header of that column, and the metric's name in tooltips. */
  zorvAssMetric: string;
}

export interface BarProps {
  mbShow: boolean;
  /** The least and the greatest value stand beside the bars. */
  mbShowLegend: boolean;
  mbRefLine: boolean;
  mbShowTooltip: boolean;
  mwPosCol: string;
  mwNegCol: string;
  mwRefLineCol: string;
  zorvHeader: string;
}

export interface BulletProps {
  mbShow: boolean;
  mbRefLine: boolean;
  mbRefBands: boolean;
  /** What the bands mean is told below the rows. */
  mbShowLegend: boolean;
  mbAssMetric: boolean;
  /** From right to left. */
  mbInvertAxis: boolean;
  mbShowTooltip: boolean;
  mfMinValue: number;
  mwPosCol: string;
  mwNegCol: string;
  mwRefLineCol: string;
  /** From low to high. */
  mwBand1: string;
  mwBand2: string;
  mwBand3: string;
  zorvHeader: string;
  zorvAssMetric: string;
  zorvBand1: string;
  zorvBand2: string;
  zorvBand3: string;
}

export interface OtherProps {
  /** Of the white over what the chart stands on, from 0 to 1. */
  mfBkgOpacity: number;
  mnMetricsPerKPI: number;
  mbHideColHeaders: boolean;
  /** No columns of attributes and of metrics' names. */
  mbHideTextColumns: boolean;
  /** Metrics get columns of their own where no chart shows them. */
  mbShowForHiddenGraphs: boolean;
  /** Styles, alignments and the colours of thresholds come from the grid. */
  mbInheritFromGridGraph: boolean;
  /** The objects that the stored order of columns was made for. */
  mpColumnIDs: string[];
  mpColumnIDsInTreeMode: string[];
  /** Title of the column by which the rows arrive sorted. */
  mpSortKey?: string;
  mbSortDescend: boolean;
  /** Pixels. */
  mRowHeight: number;
}

export interface MicroChartProps {
  sparklineProps: SparklineProps;
  barProps: BarProps;
  bulletProps: BulletProps;
  otherProps: OtherProps;
}

/** Member → its key among the visualization properties, and its default, whose type tells how the text is read. */
type Readers<T> = { [M in keyof T]?: [key: keyof SavedMicroChart, byDefault: T[M]] };

const SPARKLINE: Readers<SparklineProps> = {
  mbShow: ["lsh", true],
  mbAllPoints: ["lap", false],
  mbEndPoints: ["lep", true],
  mbRefLine: ["lrl", true],
  mbRefArea: ["lra", true],
  mbAssMetric: ["lmsh", true],
  mbShowTooltip: ["let", true],
  mwSeriesLineCol: ["llsc", "#333333"],
  mwRefLineCol: ["lrlc", "#0066FF"],
  mwRefAreaCol: ["lrac", "#DEDEDE"],
  zorvAssMetric: ["lam", ""],
};

const BAR: Readers<BarProps> = {
  mbShow: ["bsg", false],
  mbShowLegend: ["bl", true],
  mbRefLine: ["brl", true],
  mbShowTooltip: ["bet", true],
  mwPosCol: ["bpv", "#66CC00"],
  mwNegCol: ["bnv", "#FF0000"],
  mwRefLineCol: ["brlc", "#0066FF"],
};

const BULLET: Readers<BulletProps> = {
  mbShow: ["gsh", true],
  mbRefLine: ["grl", true],
  mbRefBands: ["gra", true],
  mbShowLegend: ["gl", true],
  mbAssMetric: ["gmsh", true],
  mbInvertAxis: ["gia", false],
  mbShowTooltip: ["get", true],
  mfMinValue: ["gmm", 0],
  mwPosCol: ["ggc", "#000066"],
  mwNegCol: ["gnv", "#FF0000"],
  mwRefLineCol: ["grlc", "#0066FF"],
  mwBand1: ["gpc", "#999999"],
  mwBand2: ["grc", "#BBBBBB"],
  mwBand3: ["gsc", "#DEDEDE"],
  zorvAssMetric: ["gtam", ""],
};

const OTHER: Readers<OtherProps> = {
  mnMetricsPerKPI: ["metkpi", 1],
  mbHideColHeaders: ["hch", false],
  mbHideTextColumns: ["htc", false],
  mbShowForHiddenGraphs: ["gam", true],
  mbInheritFromGridGraph: ["igf", false],
  mpColumnIDs: ["cid", []],
  mpColumnIDsInTreeMode: ["tcid", []],
  mpSortKey: ["sc", undefined],
};

const LEAST_ROW = 27;

/** "#rrggbb" of a decimal integer with red in its highest byte. */
const intColorToHex = (text: string): string =>
  `#${(Number.parseInt(text, 10) & 0xffffff).toString(16).padStart(6, "0")}`;

/** The reverse, for colours that come apart. */
export const toTriple = (text: string) =>
  text.startsWith("rgb") ? (color.rgbStr2rgb(text).map(Number) as [number, number, number]) : color.hex2rgb(text);

function readAs(byDefault: unknown, text: SavedMicroChart[keyof SavedMicroChart]): unknown {
  if (typeof byDefault === "boolean") return String(text) === "true";
  if (Array.isArray(byDefault)) return String(text).split(",");
  if (typeof byDefault === "number") {
    const value = Number.parseFloat(String(text));
    return Number.isNaN(value) ? byDefault : value;
  }
  if (String(byDefault).startsWith("#")) return intColorToHex(String(text));
  return text;
}

function read<T>(readers: Readers<T>, vp: SavedMicroChart): T {
  const read: Record<string, unknown> = {};
  for (const [name, entry] of Object.entries(readers) as [string, [keyof SavedMicroChart, unknown]][]) {
    const [key, byDefault] = entry;
    const text = vp[key];
    read[name] = text == null || text === "" ? byDefault : readAs(byDefault, text);
  }
  return read as T;
}

const hostText = (key: string, text: string): string => page.getLocaleString?.(`MICROCHARTS_${key}`, text) ?? text;

/**
 * A text that people can change or take away. What the report was made with reads the same in every language, and is
 * shown in that of the phone.
 */
function textOf(vp: SavedMicroChart, name: keyof SavedMicroChart, standard: string, own: string): string {
  if (!(name in vp)) return own;
  const text = String(vp[name] || "");
  return text === standard ? own : text;
}

const headerOf = (vp: SavedMicroChart, name: keyof SavedMicroChart, standard: string): string =>
  textOf(vp, name, `[${standard}]`, `[${hostText(standard.toUpperCase(), standard)}]`);
const bandOf = (vp: SavedMicroChart, name: keyof SavedMicroChart, key: string, standard: string): string =>
  textOf(vp, name, standard, hostText(key, standard));

export function readProperties(vp: SavedMicroChart = {}): MicroChartProps {
  const otherProps = read(OTHER, vp);
  otherProps.mfBkgOpacity = !vp.wa ? 1 : Number.parseFloat(vp.wa) / 100 || 0;
  otherProps.mbSortDescend = String(vp.so) !== "false";
  otherProps.mnMetricsPerKPI = Math.trunc(otherProps.mnMetricsPerKPI);
  otherProps.mRowHeight = Math.max(Number.parseFloat(vp.rh ?? "36") || 0, LEAST_ROW);
  return {
    sparklineProps: { ...read(SPARKLINE, vp), zorvHeader: headerOf(vp, "lh", "Sparkline") },
    barProps: { ...read(BAR, vp), zorvHeader: headerOf(vp, "bh", "Bar") },
    bulletProps: {
      ...read(BULLET, vp),
      zorvHeader: headerOf(vp, "gh", "Bullet"),
      zorvBand1: bandOf(vp, "glt", "LOW", "Low"),
      zorvBand2: bandOf(vp, "gmt", "MEDIUM", "Medium"),
      zorvBand3: bandOf(vp, "ght", "HIGH", "High"),
    },
    otherProps,
  };
}

/** Pixels by the spacing of the columns: narrow, middle, wide. */
export interface Sizes {
  cellPadding: number[];
  chartWidth: number[];
  /** Of the widest text column, and what short ones get besides their text. */
  textWidth: number[];
  textExtra: number[];
  treeArrow: number;
  dropShadow: number;
}

export function sizesAt(zoom: number): Sizes {
  const scale = (size: number) => Math.round(size * zoom);
  return {
    cellPadding: [5, 8, 10].map(scale),
    chartWidth: [100, 150, 200].map(scale),
    textWidth: [100, 150, 200].map(scale),
    textExtra: [20, 40, 80].map(scale),
    treeArrow: scale(36),
    dropShadow: scale(5),
  };
}
