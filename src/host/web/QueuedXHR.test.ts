/*
 * Checks who holds the turn in QueuedXHR: one request runs, the others wait, and the end of the
 * running one starts the next. The tests send tasks by name and answer the latest fake request by
 * hand, which runs its complete and so moves the queue. The sent list shows what went out and told
 * whose complete ran; comparing them shows what is still running or was stopped.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { FakeXHR } from "./FakeXHR.fixture";
import { QueuedXHR } from "./QueuedXHR";

let queue: QueuedXHR;
const told: string[] = [];
/** Sends the task and notes its completion. */
const send = (taskId: string, override?: boolean, complete?: () => void) =>
  queue.request(
    "POST",
    "",
    {
      complete() {
        told.push(taskId);
        complete?.();
      },
    },
    { taskId },
    override,
  );
const sent = () => FakeXHR.sent.map((request) => request.fields.taskId);

beforeEach(() => {
  FakeXHR.install();
  queue = new QueuedXHR();
  told.length = 0;
});

test("requests go out one after the other", () => {
  for (const name of ["a", "b", "c"]) send(name);
  expect(sent()).toEqual(["a"]);
  FakeXHR.last.answer(500);
  FakeXHR.last.answer(200);
  // A 500 ends a turn just as a 200 does. The request c is out but unanswered, so it is missing
  // from told and still counts as running.
  expect([sent(), told, queue.hasRequests()]).toEqual([["a", "b", "c"], ["a", "b"], true]);
  FakeXHR.last.answer(200);
  expect(queue.hasRequests()).toBe(false);
});

test("cancelling drops all that waits, the last one first, and an idle queue stays usable", () => {
  expect([queue.cancel(), queue.requestCount]).toEqual([false, 0]);
  for (const name of ["a", "b", "c", "d"]) send(name);
  expect(queue.cancel()).toBe(true);
  // The running a is aborted without its complete; only the waiting ones get theirs.
  expect([told, FakeXHR.last.isAborted, queue.requestCount]).toEqual([["d", "c", "b"], true, 0]);
  send("e");
  send("f");
  expect(sent()).toEqual(["a", "e"]);
});

test("a callback that throws when its request is dropped blocks nothing", () => {
  const shown = vi.spyOn(window, "alert").mockReturnValue();
  send("a");
  send("b");
  send("c", false, () => {
    throw new Error("broken");
  });
  queue.cancel();
  send("d");
  expect([told, sent(), shown.mock.calls.length]).toEqual([["c", "b"], ["a", "d"], 1]);
});

test("an overriding request takes the place of the running one; what a dropped one sends waits behind it", () => {
  send("a");
  send("b", false, () => send("after b"));
  send("c", true);
  // The complete of b runs while requestCount is still 1, so what it sends joins the fresh list
  // instead of going out ahead of c.
  expect([sent(), FakeXHR.sent[0]!.isAborted]).toEqual([["a", "c"], true]);
  FakeXHR.last.answer(200);
  expect(sent()).toEqual(["a", "c", "after b"]);
});

test("a request sent by the callback of the one before keeps its turn", () => {
  // Here b takes the turn inside the success of a. The complete of a follows, but endTurn finds
  // the callbacks of b in running and starts nothing, so c has to wait.
  queue.request("POST", "", { success: () => send("b", true) }, { taskId: "a" });
  FakeXHR.last.answer(200);
  send("c");
  expect([sent(), queue.requestCount]).toEqual([["a", "b"], 1]);
});

test("an address that can't be opened doesn't hold up the next request", () => {
  expect(() => queue.request("POST", "bad address", null)).toThrow("bad address");
  send("a");
  expect(sent()).toEqual(["a"]);
});

test("kept answers serve the same request again", () => {
  vi.useFakeTimers();
  const told: unknown[] = [];
  const ask = (params: any, url = "") => {
    const callbacks = { success: (data: any) => void told.push(data), complete: () => void told.push("complete") };
    queue.request("POST", url, callbacks, params, false, null, false, null, true);
  };
  const params = { taskId: "a", list: [1] };
  ask(params);
  // The key was cloned when the request was sent, so 5 is kept under list [1]. The changed object,
  // now [1, 2], misses the cache further down.
  params.list.push(2);
  FakeXHR.last.answer(200, "5");
  ask({ taskId: "a", list: [1] });
  // On a hit complete runs at once, while success waits for the 10 ms timer.
  expect(told).toEqual([5, "complete", "complete"]);
  vi.advanceTimersByTime(10);
  expect([told[3], FakeXHR.sent.length]).toEqual([5, 1]);
  ask(params);
  FakeXHR.last.answer(200, "6");
  ask({ taskId: "a", list: [1] }, "other");
  expect(FakeXHR.sent.length).toBe(3);
});

test("uploads post a form with the file, in their turn, and tell how far they are", () => {
  const progress = vi.fn();
  const config = { async: true, authToken: "t0k" };
  send("a");
  // The form is posted although GET is given, and the text becomes a file named by fileName.
  queue.upload("GET", "up", { progress }, { taskId: "importFile", projectId: "P", fileName: "a.txt" }, "text", config);
  expect(FakeXHR.sent.length).toBe(1);
  FakeXHR.last.answer(200);
  const { last } = FakeXHR;
  expect(last.opened).toEqual(["POST", "up", true]);
  expect(last.headers).toEqual({ "X-ZORV-AuthToken": "t0k", "X-ZORV-ProjectId": "P" });
  expect([last.body.get("taskId"), last.body.get("myFile").name]).toEqual(["importFile", "a.txt"]);
  last.upload.onprogress!("event");
  expect(progress).toHaveBeenCalledWith("event", config);
  last.answer(200);
  expect(queue.hasRequests()).toBe(false);
  // Without a config the form blocks the page, so its turn is over when upload returns, with no
  // call of answer.
  queue.upload("POST", "up", null, {}, null);
  expect([FakeXHR.last.opened[2], queue.hasRequests()]).toEqual([false, false]);
});
