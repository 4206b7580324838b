import { beforeEach, describe, expect, it, vi } from "vitest";
import { connectServer, type ServerApp } from "../../../simulator/serverApp.fixture";
import { Obj } from "../../core/Obj";
import { all } from "../../core/registry";
import type { TaskParams } from "../../host/request";
import type { UnitNode } from "../document";
import type { GridData, HeaderCell, TitleElement } from "../gridData";
import { ResultSetDocumentModel } from "../ResultSetDocumentModel";
import { ResSetLink } from "../ResultSetLink";
import { linkGrid } from "../xtab/linkedGrid.fixture";
import type { ResultCallbacks } from "./_ResultSetXt";
import { DocDataServiceXt } from "./DocDataServiceXt";
import { GraphDataService } from "./GraphDataService";
import { GraphModel } from "./GraphModel";
import { RptXtabModel } from "./RptXtabModel";
import { XtabDataService } from "./XtabDataService";

let app: ServerApp;
let heard: string[];
/** `hidden`: the tasks at whose end the progress was taken down. */
const phone = { dpi: 160, progress: 0, hidden: [] as string[] };

/** Notes what the callbacks hear, by name. */
const hear = (): ResultCallbacks => {
  const note = (name: string) => (data?: any) => {
    heard.push(data?.message ? `${name}: ${data.message}` : name);
  };
  const names = ["success", "failure", "complete", "canceled"];
  return Object.fromEntries(names.map((name) => [name, note(name)]));
};
const tasks = () => app.sent.map(({ taskId }) => taskId);
const settle = (milliseconds = 10_000) => vi.advanceTimersByTimeAsync(milliseconds);

/** Prompts as the model factory makes them: all suggested elements that hold the answer's text are chosen. */
class TestPrompts extends Obj {
  host?: object;
  declare definitions: any;
  declare answer?: any;

  hasSupported = () => true;
  getAnswerXML() {
    const chosen = this.definitions.prompts[0].suggest.filter(({ n }: any) => n.includes(this.answer));
    return `<rsl>${chosen.map(({ v }: any) => `<pa><mi><es><e ei="${v}"/></es></mi></pa>`).join("")}</rsl>`;
  }
  buildAnswerObject() {
    return this.answer ?? this.definitions.prompts[0].ans.elms.map(({ n }: any) => n).join();
  }
}
const living = () => Object.values(all).filter((one) => one instanceof TestPrompts);

beforeEach(() => {
  vi.useFakeTimers();
  heard = [];
  Object.assign(phone, { dpi: 160, progress: 0, hidden: [] });
  (globalThis as any).zorvMobileApp = {
    getDeviceDPI: () => phone.dpi,
    getOrientation: () => 1,
    showProgress: () => phone.progress++,
    hideProgress() {
      phone.progress = 0;
      phone.hidden.push(app.sent.at(-1)?.taskId ?? "");
    },
  };
  const modelFactory = {
    newDataService: (_name: string, props: object) => new XtabDataService({ ...props }),
    newPromptsModel: (definitions: any, answer: any) => new TestPrompts({ definitions, answer }),
  };
  app = connectServer({
    modelFactory,
    useBinaryFormat: true,
    isTablet: () => false,
    getContentDimensions: () => ({ w: 300, h: 200 }),
  });
});

/** Opens a report and answers its model. */
async function open(did: string, record: object = {}): Promise<RptXtabModel> {
  const model = new RptXtabModel({});
  model.execute({ did, ...record }, hear());
  await settle();
  if (model.data?.ghs) linkGrid(model.data);
  return model;
}

const rowsOf = ({ gts, ghs }: GridData, title = 0) =>
  (ghs?.rhs?.items ?? []).map(({ items = [] }) => gts!.row![title]!.es![items[title]!.idx]!.n);
const values = ({ gvs }: GridData, column = 0) => (gvs?.items ?? []).map(({ items = [] }) => Number(items[column]!.rv));

