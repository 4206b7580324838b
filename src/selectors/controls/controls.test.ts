import { middleOf } from "../../widgets/show.fixture";
import "../../widgets/touch/touchScreen.fixture";
import "../../widgets/Tooltip";
import "../../../css/android/all.css";
import { beforeEach, expect, test, vi } from "vitest";
import { page } from "../../host/page";
import { finger } from "../../widgets/touch/fingers.fixture";
import { ButtonBar } from "./ButtonBar";
import { CheckList } from "./CheckList";
import { LinkBar } from "./LinkBar";
import { ListBox } from "./ListBox";
import { Slider } from "./Slider";

beforeEach(() => {
  document.body.innerHTML = "";
  page.zorvApp = { isTouchApp: () => true };
});

const elements = (count: number) => Array.from({ length: count }, (_, n) => ({ v: `h${n};a`, n: `Element ${n}` }));

function shown<C>(Control: new (props: object) => C, props: object): C {
  const place = document.body.appendChild(document.createElement("div"));
  place.style.width = "332px";
  const placeholder = place.appendChild(document.createElement("i"));
  const control: any = new Control({ placeholder, onchange: vi.fn(), ...props });
  control.render();
  return control;
}
const itemsOf = (control: any): HTMLElement[] => [...control.domNode.querySelectorAll(".item")];
const lineHeights = (control: any) =>
  itemsOf(control).map((item) => Number.parseFloat(getComputedStyle(item).lineHeight));

test("rows share the height of their list, and many of them scroll", async () => {
  const size = { height: "100px", items: elements(10) };
  const list = shown(CheckList, size);
  expect([lineHeights(list)[0], lineHeights(shown(LinkBar, size))[0], lineHeights(shown(ButtonBar, size))[0]]).toEqual([
    25, 29, 23,
  ]);
  expect(lineHeights(shown(CheckList, { ...size, items: elements(2) }))).toEqual([50, 50]);
  expect(lineHeights(shown(ListBox, { height: "200px", items: elements(4) }))).toEqual([50, 50, 50, 50]);
  expect(list.scrollerConfig.offset!.y!.end).toBe(150);
  // On a dense screen, texts are larger.
  document.documentElement.style.fontSize = "32px";
  expect(lineHeights(list)[0]).toBe(50);
  document.documentElement.style.fontSize = "";
});

test("side by side, equal buttons fill the bar and others scroll", () => {
  const bar = { isHoriz: true, height: "30px", width: "300px" };
  const equal = shown(ButtonBar, { ...bar, itemWidthMode: 0, items: elements(3) });
  expect(itemsOf(equal).map(({ offsetWidth }) => offsetWidth)).toEqual([100, 100, 100]);
  const wide = shown(ButtonBar, { ...bar, itemWidthMode: 1, items: elements(12) });
  const { hScroll, vScroll, offset } = wide.scrollerConfig;
  expect([hScroll, vScroll, offset!.x!.end > 300]).toEqual([true, false, true]);
});

test("names come with character references and never as markup; an element without one has its row", () => {
  const names = ["R&amp;D", "&lt;img src=x onerror=alert(1)&gt;", ""];
  const list = shown(CheckList, { items: names.map((n, v) => ({ n, v })) });
  expect(itemsOf(list).map(({ textContent }) => textContent)).toEqual([
    "R&D",
    "<img src=x onerror=alert(1)>",
    "\u00A0",
  ]);
  const slider = shown(Slider, { items: [{ v: 0, n: names[1] }] });
  expect([slider.summaryNode.textContent, slider.domNode!.querySelector("img")]).toEqual([
    "<img src=x onerror=alert(1)>",
    null,
  ]);
});

test("a tap chooses, and not in a list that is disabled", async () => {
  const list = shown(CheckList, { items: elements(3), multiSelect: true });
  const tap = async (index: number) => {
    const { left, top } = itemsOf(list)[index]!.getBoundingClientRect();
    await finger.tap(left + 10, top + 10);
  };
  await tap(1);
  list.set("enabled", false);
  await tap(2);
  expect([list.selectedIndices, (list.onchange as any).mock.calls.length]).toEqual([{ 1: true }, 1]);
});

async function drag(node: HTMLElement, by: number, end = finger.lift): Promise<void> {
  const [x, y] = middleOf(node);
  await finger.press(x, y);
  await finger.move(x + by / 2, y);
  await finger.move(x + by, y);
  await end();
}

