import { expect, test } from "vitest";
import type { Cell } from "./cell";
import { groupWidths, tableWidths } from "./columnWidths";
import { InteractiveGridHACP } from "./InteractiveGridHACP";
import { stackRows } from "./rowTypes";
import { XtabCP } from "./XtabCP";
import { XtabOnDemandCP } from "./XtabOnDemandCP";
import { XtabVACP } from "./XtabVACP";

const metrics = (count: number, tg = false) => ({
  tg,
  cl: count,
  cc: 0,
  ...Object.fromEntries(Array.from({ length: count }, (_, n) => [`mix${n}`, n])),
});
const attributes = (count: number, tg = false) => ({
  tg,
  cl: count,
  cc: 0,
  attForms: Array.from({ length: count }, (_, idx) => ({ idx })),
});
const layout = (...groups: object[]) => ({
  cws: groups.map(() => ({ w: `${100 / groups.length}` })),
  cg: { cgc: groups.length, ...groups },
});

/** Rows of a region, a store and two metrics. The first letter is the region's name. */
function provide(regions: string[], vp: object, more: { missingFrom?: number; dataSource?: any; dpi?: number } = {}) {
  const names = [...new Set(regions)];
  const cells: Cell[] = [];
  const gts = {
    row: [{ id: "R", fid: "1", n: "Region", es: names.map((id) => ({ id, n: id[0] })) }, { n: "Store" }],
    cws: [{}, {}],
  };
  const gridData: any = { css: [{ n: "st" }], gts, vp };
  const headers = regions.map((name, row) => ({
    items: [
      // The server may send numbers as texts.
      { tui: "0", idx: names.indexOf(name), cni: 0 },
      { tui: 1, idx: -1, n: `S${row}`, cni: 0 },
    ],
  }));
  const values = regions.map((_, row) => ({
    items: [
      { v: `a${row}`, cni: 0 },
      { v: `b${row}`, cni: 0 },
    ],
  }));
  const { missingFrom: from = regions.length, dataSource, dpi = 160 } = more;
  const shared = { gridData, interactiveCellsArray: cells };
  const blocks = (items: any[], type: number, lookupBase?: any) => {
    const first = new XtabCP({ ...shared, type, lookupBase, base: { show: true, items: items.slice(0, from) } });
    if (from >= regions.length) return first;
    const rest = new XtabOnDemandCP({ dataSource, blockNum: 1, rc: regions.length - from });
    return new XtabVACP({ cps: [first, rest], gridData });
  };
  const provider = new InteractiveGridHACP({
    dpi,
    onDemandIF: from < regions.length,
    cps: [blocks(headers, 4, gts.row), blocks(values, 8)],
  });
  provider.initContent();
  const deliver = () => {
    const [rows, data] = provider.cps.map((cp) => (cp as XtabVACP).cps[1]!);
    Object.assign(rows!, shared, { type: 4, lookupBase: gts.row, base: { show: true, items: headers.slice(from) } });
    Object.assign(data!, shared, { type: 8, base: { show: true, items: values.slice(from) } });
    for (const cp of [rows, data]) cp!.initContent();
  };
  return { provider, deliver, cells, gridData };
}
const textOf = (cell?: Cell) => cell?.v || cell?.n || "";
const show = (provider: InteractiveGridHACP, rows = [...Array(provider.rc).keys()]) =>
  rows.map((row) => provider.getRowCells(row).map(textOf).join("|"));

test("a row stands as a stack, whatever row is asked for first", () => {
  const { provider } = provide(["A", "A"], { cols: layout(attributes(2), metrics(2)) });
  const expected = ["A|a0", "S0|b0", "A|a1", "S1|b1"];
  expect(show(provider)).toEqual(expected);
  expect(show(provider, [3, 2, 1, 0])).toEqual(expected.toReversed());
  expect(provider.getRowCells(0).map((cell) => cell!.rowType)).toEqual([1, 1]);
  expect(provider.getRowCells(3).map((cell) => cell!.rowType)).toEqual([4, 4]);
  expect([provider.getRowHeight(1), provider.getRowHeight(4), provider.stackedRh]).toEqual([33, 30, 53]);
});

test("columns that share a place all stand in the row; a lone one shows at the top of a stack", () => {
  const { provider } = provide(["A"], { cols: layout(attributes(1), metrics(2, true)) });
  expect(show(provider)).toEqual(["A|a0|b0"]);
  const stacked = provide(["A"], { cols: layout(attributes(2), metrics(1)) }).provider;
  expect(show(stacked)).toEqual(["A|a0", "S0|"]);
});