describe("an execution", () => {
  it("is polled until it has ended, and its results are shown", async () => {
    const model = await open("plain");
    expect(tasks()).toEqual(["reportExecute", "pollStatus", "pollStatus", "iPhoneGetReportResults"]);
    expect(app.sent[0]).toMatchObject({ reportID: "plain", styleName: "AndroidMessageResultStyle" });
    expect(app.sent[3]).toMatchObject({ zoomFactor: 160, deviceMode: 72, styleName: "QuibXtabStyle" });
    expect(rowsOf(model.data).slice(0, 2)).toEqual(["America", "America"]);
    expect(model.getMessageId()).toBe(model.dataService.msgId);
    expect(heard.filter((name) => name !== "complete")).toEqual(["success"]);
    expect([phone.progress, heard.at(-1)]).toEqual([0, "complete"]);
  });

  it("fetches a chart whole, each of its pages and a newer version too", async () => {
    const model = await open("heatmapPages");
    const rows = [rowsOf(model.data).length];
    const noteRows = async () => {
      expect(app.sent.at(-1)).toMatchObject({ colsPerPage: -1, rowsPerPage: -1 });
      await settle();
      rows.push(rowsOf(model.data).length);
    };
    model.pageBy([{ id: "year", tp: 12, v: "h2005;year" }], hear());
    await noteRows();
    model.refresh();
    await noteRows();
    expect(rows).toEqual([62, 62, 62]);
  });

  it("can be cancelled between two polls too", async () => {
    const model = new RptXtabModel({});
    model.execute({ did: "plain" }, hear());
    await settle(500);
    expect([tasks().length, app.serverProxy!.hasRequests()]).toEqual([2, true]);
    heard = [];
    expect(app.cancelRequests()).toBe(true);
    await settle();
    expect([heard, tasks().length]).toEqual([["canceled", "complete"], 2]);
  });

  it("stops with its service", async () => {
    const model = new RptXtabModel({});
    model.execute({ did: "plain" }, hear());
    await settle(500);
    heard = [];
    model.destroy();
    await settle();
    app.cancelRequests();
    expect([heard, tasks().length]).toEqual([[], 2]);
  });

  it("goes on while the network is away for a moment, and fails when it stays away", async () => {
    const { settings } = app.server;
    const loseNetwork = async (milliseconds: number) => {
      new RptXtabModel({}).execute({ did: "plain" }, hear());
      await settle(300);
      settings.network = "offline";
      await settle(milliseconds);
      settings.network = "online";
      await settle();
      return [heard.splice(0).filter((name) => name !== "complete"), app.errors.splice(0).length];
    };
    expect(await loseNetwork(5000)).toEqual([["success"], 0]);
    expect(await loseNetwork(15_000)).toEqual([["failure: There is no connection to the server."], 1]);
  });

  it("that the server doesn't know fails once", async () => {
    await open("none");
    expect(heard).toEqual(["failure: The report was deleted.", "complete"]);
    expect(app.errors).toHaveLength(1);
  });
});

/** Answers requests in turn with the given answers; the last one goes on. */
function answerWith(...answers: any[]) {
  const sent: [number, TaskParams][] = [];
  const start = Date.now();
  app.serverRequest = (params: TaskParams, callbacks: any) => {
    sent.push([Date.now() - start, params]);
    const answer = answers.length > 1 ? answers.shift() : answers[0];
    callbacks.success(answer, { config: {} });
  };
  return sent;
}

describe("polling", () => {
  const poll = (isExecution = true) => new XtabDataService({}).pollForResult({ taskId: "any" }, isExecution, hear());

  it("keeps the last message id and pauses", async () => {
    const got = vi.fn();
    const sent = answerWith({ status: "4", id: "A" }, { status: 5 }, {}, null, { status: 4, id: "B" }, { status: 0 });
    new XtabDataService({}).pollForResult({ taskId: "any" }, true, { success: got });
    await settle();
    const polls = sent.slice(1).map(([time, { msgID }]) => [time, msgID]);
    expect(polls).toEqual([
      [0, "A"],
      [1000, "A"],
      [2000, "A"],
      [3000, "A"],
      [4000, "B"],
    ]);
    expect(got.mock.lastCall?.[0]).toEqual({ status: 0, id: "B" });
  });

  it.each([
    [[{ status: "3", message: "Broken" }], "failure: Broken"],
    [[{ status: 4 }, { status: 3 }], "failure: Error checking the status of running report/document."],
    [[{ status: 4 }, null], "failure: Error checking the status of running report/document."],
    [[{}], "success"],
    [[{ status: "1" }], "success"],
  ])("ends (%#)", async (answers, outcome) => {
    phone.progress = 1;
    answerWith(...answers);
    poll();
    await settle();
    expect(heard).toEqual([outcome]);
    expect(phone.progress).toBe(outcome === "success" ? 1 : 0);
  });
});

