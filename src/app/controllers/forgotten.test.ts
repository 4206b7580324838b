/** The server has forgotten a document that people have left open for hours, and with it all that they have entered there. */
import { beforeEach, expect, it, vi } from "vitest";
import "../../grid/edit/_IsEditableXtab";
import "../../grid/edit/controls/allControls";
import "../../grid/edit/document/_IsEditableTextfield";
import "../../imagelayout/PhotoUploader";
import "../../selectors/DocSelectorViewFactory";
import { PROJECT_ID } from "../../../simulator/tasks/session";
import { all } from "../../core/registry";
import { zorvquib } from "../../core/root";
import { PROJECT, type StartedApp, startApp } from "../app.fixture";
import { count, findGrid } from "./grids.fixture";

let phone: StartedApp;
/** What people have read. */
let heard: string[];
/** Supplier → the first counts of its articles that have to be stored in the end. */
let wanted: Record<string, string>;
let grid: string;
const current = (): any => (phone.app.rootController as any).getCurrent();
const shown = () =>
  findGrid(grid)
    .gridData.gvs.items.slice(0, 3)
    .map(({ items }: any) => items[0].v)
    .join();
const runs = () => phone.server.sent.filter(({ taskId }) => taskId === "RWExecute").length;

beforeEach(() => {
  heard = [];
  wanted = {};
});

async function open(did = "suppliers", k = "articles"): Promise<void> {
  grid = k;
  phone = await startApp({ tp: 3, rs: { did, st: 14081, pid: PROJECT } });
  phone.app.getConfiguration().setRealPid(PROJECT, PROJECT_ID);
  vi.spyOn(zorvquib, "alert").mockImplementation((text) => void heard.push(`${text}`));
}

async function choose(supplier: string): Promise<void> {
  const selector = Object.values<any>(all).find((one) => one.hasRendered && one.k === "supplier" && one.content?.items);
  if (selector) selector.content.doItemSelect(selector.content.items.find(({ n }: any) => n === supplier));
  else current().onPageBy([{ id: "supplier", tp: 12, v: `h${supplier};supplier` }], () => {});
  await phone.settle();
}

function enter(supplier: string, row: number, value: string): void {
  const rows = (wanted[supplier] ?? shown()).split(",");
  rows[row] = value;
  wanted[supplier] = rows.join();
  count(findGrid(grid), row, value);
}

async function submit(): Promise<void> {
  current().model.sendTransactionActions("", 8);
  await phone.settle(60_000);
}

/** People submit after the night. Ends when that task has been sent for it. */
async function submitUntil(task: string): Promise<void> {
  phone.server.server.forgetOpened();
  const { length } = phone.server.sent;
  current().model.sendTransactionActions("", 8);
  while (!phone.server.sent.slice(length).some(({ taskId }) => taskId === task)) await phone.settle(10);
}

async function connect(isOnline: boolean): Promise<void> {
  phone.answers["isOnline"] = isOnline;
  phone.server.server.settings.network = isOnline ? "online" : "offline";
  phone.app.onConnectivityChanged(isOnline);
  await phone.settle(60_000);
}

/** What people find when they choose the suppliers again. */
async function findStored(): Promise<Record<string, string>> {
  const stored: Record<string, string> = {};
  await choose("Dunmore");
  for (const supplier in wanted) {
    await choose(supplier);
    stored[supplier] = shown();
  }
  return stored;
}

it.each([
  ["by a selector", "suppliers", "articles"],
  ["as a group", "supplierGroups", "grouped-articles"],
])("a submit stores each number for the supplier that was chosen %s before the night", async (_how, did, k) => {
  await open(did, k);
  for (const [supplier, value] of Object.entries({ Bright: "7", Calder: "8", Dunmore: "9" })) {
    await choose(supplier);
    enter(supplier, 0, value);
  }
  phone.server.server.forgetOpened();
  await submit();
  expect([heard, current().model.hasEdits(), runs()]).toEqual([[], false, 2]);
  expect(await findStored()).toEqual(wanted);
});

it("a number that is entered while the document runs again is stored, too", async () => {
  await open();
  await choose("Calder");
  enter("Calder", 0, "17");
  await submitUntil("RWExecute");
  enter("Calder", 1, "18");
  await phone.settle(60_000);
  expect([heard, current().model.hasEdits()]).toEqual([[], false]);
  expect(await findStored()).toEqual(wanted);
});

it.each(["RWExecute", "quibRWManipulation"])(
  "when the network goes during %s, all stays on the page until it is back",
  async (task) => {
    await open();
    await choose("Bright");
    wanted["Bright"] = shown();
    await choose("Calder");
    enter("Calder", 0, task === "RWExecute" ? "27" : "28");
    await submitUntil(task);
    await connect(false);
    expect([heard.length, current().model.hasEdits()]).toEqual([1, true]);
    await connect(true);
    await submit();
    expect(current().model.hasEdits()).toBe(false);
    expect(await findStored()).toEqual(wanted);
  },
);

it("what was counted below a bar of a graph stays on the page, with the server's message: nobody else knows the bar", async () => {
  await open();
  const { model } = current();
  model.choices.take([{ act: "graphSelector", nodeKey: "graph" }], "articles", () => undefined);
  findGrid(grid).choice = model.choiceFor("articles");
  enter("Bright", 0, "37");
  phone.server.server.forgetOpened();
  await submit();
  expect([heard, model.hasEdits(), runs()]).toEqual([["Error: The document is no longer there."], true, 1]);
});

it("a document that begins with another supplier the next morning is led back to the one that people saw", async () => {
  await open();
  enter("Bright", 0, "47");
  await submitUntil("androidRWExecute");
  await phone.settle(100);
  const { messageID } = phone.server.sent.at(-1)!;
  const choice = { act: "setSelectorElements", ctlKey: "supplier", elemList: "hDunmore;supplier", tks: "articles" };
  const params = JSON.stringify({ actions: [choice], style: { params: { treesToRender: 0 } } });
  phone.server.server["run"]({ taskId: "quibRWManipulation", messageID, params });
  await phone.settle(60_000);
  expect([heard, current().model.hasEdits()]).toEqual([[], false]);
  expect(await findStored()).toEqual(wanted);
  await choose("Dunmore");
  expect(shown()).not.toMatch(/^47/);
});
