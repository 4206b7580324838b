import { expect, it, vi } from "vitest";
import { zorvquib } from "../core/root";
import { GeoLocation } from "../filtering/prompts/GeoLocation";
import type { TaskParams } from "../host/request";
import { PROJECT, type StartedApp, startApp } from "./app.fixture";
import { EnumMenuOptions } from "./EnumMenuOptions";

let phone: StartedApp;
const last = (name: string) => phone.told[name]?.at(-1);
const root = () => phone.app.rootController as any;
const content = () => document.querySelector(".zorvquib-RootView-content")!.textContent!;
const chain = () => {
  const titles: string[] = [];
  for (let at = root().nextController; at; at = at.nextController) titles.push(at.ttl);
  return titles;
};
/** The labels of the phone app's toolbar and menu. */
const menu = () => last("setSysMenu")![2];
const messages = () => vi.mocked(window.alert).mock.calls.map(([text]) => text);

const COUNTRIES = "Countries through the years";
const start = async (did = "plain", st = 768) => {
  phone = await startApp({ tp: 3, rs: { did, st, pid: PROJECT } });
};
const PAGED = { did: "paged", st: 768 };
const FOLDER_HOME = { tp: 4, fd: { oi: { did: "folder-work", pid: PROJECT, st: 2048, t: 8 } } };

it("starts with the home screen's report, and offers what can be done with it", async () => {
  await start();
  expect(last("setTitle")).toEqual([COUNTRIES]);
  expect(content()).toContain("Argentina");
  expect(menu()).toEqual(["Annotation", "Share"]);
  expect(last("setUpStatus")).toBeUndefined();
  expect(messages()).toEqual([]);
});

it("opens a report below another, keeps both and takes the way back", async () => {
  await start();
  root().jumpTo(PAGED);
  // The first one stays to look at until the next is there.
  expect(content()).toContain("Argentina");
  phone.app.onConnectivityChanged(false);
  await phone.settle();
  expect(chain()).toEqual([COUNTRIES, "Countries by year"]);
  expect(menu()).toContain("Page By");
  expect(last("setUpStatus")).toEqual([true]);
  const opened = root().getCurrent();
  // An answer to what was tapped in the first one comes late.
  opened.prevController.onExecuteNewObject({}, { objType: 3, reportID: "start" });
  await phone.settle();
  expect(root().getCurrent()).toBe(opened);
  opened.enterFullScreen();
  expect(phone.app.goBack()).toBe(true);
  await phone.settle();
  expect([chain(), opened.destroyed]).toEqual([[COUNTRIES], true]);
  expect(last("setTitle")).toEqual([COUNTRIES]);
  expect([phone.told.enterFullScreen!.length, last("exitFullScreen")]).toEqual([2, []]);
  expect(menu()).not.toContain("Page By");
  expect(phone.server.sent).toContainEqual(
    expect.objectContaining({ taskId: "setCurrentView", st: 768, did: "plain" }),
  );
  expect(last("setLastOpened")!.slice(1, 3)).toEqual([["paged"], ["Countries by year"]]);
});

it.each<[string, () => void, string[]]>([
  [
    "fails",
    () => Object.assign(phone.server.server.settings, { server: "failing" }),
    ["The server failed to run the task."],
  ],
  ["is cancelled", () => void setTimeout(() => phone.app.goBack(), 100), []],
  [
    "can't be read",
    () => Object.assign(phone.server.server.settings, { server: "garbled" }),
    ["The server's answer can't be read. Please try again later."],
  ],
])("a report that %s leaves the user on the one before", async (_, happen, told) => {
  await start();
  happen();
  root().jumpTo({ ...PAGED, projectID: "P2" });
  await phone.settle();
  expect(chain()).toEqual([COUNTRIES]);
  expect(content()).toContain("Argentina");
  expect(phone.app.getCurrentProjectId()).toBe(PROJECT);
  expect(messages().map((text) => text.replace(/^\S+ /, ""))).toEqual(told);
  Object.assign(phone.server.server.settings, { server: "normal" });
  root().jumpTo(PAGED);
  await phone.settle();
  expect(chain()).toEqual([COUNTRIES, "Countries by year"]);
});

