import { describe, expect, it } from "vitest";
import type { GridData, HeaderCell } from "../gridData";
import { parentOf } from "./cells";
import { DataInterface } from "./DataInterface";
import { datasetReader } from "./datasets";
import { GridReader } from "./GridReader";
import { RAW_DATA_FORMAT } from "./rawData";

const cells = (...items: any[][]) => items.map((row) => ({ items: row }));
const read = (data: GridData) => new DataInterface(data);

/** Two regions with three cities and two metrics; the second city has lost its region to the span above. */
const makeData = (): GridData => ({
  css: [{ n: "header" }, { n: "value" }],
  fc: [{ n: "#ff0000" }],
  th: { 0: [{ n: "first" }], 1: [{ n: "low" }, { n: "high", fillclr: "#00ff00" }] },
  gts: {
    row: [
      {
        id: "R",
        n: "Region",
        cni: 0,
        es: [
          { id: "h1;R", n: "North" },
          { id: "h2;R", n: "South" },
        ],
      },
      {
        id: "C",
        n: "City",
        es: [
          { id: "h1;C", n: "A" },
          { id: "h2;C", n: "B" },
          { id: "h3;C", n: "C &amp; D" },
        ],
      },
    ],
    col: [
      {
        n: "Metrics",
        otp: "-1",
        es: [
          { oid: "S", n: "Sales" },
          { oid: "P", n: "Profit" },
        ],
      },
    ],
  },
  ghs: {
    rhs: {
      items: cells(
        [
          { idx: 0, tui: 0, rs: 2 },
          { idx: 0, tui: 1, at: 3 },
        ],
        [{ idx: 1, tui: 1, pi: { ri: 0, ci: 0 } }],
        [
          { idx: 1, tui: 0 },
          { idx: 2, tui: 1 },
        ],
      ),
    },
    chs: {
      items: cells([
        { idx: 0, mix: 0 },
        { idx: 1, mix: 1, cni: 1 },
      ]),
    },
  },
  gvs: {
    items: cells(
      [
        { v: "1", rv: "1" },
        { v: "10", rv: "10", ti: 1, ci: 0, ty: 2, cni: 1 },
      ],
      [
        { v: "2", rv: "2" },
        { v: "20", rv: "20", ti: 7 },
      ],
      [
        { v: "3", rv: "3" },
        { v: "30", rv: "30" },
      ],
    ),
  },
  gsi: {
    rows: [
      { did: "R", n: "Region", t: 12 },
      { did: "C", n: "City", t: 12 },
    ],
    mx: [
      { did: "S", n: "Sales" },
      { did: "P", n: "Profit" },
    ],
  },
});

const namesOf = (data: GridData, row: number) => {
  const headers = read(data).getRowHeaders(row);
  return Array.from({ length: headers.size() }, (_, at) => headers.getHeader(at)!.getName());
};

describe("cells", () => {
  it("complete a row from the spans above", () => {
    const data = makeData();
    expect([0, 1, 2].map((row) => namesOf(data, row))).toEqual([
      ["North", "A"],
      ["North", "B"],
      ["South", "C &amp; D"],
    ]);
    // Without positions of parents the rows above are searched.
    delete data.ghs!.rhs!.items![1]!.items![0]!.pi;
    expect(namesOf(data, 1)).toEqual(["North", "B"]);
    expect(read(data).getRowHeaders(1).missingTitles).toBe(-1);
  });

  it("leave a total alone, whose label spans the rest of its row", () => {
    const data = makeData();
    data.gts!.row![0]!.es!.push({ id: "D1", n: "Total" });
    data.ghs!.rhs!.items!.push({ items: [{ idx: 2, tui: 0, cs: 2, otr: 1 }] });
    expect(namesOf(data, 3)).toEqual(["Total"]);
    expect(read(data).getRowHeaders(3).getHeader(0)!.isTotal()).toBe(true);
  });

  it("pair by position for readers without that rule", () => {
    const reader = new GridReader(makeData());
    expect(reader.getRowHeaders(1).getHeader(0)!.t!.n).toBe("Region");
    expect(reader.findMetricValue(["0", 0], 1)!.getValue()).toBe("10");
    expect(reader.findMetricValue([1, 2], 0)!.getValue()).toBe("3");
    expect(reader.findMetricValue([1, 0], 0)).toBeUndefined();
  });

  it("without an element read as empty, missing ones as nothing", () => {
    const data = makeData();
    data.ghs!.rhs!.items![0]!.items![0]!.idx = -1;
    const headers = read(data).getRowHeaders(0);
    const header = headers.getHeader(0)!;
    expect([header.getName(), header.getElementId(), header.getObjectId(), header.getElementIndex()]).toEqual([
      "",
      "",
      "",
      -1,
    ]);
    expect(headers.getHeader(5)).toBeUndefined();
    expect(read({}).getMetricValue(3, 3).getValue()).toBeUndefined();
    expect(read({}).getRowHeaders(1).size()).toBe(0);
  });

  it("give the threshold of their metric", () => {
    const reader = read(makeData());
    const value = reader.getMetricValue(0, 1);
    expect([value.getThresholdValue("-"), value.getFillColor("-"), value.getCSS()]).toEqual([
      "high",
      "#ff0000",
      "value",
    ]);
    expect(reader.getMetricValue(1, 1).getThresholdValue("-")).toBe("-");
    expect(reader.getMetricValue(0, 0).getFillColor("-")).toBe("-");
    // One view serves a whole loop.
    expect(reader.getMetricValue(2, 0, value)).toBe(value);
    expect([value.getRawValue(), value.getThresholdValue("-")]).toEqual(["3", "-"]);
  });

  it("end their line of parents at one that is its own", () => {
    const outer: HeaderCell = { idx: 0 };
    outer._p = outer;
    expect(parentOf<HeaderCell>({ idx: 1, _p: outer })).toBe(outer);
    expect(parentOf(outer)).toBeUndefined();
  });
});

