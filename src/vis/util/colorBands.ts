/**
 * Colours by the value of a metric: the thresholds of a visualization, and the bands that its legend shows for them. The
 * bounds of a threshold are values, ranks or percentages, by the colouring mode.
 */
import { desc } from "../../core/locale/descriptors";
import { num } from "../../core/locale/num";
import type { GridData, Numeric } from "../../models/gridData";
import { VisEnum } from "../VisEnum";
import { gridDataOf } from "./gridFacts";

const { INVALID, VALUE, TOP, BOTTOM, TOP_PERCENT, BOTTOM_PERCENT } = VisEnum.EnumColorRankMode;

export interface ColorThreshold {
  /** Lower and upper bound. */
  flr?: Numeric;
  ceil?: Numeric;
  fmt?: { bc?: string; bgs?: number };
  /** Kind of threshold; together the kinds tell the colouring mode. */
  ttp?: Numeric | null;
  [member: string]: unknown;
}

export interface ColorBand {
  flr: number;
  ceil: number;
  label: string;
  color: string;
  /** Share of the legend; those of all bands make 1. */
  scopePercent: number;
}

/** The first mode whose kinds include those of all thresholds. */
const MODES: [kinds: (number | undefined)[], mode: number][] = [
  [[3, 2], TOP_PERCENT],
  [[3, 1], BOTTOM_PERCENT],
  [[6, 4], BOTTOM],
  [[6, 5], TOP],
  [[7, undefined], VALUE],
];

const isPercentMode = (mode: number): boolean => mode === TOP_PERCENT || mode === BOTTOM_PERCENT;
const isRankMode = (mode: number): boolean => mode === TOP || mode === BOTTOM;

/** One of `EnumColorRankMode`. */
export function getRankMode(thresholds?: readonly ColorThreshold[] | null): number {
  const kinds = thresholds?.map(({ ttp }) => (ttp == null ? undefined : Number(ttp)));
  return MODES.find(([allowed]) => kinds?.every((kind) => allowed.includes(kind)))?.[1] ?? INVALID;
}

export function getColorByTitle(title: string, mode: number): string {
  if (isPercentMode(mode)) return desc(2787, "Percentage of ##").replace("##", () => title);
  return isRankMode(mode) ? desc(2788, "Rank of ##").replace("##", () => title) : title;
}

/** The number mask for the labels of the bands. */
export function getColorByFormatStr(mask: string, mode: number): string {
  if (isPercentMode(mode)) return "0%;(0%)";
  return isRankMode(mode) ? "" : mask;
}

/** The bands of the thresholds, in their order, as far as the metric has values there. */
export function getColorByItems(
  thresholds: readonly ColorThreshold[] | null | undefined,
  mode: number,
  max: Numeric,
  min: Numeric,
  count: number,
  mask?: string,
  defaultColor = "",
): ColorBand[] {
  if (!thresholds?.length) return [];
  const last = thresholds.length - 1;
  const isAscending = last > 0 && Number(thresholds[0]!.ceil) === Number(thresholds[1]!.flr);
  const [top, bottom] = isAscending ? [last, 0] : [0, last];
  const write = (bound: number) => String(num.formatByMask(mask, bound));

  const bands = thresholds.map((threshold, index): ColorBand => {
    const [isTop, isBottom] = [index === top, index === bottom && last > 0];
    let [flr, ceil] = [Number(threshold.flr), Number(threshold.ceil)];
    if (isPercentMode(mode)) {
      flr = isBottom ? 0 : flr / 100;
      ceil = isTop ? 1 : ceil / 100;
    } else if (isRankMode(mode)) {
      flr = isBottom ? 0 : Math.floor(flr + 1);
      ceil = isTop ? count : Math.min(count, Math.floor(ceil));
    } else {
      if (isBottom) flr = Number(min);
      if (isTop) ceil = Number(max);
    }
    const label = `${write(flr)} - ${write(ceil)}`;
    return { flr, ceil, label, color: threshold.fmt?.bc || defaultColor, scopePercent: 0 };
  });

  const highest = bands[top]!.ceil;
  const lowest = last > 0 ? bands[bottom]!.flr : Number.NEGATIVE_INFINITY;
  const kept = bands.filter(({ flr, ceil }) => flr <= ceil && flr <= highest && ceil >= lowest);
  shareLegend(kept, isRankMode(mode) ? count : undefined, isAscending);
  return kept;
}

