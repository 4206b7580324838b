import { expect, test, vi } from "vitest";
import type { Cell } from "./cell";
import { InteractiveGridHACP } from "./InteractiveGridHACP";
import { XtabCP } from "./XtabCP";
import { XtabHACP } from "./XtabHACP";
import { XtabOnDemandCP } from "./XtabOnDemandCP";
import { XtabTitlesCP } from "./XtabTitlesCP";
import { XtabVACP } from "./XtabVACP";

const grid = (more?: object): any => ({ css: [{ n: "plain" }, { n: 'bo"ld' }], ...more });
const rowsOf = (count: number, text = (row: number) => `v${row}`) =>
  Array.from({ length: count }, (_, row) => ({ items: [{ v: text(row), cni: 0 } as Cell] }));
const leaf = (count: number, more?: object) =>
  new XtabCP({ gridData: grid(), base: { show: true, items: rowsOf(count) }, type: 8, ...more });
const texts = (cells?: (Cell | undefined)[]) => cells?.map((cell) => cell?.v ?? cell?.n);

test("a cell gets its element, its style and its place in the grid's list, each once", () => {
  const cells: Cell[] = [];
  const element = { n: "West", rv: "W" };
  const items = [
    {
      items: [
        { idx: 0, tui: 0, cni: 1 },
        { idx: -1, tui: 0, n: "Total" },
      ],
    },
  ];
  const provider = new XtabCP({
    gridData: grid(),
    base: { show: true, items },
    lookupBase: [{ n: "Region", es: [element], fs: [{ id: "1", bftp: 2 }] }],
    axis: 1,
    interactiveCellsArray: cells,
  });
  provider.initContent();
  const [west, total] = provider.getRowCells(0)!;
  expect(west).toMatchObject({ v: "West", rv: "W", ts: 2, css: "bold", axis: 1, _ei: 0, _gd: 0, _e: element });
  expect(total).toMatchObject({ v: "Total", css: "", _ei: 1 });
  provider.getRowCells(0);
  expect(cells).toEqual([west, total]);
  expect([provider.getIndentPadding(3), provider.getRowCells(7)]).toEqual([42, undefined]);
});

test("value cells know their headers, column headers their parents", () => {
  const gridData = grid({
    gts: { row: [{ n: "Region", es: [{ n: "West" }] }], col: [] },
    ghs: { rhs: { items: [{ items: [{ idx: 0, tui: 0 }] }] }, chs: { show: true, items: [{ items: [{ idx: 0 }] }] } },
  });
  const base = { show: true, items: [{ items: [{ v: "1", pi: { left: { ri: 0, ci: 0 }, top: { ri: 0, ci: 0 } } }] }] };
  const values = new XtabCP({ gridData, base });
  values.initContent();
  const [cell] = values.getRowCells(0)!;
  expect([cell!._lp!._e!.n, cell!._lp!.axis, cell!._tp!.axis]).toEqual(["West", 1, 2]);

  const items = [{ items: [{ v: "A" }, { v: "B" }] }, { items: [{ v: "a" }, { v: "b", pi: { ri: 0, ci: 0 } }] }];
  const headers = (mg?: string) => {
    const data = grid({ gsi: { prop: { cols: { mg } } } });
    const provider = new XtabCP({ gridData: data, axis: 2, base: { show: true, items: structuredClone(items) } });
    return (provider.getRowCells(1)![1]!._p as Cell).v;
  };
  expect([headers(), headers("-1")]).toEqual(["B", "A"]);
});

test("headers that reach into a row are copied outermost first; one that is its own parent ends the way", () => {
  const self: any = { v: "self", pi: { ri: 0, ci: 0 } };
  const items = [
    { items: [{ v: "2026", rs: 6 }, { v: "Q1", rs: 3, pi: { ri: 0, ci: 0 } }, { v: "Jan" }] },
    { items: [{ v: "Feb", pi: { ri: 0, ci: 1 } }] },
  ];
  const provider = new XtabCP({ gridData: grid(), base: { show: true, items } });
  expect(provider.getUnmergedCells(1).map(({ v, rs }) => [v, rs])).toEqual([
    ["2026", 5],
    ["Q1", 2],
  ]);
  expect(new XtabCP({ gridData: grid(), base: { items: [{ items: [self] }] } }).getUnmergedCells(0)).toEqual([]);
  // Of an attribute that shows two forms, only one is the parent.
  const parent = { pi: { ri: 0, ci: 0 } };
  const forms = [
    {
      items: [
        { v: "North", rs: 3 },
        { v: "No. 1", rs: 3 },
        { v: "Bergen", ...parent },
      ],
    },
  ];
  const base = { show: true, items: [...forms, { items: [{ v: "Oslo", ...parent }] }] };
  expect(new XtabCP({ gridData: grid(), base }).getUnmergedCells(1).map(({ v }) => v)).toEqual(["North", "No. 1"]);
});

