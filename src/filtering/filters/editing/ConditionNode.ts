/** A condition in an editor: it also offers to add another one, and to make a relationship set of it. */
import { mix, type Props, scriptClass } from "../../../core/classes";
import { desc } from "../../../core/locale/descriptors";
import { ET } from "../../../core/locale/exprCodes";
import { page } from "../../../host/page";
import { linkMarkup } from "../_IsExprNode";
import { ConditionNode as PlainConditionNode } from "../ConditionNode";
import type { ExprNode } from "../ExprNode";
import { _IsRelationTreeNode, relationMarkupMethods } from "./_IsRelationTreeNode";

/** Without advanced filters, a condition on a metric can't become a set. */
export const refusesSet = ({ et }: ExprNode): boolean =>
  (et === ET.MQ || et === ET.MC) && !page.zorvApp?.supportAdvFilter;

@scriptClass("zorvquib.fe.ConditionNode")
export class ConditionNode extends mix(PlainConditionNode, _IsRelationTreeNode) {
  noCreateSet = false;
  override markupMethods = { ...PlainConditionNode.prototype.markupMethods, ...relationMarkupMethods };

  override init(props?: Props): void {
    super.init(props);
    this.emptyText ??= desc(5893, "New Condition");
    if (this.data?.et) this.noCreateSet = refusesSet(this.data);
  }

  override get endMarkup(): string {
    return super.endMarkup + linkMarkup("zorvquib-add-cond", desc(1994, "Add Condition")) + this.createSetHtml;
  }

  override partAt(target: Element): string | undefined {
    return target.closest(".zorvquib-add-cond") ? "addCondition" : super.partAt(target);
  }
}
