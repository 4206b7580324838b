import { expect, test, vi } from "vitest";
import type { RequestCallbacks, RequestConfig, RequestRecord } from "./request";
import { ServerProxy } from "./ServerProxy";

/** A proxy over a transport that notes what it is told; `stops` is what it answers to a cancellation. */
function setUp(stops: (id: string) => boolean = () => true) {
  const sent: RequestRecord[] = [];
  const canceled: string[] = [];
  const transport = {
    serverRequest: vi.fn((_proxyId: string, _id: string, record: RequestRecord) => void sent.push(record)),
    cancelRequest(id: string) {
      canceled.push(id);
      return stops(id);
    },
  };
  return { proxy: new ServerProxy({ transport }), transport, sent, canceled };
}

/** Callbacks that note their calls as "name value". */
function noting(told: string[], prefix = ""): RequestCallbacks {
  const note = (name: string) => (value?: any) => void told.push(`${prefix}${name} ${JSON.stringify(value)}`);
  return Object.fromEntries(
    ["submission", "success", "failure", "complete", "canceled"].map((name) => [name, note(name)]),
  );
}

test("an answer reaches its request once and by the right callback, then the request is done", () => {
  const { proxy, transport, sent } = setUp();
  const unexpected = "Unexpected error, please contact your administrator";
  const unreadable = "The server's answer can't be read. Please try again later.";
  const cases: [ok: boolean, data: any, told: string][] = [
    [true, { a: 1 }, 'success {"a":1}'],
    [true, undefined, "success undefined"],
    [
      true,
      { zorverr: { code: 5, message: "No" } },
      'failure {"zorverr":{"code":5,"message":"No"},"code":5,"message":"No"}',
    ],
    [false, { code: "7", message: "Bad" }, 'failure {"code":"7","message":"Bad"}'],
    [false, null, `failure {"message":"${unexpected}"}`],
    [false, "Timed out", 'failure {"message":"Timed out"}'],
    [false, { message: "<html>502</html>" }, `failure {"message":"${unreadable}"}`],
    [true, "", 'success ""'],
    [true, "Saved", 'success "Saved"'],
    [true, " <!DOCTYPE html><html>502</html>", `failure {"message":"${unreadable}"}`],
  ];
  for (const [ok, data, outcome] of cases) {
    const told: string[] = [];
    const id = proxy.request(noting(told), { taskId: "someTask" });
    expect(transport.serverRequest).toHaveBeenLastCalledWith(proxy.id, id, sent.at(-1));
    expect(proxy.hasRequests()).toBe(true);
    proxy.response(id, ok, data);
    proxy.response(id, ok, data);
    expect(told).toEqual([`submission "${id}"`, outcome, `complete "${id}"`]);
    expect(proxy.hasRequests()).toBe(false);
  }
});

test("requests of the same millisecond get different ids", () => {
  const { proxy } = setUp();
  vi.spyOn(Date, "now").mockReturnValue(1234);
  const ids = [1, 2].map(() => /^1234task(\d+)$/.exec(proxy.request(null, { taskId: "task" }))![1]);
  expect(Number(ids[1]) - Number(ids[0])).toBe(1);
  vi.restoreAllMocks();
});

test("a callback that throws or is left empty doesn't keep the request", () => {
  const { proxy } = setUp();
  const complete = vi.fn();
  const success = () => {
    throw new Error("broken");
  };
  const id = proxy.request({ success, complete }, { taskId: "a" });
  expect(() => proxy.response(id, true)).toThrow("broken");
  expect(complete).toHaveBeenCalledWith(id);
  expect(() => proxy.response(proxy.request({ complete: success }, { taskId: "a" }), true)).toThrow("broken");
  proxy.response(proxy.request({ success: undefined, complete: undefined }, { taskId: "a" }), true);
  expect(proxy.hasRequests()).toBe(false);
});

