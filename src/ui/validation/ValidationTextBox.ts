/** A text box that checks what is typed and marks it while it is wrong. */
import { mix, scriptClass } from "../../core/classes";
import type { DomEvent, MarkupMethods } from "../../widgets/_HasMarkup";
import { css } from "../../widgets/css";
import { Enum_Keys } from "../../widgets/keys";
import { TextBox } from "../inputs/TextBox";
import { _CanValidate } from "./_CanValidate";
import { _HasWarningMessage } from "./_HasWarningMessage";
import { type Status, validation } from "./validation";

const { STATUSCODE, TRIGGER } = validation;
const { oncssClassChange } = TextBox.prototype.markupMethods;

@scriptClass("zorvquib.ValidationTextBox")
export class ValidationTextBox extends mix(TextBox, _CanValidate, _HasWarningMessage) {
  /** Milliseconds from the release of a key to the check; with 0 it comes at once. */
  validationDelay = 500;
  /** Says beside the box what is wrong when people leave it: no finger ever sees the title. */
  explainsFaults = false;
  /** The input's title while the value is valid. */
  _validTitle = "";
  override markupMethods: MarkupMethods = {
    ...TextBox.prototype.markupMethods,
    oncssClassChange(this: ValidationTextBox, isFirstPaint) {
      oncssClassChange!.call(this, isFirstPaint);
      if (!isFirstPaint) this.showStatus();
    },
    ontooltipChange(this: ValidationTextBox) {
      this._validTitle = `${this.tooltip ?? ""}`;
      if (!this.useRichTooltip) this.inputNode!.title = this._validTitle;
      this.showStatus();
    },
    onvalidationStatusChange(this: ValidationTextBox) {
      this.showStatus();
    },
  };

  /** Typed text is left alone until the user is done with it; a value that code sets is not. */
  override set(name: string, value?: any, ...more: any[]): this {
    if (name === "value") this.isTyping = this.readingDom && this.hasFocus;
    return super.set(name, value, ...more);
  }

  /** Between several ones stand signs that the keys for a number lack. */
  protected override takesNumber(): boolean {
    const { isInt, isNumeric } = validation;
    return super.takesNumber() || (!this.isList && (isInt(this.dtp) || isNumeric(this.dtp)));
  }

  protected override leastNumber(): unknown {
    return this.constraints?.min ?? super.leastNumber();
  }

  getInvalidMsg(status?: Status | null): string {
    return status?.msg ?? "";
  }

  clearValDelayTimer(): void {
    this.stopLater("validate");
  }

  override prekeyup(event: DomEvent): void {
    if (event.e.keyCode === Enum_Keys.ENTER) {
      this.readInput(-1);
      this.endTyping();
    }
    super.prekeyup(event);
    // What the key called may have taken the box away.
    if (this.hasRendered && this.validatesOn(TRIGGER.ONKEYUP)) this.validateAfter(this.validationDelay);
  }

  override preinput(event?: DomEvent): void {
    super.preinput(event);
    if (this.validatesOn(TRIGGER.ONKEYUP)) this.validateAfter(this.isLater("readInput") ? this.validationDelay : 0);
  }

  override preblur(event?: DomEvent): void {
    super.preblur(event);
    this.endTyping();
    if (this.validatesOn(TRIGGER.ONBLUR)) this.validate();
    const { validationStatus: status, value } = this;
    if (!this.explainsFaults || !status) return;
    this.showWarning({ invalid: !!value && status.code > STATUSCODE.VALID, errorMsg: this.getInvalidMsg(status) });
  }

  validateAfter(delay: number): void {
    this.clearValDelayTimer();
    if (delay) this.later("validate", { after: delay, name: "validate" });
    else this.validate();
  }

  /** The text is whole: it may be written anew. */
  endTyping(): void {
    this.isTyping = false;
    if (!this.autoFormat || !this.validationStatus) return;
    if (this.checkAll(this.value).code <= STATUSCODE.VALID) this.format();
  }

  showStatus(): void {
    const { constraints, inputNode, validationStatus } = this;
    if (!validationStatus) return;
    const isInvalid = validationStatus.code > STATUSCODE.VALID;
    css.toggleClass(inputNode, constraints?.invalidCssClass || "zorvquib-TextBox-ErrValidation", isInvalid);
    if (!this.useRichTooltip) inputNode!.title = isInvalid ? this.getInvalidMsg(validationStatus) : this._validTitle;
  }
}
