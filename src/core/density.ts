/** The densities, in dots per inch, that have style sheets of their own. */
export const DENSITIES: readonly number[] = [160, 213, 240, 320];

/** The known density that comes nearest: new devices have densities of their own. */
export const nearestDensity = (dpi: number, known = DENSITIES): number =>
  known.reduce((best, at) => (Math.abs(at - dpi) < Math.abs(best - dpi) ? at : best));

/** By how much everything is larger on a device that is denser than all of them. */
export const enlargement = (dpi: number): number => Math.max(dpi / DENSITIES.at(-1)!, 1);