/** By the widths of the bands; a rank takes as much as the next. The last band gets what is left. */
function shareLegend(bands: ColorBand[], ranks: number | undefined, isAscending: boolean): void {
  if (!bands.length) return;
  const [first, last] = [bands[0]!, bands.at(-1)!];
  const total = ranks ?? (isAscending ? last.ceil - first.flr : first.ceil - last.flr);
  let left = 1;
  for (const band of bands) {
    const width = band.ceil - band.flr + (ranks === undefined ? 0 : 1);
    band.scopePercent = band === last ? left : total && width / total;
    left -= band.scopePercent;
  }
}

/** One colour for all values. */
export const getDefaultColorByItems = (color: string, max: Numeric, min: Numeric): ColorBand[] => [
  { flr: Number(min), ceil: Number(max), label: `${min} - ${max}`, color, scopePercent: 1 },
];

/** The metric's number format. What its first value says is kept with the metric. */
export function getNumberFormat(data: GridData | undefined, metric: number): string {
  const format = data?.nf?.[metric];
  if (!format) return "";
  if (typeof format.nfs !== "string") {
    const ofValue = data?.gvs?.items?.[0]?.items?.[metric]?.nfs;
    format.nfs = typeof ofValue === "string" ? ofValue : "";
  }
  return format.nfs;
}

const isGiven = (value: unknown): boolean => value != null && value !== "";

/** Whether the metric's range is known. */
export function hasValidValueInMetric(vis: { model?: { data?: GridData } }, metric: number): boolean {
  const range = gridDataOf(vis)?.gsi?.mx?.[metric];
  return !!range && isGiven(range.min) && isGiven(range.max);
}

interface NewThreshold {
  color: string;
  /** Percentages that the metric is compared with, and the function that does it. */
  constants: string[];
  fn: number;
  ttp: number;
  flr: number;
  ceil: number;
}

/** As the server keeps it. */
const writeThreshold = (
  did: string,
  n: string,
  { color, constants, fn, ttp, flr, ceil }: NewThreshold,
  index: number,
): ColorThreshold => ({
  tid: index + 1,
  n: `threshold ${index}`,
  scope: 1,
  rtp: 2,
  rtxt: "",
  fmt: { bc: color, bgs: 0 },
  expr: {
    et: 14,
    fn: 19,
    nds: [{ et: 10, dmt: 7, m: { did, n }, cs: constants.map((v) => ({ v, dtp: 5 })), fn, fnt: 3 }],
  },
  ttp,
  flr,
  ceil,
});

const SAMPLES: [color: string, flr: number, ceil: number][] = [
  ["#cc2525", 0, 10],
  ["#e34b4b", 10, 30],
  ["#e97d7d", 30, 50],
  ["#79d479", 50, 70],
  ["#57ba57", 70, 90],
  ["#2ca02c", 90, 100],
];

/** From red to green, by metric id. */
export function getMockUpThresholds(metricId: string, metricName: string): Record<string, ColorThreshold[]> {
  const samples = SAMPLES.map(([color, flr, ceil]): NewThreshold => {
    if (flr === 0) return { color, constants: [`${ceil}%`], fn: 2, ttp: 1, flr, ceil };
    if (ceil === 100) return { color, constants: [`${flr}%`], fn: 5, ttp: 1, flr, ceil };
    return { color, constants: [`${flr}%`, `${ceil}%`], fn: 3, ttp: 3, flr, ceil };
  });
  return { [metricId]: samples.map((sample, index) => writeThreshold(metricId, metricName, sample, index)) };
}

/** A threshold for each colour, up to its fraction, by metric id. */
export function generateThresholdsInfo(
  metricId: string,
  metricName: string,
  colors: readonly string[],
  fractions: readonly number[],
): Record<string, ColorThreshold[]> {
  let flr = 0;
  const thresholds = colors.map((color, index) => {
    const end = Math.round(fractions[index]! * 100);
    const threshold = { color, constants: [`${end}%`], fn: 2, ttp: 1, flr, ceil: end || 100 };
    flr = threshold.ceil;
    return writeThreshold(metricId, metricName, threshold, index);
  });
  return { [metricId]: thresholds };
}
