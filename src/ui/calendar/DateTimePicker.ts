/** Chooses a date and a time with steppers, one of the two in view at a time. */

import { configure, mix, type Props, scriptClass } from "../../core/classes";
import { type DateInfo, type DateTimeInfo, date, type TimeInfo } from "../../core/locale/date";
import { splitDate, splitTime } from "../../core/locale/dateFormats";
import { desc } from "../../core/locale/descriptors";
import { locales } from "../../core/locale/locales";
import { clone } from "../../core/util/clone";
import type { DomEvent, MarkupMethods } from "../../widgets/_HasMarkup";
import { Container } from "../../widgets/Container";
import { css } from "../../widgets/css";
import { slot } from "../../widgets/slot";
import { _TouchGestures, type Touch } from "../../widgets/touch/_TouchGestures";
import { Button } from "../../widgets/touch/controls";
import { isForMouse } from "../../widgets/touch/mouseEvents";
import { isOff } from "../../widgets/touch/taps";
import { DateStepperContentProvider } from "../steppers/DateStepperContentProvider";
import { NumStepperContentProvider } from "../steppers/NumStepperContentProvider";
import type { Stepper } from "../steppers/Stepper";
import "../steppers/MobileStepper";

const [DATE, TIME] = [14, 15];
const PLACES = ["month", "day", "year", "hour", "min"] as const;
const pad = { render: (value: number) => String(value).padStart(2, "0") };
/** The parts of a date and those of a time, in the order of their output formats. */
function partsInOrder(): string[] {
  const { DATEOUTPUTFORMAT, TIMEOUTPUTFORMAT } = locales.datetime;
  const pieces = [...splitDate(DATEOUTPUTFORMAT), ...splitTime(TIMEOUTPUTFORMAT)];
  return pieces.flatMap((piece) => (typeof piece === "string" ? [] : piece.field));
}

@scriptClass("zorvquib.DateTimePicker")
export class DateTimePicker extends Container {
  value: DateTimeInfo | null = null;
  min: DateTimeInfo | null = null;
  max: DateTimeInfo | null = null;
  /** The member that holds the value. */
  valueField = "value";
  /** 14 for a date, 15 for a time, 16 for both. */
  dtp = 16;
  /** Also where the locale has no names for the halves of a day. */
  is24HourMode = false;
  /** Before noon. */
  meridiem = true;
  minuteInterval: number | null = null;
  /** Without the buttons that switch between date and time. */
  hideSwitchers = false;
  stepperClass = "zorvquib.Stepper";
  /** What is in view: "dateView" or "timeView". */
  viewCssClass = "dateView";
  dateCP?: DateStepperContentProvider;
  hourCP?: NumStepperContentProvider;
  minuteCP?: NumStepperContentProvider;
  declare monthStepper?: Stepper;
  declare dayStepper?: Stepper;
  declare yearStepper?: Stepper;
  declare hourStepper?: Stepper;
  declare minStepper?: Stepper;
  declare dateToggle?: Button;
  declare timeToggle?: Button;
  switcherNode!: HTMLElement;
  viewNode!: HTMLElement;
  meridiemNode!: HTMLElement;
  override markupString =
    `<div id="{@id}" class="zorvquib-DateTimePicker {@cssClass}" style="{@cssText}"><div class="switcher"></div><div class="{@viewCssClass}">` +
    `${PLACES.map((name) => `<div class="stepNode ${name}"></div>`).join("")}<div class="meridiem" zorvAttach:click></div></div></div>`;
  override markupSlots: Record<string, (this: any) => any> = {
    switcherNode: slot(".switcher"),
    viewNode: slot(-1),
    ...Object.fromEntries(PLACES.map((name) => [`${name}Node`, slot(`.${name}`)])),
    meridiemNode: slot(".meridiem"),
  };
  override markupMethods: MarkupMethods = {
    onvisibleChange: Container.visibleMarkupMethod,
    onenabledChange: Container.enabledMarkupMethod,
    onviewCssClassChange(this: DateTimePicker) {
      this.viewNode.className = this.viewCssClass;
    },
    onmeridiemChange(this: DateTimePicker) {
      const { AM_NAME, PM_NAME } = locales.datetime;
      this.meridiemNode.textContent = (this.meridiem ? AM_NAME : PM_NAME) ?? "";
      this.meridiemNode.style.display = this.is24HourMode ? "none" : "";
    },
  };

  override init(props?: Props): void {
    super.init(props);
    this.is24HourMode ||= !partsInOrder().includes("ampm");
    this.newSteppers();
  }

  /** Begins with the value, whatever the steppers have made of it. */
  protected newSteppers(): void {
    this.destroyChildren();
    const value: DateTimeInfo | null = (this as any)[this.valueField];
    const children: Props[] = [];
    if (this.dtp !== TIME) children.push(...this.newDateSteppers(value));
    if (this.dtp !== DATE) children.push(...this.newTimeSteppers(value?.time));
    if (!this.hideSwitchers) children.push(...this.newSwitchers(value));
    this.set("viewCssClass", this.dtp === TIME ? "timeView" : "dateView");
    this.addChildren(children);
  }

  override postBuildRendering(): boolean | void {
    for (const part of partsInOrder()) {
      const node = part === "ampm" ? this.meridiemNode : (this as any)[`${part}Node`];
      if (node) this.viewNode.append(node);
    }
    return super.postBuildRendering();
  }

