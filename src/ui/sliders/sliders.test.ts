import { middleOf } from "../../widgets/show.fixture";
import "../../widgets/touch/touchScreen.fixture";
import "../../widgets/Tooltip";
import { expect, test, vi } from "vitest";
import { mouse } from "../../widgets/dnd/mouse.fixture";
import { finger } from "../../widgets/touch/fingers.fixture";
import { MobileSlider } from "./MobileSlider";
import { Slider } from "./Slider";
import { SliderBox } from "./SliderBox";
import { stepIndex } from "./scale";

const items = (count: number) => Array.from({ length: count }, (_, n) => ({ n: `Item ${n}`, v: `${n * 10}` }));

test("a step is found in spite of the noise of floating numbers", () => {
  for (let step = 0; step <= 100; step++) expect(stepIndex(step / 10, 0, 0.1)).toBe(step);
  expect(stepIndex(35, 0, 10)).toBe(3);
});

function place<W extends { render(): boolean; domNode?: HTMLElement }>(widget: W, width = "200px"): W {
  widget.render();
  const { domNode } = widget;
  document.body.append(domNode!);
  Object.assign(domNode!.style, { position: "absolute", left: "40px", top: "60px", width });
  return widget;
}
test("the thumb follows the finger in steps, and the value is taken when the finger leaves", async () => {
  const slider = place(new MobileSlider({ value: 3 }));
  const style = document.body.appendChild(document.createElement("style"));
  style.textContent = ".zorvquib-MobileSlider { height: 20px } .th { width: 20px; height: 20px }";
  slider.thumbLength = 0;
  slider.resize();
  expect(slider.unitLength).toBe(18);
  const [x, y] = middleOf(slider.thumbNode);
  const values: unknown[] = [];
  slider.attachEventListener("valueChange", undefined, ({ value }: any) => values.push(value));
  await finger.press(x, y);
  await finger.move(x + 12, y);
  await finger.move(x + 19, y);
  expect([slider.slidingValue, slider.value]).toEqual(["4.0", 3]);
  await finger.move(x + 500, y);
  await finger.lift();
  expect([slider.value, values]).toEqual(["10.0", ["10.0"]]);
  // Beside the thumb a finger scrolls the page.
  await finger.press(45, y);
  await finger.move(80, y);
  await finger.lift();
  expect(slider.value).toBe("10.0");
  await finger.tap(40 + 10 + 18 * 2, y);
  expect(slider.value).toBe("2.0");
  // A back gesture begins like a drag.
  const [left] = middleOf(slider.thumbNode);
  await finger.press(left, y);
  await finger.move(left + 30, y);
  await finger.move(left + 60, y);
  expect(slider.slidingValue).not.toBe("2.0");
  await finger.cancel();
  expect([slider.slidingValue, slider.value, values.at(-1)]).toEqual(["2.0", "2.0", "2.0"]);
  expect(middleOf(slider.thumbNode)[0]).toBe(left);
  slider.destroy();
  style.remove();
});

test("a hidden slider commits nothing", () => {
  const slider = new MobileSlider({ value: 3 });
  slider.render();
  slider.touchTap({ clientX: 50 } as any);
  expect([slider.value, slider.unitLength]).toEqual([3, 0]);
  slider.destroy();
});

const styles = `.zorvquib-Slider { user-select: none; touch-action: none } .zorvquib-Slider .sd { position: absolute; height: 12px } .zorvquib-Slider .sd > * { position: absolute; height: 12px }
  .t1 { left: -11px; width: 11px } .t2 { left: 0; right: 0 } .t3 { right: -11px; width: 11px }
  .sc1 .sd { width: 0 } .sc1 .t1, .sc1 .t3 { display: none } .sc1 .t2 { left: -6px; width: 12px } .sdc { height: 12px }`;

