import { middleOf } from "../../widgets/show.fixture";
import "../../widgets/touch/touchScreen.fixture";
import "../../../css/android/all.css";
import { beforeEach, expect, test, vi } from "vitest";
import { Obj } from "../../core/Obj";
import { AndroidApp } from "../../host/AndroidApp";
import { Label } from "../../widgets/Label";
import { finger } from "../../widgets/touch/fingers.fixture";
import { EnumMenuOptions } from "../EnumMenuOptions";
import { ActionBar } from "./ActionBar";
import { ActionToolbar } from "./ActionToolbar";
import { RootView } from "./RootView";
import { TabletActionBar } from "./TabletActionBar";
import { ViewSwitcher } from "./ViewSwitcher";

const page = globalThis as any;
let told: string[];
let screen: string;
let controller: any;

/** The phone app: it takes note of what changes something. */
const host = new Proxy({} as any, {
  get(_, name: string) {
    const answers: Record<string, unknown> = {
      isProxy: page.isProxy,
      getScreenDimensions: () => screen,
      getDeviceDPI: () => 160,
      getOrientation: () => (Number(screen.split("|")[0]) < Number(screen.split("|")[1]) ? 2 : 1),
      hasNavigationItems: () => true,
      isTablet: () => true,
    };
    if (name in answers) return answers[name];
    return (...args: unknown[]) => void told.push([name, ...args.map((arg) => JSON.stringify(arg))].join(" "));
  },
});

/** Builds the app's frame with its bar drawn by the phone app or, behind a proxy, by the page. */
function start(inPage: boolean, Bar: any = ActionBar): RootView {
  vi.stubGlobal("isProxy", inPage);
  document.body.insertAdjacentHTML("beforeend", `<div id="mainApp"></div><div id="mainAppMsg"></div>`);
  page.zorvApp = new AndroidApp({
    id: "mobileApp",
    viewFactory: {
      newView: (name: string, config: object) => new (name === "Switcher" ? ViewSwitcher : Bar)(config),
    },
  });
  const root = new RootView({ placeholder: "mainApp", controllerId: controller.id });
  page.zorvApp.rootView = root;
  root.render();
  return root;
}

beforeEach(() => {
  vi.useFakeTimers();
  told = [];
  screen = "500|360";
  page.zorvMobileApp = host;
  page.zorvConfig = { onMobileDevice: true };
  const note =
    (name: string) =>
    (...args: unknown[]) =>
      void told.push([name, ...args.map((arg) => JSON.stringify(arg))].join(" "));
  controller = new Obj({ goUp: note("goUp"), jumpTo: note("jumpTo"), handleMenuItem: note("handleMenuItem") });
  document.body.style.margin = "0";
});

/** A configuration with that many buttons and menu entries, named b1, b2, m1, … */
function configOf(buttons: number, entries: number, max = 5) {
  const config = ActionToolbar.newToolbarConfig();
  config.maxBtnCount = max;
  for (let n = 1; n <= entries; n++) config.addMenuItem(2, `m${n}`, n);
  for (let n = 1; n <= buttons; n++) config.addToolbarBtn(256, `b${n}`, n, true, 5);
  return config;
}
const namesOf = (list: any) => list.items.map(({ n }: any) => n).join(" ");

test.each<[number, number, number, string, string]>([
  [0, 0, 5, "", ""],
  [5, 0, 5, "b1 b2 b3 b4 b5", ""],
  [6, 0, 5, "b1 b2 b3 b4 Menu", "b5 b6"],
  [3, 2, 5, "b1 b2 b3 Menu", "m1 m2"],
  [3, 2, 2, "b1 Menu", "m1 m2 b2 b3"],
  [0, 1, 2, "b1 Menu", "m1"],
])("%i buttons and %i entries in %i places", (buttons, entries, max, shown, inMenu) => {
  const { toolbar } = start(true).actionBar;
  toolbar.setActions(controller.id, configOf(buttons, entries, max));
  expect([namesOf(toolbar.buttons), namesOf(toolbar.menu)]).toEqual([
    shown.replace(entries && !buttons ? "b1 " : "", ""),
    inMenu,
  ]);
});

const tap = (list: any, index: number) => finger.tap(...middleOf(list._getItemNode(index)));

