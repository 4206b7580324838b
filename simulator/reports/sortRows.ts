/** Sorts the rows of a micro chart, each of which stands for several rows of its grid data. */

import { HeaderGroups, readTitles } from "../../src/microchart/model/titles";
import { completeRows, findTitlePlaces } from "../../src/models/grid/headerRows";
import type { GridData } from "../../src/models/gridData";

/** How the page says that a tree is to be sorted. */
export const SORTED_TREE = 3;

interface Group {
  /** Its place before sorting. */
  at: number;
  /** Names and numbers by which it is sorted, the outermost first. */
  keys: (string | number)[];
}

const compare = <T extends string | number>(a: T, b: T): number => (a < b ? -1 : Number(a > b));

/** By the elements of an attribute, or by the values that a metric has last. In a tree rows stay below their parent. */
export function sortRows(data: GridData, id: string, ascending: boolean, isTree: boolean): GridData {
  const titles = readTitles(data);
  const outer = titles.at(-1)!.first;
  const groups = new HeaderGroups(data, titles, outer);
  const { starts } = groups;
  const metric = data.gts!.col![0]!.es!.findIndex(({ oid }) => oid === id);
  const title = titles.find((one) => one.title.id === id);
  const values = data.gvs!.items!;

  const nameIn = ({ title, first }: (typeof titles)[number], group: number) =>
    title.es![groups.elementOf(group, first)]?.n ?? "";
  const totalOf = (group: number) => Number(values[starts[group + 1]! - 1]!.items![metric]?.rv ?? 0);
  /** The names of those around a row, and its own. */
  const pathOf = (group: number) => {
    const end = groups.subtotalsFrom(starts[group]!) ?? -1;
    return titles.filter(({ first }) => first < (end < 0 ? outer : end)).map((one) => nameIn(one, group));
  };
  const all = Array.from({ length: groups.count }, (_, at) => at);
  const totals = new Map(isTree && !title ? all.map((at) => [pathOf(at).join("\n"), totalOf(at)]) : []);
  const keysOf = (at: number): Group["keys"] => {
    if (!isTree) return [title ? nameIn(title, at) : totalOf(at)];
    const path = pathOf(at);
    // Equal values don't mix the rows below them.
    return title ? path : path.flatMap((name, n) => [totals.get(path.slice(0, n + 1).join("\n")) ?? 0, name]);
  };
  const sorted = all
    .map((at): Group => ({ at, keys: keysOf(at) }))
    .sort((a, b) => {
      const differing = a.keys.findIndex((key, n) => key !== b.keys[n]);
      // Totals stay before or behind what they add up.
      if (differing < 0 || differing >= b.keys.length) return a.at - b.at;
      const order = compare(a.keys[differing]!, b.keys[differing]!);
      return ascending ? order : -order;
    });
  const order = sorted.flatMap(({ at }) =>
    Array.from({ length: starts[at + 1]! - starts[at]! }, (_, n) => starts[at]! + n),
  );
  const reorder = <T>(items: readonly T[]) => order.map((row) => items[row]!);
  // Cells of the row above would be others now.
  const rows = completeRows(data, findTitlePlaces(data)).map((items) => ({ items: [...items] }));
  return {
    ...data,
    ghs: { ...data.ghs, rhs: { ...data.ghs!.rhs, items: reorder(rows) } },
    gvs: { ...data.gvs, items: reorder(values) },
  };
}
