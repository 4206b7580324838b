import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { modelOf } from "../../simulator/reports/SampleReport";
import { grids } from "../../simulator/samples/grids";
import { mix, scriptClass } from "../core/classes";
import { Obj } from "../core/Obj";
import { page } from "../host/page";
import { normalizeElementId } from "../models/elementIds";
import { DocXtabModel } from "../models/xtab/DocXtabModel";
import { linkGrid } from "../models/xtab/linkedGrid.fixture";
import { _HasVisSelections } from "./_HasVisSelections";
import { type Selection, SelectionType } from "./selections";

@scriptClass("test.SelectingWidget")
class SelectingWidget extends mix(Obj, _HasVisSelections) {
  [member: string]: any;
}

const REGION = "8D679D3711D3E4981000E787EC6DE8A4";
const YEAR = "8D679D4A11D3E4981000E787EC6DE8A4";
const east = `${REGION}:1`;
const west = `${REGION}:2`;
const point = (...elements: [attribute: string, ...ids: string[]][]): Selection =>
  Object.fromEntries(elements.map(([attribute, ...ids]) => [attribute, ids.map((id) => ({ id, n: "" }))]));

const make = (more?: object) =>
  new SelectingWidget({ k: "W1", model: { getNormalizedFormElementId: normalizeElementId }, ...more });
const namesIn = (widget: SelectingWidget) =>
  widget.getSelections().map((elements) => elements.map(({ v }) => v).join());

beforeEach(() => {
  page.zorvApp = new Obj({ isEmbedded: true });
});
afterEach(() => {
  make().clearSelectionsCache();
});

describe("selections", () => {
  test("of an element count once, whatever the form of its id", () => {
    const widget = make();
    widget.addAttributeSelection(REGION, east, "East");
    widget.addAttributeSelection(REGION, `h1;${REGION}`, "Ost");
    expect([widget.getSelectionSize(), namesIn(widget), widget.isSingleSelection()]).toEqual([1, ["East"], true]);
    expect(widget.isAttSelected(REGION, `h1;${REGION}`)).toBe(true);
    widget.addAttributeSelection(REGION, west, "West");
    expect(widget.isSingleAttrSelection()).toBe(true);
    widget.addAttributeSelection(YEAR, `${YEAR}:2020`, "2020");
    expect(widget.isSingleAttrSelection()).toBe(false);
    expect(widget.getSelections()[0]).toEqual([{ tid: REGION, eid: east, v: "East", level: undefined }]);
    widget.clearUnitSelections(REGION);
    expect(namesIn(widget)).toEqual(["2020"]);
    expect(widget.removeAttributeSelection(YEAR, `${YEAR}:2020`)).toBeDefined();
    expect(widget.removeAttributeSelection(YEAR, `${YEAR}:2020`)).toBeUndefined();
    expect([widget.getSelectionType(), widget.isSingleAttrSelection()]).toEqual(["att", true]);
  });

  test("of a point are the same in any order, and end those of elements", () => {
    const widget = make();
    widget.addAttributeSelection(REGION, east);
    widget.addContextMenuAttributeSelection(REGION, east);
    widget.addMetricValueSelection(point([REGION, east, west], [YEAR, `${YEAR}:1`]));
    expect([widget.getSelectionType(), widget.getContextMenuSelectionType()]).toEqual(["metric", "empty"]);
    expect(widget.isMetricValueSelected(point([YEAR, `${YEAR}:1`], [REGION, west, east]))).toBe(true);
    expect([widget.getSelectionSize(), widget.isSingleAttrSelection()]).toEqual([1, false]);
  });

  test("of the context menu stand apart", () => {
    const widget = make();
    widget.addAttributeSelection(REGION, east, "East");
    widget.addContextMenuMetricValueSelection(point([REGION, west]));
    widget.addContextMenuAttributeSelection(REGION, west, "West");
    expect(widget.getContextMenuSelections()).toEqual([[{ tid: REGION, eid: west, v: "West" }]]);
    expect([widget.isSingleContextMenuSelection(), widget.isSingleContextMenuAttrSelection()]).toEqual([true, true]);
    widget.clearCxtMnuSelection();
    expect([widget.getContextMenuSelections(), namesIn(widget)]).toEqual([[], ["East"]]);
  });
});

