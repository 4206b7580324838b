/** What people choose and enter while the document runs again, or while another of its layouts is on show. */
import "../../grid/edit/_IsEditableXtab";
import "../../grid/edit/controls/allControls";
import "../../imagelayout/PhotoUploader";
import "../../selectors/DocSelectorViewFactory";
import { expect, it, vi } from "vitest";
import { ask } from "../../../simulator/tasks/ask.fixture";
import { PROJECT_ID } from "../../../simulator/tasks/session";
import { all } from "../../core/registry";
import { zorvquib } from "../../core/root";
import { ask as askPeople } from "../../host/ask";
import { keepSubmitted } from "../../imagelayout/takenPhotos";
import { PROJECT, type StartedApp, startApp } from "../app.fixture";
import { count, findGrid } from "./grids.fixture";

let phone: StartedApp;
async function open(did: string): Promise<any> {
  phone = await startApp({ tp: 3, rs: { did, st: 14081, pid: PROJECT } });
  await phone.settle();
  return (phone.app.rootController as any).getCurrent();
}

const findUploader = () => Object.values<any>(all).find((one) => one.k === "goods" && one.photoUploaded);
const [SUBMIT, DISCARD] = [8, 4];
const pressButton = (action: number) =>
  Object.values<any>(all)
    .find((one) => one.aa === action && one.hasRendered)
    .executeAction();
const valuesIn = (data: any): string => data.gvs.items.map(({ items }: any) => items[0].v).join();

async function connect(isOnline: boolean): Promise<void> {
  phone.answers["isOnline"] = isOnline;
  phone.server.server.settings.network = isOnline ? "online" : "offline";
  phone.app.onConnectivityChanged(isOnline);
  await phone.settle();
}

/** The grid with that key somewhere in an answer. */
function gridIn(node: any, k: string): any {
  if (!node || typeof node !== "object") return undefined;
  if (node.k === k && node.gvs) return node;
  return Object.values(node).reduce((found, one) => found ?? gridIn(one, k), undefined);
}

/** The document runs again, and the page has sent that task for it. */
async function run(work: () => void, task: string): Promise<void> {
  phone.server.server.settings.version = "newer";
  const sent = phone.server.sent.length;
  work();
  while (!phone.server.sent.slice(sent).some(({ taskId }) => taskId === task)) await phone.settle(10);
}

type Choice = [what: string, did: string, k: string, counts: string, choose: (document: any) => void];
const choices: Choice[] = [
  [
    "a group",
    "supplierGroups",
    "grouped-articles",
    "21,14,25,27,29,31,33,35",
    (document) => document.onGroupBy({ gbUnits: [{ key: "supplier", value: "hCalder;supplier" }] }),
  ],
  [
    "a selector",
    "afterSubmit",
    "shelf-list",
    "100,75,50,25",
    ({ model }) =>
      model.slice({ type: 2, ck: "one\u001Eshelf\u001Eshelf", ctlKey: "shelf", eid: "hC;shelf", tks: "shelf-list" }),
  ],
  ["a layout", "afterSubmit", "shelf-list", "80,55,30,5", ({ view }) => view.showLayout({ k: "one" })],
];
it.each(
  choices.flatMap(([what, ...choice]) =>
    ["RWExecute", "pollStatus", "androidRWExecute"].flatMap((task) =>
      ["onReExecute", "checkCache"].map((way) => [what, task, way, ...choice] as const),
    ),
  ),
)(
  "%s that people choose during %s of %s counts in the newer version",
  async (what, task, way, did, k, counts, choose) => {
    const document = await open(did);
    const { view, model } = document;
    if (what === "a selector") view.showLayout({ k: "one" });
    await phone.settle();
    await run(() => document[way](), task);

    choose(document);
    await phone.settle(30_000);
    // The document may have begun anew with its first one.
    if (!findGrid(k)) view.showLayout({ k: "one" });
    await phone.settle();
    const { data } = await ask(phone.server.server, "docRefresh", { messageID: model.getDataService().msgId });
    expect([valuesIn(findGrid(k).gridData), valuesIn(gridIn(data, k))]).toEqual([counts, counts]);
  },
);

