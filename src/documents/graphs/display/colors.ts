import type { ColorStep, GraphColor, Spot } from "./displayList";

const BLACK = { R: 0, G: 0, B: 0 };
const WHITE = { R: 255, G: 255, B: 255 };

/** `opacity` from 0 to 1; `factor` makes the colour darker. */
export function colorText(color: GraphColor | undefined, opacity: number, factor = 1): string {
  const { R, G, B } = !color ? BLACK : "R" in color ? color : { R: color.mR, G: color.mG, B: color.mB };
  const part = (value: number) => Math.round(value * factor);
  return `rgba(${part(R)},${part(G)},${part(B)},${opacity})`;
}
export const black = (opacity: number): string => colorText(BLACK, opacity);
export const white = (opacity: number): string => colorText(WHITE, opacity);

/** A place from 0 to 1, and the colour there. */
export type Stop = [place: number, color: string];

export const stopsOf = (steps: ColorStep[] | undefined, opacity: number, factor?: number): Stop[] =>
  (steps ?? []).map(({ Step, Color }) => [Step, colorText(Color, opacity, factor)]);

/** A canvas takes no place outside its range, and the rest of the graph would be missing. */
function addStops(gradient: CanvasGradient, stops: Stop[]): CanvasGradient {
  for (const [place, color] of stops) if (!Number.isNaN(place)) gradient.addColorStop(hold(place), color);
  return gradient;
}
export const hold = (share: number): number => Math.min(Math.max(share, 0), 1);

export const linear = (context: CanvasRenderingContext2D, from: Spot, to: Spot, stops: Stop[]): CanvasGradient =>
  addStops(context.createLinearGradient(from.X, from.Y, to.X, to.Y), stops);

export const radial = (
  context: CanvasRenderingContext2D,
  { X, Y }: Spot,
  inner: number,
  outer: number,
  stops: Stop[],
): CanvasGradient => addStops(context.createRadialGradient(X, Y, Math.max(inner, 0), X, Y, Math.max(outer, 0)), stops);
