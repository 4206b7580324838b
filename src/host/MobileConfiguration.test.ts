import { beforeEach, expect, test, vi } from "vitest";
import { all } from "../core/registry";
import { MobileConfiguration } from "./MobileConfiguration";
import { page } from "./page";

const host = globalThis as any;
const saveConfiguration = vi.fn();
const removeProjectCaches = vi.fn();

const makeDocument = (): any => ({
  cty: {
    wsl: [
      {
        ...{
          nm: "one",
          po: 0,
          pt: "Web",
          ty: 0,
          rt: 1,
          udc: true,
          wsc: { am: 2, lo: "own" },
          pdc: { am: 1, lo: "all" },
        },
        pl: [
          { pn: "New", sn: "S" },
          { pid: "A", pn: "Sales", sn: "S", sp: 0, udc: true, pc: {} },
        ],
      },
      {
        ...{ nm: "two", po: 8080, pt: "Web", ty: 1, rt: 0, wsc: { am: 2, lo: "w", ps: "wp" } },
        pl: [{ pid: "B", realPid: "RB", pn: "Sales", sn: "S", sp: 340, es: true, pc: { am: 1, ps: "p" } }],
      },
      { nm: "three", pt: "Web", ty: 2, pl: [{ pid: "C", pn: "Stock", sn: "S" }] },
    ],
    wsdc: { am: 1, lo: "default", ps: "dp" },
  },
  gnl: { uas: true, es: true },
  hsc: 1,
  dt: 3,
});

let document: ReturnType<typeof makeDocument>;
const make = () => new MobileConfiguration();

beforeEach(() => {
  localStorage.clear();
  saveConfiguration.mockClear();
  document = makeDocument();
  page.zorvConfig = { taskURL: "taskProc" };
  removeProjectCaches.mockClear();
  page.zorvApp = { getCurrentProjectId: () => "B", removeProjectCaches };
  host.zorvMobileApp = {
    getConfiguration: () => JSON.stringify(document),
    useBinaryFormat: () => true,
    getDiagnosticMode: () => false,
    setBinaryFormat: vi.fn(),
    setDiagnosticMode: vi.fn(),
    saveConfiguration,
  };
});

const saved = () => JSON.parse(saveConfiguration.mock.lastCall![0]);

test("a project's addresses follow from its server's entry", () => {
  const cfg = make();
  const addresses = ["A", "B", "C"].map((id) => [cfg.getTaskUrlByProject(id), cfg.getWebServerUrlByProject(id)]);
  expect(addresses).toEqual([
    ["https://one/Web/servlet/taskProc", "https://one/Web/"],
    ["http://two:8080/Web/asp/taskProc.aspx", "http://two:8080/Web/"],
    ["http://three/Web/asp/taskProc", "http://three/Web/"],
  ]);
  expect(cfg.getCurrentProjectWebServerUrl()).toBe("http://two:8080/Web/");
  expect(["RB", "A"].map((id) => cfg.getHostUrlByRealPid(id))).toEqual([
    "http://two:8080/Web/asp/",
    "https://one/Web/servlet/",
  ]);
  for (const id of ["none", undefined as any]) {
    expect(() => cfg.getTaskUrlByProject(id)).toThrow(`Could not find server for project, pid=${id}`);
  }
});

test("projects are found by their ids and names", () => {
  const cfg = make();
  const find = (port: any) => cfg.getProjectByServerAndProjectName("S", port, "Sales")?.pid;
  expect([undefined, "340", 340, "", 0, "341"].map(find)).toEqual(["A", "B", "B", undefined, "A", undefined]);
  expect([cfg.getProject("RB"), cfg.getProjectByRealPid("RB")?.pid]).toEqual([undefined, "B"]);
  expect([cfg.getProject(undefined), cfg.getProjectByRealPid(undefined as any)]).toEqual([undefined, undefined]);
  expect([cfg.getProjectCount(), Object.keys(cfg.getProjectHash())]).toEqual([4, ["A", "B", "C"]]);
  cfg.getProjectHash().A!.pc!.lo = "changed";
  expect(cfg.getProject("A")!.pc).toEqual({});
  expect(cfg.getProjectList()[0]).toMatchObject({ did: "A", n: "Sales", desc: "S", st: "Project", t: 8 });
  const project = cfg.getProject("B")!;
  cfg.setPid(project);
  expect([project.pid, "realPid" in project]).toEqual([expect.stringMatching(/^[\dA-F]{32}$/), false]);
  // Subscriptions and links go on naming it as before, unless the entry stands for another project now.
  const foundBy = () => ["B", "RB"].map((id) => cfg.findProject(id)?.pid);
  expect(foundBy()).toEqual([project.pid, project.pid]);
  cfg.setPid(project, true);
  expect(cfg.findProject("RB")).toBeUndefined();
  cfg.setRealPid("none", "R");
  expect(saveConfiguration).not.toHaveBeenCalled();
  cfg.setRealPid(project.pid!, "R");
  expect([saved().cty.wsl[1].pl[0].realPid, saveConfiguration.mock.lastCall![1]]).toEqual(["R", true]);
});

