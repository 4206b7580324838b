/** The months of a year in a column that scrolls. The one in the middle has the focus; taps choose days. */

import { mix, type Props, scriptClass } from "../../../core/classes";
import { date } from "../../../core/locale/date";
import { desc } from "../../../core/locale/descriptors";
import { Obj } from "../../../core/Obj";
import { page } from "../../../host/page";
import { css } from "../../../widgets/css";
import type { Point } from "../../../widgets/dom";
import { slot } from "../../../widgets/slot";
import { _HasTouchScroller, type ScrollerConfig } from "../../../widgets/touch/_HasTouchScroller";
import { _TouchGestures, type Touch } from "../../../widgets/touch/_TouchGestures";
import type { TouchScroller } from "../../../widgets/touch/TouchScroller";
import { Widget } from "../../../widgets/Widget";
import { type Day, formatDay, isSameDay } from "../days";
import type { CalendarMarkupBuilder } from "./CalendarMarkupBuilder";

/** A chosen day with its text, and its element while its year shows. */
export interface ChosenDay extends Day {
  n: string;
  node?: Element;
}

/** The month and year that have the focus. */
interface Current extends Obj {
  m: number;
  y: number;
}

interface MonthPlace {
  node: HTMLElement;
  /** The scroll position that has the month in the middle. */
  top: number;
  height: number;
}

/** Milliseconds. */
const GLIDE = 200;
const BASE = "zorvquib-CalendarMV";

export const toChosenDay = ({ day, month, year }: Day): ChosenDay => ({
  day,
  month,
  year,
  n: formatDay({ day, month, year }),
});

@scriptClass("zorvquib.android.ui.CalendarMonthView")
export class CalendarMonthView extends mix(Widget, _TouchGestures, _HasTouchScroller) {
  initialYear!: number;
  initialMonth!: number;
  multiSelect = true;
  selected: ChosenDay[] = null!;
  /** Records between which days can be chosen. */
  range?: { start?: Partial<Day>; end?: Partial<Day> };
  markupBuilder!: CalendarMarkupBuilder;
  current!: Current;
  /** By month, from 1. */
  MONTH_CACHE: MonthPlace[] = [];
  override scrollerConfig: ScrollerConfig = {
    bounces: false,
    showScrollbars: false,
    showIndicators: false,
    hScroll: false,
    vScroll: true,
  };
  headerNode!: HTMLElement;
  contentNode!: HTMLElement;
  override markupString =
    `<div id="{@id}" class="zorvquib-Calendar-MonthView {@cssClass}" style="{@cssText}">` +
    `<div class="${BASE}-Header"></div><div class="${BASE}-Content"><div></div></div></div>`;
  override markupSlots: Record<string, (this: any) => any> = {
    headerNode: slot(0),
    contentNode: slot(-1, 0),
  };

  override init(props?: Props): void {
    super.init(props);
    if (typeof this.initialYear !== "number" || typeof this.initialMonth !== "number")
      throw new Error(desc(96, "Error"));
    this.selected ??= [];
    this.current = this.addDisposable(new Obj({ m: this.initialMonth, y: this.initialYear })) as Current;
    this.current.attachEventListener("yChange", this.id, "showYear");
  }

  override initScroller(scroller: TouchScroller): void {
    super.initScroller(scroller);
    scroller.attachEventListener("scrollDone", this.id, "onscrollDone");
  }

  override afterRender(): void {
    super.afterRender();
    this.headerNode.innerHTML = this.markupBuilder.getHeaderHTML();
    this.showYear(undefined, this.initialMonth);
  }

  /** The month in the middle stays there. */
  _onheightChange(): void {
    // What is around it gets the height only after it.
    if (this.domNode) this.domNode.style.height = this.height!;
    this.showYear(undefined, this.current.m);
  }

  override updateScrollerConfig(): ScrollerConfig {
    const config = super.updateScrollerConfig();
    const months = this.MONTH_CACHE.filter(Boolean);
    config.scrollEl = this.contentNode;
    config.origin ??= { x: 0, y: 0 };
    config.offset = months.length ? { y: { start: months[0]!.top, end: months.at(-1)!.top } } : undefined;
    return config;
  }

