import { middleOf } from "../../widgets/show.fixture";
import "../../widgets/touch/touchScreen.fixture";
import { beforeEach, expect, test, vi } from "vitest";
import { mouse } from "../../widgets/dnd/mouse.fixture";
import { finger, wait } from "../../widgets/touch/fingers.fixture";
import { DateStepperContentProvider } from "./DateStepperContentProvider";
import { MobileStepper } from "./MobileStepper";
import { NumStepperContentProvider } from "./NumStepperContentProvider";
import { Stepper } from "./Stepper";

const numbers = (item: object, more?: object) => new NumStepperContentProvider({ item, ...more });

test.each([
  ["wraps at the upper limit", { min: 1, max: 12, value: 12 }, "next", 1],
  ["wraps at the lower limit", { min: 1, max: 12, value: 1 }, "prev", 12],
  ["wraps over the size of its steps", { min: 0, max: 59, interval: 5, value: 55 }, "next", 0],
  ["reaches its limit in fractions", { max: 0.3, interval: 0.1, value: 0.2 }, "next", 0.3],
  ["stays where it can't wrap", { max: 3, value: 3 }, "next", 3],
  ["begins at the lower limit", { min: 4 }, "next", 5],
  ["is open without limits", { value: -1 }, "prev", -2],
] as const)("a number %s", (_, item, step, expected) => {
  const provider = numbers({ ...item }, { canLoop: true });
  provider[step]();
  expect(provider.getVal()).toBe(expected);
});

test("a number takes only values within its limits, and tells of each change once", () => {
  const item: any = { min: 0, max: 10 };
  const onTraverse = vi.fn();
  const provider = numbers(item, { onTraverse });
  expect(item.value).toBeUndefined();
  for (const refused of [11, -1, 0, "4", Number.NaN]) provider.setVal(refused);
  expect(onTraverse).not.toHaveBeenCalled();
  provider.setVal(4);
  expect([item.value, provider.renderItemAt(2), onTraverse.mock.calls.length]).toEqual([4, 6, 1]);
});

test("a date stays on the calendar and within its limits", () => {
  const day = (year: number, month: number, day: number) => ({ date: { year, month, day } });
  const shown = ({ curVal }: DateStepperContentProvider) => [
    curVal.getFullYear(),
    curVal.getMonth() + 1,
    curVal.getDate(),
  ];
  const provider = new DateStepperContentProvider({ item: { value: day(2027, 1, 31), max: day(2028, 3, 15) } });
  provider.monthCP.next();
  expect(shown(provider)).toEqual([2027, 2, 28]);
  provider.dayCP.next();
  expect(shown(provider)).toEqual([2027, 2, 1]);
  provider.yearCP.next();
  expect([provider.monthCP.max, provider.dayCP.max]).toEqual([3, 29]);
  provider.dayCP.setVal(29);
  provider.monthCP.next();
  expect([shown(provider), provider.dayCP.max]).toEqual([[2028, 3, 15], 15]);
});

function show<S extends Stepper>(Made: new (props: object) => S, more?: object): S {
  const stepper = new Made({ provider: numbers({ value: 5 }), title: "<month>", ...more });
  stepper.render();
  document.body.append(stepper.domNode!);
  return stepper;
}
beforeEach(() => void vi.useFakeTimers());

test("the mouse steps once, or again and again while it is held, until the stepper goes", async () => {
  const stepper = show(Stepper);
  const { provider, nextNode, prevNode, textNode, titleNode } = stepper;
  expect(titleNode.textContent).toBe("<month>");
  await mouse.click(...middleOf(nextNode));
  await mouse.click(...middleOf(textNode));
  await mouse.click(...middleOf(titleNode));
  expect([provider.getVal(), textNode.textContent]).toEqual([6, "6"]);
  await mouse.press(...middleOf(prevNode));
  vi.advanceTimersByTime(549);
  expect(provider.getVal()).toBe(6);
  vi.advanceTimersByTime(151);
  expect(provider.getVal()).toBe(2);
  await mouse.release(...middleOf(prevNode));
  expect(provider.getVal()).toBe(1);
  vi.advanceTimersByTime(1000);
  expect(provider.getVal()).toBe(1);

  await mouse.press(...middleOf(prevNode));
  vi.advanceTimersByTime(600);
  const reached = provider.getVal();
  stepper.unrender();
  vi.advanceTimersByTime(1000);
  expect(provider.getVal()).toBe(reached);
  await mouse.release(0, 0);
  stepper.destroy();
});

test("a finger steps with a tap, and goes on while it is held", async () => {
  vi.useRealTimers();
  const stepper = show(MobileStepper);
  const { provider, nextNode } = stepper;
  await finger.press(...middleOf(nextNode));
  expect(nextNode.classList.contains("glow")).toBe(true);
  await finger.lift();
  expect([provider.getVal(), nextNode.classList.contains("glow")]).toEqual([6, false]);
  await finger.press(...middleOf(nextNode));
  await expect.poll(() => provider.getVal()).toBeGreaterThan(7);
  await finger.lift();
  const reached = provider.getVal();
  await wait(150);
  expect(provider.getVal()).toBe(reached);
  stepper.destroy();
});
