/**
 * Lets a grid or a visualization filter other units by what is selected in it. No class of the bundles has it: it is for
 * hosts in which documents are edited.
 */
import { type Class, defineMixin } from "../../core/classes";
import { page } from "../../host/page";
import { type RequestCallbacks, wrapCallbacks } from "../../host/request";
import type { ManipulationAction, UpdateExtras } from "../../models/doc/service";
import { EnumRWUnitType } from "../../models/document";
import type { FilterNode, SelectionMap } from "../../vis/selections";
import { SelectionType, selectionCache, typeOfFilter } from "../../vis/selections";
import type { Widget } from "../../widgets/Widget";
import { whenIdle } from "../whenIdle";
import { buildSelectionTree, type SelectionTree } from "./selectionTree";

/** How a unit is filtered: together with others, or by controls of its own. `ins` of its definition. */
const FILTER_TYPE = { SHARED: 0, SEPARATE: 1 } as const;
/** The subtype of groups of derived elements, which name their attribute. */
const DERIVED_ELEMENTS = 12033;
const BOTH_TREES = 3;

/** What the visualization brings. */
export interface SelectingUnit extends Widget {
  k?: string;
  sid?: number | string;
  defn?: any;
  /** The crosstab model. */
  model?: any;
  controller?: any;
  getSelectionType(): string;
  getSelectionHash(): SelectionMap;
  clearSelections(...args: any[]): void;
  addSelectionsFromExpression?(selections: { type: string; data: FilterNode }): void;
  highlight?(...args: any[]): void;
  findSelectorControl?(): any;
  handlesMultiSelection?(): boolean;
  onSelectionChange?(selections: SelectionMap): boolean | void;
  onClearBrushing?(event: any): boolean | void;
  singleUnitSelect?(): void;
}

