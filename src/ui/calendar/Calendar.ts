/**
 * Chooses a date, several dates, or a date with its time. One pane shows at a time (days, months, years, hours, minutes or
 * seconds) and gives way to the next with a slide.
 */
import { mix, scriptClass } from "../../core/classes";
import { type DateInfo, date, readWhen, type TimeInfo } from "../../core/locale/date";
import { locales } from "../../core/locale/locales";
import type { DomEvent, MarkupMethods } from "../../widgets/_HasMarkup";
import { Container } from "../../widgets/Container";
import { css } from "../../widgets/css";
import { dom } from "../../widgets/dom";
import { AnimateProp } from "../../widgets/fx";
import { _TapsClick } from "../../widgets/mixins/_TapsClick";
import { slot } from "../../widgets/slot";
import { Widget } from "../../widgets/Widget";
import { _HasDynamicDate } from "./_HasDynamicDate";
import { type Day, daySide, daysBetween, formatDay, isSameDay, today, weeksOf } from "./days";
import {
  dayViewHTML,
  hourViewHTML,
  minuteViewHTML,
  monthViewHTML,
  secondViewHTML,
  type View,
  yearViewHTML,
} from "./panes";

export type Direction = "left" | "right" | "up" | "down";

/** The data types that the calendar writes. */
const DATE = 14;

const CLASS = "zorvquib-Calendar";
const VIEWS: readonly View[] = ["day", "month", "year", "hour", "minute", "second"];
const two = (number: number) => String(number).padStart(2, "0");
/** Where an arrow of the time panes leads. */
const NEXT_TIME = { hour: "minute", minute: "second", second: "hour" } as const;
const PREVIOUS_TIME = { hour: "second", minute: "hour", second: "minute" } as const;

@scriptClass("zorvquib.Calendar")
export class Calendar extends mix(Container, _TapsClick, _HasDynamicDate) {
  /** The month (from 1) and the year on view. */
  browseMonth!: number;
  browseYear!: number;
  /** The first year of the pane of years. */
  yearRangStart!: number;
  yearViewSize = 5;
  /** In the order of their selection; the last one gives the value. */
  selectedDates: Day[] = null!;
  isMultiSelect = false;
  forceNonEmptySelection = false;
  /** Dates outside the limits may be chosen all the same. */
  canSelectDisabledDate = false;
  /** Date texts. */
  min: string | null = null;
  max: string | null = null;
  override value: string | null | undefined = "";
  /** 14 writes a date, 15 and 16 a date with its time. */
  override dtp = DATE;
  override timeVal: Required<Pick<TimeInfo, "hour" | "min" | "sec">> = null!;
  currentView: View = "day";
  supportedViews: Partial<Record<View, boolean>> = Object.fromEntries(VIEWS.map((view) => [view, true]));
  /** Which way the panes slide, from one to the other. */
  sDirMatrix: Record<View, Partial<Record<View, Direction>>> = {
    day: { month: "down", year: "down", hour: "up", minute: "up", second: "up" },
    month: { day: "up", year: "left", hour: "up", minute: "up", second: "up" },
    year: { day: "up", month: "right", hour: "up", minute: "up", second: "up" },
    hour: { day: "down", month: "down", year: "down", minute: "left", second: "left" },
    minute: { day: "down", month: "down", year: "down", hour: "right", second: "left" },
    second: { day: "down", month: "down", year: "down", hour: "right", minute: "right" },
  };
  /** Milliseconds of a slide. */
  duration = 600;
  /** The weekday of the first column, 1 for Sunday. */
  firstDayOfWeek = 1;
  hilightToday = false;
  showCurMonthDatesOnly = false;
  selectedColor = "";
  selectedCssStyle?: string;
  timeDelimiter = ":";
  cssPrefix = "";
  cssTextDay = "";
  cssTextMonth = "";
  cssTextYear = "";
  cssTextWeekDay = "";
  cssTextHeader = "";
  cssTextMonthYearLabel = "";
  cssTextBody = "";
  /** Only OK writes the value. */
  override changeValueOnOK = false;
  /** Showing a value never writes one: the popup around would close. */
  closeOnValueChange?: boolean;
  /** The text that the calendar wrote last by itself. */
  override lastValue?: string;

