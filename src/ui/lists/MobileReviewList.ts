/** A check list that only shows its items until its dialog switches to deleting them. */
import { type Props, scriptClass } from "../../core/classes";
import { css } from "../../widgets/css";
import type { Touch } from "../../widgets/touch/_TouchGestures";
import { SELECTED_CLS } from "./_IsList";
import { MobileCheckList } from "./MobileCheckList";

/** The dialog that holds the list. */
interface ReviewDialog {
  /** The items are only shown. */
  selectionHidden: boolean;
  setDeleteActions(mode: string): void;
  /** Shows on the button that selects all whether none, some or all items are selected. */
  updateTitleBarButtonClass(cssClass: string): void;
}

@scriptClass("zorvquib.ui.MobileReviewList")
export class MobileReviewList extends MobileCheckList {
  declare parent: ReviewDialog;
  override listHooks = {
    select(this: MobileReviewList, node: HTMLElement): boolean {
      this.showGlow(node);
      if (this.parent.selectionHidden) this.selectedIndices = {};
      else {
        this.updateButton();
        css.addClass(node, SELECTED_CLS);
      }
      return true;
    },
    unselect(this: MobileReviewList, node: HTMLElement): boolean {
      if (this.multiSelect) this.showGlow(node);
      this.updateButton();
      css.removeClass(node, SELECTED_CLS);
      return true;
    },
  };

  override init(props?: Props): void {
    super.init(props);
    if (this.multiSelect) css.addWidgetCssClass(this, "hidden");
  }

  /** Selects all items, or none when some are selected, without an event. */
  selectAll(): void {
    const isAny = this._removeAll().length > 0;
    if (!isAny) this._addSelections([...this.items.keys()]);
    this.items.forEach((_, index) => {
      css.toggleClass(this._getItemNode(index), SELECTED_CLS, !isAny);
    });
    this.updateButton();
  }

  override touchSelectBegin(touch: Touch): any {
    if (this.parent.selectionHidden) this.parent.setDeleteActions("delete");
    return super.touchSelectBegin(touch);
  }

  private updateButton(): void {
    const count = Object.keys(this.selectedIndices).length;
    const state = count === this.items.length ? "Full" : "Semi";
    this.parent.updateTitleBarButtonClass(`btnCheck${count ? state : "None"}`);
  }
}
