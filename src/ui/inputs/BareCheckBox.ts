/** The box alone, without a label: editors set their own text beside it. With a label: `CheckBox`. */
import { mix, scriptClass } from "../../core/classes";
import type { MarkupMethods } from "../../widgets/_HasMarkup";
import { css } from "../../widgets/css";
import { _TapsClick } from "../../widgets/mixins/_TapsClick";
import { Widget } from "../../widgets/Widget";

@scriptClass("zorvquib.ui.Checkbox")
export class BareCheckBox extends mix(Widget, _TapsClick) {
  checked = false;
  override markupString =
    `<div id="{@id}" class="zorvquib-ui-Checkbox {@cssClass}" style="{@cssText}" zorvAttach:click></div>`;
  override markupMethods: MarkupMethods = {
    onvisibleChange: Widget.visibleMarkupMethod,
    onenabledChange: Widget.enabledMarkupMethod,
    oncheckedChange(this: BareCheckBox) {
      css.toggleClass(this.domNode, "checked", this.checked);
    },
  };

  _onclick(): void {
    this.set("checked", !this.checked);
  }
}
