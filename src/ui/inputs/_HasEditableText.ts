/** Lets the user change a widget's text in its place. Enter or a click elsewhere keeps the new text, Esc the old one. */
import { type Class, defineMixin } from "../../core/classes";
import type { ObjEvent } from "../../core/Obj";
import { string } from "../../core/util/string";
import type { DomEvent } from "../../widgets/_HasMarkup";
import { css } from "../../widgets/css";
import { dom } from "../../widgets/dom";
import { Enum_Keys } from "../../widgets/keys";
import type { TwoClicksEvent } from "../../widgets/mixins/_CanHandleTwoClicks";
import { hear } from "../../widgets/template";
import type { Widget } from "../../widgets/Widget";

interface Around {
  text?: any;
  _set_text?(name: string, value: any): boolean;
  _onclick?(event: DomEvent): boolean | void;
  _ondblclick?(event: DomEvent): boolean | void;
  _onTwoClicks?(event: TwoClicksEvent): void;
  _onblur?(event: DomEvent): boolean | void;
  _onkeyup?(event: DomEvent): boolean | void;
  _onkeydown?(event: DomEvent): boolean | void;
}

/** A space before another one would not show. */
const keepSpaces = (markup: string) => markup.replace(/ (?= )/g, "&nbsp;");

export const _HasEditableText = defineMixin(
  "zorvquib._HasEditableText",
  <S extends Class<Widget & Around>>(Super: S) =>
    class extends Super {
      /** The members that hold the element with the text, and the one to click; by default they are the same. */
      editableSlot = "domNode";
      editButtonSlot: string | null = null;
      isEditing = false;
      /** What begins to edit. Two clicks are slower than a double click and have to hit the text. */
      editOnClick = true;
      editOnTwoClicks = false;
      editOnDoubleClick = false;
      allowEmptyText = false;
      /** Enter adds a line. */
      allowNewLine = false;
      /** For owners; the text is never trimmed here. */
      allowTrimming = true;
      /** From the beginning of an edit until its text is taken. */
      _hasEdit = false;
      onTextEditBegin(): void {}
      onTextEditComplete(_isChanged: boolean, _textWas: string): void {}

      override postBuildRendering(): boolean | void {
        const result = super.postBuildRendering();
        const node = this.editableNode();
        if (result === false || !node) return result;
        css.addClass(node, "hasEditableText");
        this.text ??= node.textContent;
        this.showText();
        const button = this.editButtonSlot ? (this as any)[this.editButtonSlot] : node;
        if (this.editOnClick || this.editOnTwoClicks) button.addEventListener("click", hear);
        button.addEventListener("dblclick", hear);
        for (const type of ["blur", "keyup", "keydown"]) node.addEventListener(type, hear);
        return result;
      }

      override _onclick(event: DomEvent): boolean | void {
        if (this.editOnClick) this.set("isEditing", true);
        return super._onclick?.(event);
      }

      override _onTwoClicks(event: TwoClicksEvent): void {
        if (this.editOnTwoClicks && event.getTarget() === this.editableNode()) this.set("isEditing", true);
        super._onTwoClicks?.(event);
      }

      override _ondblclick(event: DomEvent): boolean | void {
        if (this.editOnDoubleClick) this.set("isEditing", true);
        return super._ondblclick?.(event);
      }

      override _onblur(event: DomEvent): boolean | void {
        this.endTextEdit();
        return super._onblur?.(event);
      }

      override _onkeyup(event: DomEvent): boolean | void {
        this.endTextEdit(event.e.keyCode);
        return super._onkeyup?.(event);
      }

      override _onkeydown(event: DomEvent): boolean | void {
        if (event.e.keyCode === Enum_Keys.ENTER) {
          this.endTextEdit(Enum_Keys.ENTER);
          event.cancel();
        }
        return super._onkeydown?.(event);
      }

      _onisEditingChange(_event?: ObjEvent): void {
        const node = this.editableNode();
        if (!this.hasRendered || !node) return;
        const { isEditing } = this;
        if (!isEditing) node.blur();
        node.contentEditable = `${isEditing}`;
        node.spellcheck = false;
        css.toggleClass(node, "editable", isEditing);
        if (isEditing) {
          this._hasEdit = true;
          node.focus();
          dom.setElementSelection(node);
          this.onTextEditBegin();
        } else {
          node.scrollLeft = 0;
          // A page without the focus sends no blur.
          this.endTextEdit();
        }
      }

      override _set_text(name: string, value: any): boolean {
        const textWas = this.text;
        if (super._set_text) super._set_text(name, value);
        else this.text = value;
        const node = this.hasRendered && this.editableNode();
        if (node) node.innerHTML = string.toMarkup(value);
        return value !== textWas;
      }

      /** Takes the text if the released key, or none for a loss of the focus, ends the edit. */
      endTextEdit(keyCode?: number): void {
        const { allowNewLine } = this;
        const isEnd = keyCode === undefined || keyCode === Enum_Keys.ESCAPE;
        if (!this._hasEdit || !(isEnd || (keyCode === Enum_Keys.ENTER && !allowNewLine))) return;
        // What follows takes the focus away, which is no second end.
        this._hasEdit = false;
        const textWas = `${this.text ?? ""}`;
        // biome-ignore lint/performance/useDomNodeTextContent: the browser makes elements of new lines
        let text: string = this.editableNode()!.innerText;
        if (!allowNewLine) text = text.replaceAll("\n", "");
        const isKept = keyCode === Enum_Keys.ESCAPE || (!text && !this.allowEmptyText);
        if (isKept) text = textWas;
        this.text = text = text.replaceAll("\u00A0", " ");
        this.set("isEditing", false);
        // The browser has left its own markup, or that of a paste.
        this.showText();
        this.onTextEditComplete(text !== textWas, textWas);
      }

      /** The element that is edited. */
      editableNode(): HTMLElement | undefined {
        return (this as any)[this.editableSlot];
      }

      private showText(): void {
        this.editableNode()!.innerHTML = keepSpaces(string.toMarkup(this.text));
      }
    },
);