test("logins use the default credentials where the entries say so, and save what the user typed", () => {
  const cfg = make();
  const first = cfg.getLoginInfo("A");
  expect(first).toMatchObject({ wsuid: "default", wspwd: "dp", wsam: 1, uid: "all", pwd: undefined, am: 1 });
  expect(cfg.getLoginInfo("B")).toMatchObject({ wsuid: "w", wspwd: "wp", wsam: 2, uid: "", pwd: "p", am: 1 });
  expect(cfg.getLoginInfo("C")).toMatchObject({ wsuid: "", wspwd: "", uid: "", pwd: "" });
  const typed = { wsuid: "u1", wspwd: "p1", uid: "u2", pwd: "p2" };
  cfg.updateLoginInfo("A", { ...first, ...typed, updateCfgAfterLogin: 3 });
  cfg.updateLoginInfo("B", { ...cfg.getLoginInfo("B"), ...typed, updateCfgAfterLogin: 2 });
  const { wsdc, wsl } = saved().cty;
  expect([wsdc, wsl[0].wsc, wsl[0].pdc]).toEqual([
    { am: 1, lo: "u1", ps: "p1" },
    { am: 2, lo: "own" },
    { am: 1, lo: "u2", ps: "p2" },
  ]);
  expect([wsl[1].wsc.lo, wsl[1].pl[0].pc]).toEqual(["w", { am: 1, lo: "u2", ps: "p2" }]);
  cfg.clearLoginInfoForProject("B");
  expect(cfg.getLoginInfo("B")).toMatchObject({ uid: "", pwd: "", wsuid: "w" });
});

test("a document that can't be read is told without showing any of it, and leaves nothing behind", () => {
  for (const text of ['{"ps":"secret"', "", "null", undefined]) {
    host.zorvMobileApp.getConfiguration = () => text;
    expect(make).toThrow(/^The app's configuration can't be read\.$/);
  }
  expect(Object.keys(all)).toEqual([]);
  host.zorvMobileApp.getConfiguration = () => "{}";
  const cfg = make();
  expect([cfg.getWebServersList(), cfg.getDefaultServerCreds()]).toEqual([[], { am: 1, lo: "", ps: "" }]);
  cfg.getWebServersList().push({ nm: "first", pl: [{ pid: "P" }] } as any);
  expect(cfg.getServerByProjectId("P")).toMatchObject({ nm: "first" });
  expect(cfg.getBackgroundSyncSettings()).toEqual({ ebs: false, ui: 4, tod: 0, wo: false, co: false });
});

test("a changed mode reaches the page and the host, an unchanged one nobody", () => {
  const cfg = make();
  const closeAllSessions = vi.fn();
  page.zorvApp.serverProxy = { closeAllSessions } as any;
  cfg.setBinaryMode(true);
  expect([closeAllSessions.mock.calls.length, page.zorvApp.useBinaryFormat]).toEqual([0, undefined]);
  cfg.setBinaryMode(false);
  expect([closeAllSessions.mock.calls.length, page.zorvApp.useBinaryFormat]).toEqual([1, false]);
  expect(host.zorvMobileApp.setBinaryFormat.mock.calls).toEqual([[false]]);
  cfg.setDiagnosticMode(true);
  cfg.setDiagnosticMode(true);
  expect([page.zorvApp.diagnosticMode, host.zorvMobileApp.setDiagnosticMode.mock.calls]).toEqual([true, [[true]]]);
  cfg.setCacheEnabled(true);
  expect([make().cacheEnabled, cfg.getCacheEnabled(), cfg.getVerifyJson()]).toEqual([true, false, false]);
  document.dt = 4;
  cfg.reload();
  expect(cfg.getDeviceType()).toBe(4);
});

