/** Several lines of text, up to a number of characters. */
import { scriptClass } from "../../core/classes";
import type { DomEvent, MarkupMethods } from "../../widgets/_HasMarkup";
import { css } from "../../widgets/css";
import { Enum_Keys } from "../../widgets/keys";
import { TextBox } from "./TextBox";

/** Keys that add no text. */
const HARMLESS = new Set<number>([
  Enum_Keys.BACKSPACE,
  Enum_Keys.DELETE,
  Enum_Keys.TAB,
  Enum_Keys.ESCAPE,
  Enum_Keys.PAGE_UP,
  Enum_Keys.PAGE_DOWN,
  Enum_Keys.HOME,
  Enum_Keys.END,
  Enum_Keys.LEFT_ARROW,
  Enum_Keys.UP_ARROW,
  Enum_Keys.RIGHT_ARROW,
  Enum_Keys.DOWN_ARROW,
]);

@scriptClass("zorvquib.TextArea")
export class TextArea extends TextBox {
  override maxLength: number | string = 256;
  placeholderText = "";
  rows: number | string = "";
  cols: number | string = "";
  override markupString =
    `<textarea id="{@id}" class="zorvquib-TextArea {@cssClass}" style="{@cssText}" title="{@tooltip}" rows="{@rows}"` +
    ` cols="{@cols}" maxlength="{@maxLength}" index="{@tabIndex}" zorvAttach:focus,keydown,keyup,input,blur></textarea>`;
  override markupMethods: MarkupMethods = {
    ...TextBox.prototype.markupMethods,
    oncssClassChange(this: TextArea) {
      css.addClass(this.inputNode, this.cssClass);
    },
    onhintChange(this: TextArea) {
      this.inputNode!.placeholder = this.placeholderText || this.hint;
    },
  };

  /** Refuses what would make a full text longer. */
  prekeydown({ e }: DomEvent): boolean | void {
    const { selectionStart, selectionEnd } = this.inputNode!;
    const isFull = this.maxLength && `${this.value ?? ""}`.length >= Number(this.maxLength);
    if (!isFull || selectionStart !== selectionEnd || HARMLESS.has(e.keyCode) || e.ctrlKey || e.metaKey) return;
    e.preventDefault();
    return false;
  }
}
