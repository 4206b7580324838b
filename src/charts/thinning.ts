/**
 * The points of long lines. Where several fall into one column of the screen's dots, the first, the lowest, the highest
 * and the last of them draw the same picture as all.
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
  const add = (at: number) => {
    points.push({ x: x + (at - from) * step, y: y - (values[at]! - low) * ratio });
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
    const column = Math.floor(left + (at - from) * dots) + 1;
    const end = Math.min(Math.max(from + Math.ceil((column - left) / dots), at + 1), to);
    const first = at;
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
    const last = at - 1;
    add(first);
    const [earlier, later] = lowest < highest ? [lowest, highest] : [highest, lowest];
    if (earlier > first && earlier < last) add(earlier);
    if (later > earlier && later > first && later < last) add(later);
    if (last > first) add(last);
  }
  return points;
}
