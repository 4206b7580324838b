/** A filter's tree in an editor. */
import { scriptClass } from "../../../core/classes";
import { ET } from "../../../core/locale/exprCodes";
import type { AnyMap } from "../../../core/root";
import { clone } from "../../../core/util/clone";
import { hash } from "../../../core/util/hash";
import type { DragContext } from "../../../widgets/dnd/dnd";
import type { NodeClick } from "../_IsExprNode";
import type { ExprNode } from "../ExprNode";
import { FilterExpr } from "../FilterExpr";
import { refusesSet } from "./ConditionNode";
import { keptOnMetric } from "./sets";

const EDITABLE = new Set<number | undefined>([ET.ANDOR, ET.MQ, ET.AQ, ET.AL, ET.AC, ET.MC, ET.AE]);

function findSelected(list: any): any {
  if (!list.ctxtBuilder?.itemWidgets) return undefined;
  if (list.selectedIndex >= 0) return list.ctxtBuilder.itemWidgets[list.selectedIndex];
  for (const node of list.madeWidgets()) {
    const found = findSelected(node);
    if (found) return found;
  }
  return undefined;
}

@scriptClass("zorvquib.fe.FilterExprTree")
export class FilterExprTree extends FilterExpr {
  override containerResizable = false;
  override draggable = true;
  override dropZone = true;
  override editable = true;

  /** The content of a condition was replaced, for the first time when `wasNew` is set. */
  onConditionEdit(_node: any, _wasNew: boolean): void {}

  override isEditable(data: ExprNode): boolean {
    if (!this.editable) return false;
    // The server's own conditions stay as they are.
    return data.et === ET.XML ? !data.xml || !!data.ph : EDITABLE.has(data.et);
  }

  override getItemConfig(data: ExprNode, index: number, list: any): AnyMap {
    const { prenodeclick: onclick, containerResizable, ondragend, ondrop } = list.tree ?? list;
    return { ...super.getItemConfig(data, index, list), onclick, containerResizable, ondragend, ondrop };
  }

  /** Runs on the node: lets a click pass that the node allows. */
  prenodeclick(this: any, event: NodeClick): void {
    const { part } = event;
    if (!part) return;
    const isAllowed =
      part === "createSet" ||
      part === "createSetOpt" ||
      (part === "andor" ? this.prefixedAndOrEditable : this.editable);
    if (!isAllowed) return;
    if (part === "addCondition") this.tree.addAfter(this);
    else this.tree.onnodeclick?.call(this, event);
  }

  /** Adds a condition behind the node. */
  addAfter(node: any): void {
    node.parent.singleSelect(node.parent.itemIndex(node.data));
    this.newCondition();
  }

  /** Replaces what the record of a node says. It stays the same object, in its place in the filter. */
  modifyConditionNode(node: any, content: ExprNode): void {
    const data: ExprNode = node.data;
    const wasNew = "isNew" in data;
    const kept = keptOnMetric(data, content);
    hash.clear(data);
    Object.assign(data, kept, clone(content));
    delete data.isNew;
    node.repaint();
    node.set("noCreateSet", refusesSet(data));
    node.tree.onConditionEdit(node, wasNew);
  }

  /** The selected node, at any depth. */
  getSelectedItemWidget(): any {
    return findSelected(this);
  }

  /** An empty tree has no node to drop something beside. */
  override ondragenter(ctxt: DragContext): void {
    this.dropCuePos = { left: 0, top: 0, idx: 0, idxActual: 0 };
    super.ondragenter(ctxt);
  }
}
