/*
 * Drives a calendar as a user would: it is built, rendered and attached to the document, cells of
 * the pane on view are handed to its processEvent, and then the value, labels and marked cells are
 * read back. The clock stands at 10:00 on 7 March 2026 before each test, so whatever depends on
 * today has a fixed answer. Dynamic dates are checked both through the calendar's controls and
 * through the functions that read and resolve their text. Presses act on the current view, so
 * their order within a test matters.
 */
import { beforeEach, expect, test, vi } from "vitest";
import "../inputs/BareCheckBox";
import "../pulldowns/Pulldown";
import "../steppers/EditorStepper";
import { Calendar } from "./Calendar";
import { weeksOf } from "./days";
import { readDynamicDate, resolveDynamicDate } from "./dynamicDate";
import { MobileCalendar } from "./MobileCalendar";

const calendars: Calendar[] = [];
/**
 * The props come after the default duration and can replace it; Made lets the same steps build a
 * subclass, as the test for the finger does.
 */
function show(props: object = {}, Made = Calendar): Calendar {
  const calendar = new Made({ duration: 1, ...props });
  calendar.render();
  document.body.append(calendar.domNode!);
  calendars.push(calendar);
  return calendar;
}
/** Presses the cell with that text in the pane on view. */
function press(calendar: Calendar, text: string | number, keys: object = {}, attribute = "") {
  // The view's name picks the pane, "day" giving dayView, so a test must switch views before it
  // presses a cell there.
  const pane = (calendar as any)[`${calendar.currentView}View`] as HTMLElement;
  // The attribute is a selector suffix. Without it the first cell with the text wins, which may
  // belong to the month before; "[m='1']" keeps only days of the next month.
  const cells = [...pane.querySelectorAll(`td > div${attribute}`)];
  calendar.processEvent(cells.find((cell) => cell.textContent === `${text}`)!, keys);
}
/**
 * The cells come in document order, so the result doesn't depend on the order of the presses.
 */
const marked = (calendar: Calendar) =>
  [...calendar.dayView.querySelectorAll(".selected")].map((cell) => cell.textContent).join(" ");

// Months count from 0 in this constructor, so 2 is March. Timers are faked as well: postponed work
// waits until a test runs it.
beforeEach(() => void vi.useFakeTimers({ now: new Date(2026, 2, 7, 10) }));

// The columns after the title are month, year, first weekday (1 for Sunday), leading days and
// length. 1 March 2026 is a Sunday: weeks from Sunday give (0 - 1 + 8) % 7 = 0 leading days, weeks
// from Monday (0 - 2 + 8) % 7 = 6.
test.each([
  ["a Sunday that begins the week", 3, 2026, 1, 0, 31],
  ["a Sunday that ends it", 3, 2026, 2, 6, 31],
  ["February of a leap year", 2, 2028, 1, 2, 29],
  ["a month around the change of the clocks", 10, 2026, 1, 4, 31],
])("six weeks show %s", (_, month, year, first, before, length) => {
  const days = weeksOf(month, year, first);
  expect([days.filter(({ m }) => m < 0).length, days.filter(({ m }) => m === 0).length, days.length]).toEqual([
    before,
    length,
    42,
  ]);
});

test("a press chooses a day, and one of the next month turns the page", () => {
  const onselect = vi.fn();
  const calendar = show({ value: "12/5/2026", onselect });
  expect([calendar.monthLabel.textContent, calendar.yearLabel.textContent, marked(calendar)]).toEqual([
    "Dec",
    "2026",
    "5",
  ]);
  press(calendar, 9);
  expect([calendar.value, marked(calendar)]).toEqual(["12/9/2026", "9"]);
  // December's grid has a 2 of its own that comes earlier, so the attribute is needed to reach 2
  // January.
  press(calendar, 2, {}, "[m='1']");
  expect([calendar.value, calendar.monthLabel.textContent, calendar.yearLabel.textContent]).toEqual([
    "1/2/2027",
    "Jan",
    "2027",
  ]);
  expect(onselect).toHaveBeenCalledTimes(2);
  // A second press on the chosen day takes the choice back; with forceNonEmptySelection, set
  // below, it stays.
  press(calendar, 2);
  expect(calendar.value).toBe("");
  calendar.forceNonEmptySelection = true;
  press(calendar, 3);
  press(calendar, 3);
  expect(calendar.value).toBe("1/3/2027");
});

