import { mix, scriptClass } from "../../core/classes";
import type { DomEvent } from "../../widgets/_HasMarkup";
import { Box } from "../../widgets/boxes";
import { _TapsClick } from "../../widgets/mixins/_TapsClick";

/** Holds the trees of an editor. A click beside them clears their selection. */
@scriptClass("zorvquib.fe.ExprArea")
export class ExprArea extends mix(Box, _TapsClick) {
  override cssClass = "zorvquib-FE-expr-list";
  override markupString = Box.prototype.markupString.replace("></div>", " zorvAttach:click></div>");
  onBlankClick?(): void;

  _onclick(event: DomEvent): void {
    if (!event.getTarget().closest(".zorvquib-expr")) this.onBlankClick?.();
  }
}
