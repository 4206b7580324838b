import { describe, expect, it, vi } from "vitest";
import { gridData } from "../../../simulator/reports/gridData";
import { METRICS, type Shape } from "../../../simulator/reports/pivot";
import type { Table } from "../../../simulator/reports/table";
import { zorvquib } from "../../core/root";
import { page } from "../../host/page";
import type { GridTitle, LinkAnswer, LinkMap } from "../gridData";
import type { TappedCell } from "./cell";
import { linkGrid } from "./linkedGrid.fixture";
import { ViewerXtabModel } from "./ViewerXtabModel";
import { XtabModel } from "./XtabModel";

const table: Table = {
  rows: [
    { region: "North", city: "A;1", year: 2005, sales: 1, cost: 5 },
    { region: "North", city: "B", year: 2006, sales: 2, cost: 6 },
    { region: "South", city: "C", year: 2005, sales: 3, cost: 7 },
  ],
  attributes: [
    { id: "R", name: "Region", key: "region" },
    {
      id: "C",
      name: "City",
      key: "city",
      forms: [
        { id: "long", name: "Name", source: "city" },
        { id: "short", name: "Code", source: "city" },
        { id: "map", name: "Map", source: "city" },
      ],
    },
    { id: "Y", name: "Year", key: "year" },
  ],
  metrics: [
    { id: "M1", name: "Sales", source: "sales", format: "0" },
    { id: "M2", name: "Cost", source: "cost", format: "0" },
  ],
};

/** Row headers: region, city (three forms). Column headers: year, metric. Values: city by year and metric. */
function make(actions: Shape["actions"] = {}, Model = XtabModel, shape: Partial<Shape> = {}) {
  const metrics = ["M1", "M2"];
  const data = linkGrid(gridData(table, { rows: ["R", "C"], columns: ["Y", METRICS], metrics, actions, ...shape }));
  data.mid = "MSG";
  return {
    data,
    model: new Model({ data, xtab: { sid: 7 } }),
    row: (ri: number, ci: number) => data.ghs!.rhs!.items![ri]!.items![ci]!,
    column: (ri: number, ci: number) => data.ghs!.chs!.items![ri]!.items![ci]!,
    value: (ri: number, ci: number) => data.gvs!.items![ri]!.items![ci]!,
    title: (position: number) => data.gts!.row![position]!,
  };
}

describe("what a cell is", () => {
  const { model, data, row, column, value, title } = make();

  it("knows the title of titles, headers and values", () => {
    const metrics = data.gts!.col!.at(-1);
    expect(model.getCellTitleInfo(title(1))).toEqual({ isSrcTitle: true, title: title(1) });
    expect(model.getCellTitleInfo(row(0, 2))).toEqual({ isSrcTitle: false, title: title(2) });
    expect(model.getCellTitleInfo(column(0, 0)).title).toBe(data.gts!.col![0]);
    expect(model.getCellTitleInfo(column(1, 1))).toEqual({ isSrcTitle: false, title: metrics });
    expect(model.getCellTitleInfo(value(0, 1))).toEqual({ isSrcTitle: false, title: metrics });
    expect(model.getCellTitleInfo(null)).toEqual({ isSrcTitle: false });
  });

  it("tells titles, metrics and their headers apart", () => {
    expect(model.getCellInfo(title(0))).toEqual({ isTitle: true, isHeader: false, isMetric: false });
    expect(model.getCellInfo(column(1, 0))).toEqual({ isTitle: false, isHeader: true, isMetric: true });
    expect(model.getCellInfo(value(0, 0))).toEqual({ isTitle: false, isHeader: false, isMetric: true });
  });
});

