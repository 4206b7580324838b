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
    `<div id="{@id}" class="zorvquib-Label {@cssClass}" style="{@cssText};display:block" title="{@title}" zorvAttach:click></div>`;
  // The template has written what most labels show; the first paint adds the rest.
  override markupMethods: MarkupMethods = {
    ontitleChange(this: Label, isFirstPaint) {
      if (!isFirstPaint) this.domNode!.title = this.title;
    },
    ontextChange(this: Label, isFirstPaint) {
      const text = this.text == null || !String(this.text).trim() ? "" : String(this.text);
      const node = this.domNode!;
      if (/[&<\n\r]/.test(text)) node.innerHTML = this.allowHTML ? text : string.toMarkup(text);
      else if (text || !isFirstPaint) node.textContent = text;
    },
    oncssTextChange(this: Label, isFirstPaint) {
      if (isFirstPaint) return;
      Widget.cssTextMarkupMethod.call(this);
      // The new style text has brought a hidden label back.
      if (!this.visible) Widget.visibleMarkupMethod.call(this);
    },
    onvisibleChange(this: Label, isFirstPaint) {
      if (!isFirstPaint || !this.visible || this.cssDisplay !== "block") Widget.visibleMarkupMethod.call(this);
    },
    onenabledChange: Widget.enabledMarkupMethod,
  };

  _set_text(_name: string, value: any): boolean {
    if (this.autoHide) this.set("visible", value != null && value !== "");
    const changed = this.text !== value;
    this.text = value;
    return changed;
  }
}
