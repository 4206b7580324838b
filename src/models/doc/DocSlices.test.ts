import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import { EnumReadystate } from "../../core/loader";
import { all } from "../../core/registry";
import { zorvquib } from "../../core/root";
import { page } from "../../host/page";
import type { RequestCallbacks } from "../../host/request";
import { DocModel } from "../DocModel";
import type { DocumentAnswer, SelectionEvent, UnitNode } from "../document";
import { Update } from "../service/Update";
import { ViewerDocModel } from "../ViewerDocModel";
import { joined, sampleAnswer, sampleDefinition, sampleLayout, showWidget } from "./document.fixture";
import type { ManipulationAction, UpdateExtras } from "./service";

const { IDLE, WAITING } = EnumReadystate;
const errors: unknown[] = [];

let model: DocModel;
/** The last request that went out. */
let sent: { actions: ManipulationAction[]; callback: RequestCallbacks; extras: UpdateExtras } | undefined;
let told: any[];

const newBatch = () =>
  new Update({
    ds: {
      submitUpdates(actions: ManipulationAction[], callback: RequestCallbacks, extras: UpdateExtras) {
        sent = { actions, callback, extras };
      },
    },
  });

/** Answers the change that an operation stands for with its own name and the event. */
const change = (act: string) => (event: SelectionEvent) => ({ act, event });

const service = {
  newUpdateWithoutCmd: newBatch,
  addSuppressData: (extras: UpdateExtras) => void (extras["suppressed"] = true),
  getSelectorElementsAction: change("elements"),
  getSelectorFromGMAction: change("fromGM"),
  getSelectorExpressionAction: change("expression"),
  getUnsetSelectorAction: change("unset"),
  getMultiUnitSelectorAction: change("multiUnitSelection"),
  getSelectorIncludeAction: change("include"),
  getGraphSelectionAction: (...args: unknown[]) => ({ act: "graph", args }),
  requestPanelChangeDeferred(
    batch: Update,
    panel: string,
    nodes: string | undefined,
    both: boolean,
    progress: boolean,
    callback: RequestCallbacks,
  ) {
    batch.add({ act: "panel", panel, nodes, both, progress }, callback);
  },
  setMultiDocSelectorElements: vi.fn(),
  downloadGridData: vi.fn(),
};

function make(Model: typeof DocModel = DocModel): void {
  const data = { layouts: [sampleLayout()] };
  model = new Model({ defn: sampleDefinition(), data, currlaykey: "L1" });
  told = [];
  for (const name of ["partialUpdate", "rebuildLayout", "updateStyles", "secondaryDataSliced"]) {
    model.attachEventListener(name, undefined, (event) => void told.push(event));
  }
  // Fills the cache as the document's view does.
  const open = (node?: UnitNode) => {
    for (const child of model.getChildren(node)) open(child);
  };
  open();
}

const idOf = (k: string, wid = 1) => model.getWidgetId({ k, wid });
const acts = () => sent?.actions.map(({ act }) => act).join();

beforeEach(() => {
  page.zorvApp = { modelFactory: { newDataService: () => service } };
  zorvquib["error"] = (error: unknown) => errors.push(error);
  errors.length = 0;
  sent = undefined;
  make();
});

afterEach(() => {
  delete zorvquib["error"];
});

