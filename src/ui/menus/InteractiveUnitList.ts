/** Objects of a dataset, which look like menu entries. A press chooses one and leaves no selection. */
import { mix, scriptClass } from "../../core/classes";
import { _TapsClick } from "../../widgets/mixins/_TapsClick";
import { _IsList, type ItemProps } from "../lists/_IsList";
import { ListBase } from "../lists/ListBase";

@scriptClass("zorvquib.qx.ui.InteractiveUnitList")
export class InteractiveUnitList extends mix(ListBase, _IsList, _TapsClick) {
  draggable = false;
  /** A style class for objects that have a menu. */
  CLS_HAS_MENU = "";
  override listHooks: { select?(list: any, unit: any): unknown } = {};

  override getItemProps(item: any, index: number): ItemProps {
    const props = super.getItemProps(item, index);
    props.addCls(`zorvquib-ui-Menu-item ${this.CLS_HAS_MENU}`);
    return props;
  }

  override doItemSelect(unit: any): void {
    this.listHooks.select?.(this, unit);
  }
}
