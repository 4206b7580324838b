/** A text box for a date, a time or both, with a calendar to choose them from. */

import { configure, mix, type Props, scriptClass } from "../../core/classes";
import { plainPixel } from "../../core/density";
import { DTP } from "../../core/locale/exprCodes";
import { listSeparator } from "../../core/locale/locales";
import type { DomEvent, MarkupMethods } from "../../widgets/_HasMarkup";
import { css } from "../../widgets/css";
import { dom } from "../../widgets/dom";
import { _HasPopup } from "../../widgets/mixins/_HasPopup";
import { _TapsClick } from "../../widgets/mixins/_TapsClick";
import { Popup } from "../../widgets/popup/Popup";
import { slot } from "../../widgets/slot";
import { asNarrow } from "../inputs/TextBox";
import { ValidationTextBox } from "../validation/ValidationTextBox";
import { Calendar } from "./Calendar";

/** Pixels of the box that the icon takes. */
const ICON = 20 * plainPixel();

/** Its properties follow the box's. A press that fills the box closes it, so showing a value must write none. */
const newCalendarPopup = (): Props =>
  configure(Popup, {
    cssClass: "zorvquib-DateTextBox-calendar",
    locksHover: true,
    slot: "popupNode",
    children: [
      configure(
        Calendar,
        { alias: "cal", forceNonEmptySelection: true, closeOnValueChange: true },
        {
          bindings: {
            showAdvanced: "this.parent.opener.showAdvanced",
            dtp: "this.parent.opener.dtp",
            value: "this.parent.opener.value",
            dynDateValue: "this.parent.opener.dynDateValue",
            enabled: "this.parent.opener.enabled",
            min: "this.parent.opener.min",
            max: "this.parent.opener.max",
            canSelectDisabledDate: "this.parent.opener.canSelectDisabledDate",
            changeValueOnOK: "this.parent.opener.writesOnOK",
          },
        },
      ),
    ],
  });

@scriptClass("zorvquib.DateTextBox")
export class DateTextBox extends mix(ValidationTextBox, _HasPopup, _TapsClick) {
  override dtp: number | null = DTP.DATE;
  override isList = false;
  override autoFormat = true;
  override cssDisplay = "inline-block";
  /** What the calendar shows for an empty box. */
  defaultDate: string | null = null;
  canSelectDisabledDate = false;
  showAdvanced = false;
  /** The date that follows the current day, as text; see the calendar. */
  dynDateValue: string | null = null;
  changeValueOnOK = false;
  /** The calendar hangs on the page's body. */
  calendarToBody = false;
  calendarZIndex: number | string = 100;
  /** Set on the calendar at each opening. */
  calConfig: Record<string, unknown> | null = null;
  /** The popup, or its configuration until it opens first. */
  calendar: any = null;
  iconNode!: HTMLElement;
  popupNode!: HTMLElement;
  /** The dynamic date is another one, whatever text it gives. */
  _hasNewDynDate = false;
  override defaultChildSlot = "popupNode";
  override markupString =
    `<div id="{@id}" class="zorvquib-DateTextBox {@cssClass}" style="{@cssText}">` +
    `<input class="zorvquib-TextBox zorvquib-DateTextBox-input" title="{@tooltip}" size="{@size}" maxlength="{@maxLength}"` +
    ` placeholder="{@hint}" zorvAttach:focus,keyup,input,blur><div class="zorvquib-DateTextBox-icon" zorvAttach:click></div>` +
    `<div class="zorvquib-DateTextBox-popup"></div></div>`;
  override markupSlots: Record<string, (this: any) => any> = {
    inputNode: slot(":scope > .zorvquib-DateTextBox-input"),
    iconNode: slot(":scope > .zorvquib-DateTextBox-icon"),
    popupNode: slot(":scope > .zorvquib-DateTextBox-popup"),
  };
  override markupMethods: MarkupMethods = {
    ...ValidationTextBox.prototype.markupMethods,
    oncssClassChange(this: DateTextBox, isFirstPaint) {
      if (!isFirstPaint) this.domNode!.className = `zorvquib-DateTextBox ${this.cssClass}`;
    },
    onwidthChange(this: DateTextBox) {
      const width = Number.parseInt(this.width ?? "", 10);
      if (!width) return;
      this.domNode!.style.width = `${width}px`;
      this.inputNode!.style.width = `${width - ICON}px`;
      this.iconNode.style.left = `${width - ICON + 2}px`;
    },
  };

