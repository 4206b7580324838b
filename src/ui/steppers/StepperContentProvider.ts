/** What a stepper steps over: it knows the value, its limits and its text, so that the stepper needn't. */
import { type Props, scriptClass } from "../../core/classes";
import { Obj } from "../../core/Obj";

/** Turns a value into the text that the stepper shows. */
export interface ValueRenderer {
  render(value: any, provider: StepperContentProvider): string | number;
}

@scriptClass("zorvquib.StepperContentProvider")
export class StepperContentProvider extends Obj {
  /** The record that holds the value; each step writes the new value back into it. */
  item: Record<string, any> | null = null;
  renderer: ValueRenderer | null = null;
  /** Limits; null is open on that side. */
  min: any = null;
  max: any = null;
  /** The size of one step. */
  interval = 1;
  /** Which members of `item` hold the limits, the longest text, the value and the size of a step. */
  minField = "min";
  maxField = "max";
  maxLengthField = "maxLength";
  valField = "value";
  intField = "interval";
  /** A step past one limit begins at the other. */
  canLoop = false;

  next(): void {}
  prev(): void {}
  hasNext(): boolean {
    return false;
  }
  hasPrev(): boolean {
    return false;
  }
  /** The text of the value that lies that many steps away. */
  renderItemAt(_offset = 0): string | number | undefined {
    return undefined;
  }
  setVal(_value: any): void {}
  getVal(_offset = 0): any {}
  /** Runs after every change of the value; for owners. */
  onTraverse(): void {}

  /** A member of the item, or undefined when there is none or it is empty. */
  itemValue(field: string): any {
    return this.item?.[field] ?? undefined;
  }

  override init(props?: Props): void {
    super.init(props);
    this.readItem();
  }

  /** Takes limits and value over from the item. */
  readItem(): void {}
}
