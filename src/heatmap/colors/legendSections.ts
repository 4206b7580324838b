/** The sections of the legend's band: a touch on one tells which values have its colour. */
import type { ColorTheme } from "./VisHeatMapColorTheme";

export interface LegendSection {
  /** In pixels from the left end of the band. */
  r: { x: number; w: number };
  c: number;
  /** The values at its ends; "Null" without a range. */
  sv: number | "Null";
  ev: number | "Null";
}

/** `ticks` is the number of equal parts that the legend's labels stand between. */
export function makeSections(theme: ColorTheme, width: number, ticks: number): LegendSection[] {
  const { min, max, isBlend, stops } = theme;
  if (Number.isNaN(min) || Number.isNaN(max)) return [{ r: { x: 0, w: width }, c: 0, sv: "Null", ev: "Null" }];
  if (min >= max) return evenSections(theme, 1, width, ticks);
  if (!isBlend) return bandSections(theme, width);
  return stops.length > 2 ? stopSections(theme, width) : evenSections(theme, 5, width, ticks);
}

const section = (theme: ColorTheme, x: number, w: number, sv: number, ev: number): LegendSection => ({
  r: { x, w },
  c: theme.getColor((sv + ev) / 2),
  sv,
  ev,
});

function evenSections(theme: ColorTheme, count: number, width: number, ticks: number): LegendSection[] {
  const { min, max } = theme;
  const w = Math.floor(width / ticks);
  const step = (max - min) / ticks;
  return Array.from({ length: count }, (_, at) => section(theme, at * w, w, min + at * step, min + (at + 1) * step));
}

/** A section around each colour stop. */
function stopSections(theme: ColorTheme, width: number): LegendSection[] {
  const { min, max, stops } = theme;
  const valueAt = (position: number) => min + (max - min) * position;
  let x = 0;
  return stops.map(({ v }, at) => {
    const start = at ? valueAt((stops[at - 1]!.v + v) / 2) : min;
    const end = at < stops.length - 1 ? valueAt((v + stops[at + 1]!.v) / 2) : max;
    const w = Math.floor((width * (end - start)) / (max - min));
    const made = section(theme, x, w, start, end);
    x += w;
    return made;
  });
}

/** A section for each band, or for each half of a band where there are no more than two. */
function bandSections(theme: ColorTheme, width: number): LegendSection[] {
  const { min, max, low, high, bands } = theme;
  const valueAt = (position: number) => low + (high - low) * position;
  const parts = bands.flatMap(({ s, e }, at) => {
    const start = at ? valueAt(s) : low;
    const end = at < bands.length - 1 ? valueAt(e) : high;
    const middle = (start + end) / 2;
    return bands.length > 2
      ? [[start, end]]
      : [
          [start, middle],
          [middle, end],
        ];
  });
  const sections: LegendSection[] = [];
  let x = 0;
  for (const [from, to] of parts as [number, number][]) {
    // A part beyond the range shrinks to the end where it lies.
    const start = Math.min(Math.max(from, min), max);
    const end = Math.max(Math.min(to, max), min);
    const length = (width * (end - start)) / (max - min);
    const before = sections.at(-1)?.r;
    if (before && x < before.x + before.w + 1) before.w = x - before.x;
    sections.push(section(theme, x, Math.ceil(length), start, end));
    x += Math.floor(length);
  }
  const last = sections.at(-1)!.r;
  last.w = width - last.x;
  return sections;
}
