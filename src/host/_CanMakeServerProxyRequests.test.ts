import { beforeEach, expect, test } from "vitest";
import { mix, scriptClass } from "../core/classes";
import { Obj } from "../core/Obj";
import { _CanMakeServerProxyRequests } from "./_CanMakeServerProxyRequests";
import { ServerProxy } from "./ServerProxy";

const told: string[] = [];
const note =
  (name: string) =>
  (...args: any[]) =>
    void told.push([name, ...args.map((arg) => arg?.message ?? JSON.stringify(arg))].join(" "));

@scriptClass("zorvquib.test.App")
class App extends mix(Obj, _CanMakeServerProxyRequests) {
  serverProxy?: ServerProxy;
  getCurrentProjectId = () => "current";
  getConfiguration: () => unknown = () => "configuration";
  showMessage = note("showMessage");
  hideMessage = note("hideMessage");
  handleError = (error: any) => note("handleError")(error, error.method ?? "");
}

let app: App;
beforeEach(() => {
  told.length = 0;
  const transport = { serverRequest() {}, cancelRequest: () => true };
  app = new App({ serverProxy: new ServerProxy({ transport }) });
  (globalThis as any).zorvMobileApp = {
    showProgress: note("showProgress"),
    hideProgress: note("hideProgress"),
  };
});

function answer(ok: boolean, data?: any) {
  const [id] = app.serverProxy!.requests.keys();
  app.serverProxy!.response(id!, ok, data);
}

test("the waits show and hide by the configuration; the caller's callbacks run first", () => {
  const wait = { showWait: true, showProgress: true, progressStateText: ["Loading"] };
  const start = ["submission", "showMessage", 'showProgress ["Loading"] false'];
  const callbacks = { submission: () => note("submission")(), success: () => note("success")() };
  const runs: [config: object, end: () => void, told: string[]][] = [
    [wait, () => answer(true), ["success"]],
    [{ ...wait, hideWait: true, hideProgress: true }, () => answer(true), ["success", "hideMessage", "hideProgress"]],
    [wait, () => answer(false, { message: "Bad" }), ["hideMessage", "hideProgress", 'handleError Bad "me"']],
    [{ ...wait, noErrorMessage: true }, () => answer(false), ["hideMessage", "hideProgress"]],
    [wait, () => app.cancelRequests(), ["hideMessage", "hideProgress"]],
  ];
  for (const [config, end, expected] of runs) {
    told.length = 0;
    app.serverRequest({ taskId: "a" }, callbacks, { ...config, src: "me", projectId: "P" });
    end();
    expect(told).toEqual([...start, ...expected]);
  }
  told.length = 0;
  app.serverRequest({ taskId: "a" }, callbacks, { ...wait, silent: true, projectId: "P" });
  answer(false, { message: "Bad" });
  expect(told).toEqual(["submission"]);
});

test("the wait stays until the last request that shows it has ended", () => {
  const wait = { showProgress: true, hideProgress: true, projectId: "P" };
  const ask = (config: object) => app.serverRequest({ taskId: "a" }, null, { ...wait, ...config });
  const end = () => {
    told.length = 0;
    answer(true);
    return told.filter((text) => text.startsWith("hide"));
  };
  for (const config of [{}, {}, { showProgress: false }, { silent: true }]) ask(config);
  expect([end(), end()]).toEqual([[], ["hideProgress"]]);
});

test("the request carries the project and the device configuration; the sender's own settings stay as they are", () => {
  const config = { projectId: "" };
  app.serverRequest({ taskId: "a" }, null, config);
  app.serverRequest({ taskId: "a" }, null, { projectId: "other" });
  const records = [...app.serverProxy!.requests.values()];
  expect(records.map((record) => record.config)).toEqual([
    { projectId: "current", mobileConfig: "configuration" },
    { projectId: "other", mobileConfig: "configuration" },
  ]);
  expect(config).toEqual({ projectId: "" });
});

test("a request that can't go out is reported once, also when it is silent", () => {
  const noServer = 'handleError This page has no connection to the server. ""';
  app.serverProxy = undefined;
  app.serverRequest(
    { taskId: "a" },
    { failure: () => note("failure")(), complete: note("complete") },
    { projectId: "P" },
  );
  app.serverRequest({ taskId: "a" }, null, { silent: true, projectId: "P" });
  expect(told).toEqual(["failure", noServer, noServer]);
  expect(app.cancelRequests()).toBe(false);
});
