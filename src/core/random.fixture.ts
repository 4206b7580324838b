const LIMIT = 2 ** 31 - 1;

/** Numbers that are the same in every run: whole ones below a limit, or fractions from 0 to below 1 without one. */
export function seeded(seed: number): (below?: number) => number {
  // Seeds that are close to each other begin far apart.
  let state = (seed * 2654435761) % LIMIT || 1;
  return (below) => {
    state = (state * 48271) % LIMIT;
    return below === undefined ? state / LIMIT : state % below;
  };
}
