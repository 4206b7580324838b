/** The tree of a filter. It shows the records of its nodes and changes them in place. */
import { type Class, scriptClass } from "../../core/classes";
import { ET, FN } from "../../core/locale/exprCodes";
import type { AnyMap } from "../../core/root";
import type { ItemsEvent } from "../../ui/mapped/ListSelector";
import { WidgetTree } from "../../ui/mapped/WidgetTree";
import type { DomEvent } from "../../widgets/_HasMarkup";
import type { DragContext } from "../../widgets/dnd/dnd";
import { dom } from "../../widgets/dom";
import { isOnConnector, type NodeClick, placeNodes } from "./_IsExprNode";
import { AndOrNode } from "./AndOrNode";
import { ConditionNode } from "./ConditionNode";
import { type ExprNode, isGroup } from "./ExprNode";
import { allowsNodes, dragDataOfNodes, dropNodes, endNodeDrag } from "./nodeDrags";

/** Where a new node stands. */
export interface NewNode {
  /** The list that holds it. */
  widget: any;
  index: number;
  data?: ExprNode;
}

/** Behind the last one that is selected, or at the end. */
const placeIn = (list: any): number => (list.sortSelectedIndices().at(-1) ?? list.items.length - 1) + 1;

@scriptClass("zorvquib.FilterExpr")
export class FilterExpr extends WidgetTree {
  override renderOnScroll = false;
  override itemIdField = undefined!;
  /** The records are the lists that the nodes show. */
  override makeObservable = true;
  /** `getItemIdentityProp` of a record → the class of its node; "*" for all others. */
  nodeClassMap: Record<string, Class<any>> = { [ET.ANDOR]: AndOrNode, "*": ConditionNode };
  editable = false;
  isEditable?(node: ExprNode): boolean;
  /** Run on the node. */
  onnodeclick?(event: NodeClick): void;
  onnodeadd?(event: ItemsEvent): void;
  onnoderemove?(event: ItemsEvent): void;
  /** Hears of each condition that `newCondition` makes. */
  onNew?(added: NewNode): void;

  override itemFunction(data: ExprNode, index: number, list: any): any {
    const tree: FilterExpr = list.tree ?? list;
    const Node = tree.nodeClassMap[tree.getItemIdentityProp(data)] ?? tree.nodeClassMap["*"]!;
    return new Node(tree.getItemConfig(data, index, list));
  }

  /** Tells which class shows the record. */
  getItemIdentityProp(data: ExprNode): string | number {
    return data.et!;
  }

  getItemConfig(data: ExprNode, index: number, list: any): AnyMap {
    const tree: FilterExpr = list.tree ?? list;
    const { onnodeclick: onclick, onnodeadd: onadd, onnoderemove: onremove } = tree;
    const common = {
      data,
      tree,
      parent: list,
      isFirst: !index,
      editable: tree.isEditable?.(data) ?? tree.editable,
      bindings: { prefixedAndOrEditable: "this.parent.editable" },
      makeObservable: list.makeObservable,
      onclick,
      onadd,
      onremove,
    };
    if (!isGroup(data)) return { ...common, draggable: false, dropZone: false, allowCopy: false };
    const { draggable, dropZone, allowCopy, allowDrop } = tree;
    const { itemFunction } = list;
    return { ...common, itemFunction, draggable, dropZone, allowCopy, allowDrop: dropZone ? allowDrop : undefined };
  }

  /** Adds a condition where something is selected, and tells `onNew`. */
  newCondition(data: ExprNode = { et: ET.AQ }): NewNode {
    const { selectionParentNode: list } = this;
    const isInGroup = list !== this && list?.hasRendered && isGroup(list.data);
    const place = isInGroup ? { widget: list, index: list.add([data], placeIn(list)) } : this.addCondition([data])!;
    const added = { ...place, data };
    this.onNew?.(added);
    return added;
  }

  /** Adds nodes to the group at the top, which is made when there is none. */
  addCondition(nodes: ExprNode[]): NewNode | null {
    if (!nodes.length) return null;
    const top: ExprNode | undefined = this.items![0];
    if (top && isGroup(top)) {
      const [group] = this.madeWidgets();
      return { widget: group, index: group.add(nodes, placeIn(group)) };
    }
    if (!top && nodes.length === 1) return { widget: this, index: this.add(nodes, 0) };
    if (top) this.remove(0);
    this.add([{ et: ET.ANDOR, fn: FN.AND, nds: top ? [top, ...nodes] : nodes }], 0);
    return { widget: this.madeWidgets()[0], index: top ? 1 : 0 };
  }

  /** Answers the widget of the new node. */
  addSingleCondition(node: ExprNode): any {
    const { widget, index } = this.addCondition([node])!;
    return widget.ctxtBuilder.itemWidgets[index];
  }

  /** A filter has one node at the top. */
  joinNodes(): void {
    const nds: ExprNode[] = [...this.items!];
    if (nds.length < 2) return;
    this.remove(nds.map((_, index) => index));
    this.add([{ et: ET.ANDOR, fn: FN.AND, nds }], 0);
  }

  override preadd(event: ItemsEvent): void {
    super.preadd(event);
    placeNodes(this);
  }

  override preremove(event: ItemsEvent): void {
    super.preremove(event);
    placeNodes(this);
  }

  override premousedown(event: DomEvent): boolean | void {
    return isOnConnector(event) ? false : super.premousedown(event);
  }

  /** A press that hits no node clears the selection. */
  override onnodemousedown(event: DomEvent): void {
    const target: Element = event.getTarget();
    let list = dom.findWidget(target);
    while (list && !(list.listMapper && list.tree === this)) list = list.parent;
    const index = list?.listMapper.findIndex(list, list.itemsContainerNode, target) ?? -1;
    if (!list?.ctxtBuilder?.itemWidgets?.[index]?.isSelectableArea?.(target)) this.onBlankClick(event);
  }

  onBlankClick(_event?: DomEvent): void {
    this.clearTreeSelect();
  }

  allowDrop(ctxt: DragContext): boolean {
    return allowsNodes(ctxt);
  }

  override getDragData(ctxt: DragContext): any {
    return dragDataOfNodes(super.getDragData(ctxt));
  }

  override ondrop(ctxt: DragContext): void {
    dropNodes(this, ctxt);
  }

  override ondragend(ctxt: DragContext): void {
    endNodeDrag(this, ctxt);
  }
}
