/** Shows a text. */
import { scriptClass } from "../core/classes";
import { string } from "../core/util/string";
import type { MarkupMethods } from "./_HasMarkup";
import { Widget } from "./Widget";

@scriptClass("zorvquib.Label")
export class Label extends Widget {
  text: any = "";
  /** The element's own hover text. */
  title = "";
  /** The text is markup. */
  allowHTML = false;
  /** Hidden while the text is empty. */
  autoHide = false;
  override markupString =
    `<div id="{@id}" class="zorvquib-Label {@cssClass}" style="{@cssText}" title="{@title}" zorvAttach:click></div>`;
  override markupMethods: MarkupMethods = {
    ontitleChange(this: Label) {
      this.domNode!.title = this.title;
    },
    ontextChange(this: Label, isFirstPaint) {
      const text = this.text == null || !String(this.text).trim() ? "" : String(this.text);
      const node = this.domNode!;
      // Most texts hold nothing that markup reads otherwise.
      if (!/[&<\n\r]/.test(text)) {
        if (text || !isFirstPaint) node.textContent = text;
      } else node.innerHTML = this.allowHTML ? text : string.toMarkup(text);
    },
    oncssTextChange(this: Label, isFirstPaint) {
      // The template has written it already.
      if (!isFirstPaint) Widget.cssTextMarkupMethod.call(this);
    },
    onvisibleChange: Widget.visibleMarkupMethod,
    onenabledChange: Widget.enabledMarkupMethod,
  };

  _set_text(_name: string, value: any): boolean {
    if (this.autoHide) this.set("visible", value != null && value !== "");
    const changed = this.text !== value;
    this.text = value;
    return changed;
  }
}
