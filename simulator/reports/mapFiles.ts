/** Map files: outlines for the shapes of an image layout, from public geography. */
import incomes from "../../node_modules/vega-datasets/data/income.json";
import topology from "../../node_modules/vega-datasets/data/us-10m.json";
import { getPolygonCentroid } from "../../src/imagelayout/geometry";
import { pointsOf } from "./topology";

type Ring = number[];
interface Geometry {
  type: string | null;
  id?: number;
  arcs?: any[];
}

/** Pixels of a degree in the file, and the corner from which it counts. */
const SCALE = 20;
const CORNER = { lon: -125, lat: 50 };
/** Far away, and drawn smaller in the corner of the map, as they mostly are. */
const MOVED: Record<string, (lon: number, lat: number) => [number, number]> = {
  Alaska: (lon, lat) => [-124 + (lon + 180) * 0.18, 24 + (lat - 51) * 0.22],
  Hawaii: (lon, lat) => [lon + 48, lat + 5],
  "Puerto Rico": (lon, lat) => [lon - 10, lat + 7],
};
/** Pixels between two points that are worth a line. */
const DETAIL = 3;

function ringOf(arcs: number[], name: string): Ring {
  const ring: Ring = [];
  const move = MOVED[name];
  for (const [lon, lat] of pointsOf(topology, arcs)) {
    const [x, y] = move ? move(lon, lat) : [lon, lat];
    const point = [Math.round((x - CORNER.lon) * SCALE), Math.round((CORNER.lat - y) * SCALE * 1.25)] as const;
    const [px = -Infinity, py = -Infinity] = ring.slice(-2);
    if (Math.hypot(point[0] - px, point[1] - py) >= DETAIL) ring.push(...point);
  }
  return ring;
}

function outlines(): Record<string, Ring[]> {
  const names = new Map(incomes.map(({ id, name }) => [id, name]));
  const shapes: Record<string, Ring[]> = {};
  for (const { type, id, arcs = [] } of topology.objects.states.geometries as Geometry[]) {
    const name = names.get(id!);
    if (!name || !type) continue;
    const polygons: number[][][] = type === "MultiPolygon" ? arcs : [arcs];
    const rings = polygons.map(([outer]) => ringOf(outer!, name)).filter((ring) => ring.length > 6);
    // The largest part comes first: bubbles stand in its middle.
    shapes[name] = rings.sort((a, b) => b.length - a.length);
  }
  return shapes;
}

/** The middle of each shape's largest part. */
const points = (shapes: Record<string, Ring[]>): Record<string, Ring[]> =>
  Object.fromEntries(
    Object.entries(shapes).flatMap(([name, [largest]]) => {
      const middle = getPolygonCentroid(largest);
      return middle ? [[name, middle.map((point) => point.map(Math.round))]] : [];
    }),
  );

const files: Record<string, () => object> = {
  "/maps/states": outlines,
  "/maps/points": () => ({ ...points(outlines()), bgImage: `${location.origin}/pictures/states.svg` }),
};

/** A new copy each time: the page may change what it gets. */
export const mapFile = (path: string): object | undefined => files[path]?.();
