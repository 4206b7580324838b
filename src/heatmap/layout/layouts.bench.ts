/*
 * Times the way from one grid of two-level rows to finished rectangles, for each layout here and
 * for d3-hierarchy as a yardstick, with the building of the tree inside every timed call.
 */
import { hierarchy, treemap, treemapSquarify } from "d3-hierarchy";
import { bench, describe } from "vitest";
import type { GridData } from "../../models/gridData";
import { gridOf, heatMapOf, randomRows } from "../data/data.fixture";
import { Layout } from "./layouts";

interface Node {
  name: string;
  value?: number;
  children?: Node[];
}

/** The same map by d3-hierarchy, from the same rows. */
function byHierarchy({ gts, ghs, gvs }: GridData): number {
  const [outer, inner] = gts!.row!.map(({ es }) => es!) as [any[], any[]];
  const groups = new Map<number, Node>();
  // A row names its group and leaf by index, so the map gathers rows of one group even when they
  // aren't adjacent.
  ghs!.rhs!.items!.forEach(({ items }, row) => {
    const [group, leaf] = items!.map(({ idx }) => idx) as [number, number];
    let node = groups.get(group);
    if (!node) {
      node = { name: outer[group].n, children: [] };
      groups.set(group, node);
    }
    node.children!.push({ name: inner[leaf].n, value: Number.parseFloat(gvs!.items![row]!.items![0]!.rv!) });
  });
  // The sum has to come first, since the sort reads the `value` it sets.
  const root = hierarchy<Node>({ name: "", children: [...groups.values()] })
    .sum(({ value }) => value ?? 0)
    .sort((a, b) => b.value! - a.value!);
  return treemap<Node>().tile(treemapSquarify).size([790, 530]).paddingInner(1).round(true)(root).leaves().length;
}

describe.each([1000, 10_000, 50_000])("from grid data to rectangles: %i leaves", (leaves) => {
  // Made once per number of leaves, outside the timed calls.
  const data = gridOf(2, randomRows(leaves, 2, 1));
  bench("d3-hierarchy, squarified", () => {
    byHierarchy(data);
  });
  for (const [name, layout] of Object.entries(Layout)) {
    bench(name, () => {
      heatMapOf(data, { layout }).layoutEntities();
    });
  }
});