describe("a selection", () => {
  it.each<[string, SelectionEvent]>([
    ["elements", { eid: "" }],
    ["fromGM", { fromGM: 1, unset: 1 }],
    ["expression", { srct: "4" }],
    ["expression", { fid: "F" }],
    ["unset", { unset: 1, ct: 6 }],
    ["multiUnitSelection", { ct: "6" }],
    ["include", {}],
    ["elements,include", { tks: "grid", events: [{ eid: "a" }, {}, undefined as any, { unset: 1 }] }],
    ["graph", { type: "522", tty: 1 }],
  ])("becomes the change %s", (expected, event) => {
    model.slice(event);
    expect(acts()).toBe(expected);
    expect(sent!.extras["suppressed"]).toBe(true);
  });

  it("sends nothing when it is none, and shows what goes wrong", () => {
    // This browser isn't the app's.
    for (const event of [{ type: 3, eid: "p1" }, { type: 522 }, { multiSelect: 1, selectorObjects: [] }])
      model.slice(event);
    model.slice({ events: [] });
    expect(sent).toBeUndefined();
    expect(service.setMultiDocSelectorElements).not.toHaveBeenCalled();
    model.slice({ multiSelect: 1, selectorObjects: ["s"] });
    expect(service.setMultiDocSelectorElements.mock.calls[0]!.slice(0, 2)).toEqual([["s"], 1]);
    service.getSelectorIncludeAction = () => {
      throw new Error("broken");
    };
    model.slice({});
    service.getSelectorIncludeAction = change("include");
    expect(errors).toMatchObject([{ longDesc: "broken" }]);
  });

  it("updates its targets, and marks those that the answer leaves out", () => {
    const state = (key: string) => model.getLayoutUnitDefn(key)!.readyState;
    const widgets = ["grid", "inner", "stack"].map((key) =>
      showWidget(idOf(key), { setDirty: vi.fn(), setDirtyChildren: vi.fn() }),
    );
    model.slice({ eid: "a", tks: joined("grid", "inner", "stack") });
    const { submission, success, complete } = sent!.callback as Required<RequestCallbacks>;
    submission("1", false, {} as any);
    expect([state("grid"), state("text")]).toEqual([WAITING, undefined]);
    const answer = { ...sampleAnswer("new"), pukeys: joined("grid", "stack"), exopt: 1 };
    // The stack's panel isn't part of this answer.
    answer.data!.layouts![0]!.sections![0]!.subsections![0]!.objects![2] = { k: "stack", wid: 1 };
    success(answer);
    complete();
    expect(state("grid")).toBe(IDLE);
    expect(model).toMatchObject({ bs: "state new", exopt: 1 });
    expect(told).toMatchObject([
      { name: "partialUpdate", tree: answer.data, ids: { def: { grid: true, stack: true } } },
    ]);
    expect(
      widgets.map(({ setDirty, setDirtyChildren }) => [setDirty.mock.calls.length, setDirtyChildren.mock.calls.length]),
    ).toEqual([
      [0, 0],
      [1, 0],
      [0, 1],
    ]);
  });

  it("comes to its own layout when people have gone on to another one", () => {
    model.slice({ eid: "a", tks: "grid" });
    const id = idOf("grid");
    model.currlaykey = "L2";
    sent!.callback.success!(sampleAnswer("new"));
    expect([model.getLayoutDataCache("L1")![id]!.data["value"], Object.keys(model.getLayoutDataCache("L2")!)]).toEqual([
      "new",
      [],
    ]);
    expect(model.currlaykey).toBe("L2");
  });

  it("applies nothing of an answer that timed out", () => {
    model.slice({ eid: "a", tks: "grid" });
    sent!.callback.success!({ ...sampleAnswer("new"), status: "4" });
    expect(errors).toMatchObject([{ longDesc: expect.stringContaining("timed out") }]);
    expect([told, model.bs]).toEqual([[], undefined]);
  });

  it("opens information windows next to what was touched in a grid, and no others", () => {
    const windowsAfter = (event: SelectionEvent) => {
      model.slice({ eid: "a", tks: "window", anchor: "here", ...event });
      sent!.callback.success!(sampleAnswer("new"));
      const { ids, anchor } = told.at(-1);
      return [Object.keys(ids.ifws).join(), anchor];
    };
    expect(windowsAfter({ type: 521 })).toEqual(["window", "here"]);
    expect(windowsAfter({ type: 521, suppressIW: true })).toEqual(["", undefined]);
    expect(windowsAfter({ type: 111 })).toEqual(["", undefined]);
  });

  it("loads the whole layout again when it is grouped by all elements", () => {
    const layout = model.getLayoutDataNode("L1")!;
    const elms = ["a", "u;"].map((v) => ({ v, n: v }));
    layout.gbys = { groupbys: [{ k: "G", unit: { elms, idx: 1 } }] };
    const buffered = { tks: "grid", events: { one: { eid: "a" } } };
    for (const event of [{ eid: "a", tks: "grid" }, buffered]) {
      model.slice(event);
      expect(sent!.extras).toMatchObject({ params: { disablePU: true }, style: { params: { treesToRender: 3 } } });
      sent!.callback.success!({ ...sampleAnswer("new") });
      expect(told.pop()).toMatchObject({ name: "rebuildLayout", unloadCache: false, restoreIW: true });
      model.getLayoutDataNode("L1")!.gbys = layout.gbys;
    }
  });

  it.each<SelectionEvent>([{ eid: "a" }, { fid: "F" }, { unset: 1 }, { changeInclude: true }])(
    "on a dataset asks for the whole layout, which the controller takes over: %o",
    (event) => {
      const answer = { currlaykey: "L1" };
      for (const one of [
        { ...event, isUConDS: true },
        { tks: "grid", events: [{ ...event, isUConDS: true }] },
      ]) {
        model.controller = { setData: vi.fn() };
        model.slice(one);
        expect(sent!.extras).toMatchObject({ params: { disablePU: true }, style: { params: { treesToRender: 3 } } });
        sent!.callback.success!(answer);
        expect(model.controller.setData).toHaveBeenCalledExactlyOnceWith(answer, true);
      }
    },
  );

  it("keeps the choice in a selector whose data doesn't come back", () => {
    const { data } = model.getLayoutDataCache("L1")![idOf("selector")]!;
    const list = { selectedIndices: { 1: true }, items: [{ v: "x" }, { v: "u;" }] };
    const selector: any = showWidget(idOf("selector"), { node: { data }, children: [list] });
    const chosenAfter = (tks: string) => {
      data["ces"] = "untouched";
      model.slice({ eid: "b", ctlKey: "selector", tks });
      sent!.callback.success!(sampleAnswer("new"));
      return data["ces"];
    };
    expect(chosenAfter("grid")).toEqual([{ v: "b" }]);
    expect(selector.selIdx).toEqual({ 1: true });
    selector.style = "9";
    expect(chosenAfter("grid")).toEqual([{ v: "u;" }]);
    expect(chosenAfter("selector")).toBe("untouched");
  });

  it("hands data to the visualization that shows it for another unit", () => {
    model.addSDP("grid", { k: "grid", visName: "Map" });
    model.addSDP("text", { k: "text", visName: "Gone" });
    model.removeSDP("text");
    model.slice({ eid: "a", tks: "grid" });
    expect(sent!.extras.params).toEqual({ sdpKeys: '{"grid":"Map"}' });
    sent!.callback.success!(sampleAnswer("new"));
    expect(told.at(-1)).toMatchObject({ name: "secondaryDataSliced", key: "grid", data: { value: "new" } });
  });
});

