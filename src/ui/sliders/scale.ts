/** Where values lie on a scale of equal steps. */

/** How far a quotient of floating numbers may miss the whole number that it stands for. */
const NOISE = 1e-6;

/** The step that a value stands on or above, counted from `min`: 0.3 is the third step of 0.1 although 0.3 / 0.1 is less. */
export function stepIndex(value: number, min: number, interval: number): number {
  const steps = (value - min) / interval;
  const nearest = Math.round(steps);
  return Math.abs(steps - nearest) <= NOISE ? nearest : Math.floor(steps);
}

/** Decimals that survive the noise of floating numbers. */
const DECIMALS = 10;

/** The value so many steps above `from`: 0.3 and not 0.30000000000000004. */
export const stepValue = (from: number, interval: number, steps: number): number =>
  Number((from + steps * interval).toFixed(DECIMALS));
