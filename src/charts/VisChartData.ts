/** Gets a chart's model ready for drawing: its window of the data, the values of its y axis, and their labels. */
import { unitOfMask } from "../core/locale/numberMasks";
import { publish } from "../core/root";
import type { Chart, ChartModel, Interval, RowLevel } from "./chart";
import { calInterval, condense, hasEqualNeighbours, scaleValues, writeScale } from "./scale";
import { rangeOf, valuesOf, withPoint } from "./values";

/** The members of a chart that its preparation reads. */
export interface Prepared {
  model?: ChartModel;
  /** The model as it was given, when the chart works on one derived from it. */
  baseModel?: ChartModel;
  isLinearChart?: boolean;
  isDrawAxis?: boolean;
  drawYAxisLabels?: boolean;
  isTimeSeries?: boolean;
  /** Position of the time series' interval that its window shows at first. */
  markedInterval?: number;
  formatProp?: Partial<Chart["formatProp"]>;
  getMaxValue(): number | undefined;
  getMinValue(): number | undefined;
}

/** Characters of a condensed label, and of one that would equal its neighbour otherwise. */
const SHORT = 3;
const LONGER = 4;

const longest = (texts: readonly string[]): string =>
  texts.reduce((most, text) => (text.length > most.length ? text : most), texts[0] ?? "");

const metricOf = ({ colHeaders }: ChartModel) => colHeaders?.at(-1)?.items?.[0];

/** How many points an interval spans; nothing when its row level is unknown. */
export function intervalLength({ rs, sr }: Interval, rowHeaders: readonly RowLevel[] = []): number | undefined {
  const level = sr === undefined ? undefined : rowHeaders.find(({ id }) => id === sr);
  const length = Number(level?.l) * Number.parseInt(String(rs), 10);
  return Number.isNaN(length) ? undefined : length;
}

const normalized = new WeakSet<ChartModel>();

/** Raw values are read with a point. */
function normalizeSeparators(model: ChartModel): void {
  if (normalized.has(model)) return;
  normalized.add(model);
  const separator = metricOf(model)?.ds || ",";
  if (separator === ".") return;
  for (const { rv } of model.series ?? []) {
    for (const [n, text] of rv?.entries() ?? []) if (text.includes(separator)) rv[n] = withPoint(text, separator);
  }
}

/** Derives the model when it comes from the server. What a widget builds and puts in its place is drawn as it is. */
function takeModel(chart: Prepared): void {
  normalizeSeparators(chart.model!);
  if (chart.baseModel && !chart.model!.vp) return;
  VisChartData.setDerivedModel(chart);
  normalized.add(chart.model!);
}

/** 100 when all lines show percentages: an axis that they share with others has the values as they are. */
function percentFactorOf({ series }: ChartModel): number {
  if (!series[0]?.rv) return 0;
  const first = series.flatMap((line) => {
    const at = valuesOf(line).findIndex((value) => !Number.isNaN(value));
    return at < 0 ? [] : (line.v?.[at] ?? "");
  });
  if (!first.length) return 0;
  return first.every((text) => text.includes("%")) ? 100 : 1;
}

