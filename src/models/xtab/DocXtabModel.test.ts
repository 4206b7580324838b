import { describe, expect, it, vi } from "vitest";
import { gridData } from "../../../simulator/reports/gridData";
import type { Shape } from "../../../simulator/reports/pivot";
import type { Table } from "../../../simulator/reports/table";
import { Obj } from "../../core/Obj";
import type { HeaderCell } from "../gridData";
import { DocVisModel } from "./DocVisModel";
import { DocXtabModel } from "./DocXtabModel";
import { linkGrid } from "./linkedGrid.fixture";
import { ViewerDocVisModel } from "./ViewerDocVisModel";
import { ViewerDocXtabModel } from "./ViewerDocXtabModel";

const table: Table = {
  rows: [
    { region: "North", city: "A", sales: 1 },
    { region: "North", city: "B", sales: 2 },
    { region: "South", city: "C", sales: 3 },
  ],
  attributes: [
    { id: "R", name: "Region", key: "region" },
    { id: "C", name: "City", key: "city" },
  ],
  metrics: [{ id: "M1", name: "Sales", source: "sales", format: "0" }],
};

const list = (...keys: string[]) => keys.join("\u001E");

/** A grid of regions and cities in a document that knows the unit behind the group-by key "G". */
function make(actions: Shape["actions"] = {}, Model: typeof DocXtabModel | typeof ViewerDocXtabModel = DocXtabModel) {
  const service = { sortGrid: vi.fn(), pivot: vi.fn(), submitTemplateUpdates: vi.fn() };
  const docModel: any = new Obj({ mid: "DOC", getDataService: () => service, getCGBMap: () => ({ G: "W1" }) });
  const xtab = { sid: 7, k: "W5", allowToggleSelections: true, onCGBMapChange: vi.fn() };
  const model = new Model({ docModel, xtab });
  const data = linkGrid(gridData(table, { rows: ["R", "C"], metrics: ["M1"], actions }));
  model.set("data", data);
  const row = (ri: number, ci: number): HeaderCell => data.ghs!.rhs!.items![ri]!.items![ci]!;
  return { model, docModel, xtab, service, data, row, value: data.gvs!.items![0]!.items![0]! };
}

describe("selectors of a grid", () => {
  const selector = { ck: "CK", ckey: "KEY", tks: "W12", cgb: ["G", "unknown"], all: "true" };

  it("are found by title and form, or stand for the metrics", () => {
    const metrics = { ck: "M" };
    const { model, data } = make({ R: { selector } });
    expect(Object.keys(model.scm!)).toEqual(["R", "R_R-key"]);
    const { row = [], col = [] } = data.gts!;
    model.set("data", { gts: { row, col: [{ ...col[0]!, sc: metrics }] } });
    expect(model.scm!["R"]).toBe(model.scm!["R_R-key"]);
    expect(model.scm!["Metrics"]).toBe(metrics);
    model.set("data", { eg: "Nothing" });
    expect(model.scm).toBeDefined();
    model.set("data", { gts: {} });
    expect(model.scm).toBeUndefined();
  });

  it("also target the units that the document groups by, each once", () => {
    const own = { ...selector };
    const { model, data } = make({ R: { selector: own } });
    expect(own.tks).toBe(list("W12", "W1"));
    model.set("data", { ...data });
    expect(own.tks).toBe(list("W12", "W1"));
  });

  it("select the touched elements, all from the title, and all again from the selected one", () => {
    const { model, docModel, row, data } = make({ R: { selector: { ...selector }, drillsTo: ["C"] } });
    const anchor = document.body;
    const cells = [row(0, 0), row(2, 0)];
    const record = { type: 521, anchor, ck: "CK", ctlKey: "KEY", tks: list("W12", "W1"), sliceId: 7 };
    expect(model.peekAction(cells, anchor)).toEqual({
      h: "onGridSelector",
      a: { ...record, eid: list("hNorth;R", "hSouth;R"), around: ["hNorth;R", "hSouth;R"] },
    });
    expect(model.sti).toBeUndefined();

    expect(model.getAction(cells, anchor, true)?.a.eid).toBe("OA:(All)");
    expect(model.sti).toEqual({ titleId: "R", deselectCurrent: true });
    expect(model.getAction([data.gts!.row![0]!], anchor)?.a.eid).toBe("OA:(All)");
    expect(model.sti).toEqual({ titleId: "R", deselectCurrent: false });
    // A window that the choice opens would stay closed, and nothing else shows that it was taken back.
    const units: Record<string, object> = { W1: { ifw: true }, W12: { pnk: "W1" } };
    docModel.defn = { layouts: [{ loaded: true, units }] };
    expect(model.getAction(cells, anchor, true)?.a.eid).toBe(list("hNorth;R", "hSouth;R"));
    units["W12"] = {};
    expect(model.getAction(cells, anchor, true)?.a.eid).toBe("OA:(All)");
  });

  it("tell the headers around the touched one, and those beside it where it belongs to one row", () => {
    const { model, row } = make({ R: { selector }, C: { selector } });
    const { _p: outer, _e: own } = row(1, 1);
    expect(model.peekAction([row(1, 1)])?.a.around).toEqual([own!.id, outer!._e!.id]);
    const td = document.createElement("td");
    const touched = () => new Set(model.peekAction([row(1, 0)], td)!.a.around);
    expect(touched()).toEqual(new Set([own!.id, outer!._e!.id]));
    td.rowSpan = 2;
    expect(touched()).toEqual(new Set([outer!._e!.id]));
  });

  it("leave a tap to links and drills where there is none", () => {
    const { model, row } = make({ R: { drillsTo: ["C"], bits: 2 } });
    const action = model.getAction([row(0, 0)]);
    expect(action).toMatchObject({ h: "onDrill", a: { srcMsgId: "DOC", sliceId: 7, attrObj: { id: "R" } } });
    expect(model.sti).toBeUndefined();
  });
});