describe("prompts", () => {
  /** Those of the first rows. */
  const regions = ({ data }: RptXtabModel) => data.gts.row[0].es.map(({ n }: TitleElement) => n);

  it("are asked before the results, and can be answered again", async () => {
    const model = new RptXtabModel({});
    const answer = (text: string) => {
      (model.prompts as TestPrompts).answer = text;
      model.answerPrompts(hear());
    };
    model.execute({ did: "prompted" }, { ...hear(), prompts: () => answer("Asia") });
    await settle();
    expect(regions(model)).toEqual(["Asia-Pacific"]);
    expect(app.sent.find(({ taskId }) => taskId === "answerPrompts")).toMatchObject({ objectType: 55 });
    expect((model.prompts as TestPrompts).host).toBe(model);

    answer("East");
    await settle();
    expect(regions(model)).toEqual(["Middle East"]);
    expect(model.dataService.answers).toBe("East");
    expect(living()).toEqual([model.prompts]);
    model.destroy();
    expect(living()).toEqual([]);
  });

  it("whose results are stopped leave the requests to those on show", async () => {
    const model = new RptXtabModel({});
    const answer = (text: string) => {
      (model.prompts as TestPrompts).answer = text;
      model.answerPrompts(hear());
    };
    model.execute({ did: "prompted" }, { ...hear(), prompts: () => answer("Asia") });
    await settle();
    const { messageID } = app.sent.at(-1)!;
    answer("East");
    while (tasks().at(-1) !== "iPhoneGetReportResults") await settle(1);
    expect(app.sent.at(-1)!.messageID).not.toBe(messageID);
    app.cancelRequests();
    model.refresh();
    expect(app.sent.at(-1)).toMatchObject({ taskId: "iPhoneGetReportResults", messageID });
  });

  it("fail a caller that can't ask them", async () => {
    await open("prompted");
    expect(heard).toContain("failure: Wrong status. Received Prompts while expected Result.");
    expect(phone.progress).toBe(0);
  });

  const link = new ResSetLink({
    mid: "M1",
    srct: 2,
    aopam: 1,
    prms: [{ id: "P", am: 4, pt: 2, pa: { es: [{ ei: "hAmerica;region", disp_n: "America", emt: 1 }] } }],
  });

  it("that a link answered are loaded with the results", async () => {
    const model = await open("prompted", { link });
    expect(regions(model)).toEqual(["America"]);
    expect(app.sent.at(-1)).toMatchObject({ taskId: "getPrompts", includeClosed: true });
    expect(model.dataService.answers).toBe("America");
    expect(living()).toEqual([model.prompts]);
    expect(phone.hidden).toEqual(["getPrompts"]);
  });

  it("that don't load leave the results to be shown", async () => {
    const request = app.serverRequest;
    app.serverRequest = (params: TaskParams, callbacks: any, config: any) => {
      if (params.taskId === "getPrompts") callbacks.failure({ message: "Lost" });
      else request.call(app, params, callbacks, config);
    };
    const model = await open("prompted", { link });
    expect([regions(model), heard.includes("success")]).toEqual([["America"], true]);
  });
});

