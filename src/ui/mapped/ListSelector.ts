/** Selects the items of a mapped list by mouse or finger, and keeps the selection on its items when others come or go. */
import { publish } from "../../core/root";
import type { DomEvent } from "../../widgets/_HasMarkup";
import { dom } from "../../widgets/dom";
import type { Indices } from "./_ListBase2Selections";
import type { ListBase2 } from "./ListBase2";

/** Items that came into a list, or that left it. */
export interface ItemsEvent {
  index: number;
  value: any[];
}

export interface Selector {
  premousedown(list: ListBase2, container: HTMLElement, event: DomEvent): unknown;
  premouseup(list: ListBase2, container: HTMLElement, event: DomEvent): void;
  onadd(list: ListBase2, event: ItemsEvent): void;
  onremove(list: ListBase2, event: ItemsEvent): void;
}

/** Moves the selection from an index on. Nobody is told, since the same items stay selected. */
function moveIndices(list: ListBase2, from: number, by: number): void {
  const selected: Indices = list.selectedIndices;
  const moved = list.sortSelectedIndices().filter((index) => index >= from);
  for (const index of moved) delete selected[index];
  for (const index of moved) selected[index + by] = true;
  if (list.selectedIndex >= from) list.selectedIndex += by;
}

/** The browser marks the text between two presses with a key held. */
function clearMarkedText(event: DomEvent): void {
  if (event.ctrlKey || event.shiftKey) dom.clearBrowserHighlights(event.hWin);
}

export const ListSelector = publish("zorvquib.ListSelector", {
  premousedown(list, container, event): unknown {
    if (!dom.isPrimaryMouseBtn(event.e, event.hWin)) return undefined;
    const index = list.listMapper?.findIndex(list, container, event.getTarget()) ?? -1;
    if (index < 0) return undefined;
    clearMarkedText(event);
    const { multiSelect, selectionPolicy } = list;
    const isToggled = selectionPolicy === "toggle" || (multiSelect && event.ctrlKey);
    // In a list with a single selection, another item takes the place of the selected one.
    if (isToggled && (multiSelect || index in list.selectedIndices)) list.toggleSelect(index);
    else if (multiSelect && event.shiftKey) list.rangeSelect(index);
    else list.singleSelect(index);
    return undefined;
  },

  premouseup(_list, _container, event) {
    clearMarkedText(event);
  },

  onadd(list, { index, value }) {
    moveIndices(list, index, value.length);
  },

  onremove(list, { index, value }) {
    const end = index + value.length;
    const gone = list.sortSelectedIndices().filter((selected) => selected >= index && selected < end);
    const removed = gone.length ? list.removeSelect(gone, true) : null;
    // First, since whoever hears of the change reads the selection as it is now.
    moveIndices(list, end, -value.length);
    list.tellChange(null, removed);
  },
} satisfies Selector as Selector);