  monthLabel!: HTMLElement;
  yearLabel!: HTMLElement;
  decreaseButton!: HTMLElement;
  increaseButton!: HTMLElement;
  bodyContainer!: HTMLElement;
  declare dayView: HTMLElement;
  declare monthView: HTMLElement;
  declare yearView: HTMLElement;
  declare hourView: HTMLElement;
  declare minuteView: HTMLElement;
  declare secondView: HTMLElement;
  timePart!: HTMLElement;
  hourLabel!: HTMLElement;
  minuteLabel!: HTMLElement;
  secondLabel!: HTMLElement;
  AMPMLabel!: HTMLElement;
  advancedNode!: HTMLElement;
  override buttonsNode!: HTMLElement;
  /** The slide that is under way. */
  _slide: AnimateProp[] = [];

  /** For owners: after every day that was pressed. */
  onselect?(event: { value: Day[] }): void;
  /** For owners: after every value that was written. */
  onValueUpdate?(): void;

  override markupString =
    `<div id="{@id}" class="{@cssPrefix} ${CLASS} {@cssClass}" style="{@cssText}" zorvAttach:mousedown,mouseup,mouseover,mouseout,click>` +
    `<div class="${CLASS}-header" style="{@cssTextHeader}"><div class="${CLASS}-decrease"></div><div class="${CLASS}-increase"></div>` +
    `<div class="${CLASS}-title"><span class="${CLASS}-monthLabel" style="{@cssTextMonthYearLabel}"></span>` +
    `<span class="${CLASS}-yearLabel" style="{@cssTextMonthYearLabel}"></span></div></div>` +
    `<div class="${CLASS}-body" style="{@cssTextBody}"><div class="${CLASS}-dayView"></div></div>` +
    `<div class="${CLASS}-timePart"><span class="${CLASS}-hourLabel">00</span><span class="${CLASS}-timeDelimiter">{@en@timeDelimiter}</span>` +
    `<span class="${CLASS}-minuteLabel">00</span><span class="${CLASS}-timeDelimiter">{@en@timeDelimiter}</span>` +
    `<span class="${CLASS}-secondLabel">00</span><span class="${CLASS}-AMPMLabel">AM</span></div>` +
    `<div class="${CLASS}-advanced"></div><div class="${CLASS}-buttons cf"></div></div>`;
  override markupSlots: Record<string, (this: any) => any> = {
    monthLabel: slot(`.${CLASS}-monthLabel`),
    yearLabel: slot(`.${CLASS}-yearLabel`),
    decreaseButton: slot(`.${CLASS}-decrease`),
    increaseButton: slot(`.${CLASS}-increase`),
    bodyContainer: slot(`.${CLASS}-body`),
    ...Object.fromEntries(VIEWS.map((view) => [`${view}View`, slot(`.${CLASS}-dayView`)])),
    timePart: slot(`.${CLASS}-timePart`),
    hourLabel: slot(`.${CLASS}-hourLabel`),
    minuteLabel: slot(`.${CLASS}-minuteLabel`),
    secondLabel: slot(`.${CLASS}-secondLabel`),
    AMPMLabel: slot(`.${CLASS}-AMPMLabel`),
    advancedNode: slot(`.${CLASS}-advanced`),
    buttonsNode: slot(`.${CLASS}-buttons`),
  };
  override markupMethods: MarkupMethods = {
    onvisibleChange: Widget.visibleMarkupMethod,
    onenabledChange: Widget.enabledMarkupMethod,
    onbrowseMonthChange(this: Calendar) {
      this.monthLabel.textContent = this.browseMonth ? this.monthNames(this.browseMonth - 1) : "";
    },
    onbrowseYearChange(this: Calendar) {
      this.yearLabel.textContent = `${this.browseYear ?? ""}`;
    },
    ondtpChange(this: Calendar) {
      this.timePart.style.display = this.dtp === 15 || this.dtp === 16 ? "" : "none";
    },
    onshowAdvancedChange(this: Calendar) {
      this.advancedNode.style.display = this.showAdvanced ? "" : "none";
      this.showButtons();
    },
    onchangeValueOnOKChange(this: Calendar) {
      this.showButtons();
    },
  };

  /** Short month names by index from 0, and short day names, Sunday first. */
  monthNames(index: number): string {
    return locales.datetime.MONTHNAME_SHORT![index] ?? "";
  }
  dayNames(index: number): string {
    return locales.datetime.dayShortNames![index] ?? "";
  }

  /** Before the bindings bring a value. */
  override postApplyProperties(): void {
    super.postApplyProperties?.();
    this.duration = Math.max(this.duration, 1);
    this.selectedDates ??= [];
    this.timeVal ??= { hour: 0, min: 0, sec: 0 };
  }

