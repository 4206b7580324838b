/** Divides the width of the legend between the sizes, the colours and the gaps around them. Lengths are in pixels. */
import type { LayoutProperties } from "./dimensions";

/** What the first and the last tick label reach beyond the ends of the colour band. */
export interface Overhangs {
  l: number;
  r: number;
}

export interface LegendLayout {
  /** Before, between and behind the two legends. */
  gap: number;
  sizeWidth: number;
  /** The colour band together with the overhangs, and the band's height. */
  bandWidth: number;
  bandHeight: number;
}

/** `free` is what the edit button leaves. Without a size legend its width is 0. */
export function divideLegend(
  free: number,
  height: number,
  sizeWidth: number,
  measureTicks: (bandWidth: number) => Overhangs,
  constants: LayoutProperties,
): LegendLayout {
  const { LegendMaxBandWidth, LegendWidthPercent, LegendMinPadding, LegendBandAspect, LegendBottomPadding } = constants;
  let bandWidth = Math.min(LegendMaxBandWidth, LegendWidthPercent * (free - sizeWidth));
  let gap = Math.floor((free - sizeWidth - bandWidth) / 3);
  const { l, r } = measureTicks(bandWidth);
  if (gap >= LegendMinPadding + l + r) {
    bandWidth += l + r;
    gap -= (l + r) >> 1;
  } else if (gap < LegendMinPadding) {
    gap = LegendMinPadding;
    const half = (free - 3 * gap) >> 1;
    if (half > sizeWidth) bandWidth = free - 3 * gap - sizeWidth;
    else bandWidth = sizeWidth = half;
  }
  const bandHeight = Math.min(Math.floor(bandWidth / LegendBandAspect), Math.floor(height / 3)) - LegendBottomPadding;
  return { gap, sizeWidth, bandWidth, bandHeight };
}
