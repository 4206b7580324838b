import { scriptClass } from "../../core/classes";
import { date } from "../../core/locale/date";
import { desc } from "../../core/locale/descriptors";
import { DTP } from "../../core/locale/exprCodes";
import { locales } from "../../core/locale/locales";
import { num } from "../../core/locale/num";
import type { XMLBuilder } from "../../core/util/xml";
import { checkValue, isNumericType, readLimit } from "./valueRules";
import { type PromptRecord, type PromptStyle, PromptTypes, type SavedAnswer, STYLES, WebPrompt } from "./WebPrompt";

const DISPLAY_STYLES = new Map<string, PromptStyle>([
  ["Stepper", STYLES.STEPPER],
  ["Switch", STYLES.SWITCH],
  ["Slider", STYLES.SLIDER],
  ["Text box", STYLES.TEXT],
  ["Barcode", STYLES.BARCODE],
]);
const MIDNIGHT = { match: "12:00:00 AM", hour: 0, min: 0, sec: 0 };

type Answer = string | number | undefined;
const isMissing = (answer: Answer): boolean => answer == null || answer === "";

/** Asks for one value: a text, a number, a date, or yes or no. */
@scriptClass("zorvquib.prompt.WebConstantPrompt")
export class WebConstantPrompt extends WebPrompt {
  override promptType: number = PromptTypes.CONSTANT_PROMPT;
  /** With a decimal point, whatever the language. */
  answer: Answer = "";
  /** Shown while there is none. */
  defAnswer = "";
  dataType: number = DTP.CHAR;
  /** From one value of a stepper, a slider or a clock to the next. */
  interval = 1;
  private style?: PromptStyle;

  override populate(record: PromptRecord): void {
    this.dataType = Number(record.datatp ?? DTP.CHAR);
    const text = record.ans?.text;
    // A number may come in the language's form.
    const isLocal = this.isNumericDataType() && Number.isNaN(Number(text)) && num.isNumeric(text);
    this.answer = isLocal ? num.toString(text, true) : text;
    super.populate(record);
    const properties = this.prs!;
    if (properties["DisplayStyle"] === "Wheel") properties["DisplayStyle"] = "Stepper";
    const style = properties["DisplayStyle"];
    if (style === "Switch") {
      properties["OnValue"] ??= "1";
      properties["OffValue"] ??= "0";
    } else if (style === "Slider" || style === "Stepper") this.populateRange();
    else if (style === "Text box" && this.hasTime()) this.addMidnight();
  }

  private hasTime(): boolean {
    return this.dataType === DTP.DATE && this.prs?.["ShowTime"] === "-1";
  }

  private readInterval(): void {
    this.interval = Number(this.prs!["Interval"]) || 1;
  }

  /** The answer begins inside the limits. */
  private populateRange(): void {
    this.readInterval();
    const [min, max] = [readLimit(this.min), readLimit(this.max)];
    this.min = Number.isNaN(min) ? 0 : min;
    this.max = max;
    const answer = Number(this.answer);
    if (this.answer == null || answer < this.min) this.answer = this.min;
    else if (answer > max) this.answer = max;
  }

  /** Dates without a time get one. */
  private addMidnight(): void {
    this.readInterval();
    const time = date.formatTimeInfo(MIDNIGHT, locales.datetime.TIMEOUTPUTFORMAT);
    for (const name of ["answer", "min", "max"] as const) {
      const parsed = date.parseDateAndOrTime(this[name]);
      if (parsed?.date && !parsed.time) this[name] = `${this[name]} ${time}`;
    }
  }

  override getStyle(): PromptStyle {
    return (this.style ??= this.findStyle());
  }

  private findStyle(): PromptStyle {
    const style = DISPLAY_STYLES.get(this.prs?.["DisplayStyle"] ?? "");
    if (!style) throw new Error(desc(8406, "WebConstantPrompt::getStyle - Unknown prompt style."));
    if (style !== STYLES.TEXT || this.dataType !== DTP.DATE) return style;
    return this.hasTime() ? STYLES.TIME : STYLES.CALENDAR;
  }

