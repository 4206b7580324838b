/**
 * Lets people edit the cells of a grid. Each editable cell gets the control of its column; where rows can be marked, a
 * column of check boxes comes first. When the server calculates with the edits, the rows are fetched anew.
 */
import { type Class, DynamicClassFactory, defineMixin } from "../../core/classes";
import { desc } from "../../core/locale/descriptors";
import { string } from "../../core/util/string";
import { page } from "../../host/page";
import type { ServerError } from "../../host/request";
import type { GridData, GridTitle, HeaderBlock, ValueBlock } from "../../models/gridData";
import { Button } from "../../widgets/Button";
import { css } from "../../widgets/css";
import { dom } from "../../widgets/dom";
import type { Touch, TouchHandlers } from "../../widgets/touch/_TouchGestures";
import { isForMouse } from "../../widgets/touch/mouseEvents";
import type { Xtab, XtabNode } from "../base/Xtab";
import type { BlockMemo } from "../base/XtabRows";
import { CONTENT } from "../rows/cell";
import { XtabCP } from "../rows/XtabCP";
import { XtabOnDemandCP } from "../rows/XtabOnDemandCP";
import { XtabTitlesCP } from "../rows/XtabTitlesCP";
import type { AndroidXtabZone } from "../zone/AndroidXtabZone";
import type { Position } from "../zone/position";
import type { Change, Edit } from "./_CanSupportTransaction";
import { _IsEditableGridCP, EDITABLE, type OwnCell } from "./_IsEditableGridCP";
import { insertChangedMark, isChangedMark, MARK_SIZE } from "./controls/changedMark";
import { type ControlConfig, DICConfig, MARK_ROW } from "./controls/DICConfig";
import { AndroidDICFactory, CELL, type DICGroup, type Member } from "./controls/DICFactory";
import { changeUpdate, type EditedValue, gridXml, type KeyContext, markUpdate, type RowMark } from "./gridUpdates";
import { ALL, FIXED, MARKED, RowMarks, UNMARKED } from "./RowMarks";

/** How an editable grid behaves, as its definition says it. */
interface TransactionInfo {
  /** The server calculates with every change. */
  txar?: boolean;
  /** Changed cells show it. */
  sci?: boolean;
  /** 2: rows can be marked. */
  tca?: number;
  /** Attribute id → form id → control; metric id → control. */
  dic?: { att?: Record<string, Record<string, ControlConfig>>; mtx?: Record<string, ControlConfig> };
}

/** The crosstab with what `_CanSupportTransaction` and the mixins of its style bring. */
interface EditableGrid extends Xtab, TouchHandlers {
  /**
   * Edits by cell index, the same numbers that key `kc` and `nm`. It may be null before the first
   * edit, so readers use optional access. An edit that carries a `context` of its own is sent with
   * that one instead of the entry in `kc`.
   */
  updatedCellsMap: Record<string, Edit> | null;
  dataChanged(key: number, oldValue: any, change: Change, opener?: Element, controlKey?: string): void;
  updateValue(key: number, change: Change): boolean;
  getUpdatedValues(): object[];
  registerTxWidget(): void;
  performActionForXtab?(touch: Touch): boolean | void;
  isInteractiveGrid?(): boolean;
  flagDirtyUnit?(td?: HTMLElement): void;
  clearDirtyUnit?(td?: HTMLElement): void;
  configureActions?(): void;
  alwaysEditing?: boolean;
}

type EditedCell = OwnCell & Record<string, any>;

const MARKS_ROWS = 2;
/**
 * A bit of the grid's `mgh`, tested with `&`, while `MARKS_ROWS` above is a whole value of `tca`
 * and compared with `===`.
 */
const MARKS_HEADERS = 1;
const DYNAMIC_LIST = 2;
const METRIC_TYPE = 2;
const ATTRIBUTE_TYPE = 1;
/**
 * What `groupKeyOf` builds for a cell whose `mix` is "x". `markRows` finds the check boxes of the
 * rows under this key, so the two have to agree.
 */
const MARK_GROUP = "m_x";
/** Milliseconds: for the page to take a control's event to its end, and for new controls to stand. */
const SETTLE = 10;
const FLAG_DELAY = 25;

const [EditableTitles, EditableRows, EditableOnDemandRows] = [
  ["zorvquib.EditableXtabTitlesCP", XtabTitlesCP, { tp: CONTENT.titles }],
  ["zorvquib.EditableXtabCP", XtabCP, {}],
  ["zorvquib.EditableXtabOnDemandCP", XtabOnDemandCP, {}],
].map(([name, Base, members]) => {
  return DynamicClassFactory.newComponent(Base, [_IsEditableGridCP], { scriptClass: name, ...(members as object) });
});

