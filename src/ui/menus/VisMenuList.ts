/** Choices that look like menu entries, inside a menu editor. A choice makes the editor's data valid. */
import { mix, scriptClass } from "../../core/classes";
import { _TapsClick } from "../../widgets/mixins/_TapsClick";
import { _IsList, type ItemProps } from "../lists/_IsList";
import type { SelectionEvent } from "../lists/_ListSelections";
import { ListBase } from "../lists/ListBase";

@scriptClass("zorvquib.VisMenuList")
export class VisMenuList extends mix(ListBase, _IsList, _TapsClick) {
  override selectionPolicy: string | null = "toggle";

  override getItemProps(item: any, index: number): ItemProps {
    const props = super.getItemProps(item, index);
    props.tag = "a";
    props.addCls("zorvquib-ui-Menu-item");
    return props;
  }

  override _onselectionChange(event: SelectionEvent): void {
    super._onselectionChange(event);
    this.parent?.data?.set?.("valid", true);
  }
}
