import { type Class, defineMixin, type Props } from "../../core/classes";
import type { Obj } from "../../core/Obj";
import type { Action } from "../../host/_VisSelectionAndLinkDrillHelper";
import type { DocumentDefinition } from "../document";
import { elementHelper, normalizeElementId } from "../elementIds";
import { parentOf } from "../grid/cells";
import { ACTION, type DrillPath, OBJECT_TYPE, type SelectorControl, type UnitInfo } from "../gridData";
import { ALL_ELEMENTS, showsInWindowOnly, targetKeysOf } from "../targets";
import { isMetricCell, type TappedCell, type XtabCell, type XtabWidget } from "./cell";
import type { DownloadAction, XtabModel } from "./XtabModel";

/** Unit type of a grid in a document. */
export const GRID_UNIT = 521;
/** Stands for the metrics among the selectors, whose title may have no id. */
const METRICS = "Metrics";
const FILTER = 1;
/** The subtype of consolidations that a view can be filtered by. */
const FILTERABLE_CONSOLIDATION = 12033;

/** What the model needs of its document. */
export interface OwnDocument extends Pick<Obj, "attachEventListener"> {
  mid?: string;
  getDataService(): any;
  /** Group-by key → key of the unit that it stands for. */
  getCGBMap(): Record<string, string> | undefined;
  loadLayout(key: string): unknown;
  defn?: DocumentDefinition;
  /** Attribute id → ids of the attributes linked with it; documents that link none have neither member. */
  als?: { idLinks?: Record<string, string[]> };
  populateAttributeIdLinkInfo?(): void;
}

/** What the last tap selected on: id of the title, and whether the tap took the selection back. */
export interface SelectionInfo {
  titleId: string;
  deselectCurrent: boolean;
}

/** A shown value or header with the attribute element that it stands for. */
interface CellData {
  tid: string;
  eid?: string;
  v?: string;
  isSubtotal?: true;
}

