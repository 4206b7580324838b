import { beforeEach, describe, expect, it, vi } from "vitest";
import { all } from "../core/registry";
import { zorvquib } from "../core/root";
import { page } from "../host/page";
import { DocModel } from "./DocModel";
import { joined, sampleDefinition } from "./doc/document.fixture";
import type { ManualColors } from "./document";
import { ResultSetDocumentModel } from "./ResultSetDocumentModel";
import { ViewerDocModel } from "./ViewerDocModel";

const service = {
  submitUpdates: vi.fn(),
  saveRW: vi.fn(),
  execute: vi.fn(),
  answerPrompts: vi.fn(),
  linkToObject: vi.fn(),
  sendTransactionActions: vi.fn(),
  getPrompts: vi.fn(() => ({ isPrompts: true, destroy() {} })),
};

beforeEach(() => {
  page.zorvApp = { modelFactory: { newDataService: () => service }, handleError: vi.fn(), name: "servlet/app" };
  page.zorvConfig = {};
  vi.clearAllMocks();
});

const make = (members: object = {}, Model: typeof DocModel = DocModel) =>
  new Model({ defn: sampleDefinition(), data: {}, currlaykey: "L1", ...members });

describe("colours of element combinations", () => {
  /** Ends what earlier tests have handed out. */
  const startAnew = (model: DocModel) => model.getUpdateThemePaletteCallback().success!({ plt: model.plt });

  it("come from the palette in order, and stay", () => {
    const model = make({ plt: { colors: [10, 20] } });
    startAnew(model);
    const color = (levels: unknown[], elements: string[]) => model.getColorBy(levels, elements).color;
    expect([color(["A"], ["1"]), color(["A"], ["2"]), color(["A"], ["3"]), color(["A"], ["2"])]).toEqual([
      10, 20, 10, 20,
    ]);
    expect([color(["B", 5], ["x", "y"]), color([5, "B"], ["y", "x"]), color(["B", 5], ["y", "x"])]).toEqual([
      10, 10, 20,
    ]);
    model.plt!.colors = [30];
    expect(["4", "5"].map((element) => model.getColorBy(["A"], [element]).color)).toEqual([30, 30]);
    // The next document of the page goes on with them, whatever its palette.
    expect(make().getColorBy(["A"], ["2"]).color).toBe(20);
    expect(make().getColorBy(["C"], ["1"]).color).toBe(0xb4771f);
    expect(make({}, ViewerDocModel).getColorBy(["A"], ["2"]).color).toBe(0xb4771f);
  });

  it("give way to those given by hand", () => {
    const item = (did: string, ei: string) => ({ at: { did }, ei });
    const epm: ManualColors[] = [
      { epmv: [{ k: { chn: [item("B", "2"), item("A", "1")] }, v: { vv: '{"color":7}' } }] },
      { epmv: [{ k: { chn: [{ emt: 2, mt: { did: "M" } }] }, v: { vv: '{"color":8}' } }] },
    ];
    const model = make({ defn: { epm } });
    expect(model.getColorBy(["A", "B"], ["1", "2"])).toEqual({ color: 7, isManual: true });
    expect(model.getColorBy([-1], ["M"])).toEqual({ color: 8, isManual: true });
    const unreadable = [
      { k: { chn: [{ emt: 2, ei: "E" }] }, v: { vv: '{"color":9}' } },
      { k: { chn: [item("A", "1")] } },
      { k: { chn: [item("A", "2")] }, v: { vv: "#ff0000" } },
    ];
    const other = make({ defn: { epm: [{ epmv: unreadable }, ...epm] } });
    expect(other.getColorBy([-1], ["M"])).toEqual({ color: 8, isManual: true });
    expect(["1", "2"].map((element) => other.getColorBy(["A"], [element]).isManual)).toEqual([false, false]);
    const changed = vi.fn();
    model.attachEventListener("colorMapChanged", undefined, changed);
    model.getUpdateColorMapCallback().success!({});
    expect(changed).toHaveBeenCalledOnce();
    expect(model.getColorBy([-1], ["M"]).isManual).toBe(false);
  });
});

