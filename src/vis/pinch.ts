/** Two fingers that zoom: what lies between them follows them. */
import type { Point } from "../widgets/dom";
import type { ScrollerConfig } from "../widgets/touch/TouchScroller";

export interface Fingers {
  distance: number;
  center: Point;
}

/** Milliseconds in which a zoom goes back into its bounds. */
export const SETTLE_TIME = 500;

/** How a widget scrolls when it has been zoomed. */
export const ZOOM_SCROLLING: ScrollerConfig = {
  bounces: false,
  showScrollbars: false,
  useTranslate3d: true,
  vScroll: true,
  hScroll: true,
  offset: { x: { start: 0, end: 0 }, y: { start: 0, end: 0 } },
  origin: { x: 0, y: 0 },
};

/** Further fingers don't count. */
export const measure = (a: Point, b: Point): Fingers => ({
  // Fingers at the same place would zoom without end.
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
