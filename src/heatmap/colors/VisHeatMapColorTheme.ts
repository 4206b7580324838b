import { publish } from "../../core/root";
import type { HeatMapData } from "../data/_HasHeatMapData";
import type { SavedHeatMap } from "../data/properties";
import {
  convertFixedValueToBandString,
  convertFixedValueToBlendString,
  getMaxMinByMetricID,
  readAbsoluteColors,
} from "./absoluteColors";
import {
  BandDirection,
  bandAt,
  blendAt,
  type ColorBand,
  type ColorStop,
  parseBands,
  parseStops,
  shadeAt,
} from "./colorRamps";
import { isBrightColor } from "./colors";
import { type LegendSection, makeSections } from "./legendSections";

/** The ends of the default theme, what is no number, and every leaf when there is no colour metric. */
const COLORS = { Min: 0xf23225, Max: 0x16b932, Invalid: 0, NoColorMetric: 0xf5f5f7 } as const;

const DEFAULT_STOPS: ColorStop[] = [
  { v: 0, c: COLORS.Min },
  { v: 1, c: COLORS.Max },
];
const DEFAULT_BANDS: ColorBand[] = [
  { s: 0, e: 0.5, c: COLORS.Min, d: BandDirection.LeftToRight },
  { s: 0.5, e: 1, c: COLORS.Max, d: BandDirection.LeftToRight },
];

/** Colours, opacities and offsets (0 to 1) of a gradient. */
export interface GradientFill {
  c: number[];
  a: number[];
  r: number[];
}

/** Gives each value of the colour metric its colour, and the legend its gradient. One rendering has one theme. */
export class ColorTheme {
  blend: { dp: ColorStop[] } = { dp: [] };
  band: { dp: ColorBand[] } = { dp: [] };
  /** Blends between stops; otherwise bands. */
  isBlend = true;
  /** The colour range. */
  min = Number.NaN;
  max = Number.NaN;
  /** False for good once the range was upside down: values then have the colours of the ends. */
  valid = true;
  /** The colours of a range of one value. */
  blendEqualColor = 0;
  bandEqualColor = 0;
  /** The default colours are loaded. */
  useDefault = false;
  hasNoColorMetric = false;
  /** For want of a colour metric, and of thresholds, all leaves are nearly white. */
  isWhite = false;
  /** The colours stand at fixed values: positions are places between `initMin` and `initMax`, whatever the range. */
  isFixedColorBanding = false;
  initMin = Number.NaN;
  initMax = Number.NaN;
  fixedBandingArray: string[] = [];
  /** The legend's sections, once somebody asked for them. */
  tooltipInfo: LegendSection[] | null = null;

  initialize(): void {
    this.valid = true;
    this.isBlend = true;
    this.setDefaultDataProvider();
    this.setEqualColors();
  }

  getGradientFillInfo(low: number, high: number): GradientFill {
    const fill: GradientFill = { c: [], a: [], r: [] };
    const from = this.positionOf(low);
    const to = this.positionOf(high);
    const add = (color: number, offset: number) => {
      fill.c.push(color);
      fill.a.push(1);
      fill.r.push(offset);
    };
    if (this.min > this.max) return fill;
    if (this.min === this.max || Number.isNaN(from) || Number.isNaN(to) || from === to) {
      add(this.colorAt(from), 0);
      add(this.colorAt(to), 1);
    } else if (this.isBlend) {
      add(this.colorAt(from), 0);
      for (const { v, c } of this.stops) if (v >= from && v <= to) add(c, (v - from) / (to - from));
      add(this.colorAt(to), 1);
    } else {
      this.addBands(from, to, add);
    }
    return fill;
  }

  /** To be called when the range has changed. */
  checkMinMax(): void {
    if (this.min > this.max) this.valid = false;
    else if (this.min === this.max) this.setEqualColors();
  }

  setDefaultDataProvider(): void {
    this.blend.dp = [...DEFAULT_STOPS];
    this.band.dp = [...DEFAULT_BANDS];
    this.useDefault = true;
  }

  getColor(value: number): number {
    return this.hasNoColorMetric ? COLORS.NoColorMetric : this.colorAt(this.positionOf(value));
  }

  isBrightColor(color: number): boolean {
    return isBrightColor(color);
  }

  /** Black or white, whichever can be read on the colour. */
  getContrastColor(color: number): number {
    return isBrightColor(color) ? 0 : 0xffffff;
  }

  /** Lays the legend's sections out on a band of the width. */
  createTooltipInfo(_tickCount: number, width: number, map: Pick<HeatMapData, "legendTickCount">): void {
    this.tooltipInfo = makeSections(this, width, map.legendTickCount);
  }

