/** Drags of nodes within the tree of a filter, and from one tree to another. */
import { ETs } from "../../core/locale/exprCodes";
import { clone } from "../../core/util/clone";
import { string } from "../../core/util/string";
import { dropItems, endDrag, isSameTree } from "../../ui/mapped/itemDrags";
import type { DragContext } from "../../widgets/dnd/dnd";
import { settleFirst } from "./_IsExprNode";
import { type ExprNode, targetOf } from "./ExprNode";
import { FilterUtils } from "./FilterUtils";

/** Whether all that is dragged are nodes of a filter. */
export function allowsNodes({ src: { data } }: DragContext): boolean {
  const nodes: ExprNode[] = Array.isArray(data) ? data : [data ?? {}];
  return nodes.every(({ et }) => ETs.has(et!));
}

/** The text that goes with the pointer. Without one the last drag's would show. */
export function dragDataOfNodes(data: any): any {
  if (data && !data.html) {
    data.html = string.toMarkup(targetOf(data)?.n ?? data.n ?? FilterUtils.getExprText(data));
  }
  return data;
}

/** The records themselves, where the list gives away a copy with marks of the drag on it. */
function recordsOf({ widget, data }: DragContext["src"]): ExprNode[] {
  const indices: number[] = data.indices ?? [data.index];
  const records = indices.map((index) => widget?.items?.[index]).filter(Boolean);
  if (records.length) return records;
  const { html: _html, index: _index, ...record } = data;
  return [record];
}

export function dropNodes(list: any, ctxt: DragContext): void {
  const { src } = ctxt;
  const isFromHere = isSameTree(ctxt);
  if (src.data) {
    const { html, indices = [src.data.index] } = src.data;
    const records = recordsOf(src);
    // Two trees must not share what a node holds.
    src.data = Object.assign(isFromHere ? records : records.map((record) => clone(record)!), { html, indices });
  }
  const first: ExprNode | undefined = list.items?.[0];
  dropItems(list, ctxt);
  settleFirst(list, first);
  // Within a tree, the nodes still have to leave the list that they come from.
  if (!isFromHere || src.widget === list) list.tree.joinNodes?.();
}

export function endNodeDrag(list: any, ctxt: DragContext): void {
  const { tree } = list;
  endDrag(list, ctxt);
  tree?.joinNodes?.();
}
