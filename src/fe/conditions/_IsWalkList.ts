import { type Class, defineMixin } from "../../core/classes";
import type { SelectionEvent } from "../../ui/lists/_ListSelections";
import type { ListBase } from "../../ui/lists/ListBase";
import type { DomEvent } from "../../widgets/_HasMarkup";
import { onWalkChange } from "./walkLists";

interface ClickedList {
  doItemSelect(item: any, event?: DomEvent): void;
}

/** Makes a list of choices one of the walk's. */
export const _IsWalkList = defineMixin(
  "zorvquib.rw._IsWalkList",
  <S extends Class<ListBase & ClickedList>>(Super: S) =>
    class extends Super {
      updating = false;

      override _onselectionChange(event: SelectionEvent): void {
        super._onselectionChange(event);
        onWalkChange(this, event);
      }

      /** Several lists may show the same item, each at another place. */
      override doItemSelect(item: any, event?: DomEvent): void {
        item._renderIdx = this.items.indexOf(item);
        super.doItemSelect(item, event);
      }
    },
);
