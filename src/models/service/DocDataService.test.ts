import { beforeEach, describe, expect, it, test, vi } from "vitest";
import { holdRequests } from "../../../simulator/serverApp.fixture";
import { publisher } from "../../core/publisher";
import { xhr } from "../../host/web/QueuedXHR";
import { DocModel } from "../DocModel";
import { XtabDataService } from "../reports/XtabDataService";
import { DocDataService } from "./DocDataService";
import { ElementDataService } from "./ElementDataService";

const page = globalThis as any;
let { app, underWay, answer } = {} as ReturnType<typeof holdRequests>;
let service: DocDataService;

const joined = (...keys: string[]) => keys.join("\u001E");
const KEY_CONTEXT = joined("L1", "NODE", "CONTROL");

beforeEach(() => {
  const host = "https://server/mobile/servlet/";
  const configuration = { getHostUrlByProject: () => host, getTaskUrlByProject: () => `${host}taskProc` };
  ({ app, underWay, answer } = holdRequests({
    getConfiguration: () => configuration,
    getSessionState: () => "session 1",
  }));
  const model = new DocModel({ defn: { layouts: [{ k: "L1", dzf: "2" }] }, currlaykey: "L1" });
  service = new DocDataService({ model, rwb: "STATE", msgId: "M", cbKey: "CB" });
});

const task = () => underWay.at(-1)!.params;
const sent = () => JSON.parse(task().params);

