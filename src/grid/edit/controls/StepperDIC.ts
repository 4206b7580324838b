/** Edits a number in its cell: with a minus and a plus that can be held, or typed between them. */

import { readNumber } from "../../../charts/values";
import { configure, mix, type Props, scriptClass } from "../../../core/classes";
import { DTP } from "../../../core/locale/exprCodes";
import { num } from "../../../core/locale/num";
import { zorvquib } from "../../../core/root";
import { stepValue } from "../../../ui/sliders/scale";
import { _RepeatsSteps } from "../../../ui/steppers/_RepeatsSteps";
import { ValidationTextBox } from "../../../ui/validation/ValidationTextBox";
import { validation } from "../../../ui/validation/validation";
import { Button } from "../../../widgets/Button";
import { HBox } from "../../../widgets/boxes";
import { Container } from "../../../widgets/Container";
import { css } from "../../../widgets/css";
import { countLetters } from "../../../widgets/cutOff";
import { onPagePress } from "../../../widgets/popup/pageListener";
import { slot } from "../../../widgets/slot";
import { _TouchGestures, type Touch } from "../../../widgets/touch/_TouchGestures";
import { Widget } from "../../../widgets/Widget";
import { _IsAndroidInputControl, keepsKeyboard, REST_TIME } from "./_IsInputControl";
import { CELL, type Draft } from "./DICFactory";

const OPERATOR = "zorvquib-StepperDIC-Operator";
/** Milliseconds. */
const HOLD_TIME = 500;

const isSet = (bound: unknown): boolean => bound != null && bound !== "";

@scriptClass("zorvquib.android.inputControls.StepperDIC")
export class StepperDIC extends mix(Container, _IsAndroidInputControl, _TouchGestures, _RepeatsSteps) {
  declare value: any;
  min?: number;
  max?: number;
  itv = 1;
  /** What shows; it becomes the value when people are done. */
  numericValue = Number.NaN;
  /** The value when people began to type. */
  private former: any;
  isActive = false;
  /** The button under the finger, as long as it has not counted: 1 for plus, -1 for minus. */
  private pressed: 1 | -1 | 0 = 0;
  /** The number that an empty cell shows. It is no value as long as nobody has counted or typed. */
  standIn?: number;
  hBox!: HBox & { minus: Button; textInput: ValidationTextBox; plus: Button };
  _stopWatch?: () => void;
  override cssClass = "zorvquib-StepperDIC";
  override leastWidth = "9.5em";
  override cssDisplay = "inline-block";
  override markupString = `<div id="{@id}" class="{@cssClass}" style="{@cssText}"></div>`;
  override markupSlots = {
    containerNode: slot(),
  };
  override markupMethods = {
    onvisibleChange: Widget.visibleMarkupMethod,
    onenabledChange(this: StepperDIC, isFirstPaint?: boolean) {
      Widget.enabledMarkupMethod.call(this, isFirstPaint);
      this.hBox.textInput.set("enabled", this.enabled);
      this.showLimits();
    },
  };

  override init(props?: Props): void {
    super.init(props);
    const { min, max, itv } = this.dic;
    this.min = isSet(min) ? Number(min) : undefined;
    this.max = isSet(max) ? Number(max) : undefined;
    this.itv = Number(itv) || 1;
    this.former = this.value;
    this.numericValue = readNumber(`${this.value}`);
    if (Number.isNaN(this.numericValue)) this.numericValue = this.standIn = this.min ?? 0;
    const stepper = this;
    const operator = (alias: "minus" | "plus") =>
      configure(Button, { alias, cssClass: `${OPERATOR} ${alias}`, text: "" });
    this.addChildren([
      configure(HBox, {
        alias: "hBox",
        children: [
          operator("minus"),
          configure(ValidationTextBox, {
            alias: "textInput",
            cssClass: "zorvquib-DataInputControl",
            dtp: DTP.DOUBLE,
            required: true,
            value: num.toLocaleString(this.numericValue),
            constraints: {
              min: this.min,
              max: this.max,
              trigger: validation.TRIGGER.ONKEYUP | validation.TRIGGER.ONBLUR,
            },
            /** Who begins to type has done counting. What is typed may be no number, and would take the count along. */
            onfocus() {
              if (stepper.isChanged) stepper.commit();
              stepper.former = stepper.value;
              stepper.beginActive();
            },
            oninput() {
              stepper.standIn = undefined;
            },
            onvalueChange() {
              countLetters(stepper.domNode, `${this.value}`);
            },
            onValid() {
              const typed = num.parseNumeric(this.value);
              if (!Number.isNaN(typed)) stepper.numericValue = typed;
              stepper.showLimits();
              if (this.hasFocus) stepper.commitAtRest();
            },
            /** A number beyond the limits is no edit, and neither are its first digits, which were valid on their own. */
            onInvalid() {
              stepper.forgetTyped();
            },
            /** It is done with: the next tap begins a new number. */
            onEnter() {
              stepper.takeNumber();
              this.blur();
            },
            postblur() {
              stepper.explainRefusal();
              stepper.commit();
            },
          }),
          operator("plus"),
        ],
      }),
    ]);
  }