const isSubtotal = (cell: EditedCell): boolean => Number(cell.stt ?? 0) > 0;

/**
 * `configureActions` gives newly written cells their controls. A control reports to `dataChanged`,
 * `updateValue` stores the value in the cell and marks its row, and `getUpdates` or
 * `getUpdateObject` turns the stored edits into what the server is told. With `txar`,
 * `autoRefresh` makes the rows stale and `dataDownloaded` starts over with the new ones. `kc`,
 * `nm`, `waitingCells` and the group members all go by index in `interactiveCellsArray`, so
 * whoever replaces that array must empty them too, as `takeCalculated` does.
 */
export const _IsAndroidEditableXtab = defineMixin(
  "zorvquib._IsAndroidEditableXtab",
  <S extends Class<EditableGrid>>(Super: S) =>
    class extends Super {
      txar = false;
      sci = false;
      tca = 0;
      /** The column of row marks shows. */
      editing = false;
      marks = new RowMarks();
      /** Cell index → where its value belongs. */
      kc: Record<number, KeyContext> = {};
      /** Row ordinal → index of the cell that marks the row. */
      ko: Record<number, number> = {};
      /** Cell index → the element of the cell. */
      nm: Record<number, HTMLElement> = {};
      /** Rendered row → 1 for rows with a changed cell, and the required cells of a row. */
      dirtyRows: Record<number, number> = {};
      requiredCellsMap: Record<number, EditedCell[]> = {};
      /** Column → its controls, and its name. */
      dicGroupMap: Record<string, DICGroup> = {};
      columnNames: Record<string, string> = {};
      /** How far cells and headers have their controls. */
      lastIndex = 0;
      lastHeaderIndexs: Record<string, number> = {};
      /** Editable cells that stand in no zone so far. */
      waitingCells: number[] = [];
      /** The change that is being told. */
      lmr: RowMark | null = null;
      /**
       * Index of the cell that changed last. While it is -1, `getUpdateObject` finds no edit and
       * passes on no value.
       */
      lastKey = -1;
      /**
       * True from `autoRefresh` until the new rows or an error arrive. Meanwhile changes are
       * refused, Tab leads nowhere and the row marks can't be switched.
       */
      recalculating = false;
      editButton?: Button;

      /** The steps in which grids of documents differ. */
      get factory(): typeof AndroidDICFactory {
        return AndroidDICFactory;
      }

      protected updateOptions: Parameters<typeof gridXml>[3] = {};
      protected tellsControlKey = false;

      // Life

      override update(node: XtabNode): boolean {
        // Goes first, since the lines below read the `gridData` that it leaves. Contexts and marks
        // of the previous data are dropped, as their indexes and ordinals no longer apply.
        const result = super.update(node);
        const data = this.gridData as (GridData & Record<string, any>) | undefined;
        this.kc = {};
        this.marks = new RowMarks(!!(Number(data?.mgh) & MARKS_HEADERS));
        if (!data || data.eg != null) return result;
        this.marks.setLoaded(data.marked);
        const rows = data.gvs?.items?.length ?? 0;
        // Data without paging counts as one block with all its rows. With 5 rows, `bb` is 1 and
        // `bc` and `tc` are 5, from which `dataDownloaded` works out the ordinals 0 to 4.
        data.rw ??= { row: { bb: 1, bc: rows, tc: rows }, col: { bb: -1, bc: -1, tc: 0 } };
        return result;
      }

      override preBuildRendering(): boolean | void {
        const { txar, sci, tca }: TransactionInfo = this.defn?.txi ?? {};
        this.txar = !!txar;
        this.sci = !!sci;
        // Without a `tca` in the definition this is NaN, which differs from `MARKS_ROWS`, so that
        // the row marks stay off.
        this.tca = Number(tca);
        if (this.tca !== MARKS_ROWS) this.editing = false;
        else if (page.zorvApp?.isMobile) this.editing = this.alwaysEditing = true;
        this.startAfresh();
        this.columnNames = {};
        return super.preBuildRendering();
      }

      override postBuildRendering(): boolean | void {
        const result = super.postBuildRendering();
        if (this.tca === MARKS_ROWS && this.gridData?.eg == null && !this.alwaysEditing) this.showEditButton();
        return result;
      }

      override unrender(keepDom?: boolean): void {
        super.unrender(keepDom);
        this.editButton?.destroy();
        this.editButton = undefined;
        this.destroyDICs();
      }

      override destroy(keepDom?: boolean): void {
        if (this.destroyed) return;
        super.destroy(keepDom);
        // Groups that are still in the map go at once, without the delay of `destroyDICs`.
        for (const group of Object.values(this.dicGroupMap)) group.destroy();
      }

      _onvisibleChange(): void {
        // `configureActions` does nothing while the grid is hidden, so cells written in that time
        // get their controls only through this call.
        if (this.visible) this.later("configureActions", { after: SETTLE, name: "configureActions" });
      }

      /** All cells get new controls. Edits and marks stay. */
      private startAfresh(): void {
        // Setting `lastIndex` back to 0 makes the next `configureCellsAction` queue each cell
        // again. `kc`, `marks` and `updatedCellsMap` are left alone, and that is what keeps the
        // edits: after a failed calculation they must still be there for the next request.
        this.nm = {};
        this.ko = {};
        this.dirtyRows = {};
        this.requiredCellsMap = {};
        this.waitingCells = [];
        this.lastIndex = 0;
        this.lastHeaderIndexs = {};
        this.destroyDICs();
      }

      /** A little later: the event of one of the controls may still be running. */
      destroyDICs(): void {
        const groups = Object.values(this.dicGroupMap);
        // The map is replaced before the delay, so that new groups can be made under the same keys
        // at once. The timer holds the old groups only and can't destroy their successors.
        this.dicGroupMap = {};
        if (!groups.length) return;
        const destroy = () => {
          for (const group of groups) group.destroy();
        };
        setTimeout(destroy, SETTLE);
      }

      /** Shows and hides the row marks, where they don't always show. */
      private showEditButton(): void {
        // The button rises above the grid by 16 pixels at the most, and never by more than the
        // grid's own offset: an `offsetTop` of 40 gives -16, one of 10 gives -10, and 0 leaves it
        // at the edge.
        const top = Math.max(-16, -this.domNode!.offsetTop);
        const toggle = () => {
          // A refresh now would rebuild the grid while its rows are still being fetched.
          if (this.recalculating) return;
          this.editing = !this.editing;
          this.refresh();
        };
        const config = Button.newIconButton(this.markRowsText(), "zorvquib-EditButton", toggle, undefined, {
          cssText: `top:${top}px`,
        });
        const button = (this.editButton = new Button(config));
        this.domNode!.style.zIndex = this.editing ? "1000" : "";
        button.placeholder = this.domNode!.appendChild(document.createElement("i"));
        button.render();
        css.toggleClass(button.domNode, "close", this.editing);
      }

      protected markRowsText(): string {
        const text = desc(8324, "Mark rows");
        // A page may define `getLocaleString` globally. Without it, or when it answers null or
        // undefined, the text from the descriptors is used.
        return (globalThis as any).getLocaleString?.("MARK_ROWS", text) ?? text;
      }

      // Rows with marks

      override initCP<P extends XtabCP = XtabCP>(
        gridData: GridData,
        cells: any[],
        type: number,
        base?: HeaderBlock | ValueBlock,
        lookupBase?: GridTitle[],
        axis?: number,
        provider?: P,
      ): P {
        // A provider that the caller brings is kept, as when `pointHeadersAt` fills the existing
        // ones again. A new editable provider is made only while row marks show, and only for
        // titles and row headers; in other cases `super` gets what the caller passed.
        const made = this.marksRows && !provider ? newEditableProvider(type) : undefined;
        const result = super.initCP(gridData, cells, type, base, lookupBase, axis, (made ?? provider) as P);
        if (made) result.dataSource = this;
        return result;
      }

      override createOnDemandCP(blockNum: number, rc: number, type: number): XtabOnDemandCP {
        if (!this.marksRows || type !== CONTENT.rowHeaders) return super.createOnDemandCP(blockNum, rc, type);
        return new EditableOnDemandRows({ dataSource: this, blockNum, rc });
      }

      private get marksRows(): boolean {
        return this.tca === MARKS_ROWS && this.editing;
      }

      // Which control a cell gets

      groupKeyOf(cell?: EditedCell): string {
        if (!cell) return "";
        const { tui, fi, axis, mix } = cell;
        // An attribute cell with `tui` 0, `fi` 1 and `axis` 1 gets "h_0_1_1"; a cell without `tui`
        // and with `mix` 2 gets "m_2". An absent `tui` becomes NaN, which fails the comparison.
        // Cells with the same key share one group of controls.
        return Number(tui) >= 0 ? `h_${tui}_${fi}_${axis}` : `m_${mix}`;
      }

      /** The control of the cell's column, or nothing. Also notes where the cell's value belongs. */
      getDataInputInfo(cell: EditedCell, groupKey: string): ControlConfig | null {
        const index = cell._ei as number;
        // Check boxes belong to no attribute or metric, so they leave before the title is looked
        // up.
        if (cell.mark) return this.getMarkInfo(cell, index);
        const { title } = this.model.getCellTitleInfo(cell, this.dataBlocks?.[cell._gd ?? 0]);
        const { att, mtx } = (this.defn?.txi as TransactionInfo | undefined)?.dic ?? {};
        const isMetric = cell.mix !== undefined;
        const metric = title?.es?.[Number(cell.mti ?? cell.mix)];
        const form = title?.fs?.[cell.fi ?? 0];
        const found = isMetric ? mtx?.[metric?.oid] : att?.[title?.id]?.[form?.id];
        if (!found) return null;
        // By default this is the definition's own object, shared by the cells of a column. What is
        // written to it below therefore holds for the column, and `key` names merely the cell that
        // was asked about last. A member's `k` is what tells the cells of a group apart.
        const config = this.prepareConfig(found);
        this.columnNames[groupKey] ??= isMetric ? metric.n : title.n;
        if (Number(config.ipt) === DYNAMIC_LIST) config.vls = (this.gridData as any).dcv?.[config.k!] ?? [];
        // Only the first context is kept, so asking again for the same cell changes nothing. Cells
        // without a valid index get none.
        if (index >= 0) this.kc[index] ??= this.newContext(cell, config, title, metric);
        config.key = index;
        if (config.dm !== undefined) config.dm = Math.trunc(Number(config.dm));
        return config;
      }

      /** The definition's own record: a control may keep there what holds for its column. */
      protected prepareConfig(config: ControlConfig): ControlConfig {
        return config;
      }

      private getMarkInfo(cell: EditedCell, index: number): ControlConfig | null {
        const { rs } = this.marks;
        const row = cell.markAll ? ALL : (cell.o ?? 0);
        if (!cell.markAll) {
          if (isSubtotal(cell)) {
            // Noting the state here lets `markChanged` and `isSubtotalRow` see that the row can't
            // be marked. The null leaves the cell without a check box.
            rs[row] = FIXED;
            return null;
          }
          this.ko[row] = index;
        }
        // The check box knows two values, 1 and -1. A row without a state, or with 0, therefore
        // starts as -1. For the box that marks all rows the state is read under `ALL`.
        cell.rv = cell.v = (rs[row] || UNMARKED) as any;
        this.kc[index] = { rowop: true };
        const vls = [{ v: UNMARKED }, { v: MARKED }];
        return { key: index, t: MARK_ROW, vls, wm: 1, w: 22, hm: 1, h: 16, dm: 1 };
      }

      protected newContext(cell: EditedCell, config: ControlConfig, title: any, metric: any): KeyContext {
        const { dt, t, ipt, vls, k } = config;
        // When the control has no dynamic list this is false, and spreading false adds no
        // properties.
        const list = Number(ipt) === DYNAMIC_LIST && { vls, k };
        if (cell.mix !== undefined) {
          // Also written to the cell: a metric cell takes its ordinal from its row here, and
          // `markRows` and `updateValue` later read it as `cell.o`. Without a row it is 0.
          const o = (cell.o = cell._lp?.o ?? 0);
          const co = cell.pi?.top?.ci ?? 0;
          return { isMv: true, co, metric_id: metric.oid, o, tp: METRIC_TYPE, dt, t, ...list } as KeyContext;
        }
        const { axis: ax, o, fi, ui, tui, rs } = cell;
        const ids = { atid: title.id, form_id: title.fs?.[fi ?? 0]?.id };
        return { isMv: false, ax, ...ids, o, tp: ATTRIBUTE_TYPE, fi, ui, tui, rs, dt, t, ...list } as KeyContext;
      }

      /** Whether a title or header stands above cells that can be edited. */
      isEditableHeader(header: any): boolean {
        const { att, mtx } = (this.defn?.txi as TransactionInfo | undefined)?.dic ?? {};
        if (header.sst) return false;
        // A title that is fixed to one form needs a control for just that form; otherwise one
        // control for any form of the attribute is enough. Where the definition has no attribute
        // controls, the test for metrics below decides.
        if (header.id && att) return header.fix ? !!att[header.id]?.[header.fid] : !!att[header.id];
        return header.tui !== undefined && header.mix !== undefined && !!mtx?.[header._e?.oid];
      }

      // Controls in the cells

      /** Gives the cells that have been written since the last time their controls. */
      override configureActions(): void {
        if (!this.visible || this.destroyed || !this.zones) return;
        this.configureCellsAction();
        for (const zone of Object.values(this.zones)) this.markEditableHeaders(zone);
        this.registerTxWidget();
        super.configureActions?.();
      }

      configureCellsAction(): void {
        const cells: EditedCell[] = this.interactiveCellsArray ?? [];
        const changed: HTMLElement[] = [];
        const due = this.waitingCells;
        // Only cells added since the last call join those still waiting. With three cells of which
        // the last has no element yet, `waitingCells` becomes [2]; if two more come, the next call
        // looks at 2, 3 and 4.
        for (; this.lastIndex < cells.length; this.lastIndex++) due.push(this.lastIndex);
        this.waitingCells = due.filter((index) => {
          const cell = cells[index]!;
          if (!((cell.at ?? 0) & EDITABLE)) return false;
          const zone = this.zoneOf(index);
          const td = zone?.getNodeByPosition(zone.posMap[index]!);
          // Not written yet, so the cell is tried again next time. The two `return false` drop a
          // cell for good: it isn't editable, or it has been dealt with.
          if (!td) return true;
          this.attachControl(cell, index, zone!, td);
          if (cell.mdf && !cell.mark) changed.push(td);
          return false;
        });
        // Once for each group, after the loop has added the members.
        for (const group of Object.values(this.dicGroupMap)) group.render();
        const flag = () => {
          for (const td of changed) this.flagDirtyUnit(td);
        };
        if (changed.length) this.later(flag, { after: FLAG_DELAY });
      }

      /** The zone in which the cell is written. */
      protected zoneOf(index: number): AndroidXtabZone | undefined {
        for (const name in this.zones) if (this.zones[name as "_BR"]?.posMap[index]) return this.zones[name as "_BR"];
        return undefined;
      }

      private attachControl(cell: EditedCell, index: number, zone: AndroidXtabZone, td: HTMLElement): void {
        // A cell that is edited does nothing else.
        cell.at = EDITABLE;
        // Header cells have no numeric `mix` and take the name of their element; metric cells take
        // `v`. A value that is already there wins, so an edited cell keeps its edit when its
        // control is made again. For check boxes `getMarkInfo` then overwrites it, which is why
        // `rv` is read only after `getDataInputInfo`.
        cell.rv ??= Number.isNaN(Number(cell.mix)) ? (cell._e?.n ?? cell.v) : cell.v;
        const key = this.groupKeyOf(cell);
        const config = this.getDataInputInfo(cell, key);
        if (!config) return;
        // The first cell of a column creates the group with its configuration; later cells only
        // join it.
        const group = (this.dicGroupMap[key] ??= this.factory.createDICGroup({
          gk: key,
          dic: config,
          owner: this,
          openerType: CELL,
        }));
        const { rv } = cell as { rv: unknown };
        const member: Member = {
          value: rv === undefined ? (cell.v ?? cell.n) : typeof rv === "string" ? string.decodeHtmlString(rv) : rv,
          dv: cell.v ?? cell.n,
          ts: cell.ts,
          markAll: cell.markAll,
          openerNode: td,
          k: index,
          ownerCell: cell,
          popupTitle: this.columnNames[key],
        };
        this.completeMember(member, cell, config, td);
        this.placeInStack(member, cell, config, zone, td);
        group.addDIC(index, member);
        this.nm[index] = td;
        // A check box is neither required nor a changed value, so it must not make its row count
        // as changed.
        if (cell.mark) return;
        const rows = this.rowsOf(cell, zone);
        if (config.req) for (const row of rows) (this.requiredCellsMap[row] ??= []).push(cell);
        if (cell.mdf) for (const row of rows) this.dirtyRows[row] = 1;
      }

      protected completeMember(_member: Member, _cell: EditedCell, _config: ControlConfig, _td: HTMLElement): void {}

      /** In a stack of rows the control stands in the middle of all of them. */
      private placeInStack(
        member: Member,
        cell: EditedCell,
        config: ControlConfig,
        zone: AndroidXtabZone,
        td: HTMLElement,
      ): void {
        const { stackedRh } = zone.cp as { stackedRh?: number };
        const isInPlace = DICConfig.showDICByDefault(config, CELL);
        if (!stackedRh || !cell.singleStack || !(isInPlace || DICConfig.hasDICPreview(config, CELL))) return;
        // Measured before the class is added, since that may change the height. The height is then
        // fixed because an absolutely placed control no longer holds the cell open. With a stack
        // of 60 pixels and a cell of 20, `top` is 30 - 10 + 1 = 21.
        const { offsetHeight } = td;
        css.addClass(td, isInPlace ? "igDIC sbd" : "igDIC");
        td.style.height = `${offsetHeight}px`;
        member.inlineExtraCssText = `position:absolute;top:${Math.trunc(stackedRh / 2 - offsetHeight / 2 + 1)}px;`;
      }

      /** The rendered rows that the cell spans. With row marks each row has its own copy of the cell. */
      private rowsOf(cell: EditedCell, zone: AndroidXtabZone | undefined): number[] {
        const first = zone?.getRowIdxByCell(cell) ?? 0;
        // A cell with `rs` 3 whose first row is 4 gives [4, 5, 6], but just [4] while row marks
        // show. A missing or zero `rs` counts as one row.
        return Array.from({ length: this.editing ? 1 : Number(cell.rs) || 1 }, (_, at) => first + at);
      }

      private markEditableHeaders(zone: AndroidXtabZone): void {
        const { thPosMap } = zone;
        const slot = zone.slot as string;
        const tables = this.tablesOf(zone);
        // Each slot remembers how far it has come, so that headers added later are handled without
        // going over the earlier ones.
        for (let at = this.lastHeaderIndexs[slot] ?? 0; at < thPosMap.length; at++) {
          const position = thPosMap[at]!;
          if (!this.isEditableHeader(position.obj)) continue;
          for (const table of tables) wrapContent(cellAt(table, position));
        }
        this.lastHeaderIndexs[slot] = thPosMap.length;
      }

      /** The tables in which the zone's headers stand. */
      protected tablesOf({ tableNode }: AndroidXtabZone): (HTMLTableElement | undefined)[] {
        return [tableNode as HTMLTableElement | undefined];
      }

      // Opening a control

      /** Opens the control of the cell that was touched. Answers whether the cell has one. */
      showPopupDIC(target: Element): boolean {
        // The touch may land on anything inside the cell, so the search goes up to the element
        // that carries the cell's index in "ei", within the viewport.
        const td: HTMLElement | undefined = dom.findAncestorByAttr(target, "ei", true, this.viewport)?.node;
        const cell: EditedCell | null = this.getCellForNode(td);
        const group = cell && this.dicGroupMap[this.groupKeyOf(cell)];
        // A group for the column isn't enough: a cell that got no control of its own, such as the
        // mark cell of a subtotal, is missing from `groupMembers`.
        if (!group?.groupMembers[cell!._ei as number] || !this.canOpen(cell!, group)) return false;
        group.showPopupDIC(cell!._ei as number);
        return true;
      }

      protected canOpen(_cell: EditedCell, _group: DICGroup): boolean {
        return true;
      }

      /**
       * A false answer means that a control was opened and the click is used up. A finger is left
       * to `performActionForXtab` where `super` has one; otherwise one tap could open the control
       * twice.
       */
      override preclick(event: any): boolean | void {
        // Fingers come as taps.
        if (super.performActionForXtab && !isForMouse(event)) return super.preclick(event);
        return this.showPopupDIC(event.getTarget()) ? false : super.preclick(event);
      }

      override performActionForXtab(touch: Touch): boolean | void {
        return this.showPopupDIC(touch.target as Element) ? undefined : super.performActionForXtab?.(touch);
      }

      /** Leads on to the next control that Tab reaches, once around at the most. */
      editNext(key: number): boolean {
        if (this.recalculating) return false;
        const cells: EditedCell[] = this.interactiveCellsArray ?? [];
        // Stops one short of the full circle, so it never returns to the cell it came from. With 4
        // cells and `key` 2 it tries 3, 0 and 1.
        for (let step = 1; step < cells.length; step++) {
          const index = (key + step) % cells.length;
          const group = this.dicGroupMap[this.groupKeyOf(cells[index])];
          if (!group?.groupMembers[index] || !DICConfig.isKeyNavigable(group.dic)) continue;
          if (!this.canOpen(cells[index]!, group)) continue;
          if (group.showByDefault) group.widgetsMap[index]?.focus?.();
          else group.showPopupDIC(index);
          return true;
        }
        return false;
      }

      // A change

      override dataChanged(key: number, oldValue: any, change: Change, opener?: Element, controlKey?: string): void {
        if (this.recalculating) {
          // The rows that are on their way don't know of it.
          this.controlOf(key)?.restoreValue(oldValue);
          return;
        }
        // The element may have been replaced since the control was attached. It is noted before
        // `super` runs because `updateValue` writes the new value to this element.
        if (opener) this.nm[key] = opener as HTMLElement;
        super.dataChanged(key, oldValue, change, opener, this.tellsControlKey ? controlKey : undefined);
      }

      private controlOf(key: number): any {
        return this.dicGroupMap[this.groupKeyOf(this.interactiveCellsArray?.[key])]?.widgetsMap[key];
      }

      override updateValue(key: number, change: Change): boolean {
        super.updateValue(key, change);
        const cell: EditedCell = this.interactiveCellsArray![key];
        const edited = { rv: change.v, v: change.dv, mdf: 1 };
        Object.assign(cell, edited);
        // The cell may be a copy that was made from `_src`. Without this the source would keep the
        // old value, and a copy made from it later would show that again.
        if (cell._src) Object.assign(cell._src, edited);
        const td = this.nm[key];
        // Has to come before `flagDirtyUnit`: setting `textContent` removes everything in the
        // cell, a mark of change included.
        this.showValue(key, change, td);
        if (!cell.mark) {
          css.removeClass(td, "required");
          for (const row of this.rowsOf(cell, this.zoneOf(key))) this.dirtyRows[row] = 1;
          this.flagDirtyUnit(td);
        }
        if (this.tca === MARKS_ROWS) this.markRows(cell, key, change.v);
        // The row's check box may have told a change of its own meanwhile.
        this.lmr = cell.mark ? { r: cell.markAll ? ALL : (cell.o ?? 0), v: Number(change.v) } : null;
        this.lastKey = key;
        // True asks for a calculation. Marking a row changes no value, so it never does.
        return this.txar && !cell.mark;
      }

      protected showValue(key: number, change: Change, td?: HTMLElement): void {
        const control = this.controlOf(key);
        if (!control || control.showByDefault) return;
        if (control.hasPreview && control.renderPreview) control.renderPreview();
        else if (td) td.textContent = this.textOf(change.v);
      }

      protected textOf(value: any): string {
        return `${value ?? ""}`;
      }

      private markRows(cell: EditedCell, key: number, value: any): void {
        const { marks } = this;
        if (cell.mark) {
          if (cell.markAll) marks.setAll(Number(value));
          else marks.setRow(cell.o ?? 0, Number(value));
          return;
        }
        const row = cell.o ?? 0;
        const span = Number(cell.rs) || 1;
        // With the column of marks showing, rows are marked through their check boxes even in
        // grids that otherwise use headers.
        const isHeader = !this.editing && marks.mghMarks && cell.mix === undefined;
        if (isHeader) marks.markHeader({ o: row, rs: span, k: key });
        else marks.markChanged(row);
        if (this.editing) {
          // Ticks the row's check box along with the change. The other rows of the span need
          // nothing here, as each has its own copy of the cell while the marks show.
          this.dicGroupMap[MARK_GROUP]?.widgetsMap[this.ko[row]!]?.set("checked", true);
          return;
        }
        // The first row has been dealt with above. For a cell at row 4 that spans 3, rows 5 and 6
        // become marked, except subtotals. They are set in `rs` alone, so `rsDelta` gets no
        // entries for them.
        for (let below = row + 1; below < row + span; below++) if (!this.isSubtotalRow(below)) marks.rs[below] = MARKED;
      }

      /** Of a subtotal nothing can be marked. */
      private isSubtotalRow(row: number): boolean {
        const { rs } = this.marks;
        if (rs[row] !== undefined) return rs[row] === FIXED;
        const cell = this.rhsCP?.getRowCells(row)?.[0] as EditedCell | undefined;
        // The first header cell may belong to another row, from which it spans down to this one;
        // it then says nothing about this row.
        if (cell?.o !== row) return false;
        if (cell.sst) rs[row] = FIXED;
        return isSubtotal(cell);
      }

      // What the server is told

      getKeyContext(key: number): KeyContext | undefined {
        return this.kc[key];
      }

      getUpdateObject(): object {
        // `lmr` is set only if the last change was a row mark, and then goes out alone. Otherwise
        // the last edited value is sent with its context, or no value if the cell has no edit.
        if (this.lmr) return markUpdate(this, this.lmr);
        const edit = this.updatedCellsMap?.[this.lastKey];
        const value = edit && ({ ...(edit.context ?? this.kc[this.lastKey]), v: edit.v.v } as EditedValue);
        return changeUpdate(this, value, this.txar);
      }

      getUpdates(): string {
        return gridXml(this, this.getUpdatedValues() as EditedValue[], (key) => this.kc[key], this.updateOptions);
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
        // Tells whether positions count from the cell itself or from something further out, in
        // which case the cell's own offset is added. For a cell 100 wide at offset 50 and a
        // container at 4, `left` is 96 - `MARK_SIZE` within the cell and 146 - `MARK_SIZE`
        // otherwise.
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
        // A grid that isn't rendered, is interactive or has `eg` in its data can't hold anything
        // back, so it counts as complete.
        if (!this.hasRendered || this.isInteractiveGrid?.() || this.gridData?.eg) return true;
        const { rs } = this.marks;
        let isComplete = true;
        for (const row in this.requiredCellsMap) {
          for (const cell of this.requiredCellsMap[row]!) {
            const index = cell._ei as number;
            // Where rows can be marked, the marked ones count, looked up by ordinal; elsewhere
            // those with a changed cell, looked up by rendered row. The two numberings differ, so
            // they must not be swapped.
            const counts = this.tca === MARKS_ROWS ? rs[this.kc[index]?.o ?? 0] === MARKED : !!this.dirtyRows[row];
            const isMissing = counts && !cell.mdf;
            const zone = this.zoneOf(index);
            // Runs for cells that are filled in as well, which takes the class off again. The loop
            // goes on after the first gap so that the user sees every one.
            css.toggleClass(zone?.getNodeByPosition(zone.posMap[index]!), "required", isMissing);
            if (isMissing) isComplete = false;
          }
        }
        return isComplete;
      }

      // The server calculates

      /** Fetches the rows again. The request brings the edits to the server. */
      autoRefresh(): void {
        this.forBodyZones((zone) => zone.invalidAllPages());
        this.rhsCP?.invalid();
        this.valuesCP?.invalid();
        css.addClass(this._STATUS, "recalculate");
        // Set before the scroll that follows, since `dataDownloaded` and `dataChanged` go by it.
        this.recalculating = true;
        this.scrollAfterRefresh();
      }

      protected scrollAfterRefresh(): void {
        this.zones?._BR?.onscroll(true);
      }

      private forBodyZones(act: (zone: AndroidXtabZone) => void): void {
        for (const name of ["_BL", "_BR"] as const) if (this.zones?.[name]) act(this.zones[name]);
      }

      override closeDownloadStatus(): void {
        super.closeDownloadStatus();
        css.removeClass(this._STATUS, "recalculate");
      }

      override dataDownloaded(node: { data: GridData }, memo: BlockMemo): void {
        const data = node.data as GridData & Record<string, any>;
        if (this.txar) {
          // Noted in the memo before `takeCalculated` clears the flag. As the flag is then off,
          // further blocks of the same answer don't throw away the cells that the first one
          // brought.
          memo.recalculating = this.recalculating;
          if (this.recalculating) this.takeCalculated();
          if (!memo.blockNum) this.set("gridData", data);
          if (data.eg) {
            this.refresh();
            return;
          }
          this.pointHeadersAt(data);
        }
        super.dataDownloaded(node, memo);
        if (Number(data.mgh) & MARKS_HEADERS) this.marks.mghMarks = {};
        const { bb = 1, bc = 0, tc = 0 } = data.rw?.row ?? {};
        // `bb` counts from 1, ordinals from 0, and the end is exclusive. A block with `bb` 51 and
        // `bc` 50 of 80 rows covers 50 up to, but not including, 80. Without paging data the range
        // is empty.
        this.marks.load(bb - 1, Math.min(bb - 1 + bc, tc), data.marked);
      }

      /** The new rows hold all edits that the request carried. */
      private takeCalculated(): void {
        // Cells, contexts and edits share their indexes, so they are emptied together; an old edit
        // would otherwise point at whatever cell gets its index next.
        this.interactiveCellsArray = [];
        this.kc = {};
        this.updatedCellsMap = {};
        this.startAfresh();
        this.recalculating = false;
      }

      private pointHeadersAt(data: GridData): void {
        const cells = this.interactiveCellsArray!;
        const { titlesCP, chsCP, zones } = this;
        if (titlesCP) this.initCP(data, cells, CONTENT.titles, undefined, undefined, undefined, titlesCP).initContent();
        if (chsCP) {
          const { ghs, gts } = data;
          this.initCP(data, cells, CONTENT.columnHeaders, ghs?.chs, gts?.col, 2, chsCP).initContent();
        }
        if (!cells.length) for (const name of ["_TR", "_TL"] as const) zones?.[name]?.refresh();
      }

      /** After a failed calculation the cells keep their values, and the edits go with the next request. */
      override dataDownloadErr(failure?: ServerError | null, memo?: BlockMemo): void {
        super.dataDownloadErr(failure, memo);
        if (!this.txar || !this.recalculating) return;
        this.recalculating = false;
        // The providers that `autoRefresh` made invalid are set up again. `startAfresh` must come
        // before the zones write their pages, so that the cells are queued for new controls. `kc`
        // and `updatedCellsMap` stay untouched.
        this.rhsCP?.initContent();
        this.valuesCP?.initContent();
        css.removeClass(this._STATUS, "recalculate");
        this.startAfresh();
        this.forBodyZones((zone) => zone.dataDownloaded());
      }
    },
);

function newEditableProvider(type: number): XtabCP | undefined {
  if (type === CONTENT.titles) return new EditableTitles();
  return type === CONTENT.rowHeaders ? new EditableRows() : undefined;
}

function cellAt(table: HTMLTableElement | undefined, { page: body, row, cell }: Position): HTMLElement | undefined {
  return table?.tBodies[body]?.rows[row]?.cells[cell];
}

/** The style sheet shows at the wrapped text that its column can be edited. */
function wrapContent(td: HTMLElement | undefined): void {
  // After `startAfresh` the same headers are gone through again, so a cell that already has its
  // wrapper must be left as it is.
  if (!td || (td.firstElementChild as HTMLElement | null)?.className === "editable-column") return;
  const wrapper = document.createElement("div");
  wrapper.className = "editable-column";
  // The spread takes a fixed list of the nodes before `append` moves them; `childNodes` itself is
  // live and would shrink meanwhile.
  wrapper.append(...td.childNodes);
  td.append(wrapper);
}