describe("a panel", () => {
  const select = (panel: string, ...more: boolean[]) => {
    const batch = newBatch();
    model.selectPanelDeferred(batch, "stack", panel, 1, ...more);
    batch.submit();
    return batch.actions[0];
  };
  const selected = () => model.getLayoutUnitDefn("stack")!.selKey;

  it("is loaded when it is selected for the first time", () => {
    const clearDirtyChild = vi.fn();
    showWidget(idOf("stack", 0), { clearDirtyChild });
    expect(select("p2")).toEqual({ act: "panel", panel: "p2", nodes: "p2", both: true, progress: true });
    expect(selected()).toBeUndefined();
    sent!.callback.success!({
      ...sampleAnswer("new"),
      defn: { layouts: [{ k: "L1", units: { p2: { t: 9, n: "Two" } } }] },
    });
    expect(selected()).toBe("p2");
    // The layout may be built anew from what the page holds.
    expect(model.getLayoutDataCache("L1")![idOf("stack")]!.data["selKey"]).toBe("p2");
    expect(model.getLayoutUnitDefn("p2")).toMatchObject({ l: true, n: "Two" });
    expect(clearDirtyChild).toHaveBeenCalledWith("p2");
    expect(select("unknown")).toBeUndefined();
  });

  it("asks for no more than what is out of date when it was loaded before", () => {
    expect(select("p1", false, true)).toBeUndefined();
    expect(selected()).toBe("p1");
    model.getLayoutUnitDefn("stack")!.selKey = "p2";
    expect(select("p1")).toMatchObject({ nodes: undefined, both: false, progress: false });
    sent!.callback.success!({});
    expect(selected()).toBe("p1");
    const widget = showWidget(idOf("inner"), { setDirty: vi.fn() });
    model.getLayoutUnitDefn("p1")!.dirtyKeys = { inner: true, text: true };
    expect(select("p1", true)).toMatchObject({ nodes: "inner,text", both: true, progress: false });
    sent!.callback.success!(sampleAnswer("new"));
    expect(widget.setDirty).toHaveBeenCalledWith(false);
    // Some servers name its units alone.
    model.getLayoutUnitDefn("p1")!.dirtyKeys = { p1: true };
    select("p1");
    sent!.callback.success!({ ...sampleAnswer("new"), pukeys: "inner" });
    expect(select("p1")).toMatchObject({ nodes: undefined });
  });

  it("is asked for again when the layout has come anew meanwhile", () => {
    select("p2");
    const { success } = sent!.callback;
    model.replaceLayout("L1", { ...sampleAnswer("turned"), defn: sampleDefinition() });
    sent = undefined;
    success!(sampleAnswer("new"));
    expect([selected(), sent!.actions]).toMatchObject([undefined, [{ act: "panel", panel: "p2" }]]);
  });

  it("asks for charts and for units without a widget as for all others", () => {
    const kept = () => model.getLayoutUnitDefn("p1")!.dirtyKeys;
    for (const widget of [{ k: "inner" }, undefined]) {
      delete all[idOf("inner")];
      if (widget) showWidget(idOf("inner"), widget);
      model.slice({ eid: "a", tks: joined("grid", "inner") });
      const answer = sampleAnswer("new");
      answer.data!.layouts![0]!.sections![0]!.subsections![0]!.objects!.splice(2, 1);
      sent!.callback.success!(answer);
      expect(kept()).toEqual({ inner: true });
      expect(select("p1")).toMatchObject({ nodes: "inner" });
      sent!.callback.success!(sampleAnswer("new"));
      expect(kept()).toBeUndefined();
    }
  });
});

