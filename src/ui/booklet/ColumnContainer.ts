import { mix, scriptClass } from "../../core/classes";
import type { MarkupMethods } from "../../widgets/_HasMarkup";
import { Box } from "../../widgets/boxes";
import { css } from "../../widgets/css";
import { _HasScroller } from "../../widgets/touch/_HasScroller";

const content = function (this: ColumnContainer) {
  return this.domNode!.firstElementChild as HTMLElement;
};

/** A column of a column walk. It scrolls by itself. */
@scriptClass("zorvquib.ui.ColumnContainer")
export class ColumnContainer extends mix(Box, _HasScroller) {
  /** Whether it is the walk's current column. */
  active = false;
  /** The column after this one. */
  next?: ColumnContainer;
  /** Its position, given by the walk. */
  idx?: number;
  override markupString =
    `<div id="{@id}" class="zorvquib-ui-ColumnContainer {@cssClass}" style="{@cssText}"><div></div></div>`;
  override markupSlots = { containerNode: content, scrollNode: content };
  override markupMethods: MarkupMethods = {
    ...Box.prototype.markupMethods,
    onnextChange(this: ColumnContainer) {
      css.toggleClass(this.domNode, "hasNext", this.next);
    },
    onactiveChange(this: ColumnContainer) {
      css.toggleClass(this.domNode, "active", this.active);
    },
  };

  _onactiveChange(): void {
    this.next?.updateColumnContainer();
  }

  /** Brings the column in line with those before it. Whoever overrides it passes the call on, as this one does. */
  updateColumnContainer(): void {
    this.next?.updateColumnContainer();
  }
}
