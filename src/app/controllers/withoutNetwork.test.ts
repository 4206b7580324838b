/** People count and submit without a network: the phone keeps that, and sends it later. All suppliers have the same articles. */
import "../../documents/graphs/canvasGraphs";
import "../../grid/edit/_IsEditableXtab";
import "../../grid/edit/controls/allControls";
import "../../selectors/DocSelectorViewFactory";
import { expect, it, vi } from "vitest";
import { ask } from "../../../simulator/tasks/ask.fixture";
import { PROJECT_ID } from "../../../simulator/tasks/session";
import { all } from "../../core/registry";
import { zorvquib } from "../../core/root";
import { nameRows } from "../../models/grid/rowNames";
import { PROJECT, type StartedApp, startApp } from "../app.fixture";
import { count, findGrid } from "./grids.fixture";

const SUBMIT = 8;
const BOLTS = 0;
const NAILS = 5;
let phone: StartedApp;
const heard: string[] = [];
const current = (): any => (phone.app.rootController as any).getCurrent();
const find = (isMeant: (widget: any) => unknown) =>
  Object.values<any>(all).find((one) => one.hasRendered && one.controller === current() && isMeant(one));

async function open(did = "suppliers"): Promise<void> {
  phone = await startApp({ tp: 3, rs: { did, st: 14081, pid: PROJECT } });
  phone.app.getConfiguration().setRealPid(PROJECT, PROJECT_ID);
  heard.length = 0;
  vi.spyOn(zorvquib, "alert").mockImplementation((text) => void heard.push(`${text}`));
}

async function connect(isOnline: boolean): Promise<void> {
  phone.answers["isOnline"] = isOnline;
  phone.server.server.settings.network = isOnline ? "online" : "offline";
  phone.app.onConnectivityChanged(isOnline);
  await phone.settle();
}

async function choose(supplier: string, selector = "supplier"): Promise<void> {
  const { content } = find(({ k, selectorControlChange }) => k === selector && selectorControlChange);
  content.doItemSelect(content.items.find(({ n }: any) => n === supplier));
  await phone.settle();
}

async function submit(time?: number): Promise<void> {
  find(({ aa }) => aa === SUBMIT).executeAction();
  await phone.settle(time);
}

const shownIn = (row: number): string => findGrid("articles").gridData.gvs.items[row].items[0].v;

async function sendQueue(): Promise<void> {
  phone.app.onSubmitTransactionQueueDone(phone.server.server.sendWaiting(PROJECT_ID));
  await phone.settle();
}

it("a submit takes everything or nothing", async () => {
  await open();
  count(findGrid("articles"), BOLTS, "7");
  await choose("Calder");
  count(findGrid("articles"), BOLTS, "8");
  await connect(false);
  await submit();
  expect([heard, current().model.hasEdits()]).toEqual([[expect.stringMatching(/^There is no network/)], true]);
  await connect(true);
  await submit();
  const stored = [shownIn(BOLTS)];
  await choose("Bright");
  expect([...stored, shownIn(BOLTS), heard.length]).toEqual(["8", "7", 1]);
});

it("what people have taken back for another choice keeps no submit from going", async () => {
  await open();
  for (const value of ["7", shownIn(BOLTS)]) {
    count(findGrid("articles"), BOLTS, value);
    await choose("Calder");
    if (value === "7") await choose("Bright");
  }
  count(findGrid("articles"), BOLTS, "8");
  await connect(false);
  await submit();
  expect([heard, current().model.hasEdits()]).toEqual([[], false]);
});

it.each([
  ["nothing", "Calder", [expect.stringMatching(/^There is no network/)], true],
  ["all", "Bright", [], false],
])("the phone gets %s when the network goes while a submit is on its way", async (_what, supplier, told, isLeft) => {
  await open();
  count(findGrid("articles"), BOLTS, "9");
  await choose("Calder");
  await choose(supplier);
  count(findGrid("articles"), NAILS, "8");
  phone.server.server.settings.server = "slow";
  await submit(100);
  phone.server.server.settings.network = "offline";
  await phone.settle(60_000);
  expect([heard, current().model.hasEdits()]).toEqual([told, isLeft]);
  phone.server.server.settings.server = "normal";
  await connect(true);
  await sendQueue();
  if (isLeft) await submit();
  await choose("Calder");
  const nails = shownIn(NAILS);
  await choose("Bright");
  expect([shownIn(BOLTS), supplier === "Bright" ? shownIn(NAILS) : nails]).toEqual(["9", "8"]);
});

const goToOthersAndBack = async () => {
  for (const supplier of ["Calder", "Bright"]) await choose(supplier);
};
it.each<[what: string, did: string, list: string, arrive: () => unknown, later?: string]>([
  ["of a list that the server has calculated", "movingRows", "goods-most", () => phone.settle()],
  ["after a look at another supplier", "suppliers", "articles", goToOthersAndBack],
  ["but a corrected number", "suppliers", "articles", goToOthersAndBack, "8"],
])("the phone gets all, once, when the network goes while a submit has nothing left to tell %s", async (...which) => {
  const [, did, k, arrive, corrected] = which;
  await open(did);
  const goods = count(findGrid(k), BOLTS, "12");
  await arrive();
  if (corrected) count(findGrid(k), BOLTS, corrected);
  phone.server.server.settings.server = "slow";
  await submit(1000);
  await connect(false);
  phone.server.server.settings.server = "normal";
  const { [PROJECT_ID]: waiting }: any = await ask(phone.server.server, "getOfflineTransaction", {});
  expect([heard, current().model.hasEdits(), waiting?.[did]?.pending.length]).toEqual([[], false, 1]);
  await connect(true);
  await sendQueue();
  const { gridData } = findGrid(k);
  const row = [...nameRows(gridData).values()].findIndex(({ text }) => text === goods);
  expect(gridData.gvs.items[row].items[0].v).toBe(corrected ?? "12");
});