test("one handle chooses one item, a bar chooses a run and keeps its length", async () => {
  const style = document.body.appendChild(document.createElement("style"));
  style.textContent = styles;
  const onchange = vi.fn();
  const one = place(
    new Slider({ items: items(5), isHoriz: true, width: "211px", selectedIndex: 2, onchange }),
    "211px",
  );
  expect([one.effectiveLength, one.unit, one.containerNode!.style.left]).toEqual([200, 50, "100px"]);
  let [x, y] = middleOf(one.thumbNode);
  await mouse.drag([x, y], [x + 60, y]);
  expect([one.selectedIndex, onchange.mock.calls.length]).toEqual([3, 1]);
  const makeSelection = vi.fn();
  one.makeSelection = makeSelection;
  await mouse.click(...middleOf(one.thumbNode));
  expect(makeSelection).toHaveBeenCalledWith({ selItem: one.thumbNode });
  expect(one.selectedIndex).toBe(3);
  one.destroy();

  const chosen = (slider: Slider) => Object.keys(slider.selectedIndices).map(Number);
  const run = place(
    new Slider({
      items: items(4),
      isHoriz: true,
      multiSelect: true,
      width: "222px",
      selectedIndices: { 1: true, 2: true },
    }),
    "222px",
  );
  expect([run.containerNode!.style.left, run.containerNode!.style.width]).toEqual(["50px", "99px"]);
  [x, y] = middleOf(run.thumbNode);
  await mouse.drag([x, y], [x + 300, y]);
  expect(chosen(run)).toEqual([2, 3]);
  [x, y] = middleOf(run.frontNode);
  await mouse.drag([x, y], [x + 300, y]);
  expect(chosen(run)).toEqual([3]);
  [x, y] = middleOf(run.frontNode);
  await mouse.drag([x, y], [x - 100, y]);
  expect(chosen(run)).toEqual([1, 2, 3]);
  // A touch that the platform takes away ends the drag where it began, and the next press counts.
  [x, y] = middleOf(run.thumbNode);
  await finger.press(x, y);
  for (const by of [-30, -60, -100]) await finger.move(x + by, y);
  await expect.poll(() => run.min).toBe(0);
  await finger.cancel();
  await expect.poll(() => run.dnd.dragging).toBe(false);
  expect(chosen(run)).toEqual([1, 2, 3]);
  run.destroy();
  style.remove();
});

test("every run of a long slider keeps its number of items while it is moved", () => {
  const slider = place(
    new Slider({ items: items(30), isHoriz: true, multiSelect: true, width: "222px", selectedIndices: { 7: true } }),
  );
  slider.dnd.startE = { target: slider.thumbNode, clientX: 0 };
  slider.initDrag(null);
  for (let x = -100; x < 250; x++) {
    slider.ondrag({ clientX: x });
    expect(slider.max - slider.min).toBe(0);
    expect(slider.items[slider.min]).toBeDefined();
  }
  slider.ondrop();
  expect(slider.selectedIndex).toBe(29);
  slider.destroy();
});

test.each([
  ["a number on the scale", { isSequential: true, min: 0, max: 100, interval: 10, value: "35" }, 3, false],
  ["a number beyond it", { isSequential: true, min: 0, max: 100, interval: 10, value: 120 }, 10, true],
  ["a text that is no number", { isSequential: true, min: 0, max: 100, interval: 10, value: "x" }, 0, true],
  ["the value of an item", { value: 20 }, 2, false],
  ["a value without an item", { value: 7 }, 0, true],
])("a slider box begins on %s", (_, props, index, unset) => {
  const box = place(new SliderBox({ items: items(11), ...props }));
  expect([box.sliderBar.selectedIndex, box.unset]).toEqual([index, unset]);
  expect(box.sliderBar.domNode.classList.contains("unset")).toBe(unset);
  box.sliderBar.select(4);
  expect([box.value, box.valuePart.lastElementChild!.textContent, box.unset]).toEqual(["Item 4", "Item 4", false]);
  box.destroy();
});
