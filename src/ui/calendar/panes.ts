/** The markup of the calendar's panes: days, months, years, hours, minutes and seconds. */
import type { TimeInfo } from "../../core/locale/date";
import { locales } from "../../core/locale/locales";
import { string } from "../../core/util/string";
import { daySide, isSameDay, today, weeksOf } from "./days";

export type View = "day" | "month" | "year" | "hour" | "minute" | "second";

/** What the panes read of the calendar. */
export interface CalendarState {
  browseMonth: number;
  browseYear: number;
  /**
   * The first year on the page, which shows yearViewSize squared years: from 2015 with size 5, up
   * to 2039.
   */
  yearRangStart: number;
  yearViewSize: number;
  /**
   * Hours run from 0 to 23; the hour pane splits them into halves.
   */
  timeVal: Required<Pick<TimeInfo, "hour" | "min" | "sec">>;
  min: string | null;
  max: string | null;
  firstDayOfWeek: number;
  hilightToday: boolean;
  showCurMonthDatesOnly: boolean;
  cssTextDay: string;
  cssTextMonth: string;
  cssTextYear: string;
  cssTextWeekDay: string;
  /**
   * Both name functions count from 0, unlike browseMonth and firstDayOfWeek, which count from 1.
   */
  monthNames(index: number): string;
  dayNames(index: number): string;
}

const NAMES = { [-1]: "pre", 0: "cur", 1: "next" } as const;

/**
 * Only the style is encoded here. The rows go in as markup, so callers must encode the text in
 * them first.
 */
const table = (rows: string, cssText = "") =>
  `<table border="0" cellpadding="0" cellspacing="0" style="${string.encodeXMLAttribute(cssText)}"><tbody>${rows}</tbody></table>`;

/** Rows of that many cells. */
function grid(cells: string[], columns: number): string {
  let rows = "";
  for (let at = 0; at < cells.length; at += columns) rows += `<tr>${cells.slice(at, at + columns).join("")}</tr>`;
  return rows;
}

const count = (length: number): number[] => Array.from({ length }, (_, index) => index);

/**
 * Text goes in unencoded, and attributes must begin with a space, since they follow the closing
 * quote of the class.
 */
const cell = (kind: string, text: string | number, isSelected: boolean, attributes = "") =>
  `<td><div class="zorvquib-Calendar-${kind}${isSelected ? " selected" : ""}"${attributes}>${text}</div></td>`;

/** The days of the month on view, with those around that fill its weeks. The calendar marks the selected ones. */
export function dayViewHTML(calendar: CalendarState): string {
  const { browseMonth, browseYear, firstDayOfWeek } = calendar;
  const current = today();
  // With 2 for Monday the first column reads name 1 and the last (1 + 6) % 7 = 0, Sunday, in step
  // with the columns of weeksOf.
  const names = count(7).map((column) => calendar.dayNames((firstDayOfWeek - 1 + column) % 7));
  const days = weeksOf(browseMonth, browseYear, firstDayOfWeek).map((day) => {
    const isHidden = day.m !== 0 && calendar.showCurMonthDatesOnly;
    const classes = [`zorvquib-Calendar-day-${NAMES[day.m]}`];
    // Either side of the limits counts: daySide gives -1 or 1 there, and 0 for a day allowed.
    if (daySide(day, calendar.min, calendar.max)) classes.push("disabled");
    const mark = isSameDay(day, current) ? ` class="${calendar.hilightToday ? "hilightToday" : "today"}"` : "";
    // Hidden cells keep their place, so the month's own days stay below their weekdays.
    const look = isHidden ? ` style="visibility:hidden"` : "";
    // The number alone is ambiguous, as a grid can show two 2s; m tells which month a cell belongs
    // to.
    return `<td${mark}${look}><div class="${classes.join(" ")}" m="${day.m}">${day.day}</div></td>`;
  });
  const head = names.map((name) => `<td>${string.toMarkup(name)}</td>`).join("");
  const headStyle = string.encodeXMLAttribute(calendar.cssTextWeekDay);
  return table(
    `<tr class="zorvquib-Calendar-thead" style="${headStyle}">${head}</tr>${grid(days, 7)}`,
    calendar.cssTextDay,
  );
}

export function monthViewHTML(calendar: CalendarState): string {
  // The attribute m counts from 0 here: February has m 1 and is selected when browseMonth is 2.
  const cells = count(12).map((month) =>
    cell("month", string.toMarkup(calendar.monthNames(month)), month + 1 === calendar.browseMonth, ` m="${month}"`),
  );
  return table(grid(cells, 3), calendar.cssTextMonth);
}

export function yearViewHTML({ yearRangStart, yearViewSize, browseYear, cssTextYear }: CalendarState): string {
  // When browseYear lies outside this page, no cell is selected.
  const years = count(yearViewSize ** 2).map((index) => yearRangStart + index);
  return table(
    grid(
      years.map((year) => cell("year", year, year === browseYear)),
      yearViewSize,
    ),
    cssTextYear,
  );
}

export function hourViewHTML({ timeVal }: CalendarState): string {
  const { AM_NAME = "AM", PM_NAME = "PM" } = locales.datetime;
  const half = (name: string, h: 0 | 1) => {
    // Hour 0 of each half is shown as 12, and h tells the halves apart: 21 is the 9 with h 1, as 9
    // + 12 * 1 = 21.
    const hours = count(12).map((hour) => cell("hour", hour || 12, timeVal.hour === hour + 12 * h, ` h="${h}"`));
    const title = `<tr><td colspan="6" class="zorvquib-Calendar-hourTitle">${string.toMarkup(name)}</td></tr>`;
    return title + grid(hours, 6);
  };
  return table(half(AM_NAME, 0) + half(PM_NAME, 1));
}

/**
 * Six rows of ten, from 0 to 59, without leading zeros.
 */
const sixty = (kind: string, chosen: number) =>
  table(
    grid(
      count(60).map((number) => cell(kind, number, number === chosen)),
      10,
    ),
  );

export const minuteViewHTML = ({ timeVal }: CalendarState): string => sixty("minute", timeVal.min);
export const secondViewHTML = ({ timeVal }: CalendarState): string => sixty("second", timeVal.sec);