describe("changes", () => {
  it("of a selector refresh its targets, only itself, or everything", () => {
    const event = { ck: KEY_CONTEXT, ctlKey: "C1\u001FC2", eid: "h1&amp;2;A", isDocVis: 1 };
    const action = service.getSelectorElementsAction(event);
    const partialUpdate = { selectors: ["C1", "C2"] };
    expect(action).toEqual({
      act: "setSelectorElements",
      keyContext: KEY_CONTEXT,
      ctlKey: "C1\u001FC2",
      elemList: "h1&2;A",
      isVisualization: true,
      partialUpdate,
    });
    const own = service.getSelectorElementsAction({ ...event, ignoreTargetData: true });
    expect([own.partialRetrieval.nodes, own.partialUpdate]).toEqual([["NODE"], undefined]);
    const whole = service.getSelectorElementsAction({ ...event, disablePU: true, include: 0 });
    expect(whole).toMatchObject({ usePartialUpdate: "0", include: false });
    expect([whole.partialRetrieval, whole.partialUpdate]).toEqual([undefined, undefined]);
  });

  it("by a touch on a graph name the point as the server drew it", () => {
    const graph = service.getGraphSelectionAction("N", joined("A", "B"), 1, 101, 50);
    expect(graph).toMatchObject({ x: 51, y: 25, partialUpdate: { selectors: ["A", "B"] } });
  });

  it("that move selectors away make one section for them, again when it failed", () => {
    const move = () => {
      const update = service.newUpdateWithoutCmd();
      service.addMoveControlAction(update, "S1", DocDataService.UNDO_KEY);
      service.addMoveControlAction(update, "S2", DocDataService.UNDO_KEY);
      update.submit();
      return sent().actions.map(({ act, nodeKey, toKey }: any) => `${act} ${nodeKey ?? toKey}`);
    };
    expect(move()).toEqual(["addUndoSection W0", "moveUnit W0", "moveUnit W0"]);
    answer({}, false);
    expect(move()).toEqual(["addUndoSection W2", "moveUnit W2", "moveUnit W2"]);
    expect(move()).toEqual(["moveUnit W2", "moveUnit W2"]);
  });

  it("of a selector's targets refresh the units given and its own", () => {
    const { partialRetrieval, partialUpdate, isUC } = service.getAddCtrlTargetAction(KEY_CONTEXT, "T", ["A"]);
    expect([partialRetrieval, partialUpdate, isUC]).toEqual([
      { nodes: ["A", "NODE"] },
      { selectors: ["CONTROL"] },
      true,
    ]);
    const own = service.getAddCtrlTargetAction(KEY_CONTEXT, "T", ["A"], true, true, true);
    expect(own).toEqual({
      act: "addControlTarget",
      keyContext: KEY_CONTEXT,
      tgtKey: "T",
      isUC: false,
      partialRetrieval: { nodes: ["NODE"] },
    });
  });

  it("of the layout take along what the caller wants of it, and may wait for other changes", () => {
    const wishes = { groupByIDs: "A\u001F12\u001FE", reload: true };
    service.loadDocLayout({ layoutKey: "L2", panelKey: "P", ...wishes });
    expect(sent()).toMatchObject({
      actions: [{ act: "setCurrentLayout", unitKey: "L2", panelUnitKey: "P", ...wishes }],
      style: { params: { treesToRender: 3 } },
    });
    const update = service.newUpdateWithoutCmd();
    service.setCurrentDocLayout("L2", {}, update);
    expect([update.extras.config!.silent, underWay.length]).toEqual([true, 1]);
    answer();
    service.setCurrentDocLayout("L2");
    expect(underWay[0]!.config.silent).toBe(false);
  });

  it("of the layout without a network are told once there is one, until the server has heard it", () => {
    vi.stubGlobal("zorvMobileApp", { isOnline: () => false, getOrientation: () => 2, clearWebViewCache() {} });
    service.setCurrentDocLayout("L2");
    expect(underWay.at(-1)!.config.silent).toBe(true);
    vi.unstubAllGlobals();
    const { NO_SRC, CONNECTIVITY_CHANGED_EVENT } = publisher;
    const connect = () => publisher.publish(NO_SRC, CONNECTIVITY_CHANGED_EVENT, true);
    connect();
    connect();
    expect([sent().actions, underWay.length]).toEqual([[{ act: "setCurrentLayout", unitKey: "L1" }], 2]);
    answer();
    answer({ message: "No" }, false);
    connect();
    answer();
    connect();
    expect([app.errors, underWay]).toEqual([[], []]);
  });

  it("lead the server to the layout and the panels of the page when it may be elsewhere", () => {
    const acts = () => sent().actions.map(({ act, unitKey }: any) => `${act} ${unitKey ?? ""}`.trim());
    const model = service.model as DocModel;
    model.data = {
      layouts: [{ k: "L1", loaded: true, objects: [{ k: "stack", panels: [{ k: "P1" }, { k: "P2" }] }] }],
    };
    model.defn!.layouts![0]!.units = { stack: { t: 8, selKey: "P1" } };
    service.setCurrentDocLayout("L1");
    answer({ message: "No" }, false);
    service.submitUpdates({ act: "setCurrentPanel", unitKey: "P2" }, {});
    expect(acts()).toEqual(["setCurrentLayout L1", "setCurrentPanel P2"]);
    app.serverProxy!.cancelRequests();
    underWay.length = 0;
    service.submitUpdates({ act: "choose" }, {});
    expect(acts()).toEqual(["setCurrentLayout L1", "setCurrentPanel P1", "choose"]);
    answer();
    service.submitUpdates({ act: "choose" }, {});
    expect(acts()).toEqual(["choose"]);
  });

  it("of a grid name its node", () => {
    service.pivot({ act: "pivot", nodeKey: "N", unitId: "U", unitType: 12, axis: 1, unitPos: 2 });
    const move = { act: "pivot", unitId: "U", unitType: 12, axis: 1, unitPos: 2 };
    expect(sent()).toMatchObject({
      actions: [{ act: "updateTemplate", keyContext: "N", actions: [move] }],
      partialRetrieval: { nodes: ["N"], filters: { N: { data: "", defn: "" } } },
    });
    service.downloadGridData({ nodeKey: "N", rowPosition: 51, maxRows: 50, memo: { blockNum: 1 } });
    expect(sent().actions).toEqual([
      { act: "gridIncrementalFetch", nodeKey: "N", rowPosition: 51, maxRows: 50, rowMode: 1 },
    ]);
    expect(underWay[1]!.config.silent).toBe(true);
    service.setGridDisplayMode("N", 2);
    expect(task().suppressData).toBe(true);
  });

  it("by the metric editor name a new metric by a placeholder", () => {
    const submitted = vi.fn();
    const model = {
      getAddTemplateUnitAction: (unit: object, _dataset: string, _axis: number, position: number) => ({
        act: "addUnit",
        ...unit,
        position,
      }),
      getRemoveTemplateUnitAction: ({ did }: { did: string }) => ({ act: "removeUnit", did }),
    };
    service.model.controller = { submitUndoRedoUpdates: submitted, _getXtabCallback: () => ({}) };
    service.model["getDatasetsUpdateCallback"] = () => ({});
    const record = { nodeKey: "N", dsid: "D", zoneid: 1, idx: 2, host: { model } };
    const result = { tokenStreamXML: "<t/>", alias: "Margin" };
    service.getAddNewDerivedMetricToXtabSubmitFunc(record)(result);
    const [[added, template]] = submitted.mock.calls[0]!;
    expect(added).toMatchObject({ formula: "<t/>", isTokenStream: true, name: "Margin", newObjectIds: ["$GUID_135"] });
    expect(template.actions).toMatchObject([
      { act: "addUnit", did: "$GUID_135", position: 3 },
      { act: "renameUnit", id: "$GUID_135", name: "Margin" },
    ]);
    service.getAddNewDerivedMetricToXtabSubmitFunc({ ...record, replace: { did: "X", t: 4 } })(result);
    const [, removal, replacement] = submitted.mock.calls[1]![0];
    expect([removal.actions[0].did, replacement.actions[0].position]).toEqual(["X", 2]);
  });
});