  /** The section at a place on the band; the last one where there is none. */
  getTooltipInfo(x: number): number {
    const sections = this.tooltipInfo ?? [];
    const found = sections.findIndex(({ r }) => r.x <= x && x < r.x + r.w);
    return found < 0 ? sections.length - 1 : found;
  }

  getMaxMinByMetricID = getMaxMinByMetricID;
  convertFixedValueToBlendString = convertFixedValueToBlendString;
  convertFixedValueToBandString = convertFixedValueToBandString;

  /**
   * Makes colours along the range of those that stand at fixed values (`abs`), and puts them in the visualization
   * properties. Nothing changes when the grid has no numbers of their metric.
   */
  convertAbsoluteToBlend(map: HeatMapData, properties: SavedHeatMap): void {
    this.useDefault = false;
    const saved = readAbsoluteColors(properties.abs!);
    if (!saved) return;
    if ([this.min, this.max, this.initMin, this.initMax].some(Number.isNaN)) {
      const { min, max } = getMaxMinByMetricID(map.model!, saved.id);
      if (min === null || max === null) return;
      this.min = this.initMin = min;
      this.max = this.initMax = max;
    }
    map.absoluteColorID = saved.id;
    this.isFixedColorBanding = true;
    this.fixedBandingArray = saved.stops;
    properties.bandColors = convertFixedValueToBandString(saved.bands, this);
    properties.gradientColors = convertFixedValueToBlendString(saved.stops, this);
  }

  createBandDataProviderFromString(text: string): void {
    this.band.dp = parseBands(text);
  }

  createBlendDataProviderFromString(text: string): void {
    this.blend.dp = parseStops(text);
  }

  createDataProviderFromString(blendText: string, bandText: string): void {
    this.createBlendDataProviderFromString(blendText);
    this.createBandDataProviderFromString(bandText);
    this.useDefault = false;
  }

  /** The stops in force. A malformed text gives none: the default ones then stand in. */
  get stops(): ColorStop[] {
    return this.blend.dp.length ? this.blend.dp : DEFAULT_STOPS;
  }

  /** The bands in force, as `stops`. */
  get bands(): ColorBand[] {
    return this.band.dp.length ? this.band.dp : DEFAULT_BANDS;
  }

  /** The values at the positions 0 and 1. */
  get low(): number {
    return this.isFixedColorBanding ? this.initMin : this.min;
  }
  get high(): number {
    return this.isFixedColorBanding ? this.initMax : this.max;
  }

  /** The place of a value on the range: 0 at its low end, 1 at its high end. */
  private positionOf(value: number): number {
    if (Number.isNaN(value)) return value;
    if (this.min === this.max) return Number(value >= this.min);
    const { low, high } = this;
    return low === high ? Number(value >= low) : (value - low) / (high - low);
  }

  private colorAt(position: number): number {
    const { isBlend, stops, bands, min, max, valid } = this;
    if (Number.isNaN(position)) return COLORS.Invalid;
    if (min === max) return isBlend ? this.blendEqualColor : this.bandEqualColor;
    if (!valid) {
      const isLow = position < min;
      if (isBlend) return stops.at(isLow ? 0 : -1)!.c;
      const last = bands.at(-1)!;
      return isLow ? shadeAt(bands[0]!, last.s) : shadeAt(last, last.e);
    }
    return isBlend ? blendAt(stops, position) : bandAt(bands, position);
  }

  private setEqualColors(): void {
    this.blendEqualColor = blendAt(this.stops, 1);
    const { bands } = this;
    const holder = bands.find(({ s, e }) => s <= 1 && e >= 1);
    this.bandEqualColor = (holder ?? (bands[0]!.s > 1 ? bands[0]! : bands.at(-1)!)).c;
  }

  /** The part of each band that lies between the positions; beyond the bands, the colour of the nearest. */
  private addBands(from: number, to: number, add: (color: number, offset: number) => void): void {
    const offset = (position: number) => (position - from) / (to - from);
    if (from < 0) {
      add(this.colorAt(from), 0);
      if (to < 1) add(this.colorAt(to), 1);
    }
    for (const band of this.bands) {
      const start = Math.max(band.s, from);
      const end = Math.min(band.e, to);
      if (start >= end) continue;
      const middle = (band.s + band.e) / 2;
      add(shadeAt(band, start), offset(start));
      if (band.d === BandDirection.Center && middle > start && middle < end) add(band.c, offset(middle));
      add(shadeAt(band, end), offset(end));
    }
    if (to > 1) {
      if (from > 1) add(this.colorAt(from), 0);
      add(this.colorAt(to), 1);
    }
  }
}

export const VisHeatMapColorTheme = publish("zorvquib.VisHeatMapColorTheme", {
  newInstance: (): ColorTheme => new ColorTheme(),
});