/** Gives a crosstab model its document: selectors, elements that several datasets share, and changes of the template. */
export const _IsDocXtabModel = defineMixin(
  "zorvquib._IsDocXtabModel",
  <S extends Class<XtabModel>>(Super: S) =>
    class extends Super {
      declare docModel: OwnDocument;
      /** Title id, or title and form id joined by "_" → the selector that the title drives. Absent without selectors. */
      scm?: Record<string, SelectorControl>;
      /** Left by a tap on a selector; whoever shows the selection takes it away. */
      sti?: SelectionInfo;

      override init(props?: Props): void {
        super.init(props);
        this.docModel?.attachEventListener("CGBMapChange", this.id, (event) => this.xtab?.onCGBMapChange?.(event));
      }

      ondataChange(): void {
        const titles = this.data?.gts;
        if (!titles) return;
        const controls: Record<string, SelectorControl> = Object.create(null);
        for (const { id, fid, sc } of [...(titles.row ?? []), ...(titles.col ?? [])]) {
          if (!sc) continue;
          controls[id || METRICS] = sc;
          if (fid) controls[`${id}_${fid}`] = sc;
        }
        const list = new Set(Object.values(controls));
        this.scm = list.size ? controls : undefined;
        for (const control of list) if (control.cgb) control.tks = targetKeysOf(control, this.docModel?.getCGBMap());
      }

      override getMessageId(): string | undefined {
        return this.docModel.mid;
      }

      getDataService(): any {
        return this.docModel.getDataService();
      }

      loadLayout(key: string): unknown {
        return this.docModel.loadLayout(key);
      }

      // What a touch means

      /**
       * `anchor` is the touched element of the page; `isSelected` tells that it shows the current selection. A selection
       * leaves its `sti`: ask `peekAction` when nothing is to happen.
       */
      override getAction(cells: TappedCell[], anchor?: Element | null, isSelected?: boolean): Action | undefined {
        const selector = this.findSelector(cells, isSelected);
        if (selector) this.sti = selector.info;
        return this.peekAction(cells, anchor, isSelected);
      }

      /** What `getAction` would answer. */
      peekAction(cells: TappedCell[], anchor?: Element | null, isSelected?: boolean): Action | undefined {
        const selector = this.findSelector(cells, isSelected, anchor);
        const action = selector
          ? { h: "onGridSelector", a: { type: GRID_UNIT, anchor, ...selector.selection } }
          : this.getLinkDrillAction(cells);
        if (action) action.a.sliceId = this.xtab?.sid;
        return action;
      }

      findSelector(cells: TappedCell[], isSelected?: boolean, anchor?: Element | null) {
        const [cell] = cells;
        if (!((cell?.at ?? 0) & ACTION.selector)) return undefined;
        const { isSrcTitle, title } = this.getCellTitleInfo(cell);
        const control = this.scm?.[title?.id ?? METRICS] ?? this.scm?.[METRICS];
        if (!control) return undefined;
        const { ck, tks, ckey: ctlKey, isUConDS, ifw, infowindowTarget } = control;
        const deselectCurrent = !!isSelected && this.canTakeBack(control);
        // What is taken back opens no window.
        const suppressIW = deselectCurrent || undefined;
        const ids = cells.flatMap(({ _e }) => _e?.id || []);
        const isAll = isSrcTitle || deselectCurrent;
        const eid = isAll ? ALL_ELEMENTS : ids.join(elementHelper.ELEM_SEPARATOR);
        const elementsOf = (one: XtabCell) => Array.from(this.getCurrentElements(one), ({ element }) => element.ei);
        const touched = cells.flatMap((one) => [one, ...this.findBeside(one, anchor)]);
        const around = isAll ? undefined : touched.flatMap(elementsOf);
        return {
          info: { titleId: title?.id || METRICS, deselectCurrent },
          selection: { ck, tks, eid, around, ctlKey, isUConDS, ifw, infowindowTarget, suppressIW },
        };
      }

      /** Where each row repeats its names, the headers beside the touched one tell the row. */
      private findBeside(cell: TappedCell, anchor?: Element | null): XtabCell[] {
        if ((anchor as HTMLTableCellElement | undefined)?.rowSpan !== 1) return [];
        const isIn = (row: XtabCell[]) => row.includes(cell) || (!!cell._src && row[0]?.o === cell.o);
        const blocks = this.xtab?.dataBlocks ?? [this.data];
        const rows = blocks.flatMap((block) => block?.ghs?.rhs?.items ?? []);
        return rows.find(({ items }) => isIn(items ?? []))?.items ?? [];
      }

      /** Whether a second tap selects all again. */
      canTakeBack(control: SelectorControl): boolean {
        return !!this.xtab?.allowToggleSelections && !!control.all && !this.showsInWindowOnly(control);
      }

      showsInWindowOnly(control: SelectorControl): boolean {
        return showsInWindowOnly(this.docModel.defn, control);
      }

      override getDrillAction(cells: XtabCell[], path?: DrillPath): Record<string, any> | undefined {
        const action = super.getDrillAction(cells, path);
        if (action?.isWithin === true) action.attrObj = this.getCellTitleInfo(cells[0]).title;
        return action;
      }

      /** `transaction` tells of a data change that asks for the rows; the answer then refreshes its control too. */
      override getDownloadAction(
        rowPosition: number,
        maxRows: number,
        colPosition: number | undefined,
        maxColumns: number | undefined,
        xtabId: string,
        memo?: any,
        transaction?: any,
      ): DownloadAction {
        const action = super.getDownloadAction(rowPosition, maxRows, colPosition, maxColumns, xtabId, memo);
        action.sliceId = this.xtab?.sid;
        if (transaction?.name === "TransactionUpdates") action.partialUpdate = { selectors: [transaction.ctlKey] };
        return action;
      }

      // Requests to the server

      sort(action: Record<string, any>, callbacks?: object): unknown {
        action.stp ??= this.getSubTotalsPos();
        action.subTotalsPos = action.stp;
        action.nodeKey = this.xtab?.k;
        action.treeType = this.xtab?.treeType || 1;
        return this.getDataService().sortGrid(action, callbacks);
      }

      pivot(...args: unknown[]): unknown {
        return this.getDataService().pivot(...args);
      }
      showTotals(...args: unknown[]): unknown {
        return this.getDataService().showTotals(...args);
      }
      drillGrid(...args: unknown[]): unknown {
        return this.getDataService().drillGrid(...args);
      }
      downloadGridData(...args: unknown[]): unknown {
        return this.getDataService().downloadGridData(...args);
      }
      resizeXtabColumn(...args: unknown[]): unknown {
        return this.getDataService().resizeXtabColumn(...args);
      }
      getAdvSortData(...args: unknown[]): unknown {
        return this.getDataService().getAdvSortData(...args);
      }
      submitTemplateActions(...args: unknown[]): unknown {
        return this.getDataService().submitTemplateUpdates(...args);
      }

      // Elements

      /** One form for all ids of an element, with the form's id when there is one. */
      getNormalizedFormElementId(id: string, formId?: string): string {
        return normalizeElementId(id, formId);
      }

      /** Whether two ids name the same element, also where they come from different datasets. */
      compareElementsId(a: string, b: string): boolean {
        if (!this.docModel.als) return this.compareElementsIdInSingleGrid(a, b);
        return this.compareNormalizedElementsId(this.getNormalizedFormElementId(a), this.getNormalizedFormElementId(b));
      }

      compareElementsIdInSingleGrid(a: string, b: string): boolean {
        const presentation = elementHelper.getIdPresentation(a);
        const isPlain = presentation !== "oldLong" && presentation !== "terseLong";
        if (isPlain && presentation === elementHelper.getIdPresentation(b)) return a === b;
        return this.getNormalizedFormElementId(a) === this.getNormalizedFormElementId(b);
      }

      compareNormalizedElementsId(a: string, b: string): boolean {
        if (a === b) return true;
        const [attributeA, attributeB] = [a, b].map(elementHelper.getAttributeId);
        const isLinked = !!attributeA && !!attributeB && this.getLinkedAttributes(attributeA)?.includes(attributeB);
        return !!isLinked && elementHelper.getElementValue(a) === elementHelper.getElementValue(b);
      }

      getLinkedAttributes(attributeId: string): string[] | undefined {
        this.docModel.populateAttributeIdLinkInfo?.();
        const links = this.docModel.als?.idLinks ?? {};
        return Object.hasOwn(links, attributeId) ? links[attributeId] : undefined;
      }

      /** The cell itself, or for a value its headers on both axes with those around them. */
      getCellDataUnion(cell: XtabCell): CellData[] {
        const cells: XtabCell[] = isMetricCell(cell) ? [] : [cell];
        for (const header of isMetricCell(cell) ? [cell._lp, cell._tp] : []) {
          for (let at = header; at; at = parentOf(at)) cells.push(at);
        }
        return cells.flatMap((one) => {
          const tid = this.getCellTitleInfo(one).title?.id;
          return tid ? { tid, eid: one._e?.id, v: one.v, ...(one.stt && { isSubtotal: true }) } : [];
        });
      }

      // The grid's template

      /** The unit on an axis. */
      getObjectInfo(id: string): UnitInfo | undefined {
        const { cols = [], rows = [] } = this.data?.gsi ?? {};
        return [...cols, ...rows].findLast(({ did }) => did === id);
      }

      supportsViewFilterActions(id: string): boolean {
        const unit = this.getObjectInfo(id);
        if (!unit || unit.de || unit.t === FILTER) return false;
        return unit.t !== OBJECT_TYPE.consolidation || unit.st === FILTERABLE_CONSOLIDATION;
      }

      /** The units that drive a selector. */
      getSelectorControlMapInfo(): { did: string; n: string; sc: SelectorControl }[] {
        const { rows = [], cols = [], mx = [] } = this.data?.gsi ?? {};
        const units = [...rows, ...cols, ...mx];
        return Object.entries(this.scm ?? {}).flatMap(([key, sc]) => {
          const unit = units.find(({ did }) => did === key);
          return unit ? { did: unit.did, n: unit.n, sc } : [];
        });
      }

      /** Whether another unit of the same kind has the name. */
      doesNameExistOnTemplate(xtab: XtabWidget, id: string, type: number, name: string): boolean {
        const { rows = [], cols = [], mx = [] } = xtab.gridData?.gsi ?? {};
        const units = type === OBJECT_TYPE.metric ? mx : [...rows, ...cols].filter(({ t }) => t === type);
        return units.some(({ did, n }) => did !== id && n === name);
      }

      // Records of changes to the template, for `submitTemplateActions`. Positions count from 0.

      getAddTemplateUnitAction(unit: UnitInfo, dsId: string, axis: number, position: number) {
        const { rows, cols, mx } = this.data?.gsi ?? {};
        const joinsMetrics = unit.t === OBJECT_TYPE.metric && !!mx?.length;
        return {
          act: "addUnit",
          unitId: unit.did,
          unitType: unit.t,
          unitPos: position + 1,
          dsId,
          isFirst: !rows?.length && !cols?.length,
          ...(!joinsMetrics && { axis }),
        };
      }

      getRemoveTemplateUnitAction(unit: { did?: string; id?: string; t?: number }): Record<string, any> {
        return { act: "removeUnit", unitId: unit.did || unit.id, unitType: unit.t || OBJECT_TYPE.metric };
      }

      getRenameTemplateUnitAction(id: string, type: number, name: string, isDynamic?: boolean) {
        return { act: "renameUnit", id, type, name, ...(isDynamic === true && { isDynamicAlias: true }) };
      }

      getPivotUnitAction(
        axis: number,
        position: number,
        unitId?: unknown,
        unitType?: number,
        ..._more: unknown[]
      ): Record<string, any> {
        return {
          act: "pivot",
          unitId: String(unitId ?? ""),
          unitType: unitType ?? "",
          axis,
          unitPos: position + 1,
        };
      }

      getShowTotalsUnitAction(unitId: unknown, unitType: number, subtotalType: unknown, clearSubtotalType: unknown) {
        return { act: "showTotals", unitId: String(unitId), unitType, subtotalType, clearSubtotalType };
      }

      getTotalsAction(cell: XtabCell, subtotalType: unknown, clearSubtotalType: unknown) {
        return { ...this.getPivotAction(cell), act: "showTotals", subtotalType, clearSubtotalType };
      }

      getRemoveAxisTotalsAction(subtotalType: unknown, axis: number) {
        return { act: "removeAxisTotals", axis, subtotalType };
      }

      getShowDefinedSubtotalsAction() {
        return { act: "showDefinedSubtotals" };
      }

      /** `depth` and `ec` tell which of the columns under the unit is meant. */
      getColumnResizeAction(unitId: string, unitType: number, width?: number, depth?: number, ec?: unknown) {
        return { act: "changeXtabColumnWidth", unitId, unitType, width: width || 0, depth: depth || 1, ec };
      }

      getSortGridAction(subTotalsPos: unknown, sortKey: string, axis: number, isAsc: boolean) {
        return { sortKey, subTotalsPos, axis, isAsc };
      }

      /** What an editor of the metric in the cell begins with. */
      getDerivedMetricAction(cell: XtabCell & { um?: unknown; formula?: string }, cmd: unknown) {
        const { _e: element, um, formula, mix } = cell;
        const name = element?.n;
        return { did: element?.oid, um, alias: name, n: name, v: um ? formula : element?.v, mix, cmd, model: this };
      }
    },
);