describe("a grid that fetches rows", () => {
  const memo = { blockNum: 2 };
  let grid: { id: string; dataDownloaded: any; dataDownloadErr: any };

  /** The page shows the grid alone: no current layout, and an id from the registry. */
  function fetch(id = "grid-widget"): Required<RequestCallbacks> {
    delete all[id];
    grid = showWidget(id, { dataDownloaded: vi.fn(), dataDownloadErr: vi.fn() });
    model.downloadGridData({ xtabId: id, nodeKey: "grid", memo });
    return service.downloadGridData.mock.lastCall![1];
  }

  it("gets them wherever the answer has them", () => {
    const got = () => grid.dataDownloaded.mock.lastCall;
    const expected = [expect.objectContaining({ k: "grid", data: expect.objectContaining({ value: "more" }) }), memo];
    fetch(idOf("grid")).success(sampleAnswer("more"));
    expect(got()).toEqual(expected);
    for (const currlaykey of ["L1", undefined]) {
      model = new DocModel({ defn: sampleDefinition(), data: {} });
      fetch().success({ ...sampleAnswer("more"), currlaykey });
      expect(got()).toEqual(expected);
    }
  });

  it.each<[string, (callbacks: Required<RequestCallbacks>) => void]>([
    ["times out", ({ success }) => success({ ...sampleAnswer("x"), status: 4 })],
    ["has no such grid", ({ success }) => success({ data: { layouts: [{ k: "L1", loaded: true }] } })],
    ["has no data", ({ success }) => success({})],
    ["fails", ({ failure }) => failure({ message: "no" })],
    ["is cancelled", ({ canceled }) => canceled()],
    [
      "comes after a sort",
      ({ success }) => {
        const sort = { act: "updateTemplate", keyContext: "grid", actions: [{ act: "sort" }] };
        model.choices.take([sort], "L1", () => undefined);
        success(sampleAnswer("more"));
      },
    ],
  ])("hears of it when the answer %s", (_, end) => {
    end(fetch());
    expect(grid.dataDownloaded).not.toHaveBeenCalled();
    expect(grid.dataDownloadErr).toHaveBeenCalledExactlyOnceWith(expect.any(Object), memo);
  });

  it("is followed by the other units that have changed, and by its styles", () => {
    const answer: DocumentAnswer = { ...sampleAnswer("more"), pukeys: joined("grid", "inner") };
    answer.data!.layouts![0]!.xtabStyles = "css";
    fetch(idOf("grid")).success(answer);
    expect(told).toMatchObject([{ key: "L1", updatedStyles: "css" }, { ids: { def: { inner: true } } }]);
    expect(told[1].ids.def).toEqual({ inner: true });
  });

  it("takes the graph beside it along", () => {
    const graph = { id: `${idOf("both")}_1` };
    const parent = { getGraphWidget: () => graph, updateGraph: vi.fn() };
    showWidget(`${idOf("both")}_0`, {
      parent,
      dataDownloaded: (_: unknown, given: any) => (given.recalculating = true),
    });
    model.downloadGridData({ xtabId: `${idOf("both")}_0`, nodeKey: "both", memo: {} });
    service.downloadGridData.mock.lastCall![1].success(sampleAnswer("new"));
    expect(parent.updateGraph).toHaveBeenCalledWith(expect.objectContaining({ id: graph.id }));
  });
});

