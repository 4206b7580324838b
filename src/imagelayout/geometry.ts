/** Shapes of map files: where they are, and where their middles lie. */

/** x0, y0, x1, y1, … */
export type Ring = number[];
/** Element name → its rings. "bgImage" is the address of a picture instead. */
export type MapFile = Record<string, Ring[]> & { bgImage?: any };
export interface Point {
  x: number;
  y: number;
}
export interface Box {
  left: number;
  top: number;
  right: number;
  bottom: number;
}

export const PICTURE = "bgImage";

export const shapeNames = (file: MapFile): string[] => Object.keys(file).filter((name) => name !== PICTURE);

/** The middle of the ring's area; none without an area. */
export function getPolygonCentroid(ring: Ring | undefined): [Ring] | undefined {
  if (!ring || ring.length < 4) return undefined;
  let [area, x, y] = [0, 0, 0];
  const end = ring.length - (ring.length % 2);
  for (let at = 0; at < end; at += 2) {
    const next = (at + 2) % end;
    const [x1, y1, x2, y2] = [ring[at]!, ring[at + 1]!, ring[next]!, ring[next + 1]!];
    const cross = x1 * y2 - x2 * y1;
    area += cross;
    x += (x1 + x2) * cross;
    y += (y1 + y2) * cross;
  }
  if (!area) return undefined;
  return [[Math.abs(x / (3 * area)), Math.abs(y / (3 * area))]];
}

/** Counts the edges below the point. */
export function isPointInPolygon(ring: Ring, px: number, py: number): boolean {
  const count = ring.length >> 1;
  if (count < 3) return false;
  let isInside = false;
  let [xp, yp] = [ring[2 * count - 2]!, ring[2 * count - 1]!];
  for (let at = 0; at < count; at++) {
    const [xc, yc] = [ring[2 * at]!, ring[2 * at + 1]!];
    const [xl, yl, xr, yr] = xc <= xp ? [xc, yc, xp, yp] : [xp, yp, xc, yc];
    if (xc < px === px <= xp && (py - yl) * (xr - xl) < (yr - yl) * (px - xl)) isInside = !isInside;
    [xp, yp] = [xc, yc];
  }
  return isInside;
}

export function boxOf(rings: readonly Ring[]): Box {
  const box = { left: Infinity, top: Infinity, right: 0, bottom: 0 };
  for (const ring of rings) {
    for (let at = 0; at + 1 < ring.length; at += 2) {
      const [x, y] = [ring[at]!, ring[at + 1]!];
      if (x < box.left) box.left = x;
      if (x > box.right) box.right = x;
      if (y < box.top) box.top = y;
      if (y > box.bottom) box.bottom = y;
    }
  }
  return box;
}

/** The shapes at a place, however many there are on the map: each is noted in the squares that it touches. */
export class PlaceIndex {
  private readonly squares = new Map<number, string[]>();

  constructor(private readonly size: number) {}

  add(name: string, { left, top, right, bottom }: Box): void {
    const square = (value: number) => Math.floor(value / this.size);
    for (let x = square(left); x <= square(right); x++) {
      for (let y = square(top); y <= square(bottom); y++) {
        const names = this.squares.get(keyOf(x, y));
        if (names) names.push(name);
        else this.squares.set(keyOf(x, y), [name]);
      }
    }
  }

  /** In the order in which they were added. */
  at(x: number, y: number): readonly string[] {
    return this.squares.get(keyOf(Math.floor(x / this.size), Math.floor(y / this.size))) ?? [];
  }
}

const keyOf = (x: number, y: number): number => x * 100_003 + y;
