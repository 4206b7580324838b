/*
 * Drives a started app through folders, subscriptions and home screens, and checks the lists,
 * paths, properties and messages that result. `start` puts a fresh app into `phone`; the helpers
 * read that variable and the document at the moment they are called, so `start` has to come first.
 * `tap` and `walk` touch items of the list and wait until the app has settled. Tests change
 * `phone.answers` or the server's setting midway to play a lost network, a turned device or a
 * failing request. The stylesheet is needed because `shown` goes by what is displayed.
 */
import "../../../css/android/all.css";
import { expect, test, vi } from "vitest";
import { all } from "../../core/registry";
import { touchManager } from "../../widgets/touch/touchManager";
import { type StartedApp, startApp } from "../app.fixture";

let phone: StartedApp;
const root = () => phone.app.rootController as any;
const current = () => root().getCurrent();
/**
 * `told` keeps the arguments of the calls to the phone under each call's name. This gives those of
 * the latest call, or undefined if there was none.
 */
const last = (name: string) => phone.told[name]?.at(-1);
/**
 * vi.mocked changes only the type, so `window.alert` must already be a mock when this runs.
 */
const messages = () => vi.mocked(window.alert).mock.calls.map(([text]) => text);

const textsOf = (selector: string) => [...document.querySelectorAll(selector)].map((node) => node.textContent);
/**
 * `offsetParent` is null under `display: none`, which leaves hidden nodes out; textsOf takes them
 * in as well.
 */
const shown = (selector: string) =>
  [...document.querySelectorAll<HTMLElement>(selector)]
    .filter((node) => node.offsetParent)
    .map((node) => node.textContent);
const names = () => textsOf(".folder-browser h3");
const path = () => textsOf(".zorvquib-Path .item");

const PROJECTS = { tp: 1 };
const FOLDER_HOME = { tp: 4, fd: { oi: { did: "folder-work", pid: "P1", st: 2048, t: 8 } } };

/** Starts the app anew on a device with these answers. */
async function start(home: object, answers: object = {}): Promise<void> {
  // The answers are put in after the first start, so the resize and the restart let the app take
  // them up. Without answers the first start is enough.
  phone = await startApp(home);
  if (!Object.keys(answers).length) return;
  Object.assign(phone.answers, answers);
  window.dispatchEvent(new Event("resize"));
  phone.app.restart();
  await phone.settle();
}

const itemOf = (name: string) =>
  [...document.querySelectorAll(".folder-browser .item")].find(
    (node) => node.querySelector("h3")!.textContent === name,
  );

async function tap(name: string): Promise<void> {
  const item = itemOf(name);
  const list = root().nextController.view.folder._listView;
  // Everything up to this call runs before `tap` first waits, so a test that doesn't await `tap`
  // can act while the request is under way.
  list.touchTap({ target: item });
  await phone.settle();
}

async function walk(...steps: string[]): Promise<void> {
  for (const step of steps) await tap(step);
}

const requests = () => phone.server.sent.filter(({ taskId }) => taskId === "folderBrowse");

test("from the projects through folders to a report, and back step by step", async () => {
  await start(PROJECTS);
  expect(names()).toEqual(["Sales"]);
  await walk("Sales", "The world");
  expect(path()).toEqual(["Sales", "The world"]);
  // The 7 is SHARED_REPORTS, a project's root, and 8, 3 and 55 are folders, reports and documents.
  // The folder below is asked for by its id.
  expect(requests()).toMatchObject([{ systemFolder: 7, objectType: "8,3,55" }, { folderID: "folder-world" }]);
  await tap("Countries");
  expect([last("setTitle"), names()]).toEqual([["Countries through the years"], []]);
  expect(phone.app.goBack()).toBe(true);
  await phone.settle();
  expect([names(), path()]).toEqual([expect.arrayContaining(["Countries"]), ["Sales", "The world"]]);
  phone.app.goBack();
  // Read without settling, so the former list has to be back at once.
  expect(path()).toEqual(["Sales"]);
  phone.app.goBack();
  expect([names(), path()]).toEqual([["Sales"], []]);
  expect(messages()).toEqual([]);
});

test("up goes to the first folder in one step, an entry of the path to its folder", async () => {
  await start(PROJECTS);
  await walk("Sales", "At work", "Archive");
  expect([path(), names()]).toEqual([["Sales", "At work", "Archive"], []]);
  expect(shown(".folder-browser .txtEmpty")).toEqual(["No items in folder"]);
  root().nextController.view.folder.path.singleSelect(1);
  expect([path(), names().at(-1)]).toEqual([["Sales", "At work"], "Archive"]);
  await tap("Archive");
  // goUp passes over "At work", whereas goBack returns one folder at a time.
  root().goUp();
  expect(path()).toEqual(["Sales"]);
  root().goUp();
  expect(names()).toEqual(["Sales"]);
});

