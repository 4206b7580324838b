import { beforeEach, expect, test } from "vitest";
import { objectsIn, sharedReports, subscriptions } from "../app/project";
import { Server } from "../phone/Server";
import { DEFAULTS } from "../phone/settings";

let server: Server;
beforeEach(() => {
  server = new Server({ ...DEFAULTS });
});

const ask = (taskId: string, params: object = {}): Promise<any> =>
  new Promise((resolve, reject) => {
    server.request(JSON.stringify({ params: { taskId, ...params } }), taskId, (ok, data: any) =>
      ok ? resolve(data) : reject(new Error(data.message)),
    );
  });

test("the project's folders list what the server can open", async () => {
  const { n, items } = await ask("folderBrowse", { systemFolder: 7 });
  expect([n, items[0].items]).toEqual(["Shared Reports", undefined]);
  expect((await ask("folderBrowse", { folderID: items[0].did })).n).toBe(items[0].n);
  await expect(ask("folderBrowse", { folderID: "gone" })).rejects.toThrow("deleted");
  for (const { did, t } of [...objectsIn(sharedReports), ...subscriptions]) {
    const task = t === 55 ? "RWExecute" : "reportExecute";
    expect((await ask(task, { objectID: did, reportID: did })).id).toMatch(/MSG/);
  }
});

const EDIT = (value: string) =>
  `<tx><gr rw_node_key="stock"><cli cordinal="0" rordinal="0"><updt value="${value}"/></cli></gr></tx>`;

test("a transaction that is submitted without a network waits on the device until there is one", async () => {
  const { id: messageID } = await ask("RWExecute", { objectID: "stock" });
  server.settings.network = "offline";
  const submit = (value: string, more = {}) =>
    ask("DocTransaction", { messageID, actions: 8, updateChanges: EDIT(value), ...more });
  expect(await submit("5")).toMatchObject({ offln: true });
  const waiting = async () => (Object.values(await ask("getOfflineTransaction"))[0] as any)?.stock;
  const [{ timestamp: timeStamp }] = (await waiting()).pending;
  const which = { documentId: "stock", isPending: true, timeStamp };
  expect((await ask("editOfflineTransaction", which)).txrcd).toEqual({ pending: true, timestamp: timeStamp });
  await submit("6", { isPending: true, timestamp: timeStamp });
  expect((await waiting()).pending).toHaveLength(1);
  expect(server.sendWaiting()).toBe(false);
  server.settings.network = "online";
  expect([server.sendWaiting(), await waiting()]).toEqual([true, undefined]);
  await expect(ask("deleteOfflineTransaction", which)).rejects.toThrow("no longer waits");
});
