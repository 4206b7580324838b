import "../../../css/lists.css";
import "../../../css/menus.css";
import { beforeEach, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { mix } from "../../core/classes";
import { all } from "../../core/registry";
import { Container } from "../../widgets/Container";
import { wait } from "../../widgets/touch/fingers.fixture";
import { _HasMenuPopup } from "./_HasMenuPopup";
import { EditorConfig } from "./EditorConfig";
import { Menu } from "./Menu";
import { MenuConfig } from "./MenuConfig";
import { MenuPopup } from "./MenuPopup";
import { MenuPopupConfig } from "./MenuPopupConfig";
import "../../widgets/Label";
import "../../widgets/Tooltip";
import { PopupList } from "./PopupList";
import { ToolBar } from "./ToolBar";
import "./VisMenuList";

class Host extends mix(Container, _HasMenuPopup) {
  override markupString = `<div id="{@id}" style="position:absolute;width:100px;height:30px;{@cssText}"></div>`;
  override markupSlots = {
    containerNode(this: Host) {
      return this.domNode;
    },
  };
}

let host: any;
let ran: any[];
const run = (name: string, result?: unknown) => () => {
  ran.push(name);
  return result;
};

beforeEach(() => {
  document.body.innerHTML = "";
  document.body.style.cssText = "height:600px;margin:0";
  ran = [];
  host = new Host({ placeholder: document.body.appendChild(document.createElement("i")), cssText: "left:20px" });
  host.render();
});

function open(config: any): any {
  Object.assign(config, { hostId: host.id, hostElement: host.domNode });
  host.openPopup(config.newInstance());
  return host._lastOpened;
}
const entry = (label: string) =>
  [...document.querySelectorAll<HTMLElement>(".zorvquib-ui-Menu-item")].find(
    ({ textContent }) => textContent === label,
  )!;
const click = (label: string) => userEvent.click(entry(label));
const shown = () =>
  [...document.querySelectorAll<HTMLElement>(".zorvquib-ui-Menu, .zorvquib-ui-MenuPopup")]
    .filter(({ offsetHeight }) => offsetHeight)
    .map(({ textContent }) => textContent)
    .join();
const markedOpen = () => document.querySelectorAll(".open").length;

/** A menu with an entry of every kind; its sub-menu has another one. */
function everyKind(more?: object): MenuConfig {
  const config = new MenuConfig({ isHostedWithin: false, ...more });
  const sub = () => {
    const deeper = new MenuConfig();
    deeper.addMenuItem("Leaf", "", run("leaf"));
    deeper.addPopupMenuItem(
      "Deep",
      "",
      () => new MenuPopupConfig({ contents: { scriptClass: "zorvquib.Label", text: "End" } }),
    );
    return deeper;
  };
  config.addMenuItem("Run", "", run("run"));
  config.addMenuItem("Stay", "", run("stay", false));
  config.addSeparator();
  config.addDisabledMenuItem("Off");
  config.addPopupMenuItem("Sub", "", sub);
  config.addActionPopupMenuItem("Act", "", run("act"), sub);
  return config;
}

test("an entry runs and closes all menus, unless it says no", async () => {
  const before = Object.keys(all).length;
  open(everyKind());
  for (const label of ["Stay", "Stay", "Off", ""]) await click(label);
  expect([ran, markedOpen()]).toEqual([["stay", "stay"], 1]);
  await click("Sub");
  expect([shown(), markedOpen()]).toEqual(["RunStayOffSubAct,LeafDeep", 2]);
  await click("Deep");
  expect([shown(), markedOpen()]).toEqual(["RunStayOffSubAct,LeafDeep,End", 3]);
  // A press inside a sub-popup is no press outside the menus behind it.
  await userEvent.click(document.querySelector(".pw-content")!);
  await click("Leaf");
  expect([ran.at(-1), shown(), markedOpen()]).toEqual(["leaf", "", 0]);
  expect([host._lastOpened, host.disposables, host.ignoreHover, Object.keys(all).length]).toEqual([
    null,
    [],
    false,
    before,
  ]);
});

test("a press outside closes the chain and is told to the host", async () => {
  host.onPopupAutoClosed = run("told");
  open(everyKind());
  await click("Sub");
  await userEvent.click(document.body, { position: { x: 700, y: 500 } });
  expect([shown(), markedOpen(), ran, host._lastOpened]).toEqual(["", 0, ["told"], null]);
});

test("popups open beside the entry on which the pointer rests", async () => {
  vi.useFakeTimers();
  open(everyKind());
  await userEvent.hover(entry("Sub"));
  await wait(300);
  expect(markedOpen()).toBe(1);
  await wait(200);
  const at = entry("Sub").getBoundingClientRect();
  const { left, top } = entry("Leaf").closest(".zorvquib-ui-Menu")!.getBoundingClientRect();
  expect([left, top]).toEqual([at.right, at.top]);
  await userEvent.hover(entry("Run"));
  await click("Sub");
  const leaf = entry("Leaf");
  await wait(500);
  await userEvent.hover(entry("Act"));
  await userEvent.hover(leaf);
  await wait(500);
  expect(entry("Leaf")).toBe(leaf);
  await userEvent.hover(entry("Run"));
  await userEvent.hover(entry("Sub"));
  await wait(500);
  expect(shown()).toContain("Leaf");
  await userEvent.hover(entry("Act"));
  expect(entry("Act").classList.contains("hlt-ax")).toBe(true);
  await wait(500);
  expect([entry("Act").className, shown()]).toEqual([
    expect.stringMatching(/^(?!.*hlt-ax).*open/),
    expect.stringContaining("Leaf"),
  ]);
  await userEvent.hover(entry("Run"));
  await wait(500);
  expect(shown()).not.toContain("Leaf");
});

test("an entry with an action opens its popup from the arrow", async () => {
  open(everyKind());
  await userEvent.click(entry("Act").querySelector(".arw")!);
  expect([ran, markedOpen()]).toEqual([[], 2]);
  await click("Act");
  expect([ran, shown()]).toEqual([["act"], ""]);
});

test("a menu hosted in an element lies there, also the next one", () => {
  for (let n = 0; n < 2; n++) {
    const menu = open(everyKind({ isHostedWithin: true }));
    expect([menu.domNode.parentNode, host.children, shown()]).toEqual([host.domNode, [menu], "RunStayOffSubAct"]);
  }
  host.closePopup();
  expect([host.children, host.domNode.className]).toEqual([[], ""]);
});

test("a scrolling menu keeps to its height and closes what is open beside it", async () => {
  const menu = open(everyKind({ supportsScroll: true, maxHeight: 60, useTooltip: true }));
  await wait(20);
  const { itemsContainerNode: node } = menu;
  expect([node.offsetHeight, node.scrollHeight > 60, menu.domNode.classList.contains("hasVertical")]).toEqual([
    60,
    true,
    true,
  ]);
  await click("Sub");
  node.scrollTop = 0;
  await vi.waitFor(() => expect(shown()).toBe("RunStayOffSubAct"));
});

test("a menu that is higher than the page can be scrolled to its end", async () => {
  const config = new MenuConfig({ isHostedWithin: false });
  for (let n = 1; n <= 40; n++) config.addMenuItem(`Entry ${n}`, "", run(""));
  const { itemsContainerNode: node } = open(config);
  const { top, bottom } = node.getBoundingClientRect();
  expect([top >= 0, bottom <= innerHeight]).toEqual([true, true]);
  node.scrollTop = 10_000;
  expect(entry("Entry 40").getBoundingClientRect().bottom).toBeLessThanOrEqual(bottom);
  // A finger scrolls what has this class.
  expect(node.className).toContain("zorvquib-scrollNode");
});

test("markup of entries", () => {
  const config = new MenuConfig({ menuCssClass: "mine", tstid: "menu" });
  config.addMenuItem("a < b & c", "xt").tstid = 'x"$&';
  config.addMenuItem("plain");
  config.addCustomMenuItem("own", "", run(""), (own, index) => `<b idx="${index}">${own.n}</b>`);
  const menu = open(config);
  const [first, second, third] = menu.itemsContainerNode.children;
  expect([first.tagName, first.textContent, first.className, first.getAttribute("tstid")]).toEqual([
    "A",
    "a < b & c",
    "item xt zorvquib-ui-Menu-item",
    'x"$&',
  ]);
  expect([second.hasAttribute("tstid"), third.outerHTML]).toEqual([false, '<b idx="2">own</b>']);
  expect([menu.domNode.getAttribute("tstid"), menu.domNode.classList.contains("mine")]).toEqual(["menu", true]);
});

test("popups without a description or contents are refused and leave nothing", () => {
  const before = Object.keys(all).length;
  expect(() => new Menu()).toThrow("Cannot instantiate popup without supplying the popupConfig property.");
  expect(() => new MenuPopup({})).toThrow("Cannot instantiate popup without supplying the popupConfig property.");
  const empty = new EditorConfig();
  expect(() => empty.newInstance()).toThrow("Cannot open popup without contents.");
  empty.destroy();
  expect(Object.keys(all).length).toBe(before);
});

test.each(["[Ok]", "No"])("an editor is closed, but whole, when %s is handled", async (label) => {
  const before = Object.keys(all).length;
  const data: any = { valid: false };
  const answer = (kind: string) => (given: any, editor: any) => {
    ran.push(kind, given === data, editor.list.selectedItem.v, shown(), !!editor.list.domNode);
    throw new Error("in the handler");
  };
  const config = everyKind();
  config.addEditorMenuItem(
    "Edit",
    "",
    () =>
      new EditorConfig({
        data,
        bindings: { okEnabled: "this.data.valid" },
        contents: {
          scriptClass: "zorvquib.VisMenuList",
          alias: "list",
          items: [
            { n: "Sum", v: 1 },
            { n: "Mean", v: 2 },
          ],
        },
        cancelBtnText: "No",
        fnOk: answer("[Ok]"),
        fnCancel: answer("No"),
      }),
  );
  open(config);
  await click("Edit");
  const button = (text: string) =>
    [...document.querySelectorAll(".me-buttons > *")].find(({ textContent }) => textContent === text)!;
  expect([button("[Ok]").className, button("No").className]).toEqual([
    expect.stringContaining("hot disabled"),
    expect.not.stringMatching("hot|disabled"),
  ]);
  await userEvent.click(button("[Ok]"));
  expect(ran).toEqual([]);
  await click("Mean");
  const failed = new Promise<ErrorEvent>((resolve) =>
    window.addEventListener("error", (event) => resolve(event), { once: true }),
  );
  window.addEventListener("error", (event) => event.preventDefault(), { once: true });
  await userEvent.click(button(label));
  expect((await failed).message).toContain("in the handler");
  expect(ran).toEqual([label, true, 2, "", true]);
  expect([document.querySelector(".me-content"), data.destroyed, Object.keys(all).length]).toEqual([
    null,
    true,
    before,
  ]);
});

test("a list in a popup closes by a press outside and opens again", async () => {
  const items = Array.from({ length: 40 }, (_, n) => ({ n: `Item ${n}` }));
  const list: any = new PopupList({ items, parentDomNode: host.domNode, selectionPolicy: "reselect" });
  list.listHooks = { select: (_node: any, item: any) => void ran.push(item.n) };
  for (let n = 0; n < 2; n++) {
    host.openPopup(list);
    expect([list.domNode.parentNode, list.domNode.classList.contains("hasVertical")]).toEqual([host.domNode, true]);
    await userEvent.click(list.itemsContainerNode.children[1]);
    expect([ran.length, list.visible]).toEqual([n + 1, true]);
    if (n) list.closePopup();
    else await userEvent.click(document.body, { position: { x: 700, y: 500 } });
    expect([list.visible, host.ignoreHover, list.domNode.offsetHeight]).toEqual([false, false, 0]);
  }
});

test("a long list in a popup brings its items when they are scrolled to", async () => {
  const items = Array.from({ length: 100_000 }, (_, n) => ({ n: `Item ${n}` }));
  const list: any = new PopupList({ items, renderOnScroll: true });
  host.openPopup(list);
  expect(list.itemsContainerNode.children.length).toBe(150);
  list.scrollNode.scrollTop = list.scrollNode.scrollHeight;
  await vi.waitFor(() => expect(list.itemsContainerNode.children.length).toBe(300));
});

test("a tool bar has a cell for each button that its builder makes for the target", () => {
  const target = {};
  const build = (nodes: any[], _model: any, config: any) => {
    expect(config.target).toBe(target);
    return nodes.map((text) => ({ scriptClass: "zorvquib.Label", text }));
  };
  const bar: any = new ToolBar({ target, builder: { build }, model: { getChildren: () => ["a", "b"] } });
  host.addChildren([bar]);
  const cells = [...bar.domNode.querySelectorAll(".zorvquib-ToolBar-cell")];
  expect(cells.map(({ textContent }) => textContent)).toEqual(["a", "b"]);
  bar.set("visible", false);
  expect(bar.domNode.style.display).toBe("none");
});
