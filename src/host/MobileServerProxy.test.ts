import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { scriptClass } from "../core/classes";
import { locales } from "../core/locale/locales";
import { Obj } from "../core/Obj";
import { seeded } from "../core/random.fixture";
import { all } from "../core/registry";
import { zorvquib } from "../core/root";
import { without } from "../core/without.fixture";
import { AndroidApp } from "./AndroidApp";
import { EnumWebAPIErrorCodes as Code } from "./errorCodes";
import { MobileServerProxy } from "./MobileServerProxy";
import type { RequestConfig, RequestRecord } from "./request";

const host = globalThis as any;
const TOAST = 3000;

/** Stands in for the page's dialog: its buttons close it 50 ms after they were pressed. */
@scriptClass("zorvquib.android.Dialog")
class Dialog extends Obj {
  declare title: string;
  declare children: any[];
  declare buttons: any[];
  declare btnHbox: { children: any[] };
  declare onClose: () => void;
  override init(props?: any): void {
    super.init(props);
    const set = function (this: any, name: string, value: unknown) {
      this[name] = value;
    };
    this.btnHbox = { children: this.buttons.map((button) => ({ enabled: true, ...button, set })) };
  }
  render(): void {}
  close(): void {
    this.onClose();
    this.destroy();
  }
  enter(...texts: string[]): this {
    texts.forEach((value, index) => {
      const field = this.children.at(-1).children[index];
      Object.assign(field, { value }).onvalueChange();
    });
    return this;
  }
  press(position: number): void {
    const button = this.btnHbox.children[position];
    if (!button.enabled) return;
    button.onclick({});
    setTimeout(() => all[this.id]?.close(), 50);
  }
  confirm(): void {
    this.press(1);
  }
  cancel(): void {
    this.press(0);
  }
}

type Answer = [ok: boolean, data?: unknown];

let projectCount = 0;
/** Every test has a project of its own: the page remembers which ones it has settings of. */
let pid: string;
let app: any;
let proxy: MobileServerProxy;
let project: any;
let server: any;
let isOnline: boolean;
/** What the phone app's login prompt answers, the next one first. */
let prompts: unknown[];
/** What the server was sent, as it was at that time. */
let sent: { id: string; params: any; taskURL?: string }[];
/** Task → its next answers; afterwards the task succeeds. */
let answers: Record<string, Answer[]>;
/** How long the server takes for what is sent from now on. */
let delay: number;
/** What the sender of a request and the user heard. */
let told: string[];

const SUCCESSES: Record<string, () => unknown> = {
  mobileLogin: () => ({ sessionState: `session${sent.length}`, projectID: "REAL", hasEmailScreenPriv: true }),
  getLocaleInfo: () => ({
    number: { ...locales.number, DECIMALSEPARATOR: "," },
    datetime: { ...locales.datetime, dayShortNames: { isArray: true, length: 2, 0: "D", 1: "L" } },
  }),
};

beforeEach(() => {
  vi.useFakeTimers();
  pid = `P${projectCount++}`;
  isOnline = true;
  sent = [];
  answers = {};
  delay = 10;
  told = [];
  prompts = [];
  project = { pid, pn: "Sales", sn: "S1", pc: { am: 1, lo: "ada", ps: "old" } };
  server = { nm: "web", pt: "Web", ty: 0, wsc: { am: 1, lo: "", ps: "" }, pl: [project] };
  host.zorvConfig = { taskURL: "taskProc" };
  host.zorvMobileApp = {
    getConfiguration: () => JSON.stringify({ cty: { wsl: [server] } }),
    saveConfiguration: vi.fn(),
    useBinaryFormat: () => true,
    getDiagnosticMode: () => false,
    getAppVersion: () => "9.1",
    getLocaleInfo: () => "lc:1033,zone:GMT+1:00",
    isTablet: () => true,
    isOnline: () => isOnline,
    putSession: vi.fn(),
    getResSetStoreMgr: () => ({ removeProjectCaches: (id: string) => told.push(`no copies of ${id}`) }),
    promptForCredentials: vi.fn(() => prompts.shift()),
    goBack: () => true,
    toast: (text: string) => void told.push(`toast ${text}`),
    hideProgress() {},
    showPopupDialog() {},
    closePopupDialog() {},
    forceRepaint() {},
  };
  vi.spyOn(zorvquib, "alert").mockImplementation((text: any) => void told.push(`alert ${text}`));
  app = host.zorvApp = new AndroidApp({ useBinaryFormat: true, _currentProjId: "another" });
  const transport = {
    serverRequest(_proxyId: string, id: string, { params, taskURL }: RequestRecord) {
      sent.push({ id, params: { ...params }, taskURL });
      const [ok, data] = answers[params.taskId]?.shift() ?? [true, SUCCESSES[params.taskId]?.() ?? { ready: true }];
      setTimeout(() => proxy.response(id, ok, structuredClone(data)), delay);
    },
    cancelRequest: () => false,
  };
  proxy = app.serverProxy = new MobileServerProxy({ transport });
});
afterEach(() => {
  proxy.closeAllSessions();
});

