/** The heat map's fixed lengths and the place of its parts. */
import { plainPixel } from "../../core/density";
import type { Rect } from "../layout/rectangles";

const PIXEL = plainPixel();
/** In plain pixels. They shrink a little on every screen; shares and counts stay. */
const SCALED = {
  /** Around the map, and between map and legend. */
  Padding: 6,
  MaxLegendHeight: 60,
  LegendMaxBandWidth: 400,
  /** The least gap between the parts of the legend. */
  LegendMinPadding: 15,
  LegendBottomPadding: 3,
  LegendGutter: 5,
  EditButtonWidth: 60,
  EditButtonHeight: 40,
  EditButtonRight: 10,
  WaitIconWidth: 205,
  WaitIconHeight: 105,
  WaitIconMargin: 10,
  /** In points. */
  WaitIconFontSize: 20,
};
const FIXED = {
  /** Parts between the ticks of the colour legend. */
  LegendTickCount: 5,
  /** The share of the free width that the legend's band takes. */
  LegendWidthPercent: 0.9,
  /** Pixels of the band's width to a pixel of its height. */
  LegendBandAspect: 10,
  EditorDialogWidth: 565 * PIXEL,
};
const EDITOR_HEIGHT = 574 * PIXEL;
const DELETED_LIST_HEIGHT = 500 * PIXEL;

export type LayoutProperties = typeof SCALED & typeof FIXED & { EditorDialogHeight: number; DeletedListHeight: number };

/** Whole plain numbers in pixels of the page, those of a record too; anything else stays as it is. */
export function convertDPI<T>(value: T): T {
  if (typeof value === "number")
    return (Number.isInteger(value) ? Math.round(Math.trunc((value * 149) / 160) * PIXEL) : value) as T;
  if (!value || typeof value !== "object") return value;
  return Object.fromEntries(Object.entries(value).map(([name, member]) => [name, convertDPI(member)])) as T;
}

/** The editor gets smaller on a page that is not high enough for it. */
export function layoutProperties(pageHeight: number): LayoutProperties {
  const scale = pageHeight < EDITOR_HEIGHT ? (pageHeight / EDITOR_HEIGHT) * 0.9 : 1;
  return {
    ...convertDPI(SCALED),
    ...FIXED,
    EditorDialogHeight: Math.trunc(EDITOR_HEIGHT * scale),
    DeletedListHeight: Math.trunc(DELETED_LIST_HEIGHT * scale),
  };
}

/** Places map and legend in the widget. The map comes without the padding around it. */
export function placeParts(
  width: number,
  height: number,
  hasLegend: boolean,
  { Padding, MaxLegendHeight }: LayoutProperties,
): { heatMapSize: Rect; legendSize: Rect } {
  const inner = height - 2 * Padding;
  const h = hasLegend ? Math.min(Math.floor(0.2 * inner), MaxLegendHeight) : 0;
  return {
    heatMapSize: { x: 0, y: 0, w: width - 2 * Padding, h: hasLegend ? inner - h - Padding : inner },
    legendSize: { x: 0, y: inner - h, w: width, h },
  };
}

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

/**
 * Divides the width of the legend between the sizes, the colours and the gaps around them. `free` is what the edit button
 * leaves. Without a size legend its width is 0.
 */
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