test.each<[string, (project: any, server: any) => unknown, isRenewed: boolean, isFound: boolean]>([
  ["nothing else", () => {}, false, true],
  ["another password", ({ pc }) => Object.assign(pc, { ps: "q" }), false, true],
  ["a port as a text", (_, server) => Object.assign(server, { po: "8080" }), false, true],
  ["another user", ({ pc }) => Object.assign(pc, { lo: "bob" }), true, true],
  ["another address of its server", (_, server) => Object.assign(server, { nm: "four" }), false, true],
  ["another project", (project) => Object.assign(project, { pn: "Stock" }), true, false],
])("a new configuration with %s under the same id", (_, change, isRenewed, isFound) => {
  const cfg = make();
  const [, server] = document.cty.wsl;
  const [project] = server.pl;
  delete project.realPid;
  change(project, server);
  const isOutdated = cfg.reload();
  expect([isOutdated, cfg.getProject("B") === undefined, !!cfg.findProject("B")]).toEqual([
    ...[isRenewed, isRenewed, isFound],
  ]);
  expect(removeProjectCaches.mock.calls).toEqual(isRenewed ? [["B"]] : []);
  expect([!!cfg.findProject("RB"), cfg.getLoginInfo("B").server.nm]).toEqual([isFound, server.nm]);
});

test("a new configuration that names no logins leaves people theirs, also where two have shared a server", () => {
  const [, server] = document.cty.wsl;
  const noLogin = () => ({ am: 1, lo: "", ps: "" });
  const projects = ["A", "B"].map((pid) => ({ pid, pn: pid, sn: "S", udc: true, pc: noLogin() }));
  Object.assign(server, { udc: true, pdc: noLogin(), pl: projects });
  document.cty = { wsl: [server] };
  const cfg = make();
  cfg.separateLogin("B");
  Object.assign(cfg.getServerCreds("A"), { lo: "web", ps: "w" });
  for (const [id, lo] of Object.entries({ A: "ada", B: "bob" }))
    Object.assign(cfg.getProjectCreds(id), { lo, ps: "p" });
  const logins = () =>
    ["A", "B"].map((id) => {
      const { uid, pwd, wsuid, wspwd } = cfg.getLoginInfo(id);
      return [uid, pwd, wsuid, wspwd];
    });
  const before = logins();
  expect([cfg.reload(), logins(), removeProjectCaches.mock.calls]).toEqual([false, before, []]);
  expect(saved().cty).toMatchObject({ wsdc: { lo: "web" }, wsl: [{ udc: true, pdc: { lo: "ada", ps: "p" } }] });
});

test.each<[string, (server: any) => unknown, login: string]>([
  ["the same one", () => {}, "w,wp,bob,p"],
  ["with another project", ({ pl }) => Object.assign(pl[0], { pn: "Stock" }), "w,wp,,"],
  ["another host", (server) => Object.assign(server, { nm: "four" }), ",,,"],
  ["another port", (server) => Object.assign(server, { po: 81 }), ",,,"],
  ["another path", (server) => Object.assign(server, { pt: "Other" }), ",,,"],
  ["another scheme", (server) => Object.assign(server, { rt: 1 }), ",,,"],
  ["another host before it", (server) => document.cty.wsl.splice(1, 0, { ...server, nm: "four" }), ",,,"],
])("a login goes only to the address for which it was entered: %s", (_, change, login) => {
  const [first, second, third] = document.cty.wsl;
  second.pl[0].pc.lo = "bob";
  document.cty.wsdc.am = 2;
  document.cty.wsl = [first, second];
  const cfg = make();
  // The next configuration knows no logins and has another server. All of them share the default login.
  document.cty.wsl = [third, second, first];
  for (const server of document.cty.wsl) server.udc = true;
  change(second);
  document = JSON.parse(JSON.stringify(document), (name, value) => (/^(lo|ps)$/.test(name) ? "" : value));
  cfg.reload();
  const logins = Object.keys(cfg.getProjectHash()).map((pid) => {
    const { wsuid, wspwd, uid, pwd } = cfg.getLoginInfo(pid);
    return [wsuid, wspwd, uid, pwd].join();
  });
  expect(logins).toEqual([",,,", login, "default,dp,all,"]);
  // Who is asked anew goes on with what is open.
  expect(!!cfg.getProject("B")).toBe(second.pl[0].pn === "Sales");
});

