import { afterEach, describe, expect, test, vi } from "vitest";
import { zorvquib } from "../../core/root";
import { startApp } from "../app.fixture";
import type { SettingsItem } from "./records";
import type { SettingsController } from "./SettingsController";

/** Phones and tablets have different views. */
type Settings = SettingsController & { view: any };

afterEach(() => {
  vi.useRealTimers();
  document.body.innerHTML = "";
});

const login = (am: number) => ({ am, lo: "", ps: "" });
const project = (pid: string) => ({ pid, pn: pid, sn: "bi", sp: 0, pc: { am: 1, lo: "ada", ps: "x" } });
const server = (nm: string, ...pl: object[]) => ({
  ...{ nm, po: 80, pt: "mobile", ty: 1, rt: 0, wsc: login(1), pdc: login(1), pl },
});

/** The app with two servers, at its settings. */
async function openSettings({ gnl = {}, isTablet = false } = {}) {
  const target = { did: "R", t: 3, st: 768, pid: "P1" };
  const home = { tp: 2, cst: { btns: [{ act: { rs: { oi: target } }, cap: "Sales" }] } };
  const phone = await startApp(home);
  const { app, answers, told } = phone;
  const first = server("<b>one</b>", project("P1"));
  const configuration = { cty: { wsl: [first, server("two", project("P2"))] }, gnl: { uas: true, ...gnl }, hsc: home };
  answers["getConfiguration"] = JSON.stringify(configuration);
  answers["isTablet"] = isTablet;
  // As if it had been so from the start.
  app["_configuration"] = undefined;
  const removeProjectCaches = vi.spyOn(app, "removeProjectCaches").mockReturnValue();
  const root = app.rootController as any;
  root.getCurrent().open("Settings");
  const settings: Settings = root.getCurrent();
  const rows = () => settings.getPage()!.items;
  const row = (name: string, at = 0): SettingsItem => rows().filter(({ nm }) => nm === name)[at]!;
  const saves = () => (told["saveConfiguration"] ?? []).map(([text]) => JSON.parse(text));
  const servers = () => app.getConfiguration().getWebServersList();
  const open = (...names: string[]) => {
    for (const name of names) row(name).fn!();
  };
  return { ...phone, root, settings, rows, row, saves, servers, open, removeProjectCaches };
}

const ADD_SERVER = 3840;
const ADD_PROJECT = 4096;
const DELETE = 1536;

