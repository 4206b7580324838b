/** Dragging the items of a mapped list: within it, to another one, and what other widgets drag onto it. */
import { isDescendant } from "../../core/classes";
import { clone } from "../../core/util/clone";
import { string } from "../../core/util/string";
import type { DragContext, DragPoint } from "../../widgets/dnd/dnd";
import { dom } from "../../widgets/dom";
import type { ListBase2 } from "./ListBase2";

/** Where dragged items would go. */
export interface DropCue {
  /** Pixels from the first item. */
  left: number;
  top: number;
  /** The index that the first one would get. */
  idx: number;
  /** The item under the pointer. */
  idxActual: number;
}

/** The place of the items when the pointer is there. */
function findDropCue(list: ListBase2, { id }: DragContext, { node, pos }: DragPoint): DropCue | null {
  const { scrollboxNode: box, itemsContainerNode: container, listMapper, dropCueNode } = list;
  if (!listMapper || !container || !box || dropCueNode?.contains(node)) return list.dropCuePos;
  const { scrollLeft, scrollTop, clientWidth, clientHeight } = box;
  if (list.lastPagePos?.dragId !== id) {
    const { x, y } = dom.position(container, true);
    list.lastPagePos = { left: x + scrollLeft, top: y + scrollTop, dragId: id };
  }
  list.lastScrollPos = { left: scrollLeft, top: scrollTop, width: clientWidth, height: clientHeight };
  const { left, top } = list.lastPagePos!;
  return listMapper.whereDrop(list, container, node, pos, {
    left: left - scrollLeft,
    top: top - scrollTop,
    width: clientWidth,
    height: clientHeight,
  });
}

/** Moves the mark for the drop, unless it is there already. */
export function showDropCue(list: ListBase2, ctxt: DragContext): void {
  const cue = findDropCue(list, ctxt, ctxt.tgt!);
  const now = list.dropCuePos;
  const isSame = cue && now && cue.idx === now.idx && cue.left === now.left && cue.top === now.top;
  if (!isSame) list.set("dropCuePos", cue);
}

/** The selected items, when the drag begins on one of them. */
export function dragDataOf(list: ListBase2, ctxt: DragContext): any {
  const at = findDropCue(list, ctxt, ctxt.src)?.idxActual ?? -1;
  if (!list.items?.[at] || !(at in list.selectedIndices)) return undefined;
  const indices = list.sortSelectedIndices();
  const items = list.getSelectedItems();
  if (items.length > 1) return Object.assign(items, { html: `${items.length} selections`, indices });
  return { ...items[0], html: string.toMarkup(items[0][list.itemDisplayField ?? ""]), index: indices[0] };
}

/** Whether the drag leaves its items in the list that it comes from. */
function isCopied({ src, tgt }: DragContext): boolean {
  const from = src.widget as ListBase2;
  return !!from.allowCopy && dom.ctrlKey(tgt!.hWin, tgt!.e);
}

export const isSameTree = ({ src, tgt }: DragContext): boolean =>
  !!src.widget.tree && src.widget.tree === tgt?.widget?.tree;

/** Whether the list lies within one of the dragged items, which it can't take in. */
function isInsideDragged({ src, tgt }: DragContext): boolean {
  const { data, widget } = src;
  const indices: number[] = data?.indices ?? [data?.index];
  const target = tgt?.widget;
  return indices.some((index) => {
    const dragged = widget.ctxtBuilder?.itemWidgets?.[index];
    return !!dragged && (dragged === target || isDescendant(dragged, target));
  });
}

export function dropItems(list: ListBase2, ctxt: DragContext): void {
  const { src } = ctxt;
  const cue = findDropCue(list, ctxt, ctxt.tgt!);
  list.set("dropCuePos", null);
  if (!src.data || isInsideDragged(ctxt)) return;
  const count = Array.isArray(src.data) ? src.data.length : 1;
  let index = Math.min(cue?.idx ?? 0, list.items?.length ?? 0);
  if (src.widget === list) {
    const selected = list.sortSelectedIndices();
    if (!list.move(selected, index)) return;
    index -= selected.filter((one) => one < index).length;
  } else {
    const items = Array.isArray(src.data) ? [...src.data] : [src.data];
    // Two lists must not share what the items hold.
    index = list.add(isSameTree(ctxt) && isCopied(ctxt) ? items.map((item) => clone(item)) : items, index);
    if (index < 0) return;
  }
  const selected: Record<number, true> = {};
  for (let n = 0; n < count; n++) selected[index + n] = true;
  list.set("selectedIndices", selected);
}

/** Takes the items that another list of the same tree has got out of the list that they come from. */
export function endDrag(list: ListBase2, ctxt: DragContext): void {
  const { src, tgt } = ctxt;
  if (!src.data || !tgt?.widget || tgt.widget === list) return;
  if (!isSameTree(ctxt) || isCopied(ctxt) || isInsideDragged(ctxt)) return;
  list.remove(src.data.indices ?? src.data.index);
  // They were all that was selected. A list that doesn't follow its items would select others now.
  list.clearSelect();
}
