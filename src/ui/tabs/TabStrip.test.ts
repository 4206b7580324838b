import "../../../css/lists.css";
import "../../../css/menus.css";
import { beforeEach, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { Obj } from "../../core/Obj";
import { all } from "../../core/registry";
import { mouse } from "../../widgets/dnd/mouse.fixture";
import { middleOf } from "../../widgets/show.fixture";
import { wait } from "../../widgets/touch/fingers.fixture";
import { MenuConfig } from "../menus/MenuConfig";
import { Tab } from "./Tab";
import { TabStrip } from "./TabStrip";
import "../../widgets/Tooltip";

const page = globalThis as any;
const { ACTIONS } = Tab;
let told: any[];

beforeEach(() => {
  document.body.innerHTML = "";
  document.body.style.cssText = "height:600px;margin:0";
  told = [];
});

/** Tabs of 100 pixels; 300 of them are in view. */
function show(keys: string, selectedKey: string, more: object = {}): any {
  const strip: any = new TabStrip({
    placeholder: document.body.appendChild(document.createElement("i")),
    cssText: "top:200px;width:372px;font-size:10px",
    getTabCfg: (_list: any, { k }: any, config: any) => ({
      ...config,
      title: k,
      cssText: "min-width:100px;max-width:100px",
      tabSelected(this: any) {
        strip.setSelectedTab(this.k);
      },
      titleEdited: (...texts: string[]) => told.push(texts),
      tabDeleted(this: any) {
        strip.deleteTab(this.index);
      },
    }),
    commitTabMove: (...move: number[]) => told.push(move),
    ...more,
  });
  strip.render();
  strip.addBtnNode.style.width = "0";
  strip.setTabs(
    [...keys].map((k) => ({ k })),
    selectedKey,
  );
  strip.attachEventListener("TabsChange", strip.id, () => told.push("change"));
  return strip;
}
/** The tabs from left to right, those in view in capitals; a "<" or ">" for a scroll button that can be used. */
function view(strip: any): string {
  const area = strip.tabContainerNode.getBoundingClientRect();
  const tabs = [...strip.containerNode.children].map((node) => {
    const { left, right } = node.getBoundingClientRect();
    const isInView = left > area.left - 1 && right < area.right + 1;
    return isInView ? node.textContent.toUpperCase() : node.textContent;
  });
  const canPress = (button: any) => button.offsetWidth && !button.disabled;
  return `${canPress(strip.leftBtnNode) ? "<" : ""}${tabs.join("")}${canPress(strip.rightBtnNode) ? ">" : ""}`;
}
const press = async (node: HTMLElement) => {
  const place = middleOf(node.firstElementChild!);
  await mouse.press(...place);
  await wait(60);
  await mouse.release(...place);
  await wait(300);
};

test.each([
  { isAlignRight: false, views: ["ABCde>", "<aBCDe>", "<abCDE", "<aBCDe>", "ABCde>"] },
  { isAlignRight: true, views: ["ABCde>", "<aBCDe>", "<abCDE", "<aBCDe>", "ABCde>"] },
])("the scroll buttons move the row by a tab; aligned right: $isAlignRight", async ({ isAlignRight, views }) => {
  vi.useFakeTimers();
  const setInteractive = vi.fn();
  page.zorvApp = { setInteractive };
  const strip = show("abcde", "a", { isAlignRight });
  const seen = [view(strip)];
  for (const button of ["rightBtnNode", "rightBtnNode", "leftBtnNode", "leftBtnNode"]) {
    await press(strip[button]);
    seen.push(view(strip));
  }
  expect(seen).toEqual(views);
  expect(setInteractive.mock.calls.flat()).toEqual([false, true, false, true, false, true, false, true]);
  // No room on that side; and a press that is over at once.
  await press(strip.leftBtnNode);
  strip.rightBtnNode.firstChild.dispatchEvent(new MouseEvent("mousedown", { bubbles: true }));
  document.body.dispatchEvent(new MouseEvent("mouseup"));
  await wait(60);
  expect([view(strip), strip.rightBtnNode.classList.contains("active")]).toEqual([views[0], false]);
});

test("the selected tab comes into view", () => {
  const strip = show("abcde", "d", { isAlignRight: false });
  expect(view(strip)).toBe("<aBCDe>");
  strip.setSelectedTab("a");
  expect(view(strip)).toBe("<aBCDe>");
  strip.updateTabTable();
  expect(view(strip)).toBe("ABCde>");
  strip.setStatic(true);
  strip.setTabs(
    [..."abcde"].map((k) => ({ k })),
    "e",
  );
  expect(view(strip)).toMatch(/^ABCde/);
  strip.setStatic(false);
  expect([view(strip), strip.getSelectedTab().k]).toEqual(["<abCDE", "e"]);
  const before = Object.keys(all).length;
  strip.setTabs(
    [..."vwxyz"].map((k) => ({ k })),
    "v",
  );
  expect(Object.keys(all).length).toBe(before);
  told = [];
  strip.setTabs([]);
  expect([strip.getTabs(), told]).toEqual([[], ["change"]]);
});

test("with the last tab in view there is nothing more to scroll, whatever fractions the widths have", () => {
  const strip = show("abcde", "a", { isAlignRight: false });
  for (const { domNode } of strip.getTabs()) domNode.style.minWidth = domNode.style.maxWidth = "100.3px";
  strip.setSelectedTab("e");
  strip.updateTabTable();
  expect(view(strip)).toBe("<abCDE");
});

test("a dragged tab takes its new place at once; the drop tells it once", async () => {
  const strip = show("abc", "a");
  const [a, , c] = strip.getTabs();
  // A wide tab stays under the pointer when a narrow one takes its place.
  c.domNode.style.minWidth = c.domNode.style.maxWidth = "60px";
  const at = (tab: any, type: string, x = 50) =>
    tab.lbl.domNode.dispatchEvent(
      new MouseEvent(type, {
        bubbles: true,
        clientX: tab.domNode.getBoundingClientRect().left + x,
        clientY: 210,
        buttons: 1,
      }),
    );
  const drag = (tab: any, over: any) => {
    at(tab, "mousedown");
    for (let n = 0; n < 4; n++) at(tab, "mousemove", 50 - n);
    at(over, "mousemove", 90);
  };
  drag(c, a);
  expect([view(strip), told, document.querySelectorAll(".hasOwnAvatar.pivot").length]).toEqual(["CAB", [], 1]);
  at(a, "mouseup", 90);
  expect([view(strip), told, strip.getTabs().map((tab: any) => tab.index)]).toEqual([
    "CAB",
    [[2, 0], "change"],
    [0, 1, 2],
  ]);
  told = [];
  drag(c, a);
  expect(view(strip)).toBe("ACB");
  document.body.dispatchEvent(new MouseEvent("mousemove", { bubbles: true, buttons: 1, clientY: 500 }));
  document.body.dispatchEvent(new MouseEvent("mouseup", { bubbles: true, clientY: 500 }));
  expect([view(strip), told, document.querySelector(".hasOwnAvatar")]).toEqual(["CAB", [], null]);
});

const menuEntries = () =>
  [...document.querySelectorAll(".zorvquib-ui-Menu-item")].map(({ textContent }) => textContent).join();

test("a tab's menu offers what the tab can do", async () => {
  const getMenuActions = () => 15;
  const strip = show("abc", "a", { position: "top" });
  const tabs = strip.getTabs();
  for (const tab of tabs) Object.assign(tab, { getMenuActions });
  const open = (tab: any) => userEvent.click(tab.menuBtnNode);
  await open(tabs[0]);
  expect(menuEntries()).toBe("[Duplicate],[Move Right],,[Rename],[Delete]");
  const button = tabs[0].menuBtnNode;
  expect([button.className, strip.menuNode.className]).toEqual([
    "zorvquib-QXTab-menu active",
    "zorvquib-QXTabStrip-menuHost open",
  ]);
  await userEvent.click(document.querySelectorAll(".zorvquib-ui-Menu-item")[1]!);
  expect([view(strip), told, strip.menuNode.offsetWidth]).toEqual(["BAC", [[0, 1], "change"], 0]);
  await open(tabs[2]);
  expect(menuEntries()).toBe("[Duplicate],[Move Left],,[Rename],[Delete]");
  const menu = document.querySelector(".zorvquib-ui-Menu")!.getBoundingClientRect();
  const { right, bottom } = tabs[2].menuBtnNode.getBoundingClientRect();
  expect([menu.right, menu.top].map(Math.round)).toEqual([right, bottom].map(Math.round));
  tabs[1].getCustomMenu = () => {
    const more = new MenuConfig();
    more.addMenuItem("More");
    return more;
  };
  tabs[1].getMenuActions = () => ACTIONS.RENAME;
  await open(tabs[1]);
  expect(menuEntries()).toBe("[Rename],,More");
  told = [];
  await userEvent.click(document.querySelector(".zorvquib-ui-Menu-item")!);
  await userEvent.keyboard("new{Enter}");
  expect([told, tabs[1].lbl.domNode.textContent]).toEqual([[["new", "b"]], "new"]);
  tabs[1].getMenuActions = () => ACTIONS.NEW_TAB;
  expect(() => tabs[1].postTabClicked(tabs[1], tabs[1].menuBtnNode)).toThrow(
    "zorvquib.qx.ui.tabs.Tab must implement addNewTabMenuItem.",
  );
});

test.each(["block", "none"])("a deleted tab goes, also from a strip with display %s", async (display) => {
  const strip = show("abcd", "a", { isAlignRight: false });
  strip.domNode.style.display = display;
  strip.deleteTab(1);
  await vi.waitFor(() =>
    expect(strip.getTabs().map(({ k, index, total }: any) => [k, index, total])).toEqual([
      ["a", 0, 3],
      ["c", 1, 3],
      ["d", 2, 3],
    ]),
  );
  strip.domNode.style.display = "";
  expect([told, strip.containerNode.textContent]).toEqual([["change"], "acd"]);
});

test("while a document is presented, nothing is added or dragged", () => {
  const { zorvquib } = page;
  zorvquib.qx.PelloranApp = { States: { DESIGN: 1, PRESENTATION: 2 } };
  const app = new Obj() as any;
  page.zorvApp = app;
  const strip = show("ab", "a");
  const states = () => [
    strip.addBtnNode.style.width,
    ...strip.getTabs().flatMap(({ draggable, lbl }: any) => [draggable, lbl.editOnDoubleClick]),
  ];
  const change = (value: number) => {
    const valueWas = app.appState;
    app.appState = value;
    app.raiseEvent({ name: "appStateChange", value, valueWas });
  };
  change(2);
  expect(states()).toEqual(["0px", false, false, false, false]);
  change(1);
  expect(states()).toEqual(["31px", true, true, true, true]);
  delete zorvquib.qx.PelloranApp;
});