describe("a grid report", () => {
  it("is sorted by a title and by a metric within its groups", async () => {
    const model = await open("plain");
    model.sort(model.getSortAction(model.data.gts.row[0], false), hear());
    await settle();
    expect(rowsOf(model.data)[0]).toBe("Sub-Sahara");

    linkGrid(model.data);
    const header: HeaderCell = model.data.ghs.chs.items[0].items[0];
    model.sort(model.getSortAction(header, false), hear());
    await settle();
    const year = values(model.data).slice(0, 11);
    expect(rowsOf(model.data)[0]).toBe("America");
    expect(year).toEqual([...year].sort((a, b) => b - a));
  });

  it("moves units and metrics", async () => {
    const model = await open("plain");
    const titles = () => model.data.gts.row.map(({ id }: any) => id);
    model.pivot(model.getPivotAction(model.data.gts.row[2], "l"), hear());
    await settle();
    expect(titles()).toEqual(["region", "year", "country"]);
    linkGrid(model.data);
    model.pivot(model.getPivotAction(model.data.ghs.chs.items[0].items[0], "r"), hear());
    await settle();
    expect(model.data.gts.col[0].es.map(({ id }: any) => id)).toEqual(["life", "population", "fertility"]);
    linkGrid(model.data);
    model.pivot(model.getPivotAction(model.data.gts.row[0], 2), hear());
    await settle();
    expect([titles(), model.data.gts.col[0].id]).toEqual([["year", "country"], "region"]);
  });

  it.each([true, false])("is drilled into the touched elements (binary format: %s)", async (useBinaryFormat) => {
    Object.assign(app, { useBinaryFormat });
    const source = await open("plain");
    const cell = source.data.ghs.rhs.items.at(-1).items[0];
    const action = source.getDrillAction([cell], { k: "year", dpi: 0, within: false })!;
    const model = new RptXtabModel({});
    model.drillGrid(action, hear());
    await settle();
    const titles = model.data.gts.row.map(({ id }: any) => id);
    expect(titles).toEqual(["year", "country"]);
    const countries = rowsOf(model.data, 1);
    expect([countries.includes("Argentina"), countries.includes("Afghanistan")]).toEqual([true, false]);
    expect(phone.progress).toBe(0);
  });

  it("shows one page at a time", async () => {
    const model = await open("paged");
    const before = values(model.data);
    const tree = vi.fn();
    model.getPageByTree({ success: tree });
    await settle();
    const { es, ph } = tree.mock.lastCall![0];
    expect([es[0].en, ph.h[0].cet, es.length]).toEqual(["1955", 1, 11]);
    model.pageBy([{ id: ph.id, tp: ph.tp, v: es.at(-1).ei }], hear());
    await settle();
    expect(values(model.data)[0]).toBeGreaterThan(before[0]!);
    expect(app.sent.at(-1)).toMatchObject({ taskId: "changePageBy", pageByKeys: es.at(-1).ei });
  });

  it("hands further rows to its widget, or the failure", async () => {
    const model = await open("plain");
    // Another one that was opened since has rows, too.
    await open("cars");
    const xtab = new Obj({ dataDownloaded: vi.fn(), updateXtabStyles: vi.fn(), dataDownloadErr: vi.fn() }) as any;
    const memo = { blockNum: 1 };
    model.downloadGridData(model.getDownloadAction(51, 50, 1, 3, xtab.id, memo));
    await settle();
    const [{ data }, given] = xtab.dataDownloaded.mock.lastCall;
    expect([data.n, data.rw.row.bb, rowsOf(data).length, given]).toEqual([model.data.n, 51, 50, memo]);
    expect(xtab.updateXtabStyles).toHaveBeenCalled();

    model.downloadGridData(model.getDownloadAction(101, 50, 1, 3, xtab.id, memo));
    app.cancelRequests();
    expect(xtab.dataDownloadErr).toHaveBeenLastCalledWith({ noErrorMessage: true }, memo);
    app.server.settings.server = "failing";
    model.downloadGridData(model.getDownloadAction(101, 50, 1, 3, xtab.id, memo));
    await settle();
    expect(xtab.dataDownloadErr.mock.lastCall).toMatchObject([{ message: "The server failed to run the task." }, memo]);
    // The widget says it.
    expect(app.errors).toEqual([]);
  });

  it("asks for the size and the visualization of the device", async () => {
    const controller = { ab: "a|x72^PhoneStyle|y73^TabletStyle" };
    const styleOn = (isTablet: boolean, ab = controller) => {
      app.isTablet = () => isTablet;
      const service = new XtabDataService({ controller: ab, visName: "Before" });
      service.execute({ tzlId: "plain" });
      return service.visName;
    };
    expect([styleOn(false), styleOn(true), styleOn(true, { ab: "none" })]).toEqual([
      "PhoneStyle",
      "TabletStyle",
      "Before",
    ]);
    const zooms = [120, 160, 240, 320].map((dpi) => {
      phone.dpi = dpi;
      new XtabDataService({}).getResults();
      return app.sent.at(-1)!.zoomFactor;
    });
    expect(zooms).toEqual([80, 160, 160, 230]);
  });
});

