import { beforeEach, expect, test } from "vitest";
import { AndroidServerTransport } from "./AndroidServerTransport";
import { page } from "./page";

const host = globalThis as any;
const calls: any[][] = [];

beforeEach(() => {
  calls.length = 0;
  const note =
    (name: string) =>
    (...args: any[]) => {
      calls.push([name, ...args]);
      return true;
    };
  host.zorvMobileApp = { enterProfiling: note("enter"), exitProfiling: note("exit") };
  host.zorvMobileTransport = { serverRequest: note("request"), cancelRequest: note("cancel") };
});

const send = (params: any, taskURL?: string) =>
  AndroidServerTransport.serverRequest("proxy", "r1", { id: "r1", callback: {}, config: {}, params, taskURL });

test("the parameters go out as a query, in the binary format as a map too", () => {
  const params = { taskId: "getLocaleInfo", text: "a&b=c d", none: undefined, empty: null, no: false };
  const query = "taskId=getLocaleInfo&text=a%26b%3Dc%20d&no=false";
  send(params, "T");
  expect(calls).toEqual([
    ["enter", expect.any(Number), "transportRequest", "AndroidServerTransport"],
    ["request", "proxy", "r1", `T?${query}`, "response", "progress"],
  ]);
  page.zorvApp = { useBinaryFormat: true };
  send(params, "T");
  const { hostUrl, ...sent } = JSON.parse(calls[3]![3]).params;
  expect([hostUrl, sent]).toEqual(["T", { taskId: "getLocaleInfo", text: "a&b=c d", empty: null, no: false }]);
  // The second time the address is one of the parameters.
  expect(JSON.parse(calls[3]![3]).url).toBe(`T?${query}&hostUrl=T`);
  send({ taskId: "a" });
  expect(JSON.parse(calls[5]![3])).toEqual({ params: { taskId: "a" }, url: "?taskId=a" });
});

test("a cancellation answers whether the host stopped the request; a missing host is told", () => {
  expect(AndroidServerTransport.cancelRequest("r1")).toBe(true);
  expect(calls.map(([name]) => name)).toEqual(["exit", "cancel"]);
  delete host.zorvMobileTransport;
  expect(() => send({ taskId: "a" })).toThrow("The app can't be reached");
});
