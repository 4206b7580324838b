/** What the user has selected in a visualization, and, apart from it, what the context menu is about. */
import { type Class, defineMixin, type Props } from "../core/classes";
import type { Obj } from "../core/Obj";
import { array } from "../core/util/array";
import { page } from "../host/page";
import { parentOf } from "../models/grid/cells";
import type { GridTitle } from "../models/gridData";
import { isMetricCell, type XtabCell } from "../models/xtab/cell";
import type { VisNode } from "./_IsVisBase";
import {
  type ElementRecord,
  type FilterNode,
  listSelections,
  newSelectionMap,
  readFilter,
  type Selection,
  type SelectionEntry,
  type SelectionMap,
  SelectionType,
  selectionCache,
  selectionKey,
} from "./selections";

/** A selected cell of a grid, with the elements of the headers around it. */
export interface CellSelection {
  parentElementIds: (string | undefined)[];
  target: { selectionType: string; id?: string };
}

/** The members of a widget that hold one set of selections. */
const SELECTED = { map: "_qxSelections", type: "_selectionType", clear: "clearSelections" } as const;
const OF_MENU = {
  map: "_qxContextMenuSelections",
  type: "_contextMenuSelectionType",
  clear: "clearCxtMnuSelection",
} as const;
type SetNames = typeof SELECTED | typeof OF_MENU;

/** What the class may bring along. */
interface Host extends Obj {
  /** Key of the unit. */
  k?: string;
  node?: VisNode;
  /** The crosstab model, unless there is an `xtabModel`. */
  model?: any;
  xtabModel?: any;
  /** The elements of the selected cells, and the cell that an element shows. */
  highlights?: any[];
  getCellForNode?(node: any): XtabCell;
  /** The selections before an update are not kept. */
  updateForInteractiveMode?: boolean;
  update?(node?: any): boolean;
  clearSelections?(): void;
  clearCxtMnuSelection?(): void;
  clearUnitSelections?(unitId: string): void;
  clearSelectedGraphicInfo?(): void;
  onSelectionChange?(selections: SelectionMap): void;
}

interface Selecting extends Host {
  _qxSelections: SelectionMap;
  _selectionType: string;
  _qxContextMenuSelections: SelectionMap;
  _contextMenuSelectionType: string;
  clearSelections(): void;
  clearCxtMnuSelection(): void;
}

/** The view filter is being set up: what is selected then stays with the widget. */
const isConfiguringFilter = (): boolean => !!page.zorvApp?.isInVFConfigMode;

const ofElement = (attributeId: string, id: string, n?: string): Selection => ({ [attributeId]: [{ id, n }] });
const hasOne = (selections: SelectionMap): boolean => Object.keys(selections).length === 1;

const xtabModelOf = ({ xtabModel, model }: Host) => xtabModel ?? model;

function keyOf(widget: Host, selection: Selection): string {
  const model = xtabModelOf(widget);
  return selectionKey(selection, (id) => model.getNormalizedFormElementId(id));
}

function isOfOneAttribute(widget: Selecting, { map, type }: SetNames): boolean {
  if (widget[type] !== SelectionType.ATTS) return false;
  const attributes = Object.values(widget[map]).map((selection) => Object.keys(selection)[0]);
  return new Set(attributes).size <= 1;
}

/** The page remembers the widget's own map, so that it follows the changes. */
function remember(widget: Selecting): void {
  const { _selectionType, _qxSelections } = widget;
  selectionCache.set(widget, { _selectionType, _qxSelections });
}

/** The map that may be changed. */
function openMap(widget: Selecting, { map }: SetNames): SelectionMap {
  if (map === SELECTED.map) {
    if (!isConfiguringFilter()) remember(widget);
    else if (selectionCache.get(widget)?._qxSelections === widget[map]) {
      widget[map] = Object.assign(newSelectionMap(), widget[map]);
    }
  }
  return widget[map];
}

/** Selections of another kind end. */
function add(widget: Selecting, names: SetNames, type: string, selection: Selection): void {
  if (widget[names.type] !== type) {
    widget[names.clear]();
    widget[names.type] = type;
  }
  const key = keyOf(widget, selection);
  if (!(key in widget[names.map])) openMap(widget, names)[key] = selection;
}

