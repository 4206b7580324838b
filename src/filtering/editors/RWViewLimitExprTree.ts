import { type Props, scriptClass } from "../../core/classes";
import { desc } from "../../core/locale/descriptors";
import { ET, FN } from "../../core/locale/exprCodes";
import type { AnyMap } from "../../core/root";
import { isSameTree } from "../../ui/mapped/itemDrags";
import type { DragContext } from "../../widgets/dnd/dnd";
import { ConditionWalk } from "../conditions/ConditionWalk";
import { LEVEL } from "../conditions/ConditionWalkWithLevel";
import { isOnMetric } from "../conditions/constants";
import type { AllowedTypes } from "../conditions/TargetList";
import { linkMarkup, type NodeClick } from "../filters/_IsExprNode";
import { type ExprNode, isGroup } from "../filters/ExprNode";
import { FilterExprTree } from "../filters/editing/FilterExprTree";
import type { FilterEditor } from "./FilterEditor";
import { openEditor } from "./ReportFilterExprTree";

const MOVE = "zorvquib-moveToViewFilter";

/** The one metric that the node is about; null for several. It stays on the node. */
function metricOf(node: ExprNode): string | null | undefined {
  if ("mdxUnitId" in node) return node["mdxUnitId"];
  let id: string | null | undefined;
  if (isOnMetric(node)) id = node.m?.did || null;
  else if (isGroup(node)) {
    const ids = new Set((node.nds ?? []).map(metricOf));
    id = ids.size > 1 ? null : [...ids][0];
  }
  node["mdxUnitId"] = id;
  return id;
}

const join = (...nds: ExprNode[]): ExprNode => ({ et: ET.ANDOR, fn: FN.AND, nds });

/** The conditions on the metrics of a grid's template. Those on one metric stay together. */
@scriptClass("zorvquib.fe.RWViewLimitExprTree")
export class RWViewLimitExprTree extends FilterExprTree {
  override cssClass = "zorvquib-expr zorvquib-FE-limitExpr";
  level: number = LEVEL.TEMPLATE;
  editor!: FilterEditor;
  validExprTypes: AllowedTypes = { [ET.MQ]: true };
  override onnodeclick = openEditor;

  override init(props?: Props): void {
    super.init(props);
    this.editor.limitExpr = this;
  }

  override onBlankClick(): void {
    this.editor.clearSelect();
  }

  override getItemConfig(data: ExprNode, index: number, list: any): AnyMap {
    const id = metricOf(data);
    const isUnit = !!id && (list === this || list.parent === this);
    return {
      ...super.getItemConfig(data, index, list),
      cssClass: isUnit ? "per-metric-limit" : "",
      getConditionTextPostfix(this: any) {
        const canMove = this.data.et === ET.MQ && !ConditionWalk.isMdxDM(this.data.m?.did);
        return canMove ? linkMarkup(MOVE, "", desc(9746, "Move to view filter")) : "";
      },
    };
  }

  /** How the conditions on different metrics are joined is fixed. */
  override isEditable(data: ExprNode): boolean {
    return !!metricOf(data) && super.isEditable(data);
  }

  override prenodeclick(this: any, event: NodeClick): void {
    if (event.getTarget().closest(`.${MOVE}`)) this.tree.moveMQNodeToViewFilter(this);
    else FilterExprTree.prototype.prenodeclick.call(this, event);
  }

  moveMQNodeToViewFilter(node: any): void {
    const { data } = node;
    node.parent.remove(data);
    this.editor.mainExpr.addSingleCondition(data);
  }

  override onConditionEdit(node: any): void {
    node.data.mdxUnitId = node.data.m?.did;
    this.regroup(node);
  }

  override addSingleCondition(content: ExprNode): any {
    const node = super.addSingleCondition(content);
    this.regroup(node);
    return node;
  }

  /** Brings the condition together with the others on its metric. */
  private regroup({ data, parent }: any): void {
    const id = metricOf(data);
    if (parent === this || metricOf(parent.data) === id) return;
    const [top] = this.madeWidgets();
    if (metricOf(top.data)) {
      parent.remove(data);
      const others: ExprNode = this.items![0];
      this.remove(0);
      this.add([join(others, data)], 0);
      return;
    }
    const nodes: ExprNode[] = top.items;
    const at = nodes.findIndex((node) => node !== data && metricOf(node) === id);
    const found = nodes[at];
    if (!found) {
      if (parent === top) return;
      top.add([data], nodes.length);
    } else if (isGroup(found)) top.ctxtBuilder.itemWidgets[at].add([data], found.nds!.length);
    else {
      top.add([join(found, data)], at + 1);
      top.remove(at, true);
    }
    parent.remove(data);
  }

  /** From this tree only to the others on the same metric, from the other one only conditions on a metric. */
  override allowDrop(ctxt: DragContext): boolean {
    const { src, tgt } = ctxt;
    const dragged: ExprNode[] = Array.isArray(src.data) ? src.data : [src.data ?? {}];
    if (!isSameTree(ctxt)) return dragged.every(({ et }) => et === ET.MQ);
    const { data } = tgt!.widget;
    if (!isGroup(data)) return false;
    return tgt!.widget === src.widget || dragged.every((node) => metricOf(node) === metricOf(data));
  }

  /** Runs on the list that takes the nodes. Those of the other tree find their place by themselves. */
  override ondrop(this: any, ctxt: DragContext): void {
    const { src } = ctxt;
    if (src.data && !isSameTree(ctxt)) {
      const indices: number[] = src.data.indices ?? [src.data.index];
      const nodes: ExprNode[] = indices.map((index) => src.widget.items[index]);
      // All at once: a group that loses most of its nodes ends, and takes its list along.
      src.widget.remove(indices);
      for (const node of nodes) this.tree.addSingleCondition({ ...node });
      src.data = null;
    }
    FilterExprTree.prototype.ondrop.call(this, ctxt);
  }

  /** Runs on the list that the nodes come from. */
  override ondragend(this: any, ctxt: DragContext): void {
    const { src, tgt } = ctxt;
    if (src.data && tgt?.widget?.tree && !isSameTree(ctxt)) this.remove(src.data.indices ?? src.data.index);
    else FilterExprTree.prototype.ondragend.call(this, ctxt);
  }
}