export const VisChartData = publish("zorvquib.VisChartData", {
  /** What the values of the chart prepared last are multiplied with in its labels. */
  percentFactor: 0,

  /** Collects the chart's values, in order, as its `mvalues`. */
  process(chart: Prepared): void {
    takeModel(chart);
    const model = chart.model!;
    if (!model.series) return;
    VisChartData.percentFactor = percentFactorOf(model);
    const lines = model.series[0]?.rv ? model.series.map(valuesOf) : [];
    const count = lines.reduce((sum, { length }) => sum + length, 0);
    const all = new Float64Array(count);
    let used = 0;
    for (const values of lines) for (const value of values) if (!Number.isNaN(value)) all[used++] = value;
    model.mvalues = [...all.subarray(0, used).sort()];
    if (!chart.isLinearChart && chart.isDrawAxis && chart.drawYAxisLabels) {
      model.ylbls = model.mvalues;
      model.mls = longest(model.mvalues.map(String));
    }
  },

  /** Gives the chart a model of its own, which knows the part of the data that is shown. */
  setDerivedModel(chart: Prepared): void {
    const base = chart.model!;
    const { categories, mtrcs, series, colHeaders, rowHeaders, ri, vp } = base;
    const count = series?.[0]?.rv?.length ?? 0;
    const marked = chart.isTimeSeries ? vp?.rl?.[chart.markedInterval ?? 0] : undefined;
    const length = (marked && intervalLength(marked, rowHeaders)) ?? count;
    chart.baseModel = base;
    chart.model = {
      ...{ categories, mtrcs, series, colHeaders, rowHeaders, ri, mvalues: [] },
      rns: Math.max(count - length, 0),
      rne: count,
    };
  },

  /** Gives the chart a y axis of round values with labels. */
  processLinearData(chart: Prepared): void {
    takeModel(chart);
    const model = chart.model!;
    if (!model.series) return;
    VisChartData.percentFactor = percentFactorOf(model);
    // The ends are all that the scale needs of the sorted values.
    const range = model.series[0]?.rv ? rangeOf(model.series.map(valuesOf)) : undefined;
    model.mvalues = range ?? [];
    let [min, max] = [chart.getMinValue() ?? 0, chart.getMaxValue() ?? 0];
    if (max < min) [min, max] = range ?? [0, 0];
    model.mvalues = VisChartData.generateAxisLabels(chart, max, min);
    if (chart.isDrawAxis && chart.drawYAxisLabels) labelScale(chart);
  },

  /** The scale values from one to the other. A time series may have its axis end exactly there. */
  generateAxisLabels(
    { isTimeSeries, formatProp }: Pick<Prepared, "isTimeSeries" | "formatProp">,
    max: number,
    min: number,
    integersOnly?: unknown,
  ): number[] {
    return scaleValues(max, min, integersOnly, isTimeSeries && formatProp?.useCustomAxisScale);
  },

  calInterval,

  condenseLabels(values: readonly number[], length: number): { condensedLabels: string[]; maxLabel: string } {
    const condensedLabels = values.map((value) => VisChartData.formatNumber(value, length));
    return { condensedLabels, maxLabel: longest(condensedLabels) };
  },

  checkDuplicatedCondensed: hasEqualNeighbours,

  /** The value in about so many characters: 1.2K. */
  formatNumber: (value: number, length: number): string => condense(value * VisChartData.percentFactor, length),
});

/** Short labels, unless the scale is too fine for them. */
function labelScale({ isTimeSeries, formatProp, model }: Prepared): void {
  const { mvalues } = model!;
  if (!isTimeSeries || formatProp?.condenseLabels) {
    for (const length of [SHORT, LONGER]) {
      const { condensedLabels, maxLabel } = VisChartData.condenseLabels(mvalues, length);
      const isFalseZero = (label: string, n: number) => !!mvalues[n] && !/[1-9]/.test(label);
      if (VisChartData.checkDuplicatedCondensed(condensedLabels) || condensedLabels.some(isFalseZero)) continue;
      Object.assign(model!, { ylbls: condensedLabels, mls: maxLabel });
      return;
    }
  }
  const masks = model!.colHeaders?.at(-1)?.items?.map(({ f = "" }) => f) ?? [];
  // Lines of different units share an axis by their plain values. Labels that name their unit, as "5M", can't be misread.
  const factors = masks.map((mask) => {
    const { factor, name } = unitOfMask(mask, mvalues.at(-1)!);
    return /[^\s%]/.test(name) ? 1 : factor;
  });
  const isMixed = new Set(factors).size > 1;
  const labels = writeScale(mvalues, isMixed ? undefined : masks[0]);
  Object.assign(model!, { ylbls: labels, mls: longest(labels) });
}