  /** In a cell with any height at all the buttons can be as high as its row. */
  override preBuildRendering(): boolean | void {
    if (this.group?.openerType === CELL && this.openerNode) this.openerNode.style.height ||= "1px";
    return super.preBuildRendering();
  }

  override afterRender(): void {
    super.afterRender();
    if (this.openerStyle?.iw) this.domNode!.style.setProperty("--cell", `${this.openerStyle.iw}px`);
    countLetters(this.domNode, this.inputNode!.value);
  }

  override unrender(keepDom?: boolean): void {
    this.endActive();
    super.unrender(keepDom);
  }

  private signOf(target: Node): 1 | -1 | 0 {
    const { minus, plus } = this.hBox;
    if (plus.domNode?.contains(target)) return 1;
    return minus.domNode?.contains(target) ? -1 : 0;
  }

  override touchBegin({ target }: Touch): void {
    if (!this.enabled) return;
    this.beginActive();
    const sign = this.signOf(target);
    this.pressed = sign;
    if (!sign) return;
    css.addClass((sign > 0 ? this.hBox.plus : this.hBox.minus).domNode, "touched");
    this.later(() => this.startStepperInterval(sign, "stepBy"), { after: HOLD_TIME, name: "holdStepper" });
  }

  /** A finger that scrolls has not counted: whoever scrolls gets the end of its touch as well. */
  override touchSwipeBegin(touch: Touch): any {
    this.touchEnd();
    if (!this.isChanged) this.endActive();
    return this.bubbleTouchEvent(touch);
  }

  /** A press may be too long for a tap, and too short to count while it is held. */
  override touchEnd({ gesture, isTakenAway }: Partial<Touch> = {}): void {
    if (this.pressed && gesture && !gesture.action && !isTakenAway) this.stepBy(this.pressed);
    this.pressed = 0;
    this.releaseStepper();
    for (const button of [this.hBox.plus, this.hBox.minus]) css.removeClass(button.domNode, "touched");
  }

  override touchTap({ target }: Touch): void {
    const sign = this.signOf(target);
    if (sign && this.enabled) this.stepBy(sign);
  }

  private beginActive(): void {
    if (this.isActive) return;
    this.isActive = true;
    this._stopWatch = onPagePress(this, "checkPress");
  }

  /** A press elsewhere ends the editing first: "Submit" takes the count along. */
  checkPress(event: Event): void {
    const target = event.target as Element;
    if (this.domNode!.contains(target) || keepsKeyboard(target)) return;
    this.endActive();
    // The phone's keyboard stays when the next text takes the focus.
    if (!target.matches(":read-write")) this.hBox.textInput.blur();
    this.commit();
  }

  private endActive(): void {
    this.isActive = false;
    this._stopWatch?.();
    this._stopWatch = undefined;
  }

  override get inputNode(): HTMLInputElement | undefined {
    return this.hBox?.textInput.inputNode as HTMLInputElement | undefined;
  }

  override focus(): void {
    this.hBox.textInput.focus();
  }

  /** What was typed counts before Tab leads on. */
  override onTabDown(event: Event): void {
    this.takeNumber();
    super.onTabDown(event);
  }

  override hasInput(): boolean {
    return this.isChanged || this.isHalfTyped || super.hasInput();
  }

  /** What stands there is no number, as after the former one was taken away, or none that can hold. */
  private get isHalfTyped(): boolean {
    return num.parseNumeric(this.hBox.textInput.value) !== this.numericValue;
  }

  override finishInput(): void {
    if (this.isLater("commit") || this.hBox.textInput.hasFocus) this.takeNumber();
  }

  private takeNumber(): void {
    const { textInput } = this.hBox;
    textInput.readInput(-1);
    textInput.validate();
    this.endActive();
    this.commit();
  }

