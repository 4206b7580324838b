import { scriptClass } from "../../core/classes";
import type { MarkupMethods } from "../../widgets/_HasMarkup";
import { css } from "../../widgets/css";
import { Label } from "../../widgets/Label";

/** An object in a dial of constants. */
@scriptClass("zorvquib.rw.DialItem")
export class DialItem extends Label {
  selected = false;
  override markupString = Label.prototype.markupString.replace(" ", ' tabindex="0" ');
  override markupMethods: MarkupMethods = {
    ...Label.prototype.markupMethods,
    onselectedChange(this: DialItem) {
      css.toggleClass(this.domNode, "selected", this.selected);
    },
  };
}
