import { type Props, scriptClass } from "../../core/classes";
import { desc } from "../../core/locale/descriptors";
import { ET } from "../../core/locale/exprCodes";
import type { AnyMap } from "../../core/root";
import type { DragContext } from "../../widgets/dnd/dnd";
import { LEVEL } from "../conditions/ConditionWalkWithLevel";
import { linkMarkup, type NodeClick } from "../filters/_IsExprNode";
import type { ExprNode } from "../filters/ExprNode";
import { RelationFilterExprTree } from "../filters/editing/RelationFilterExprTree";
import type { NewNode } from "../filters/FilterExpr";
import type { FilterEditor } from "./FilterEditor";
import { editNew, openEditor } from "./ReportFilterExprTree";

const MOVE = "zorvquib-moveToViewLimit";

/** The conditions on the dataset of a grid. */
@scriptClass("zorvquib.fe.RWViewFilterExprTree")
export class RWViewFilterExprTree extends RelationFilterExprTree {
  override cssClass = "zorvquib-expr zorvquib-FE-datasetExpr";
  level: number = LEVEL.DATASET;
  editor!: FilterEditor;
  override onnodeclick = openEditor;

  override init(props?: Props): void {
    super.init(props);
    this.editor.mainExpr = this;
  }

  override onNew(added: NewNode): void {
    if (added.data!.ph) added.data!.isNew = true;
    else editNew(this.editor, added);
  }

  override onBlankClick(): void {
    this.editor.clearSelect();
  }

  override getItemConfig(data: ExprNode, index: number, list: any): AnyMap {
    const { showLimits } = this.editor;
    return {
      ...super.getItemConfig(data, index, list),
      getConditionTextPostfix(this: any) {
        return showLimits && this.data.et === ET.MQ ? linkMarkup(MOVE, "", desc(4978, "Move to view limit")) : "";
      },
    };
  }

  override prenodeclick(this: any, event: NodeClick): void {
    if (event.getTarget().closest(`.${MOVE}`)) this.tree.moveMQNodeToViewLimit(this);
    else RelationFilterExprTree.prototype.prenodeclick.call(this, event);
  }

  moveMQNodeToViewLimit(node: any): void {
    const data: ExprNode = { ...node.data };
    node.parent.remove(node.data);
    this.editor.limitExpr.addSingleCondition(data);
  }

  /** The top takes nodes of the other tree only. */
  override allowDrop(ctxt: DragContext): boolean {
    const { src, tgt } = ctxt;
    return super.allowDrop(ctxt) && tgt?.widget !== src.widget?.tree;
  }
}
