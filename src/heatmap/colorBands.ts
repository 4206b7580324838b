/** Bands along the colour range, each in one colour that may grow darker across it. Positions go from 0 to 1. */
import { blendColors, shadeColor } from "./colors";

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
