import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { Obj } from "../core/Obj";
import { publisher } from "../core/publisher";
import { attempt, zorvquib } from "../core/root";
import { AndroidApp } from "./AndroidApp";

const page = globalThis as any;
const told: string[] = [];
const note =
  (name: string, answer?: unknown) =>
  (...args: unknown[]) => {
    told.push([name, ...args].join(" "));
    return answer;
  };

let app: AndroidApp;
beforeEach(() => {
  vi.useFakeTimers();
  told.length = 0;
  page.zorvMobileApp = {
    hideProgress() {},
    getOrientation: () => 2,
    isTablet: () => true,
    getScreenDimensions: () => "1280|800",
    isOnline: () => true,
    goBack: note("host goBack", true),
    showPopupDialog: note("showPopupDialog"),
    closePopupDialog: note("closePopupDialog"),
    forceRepaint: note("forceRepaint"),
    toast: note("toast"),
  };
  vi.spyOn(zorvquib, "alert").mockImplementation(note("alert") as any);
  app = page.zorvApp = new AndroidApp({ id: "mobileApp" });
});
describe("errors", () => {
  test.each([
    [{ code: 5 }, undefined],
    [{ message: "Lost" }, "alert [Error:] Lost"],
    [{ title: "Login", message: "", sourceURL: null }, "alert Login\n\n[Error:] \nSource URL: null"],
    [{ fileName: "a.js", lineNumber: 3, line: 4 }, "alert File: a.js\nLine: 3\nLine: 4"],
    [{ getResponseHeader: (name: string) => `(${name})` }, "alert XHR: (X-ZORV-TaskFailureMsg)"],
  ])("%o", (error: any, shown) => {
    app.handleError(error);
    app.onerror(error);
    expect(told.map((text) => text.trimEnd())).toEqual(shown ? [shown.trimEnd()] : []);
  });

  test("those of the app's own code leave their stack in the console", () => {
    const log = vi.spyOn(console, "error").mockReturnValue();
    const errors = [new TypeError("Lost"), new RangeError("Too long")] as const;
    for (let n = 0; n < 2; n++) app.onerror(errors[0]);
    app.onerror({ message: "The server is busy." });
    attempt(() => {
      throw errors[1];
    });
    expect(log.mock.calls).toEqual(errors.map(({ stack }) => [stack]));
  });

  test("a toast's callback runs when the toast is gone", () => {
    const owner = { hideMessage: note("hideMessage") };
    app.handleError({ message: "Lost", useToast: true }, owner, note("callback"));
    vi.advanceTimersByTime(2999);
    expect(told).toEqual(["hideMessage", "toast [Error:] Lost 3000"]);
    vi.advanceTimersByTime(1);
    expect(told.at(-1)).toBe("callback");
  });

  test("the alert's callback is the caller's, also without dialog classes", () => {
    vi.mocked(zorvquib.alert).mockRestore();
    vi.spyOn(window, "alert").mockImplementation(note("page alert") as any);
    app.handleError({ message: "Lost" }, null, note("callback"));
    expect(told).toEqual(["page alert [Error:] Lost", "callback"]);
  });

  test("uncaught ones show, unless a layer has shown them before throwing; a handler that was there still runs", () => {
    window.onerror = note("kept") as any;
    app.destroy();
    app = new AndroidApp();
    const error = new Error("Lost");
    expect(window.onerror!("Uncaught Error: Lost", "a.js", 3, 1, error)).toBeUndefined();
    expect(told).toEqual([
      "alert [Error:] Uncaught Error: Lost\nFile: a.js\nLine: 3 ",
      "kept Uncaught Error: Lost a.js 3 1 Error: Lost",
    ]);
    told.length = 0;
    app.handleError(error);
    window.onerror!("Uncaught Error: Lost", "a.js", 3, 1, error);
    expect(told.filter((text) => text.startsWith("alert"))).toHaveLength(1);
  });
});

class TestDialog extends Obj {
  onClose?: () => void;
  render = () => told.push(`render ${this.id}`);
  goBack?: () => boolean;
  close() {
    this.onClose?.();
    this.destroy();
  }
}