describe("edits", () => {
  test.each<[string, (settings: Settings, root: any) => unknown]>([
    ["back", (settings) => settings.goBack()],
    ["up", (settings) => settings.goUp()],
    ["to the first page", (settings) => settings.jumpTo(0, true)],
    ["with the app's own home", (_, root) => root.restart()],
  ])("are stored once when the page is left %s", async (_, leave) => {
    const { settings, root, open, row, saves } = await openSettings();
    open("General Settings");
    row("Network Timeout (seconds)").fn!(30);
    leave(settings, root);
    expect(saves().map(({ gnl }) => gnl.nt)).toEqual([30]);
  });

  test("that change nothing are not stored", async () => {
    const { settings, open, row, saves } = await openSettings();
    open("Mobile Servers", "two");
    row("Port").fn!(80);
    settings.goBack();
    expect(saves()).toEqual([]);
  });

  test("of a new server need a name, those of a new project a name and a server", async () => {
    const { settings, row, servers, open, saves } = await openSettings();
    open("Mobile Servers");
    settings.handleMenuItem(ADD_SERVER);
    row("Port").fn!(8080);
    expect(servers().length).toBe(3);
    row("Name").fn!("x");
    row("Name").fn!("");
    settings.goBack();
    expect([servers().length, settings.connectivityChanged]).toEqual([2, true]);

    settings.handleMenuItem(ADD_SERVER);
    settings.handleMenuItem(ADD_PROJECT);
    row("Project").fn!("Stock");
    settings.goUp();
    expect([servers().length, saves().at(-1).cty.wsl.length]).toEqual([2, 2]);
  });

  test("keep a new server with its project, whose app starts again", async () => {
    const { root, settings, row, servers, open } = await openSettings();
    const restart = vi.spyOn(root, "restart");
    open("Mobile Servers");
    settings.handleMenuItem(ADD_SERVER);
    row("Name").fn!("three");
    row("Authentication").fn!(2);
    row("User Name").fn!("ada");
    settings.handleMenuItem(ADD_PROJECT);
    row("Project").fn!("Stock");
    row("Server").fn!("bi");
    settings.goBack();
    expect([row("Stock").v, row("Authentication").v]).toEqual(["bi", 2]);
    settings.goBack();
    const { isNew, udc, wsc, pl } = servers()[2]!;
    expect([isNew, udc, wsc!.lo, pl![0]!.isNew, pl![0]!.udc, pl![0]!.pid!.length]).toEqual([
      ...[undefined, false, "ada", undefined, true, 32],
    ]);
    settings.goBack();
    expect([settings.goBack(), restart.mock.calls.length]).toEqual([true, 1]);
  });

  test("give a renamed project a new id, which the home screen follows", async () => {
    const { app, settings, row, servers, open, removeProjectCaches } = await openSettings();
    open("Mobile Servers", "<b>one</b>", "P1");
    row("Project").fn!("Sales");
    settings.goBack();
    const { pid } = servers()[0]!.pl![0]!;
    expect(pid).not.toBe("P1");
    expect(app.getConfiguration().getHomeScreen()!["btns"][0].pid).toBe(pid);
    expect(removeProjectCaches.mock.calls).toEqual([["P1"]]);
  });

  test("of a deleted server don't reach the next one", async () => {
    const { settings, row, rows, servers, open } = await openSettings();
    const confirm = vi.spyOn(zorvquib, "confirm").mockReturnValue(undefined);
    open("Mobile Servers", "<b>one</b>");
    row("Port").fn!(1);
    settings.handleMenuItem(DELETE);
    expect(servers().length).toBe(2);
    (confirm.mock.lastCall as any)[1][1].onclick();
    expect(servers().map(({ nm, po }) => [nm, po])).toEqual([["two", 80]]);
    expect(rows().map(({ nm }) => nm)).toEqual(["two"]);
  });

  test("of the mode settle who has a login, and forget what was fetched with another", async () => {
    const { settings, row, servers, open, removeProjectCaches } = await openSettings();
    servers()[1]!.pl![0]!.pc = { am: 2, lo: "", ps: "" };
    open("Mobile Servers", "two");
    expect([row("User Name").disabled, row("Password").disabled]).toEqual([true, true]);
    row("Authentication").fn!(2);
    expect(row("User Name").disabled).toBe(false);
    row("User Name").fn!("ada");
    row("Password").fn!("secret");
    settings.goBack();
    expect(servers()[1]!.wsc).toEqual({ am: 2, lo: "ada", ps: "secret", um: true });
    expect(removeProjectCaches.mock.calls).toEqual([["P2"]]);
    open("two");
    row("Authentication").fn!(0);
    settings.goBack();
    expect([servers()[1]!.udc, servers()[1]!.wsc!.ps]).toEqual([true, ""]);
  });

  test("of a shared login give new ids to the projects that use it, and what is open goes on with the one before", async () => {
    const { app, settings, row, servers, open } = await openSettings();
    const configuration = app.getConfiguration();
    const [{ pl, pdc }] = servers() as [any];
    pl.push({ ...project("P3"), udc: true });
    Object.assign(pdc, { lo: "ada", ps: "x" });
    // As at the start of the settings.
    configuration.keepProjects();
    open("Mobile Servers", "<b>one</b>");
    row("User Name", 1).fn!("bob");
    settings.goBack();
    const [kept, renewed] = pl.map(({ pid }: any) => pid);
    expect([kept, renewed === "P3", configuration.findProject("P3")!.pid]).toEqual(["P1", false, renewed]);
    expect([renewed, "P3"].map((id) => configuration.getLoginInfo(id).uid)).toEqual(["bob", "ada"]);
  });

  test("go into the configuration that the phone app brings meanwhile", async () => {
    const { app, answers, settings, open, row, saves } = await openSettings();
    open("Mobile Servers", "two", "P2");
    row("User Name").fn!("bob");
    const [opened] = [row("Password")];
    const document = JSON.parse(answers["getConfiguration"]);
    document.gnl.nt = 99;
    answers["getConfiguration"] = JSON.stringify(document);
    app.onConnectivityChanged(true, true);
    // Its dialog was open.
    settings.view.change(opened, "secret");
    expect(row("User Name").v).toBe("bob");
    settings.goBack();
    const { gnl, cty } = saves().at(-1);
    expect([gnl.nt, cty.wsl[1].pl[0].pc]).toEqual([99, { am: 1, lo: "bob", ps: "secret", um: true }]);

    open("P2");
    row("User Name").fn!("carol");
    // What was entered for one address doesn't go to another one.
    const [, server] = cty.wsl;
    Object.assign(server, { rt: 1 }).pl[0].pc = login(1);
    answers["getConfiguration"] = JSON.stringify({ cty, gnl });
    app.onConnectivityChanged(true, true);
    expect([settings.getPage()!.title, row("User Name").v]).toEqual(["P2", ""]);

    settings.goBack();
    row("Name").fn!("three");
    row("User Name", 1).fn!("dora");
    app.onConnectivityChanged(true, true);
    expect([row("Name").v, row("User Name", 1).v]).toEqual(["three", "dora"]);

    open("P2");
    row("User Name").fn!("carol");
    document.cty.wsl.pop();
    answers["getConfiguration"] = JSON.stringify(document);
    app.onConnectivityChanged(true, true);
    expect(settings.getPage()!.title).toBe("Mobile Servers");
    expect(vi.mocked(window.alert).mock.lastCall![0]).toContain("deleted meanwhile");
  });
});

