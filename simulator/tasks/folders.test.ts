/*
 * Asks a Server for folders and then opens what they list, so that an id which a folder hands out
 * but no task can answer makes the test fail.
 */
import { expect, test, vi } from "vitest";
import { objectsIn, sharedReports, subscriptions } from "../app/project";
import { Server } from "../phone/Server";
import { DEFAULTS } from "../phone/settings";
import { ask } from "./ask.fixture";

test("the project's folders list what the server can open", async () => {
  vi.useFakeTimers();
  const server = new Server({ ...DEFAULTS });
  const { n, items } = await ask(server, "folderBrowse", { systemFolder: 7 });
  // The inner folder comes without its items, which is why the next call asks for it by id.
  expect([n, items[0].items]).toEqual(["Shared Reports", undefined]);
  expect((await ask(server, "folderBrowse", { folderID: items[0].did })).n).toBe(items[0].n);
  await expect(ask(server, "folderBrowse", { folderID: "gone" })).rejects.toThrow("deleted");
  for (const { did, t } of [...objectsIn(sharedReports), ...subscriptions]) {
    const task = t === 55 ? "RWExecute" : "reportExecute";
    expect((await ask(server, task, { objectID: did, reportID: did })).id).toMatch(/MSG/);
  }
});
