/*
 * Drives AjaxCall over the fake transport, where a request stays open until the test answers it.
 * The length of FakeXHR.sent tells a cached or queued send from one that went out, and installing
 * the fake before each test empties that list. The page-wide answer cache is not emptied.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { AjaxCall } from "./AjaxCall";
import { FakeXHR } from "./FakeXHR.fixture";

beforeEach(() => FakeXHR.install());

test("answers are kept for all calls or for one; each receiver has its own copy", () => {
  const onsuccess = vi.fn();
  const oncomplete = vi.fn();
  const make = (cacheLevel: string) =>
    new AjaxCall({
      params: { taskId: "a", xts: 1 },
      readCache: true,
      writeCache: true,
      cacheLevel,
      onsuccess,
      oncomplete,
    });
  const local = make(AjaxCall.CACHELEVEL_LOCAL);
  local.send();
  FakeXHR.last.answer(200, '{"a":1}');
  // The kept copy was made before onsuccess ran, so this change must not reach the second answer.
  // A cache hit also skips oncomplete, hence one call for two sends.
  onsuccess.mock.lastCall![0].a = 2;
  local.send();
  expect([local.response, FakeXHR.sent.length, oncomplete.mock.calls.length]).toEqual([{ a: 1 }, 1, 1]);
  const shared = make("");
  shared.send();
  FakeXHR.last.answer(200, '{"a":3}');
  make(AjaxCall.CACHELEVEL_GLOBAL).send();
  expect([FakeXHR.sent.length, onsuccess.mock.lastCall![0]]).toEqual([2, { a: 3 }]);
});

test("a handler that fails while its request is cancelled keeps the next one from nothing", () => {
  const shown = vi.spyOn(window, "alert").mockReturnValue();
  const oncancel = () => {
    throw new Error("broken");
  };
  const call = new AjaxCall({ params: { taskId: "a" }, oncancel });
  call.send();
  call.send();
  expect([FakeXHR.sent.length, shown.mock.calls.length]).toEqual([2, 1]);
});

test("sending again cancels the request under way unless it may queue", () => {
  const told: string[] = [];
  const call = new AjaxCall({
    params: { taskId: "a" },
    onerr: () => told.push("err"),
    oncomplete: () => told.push("complete"),
    oncancel: () => told.push("cancel"),
  });
  call.send();
  call.send();
  FakeXHR.last.answer(500);
  expect([told, FakeXHR.sent[0]!.isAborted]).toEqual([["cancel", "err", "complete"], true]);
  told.length = 0;
  call.useQueue = true;
  call.send();
  call.send();
  // destroy empties the queue and drops oncancel before it cancels, so neither complete nor cancel
  // is told.
  call.destroy();
  expect([FakeXHR.last.isAborted, FakeXHR.sent.length, told]).toEqual([true, 3, []]);
});
