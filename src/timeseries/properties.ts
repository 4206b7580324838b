/** What a report saves for its time series, and what the chart makes of it. */

import type { ChartFormats, Interval } from "../charts/chart";
import { color, type Triple } from "../core/util/color";

/**
 * What a report saves for its time series: `vp` of the grid data. All values are texts, flags are "1" or "true", and
 * colours are "rrggbb" with or without "#". An absent member has its default, for colours that of the theme.
 */
export interface SavedTimeSeries {
  /** The intervals that can be chosen; the first one is shown at first. */
  rl?: Interval[];
  /** Colours of background, texts with axes, and the glow of the chosen interval. */
  fbg?: string;
  flt?: string;
  ftt?: string;
  /** Transparency of the background in percent. */
  fbt?: string;
  /** The axis begins at `fmiav` and ends at `fmaav`. Without the flag they are rounded outwards. */
  fcas?: string;
  fmiav?: string;
  fmaav?: string;
  /** Labels of the y axis are short, as 1.2K (the default). */
  fcl?: string;
  /** The colours of the lines, from "fs00" to "fs03", then "fs10" and so on to "fs33". */
  [lineColor: `fs${number}`]: string | undefined;
}

/** Themes of the application, and of a chart by its background. */
export const THEME = { light: 0, dark: 1 } as const;
export type Theme = (typeof THEME)[keyof typeof THEME];

export interface SeriesFormats extends ChartFormats {
  /** The glow of the chosen interval. */
  tooltipClr: Triple;
  /** The axis ends exactly at the values below. */
  useCustomAxisScale: boolean;
  minValue?: number;
  maxValue?: number;
  condenseLabels: boolean;
}

export const LINE_COLORS = [
  ...["#16b0ff", "#ff3729", "#04ba22", "#ff960e", "#ae79de", "#cccd25", "#19cee0", "#a9a9a9"],
  ...["#b3cdef", "#ffa796", "#98df8a", "#ffbf80", "#dac3ec", "#dac3ec", "#a1dfea", "#d6d6d6"],
];

const LIGHT_ON_DARK = { background: [31, 31, 31], text: [224, 224, 224] } as const;
const DARK_ON_LIGHT = { background: [247, 247, 247], text: [51, 51, 51] } as const;

const isOn = (value: unknown) => [true, 1, "1", "true"].some((on) => on === value);
const isColor = (value: unknown) => /^#?([\da-f]{3}){1,2}$/i.test(String(value ?? ""));

function readBound(value: unknown): number | undefined {
  const bound = Number.parseFloat(String(value ?? ""));
  if (Number.isNaN(bound)) return undefined;
  return Math.min(Math.max(bound, -Number.MAX_VALUE), Number.MAX_VALUE);
}

export function readFormats(properties: SavedTimeSeries = {}, theme: Theme): SeriesFormats {
  const { background, text } = theme === THEME.dark ? LIGHT_ON_DARK : DARK_ON_LIGHT;
  const colorOr = (value: unknown, byDefault: readonly number[]) =>
    (isColor(value) ? color.hex2rgb(value as string) : [...byDefault]) as Triple;
  const transparency = Number.parseInt(properties.fbt ?? "", 10) || 0;
  return {
    backgroundClr: colorOr(properties.fbg, background),
    backgroundAlpha: 1 - Math.min(Math.max(transparency, 0), 100) / 100,
    textClr: colorOr(properties.flt, text),
    tooltipClr: colorOr(properties.ftt, text),
    useCustomAxisScale: isOn(properties.fcas),
    minValue: readBound(properties.fmiav),
    maxValue: readBound(properties.fmaav),
    condenseLabels: properties.fcl == null || isOn(properties.fcl),
  };
}

export function readLineColors(properties: SavedTimeSeries = {}): string[] {
  return LINE_COLORS.map((byDefault, n) => {
    const given = properties[`fs${Math.floor(n / 4)}${n % 4}` as `fs${number}`];
    return isColor(given) ? `#${String(given).replace("#", "")}` : byDefault;
  });
}