  isNumericDataType(): boolean {
    return isNumericType(this.dataType);
  }

  // Answers

  override validate(answer: Answer = this.answer): void {
    super.validate(answer);
    checkValue(this.dataType, answer, this.min, this.max);
  }

  override isAnswerEmpty(answer: Answer = this.answer): boolean {
    return isMissing(answer);
  }

  /** Takes what was typed, or a value with a decimal point. */
  override setAnswerValue(value: Answer): void {
    const answer = this.isNumericDataType() && !isMissing(value) ? num.toString(value) : value;
    this.validate(answer ?? "");
    this.answer = answer;
  }

  override populateAnswer({ ans }: SavedAnswer): void {
    // An answer that people have emptied must not be the server's default again.
    if (ans?.text != null) this.answer = ans.text;
  }

  override buildAnswerObject(): SavedAnswer {
    return { ans: { text: this.answer as string } };
  }

  override getAnswerXML(): string {
    return String(this.answer ?? "");
  }

  override buildShortAnswerXML(builder: XMLBuilder): void {
    const answer = this.answer ?? "";
    builder.addText(this.isNumericDataType() ? num.toLocaleString(answer) : answer);
  }

  /**
   * What the prompt shows: for a switch whether it is on, otherwise a text. `fill` shows a default where there is no
   * answer, and `store` answers with it.
   */
  override getDisplayValue(fill?: boolean, store?: boolean): any {
    let value: Answer = isMissing(this.answer) ? this.defAnswer : this.answer;
    const style = this.getStyle();
    if (style === STYLES.SWITCH) {
      const { OnValue, OffValue } = this.prs!;
      if (fill && value !== OnValue && value !== OffValue) {
        value = OffValue;
        if (store) this.answer = value;
      }
      return value === OnValue;
    }
    const isNoNumber = this.dataType === DTP.DOUBLE && Number.isNaN(Number.parseFloat(String(value)));
    if (fill && (isMissing(value) || (style === STYLES.STEPPER && isNoNumber))) {
      if (style === STYLES.STEPPER) value = this.findDefault();
      else if (style === STYLES.SLIDER) value = this.min;
      if (store && !isMissing(value)) this.setAnswerValue(String(value));
    }
    return this.isNumericDataType() ? num.toLocaleString(value ?? "") : value;
  }

  /** The value nearest to 0 that the limits allow. */
  private findDefault(): number {
    const [min, max] = [Number(this.min), Number(this.max)];
    if (Number.isNaN(min) || Number.isNaN(max) || (min < 0 && max > 0)) return 0;
    return Math.abs(min) > Math.abs(max) ? max : min;
  }

  // Steppers and switches

  stepUp(): void {
    this.step(1);
  }
  stepDown(): void {
    this.step(-1);
  }
  canStepUp(): boolean {
    return this.findStep(1) !== undefined;
  }
  canStepDown(): boolean {
    return this.findStep(-1) !== undefined;
  }

  private step(direction: 1 | -1): void {
    const next = this.findStep(direction);
    if (next !== undefined) this.answer = String(next);
  }

  /** The next value, counted in whole steps: sums of fractions would end beside it. */
  private findStep(direction: 1 | -1): number | undefined {
    if (this.getStyle() !== STYLES.STEPPER) return undefined;
    this.getDisplayValue(true, true);
    const value = Number(this.answer);
    const scale = 10 ** Math.max(num.countOfDecimals(value), num.countOfDecimals(this.interval));
    const next = (Math.round(value * scale) + direction * Math.round(this.interval * scale)) / scale;
    try {
      this.validate(next);
      return next;
    } catch {
      return undefined;
    }
  }

  toggleSwitch(): void {
    if (this.getStyle() !== STYLES.SWITCH) return;
    this.set("answer", this.getDisplayValue() ? this.prs!["OffValue"] : this.prs!["OnValue"]);
  }
}