describe("the grid as a whole", () => {
  it("has no rows when it has an empty-grid text", () => {
    expect(read({ ...makeData(), eg: "" }).getTotalRows()).toBe(0);
    expect(read(makeData()).getTotalRows()).toBe(3);
    expect([read({}).isEmpty(), read(makeData()).isEmpty()]).toEqual([true, false]);
  });

  it("gets blank values where the server sent none", () => {
    const without = { ...makeData(), gvs: {} };
    const cws = [{ w: "" }, { w: "" }];
    without.ghs!.chs!.cws = cws;
    DataInterface.inflateGridData(without);
    expect(without.gvs).toEqual({ show: true, cws, items: Array(3).fill({ items: Array(2).fill({ v: "", rv: "" }) }) });
    const empty = { ...makeData(), gvs: {}, eg: "Nothing" };
    DataInterface.inflateGridData(empty);
    expect(empty.gvs).toEqual({});
  });

  it.each<[Partial<GridData>, number, number, unknown]>([
    [{}, 2, 2, undefined],
    [{ afw: true, afc: false, rh: 20 }, 1, 3, 20],
    [{ afc: false, rh: "", xrh: 30 }, 3, 2, 30],
  ])("with %j fits its columns by %i and its rows by %i", (members, columns, rows, height) => {
    const reader = read(members);
    expect(reader.getColResizeScenario()).toBe(columns);
    expect(reader.getRowResizeInfo()).toEqual({ v: rows, height });
  });

  it("averages its paddings over the sections that have some", () => {
    expect(read({ gsi: { fmts: { va: { tp: 4 } } } }).getAggregatePadding()).toEqual({ v: 2, h: 0 });
    expect(read({ gsi: {} }).getAggregatePadding()).toBeUndefined();
  });

  it("finds units on every axis", () => {
    expect(read(makeData()).getUnitById("C")).toMatchObject({ axis: 1, depth: 2 });
    expect(read(makeData()).getUnitById("P")).toMatchObject({ axis: -1, depth: 2, unit: { n: "Profit" } });
    expect(read(makeData()).getUnitById("X")).toBeUndefined();
  });
});

