/** The list in the popup of a control that shows a choice. It tells what the user picks, and not what its owner does. */
import { scriptClass } from "../../core/classes";
import { indexOf } from "../lists/_ListSelections";
import type { SelectionInfo } from "../lists/WebList";
import { PopupList } from "../menus/PopupList";

@scriptClass("zorvquib.ui.ChoiceList")
export class ChoiceList extends PopupList {
  override selectionPolicy = "reselect";
  override useRichTooltip = true;
  override showTooltipForLargeText = true;
  _isFollowing = false;
  /** The user has picked the item of that index, which may be the chosen one. */
  onpick(_index: number): void {}

  override selectionAdded({ added }: SelectionInfo): void {
    if (!this._isFollowing) this.onpick(indexOf(added[0]!));
  }

  /** Brings the list in line with its owner. */
  follow(change: (list: this) => void): void {
    this._isFollowing = true;
    try {
      change(this);
    } finally {
      this._isFollowing = false;
    }
  }
}
