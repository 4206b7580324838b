/** A box to tick, with its label: the browser's own input. The other boxes to tick stand beside this one. */

import { mix, scriptClass } from "../../core/classes";
import { string } from "../../core/util/string";
import type { DomEvent, MarkupMethods } from "../../widgets/_HasMarkup";
import { css } from "../../widgets/css";
import { _TapsClick } from "../../widgets/mixins/_TapsClick";
import { slot } from "../../widgets/slot";
import { Widget } from "../../widgets/Widget";

/** The markup of all controls of this kind. */
export const checkMarkup = (cssClass: string) =>
  `<span id="{@id}" class="${cssClass} {@cssClass}" style="{@cssText}" title="{@tooltip}">` +
  `<input id="{@id}_input" type="{@type}" name="{@name}" value="{@value}" tabindex="{@tabIndex}" tstid="{@tstid}"` +
  ` zorvAttach:click><label for="{@id}_input"></label></span>`;

@scriptClass("zorvquib.CheckBox")
export class CheckBox extends mix(Widget, _TapsClick) {
  type = "checkbox";
  label = "";
  /** The choices of one name exclude each other. */
  name: string | null = null;
  checked = false;
  value: any = "";
  tabIndex: number | string = "";
  tstid = "";
  override cssDisplay = "inline";
  inputNode?: HTMLInputElement;
  labelNode?: HTMLElement;
  override markupString = checkMarkup("zorvquib-CheckBox");
  override markupSlots = {
    inputNode: slot(0),
    labelNode: slot(-1),
  };
  override markupMethods: MarkupMethods = {
    onvisibleChange: Widget.visibleMarkupMethod,
    onenabledChange(this: CheckBox) {
      this.inputNode!.disabled = !this.enabled;
      css.toggleClass(this.domNode, "disabled", !this.enabled);
    },
    onlabelChange(this: CheckBox) {
      this.labelNode!.innerHTML = string.toMarkup(this.label);
    },
    oncheckedChange(this: CheckBox) {
      this.inputNode!.checked = this.checked;
    },
  };

  preclick(_event: DomEvent): void {
    this.set("checked", this.inputNode!.checked);
  }

  isChecked(): boolean {
    return this.inputNode!.checked;
  }
}