  override preBuildRendering(): boolean | void {
    this.currentView = "day";
    this.buildChildren();
    return super.preBuildRendering();
  }

  override afterRender(): void {
    super.afterRender();
    this.updateSelectedDate();
  }

  override unrender(keepDom?: boolean): void {
    for (const effect of this._slide) effect.pause();
    this._slide = [];
    this.lastValue = undefined;
    super.unrender(keepDom);
  }

  // Presses

  _onmousedown(event: DomEvent): boolean | void {
    const target = event.getTarget();
    if (!this.isArrow(target)) this.processEvent(target, event);
    return true;
  }

  _onmouseup(event: DomEvent): boolean | void {
    if (event.ctrlKey || event.shiftKey) dom.clearBrowserHighlights(event.hWin);
    this.pressArrow(event.getTarget());
  }

  /** A mouse has been heard already; a tap of a touch app arrives here alone. */
  _onclick(event: DomEvent): boolean | void {
    if (event.name !== "touchend") return;
    const target = event.getTarget();
    if (this.isArrow(target)) this.pressArrow(target);
    else this.processEvent(target, event);
  }

  isArrow(target: Element): boolean {
    return target === this.decreaseButton || target === this.increaseButton;
  }

  pressArrow(target: Element): void {
    if (!this.isArrow(target) || target.classList.contains("disabled")) return;
    if (target === this.decreaseButton) this.decrease();
    else this.increase();
  }

  /** What a press on that element means. */
  processEvent(target: Element, event?: Partial<DomEvent>): boolean {
    const labels: [HTMLElement, View][] = [
      [this.monthLabel, "month"],
      [this.hourLabel, "hour"],
      [this.AMPMLabel, "hour"],
      [this.minuteLabel, "minute"],
      [this.secondLabel, "second"],
    ];
    const view = labels.find(([label]) => label === target)?.[1];
    if (view) {
      if (view !== this.currentView) this.switchViewTo(view);
      return true;
    }
    if (target === this.yearLabel) {
      if (this.currentView === "year") this.switchViewTo("day");
      else {
        this.adjustYearStart();
        this.switchViewTo("year");
      }
      return true;
    }
    if (!this.bodyContainer.contains(target)) return true;
    const cell = target.nodeName === "TD" ? target.firstElementChild : target;
    const number = Number.parseInt(cell?.textContent ?? "", 10);
    const mark = (name: string) => Number.parseInt(cell?.getAttribute(name) ?? "", 10);
    if (cell) this.pressCell(cell, number, mark, event);
    return true;
  }

  private pressCell(
    cell: Element,
    number: number,
    mark: (name: string) => number,
    event: Partial<DomEvent> | undefined,
  ): void {
    const is = (kind: string) => cell.classList.contains(`${CLASS}-${kind}`);
    const { timeVal } = this;
    if (is("month")) {
      this.set("browseMonth", mark("m") + 1);
      this.switchViewTo("day");
    } else if (is("year")) {
      this.set("browseYear", number);
      this.switchViewTo("day");
    } else if (is("hour")) this.takeTime({ ...timeVal, hour: (number % 12) + 12 * mark("h") });
    else if (is("minute")) this.takeTime({ ...timeVal, min: number });
    else if (is("second")) this.takeTime({ ...timeVal, sec: number });
    else if (!Number.isNaN(number) && !Number.isNaN(mark("m"))) this.pressDay(number, mark("m"), event);
  }

  private takeTime(time: Calendar["timeVal"]): void {
    this.timeVal = time;
    this.updateTimePart();
    this.switchViewTo("day");
    if (!this.changeValueOnOK) this.updateValue();
  }

  private pressDay(day: number, m: number, event: Partial<DomEvent> = {}): void {
    const { browseMonth, browseYear, canSelectDisabledDate } = this;
    const { y: year, m: month } =
      m === 0
        ? { y: browseYear, m: browseMonth }
        : m > 0
          ? date.getNextMonth(browseYear, browseMonth)
          : date.getPreMonth(browseYear, browseMonth);
    const isAllowed = canSelectDisabledDate || !this.isDateDisabled(day, month, year);
    if (!isAllowed || this.isAdvanced || event.e?.button === 2) return;
    this.changeSelection(
      { day, month, year },
      this.isMultiSelect && event.ctrlKey,
      this.isMultiSelect && event.shiftKey,
    );
    this.showSelection();
    this.raiseEvent({ name: "select", value: this.selectedDates });
    if (m > 0) this.increase();
    else if (m < 0) this.decrease();
    if (!this.changeValueOnOK) this.updateValue();
    else this.endDynamicDate();
  }

