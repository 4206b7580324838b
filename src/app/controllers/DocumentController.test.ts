import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import { Choices } from "../../models/doc/Choices";
import { ResSetLink } from "../../models/ResultSetLink";
import { ControllerFactory } from "../factories/ControllerFactory";
import { DocumentController } from "./DocumentController";

const page = globalThis as any;
const groupbys = [
  { unit: { target: { did: "Region", t: 12 }, elms: [{ v: "hNorth" }, { v: "hSouth" }], idx: 1 } },
  { unit: { target: { did: "Year", t: 12 }, elms: [{ v: "h2005" }], idx: 0 } },
];
let service: Record<"txMarkRows" | "txChangeData", ReturnType<typeof vi.fn>>;
let model: any;
let controller: DocumentController;

beforeEach(() => {
  const projects = [
    { pid: "P1", pn: "Sales", sp: 8080 },
    { pid: "P2", pn: "Sales", sp: 443 },
  ];
  page.zorvApp = {
    useBinaryFormat: true,
    getCurrentProjectId: () => "P1",
    getConfiguration: () => ({
      getServerByProjectId: () => ({ pl: projects }),
      getProjectByServerAndProjectName: (server: string) => ({ pid: `on ${server}` }),
    }),
  };
  service = { txMarkRows: vi.fn(), txChangeData: vi.fn() };
  model = {
    mid: "M1",
    currlaykey: "L1",
    data: { elems: ["x", "y", "hNorth"], layouts: [{ k: "L1", gbys: { groupbys } }] },
    choices: new Choices(),
    downloadGridData: vi.fn(),
    getDataService: () => service,
    newCallback: (callbacks: object) => callbacks,
    isAtRows: true,
    whenAtRows: (work: () => void) => work(),
    isOpen: () => true,
    calculate: vi.fn(),
  };
  controller = new ControllerFactory().newDocumentController({ model });
  expect(controller).toBeInstanceOf(DocumentController);
});

it("names the request that a link would send", () => {
  const desiredUnits = { Region: "hSouth", Year: "h2005" };
  const widget: any = { parent: { node: { data: { pbes: ["2"] } } } };
  const link = Object.assign(new ResSetLink({ dontInit: true }), { mid: "M1", srct: 2, aopam: 1 });
  const cases: [action: object, request: object | undefined][] = [
    [
      { evt: 4001, reportID: "R", reportViewMode: 1, srcMsgId: "M1", linkTarget: "", link },
      { reportID: "R", reportViewMode: 1, srcMsgId: "M1", linkAnswers: '<hl mid="M1" srct="2" aopam="1"><prms/></hl>' },
    ],
    [
      { url: "http://host/zorvWeb?evt=4001&reportID=R" },
      { reportID: "R", desiredUnits, srcMsgId: "M1", taskID: "reportExecute", styleName: "AndroidMessageResultStyle" },
    ],
    [
      { url: "Main.aspx?evt=2048001&documentID=a+b%2Bc&pageByElements=100%", src: widget },
      {
        objectID: "a b+c",
        pageByElements: "100%",
        srcMsgId: "M1",
        desiredElements: "Region\u001FhNorth\u001FYear\u001Fh2005",
        taskID: "RWExecute",
        objType: 55,
      },
    ],
    [
      { evt: 2048001, objectID: "D", srcMsgId: "M1", src: widget },
      { objectID: "D", srcMsgId: "M1", desiredElements: "Region\u001FhNorth\u001FYear\u001Fh2005" },
    ],
    [{ url: "http://elsewhere.example/page?evt=4001" }, undefined],
    [{ url: "zorv://zorvWeb?evt=4001" }, undefined],
    [
      { Project: "Sales", port: "443" },
      { projectID: "P2", srcMsgId: undefined },
    ],
    [
      { Project: "Sales", Server: "web1" },
      { projectID: "on web1", srcMsgId: undefined },
    ],
    [
      { linkInfo: { so: 2 }, srcMsgId: "M1" },
      { srcMsgId: "M1", selectorMode: 2, originMessageID: "M1", promptAnswerMode: "0" },
    ],
  ];
  for (const [action, request] of cases) expect(controller.getLinkRequest(action)).toEqual(request);
  // Both projects have that name: the one in which people are is meant.
  page.zorvApp.getCurrentProjectId = () => "P2";
  expect(controller.getLinkRequest({ Project: "Sales" })).toMatchObject({ projectID: "P2" });
});

