import { beforeEach, expect, test, vi } from "vitest";
import { mix, scriptClass } from "../../core/classes";
import { Obj } from "../../core/Obj";
import { page } from "../../host/page";
import { _HasVisSelections } from "../../vis/_HasVisSelections";
import { Widget } from "../../widgets/Widget";
import { _BrushesAndHighlights } from "./_BrushesAndHighlights";
import { _IsMultiUnitControl } from "./_IsMultiUnitControl";

/** A visualization as far as selections go. */
@scriptClass("test.SelectingVis")
class SelectingVis extends mix(Widget, _HasVisSelections) {
  declare defn?: any;
  declare controller?: any;
  lit: any[] = [];
  control: any = null;
  override markupString = `<div id="{@id}"></div>`;
  findSelectorControl(): any {
    return this.control;
  }
  highlight(...args: any[]): void {
    this.lit = args;
  }
}

@scriptClass("test.Unit")
class Unit extends mix(SelectingVis, _IsMultiUnitControl, _BrushesAndHighlights) {}

let docModel: any;
let controller: any;
beforeEach(() => {
  page.zorvApp = { docModelData: { mid: `M${Math.random()}` } };
  docModel = new Obj({ getLayoutKeyByUnitKey: () => "L2" });
  controller = { onGridSelector: vi.fn() };
});

function unit(k: string, members: object = {}): Unit {
  const model = {
    docModel,
    getNormalizedFormElementId: (id: string) => id,
    supportsViewFilterActions: (id: string) => id !== "filter",
    getObjectInfo: (id: string) => ({ t: 12, st: id === "group" ? 12033 : 3072, attId: "A" }),
  };
  const placeholder = document.body.appendChild(document.createElement("i"));
  const made = new Unit({ k, model, controller, defn: {}, placeholder, ...members });
  made.render();
  return made;
}
const control = { ck: "K", ckey: "C", ct: 6, tks: "W2", cgb: { a: "G" } };

test("selected elements become one group with the last one first, points a group each", () => {
  const one = unit("W1");
  for (const [attribute, element] of [
    ["A", "x"],
    ["A", "y"],
    ["group", "z"],
    ["A", "x"],
    ["filter", "f"],
  ] as const) {
    one.addAttributeSelection(attribute, element);
  }
  const tree = one.getSelectionDataTree(one.getSelectionHash());
  expect([...tree]).toEqual([
    {
      ft: 20,
      d: [
        { id: "group", elems: ["z"], t: 12, st: 12033, attId: "A" },
        { id: "A", elems: ["y", "x"], t: 12, st: 3072 },
      ],
    },
  ]);
  one.addMetricValueSelection({ A: [{ id: "x" }], B: [{ id: "1" }] });
  one.addMetricValueSelection({ A: [{ id: "y" }], B: [{ id: "1" }] });
  expect(one.getSelectionDataTree(one.getSelectionHash()).map(({ ft, d }) => [ft, d.length])).toEqual([
    [19, 2],
    [19, 2],
  ]);
  expect(one.getSelectionDataTree({}).clearSelections).toBe(true);
});

test("of the selections made while a command runs only the last one is sent, when it is done", async () => {
  vi.useFakeTimers();
  controller.cmdMgr = { state: 2 };
  const one = unit("W1", { control });
  for (const element of ["x", "y"]) {
    one.clearSelections();
    one.addAttributeSelection("A", element);
    one.onSelectionChange(one.getSelectionHash());
  }
  await vi.advanceTimersByTimeAsync(2000);
  expect(controller.onGridSelector).not.toHaveBeenCalled();
  controller.cmdMgr.state = 1;
  await vi.advanceTimersByTimeAsync(5000);
  const events = controller.onGridSelector.mock.calls.map(([, { selections, ...event }]: any[]) => ({
    ...event,
    selections: [...selections],
  }));
  expect(events).toMatchObject([{ type: 521, ctlKey: "C", cgb: ["G"], selections: [{ d: [{ elems: ["y"] }] }] }]);
});

test("a filter that the server holds is selected again; its form tells elements from points", () => {
  const element = { et: 5, fn: 22, a: { did: "A" }, es: [{ v: "x", n: "X" }] };
  const ofElements = unit("W1", { control: { ...control, exp: { fn: 20, nds: [element] } } });
  expect([ofElements.getSelectionType(), Object.values(ofElements.getSelectionHash())]).toEqual([
    "att",
    [{ A: [{ id: "x", n: "X" }] }],
  ]);
  const point = { fn: 19, nds: [element, { ...element, a: { did: "B" } }] };
  expect(ofElements.getSelectorDataFromExpression({ fn: 20, nds: [point] }).type).toBe("metric");
});

test("selections light up in associated units, and stay lit when these are built again", () => {
  const source = unit("W1", { defn: { an: [{ k: "W2" }] } });
  const target = unit("W2", { defn: { an: [{ k: "W1" }] } });
  const selector = unit("W3", { control, defn: { an: [{ k: "W1" }] } });
  selector.addAttributeSelection("A", "kept");
  source.addAttributeSelection("A", "x");
  source.onSelectionChange(source.getSelectionHash());
  expect([target.lit[0], Object.values(target.lit[1])]).toEqual(["att", [{ A: [{ id: "x", n: undefined }] }]]);
  expect(selector.getSelectionSize()).toBe(1);

  const { lit } = target;
  target.destroy();
  expect(unit("W2").lit).toEqual(lit);
  page.zorvApp.docModelData!.mid = "another document";
  expect(unit("W2").lit[0]).toBe("empty");
});

test("a unit gets filters of its own, and shares them again", () => {
  const controls = [
    { ckey: "C1", pnk: "P1" },
    { ckey: "C2", pnk: "P2" },
  ];
  const cgbMap: Record<string, string> = { G1: "W1" };
  const model = {
    getCurrentLayoutDef: () => ({ cgbMap }),
    getLayoutUnitDefn: (key: string) => (key in cgbMap ? { scs: controls } : undefined),
    getNextKey: () => "G2",
    getUnitFormatAction: () => "format",
    redoFilterAssociations: (...args: unknown[]) => args.join(),
    getRebuildCallback: () => ({}),
  };
  const one = unit("W1");
  one.parent = { model };
  expect(one.switchFilterType(0).actions).toBeUndefined();
  const { actions, callback } = one.switchFilterType(1);
  callback!.success!({});
  expect([actions, cgbMap, one.getFilterType()]).toEqual([
    ["true,C2,P2,W1,G1,G2", "format"],
    { G1: "W1", G2: "W1" },
    1,
  ]);
  expect([one.switchFilterType(0).actions, cgbMap]).toEqual([["false,C1,P1,W1,G2,G1", "format"], { G1: "W1" }]);
});