describe("a link", () => {
  const linkOf = (model: DocModel, url: string): Record<string, unknown> => {
    model.controller = { onLink: vi.fn() };
    model.executeLink(url, "_blank");
    return model.controller.onLink.mock.calls[0][1];
  };

  it.each([
    ["servlet/app?prevMsgID=0&a=1", "servlet/app?prevMsgID=M$&&a=1", true],
    ["servlet/app?a=1&prevMsgID=0", "servlet/app?a=1&prevMsgID=M$&", true],
    ["servlet/app?prevMsgID=01", "servlet/app?prevMsgID=01", true],
    ["https://else.where/?prevMsgID=0", "https://else.where/?prevMsgID=M$&", false],
  ])("carries the document's message id: %s", (url, expected, submitAsPost) => {
    expect(linkOf(make({ mid: "M$&" }), url)).toEqual({
      url: expected,
      target: "_blank",
      src: undefined,
      submitAsPost,
    });
  });

  it("of the viewer also names its origin and the session", () => {
    page.zorvApp.servletState = "a b";
    const address = (url: string) => linkOf(make({ mid: "M" }, ViewerDocModel), url)["url"];
    expect(address("servlet/app?originMessageID=A1&b=2")).toBe("servlet/app?originMessageID=M&b=2&servlet/app=a%20b");
    expect(address("servlet/app")).toBe("servlet/app?servlet/app=a%20b");
    expect(address("?servlet/app=1")).toBe("?servlet/app=1");
    expect(address("https://else.where/")).toBe("https://else.where/");
  });
});

describe("changes of formats", () => {
  it.each([
    ["a visualization", { k: "v", defn: { t: 115 } }, { unitType: 521, partialRetrieval: { nodes: ["v"] } }],
    ["a unit without a type", { k: "u" }, { unitType: 1 }],
    [
      "a selector",
      { k: "s", defn: { t: "111", ck: joined("a", "node", "c") } },
      { keyContext: joined("a", "node", "c"), partialRetrieval: { nodes: ["node"] } },
    ],
    [
      "a field",
      { k: "f", defn: { t: 106, fgk: "group" } },
      {
        fieldKey: "f",
        nodeKey: "group",
        keyContext: joined("106", "group", "f"),
        partialRetrieval: { nodes: ["group"] },
      },
    ],
  ])("name %s as the server knows it", (_, unit, expected) => {
    const action = make().getUnitFormatAction(unit);
    expect(action).toMatchObject({ act: "format", unitKey: unit.k, formatType: 1, format: {}, ...expected });
  });

  it("take sizes in inches", () => {
    const model = make({ dpi: 48 });
    model.getCurrentLayoutDef()!.zf = 2;
    const action = model.getDimensionAndPositionAction({ k: "u" }, { x: "96px", w: 48 }, true);
    expect(action.format).toEqual({
      FormattingPosition: { Left: "1", Top: "0" },
      FormattingSize: { Height: "0", Width: "0.5" },
    });
    expect(action).not.toHaveProperty("partialRetrieval");
  });
});

it("saves properties, as a command when they can be undone", () => {
  const model = make();
  const props = { RWDocumentProperties: { a: 1, b: true } };
  const action = { act: "setDocumentProperties", props: { RWDocumentProperties: { a: "1", b: "true" } } };
  model.saveDocProps(props);
  expect(service.submitUpdates).toHaveBeenCalledWith(
    action,
    {},
    { params: { suppressData: true }, preserveUndo: true },
  );
  const submit = vi.fn();
  model.controller = { cmdMgr: { execute: (command: any) => command.execute.call({ submit, ...command }) } };
  model.saveDocProps(props, { info: 1 }, true);
  expect(submit).toHaveBeenCalledWith([action], {}, undefined);
  expect(service.submitUpdates).toHaveBeenCalledOnce();
});

it("shows the failure of a transaction that nobody else waits for", () => {
  make().sendTransactionActions("ck", 8);
  const [request, { failure }] = service.sendTransactionActions.mock.lastCall!;
  failure({ message: "no" });
  expect(request).toMatchObject({ keyContext: "ck", actions: 8 });
  expect(page.zorvApp.handleError).toHaveBeenCalledWith({ message: "no" });
});

it("lists the units of its datasets", () => {
  const tables = [{ att: [{ did: "t" }] }];
  const datasets = {
    d1: { name: "One", att: [{ did: "a", n: "A", um: 1, x: 1 }], mx: [{ did: "m", n: "M", ndetype: 3 }], tables },
    d2: { name: "Two", att: [{ did: "b", de: true }] },
  };
  const ids = (...args: Parameters<DocModel["getDatasetUnits"]>) =>
    make({ datasets })
      .getDatasetUnits(...args)
      .map(({ did }) => did)
      .join();
  expect(ids(["mx", "att"])).toBe("m,a,b");
  expect(ids(["att"], ({ n }) => n)).toBe("a");
  expect(ids(["att"], null, "d1", 0)).toBe("t");
  const [unit] = make({ datasets }).getDatasetUnits(["att"]);
  expect(unit).toEqual({ did: "a", n: "A", ds: "One", dsId: "d1", dm: true, da: false, de: false });
  expect(make({ datasets }, ViewerDocModel).getDatasetUnits(["mx"])[0]).toMatchObject({ ndetype: 3 });
});