test("several days are chosen with the keys held", () => {
  const calendar = show({ value: "3/10/2026", isMultiSelect: true, min: "3/3/2026", max: "3/12/2026" });
  press(calendar, 12, { ctrlKey: true });
  expect(marked(calendar)).toBe("10 12");
  press(calendar, 10, { ctrlKey: true });
  expect([calendar.value, marked(calendar)]).toEqual(["3/12/2026", "12"]);
  // The range runs from the last chosen day, 12, back to 9. The value stays at 12, the end it
  // began from.
  press(calendar, 9, { shiftKey: true });
  expect([calendar.value, marked(calendar)]).toEqual(["3/12/2026", "9 10 11 12"]);
  expect(calendar.getSelectedDatesAsString("yyyy")).toEqual(["2026", "2026", "2026", "2026"]);
  // 20 lies after max, so the press changes nothing.
  press(calendar, 20);
  expect(marked(calendar)).toBe("9 10 11 12");
});

test("panes lead to each other, and the arrows turn their pages", () => {
  const calendar = show({ value: "3/7/2026 9:05:00 PM", dtp: 16 });
  expect(calendar.timePart.textContent).toBe("9:05:00 PM");
  calendar.processEvent(calendar.yearLabel);
  // A page holds 25 years, 2015 to 2039, so one step on begins at 2040. Turning pages leaves
  // browseYear alone until a year is pressed.
  expect([calendar.currentView, calendar.yearRangStart]).toEqual(["year", 2015]);
  calendar.increase();
  expect([calendar.yearRangStart, calendar.browseYear]).toEqual([2040, 2026]);
  press(calendar, 2044);
  calendar.processEvent(calendar.monthLabel);
  press(calendar, "Feb");
  expect([calendar.currentView, calendar.browseYear, calendar.browseMonth]).toEqual(["day", 2044, 2]);
  // Choosing a year and a month only moves the view; the value waits for a day or a time.
  expect(calendar.value).toBe("3/7/2026 9:05:00 PM");
  calendar.processEvent(calendar.hourLabel);
  // Stepping back from the hours wraps round to the seconds, and stepping forward returns to the
  // hours.
  calendar.decrease();
  expect(calendar.currentView).toBe("second");
  calendar.increase();
  // 12 in the half with h 0 is midnight, hour 0. The date stays 7 March 2026 although February
  // 2044 was browsed.
  press(calendar, 12, {}, "[h='0']");
  expect(calendar.value).toBe("3/7/2026 12:05:00 AM");
  // Only after the postponed work has run must a single pane be left in the body.
  vi.runAllTimers();
  expect(calendar.bodyContainer.children).toHaveLength(1);
});

// Today is 7 March, so a min of 10 March or a max of 1 March moves the start to that limit.
test.each([
  ["nothing", {}, "3/7/2026"],
  ["a time alone", { value: "10:05:00 AM", dtp: 16 }, "3/7/2026 10:05:00 AM"],
  ["the first day allowed", { min: "3/10/2026" }, "3/10/2026"],
  ["the last day allowed", { max: "3/1/2026" }, "3/1/2026"],
  ["today, where limits don't bind", { min: "3/10/2026", canSelectDisabledDate: true }, "3/7/2026"],
])("a calendar begins on %s", (_, props, expected) => {
  expect(show(props).value).toBe(expected);
});