it("a newer version waits for what has come in since, until that was submitted", async () => {
  const document = await open("delivery");
  const { model } = document;
  const { mid } = model;
  await run(() => document.checkCache(), "androidRWExecute");

  findUploader().photoUploaded("box.jpg", "");
  await phone.settle(30_000);
  expect([model.mid, model.hasEdits(), findUploader().photoNum]).toEqual([mid, true, 1]);
  pressButton(SUBMIT);
  await phone.settle(30_000);
  expect([model.mid === mid, model.hasEdits(), findUploader().photoNum]).toEqual([false, false, 1]);
});

it("the report to which a submit leads gives way to a newer version", async () => {
  const { view } = await open("afterSubmit");
  view.showLayout({ k: "report" });
  await phone.settle();
  count(findGrid("report-list"), 2, "555");
  phone.server.server.settings.version = "newer";
  pressButton(SUBMIT);
  await phone.settle(30_000);
  expect((phone.app.rootController as any).getCurrent().did).toBe("plain");
  expect(phone.told["toast"]?.at(-1)?.[0]).toContain("updated with the latest version");
});

it("people count on after a submit where the phone app takes no JSON, and the document is drawn again", async () => {
  const { model } = await open("supplierTasks");
  phone.app.useBinaryFormat = false;
  for (const value of ["7", "8"]) {
    count(findGrid("articles"), 0, value);
    pressButton(SUBMIT);
    await phone.settle();
  }
  const { data } = await ask(phone.server.server, "docRefresh", { messageID: model.getDataService().msgId });
  expect([model.hasEdits(), valuesIn(gridIn(data, "articles")).split(",")[0]]).toEqual([false, "8"]);
});

it("where the phone app takes no JSON, a submit that fails ends no edits, and so people aren't asked about these", async () => {
  const { model } = await open("supplierTasks");
  phone.app.useBinaryFormat = false;
  vi.spyOn(zorvquib, "alert").mockImplementation((_text, close: any) => close?.());
  count(findGrid("articles"), 0, "7");
  phone.server.server.settings.server = "failing";
  pressButton(SUBMIT);
  await phone.settle();
  const [shown] = valuesIn(findGrid("articles").gridData).split(",");
  expect([phone.app.isDialogUp(), model.hasEdits(), shown]).toEqual([false, true, "7"]);
});

it.each([true, false])("a document runs again when its submission has been sent (JSON: %s)", async (takesJson) => {
  const { model } = await open("suppliers");
  const { mid } = model;
  phone.app.useBinaryFormat = takesJson;
  phone.app.getConfiguration().setRealPid(PROJECT, PROJECT_ID);
  await connect(false);
  count(findGrid("articles"), 0, "7");
  pressButton(SUBMIT);
  await phone.settle();
  await connect(true);
  expect(model.mid).toBe(mid);
  phone.app.onSubmitTransactionQueueDone(phone.server.server.sendWaiting(PROJECT_ID));
  await phone.settle();
  expect([model.mid === mid, valuesIn(findGrid("articles").gridData).split(",")[0]]).toEqual([false, "7"]);
});

it("a submit goes on while people open something else and stop that, and the document runs again when they are back", async () => {
  const document = await open("supplierTasks");
  const { model } = document;
  const { mid } = model;
  count(findGrid("articles"), 2, "555");
  phone.server.server.settings.server = "slow";
  pressButton(SUBMIT);
  // The phone has news of them.
  phone.app.modelFactory!.newDataService("Subscriptions").getSubscriptions({}, true);
  const openReport = () => document.jumpTo({ did: "plain", st: 768 });
  openReport();
  await phone.settle(100);
  phone.app.goBack();
  expect(document.isCurrent()).toBe(true);
  openReport();
  await phone.settle(60_000);
  expect([model.hasEdits(), model.mid]).toEqual([false, mid]);
  phone.app.goBack();
  await phone.settle(60_000);
  expect(model.mid).not.toBe(mid);
});

