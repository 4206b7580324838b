/** Reads the outlines of public geography: shapes that lie side by side share the arcs between them. */

/** Longitude and latitude. */
export type Place = [lon: number, lat: number];

interface Topology {
  transform: { scale: number[]; translate: number[] };
  arcs: number[][][];
}

/** The points of an arc; each is written as its way from the one before. */
function decodeArc({ transform: { scale, translate }, arcs }: Topology, index: number): Place[] {
  const isReversed = index < 0;
  let [x, y] = [0, 0];
  const points = arcs[isReversed ? ~index : index]!.map(([dx, dy]): Place => {
    x += dx!;
    y += dy!;
    return [x * scale[0]! + translate[0]!, y * scale[1]! + translate[1]!];
  });
  return isReversed ? points.reverse() : points;
}

/** The points of an outline. */
export const pointsOf = (topology: Topology, arcs: readonly number[]): Place[] =>
  arcs.flatMap((index) => decodeArc(topology, index));