export const _IsMultiUnitControl = defineMixin(
  "zorvquib.qx.ui.rw.selectors._IsMultiUnitControl",
  <S extends Class<SelectingUnit>>(Super: S) =>
    class extends Super {
      /** The unit's selector among the controls of the document. */
      selectorControl: any = null;
      /** The next change leads to another page. */
      _isNavigation = false;

      /** Selects again what the server holds as the filter. */
      override postBuildRendering(): boolean | void {
        const result = super.postBuildRendering();
        if (!page.zorvApp?.isInVFConfigMode) this.selectorControl = this.findSelectorControl();
        if (this.controller?.cmdMgr?.isUndoRedo?.()) this.clearSelections();
        const { exp, isNavigation } = this.selectorControl ?? {};
        if (isNavigation || !exp?.nds?.length || !this.addSelectionsFromExpression) return result;
        this.addSelectionsFromExpression(this.getSelectorDataFromExpression(exp));
        this.highlight?.(this.getSelectionType(), this.getSelectionHash(), true);
        return result;
      }

      getSelectorDataFromExpression(expression: FilterNode): { type: string; data: FilterNode } {
        return { type: typeOfFilter(expression), data: expression };
      }

      override findSelectorControl(): any {
        if (!super.findSelectorControl) this.throwAbstractMethodError("findSelectorControl");
        return super.findSelectorControl();
      }

      override handlesMultiSelection(): boolean {
        return !!super.handlesMultiSelection?.() || !!this.selectorControl;
      }

      isSupportViewFilterForSelection(unitId: string): boolean {
        return this.model.supportsViewFilterActions(unitId);
      }

      isLinkedFilter(): boolean {
        return !!this.findSelectorControl()?.isNavigation;
      }

      isLinkedFilterEnabled(): boolean {
        return this.isLinkedFilter() && Object.keys(this.getSelectionHash()).length > 0;
      }

      clearAllSelections(): boolean {
        return !!this.selectorControl?.showall;
      }

      getSelectionDataTree(selections: SelectionMap): SelectionTree {
        return buildSelectionTree(selections, this.getSelectionType() === SelectionType.METRICS, (id) => {
          if (!this.isSupportViewFilterForSelection(id)) return undefined;
          const { t, st, attId } = this.model.getObjectInfo(id);
          return { t, st, ...(st === DERIVED_ELEMENTS && { attId }) };
        });
      }

      handleSelectionData(isNavigation: boolean): void {
        this._isNavigation = isNavigation;
        this.onSelectionChange(this.getSelectionHash());
      }

      /** Answers whether the change has been dealt with. */
      override onSelectionChange(selections: SelectionMap): boolean | void {
        const isNavigation = this._isNavigation;
        this._isNavigation = false;
        const result = super.onSelectionChange?.(selections);
        if (!isNavigation && this.isLinkedFilter()) return true;
        if (this.model.getSelectorControlMapInfo?.()?.length) {
          this.singleUnitSelect?.();
          return true;
        }
        if (!this.selectorControl) return result;
        const tree = this.getSelectionDataTree(selections);
        if (tree.hasElements || tree.clearSelections) this.sendSelections(tree, isNavigation);
        return true;
      }

      /** A selector is never cleared by the selections of others. */
      override onClearBrushing(event: any): boolean | void {
        return !!this.selectorControl || (super.onClearBrushing?.(event) ?? false);
      }

      private sendSelections(selections: SelectionTree, isNavigation: boolean): void {
        const { selectorControl: control, controller, sid: sliceId } = this;
        const { ck, tks, cgb, ckey: ctlKey, isUConDS, ct, navPage: panelKey } = control;
        const target = isNavigation && {
          panelKey,
          layoutKey: this.model.docModel.getLayoutKeyByUnitKey(panelKey),
        };
        if (isNavigation) {
          this.clearSelections();
          selectionCache.set(this);
        }
        delete control.exp;
        if (!controller?.onGridSelector) return;
        const event = {
          ...{ type: EnumRWUnitType.GRID, ck, tks, cgb: Object.values(cgb ?? {}), ctlKey, sliceId, isUConDS },
          ...{ isNavigation, ct, selections, ...target },
        };
        whenIdle(this, controller, () => controller.onGridSelector(this, event));
      }

      // Filters of its own

      getFilterType(): number {
        return Number(this.defn?.ins ?? FILTER_TYPE.SHARED);
      }

      /** What has to be sent for the unit to be filtered in the other way. */
      switchFilterType(type: number): {
        actions?: ManipulationAction[];
        callback?: RequestCallbacks;
        extras: UpdateExtras;
      } {
        const extras = { style: { params: { treesToRender: BOTH_TREES } } };
        const before = this.getFilterType();
        if (type === before) return { extras };
        const model = this.parent.model;
        const { cgbMap = {} } = model.getCurrentLayoutDef();
        const keys = Object.keys(cgbMap).filter((key) => cgbMap[key] === this.k);
        const associations = type === FILTER_TYPE.SEPARATE ? this.separate(keys, cgbMap) : this.share(keys, cgbMap);
        const format = { FormattingSelector: { IndependentNodeSelector: type } };
        let shown = before;
        const own: RequestCallbacks = {
          // Undo and redo go back and forth.
          success: () => {
            shown = shown === before ? type : before;
            this.defn.ins = shown;
          },
        };
        return {
          actions: [...associations, model.getUnitFormatAction(this, 1, format, true)],
          callback: associations.length ? wrapCallbacks(model.getRebuildCallback(), own) : own,
          extras,
        };
      }

      private sourceControls(key: string): any[] {
        const { model } = this.parent;
        return model.getLayoutUnitDefn(key)?.scs ?? model.getSourceControls?.(this.parent, key) ?? [];
      }

      /** Each control but the first gets a key of its own. */
      private separate(keys: string[], cgbMap: Record<string, string>): ManipulationAction[] {
        const { model } = this.parent;
        const template = keys.find((key) => this.sourceControls(key).length);
        if (!template) return [];
        const controls = new Map(this.sourceControls(template).map((control) => [control.ckey, control]));
        return [...controls.values()].slice(1).map(({ ckey, pnk, sourceKey }) => {
          const key = model.getNextKey();
          cgbMap[key] = this.k!;
          return model.redoFilterAssociations(true, ckey, pnk ?? sourceKey, this.k, template, key);
        });
      }

      /** All controls share the first key. */
      private share(keys: string[], cgbMap: Record<string, string>): ManipulationAction[] {
        const kept = keys.find((key) => this.sourceControls(key).length);
        if (!kept) return [];
        return keys.slice(keys.indexOf(kept) + 1).map((key) => {
          const { ckey, pnk, sourceKey } = this.sourceControls(key)[0] ?? this.defn;
          delete cgbMap[key];
          return this.parent.model.redoFilterAssociations(false, ckey, pnk ?? sourceKey, this.k, key, kept);
        });
      }
    },
);
