/** What is selected in a list of items. It needs no rendering: any observable object with `items` can have it. */
import { type Class, defineMixin, type Props } from "../../core/classes";
import type { Obj, ObjEvent } from "../../core/Obj";
import { array } from "../../core/util/array";
import { findItem } from "../findItem";

/** An item index. When the caller named the position of the item's node, both. */
export type Entry = number | { idx: number; positions: number };

export const indexOf = (entry: Entry): number => (typeof entry === "number" ? entry : entry.idx);

export interface SelectionChange {
  added?: Entry[];
  removed?: Entry[];
}
export type SelectionEvent = ObjEvent & SelectionChange;

/** Item index → true. */
export type Indices = Record<number, true>;
type ItemMap = Record<string, any>;

/**
 * The maps are replaced at every change and never written to, so that one that failed or was refused can go back to the
 * old ones.
 */
interface Selection {
  selectedIndices: Indices;
  selectedIndex: number;
  selectedItem: any;
  selectedItems: ItemMap | null;
}

const EVENT = "selectionChange";
/** Ids come from outside, and some are names that every object has. */
const itemMap = (from?: ItemMap | null): ItemMap => Object.assign(Object.create(null), from);
const listOf = <T>(given: T | readonly T[]): readonly T[] => (Array.isArray(given) ? given : [given as T]);
const indicesOf = (map: object | null | undefined): number[] => Object.keys(map ?? {}).map(Number);
const entryOf = (idx: number, positions?: number): Entry => (positions == null ? idx : { idx, positions });

