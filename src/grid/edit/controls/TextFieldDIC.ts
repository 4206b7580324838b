/** Edits a line of text, with the checks that its column asks for. */

import { mobileApp } from "../../../core/bridges";
import { configure, mix, type Props, scriptClass } from "../../../core/classes";
import { desc } from "../../../core/locale/descriptors";
import { DTP } from "../../../core/locale/exprCodes";
import { num } from "../../../core/locale/num";
import { all } from "../../../core/registry";
import { zorvquib } from "../../../core/root";
import { string } from "../../../core/util/string";
import { page } from "../../../host/page";
import { ValidationTextBox } from "../../../ui/validation/ValidationTextBox";
import { kindOf, validation } from "../../../ui/validation/validation";
import { Button } from "../../../widgets/Button";
import { dom } from "../../../widgets/dom";
import { Label } from "../../../widgets/Label";
import { _HasPreviewButton } from "./_HasPreviewButton";
import { _IsInputControl, isNumberType } from "./_IsInputControl";
import { FIELD } from "./DICFactory";

export const MASK = "********";
/** Milliseconds until the button takes the focus from the field. */
const FOCUS_DELAY = 200;
const CONFIRM_ID = "quibConfirmx9";

/** A pattern that the whole text must match. One that doesn't compile checks nothing. */
function wholeText(pattern?: string): RegExp | null {
  if (!pattern) return null;
  try {
    return new RegExp(`^(?:${pattern})$`);
  } catch {
    console.warn(`A column's pattern can't be read: ${pattern}`);
    return null;
  }
}

@scriptClass("zorvquib.DICAutoFocusButton")
export class DICAutoFocusButton extends Button {
  override markupString = Button.prototype.markupString.replace("<div ", '<div tabindex="1" ');

  override afterRender(): void {
    super.afterRender();
    this.later(() => this.domNode!.focus(), { after: FOCUS_DELAY });
  }
}

@scriptClass("zorvquib.TextFieldDIC")
export class TextFieldDIC extends mix(ValidationTextBox, _IsInputControl) {
  override cssClass = "zorvquib-TextFieldDIC";
  override dtp: number | null = DTP.VARCHAR;
  override validationDelay = 0;

  override init(props?: Props): void {
    super.init(props);
    const { dic } = this;
    if (dic.ml) this.maxLength = dic.ml;
    if (dic.psw) {
      this.type = "password";
      this.value = this.lv = "";
      this.owner?.applyPasswordMask?.();
    }
    const kind = kindOf(dic.dt ?? null);
    if (kind && kind !== "date") this.dtp = dic.dt!;
    if (isNumberType(dic.dt)) {
      this.value = this.inLocale(this.value);
      this.lv = this.getCurValue();
    }
    const { VALIDATE_PHONENO, VALIDATE_EMAIL, VALIDATE_ZIPCODE, VALIDATE_SSN } = validation.VALIDATOR;
    const validators = [undefined, VALIDATE_PHONENO, VALIDATE_EMAIL, VALIDATE_ZIPCODE, VALIDATE_SSN];
    this.constraints = {
      trigger: validation.TRIGGER.ONKEYUP,
      validator: validators[dic.vm ?? 0],
      regExp: dic.vm === 5 ? wholeText(dic.rgx) : null,
      min: dic.emin ? dic.min : null,
      max: dic.emax ? dic.max : null,
      minLen: dic.mnl ?? 0,
      maxLen: dic.ml ?? null,
    };
    this.required = !!dic.req;
  }

  /**
   * Raw numbers have a point. What a link of the document has written in a field has no other form than the text that shows, and
   * neither has a field to which the server gives no raw value.
   */
  private inLocale(value: any): any {
    const { before, rv } = this.owner?.node?.data ?? {};
    const hasText = this.openerType === FIELD && (this.dicChanged || before || rv == null);
    const isText = hasText && value === this.dv && num.isNumeric(value);
    return isText || !value || Number.isNaN(Number(value)) ? value : num.toLocaleString(value);
  }

  /** A number without the signs between thousands: where these are points, it could be taken for a raw one with decimals. */
  override getCurValue(): any {
    const { value, dic } = this;
    const isTyped = typeof value === "string" && isNumberType(dic.dt) && num.isNumeric(value);
    return isTyped ? value.replace(num.getThousandSepRegex(), "") : value;
  }

  override getInputNode(): HTMLElement | undefined {
    return this.inputNode;
  }

  override focus(): void {
    this.validate();
    super.focus();
    if (this.inputNode && !this.takesNumber()) dom.setCaret(this.inputNode, this.inputNode.value.length);
  }

  /** A value that never was set is no edit. */
  override _set_value(name: string, value: any): boolean {
    if (value === "" && this.value == null) return false;
    return super._set_value(name, value);
  }

  override applyChanges(): boolean {
    this.readInput(-1);
    this.validate();
    if (this.validationStatus!.code <= validation.STATUSCODE.VALID) return super.applyChanges();
    if (this.showByDefault) return true;
    this.handleInvalid();
    return false;
  }

  /** Says what is wrong, and lets people go on or give up. */
  handleInvalid(): void {
    if (all[CONFIRM_ID]) return;
    const text = `${this.validationStatus!.msg}\n(${desc(9199, "Cancel goes back to the value before.")})`;
    const giveUp = () => (this.popup ? this.popup.onCancel() : (this as any).undoValidate?.());
    page.zorvApp.showDialog({
      id: CONFIRM_ID,
      title: desc(7548, "This value is not valid"),
      cssClass: "zorvquib-TextFieldDIC-ValidationError",
      children: [configure(Label, { text })],
      buttons: [
        configure(Button, { text: desc(221, "Cancel"), onclick: giveUp }),
        configure(DICAutoFocusButton, { text: desc(1442, "OK"), onclick: () => this.focus() }),
      ],
    });
  }

  override cancelChanges(): void {
    this.inputNode?.blur();
    super.cancelChanges();
    this.clearValidation();
  }
}

/** The text field of the phone: what is wrong stands in an alert, and the cell shows no password. */
@scriptClass("zorvquib.android.inputControls.TextFieldDIC")
export class MobileTextFieldDIC extends mix(TextFieldDIC, _HasPreviewButton) {
  /** What stands there was refused, and people haven't come back to it yet. */
  private isRefused = false;

  override focus(): void {
    this.validate();
  }

  override applyChanges(): boolean {
    this.domNode?.blur();
    return super.applyChanges();
  }

  override handleInvalid(): void {
    this.isRefused = true;
    zorvquib.alert(this.validationStatus!.msg);
  }

  _onfocus(): void {
    // A text that can't be typed can't be mended either.
    const { maxLength, value } = this;
    if (maxLength && `${value ?? ""}`.length > Number(maxLength)) this.set("value", "");
    // As when they first came to it. Who comes back from another app goes on with what was begun.
    if (this.isRefused && this.takesNumber()) this.inputNode!.select();
    this.isRefused = false;
    this.later(() => mobileApp()?.forceRepaint());
  }

  /** As it was typed, with the signs between thousands that `getCurValue` leaves out. */
  override getDisplayValue(): any {
    const { value, dic } = this;
    return dic.psw ? (value ? MASK : "") : string.encodeHtmlString(`${value ?? ""}`, true);
  }

  override renderPreview(): void {
    if (this.dic.psw) this.renderPreviewButton(this.openerNode!, this.dicChanged || this.dv ? MASK : "");
    else super.renderPreview();
  }
}
