/** A filter's tree with relationship sets and dynamic conditions. Each set shows its condition in such a tree too. */
import { type Class, scriptClass } from "../../../core/classes";
import { ET } from "../../../core/locale/exprCodes";
import type { AnyMap } from "../../../core/root";
import { page } from "../../../host/page";
import type { NodeClick } from "../_IsExprNode";
import type { ExprNode } from "../ExprNode";
import type { NewNode } from "../FilterExpr";
import { AndOrNode } from "./AndOrNode";
import { ConditionNode } from "./ConditionNode";
import { DynamicNode } from "./DynamicNode";
import { FilterExprTree } from "./FilterExprTree";
import { nameFactory } from "./nameFactory";
import { RelationNode } from "./RelationNode";
import { isMetricSet, nodesOfSet, type SetRequest, toMetricSet } from "./sets";

@scriptClass("zorvquib.fe.RelationFilterExprTree")
export class RelationFilterExprTree extends FilterExprTree {
  override nodeClassMap: Record<string, Class<any>> = {
    [ET.ANDOR]: AndOrNode,
    [ET.RLS]: RelationNode,
    ph: DynamicNode,
    "*": ConditionNode,
  };
  nameFactory = nameFactory;
  /** The tree that holds the set, when this one shows the condition of a set. */
  rootTree?: RelationFilterExprTree;

  /** The tree in a set: nothing in there is a set. */
  newInnerTree(items: ExprNode[], rootTree: RelationFilterExprTree): RelationFilterExprTree {
    const { [ET.RLS]: _set, ...nodeClassMap } = this.nodeClassMap;
    const onNew = (added: NewNode) => rootTree.onNew?.(added);
    return new RelationFilterExprTree({ items, rootTree, nodeClassMap, onNew, draggable: false, dropZone: false });
  }

  override getItemIdentityProp(data: ExprNode): string | number {
    if (data.ph) return "ph";
    return isMetricSet(data) ? ET.RLS : data.et!;
  }

  /** A set in a set can't be shown, so it stays as it is. */
  override isEditable(data: ExprNode): boolean {
    return data.et === ET.RLS ? this.editable && !this.rootTree : super.isEditable(data);
  }

  override getItemConfig(data: ExprNode, index: number, list: any): AnyMap {
    const config = super.getItemConfig(data, index, list);
    const { rootTree } = (list.tree ?? list) as RelationFilterExprTree;
    return rootTree ? { ...config, rootTree, noRelation: true, inRelation: true } : config;
  }

  /** Runs on the node. In a set, the editor is that of the tree around it. */
  override prenodeclick(this: any, event: NodeClick): void {
    const { rootTree } = this;
    if (!rootTree) FilterExprTree.prototype.prenodeclick.call(this, event);
    else if (event.part && this.editable) {
      event.editor = rootTree.editor;
      if (event.part === "addCondition") this.tree.addAfter(this);
      else rootTree.onnodeclick?.call(this, event);
    }
  }

  /** With a set selected, the condition goes into it. One on a metric has no room for another. */
  override newCondition(content?: ExprNode): NewNode {
    const { ph } = content ?? {};
    if (ph) ph.idx ||= page.zorvApp?.docModelData?.phIndex || 0;
    const node = this.getSelectedItemWidget();
    if (node instanceof RelationNode && node.selected && !node.isMetricSet) return node.newCondition(content);
    return super.newCondition(content);
  }

  /** A metric set whose condition is no longer on a metric is a plain condition. */
  override modifyConditionNode(node: any, content: ExprNode): void {
    super.modifyConditionNode(node, content);
    const { parent: set } = this;
    if (!set || set.data !== node.data) return;
    if (isMetricSet(set.data)) set.repaint();
    else {
      const { parent: list, data } = set;
      const at = list.itemIndex(data);
      list.remove(at, true);
      list.add([data], at);
    }
  }

  override addAfter(node: any): void {
    const { parent, rootTree } = this;
    if (!parent?.isMetricSet) super.addAfter(node);
    else rootTree!.addAfter(parent);
  }

  /** Puts a node at the top into a set. */
  createSet([index = -1]: readonly number[], request: SetRequest): void {
    const { rq, cq, isMetric } = request;
    if (!rq || !cq) return;
    this.remove(cq);
    if (!isMetric) rq.nds = [cq];
    this.add([isMetric ? toMetricSet(request) : rq], index);
  }

  removeSet({ data }: { data: ExprNode }): void {
    this.remove(data);
    this.add(nodesOfSet(data), 0);
  }
}
