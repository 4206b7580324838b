import "../../../../css/android/all.css";
import "../../../widgets/touch/touchScreen.fixture";
import { beforeEach, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { zorvquib } from "../../../core/root";
import { page } from "../../../host/page";
import { middleOf } from "../../../widgets/show.fixture";
import { finger, wait } from "../../../widgets/touch/fingers.fixture";
import { MobileCheckBoxDIC } from "./CheckBoxDIC";
import { DateTimePickerDIC } from "./DateTimePickerDIC";
import { CELL } from "./DICFactory";
import { MobileRatingDIC } from "./RatingDIC";
import { StepperDIC } from "./StepperDIC";
import { MobileToggleDIC } from "./ToggleDIC";

beforeEach(() => {
  page.zorvApp = { isTouchApp: () => true, isMobile: true } as any;
  document.body.innerHTML = `<table style="margin:60px"><tr><td style="width:240px;height:60px"></td></tr></table>`;
});

test.for([
  [
    "a switch",
    MobileCheckBoxDIC,
    { t: 2, stl: 0, vls: [{ v: "0" }, { v: "1" }] },
    "0",
    ".checkBox-androidMobile-button",
  ],
  ["stars", MobileRatingDIC, { t: 10, stl: 0, ipt: 1, vls: [1, 2, 3, 4].map((v) => ({ v })) }, 1, "[idx='0']"],
] as const)("a finger that the platform takes away leaves %s alone", async ([, Control, dic, value, handle]) => {
  const openerNode = document.querySelector("td")!;
  const control: any = new (Control as any)({ dic, value, openerNode, openerType: CELL, showByDefault: true });
  control.render();
  const look = () => control.domNode.querySelectorAll(".on, .less_equal").length;
  const before = look();
  const drag = async () => {
    const [x, y] = middleOf(control.domNode.querySelector(handle));
    await finger.press(x, y);
    for (const by of [30, 60, 90]) await finger.move(x + by, y);
    await expect.poll(look).toBeGreaterThan(before);
  };
  await drag();
  await finger.cancel();
  await expect.poll(() => [look(), control.value]).toEqual([before, value]);
  await drag();
  await finger.lift();
  expect(control.value).not.toBe(value);
});

test("a quick slide rates where the finger lifts, or up to the star that it has passed", async () => {
  const openerNode = document.querySelector("td")!;
  const dic = { t: 10, stl: 0, ipt: 1, vls: [1, 2, 3, 4].map((v) => ({ v })) };
  const control = new MobileRatingDIC({ dic, value: 1, openerNode, openerType: CELL, showByDefault: true });
  control.render();
  const places = control.itemNodes.map((node) => middleOf(node));
  const slide = async (from: number, to: number) => {
    const y = places[0]![1];
    await finger.press(from, y);
    for (const share of [0.4, 0.7, 1]) await finger.move(from + (to - from) * share, y);
    await finger.lift();
    return control.value;
  };
  const [first, , third, last] = places.map(([x]) => x) as [number, number, number, number];
  expect([await slide(first, third), await slide(third, last + 60), await slide(last, first)]).toEqual([3, 4, 1]);
});

test("a finger on plus or minus, close to the number, doesn't go into the number", async () => {
  const openerNode = document.querySelector("td")!;
  const control = new StepperDIC({
    dic: { t: 12, min: 7 },
    value: 7,
    openerNode,
    openerType: CELL,
    showByDefault: true,
  });
  control.render();
  const [minus, plus] = [control.hBox.minus, control.hBox.plus].map(({ domNode }) => domNode!.getBoundingClientRect());
  const y = middleOf(control.domNode!)[1];
  // There is nothing to take away.
  await finger.tap(minus!.right - 4, y);
  await finger.tap(plus!.left + 4, y);
  await expect.poll(() => control.numericValue).toBe(8);
  expect(document.activeElement).not.toBe(control.inputNode);
});

test.for([
  ["plus", StepperDIC, { t: 12 }, 7, ".plus", "8"],
  ["AM", DateTimePickerDIC, { t: 6, dt: 15 }, "7:05:00 AM", ".meridiem", "7:05:00 PM"],
] as const)(
  "a press on %s that is too long for a tap counts once",
  async ([, Control, dic, value, button, expected]) => {
    const control: any = new (Control as any)({ dic, value });
    control.render();
    document.body.append(control.domNode);
    vi.useFakeTimers();
    await finger.press(...middleOf(control.domNode.querySelector(button)));
    await finger.lift(0, 450);
    vi.useRealTimers();
    const read = () => `${control.getCurValue?.() ?? control.numericValue}`;
    await expect.poll(read).toBe(expected);
  },
);

test("an open keyboard stays when people count or tick elsewhere, and one that they have closed stays closed", async () => {
  document.body.innerHTML = `<table><tr>${"<td style='width:240px;height:60px'></td>".repeat(4)}</tr></table>`;
  const cells = document.querySelectorAll("td");
  const put = (Control: any, dic: object, at: number) => {
    const made = new Control({ dic, value: 7, openerNode: cells[at], openerType: CELL, showByDefault: true });
    made.render();
    return made;
  };
  const [typed, counted] = [put(StepperDIC, { t: 12 }, 0), put(StepperDIC, { t: 12 }, 1)];
  const box = put(MobileCheckBoxDIC, { t: 2, stl: 1, vls: [{ v: 7 }, { v: 8 }] }, 2);
  const picture = "data:image/svg+xml,<svg xmlns='http://www.w3.org/2000/svg' width='40' height='40'/>";
  const toggle = put(MobileToggleDIC, { t: 7, vls: [7, 8].map((v) => ({ v, n: picture })) }, 3);
  const tap = (node: HTMLElement) => finger.tap(...middleOf(node));
  await tap(typed.inputNode);
  await expect.poll(() => document.activeElement).toBe(typed.inputNode);
  const height = vi.spyOn(window, "innerHeight", "get").mockReturnValue(innerHeight / 2);
  for (const control of [box, toggle]) {
    await tap(control.domNode);
    await expect.poll(() => control.value).toBe(8);
    await wait(50);
    expect(document.activeElement).toBe(typed.inputNode);
  }
  await tap(counted.hBox.plus.domNode);
  await expect.poll(() => counted.numericValue).toBe(8);
  await wait(50);
  expect(document.activeElement).toBe(counted.inputNode);
  zorvquib.alert = vi.fn();
  await userEvent.keyboard("{Backspace}");
  // Who presses beside a number leaves the one that they were in.
  const keeps = (node: Element) =>
    !node.dispatchEvent(new MouseEvent("mousedown", { bubbles: true, cancelable: true }));
  expect([typed.hBox.plus.domNode, typed.inputNode.closest("td")].map(keeps)).toEqual([true, false]);
  height.mockRestore();
  await tap(typed.hBox.plus.domNode);
  await expect.poll(() => typed.numericValue).toBe(8);
  await expect.poll(() => document.activeElement).toBe(document.body);
  // What was counted stays, though the number was taken away after it.
  expect(counted.value).toBe(8);
});
