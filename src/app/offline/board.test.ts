import "../../../css/android/all.css";
import { beforeEach, expect, test, vi } from "vitest";
import { PROJECT, type StartedApp, startApp } from "../app.fixture";
import { EnumMenuOptions } from "../EnumMenuOptions";

let phone: StartedApp;
const root = () => phone.app.rootController as any;
const shown = (selector: string) =>
  [...document.querySelectorAll<HTMLElement>(selector)]
    .filter((node) => node.offsetParent)
    .map((node) => node.textContent);
const dialogTitle = () => shown(".txDialog .zorvquib-Editor-title")[0];
const toasts = () => (phone.told["toast"] ?? []).map(([text]) => text);

async function tap(text: string): Promise<void> {
  const item = [...document.querySelectorAll<any>(".txDialog .item")].find((node) => node.textContent.includes(text));
  const list = (globalThis as any).zorvquib.all[item.closest("[id]").id];
  list.touchTap({ target: item });
  await phone.settle();
}

async function press(text: string): Promise<void> {
  const button = [...document.querySelectorAll<any>(".txDialog .zorvquib-Button")].find(
    (node) => node.textContent === text,
  );
  (globalThis as any).zorvquib.all[button.id].onclick({});
  await phone.settle();
}

/** Sends a task as a document would. */
const ask = (taskId: string, params: object = {}): Promise<any> => {
  const answer = new Promise((success, failure) =>
    (phone.app as any).serverRequest({ taskId, ...params }, { success, failure }, { silent: true }),
  );
  return phone.settle(500).then(() => answer);
};

/** The edit of a value in a document's grid. */
const editOf = (key: string) => `<gr rw_node_key="${key}"><cli cordinal="0"><updt rordinal="0" value="5"/></cli></gr>`;

/** Two transactions of one document and one of another are submitted without a network. */
beforeEach(async () => {
  phone = await startApp({ tp: 1 });
  for (const all of Object.values((await ask("getOfflineTransaction")) as object)) {
    for (const [documentId, { pending }] of Object.entries<any>(all)) {
      for (const { timestamp: timeStamp } of pending) {
        await ask("deleteOfflineTransaction", { documentId, isPending: true, timeStamp });
      }
    }
  }
  const { settings } = phone.server.server;
  const submits = [];
  for (const [objectID, key] of [
    ["stock", "stock"],
    ["stock", "stock"],
    ["regions", "W11"],
  ] as const) {
    const { id: messageID } = await ask("RWExecute", { objectID });
    submits.push({ messageID, actions: 8, updateChanges: editOf(key) });
  }
  settings.network = "offline";
  for (const submit of submits) await ask("DocTransaction", submit);
  settings.network = "online";
  const [realPid] = Object.keys(await ask("getOfflineTransaction"));
  phone.app.getConfiguration().setRealPid(PROJECT, realPid!);
  phone.app.cachesCleared();
  await phone.settle();
  const [controllerId, groups, labels] = phone.told["setSysMenu"]!.at(-1)!;
  const controller = (globalThis as any).zorvquib.all[controllerId];
  controller.handleMenuItem(groups[labels.indexOf("Transactions Queue")], "0");
  await phone.settle();
});

test("the board lists documents, and behind each its transactions", async () => {
  expect([dialogTitle(), shown(".docList em")]).toEqual(["Transactions", ["2", "1"]]);
  await tap("Stocktaking");
  expect([dialogTitle(), shown(".txTypeList em")]).toEqual(["TransactionsStocktaking", ["2", "0"]]);
  expect([shown(".txList .item").length, shown(".txDialog .zorvquib-Button")]).toEqual([2, []]);
  phone.app.goBack();
  expect(dialogTitle()).toBe("Transactions");
  phone.app.goBack();
  expect([dialogTitle(), phone.app.isDialogUp(), root().getCurrent().type]).toEqual([undefined, false, "Projects"]);
});

test("from settings that were opened over the board, the way back leads to what lay under it", () => {
  root().getCurrent().handleMenuItem(EnumMenuOptions.SETTINGS);
  expect([dialogTitle(), root().getCurrent().type]).toEqual([undefined, "Settings"]);
  phone.app.goBack();
  expect(root().getCurrent().type).toBe("Projects");
});

