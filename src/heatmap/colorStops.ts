/** Colour stops along the colour range, blended in between. Positions go from 0 to 1. */
import { blendColors } from "./colors";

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