test("a finger reaches the last of the buttons side by side, also when their room has got smaller", async () => {
  const bar = shown(ButtonBar, { isHoriz: true, itemWidthMode: 1, width: "100%", items: elements(6) });
  const place = bar.domNode!.parentElement!;
  const end = (node: Element) => Math.round(node.getBoundingClientRect().right);
  for (const width of [332, 250]) {
    place.style.width = `${width}px`;
    await drag(place, -300);
    await expect.poll(() => end(itemsOf(bar).at(-1)!)).toBe(end(place));
  }
});

// Sliders: the track has 300 pixels beside its handle.

const chosen = ({ selectedIndices }: Slider) => Object.keys(selectedIndices).map(Number);

test.each([2, 20, 40, 700])("of %i elements each is read back as the one that it was", async (count) => {
  const one = shown(Slider, { items: elements(count) });
  const range = shown(Slider, { items: elements(count), multiSelect: true });
  for (const index of [0, 1, Math.floor(count / 2), count - 1]) {
    one.set("selectedIndices", { [index]: true });
    range.set("selectedIndices", { [index]: true });
    expect([one.getSummary(), range.getSummary()]).toEqual([`Element ${index}`, `Element ${index}`]);
  }
  one.set("selectedIndices", { 1: true });
  await drag(one.fromNode, 0);
  expect(chosen(one)).toEqual([1]);
});

test("handles choose a run of elements; the range moves as a whole, and by a tap beside it", async () => {
  const slider = shown(Slider, { items: elements(10), multiSelect: true, selectedIndices: { 2: true, 5: true } });
  expect(slider.getSummary()).toBe("Element 2 - Element 5");
  await drag(slider.toNode, -60);
  expect(chosen(slider)).toEqual([2, 3]);
  await drag(slider.rangeNode, 90);
  expect(chosen(slider)).toEqual([5, 6]);
  const { right, top } = slider.trackNode.getBoundingClientRect();
  await finger.tap(right - 5, top + 16);
  expect(chosen(slider)).toEqual([6, 7]);
  // No element is left out of a range.
  await drag(slider.fromNode, 200);
  expect(chosen(slider)).toEqual([7]);

  slider.set("include", false);
  await drag(slider.rangeNode, -90);
  expect(chosen(slider)).toEqual([7]);
  // Where it began, nothing is left out.
  slider.set("selectedIndices", {});
  for (const [by, left, summary] of [
    [60, [2, 3, 4, 5, 6, 7, 8, 9], "Element 2 - Element 9"],
    [-60, [], expect.stringContaining("All")],
  ] as const) {
    await drag(slider.fromNode, by);
    expect([chosen(slider), slider.getSummary()]).toEqual([left, summary]);
  }
});

test("handles that lie on each other part whichever way the finger goes", async () => {
  for (const [place, by, expected] of [
    [39, -60, [31, 39]],
    [20, -60, [12, 20]],
    [20, 60, [20, 28]],
    [0, 60, [0, 8]],
  ] as const) {
    const slider = shown(Slider, { items: elements(40), multiSelect: true, selectedIndices: { [place]: true } });
    await drag(slider.toNode, by);
    const indices = chosen(slider);
    expect([indices[0], indices.at(-1)]).toEqual(expected);
  }
});

test("a finger on the bare track takes the single handle along, and new data waits until it is gone", async () => {
  const slider = shown(Slider, { items: elements(11) });
  const { left, top } = slider.trackNode.getBoundingClientRect();
  const x = (place: number) => left + 16 + place * 30;
  await finger.press(x(4), top + 16);
  await finger.move(x(4.6), top + 16);
  await finger.move(x(6.1), top + 16);
  slider.set("selectedIndices", { 1: true });
  expect(slider.getSummary()).not.toBe("Element 1");
  await finger.lift();
  expect(chosen(slider)).toEqual([6]);
});

test("a finger that the platform takes away has moved nothing", async () => {
  for (const multiSelect of [true, false]) {
    const slider = shown(Slider, { items: elements(10), multiSelect, selectedIndices: { 2: true } });
    const place = middleOf(slider.fromNode);
    await drag(slider.fromNode, -60, finger.cancel);
    await drag(slider.trackNode, 60, finger.cancel);
    expect([chosen(slider), middleOf(slider.fromNode)]).toEqual([[2], place]);
    expect(slider.onchange).not.toHaveBeenCalled();
  }
});

test("a slider that was hidden shows its choice", () => {
  const hidden = document.body.appendChild(document.createElement("div"));
  hidden.style.cssText = "display:none;width:332px";
  const slider = new Slider({
    items: elements(11),
    selectedIndex: 10,
    placeholder: hidden.appendChild(document.createElement("i")),
  });
  slider.render();
  hidden.style.display = "block";
  expect(slider.fromNode.getBoundingClientRect().left - slider.domNode!.getBoundingClientRect().left).toBe(300);
});