  /** Writes the months of the current year, and brings one of them to the middle. */
  showYear(_event?: unknown, month?: number): void {
    if (!this.hasRendered) return;
    const { y } = this.current;
    this.contentNode.innerHTML = this.markupBuilder.getContentHTML({ m: 0, y }, { m: 11, y }, { incl: false });
    const shown = this.contentNode.parentElement!.clientHeight;
    this.MONTH_CACHE = [];
    for (const node of this.contentNode.querySelectorAll<HTMLElement>(`.${BASE}-Container`)) {
      const height = node.offsetHeight;
      this.MONTH_CACHE[Number(node.getAttribute("m"))] = { node, height, top: node.offsetTop - (shown - height) / 2 };
    }
    this.MONTH_CACHE.forEach(({ node }, month) => {
      for (const cell of node.querySelectorAll("[d]")) {
        if (this.isDisabled({ day: Number(cell.getAttribute("d")), month, year: y })) css.addClass(cell, "disabled");
      }
    });
    this.scrollerConfig.origin = undefined;
    this.updateScroller();
    this.focusMonth(month ?? this.selected.find(({ year }) => year === y)?.month ?? 1, 0);
    this.selectItems();
  }

  /** Marks a month and brings it to the middle. */
  focusMonth(month: number, duration = GLIDE): void {
    const place = this.MONTH_CACHE[month];
    if (!place) return;
    css.removeClass(this.MONTH_CACHE[this.current.m]?.node, "selectedMonth");
    css.addClass(place.node, "selectedMonth");
    this.current.m = month;
    this._scroller?.scrollTo(0, place.top, duration);
    const app = page.zorvApp;
    if (!(app?.isTablet?.() && app.isLandscape())) this.headerNode.innerHTML = this.markupBuilder.getHeaderHTML();
  }

  /** The month whose place is nearest to where a scroll has ended; none beyond the first and the last. */
  onscrollDone({ y }: Point): void {
    const places = this.MONTH_CACHE;
    for (let month = 1; month < 12; month++) {
      const [above, below] = [places[month]!.top, places[month + 1]!.top];
      if (y < above || y > below) continue;
      const nearest = y - above <= below - y ? month : month + 1;
      if (nearest !== this.current.m || y !== places[nearest]!.top) this.focusMonth(nearest);
      return;
    }
  }

  override touchTap({ target }: Touch): void {
    const block = target.closest?.(`.${BASE}-Container`);
    if (!block || !this.domNode!.contains(block)) return;
    const month = Number(block.getAttribute("m"));
    const day = Number.parseInt(target.getAttribute("d") ?? "", 10);
    if (day) this.toggle({ day, month, year: Number(block.getAttribute("y")) }, target);
    this.focusMonth(month);
  }

  private isDisabled(day: Day): boolean {
    const { start, end } = this.range ?? {};
    return (!!start?.year && date.compareDate(day, start) < 0) || (!!end?.year && date.compareDate(day, end) > 0);
  }

  private toggle(day: Day, node: Element): void {
    if (this.isDisabled(day)) return;
    const others = this.selected.filter((chosen) => !isSameDay(chosen, day));
    const isChosen = others.length < this.selected.length;
    if (!this.multiSelect) this.unselectItems();
    const kept = this.multiSelect ? others : [];
    this.selected = isChosen ? kept : [...kept, { ...toChosenDay(day), node }];
    css.toggleClass(node, "selected", !isChosen);
    this.raiseEvent({ name: "selectionChanged", items: this.selected });
  }

  /** Shows on the days of the current year that they are chosen. */
  selectItems(days: readonly Day[] = this.selected): void {
    for (const day of days) css.addClass(this.nodeOf(day), "selected");
  }

  unselectItems(days: readonly Day[] = this.selected): void {
    for (const day of days) css.removeClass(this.nodeOf(day), "selected");
  }

  private nodeOf({ day, month, year }: Day): Element | null {
    if (year !== this.current.y) return null;
    return this.MONTH_CACHE[month]?.node.querySelector(`[d="${day}"]`) ?? null;
  }
}