test("a button, the menu, a touch beside it and an entry of it", async () => {
  const root = start(true);
  const { toolbar } = root.actionBar;
  root.setActionToolbar(controller.id, configOf(1, 2));
  await tap(toolbar.buttons, 0);
  expect(told.splice(0)).toEqual(["handleMenuItem 256 1"]);
  await tap(toolbar.buttons, 1);
  expect([toolbar.menu.visible, root.titleNode!.classList.contains("top")]).toEqual([true, true]);
  // It closes the menu and does nothing else.
  await tap(toolbar.buttons, 0);
  expect([toolbar.menu.visible, root.titleNode!.classList.contains("top")]).toEqual([false, false]);
  expect(told.filter((one) => one.startsWith("handle"))).toEqual([]);
  await vi.advanceTimersByTimeAsync(300);
  await tap(toolbar.buttons, 1);
  await tap(toolbar.menu, 1);
  expect(toolbar.menu.visible).toBe(false);
  expect(told).toContain("handleMenuItem 2 2");
  // The way back closes it as well.
  toolbar.menu.set("visible", true);
  expect([page.zorvApp.goBack(), toolbar.menu.visible]).toEqual([true, false]);
});

test("an inactive toolbar drops choices; sharing keeps the dialogs that it takes a picture of", () => {
  const root = start(true);
  const { toolbar } = root.actionBar;
  const config = ActionToolbar.newToolbarConfig();
  for (const group of [EnumMenuOptions.REFRESH, EnumMenuOptions.SHARE]) config.addToolbarBtn(group, "", 0);
  root.setActionToolbar(controller.id, config);
  const closed = vi.spyOn(page.zorvApp, "closeAllDialogs");
  root.setActionToolbarStatus(false);
  toolbar.buttons.singleSelect(0);
  expect([told, toolbar.buttons.selectedIndex]).toEqual([[], -1]);
  root.setActionToolbarStatus(true);
  toolbar.buttons.singleSelect(1);
  expect(closed).not.toHaveBeenCalled();
  toolbar.buttons.singleSelect(0);
  expect([told, closed.mock.calls.length]).toEqual([["handleMenuItem 4608 0", "handleMenuItem 256 0"], 1]);
});

test("the title shrinks, takes two lines, and is cut", () => {
  const root = start(true);
  const { title } = root.actionBar;
  const look = (text: string) => {
    root.setTitle(text);
    const { className, textContent } = title.lbl.domNode;
    return [className.replace(/zorvquib-Label|\s+/g, " ").trim(), textContent.endsWith("…")];
  };
  expect(look("Short & sweet")).toEqual(["", false]);
  expect(look("m".repeat(20))).toEqual(["oversize", false]);
  expect(look("Countries and their populations by region and by year")).toEqual(["oversize multiline", false]);
  expect(look("Countries and their populations ".repeat(5))).toEqual(["oversize multiline", true]);
  expect(look("Back")).toEqual(["", false]);
});

test("the title opens what was open last, and the logo goes up only while it is active", async () => {
  const root = start(true);
  const { title, logo } = root.actionBar;
  root.setTitle("Now");
  root.updateLastOpened([
    { did: "A", n: "One" },
    { did: "B", ttl: "Two" },
  ]);
  await finger.tap(...middleOf(title.lbl.domNode));
  expect(title.list.domNode.textContent).toBe("RECENTLY OPENEDOneTwo");
  await tap(title.list, 0);
  expect([title.list.visible, told.filter((one) => one.startsWith("jumpTo"))]).toEqual([false, []]);
  await finger.tap(...middleOf(title.lbl.domNode));
  await tap(title.list, 2);
  expect(told.at(-1)).toContain(`jumpTo {"did":"B"`);
  told.length = 0;
  logo.domNode.style.cssText = "width:40px;height:40px";
  await finger.tap(...middleOf(logo.domNode));
  expect(told).not.toContain("goUp");
  root.setUpStatus(true);
  await finger.tap(...middleOf(logo.domNode));
  expect(told).toContain("goUp");
});

test("a tablet shows its places or a title", () => {
  const root = start(true, TabletActionBar);
  const { tabs, title } = root.actionBar;
  root.setNavigation(
    [
      { n: "Home", act: -1 },
      { n: "Subscriptions", act: 8 },
    ],
    0,
  );
  expect([tabs.visible, title.visible, tabs.selectedItem.n]).toEqual([true, false, "Home"]);
  expect([root.selectNavigationItem({ act: 8 }), root.selectNavigationItem({ act: 5 })]).toEqual([true, false]);
  expect([tabs.selectedItem.n, told.filter((one) => one.startsWith("jumpTo"))]).toEqual(["Subscriptions", []]);
  tabs.touchTap({ target: tabs._getItemNode(0) });
  expect(told.at(-1)).toMatch(/^jumpTo .*Home/);
  root.setTitle("Report");
  expect([tabs.visible, title.visible]).toEqual([false, true]);
  root.restoreNavigation();
  expect([tabs.visible, root.hasNavigationItems()]).toEqual([true, true]);
});

