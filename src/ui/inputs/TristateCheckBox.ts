/** A label to tick that begins neither on nor off. Grids draw their boxes with it. */
import { scriptClass } from "../../core/classes";
import type { MarkupMethods } from "../../widgets/_HasMarkup";
import { css } from "../../widgets/css";
import { Label } from "../../widgets/Label";

const classMethod = (name: "checked" | "grayed") =>
  function (this: TristateCheckBox) {
    css.toggleClass(this.domNode, name, this[name]);
  };

@scriptClass("zorvquib.TristateCheckBox")
export class TristateCheckBox extends Label {
  override cssClass = "tristate";
  /** Neither on nor off, until the first click. */
  grayed = true;
  checked = true;
  override markupMethods: MarkupMethods = {
    ...Label.prototype.markupMethods,
    oncheckedChange: classMethod("checked"),
    ongrayedChange: classMethod("grayed"),
  };

  _onclick(_event?: unknown): void {
    if (this.grayed) this.set("grayed", false);
    else this.set("checked", !this.checked);
  }
}