test("groups have headers, and the one in view is found by its place", () => {
  const vp = { gr: "1", bn: "1", cols: layout(attributes(1, true), metrics(1, true)) };
  const { provider } = provide(["A", "A", "B"], vp);
  expect(show(provider)).toEqual(["A", "A|a0", "A|a1", "B", "B|a2"]);
  expect(provider.map!.sections).toEqual([
    { sn: "A", row: 0 },
    { sn: "B", row: 3 },
  ]);
  const header = provider.getRowCells(3)[0]!;
  expect([header.rowType, header.cs, header.css]).toEqual([7, 3, "st leftAlign iggroup"]);
  expect(provider.getRowCells(2)[1]!.css).toBe("st rtAlign igbanding");
  const sections = [0, 100, 107, 132, 133, 300, 120, 60].map((place) => {
    const info = provider.getRowCellInfo(place);
    return info.isNextRowNewSection ? `${info.sectionName}>${info.rowStart}` : info.sectionName;
  });
  expect(sections).toEqual(["A", "A", "A>133", "A>133", "B", "B", "A>133", "A"]);
  expect(show(provide(["A1", "A2"], vp).provider)).toEqual(["A", "A|a0", "A", "A|a1"]);
});

test.each([
  ["without groups", "0", [1, 1]],
  ["with groups", "1", [1, 1]],
])("missing rows are asked for and mapped when they come, %s", (_, gr, asked) => {
  const calls: number[] = [];
  const regions = [..."AAABBBCCC"];
  const vp = { gr, cols: layout(attributes(1, true), metrics(1, true)) };
  const dataSource = { download: (block: number) => calls.push(block) };
  const { provider, deliver } = provide(regions, vp, { missingFrom: 4, dataSource });
  const last = provider.rc - 1;
  expect([provider.isDataAvailable(0, 3), provider.isDataAvailable(last, last + 5)]).toEqual([true, false]);
  provider.download(last, last + 50);
  expect(calls).toEqual([asked[0]]);
  deliver();
  expect(provider.isDataAvailable(0, provider.rc - 1)).toBe(true);
  expect(show(provider).filter((row) => row.includes("|"))).toEqual(regions.map((name, row) => `${name}|a${row}`));
  expect(provider.rc).toBe(gr === "1" ? 12 : 9);
});

test.each(["0", "1"])(
  "below titles in the same table all rows come, also one that is alone in its block: groups %s",
  (gr) => {
    const calls: number[] = [];
    const dataSource = { download: (block: number) => calls.push(block) };
    const vp = { gr, cols: layout(attributes(1, true), metrics(1, true)) };
    const { provider, deliver } = provide([..."AABBC"], vp, { missingFrom: 4, dataSource });
    const title = new XtabCP({ base: { show: true, items: [{ items: [{ v: "Region" }] }] }, gridData: {} });
    const table = new XtabVACP({ cps: [title, provider] });
    table.initContent();
    const last = table.rc - 1;
    expect([table.isDataAvailable(0, last - 1), table.isDataAvailable(last, last)]).toEqual([true, false]);
    table.download(last, last);
    expect(calls).toEqual([1]);
    deliver();
    expect(table.isDataAvailable(last, table.rc - 1)).toBe(true);
    expect(table.getRowCells(table.rc - 1)!.map(textOf)).toEqual(["C", "a4"]);
  },
);

test("a total has its label in every column that shares a place", () => {
  const vp = { cols: layout(attributes(2, true), metrics(1, true)) };
  const { provider, gridData } = provide(["A"], vp);
  const [region, store] = provider.cps[0]!.base!.items![0]!.items as Cell[];
  Object.assign(region!, { stt: 1, v: "Total", _e: {} });
  Object.assign(store!, { stt: 1, v: "", n: "" });
  provider.adjustCPMaps();
  expect(show(provider)).toEqual(["Total|Total|a0"]);
  expect(provider.getRowCells(0)[2]!.css).toContain("total");
  expect(gridData.vp.cols.cg.cgc).toBe(2);
});

test.each([
  ["shares", [50, 25, 25], {}, false, [240, 120, 120]],
  ["equal parts", [50, 25, 25], {}, true, [160, 160, 160]],
  ["equal parts beside an automatic one", [50, "", 25], {}, false, [160, 160, 160]],
  ["what a fixed one leaves", [120, 50, 50], { xc: 1 }, false, [120, 180, 180]],
])("columns get %s", (_, widths, first, isEven, expected) => {
  const cws = widths.map((w, at) => ({ w: `${w}`, ...(!at && first) }));
  const made = groupWidths({ cws, cg: { cgc: 3 } } as any, 480, isEven);
  expect(made).toEqual(expected.map((width) => ({ w: `${width}px` })));
});

test("of three columns in one place, the one on show has the width", () => {
  const cols: any = layout({ ...metrics(3, true), cc: 1 });
  expect(tableWidths(cols, [{ w: "100px" }]).map(({ w }) => w)).toEqual(["0px", "100px", "0px", "0px"]);
});

test("stacks begin and end with their own rows, which grow with the density of the screen", () => {
  expect([1, 2, 3, 4].map(stackRows)).toEqual([[5], [1, 4], [1, 2, 4], [1, 2, 3, 4]]);
  const { provider } = provide(["A"], { cols: layout(attributes(1), metrics(1)) }, { dpi: 420 });
  expect(provider.getRowHeight()).toBe(140);
});