test("the home screen shows the standard and the custom buttons", () => {
  const subscriptions = { act: 8, txt: "[Subscriptions]", dsc: "" };
  expect(make().getHomeScreen()).toEqual({ btns: [subscriptions], fmt: {}, ttl: "" });
  document.dt = 4;
  expect(make().getHomeScreen()).toEqual({ btns: [], fmt: {}, ttl: "", hlp: undefined });
  const oi = { did: "D", t: 3, st: 768, pid: "A", ab: 1 };
  document.hsc = {
    tp: 2,
    cst: {
      btns: [
        { act: 4, cap: "Mine", icn: 2 },
        { act: 5, cap: "Shared Library", icn: { img: "a.png" } },
        { act: { fd: { oi, csp: true } }, cap: "Folder", dsc: "About" },
      ],
      fmt: {
        bkg: { tp: 1, fll: { clr: 255 }, img: "b.png" },
        btn: { brd: { tp: true, clr: 1 }, fll: { clr: 33023 }, fnt: 0, stl: 3 },
        ttl: { cap: "Hello" },
        vw: { rpt: false, stg: true, hlp: true },
      },
    },
  };
  const cfg = make();
  const { btns, ...rest }: any = cfg.getHomeScreen();
  expect(btns).toEqual([
    expect.objectContaining({ act: 4, txt: "Mine", icn: 2 }),
    expect.objectContaining({ act: 5, txt: "[Shared Library]", icn: "a.png" }),
    { txt: "Folder", dsc: "About", icn: undefined, ...oi, csp: true },
  ]);
  const btn = { bc: "transparent", bg: "#FF8000", c: "#000000", sty: 3 };
  expect(rest).toEqual({ fmt: { bg: { tp: 1, v: "#FF0000" }, btn }, ttl: "Hello", hlp: true });
  cfg.getGeneralSettings().uas = false;
  expect(cfg.getHomeScreen(true)!.btns.map(({ n }: any) => n)).toEqual(["[Shared Library]", "Folder"]);
  expect(cfg.isSubscriptionEnabled()).toBe(false);
});

test("menus need the settings and the screen's switches", () => {
  const [settings, help, learn, share, other] = [2, 4, 8, 4608, 256];
  const all = 0xffff;
  const cfg = make();
  const check = () => [settings, help, learn, share, other].map((option) => cfg.isMenuAllowed(option, all));
  expect(check()).toEqual([true, true, false, true, true]);
  expect(cfg.isMenuAllowed(settings, all - settings)).toBe(false);
  cfg.getConfiguration().hsc = { tp: 2, cst: { vw: { stg: false } } };
  cfg.getProject("B")!.es = false;
  expect(check()).toEqual([false, false, false, false, true]);
});

test("the home screen lets go of projects that are gone", () => {
  const target = (pid: string) => ({ oi: { pid } });
  const cases: [screen: any, left: any][] = [
    [{ tp: 2, cst: { btns: [{ act: 4 }, { act: { rs: target("x") } }, { act: { fd: target("A") } }] } }, [4, "A"]],
    [{ tp: 2, cst: { btns: [{ act: { rs: target("x") } }] } }, [5]],
    [{ tp: 3, rs: target("x") }, { tp: 1 }],
    [
      { tp: 3, rs: target("A") },
      { tp: 3, rs: target("A") },
    ],
    [{ tp: 4, fd: target("x") }, { tp: 1 }],
  ];
  const cfg = make();
  for (const [screen, left] of cases) {
    cfg.getConfiguration().hsc = screen;
    cfg.reconcileHomescreen();
    expect(screen.cst ? screen.cst.btns.map(({ act }: any) => act.fd?.oi.pid ?? act) : screen).toEqual(left);
  }
  expect(saveConfiguration).not.toHaveBeenCalled();
});