it("fetches rows and sends edits for the widget's unit", () => {
  vi.useFakeTimers();
  const widget: any = new ControllerFactory({ k: "W1" });
  controller.onDownloadGridData(widget, { xtabId: "x" } as any);
  expect(model.downloadGridData).toHaveBeenCalledWith({ xtabId: "x", nodeKey: "W1" });
  expect(controller.hasTxChanges).toBe(false);

  // The phone app answers nothing. It draws a document anew that it holds.
  const cases = [
    [false, false, true],
    [true, false, true],
    [true, true, false],
  ];
  const change = { nodeKey: "W1", cells: [] };
  for (const [isNativeAndroid, isHeldByPhone, isCalculated] of cases) {
    Object.assign(page.zorvApp, { isNativeAndroid });
    Object.assign(model, { isHeldByPhone });
    controller.onTransactionUpdates(widget, { manipulation: 1, nodeKey: "W1", rowOrdinal: 0, actionType: 2 });
    controller.onTransactionUpdates(widget, change, true);
    const [update, { success }] = service.txChangeData.mock.lastCall!;
    expect(update).toBe(change);
    if (!isNativeAndroid) success();
    vi.advanceTimersByTime(250);
    expect(model.calculate.mock.calls.splice(0)).toHaveLength(isCalculated ? 1 : 0);
  }
  expect(service.txMarkRows).toHaveBeenCalledTimes(3);
  expect(controller.hasTxChanges).toBe(true);
  vi.useRealTimers();
});

it("begins anew when its author lets it run again", () => {
  Object.assign(page.zorvApp, { closeAllDialogs() {} });
  model.execute = vi.fn();
  controller.reExecute();
  const [parameters, { success }] = model.execute.mock.lastCall;
  // People go on with the groups on show.
  expect(parameters.desiredElements).toBe("Region\u001FhSouth\u001FYear\u001Fh2005");
  // People may have left it meanwhile.
  controller.destroy();
  expect(() => success({})).not.toThrow();
});

