/** Years above months, for one date or several. A check list mirrors what is chosen, and lets people take it back. */

import { configure, mix, type Props, scriptClass } from "../../../core/classes";
import { date } from "../../../core/locale/date";
import { desc } from "../../../core/locale/descriptors";
import type { ObjEvent } from "../../../core/Obj";
import { _HasLayout } from "../../../widgets/_HasLayout";
import { Container } from "../../../widgets/Container";
import { slot } from "../../../widgets/slot";
import { _TouchGestures } from "../../../widgets/touch/_TouchGestures";
import { indexOf, type SelectionEvent } from "../../lists/_ListSelections";
import type { MobileCheckList } from "../../lists/MobileCheckList";
import { type Day, today } from "../days";
import type { CalendarMarkupBuilder } from "./CalendarMarkupBuilder";
import { CalendarMonthView, type ChosenDay, toChosenDay } from "./CalendarMonthView";
import { CalendarYearList } from "./CalendarYearList";

const isDated = (day?: Partial<Day>): day is Day => typeof day?.year === "number" && typeof day.month === "number";

@scriptClass("zorvquib.android.ui.Calendar")
export class TouchCalendar extends mix(Container, _TouchGestures, _HasLayout) {
  min: Partial<Day> = null!;
  max: Partial<Day> = null!;
  /** Each with its text as `n`. */
  selectedDates: ChosenDay[] = null!;
  isMultiSelect = false;
  markupBuilder!: CalendarMarkupBuilder;
  /** The list that mirrors the selection; its dialog's first button empties it. */
  target!: MobileCheckList;
  yearWidget!: CalendarYearList;
  monthWidget!: CalendarMonthView;
  yearNode!: HTMLElement;
  monthNode!: HTMLElement;
  override cssDisplay = "";
  /** The list changes because the calendar did. */
  _isSyncing = false;
  override markupString =
    `<div id="{@id}" class="zorvquib-android-Calendar {@cssClass}" style="{@cssText}"><div class="zorvquib-Calendar-Year"></div>` +
    `<div class="zorvquib-Calendar-Sep"></div><div class="zorvquib-Calendar-Month"></div></div>`;
  override markupSlots: Record<string, (this: any) => any> = {
    yearNode: slot(0),
    monthNode: slot(-1),
  };

  override init(props?: Props): void {
    super.init(props);
    this.min ??= {};
    this.max ??= {};
    this.selectedDates ??= [];
    const { month, year } = this.firstDay();
    this.addChildren([
      configure(CalendarYearList, {
        alias: "yearWidget",
        slot: "yearNode",
        initialYear: year,
        start: this.min.year,
        end: this.max.year,
      }),
      configure(CalendarMonthView, {
        alias: "monthWidget",
        slot: "monthNode",
        initialYear: year,
        initialMonth: month,
        multiSelect: this.isMultiSelect,
        selected: this.selectedDates.map((day) => ({ ...day })),
        range: { start: this.min, end: this.max },
        markupBuilder: this.markupBuilder,
      }),
    ]);
    this.yearWidget.attachEventListener("yearChanged", this.id, ({ value }: ObjEvent) =>
      this.monthWidget.current.set("y", value),
    );
    this.monthWidget.attachEventListener("selectionChanged", this.id, ({ items }: ObjEvent) =>
      this.syncListItemsWithSelections(items),
    );
  }

  override afterRender(): void {
    super.afterRender();
    this.syncListItemsWithSelections(this.monthWidget.selected);
    this.target.attachEventListener("selectionChange", this.id, "onListChange");
  }

  /** Where the calendar begins, always within its limits. */
  private firstDay(): Day {
    const { max, min, selectedDates } = this;
    const begin = [selectedDates[0], min].find(isDated);
    if (begin) return begin;
    const now = today();
    return isDated(max) && date.compareDate(max, now) < 0 ? max : now;
  }

  /** The texts of the chosen dates, in the list's order. */
  getSelectedDates(): string[] {
    return this.target.getSelectedItems().map(({ n }: ChosenDay) => n);
  }

  /** Makes the list show exactly these dates, all checked. */
  syncListItemsWithSelections(items: readonly ChosenDay[]): void {
    const { target } = this;
    const { glow } = target;
    this._isSyncing = true;
    target.glow = false;
    try {
      target.set("items", items.map(toChosenDay));
      target.select([...items.keys()]);
      target.refresh();
    } finally {
      target.glow = glow;
      this._isSyncing = false;
    }
    this.updateListDialog();
  }

  /** Somebody checked or unchecked dates in the list. */
  onListChange({ added = [], removed = [] }: SelectionEvent): void {
    if (this._isSyncing) return;
    const { items } = this.target;
    const { monthWidget } = this;
    const daysOf = (entries: typeof added) => entries.map((entry) => items[indexOf(entry)]).filter(Boolean);
    if (added.length) monthWidget.selectItems(daysOf(added));
    else monthWidget.unselectItems(items.length ? daysOf(removed) : undefined);
    monthWidget.selected = this.target.getSelectedItems();
    this.updateListDialog();
  }

  private updateListDialog(): void {
    const dialog = this.target.parent;
    const isEmpty = !this.target.getSelectedItems().length;
    dialog?.btnHbox?.children[0]?.set("text", isEmpty ? desc(221, "Cancel") : desc(2827, "Clear"));
    dialog?.resizeDialog?.();
  }
}
