/** Steps a number, between limits where there are any. */
import { scriptClass } from "../../core/classes";
import { num } from "../../core/locale/num";
import { stepValue } from "../sliders/scale";
import { StepperContentProvider } from "./StepperContentProvider";

@scriptClass("zorvquib.NumStepperContentProvider")
export class NumStepperContentProvider extends StepperContentProvider {
  declare min: number | null;
  declare max: number | null;
  curVal: number = null!;
  /** The longest text that may be typed. */
  maxLength?: number;
  /** Only a stepper with a text box reads these: the type of its data, and a test of its own. */
  dtp?: number;
  validator?: unknown;

  override readItem(): void {
    this.min = this.itemValue(this.minField) ?? this.min;
    this.max = this.itemValue(this.maxField) ?? this.max;
    this.maxLength = this.itemValue(this.maxLengthField) ?? this.maxLength;
    this.interval = this.itemValue(this.intField) ?? this.interval;
    this.curVal = this.itemValue(this.valField) ?? this.min ?? 0;
  }

  override getVal(offset = 0): number {
    return stepValue(this.curVal, this.interval, offset);
  }

  override hasNext(): boolean {
    return this.max == null || this.getVal(1) <= this.max || (this.min != null && this.canLoop);
  }

  override hasPrev(): boolean {
    return this.min == null || this.getVal(-1) >= this.min || (this.max != null && this.canLoop);
  }

  override next(): void {
    this.step(1);
  }

  override prev(): void {
    this.step(-1);
  }

  /** Takes a value given as such; it need not lie on a step. */
  override setVal(value: unknown): void {
    if (typeof value !== "number" || Number.isNaN(value) || value === this.curVal) return;
    if (num.inNumericRange(value, this.min, this.max) === 0) this.take(value);
  }

  override renderItemAt(offset = 0): string | number {
    const value = this.getVal(offset);
    return this.renderer ? this.renderer.render(value, this) : value;
  }

  private step(offset: 1 | -1): void {
    const { min, max } = this;
    const value = this.getVal(offset);
    const isBeyond = offset > 0 ? max != null && value > max : min != null && value < min;
    if (!isBeyond) this.take(value);
    else if (this.canLoop && min != null && max != null) {
      const range = max - min + 1;
      this.take(((((value - min) % range) + range) % range) + min);
    }
  }

  private take(value: number): void {
    this.curVal = value;
    if (this.item) this.item[this.valField] = value;
    this.onTraverse();
  }
}
