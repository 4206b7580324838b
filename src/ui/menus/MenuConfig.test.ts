import { expect, test, vi } from "vitest";
import { Obj } from "../../core/Obj";
import { MenuConfig } from "./MenuConfig";

const config = () => new MenuConfig();
const names = (entries: { n: string; cls: string }[]) => entries.map(({ n, cls }) => n || cls).join(" ");
const marks = ({ menus }: MenuConfig) => menus.map(({ cls }) => (/ on$/.test(cls) ? "x" : "-")).join("");
/** Chooses an entry as a menu does. */
const choose = (menu: MenuConfig, index: number) => menu.menus[index]!.fn(menu.menus[index], null);

test("separators show between entries only", () => {
  const menu = config();
  for (const name of ["", "A", "", "", "B", ""]) {
    if (name) menu.addMenuItem(name);
    else menu.addSeparator();
  }
  expect(names(menu.getMenuItems())).toBe("A separator B");
  expect(menu.getMenuItems(true)).toEqual(menu.menus);
  menu.menus = menu.menus.filter(({ n }) => !n);
  expect([menu.getMenuItems(), menu.hasMenuItems()]).toEqual([[], true]);
  expect(menu.getMenuItem("separator")).toBe(menu.menus[0]);
});

test.each([
  [0, "new A B"],
  [null, "new A B"],
  [-1, "A new B"],
  [2, "A B new"],
  [undefined, "A B new"],
  ["0", "A B new"],
])("an entry put at %j", (index, order) => {
  const menu = config();
  menu.addMenuItem("A");
  menu.addMenuItem("B");
  menu.addMenuItem({ n: "new", ttp: "tip" }, "", undefined, 1, index as number);
  expect(names(menu.menus)).toBe(order);
  expect(menu.menus.find(({ n }) => n === "new")).toMatchObject({ ttp: "tip", ctxt: 1 });
});

test("an entry's classes tell its kind", () => {
  const menu = config();
  const open = () => config();
  menu.addPopupMenuItem("", "", open);
  menu.addSubMenuItem("", "xt", "", open);
  menu.addActionPopupMenuItem("", "", open, open, "xt");
  menu.addActionPopupMenuItem("", "", open, open);
  menu.addDisabledMenuItem("");
  menu.addNonInteractiveMenuItem("", "xt");
  expect(menu.menus.map(({ cls }) => cls)).toEqual([
    "pop ",
    "pop  xt",
    "pop  xt ax",
    "pop   ax",
    "non-int disabled",
    "non-int xt",
  ]);
});

test("a toggle runs the function of the state it shows, then shows the other state", () => {
  const owner = new Obj();
  const ran: any[] = [];
  const run = (name: string) =>
    function (this: any) {
      ran.push(name, this === owner);
    };
  const menu = config();
  const label = { on: "Hide", off: "Show", ttpOff: "tip" };
  const entry = menu.addToggleMenuItem(label, "grid", run("off"), run("on"), owner.id);
  const shown = () => [entry.n, entry.ttp, entry.cls];
  expect(shown()).toEqual(["Show", "tip", "grid"]);
  expect(choose(menu, 0)).toBeUndefined();
  expect(shown()).toEqual(["Hide", "", "grid on"]);
  choose(menu, 0);
  expect([...shown(), ...ran]).toEqual(["Show", "tip", "grid", "off", true, "on", true]);
  const other = config();
  other.absorbMenuItems(menu);
  expect([other.hasToggleItem, other.menus]).toEqual([true, menu.menus]);
  owner.destroy();
});

test("one entry of a radio group is on, unless the change is refused", () => {
  const menu = config();
  const onchange = vi.fn((value: number) => value !== 1);
  const elements = [{ text: "1", value: 1 }, { text: "2", value: 2, cls: "two" }, { separator: true }, { value: 3 }];
  menu.addRadioMenuGroup(2, onchange, elements, "size", "context");
  expect([marks(menu), menu.menus[1]!.cls]).toEqual(["-x--", "size two radio on"]);
  expect(choose(menu, 3)).toBe(true);
  expect([marks(menu), onchange.mock.calls[0], onchange.mock.contexts[0]]).toEqual([
    "---x",
    [3, 2, elements[3]],
    "context",
  ]);
  expect(choose(menu, 0)).toBe(false);
  expect([marks(menu), onchange.mock.lastCall]).toEqual(["---x", [1, 3, elements[0]]]);
});