describe("a tap on a chart", () => {
  const north = {
    sc: { ck: "A", ckey: "a", tks: list("W1", "W2"), infowindowTarget: "I" },
    eid: "hNorth;R",
    es: "North",
  };
  const city = { sc: { ck: "B", ckey: "b", tks: list("W3", "W1") }, eid: "OA:(All)" };
  const common = { type: 521, src: "W9", sliceId: 1, sid: 1, anchor: null };
  const first = { ck: "A", ctlKey: "a", tks: list("W1", "W2"), infowindowTarget: "I", eid: "hNorth;R" };

  it.each([DocVisModel, ViewerDocVisModel])("selects in one selector or in several (%#)", (Model) => {
    const model = new Model({ xtab: { isVis: () => true } });
    const tap = (...scObjList: object[]) => model.getAction([{ at: 2, k: "W9", anchor: null, scObjList } as any]);
    expect(tap(north)).toEqual({ h: "onVisSelector", a: { ...common, ...first } });
    expect(tap(north, city)).toEqual({
      h: "onVisSelector",
      a: {
        ...common,
        multiSelect: true,
        selectorObjects: [first, { ck: "B", ctlKey: "b", tks: list("W3", "W1"), eid: "OA:(All)" }],
        tks: list("W1", "W2", "W3"),
      },
    });
    expect(tap()).toBeUndefined();
    expect(model.getAction([{ at: 6 }])).toBeUndefined();
  });
});

describe("rows to fetch", () => {
  const place = [101, 50, 1, 3, "grid"] as const;
  const record = { xtabId: "grid", rowPosition: 101, maxRows: 50, colPosition: 1, maxColumns: 3, sliceId: 7 };
  const memo = { blockNum: 2 };
  const change = { name: "TransactionUpdates", ctlKey: "K" };

  it("come back with the memo, and with the control that a data change names", () => {
    const { model } = make();
    expect(model.getDownloadAction(...place, memo)).toEqual({ ...record, memo });
    expect(model.getDownloadAction(...place, memo, change).partialUpdate).toEqual({ selectors: ["K"] });
  });

  it("may be asked for with a row mode in the viewer", () => {
    const { model } = make({}, ViewerDocXtabModel);
    expect(model.getDownloadAction(...place, memo)).toEqual({ ...record, memo });
    expect(model.getDownloadAction(...place, 2, memo, change)).toEqual({
      ...record,
      memo,
      rowMode: 2,
      partialUpdate: { selectors: ["K"] },
    });
  });
});