describe("a widget that is built again", () => {
  const rebuild = (more?: object) => {
    const widget = make(more);
    widget.update({});
    return widget;
  };

  test("has its selections back, also after clearing, unless the clearing was the end", () => {
    const first = make();
    first.addAttributeSelection(REGION, east, "East");
    first.clearSelections();
    const second = rebuild();
    expect([namesIn(second), second.getSelectionType()]).toEqual([["East"], "att"]);
    expect(namesIn(rebuild({ k: "W2" }))).toEqual([]);
    second.addAttributeSelection(REGION, west, "West");
    expect(Object.keys(second.getPrevSelectionInfo()!._qxSelections)).toHaveLength(1);
    second.clearUnitSelections(REGION);
    expect(namesIn(rebuild())).toEqual(["East", "West"]);
    second.clearAllSelectionsAndHighlight();
    expect(namesIn(rebuild())).toEqual([]);
  });

  test("has nothing of what was selected for a view filter", () => {
    const first = make();
    first.addAttributeSelection(REGION, east, "East");
    page.zorvApp.isInVFConfigMode = true;
    first.addAttributeSelection(REGION, west, "West");
    first.removeAttributeSelection(REGION, east);
    first.endSelections();
    expect([namesIn(first), namesIn(rebuild())]).toEqual([["West"], []]);
    page.zorvApp.isInVFConfigMode = false;
    expect(namesIn(rebuild())).toEqual(["East"]);
  });
});

describe("a filter's selections", () => {
  const list = (did: string, ...es: string[]) => ({ et: "5", a: { did }, es: es.map((v) => ({ v, n: v.slice(33) })) });
  const and = (...nds: object[]) => ({ fn: 19, nds });
  const or = (...nds: object[]) => ({ fn: "20", nds });
  const select = (type: string, data: any) => {
    const widget = make();
    widget.addSelectionsFromExpression({ type, data });
    return namesIn(widget);
  };

  test("are single elements or the points where several meet", () => {
    const years = list(YEAR, `${YEAR}:2020`);
    expect(select(SelectionType.ATTS, or(list(REGION, east, west), and(years)))).toEqual(["1", "2", "2020"]);
    expect(select(SelectionType.ATTS, and(years, years))).toEqual([]);
    const points = or(and(list(REGION, east), years), and(years, list(REGION, west), list(REGION, east)));
    expect(select(SelectionType.METRICS, points)).toEqual(["1,2020"]);
    expect(select(SelectionType.METRICS, and(list(REGION, west), years))).toEqual(["2,2020"]);
    expect(select(SelectionType.METRICS, years)).toEqual(["2020"]);
    expect(select(SelectionType.METRICS, or(and(), { fn: 22 }))).toEqual([]);
  });
});

test("the application hears of the selections when they are complete", () => {
  const heard = vi.fn();
  page.zorvApp.ongraphicsSelected = ({ value }: any) => heard("graphics", value);
  page.zorvApp.ongraphicsSelectionChange = ({ value }: any) =>
    heard("change", value.vizKey, value.selections._selectionType);
  const data = { k: "G1", gts: { row: { id: REGION, n: "Region" } } };
  const model = { getNormalizedFormElementId: normalizeElementId, data };
  const widget = make({ model, onSelectionChange: () => heard("own") });
  widget.addMetricValueSelection({ [REGION]: [{ id: east, n: "East" }], [YEAR]: [{ id: "y", n: "2020" }] });
  expect(heard).not.toHaveBeenCalled();
  widget.endSelections();
  const region = { n: "Region", nid: REGION, v: "East", vid: east };
  const year = { n: undefined, nid: YEAR, v: "2020", vid: "y" };
  expect(heard.mock.calls).toEqual([["graphics", { vizKey: "G1", graphics: [[region, year]] }], ["own"]]);
  heard.mockClear();
  Object.assign(page.zorvApp, { isEmbedded: false, isTavelle: true });
  widget.node = { defn: { iifp: true } };
  widget.endSelections();
  expect(heard.mock.calls).toEqual([["change", "W1", "metric"]]);
});

test("highlighted cells of a grid are told with the headers around them", () => {
  const data = linkGrid(modelOf(grids.grid));
  const docModel: any = new Obj({ getCGBMap: () => undefined });
  const model = new DocXtabModel({ docModel });
  model.set("data", data);
  const header = data.ghs!.rhs!.items![1]!.items!.at(-1)!;
  const value = data.gvs!.items![1]!.items![1]!;
  const widget = make({ model, highlights: [header, value], getCellForNode: (cell: object) => cell });
  const [ofHeader, ofValue] = widget.getCellSelections();
  const ids: string[] = [];
  for (let at: any = header; at && !ids.includes(at._e.id); at = at._p) ids.push(at._e.id);
  expect(ids).toHaveLength(3);
  expect(ofHeader).toEqual({ parentElementIds: ids.slice(1), target: { selectionType: "att", id: ids[0] } });
  expect(ofValue!.target).toEqual({ selectionType: "metric", id: value._tp!._e!.oid });
  expect(ofValue!.parentElementIds.slice(0, 3)).toEqual(ids);
  expect(make().getCellSelections()).toEqual([]);
});