describe("columns", () => {
  const forms = [{ id: "ID" }, { id: "DESC" }];

  it.each([
    [
      "a title for each form",
      [
        { fix: 1, fid: "ID" },
        { fix: 2, fid: "DESC" },
      ],
    ],
    ["one title for all forms", [{}]],
  ])("are counted right with %s", (_, titles) => {
    const data = makeData();
    data.gts!.row = titles.map((title) => ({ id: "C", n: "City", fs: forms, ...title }));
    data.gsi!.rows!.shift();
    data.twm = { bottom: [{ w: "50" }, { w: 60 }, { w: "70" }] };
    const described = read(data).getColumnHeaderData();
    expect(described.map(({ n }) => n)).toEqual(["City", "City", "Metrics", "Sales", "Profit"]);
    expect(data.gts!.col![0]!.es!.map(({ _ridx }) => _ridx)).toEqual([[3], [4]]);
    const datasets = { d: { att: [{ did: "C", fs: [{ fid: "DESC", fnm: "Name", obf: true }] }] } };
    expect(
      read(data)
        .getColResizeInfo(datasets)
        .widths.map(({ n, depth, t, width }) => [n, depth, t, width]),
    ).toEqual([
      ["City", 1, 12, 50],
      ["City - Name", 2, 12, 60],
      ["Sales", 1, 4, 70],
      ["Profit", 1, 4, 0],
    ]);
  });

  it("under attributes know their metric", () => {
    const data = makeData();
    data.gts!.rec = true;
    data.gts!.col!.push({ id: "Y", n: "Year", es: [{ n: "1999" }] });
    const at = (ci: number) => ({ idx: 0, pi: { ri: 0, ci } });
    data.ghs!.chs!.items!.push({ items: [at(0), at(0), at(1), { idx: 0, pi: { ri: 1, ci: 3 } }] });
    const described = read(data).getColumnHeaderData();
    expect(described.map(({ n }) => n)).toEqual(["Region", "City", "Sales", "Sales", "Profit", "Sales"]);
    expect(data.gts!.col![0]!.es![1]!._ridx).toEqual([4]);
  });

  it("take each form of an attribute from the datasets once", () => {
    const [a, b, hidden] = [{ fid: "a", obf: true }, { fid: "b", obf: true }, { fid: "c" }];
    const datasets = [{ att: [{ did: "A", fs: [a!, hidden!] }] }, {}, { att: [{ did: "A", fs: [{ ...a! }, b!] }] }];
    expect(datasetReader.getFormsByAttrId("A", datasets)).toEqual([a, b]);
    expect(datasetReader.getFormsByAttrId("B", datasets)).toEqual([]);
  });
});

describe("raw data", () => {
  it("as rows", () => {
    expect(read(makeData()).getRawData(RAW_DATA_FORMAT.ROWS, { needDecode: true })[2]).toEqual({
      Region: "South",
      City: "C & D",
      Sales: { v: "3", rv: "3" },
      Profit: { v: "30", rv: "30" },
    });
  });

  it("as rows with selections, colours and thresholds", () => {
    const options = { hasSelection: true, hasThreshold: true, hasTitleName: true, colorByInfo: [{ id: "C" }] };
    expect(read(makeData()).getRawData(RAW_DATA_FORMAT.ROWS_ADV, options)[0]).toEqual({
      headers: [
        {
          name: "North",
          tname: "Region",
          attributeSelector: { n: "North", tid: "R", eid: "h1;R", isSelectAttr: true },
        },
        { name: "A", tname: "City", attributeSelector: { n: "A", tid: "C", eid: "h1;C", isSelectAttr: true } },
      ],
      values: [
        { v: "1", rv: "1", name: "Sales" },
        { v: "10", rv: "10", name: "Profit", threshold: { fillColor: "#00ff00", text: "high" } },
      ],
      colorInfo: ["h1;C"],
      metricSelector: { R: [{ n: "North", id: "h1;R" }], C: [{ n: "A", id: "h1;C" }] },
    });
  });

  it("as a tree of elements", () => {
    const tree = read(makeData()).getRawData(undefined, { hasSelection: true, descKey: "n", childrenKey: "es" });
    expect(tree.n).toBe("root");
    expect(tree.es.map((node: any) => [node.n, node.es.map((leaf: any) => [leaf.n, leaf.value])])).toEqual([
      [
        "North",
        [
          ["A", "1"],
          ["B", "2"],
        ],
      ],
      ["South", [["C &amp; D", "3"]]],
    ]);
    expect(Object.keys(tree.es[0].es[1].metricSelector)).toEqual(["R", "C"]);
  });

  it("as a tree that ends early keeps a leaf for each row", () => {
    const tree = read(makeData()).getRawData(RAW_DATA_FORMAT.TREE, { nestedLevel: 1 });
    expect(tree.children.map(({ name, value }: any) => [name, value])).toEqual([
      ["North", "1"],
      ["North", "2"],
      ["South", "3"],
    ]);
  });

  it("joins the forms of an element in a tree", () => {
    const data = makeData();
    data.gts!.row![1]!.id = "R";
    expect(
      read(data)
        .getRawData()
        .children.map(({ name }: any) => name),
    ).toEqual(["North A", "South C &amp; D"]);
  });

  it("refuses a table that is too small", () => {
    expect(() => read(makeData()).getRawData(2, { minMetric: 3 })).toThrow("Error");
    expect(read({}).getRawData(2, { minAttribute: 0, minMetric: 0 })).toEqual([]);
  });
});
