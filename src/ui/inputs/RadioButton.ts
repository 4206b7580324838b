/** One of several choices that exclude each other, with its label. */
import { scriptClass } from "../../core/classes";
import { CheckBox, checkMarkup } from "./CheckBox";

@scriptClass("zorvquib.RadioButton")
export class RadioButton extends CheckBox {
  override type = "radio";
  override markupString = checkMarkup("zorvquib-RadioButton");
}
