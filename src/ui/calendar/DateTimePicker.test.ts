import { expect, test } from "vitest";
import { useLocale } from "../../core/locale/locales.fixture";
import { DateTimePicker, MobileDateTimePicker } from "./DateTimePicker";

const at = (hour: number, min = 5) => ({ date: { year: 2026, month: 1, day: 31 }, time: { hour, min } });

function show(props: object, Made = DateTimePicker): DateTimePicker {
  const picker = new Made(props);
  picker.render();
  document.body.append(picker.domNode!);
  return picker;
}
const step = (picker: any, name: string, sign: "next" | "prev") => {
  const stepper = picker[`${name}Stepper`];
  stepper.processEvent(stepper[`${sign}Node`]);
};

test("a step of the month changes the day that it hasn't, and the button tells the date", () => {
  const picker = show({ value: at(0), min: { date: { year: 2026, month: 1, day: 30 } } });
  expect([picker.hourStepper!.textNode.textContent, picker.meridiemNode.textContent]).toEqual(["12", "AM"]);
  expect(picker.getTime()).toEqual({ hour: 0, min: 5 });
  step(picker, "month", "next");
  expect([picker.dayStepper!.textNode.textContent, picker.dateToggle!.domNode!.textContent]).toEqual([
    "28",
    "2/28/2026",
  ]);
  step(picker, "min", "next");
  expect(picker.minStepper!.textNode.textContent).toBe("06");
  expect(picker.getDateTimeString()).toBe("2/28/2026 12:06:00 AM");
  picker.toTimeView();
  expect([picker.viewNode.className, picker.timeToggle!.selected, picker.dateToggle!.selected]).toEqual([
    "timeView",
    true,
    false,
  ]);
  picker.destroy();
});

test.each([
  ["a time alone", { dtp: 15, value: at(12) }, [null, { hour: 12, min: 5 }], "12:05:00 PM"],
  ["a date alone", { dtp: 14, value: at(12) }, [{ year: 2026, month: 1, day: 31 }, null], "1/31/2026"],
  [
    "the last second of a day",
    { value: { ...at(23), time: { hour: 23, min: 59, sec: 59 } } },
    [at(0).date, { hour: 23, min: 59, sec: 59 }],
    "1/31/2026 11:59:59 PM",
  ],
  ["nothing so far", { min: at(0) }, [at(0).date, { hour: 0, min: 0 }], "1/31/2026 12:00:00 AM"],
  ["24 hours", { dtp: 15, value: at(23), is24HourMode: true }, [null, { hour: 23, min: 5 }], "11:05:00 PM"],
])("a picker for %s", (_, props, parts, text) => {
  const picker = show({ ...props, hideSwitchers: true });
  expect([
    [picker.getDate(), picker.getTime()],
    picker.getDateTimeString(),
    picker.switcherNode.children.length,
  ]).toEqual([parts, text, 0]);
  picker.destroy();
});

test("a tap turns the morning into the afternoon, and minutes go in their steps", () => {
  const picker = show({ dtp: 15, minuteInterval: 15 }, MobileDateTimePicker) as MobileDateTimePicker;
  step(picker, "min", "prev");
  picker.touchTap({ target: picker.meridiemNode } as any);
  expect(picker.timeToggle!.domNode!.textContent).toBe("12:45:00 PM");
  picker.destroy();
});

test.each([
  ["English", "month day year hour min meridiem", "2"],
  ["German", "day month year hour min", "14"],
  ["Japanese", "year month day hour min", "14"],
] as const)("the steppers stand and count as people write in %s", (language, order, hour) => {
  useLocale(language);
  const picker = show({ value: at(14) });
  const places = [...picker.viewNode.children].filter((node) => (node as HTMLElement).style.display !== "none");
  expect([
    places.map(({ className }) => className.replace("stepNode ", "")).join(" "),
    picker.hourStepper!.textNode.textContent,
    picker.getTime()!.hour,
  ]).toEqual([order, hour, 14]);
  picker.destroy();
  useLocale("English");
});