describe("drills", () => {
  const actions = { R: { drillsTo: ["C"] }, M1: { bits: 1 } };

  it("name the headers of the touched cells", () => {
    const { model, row, value, title } = make(actions);
    expect(model.getAction([row(0, 0), row(2, 0)])).toEqual({
      h: "onDrill",
      a: { srcMsgId: "MSG", isWithin: true, drillPathKey: "C", drillPathIndex: 0, drillElements: "1A1A0,1A1A1" },
    });
    const path = { k: "P" };
    expect(model.getDrillAction([value(0, 0)], path)?.drillElements).toBe("1A2A0,2A2A0");
    expect(model.getDrillAction([title(0)], path)?.drillElements).toBe("");
    // A metric that may drill but has no path.
    expect(model.getAction([value(0, 0)])).toBeUndefined();

    page.zorvApp = { useBinaryFormat: true };
    const elements = ["1A2AhA\\;1;C", "1A1AhNorth;R", "2A2AM1", "2A1Ah2005;Y"];
    expect(model.getDrillAction([value(0, 0)], path)?.drillElements).toEqual(elements);
    expect(model.getDrillAction([title(0)], path)?.drillElements).toEqual([]);
  });

  it("of the viewer follow the paths of the cell's own metric", () => {
    const { model, column } = make({}, ViewerXtabModel);
    const paths = [{ k: "all" }, { k: "second", oid: "M2" }, { k: "first", oid: "M1" }];
    const title = { n: "", dp: paths };
    expect(model.getAllDrillPathsForCell(column(1, 0), title)).toEqual([paths[0], paths[2]]);
    const own = { n: "", dp: paths.slice(1) };
    expect([0, 1].map((ci) => model.getCellDrillsInfo(column(1, ci), own)?.k)).toEqual(["first", "second"]);
    expect(model.getDrillAction([column(1, 0)], paths[0])?.sliceId).toBe(7);
  });
});

const toObject = (target: object, ans?: object[]): LinkMap => ({ links: [{ target, ans, daMode: 1 } as any] });