it("a number of which only the phone has heard goes with the submit", async () => {
  await open("hallsOnOnePage");
  await connect(false);
  current().jumpTo({ did: "hallsOnOnePage", st: 14081, projectID: PROJECT });
  await phone.settle();
  count(findGrid("far-of-supplier"), BOLTS, "13");
  // The graph comes from the phone's copy.
  const viewer = current().view.getSelectedLayoutWidget();
  viewer._scroller.scrollTo(0, 1e5);
  viewer.scrollDone(viewer.getScrollPos());
  await phone.settle();
  await connect(true);
  await submit();
  for (const supplier of ["Calder", "Bright"]) await choose(supplier, "hall-supplier");
  expect([heard, findGrid("far-of-supplier").gridData.gvs.items[BOLTS].items[0].v]).toEqual([[], "13"]);
});

it("what was submitted shows in rows that come, until a newer version is here", async () => {
  await open();
  const { model } = current();
  const { mid } = model;
  await connect(false);
  // The last one counts, also beside rows that show what was submitted before.
  for (const value of ["2", shownIn(BOLTS), "2"]) {
    count(findGrid("articles"), BOLTS, value);
    await submit();
  }
  count(findGrid("articles"), NAILS, "7");
  await connect(true);
  await sendQueue();
  await choose("Calder");
  await choose("Bright");
  const changed = document.querySelectorAll(".tx-active");
  expect([model.mid, shownIn(BOLTS), shownIn(NAILS), changed.length]).toEqual([mid, "2", "7", 1]);
  count(findGrid("articles"), BOLTS, "3");
  await submit();
  expect([model.mid === mid, shownIn(BOLTS), shownIn(NAILS)]).toEqual([false, "3", "7"]);
});

it("a newer version shows what the server has", async () => {
  await open();
  const before = shownIn(BOLTS);
  await connect(false);
  count(findGrid("articles"), BOLTS, `${before}0`);
  await submit();
  await connect(true);
  const { boardModel } = phone.app.getTransactionNotificationController();
  const [{ timestamp: timeStamp }] = boardModel.getOfflineRecords(boardModel.getKey("suppliers")).pending;
  // The phone has given it up.
  await ask(phone.server.server, "deleteOfflineTransaction", { timeStamp });
  phone.app.refreshOfflineTransactionModel();
  await phone.settle();
  expect(shownIn(BOLTS)).toBe(before);
});

it("what people have counted since in another list of the same goods shows in place of what was submitted", async () => {
  await open("yardChoices");
  const go = async (layout: string) => {
    current().view.showLayout({ k: layout });
    await phone.settle();
  };
  for (const layout of ["L2", "L1"]) await go(layout);
  await connect(false);
  count(findGrid("box-pieces"), 0, "7");
  await submit();
  await go("L2");
  count(findGrid("slider-pieces"), 0, "8");
  await connect(true);
  await go("L1");
  expect(findGrid("box-pieces").gridData.gvs.items[0].items[0].v).toBe("8");
});

it("sums are marked as old beside what was submitted, as long as the server calculates without it", async () => {
  await open("movingRows");
  const isMarked = () => findGrid("goods-most").domNode.classList.contains("outdated");
  await connect(false);
  count(findGrid("goods-most"), 0, "7");
  await submit();
  count(findGrid("goods-most"), 1, "8");
  await connect(true);
  await sendQueue();
  const before = isMarked();
  await submit();
  expect([before, isMarked()]).toEqual([true, false]);
});

type Act = (board: any, ...record: [key: string, isPending: boolean, time: number]) => unknown;
it.each<[what: string, left: string[], act: Act]>([
  ["delete it", ["71"], (board, ...record) => board.deleteTransactionRecord(...record)],
  ["correct it", ["71"], (board, ...record) => board.editTransactionRecord(...record)],
  [
    "hear that the server has refused it",
    [],
    () => {
      phone.server.server.settings.server = "failing";
      return sendQueue();
    },
  ],
])("what was submitted shows in rows that come until people %s", async (_what, left, act) => {
  await open();
  const document = current();
  const board = phone.app.getTransactionNotificationController();
  const key = board.boardModel.getKey("suppliers");
  const showAnew = async () => {
    for (const supplier of ["Calder", "Bright"]) await choose(supplier);
    return [BOLTS, NAILS].map(shownIn);
  };
  const before = await showAnew();
  await connect(false);
  count(findGrid("articles"), BOLTS, "70");
  await submit();
  count(findGrid("articles"), NAILS, "71");
  await submit();
  count(findGrid("articles"), 2, "72");
  const [{ timestamp }] = board.boardModel.getOfflineRecords(key).pending;
  await connect(true);
  const submitted = await showAnew();
  document.openOfflineTransactions();
  await act(board, key, true, timestamp);
  await phone.settle();
  while (current() !== document) phone.app.goBack();
  phone.server.server.settings.server = "normal";
  expect([submitted, await showAnew()]).toEqual([
    ["70", "71"],
    [before[0], left[0] ?? before[1]],
  ]);
});