function remove(widget: Selecting, names: SetNames, selection: Selection): Selection | undefined {
  const key = keyOf(widget, selection);
  const removed = widget[names.map][key];
  if (removed) delete openMap(widget, names)[key];
  return removed;
}

export const _HasVisSelections = defineMixin(
  "zorvquib.qx.ui.rw._HasVisSelections",
  <S extends Class<Host>>(Super: S) =>
    class extends Super {
      declare _qxSelections: SelectionMap;
      declare _qxContextMenuSelections: SelectionMap;
      _selectionType: string = SelectionType.EMPTY;
      _contextMenuSelectionType: string = SelectionType.EMPTY;
      declare _cellSelections: CellSelection[];

      override init(props?: Props): void {
        super.init(props);
        this._qxSelections = newSelectionMap();
        this._qxContextMenuSelections = newSelectionMap();
        this._cellSelections = [];
      }

      /** A widget that is built again for the same unit has its selections back. */
      override update(node?: any): boolean {
        const isDone = super.update?.(node) ?? true;
        if (!isConfiguringFilter()) Object.assign(this, this.getSelectionCache());
        if (!this.updateForInteractiveMode) selectionCache.keepPrevious(this);
        return isDone;
      }

      // What is selected

      getSelectionType(): string {
        return this._selectionType;
      }
      getContextMenuSelectionType(): string {
        return this._contextMenuSelectionType;
      }
      getSelectionHash(): SelectionMap {
        return this._qxSelections;
      }
      getContextMenuSelectionHash(): SelectionMap {
        return this._qxContextMenuSelections;
      }
      getSelectionSize(): number {
        return Object.keys(this._qxSelections).length;
      }
      isSingleSelection(): boolean {
        return hasOne(this._qxSelections);
      }
      isSingleContextMenuSelection(): boolean {
        return hasOne(this._qxContextMenuSelections);
      }
      /** Whether all selected elements belong to one attribute. */
      isSingleAttrSelection(): boolean {
        return isOfOneAttribute(this, SELECTED);
      }
      isSingleContextMenuAttrSelection(): boolean {
        return isOfOneAttribute(this, OF_MENU);
      }
      getSelections(): ElementRecord[][] {
        return listSelections(this._qxSelections);
      }
      getContextMenuSelections(): ElementRecord[][] {
        return listSelections(this._qxContextMenuSelections).map((elements) =>
          elements.map(({ tid, eid, v }) => ({ tid, eid, v })),
        );
      }
      isMetricValueSelected(selection: Selection): boolean {
        return keyOf(this, selection) in this._qxSelections;
      }
      isAttSelected(attributeId: string, elementId: string): boolean {
        return this.isMetricValueSelected(ofElement(attributeId, elementId));
      }
      isInFilterPanel(): boolean {
        return !!this.node?.defn?.iifp;
      }

      // Selecting

      addAttributeSelection(attributeId: string, elementId: string, name?: string) {
        const selection = ofElement(attributeId, elementId, name);
        add(this, SELECTED, SelectionType.ATTS, selection);
        return selection[attributeId]!;
      }
      removeAttributeSelection(attributeId: string, elementId: string): Selection | undefined {
        return remove(this, SELECTED, ofElement(attributeId, elementId));
      }
      addMetricValueSelection(selection: Selection): void {
        add(this, SELECTED, SelectionType.METRICS, selection);
      }
      removeMetricValueSelection(selection: Selection): Selection | undefined {
        return remove(this, SELECTED, selection);
      }

      addContextMenuAttributeSelection(attributeId: string, elementId: string, name?: string) {
        const selection = ofElement(attributeId, elementId, name);
        add(this, OF_MENU, SelectionType.ATTS, selection);
        return selection[attributeId]!;
      }
      removeContextMenuAttributeSelection(attributeId: string, elementId: string): Selection | undefined {
        return remove(this, OF_MENU, ofElement(attributeId, elementId));
      }
      addContextMenuMetricValueSelection(selection: Selection): void {
        add(this, OF_MENU, SelectionType.METRICS, selection);
      }
      removeContextMenuMetricValueSelection(selection: Selection): Selection | undefined {
        return remove(this, OF_MENU, selection);
      }

      /** Selects what the filter was made from. */
      addSelectionsFromExpression({ type, data }: { type: string; data: FilterNode }): void {
        this.clearSelections();
        this._selectionType = type;
        const kind = type === SelectionType.ATTS ? SelectionType.ATTS : SelectionType.METRICS;
        for (const selection of readFilter([data], kind === SelectionType.ATTS)) add(this, SELECTED, kind, selection);
      }

      /** The page still remembers the selections until `endSelections`. */
      override clearSelections(): void {
        super.clearSelections?.();
        this._qxSelections = newSelectionMap();
        this._selectionType = SelectionType.EMPTY;
        this._qxContextMenuSelections = newSelectionMap();
        this._contextMenuSelectionType = SelectionType.EMPTY;
        this.clearSelectedGraphicInfo?.();
      }

      override clearCxtMnuSelection(): void {
        super.clearCxtMnuSelection?.();
        this._qxContextMenuSelections = newSelectionMap();
        this._contextMenuSelectionType = SelectionType.EMPTY;
      }

      /** Ends the selections that begin with an element of that attribute. */
      override clearUnitSelections(unitId: string): void {
        super.clearUnitSelections?.(unitId);
        const kept = Object.entries(this._qxSelections).filter(([, selection]) => Object.keys(selection)[0] !== unitId);
        this._qxSelections = Object.assign(newSelectionMap(), Object.fromEntries(kept));
      }

      /** The user is done with selecting. */
      endSelections(): void {
        if (isConfiguringFilter()) return;
        remember(this);
        this.raiseGraphicsSelectedEvent();
        if (this.isInFilterPanel() && page.zorvApp?.isTavelle) this.raiseGraphicsSelectionChangeEvent();
        else this.onSelectionChange(this._qxSelections);
      }

      clearAllSelectionsAndHighlight(): void {
        this.clearSelections();
        this.endSelections();
      }

      override onSelectionChange(selections: SelectionMap): void {
        super.onSelectionChange?.(selections);
      }

      // What the page remembers

      getSelectionCache(): SelectionEntry | undefined {
        return selectionCache.get(this);
      }
      setSelectionCache(entry?: SelectionEntry): void {
        selectionCache.set(this, entry);
      }
      getPrevSelectionInfo(): SelectionEntry | undefined {
        return selectionCache.getPrevious(this);
      }
      /** Forgets the selections of all widgets. */
      clearSelectionsCache(): void {
        selectionCache.clear();
      }

      // Cells of a grid

      clearCellSelections(): void {
        this._cellSelections = [];
      }

      addAttrOrMetricCellSelection(parentElementIds: (string | undefined)[], id?: string, isAttribute?: boolean): void {
        const selectionType = isAttribute ? SelectionType.ATTS : SelectionType.METRICS;
        this._cellSelections.push({ parentElementIds, target: { selectionType, id } });
      }

      getCellSelections(): CellSelection[] {
        this.clearCellSelections();
        for (const node of this.highlights ?? []) {
          const cell = this.getCellForNode!(node);
          if (cell._e && !(cell as { fi?: number }).fi && !isMetricCell(cell)) {
            const around: (string | undefined)[] = [];
            for (let at = parentOf(cell); at; at = parentOf(at)) around.push(at._e?.id);
            this.addAttrOrMetricCellSelection(around, cell._e.id, true);
          } else {
            const around: { eid?: string }[] = xtabModelOf(this).getCellDataUnion(cell);
            this.addAttrOrMetricCellSelection(
              around.map(({ eid }) => eid),
              cell._tp?._e?.oid,
              false,
            );
          }
        }
        return this._cellSelections;
      }

      // Events of the application object

      /** Tells a page that the app is embedded in. */
      raiseGraphicsSelectedEvent(): void {
        const app = page.zorvApp;
        if (!app?.isEmbedded) return;
        const { gts, k: vizKey } = xtabModelOf(this).data ?? {};
        const titles: GridTitle[] = [...array.ensureArray(gts?.row), ...array.ensureArray(gts?.col)];
        const graphics = this.getSelections().map((elements) =>
          elements.map(({ tid, eid, v }) => ({ n: titles.find(({ id }) => id === tid)?.n, nid: tid, v, vid: eid })),
        );
        app.raiseEvent({ name: "graphicsSelected", value: { graphics, vizKey } });
      }

      raiseGraphicsSelectionChangeEvent(): void {
        const value = { selections: this.getSelectionCache(), vizKey: this.k };
        page.zorvApp?.raiseEvent?.({ name: "graphicsSelectionChange", value });
      }
    },
);
