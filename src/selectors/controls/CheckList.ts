/** The elements with marks beside them: rings for one choice, boxes for several. */
import { mix, type Props, scriptClass } from "../../core/classes";
import { SimpleList } from "../../ui/lists/SimpleList";
import { css } from "../../widgets/css";
import { _SupportsHoriz } from "./_SupportsHoriz";

@scriptClass("zorvquib.android.selectors.CheckList")
export class CheckList extends mix(SimpleList, _SupportsHoriz) {
  override init(props?: Props): void {
    super.init(props);
    css.addWidgetCssClass(this, this.multiSelect ? ["selector-checklist", "multi"] : "selector-checklist");
  }
}