it("a document is locked until its submit is answered, and no wait lies over questions that come up meanwhile", async () => {
  const { model, view } = await open("suppliers");
  let isCovered = false;
  const host = { showProgress: () => void (isCovered = true), hideProgress: () => void (isCovered = false) };
  vi.stubGlobal("zorvMobileApp", Object.assign(Object.create((globalThis as any).zorvMobileApp), host));
  vi.spyOn(zorvquib.mask, "show").mockImplementation(host.showProgress);
  vi.spyOn(zorvquib.mask, "hide").mockImplementation(host.hideProgress);
  phone.server.server.settings.server = "slow";
  const states: [isLocked: boolean, isCovered: boolean][] = [];
  const wait = async (time?: number) => {
    await phone.settle(time);
    states.push([view.domNode.inert, isCovered]);
  };
  count(findGrid("articles"), 4, "777");
  // Its choice is stopped: the server is led back to the rows on show first.
  model.slice({
    type: 2,
    ck: "one\u001Esupplier\u001Esupplier",
    ctlKey: "supplier",
    eid: "hCalder;supplier",
    tks: "articles",
  });
  await phone.settle(100);
  phone.app.goBack();
  pressButton(SUBMIT);
  await wait(4500);
  // As for a new password: the next question is there before the last one has gone.
  const question = { name: "password", title: "", confirmText: "OK", onConfirm() {} };
  const first = askPeople(question);
  askPeople(question);
  first.close();
  await wait(100);
  phone.app.goBack();
  await wait(100);
  expect([phone.app.isDialogUp(), model.hasEdits()]).toEqual([false, true]);
  await wait();
  expect([states, model.hasEdits()]).toEqual([
    [
      [true, true],
      [true, false],
      [true, false],
      [false, false],
    ],
    false,
  ]);
});

it("the back key stops a submit for people in an information window, which stays open", async () => {
  const { model, view } = await open("counted");
  model.showInfoWin("remarks", undefined, "h");
  count(findGrid("goods"), 2, "555");
  phone.server.server.settings.server = "slow";
  pressButton(SUBMIT);
  await phone.settle(100);
  const { domNode } = Object.values<any>(view.ifwMap)[0];
  expect(domNode.inert).toBe(true);
  phone.app.goBack();
  await phone.settle();
  expect([domNode.isConnected, domNode.inert, model.hasEdits()]).toEqual([true, false, true]);
});

it.each(["stop that", "count"])("while a newer version asks its questions, people can %s", async (what) => {
  const document = await open("suppliers");
  const { model } = document;
  const service = model.getDataService();
  model.prompts = { getAnswerXML: () => "<rsl/>", destroy() {} };
  await run(() => document.checkCache(), "getPrompts");
  if (what === "count") count(findGrid("articles"), 2, "555");
  else phone.app.goBack();
  await phone.settle(30_000);
  // The server is at the version that shows.
  expect([service.msgId, model.hasEdits()]).toEqual([model.mid, what === "count"]);
});

it("rows that the version before has asked for are no matter for the new grid", async () => {
  const document = await open("movingRows");
  const showBlocks = async () => {
    document.view.showLayout({ k: "blocks" });
    await phone.settle();
  };
  await showBlocks();
  const { server } = phone.server;
  const request = server.request.bind(server);
  let answerLate: (() => void) | undefined;
  server.request = (payload, id, answer) =>
    request(payload, id, (...answered) => {
      if (!answerLate && payload.includes("gridIncrementalFetch")) answerLate = () => answer(...answered);
      else answer(...answered);
    });
  findGrid("goods-blocks").calculation = 1;
  findGrid("goods-blocks").download(1);
  await phone.settle(400);
  document.onReExecute(document);
  await phone.settle();
  await showBlocks();
  server.settings.server = "slow";
  const goods = count(findGrid("goods-blocks"), 5, "902");
  await phone.settle(1000);
  answerLate!();
  await phone.settle();
  // Most first.
  expect(findGrid("goods-blocks").domNode.textContent.replace(/\s+/g, "")).toContain(`Sofar${goods}`);
});