export const _ListSelections = defineMixin(
  "zorvquib._ListSelections",
  <S extends Class<Obj>>(Super: S) =>
    class extends Super {
      /** Several items may be selected at once. */
      multiSelect = false;
      /** The item that stands for all, and the one that stands for none; -1 without. They count with `multiSelect` only. */
      allIdx = -1;
      noneIdx = -1;
      /** The member that tells items apart; without it they are compared as they are. */
      itemIdField = "";
      /** In the order shown. */
      items: any[] = null!;
      selectedIndices: Indices = null!;
      /** The anchor: what was added last, -1 when it is no longer selected. */
      selectedIndex = -1;
      selectedItem: any = null;
      /** A value to select that is not among the items becomes one. */
      allowUnlistedValues = true;
      /**
       * Id → selected item, only in lists that fetch their items piece by piece. It may hold items that are still to come.
       */
      selectedItems: ItemMap | null = null;
      /** Together with `itemIdField` it makes the list keep its selection by id. */
      supportsIncFetch = false;
      /** With "reselect", an item that is selected again counts as removed and added. */
      selectionPolicy?: string | null;

      selectedIndices_bindEvents = EVENT;
      selectedIndex_bindEvents = EVENT;
      selectedItem_bindEvents = EVENT;

      /** The maps are there before a binding may bring items. */
      override postApplyProperties(): void {
        super.postApplyProperties?.();
        this.items ??= [];
        this.selectedIndices = { ...this.selectedIndices };
        if (this.supportsIncFetch && this.itemIdField) this.selectedItems = itemMap();
      }

      override init(props?: Props): void {
        super.init(props);
        if (indicesOf(this.selectedIndices).length) return;
        const { selectedIndex, selectedItem } = this;
        this.dropAnchor();
        if (selectedIndex > -1) this._set_selectedIndex("selectedIndex", selectedIndex, true);
        else if (selectedItem != null) this._set_selectedItem("selectedItem", selectedItem, true);
      }

      /** Appends items. Those that the selection was waiting for are selected without an event. */
      addItems(items: any): void {
        if (items == null) return;
        const added = listOf<any>(items);
        const from = this.items.length;
        this.items = [...this.items, ...added];
        const awaited = this.selectedItems;
        if (!awaited) return;
        const isAwaited = (index: number) => this.items[index][this.itemIdField] in awaited;
        this._addSelections(added.map((_, n) => from + n).filter(isAwaited));
      }

      addSelectedItems(items: any): void {
        this.selectItems(items, false);
      }

      setSelectedItems(items: any): void {
        this.selectItems(items, true);
      }

      /** Selects items given as values, in place of the selection or in addition to it. */
      selectItems(items: any, replace?: unknown): void {
        if (items == null) return;
        const indices: number[] = [];
        const unlisted: any[] = [];
        for (const item of listOf<any>(items)) {
          const index = this.indexOfItem(item);
          if (index > -1) indices.push(index);
          else if (this.selectedItems) unlisted.push(item);
          else if (this.allowUnlistedValues) indices.push(this.items.length + unlisted.push(item) - 1);
        }
        if (!this.selectedItems && unlisted.length) this.addItems(unlisted);
        if (!indices.length) {
          if (replace && this.selectedItems) this.selectedItems = itemMap();
        } else if (replace) this.select(indices);
        else this.addSelect(indices);
        // Only now, since selecting anew begins with an empty map.
        if (this.selectedItems && unlisted.length) this.selectedItems = this.withItems(this.selectedItems, unlisted);
      }

      /** Only for lists that keep their selection by id. */
      unselectItems(items: any): void {
        if (items == null || !this.selectedItems) return;
        const given = listOf<any>(items);
        this.removeSelect(given.map((item) => this.indexOfItem(item)).filter((index) => index > -1));
        const left = itemMap(this.selectedItems);
        for (const item of given) delete left[item[this.itemIdField]];
        this.selectedItems = left;
      }

      getSelectedItems(): any[] {
        if (this.selectedItems) return Object.values(this.selectedItems);
        return indicesOf(this.selectedIndices).map((index) => this.items[index]);
      }

      singleSelect(index: number, silent?: unknown, positions?: number): void {
        if (index !== -1) this.select(index, silent, positions);
      }

      /** Selects the first item whose member has the value; a number equals the text that spells it. */
      singleSelectByField(value: unknown, field: string, silent?: unknown): void {
        this.singleSelect(array.find(this.items, field, value), silent);
      }

      toggleSelect(index: number): void {
        if (index == null) return;
        const before = this.keepSelection();
        this.tellSelection(
          this.selectedIndices[index]
            ? { removed: this._removeSelections([index]) }
            : { added: this._addSelections([index]) },
          before,
        );
      }

      /** Makes the given indices the whole selection. */
      select(indices: number | readonly number[], silent?: unknown, positions?: number): void {
        if (indices == null) return;
        const before = this.keepSelection();
        let removed = this._removeAll(positions);
        let added = this._addSelections(listOf(indices), positions);
        // What stays selected is no change. Entries with a position are never taken for the same.
        if (this.selectionPolicy !== "reselect" && positions == null) {
          const was = before.selectedIndices;
          added = added.filter((index) => !was[index as number]);
          removed = removed.filter((index) => !this.selectedIndices[index as number]);
        }
        this.tellSelection({ added, removed }, before, silent);
      }

      /** Selects everything from the anchor to the index. The anchor stays. */
      rangeSelect(index: number, silent?: unknown): void {
        if (index == null) return;
        const { allIdx, selectedIndex: anchor } = this;
        if (allIdx > -1 && (index === allIdx || this.selectedIndices[allIdx])) this.select(allIdx, silent);
        else {
          const from = anchor > -1 ? anchor : (indicesOf(this.selectedIndices)[0] ?? 0);
          const first = Math.min(from, index);
          this.select(
            Array.from({ length: Math.max(from, index) - first + 1 }, (_, n) => first + n),
            silent,
          );
        }
        this.selectedIndex = anchor;
      }

      clearSelect(silent?: unknown): void {
        const before = this.keepSelection();
        const isTaken = this.tellSelection({ removed: this._removeAll() }, before, silent);
        if (!silent && isTaken) this.raiseEvent({ name: "clearSelection" });
      }

      addSelect(indices: number | readonly number[], silent?: unknown, positions?: number): void {
        if (indices == null) return;
        const before = this.keepSelection();
        const list = listOf(indices);
        const change: SelectionChange = { added: this._addSelections(list, positions) };
        if (this.holdsSpecial(list, this.noneIdx)) change.removed = this._removeSelections(list, positions);
        this.tellSelection(change, before, silent);
      }

      removeSelect(indices: number | readonly number[], silent?: unknown, positions?: number): void {
        if (indices == null) return;
        const before = this.keepSelection();
        this.tellSelection({ removed: this._removeSelections(listOf(indices), positions) }, before, silent);
      }

      // The property setters. Each answers whether the selection changed.

      _set_selectedIndices(_name: string, map: object | null | undefined, silent?: unknown): boolean {
        return this.setIndices(map, silent);
      }

      _set_selectedIndex(_name: string, index: number, silent?: unknown): boolean {
        return this.setIndices(index > -1 ? { [index]: true } : {}, silent, index);
      }

      _set_selectedItem(_name: string, item: any, silent?: unknown): boolean {
        let index = this.indexOfItem(item);
        if (index < 0 && item != null && this.allowUnlistedValues) {
          this.set("items", [...this.items, item]);
          index = this.items.length - 1;
        }
        return this._set_selectedIndex("selectedIndex", index, silent);
      }

      // The steps: they change the selection and tell nobody.

      /** Answers what was not selected before. */
      _addSelections(indices: readonly number[], positions?: number): Entry[] {
        if (this.holdsSpecial(indices, this.noneIdx)) return [];
        const isAll = this.holdsSpecial(indices, this.allIdx);
        const selected = { ...this.selectedIndices };
        const added: number[] = [];
        for (const index of isAll ? this.items.keys() : indices) {
          if (selected[index]) continue;
          selected[index] = true;
          added.push(index);
        }
        if (!added.length) return [];
        this.selectedIndices = selected;
        this.selectedIndex = added.at(-1)!;
        this.selectedItem = this.items[this.selectedIndex];
        if (isAll) return added;
        if (this.selectedItems) this.selectedItems = this.withItems(this.selectedItems, array.get(this.items, added)!);
        return added.map((index) => entryOf(index, positions));
      }

      /** Answers what was selected before. The item that stands for all goes with any other. */
      _removeSelections(indices: readonly number[], positions?: number): Entry[] {
        const { allIdx, noneIdx } = this;
        if (this.holdsSpecial(indices, allIdx) || this.holdsSpecial(indices, noneIdx)) return this._removeAll();
        const isAllLeft = this.multiSelect && allIdx > -1 && indices.length;
        const selected = { ...this.selectedIndices };
        const removed: number[] = [];
        for (const index of isAllLeft ? [...indices, allIdx] : indices) {
          if (!selected[index]) continue;
          delete selected[index];
          removed.push(index);
        }
        if (!removed.length) return [];
        this.selectedIndices = selected;
        if (removed.includes(this.selectedIndex)) this.dropAnchor();
        if (this.selectedItems) {
          const left = itemMap(this.selectedItems);
          for (const index of removed) delete left[this.items[index][this.itemIdField]];
          this.selectedItems = left;
        }
        return removed.map((index) => entryOf(index, positions));
      }

      /** Answers what was selected, in ascending order. */
      _removeAll(positions?: number): Entry[] {
        const removed = indicesOf(this.selectedIndices);
        this.selectedIndices = {};
        this.dropAnchor();
        if (this.selectedItems) this.selectedItems = itemMap();
        return removed.map((index) => entryOf(index, positions));
      }

      private dropAnchor(): void {
        this.selectedIndex = -1;
        this.selectedItem = null;
      }

      private indexOfItem(value: any): number {
        return findItem(this.items, this.itemIdField, value);
      }

      /** Whether the indices hold the item that stands for all, or the one for none. */
      private holdsSpecial(indices: readonly number[], special: number): boolean {
        return this.multiSelect && special > -1 && indices.includes(special);
      }

      private withItems(map: ItemMap, items: readonly any[]): ItemMap {
        const all = itemMap(map);
        for (const item of items) all[item[this.itemIdField]] = item;
        return all;
      }

      private setIndices(map: object | null | undefined, silent: unknown, anchor = -1): boolean {
        const before = this.keepSelection();
        const was = before.selectedIndices;
        if (map === was) return false;
        const wanted = indicesOf(map);
        const selected: Indices = {};
        for (const index of wanted) selected[index] = true;
        const removed = indicesOf(was).filter((index) => !selected[index]);
        const added = wanted.filter((index) => !was[index]);
        this.selectedIndices = selected;
        if (removed.includes(this.selectedIndex)) this.dropAnchor();
        const last = added.at(-1) ?? anchor;
        if (last > -1) {
          this.selectedIndex = last;
          this.selectedItem = this.items[last];
        }
        if (this.selectedItems) this.selectedItems = this.withItems(itemMap(), array.get(this.items, wanted)!);
        return this.tellSelection({ added, removed }, before, silent) && added.length + removed.length > 0;
      }

      private keepSelection(): Selection {
        const { selectedIndices, selectedIndex, selectedItem, selectedItems } = this;
        return { selectedIndices, selectedIndex, selectedItem, selectedItems };
      }

      /** A change didn't come to stay: a list shows what it undoes. */
      _onselectionUndone(_undoing: SelectionChange): void {}

      /**
       * Tells a change. When "preselectionChange" refuses it or a handler fails, the selection is again what it was before.
       * Answers whether the change stands.
       */
      private tellSelection(change: SelectionChange, before: Selection, silent?: unknown): boolean {
        if (silent || !(change.added?.length || change.removed?.length)) return true;
        const { selectedIndices: changed } = this;
        const undo = () => {
          Object.assign(this, before);
          this._onselectionUndone({ added: change.removed, removed: change.added });
        };
        let event: ObjEvent | undefined;
        try {
          event = this.raiseEvent({ name: EVENT, ...change });
        } catch (error) {
          undo();
          throw error;
        }
        if (event?.stoppedBy !== `pre${EVENT}`) return true;
        // The handler may have selected something else instead.
        if (this.selectedIndices === changed) undo();
        return false;
      }
    },
);