describe("dialogs", () => {
  const open = (id: string, more?: object) => app.showDialog({ id, scriptClass: "zorvquib.test.Dialog", ...more });
  beforeEach(() => {
    zorvquib.test = { Dialog: TestDialog };
    Object.assign(zorvquib.android, { Dialog: TestDialog, Popup: TestDialog });
  });
  afterEach(() => {
    delete zorvquib.android.Dialog;
    delete zorvquib.android.Popup;
  });

  test("the host hears of each; the caller's onClose runs first", () => {
    const config = { id: "a", onClose: note("onClose") };
    const dialog = app.showDialog(config);
    vi.advanceTimersByTime(0);
    expect([app.isDialogUp(), dialog.scriptClass]).toEqual([true, "zorvquib.android.Dialog"]);
    expect(app.closeDialog()).toBe(true);
    expect(told).toEqual(["showPopupDialog", "render a", "forceRepaint", "onClose", "closePopupDialog"]);
    expect([app.isDialogUp(), app.closeDialog(), Object.keys(config)]).toEqual([false, false, ["id", "onClose"]]);
  });

  test("a dialog that opens the next one and then closes leaves the next one open", () => {
    const first = open("first");
    const second = open("second");
    first.close();
    expect(app.openDialogs).toEqual([second]);
  });

  test("all close, the top one first; one that a closing dialog opens stays", () => {
    open("a", { onClose: () => open("next") });
    open("b", { onClose: note("b closed") });
    app.closeAllDialogs();
    expect(told.indexOf("b closed")).toBeLessThan(told.indexOf("render next"));
    expect(app.openDialogs.map(({ id }) => id)).toEqual(["next"]);
  });

  test("one whose handler fails closes all the same, and so do those below it", () => {
    const onClose = () => {
      throw new Error("broken");
    };
    const shown = vi.spyOn(window, "alert").mockReturnValue();
    const dialogs = [open("a"), open("b", { onClose }), open("c")];
    app.closeAllDialogs();
    expect(dialogs.map(({ destroyed }) => destroyed)).toEqual([true, true, true]);
    expect(shown).toHaveBeenCalledExactlyOnceWith('Error: "broken"');
  });

  test("one that ends without being closed is none of the back action's", () => {
    open("a");
    open("b").destroy();
    expect(told.at(-1)).toBe("closePopupDialog");
    expect([app.closeDialog(), app.isDialogUp(), app.closeDialog()]).toEqual([true, false, false]);
    expect(told.filter((text) => text === "closePopupDialog")).toHaveLength(2);
  });

  test("one by its view name, one beside an anchor, one that the phone draws", () => {
    app.viewFactory = { newView: (name: string, config: object) => new TestDialog({ ...config, id: name }) };
    expect(app.showDialog({}, "Calendar").id).toBe("Calendar");
    expect(app.showPopup({}, "anchor")).toMatchObject({ anchor: "anchor", scriptClass: "zorvquib.android.Popup" });
    zorvquib.test.Native = class extends Obj {
      show = note("show");
    };
    app.closeAllDialogs();
    told.length = 0;
    app.showDialog({ isNative: true, scriptClass: "zorvquib.test.Native" });
    expect([app.isDialogUp(), told]).toEqual([false, ["show"]]);
  });

  test("the back action takes one step at a time", () => {
    const [below, menu] = [new Obj({ visible: true }), new Obj({ visible: true })];
    app.setMenuStatus(below.id, true);
    let isOnFirstPage = false;
    open("a", { goBack: () => !isOnFirstPage });
    app.setMenuStatus(menu.id, true);
    app.setMenuStatus("gone", true);
    const requests = { cancelRequests: () => true };
    app.serverProxy = requests as any;
    expect([app.goBack(), (menu as any).visible]).toEqual([true, true]);
    requests.cancelRequests = () => false;
    expect([app.goBack(), (menu as any).visible, app.isDialogUp()]).toEqual([true, false, true]);
    expect([app.goBack(), app.isDialogUp()]).toEqual([true, true]);
    isOnFirstPage = true;
    expect([app.goBack(), app.isDialogUp(), (below as any).visible]).toEqual([true, false, true]);
    expect([app.goBack(), (below as any).visible]).toEqual([true, false]);
    expect(told).not.toContain("host goBack");
    expect([app.goBack(), told.at(-1)]).toEqual([true, "host goBack"]);
  });

  test("the phone app's map comes back when nothing lies over it any more", () => {
    Object.assign(page.zorvMobileApp, { genMapPreview: note("picture"), showMapView: note("map") });
    const [around, list] = [new Obj(), new Obj()];
    told.length = 0;
    app.coverMap(around.id, true);
    app.setMenuStatus(list.id, true);
    app.setMenuStatus(list.id, false);
    app.setMenuStatus(list.id, false);
    expect(told).toEqual(["picture", "picture"]);
    app.coverMap(around.id, false);
    expect(told.at(-1)).toBe("map 0");
  });

  test("cancelling closes the top dialog unless told to keep it", () => {
    open("a");
    expect([app.cancelPending(true), app.isDialogUp()]).toEqual([false, true]);
    expect([app.cancelPending(), app.isDialogUp(), app.cancelPending()]).toEqual([true, false, false]);
  });
});

