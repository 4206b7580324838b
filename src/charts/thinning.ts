/**
 * The points of long lines. Where several fall into one column of the screen's dots, the lowest, the highest and the
 * last of them draw the same picture as all.
 */
import type { Points } from "./chart";

/** Where the values of a line lie, in pixels. */
export interface Placement {
  /** The x of the first position, and the way to the next one. */
  x: number;
  step: number;
  /** The y of the value `low`, and pixels for a unit of value. */
  y: number;
  low: number;
  ratio: number;
  /** Dots of the screen in a pixel. */
  density: number;
}

/** The points from one position to the one before another. Gaps between points are absent entries. */
export function thinnedPoints(values: Float64Array, from: number, to: number, placement: Placement): Points {
  const { x, step, y, low, ratio, density } = placement;
  const points: Points = [];
  const dots = step * density;
  const isDense = dots < 1;
  const left = x * density;
  /** The difference of values that half a dot shows. */
  const visible = ratio ? 0.5 / density / ratio : Infinity;
  const add = (at: number, column = x + (at - from) * step) => {
    points.push({ x: column, y: y - (values[at]! - low) * ratio });
  };
  let at = from;
  while (at < to) {
    if (Number.isNaN(values[at])) {
      if (points.length && points.at(-1)) points.push(undefined);
      at++;
      continue;
    }
    if (!isDense) {
      add(at++);
      continue;
    }
    const column = Math.floor(left + (at - from) * dots);
    const end = Math.min(Math.max(from + Math.ceil((column + 1 - left) / dots), at + 1), to);
    let lowest = at;
    let highest = at;
    let least = values[at]!;
    let most = least;
    for (at++; at < end; at++) {
      const value = values[at]!;
      if (value < least) {
        least = value;
        lowest = at;
      } else if (value > most) {
        most = value;
        highest = at;
      } else if (Number.isNaN(value)) break;
    }
    // Straight up and down in the middle of the column, which is drawn fastest.
    const middle = (column + 0.5) / density;
    const last = at - 1;
    const [earlier, later] = lowest < highest ? [lowest, highest] : [highest, lowest];
    const differs = (a: number, b: number) => Math.abs(values[a]! - values[b]!) >= visible;
    if (differs(earlier, later)) add(earlier, middle);
    if (last > later && differs(later, last)) add(later, middle);
    add(last, middle);
  }
  return points;
}
