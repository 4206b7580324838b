/*
 * Drives the lists in a real page layout and checks that what they show agrees with what they
 * hold. The first tests scroll a list box under fake timers, count the rows in each table body and
 * look at its scroll listeners and timers. The later ones send clicks and key events and compare
 * the selected indices with the marked elements. The scroll helper moves the fake clock, so a test
 * must switch to fake timers before using it. The stylesheet is loaded because expected values are
 * pixels.
 */
import "../../../css/lists.css";
import { expect, test, vi } from "vitest";
import type { Props } from "../../core/classes";
import { EnumReadystate } from "../../core/loader";
import { show } from "../../widgets/show.fixture";
import { ButtonList, ButtonListHoriz } from "./ButtonList";
import { CheckList, RadioList, RadioListHoriz } from "./InputLists";
import type { ListBase } from "./ListBase";
import { ListBox } from "./ListBox";
import { ListBoxHoriz } from "./ListBoxHoriz";
import { SelectBox } from "./SelectBox";

/**
 * A value equals its index except in row 0, so checks that compare an input's value with an index
 * must not select row 0.
 */
const rows = (count: number) => Array.from({ length: count }, (_, v) => ({ v: v ? v : "u;", n: `Row ${v}` }));
/**
 * Integer keys come out in ascending order, whatever the order of the clicks: 3 and then 0 gives
 * "0,3".
 */
const selected = (list: ListBase) => Object.keys(list.selectedIndices).join();
function press(list: ListBase, index: number, keys: MouseEventInit = {}): void {
  const node = list._getItemNode(index)!;
  // Where an item holds an input the click starts there, so the browser changes the checked state
  // before the event bubbles to the list.
  const target = node.querySelector("input") ?? node;
  target.dispatchEvent(new MouseEvent("click", { bubbles: true, cancelable: true, ...keys }));
}

/** Scrolls, and lets the list render what it then needs. */
function scroll(list: ListBox, top: number): void {
  list.scrollTo({ x: 0, y: top }, true);
  // At 10 ms a step and three parts of ten rows each, a page of 100 rows takes four steps.
  vi.advanceTimersByTime(300);
}
/** Rows of each page; 0 for an empty one. */
const pages = (list: ListBox) =>
  [...list.itemsNode!.tBodies].map((body) => body.querySelectorAll("[zorvidx]").length).join();

test("a list box renders the pages of rows that are in view, until it has them all", () => {
  vi.useFakeTimers();
  const list = show(new ListBox({ items: rows(250), height: "210px" }));
  // Only page 0 is there, but the container already has the height of the whole list: 250 rows of
  // 21 pixels.
  expect([pages(list), list.itemsContainerNode!.style.minHeight]).toEqual(["100", "5250px"]);
  // Row 149 has no element yet; the selection must show once page 1 is rendered.
  list.select(149, true);
  const height = list.domNode!.scrollHeight;
  scroll(list, height);
  // Page 1 was jumped over and is one tall row without an index, hence the 0. The minimum height
  // goes as soon as all three pages have their place.
  expect([pages(list), list.domNode!.scrollHeight, list.itemsContainerNode!.style.minHeight]).toEqual([
    "100,0,50",
    height,
    "",
  ]);
  expect([list._getItemNode(149), list._getItemNode(249)!.textContent]).toEqual([null, "Row 249"]);
  // 3000 / 21 lies in row 142, so page 1 fills up. With every page complete the list stops
  // listening.
  scroll(list, 3000);
  expect([pages(list), list._getItemNode(149)!.className, list.scrollListenerCount]).toEqual([
    "100,100,50",
    "zorvquib-ListBox-item selected",
    0,
  ]);
  list.set("items", rows(30));
  expect([pages(list), list.scrollListenerCount]).toEqual(["30", 0]);
});

test("a very long list box keeps no more rows than it needs, and the rows in view stay where they are", () => {
  vi.useFakeTimers();
  const list = show(new ListBox({ items: rows(5000), height: "210px" }));
  for (let top = 0; top < 60_000; top += 2000) scroll(list, top);
  // Far pages are emptied down to five before new ones open, so somewhat more than 500 rows can be
  // there at once.
  expect(list.domNode!.querySelectorAll("[zorvidx]").length).toBeLessThan(700);
  // 58,000 / 21 lies in row 2761, and row 2760 comes with it in the same part of ten.
  const top = () => list._getItemNode(2760)!.getBoundingClientRect().top;
  const before = top();
  scroll(list, 0);
  expect(list._getItemNode(0)!.textContent).toBe("Row 0");
  // An emptied page keeps its measured height, which brings the rows back to the same pixel.
  scroll(list, 58_000);
  expect(top()).toBe(before);
});

