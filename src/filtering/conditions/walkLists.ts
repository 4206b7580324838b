/** What the columns' lists and dials share: they follow the condition, and every choice of the user is a step of it. */
import type { AnyMap } from "../../core/root";
import { SELECTED_CLS } from "../../ui/lists/_IsList";
import { type Entry, indexOf } from "../../ui/lists/_ListSelections";
import type { ListBase } from "../../ui/lists/ListBase";
import { dom } from "../../widgets/dom";
import type { Widget } from "../../widgets/Widget";
import type { ConditionModel, Step } from "./ConditionModel";
import type { ConditionWalk } from "./ConditionWalk";
import { isPlaceholder, type Row } from "./placeholders";

/** A list, or a dial, in a column of the walk. */
export interface WalkList {
  alias: string;
  multiSelect: boolean;
  items?: any[] | null;
  selectedItem: any;
  itemIdField?: string;
  /** The list changes by itself: its events are no choices of the user. */
  updating: boolean;
  parent?: any;
  select(indices: readonly number[]): void;
  removeSelect(indices: number[]): unknown;
  clearSelect(): void;
}

export interface SelectionChange {
  added?: readonly Entry[] | null;
  removed?: readonly Entry[] | null;
}

/** A list lies in a column, and that in the column walk. */
export const walkOf = (list: { parent?: any }): ConditionWalk & { model: ConditionModel } => list.parent.parent.parent;

/** Changes a list without taking that for a choice. */
export function quietly(list: { updating: boolean }, work: () => void): void {
  const { updating } = list;
  list.updating = true;
  try {
    work();
  } finally {
    list.updating = updating;
  }
}

/** The item without what lists write on the items that they show: the filter keeps it. */
function toRecord({ _renderIdx, _positionIdx, ...item }: AnyMap): AnyMap {
  return item;
}

/** Makes a selection a step of the condition. One of a placeholder is undone. */
export function onWalkChange(list: WalkList, { added, removed }: SelectionChange): void {
  if (list.updating) return;
  const { items, itemIdField, multiSelect } = list;
  const [into, out] = [added, removed].map((entries) => (entries ?? []).map(indexOf)) as [number[], number[]];
  if (!multiSelect && into.length && into[0] === out[0]) return;
  const itemsAt = (indices: number[]): Row[] => indices.map((index) => items![index]);
  const refused = into.filter((index) => isPlaceholder(items![index]));
  if (refused.length) {
    quietly(list, () => {
      if (multiSelect) list.removeSelect(refused);
      else if (out.length) list.select([out[0]!]);
      else list.clearSelect();
    });
    return;
  }
  const value = multiSelect
    ? { added: itemsAt(into).map(toRecord), removed: itemsAt(out), itemIdField }
    : list.selectedItem && toRecord(list.selectedItem);
  walkOf(list).model.edit(list.alias as Step, value);
}

/** To be called with other items in the list: its column scrolls as far as they go, and down to the one that is chosen. */
export function scrollToChoice({ domNode, parent: column }: Widget): void {
  column.updateScrollbars();
  const chosen = domNode?.querySelector<HTMLElement>(`.${SELECTED_CLS}`);
  const box: HTMLElement | undefined = column.scrollNode;
  if (!chosen || !box) return;
  const { y } = dom.delta(chosen, box);
  const spare = box.clientHeight - chosen.offsetHeight;
  if (y > spare) box.scrollTop += y - spare / 2;
}

/** Shows other items, when some are given, and the chosen one. */
export function updateList(list: ListBase & WalkList, items?: readonly Row[] | null, chosen?: Row | null): void {
  quietly(list, () => {
    if (items) list.set("items", [...items]);
    const id = list.itemIdField;
    const index = chosen ? list.items.findIndex((item) => item[id] === chosen[id]) : -1;
    if (index < 0) list.clearSelect();
    else list.select(index);
  });
  if (items) scrollToChoice(list);
}

/** Puts items in the place of a placeholder, or at the end. What is selected stays so. */
export function replaceItem(list: ListBase & WalkList, row: Row, items: readonly Row[]): void {
  const at = list.items.indexOf(row);
  const next = list.items.filter((item) => item !== row);
  next.splice(at < 0 ? next.length : at, 0, ...items);
  const selected = new Set(list.getSelectedItems());
  quietly(list, () => {
    list.set("items", next);
    list.select(next.flatMap((item, index) => (selected.has(item) ? index : [])));
  });
  list.parent.updateScrollbars();
}