test("a folder that can't be fetched leaves the one before, and one that was cancelled too", async () => {
  await start(PROJECTS);
  const { settings } = phone.server.server;
  settings.server = "failing";
  await tap("Sales");
  expect([names(), messages().length]).toEqual([["Sales"], 1]);
  settings.server = "normal";
  await tap("Sales");
  settings.server = "failing";
  await tap("The world");
  expect([path(), names()[0], messages().length]).toEqual([["Sales"], "The world", 2]);
  settings.server = "slow";
  // Not awaited yet: going back has to cancel the opening that is under way, not leave "Sales".
  // The selection must be gone too, and the same folder opens when it is tapped again.
  const opening = tap("The world");
  phone.app.goBack();
  await opening;
  expect([path(), current().view.selectedIndex]).toEqual([["Sales"], -1]);
  settings.server = "normal";
  await tap("The world");
  expect(path()).toEqual(["Sales", "The world"]);
});

test("the home folder is refreshed in its place, also when it never came", async () => {
  await start(FOLDER_HOME);
  expect([names().at(-1), current().getUpStatus()]).toEqual(["Archive", false]);
  phone.server.server.settings.server = "failing";
  phone.app.restart();
  await phone.settle();
  expect([names(), shown(".txtEmpty"), messages().length]).toEqual([[], [], 1]);
  phone.server.server.settings.server = "normal";
  // The groups and the labels of the menu run side by side, so the index of a label finds the
  // group that handleMenuItem expects.
  const [, groups, labels] = last("setSysMenu")!;
  current().handleMenuItem(groups[labels.indexOf("Refresh")], 0);
  await phone.settle();
  // A single request shows that the refreshed folder took the place of the old one instead of
  // being stacked on it.
  expect([names().at(-1), current()._requests.length]).toEqual(["Archive", 1]);
  await tap("Archive");
  current().handleMenuItem(groups[labels.indexOf("Refresh")], 0);
  await phone.settle();
  expect(requests().at(-1)).toMatchObject({ folderID: "folder-empty", refresh: true });
  expect(path()).toHaveLength(2);
});

test("without a network only what the phone has stored can be opened", async () => {
  await start(PROJECTS);
  await walk("Sales", "The world");
  phone.answers.isOnline = false;
  phone.app.onConnectivityChanged(false);
  const states = textsOf(".folder-browser .disabled h3");
  expect(states).toEqual(names());
  await tap("Countries");
  expect(path()).toHaveLength(2);
  phone.answers.isCached = true;
  // isItemCached falls back on the current project's `realPid` when an item names no project, and
  // answers false if there is none either.
  phone.app.getConfiguration().setRealPid("P1", "R1");
  phone.app.onReconcileEnd();
  expect([textsOf(".disabled h3"), textsOf(".cached h3")]).toEqual([[], names()]);
  phone.app.goBack();
  expect([textsOf(".disabled h3"), names()]).toEqual([[], expect.arrayContaining(["At work"])]);
});

/**
 * The dimensions give the height first and then the width, so this tablet is 1000 wide.
 */
const LYING_TABLET = { isTablet: true, getOrientation: 2, getScreenDimensions: "700|1000" };
const UPRIGHT_TABLET = { isTablet: true, getOrientation: 1, getScreenDimensions: "1000|700" };

test("a tablet that lies shows an item's properties first", async () => {
  await start(PROJECTS, LYING_TABLET);
  await walk("Sales", "The world", "Countries by year");
  expect(shown(".nm, .ds, .ch, .zorvquib-GlowButton")).toEqual([
    "View",
    "Countries by year",
    "One year at a time",
    "Cached On: Not available",
  ]);
  for (const turned of [UPRIGHT_TABLET, LYING_TABLET]) {
    Object.assign(phone.answers, turned);
    window.dispatchEvent(new Event("resize"));
  }
  expect(shown(".nm")).toEqual(["Countries by year"]);
  const preview = last("getScreenShot")!;
  // Entry 0 is the id of the listener, which is new for each request. 337 and 400 are the height
  // and width for a tablet that lies; one that stands would ask for 334 by 400 here.
  expect(preview.slice(1)).toEqual(["P1", "paged", 337, 400]);
  // The phone may answer for this item when another one is on show.
  const picture = () => root().nextController._propsController.view.imgPreview.src;
  await tap("Countries");
  all[preview[0]].onPreviewReady("paged.png");
  expect(picture()).toBe("");
  all[last("getScreenShot")![0]].onPreviewReady("plain.png");
  expect(picture()).toBe("plain.png");
  // A button of a home screen has no id.
  root().updateItemProperties("Choose a report");
  root().updateItemProperties("", { n: "Settings", act: 4 });
  expect(picture()).toBe("");
  await tap("Countries by year");
  root().nextController._propsController.view.btns.btnView.onclick();
  await phone.settle();
  expect(last("setTitle")).toEqual(["Countries by year"]);
  phone.app.goBack();
  await phone.settle();
  expect(shown(".nm")).toEqual(["Countries by year"]);
  // While a tablet lies, canItemLinger is false for a report, so its mark outlasts the opening and
  // the return.
  expect(shown(".folder-browser .selected h3")).toEqual(["Countries by year"]);
});

