import { describe, expect, test } from "vitest";
import { type FixtureOptions, microData } from "../gridData.fixture";
import { readProperties, type SavedMicroChart } from "../properties";
import { findColumnOrder, type Layout } from "./columnOrder";
import { widthOfTwoLines } from "./columnWidths";
import { findDocked } from "./docking";
import { GroupRows, type Source } from "./rowModels";
import { flattenVisibleTree } from "./rows";
import { countCategoryTitles, HeaderGroups, readTitles } from "./titles";
import { buildTree, type Expansion, newRoot, type TreeNode } from "./tree";

function read(options: FixtureOptions) {
  const data = microData(options);
  const titles = readTitles(data);
  const firstCategory = titles.length - countCategoryTitles(titles);
  const headers = new HeaderGroups(data, titles, titles[firstCategory]!.first);
  const source: Source = { data, titles, headers, firstCategory, metrics: data.gts!.col![0]! };
  return { titles, firstCategory, headers, source };
}

describe("the columns", () => {
  const order = (metrics: number, vp: SavedMicroChart, more: Partial<Layout> = {}) => {
    const { titles, firstCategory, source } = read({ metrics });
    const props = readProperties(vp);
    const layout = {
      titles,
      firstCategory,
      metrics: source.metrics,
      isTree: false,
      isKPI: false,
      isSplit: false,
      props,
    };
    const found = findColumnOrder({ ...layout, ...more }, vp);
    return [...found.order, ...found.widths].join();
  };

  test.each<[number, SavedMicroChart, string]>([
    [4, {}, "Att0:F,LineChart,0,2,3"],
    [9, {}, "Att0:F,LineChart,0,2,GaugeChart,7,8"],
    [9, { gsh: "false" }, "Att0:F,LineChart,0,2,3,4,5,6,7,8"],
    [9, { gsh: "false", gam: "false" }, "Att0:F,LineChart,0,7,8"],
    [3, { lsh: "false", gam: "false" }, "Att0:F,2"],
    [3, { lsh: "false", bsg: "true", lmsh: "false" }, "Att0:F,BarChart,2"],
    // A stored order holds as long as it was made for these columns.
    [3, { co: "Met1,LineChart,Att0", cid: "Att0,Met0,Met1,Met2" }, "1,LineChart,Att0"],
    [3, { co: "Met1,LineChart,Att0", cid: "Att0,Met0,Met1" }, "Att0:F,LineChart,0,2"],
    [3, { co: "Met1,LineChart,GONE", cid: "Att0,Met0,Met1,Met2", cw: "9,8,7,6" }, "Att0:F,LineChart,0,2"],
    // So do stored widths.
    [3, { cw: "90,80,70,60" }, "Att0:F,LineChart,0,2,90,80,70,60"],
    [3, { cw: "90,80,70" }, "Att0:F,LineChart,0,2"],
  ])("of %i metrics with %o are %s", (metrics, vp, expected) => {
    expect(order(metrics, vp)).toBe(expected);
  });

  test("of a list and of a tree have a layout each", () => {
    const ids = { cid: "Att0,Met0,Met1,Met2", tcid: "Met0,Met1,Met2" };
    const saved = { ...ids, co: "Met1,LineChart,Att0", cw: "3,4,5", tco: "Att0,Met2", tcw: "6,7" };
    expect([order(3, saved), order(3, saved, { isTree: true })]).toEqual(["1,LineChart,Att0,3,4,5", "Att0,2,6,7"]);
  });

  test("of key figures have the metrics of one figure", () => {
    expect(order(6, { metkpi: "3" }, { isKPI: true })).toBe("Metric,LineChart,0,2");
  });

  test("are as wide as their titles on two lines", () => {
    const widthOf = (text: string) => text.length;
    expect(["Rate", "Delay by hour", "a long word"].map((title) => widthOfTwoLines(title, widthOf))).toEqual([4, 7, 6]);
  });
});

test("rows may leave out what the row above shows", () => {
  const { headers } = read({ counts: [2, 2, 3] });
  const data = microData({ counts: [2, 2, 3] });
  for (const [n, row] of data.ghs!.rhs!.items!.entries()) if (n % 3) row.items = row.items!.slice(2);
  const short = new HeaderGroups(data, readTitles(data), 2);
  expect([short.starts, short.elementOf(3, 0), short.pointOf(4, 2)]).toEqual([headers.starts, 1, 1]);
});

test("a list has a row for each total, without points", () => {
  const { source } = read({ counts: [2, 2, 3], subtotals: "last", valueAt: (path) => path.join("") });
  const rows = new GroupRows(source, false);
  const shown = Array.from({ length: rows.length }, (_, n) => rows.at(n)!);
  const ofBranch = [3, 3, "total"];
  expect(shown.map(({ isTotal, model }) => (isTotal ? "total" : model.series[0]!.rv.length))).toEqual([
    ...ofBranch,
    ...ofBranch,
  ]);
  expect(shown[2]!.model.series[0]!.rv).toEqual([]);
});

describe("a tree", () => {
  const build = (options: FixtureOptions, expansion: Expansion = { expandToLevel: 9 }) => {
    const { source, titles, firstCategory, headers } = read(options);
    const root = newRoot();
    buildTree(root, new GroupRows(source, true), headers, titles.slice(0, firstCategory), expansion);
    return root;
  };
  const outline = ({ childrenTreeNodeList: nodes }: TreeNode): string =>
    nodes.map((node) => node.n + (node.isLeaf ? "" : `(${outline(node)})`)).join(" ");
  const firstValue = (root: TreeNode) => root.childrenTreeNodeList[0]?.model?.model.series[0]?.rv[0];
  const valueAt = (path: number[]) => (path[1] === -1 ? "total" : path.join(""));

  test.each(["first", "last", undefined] as const)(
    "has a level for each attribute but the last; totals %s",
    (subtotals) => {
      const root = build({ counts: [2, 2, 2, 3], subtotals, valueAt });
      expect(outline(root)).toBe("A(A1(A1A A1B) A2(A2A A2B)) B(B1(B1A B1B) B2(B2A B2B))");
      // A node shows its own totals. The values of what is first below it would be read as its own.
      expect(firstValue(root)).toBe(subtotals && "total");
    },
  );

  test("opens the nodes that the report names", () => {
    const root = build({ counts: [3, 2, 2] }, { expandToLevel: -1, expandedEntry: [[{ element: "hB;Att0" }]] });
    expect(flattenVisibleTree(root).map(({ treeNode }) => treeNode!.n)).toEqual(["A", "B", "B1", "B2", "C"]);
  });

  test("docks the rows around the first one in sight", () => {
    const rows = flattenVisibleTree(build({ counts: [2, 2, 2, 2] }));
    const names = rows.map(({ treeNode }) => treeNode!.n);
    const docked = rows.map((_, first) => {
      const { rows: places, isLastReplaced } = findDocked(rows, first, true);
      return places.map((place) => names[place]).join() + (isLastReplaced ? "^" : "");
    });
    //                    A       A1      A1A       A1B    A2      A2A       A2B    B ...
    expect(docked.slice(0, 8)).toEqual(["A,A1", "A,A1", "A,A1^", "A,A2", "A,A2", "A,A2^", "A^", "B,B1"]);
  });
});
