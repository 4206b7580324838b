/** A check box that stands between on and off until it is touched first. */
import { scriptClass } from "../../core/classes";
import type { MarkupMethods } from "../../widgets/_HasMarkup";
import { css } from "../../widgets/css";
import { Label } from "../../widgets/Label";

@scriptClass("zorvquib.TristateCheckBox")
export class TristateCheckBox extends Label {
  override cssClass = "tristate";
  /** Neither on nor off. */
  grayed = true;
  checked = true;
  override markupMethods: MarkupMethods = {
    ...Label.prototype.markupMethods,
    oncheckedChange(this: TristateCheckBox) {
      css.toggleClass(this.domNode, "checked", this.checked);
    },
    ongrayedChange(this: TristateCheckBox) {
      css.toggleClass(this.domNode, "grayed", this.grayed);
    },
  };

  /** The first click only leaves the state between. */
  _onclick(_event?: unknown): void {
    if (this.grayed) this.set("grayed", false);
    else this.set("checked", !this.checked);
  }
}
