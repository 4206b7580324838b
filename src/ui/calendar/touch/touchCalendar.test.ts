import "../../../widgets/touch/touchScreen.fixture";
import { afterEach, expect, test } from "vitest";
import { MobileCheckList } from "../../lists/MobileCheckList";
import { CalendarMarkupBuilder, LargeCalendarMarkupBuilder } from "./CalendarMarkupBuilder";
import { TouchCalendar } from "./TouchCalendar";

const builder = new LargeCalendarMarkupBuilder();
const target = () => new MobileCheckList({ multiSelect: true });
const march = (day: number) => ({ year: 2026, month: 3, day, n: `3/${day}/2026` });
let calendar: TouchCalendar;

function show(props: object): TouchCalendar {
  calendar = new TouchCalendar({ markupBuilder: builder, target: target(), isMultiSelect: true, ...props });
  calendar.target.render();
  calendar.cssText = "width:600px";
  calendar.render();
  document.body.append(calendar.domNode!, calendar.target.domNode!);
  // Only now has the strip a width.
  calendar.yearWidget.refresh();
  return calendar;
}
const dayNode = (day: number) => calendar.monthWidget.MONTH_CACHE[3]!.node.querySelector(`[d="${day}"]`)!;
const tap = (day: number) => calendar.monthWidget.touchTap({ target: dayNode(day) } as any);
const isMarked = (day: number) => dayNode(day).classList.contains("selected");
const style = document.createElement("style");
style.textContent = `.zorvquib-CalendarYearList > div { width: max-content; white-space: nowrap } .zorvquib-CalendarYearList .item { display: inline-block; width: 100px }`;
document.head.append(style);

afterEach(() => {
  const { target } = calendar;
  calendar.destroy();
  target.destroy();
});

test.each([
  ["four weeks", 1, 2026, {}, 28, 28],
  ["as many weeks as it touches", 2, 2026, {}, 35, 31],
  ["six weeks when they are asked for", 1, 2026, { showAddlWeek: true }, 42, 28],
])("a month has %s", (_, month, year, options, cells, days) => {
  const node = document.createElement("div");
  node.innerHTML = new CalendarMarkupBuilder().getSingleMonthHelper(month, year, options);
  expect([node.children.length - 1, node.querySelectorAll("[d]").length]).toEqual([cells, days]);
  calendar = show({});
});

test("days, marks and the list of dates stay in step", () => {
  show({ selectedDates: [march(7), march(9)], max: march(20) });
  expect([calendar.getSelectedDates(), isMarked(7)]).toEqual([["3/7/2026", "3/9/2026"], true]);
  tap(12);
  tap(7);
  tap(21);
  expect([calendar.getSelectedDates(), isMarked(7), isMarked(12)]).toEqual([["3/9/2026", "3/12/2026"], false, true]);
  calendar.target.removeSelect(0);
  expect([calendar.getSelectedDates(), isMarked(9)]).toEqual([["3/12/2026"], false]);
  tap(14);
  expect(calendar.getSelectedDates()).toEqual(["3/12/2026", "3/14/2026"]);
  calendar.monthWidget.current.set("y", 2025);
  calendar.monthWidget.current.set("y", 2026);
  expect([isMarked(12), calendar.monthWidget.current.m]).toEqual([true, 3]);
});

test("a calendar that ended before today begins at its end", () => {
  const { monthWidget, yearWidget } = show({ max: { year: 2019, month: 5, day: 2 } });
  expect([yearWidget.items[yearWidget.selectedIndex].n, monthWidget.current.m]).toEqual([2019, 5]);
});

test("the strip of years goes on at both ends without a gap", async () => {
  const { yearWidget } = show({ selectedDates: [march(7)] });
  const shown = () => yearWidget.items.map(({ n }) => n);
  expect(yearWidget.items[yearWidget.selectedIndex].n).toBe(2026);
  const last = shown().at(-1)!;
  let first = last + 50 - 69;
  for (const [edge, selected] of [
    [2, 17],
    [1, 50],
    [1, 50],
  ] as const) {
    if (edge === 1) first -= 50;
    yearWidget._onincFetch({ edge } as any);
    await expect.poll(() => shown()[0]).toBe(first);
    expect([yearWidget.items.length, yearWidget.selectedIndex]).toEqual([70, selected]);
  }
  const years = shown();
  expect(years).toEqual(years.map((_, n) => years[0]! + n));
});

test.each([
  ["first", { min: march(1) }, 2],
  ["last", { max: march(1) }, 1],
])("with a %s day the strip goes on at its other end, from the year that people are at", async (_, limits, edge) => {
  const { yearWidget } = show(limits);
  const before = yearWidget.items;
  const at = edge === 1 ? 0 : before.length - 1;
  yearWidget.singleSelect(at);
  yearWidget._onincFetch({ edge } as any);
  await expect.poll(() => yearWidget.items.length).toBe(before.length + 50);
  expect(yearWidget.items.slice(edge === 1 ? 50 : 0).slice(0, before.length)).toMatchObject(
    before.map(({ n }) => ({ n })),
  );
  expect(yearWidget.selectedItem.n).toBe(before[at].n);
});

test("a strip without limits shows a chosen day beyond its years", () => {
  for (const year of [1950, 2100]) {
    const { yearWidget } = show({ selectedDates: [{ ...march(7), year }] });
    expect(yearWidget.selectedItem.n).toBe(year);
  }
});
