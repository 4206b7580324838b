/** Lets people edit the cells of a grid: what a change means there, and what the server is told of it. */

import { type Class, defineMixin, type Mixed } from "../../core/classes";
import { hash } from "../../core/util/hash";
import { type Change, type Edit, type EditRecord, inTurn } from "../../models/doc/edits";
import { COLUMNS } from "../../models/xtab/cell";
import { css } from "../../widgets/css";
// The loader looks it up by name.
import "./_CanSupportTransaction";
import {
  _HasCellControls,
  type ControlledGrid,
  type EditedCell,
  enterValue,
  type TransactionInfo,
  writePlace,
} from "./_HasCellControls";
import { _IsCalculated } from "./_IsCalculated";
import { _KeepsDrafts } from "./_KeepsDrafts";
import { _KnowsFingers } from "./_KnowsFingers";
import { _MarksRows, statesOf } from "./_MarksRows";
import { insertChangedMark, isChangedMark, MARK_SIZE } from "./controls/changedMark";
import {
  ALL,
  changeUpdate,
  type EditedValue,
  gridXml,
  type KeyContext,
  type MarkChange,
  markUpdate,
} from "./gridUpdates";

export const _IsAndroidEditableXtab = defineMixin(
  "zorvquib._IsAndroidEditableXtab",
  <S extends Class<ControlledGrid>>(Super: S) =>
    class extends (_MarksRows(_IsCalculated(_KeepsDrafts(_KnowsFingers(_HasCellControls(Super))))) as unknown as Class<
      Mixed<typeof _MarksRows>
    >) {
      sci = false;
      /** The change that is being told. */
      lmr: MarkChange | null = null;
      lastKey = -1;

      protected updateOptions: Parameters<typeof gridXml>[4] = {};
      protected tellsControlKey = false;

      // Life

      override preBuildRendering(): boolean | void {
        this.sci = !!(this.defn?.txi as TransactionInfo | undefined)?.sci;
        return super.preBuildRendering();
      }

      /** Edits on their way are known by the indexes of their cells, which must not become those of others. */
      protected override newCellList(): any[] {
        return new Array(hash.isEmpty(this.updatedCellsMap) ? 0 : (this.interactiveCellsArray?.length ?? 0));
      }

      override destroy(keepDom?: boolean): void {
        if (this.destroyed) return;
        super.destroy(keepDom);
        for (const group of Object.values(this.dicGroupMap)) group.destroy();
        // The document holds the grid until its edits are submitted.
        this.nm = {};
      }

      // A change

      override dataChanged(key: number, oldValue: any, change: Change, opener?: Element, controlKey?: string): void {
        if (opener) this.nm[key] = opener as HTMLElement;
        super.dataChanged(key, oldValue, change, opener, this.tellsControlKey ? controlKey : undefined);
        this.fetchAwaited();
      }

      override updateValue(key: number, change: Change): boolean {
        super.updateValue(key, change);
        const cell: EditedCell = this.interactiveCellsArray![key];
        enterValue(cell, change);
        if (cell._src) enterValue(cell._src, change);
        const td = this.nm[key];
        this.showValue(key, change, td);
        if (!cell.mark) {
          css.removeClass(td, "required");
          for (const row of this.rowsOf(cell, this.zoneOf(key))) this.dirtyRows[row] = 1;
          this.flagDirtyUnit(td);
        }
        this.markChange(cell, key);
        // The row's check box may have told a change of its own meanwhile.
        this.lmr = cell.mark ? { r: cell.markAll ? ALL : (cell.o ?? 0), v: Number(change.v) } : null;
        this.lastKey = key;
        return this.txar && !cell.mark;
      }

      protected showValue(key: number, change: Change, td?: HTMLElement): void {
        const control = this.controlOf(key);
        if (!control || control.showByDefault) return;
        if (control.hasPreview && control.renderPreview) control.renderPreview();
        else if (td) td.textContent = this.textOf(change.v);
        const place = this.zoneOf(key)?.posMap[key];
        if (place) this.makeRoomForEdit(place.page);
      }

      protected textOf(value: any): string {
        return `${value ?? ""}`;
      }

      // What the server is told

      getKeyContext(key: number): KeyContext | undefined {
        return this.kc[key];
      }

      getUpdateObject(): EditRecord {
        if (this.lmr) return markUpdate(this, this.lmr);
        const edit = this.updatedCellsMap?.[this.lastKey];
        const { v, eid } = edit?.v ?? {};
        const value = edit && ({ ...(edit.context ?? this.kc[this.lastKey]), v, eid } as EditedValue);
        return changeUpdate(this, value, this.txar);
      }

      override placeOf(key: number): string {
        return writePlace(this.kc[key]);
      }

      override getUpdates(edits?: readonly Edit[], repeats?: boolean, isElsewhere?: boolean): string {
        const { shown } = this;
        const entered = inTurn(this.placeEdits(edits));
        const marks = shown.findMarks(entered, repeats, isElsewhere);
        return gridXml(
          shown,
          this.getUpdatedValues(entered) as EditedValue[],
          statesOf(marks),
          (key) => shown.kc[key],
          this.updateOptions,
        );
      }

      // Changed and required cells

      override flagDirtyUnit(td?: HTMLElement): void {
        if (!this.sci || !td) return;
        if (super.flagDirtyUnit) super.flagDirtyUnit(td);
        else if (!isChangedMark(td.firstElementChild))
          this.placeChangedMark(insertChangedMark(td, td.firstChild, 0), td);
      }

      /** At the upper right corner of the cell, whatever the mark is placed in. */
      protected placeChangedMark(container: HTMLElement, td: HTMLElement): void {
        const { transform } = getComputedStyle(this.domNode!);
        const isWithin = container.offsetParent === td || (!!transform && transform !== "none");
        const left = td.clientWidth - MARK_SIZE - container.offsetLeft + (isWithin ? 0 : td.offsetLeft);
        const top = (isWithin ? 0 : td.offsetTop) - container.offsetTop;
        Object.assign((container.firstElementChild as HTMLElement).style, { left: `${left}px`, top: `${top}px` });
      }

      override clearDirtyUnit(td?: HTMLElement): void {
        if (super.clearDirtyUnit) super.clearDirtyUnit(td);
        else if (isChangedMark(td?.firstElementChild)) td!.firstElementChild!.remove();
      }

      /** Marks the required cells that are still to be filled in rows that count. Answers whether there are none. */
      checkRequiredObjects(): boolean {
        if (!this.hasRendered || this.isInteractiveGrid?.() || this.gridData?.eg) return true;
        // A header may span several rows.
        const missing = new Map<EditedCell, boolean>();
        for (const row in this.requiredCellsMap) {
          for (const cell of this.requiredCellsMap[row]!) {
            const { o = 0, ax } = this.kc[cell._ei as number] ?? {};
            const counts = this.canMark
              ? ax !== COLUMNS && this.isMarked(o) && !this.isSubtotalRow(o)
              : !!this.dirtyRows[row];
            missing.set(cell, missing.get(cell) || (counts && !cell.mdf));
          }
        }
        for (const [{ _ei }, isMissing] of missing) {
          const zone = this.zoneOf(_ei as number);
          css.toggleClass(zone?.getNodeByPosition(zone.posMap[_ei as number]!), "required", isMissing);
        }
        return ![...missing.values()].includes(true);
      }
    },
);