/** Sends a task whose sender notes what it hears. */
function request(config: RequestConfig = {}): void {
  const callbacks = {
    success: () => told.push("success"),
    failure: () => told.push("failure"),
    canceled: () => told.push("canceled"),
    complete: () => told.push("complete"),
  };
  app.serverRequest({ taskId: "getData" }, callbacks, { projectId: pid, ...config });
}
const wait = (milliseconds = 1000) => vi.advanceTimersByTime(milliseconds);
const tasks = () => sent.map(({ params }) => params.taskId);
const lastOf = (taskId: string) => sent.filter(({ params }) => params.taskId === taskId).at(-1)!.params;
const saved = () => {
  const document = JSON.parse(host.zorvMobileApp.saveConfiguration.mock.lastCall[0]);
  return document.cty.wsl[0];
};
const dialogs = (): Dialog[] => app.openDialogs;
const LOGIN = ["mobileLogin", "getLocaleInfo", "getProjectSettings"];

describe("the way of a request", () => {
  test("in another host, too, the first one gets through after a login that failed", () => {
    host.zorvApp = without(app, "later onProjectFound");
    answers["mobileLogin"] = [[false, { code: Code.AUTHEN_E_LOGIN_FAIL, message: "No" }]];
    prompts = [JSON.stringify({ ok: true, uid: "ada", pwd: "new" })];
    request();
    wait(10_000);
    expect([lastOf("mobileLogin").password, told.slice(-2)]).toEqual(["new", ["success", "complete"]]);
  });

  test("the first one to a project waits for a login, the locale and the settings; later ones go straight out", () => {
    app.setCurrentProjectId(pid);
    request();
    wait();
    expect(tasks()).toEqual([...LOGIN, "getData"]);
    expect(sent[0]!.params).toEqual({
      ...{ taskId: "mobileLogin", server: "S1", project: "Sales", userid: "ada", password: "old", wsSize: 10 },
      ...{ authMode: 1, wsuid: "", wspwd: "", wsam: 1, clientVersion: "9.1", clientType: 4 },
      ...{ lc: "1033", zone: "GMT+1:00" },
    });
    for (const { params } of sent.slice(1)) expect(params.sessionState).toBe("session1");
    expect(JSON.stringify(sent.slice(1))).not.toContain("old");
    expect(host.zorvMobileApp.putSession).toHaveBeenCalledWith(pid, "session1");
    expect(saved().pl[0]).toMatchObject({ realPid: "REAL", es: true });
    expect([locales.number.DECIMALSEPARATOR, locales.datetime.dayShortNames]).toEqual([",", ["D", "L"]]);

    locales.update({ number: { ...locales.number, DECIMALSEPARATOR: "." } });
    request();
    expect(locales.number.DECIMALSEPARATOR).toBe(",");
    wait();
    expect(sent.slice(4).map(({ params }) => params)).toEqual([{ taskId: "getData", sessionState: "session1" }]);
    expect(told).toEqual(["success", "complete", "success", "complete"]);
    expect([proxy.hasRequests(), proxy.getSessions()[pid]]).toEqual([false, "session1"]);
  });

  test("a session that the phone app hands over is taken as it is, and nobody is asked for a password", () => {
    project.pc.lo = "";
    proxy.setSession(pid, "handed");
    request();
    wait();
    expect(sent.map(({ params }) => params)).toEqual([{ taskId: "getData", sessionState: "handed" }]);
    expect(told).toEqual(["success", "complete"]);
  });

  test("answers for what is covered are read in the forms of their project, and leave those on show alone", () => {
    const separator = () => locales.number.DECIMALSEPARATOR;
    const read: string[] = [];
    const success = () => void read.push(separator());
    server.pl.push({ ...project, pid: "another" });
    answers["getLocaleInfo"] = [[true, { number: { ...locales.number, DECIMALSEPARATOR: "." } }]];
    for (const projectId of ["another", pid, pid]) {
      app.serverRequest({ taskId: "getData" }, { success }, { projectId });
      wait();
    }
    expect([...read, separator()]).toEqual([".", ",", ",", "."]);
    app.setCurrentProjectId(pid);
    expect(separator()).toBe(",");
  });

  test("what waits on the phone goes out once a login has told which project it belongs to", () => {
    const submitOfflineTransaction = vi.fn();
    app.oflnTxModel = { refresh: (next: () => void) => next(), submitOfflineTransaction };
    for (let n = 0; n < 2; n++) {
      request();
      wait();
      proxy.closeAllSessions();
    }
    expect([
      tasks().filter((task) => task === "mobileLogin").length,
      submitOfflineTransaction.mock.calls.length,
    ]).toEqual([...[2, 1]]);
  });

  test("a login saves the configuration only when it has told something new", () => {
    const { saveConfiguration } = host.zorvMobileApp;
    const countSaves = () => {
      saveConfiguration.mockClear();
      request();
      wait();
      proxy.closeAllSessions();
      return saveConfiguration.mock.calls.length;
    };
    const first = [countSaves(), countSaves()];
    answers["mobileLogin"] = [[true, { sessionState: "other", projectID: "REAL", hasEmailScreenPriv: false }]];
    expect([...first, countSaves(), saved().pl[0].es]).toEqual([1, 0, 1, false]);
  });

  test("without the binary format nobody needs the settings; without a login some tasks go out anyway", () => {
    app.useBinaryFormat = false;
    request({ skipLogin: true });
    request();
    wait();
    expect(tasks()).toEqual(["getData", "mobileLogin", "getLocaleInfo", "getData"]);
    expect(sent[0]!.params).toEqual({ taskId: "getData" });
  });

  test("offline the phone app answers for a project that it knows", () => {
    isOnline = false;
    project.realPid = "REAL";
    request();
    wait();
    request();
    wait();
    expect(tasks()).toEqual(["getLocaleInfo", "getProjectSettings", "getData", "getData"]);
    for (const { params } of sent) expect(params.projectID).toBe("REAL");
  });

  test("a login that fails because the phone went offline is left out then", () => {
    project.realPid = "REAL";
    answers["mobileLogin"] = [[false, { message: "Lost" }]];
    request();
    isOnline = false;
    wait();
    expect(tasks()).toEqual([...LOGIN, "getData"]);
    expect(told).toEqual(["success", "complete"]);
  });

  test("a lost session is replaced, once; the same answer again changes nothing", () => {
    request();
    wait();
    const lost: Answer = [false, { code: `${Code.E_BRASK_USERMGR_USER_NOTFOUND}`, message: "Who?" }];
    answers["getData"] = [lost, lost];
    sent.length = told.length = 0;
    request();
    const { id } = sent[0]!;
    wait(11);
    proxy.response(id, ...lost);
    wait();
    expect(tasks()).toEqual(["getData", ...LOGIN, "getData"]);
    expect(sent[4]).toMatchObject({ id, params: { sessionState: "session2" } });
    expect(told).toEqual(["failure", "alert [Error:] Who?", "complete"]);
  });

  test("requests that find their session lost together, or one after the other, get one new one", () => {
    request();
    wait();
    const lost: Answer = [false, { code: Code.E_BRASK_USERMGR_USER_NOTFOUND, message: "Who?" }];
    answers["getData"] = [lost, lost, lost];
    sent.length = told.length = 0;
    request();
    request();
    delay = 500;
    request();
    delay = 10;
    wait();
    expect(tasks()).toEqual([...Array(3).fill("getData"), ...LOGIN, ...Array(3).fill("getData")]);
    expect(told).toEqual(Array(3).fill(["success", "complete"]).flat());
  });

  test("a request that is taken back while it gets a session leaves that to the next one", () => {
    request();
    wait();
    answers["getData"] = [[false, { code: Code.E_BRASK_USERMGR_USER_NOTFOUND, message: "Who?" }]];
    sent.length = told.length = 0;
    request();
    wait(11);
    // As a submit does with an edit whose work it does itself.
    proxy.deleteRequest(sent[0]!.id);
    request();
    wait();
    expect([told, proxy.hasRequests()]).toEqual([["success", "complete"], false]);
  });

  test("a server that knows no session that it gives ends the request", () => {
    const lost: Answer = [false, { code: Code.E_BRASK_USERMGR_USER_NOTFOUND, message: "Who?" }];
    answers["getLocaleInfo"] = Array(9).fill(lost);
    request();
    wait();
    expect(tasks()).toEqual(["mobileLogin", "getLocaleInfo", "mobileLogin", "getLocaleInfo"]);
    expect(told).toEqual(["failure", "alert [Error:] Who?", "complete"]);
  });

  const unreadable = "alert [Error:] The server's answer can't be read. Please try again later.";
  test.each<[task: string, answer: Answer, shown: string]>([
    ["mobileLogin", [true, "<html><body>502</body></html>"], unreadable],
    ["mobileLogin", [true, undefined], unreadable],
    ["mobileLogin", [false, null], "alert [Error:] Unexpected error, please contact your administrator"],
    ["getLocaleInfo", [true, "busy"], unreadable],
    ["getProjectSettings", [false, { message: "No" }], "alert [Error:] No"],
    ["getData", [true, " <!DOCTYPE html><html>"], unreadable],
  ])("an answer to %s of the wrong shape ends it: %j", (task, answer, shown) => {
    answers[task] = [answer];
    request();
    wait();
    expect(told).toEqual(["failure", shown, "complete"]);
    expect([tasks().at(-1), proxy.hasRequests()]).toEqual([task, false]);
    request();
    wait();
    expect(told.slice(3)).toEqual(["success", "complete"]);
  });

  test("a project without a server", () => {
    request({ projectId: "none" });
    expect(told).toEqual(["failure", "alert [Error:] Could not find server for project, pid=none", "complete"]);
    expect(proxy.hasRequests()).toBe(false);
  });
});