describe("rows", () => {
  const texts = (settings: Settings) =>
    [...settings.view.domNode.querySelectorAll(".item")].map((node: any) =>
      [...node.querySelectorAll("h3,h4")].map(({ textContent }) => textContent).join(": "),
    );

  test("show names as texts and passwords never", async () => {
    const { settings, open, servers } = await openSettings();
    servers()[0]!.wsc = { am: 2, lo: "ada", ps: "secret" };
    open("Mobile Servers");
    expect(texts(settings)).toEqual(["<b>one</b>: ", "two: "]);
    open("<b>one</b>");
    expect(texts(settings)).toEqual(expect.arrayContaining(["User Name: ada", "Password: ********"]));
    expect(settings.view.domNode.innerHTML).not.toContain("secret");
  });

  test.each([390, 390 * 60_000])("follow each other: daily updates have a time, held as %i", async (tod) => {
    const bss = { ebs: false, ui: 4, tod, wo: false, co: false };
    const { settings, open, row, told } = await openSettings({ gnl: { bss } });
    open("General Settings");
    const change = (name: string, value: unknown) => settings.view.change(row(name), value);
    const time = () => texts(settings).find((text) => text.startsWith("Time of day"));
    change("Enable background syncing", true);
    expect(time()).toBe("Time of day: ");
    change("Update interval", 24);
    expect(time()).toBe("Time of day: 06:30:00");
    settings.view.singleSelect(settings.getPage()!.items.indexOf(row("Time of day")));
    expect(JSON.parse(told["showDialog"]!.at(-1)![0])).toMatchObject({ hour: 6, min: 30 });
  });

  test("ask before a project gets another login while something waits to be sent there", async () => {
    const { app, settings, open, row, told } = await openSettings();
    const confirm = vi.spyOn(zorvquib, "confirm").mockReturnValue(undefined);
    open("Mobile Servers", "<b>one</b>", "P1");
    const tap = (name: string) => settings.view.singleSelect(settings.getPage()!.items.indexOf(row(name)));
    const titles = () => (told["showDialog"] ?? []).map(([text]) => JSON.parse(text).title);
    vi.spyOn(app.oflnTxModel, "hasPending").mockImplementation((pid) => pid === "P1");
    for (const name of ["User Name", "Password"]) tap(name);
    expect([confirm.mock.calls.length, titles()]).toEqual([1, ["Password"]]);
    (confirm.mock.lastCall as any)[1][1].onclick();
    expect(titles()).toEqual(["Password", "User Name"]);
  });

  test("take what the phone's dialogs answer, within limits", async () => {
    const { app, settings, open, row, told, servers } = await openSettings();
    servers()[0]!.wsc = { am: 2, lo: "ada", ps: "secret" };
    open("Mobile Servers", "<b>one</b>");
    const answer = (name: string, text: string) => {
      settings.view.singleSelect(settings.getPage()!.items.indexOf(row(name)));
      const sent = JSON.parse(told["showDialog"]!.at(-1)![0]);
      zorvquib["all"][sent.quibId].onPositiveButtonClick(text);
      return sent;
    };
    expect(app.useBinaryFormat).toBe(true);
    expect(answer("Port", "8080").validator).toEqual({ min: 0, max: 65535 });
    expect(servers()[0]!.po).toBe(8080);
    answer("Port", "70000");
    answer("Port", "");
    expect(answer("Password", "").textValue).toBeFalsy();
    expect([servers()[0]!.po, servers()[0]!.wsc!.ps]).toEqual([8080, "secret"]);
  });
});

