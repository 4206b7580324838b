import { type Class, defineMixin } from "../../core/classes";
import type { SelectionEvent } from "../../ui/lists/_ListSelections";
import type { ListBase } from "../../ui/lists/ListBase";
import type { DomEvent } from "../../widgets/_HasMarkup";
import { isPlaceholder } from "./placeholders";
import { onWalkChange } from "./walkLists";

interface ClickedList {
  doItemSelect(item: any, event?: DomEvent): void;
  getItemMarkup(item: any, index: number): string;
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

      /** Keys reach the choices. */
      override getItemMarkup(item: any, index: number): string {
        const markup = super.getItemMarkup(item, index);
        return isPlaceholder(item) ? markup : markup.replace(" ", ' tabindex="0" ');
      }

      /** Copies: lists write on their items, and these belong to the filter. */
      override _set_items(name: string, items: any[] | null): boolean {
        const own = items?.map((item) => (isPlaceholder(item) ? item : { ...item }));
        return super._set_items(name, own ?? null);
      }

      /** A placeholder may show in several lists, each time at another place. */
      override doItemSelect(item: any, event?: DomEvent): void {
        item._renderIdx = this.items.indexOf(item);
        super.doItemSelect(item, event);
      }
    },
);