  /** Dates with times are chosen in several steps. */
  get writesOnOK(): boolean {
    return this.dtp !== DTP.DATE || this.changeValueOnOK;
  }

  override init(props?: Props): void {
    super.init(props);
    this.calendar ??= newCalendarPopup();
  }

  protected override typedText(): string {
    return asNarrow(super.typedText());
  }

  /** A press on the icon opens the calendar, or closes it. */
  _onclick(_event?: DomEvent): void {
    if (!this.enabled) return;
    if (this.calendar.visible && this.calendar.hasRendered) {
      this.closePopup();
      return;
    }
    if (this.calendarToBody && !this.calendar.hasRendered) this.hangOnBody();
    this.openPopup("calendar", { zIndex: this.calendarZIndex, lockIW: this });
    const { cal } = this.calendar;
    for (const name in this.calConfig) cal.set(name, this.calConfig[name]);
    cal.onValueUpdate = () => this.takeFromCalendar();
    cal.updateSelectedDate(true);
  }

  /** The press on the icon closes the calendar itself. */
  onPopupAutoClosed(event: Event, hWin: Window = window): boolean {
    return !dom.contains(this.iconNode, dom.eventTarget(hWin, event), true);
  }

  private takeFromCalendar(): void {
    const { cal } = this.calendar;
    const text = this.dtp === DTP.TIME ? cal.getTimeString() : cal.value;
    if (this.isList && this.value) this.set("value", `${this.value}${listSeparator(this.dtp)}${text}`);
    else {
      this.set("dynDateValue", cal.dynDateValue);
      this.set("value", text);
    }
    this.closePopup();
  }

  override _set_value(name: string, value: any): boolean {
    const hasChanged = super._set_value(name, value);
    if (hasChanged) this.validate();
    const isNewDate = this.showAdvanced && this._hasNewDynDate;
    this._hasNewDynDate = false;
    return hasChanged || isNewDate;
  }

  _set_dynDateValue(_name: string, value: string | null): boolean {
    if (value === this.dynDateValue) return false;
    this.dynDateValue = value;
    this._hasNewDynDate = true;
    return true;
  }

  /** Below the box, or where the window has room. */
  private hangOnBody(): void {
    const box = this;
    const config = this.calendar;
    config.slot = "";
    config.placeholder = document.body.appendChild(document.createElement("div"));
    config.nudge = function (this: Popup) {
      const { x, y } = dom.position(box.popupNode, true);
      const { innerWidth, innerHeight, scrollX, scrollY } = window;
      const node = this.domNode!;
      // Where a phone lies on its side, a finger scrolls it.
      css.toggleClass(node, "zorvquib-sb-show-default", node.scrollHeight >= innerHeight);
      const { offsetWidth: width, offsetHeight: height, style } = node;
      const isTooLow = y + height > scrollY + innerHeight;
      const isTooFarRight = x + width > scrollX + innerWidth;
      style.top = `${Math.max(isTooLow ? y - height : y, 0)}px`;
      style.left = `${Math.max(isTooFarRight ? x - width : x, 0)}px`;
    };
  }

  override unrender(keepDom?: boolean): void {
    if (this.calendar?.hasRendered) {
      if (this.calendar.visible) this.calendar.close();
      this.calendar.unrender();
    }
    super.unrender(keepDom);
  }
}