describe("elements", () => {
  const key = "0".repeat(31);
  const [a, b] = [`${key}A`, `${key}B`];

  it.each([DocXtabModel, ViewerDocXtabModel])("are the same in any form of their id (%#)", (Model) => {
    const { model } = make({}, Model);
    expect(model.compareElementsId(`hBooks;${a}`, `${a}:Books`)).toBe(true);
    expect(model.compareElementsId(`hBooks;${a}`, `${b}:Books`)).toBe(false);
    expect(model.compareElementsId(`hA\\;1;${a}`, `hA\\;2;${a}`)).toBe(false);
  });

  it("are the same across datasets when their attributes are linked", () => {
    const { model, docModel } = make();
    docModel.populateAttributeIdLinkInfo = () => {
      docModel.als = { idLinks: { [a]: [b] } };
    };
    expect(model.getLinkedAttributes(a)).toEqual([b]);
    expect(model.getLinkedAttributes("constructor")).toBeUndefined();
    expect(model.compareElementsId(`hBooks;${a}`, `hBooks;${b}`)).toBe(true);
    expect(model.compareElementsId(`hBooks;${a}`, `hMusic;${b}`)).toBe(false);
    expect(model.compareElementsId(`hBooks;${b}`, `hBooks;${a}`)).toBe(false);
  });

  it("of a value are those of its headers, also when the outermost is its own parent", () => {
    const { model, row, value } = make();
    row(0, 0)._p = row(0, 0);
    const region = { tid: "R", eid: "hNorth;R", v: undefined };
    expect(model.getCellDataUnion(value)).toEqual([{ tid: "C", eid: "hA;C", v: undefined }, region]);
    expect(model.getCellDataUnion({ ...row(0, 0), v: "N", stt: 2 })).toEqual([{ ...region, v: "N", isSubtotal: true }]);
  });
});

describe("the template", () => {
  it("takes further metrics to the ones it has", () => {
    const { model } = make();
    const unit = { did: "X", n: "X", t: 4 };
    const record = { act: "addUnit", unitId: "X", unitPos: 3, dsId: "D", isFirst: false };
    expect(model.getAddTemplateUnitAction(unit, "D", 1, 2)).toEqual({ ...record, unitType: 4 });
    expect(model.getAddTemplateUnitAction({ ...unit, t: 12 }, "D", 1, 2)).toEqual({ ...record, unitType: 12, axis: 1 });
    model.data = {};
    expect(model.getAddTemplateUnitAction(unit, "D", 1, 2)).toMatchObject({ isFirst: true, axis: 1 });
  });

  it("knows which units filter a view, drive a selector or have a name", () => {
    const { model, xtab, data } = make({ C: { selector: { ck: "CK" } } });
    data.gsi!.cols = [
      { did: "F", n: "Filter", t: 1 },
      { did: "K", n: "Groups", t: 47, st: 12033 },
      { did: "L", n: "Other", t: 47 },
    ];
    expect(["R", "F", "K", "L", "none"].filter((id) => model.supportsViewFilterActions(id))).toEqual(["R", "K"]);
    expect(model.getSelectorControlMapInfo()).toEqual([{ did: "C", n: "City", sc: { ck: "CK" } }]);
    const exists = (id: string, type: number, name: string) =>
      model.doesNameExistOnTemplate({ ...xtab, gridData: data }, id, type, name);
    expect([exists("C", 12, "Region"), exists("R", 12, "Region"), exists("C", 4, "Region")]).toEqual([
      true,
      false,
      false,
    ]);
    expect(exists("new", 4, "Sales")).toBe(true);
  });

  it("asks for totals with the unit's type, whatever its forms", () => {
    const { model, data } = make();
    data.gts!.row!.splice(1, 1, { ...data.gts!.row![1]!, fix: 1 }, { ...data.gts!.row![1]!, fix: 2, ui: 2 });
    const record = { act: "showTotals", unitId: "C", unitType: 12, subtotalType: 1, clearSubtotalType: 2 };
    expect(model.getTotalsAction(data.gts!.row![1]!, 1, 2)).toMatchObject(record);
  });

  it("is sorted through the document, which is told the selectors of the grid in the viewer", () => {
    const callbacks = {};
    const sorted = { stp: [1, 1], subTotalsPos: [1, 1], nodeKey: "W5", treeType: 1 };
    const own = make();
    own.model.sort({}, callbacks);
    expect(own.service.sortGrid).toHaveBeenCalledWith(sorted, callbacks);
    const viewer = make({}, ViewerDocXtabModel);
    viewer.data.ctlTPKeys = list("A", "B");
    viewer.model.sort({}, callbacks);
    expect(viewer.service.sortGrid).toHaveBeenCalledWith({ ...sorted, selectors: ["A", "B"] }, callbacks);
  });
});

it("tells its widget of new group-by targets while it lives", () => {
  const { model, docModel, xtab } = make();
  docModel.raiseEvent({ name: "CGBMapChange", cgbMap: {} });
  expect(xtab.onCGBMapChange.mock.lastCall?.[0].cgbMap).toEqual({});
  model.destroy();
  docModel.raiseEvent({ name: "CGBMapChange" });
  expect(xtab.onCGBMapChange).toHaveBeenCalledTimes(1);
});
