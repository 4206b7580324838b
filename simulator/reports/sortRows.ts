/** Sorts the rows of a micro chart, each of which stands for several rows of its grid data. */
import { HeaderGroups, readTitles } from "../../src/microchart/model/titles";
import type { GridData } from "../../src/models/gridData";

/** By the elements of an attribute, or by the values that a metric has last. In a tree rows stay below their parent. */
export function sortRows(data: GridData, id: string, ascending: boolean, isTree: boolean): GridData {
  const titles = readTitles(data);
  const outer = titles.at(-1)!.first;
  const groups = new HeaderGroups(data, titles, outer);
  const metric = data.gts!.col![0]!.es!.findIndex(({ oid }) => oid === id);
  const title = titles.find((one) => one.title.id === id);
  const values = data.gvs!.items!;
  const keyOf = (group: number) => {
    if (title) return title.title.es![groups.elementOf(group, title.first)]?.n ?? "";
    return Number(values[groups.starts[group + 1]! - 1]!.items![metric]?.rv ?? 0);
  };
  const parents = new Map<string, number>();
  const parentOf = (group: number) => {
    const path = Array.from({ length: outer - 1 }, (_, at) => groups.elementOf(group, at)).join();
    if (!parents.has(path)) parents.set(path, parents.size);
    return isTree ? parents.get(path)! : 0;
  };
  const sorted = Array.from({ length: groups.count }, (_, group) => ({
    ...{ key: keyOf(group), parent: parentOf(group) },
    rows: Array.from(
      { length: groups.starts[group + 1]! - groups.starts[group]! },
      (_, n) => groups.starts[group]! + n,
    ),
  })).sort((a, b) => {
    const order = a.key < b.key ? -1 : Number(a.key > b.key);
    return a.parent - b.parent || (ascending ? order : -order);
  });
  const order = sorted.flatMap(({ rows }) => rows);
  const reorder = <T>(items: T[]) => order.map((row) => items[row]!);
  return {
    ...data,
    ghs: { ...data.ghs, rhs: { ...data.ghs!.rhs, items: reorder(data.ghs!.rhs!.items!) } },
    gvs: { ...data.gvs, items: reorder(values) },
  };
}