test("the phone app's bar gets texts and numbers, whatever is missing", () => {
  const root = start(false);
  told.length = 0;
  root.setActionToolbar("c1", configOf(1, 0));
  root.updateLastOpened([{ did: "A", st: "768", projectID: "P", xId: "A", hsc: true }]);
  root.setUpStatus(false);
  root.setUpStatus(true);
  root.setNavigation([{ n: "Home", act: -1, fromNav: true }], 0);
  expect(told).toEqual([
    `setSysMenu "c1" ["256"] ["b1"] ["1"] ["true"] [5] [2]`,
    `setLastOpened [0] ["A"] [""] ["P"] [768] [""] ["A"] [true]`,
    "setUpStatus true",
    `setNavigation ["Home"] [-1] [true] 0`,
  ]);
});

test("full screen with the phone app's bar", () => {
  const root = start(false);
  const since = (work: () => unknown) => {
    told.length = 0;
    work();
    return told.map((one) => one.replace("FullScreen", "")).join(" ");
  };
  expect(since(() => root.exitFullScreen())).toBe("exit exit");
  expect(since(() => root.exitFullScreen())).toBe("exit");
  expect(since(() => root.flashFullScreen())).toBe("");
  expect(since(() => root.enterFullScreen())).toBe("enter enter");
  expect(since(() => root.flashFullScreen())).toBe("exit");
  expect(since(() => vi.advanceTimersByTime(1999))).toBe("");
  expect(since(() => vi.advanceTimersByTime(1))).toBe("enter");
  root.flashFullScreen();
  expect(since(() => root.cancelFlashFullScreen())).toBe("enter");
  expect(since(() => vi.advanceTimersByTime(5000))).toBe("");
});

test("full screen with a bar in the page: the content takes its place, a flash lies over it", () => {
  const root = start(true);
  const bar = root.actionBar;
  const look = () => [bar.domNode.style.top, root.getContentDimensions().h];
  const heard = () => told.splice(0).filter((one) => one.includes("FullScreen"));
  expect(look()).toEqual(["", 444]);
  root.exitFullScreen(true);
  expect(heard()).toEqual([]);
  root.enterFullScreen();
  root.enterFullScreen();
  expect([...look(), ...heard()]).toEqual(["-56px", 500]);
  vi.advanceTimersByTime(500);
  expect(heard()).toEqual(["enterFullScreen"]);
  root.flashFullScreen();
  vi.advanceTimersByTime(500);
  expect([...look(), ...heard()]).toEqual(["0px", 500]);
  vi.advanceTimersByTime(3000);
  expect([...look(), ...heard()]).toEqual(["-56px", 500]);
  // It ends while the bar is still coming back for a moment.
  root.flashFullScreen();
  root.exitFullScreen(true);
  expect([...look(), ...heard()]).toEqual(["0px", 444, "exitFullScreen"]);
  vi.advanceTimersByTime(10_000);
  expect([...look(), ...heard()]).toEqual(["0px", 444]);
});

test("a turned screen gives the view its new size and tells the controllers", () => {
  const root = start(false);
  const view: any = new Label({ text: "a" });
  root.setContent(view);
  expect([view.height, view.width, root.domNode!.className]).toEqual([
    "500px",
    "360px",
    "zorvquib-RootView rootPortrait",
  ]);
  screen = "360|500";
  root.monitorWindow();
  expect([root.getContentDimensions(), controller.orientation]).toEqual([{ h: 360, w: 500 }, 0]);
  expect(root.domNode!.className).toContain("rootLandscape");
  // A window that is being hidden.
  screen = "10|500";
  root.monitorWindow();
  expect(root.height).toBe("360px");
  expect(document.body.classList.contains("dpi160")).toBe(true);
});

test("the page's own message lies in the middle", () => {
  const root = start(false);
  root.showHTMLProgress("");
  const { lbl, domNode } = root.msgBox;
  expect([lbl.text, domNode.classList.contains("active")]).toEqual(["Loading...", true]);
  root.hideHTMLProgress();
  expect([domNode.style.left, domNode.classList.contains("active")]).toEqual(["-10000px", false]);
  root.showMessage();
  expect(told).toContain(`showProgress ["Loading"] false`);
});