describe("requests that are sent together", () => {
  const askUser = (answer: object) => {
    project.pc.lo = "";
    prompts = [JSON.stringify(answer)];
  };
  /** One of the three is sent while the login is under way. */
  const sendThree = () => {
    request();
    request();
    wait(105);
    request();
    wait();
  };

  test("ask for one login, which serves all", () => {
    askUser({ ok: true, uid: "ada", pwd: "new" });
    sendThree();
    expect(host.zorvMobileApp.promptForCredentials).toHaveBeenCalledOnce();
    expect(tasks()).toEqual([...LOGIN, "getData", "getData", "getData"]);
    for (const { params } of sent.slice(3)) expect(params.sessionState).toBe("session1");
    expect(told).toEqual(Array(3).fill(["success", "complete"]).flat());
  });

  test("all end when the user cancels it", () => {
    askUser({ ok: false });
    request();
    // People would be asked once more for what they don't know of.
    request({ silent: true });
    wait();
    expect(host.zorvMobileApp.promptForCredentials).toHaveBeenCalledOnce();
    expect([told, tasks()]).toEqual([["canceled", "complete", "canceled", "complete"], []]);
    askUser({ ok: true, uid: "ada", pwd: "new" });
    request();
    wait();
    expect(told.slice(4)).toEqual(["success", "complete"]);
  });

  test("one that went without a login, and needs one after all, ends with it or begins anew at another address", () => {
    host.zorvMobileApp.isProxy = true;
    project.pc.lo = "";
    answers["getData"] = Array(2).fill([false, { code: Code.E_BRASK_USERMGR_USER_NOTFOUND }]);
    for (const [end, result] of [
      [() => dialogs()[0]!.cancel(), "canceled"],
      [() => proxy.leaveAddresses([pid]), "success"],
    ] as const) {
      request({ skipLogin: true, silent: true });
      wait();
      expect([told.length, dialogs().length]).toEqual([0, 1]);
      end();
      wait();
      expect([dialogs(), proxy.hasRequests()]).toEqual([[], false]);
      expect(told.splice(0)).toEqual([result, "complete"]);
    }
  });

  test.each(LOGIN)("each fail with it, and the user is told once: %s", (task) => {
    answers[task] = [[false, { message: "Lost" }]];
    delay = 110;
    sendThree();
    expect(tasks()).toEqual(LOGIN.slice(0, LOGIN.indexOf(task) + 1));
    expect(told).toEqual(["failure", "alert [Error:] Lost", "complete", "failure", "complete", "failure", "complete"]);
    expect(proxy.hasRequests()).toBe(false);
    sent.length = 0;
    request();
    wait();
    // The forms of the project's numbers must be known.
    expect(tasks()).toEqual([...LOGIN, "getData"]);
    expect(told.slice(7)).toEqual(["success", "complete"]);
  });

  test("one whose callbacks throw keeps the others from nothing", () => {
    const shown = vi.spyOn(window, "alert").mockReturnValue();
    const breaks = () => {
      throw new Error("broken");
    };
    answers["mobileLogin"] = [[false, { message: "Lost" }]];
    app.serverRequest({ taskId: "getData" }, { failure: breaks, complete: breaks }, { projectId: pid });
    request();
    wait();
    expect(told).toEqual(["alert [Error:] Lost", "failure", "complete"]);
    expect([shown.mock.calls.length, proxy.hasRequests()]).toEqual([2, false]);
  });

  test("offline they wait for the phone app's locale and settings", () => {
    isOnline = false;
    project.realPid = "REAL";
    request();
    request();
    wait();
    expect(tasks()).toEqual(["getLocaleInfo", "getProjectSettings", "getData", "getData"]);
    expect(told).toEqual(["success", "complete", "success", "complete"]);
  });
});

