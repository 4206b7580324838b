import "../../../css/mapped.css";
import "../../../css/dials.css";
import { expect, test } from "vitest";
import type { Props } from "../../core/classes";
import { zorvquib } from "../../core/root";
import "../../widgets/Label";
import { Dial } from "./Dial";
import { WidgetDial } from "./WidgetDial";

const rows = (count: number) => Array.from({ length: count }, (_, tzlid) => ({ tzlid, n: `Row ${tzlid}` }));
const wait = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

let shown: Dial | undefined;
/** Each row is 32 pixels high. */
function show(props: Props = {}, Class: new (props: Props) => any = Dial): Dial {
  const placeholder = document.body.appendChild(document.createElement("div"));
  const dial = new Class({ items: rows(20), cssText: "height:200px;font:16px/24px sans-serif", ...props, placeholder });
  dial.render();
  return (shown = dial);
}

/** Pixels from the middle of the box down to that of the items' range. */
function offset({ scrollboxNode, itemsContainerNode, listMapper }: Dial, first: number, last = first): number {
  const box = scrollboxNode!.getBoundingClientRect();
  const wrapper = (index: number) => listMapper!.findWrapper(itemsContainerNode!, index)!.getBoundingClientRect();
  return Math.abs((wrapper(first).top + wrapper(last).bottom - box.top - box.bottom) / 2);
}
const atRest = (dial: Dial) => expect.poll(() => dial.scrollEffect.isPlaying || dial.isLater("fill")).toBeFalsy();
/** When the dial has come to rest, the items are in the middle. */
async function settled(dial: Dial, first: number, last?: number): Promise<void> {
  await atRest(dial);
  expect(offset(dial, first, last)).toBeLessThan(2.5);
}

const widgets = {
  itemFunction: (item: any, _: number, parent: any) => new zorvquib.Label({ text: item.n, parent }),
};
const growing = {
  cssText: "height:200px;overflow-anchor:none;font:16px/24px sans-serif",
  itemMarkup: `<div style="height:40px">{@n}</div>`,
  firstRenderBlockSize: 1,
  renderBlockSize: 2,
};
test.each([
  ["texts", 20, Dial, {}],
  ["texts, at once", 20, Dial, { animate: false }],
  ["texts, all rendered", 300, Dial, { renderOnScroll: false }],
  ["widgets", 400, WidgetDial, widgets],
  ["very many texts", 100_000, Dial, {}],
  // Those above it push the selected one down, in a browser that doesn't hold on to what is in view.
  ["texts that are higher than their room", 200, Dial, growing],
] as const)("a dial of %s has the selected item in its middle", async (_, count, Class, props) => {
  const dial = show({ items: rows(count), selectedIndex: count - 1, ...props }, Class);
  await settled(dial, count - 1);
  expect(dial.domNode!.classList.contains("hasSelection")).toBe(true);
  for (const index of [0, Math.trunc(count / 2)]) {
    dial.set("selectedIndex", index);
    await settled(dial, index);
  }
});

test("without a selection all items are in the middle, or the first ones in view", async () => {
  const dial = show({ items: rows(3), selectedIndex: 0 });
  await settled(dial, 0);
  dial.clearSelect();
  await settled(dial, 0, 2);
  expect(dial.domNode!.classList.contains("hasSelection")).toBe(false);
  dial.set("items", rows(20));
  await expect.poll(() => dial.scrollboxNode!.scrollTop).toBe(100);
});

test("a dial with several selections follows those that are added", async () => {
  const dial = show({ multiSelect: true, selectedIndex: 3 });
  await settled(dial, 3);
  dial.addSelect([8]);
  await settled(dial, 8);
  dial.removeSelect([8]);
  await settled(dial, 8);
});

test.each([
  ["height:200px", 100],
  ["line-height:20px; height: 201px", 100],
  ["width:200px", 0],
])("the room around the items for the style %s", (cssText, margin) => {
  expect(show({ cssText }).spacerMargin).toBe(margin);
  expect(getComputedStyle(shown!.spacerNode!).paddingBottom).toBe(`${margin}px`);
});

test("an arrow scrolls by a step for a click, and on and on while it is held", async () => {
  const dial = show({ animate: false, selectedIndex: 4 });
  const { scrollboxNode: box, upArrowNode: up, downArrowNode: down } = dial;
  const send = (arrow: HTMLElement | undefined, name: string) => arrow!.dispatchEvent(new MouseEvent(name));
  const moved = (from: number) => box!.scrollTop - from;
  expect([up, down].every((arrow) => arrow!.classList.contains("enabled"))).toBe(true);

  let start = box!.scrollTop;
  send(down, "mouseover");
  send(down, "click");
  expect(moved(start)).toBe(10);
  send(down, "mousedown");
  await expect.poll(() => moved(start)).toBeGreaterThan(50);
  send(down, "mouseup");
  start = box!.scrollTop;
  await wait(150);
  send(up, "click");
  expect(moved(start)).toBe(-10);

  dial.holdJumpOnly = false;
  send(up, "mouseover");
  await expect.poll(() => box!.scrollTop).toBe(0);
  send(up, "mouseout");
  expect(dial._scrollInter).toBeUndefined();

  send(up, "mouseover");
  dial.refresh();
  expect(dial._scrollInter).toBeUndefined();
});

test("a dial that hides without items shows when some are added", async () => {
  const dial = show({ items: [], makeObservable: true, hideIfEmpty: true });
  const isShown = () => dial.domNode!.offsetHeight > 0;
  const isEnabled = () => dial.upArrowNode!.classList.contains("enabled");
  expect([isShown(), isEnabled()]).toEqual([false, false]);
  dial.add(rows(4));
  expect([isShown(), isEnabled()]).toEqual([true, true]);
  await settled(dial, 0, 3);
  dial.set("visible", false);
  dial.refresh();
  expect(isShown()).toBe(false);
});

test("a dial that was rendered while it was hidden has its middle when it shows", async () => {
  const dial = show({ visible: false, selectedIndex: 5 });
  await atRest(dial);
  dial.set("visible", true);
  await settled(dial, 5);
});
