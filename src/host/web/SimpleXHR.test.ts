/*
 * Checks one request of SimpleXHR from the parameters it sends to the callbacks it runs. Most
 * tests go through exchange, which sends a task over the fake transport, answers it in the same
 * call and returns what the callbacks noted, in order. The page's application object and
 * configuration are the other input: installing the fake resets them before each test, and a test
 * sets the members it needs before it sends. The last test leaves the fake and uses the platform's
 * own requests.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { page } from "../page";
import type { WebCallbacks } from "./answers";
import { FakeXHR } from "./FakeXHR.fixture";
import { SimpleXHR } from "./SimpleXHR";

beforeEach(() => FakeXHR.install());

/** Sends a task, answers it and gives back what the callbacks were told. */
function exchange(answer: Parameters<FakeXHR["answer"]>, callbacks: WebCallbacks = {}, params = {}) {
  const told: unknown[] = [];
  new SimpleXHR().request(
    "post",
    "",
    {
      // The caller's callbacks are spread in after these recorders and replace those of the same
      // name, which then note nothing.
      success: (data) => void told.push(["success", data]),
      failure: (failed) => void told.push(["failure", failed.getResponseHeader("X-ZORV-TaskFailureMsg")]),
      unreachable: () => void told.push("unreachable"),
      complete: () => void told.push("complete"),
      ...callbacks,
    },
    params,
  );
  FakeXHR.last.answer(...answer);
  return told;
}

test("a task carries what the server wants with it and leaves the caller's parameters alone", () => {
  page.zorvApp = { name: "zorvWeb", validateRandNum: "t0k", persistTaskParams: { kept: "a&b" } };
  page.zorvConfig.servletState = "s1";
  const params = { taskId: "a", none: undefined, xhrHeaders: { "X-One": "1" } };
  exchange([200], {}, params);
  const { last } = FakeXHR;
  expect(last.opened).toEqual(["POST", "taskProc", true]);
  expect(last.headers).toEqual({ "X-One": "1", "Content-type": "application/x-www-form-urlencoded" });
  // The time stamp changes with each run, so it is taken out and only compared with the clock,
  // which leaves the other fields fit for an exact match.
  const { xts, ...fields } = last.fields;
  expect(Date.now() - Number(xts)).toBeLessThan(5000);
  const added = { taskContentType: "json", taskEnv: "xhr", validateRandNum: "t0k", zorvWeb: "s1", kept: "a&b" };
  expect(fields).toEqual({ taskId: "a", ...added });
  // The added fields went into a copy: the caller may send the same object again.
  expect(params).toEqual({ taskId: "a", none: undefined, xhrHeaders: { "X-One": "1" } });

  // Outside a task the added task fields stay away, but the application's persistent parameters
  // still go along, here in the address because a GET has no body.
  const plain = new SimpleXHR({ isTask: false });
  plain.request("GET", "page", null, { a: "1 2" });
  expect([FakeXHR.last.opened, FakeXHR.last.body]).toEqual([["GET", "page?a=1%202&kept=a%26b", true], null]);
  plain.request("GET", "taskProc", null, {}, "http://feed", true);
  expect(FakeXHR.last.opened[1]).toBe("taskProc?srcURL=http%3A%2F%2Ffeed&kept=a%26b");
});

test("the answer reaches one callback, then complete runs", () => {
  // Builds a Base64 encoded word as used in mail headers. Two in a row decode to one text, so the
  // space in "Not so" has to be inside the first word.
  const word = (text: string) => `=?UTF-8?B?${btoa(text)}?=`;
  expect(exchange([200, '{"a":1}'])).toEqual([["success", { a: 1 }], "complete"]);
  // An answer that isn't JSON arrives as trimmed text, whereas textResponse below keeps even the
  // trailing space.
  expect(exchange([304, " not JSON\n"])).toEqual([["success", "not JSON"], "complete"]);
  expect(exchange([200, '{"a":1} '], { textResponse: true })).toEqual([["success", '{"a":1} '], "complete"]);
  expect(exchange([500, "", "5", word("Not ") + word("so")])).toEqual([["failure", "Not so"], "complete"]);
  // Status 0 means that no HTTP answer came, so unreachable runs in place of failure.
  expect(exchange([0])).toEqual(["unreachable", "complete"]);
  // The fake sends an empty message header here, yet the recorder reads this text through
  // getResponseHeader: the failed request passed to the callback supplies it.
  const unreadable = ["failure", "The server's answer can't be read. Please try again later."];
  for (const text of ["", " \n", "<html>502</html>"]) {
    expect(exchange([200, text], { needsAnswer: true })).toEqual([unreadable, "complete"]);
  }
});