describe("a refused login", () => {
  const rejected: Answer = [false, { code: Code.AUTHEN_E_LOGIN_FAIL, message: "Wrong password" }];

  test("the user is asked again until it succeeds, and the sender hears of nothing else", () => {
    answers["mobileLogin"] = [rejected, [false, { status: 401, message: "<401>" }]];
    server.wsc = { am: 2, lo: "gate", ps: "key" };
    request();
    prompts = [
      { ok: true, uid: "ada", pwd: "2nd" },
      { ok: true, uid: "gate", pwd: "new key" },
      { ok: true, uid: "ada", pwd: "3rd" },
    ].map((answer) => JSON.stringify(answer));
    wait(TOAST);
    expect(told).toEqual(["toast [Error:] Wrong password"]);
    wait(TOAST + 2000);
    expect(told.splice(0, 2)).toEqual(["toast [Error:] Wrong password", "toast [Error:] [Login failure.]"]);
    expect(host.zorvMobileApp.promptForCredentials.mock.calls).toEqual([
      [false, "Sales"],
      [true, "web"],
      [false, "Sales"],
    ]);
    expect(lastOf("mobileLogin")).toMatchObject({ userid: "ada", password: "3rd", wsuid: "gate", wspwd: "new key" });
    expect(saved()).toMatchObject({ wsc: { lo: "gate", ps: "new key" }, pl: [{ pc: { lo: "ada", ps: "3rd" } }] });
    expect(told).toEqual(["success", "complete"]);
  });

  test("another name is that of the one project, also where it shares the login of others", () => {
    server.pdc = { am: 1, lo: "ada", ps: "old" };
    project.udc = true;
    server.pl.push({ ...project, pid: "another" });
    request();
    wait();
    answers["mobileLogin"] = [rejected];
    prompts = ["bob", "ada"].map((uid) => JSON.stringify({ ok: true, uid, pwd: "new" }));
    request({ projectId: "another" });
    wait(2 * TOAST);
    // What is open in the first project goes on under the name that has opened it.
    answers["getData"] = [[false, { code: Code.E_BRASK_USERMGR_USER_NOTFOUND }]];
    request();
    wait();
    expect(sent.filter(({ params }) => params.taskId === "mobileLogin").map(({ params }) => params.userid)).toEqual([
      "ada",
      "ada",
      "bob",
      "ada",
    ]);
    expect(saved()).toMatchObject({
      pdc: { lo: "ada" },
      pl: [{ udc: true }, { udc: false, pc: { am: 1, lo: "bob" } }],
    });
  });

  test("who opened a document that is still open has to log in again", () => {
    request();
    wait();
    app.rootController = { hasOpen: (id: string) => id === pid };
    answers["getData"] = [[false, { code: Code.E_BRASK_USERMGR_USER_NOTFOUND }]];
    answers["mobileLogin"] = [[false, { code: Code.AUTHEN_E_LOGIN_FAIL, message: "Wrong" }]];
    prompts = ["bob", "Ada"].map((uid) => JSON.stringify({ ok: true, uid, pwd: "new" }));
    told.length = 0;
    request();
    wait(5 * TOAST);
    const hint = 'toast [Error:] What is open here was opened as "ada".';
    expect(told.map((text) => text.slice(0, hint.length))).toEqual([
      ...["toast [Error:] Wrong", hint, "success", "complete"],
    ]);
    expect(saved().pl[0].pc.lo).toBe("Ada");
    // Whoever comes next finds no copies of what was opened.
    app.rootController = undefined;
    answers["getData"] = [[false, { code: Code.E_BRASK_USERMGR_USER_NOTFOUND }]];
    answers["mobileLogin"] = [rejected];
    prompts = [JSON.stringify({ ok: true, uid: "bob", pwd: "new" })];
    request();
    wait(2 * TOAST);
    expect(told.slice(-3)).toEqual([`no copies of ${pid}`, "success", "complete"]);
  });

  test("where nobody is asked for credentials, or a certificate is missing, the request fails", () => {
    project.pc.am = "2";
    answers["mobileLogin"] = [rejected];
    request();
    wait(2 * TOAST);
    expect(told.splice(0)).toEqual(["failure", "alert [Error:] Wrong password", "complete"]);
    answers["mobileLogin"] = [[false, { status: "401", requireDeviceCertificate: true }]];
    request();
    request();
    wait(2 * TOAST);
    expect(told).toEqual(["failure", "complete", "failure", "complete"]);
    expect(dialogs().map(({ title }) => title)).toEqual(["Device Certificate"]);
    expect(tasks()).toEqual(["mobileLogin", "mobileLogin"]);
  });

  test("a request that is cancelled while the message shows is not sent any more", () => {
    answers["mobileLogin"] = [rejected];
    request();
    wait(1000);
    const goBack = vi.spyOn(host.zorvMobileApp, "goBack");
    expect([app.goBack(), goBack.mock.calls]).toEqual([true, []]);
    wait(2 * TOAST);
    expect(tasks()).toEqual(["mobileLogin"]);
    expect(told).toEqual(["toast [Error:] Wrong password", "canceled", "complete"]);
    expect(host.zorvMobileApp.promptForCredentials).not.toHaveBeenCalled();
  });

  test.each([{ ok: false }, { ok: true, uid: "" }, "no JSON", undefined])(
    "the prompt's answer %j cancels",
    (answer) => {
      project.pc.lo = "";
      prompts = [typeof answer === "object" ? JSON.stringify(answer) : answer];
      const dialog = app.showDialog({ buttons: [] });
      request();
      wait();
      expect([told, tasks()]).toEqual([["canceled", "complete"], []]);
      // One that the user works in.
      expect(dialogs()).toEqual([dialog]);
    },
  );
});

