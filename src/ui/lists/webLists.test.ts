import "../../../css/lists.css";
import { expect, test, vi } from "vitest";
import { show } from "../../widgets/show.fixture";
import type { ListBase } from "./ListBase";
import { ScrollableList } from "./ScrollableList";
import { TableLayoutList } from "./TableLayoutList";
import { WebCheckList } from "./WebCheckList";

const named = (text: string) => [...text].map((v) => ({ v, n: v.toUpperCase() }));
const selected = (list: ListBase) => Object.keys(list.selectedIndices).join("");

test("a long list renders a block of items each time that it is scrolled to its end", async () => {
  const items = Array.from({ length: 400 }, (_, n) => ({ n: `Item ${n}` }));
  const list = show(new ScrollableList({ items, renderOnScroll: true, height: "200px" }));
  const rendered = () => [...list.itemsContainerNode!.children].map((node) => Number(node.getAttribute("idx")));
  const scrollToEnd = async () => {
    const height = list.scrollNode!.scrollHeight;
    list.scrollNode!.scrollTop = height;
    await new Promise(requestAnimationFrame);
    await new Promise(requestAnimationFrame);
  };
  expect(rendered().length).toBe(150);
  list.scrollNode!.scrollTop = 50;
  expect(list.doScroll()).toBe(false);
  const bar = () => Number.parseFloat(list.scrollBarNodes!.v!.style.height);
  const length = bar();
  await scrollToEnd();
  expect([rendered().length, bar() < length]).toEqual([300, true]);
  list.addItems([{ n: "One more" }]);
  await scrollToEnd();
  await scrollToEnd();
  expect(rendered()).toEqual([...Array(401).keys()]);
  list.addItems([{ n: "And another" }]);
  expect(rendered().length).toBe(402);
  // The same list again is no reason to start anew.
  list.set("items", list.items);
  expect(list.renderIndex).toBe(2);
});

test("a check list shows its states and its items' tooltips", () => {
  const items = [
    { n: "Line\r\nbreak", tt: 'The "first"', title: "not this" },
    { n: "b", css: "new", title: "B" },
  ];
  const list = show(new WebCheckList({ items, multiSelect: false, orientation: "h", hideCheckMark: true }));
  expect(list.domNode!.className.split(" ")).toEqual(expect.arrayContaining(["radio", "horizontal", "hideCheckMark"]));
  list.set("orientation", "v").set("multiSelect", true).set("enabled", false).set("hideCheckMark", false);
  expect(list.domNode!.className.split(/ +/).filter(Boolean)).toEqual([
    "zorvquib-ui-CheckList",
    "zorvquib-scrollbar-host",
    "disabled",
  ]);
  const nodes = [...list.itemsContainerNode!.children] as HTMLElement[];
  expect(nodes.map((node) => [node.textContent, node.title, node.className.trim()])).toEqual([
    ["Line break", 'The "first"', "item"],
    ["b", "B", "item new"],
  ]);
});

test.each([
  [1, [0], 0, "0"],
  [2, [1, 2], 1, "12"],
  [1, [0, 1], 1, "0"],
  [0, [0], 0, ""],
])("at least %i of the items %j stay selected when %i is clicked", (minimumSelectCnt, before, index, after) => {
  const heard = vi.fn();
  const list = show(new WebCheckList({ items: named("abc"), minimumSelectCnt, onchange: heard }));
  list.select(before, true);
  list.refresh();
  (list.itemsContainerNode!.children[index] as HTMLElement).click();
  const isFixed = list.itemsContainerNode!.classList.contains("disableSelected");
  const looks = [...list.itemsContainerNode!.querySelectorAll(".selected")].map((node) => node.getAttribute("idx"));
  expect([selected(list), looks.join(""), isFixed]).toEqual([after, after, minimumSelectCnt > 0]);
  expect(heard).toHaveBeenCalledTimes(after === before.join("") ? 0 : 1);
  list.set("items", named("d"));
  expect(selected(list)).toBe("");
});

test.each([
  [{ itemsPerRow: 2 }, ["<0 A B 1>", "<2 C D 3>", "<4 E"]],
  [{ itemsPerRow: 2, titleItems: ["x", "y"] }, ["<-1 x y -1>", "<0 A B 1>", "<2 C D 3>", "<4 E"]],
  [{}, ["<0 A B C D E 4>"]],
  [{ items: named("a") }, ["<0 A"]],
])("a table of items with %j", (props, expected) => {
  const list = show(
    new TableLayoutList({
      items: named("abcde"),
      getLeftEndTitle: (index: number) => `<${index}`,
      getRightEndTitle: (index: number) => `${index}>`,
      ...props,
    }),
  );
  const table = list.itemsNode as HTMLTableElement;
  const texts = [...table.rows].map((row) => [...row.cells].map((cell) => cell.textContent).join(" "));
  expect(texts).toEqual(expected);
  const last = list.items.length - 1;
  expect(list._getItemNode(last)!.textContent).toBe(list.items[last].n);
  (list._getItemNode(last) as HTMLElement).click();
  expect([list.value, list._getItemNode(last)!.classList.contains("selected")]).toEqual([list.items[last].v, true]);
});

test("a table of items and its value follow each other", () => {
  const items = [1, 2, 3].map((v) => ({ v, n: `${v}` }));
  const changed = vi.fn();
  const list = show(new TableLayoutList({ items, value: "2", onvalueChange: changed }));
  expect([selected(list), changed.mock.calls.length]).toEqual(["1", 0]);
  list.set("items", [...items].reverse().slice(1));
  expect([selected(list), `${list.value}`]).toEqual(["0", "2"]);
  list.addItems([{ v: 4, n: "4" }]);
  (list._getItemNode(2) as HTMLElement).click();
  expect([list.value, changed.mock.calls.length]).toEqual([4, 1]);

  const several = show(new TableLayoutList({ items, multiSelect: true, delim: ";", value: "3;1;9" }));
  expect([selected(several), several.value]).toEqual(["02", "1;3"]);
  several.refresh();
  expect(selected(several)).toBe("02");
});