describe("callbacks of the host", () => {
  const memo = { target: "there", memo: { method: "m", index: "i" } };

  it("reach the callback set that a memo names", () => {
    const success = vi.fn();
    const model = make({ callbacks: { m: { i: { success, other: success } } } });
    const { target, memo } = model.getCallbackMemo("m", "i");
    expect(target).toBe(`zorvquib.all["${model.id}"].receiveCallback`);
    model.receiveCallback("success", memo, 1);
    model.receiveCallback("other", memo, 2);
    model.receiveCallback("success", { method: "constructor", index: "call" }, 3);
    expect(success).toHaveBeenCalledExactlyOnceWith(1);
    model.removeCallback("m", "i");
    expect(model.callbacks).toEqual({});
    const set = { method: "slice" };
    expect(model.newCallback(set)).toBe(set);
    expect(model.getCallback("slice")).toBeUndefined();
  });

  it("tell it how a request went, before the sender hears of it", () => {
    const log: unknown[][] = [];
    const host = page as any;
    const bridge = host.zorvMobileApp;
    host.zorvMobileApp = { sendCallback: (...args: unknown[]) => log.push(args) };
    page.zorvApp.serverRequest = vi.fn();
    const model = make();
    model.anonymous({ taskId: "t" }, { failure: () => log.push(["own"]) }, null, memo);
    const callbacks = vi.mocked(page.zorvApp.serverRequest).mock.calls[0]![1] as any;
    callbacks.failure({ code: 1 });
    callbacks.complete();
    host.zorvMobileApp = bridge;
    const named = JSON.stringify(memo.memo);
    expect(log).toEqual([["failure", "there", named, '{"code":1}'], ["own"], ["complete", "there", named]]);
    model.isCallbackReceiver = true;
    model.anonymous({ taskId: "t" }, {}, null, memo);
    expect(page.zorvApp.serverRequest).toHaveBeenCalledOnce();
  });
});

describe("the document viewer's model", () => {
  it("knows the layers of maps", () => {
    const model = make({}, ViewerDocModel) as ViewerDocModel;
    for (const key of ["a", "b", "a"]) model.updatePrimaryScdpMap("map", key, true);
    model.updatePrimaryScdpMap("map", "c", false);
    model.updatePrimaryScdpMap("none", "c", false);
    expect(page.zorvApp.primaryScdpMap).toEqual({ map: ["a", "b"] });
    expect([model.isMapLayerNode("b"), model.isMapLayerNode("c")]).toEqual([true, false]);
    model.defn!.layouts![1]!.units!["grid"] = { t: 521 };
    expect(model.getLayoutKeyByUnitKey("grid")).toBe("L1");
    model.syncLayerDefn("map", ["grid"], true);
    expect([model.getLayoutKeyByUnitKey("grid"), model.isMapLayerNode("b")]).toEqual(["L2", false]);
    expect(model.getDeleteMapLayersActions(["grid", "x"])).toMatchObject([{ unitType: 521 }, { unitType: 522 }]);
  });

  it("describes what makes and removes a map's layers, with the help of an authoring client", () => {
    const cleared = { act: "cleared" };
    const model: any = make({}, ViewerDocModel);
    Object.assign(model, {
      getPanel: () => ({ k: "P" }),
      getCopyEmptyTemplateAction: (key: string, panelKey: string) => ({ act: "copy", key, panelKey }),
      getUnitChangeVizAction: (...[, , { k }, options, format]: any[]) => ({ act: "change", k, options, format }),
      clearVisAsFilterActionForMapLayer: (_host: unknown, layer: string) => (layer === "b" ? cleared : undefined),
    });
    const map = {
      k: "map",
      defn: { t: 115, tt: 2 },
      getSdpKeyArr: () => ["a"],
      isPrimaryKey: (key: string) => key === "a",
      fnGetWidget: (key: string) => key,
    };
    const actions: any[] = [];
    const key = model.addMapLayerActions(map, actions, 7, "Towns");
    const keysOf = ({ format }: any) => format.FormattingWidget.SecondaryDataProviders;
    expect(actions.map(({ act }) => act)).toEqual([
      "copy",
      "updateTemplate",
      "change",
      "changeGridDisplayMode",
      "format",
    ]);
    expect(actions[0]).toMatchObject({ key, panelKey: "P" });
    expect(actions[1].actions[0]).toMatchObject({ act: "createDefaultDropZones", nodeKey: key, treeType: 2 });
    expect(actions[2]).toMatchObject({ k: key, options: 7, format: { FormattingAppearance: { Name: "Towns" } } });
    expect(keysOf(actions[4])).toBe(`a,${key}`);
    expect(model.getExtraActionsForChangeMapViz(map, [], [cleared])).toEqual([cleared]);
    const removal = model.getExtraActionsForChangeMapViz(map, ["a", "b", "c"], []);
    expect(removal.map(({ act, unitKey }: any) => unitKey ?? act)).toEqual(["cleared", "a", "b", "c", "map"]);
    expect([keysOf(removal.at(-1)), page.zorvApp.primaryScdpMap!.map]).toEqual(["", []]);
  });

  it("gives units identifiers that are unique beyond the document, when it shall", () => {
    const model = make({}, ViewerDocModel);
    page.zorvApp.features = { "guid-as-node-identifier": true };
    expect(model.getNextKey()).toMatch(/^W[0-9A-F]{32}$/);
    page.zorvApp.features = {};
    expect(model.getNextKey()).toBe("W0");
  });

  it("takes over a panel whose units have changed", () => {
    const tree = { k: "L1", panels: [{ k: "p1", wid: 1, objects: [{ k: "grid" }, { k: "text" }] }] };
    const model = make({ data: { layouts: [tree] } }, ViewerDocModel);
    const keys = () => model.getChildren(model.getChildren(tree)[0]).map(({ k, data }) => `${k}${data["v"] ?? ""}`);
    keys();
    const held = { k: "p1", wid: 1, objects: [{ k: "text", v: 2 }] };
    model.getLayoutDataCache("L1")![model.getWidgetId(held)]!.data = held;
    expect(model.getChildren(tree)[0]!.data.objects).toEqual([{ k: "grid" }, { k: "text", v: 2 }]);
    expect(held.objects).toHaveLength(2);
  });
});

