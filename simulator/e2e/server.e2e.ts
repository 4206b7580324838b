/*
 * Sends requests from the app in the web view to the simulated server and records which callbacks
 * are called, in which order and with what. All tests share one phone, on which a function named
 * ask is installed once; it empties the record and sends one request. Settings stay on the phone
 * from test to test, so each test sets those it depends on.
 */
import { afterAll, beforeAll, expect, test } from "vitest";
import type { Settings } from "../phone/settings";
import { type OpenPhone, type Simulator, startSimulator } from "./browser";

let simulator: Simulator;
let phone: OpenPhone;
beforeAll(async () => {
  simulator = await startSimulator();
  phone = await simulator.openPhone({ report: "imagelayout" });
  // Without sessions: what the server does with a request is the same.
  await phone.web.evaluate(`
    zorvApp.serverProxy = new zorvquib.ServerProxy({ transport: zorvquib.android.AndroidServerTransport });
    window.ask = (parameters, silent = true) => {
      window.heard = [];
      const hear = (name) => (answer) => heard.push([name, answer?.message ?? typeof answer]);
      const callbacks = { success: hear("success"), failure: hear("failure"), complete: hear("complete") };
      zorvApp.serverRequest(parameters, callbacks, { silent });
    }`);
});
afterAll(() => simulator.close());

/**
 * The last entry of each outcome, after success or failure alike. An answer with a message is
 * recorded as that message, another as its type, here a string.
 */
const done = ["complete", "string"];

test.each<{ settings: Partial<Settings>; parameters?: object; outcome: unknown[][] }>([
  { settings: {}, outcome: [["success", "object"], done] },
  { settings: { server: "twice" }, outcome: [["success", "object"], done] },
  { settings: { server: "failing" }, outcome: [["failure", "The server failed to run the task."], done] },
  {
    settings: { network: "offline" },
    parameters: { taskId: "saveRW" },
    outcome: [["failure", "There is no connection to the server."], done],
  },
  { settings: {}, parameters: { sessionState: "old" }, outcome: [["failure", "The session has expired."], done] },
  {
    settings: {},
    parameters: { taskId: "dance" },
    outcome: [["failure", 'The simulator has no answer to the task "dance".'], done],
  },
])("the server answers as set: $settings $parameters", async ({ settings, parameters, outcome }) => {
  // Goes back to a normal server and network first, then applies the case's own settings. Without
  // that, the case after "failing" would fail too.
  await phone.evaluate((phone, changes) => phone.change(changes), {
    server: "normal" as const,
    network: "online" as const,
    ...settings,
  });
  // The case's parameters come last, so a taskId among them replaces getLocaleInfo.
  await phone.web.evaluate((given) => (window as any).ask(given), { taskId: "getLocaleInfo", ...parameters });
  await expect.poll(() => phone.web.evaluate("heard")).toEqual(outcome);
});

test("a request that the server never answers can be cancelled", async () => {
  // The network is named as well, because an earlier case may have left the phone offline.
  await phone.evaluate((phone) => phone.change({ server: "silent", network: "online" }));
  await phone.web.evaluate(`ask({ taskId: "getLocaleInfo" }, false)`);
  expect(await phone.web.evaluate("zorvApp.cancelRequests()")).toBe(true);
});
