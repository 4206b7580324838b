/** A picture that a click switches on and off, with its label. */
import { scriptClass } from "../../core/classes";
import type { DomEvent, MarkupMethods } from "../../widgets/_HasMarkup";
import { css } from "../../widgets/css";
import { BLANK } from "../../widgets/Image";
import { CheckBox, checkMarkup } from "./CheckBox";

@scriptClass("zorvquib.ImageCheckBox")
export class ImageCheckBox extends CheckBox {
  override type = "image";
  override cssDisplay = "block";
  /** The picture's address. Without one the style sheet shows the state. */
  src = "";
  override markupString = checkMarkup("zorvquib-CheckBox zorvquib-ImageCheckBox");
  override markupMethods: MarkupMethods = {
    ...CheckBox.prototype.markupMethods,
    oncheckedChange(this: ImageCheckBox) {
      css.toggleClass(this.inputNode, "checked", this.checked);
    },
  };

  override postBuildRendering(): boolean | void {
    this.inputNode!.src = this.src || BLANK;
    return super.postBuildRendering();
  }

  override preclick(_event: DomEvent): void {
    this.set("checked", !this.checked);
  }
}
