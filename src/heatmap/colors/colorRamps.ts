/**
 * The two ways in which colours lie along the colour range: as stops, blended in between, and as bands, each in one colour
 * that may grow darker across it. Positions go from 0 to 1.
 */
import { blendColors, shadeColor } from "./colors";

export interface ColorStop {
  /** Position and colour. */
  v: number;
  c: number;
}

/** Reads positions and colours in turn; an odd number of texts gives no stops. */
export function parseStops(text: string): ColorStop[] {
  const texts = text.split(",");
  const stops: ColorStop[] = [];
  if (texts.length % 2) return stops;
  for (let at = 0; at < texts.length; at += 2) {
    stops.push({ v: Number.parseFloat(texts[at]!), c: Number.parseInt(texts[at + 1]!, 10) || 0 });
  }
  return stops;
}

/** The colour at a position; before the first stop and after the last one, theirs. */
export function blendAt(stops: ColorStop[], position: number): number {
  let lower = stops[0]!;
  let upper = lower;
  for (let at = 1; at < stops.length; at++) {
    upper = stops[at]!;
    if (upper.v >= position) break;
    lower = upper;
  }
  if (position < lower.v) return lower.c;
  if (position > upper.v) return upper.c;
  const width = upper.v - lower.v;
  return blendColors(width ? (position - lower.v) / width : 0.5, lower.c, upper.c);
}

/** Where the full colour stands; the other side has the dark shade. Bands without a direction have one colour. */
export const BandDirection = { LeftToRight: 0, RightToLeft: 1, Center: 2, None: 3 } as const;

export interface ColorBand {
  /** Start, end, colour and direction. */
  s: number;
  e: number;
  c: number;
  d: number;
}

const DIRECTIONS = ["leftToRight", "rightToLeft", "center"];

/** Reads groups of start, end, colour and direction; a count that isn't a multiple of four gives no bands. */
export function parseBands(text: string): ColorBand[] {
  const texts = text.split(",");
  const bands: ColorBand[] = [];
  if (texts.length % 4) return bands;
  for (let at = 0; at < texts.length; at += 4) {
    const direction = DIRECTIONS.indexOf(texts[at + 3]!);
    bands.push({
      s: Number.parseFloat(texts[at]!),
      e: Number.parseFloat(texts[at + 1]!),
      c: Number.parseInt(texts[at + 2]!, 10) || 0,
      d: direction < 0 ? BandDirection.None : direction,
    });
  }
  return bands;
}

/** The band's colour at a position; before its start and after its end, that of the nearer edge. */
export function shadeAt({ s, e, c, d }: ColorBand, position: number): number {
  const dark = shadeColor(c, 0.4);
  const at = Math.min(Math.max(position, s), e);
  const middle = (s + e) / 2;
  const part = (from: number, to: number) => (to > from ? (at - from) / (to - from) : 0.5);
  switch (d) {
    case BandDirection.LeftToRight:
      return blendColors(part(s, e), c, dark);
    case BandDirection.RightToLeft:
      return blendColors(part(s, e), dark, c);
    case BandDirection.Center:
      if (s === e) return dark;
      return at <= middle ? blendColors(part(s, middle), dark, c) : blendColors(part(middle, e), c, dark);
    default:
      return c;
  }
}

/** The colour of the first band that holds the position, else of the nearest one. */
export function bandAt(bands: ColorBand[], position: number): number {
  let nearest = bands[0]!;
  let least = Number.POSITIVE_INFINITY;
  for (const band of bands) {
    if (band.s === band.e) continue;
    const distance = Math.max(band.s - position, position - band.e, 0);
    if (distance < least) [nearest, least] = [band, distance];
    if (!distance) break;
  }
  return shadeAt(nearest, position);
}