it("updates a unit that was resized, without the document's view", () => {
  const widget = showWidget(idOf("grid"), { update: vi.fn() });
  model.loadPartialData(sampleAnswer("new").data, "grid");
  expect(widget.update).toHaveBeenCalledWith(model.getLayoutDataCache("L1")![widget.id]);
  expect(told).toEqual([]);
});

describe("the document viewer", () => {
  beforeEach(() => make(ViewerDocModel));

  it("goes to the layout or panel that a selection leads to", () => {
    const view = {
      _layouts: [{ k: "L1" }],
      showLayout: vi.fn(() => false),
      showPanel: vi.fn(),
      loadDocLayout: vi.fn(),
    };
    model.controller = { view };
    const event = {
      ct: 6,
      isNavigation: true,
      layoutKey: "L1",
      panelKey: "p1",
      cgb: ["grid"],
      selections: { hasElements: 1 },
    };
    model.slice(event);
    expect((model as ViewerDocModel).hasUnitSelector).toBe(true);
    expect(view.showPanel.mock.calls[0]!.slice(0, 2)).toEqual(["p1", "L1"]);
    expect(sent!.extras.style).toEqual({ params: { treesToRender: 3 } });
    sent!.callback.success!(sampleAnswer("new"));
    expect(told[0].ids.def).toEqual({ grid: true });
    model.slice({ ...event, layoutKey: "L9" });
    expect(view.loadDocLayout.mock.calls[0]![0]).toEqual({ layoutKey: "L9", panelKey: "p1" });
  });
});
