/** A list for the mouse that tells apart what a selection change takes away and what it adds. */
import { mix, scriptClass } from "../../core/classes";
import { _TapsClick } from "../../widgets/mixins/_TapsClick";
import { _IsList } from "./_IsList";
import { type Entry, indexOf, type SelectionEvent } from "./_ListSelections";
import { ListBase } from "./ListBase";

export interface SelectionInfo {
  added: Entry[];
  removed: Entry[];
  /** The selected items were selected once more. */
  isReselect: boolean;
}

function holdSame(a: Entry[], b: Entry[]): boolean {
  const indices = new Set(a.map(indexOf));
  return a.length === b.length && b.every((entry) => indices.has(indexOf(entry)));
}

@scriptClass("zorvquib.ui.List")
export class WebList extends mix(ListBase, _IsList, _TapsClick) {
  selectionAdded(_info: SelectionInfo): void {}
  selectionRemoved(_info: SelectionInfo): void {}

  override _onselectionChange(event: SelectionEvent): void {
    super._onselectionChange(event);
    const { added = [], removed = [] } = event;
    if (removed.length) this.selectionRemoved({ added, removed, isReselect: false });
    if (added.length) this.selectionAdded({ added, removed, isReselect: holdSame(added, removed) });
  }
}
