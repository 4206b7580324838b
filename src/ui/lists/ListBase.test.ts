import { expect, test, vi } from "vitest";
import { mix, type Props, scriptClass } from "../../core/classes";
import { page } from "../../host/page";
import { show } from "../../widgets/show.fixture";
import { _HasLingeringListSelections } from "./_HasLingeringListSelections";
import { _HasListTooltip } from "./_HasListTooltip";
import { ListBase } from "./ListBase";
import { WebList } from "./WebList";

@scriptClass("test.LingeringList")
class LingeringList extends mix(ListBase, _HasLingeringListSelections) {}

@scriptClass("test.TooltipList")
class TooltipList extends mix(WebList, _HasListTooltip) {
  override useRichTooltip = true;
  override tooltipCss = { leftCssClass: "left", rightCssClass: "right" };
}

const named = (text: string) => [...text].map((n) => ({ n }));
const nodes = (list: ListBase) => [...list.itemsContainerNode!.children] as HTMLElement[];
const looks = (list: ListBase) => nodes(list).map((node) => (node.classList.contains("selected") ? "x" : "-"));
/** A click on the item of that index, with the keys held. */
function click(list: ListBase, index: number, keys: MouseEventInit = {}): void {
  nodes(list)[index]!.dispatchEvent(new MouseEvent("click", { bubbles: true, ...keys }));
}

test("items show their names and states, whatever characters they hold", () => {
  const items = [
    { n: `R&D <b>"x"</b>`, title: `5" <&amp; more` },
    { n: "Two  blanks", cls: "wide selected wide new" },
    {},
  ];
  const list = show(new WebList({ items, selectedIndex: 1 }));
  expect(nodes(list).map((node) => [node.className.trim(), node.getAttribute("idx"), node.textContent])).toEqual([
    ["item", "0", `R&D <b>"x"</b>`],
    ["item selected wide new", "1", "Two  blanks"],
    ["item", "2", ""],
  ]);
  expect([nodes(list)[0]!.title, list.itemsNode]).toEqual([`5" <& more`, nodes(list)[0]]);
});

test("a selection may be set silently", () => {
  const heard = vi.fn();
  const list = show(new WebList({ items: named("abc"), postselectionChange: heard }));
  list.set("selectedIndex", 1, true);
  expect([list.selectedItem.n, heard.mock.calls.length]).toEqual(["b", 0]);
});

test("another list of items starts without a selection, the same one changes nothing", () => {
  const items = named("abc");
  const heard: unknown[] = [];
  const list = show(new WebList({ items, selectedIndex: 2, autoHide: true }));
  list.postHandleEvent = ({ name, removed }: any) => heard.push(removed ? [name, removed] : name);
  const node = list.domNode;
  list.set("items", items);
  expect([list.domNode === node, heard.splice(0)]).toEqual([true, []]);
  list.set("items", named("de"));
  expect([looks(list), heard.splice(0)]).toEqual([
    ["-", "-"],
    [["selectionChange", [2]], "clearSelection"],
  ]);
  list._set_selectedIndex("selectedIndex", 1, true);
  expect([list.selectedItem.n, heard.splice(0)]).toEqual(["e", []]);
  list.set("items", null);
  expect([list.items, list.domNode!.style.display]).toEqual([[], "none"]);
  list.addItems(named("fg"));
  expect([looks(list), list.domNode!.style.display]).toEqual([["-", "-"], "block"]);
});

const ctrl = { ctrlKey: true };
const shift = { shiftKey: true };
const keyed = { multiSelect: true, useListModKeys: true };
test.each<[string, Props, [number, MouseEventInit?][], string]>([
  ["one item", {}, [[1], [3], [3]], "---x-"],
  ["toggled items", { multiSelect: true }, [[1], [3], [1], [4]], "---xx"],
  ["a plain click", keyed, [[1], [3]], "---x-"],
  ["with the command key", keyed, [[1], [3, ctrl], [4, ctrl], [3, ctrl]], "-x--x"],
  ["with shift", keyed, [[4], [0, ctrl], [1], [3, shift], [0, shift]], "xx---"],
  ["with shift at first", keyed, [[3, shift]], "---x-"],
])("clicks select %s", (_what, props, clicks, expected) => {
  const list = show(new WebList({ items: named("abcde"), ...props }));
  for (const [index, keys] of clicks) click(list, index, keys);
  expect(looks(list).join("")).toBe(expected);
  list.clearSelect();
  click(list, 2, shift);
  expect(looks(list).join("")).toBe("--x--");
});

