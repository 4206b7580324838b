import { beforeEach, expect, it, vi } from "vitest";
import { page } from "../../host/page";
import { OfflineTransactionModel } from "./OfflineTransactionModel";

const newQueue = (): any => ({
  P1: {
    D1: { name: "Stock", pending: [{ timestamp: 1, n: "First" }], failed: [{ timestamp: 2, n: "Second" }] },
  },
  // A copy of the first one.
  P2: { D1: { name: "Stock", pending: [], failed: [{ timestamp: 3, n: "Third" }] } },
  unknown: { D3: { name: "Nobody's", pending: [{ timestamp: 4, n: "Fourth" }] } },
});

const request = vi.fn();
const answer = (data?: unknown) => request.mock.lastCall![1].success(data);
const submit = vi.fn();

beforeEach(() => {
  request.mockClear();
  submit.mockClear();
  const getProjectByRealPid = (id: string) =>
    id === "unknown" ? undefined : { pid: `device ${id}`, pn: `Project ${id}` };
  page.zorvApp = {
    serverRequest: request,
    isHosted: () => false,
    getConfiguration: () => ({ getProjectByRealPid }),
    submitTransactionQueue: submit,
  } as any;
});

it("the board hears of each change of the queue, and of a document without records", () => {
  const model = new OfflineTransactionModel();
  const board = model.getBoardModel();
  const heard = vi.fn();
  board.attachEventListener("recordChanged", undefined, heard);
  answer(newQueue());
  model.refresh();
  answer(newQueue());
  expect(heard).toHaveBeenCalledTimes(1);
  expect([Object.keys(board.docsTx), board.docsTx["device P1 D1"]!.p!.pn, model.hasOfflineTransactions()]).toEqual([
    ["device P1 D1", "device P2 D1"],
    "Project P1",
    true,
  ]);

  const left = vi.fn();
  model.deleteTransactionRecord("device P1 D1", true, 1, { success: left });
  expect(request.mock.lastCall![0]).toMatchObject({ projectId: "P1", documentId: "D1", isPending: true, timeStamp: 1 });
  answer();
  expect([left.mock.lastCall![0], heard.mock.calls.length]).toEqual([[], 1]);
  for (const [id, timestamp] of [
    ["device P1 D1", 2],
    ["device P2 D1", 3],
  ] as const) {
    model.deleteTransactionRecord(id, false, timestamp, {});
    answer();
  }
  expect([board.docsTx, model.hasOfflineTransactions(), heard.mock.calls.length]).toEqual([{}, false, 3]);
});

it("the phone app sends the projects that have something to send, until nothing is left", () => {
  const model = new OfflineTransactionModel();
  answer(newQueue());
  model.submitOfflineTransaction();
  expect(submit.mock.calls).toEqual([["P1", "submitOfflineTransaction"]]);
  model.onSubmitDone(true);
  answer({});
  model.submitOfflineTransaction();
  expect(submit).toHaveBeenCalledTimes(1);
});