test("cancelling reaches every unanswered request and spares those that its callbacks send", () => {
  const { proxy, sent, canceled } = setUp((id) => id.includes("first"));
  const told: string[] = [];
  const shared = noting(told);
  const ids = ["first", "second"].map((taskId) => proxy.request(shared, { taskId }));
  const last = proxy.request({ canceled: () => proxy.request(null, { taskId: "next" }) }, { taskId: "third" });
  told.length = 0;
  expect(proxy.cancelRequests()).toBe(true);
  expect(told).toEqual(["canceled undefined", "complete true", "canceled undefined", "complete true"]);
  expect(canceled).toEqual([...ids, last]);
  proxy.response(ids[0]!, true);
  expect(told.length).toBe(4);
  expect([...proxy.requests.values()]).toEqual([sent.at(-1)]);
  // Now only "next" is left, which the transport can't stop any more.
  expect([proxy.cancelRequests(), proxy.cancelRequests()]).toEqual([true, false]);
});

test("the back action is spent on requests that the user knows of", () => {
  const { proxy } = setUp();
  for (const [config, isKnown] of [
    [{}, true],
    [{ silent: true }, false],
    [{ silent: true, isAwaited: () => true }, true],
  ] as const) {
    proxy.request(null, { taskId: "a" }, false, config);
    expect(proxy.cancelRequests()).toBe(isKnown);
  }
});

test("who stops waiting stops what he waits for, and nothing else", () => {
  const { proxy, canceled } = setUp();
  const told: string[] = [];
  const send = (config: RequestConfig) => proxy.request(noting(told), { taskId: "a" }, false, config);
  const [known, quiet, awaited] = [{}, { silent: true }, { silent: true, isAwaited: () => true }].map(send);
  expect([proxy.cancelRequests(true), canceled]).toEqual([true, [known, awaited]]);
  told.length = 0;
  proxy.response(quiet!, true);
  expect(told).toEqual(["success undefined", `complete "${quiet}"`]);
});

test("a callback that throws while requests are cancelled keeps the others from nothing", () => {
  const shown = vi.spyOn(window, "alert").mockReturnValue();
  const { proxy, canceled } = setUp();
  const told: string[] = [];
  const breaks = () => {
    throw new Error("broken");
  };
  proxy.request({ ...noting(told, "1 "), canceled: breaks }, { taskId: "a" });
  proxy.request({ ...noting(told, "2 "), complete: breaks }, { taskId: "a" });
  proxy.request(noting(told, "3 "), { taskId: "a" });
  told.length = 0;
  expect([proxy.cancelRequests(), canceled.length, proxy.hasRequests()]).toEqual([true, 3, false]);
  expect(told).toEqual(["1 complete true", "2 canceled undefined", "3 canceled undefined", "3 complete true"]);
  expect(shown.mock.calls).toEqual([['Error: "broken"'], ['Error: "broken"']]);
});

test("what says nothing is a failure for who needs an answer", () => {
  const { proxy } = setUp();
  for (const answer of [undefined, null, "", " \n", true, false, 0, 200]) {
    const told: string[] = [];
    proxy.response(proxy.request({ ...noting(told), needsAnswer: true }, { taskId: "a" }), true, answer);
    expect(told[1]).toContain("The server's answer can't be read.");
  }
  const success = vi.fn();
  proxy.response(proxy.request({ success, needsAnswer: true }, { taskId: "a" }), true, {});
  expect(success).toHaveBeenCalledOnce();
});

test("a request can cancel the earlier ones, and an answered one is not cancelled", () => {
  const { proxy, canceled } = setUp();
  const first = proxy.request(null, { taskId: "first" });
  const second = proxy.request({ success: () => proxy.cancelRequests() }, { taskId: "second" }, true);
  proxy.response(second, true);
  expect(canceled).toEqual([first]);
});

test("a transport that fails ends the request with failure and complete, or goes on to the sender", () => {
  const { proxy, transport } = setUp();
  transport.serverRequest.mockImplementation(() => {
    throw new Error("no bridge");
  });
  const told: string[] = [];
  const failure = (error: any) => void told.push(error.message);
  const id = proxy.request({ failure, complete: (value) => void told.push(`${value}`) }, { taskId: "a" });
  expect(told).toEqual(["no bridge", id]);
  expect(() => proxy.request({}, { taskId: "a" })).toThrow("no bridge");
  expect(proxy.hasRequests()).toBe(false);
});
