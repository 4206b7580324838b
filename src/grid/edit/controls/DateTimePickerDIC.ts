/** Edits a date, a time or both. */
import { mix, type Props, scriptClass } from "../../../core/classes";
import { type DateInfo, type DateTimeInfo, date, readWhen, type TimeInfo } from "../../../core/locale/date";
import { desc } from "../../../core/locale/descriptors";
import { DTP } from "../../../core/locale/exprCodes";
import { clone } from "../../../core/util/clone";
import { page } from "../../../host/page";
import { keepSeconds, MobileDateTimePicker } from "../../../ui/calendar/DateTimePicker";
import { MobileCalendar } from "../../../ui/calendar/MobileCalendar";
import { _HasPreviewButton } from "./_HasPreviewButton";
import { _IsAndroidInputControl, swapHalves } from "./_IsInputControl";
import { TYPES } from "./DICConfig";
import type { Draft } from "./DICFactory";

const NO_DATE: DateInfo = { year: 1970, month: 1, day: 1 };
const NO_TIME: TimeInfo = { hour: 0, min: 0, sec: 0 };

const parse = (text: unknown, dtp: unknown): DateTimeInfo | null =>
  clone(text ? readWhen(swapHalves(`${text}`, false), dtp) : null) ?? null;
/** Whether the phone app draws the dialog: then the value lives here and not in the steppers. */
const isNativeDialog = () => !page.zorvApp?.isNativeAndroid && !!page.zorvApp?.useBinaryFormat;

@scriptClass("zorvquib.android.inputControls.DateTimePickerDIC")
export class DateTimePickerDIC extends mix(MobileDateTimePicker, _IsAndroidInputControl, _HasPreviewButton) {
  override valueField = "dtValue";
  declare dtValue: DateTimeInfo | null;
  popupTitle = "";

  override init(props: Props = {}): void {
    const { t, dt, ict, itv, min, max } = props.dic as DateTimePickerDIC["dic"];
    const isTime = t === TYPES.TIMEPICKER;
    const title = isTime ? desc(2170, "Time") : ict ? desc(7656, "Date and Time") : desc(2052, "Date");
    super.init({
      ...props,
      min: parse(min, dt),
      max: parse(max, dt),
      dtValue: parse(props.value, dt),
      dtp: isTime ? DTP.TIME : ict ? DTP.TIMESTAMP : DTP.DATE,
      minuteInterval: isTime ? itv : null,
      popupTitle: title,
    });
  }

  /** Others set the value as well, such as a link of the document. */
  override _onvalueChange(event?: any): void {
    this.beginWith(this.value);
    super._onvalueChange(event);
  }

  override cancelChanges(): void {
    this.beginWith(this.lv);
  }

  private beginWith(value: unknown): void {
    this.dtValue = parse(value, this.dic.dt);
    this.newSteppers();
  }

  override getDate(): DateInfo | null {
    return isNativeDialog() ? (this.dtValue?.date ?? null) : super.getDate();
  }

  override getTime(): TimeInfo | null {
    return isNativeDialog() ? (this.dtValue?.time ?? null) : super.getTime();
  }

  /** The phone app's dialog gives the date; the steppers give none. */
  override updateDate(day?: DateInfo): void {
    if (day) this.dtValue = { ...this.dtValue, date: { ...this.dtValue?.date, ...day } };
    else super.updateDate();
  }

  override updateTime(time?: TimeInfo): void {
    if (time) this.dtValue = { ...this.dtValue, time: { sec: 0, ...keepSeconds(time, this.dtValue?.time) } };
    else super.updateTime();
  }

  updateDateAndTime({ date: day, time }: DateTimeInfo): void {
    if (day) this.updateDate(day);
    if (time) this.updateTime(time);
  }

  override getDraft(): Draft | undefined {
    const draft = super.getDraft();
    return draft && { ...draft, value: this.getCurValue() };
  }

  /** The value for the server, or what the cell shows. */
  override getCurValue(forDisplay?: boolean): string {
    const { dic, dtValue } = this;
    const info = {
      date: this.getDate() ?? dtValue?.date ?? NO_DATE,
      time: { sec: 0, ...(this.getTime() ?? dtValue?.time ?? NO_TIME) },
    };
    const wanted = dic.t === TYPES.TIMEPICKER ? DTP.TIME : dic.ict ? DTP.TIMESTAMP : DTP.DATE;
    const type = forDisplay
      ? wanted
      : [DTP.TIME, DTP.TIMESTAMP].includes(Number(dic.dt) as any)
        ? Number(dic.dt)
        : DTP.DATE;
    return date.formatDateAndOrTime(info, type);
  }

  override getDisplayValue(): string {
    return this.getCurValue(true);
  }
}

/** The calendar in place of the steppers, for owners that ask for it by name. */
@scriptClass("zorvquib.android.inputControls.CalendarDIC")
export class CalendarDIC extends mix(MobileCalendar, _IsAndroidInputControl, _HasPreviewButton) {
  onpopupResized({ width }: { width: number }): void {
    const node = this.domNode;
    if (node?.offsetWidth) node.style.zoom = `${Math.trunc((95 * width) / node.offsetWidth)}%`;
  }
}