describe("a document that is executed", () => {
  const answer = (n: string) => ({
    n,
    id: "not the model's",
    defn: sampleDefinition(),
    data: { layouts: [{ k: "L1", n }] },
  });

  it("takes everything from the answer, before the caller hears of it", () => {
    const model = new ResultSetDocumentModel();
    const { id } = model;
    const seen: unknown[] = [];
    model.execute(
      { did: "D", t: 55, forceExec: true },
      { success: () => seen.push(model.n, model.prompts.host === model) },
    );
    const [request, callbacks] = service.execute.mock.lastCall!;
    expect(request).toMatchObject({ tzlId: "D", objType: 55, freshExec: true, doNotUpdateCaches: true });
    callbacks.success(answer("First"));
    expect(seen).toEqual(["First", true]);
    expect(model.id).toBe(id);
    expect(model.getLayoutUnitDefn("grid", "L1")).toBeDefined();
    const shown = () => model.getChildren()[0]!.data["n"];
    model.currlaykey = "L1";
    expect(shown()).toBe("First");
    const living = Object.keys(all).length;
    model.answerPrompts();
    service.answerPrompts.mock.lastCall![1].success(answer("Second"));
    expect([shown(), !!model.getLayoutUnitDefn("grid", "L1")]).toEqual(["Second", true]);
    // It may answer anew every few seconds.
    expect(Object.keys(all).length).toBe(living);
  });

  it("has the group-by elements of a link while its answer is handed over", () => {
    const model = new ResultSetDocumentModel();
    const seen: unknown[] = [];
    model.linkToObject({ groupByElements: ["e"] }, { success: () => seen.push(model.gbElements) });
    service.linkToObject.mock.lastCall![1].success(answer("Linked"));
    expect([seen, model.gbElements, model.n]).toEqual([[["e"]], undefined, "Linked"]);
  });

  it("opens without a request when it is here already", () => {
    const model = new ResultSetDocumentModel();
    const success = vi.fn();
    model.open({}, { success });
    model.open({ data: { n: "Here" } }, { success });
    expect(success.mock.calls).toEqual([[model], [model]]);
    expect(model.n).toBe("Here");
  });

  it("is no longer that of a waiting transaction when it was executed anew", () => {
    const model = new ResultSetDocumentModel();
    model.open({ data: { txrcd: { pending: true, timestamp: 1 } } });
    model.execute({ did: "D" });
    service.execute.mock.lastCall![1].success(answer("Anew"));
    expect(model.txrcd).toBeUndefined();
  });
});

it("a document is told as saved only when it is", () => {
  const alert = vi.spyOn(zorvquib, "alert").mockReturnValue(undefined);
  const shown = vi.spyOn(window, "alert").mockReturnValue();
  make().saveRW("Sales");
  const [, { success }] = service.saveRW.mock.lastCall!;
  success({ status: 4 });
  expect([alert.mock.calls, shown.mock.calls.length]).toEqual([[], 1]);
  success({ n: "Sales" });
  expect(alert.mock.lastCall).toEqual(["[Document Saved]: Sales"]);
});