test.each<[name: string, send: () => void, params: object, config?: object]>([
  [
    "refresh",
    () => service.refresh({ useRefreshProgress: true, fresh: true }),
    { taskId: "docRefresh", rwb: "STATE", rePrompt: false, fresh: true, regenerate: false },
    { useRefreshProgress: true, progressStateText: [expect.stringContaining("Refreshing data. Please wait.")] },
  ],
  [
    "browseElements",
    () => service.browseElements({ blockBegin: 31 }),
    { taskId: "browseElements", styleName: "QuibAttributeStyle", blockBegin: 31, blockCount: 30 },
  ],
  [
    "resetSelections",
    () => service.resetSelections(undefined, true),
    { taskId: "resetSelections", rwb: "STATE", unitKeyContext: "", usePartDisplay: "0", treesToRender: 3 },
  ],
  ["getUserDICubeInfo", () => service.getUserDICubeInfo(["A", "B"]), { taskId: "getUserDICubeInfo", cubeIds: "A,B" }],
  [
    "setDocSelectorTexts",
    () => service.setDocSelectorTexts("U", "T", "C", undefined, null, 5, true, 0),
    {
      taskId: "androidSetDocSelectorElements",
      rwb: "STATE",
      unitKeyContext: "U",
      ctlTexts: "T",
      ctlKey: "C",
      usePartDisplay: 0,
    },
  ],
  [
    "retrieveServerJson",
    () => service.retrieveServerJson({ nodes: ["N"] }, null, { params: { styleName: "S" }, preserveUndo: true }),
    {
      taskId: "getServerJSONResults",
      styleName: "S",
      compress: 1,
      rwb: "STATE",
      messageID: "M",
      stateID: -1,
      params: '{"partialRetrieval":["N"]}',
      treesToRender: 2,
    },
    { preserveUndo: true, showProgress: true },
  ],
])("the task of %s", (_name, send, params, config = {}) => {
  send();
  expect({ ...task() }).toEqual({ ...params, zoomFactor: 1 });
  expect(underWay[0]!.config).toMatchObject(config);
});

test("elements are fetched without the document's state", () => {
  const browse = { attributeID: "A", silent: true };
  ElementDataService.getElements(browse, null, "P");
  expect(task()).toEqual({ taskId: "browseElements", ...browse });
  expect(underWay[0]!.config).toMatchObject({ showWait: true, hideWait: true, silent: true });
  expect(browse).toEqual({ attributeID: "A", silent: true });
});

test("a picture goes up while the page goes on", () => {
  const upload = vi.spyOn(xhr, "upload").mockImplementation(() => {});
  page.zorvConfig = { taskURL: "taskProc" };
  service.uploadImageToServer({ imageName: "my photo.png", imageData: "AAAA" });
  const [method, address, , params, , config] = upload.mock.calls[0]!;
  expect([method, address, config]).toEqual(["POST", "taskProc", { async: true }]);
  expect(params).toMatchObject({ taskId: "importImage", imageName: "my%20photo.png", imageData: "AAAA", msgID: "M" });
  delete page.zorvConfig;
});

describe("the picture of a graph", () => {
  const graph = { k: "N", sid: "2", w: "300px", h: "200" };
  const asked = {
    taskId: "getRWGraphImage",
    imgType: 4,
    messageID: "M",
    nodeKey: "N",
    sliceID: 2,
    width: 300,
    height: 200,
  };

  it("comes from the phone app after the current event, unless the document is closed", () => {
    vi.useFakeTimers();
    Object.assign(app, { useBinaryFormat: true, onMobileDevice: () => true });
    const success = vi.fn();
    service.getRWGraphImage(graph, { success });
    expect(underWay).toEqual([]);
    vi.advanceTimersByTime(0);
    expect(task()).toMatchObject({ ...asked, taskEnv: "xhr" });
    answer("file:///graph.png");
    expect(success.mock.calls[0]![0]).toBe("file:///graph.png");
    service.getRWGraphImage(graph);
    service.destroy();
    vi.advanceTimersByTime(0);
    expect(underWay).toEqual([]);
  });

  it("comes as text, or as the address to load it from", () => {
    const success = vi.fn();
    service.getRWGraphImage({ ...graph, encodeImage: true }, { success });
    expect(task()).toMatchObject({ ...asked, taskContentEncoding: "base64" });
    answer("AAAA");
    service.getRWGraphImage(graph, { success });
    const [[picture], [address]] = success.mock.calls;
    expect(picture).toBe("data:image/png;base64,AAAA");
    expect(address).toMatch(
      /^https:\/\/server\/mobile\/servlet\/taskProc\?taskId=getRWGraphImage&taskEnv=xhr&.*height=200&__ts__=\d+&sessionState=session%201$/,
    );
  });
});

describe("pictures", () => {
  const host = "https://server/mobile/servlet/";

  it("of a document have the server's address before theirs, or the phone app's own copy", () => {
    expect([service.getImage("a b.png"), service.getImage("http://x/a.png")]).toEqual([
      `${host}a b.png`,
      "http://x/a.png",
    ]);
    app.useBinaryFormat = true;
    page.zorvMobileApp = { getImage: (address: string) => `copy of ${address}` };
    expect(service.getImage("a.png")).toBe(`copy of ${host}a.png`);
    expect(service.getImage(undefined)).toBe("");
  });

  test.each([
    ["images\\a b.png", "images/a%20b.png"],
    ["a%20b.png", "a%20b.png"],
    ["a.png?x=1&amp;y=&quot;2&quot;", "a.png?x=1&y=%222%22"],
    ["100% done.png", "100%25%20done.png"],
  ])("of a report may be written as %s", (written, address) => {
    expect(new XtabDataService({}).getImage(written)).toBe(host + address);
  });
});