it.each<[string, object, () => void]>([
  ["a report", { tp: 3, rs: { did: "plain", st: 768, pid: PROJECT } }, () => root().jumpTo(PAGED)],
  ["a project", { tp: 1 }, () => root().getCurrent().openFolder({ did: PROJECT, n: "Sales" })],
  ["a folder", FOLDER_HOME, () => root().getCurrent().openFolder({ did: "folder-empty", st: 2048 })],
])("%s that fails late leaves what people have opened meanwhile from the phone's bar", async (_, home, load) => {
  phone = await startApp(home);
  const { settings } = phone.server.server;
  settings.server = "silent";
  load();
  const late = [...phone.app.serverProxy!.requests!.keys()];
  settings.server = "normal";
  root().jumpTo({ did: "start", st: 768 });
  await phone.settle();
  const opened = root().getCurrent();
  for (const id of late) phone.app.serverProxy!.response(id, false, { message: "Too late" });
  expect([late.length, opened.ttl, root().getCurrent()]).toEqual([1, "The world's regions", opened]);
});

it("the way back takes its step while the phone hasn't told yet which transactions wait", async () => {
  phone = await startApp({ tp: 1 });
  phone.server.server.settings.server = "silent";
  root().getCurrent().open("Settings");
  phone.app.refreshOfflineTransactionModel();
  expect(phone.app.goBack()).toBe(true);
  expect(root().getCurrent().type).toBe("Projects");
});

it("asks its questions again also while what a link leads to is loading", async () => {
  phone = await startApp({ tp: 1 });
  const answer = encodeURIComponent('<pa><e ei="hAmerica:region"/></pa>');
  const follow = (query: string) =>
    root()
      .getCurrent()
      .onLink({}, { url: `zorvWeb?evt=4001&reportID=${query}` });
  follow(`prompted&promptsAnswerXML=${answer}`);
  await phone.settle();
  const report = root().getCurrent();
  follow("start");
  report.handleMenuItem(`${EnumMenuOptions.REPROMPT}`);
  await phone.settle();
  expect([root().getCurrent().type, root().getCurrent().prevController]).toEqual(["Prompts", report]);
});

it("the way up leads to a home report that gave way before it showed", async () => {
  await start();
  root().restart();
  root().jumpTo({ did: "start", st: 768 });
  await phone.settle();
  root().goUp();
  await phone.settle();
  expect(chain()).toEqual([COUNTRIES]);
});

it("a home report that fails leaves the way to begin again", async () => {
  await start("deleted");
  expect(messages()).toEqual(["Error: The report was deleted."]);
  expect([last("setNavigation")![0], chain()]).toEqual([["Home", "Subscriptions"], []]);
  phone.answers.getConfiguration = phone.answers.getConfiguration.replace("deleted", "plain");
  phone.app.getConfiguration().reload();
  root().jumpTo({ act: -1, fromNav: true });
  await phone.settle();
  expect(chain()).toEqual([COUNTRIES]);
});

it("shows another page, and lets the user try again when that failed", async () => {
  await start("paged");
  const controller = root().getCurrent();
  const before = content();
  const choose = async (index: number) => {
    controller.handleMenuItem(`${EnumMenuOptions.PAGE_BY}`, "1024");
    const dialog = JSON.parse(last("showDialog")![0]);
    (globalThis as any).zorvquib.all[dialog.quibId].onSelectionChange(index);
    await phone.settle();
    return dialog;
  };
  phone.server.server.settings.server = "failing";
  expect(await choose(2)).toMatchObject({ title: "Year", selectedIndex: 0 });
  expect([content().startsWith(before), messages().length]).toEqual([true, 1]);
  phone.server.server.settings.server = "normal";
  expect((await choose(2)).selectedIndex).toBe(0);
  expect(content().startsWith(before)).toBe(false);
  expect(controller.pageByData.ph.h.findIndex(({ cet }: any) => cet)).toBe(2);
});

it("further rows are those of the page on show, whatever people have stopped waiting for", async () => {
  await start("paged");
  const controller = root().getCurrent();
  const { settings } = phone.server.server;
  const rows: any[] = [];
  const { all } = (globalThis as any).zorvquib;
  all.grid = {
    dataDownloaded: ({ data }: any) => rows.push(data.gvs),
    updateXtabStyles() {},
    dataDownloadErr: () => rows.push("none"),
  };
  const ask = () => controller.onDownloadGridData({}, { xtabId: "grid", rowPosition: 51, maxRows: 50 });
  const choose = (index: number) => {
    controller.handleMenuItem(`${EnumMenuOptions.PAGE_BY}`, "1024");
    all[JSON.parse(last("showDialog")![0]).quibId].onSelectionChange(index);
  };
  ask();
  await phone.settle();
  settings.server = "slow";
  choose(2);
  // The server has changed the page by now.
  await phone.settle(2700);
  phone.app.goBack();
  settings.server = "normal";
  ask();
  await phone.settle();
  expect(rows[1]).toEqual(rows[0]);
  // They come when another page shows.
  settings.server = "slow";
  ask();
  await phone.settle(2700);
  settings.server = "normal";
  controller.model.pageBy([{ id: "year", tp: 12, v: "h2005;year" }], {});
  await phone.settle();
  expect(rows[2]).toBe("none");
  delete all.grid;
});