test("a list box of any length has the same number of elements", () => {
  vi.useFakeTimers();
  const counts = [1000, 100_000].map((count) => {
    const list = show(new ListBox({ items: rows(count), height: "210px" }));
    const elements = () => list.domNode!.querySelectorAll("*").length;
    const opened = elements();
    scroll(list, 1e9);
    expect(list._getItemNode(count - 1)!.getBoundingClientRect().bottom).toBeLessThanOrEqual(window.innerHeight);
    return [opened, elements()];
  });
  // One tall row stands for the pages between the first and the last, be they 8 or 998.
  expect(counts[1]).toEqual(counts[0]);
});

test("a list box that leaves the page stops rendering", () => {
  vi.useFakeTimers();
  const list = show(new ListBox({ items: rows(1000), height: "210px", defn: { set: vi.fn() } }));
  list.scrollTo({ x: 0, y: 9000 }, true);
  list.unrender();
  vi.advanceTimersByTime(100);
  expect([vi.getTimerCount(), list.scrollListenerCount]).toEqual([0, 0]);
  list.refresh();
  expect(list.defn.set).not.toHaveBeenCalled();
  // Rendering alone reports nothing to the data object; the single call comes from the refresh.
  show(list).refresh();
  expect([pages(list), list.defn.set.mock.calls]).toEqual(["100", [["readyState", EnumReadystate.IDLE]]]);
});

const ctrl = { ctrlKey: true };
const shift = { shiftKey: true };
const multi = { multiSelect: true };
// Each case lists its clicks as an index with optional keys, then the indices left selected. In
// the range case control selects 5 and unselects it again, yet 5 stays the anchor: shift on 3
// takes 3 to 5 and drops 2. Buttons toggle without a key, so 1, 3, 1, 0 leaves 0 and 3. Row 140
// lies beyond the first page of 100 and can be pressed only because all rows are rendered.
test.each<[string, new (props: Props) => ListBase, Props, [number, MouseEventInit?][], string]>([
  ["one row", ListBox, {}, [[2], [5, ctrl]], "5"],
  ["rows with control", ListBox, multi, [[2], [5, ctrl]], "2,5"],
  ["a range from the last one, though unselected", ListBox, multi, [[2], [5, ctrl], [5, ctrl], [3, shift]], "3,4,5"],
  ["a cell", ListBoxHoriz, multi, [[1], [4, shift]], "1,2,3,4"],
  ["buttons", ButtonList, multi, [[1], [3], [1], [0]], "0,3"],
  ["one button", ButtonList, {}, [[1], [3]], "3"],
  ["buttons side by side", ButtonListHoriz, multi, [[1], [3]], "1,3"],
  ["a row of many rendered at once", ListBox, { renderAllItems: true }, [[140]], "140"],
  ["a radio button", RadioList, {}, [[1], [4]], "4"],
  ["check boxes", CheckList, multi, [[1], [4], [1]], "4"],
])("clicks select %s", (_what, List, props, clicks, expected) => {
  const list = show(new List({ items: rows(150), ...props }));
  for (const [index, keys] of clicks) press(list, index, keys);
  // Marks are counted apart from the indices, so one left over from an earlier click fails the
  // test.
  const looks = [...list.domNode!.querySelectorAll("td > .selected")].map(({ parentElement }) => parentElement!);
  expect([selected(list), looks.length]).toEqual([expected, expected.split(",").length]);
  for (const input of list.domNode!.querySelectorAll(":checked")) {
    expect(expected.split(",")).toContain(input.value);
  }
  // The item for all is marked off from the others.
  if (list.domNode!.querySelector("input"))
    expect(list.domNode!.querySelectorAll(".nAll").length).toBe(list.countToRender() - 1);
});