test("a dynamic date is read, follows its offsets, and ends with a press on OK", () => {
  // Base 3 is today, then -2 days and 1 month: 7 March becomes 7 April, then 5 April.
  const dynDateValue = "isDyn::3::-2::1::0::0::0::0::4/5/2026::0::0::0";
  const onValueUpdate = vi.fn();
  const calendar = show({ showAdvanced: true, dynDateValue, value: "4/5/2026", changeValueOnOK: true, onValueUpdate });
  expect(calendar.isAdvanced).toBe(true);
  // While the date is dynamic, a press on a day is ignored.
  press(calendar, 20);
  expect(calendar.value).toBe("4/5/2026");
  // The control takes the number without its sign. The offset was before today, so 3 is read back
  // as -3 and gives 4 April.
  calendar.advancedValues!.set("daysToAdjust", 3);
  expect(calendar.value).toBe("4/4/2026");
  const ok = calendar.children!.at(-1)!;
  ok.onclick();
  expect(readDynamicDate(calendar.dynDateValue)).toEqual({ days: -3, months: 1 });
  calendar.toggleDynamicDate();
  expect([calendar.isAdvanced, calendar.wasAdvanced]).toEqual([false, true]);
  press(calendar, 20);
  calendar.children!.at(-1)!.onclick();
  expect([calendar.value, calendar.dynDateValue, calendar.changeValueOnOK]).toEqual(["4/20/2026", null, true]);
  // One month after 31 January would be 31 February; 2027 has 28 days there, so the date runs on
  // to 3 March.
  vi.setSystemTime(new Date(2027, 0, 31));
  expect(resolveDynamicDate({ days: 0, months: 1 })).toEqual({ day: 3, month: 3, year: 2027 });
});

test.each([{ changeValueOnOK: true }, { closeOnValueChange: true }])(
  "a dynamic date that is changed back is the old one: %o",
  (props) => {
    const calendar = show({ showAdvanced: true, dynDateValue: "isDyn::3::2::0", value: "3/9/2026", ...props });
    // Moves the date to 10 March and back to 9 March, where it began.
    for (const days of [3, 2]) calendar.advancedValues!.set("daysToAdjust", days);
    expect([calendar.value, marked(calendar)]).toEqual(["3/9/2026", "9"]);
    calendar.children!.at(-1)!.onclick();
    expect([calendar.value, readDynamicDate(calendar.dynDateValue).days]).toEqual(["3/9/2026", 2]);
  },
);

test("the controls of a dynamic date stay while they are used, and come once", () => {
  const calendar: any = show({ showAdvanced: true, value: "4/5/2026" });
  calendar.checkLabel.checkbox.domNode.click();
  // Taken before the controls are used, to compare with the box found afterwards.
  const { daysAdjustBox } = calendar.advancedPanel;
  const [pulldown, stepper] = daysAdjustBox.children;
  stepper.provider.next();
  pulldown.set("selectedIndex", 1);
  expect(readDynamicDate(calendar.dynDateValue)).toEqual({ days: -1, months: 0 });
  expect([calendar.advancedPanel.daysAdjustBox, calendar.domNode.querySelectorAll(".dateAdjustBox").length]).toEqual([
    daysAdjustBox,
    2,
  ]);
  // The text stops after the days, so the months read as 0. The stepper is looked up afresh below,
  // as a value set from outside may replace the boxes.
  calendar.set("dynDateValue", "isDyn::3::5");
  expect(calendar.domNode.querySelectorAll(".dateAdjustBox")).toHaveLength(2);
  expect(calendar.advancedPanel.daysAdjustBox.children[1].provider.curVal).toBe(5);
});

test("the calendar for a finger knows no times, and its arrows take taps", () => {
  const calendar = show({ value: "3/7/2026" }, MobileCalendar);
  expect(calendar.monthLabel.textContent).toBe("March");
  calendar.switchViewTo("hour");
  expect(calendar.currentView).toBe("day");
  // A tap is given as a point, so the button needs a size; 5 pixels from its corner lies inside
  // the 20.
  calendar.increaseButton.style.cssText = "width:20px;height:20px";
  const { left: clientX, top: clientY } = calendar.increaseButton.getBoundingClientRect();
  (calendar as MobileCalendar).touchTap({ clientX: clientX + 5, clientY: clientY + 5 } as any);
  expect(calendar.monthLabel.textContent).toBe("April");
});