describe("dialogs of the page", () => {
  test("the login's button works once there is a user name", () => {
    host.zorvMobileApp.isProxy = true;
    project.pc = { am: 1 };
    server.wsc = { am: 2 };
    request();
    wait(0);
    const [forServer] = dialogs() as [Dialog];
    expect([forServer.title, forServer.id]).toEqual(["[Web Server] [Login]", expect.stringMatching(/^user_creds_/)]);
    const enter = () => forServer.children.at(-1).children[1].onEnter({});
    forServer.enter("", "key").confirm();
    enter();
    wait();
    expect(dialogs()).toEqual([forServer]);
    forServer.enter("gate", "key");
    enter();
    forServer.confirm();
    wait();
    expect(dialogs().map(({ title }) => title)).toEqual(["[Project] [Login]"]);
    dialogs()[0]!.enter("ada", "new").confirm();
    wait();
    expect(lastOf("mobileLogin")).toMatchObject({ userid: "ada", password: "new", wsuid: "gate", wspwd: "key" });
    expect([told, dialogs()]).toEqual([["success", "complete"], []]);
  });

  test("cancelling one ends every request that waits, and its dialog", () => {
    host.zorvMobileApp.isProxy = true;
    project.pc = { am: 1 };
    const other = app.showDialog({ buttons: [] });
    request();
    request();
    wait(0);
    expect(dialogs().length).toBe(2);
    dialogs()[1]!.cancel();
    wait();
    expect([told, dialogs()]).toEqual([["canceled", "complete", "canceled", "complete"], [other]]);
    request();
    wait(0);
    app.goBack();
    expect(dialogs()).toEqual([other]);
  });

  test("a question that is closed without an answer ends what waits for it, and the next request asks again", () => {
    const expired: Answer = [false, { code: Code.AUTHEN_E_LOGIN_FAIL_EXPIRED_PWD }];
    answers["getData"] = [expired, expired, expired, expired];
    for (let n = 1; n <= 2; n++) {
      request();
      request();
      wait();
      expect(dialogs().length).toBe(1);
      app.closeAllDialogs();
      expect(told.splice(0)).toEqual(["canceled", "complete", "canceled", "complete"]);
    }
    request();
    wait();
    expect(told).toEqual(["success", "complete"]);
  });

  /** Answers the four dialogs for a new password. */
  function changePassword(): void {
    for (const texts of [[], ["old"], ["new"], ["wrong"]]) {
      dialogs()
        .at(-1)!
        .enter(...texts)
        .confirm();
    }
    wait();
    // The new password must be confirmed.
    expect(dialogs().length).toBe(1);
    dialogs()[0]!.enter("new").confirm();
  }
  const expired: Answer = [false, { code: Code.AUTHEN_E_LOGIN_FAIL_EXPIRED_PWD, message: "Expired" }];

  test("an expired password is replaced and saved; then the login goes on", () => {
    project.pc = { am: 1 };
    prompts = [JSON.stringify({ ok: true, uid: "ada", pwd: "old" })];
    answers["mobileLogin"] = [expired];
    request();
    wait();
    proxy.response(sent[0]!.id, ...expired);
    expect(dialogs().map(({ title }) => title)).toEqual(["[New Password Required]"]);
    changePassword();
    wait();
    expect(lastOf("changePassword")).toEqual({
      ...{ taskId: "changePassword", server: "S1", userid: "ada", oldPassword: "old", newPassword: "new" },
    });
    expect(tasks()).toEqual(["mobileLogin", "changePassword", ...LOGIN, ...LOGIN, "getData"]);
    expect(sent[5]).toMatchObject({ id: sent[0]!.id, params: { userid: "ada", password: "new" } });
    expect(saved().pl[0].pc).toEqual({ am: 1, lo: "ada", ps: "new" });
    expect(lastOf("getData")).toEqual({ taskId: "getData", sessionState: "session6" });
    expect(told).toEqual(["success", "complete"]);
  });

  test.each<[string, milliseconds: number, answer?: Answer]>([
    ["has just been entered", 50],
    ["is on its way", 105],
    ["was refused as expired on its way", 105, expired],
    ["is being replaced", 500, expired],
  ])("a password that %s when the server moves doesn't get to its new address", (_, milliseconds, answer) => {
    project.pc = { am: 1 };
    prompts = ["old", "new"].map((pwd) => JSON.stringify({ ok: true, uid: "ada", pwd }));
    if (answer) answers["mobileLogin"] = [answer];
    request();
    request();
    wait(milliseconds);
    server.nm = "elsewhere";
    app.onConnectivityChanged(true, true);
    wait(2000);
    const places = sent.map(({ taskURL, params }) => [params.password, taskURL!.split("/")[2]].join(" at "));
    expect(places.filter((place) => !/^(old at web| at elsewhere)$/.test(place))).toEqual(["new at elsewhere"]);
    expect([told, dialogs()]).toEqual([["success", "complete", "success", "complete"], []]);
    expect(saved().pl[0].pc.ps).toBe("new");
  });

  test("a document request can find the password expired, too; a refused new one ends it", () => {
    request();
    wait();
    told.length = 0;
    answers["getData"] = [expired];
    answers["changePassword"] = [[false, { code: Code.AUTHEN_E_LOGIN_FAILED_NEW_PASSWORD_REQD, message: "Too short" }]];
    request();
    wait();
    changePassword();
    wait();
    expect(lastOf("changePassword").userid).toBe("ada");
    expect([told, dialogs()]).toEqual([["failure", "alert [Error:] Too short", "complete"], []]);
  });
});