test.each([
  [RadioList, {}],
  [CheckList, multi],
  [ButtonList, multi],
  [SelectBox, {}],
])("%o shows what is selected although the user chose what can't be", (List, props) => {
  const list = show(new List({ items: rows(4), selectedIndex: 1, ...props }));
  // Set after rendering, when index 1 is already selected; from then on any change that adds index
  // 2 is refused.
  Object.assign(list, { preselectionChange: ({ added }: any) => !added.includes(2) });
  const box = list.domNode as HTMLSelectElement;
  if (list instanceof SelectBox) {
    box.selectedIndex = 2;
    box.dispatchEvent(new Event("change"));
  } else press(list, 2);
  // Buttons have no checked state and are found by their class. A single true means that one
  // element is marked and that it belongs to row 1.
  const shownAs = [...box.querySelectorAll<HTMLInputElement>(":checked, [type=button].selected")];
  expect([selected(list), list.selectedIndex, shownAs.map((node) => list._getItemNode(1)!.contains(node))]).toEqual([
    "1",
    1,
    [true],
  ]);
});

test("a click on a label selects, one beside the inputs doesn't", () => {
  const list = show(new RadioList({ items: rows(3) }));
  list._getItemNode(1)!.querySelector("label")!.click();
  expect(selected(list)).toBe("1");
  list._getItemNode(2)!.click();
  expect(selected(list)).toBe("1");
});

test("a disabled radio list has disabled inputs, also in the rows to come", () => {
  vi.useFakeTimers();
  const list = show(new RadioList({ items: rows(150), height: "230px" }));
  const enabled = () => list.domNode!.querySelectorAll("input:enabled").length;
  list.set("enabled", false);
  // Rows 100 to 149 are rendered only after the list was disabled and must take that state from
  // it.
  scroll(list, 3000);
  expect([enabled(), list.domNode!.querySelectorAll("input").length]).toEqual([0, 150]);
  list.set("enabled", true);
  expect(enabled()).toBe(150);
  const sideBySide = show(new RadioListHoriz({ items: rows(3) }));
  sideBySide.set("enabled", false);
  expect(sideBySide.domNode!.querySelectorAll("input:enabled").length).toBe(3);
});

test("items show their names, whatever characters they hold", () => {
  const n = `Sales&region "<b>x</b>"`;
  // Put into markup unescaped, this value would end its attribute and open an element.
  const items = [{ n, v: `"><i>` }];
  const lists = [ListBox, ButtonList, RadioList, SelectBox].map((List) =>
    show(new List({ items, itemTitleField: "n", showItemTooltip: true })),
  );
  const texts = lists.map((list) => {
    const node = list._getItemNode(0) as HTMLInputElement;
    return node.type === "button" ? node.value : node.textContent;
  });
  expect(texts).toEqual([n, n, n, n]);
  const { value, title } = lists[3]!._getItemNode(0) as HTMLOptionElement;
  expect([value, title]).toEqual([`"><i>`, n]);
  expect(lists[2]!.domNode!.querySelector("label")!.title).toBe(n);
});

test.each([
  [false, 1, [2], "2"],
  [true, 1, [0, 2], "0,2"],
])("a select box follows the user and the model; several choices: %s", (multiSelect, before, chosen, after) => {
  const heard: any[] = [];
  const list = show(new SelectBox({ items: rows(4), multiSelect, selectedIndex: before }));
  const box = list.domNode as HTMLSelectElement;
  const options = () => [...box.selectedOptions].map(({ index }) => index).join();
  expect([options(), box.multiple]).toEqual(["1", multiSelect]);
  Object.assign(list, {
    postselectionChange: () => heard.push("change"),
    onchange: (event: any) => heard.push(event.name),
  });
  // Setting options from a script fires no event; the list learns of the choice from the keyup
  // below.
  for (const option of box.options) option.selected = chosen.includes(option.index);
  box.dispatchEvent(new Event("keyup", { bubbles: true }));
  // Taking the entries out empties the array, so the next check sees only what a second keyup
  // without a change would add.
  expect([selected(list), heard.splice(0)]).toEqual([after, ["change", "change"]]);
  box.dispatchEvent(new Event("keyup", { bubbles: true }));
  expect(heard).toEqual([]);
  list.singleSelect(3);
  // The undefined comes from onchange, whose event has no name when the program selects.
  expect([options(), heard]).toEqual(["3", [undefined, "change"]]);
  list.set("enabled", false);
  expect(box.disabled).toBe(true);
});

test("a select box that drops down shows no choice while there is none", () => {
  const list = show(new SelectBox({ items: rows(2), size: 1 }));
  // A browser picks the first option of a drop-down by itself, so -1 has to be set by the list.
  expect((list.domNode as HTMLSelectElement).selectedIndex).toBe(-1);
});
