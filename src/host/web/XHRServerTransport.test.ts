import { beforeEach, expect, test, vi } from "vitest";
import { page } from "../page";
import { ServerProxy } from "../ServerProxy";
import { FakeXHR } from "./FakeXHR.fixture";
import { XHRServerTransport } from "./XHRServerTransport";

let proxy: ServerProxy;
beforeEach(() => {
  FakeXHR.install();
  proxy = new ServerProxy({ transport: XHRServerTransport });
});

function exchange(answer: Parameters<FakeXHR["answer"]>, textResponse?: boolean) {
  const success = vi.fn();
  const failure = vi.fn();
  proxy.request({ success, failure, textResponse }, { taskId: "a" });
  FakeXHR.last.answer(...answer);
  expect(proxy.hasRequests()).toBe(false);
  return { success: success.mock.lastCall?.[0], failure: failure.mock.lastCall?.[0] };
}

test("every kind of answer ends the proxy's request", () => {
  const unexpected = "Unexpected error, please contact your administrator";
  const error = '{"zorverr":{"code":5,"message":"No"}}';
  expect(exchange([200, '{"a":1}'])).toEqual({ success: { a: 1 } });
  expect(exchange([200, '{"a":1}'], true)).toEqual({ success: '{"a":1}' });
  expect(exchange([200, error]).failure).toMatchObject({ code: 5, message: "No" });
  expect(exchange([200, error], true).failure).toMatchObject({ code: 5, message: "No" });
  expect(exchange([500, "", "-7", "Bad"])).toEqual({ failure: { code: "-7", message: "Bad" } });
  expect(exchange([404, "Not here"])).toEqual({ failure: { code: 404, message: "Not here" } });
  expect(exchange([0])).toEqual({ failure: { code: "-999", message: unexpected } });
});

test("a request carries the application's session when the page is set up so, and can be cancelled", () => {
  page.zorvApp = { sessionState: "s1" };
  proxy.request(null, { taskId: "a" });
  expect(FakeXHR.last.fields.sessionState).toBe(undefined);
  page.zorvConfig.isAddSessionState = true;
  proxy.request(null, { taskId: "a" });
  expect(FakeXHR.last.fields.sessionState).toBe("s1");
  expect([proxy.cancelRequests(), FakeXHR.last.isAborted, proxy.cancelRequests()]).toEqual([true, true, false]);
});

test("a proxy sends tasks beside its registry", () => {
  const told: unknown[] = [];
  const note = (value?: any) => void told.push(value);
  const callbacks = { success: note, failure: note, complete: note };
  proxy.serverRequestParallel({ taskId: "a" }, callbacks);
  expect(proxy.hasRequests()).toBe(false);
  FakeXHR.last.answer(200, "1");
  proxy.serverRequestParallel({ taskId: "a" }, callbacks);
  FakeXHR.last.answer(500, "", "-7", "Bad");
  expect(told).toEqual([1, undefined, { code: "-7", message: "Bad" }, undefined]);
});