describe("links", () => {
  it("to an address hold the element, safely written, at its first place", () => {
    const url = "http://host/page?a=&CurrentElement&b=&CurrentElement";
    const links = { links: [{ n: "first" }, { url }], di: 1, onw: true };
    const { model, row } = make({ R: { links, drillsTo: ["C"] } });
    const cell = { ...row(0, 0), _e: { id: "h$& 50%#+&;R", n: "" } };
    expect(model.getAction([cell])).toEqual({
      h: "onLink",
      a: {
        linkInfo: links.links[1],
        linkTarget: "_blank",
        url: "http://host/page?a=h$%26%2050%25%23%2B%26;R&b=&CurrentElement",
      },
    });
    expect(model.getLinkAction(cell, 5)).toBeUndefined();
  });

  const open = (Model: typeof XtabModel, target: object) => {
    const { model, row } = make({ R: { links: toObject({ did: "T", ...target }) } }, Model);
    const { linkInfo, linkTarget, srcMsgId, link, ...opened } = model.getLinkAction(row(0, 0)) ?? {};
    return opened;
  };

  it.each([
    [XtabModel, { t: "55", st: 14081 }, { evt: 2048001, objectID: "T" }],
    [XtabModel, { t: 55, st: 1 }, { evt: 32001, documentID: "T" }],
    [XtabModel, { t: 3, st: 769 }, { evt: 4001, reportID: "T", reportViewMode: 2 }],
    [XtabModel, { t: 3, st: 768 }, { evt: 4001, reportID: "T", reportViewMode: 1 }],
    [XtabModel, { t: 8 }, {}],
    [ViewerXtabModel, { t: 55, st: 14081, dvm: 1 }, { evt: 2048001, documentID: "T" }],
    [ViewerXtabModel, { t: 55, st: 14081, dvm: 2048 }, { evt: 3140, objectID: "T" }],
    [ViewerXtabModel, { t: 55, st: 1, dvm: 2048 }, { evt: 32001, documentID: "T" }],
  ])("open their target by its kind (%#)", (Model, target, opened) => {
    expect(open(Model, target)).toEqual(opened);
  });

  it("of the viewer keep to the plug-in where the application has it", () => {
    page.zorvApp = { features: { "run-qx-flash": true } };
    expect(open(ViewerXtabModel, { t: 55, st: 14081, dvm: 2048 })).toEqual({ evt: 2048001, documentID: "T" });
    expect(open(ViewerXtabModel, { t: 55, st: 14081, dvm: 8192 })).toEqual({ evt: 3140, objectID: "T" });
  });

  it("tell users of an outdated browser why nothing opens", () => {
    const alert = vi.spyOn(zorvquib, "alert").mockReturnValue(undefined);
    Object.assign(document, { documentMode: 8 });
    try {
      expect(open(ViewerXtabModel, { t: 55, st: 14081, dvm: 8192 })).toEqual({});
      expect(alert.mock.lastCall?.[0]).toContain("Compatibility View");
    } finally {
      delete (document as any).documentMode;
    }
  });

  const dunits = [{ id: "R" }, { id: "C" }, { id: "Y" }];
  const attribute = (id: string, n: string) => ({ id, n, dispForms: undefined });
  const element = (ei: string, disp_n: string) => ({ ei, disp_n, emt: 1 });
  const city = element("hA\\;1;C", "A;1");

  it.each<[Partial<LinkAnswer>, object?]>([
    [{ m: 8 }],
    [
      {
        m: "5",
        es: [
          { id: "1", n: "One" },
          { id: "2", n: "Two" },
        ],
      },
      { es: [element("2", "Two"), element("1", "One")] },
    ],
    [{ m: 4, dunits }, { es: [element("h2005;Y", "2005")] }],
    [{ m: 4, dunits: dunits.slice(0, 1) }, { es: [element("hNorth;R", "North")] }],
    [
      { m: 6, dunits },
      { a: attribute("C", "City"), es: [city] },
    ],
    [
      { m: 7, dunits },
      {
        a: [attribute("C", "City"), attribute("R", "Region"), attribute("Y", "Year")],
        es: [city, element("hNorth;R", "North"), element("h2005;Y", "2005")],
      },
    ],
    [{ m: 9, dunits, pt: 1 }, { v: "A;1" }],
    [{ m: 9, dunits: [{ id: "X" }] }, {}],
  ])("answer prompts from the headers of a value (%#)", (answer, pa) => {
    const links = toObject({ t: 3, did: "T" }, [{ pid: "P", po: { did: "O", t: 1 }, ...answer }]);
    const { model, value } = make({ M1: { links } });
    const { link } = model.getLinkAction(value(0, 0))!;
    expect(link).toMatchObject({ mid: "MSG", srct: 2, aopam: 1 });
    expect(link.prms).toEqual([
      { id: "P", am: Number(answer.m), pt: answer.pt, orid: "O", ortp: 1, ...(pa && { pa }) },
    ]);
  });

  it("from a chart read the node's own title and chain of parents", () => {
    const { model, title } = make();
    model.xtab = { isVis: () => true };
    const links = toObject({ t: 3, did: "T" }, [{ pid: "P", m: 7, dunits }]);
    const region = { titleInfo: title(0), _e: title(0).es![0]!, axis: 1 };
    const titleInfo: GridTitle = { n: "Metrics", lm: [{}, links] };
    const node = {
      titleInfo,
      mix: "1",
      axis: 1,
      _lp: { titleInfo: title(1), _e: title(1).es![0]!, axis: 1, _lp: region },
    };
    const { h, a } = model.getAction([{ at: 4, node } as TappedCell])!;
    expect([h, a.link.prms[0].pa.es]).toEqual(["onLink", [city, element("hNorth;R", "North")]]);
  });

  it("from a graph of the viewer take the selected elements", () => {
    const { model } = make({}, ViewerXtabModel);
    const lm = [toObject({ t: 3, did: "T" }, [{ pid: "P", m: 6, dunits }])];
    const els = [{ id: "X" }, { id: "R", disp_n: "North", ei: "hNorth;R", emt: 1, dfi: 2, v: "North" }];
    const { link } = model.getLinkActionImpl({ els, mix: 0 } as TappedCell, { lm })!;
    expect(link.srct).toBe(3);
    expect(link.prms[0].pa).toEqual({ a: { id: "R", n: "North", dispForms: 2 }, es: [element("hNorth;R", "North")] });
  });
});