it("the list of pages stops no rows, and opens over no other object", async () => {
  await start("paged");
  const report = root().getCurrent();
  const { settings } = phone.server.server;
  const openList = () => report.handleMenuItem(`${EnumMenuOptions.PAGE_BY}`, "1024");
  settings.server = "slow";
  report.view.moveTo({ x: 0, y: 1200 });
  await phone.settle(1000);
  expect(content()).not.toContain("South Africa");
  openList();
  await phone.settle();
  expect(content()).toContain("South Africa");
  const { length } = phone.told.showDialog!;
  report.pageByData = undefined;
  openList();
  root().jumpTo({ did: "start", st: 768 });
  await phone.settle();
  expect([report.pageByData.es.length > 0, phone.told.showDialog!.length]).toEqual([true, length]);
});

it("questions show again after another object, and take no place that comes after their answers", async () => {
  await start();
  const n = "Countries after many questions";
  root().jumpTo({ did: "questions", st: 768, n });
  await phone.settle();
  const { prompts, view, prevController: report } = root().getCurrent();
  root().jumpTo(PAGED);
  await phone.settle();
  phone.app.goBack();
  await phone.settle();
  expect([last("setTitle"), content()]).toEqual([[n], expect.stringContaining("Run Report")]);
  vi.spyOn(zorvquib, "confirm").mockImplementation((...[, buttons]: any[]) => buttons[1].onclick());
  view.promptList.singleSelect(prompts.prompts.findIndex(({ title }: any) => title === "Current Location"));
  expect(last("getGeoLocation")).toBeDefined();
  prompts.get(0).setAnswerValue([{ v: "hAustria:country", n: "Austria" }]);
  root().getCurrent().answerPrompts();
  GeoLocation.updateLocation({ coords: { latitude: 52.5, longitude: 13.4 } });
  await phone.settle();
  expect(root().getCurrent()).toBe(report);
  expect(report.model.prompts.getAnswerXML()).not.toContain("52.5");
});

const tasks = (from = 0) => phone.server.sent.slice(from).map(({ taskId }: TaskParams) => taskId);

it("takes a newer version from the server, wherever the user is by then", async () => {
  await start();
  const report = root().getCurrent();
  const answers = [{ needUpdate: true }, { needUpdate: true }, { needUpdate: false }];
  report.model.dataService.checkCache = (_params: object, callbacks: any) => callbacks.success(answers.shift());
  const check = (mode?: number) => {
    const from = phone.server.sent.length;
    report.checkCache(undefined, undefined, undefined, mode);
    return phone.settle().then(() => tasks(from));
  };
  expect(await check(1)).toContain("reportExecute");
  expect(last("toast")![0]).toContain("updated with the latest version");
  expect([phone.told.setActionToolbarStatus!.at(-2), last("setActionToolbarStatus")]).toEqual([[false], [true]]);

  phone.told.toast = [];
  const gone = check(1);
  root().jumpTo(PAGED);
  await gone;
  expect([chain(), phone.told.toast, last("setTitle")]).toEqual([
    [COUNTRIES, "Countries by year"],
    [],
    ["Countries by year"],
  ]);
  expect(await check(1)).toEqual([]);
  expect(messages()).toEqual([]);
});

it.each([
  ["a report", 768],
  ["a document", 14081],
])("leaves nothing of %s behind, however often it asks its questions, is refreshed and closed", async (_, st) => {
  await start();
  const count = () => Object.keys((globalThis as any).zorvquib.all).length;
  const visit = async () => {
    root().jumpTo({ did: "prompted", st });
    await phone.settle();
    const { prompts } = root().getCurrent();
    prompts.get(0).setAnswerValue(prompts.get(0).suggestion.items.slice(0, 1));
    root().getCurrent().answerPrompts();
    await phone.settle();
    const opened = root().getCurrent();
    opened.model.getDataService().checkCache = (_params: object, { success }: any) => success({ needUpdate: true });
    const living: number[] = [];
    for (let refresh = 0; refresh < 3; refresh++) {
      opened.checkCache(undefined, undefined, undefined, 2);
      await phone.settle();
      living.push(count());
    }
    phone.app.goBack();
    await phone.settle();
    return [...living, count()];
  };
  const [first, , , closed] = await visit();
  expect([await visit(), messages()]).toEqual([[first, first, first, closed], []]);
});
