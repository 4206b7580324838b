/** Edits the filter of a grid: the conditions on its dataset, and those on the metrics of its template. */
import { configure, type Props, scriptClass } from "../../core/classes";
import { desc } from "../../core/locale/descriptors";
import { ET } from "../../core/locale/exprCodes";
import { Label } from "../../widgets/Label";
import { ConditionWalkWithLevel, LEVEL } from "../conditions/ConditionWalkWithLevel";
import type { ExprNode } from "../filters/ExprNode";
import { type AddCommand, FilterEditorBase } from "./FilterEditorBase";
import { RWViewFilterExprTree } from "./RWViewFilterExprTree";
import { RWViewLimitExprTree } from "./RWViewLimitExprTree";

@scriptClass("zorvquib.fe.FilterEditor")
export class FilterEditor extends FilterEditorBase {
  declare mainExpr: RWViewFilterExprTree;
  /** The tree of the template's conditions. */
  limitExpr!: RWViewLimitExprTree;

  override getExpressionContentsConfig(): Props[] {
    const { model, showLimits: visible } = this;
    const header = (text: string, kind: string, isShown = true) =>
      configure(Label, { text, cssClass: `zorvquib-FE-expr-header ${kind}`, visible: isShown });
    return [
      header(desc(11746, "Dataset Level Conditions"), "dl"),
      configure(RWViewFilterExprTree, { alias: "ve", editor: this, items: model.exprForest ?? [] }),
      header(desc(11747, "Template Level Conditions"), "tl", visible),
      configure(RWViewLimitExprTree, { alias: "vle", editor: this, items: model.limitExprForest ?? [], visible }),
    ];
  }

  override getConditionWalkConfig(): Props {
    return { ...super.getConditionWalkConfig(), ...configure(ConditionWalkWithLevel, {}) };
  }

  override getAddConditionList(): AddCommand[] {
    const newDynamic = () => void this.mainExpr.newCondition({ et: ET.XML, idc: 1, ph: {} });
    return [...super.getAddConditionList(), { n: desc(12055, "Add Dynamic Condition"), handler: newDynamic }];
  }

  override showForests(): void {
    const { exprForest, limitExprForest } = this.model;
    // Other conditions have the names now.
    this.mainExpr.nameFactory.clear();
    this.mainExpr.set("items", exprForest);
    this.limitExpr.set("items", limitExprForest);
  }

  override clearSelect(): void {
    this.mainExpr.clearTreeSelect();
    this.limitExpr.clearTreeSelect();
  }

  /** A condition that now counts elsewhere moves to the other tree. */
  override onConditionEdit(node: any, content: ExprNode): void {
    const { level } = node.tree;
    if (level === undefined || level === node.level) {
      super.onConditionEdit(node, content);
      return;
    }
    const other = node.level === LEVEL.TEMPLATE ? this.limitExpr : this.mainExpr;
    node.parent.remove(node.data);
    other.addSingleCondition(content);
  }
}