test("an item that is held shows its properties in a dialog, and opens from there", async () => {
  await start(PROJECTS);
  await walk("Sales", "The world");
  // Built from local parts, so the expected text doesn't depend on the time zone. Months count
  // from 0, which is why 4 reads as 5 below.
  phone.answers.getCachedTime = new Date(2026, 4, 7, 15, 8, 9).getTime();
  const list = current().view;
  expect(list.touchSelectBegin({ target: itemOf("Countries"), delta: { x: 0, y: 0 } })).toBe(false);
  expect(shown(".nm, .ch")).toEqual(["Countries", "Cached On: 5/7/2026 3:08:09 PM"]);
  const browser = root().nextController;
  browser._propsController.view.btns.btnView.onclick();
  await phone.settle();
  expect([phone.app.isDialogUp(), last("setTitle")]).toEqual([false, ["Countries through the years"]]);
  // The dialog only borrows the view of the properties, which has to be back in the browser's view
  // afterwards.
  expect(browser._propsController.view.parent).toBe(browser.view);
});

test("subscriptions lose their mark when they were opened", async () => {
  await start(PROJECTS);
  root().jumpTo({ act: 8, fromNav: true });
  await phone.settle();
  expect(textsOf(".new h3")).toEqual(["Countries, every Monday"]);
  await tap("Countries, every Monday");
  expect(names()).toEqual([]);
  // Returning makes the controller current again with a refresh, and that is when the unread mark
  // is taken off.
  phone.app.goBack();
  await phone.settle();
  expect([names().length > 0, textsOf(".new h3")]).toEqual([true, []]);
});

test("a device without projects says so, until there is one", async () => {
  await start(PROJECTS, { getConfiguration: `{"cty":{"wsl":[]},"gnl":{},"hsc":1}` });
  // The reload precedes the restart, so that the app starts with the changed configuration.
  phone.app.getConfiguration().reload();
  phone.app.restart();
  expect(shown(".zorvquib-NoProjectsViewMsg1")).toEqual(["No projects have been configured."]);
  const project = { pid: "P2", pn: "New", sn: "s" };
  phone.answers.getConfiguration = JSON.stringify({ cty: { wsl: [{ nm: "s", pl: [project] }] }, gnl: {}, hsc: 1 });
  phone.app.getConfiguration().reload();
  phone.app.restart();
  expect([shown(".zorvquib-NoProjectsViewMsg1"), names()]).toEqual([[], ["New"]]);
});

test("a home screen of buttons opens the only project, a report and the help", async () => {
  const report = { did: "plain", t: 3, st: 768, pid: "P1" };
  const buttons = [
    { act: 5, cap: "Library", dsc: "All of it" },
    { act: 6, cap: "Help" },
    { act: { rs: { oi: report } }, cap: "Countries" },
  ];
  await start({ tp: 2, cst: { btns: buttons } });
  expect(names()).toEqual(["Library", "Help", "Countries"]);
  await tap("Library");
  // The button leads straight into the root of the only project, with no list of projects in
  // between.
  expect([requests().at(-1), names()]).toMatchObject([{ systemFolder: 7 }, expect.arrayContaining(["The world"])]);
  phone.app.goBack();
  await tap("Help");
  expect(phone.told["displayHelp"]).toHaveLength(1);
  await tap("Countries");
  expect([last("setTitle"), phone.app.getCurrentProjectId()]).toEqual([["Countries through the years"], "P1"]);
  phone.app.goBack();
  expect(names()).toHaveLength(3);
  expect(messages()).toEqual([]);
});

test("a path that is too long shows its end, and all of itself while it is held open", async () => {
  await start(PROJECTS, LYING_TABLET);
  const { path } = root().nextController.view.folder;
  const widthOf = () => path.domNode.offsetWidth;
  const scrolled = () => path.getScrollPos().x;
  path.set("items", [{ n: "Short" }]);
  // A path that fits keeps its width of 330 when it is held; the long one below widens.
  path.touchSelectBegin();
  expect(widthOf()).toBe(330);
  path.set(
    "items",
    ["A folder with a long name", "Another one of them", "The last one"].map((n) => ({ n })),
  );
  await phone.settle(300);
  const end = scrolled();
  expect(end).toBeGreaterThan(0);
  // Holding the path gives it the full 1000 pixels and takes it back to its beginning, hence a
  // scroll position of 0.
  path.touchSelectBegin();
  expect([widthOf(), scrolled()]).toEqual([1000, 0]);
  // A touch that belongs to something else closes the path. After the wait it must be narrow again
  // and stand at the same end as before.
  touchManager.notify("another", {} as any);
  await phone.settle(500);
  expect([widthOf(), scrolled()]).toEqual([330, end]);
});
