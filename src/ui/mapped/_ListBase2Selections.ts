/** What is selected in a mapped list. Every change is told by a "change" event with the indices added and removed. */
import { type Class, defineMixin } from "../../core/classes";
import type { Obj, ObjEvent } from "../../core/Obj";
import { array } from "../../core/util/array";
import { findItem } from "../findItem";

/** Item index → true; an index is selected when it is there. */
export type Indices = Record<number, true>;
type Changed = number[] | null;
export interface ChangeEvent extends ObjEvent {
  added: Changed;
  removed: Changed;
}

const EVENT = "change";
const numbersIn = (map: object | null | undefined): number[] => Object.keys(map ?? {}).map(Number);
const toMap = (indices: readonly number[]): Indices => {
  const map: Indices = {};
  for (const index of indices) map[index] = true;
  return map;
};

export const _ListBase2Selections = defineMixin(
  "zorvquib._ListBase2Selections",
  <S extends Class<Obj>>(Super: S) =>
    class extends Super {
      multiSelect = false;
      /** Each list has its own. It stays the same object and is written to. */
      selectedIndices: Indices = null!;
      /** What was selected last; -1 when it no longer is. */
      selectedIndex = -1;
      /** The item there, as it was selected. */
      selectedItem: any = null;
      /** An item to select that is not in the list is put into it, at that index or (below 0) at the end. */
      allowUnlistedValues = true;
      insertUnlistedValuesAt = -1;
      /** The item that stands for all others, in a list with several selections; -1 without. */
      allIdx = -1;

      selectedIndices_bindEvents = EVENT;
      selectedIndex_bindEvents = EVENT;
      selectedItem_bindEvents = EVENT;

      // The list's own.
      items?: any[] | null;
      /** The member that tells items apart; without it they are compared as they are. */
      itemIdField?: string;
      /**
       * "reselect": selecting the only selected item again counts as a change. "toggle": a plain press adds an item or
       * takes it out.
       */
      selectionPolicy?: string | null;
      add?(items: any[], index?: number | null): number;
      remove?(what: any): number;

      /** Makes the index the only selection. One that is selected already stays as it is, and so do the others. */
      singleSelect(index: number, silent?: unknown): void {
        const { selectedIndices: selected, allIdx } = this;
        const isPartOfAll = index !== allIdx && allIdx in (selected ?? {});
        if (index in (selected ?? {}) && this.selectionPolicy !== "reselect" && !isPartOfAll) return;
        const removed = this._clearIndices();
        this.tellChange(this._addIndices([index]), removed, silent);
      }

      toggleSelect(index: number, silent?: unknown): void {
        if (index in (this.selectedIndices ?? {})) this.tellChange(null, this._removeIndices([index]), silent);
        else this.tellChange(this._addIndices([index]), null, silent);
      }

      /** These lists keep no anchor that a range could begin at. */
      rangeSelect(index: number, silent?: unknown): void {
        this.singleSelect(index, silent);
      }

      clearSelect(silent?: unknown): void {
        this.tellChange(null, this._clearIndices(), silent);
      }

      /** Makes the indices the whole selection. */
      select(indices: readonly number[], silent?: unknown): void {
        this._set_selectedIndices("selectedIndices", toMap(indices), silent);
      }

      /** Answers what was not selected before. */
      addSelect(indices?: number | number[] | null, silent?: unknown): Changed {
        if (indices == null) return null;
        const added = this._addIndices(Array.isArray(indices) ? indices : [indices]);
        this.tellChange(added, null, silent);
        return added;
      }

      /** Answers what was selected before. */
      removeSelect(indices?: number | number[] | null, silent?: unknown): Changed {
        if (indices == null) return null;
        const removed = this._removeIndices(Array.isArray(indices) ? indices : [indices]);
        this.tellChange(null, removed, silent);
        return removed;
      }

      // The property setters. They answer that nothing changed, since the "change" event has told it.

      _set_selectedIndices(_name: string, map: object | null, silent?: unknown): boolean {
        if (map && map === this.selectedIndices) return false;
        const { added, removed } = this._replaceIndices(map ?? {});
        this.tellChange(added, removed, silent);
        return false;
      }

      _set_selectedIndex(_name: string, index: number | null, silent?: unknown): boolean {
        if (index == null || index < 0) {
          this.clearSelect(silent);
          return false;
        }
        const { added, removed } = this._replaceIndices({ [index]: true });
        // It may have been selected already, beside the one that was selected last.
        this.selectedIndex = index;
        this.selectedItem = this.items?.[index];
        this.tellChange(added, removed, silent);
        return false;
      }

      _set_selectedItem(_name: string, item: any, silent?: unknown): boolean {
        let index = findItem(this.items, this.itemIdField, item);
        if (index < 0 && item != null && this.allowUnlistedValues) index = this.addUnlisted([item]);
        return this._set_selectedIndex("selectedIndex", index, silent);
      }

      /** The first selection of a new list, from the first source that is there. */
      initSelections(
        map?: object | null,
        indices?: number[] | null,
        index?: number | null,
        item?: any,
        silent?: unknown,
      ): void {
        if (!this.selectedIndices) {
          this.selectedIndices = {};
          this.selectedIndex = -1;
        }
        if (map) this._set_selectedIndices("selectedIndices", map, silent);
        else if (indices) this.select(indices, silent);
        else if (item != null) this._set_selectedItem("selectedItem", item, silent);
        else if (index != null) this._set_selectedIndex("selectedIndex", index, silent);
      }

      /** The selected indices in ascending order. */
      sortSelectedIndices(): number[] {
        return numbersIn(this.selectedIndices).sort((a, b) => a - b);
      }

      /** Takes the selected items out of the list and selects the one after them, or the last one. */
      removeSelectedItems(): number {
        const indices = this.sortSelectedIndices();
        const removedAt = this.remove!(indices);
        if (!indices.length) return removedAt;
        // A list that doesn't follow its items still has the old indices.
        if (this.sortSelectedIndices().length) this.clearSelect();
        const next = Math.min(indices.at(-1)! + 1 - indices.length, (this.items?.length ?? 0) - 1);
        if (next >= 0) this.singleSelect(next);
        return removedAt;
      }

      getSelectedItems(): any[] {
        return this.sortSelectedIndices().map((index) => this.items?.[index]);
      }

      /** Selects items given as values, in place of the selection or, with `addMode`, in addition to it. */
      setSelectedItems(values?: any[] | null, addMode?: unknown): void {
        if (!values) return;
        const targets = this.locateItems(values);
        if (addMode) {
          this.tellChange(this._addIndices(targets), null);
          return;
        }
        const added = this._addIndices(targets);
        const kept = toMap([...targets, ...added]);
        const removed = numbersIn(this.selectedIndices).filter((index) => !(index in kept));
        this.dropIndices(removed);
        this.tellChange(added, removed);
      }

      /** Tells a change, unless `silent` is exactly true or there is none. */
      tellChange(added: Changed, removed: Changed, silent?: unknown): void {
        if (silent !== true && (added?.length || removed?.length)) this.raiseEvent({ name: EVENT, added, removed });
      }

      /** With the item that stands for all, everything is selected. Answers what was not selected before. */
      _addIndices(indices: readonly number[]): number[] {
        const selected = (this.selectedIndices ??= {});
        const added: number[] = [];
        const add = (index: number) => {
          if (index in selected) return;
          selected[index] = true;
          added.push(index);
        };
        if (this.holdsAll(indices)) for (let index = 0; index < (this.items?.length ?? 0); index++) add(index);
        else indices.forEach(add);
        if (added.length) {
          this.selectedIndex = added.at(-1)!;
          this.selectedItem = this.items?.[this.selectedIndex];
        }
        return added;
      }

      /** The item that stands for all goes with any other, and the given list grows by it. */
      _removeIndices(indices: number[]): number[] {
        if (this.holdsAll(indices)) return this._clearIndices();
        const { allIdx, selectedIndices: selected } = this;
        if (indices.length && allIdx > -1 && allIdx in (selected ?? {}) && array.indexOf(indices, allIdx) < 0) {
          indices.push(allIdx);
        }
        return this.dropIndices(indices);
      }

      _clearIndices(): number[] {
        const removed = this.dropIndices(numbersIn(this.selectedIndices));
        this.selectedIndex = -1;
        this.selectedItem = null;
        return removed;
      }

      /** Here the item that stands for all is one like the others. */
      _replaceIndices(map: object): { added: number[]; removed: number[] } {
        const selected = (this.selectedIndices ??= {});
        const removed = this.dropIndices(numbersIn(selected).filter((index) => !(index in map)));
        const added = numbersIn(map).filter((index) => !(index in selected));
        for (const index of added) selected[index] = true;
        if (added.length) {
          this.selectedIndex = added.at(-1)!;
          this.selectedItem = this.items?.[this.selectedIndex] ?? null;
        }
        return { added, removed };
      }

      /** Answers those that were selected. */
      private dropIndices(indices: readonly number[]): number[] {
        const selected = (this.selectedIndices ??= {});
        const dropped = indices.filter((index) => {
          const isSelected = index in selected;
          delete selected[index];
          return isSelected;
        });
        if (dropped.includes(this.selectedIndex)) {
          this.selectedIndex = -1;
          this.selectedItem = null;
        }
        return dropped;
      }

      private holdsAll(indices: readonly number[]): boolean {
        return this.multiSelect && this.allIdx > -1 && array.indexOf(indices, this.allIdx) > -1;
      }

      /** Answers the index of the first one. */
      private addUnlisted(items: any[]): number {
        const at = this.insertUnlistedValuesAt;
        return this.add!(items, at >= 0 ? at : -1);
      }

      /** Where the values are, each once and in their order; those that were not in the list come last. */
      private locateItems(values: readonly any[]): number[] {
        const { itemIdField: field, items } = this;
        const hasIds = field && values.every((value) => value?.[field] != null);
        const wanted = hasIds ? array.distinct(values, field) : array.distinct(values);
        const { indices } = hasIds ? array.findMulti(items, field, wanted) : array.indexOfMulti(items, wanted);
        let located: number[] = [];
        const unlisted: any[] = [];
        wanted.forEach((value, position) => {
          const index = indices?.[position];
          if (index === undefined) unlisted.push(value);
          else located.push(index);
        });
        if (!unlisted.length || !this.allowUnlistedValues) return located;
        const from = this.addUnlisted(unlisted);
        located = located.map((index) => (index >= from ? index + unlisted.length : index));
        return [...located, ...unlisted.map((_, n) => from + n)];
      }
    },
);
