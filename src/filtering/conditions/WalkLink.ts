import { mix, scriptClass } from "../../core/classes";
import { Label } from "../../widgets/Label";
import { _TapsClick } from "../../widgets/mixins/_TapsClick";

/** A text in a column that opens something. A finger that scrolls the column over it opens nothing. */
@scriptClass("zorvquib.rw.WalkLink")
export class WalkLink extends mix(Label, _TapsClick) {
  override cssClass = "zorvquib-walkstep-browse";
  override markupString = Label.prototype.markupString.replace(" ", ' role="button" tabindex="0" ');
}