  private changeSelection(pressed: Day, withCtrl: boolean | undefined, withShift: boolean | undefined): void {
    const before = this.selectedDates;
    const others = before.filter((day) => !isSameDay(day, pressed));
    const isFound = others.length < before.length;
    const { forceNonEmptySelection } = this;
    if (withShift) {
      const anchor = before.at(-1);
      const range = anchor ? daysBetween(pressed, anchor) : [];
      this.selectedDates = range.filter(
        ({ day, month, year }) => this.canSelectDisabledDate || !this.isDateDisabled(day, month, year),
      );
    } else if (withCtrl) {
      if (!isFound) this.selectedDates = [...before, pressed];
      else if (others.length || !forceNonEmptySelection) this.selectedDates = others;
    } else this.selectedDates = before.length > 1 || !isFound || forceNonEmptySelection ? [pressed] : [];
  }

  /** Whether the date lies outside the limits. */
  isDateDisabled(day: number, month: number, year: number): boolean {
    return daySide({ day, month, year }, this.min, this.max) !== 0;
  }

  // Panes

  dayViewHTML(): string {
    return dayViewHTML(this);
  }
  monthViewHTML(): string {
    return monthViewHTML(this);
  }
  yearViewHTML(): string {
    return yearViewHTML(this);
  }
  hourViewHTML(): string {
    return hourViewHTML(this);
  }
  minuteViewHTML(): string {
    return minuteViewHTML(this);
  }
  secondViewHTML(): string {
    return secondViewHTML(this);
  }

  private paneOf(view: View): HTMLElement {
    return this[`${view}View`];
  }

  /** Builds the content of the pane in place. */
  updateView(view: View): void {
    const pane = this.paneOf(view);
    if (pane) this.fillPane(pane, view);
  }

  private fillPane(pane: HTMLElement, view: View): void {
    this.decreaseButton.className = `${CLASS}-decrease`;
    this.increaseButton.className = `${CLASS}-increase`;
    pane.innerHTML = this[`${view}ViewHTML`]();
    css.toggleClass(pane, "ddSelected", this.isAdvanced);
    if (view === "day") this.showSelection(pane);
  }

  /** Marks the selected days of the month on view. */
  private showSelection(pane = this.dayView): void {
    const { browseMonth, browseYear, firstDayOfWeek, selectedDates, selectedCssStyle, selectedColor } = this;
    const cells = pane.querySelectorAll<HTMLElement>("[m]");
    for (const [index, day] of weeksOf(browseMonth, browseYear, firstDayOfWeek).entries()) {
      const cell = cells[index];
      if (day.m || !cell) continue;
      const isSelected = selectedDates.some((selected) => isSameDay(selected, day));
      css.toggleClass(cell, ["selected", selectedCssStyle ?? ""], isSelected);
      if (!selectedColor) continue;
      for (const node of [cell, cell.parentElement!]) node.style.backgroundColor = isSelected ? selectedColor : "";
    }
  }

  /** Slides another pane in, or the same one for another month, year or block of years. */
  switchViewTo(view: View, direction = this.sDirMatrix[this.currentView][view] ?? "left"): void {
    if (!this.supportedViews[view]) return;
    const old = this.paneOf(this.currentView);
    const pane = document.createElement("div");
    pane.className = `${CLASS}-${view}View`;
    this[`${view}View`] = pane;
    this.currentView = view;
    this.fillPane(pane, view);
    // An earlier slide that still runs ends at once.
    for (const effect of this._slide) {
      effect.pause();
      effect.onEnd?.();
    }
    const isAcross = direction === "left" || direction === "right";
    const distance =
      (isAcross ? old.offsetWidth : old.offsetHeight) * (direction === "left" || direction === "up" ? 1 : -1);
    const move = (target: HTMLElement, start: number, stop: number, onEnd?: () => void) =>
      new AnimateProp({
        target,
        duration: this.duration,
        interval: this.duration / 10,
        props: { [isAcross ? "left" : "top"]: { start, stop, suffix: "px" } },
        onEnd,
      });
    this._slide = [move(pane, distance, 0), move(old, 0, -distance, () => old.remove())];
    this.bodyContainer.append(pane);
    for (const effect of this._slide) effect.play();
  }