test("an expired session goes to the application when it takes care of it", () => {
  const expired: Parameters<FakeXHR["answer"]>[] = [
    [401],
    [500, "", "-2147206924"],
    [500, "", "2147760372"],
    [500, "", "-2147209051"],
  ];
  // No application object is set yet, so the expired session is an ordinary failure.
  expect(exchange(expired[1]!)).toEqual([["failure", ""], "complete"]);
  const onSessionExpired = vi.fn();
  const restart = vi.fn();
  page.zorvApp = { onSessionExpired, sessionManager: { restart } };
  for (const answer of expired) expect(exchange(answer, {}, { taskId: "a" })).toEqual(["complete"]);
  expect(onSessionExpired).toHaveBeenCalledTimes(expired.length);
  // The application gets the request as the caller wrote it, with "post" in small letters and the
  // address still empty, not the values that were opened.
  expect(onSessionExpired.mock.lastCall![0]).toMatchObject({ method: "post", baseUrl: "", params: { taskId: "a" } });
  expect(restart).not.toHaveBeenCalled();
  expect(exchange([500, "", "5"], {}, { notRestartSessionManager: true })[0]).toEqual(["failure", ""]);
  expect(restart).not.toHaveBeenCalled();
  exchange([200]);
  expect(restart).toHaveBeenCalledTimes(1);
});

test("a callback that throws is reported, and complete still runs", () => {
  const alert = vi.fn();
  vi.stubGlobal("alert", alert);
  const complete = vi.fn();
  const success = () => {
    throw new Error("broken");
  };
  // The error passes through answer and exchange to here, so what was told is lost and complete
  // needs a mock of its own.
  expect(() => exchange([200], { success, complete })).toThrow("broken");
  expect([alert.mock.lastCall![0], complete.mock.calls.length]).toEqual(['Error: "broken"', 1]);
});

test("cancelling stops the request and its callbacks, once", () => {
  const request = new SimpleXHR();
  const complete = vi.fn();
  request.request("POST", "", { complete });
  expect([request.cancel(), request.cancel()]).toEqual([true, false]);
  // The fake can still answer after an abort; complete must stay silent even then.
  FakeXHR.last.answer(200);
  expect([FakeXHR.last.isAborted, complete.mock.calls.length]).toEqual([true, 0]);
  request.request("POST", "", { complete });
  FakeXHR.last.answer(200);
  // A finished request leaves nothing to cancel. The single call of complete belongs to the second
  // request.
  expect([request.cancel(), complete.mock.calls.length]).toEqual([false, 1]);
});

test("real requests answer at once when they block the page, later when they don't", async () => {
  vi.unstubAllGlobals();
  const address = URL.createObjectURL(new Blob(['{"a":1}']));
  const told: unknown[] = [];
  const get = (url: string, props?: object) =>
    new Promise<void>((resolve) => {
      // Only complete resolves the promise, so each await below also proves that complete ran,
      // even after a failure.
      new SimpleXHR({ isTask: false, ...props }).request("GET", url, {
        success: (data) => void told.push(data),
        complete: resolve,
      });
    });
  // Deliberately not awaited: the blocking request must have delivered its answer before the next
  // line.
  get(address, { async: false });
  expect(told).toEqual([{ a: 1 }]);
  const later = get(address);
  expect(told.length).toBe(1);
  await later;
  expect(told.length).toBe(2);
  URL.revokeObjectURL(address);
  // The address is revoked, so both kinds of request fail: complete still runs, and success adds
  // nothing to the two answers.
  await get(address, { async: false });
  await get(address);
  expect(told.length).toBe(2);
});