test("a refill tells which rows have other values, unless their layout has changed", () => {
  const provider = leaf(3);
  provider.initContent(10);
  for (let row = 0; row < 3; row++) provider.getRowCells(row);
  const refill = (change: (items: any[]) => void) => {
    provider.invalid();
    expect(provider.isDataAvailable()).toBe(false);
    const items = rowsOf(3);
    change(items);
    provider.base = { show: true, items };
    provider.initContent();
    for (let row = 0; row < 3; row++) provider.getRowCells(row);
    return provider.getUpdatedRows();
  };
  expect(refill((items) => (items[1].items[0].v = "new"))).toEqual({ 11: true });
  expect(provider.getCell(1, 0)!._d).toEqual({ v: "v1" });
  expect(refill((items) => (items[2].items[0].rs = 2))).toEqual({});
});

test("stacked blocks answer together, and a missing one is asked for once", () => {
  const dataSource = { download: vi.fn() };
  const missing = new XtabOnDemandCP({ dataSource, blockNum: 1, rc: 100 });
  const stack = new XtabVACP({ cps: [leaf(200), missing] });
  stack.initContent();
  expect([stack.rc, stack.getAvailableRowsCount()]).toEqual([300, 200]);
  expect([stack.isDataAvailable(150, 199), stack.isDataAvailable(150, 249), stack.isDataAvailable(200, 299)]).toEqual([
    true,
    false,
    false,
  ]);
  stack.download(150, 249);
  stack.download(200, 249);
  expect(dataSource.download.mock.calls).toEqual([[1]]);
  const ready = vi.fn();
  missing.addCPListener({ onDemandDataReady: ready });
  Object.assign(missing, { gridData: grid(), base: { show: true, items: rowsOf(100) } });
  missing.initContent();
  expect([ready.mock.calls.length, texts(stack.getRowCells(250))]).toEqual([1, ["v50"]]);
});

test("providers side by side join their cells, also when one has fewer rows", () => {
  const beside = new XtabHACP({ cps: [leaf(1, { type: 4 }), leaf(3)] });
  beside.initContent();
  expect([beside.rc, beside.type, texts(beside.getRowCells(0)), texts(beside.getRowCells(2))]).toEqual([
    3,
    12,
    ["v0", "v0"],
    ["v2"],
  ]);
});

test.each([XtabHACP, InteractiveGridHACP])("a list without metrics shows the rows that are there (%#)", (Joiner) => {
  const blocks = (count: number) => {
    return new XtabVACP({ cps: [leaf(count), new XtabOnDemandCP({ blockNum: 1, rc: 5 })] });
  };
  const beside = new Joiner({ cps: [blocks(10), blocks(0)], onDemandIF: true });
  if (beside instanceof InteractiveGridHACP) beside.gridVp = { cols: { cws: [], cg: { cgc: 0 } } } as any;
  beside.initContent();
  expect([beside.rc, beside.isDataAvailable(0, 9), beside.isDataAvailable(0, 10)]).toEqual([15, true, false]);
});

test.each([
  ["with headers that move", 0, [["R1", "R2", "C1"], ["C2"], [], ["C3"]], 4],
  ["with locked headers", 1, [["R1", "R2", "C1"], ["C2"], ["&nbsp;"], ["C3"]], 4],
])("the corner shows all titles, %s", (_, lhv, expected, spans) => {
  const row = [{ n: "R1" }, { n: "R2", cs: 2 }];
  const col = [{ n: "C1" }, { n: "C2", rs: 2 }, { n: "C3" }];
  const titles = new XtabTitlesCP({ gridData: grid({ lhv, gts: { show: true, row, col } }) });
  for (let times = 0; times < 2; times++) {
    titles.initContent();
    const rows = Array.from({ length: titles.rc }, (_, at) => titles.getRowCells(at)!.map((cell) => cell!.n));
    expect([rows, titles.getSpanDimension()]).toEqual([expected, { nRow: spans, nCol: 4 }]);
  }
});

test("the metrics' title goes where the data says so", () => {
  const metrics = { n: "Metrics", otp: -1, cs: 1 };
  const make = (row: any[], col: any[]) => {
    const gridData = grid({ gts: { show: true, rec: true, row, col } });
    const titles = new XtabTitlesCP({ gridData });
    titles.initContent();
    const rows = Array.from({ length: titles.rc }, (_, at) => titles.getRowCells(at)!.map((cell) => cell!.n));
    return [rows, titles.nColSpan];
  };
  const lone = { ...metrics } as any;
  expect(make([], [lone])).toEqual([[], 0]);
  expect(lone._hid).toBe(true);
  expect(make([{ n: "R1" }, { ...metrics }], [{ n: "C1" }])).toEqual([[["R1", "C1"]], 2]);
  expect(make([{ n: "R1" }, { n: "R2" }], [{ n: "C1" }, { ...metrics }])).toEqual([[["R1", "C1"], ["R2"]], 2]);
});
