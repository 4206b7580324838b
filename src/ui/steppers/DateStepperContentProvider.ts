/**
 * Steps a calendar date by way of three numbers, one each for year, month and day. Their limits follow the date, so that
 * three steppers together always show a date that there is.
 */
import { scriptClass } from "../../core/classes";
import { type DateTimeInfo, date } from "../../core/locale/date";
import { NumStepperContentProvider } from "./NumStepperContentProvider";
import { StepperContentProvider } from "./StepperContentProvider";

export type DatePart = "year" | "month" | "day";

/** The number of one part of the date. */
@scriptClass("zorvquib.DatePartContentProvider")
export class DatePartContentProvider extends NumStepperContentProvider {
  declare owner: DateStepperContentProvider;
  declare part: DatePart;
  override canLoop = true;

  updateConfig(current: number, max: number | null, min: number | null): void {
    this.curVal = current;
    this.max = max;
    this.min = min;
  }

  override onTraverse(): void {
    this.owner.traverse(this.part, this.curVal);
  }
}

@scriptClass("zorvquib.DateStepperContentProvider")
export class DateStepperContentProvider extends StepperContentProvider {
  /** The date with its time of day, which the steps leave alone. */
  curVal!: Date;
  declare min: Date | null;
  declare max: Date | null;
  yearCP!: DatePartContentProvider;
  monthCP!: DatePartContentProvider;
  dayCP!: DatePartContentProvider;

  override readItem(): void {
    const read = (field: string) => {
      const info: DateTimeInfo | undefined = this.itemValue(field);
      return info ? date.getDateFromDateInfo(info) : null;
    };
    this.min = read(this.minField);
    this.max = read(this.maxField);
    const now = date.now();
    this.curVal = read(this.valField) ?? new Date(this.min ?? (this.max && this.max.getTime() < now ? this.max : now));
    const newPart = (part: DatePart) =>
      this.addDisposable(new DatePartContentProvider({ owner: this, part, item: { interval: 1 } }));
    this.yearCP = newPart("year");
    this.monthCP = newPart("month");
    this.dayCP = newPart("day");
    this.updateChildProviders();
  }

  updateChildProviders(): void {
    const { year, month, day } = date.getDateJson(this.curVal);
    const max = this.max && date.getDateJson(this.max);
    const min = this.min && date.getDateJson(this.min);
    const inLastYear = year === max?.year;
    const inFirstYear = year === min?.year;
    this.yearCP.updateConfig(year, max?.year ?? null, min?.year ?? null);
    this.monthCP.updateConfig(month, inLastYear ? max!.month : 12, inFirstYear ? min!.month : 1);
    this.dayCP.updateConfig(
      day,
      inLastYear && month === max!.month ? max!.day : date.getDaysOfMonth(year, month),
      inFirstYear && month === min!.month ? min!.day : 1,
    );
  }

  /** One part has a new value: the day gives way to a shorter month, and the whole stays within the limits. */
  traverse(part: DatePart, value: number): void {
    const parts = { ...date.getDateJson(this.curVal), [part]: value };
    const { year, month, hour, min: minutes, sec } = parts;
    const day = Math.min(parts.day, date.getDaysOfMonth(year, month));
    let next = date.getDateObject(year, month, day, hour, minutes, sec);
    if (this.max && next > this.max) next = new Date(this.max);
    if (this.min && next < this.min) next = new Date(this.min);
    this.curVal = next;
    this.updateChildProviders();
    this.onTraverse();
  }
}
