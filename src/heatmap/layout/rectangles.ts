/** Rectangles in pixels of the zoomed map. What is missing, or has an extent that is no number, counts as empty. */

export interface Rect {
  x: number;
  y: number;
  w: number;
  h: number;
}

export const isEmpty = (rect?: Rect | null): boolean => !(rect && rect.w > 0 && rect.h > 0);

/** Whether the two share an area; touching doesn't count. */
export const overlaps = (a?: Rect | null, b?: Rect | null): boolean =>
  !!a && !!b && a.x < b.x + b.w && b.x < a.x + a.w && a.y < b.y + b.h && b.y < a.y + a.h;

/** Whether the two meet, if only at an edge or a corner. */
export const touches = (a?: Rect | null, b?: Rect | null): boolean =>
  !!a && !!b && a.x <= b.x + b.w && b.x <= a.x + a.w && a.y <= b.y + b.h && b.y <= a.y + a.h;

/** What the two share, without width or height where they only touch; nothing where they don't meet. */
export function intersect(a?: Rect | null, b?: Rect | null): Rect | undefined {
  if (!a || !b || !touches(a, b)) return undefined;
  const x = Math.max(a.x, b.x);
  const y = Math.max(a.y, b.y);
  return { x, y, w: Math.min(a.x + a.w, b.x + b.w) - x, h: Math.min(a.y + a.h, b.y + b.h) - y };
}

// Gaps between siblings

/** What a rectangle at the end of its row gives to the gap. */
export const halfGap = (gap: number): number => gap >> 1 || 1;

/** A length less its part of a gap, unless nothing would be left. */
export const trim = (length: number, part: number): number => (length > part ? length - part : length);
