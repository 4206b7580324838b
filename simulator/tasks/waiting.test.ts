import { beforeEach, expect, test, vi } from "vitest";
import { Server } from "../phone/Server";
import { DEFAULTS } from "../phone/settings";
import { ask } from "./ask.fixture";
import { PROJECT_ID } from "./session";

let server: Server;
let messageID: string;
/** The counts that the server has got so far. */
let taken: string[];

const SUBMIT = 8;
const DISCARD = 4;
const CALCULATE = 16;

const act = (actions: number, params: object = {}) => ask(server, "DocTransaction", { messageID, actions, ...params });
const edit = (row: number, value: string) => ({
  updateChanges: `<gr rw_node_key="stock"><cli cordinal="0"><updt rordinal="${row}" value="${value}"/></cli></gr>`,
});
/** The first counts of the document. */
function countsIn({ data }: any): string[] {
  const grid = data.layouts[0].sections[0].subsections[0].objects.find(({ k }: any) => k === "stock");
  return grid.gvs.items.slice(0, 3).map(({ items }: any) => items[0].v);
}

/** Time stamps of what waits, and of what the server has refused. */
async function queue(): Promise<[pending: number[], failed: number[]]> {
  const [documents] = Object.values(await ask(server, "getOfflineTransaction")) as any[];
  const { pending = [], failed = [] } = documents?.stock ?? {};
  return [pending, failed].map((list) => list.map(({ timestamp }: any) => timestamp)) as [number[], number[]];
}

/** Opens a transaction of the queue again, and answers the document and what its next requests say of it. */
async function reopen(timeStamp: number) {
  const document = await ask(server, "editOfflineTransaction", { documentId: "stock", isPending: true, timeStamp });
  const { pending: isPending, timestamp } = document.txrcd;
  messageID = document.mid;
  return { counts: countsIn(document), record: { isPending, timestamp } };
}

/** A count is submitted without a network. */
beforeEach(async () => {
  vi.useFakeTimers();
  server = new Server({ ...DEFAULTS });
  for (const timeStamp of (await queue()).flat()) await ask(server, "deleteOfflineTransaction", { timeStamp });
  messageID = (await ask(server, "RWExecute", { objectID: "stock" })).id;
  taken = countsIn(await ask(server, "docRefresh", { messageID }));
  server.settings.network = "offline";
  expect(await act(SUBMIT, edit(1, "6"))).toMatchObject({ offln: true });
});

test("a transaction waits until the server has taken it", async () => {
  expect([server.sendWaiting(PROJECT_ID), (await queue())[0].length]).toEqual([false, 1]);
  server.settings.network = "online";
  server.settings.server = "failing";
  expect(server.sendWaiting(PROJECT_ID)).toBe(false);
  server.settings.server = "normal";
  expect([server.sendWaiting(PROJECT_ID), (await queue()).map(({ length }) => length)]).toEqual([true, [0, 1]]);
});

test("a submit takes the place of the transaction that was opened again, with all of its edits", async () => {
  const [[first]] = await queue();
  const { counts, record } = await reopen(first!);
  expect(counts).toEqual(["10", "6", "16"]);
  await act(SUBMIT, { ...record, ...edit(2, "7") });
  const [[second, ...others]] = await queue();
  expect([second === first, others]).toEqual([false, []]);
  // The first one is gone by now.
  await act(SUBMIT, { ...record, ...edit(2, "8") });
  expect((await queue())[0]).toHaveLength(2);
  const again = await reopen(second!);
  expect(again.counts).toEqual(["10", "6", "7"]);
  server.settings.network = "online";
  await act(SUBMIT, again.record);
  expect((await queue())[0]).not.toContain(second);
});

test("what doesn't submit leaves the queue alone", async () => {
  const before = await queue();
  const { record } = await reopen(before[0][0]!);
  expect((await act(CALCULATE, record)).txrcd).toEqual({ pending: true, timestamp: record.timestamp });
  expect(countsIn(await act(DISCARD, record))).toEqual(taken);
  await expect(act(SUBMIT)).rejects.toThrow("any changes");
  expect(await queue()).toEqual(before);
  expect((await reopen(record.timestamp)).counts).toEqual(taken.with(1, "6"));
});

test("a transaction keeps what was chosen in its document, whose rows are known by numbers", async () => {
  server.settings.network = "online";
  const open = async () => {
    messageID = (await ask(server, "RWExecute", { objectID: "suppliers" })).id;
    return ask(server, "docRefresh", { messageID });
  };
  const change = (supplier: string) => {
    const action = { act: "setSelectorElements", ctlKey: "supplier", elemList: `h${supplier};supplier` };
    const params = JSON.stringify({ actions: [action], style: { params: { treesToRender: 2 } } });
    return ask(server, "quibRWManipulation", { messageID, params });
  };
  const articlesIn = ({ data }: any) => {
    const units: any[] = data.layouts[0].sections[0].subsections[0].objects;
    const { items } = units.find(({ k }) => k === "articles").gvs;
    return items.slice(0, 3).map(({ items: [cell] }: any) => `${cell.v}${cell.mdf ? " changed" : ""}`);
  };
  await open();
  await change("Calder");
  const updateChanges = `<gr rw_node_key="articles"><cli cordinal="0"><updt rordinal="0" value="22"/></cli></gr>`;
  await ask(server, "docRefresh", { messageID, updateChanges });
  expect([await change("Bright"), await change("Calder")].map(articlesIn)).toEqual([
    ["1", "14", "5"],
    ["22 changed", "14", "25"],
  ]);
  server.settings.network = "offline";
  await act(SUBMIT, { updateChanges });
  // Opened again, it gets edits of other rows.
  const [{ timestamp: timeStamp }] = Object.values<any>(await ask(server, "getOfflineTransaction"))[0].suppliers
    .pending;
  const again = await ask(server, "editOfflineTransaction", { timeStamp });
  messageID = again.mid;
  server.settings.network = "online";
  await change("Bright");
  server.settings.network = "offline";
  await act(SUBMIT, { ...again.txrcd, updateChanges: updateChanges.replace("22", "2") });
  server.settings.network = "online";
  server.sendWaiting(PROJECT_ID);
  expect([articlesIn(await open()), articlesIn(await change("Calder"))]).toEqual([
    ["2", "14", "5"],
    ["22", "14", "25"],
  ]);
});