  /** One step, which ends at a limit; a value beyond a limit comes back to it. */
  stepBy(sign: 1 | -1): void {
    this.pressed = 0;
    // An open keyboard stays, for this number now: a first key replaces it.
    const isTyping = keepsKeyboard(this.hBox.plus.domNode!);
    if (isTyping) this.inputNode!.focus({ preventScroll: true });
    this.standIn = undefined;
    const { numericValue: value, itv } = this;
    const [near, far] = sign > 0 ? [this.min, this.max] : [this.max, this.min];
    if (Number.isNaN(value)) return;
    const isBefore = (a: number, b: number) => (sign > 0 ? a < b : a > b);
    const next = stepValue(value, itv, sign);
    let stepped = value;
    if (near !== undefined && isBefore(next, near)) stepped = near;
    else if (far === undefined || !isBefore(far, next)) stepped = next;
    else if (isBefore(value, far)) stepped = far;
    if (stepped !== value) this.showNumber(stepped);
    if (isTyping) this.inputNode!.select();
    // Who then types what is no number has counted all the same.
    this.former = this.numericValue;
    // A late check of the last key would take it for typing that goes on.
    this.hBox.textInput.clearValDelayTimer();
    this.later("commit", { after: REST_TIME, name: "commit" });
  }

  private showNumber(value: number): void {
    this.numericValue = value;
    this.hBox.textInput.set("value", num.toLocaleString(value));
    this.showLimits();
  }

  /** Others set the value as well, such as a link of the document. */
  override _onvalueChange(event?: any): void {
    const value = readNumber(`${this.value}`);
    if (Number.isNaN(value)) this.standIn = this.numericValue;
    else if (value !== this.numericValue) this.showNumber(value);
    super._onvalueChange(event);
  }

  private forgetTyped(): void {
    const value = readNumber(`${this.former}`);
    this.numericValue = Number.isNaN(value) ? (this.standIn = this.min ?? 0) : value;
    // An empty cell is empty again.
    if (Number.isNaN(value) && this.value !== this.former) this.set("value", this.former ?? "");
    this.commitAtRest();
  }

  /** The title of the marked number says why it is refused, which no finger ever sees. */
  private explainRefusal(): void {
    const { value, validationStatus } = this.hBox.textInput;
    const isUntouched = num.parseNumeric(value) === readNumber(`${this.value}`);
    if (this.isHandedOver || isUntouched || validationStatus!.code <= validation.STATUSCODE.VALID) return;
    zorvquib.alert(validationStatus!.msg);
  }

  /** In a list that the page has calculated, what is being typed counts when people leave it. */
  private commitAtRest(): void {
    if (!this.selected || !this.owner?.txar || this.isAlone) this.later("commit", { after: REST_TIME, name: "commit" });
    else this.stopLater("commit");
  }

  private showLimits(): void {
    const { numericValue: value, min, max, enabled } = this;
    this.hBox.minus.set("enabled", enabled && (min === undefined || value > min));
    this.hBox.plus.set("enabled", enabled && (max === undefined || value < max));
  }

  private get isChanged(): boolean {
    const { numericValue: value, standIn } = this;
    return !Number.isNaN(value) && value !== standIn && value !== readNumber(`${this.value}`);
  }

  /** The number becomes the value, unless it lies outside the limits. One that stands there is entered where one is asked for. */
  commit(): void {
    this.stopLater("commit");
    const { numericValue: value, min, max, isHandedOver, isChanged } = this;
    if (isHandedOver || (min !== undefined && value < min) || (max !== undefined && value > max)) return;
    if (isChanged) this.set("value", value);
    else if (!this.isHalfTyped) this.applyChanges();
  }

  override getDraft(): Draft | undefined {
    const { textInput } = this.hBox;
    textInput.readInput(-1);
    textInput.validate();
    const { selected, isChanged, isHalfTyped, numericValue: value } = this;
    if (!selected) return isChanged ? { value } : undefined;
    // What is being typed may be no number yet. A number that holds already comes with the data, unless it was discarded.
    const { value: text } = textInput;
    return isChanged || isHalfTyped ? { value, selected, text } : { selected, text };
  }

  override continueDraft({ value: begun, text }: Draft): void {
    const value = typeof begun === "string" ? num.parseNumeric(begun) : begun;
    // Who has typed 1.0 may go on to 1.05.
    if (value === undefined && num.parseNumeric(text) !== this.numericValue) return;
    const isHalfTyped = Number.isNaN(value);
    if (value !== undefined && !isHalfTyped && value !== this.numericValue) {
      this.standIn = undefined;
      this.showNumber(value);
    }
    if (text != null && (this.selected || !isHalfTyped)) this.hBox.textInput.set("value", text);
    this.commitAtRest();
  }

  setDirtyFlag(_node: Element, fallback?: Element): void {
    css.addClass(this.domNode?.firstElementChild ?? fallback, "tx-active");
  }
}