  decrease(): void {
    this.page(-1);
  }

  increase(): void {
    this.page(1);
  }

  private page(step: 1 | -1): void {
    const { currentView, browseYear, browseMonth } = this;
    let view: View = currentView;
    if (currentView === "day") {
      const { y, m } = (step > 0 ? date.getNextMonth : date.getPreMonth)(browseYear, browseMonth);
      this.set("browseYear", y);
      this.set("browseMonth", m);
    } else if (currentView === "month") this.set("browseYear", browseYear + step);
    else if (currentView === "year") this.yearRangStart += step * this.yearViewSize ** 2;
    else view = (step > 0 ? NEXT_TIME : PREVIOUS_TIME)[currentView];
    this.switchViewTo(view, step > 0 ? "left" : "right");
  }

  /** Puts the year on view into the third row of the pane of years. */
  adjustYearStart(): void {
    this.yearRangStart = this.browseYear - 10 - (this.browseYear % 5);
  }

  updateTimePart(): void {
    if (!this.hourLabel) return;
    const { hour, min, sec } = this.timeVal;
    const { AM_NAME = "AM", PM_NAME = "PM" } = locales.datetime;
    this.hourLabel.textContent = `${hour % 12 || 12}`;
    this.minuteLabel.textContent = two(min);
    this.secondLabel.textContent = two(sec);
    this.AMPMLabel.textContent = ` ${hour < 12 ? AM_NAME : PM_NAME}`;
  }

  // The value

  /** One text for each selected date, in the order of their selection. */
  getSelectedDatesAsString(format?: string): string[] {
    return this.selectedDates.map((day) => formatDay(day, format));
  }

  /** Shows the value; with `clear` the selection begins anew. */
  updateSelectedDate(clear?: boolean): void {
    this.restoreAfterDynamicDate();
    const given = this.value ? readWhen(this.value, this.dtp) : null;
    if (given?.time) {
      const { hour = 0, min = 0, sec = 0 } = given.time;
      this.timeVal = { hour, min, sec };
    }
    if ((given?.date && !this.isMultiSelect) || clear) this.selectedDates = [];
    if (!this.selectedDates.length) {
      this.selectedDates = [this.withinLimits(toDay(given?.date) ?? this.defaultDay() ?? today())];
      this.showDate(this.selectedDates[0]!);
    } else if (!this.value) this.showDate(this.selectedDates[0]!);
  }

  /** The opener's own default, perhaps with its time, when the calendar stands in its popup. */
  private defaultDay(): Day | undefined {
    return toDay(date.parseDateAndOrTime(this.parent?.opener?.defaultDate)?.date);
  }

  private withinLimits(day: Day): Day {
    const { min, max } = this;
    const side = this.canSelectDisabledDate ? 0 : daySide(day, min, max);
    return (side && toDay(date.parseDate(side < 0 ? min : max, true))) || day;
  }

  private showDate({ year, month }: Day): void {
    this.set("browseYear", year);
    this.set("browseMonth", month);
    this.updateTimePart();
    if (!this.hasRendered) return;
    this.updateView(this.currentView);
    if (!this.changeValueOnOK && !this.closeOnValueChange) this.updateValue(this.isAdvanced);
  }

  getTimeString(): string {
    return date.formatDateAndOrTime({ time: this.timeVal });
  }

  /** Writes the selection into the value; `keepDynamic` says whether the dynamic date still holds. */
  updateValue(keepDynamic?: boolean): void {
    const last = this.selectedDates.at(-1);
    const text = last ? date.formatDateAndOrTime({ date: last, time: this.dtp === DATE ? null : this.timeVal }) : "";
    this.lastValue = text;
    this.set("value", text);
    if (this.showAdvanced) this.writeDynamicDate(!!keepDynamic);
    this.onValueUpdate?.();
  }

  // What the properties bring about, beside their markup.

  postvalueChange(): void {
    if (this.value !== this.lastValue || this.lastValue === undefined) this.updateSelectedDate();
  }

  postminChange(): void {
    if (this.hasRendered) this.updateSelectedDate();
  }

  postmaxChange(): void {
    if (this.hasRendered) this.updateSelectedDate();
  }
}

const toDay = (info?: DateInfo | null): Day | undefined =>
  info?.year && info.month && info.day ? { day: info.day, month: info.month, year: info.year } : undefined;