test("hooks and handlers hear of a selection; one that fails is reported and the list goes on", () => {
  const heard: unknown[] = [];
  const onerror = vi.fn();
  page.zorvApp = { onerror };
  const list = show(
    new WebList({
      items: named("abc"),
      selectionPolicy: "reselect",
      listHooks: {
        select: (node: HTMLElement, item: any, index: number) => heard.push(node.textContent, item.n, index),
      },
      onchange: (...change: unknown[]) => heard.push(change),
      selectionRemoved: ({ removed }: any) => heard.push({ removed }),
      selectionAdded: ({ added, isReselect }: any) => heard.push({ added, isReselect }),
    }),
  );
  click(list, 1);
  expect(heard.splice(0)).toEqual(["b", "b", 1, [[1], []], { added: [1], isReselect: false }]);
  // The hook answers something: the look is its own affair.
  expect(looks(list)).toEqual(["-", "-", "-"]);
  click(list, 1);
  expect(heard.splice(-2)).toEqual([{ removed: [1] }, { added: [1], isReselect: true }]);

  const error = new Error("no");
  list.onchange = () => {
    throw error;
  };
  click(list, 2);
  expect([onerror.mock.calls, list.selectedIndex]).toEqual([[[error]], 1]);
  click(list, 2, {});
  list.itemsContainerNode!.click();
  expect(onerror).toHaveBeenCalledTimes(2);
});

test.each<[string, Props]>([
  ["is refused", { preselectionChange: () => false }],
  [
    "fails",
    {
      postselectionChange() {
        throw new Error("no");
      },
    },
  ],
])("after a click that %s the list is and looks as before", (_what, handler) => {
  page.zorvApp = { onerror() {} };
  const list = show(new WebList({ items: named("abc"), selectedIndex: 0, ...handler }));
  click(list, 2);
  expect([list.selectedIndex, looks(list).join("")]).toEqual([0, "x--"]);
});

test("the browser's menu never shows, and an item may have one of its own", () => {
  const list = show(new WebList({ items: named("ab"), onItemContextMenu: (item: any) => item.n === "b" }));
  const outside = vi.fn();
  document.body.addEventListener("contextmenu", outside);
  const events = nodes(list).map((node) => {
    const event = new MouseEvent("contextmenu", { bubbles: true, cancelable: true });
    node.dispatchEvent(event);
    return event.defaultPrevented;
  });
  document.body.removeEventListener("contextmenu", outside);
  expect([events, outside.mock.calls.length]).toEqual([[true, true], 1]);
});

test("a lingering selection clears itself, unless something else was selected meanwhile", () => {
  vi.useFakeTimers();
  const list = show(new LingeringList({ items: named("abc"), selectedIndex: 2 }));
  vi.advanceTimersByTime(799);
  expect(list.selectedIndex).toBe(2);
  vi.advanceTimersByTime(1);
  expect(list.selectedIndex).toBe(-1);
  list.singleSelect(0);
  list.setClearHandler(200);
  list.singleSelect(1);
  vi.advanceTimersByTime(900);
  expect(list.selectedIndex).toBe(1);
  list.canItemLinger = () => false;
  list.setClearHandler(200);
  vi.advanceTimersByTime(900);
  expect(list.selectedIndex).toBe(1);
});

test.each([
  ["near the left edge", "left:0", {}, { posType: "TL", left: 108, cssClass: "qx-regular qx-tooltip-C  right" }, 652],
  ["near the right edge", "right:0", {}, { posType: "TR", left: 692, cssClass: "qx-regular qx-tooltip-D  left" }, 652],
  [
    "below",
    "left:0",
    { tooltipOrientation: "vertical", tooltipContrast: true },
    { posType: "TC", left: 50, top: 48, cssClass: "qx-regular qx-tooltip-A A-center contrast" },
    0,
  ],
])("an item's tooltip lies %s", (_where, place, props, expected, width) => {
  const items = [{ n: "a b", ttp: "<c  d e>" }, { n: "e" }];
  const cssText = `position:absolute;top:20px;width:100px;line-height:20px;${place}`;
  const list = show(new TooltipList({ items, cssText, ...props }));
  const hover = (index: number) => nodes(list)[index]!.dispatchEvent(new MouseEvent("mouseover", { bubbles: true }));
  hover(0);
  expect(list.richTooltip).toMatchObject(expected);
  const content = document.createElement("div");
  content.innerHTML = list.richTooltip!.content!;
  const { className, textContent, style } = content.firstElementChild as HTMLElement;
  expect([className, textContent, style.maxWidth]).toEqual(["content", "<c\u00a0 d e>", width ? `${width}px` : ""]);
  hover(1);
  expect(list.richTooltip!.content).toContain(">e<");
  list.showTooltipForLargeText = true;
  list.richTooltip = null;
  hover(0);
  expect(list.richTooltip).toBeNull();
});
