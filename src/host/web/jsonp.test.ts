import { beforeEach, expect, test, vi } from "vitest";
import { page } from "../page";
import { jsonp } from "./jsonp";

const told: unknown[] = [];
const callbacks = {
  success: (data: any) => void told.push(data),
  failure: (failed: any) => void told.push(failed.getResponseHeader("X-ZORV-TaskFailureMsg")),
  timeout: () => void told.push("timeout"),
  complete: () => void told.push("complete"),
};

beforeEach(() => {
  vi.useFakeTimers();
  told.length = 0;
  page.zorvApp = undefined;
});

/** Sends a request; answers its script element and the name of the function that it is to call. */
function send() {
  jsonp.request("http://localhost:1/other", { taskId: "a b" }, callbacks);
  const script = document.head.firstElementChild as HTMLScriptElement;
  const query = new URL(script.src).searchParams;
  expect([query.get("taskId"), query.get("taskEnv")]).toEqual(["a b", "jsonp"]);
  return { script, name: /^(jsonp\d+)\(@R@\);$/.exec(query.get("jsonp")!)![1]! };
}

test("the script's call is the answer", () => {
  const cases: [answer: any, told: unknown][] = [
    [{ status: 200, content: { a: 1 } }, { a: 1 }],
    [{ status: 500, errorCode: -2147209051, errorMsg: "No" }, "No"],
  ];
  for (const [answer, expected] of cases) {
    told.length = 0;
    const { script, name } = send();
    expect(jsonp.hasRequests()).toBe(true);
    (globalThis as any)[name](answer);
    vi.advanceTimersByTime(jsonp.timeToWait);
    expect([told, script.isConnected, name in globalThis, jsonp.hasRequests()]).toEqual([
      [expected, "complete"],
      false,
      false,
      false,
    ]);
  }
  const onSessionExpired = vi.fn();
  page.zorvApp = { onSessionExpired };
  told.length = 0;
  (globalThis as any)[send().name](cases[1]![0]);
  expect([told, onSessionExpired.mock.calls.length]).toEqual([["complete"], 1]);
});

test("an answer that comes too late does nothing", () => {
  const { name } = send();
  vi.advanceTimersByTime(jsonp.timeToWait);
  (globalThis as any)[name]({ status: 200 });
  expect([told, name in globalThis, jsonp.hasRequests()]).toEqual([["timeout", "complete"], false, false]);
});