describe("certificates", () => {
  test("are asked for with what the server wants to know; a refusal keeps the form", async () => {
    const { settings, answers, open, row, told, settle, app } = await openSettings({ gnl: { ucs: "x" } });
    const failed = vi.spyOn(app, "onerror").mockReturnValue(undefined);
    open("General Settings");
    answers["getCertificateAuthenticationFields"] = '{"message":"No such server."}';
    const place = settings.getPage()!.items.indexOf(row("Get Certificate"));
    settings.view.touchTap({ target: settings.view._getItemNode(place) });
    expect([failed.mock.lastCall![0].message, settings.getPage()!.title]).toEqual([
      ...["No such server.", "General Settings"],
    ]);
    const field = [
      { n: "a.b", dn: "Code", tp: "numeric" },
      { n: "pin", dn: "PIN", pass: true },
    ];
    answers["getCertificateAuthenticationFields"] = JSON.stringify({ login_info: { msg: "Who are you?", field } });
    open("Get Certificate");
    row("Code").fn!("007");
    answers["getNewCertificate"] = '{"message":"Wrong PIN."}';
    row("Submit").fn!();
    await settle(200);
    expect(told["getNewCertificate"]).toEqual([['{"a.b":"007","pin":""}']]);
    expect([vi.mocked(window.alert).mock.lastCall, settings.getPage()!.title]).toEqual([
      ...[["Wrong PIN."], "Who are you?"],
    ]);
    answers["getNewCertificate"] = "{}";
    answers["hasCertificate"] = true;
    row("Submit").fn!();
    await settle(200);
    expect(settings.getPage()!.items.some(({ nm }) => nm === "Device Certificate")).toBe(true);
  });
});

test("on a tablet the first page stands beside the others, with the way back above their rows", async () => {
  const { settings, open, row } = await openSettings({ isTablet: true });
  expect(settings.getPage()!.title).toBe("General Settings");
  settings.jumpTo(0);
  open("Mobile Servers", "<b>one</b>", "P1");
  const { details } = settings.view;
  const path = details.domNode.querySelector(".tablet-header");
  expect(path.textContent).toBe("Mobile Servers<b>one</b>P1");
  details.touchTap({ target: path.querySelector("[hidx='1']") });
  expect([settings.getPage()!.title, row("two").nm]).toEqual(["Mobile Servers", "two"]);
  expect(settings.goBack()).toBe(false);
});
