/**
 * Which part of the data the detail chart draws, and how wide: besides the window that is seen, the points on both sides
 * of it, so that the chart can be scrolled before anything is drawn anew.
 */

/** The band is as wide as so many windows, unless the data is hardly longer. */
const FACTOR = 5;

export interface Band {
  /** The first point of the band, and the one behind its last. */
  ACrns: number;
  ACrne: number;
  /** Whether it ends before the data does. */
  isPart: boolean;
}

/** The band around a window of so many points. */
export function bandAround(count: number, rns: number, rne: number): Band {
  const steps = Math.max(rne - rns - 1, 1);
  if (Math.round(count / steps) <= FACTOR) return { ACrns: 0, ACrne: count, isPart: false };
  const around = ((FACTOR - 1) / 2) * steps;
  const length = FACTOR * steps + 1;
  let start = Math.max(0, rns - around);
  let end = Math.min(count, rne + around);
  if (start === 0) end = Math.min(length, count);
  else if (end === count) start = Math.max(0, end - length);
  return { ACrns: start, ACrne: end, isPart: true };
}

export interface Widths {
  /** Pixels of all points, and of the band. */
  totalChartWidth: number;
  acContentWidth: number;
  /** Pixels from one point to the next. */
  RTX: number;
}

/** The widths that let the window fill the chart. */
export function widthsOf(count: number, rns: number, rne: number, band: Band, chartWidth: number): Widths {
  const shown = rne - rns;
  // Between points lie steps, one fewer than points.
  const steps = (points: number) => (shown < count && points > 1 ? points - 1 : points);
  const widthOf = (points: number) => (steps(points) / steps(shown)) * chartWidth;
  const totalChartWidth = widthOf(count);
  return {
    totalChartWidth,
    acContentWidth: band.isPart ? widthOf(band.ACrne - band.ACrns) : totalChartWidth,
    RTX: (totalChartWidth - 1) / Math.max(count - 1, 1),
  };
}