it.each([
  ["the network goes", "L3"],
  ["they choose another one", "L1"],
])("a layout that people choose while the document runs again shows after that, also when %s", async (what, k) => {
  const { view, ...document } = await open("warehouse");
  const show = (layout: string) => view.showLayout({ k: layout });
  for (const layout of ["L3", "L1"]) {
    show(layout);
    await phone.settle();
  }
  await run(() => document.model.controller.checkCache(), "androidRWExecute");
  if (what === "the network goes") {
    phone.server.server.settings.network = "offline";
    phone.answers["isOnline"] = false;
  }
  show("L3");
  await phone.settle(20);
  if (k === "L1") show("L1");
  await phone.settle(30_000);
  expect(view.getCurrentView().k).toBe(k);
});

it.each([
  ["begins while the document runs again", false, true],
  ["is held until the document has run again", true, false],
  ["still settles when the document has run again", true, true],
])("a swipe that %s ends at a whole page", async (_what, isEarly, isLetGo) => {
  const { view, model } = await open("warehouse");
  for (const k of ["L2", "L1"]) {
    view.showLayout({ k });
    await phone.settle();
  }
  const { mid } = model;
  const touch = { delta: { x: -200, y: 0 }, velocity: { x: 0 } };
  if (isEarly) view.beginScroll(touch);
  await run(() => model.controller.checkCache(), "androidRWExecute");
  if (!isEarly) view.beginScroll(touch);
  if (isLetGo) view.endScroll(touch);
  await phone.settle(30_000);
  const layout = view.getCurrentView();
  const leftOf = (widget: any) => widget.domNode?.getBoundingClientRect().left;
  expect([model.mid === mid, layout.k, leftOf(layout)]).toEqual([false, "L1", leftOf(view)]);
});

it("a photo that only the newer version has keeps its row", async () => {
  const document = await open("delivery");
  const { photoNum, sid } = findUploader();
  keepSubmitted([PROJECT, "delivery", "goods", sid].join(), [[photoNum, "box.jpg"]]);
  await run(() => document.checkCache(), "androidRWExecute");
  findUploader().refresh();
  expect(findUploader().photoNum).toBe(photoNum + 1);
});

it("a photo that was submitted in another layout keeps its row", async () => {
  const { model, view } = await open("delivery");
  const add = (address: string) => findUploader().photoUploaded(address, "");
  add("box.jpg");
  // The server keeps those of former openings.
  const { photoNum } = findUploader();
  view.showLayout({ k: "L2" });
  await phone.settle();
  model.sendTransactionActions("", 8);
  await phone.settle();
  view.showLayout({ k: "L1" });
  await phone.settle();
  add("bag.jpg");
  expect(findUploader().photoNum).toBe(photoNum + 1);
});

it.each([
  ["comes when that is back"],
  ["waits until people have discarded what they have entered since", () => pressButton(DISCARD)],
  ["waits until people have taken back what they have entered since", () => count(findGrid("articles"), 2, "5")],
])("a newer version that was looked for without a network %s", async (_what, endEdits?: () => void) => {
  const document = await open("suppliers");
  const { model } = document;
  const { mid } = model;
  phone.server.server.settings.version = "newer";
  await connect(false);
  document.checkCache();
  await phone.settle();
  if (endEdits) count(findGrid("articles"), 2, "555");
  await connect(true);
  expect([model.mid === mid, model.hasEdits()]).toEqual([!!endEdits, !!endEdits]);
  endEdits?.();
  await phone.settle();
  expect(model.mid).not.toBe(mid);
});

it.each([
  ["is about to run again", "DocTransaction", "71"],
  ["runs again", "RWExecute", "72"],
])("who submits as the network goes, while the document %s, stays there and gets that later", async (...which) => {
  const [, task, value] = which;
  const document = await open("suppliers");
  const { model } = document;
  const { mid } = model;
  count(findGrid("articles"), 0, value);
  phone.server.server.settings.version = "newer";
  document.checkCache();
  await phone.settle();
  await run(() => pressButton(SUBMIT), task);
  await phone.settle(200);
  await connect(false);
  const [shown] = valuesIn(findGrid("articles").gridData).split(",");
  expect([model.awaitsVersion, model.mid, shown]).toEqual([false, mid, value]);
  await connect(true);
  expect(model.mid).not.toBe(mid);
});
