/** Grid data for the tests and benchmarks of micro charts. */
import type { GridData, GridTitle, HeaderCell, SelectorControl } from "../models/gridData";

export interface FixtureOptions {
  /** For each row attribute the number of its elements below each one of the attribute before it. */
  counts?: number[];
  metrics?: number;
  vp?: Record<string, unknown>;
  /** By position of the attribute. */
  selectors?: (SelectorControl | undefined)[];
  titles?: Partial<GridTitle>[];
  /** Subtotals of the outer attributes: by the points, and over them. */
  subtotals?: "first" | "last";
  valueAt?(path: number[], metric: number): number | string;
  more?: Partial<GridData>;
}

export const LETTERS = "ABCDEFGHIJKLMNOPQRSTUVWXYZ";
const TOTAL = -1;

/** The paths of all rows, as places below each other; a total stands for all places of its level and below. */
function pathsOf(counts: number[], subtotals?: "first" | "last", path: number[] = []): number[][] {
  const level = path.length;
  if (level === counts.length) return [path];
  const inner = Array.from({ length: counts[level]! }, (_, n) => pathsOf(counts, subtotals, [...path, n])).flat();
  const isOuter = level > 0 && level < counts.length - 1;
  if (!subtotals || !isOuter) return inner;
  const points = Array.from({ length: counts.at(-1)! }, (_, n) => n);
  const open = Array.from({ length: counts.length - 1 - level }, () => TOTAL);
  const totals = points.map((point) => [...path, ...open, point]);
  return subtotals === "first" ? [...totals, ...inner] : [...inner, ...totals];
}

/** Elements are named by their path: "A", "A2", "A2C". Those of the last attribute are the same in every row. */
export function microData(options: FixtureOptions = {}): GridData {
  const { counts = [3, 4], metrics = 2, vp = {}, selectors = [], titles = [], subtotals, more } = options;
  const { valueAt = (path, metric) => 10 * (metric + 1) + path.at(-1)! } = options;
  const paths = pathsOf(counts, subtotals);
  const elements = counts.map(() => ({ list: [] as { id: string; n: string }[], at: new Map<string, number>() }));
  const nameOf = (path: number[], level: number): string => {
    if (path[level] === TOTAL) return "Total";
    const own = level === counts.length - 1 ? [path[level]!] : path.slice(0, level + 1);
    return own.map((place, n) => (n % 2 ? String(place + 1) : (LETTERS[place] ?? `${place}`))).join("");
  };
  const indexOf = (path: number[], level: number): number => {
    // Only the first place of a total has a name.
    if (path[level] === TOTAL && path[level - 1] === TOTAL) return -1;
    const name = nameOf(path, level);
    const { list, at } = elements[level]!;
    let index = at.get(name);
    if (index === undefined) {
      at.set(name, (index = list.length));
      list.push({ id: path[level] === TOTAL ? "D1" : `h${name};Att${level}`, n: name });
    }
    return index;
  };
  const rhs = paths.map((path) => ({
    items: path.map((place, level): HeaderCell => ({ idx: indexOf(path, level), etk: place === TOTAL ? -1 : 1 })),
  }));
  const names = Array.from({ length: metrics }, (_, n) => ({ id: `Met${n}`, oid: `Met${n}`, n: `Metric ${n}` }));
  return {
    k: "W1",
    gts: {
      row: elements.map(({ list }, n) => ({
        ...{ id: `Att${n}`, n: `Title ${n}`, fid: "F", fs: [{ id: "F" }], es: list, sc: selectors[n] },
        ...titles[n],
      })),
      col: [{ n: "Metrics", es: names }],
    },
    ghs: { rhs: { items: rhs } },
    gvs: {
      items: paths.map((path) => ({
        items: names.map((_, metric) => {
          const value = String(valueAt(path, metric));
          return { v: value && `${value} u`, rv: value };
        }),
      })),
    },
    vp: { ct: "2", ...vp },
    ...more,
  };
}
