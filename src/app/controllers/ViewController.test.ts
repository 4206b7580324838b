import { beforeEach, expect, it, vi } from "vitest";
import { scriptClass } from "../../core/classes";
import type { AnyMap } from "../../core/root";
import { ControllerFactory } from "../factories/ControllerFactory";
import { ViewController } from "./ViewController";

const page = globalThis as any;

@scriptClass("zorvquib.test.Step")
class Step extends ViewController {
  params?: AnyMap;
  override start(params: AnyMap): void {
    super.start(params);
    this.params = params;
    this.view = { destroy: vi.fn() } as any;
  }
}

let root: any;
const step = (members = {}) => new Step(members);
const chain = () => {
  const names = [];
  for (let at = root.nextController; at; at = at.nextController) names.push(at.did);
  return names.join(" > ");
};

beforeEach(() => {
  page.zorvApp = {
    useBinaryFormat: true,
    controllerFactory: new ControllerFactory(),
    isLandscape: () => true,
    getCurrentProjectId: () => "P1",
    setCurrentProjectId: vi.fn(),
    serverRequest: vi.fn((_params, callbacks) => callbacks.success({})),
    hideMessage: vi.fn(),
    onerror: vi.fn(),
  };
  page.zorvquib.android.controllers.XtabController = Step;
  const members = { exitFullScreen: vi.fn(), restartIfOutdated: () => false, leadBack: () => false };
  root = step({ ...members, getRoot: () => root });
});

it("hangs a new step below the home screen and in place of what was opened from there", () => {
  root.spawn(step({ did: "home", hsc: true }));
  root.spawn(step({ did: "document" }));
  const document = root.getCurrent();
  root.spawn(step({ did: "folder" }), { st: 2048 });
  expect(chain()).toBe("home > folder");
  expect(document.destroyed).toBe(true);
  expect(root.getCurrent()).toMatchObject({ rootCtrl: root, orientation: 0, pid: "P1", params: { st: 2048 } });
  expect(root.getController("did", "folder", true).getDepth()).toBe(3);
  root.spawn(step({ did: "settings", hsc: true }));
  expect(chain()).toBe("settings");
});

it("goes back step by step, and asks for news of what comes up", () => {
  vi.useFakeTimers();
  const checkCache = vi.fn();
  const report = step({ did: "report", ctrlType: 768, checkCache, model: { getDataService: () => ({ msgId: "M" }) } });
  root.spawn(report);
  const backFrom = (members: object) => {
    report.spawn(step(members));
    checkCache.mockClear();
    expect(root.goBack()).toBe(true);
    vi.runAllTimers();
  };
  backFrom({ did: "drill" });
  expect(chain()).toBe("report");
  expect(page.zorvApp.serverRequest.mock.lastCall[0]).toEqual({
    taskId: "setCurrentView",
    st: 768,
    did: "report",
    mid: "M",
  });
  expect(checkCache).toHaveBeenCalledWith(undefined, undefined, undefined, 1);
  backFrom({ did: "prompts", doNotRefresh: true });
  expect(checkCache).not.toHaveBeenCalled();
  // The phone app takes the last step.
  expect(root.goBack()).toBe(false);
  expect(chain()).toBe("report");
});

it("opens what a jump or a link names, and says what the app can't open", () => {
  const report = step({ did: "report" });
  root.spawn(report);
  root.jumpTo({ st: 768, did: "other" });
  expect(chain()).toBe("report > other");
  expect(root.getCurrent().type).toBe("Xtab");
  report.onLink({}, { evt: "4001", reportID: "R", reportViewMode: 1, target: "_new" });
  expect(root.getCurrent().params).toEqual({
    action: "linkToObject",
    st: 768,
    styleName: "AndroidMessageResultStyle",
    reportID: "R",
    reportViewMode: 1,
    srcMsgId: undefined,
  });
  const linked = root.getCurrent();
  linked.onLink({}, { evt: "32001", objectID: "page" });
  linked.jumpTo({ st: "constructor" });
  linked.jumpTo({ st: 2048 });
  expect(page.zorvApp.onerror.mock.calls.map(([{ message }]: any) => message)).toEqual([
    "The app can't open this yet. Missing: HTMLDocController",
    "The app can't open this yet. Missing: controller",
    "The app can't open this yet. Missing: FolderController",
  ]);
  expect(root.getCurrent()).toBe(linked);
});

it("a step that fails leaves the user on the one before", () => {
  const report = step({ did: "report" });
  root.spawn(report);
  const failed = step({ did: "failed" });
  report.spawn(failed);
  failed.view = undefined;
  const error = { message: "No access" };
  failed.viewFailed(error);
  expect(chain()).toBe("report");
  expect(page.zorvApp.onerror).toHaveBeenCalledWith(error);
});