describe("in another host, whose model, view and root lack what those of the app add", () => {
  const make = (names: string, members: object = {}): any => ({
    ...Object.fromEntries(names.split(" ").map((name) => [name, vi.fn()])),
    ...members,
  });
  const unit = make("dataChanged", { v: "old", valueNode: {} });
  const widget = make("clear autoRefresh getUpdates", { id: "grid", k: "W1" });
  const prompts = make("getAnswerXML", { size: () => 0 });
  const next = make("start destroy");
  const folder = make("makeCurrent", { ctrlType: 2048 });
  const link = (query: string) => ({ url: `zorv://document?${query}`, src: { domNode: document.body } });
  let view: any;
  let root: any;

  beforeEach(() => {
    vi.useFakeTimers();
    const data = make("txMarkRows txChangeData changeDocGroupBy refresh getPrompts", { msgId: "M1" });
    model = make("execute answerPrompts loadLayout open", {
      prompts,
      currlaykey: "L1",
      data: { layouts: [{ k: "L1", gbys: { groupbys } }] },
      getDataService: () => data,
      newCallback: (callbacks: object) => callbacks,
      getInfoWindow: (name: string) => name === "about" && { id: "W", k: "about" },
      getFirstUnitInstanceByName: (name: string) => (name === "Amount" ? unit : undefined),
    });
    service = data;
    view = make("unloadLayouts showInfoWindow getCurrentLayout getCurrentView beforeViewHidden", {
      getSupportedLayouts: () => [],
    });
    root = make("updateContent updateLastOpened setActionToolbarStatus", {
      getCurrent: () => controller.nextController ?? controller,
    });
    Object.assign(page.zorvApp, {
      ...make("closeAllDialogs setCurrentProjectId serverRequest onerror getTransactionNotificationController"),
      isTablet: () => false,
      isEditing: () => false,
      controllerFactory: { newController: vi.fn(() => next) },
    });
    controller = new ControllerFactory().newDocumentController({
      model,
      view,
      rootCtrl: root,
      prevController: folder,
      frame: make("destroy"),
    });
    controller.desiredUnits = { Shop: "hOne" };
    vi.clearAllMocks();
  });
  afterEach(() => void vi.useRealTimers());

  const opens = () => page.zorvApp.controllerFactory.newController;
  it.each<[string, (one: any) => unknown, () => [told: any, ...args: any[]]]>([
    ["marks a row", (one) => one.onTransactionUpdates(widget, { manipulation: 1 }), () => [service.txMarkRows]],
    ["changes data", (one) => one.onTransactionUpdates(widget, { cells: [] }), () => [service.txChangeData]],
    [
      "has its grid fetch its rows when the server calculates",
      (one) => {
        one.onTransactionUpdates(widget, { manipulation: 2 }, true);
        service.txChangeData.mock.lastCall![1].success();
        vi.advanceTimersByTime(250);
      },
      () => [widget.autoRefresh],
    ],
    [
      "opens a window",
      (one) => one.onLink(one, link("evt=2048500&panelName=about")),
      () => [view.showInfoWindow, "W", "about", document.body],
    ],
    [
      "writes into a field",
      (one) => one.onLink(one, link("evt=2048258&txData=Other,1;Amount,5")),
      () => [unit.dataChanged, 0, "old", { dv: "5", v: "5" }, unit.valueNode],
    ],
    ["follows a link", (one) => one.onLink(one, { evt: 2048001, objectID: "D" }), () => [opens(), "Document"]],
    ["runs again", (one) => one.onReExecute(one), () => [model.execute]],
    ["asks its prompts again", (one) => one.reprompt(), () => [model.answerPrompts]],
    [
      "shows what other answers bring",
      (one) => {
        one.reprompt();
        model.answerPrompts.mock.lastCall[0].success({ n: "Sales" });
      },
      () => [model.loadLayout, { n: "Sales" }, true],
    ],
    [
      "shows a newer version",
      (one) => {
        one.keepPage({}, (data: object) => one.setData(data, true));
      },
      () => [model.loadLayout],
    ],
    ["goes up", (one) => one.goUp(), () => [folder.makeCurrent, true]],
    ["is left", (one) => one.beforeViewHidden(), () => [view.beforeViewHidden]],
  ])("%s", (_, act, expected) => {
    act(controller);
    const [told, ...args] = expected();
    expect(told).toHaveBeenCalled();
    expect(told.mock.lastCall.slice(0, args.length)).toEqual(args);
    expect(page.zorvApp.onerror).not.toHaveBeenCalled();
  });

  it("knows its groups and whether it has edits, and leaves the way back to the host", () => {
    expect(controller.goBack()).toBe(false);
    expect(controller.getDesiredElements()).toBe("Shop\u001FhOne\u001FRegion\u001FhSouth\u001FYear\u001Fh2005");
    for (const end of ["transactionDiscarded", "offlineTransactionsSubmitted"] as const) {
      controller.onTransactionUpdates(widget, { manipulation: 1 } as any);
      // A newer version of the document would take them away.
      expect([controller.hasTxChanges, controller.findEdited()]).toEqual([true, [controller]]);
      controller[end]();
      expect([controller.hasTxChanges, controller.findEdited()]).toEqual([false, []]);
    }
  });
});