  private newDateSteppers(value: DateTimeInfo | null): Props[] {
    // The date parser hands its records to everybody.
    const item = clone({ value, min: this.min, max: this.max });
    const provider = this.addDisposable(new DateStepperContentProvider({ item, canLoop: true }));
    this.dateCP = provider;
    provider.onTraverse = () => this.updateDate();
    return [
      this.newStepper("month", provider.monthCP, desc(871, "month")),
      this.newStepper("day", provider.dayCP, desc(872, "day")),
      this.newStepper("year", provider.yearCP, desc(873, "year")),
    ];
  }

  private newTimeSteppers(time?: TimeInfo | null): Props[] {
    const hour = time?.hour ?? 0;
    if (time) this.meridiem = hour < 12;
    const hours = this.is24HourMode ? { min: 0, max: 23, value: hour } : { min: 1, max: 12, value: hour % 12 || 12 };
    const minutes = { min: 0, max: 59, value: time?.min ?? 0, interval: this.minuteInterval ?? 1 };
    const newProvider = (item: object, more?: object) => {
      const onTraverse = () => this.updateTime();
      return this.addDisposable(new NumStepperContentProvider({ item, canLoop: true, onTraverse, ...more }));
    };
    this.hourCP = newProvider(hours);
    this.minuteCP = newProvider(minutes, { renderer: pad });
    return [this.newStepper("hour", this.hourCP), this.newStepper("min", this.minuteCP)];
  }

  private newStepper(name: (typeof PLACES)[number], provider: NumStepperContentProvider, title = ""): Props {
    return { scriptClass: this.stepperClass, alias: `${name}Stepper`, slot: `${name}Node`, provider, title };
  }

  private newSwitchers(value: DateTimeInfo | null): Props[] {
    const newToggle = (alias: string, text: string, selected: boolean, onclick: () => void) =>
      configure(Button, { alias, slot: "switcherNode", text, selected, onclick });
    const toggles: Props[] = [];
    if (this.dtp !== TIME) {
      const text = value?.date ? writeDate(value.date) : desc(2052, "Date");
      toggles.push(newToggle("dateToggle", text, true, () => this.toDateView()));
    }
    if (this.dtp !== DATE) {
      const text = value?.time ? writeTime(value.time) : desc(2170, "Time");
      toggles.push(newToggle("timeToggle", text, this.dtp === TIME, () => this.toTimeView()));
    }
    return toggles;
  }

  getDateTime(): DateTimeInfo {
    return { date: this.getDate(), time: this.getTime() };
  }

  getDate(): DateInfo | null {
    if (!this.dateCP) return null;
    const { year, month, day } = date.getDateJson(this.dateCP.curVal);
    return { year, month, day };
  }

  getTime(): TimeInfo | null {
    if (!this.hourCP) return null;
    const shown = this.hourCP.getVal();
    const hour = this.is24HourMode ? shown : (shown % 12) + (this.meridiem ? 0 : 12);
    return keepSeconds({ hour, min: this.minuteCP!.getVal() }, (this as any)[this.valueField]?.time);
  }

  getDateTimeString(): string {
    return date.formatDateAndOrTime(this.getDateTime());
  }

  /** After any step of the date: the other steppers may have had to give way. */
  updateDate(): void {
    for (const stepper of [this.monthStepper, this.dayStepper, this.yearStepper]) stepper?.updateDisplayText();
    this.dateToggle?.set("text", writeDate(this.getDate()!));
  }

  updateTime(): void {
    this.timeToggle?.set("text", writeTime(this.getTime()!));
  }

  toDateView(): void {
    this.showView("dateView");
  }

  toTimeView(): void {
    this.showView("timeView");
  }

  private showView(view: string): void {
    this.set("viewCssClass", view);
    this.dateToggle?.set("selected", view === "dateView");
    this.timeToggle?.set("selected", view === "timeView");
  }
}

/** Nobody chooses seconds: a time that stays keeps its own. */
export const keepSeconds = (time: TimeInfo, before?: TimeInfo | null): TimeInfo =>
  before?.sec && before.hour === time.hour && before.min === time.min ? { ...time, sec: before.sec } : time;

const writeDate = (info: DateInfo): string => date.formatDateAndOrTime({ date: info });
const writeTime = (info: TimeInfo): string => date.formatDateAndOrTime({ time: info });

/** The picker for a finger: a tap turns the morning into the afternoon. */
@scriptClass("zorvquib.ui.MobileDateTimePicker")
export class MobileDateTimePicker extends mix(DateTimePicker, _TouchGestures) {
  override stepperClass = "zorvquib.ui.MobileStepper";

  override touchBegin({ target }: Touch): void {
    if (target === this.meridiemNode) css.addClass(target, "glow");
  }

  override touchEnd(): void {
    css.removeClass(this.meridiemNode, "glow");
  }

  override touchTap({ target }: Touch): void {
    if (target !== this.meridiemNode) return;
    this.set("meridiem", !this.meridiem);
    this.updateTime();
  }

  /** Being there, it turns a press that is held still into a gesture of its own, which counts at its end as well. */
  override touchSelectBegin(): void {}

  override touchSelectEnd(touch: Touch): void {
    if (!isOff(this.meridiemNode, touch) && !touch.isTakenAway) this.touchTap(touch);
  }

  _onclick(event: DomEvent): void {
    if (isForMouse(event)) this.touchTap({ target: event.getTarget() } as Touch);
  }
}
