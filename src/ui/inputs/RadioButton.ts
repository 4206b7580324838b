/** One of several choices that exclude each other, with its label. */
import { scriptClass } from "../../core/classes";
import type { ObjEvent } from "../../core/Obj";
import { all } from "../../core/registry";
import { CheckBox, checkMarkup } from "./CheckBox";

@scriptClass("zorvquib.RadioButton")
export class RadioButton extends CheckBox {
  override type = "radio";
  override markupString = checkMarkup("zorvquib-RadioButton");

  /** The browser turns the other choices of that name off, and they have to say so. */
  _oncheckedChange({ value }: ObjEvent): void {
    if (!value || !this.name) return;
    for (const { id } of document.getElementsByName(this.name)) {
      const other = all[id.replace(/_input$/, "")];
      if (other instanceof RadioButton && other !== this) other.set("checked", false);
    }
  }
}