test("device facts", () => {
  expect([app.isLandscape(), app.isHosted(), app.getScreenDimensions()]).toEqual([true, false, { h: 1280, w: 800 }]);
  expect(app.isMicroTablet()).toBe(false);
  page.zorvMobileApp.getScreenDimensions = () => "1024|600";
  expect([app.isMicroTablet(), new AndroidApp().isMicroTablet()]).toEqual([false, true]);
});

test("the connection: heard by the page, and what waits on the device is sent when there is one", () => {
  publisher.subscribe(publisher.NO_SRC, publisher.CONNECTIVITY_CHANGED_EVENT, note("connection"));
  publisher.subscribe(publisher.NO_SRC, publisher.RECONCILE_END_EVENT, () => note("reconciled")());
  Object.assign(page.zorvMobileApp, { getConfiguration: () => "", useBinaryFormat() {}, getDiagnosticMode() {} });
  app.onConnectivityChanged(true, true);
  const model = { submitOfflineTransaction: note("submit"), refresh: note("refresh"), onSubmitDone: note("done") };
  app.oflnTxModel = model;
  app.onConnectivityChanged(false, false);
  app.onConnectivityChanged(true, false);
  app.onReconcileEnd();
  app.cachesCleared();
  app.onSubmitTransactionQueueDone(false);
  expect(told.map((text) => text.trimEnd())).toEqual([
    "alert [Error:] The app's configuration can't be read.",
    "connection true",
    "connection false",
    "connection true",
    "submit",
    "reconciled",
    "submit",
    "refresh",
    "done false",
    "toast [A background transaction submission failed] 3500",
  ]);
});

test("the phone's own navigation reaches the root controller with parsed values", () => {
  const jumpTo = vi.fn();
  app.rootController = { jumpTo, goUp: note("goUp") } as any;
  app.nativeBridge.selectNavItem({ queryKey: { act: "5", fromNav: "true", n: "Library" } });
  const document = { did: "D1", n: "Sales", projectID: "P1", ttl: "Sales", xId: "" };
  app.nativeBridge.selectLastOpenedDoc({ queryKey: { ...document, renderIdx: "2", st: "14081", hsc: "false" } });
  app.nativeBridge.goUp();
  expect(jumpTo.mock.calls.flat()).toEqual([
    { act: 5, fromNav: true, n: "Library" },
    { ...document, renderIdx: 2, st: 14081, hsc: false },
  ]);
  expect(told).toEqual(["goUp"]);
});

test("the application shell is started once, then restarted", () => {
  Object.assign(page.zorvMobileApp, {
    getConfiguration: () => "{}",
    getDiagnosticMode: () => true,
    useBinaryFormat: () => true,
    setTaskServletName: note("setTaskServletName"),
    setDiagnosticMode: note("setDiagnosticMode"),
    getTitleBarHeight: note("getTitleBarHeight"),
    isProxy: true,
  });
  page.zorvConfig = { taskURL: "taskProc" };
  const keptManager = zorvquib.DPIManager;
  zorvquib.DPIManager = { setDPI: note("setDPI") };
  zorvquib.OfflineTransactionModel = Obj;
  const rootView = { render: note("render"), getTitleHeight: () => 48 };
  app.viewFactory = {
    newView: (name: string, { id, placeholder }: any) => note(`new ${name}View ${id}`)(placeholder) ?? rootView,
  };
  const start = () => note("start")((rootView as any).controllerId);
  app.controllerFactory = {
    newController: (_: string, config: object) => ({ ...config, start, restart: note("restart") }),
  };
  app.placeholder = "mainApp";
  app.restart();
  vi.advanceTimersByTime(0);
  app.restart();
  zorvquib.DPIManager = keptManager;
  delete zorvquib.OfflineTransactionModel;
  delete page.zorvConfig;
  expect(told).toEqual([
    "setTaskServletName taskProc",
    "setDiagnosticMode true",
    "setDPI",
    "new RootView rootView mainApp",
    "render",
    "start rootController",
    "getTitleBarHeight 48",
    "restart",
  ]);
  expect([app.useBinaryFormat, app.diagnosticMode, app.oflnTxModel instanceof Obj]).toEqual([true, true, true]);
});
