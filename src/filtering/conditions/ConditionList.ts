import { mix, scriptClass } from "../../core/classes";
import { string } from "../../core/util/string";
import { _IsList, type ItemProps, SELECTED_CLS } from "../../ui/lists/_IsList";
import { ListBase } from "../../ui/lists/ListBase";
import { _TapsClick } from "../../widgets/mixins/_TapsClick";
import { iconClassOf } from "../filters/ExprNode";
import { _IsWalkList } from "./_IsWalkList";

/** The list of a column in which one thing is chosen. */
@scriptClass("zorvquib.rw.ConditionList")
export class ConditionList extends mix(ListBase, _IsList, _TapsClick, _IsWalkList) {
  override allowUnlistedValues = true;
  override itemIdField = "did";

  override getItemProps(item: any, index: number): ItemProps {
    const props = super.getItemProps(item, index);
    props.n = item.n || "\u00A0";
    const classes = [props.sel && SELECTED_CLS, item.css, iconClassOf(item)];
    props.cls = string.encodeXMLAttribute(classes.filter(Boolean).join(" "));
    return props;
  }
}