describe("tasks", () => {
  const units = [{ id: "A", tp: 12, v: "V" }];

  it("name pages by unit outside the binary format", () => {
    const service = new XtabDataService({ msgId: "M" });
    expect(service.pageByUnitsToKeys(units)).toBe("V");
    app.useBinaryFormat = false;
    service.pageBy(units);
    expect(app.sent.at(-1)).toMatchObject({
      taskId: "iPhoneGetReportResults",
      messageID: "M",
      pageByKeys: "A\u001F12\u001FV",
      zoomFactor: 200,
    });
  });

  it("leave out what is not set", () => {
    const service = new XtabDataService({ msgId: "M" });
    const drill = { srcMsgId: "S", drillPathKey: "K", drillPathIndex: 0, drillElements: ["1A1AX"], nodeKey: "W5" };
    service.drill2Grid({ ...drill, sliceId: 0 });
    expect(app.sent.at(-1)).toEqual({
      taskId: "RWGridDrillToReport",
      msgID: "S",
      displayMode: -1,
      retainParent: 3,
      retainThreshold: 3,
      drillPathKey: "K",
      drillPathIndex: 0,
      elementList: ["1A1AX"],
      nodeKey: "W5",
    });
    service.pivot({ unitId: "U", attFormId: "F", unitPos: 2 });
    expect(app.sent.at(-1)).toEqual({ taskId: "gridPivot", msgID: "M", objectId: "F", objectType: 21, pos: 2 });
  });
});

describe("a document", () => {
  const open = async (did: string, callbacks: ResultCallbacks = hear()) => {
    app.modelFactory.newDataService = (_name: string, props: object) => new DocDataServiceXt(props);
    const controller = { getContentDimensions: () => ({ w: 300, h: 200 }) };
    const model = new ResultSetDocumentModel({ controller });
    model.execute({ did }, callbacks);
    await settle();
    return model;
  };

  it("is executed, and its model finds the grid in it", async () => {
    const model = await open("plain");
    expect(tasks()).toEqual(["RWExecute", "pollStatus", "pollStatus", "androidRWExecute"]);
    expect(app.sent[0]).toMatchObject({ objectID: "plain" });
    const size = { availableWidth: 300, availableHeight: 200, executionOrientation: 1 };
    expect(app.sent.at(-1)).toMatchObject({ useTerseElementId: 1, styleName: "RWDocumentMobileStyle", ...size });
    const [layout] = model.getChildren() as UnitNode[];
    const [section] = model.getChildren(layout) as UnitNode[];
    const [subsection] = model.getChildren(section) as UnitNode[];
    const [grid] = model.getChildren(subsection) as UnitNode[];
    expect([grid!.defn!.t, rowsOf(grid!.data as GridData)[0]]).toEqual([521, "America"]);
    expect(model.getDataService()!.rwb).toBe(model.bs);
  });

  it("asks its prompts as a document", async () => {
    const prompts = vi.fn();
    const model = await open("prompted", { prompts });
    expect(app.sent.at(-1)).toMatchObject({ taskId: "getPrompts", objectType: 55 });
    expect(prompts).toHaveBeenCalled();
    expect(model.prompts.host).toBe(model);
    model.destroy();
    expect(living()).toEqual([]);
  });
});

it("a graph report shows the server's pictures, one for each page, and can't be sorted", async () => {
  const model = new GraphModel({ dataService: new GraphDataService({}) });
  model.execute({ did: "paged" }, hear());
  await settle();
  expect(app.sent.at(-1)).toMatchObject({ taskId: "getReportGraphImage", availWidth: 300, availHeight: 200 });
  const picture = await createImageBitmap(await (await fetch(`data:image/png;base64,${model.data.ib.eb}`)).blob());
  expect([picture.width, picture.height, model.data.gd.g.as.length]).toEqual([300, 200, 12]);
  const before = model.data;
  model.pageBy([{ id: "year", tp: 12, v: "h2005;year" }], hear());
  await settle();
  expect(model.data.gd.g.as).toHaveLength(12);
  expect(model.data.ib.eb).not.toBe(before.ib.eb);
  heard = [];
  model.sort({}, hear());
  expect(heard).toEqual(["failure: This report doesn't offer that."]);
});
