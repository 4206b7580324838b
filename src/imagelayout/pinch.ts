/** Two fingers that zoom: what lies between them follows them, and the zoom settles between 1 and 2. */
import type { Point } from "./geometry";

export interface Fingers {
  distance: number;
  center: Point;
}

export const [LEAST, MOST] = [1, 2];
/** Milliseconds in which a zoom goes back into its bounds. */
export const SETTLE_TIME = 500;

/** Further fingers don't count. */
export const measure = (a: Point, b: Point): Fingers => ({
  distance: Math.hypot(a.x - b.x, a.y - b.y) || 1,
  center: { x: (a.x + b.x) / 2, y: (a.y + b.y) / 2 },
});

export class Pinch {
  constructor(
    private readonly start: Fingers,
    /** The scroll position when the fingers came down. */
    private readonly origin: Point,
  ) {}

  scaleAt({ distance }: Fingers): number {
    return distance / this.start.distance;
  }

  /** Where to scroll so that the same place stays between the fingers. */
  targetAt({ center }: Fingers, scale: number): Point {
    const { start, origin } = this;
    return {
      x: scale * (start.center.x + origin.x) - center.x,
      y: scale * (start.center.y + origin.y) - center.y,
    };
  }
}

/** The scroll range of content at a scale, in a room of that size. */
export function rangeOf(content: number, room: number): { start: number; end: number } {
  const excess = content - room;
  return { start: Math.min(excess, 0), end: Math.max(excess, 0) };
}