test("every request hears of its end, and once, whatever happens around it", () => {
  const random = seeded(7);
  const pick = <T>(...list: T[]): T => list[random(list.length)]!;
  const endings = new Set<string>();
  for (let round = 0; round < 400; round++) {
    proxy.closeAllSessions();
    project.pc = { am: pick(1, 1, 2), lo: pick("ada", ""), ps: "old" };
    project.realPid = pick("REAL", undefined);
    isOnline = true;
    const refused = (code: number): Answer => [false, { code, message: "No" }];
    const ends = [
      ...[Code.E_BRASK_USERMGR_USER_NOTFOUND, Code.AUTHEN_E_LOGIN_FAIL, 5].map(refused),
      [false, { status: 401 }] as Answer,
      [true, ""] as Answer,
    ];
    for (const task of [...LOGIN, "getData"]) {
      // What is left empty succeeds.
      answers[task] = Array.from({ length: 8 }, () => pick<any>(undefined, undefined, undefined, ...ends));
    }
    prompts = Array.from({ length: 20 }, () => JSON.stringify({ ok: random(5) > 0, uid: "ada", pwd: "2nd" }));
    const heard: string[][] = [];
    const send = (goesOn: boolean) => {
      const mine: string[] = [];
      heard.push(mine);
      const note = (name: string) => () => {
        mine.push(name);
        if (goesOn && name !== "complete") send(false);
      };
      const callbacks = Object.fromEntries(["success", "failure", "canceled", "complete"].map((n) => [n, note(n)]));
      app.serverRequest({ taskId: "getData" }, callbacks, { projectId: pid, silent: random(2) > 0 });
    };
    for (let step = 0; step < 12; step++) {
      delay = pick(1, 10, 100);
      const choice = random(8);
      if (choice < 4) send(choice === 0);
      else if (choice < 6) wait(pick(1, 20, 150));
      else if (choice === 6) isOnline = !isOnline;
      else if (random(3) === 0) app.goBack();
      else {
        server.nm = pick("web", "elsewhere");
        app.onConnectivityChanged(true, true);
      }
    }
    isOnline = true;
    wait(100_000);
    const open = heard.filter(({ length }) => !length).length;
    expect([round, open, proxy.hasRequests()]).toEqual([round, 0, false]);
    for (const mine of heard) endings.add(mine.join());
  }
  expect([...endings].sort()).toEqual(["canceled,complete", "failure,complete", "success,complete"]);
});