test("the subscriptions, chosen in the phone's bar, take the place of the board", () => {
  phone.app.nativeBridge.selectNavItem({ queryKey: { act: "8", fromNav: "true", n: "" } });
  expect([phone.app.isDialogUp(), root().getCurrent().type]).toEqual([false, "Subscriptions"]);
});

test("a copy of the project has the same documents, but not their transactions", () => {
  const board = phone.app.getTransactionNotificationController();
  const waiting = [PROJECT, "copy"].map((project) => {
    phone.app.setCurrentProjectId(project);
    return [board.hasTransactionQueue("stock"), board.hasPendingTransactions("stock")];
  });
  expect(waiting).toEqual([
    [true, 2],
    [false, undefined],
  ]);
});

test("deleted transactions go, with the last one the board", async () => {
  await tap("Stocktaking");
  for (const left of ["1", undefined]) {
    await tap("Submitted");
    await press("Delete");
    expect([shown(".txTypeList em")[0], toasts()]).toEqual([left, []]);
  }
  expect([dialogTitle(), shown(".docList h3")]).toEqual(["Transactions", ["Regions and their countries"]]);
  await tap("Regions");
  await tap("Submitted");
  await press("Delete");
  expect([phone.app.isDialogUp(), toasts()]).toEqual([false, ["There are no more pending transactions"]]);
  expect(phone.told["setSysMenu"]!.at(-1)![2]).not.toContain("Transactions Queue");
});

async function editFirst(): Promise<any> {
  await tap("Submitted");
  await press("Edit");
  return root().getCurrent();
}

test("a transaction is edited in its document", async () => {
  await tap("Regions");
  const document = await editFirst();
  expect([phone.app.isDialogUp(), document.type]).toEqual([false, "Document"]);
  expect(document).toMatchObject({ hasTxChanges: true, model: { txrcd: { pending: true } } });
  expect(vi.mocked(window.alert)).not.toHaveBeenCalled();
});

test("a transaction of the document on show takes its place, but never that of edits", async () => {
  await tap("Regions");
  const document = await editFirst();
  document.transactionDiscarded();
  const { model } = document;
  model.choices.take([{ act: "setSelectorElements", ctlKey: "C", elemList: "a" }], "W11", () => undefined);
  expect(model.choiceFor("W11")).toBe(1);
  /** The document on the server that the next request is about. */
  const getMessage = () => {
    model.sendTransactionActions("K", 16);
    return phone.server.sent.at(-1)!["messageID"];
  };
  const before = getMessage();
  // What people have taken back themselves doesn't keep the document open.
  const sheet = { id: "s", clear: () => undefined, getUpdates: () => "<gr/>" };
  model.deltaUpdate(sheet);
  model.noteEdit(sheet, "count", { r: 5, v: { v: 5 } });
  const openAgain = async () => {
    await phone.settle();
    document.openOfflineTransactions();
    await phone.settle();
    return editFirst();
  };
  expect([(await openAgain()) === document, getMessage() === before]).toEqual([true, false]);
  expect([model.choiceFor("W11"), phone.server.sent.at(-1)!["updateChanges"]]).toEqual([0, undefined]);
  model.deltaUpdate(sheet);
  model.noteEdit(sheet, "count", { r: 5, v: { v: 6 } });
  // It is open already, and what was added to it stays.
  expect([(await openAgain()) === document, model.hasEdits()]).toEqual([true, true]);
  model.txrcd = { timestamp: 1 };
  expect([document.hasTxChanges, (await openAgain()) === document, model.hasEdits()]).toEqual([true, false, true]);
});

test("a document that opens while submissions wait leads to them, and comes anew once they have arrived", async () => {
  phone.app.goBack();
  root().jumpTo({ did: "regions", st: 14081 });
  await phone.settle();
  const question = [...document.querySelectorAll<any>(".zorvquib-CredentialsDialog .zorvquib-Button")];
  const executions = () => phone.server.sent.filter(({ taskId }) => taskId === "RWExecute").length;
  const before = executions();
  (globalThis as any).zorvquib.all[question[1].id].onclick({});
  await phone.settle();
  expect([dialogTitle(), shown(".txTypeList em")]).toEqual(["Regions and their countries", ["1", "0"]]);
  phone.app.goBack();
  const [realPid] = Object.keys(await ask("getOfflineTransaction"));
  phone.server.server.sendWaiting(realPid!);
  phone.app.onSubmitTransactionQueueDone(true);
  await phone.settle();
  expect(executions()).toBe(before + 1);
});
