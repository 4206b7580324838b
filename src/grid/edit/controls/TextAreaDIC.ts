/** Edits a text of several lines, in its cell or over the page. The cell shows its beginning, addresses as links. */
import { mobileApp } from "../../../core/bridges";
import { mix, type Props, scriptClass } from "../../../core/classes";
import { num } from "../../../core/locale/num";
import { beginningOf, string } from "../../../core/util/string";
import { isScript } from "../../../core/util/url";
import { TextArea } from "../../../ui/inputs/TextArea";
import { css } from "../../../widgets/css";
import { dom } from "../../../widgets/dom";
import { _HasPreviewButton } from "./_HasPreviewButton";
import { _IsAndroidInputControl, isNumberType, REST_TIME } from "./_IsInputControl";
import type { Draft } from "./DICFactory";

/** Rows of the popup. */
const ROWS = 7;
/** Display types of cells. */
const [URL, MAIL] = [5, 6];
/** Numbers beyond what the page counts exactly stay texts. */
const BIG_NUMBERS = [21, 22];

@scriptClass("zorvquib.android.inputControls.TextAreaDIC")
export class TextAreaDIC extends mix(TextArea, _IsAndroidInputControl, _HasPreviewButton) {
  declare ts?: number | string;
  override leastWidth = "12em";
  /** The value as the server has formatted it, as markup. */
  private formatted?: string;

  override init(props?: Props): void {
    super.init(props);
    this.maxLength = this.dic.ml || "";
    if (this.takesNumber() && this.value != null) {
      this.value = num.toLocaleString(this.value);
      this.lv = this.getCurValue();
    }
    this.cssClass = this.showByDefault ? "zorvquib-TextAreaDIC" : "zorvquib-TextAreaDIC-Popup";
    if (!this.showByDefault) this.rows = ROWS;
  }

  protected override takesNumber(): boolean {
    const type = Number(this.dic.dt);
    return isNumberType(type) && !BIG_NUMBERS.includes(type);
  }

  override focus(): void {
    super.focus();
    if (this.inputNode && !this.takesNumber()) dom.setCaret(this.inputNode, this.inputNode.value.length);
  }

  _onfocus(): void {
    this.later(() => mobileApp()?.forceRepaint());
  }

  /** In its cell the text is taken when people are done with it, not at each key. */
  override _onvalueChange(event?: any): void {
    if (!this.showByDefault) super._onvalueChange(event);
    else if (this.isAlone) this.later("applyChanges", { after: REST_TIME, name: "applyChanges" });
  }

  _onblur(): void {
    if (this.showByDefault) this.applyChanges();
  }

  override applyChanges(): boolean {
    this.readInput(-1);
    // In its cell people may go on typing.
    if (!this.showByDefault) this.inputNode?.blur();
    return super.applyChanges();
  }

  override getDraft(): Draft | undefined {
    if (!this.showByDefault) return super.getDraft();
    this.readInput(-1);
    const { value, selected, lv } = this;
    if (`${this.getCurValue()}` !== `${lv}`) return { value, selected };
    return selected && { selected, text: value };
  }

  override continueDraft(draft: Draft): void {
    const { value, text } = draft;
    // A text that holds already comes with the data, unless it was discarded. Who has typed 1.0 may go on to 1.05.
    if (value === undefined) {
      if (this.takesNumber() && num.parseNumeric(text) === this.getCurValue()) this.set("value", text);
      return;
    }
    super.continueDraft(draft);
    if (!this.selected) super.applyChanges();
  }

  /** A text that is no number stays as it is: the server says what is wrong with it. */
  override getCurValue(): any {
    const number = this.takesNumber() ? num.parseNumeric(this.value) : Number.NaN;
    return Number.isNaN(number) ? this.value : number;
  }

  override cancelChanges(): void {
    this.inputNode?.blur();
    const { lv } = this;
    this.set("value", this.takesNumber() && typeof lv === "number" ? num.toLocaleString(lv) : lv);
  }

  // What the cell shows

  override renderPreview(): void {
    const { value, dicChanged, openerNode } = this;
    this.formatted ??= this.dv;
    if (!dicChanged) this.dv = this.previewOf(value, this.dv);
    this.renderPreviewButton(openerNode!, this.dv);
    css.toggleClass(this.previewNode, "filled", !dicChanged && !!value);
  }

  override getDisplayValue(): any {
    return this.previewOf(this.value, string.encodeHtmlString(`${this.value ?? ""}`, true));
  }

  private previewOf(value: any, markup: any): any {
    const { sp, siwc } = this.dic;
    if (value && sp) return this._getPreviewValue();
    return siwc ? "&nbsp;" : markup || "&nbsp;";
  }

  /** The beginning of the text, cut before it is encoded: a character reference is one character. */
  _getPreviewValue(): string {
    const whole = `${this.value ?? ""}`;
    const { pl } = this.dic;
    const type = Number(this.ts);
    const isLink = (type === URL || type === MAIL) && !isScript(whole);
    const isFormatted = !isLink && !this.dicChanged && this.formatted;
    const shown = isFormatted ? string.decodeHtmlString(`${this.formatted}`) : whole;
    const isCut = !!pl && shown.length > pl;
    const text = string.encodeHtmlString(isCut ? beginningOf(shown, pl) : shown, true) + (isCut ? "&hellip;" : "");
    if (!isLink) return text;
    const address = string.encodeXMLAttribute((type === MAIL ? "mailto:" : "") + whole);
    return `<a href="${address}">${text}</a>`;
  }
}
