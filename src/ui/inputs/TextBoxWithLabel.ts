/** A text box between two fixed texts. */

import { scriptClass } from "../../core/classes";
import type { MarkupMethods } from "../../widgets/_HasMarkup";
import { slot } from "../../widgets/slot";
import { TextBox } from "./TextBox";

@scriptClass("zorvquib.TextBoxWithLabel")
export class TextBoxWithLabel extends TextBox {
  label = "";
  rightLabel = "";
  inputNodeCssClass = "";
  inputNodeCssText = "";
  // Keyboards that suggest words and fill in passwords release no keys: the input itself must tell of its changes.
  override markupString =
    `<div id="{@id}" class="zorvquib-TextBoxWithLabel {@cssClass}" style="{@cssText}">` +
    `<span class="zorvquib-TextBox-label">{@en@label}</span>` +
    `<input class="zorvquib-TextBox {@inputNodeCssClass}" style="{@inputNodeCssText}" title="{@tooltip}" type="{@type}"` +
    ` size="{@size}" maxlength="{@maxLength}" index="{@tabIndex}" zorvAttach:focus,keyup,input,blur>` +
    `<span class="zorvquib-TextBox-label-right">{@en@rightLabel}</span></div>`;
  override markupSlots = {
    inputNode: slot(1),
  };
  override markupMethods: MarkupMethods = {
    ...TextBox.prototype.markupMethods,
    oncssClassChange(this: TextBoxWithLabel, isFirstPaint) {
      if (!isFirstPaint) this.domNode!.className = `zorvquib-TextBoxWithLabel ${this.cssClass}`;
    },
    onlabelChange(this: TextBoxWithLabel, isFirstPaint) {
      if (!isFirstPaint) this.domNode!.firstElementChild!.textContent = this.label;
    },
  };
}
