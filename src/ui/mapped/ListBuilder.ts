/** Makes the markup of a mapped list's items, and knows which of them are in the page. */
import { publish } from "../../core/root";
import { array } from "../../core/util/array";
import { string } from "../../core/util/string";
import type { ChangeEvent } from "./_ListBase2Selections";
import type { ListBase2 } from "./ListBase2";
import type { ItemsEvent } from "./ListSelector";

/** The status of an item whose content is in its wrapper. */
export const RENDERED = 1;

export type ItemFunction<R = any> = (this: any, item: any, index: number, list: any) => R;

/** What one rendering of a list knows of its items, by their index. */
export interface BuildContext {
  itemStatus: (number | undefined)[];
  /** Makes an item's markup or widget. */
  itemFunc?: ItemFunction | null;
  itemWidgets?: any[];
  /** How many items the rendering begins with, at each end. */
  first?: number;
  last?: number;
  /** The items between, when they are too many for a wrapper each. */
  gap?: { index: number; count: number };
}

export interface Builder {
  newContext(list: ListBase2): BuildContext;
  /** An item's markup, or its widget. */
  build(list: ListBase2, context: BuildContext, item: any, index: number): any;
  onadd(list: ListBase2, context: BuildContext, event: ItemsEvent): void;
  onremove(list: ListBase2, context: BuildContext, event: ItemsEvent): void;
  onchange?(list: ListBase2, container: HTMLElement, context: BuildContext, event: ChangeEvent): void;
}

/** What the builder reads from its list. */
interface MarkupList {
  itemMarkupFunction?: ItemFunction<string> | null;
  /** A template, filled from the item. */
  itemMarkup?: string | null;
  /** The member that is shown when there is neither of the two. */
  itemField?: string | null;
}

function markupFunction({ itemMarkupFunction, itemMarkup, itemField }: MarkupList): ItemFunction<string> | null {
  if (itemMarkupFunction) return itemMarkupFunction;
  if (itemMarkup) return (item) => string.apply(itemMarkup, item);
  if (itemField) return (item) => `<div class="zorvquib-text">${string.toMarkup(item?.[itemField])}</div>`;
  return null;
}

export const ListBuilder = publish("zorvquib.ListBuilder", {
  newContext: (list) => ({ itemStatus: [], itemFunc: markupFunction(list as MarkupList) }),

  build(list, context, item, index) {
    // First: an item that fails must not be tried again and again.
    context.itemStatus[index] = RENDERED;
    return context.itemFunc!.call(list, item, index, list);
  },

  onadd(_list, { itemStatus }, { index, value }) {
    array.insert(itemStatus, index, new Array(value.length).fill(undefined));
  },

  onremove(_list, { itemStatus }, { index, value }) {
    itemStatus.splice(index, value.length);
  },
} satisfies Builder as Builder);
