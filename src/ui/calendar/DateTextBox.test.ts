import { beforeEach, expect, test, vi } from "vitest";
import { useLocale } from "../../core/locale/locales.fixture";
import { mouse } from "../../widgets/dnd/mouse.fixture";
import { EditorStepper } from "../steppers/EditorStepper";
import { NumStepperContentProvider } from "../steppers/NumStepperContentProvider";
import { DateTextBox } from "./DateTextBox";
import { readDynamicDate } from "./dynamicDate";

let box: DateTextBox;
function show(props: object = {}): DateTextBox {
  box = new DateTextBox(props);
  box.render();
  document.body.append(box.domNode!);
  box.iconNode.style.cssText = "width:20px;height:20px";
  return box;
}
const pressIcon = () => mouse.clickOn(box.iconNode);
const cal = () => box.calendar.cal;
const pressDay = (day: number) =>
  cal().processEvent([...cal().dayView.querySelectorAll('[m="0"]')].find((cell) => cell.textContent === `${day}`));

beforeEach(() => void vi.useFakeTimers({ now: new Date(2026, 2, 7, 10), toFake: ["Date"] }));

test("a day in the calendar fills the box and closes the calendar; the icon opens and closes it", async () => {
  const changed = vi.fn();
  show({ value: "3/10/2026", min: "3/2/2026" }).attachEventListener("valueChange", undefined, changed);
  await pressIcon();
  expect([box.calendar.visible, cal().browseMonth, cal().getSelectedDatesAsString()]).toEqual([true, 3, ["3/10/2026"]]);
  expect(changed).not.toHaveBeenCalled();
  await pressIcon();
  expect([box.calendar.visible, box.value]).toEqual([false, "3/10/2026"]);
  await pressIcon();
  pressDay(1);
  expect(box.calendar.visible).toBe(true);
  pressDay(12);
  expect([box.value, box.inputNode!.value, box.calendar.visible]).toEqual(["3/12/2026", "3/12/2026", false]);
  expect(changed).toHaveBeenCalledTimes(1);
  await pressIcon();
  pressDay(12);
  expect([box.value, box.calendar.visible]).toEqual(["3/12/2026", false]);
});

test.each([
  ["English", "9:05:00 PM", "12:05:00 AM"],
  ["Danish", "21.05.00", "00.05.00"],
] as const)("times wait for OK in %s", async (language, before, after) => {
  useLocale(language);
  show({ dtp: 15, value: before });
  await pressIcon();
  cal().switchViewTo("hour");
  cal().processEvent(cal().hourView.querySelector('[h="0"]'));
  expect(box.value).toBe(before);
  cal().children.at(-1).onclick();
  expect([box.value, box.calendar.visible]).toEqual([after, false]);
  useLocale("English");
});

test("lists grow, and an empty box shows its default", async () => {
  show({ isList: true, value: "1/2/2026", defaultDate: "5/1/2026" });
  await pressIcon();
  pressDay(5);
  expect(box.value).toMatch(/^1\/2\/2026[;,]1\/5\/2026$/);
  box.set("value", "");
  await pressIcon();
  expect([cal().browseMonth, box.value]).toEqual([5, ""]);
});

test("a dynamic date can be changed whenever its calendar opens, and follows the day", async () => {
  show({ showAdvanced: true, dynDateValue: "isDyn::3::-7::0", value: "2/28/2026" });
  const open = async () => {
    await pressIcon();
    return [cal().domNode.querySelectorAll(".dateAdjustBox").length, ...cal().getSelectedDatesAsString()];
  };
  expect(await open()).toEqual([2, "2/28/2026"]);
  await pressIcon();
  vi.setSystemTime(new Date(2026, 2, 9, 10));
  expect(await open()).toEqual([2, "3/2/2026"]);
  expect(box.value).toBe("2/28/2026");
  cal().children.at(-1).onclick();
  expect([box.value, readDynamicDate(box.dynDateValue)]).toEqual(["3/2/2026", { days: -7, months: 0 }]);
});

test("near the page's corner the calendar opens to the other side", async () => {
  show({ calendarToBody: true });
  box.domNode!.style.cssText = "position:fixed;right:0;bottom:0;width:60px";
  await pressIcon();
  const { right, bottom, top } = box.calendar.domNode.getBoundingClientRect();
  expect([right <= innerWidth, bottom <= innerHeight, top >= 0]).toEqual([true, true, true]);
});

test("what is typed stays as it is typed, and is written out when it is done", () => {
  show();
  box.inputNode!.focus();
  const type = (text: string) => {
    box.inputNode!.value = text;
    box.preinput();
  };
  for (const text of ["3/7/20", "3/7/202", "3/7/2026"]) type(text);
  expect(box.inputNode!.value).toBe("3/7/2026");
  type("3/7/26");
  box.inputNode!.blur();
  expect(box.value).toBe("3/7/2026");
  // The digits of Japanese and Arabic keyboards.
  const entered = ["３／８／２６", "٣/٩/٢٦"].map((text) => {
    box.inputNode!.focus();
    type(text);
    const typed = box.inputNode!.value;
    box.inputNode!.blur();
    return [typed, box.value];
  });
  expect(entered).toEqual([
    ["３／８／２６", "3/8/2026"],
    ["٣/٩/٢٦", "3/9/2026"],
  ]);
});

test("a stepper of editors takes typed numbers, and gives back its value for others", () => {
  const provider = new NumStepperContentProvider({ item: { min: 0, max: 5000, value: 3 } });
  const stepper = new EditorStepper({ provider });
  stepper.render();
  document.body.append(stepper.domNode!);
  const { textInput } = stepper;
  stepper.processEvent(stepper.nextNode);
  expect(textInput.value).toBe("4");
  textInput.set("value", "1,204");
  textInput.validate();
  expect(provider.getVal()).toBe(1204);
  // A paste brings no key.
  textInput.inputNode!.value = "7";
  textInput.validate();
  expect(provider.getVal()).toBe(7);
  textInput.set("value", "5001");
  textInput.validate();
  expect([provider.getVal(), textInput.value]).toEqual([7, "7"]);
  stepper.destroy();
  expect(provider.destroyed).toBe(true);
});
