import { beforeEach, expect, test, vi } from "vitest";
import { mix, type Props, scriptClass } from "../core/classes";
import { Obj } from "../core/Obj";
import { _VisSelectionAndLinkDrillHelper } from "./_VisSelectionAndLinkDrillHelper";

@scriptClass("zorvquib.test.Vis")
class Vis extends mix(Obj, _VisSelectionAndLinkDrillHelper) {
  xtabModel?: any;
  getModelK = () => "K7";
}

const page = globalThis as any;
const calls: unknown[][] = [];
beforeEach(() => {
  calls.length = 0;
  page.zorvMobileTransport = new Proxy(
    {},
    {
      get:
        (_, name) =>
        (...args: unknown[]) =>
          calls.push([name, ...args]),
    },
  );
});

/** Touches a cell for which the model gives the action. */
function touch(action: object | undefined, node: object = {}, props?: Props) {
  const getAction = vi.fn(() => action);
  const vis = new Vis({ xtabModel: { getAction }, ...props });
  const cells = [{ node }];
  const answer = vis.performAction(cells);
  expect(getAction).toHaveBeenCalledWith(cells);
  return answer;
}

const selection = { ck: "C1", tks: "T1", infowindowTarget: "I1", ctlKey: "S1", eid: "E1" };

test("selections go with the touched box in device pixels", () => {
  page.zorvMobileApp = { getDeviceDensity: () => 1.5 };
  const anchor = document.createElement("div");
  anchor.style.cssText = "position: fixed; left: 10px; top: 21px; width: 100px; height: 40px";
  document.body.append(anchor);
  const box = JSON.stringify({ x: 15, y: 31.5, w: 150, h: 60 });
  const selectorObjects = [selection, { ...selection, ck: "C2" }];
  expect(touch({ h: "onVisSelector", a: { ...selection, anchor } })).toBe(true);
  touch({ h: "onGridSelector", a: selection });
  touch({ h: "onVisSelector", a: { multiSelect: true, selectorObjects, anchor } });
  // A page that is laid out in them has no others.
  document.documentElement.style.fontSize = "24px";
  touch({ h: "onGridSelector", a: { ...selection, anchor } });
  document.documentElement.style.fontSize = "";
  anchor.remove();
  expect(JSON.parse(calls.pop()!.at(-1) as string)).toEqual({ x: 10, y: 21, w: 100, h: 40 });
  expect(calls).toEqual([
    ["applyDocSelection", "C1", "T1", "I1", "S1", "E1", box],
    ["applyDocSelection", "C1", "T1", "I1", "S1", "E1", ""],
    ["applyMultiDocSelection", "setMultiDocSelectorElements", true, JSON.stringify(selectorObjects), box],
  ]);
});

test("a drill names the widget's unit and the element; a touch without meaning sends nothing", () => {
  const drill = { drillPathIndex: 1, drillPathKey: "P", isWithin: false, drillElements: [{ id: "E1" }] };
  touch({ h: "onDrill", a: drill }, { idx: 4 });
  expect([touch(undefined), touch({ h: "onNothing" })]).toEqual([false, false]);
  expect(calls).toEqual([["handleDrill", 1, "P", false, '[{"id":"E1"}]', "K7", 4]]);
});

// Two forms of Region: the grid has a title for each, the others one title that lists its elements per form.
const gridRow = [
  { id: "REGION", fid: "ID", es: [{ id: "E1", n: "1" }] },
  {
    id: "REGION",
    fid: "DESC",
    es: [
      { id: "E0", n: "North" },
      { id: "E1", n: "South" },
    ],
  },
];
const visRow = [
  {
    id: "REGION",
    fs: [{ id: "ID" }, { id: "DESC" }],
    es: [
      { id: "E0", n: "0" },
      { id: "E0", n: "North" },
      { id: "E1", n: "1" },
      { id: "E1", n: "South" },
    ],
  },
];
const gridProps = (row: object[]) => {
  const gridData = { visName: "InteractiveGridAjaxVisualizationStyle", gts: { row } };
  return { gridData, model: { data: gridData } };
};
const visProps = (visName: string) => ({ model: { visName, gts: { row: visRow } } });
const south = { _e: { id: "E1", n: "S" } };
const ask = (did: string, bfi = "DESC") => ({ ans: [{ po: { did }, bfi }] });

test.each([
  ["grid", gridProps(gridRow), south, ask("REGION"), ["E1", "South"]],
  [
    "grid, value cell",
    gridProps(gridRow),
    { _e: { id: "M1", n: "Profit" }, _lp: south },
    ask("REGION"),
    ["E1", "South"],
  ],
  ["grid, other attribute", gridProps(gridRow), south, ask("YEAR"), ["E1", null]],
  ["grid, title without element", gridProps(gridRow), {}, ask("REGION"), undefined],
  ["heat map", visProps("HeatMapVisualizationStyle"), south, ask("REGION"), ["E1", "South"]],
  ["heat map, other form", visProps("HeatMapVisualizationStyle"), south, ask("REGION", "LONG"), ["E1", null]],
  ["heat map, no name", visProps("HeatMapVisualizationStyle"), { _e: { id: "E1" } }, ask("REGION"), undefined],
  [
    "micro chart, no name",
    visProps("MicroChartsVisualizationStyle"),
    { _e: { id: "E1" } },
    ask("REGION"),
    ["E1", "South"],
  ],
  ["time series", visProps("TimeSeriesAjaxVisualizationStyle"), south, ask("REGION"), ["E1", "S"]],
  ["image layout, no prompt", {}, south, { ans: [] }, ["E1", "S"]],
])("link: %s", (_name, props, node, linkInfo, sent) => {
  touch({ h: "onLink", a: { linkInfo } }, node, props);
  expect(calls).toEqual(sent ? [["hanlderLinkDrilling", JSON.stringify(linkInfo), ...sent]] : []);
});