describe("sorts", () => {
  it("by a title name its unit and form", () => {
    const { model, title } = make();
    expect(model.getSortAction(title(2), true)).toMatchObject({
      sortType: 2,
      axis: 1,
      isAsc: true,
      unitID: "C",
      formId: "short",
      subTotalsPos: 1,
      sortKey: "12!C!short!21!!1",
    });
  });

  it("by the values under a header name the metric and the elements above", () => {
    const { model, data, column } = make();
    const cell = column(1, 1);
    const key = "4!M2!!!h2005\\;Y!1";
    expect(model.getSortAction(cell)).toMatchObject({ sortType: 4, isAsc: true, unitID: "M2", sortKey: key });
    cell.so = true;
    expect(model.getSortAction(cell).isAsc).toBe(false);
    expect(model.getSortAction(cell, true).isAsc).toBe(true);
    data.gts!.col!.at(-1)!.stt = 3;
    expect(model.getSortAction(cell)).toMatchObject({ sortType: 5, stt: 3 });
  });

  it("of the viewer order the columns when the metrics stand in the rows", () => {
    const { model, row } = make({}, ViewerXtabModel, { rows: ["R", METRICS], columns: ["Y"] });
    expect(model.getSortAction(row(0, 1))).toMatchObject({ axis: 2, sortKey: "4!M1!!!hNorth\\;R!2" });
    model.data = {};
    expect(model.getSubTotalsPos()).toEqual([0, 0]);
  });
});

describe("pivots", () => {
  const { model, column, title, data } = make();
  // Titles: region, city as name, as code, as map.

  it.each([
    ["a unit over the forms of another", title(0), "d", { unitPos: 2, axis: 1, unitId: "R", unitType: 12 }],
    ["a form among the unit's forms", title(2), "l", { unitPos: 1, attFormId: "short", unitId: "C" }],
    ["the unit when there is no further form", title(3), "r", { unitPos: 3, axis: 1, unitId: "C", unitType: 12 }],
    ["to the beginning", title(1), "b", { unitPos: 1, axis: 1, unitId: "C", unitType: 12 }],
    ["to the other axis", title(1), "2", { unitPos: 1, axis: 2, unitId: "C", unitType: 12 }],
    ["a metric", column(1, 0), "r", { unitPos: 2, unitId: "M1", unitType: 4 }],
    ["all metrics to the other axis", column(1, 0), 1, { unitPos: 1, axis: 1 }],
    ["the metrics' own unit", data.gts!.col![1]!, "u", { unitPos: 1, axis: 2 }],
  ])("move %s", (_what, cell, direction, record) => {
    expect(model.getPivotAction(cell, direction)).toEqual({ act: "pivot", ...record });
  });

  it("of the viewer find a metric's place among the hidden ones", () => {
    const { model, data, column } = make({}, ViewerXtabModel);
    data.gsi!.mx = ["M1", "hidden", "M2"].map((did) => ({ did, n: did }));
    expect(model.getPivotAction(column(1, 0), "r").unitPos).toBe(3);
    expect(model.getPivotAction(column(1, 1), "l").unitPos).toBe(1);
  });

  it("are offered where there is a place to move to", () => {
    const offered = (cell: TappedCell, of = model) =>
      ["u", "d", "l", "r", "b", "1", "2"].filter((direction) => of.isPvtButtonVisible(cell, direction)).join("");
    expect([title(0), title(1), title(3)].map((cell) => offered(cell))).toEqual(["r2", "lrb2", "lb2"]);
    expect([column(1, 0), column(1, 1)].map((cell) => offered(cell))).toEqual(["r", "lb"]);
    data.gts!.col![1]!._hid = true;
    expect(offered(column(1, 0))).toBe("r1");
    const single = make({}, XtabModel, { rows: ["R"] });
    expect(offered(single.title(0), single.model)).toBe("2");
  });
});
