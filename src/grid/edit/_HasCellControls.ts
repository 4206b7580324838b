/** The controls of an editable grid: each editable cell gets the one of its column, in the cell or opened over it. */
import { type Class, defineMixin } from "../../core/classes";
import { string } from "../../core/util/string";
import type { DocModel } from "../../models/DocModel";
import type { Change, Edit } from "../../models/doc/edits";
import { nameRows, type RowName } from "../../models/grid/rowNames";
import { ACTION } from "../../models/gridData";
import { COLUMNS } from "../../models/xtab/cell";
import { css } from "../../widgets/css";
import { dom, type Point } from "../../widgets/dom";
import type { Touch, TouchHandlers } from "../../widgets/touch/_TouchGestures";
import { isForMouse } from "../../widgets/touch/mouseEvents";
import type { Xtab } from "../base/Xtab";
import { groupsOf } from "../interactive/columns";
import { savedGrid } from "../interactive/properties";
import { isPicture } from "../rows/cell";
import type { AndroidXtabZone } from "../zone/AndroidXtabZone";
import { safeMarkup } from "../zone/cellText";
import type { Position } from "../zone/position";
import type { OwnCell } from "./_IsEditableGridCP";
import { type ControlConfig, DICConfig } from "./controls/DICConfig";
import { AndroidDICFactory, CELL, type DICGroup, type Member } from "./controls/DICFactory";
import type { KeyContext } from "./gridUpdates";

/** How an editable grid behaves, as its definition says it. */
export interface TransactionInfo {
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
export interface ControlledGrid extends Xtab, TouchHandlers {
  k: string;
  node?: { data: unknown };
  updatedCellsMap: Record<string, Edit> | null;
  txModel?: Partial<DocModel>;
  choice?: number;
  registerTxWidget(): void;
  dataChanged(key: number, oldValue: any, change: Change, opener?: Element, controlKey?: string): void;
  updateValue(key: number, change: Change): boolean;
  getUpdatedValues(edits?: readonly Edit[]): object[];
  placeOf(key: number): string;
  placeEdits(edits?: readonly Edit[]): Edit[];
  getUpdates(edits?: readonly Edit[], repeats?: boolean, isElsewhere?: boolean): string | undefined;
  clear(): void;
  performActionForXtab?(touch: Touch): boolean | void;
  isInteractiveGrid?(): boolean;
  flagDirtyUnit?(td?: HTMLElement): void;
  clearDirtyUnit?(td?: HTMLElement): void;
  configureActions?(): void;
  startScrolling?(): void;
  showEdited?(td: HTMLElement, editor: Element): void;
  showField?(): void;
  moveTo?(place: Point): void;
  tPos?: Point;
}

export type EditedCell = OwnCell & Record<string, any>;

const DYNAMIC_LIST = 2;
const METRIC_TYPE = 2;
const ATTRIBUTE_TYPE = 1;
/** Milliseconds: for the page to take a control's event to its end, and for new controls to stand. */
const SETTLE = 10;
export const FLAG_DELAY = 25;
const PLACE = ["isMv", "metric_id", "ax", "atid", "form_id"] as const;

/** The number of a column's header is that of the column. */
export const standsInRow = ({ axis }: EditedCell): boolean => axis !== COLUMNS;

export const isSubtotal = (cell: EditedCell): boolean => Number(cell.stt ?? 0) > 0;

/** The cell holds what was entered, as a text. The picture of a metric stood for the value before. */
export function enterValue(cell: EditedCell, { v: rv, dv, eid }: Change): void {
  if (cell.mix !== undefined && isPicture(cell)) cell.ts = undefined;
  Object.assign(cell, { rv, v: `${dv ?? ""}`, eid, mdf: 1 });
}

/** Names a value, whatever the numbers of its row and its column. */
export const writePlace = (context: KeyContext = {}): string => {
  const { rowop, row, o, co = -1 } = context;
  if (rowop && row) return row.id;
  return [row?.id ?? o, row?.columns[co] ?? co, ...PLACE.map((name) => context[name])].join();
};

export const _HasCellControls = defineMixin(
  "zorvquib._HasCellControls",
  <S extends Class<ControlledGrid>>(Super: S) =>
    class extends Super {
      /** Cell index → where its value belongs. */
      kc: Record<number, KeyContext> = {};
      /** Cell index → the element of the cell. */
      nm: Record<number, HTMLElement> = {};
      /** Rendered row → 1 for rows with a changed cell, and the required cells of a row. */
      dirtyRows: Record<number, number> = {};
      requiredCellsMap: Record<number, EditedCell[]> = {};
      /** Column → its controls, and its name. */
      dicGroupMap: Record<string, DICGroup> = {};
      columnNames: Record<string, string> = {};
      /** How far the cells have their controls. */
      lastIndex = 0;
      /** Editable cells that stand in no zone so far. */
      waitingCells: number[] = [];
      /** The page of rows in which people are to go on. */
      private awaited?: { page: number; ended: AbortController };
      /** The values at which Tab has led people by, up to theirs: the rows may move meanwhile. */
      private way: readonly string[] = [];

      /** Makes the controls. Grids of documents have one of their own. */
      get factory(): typeof AndroidDICFactory {
        return AndroidDICFactory;
      }

      // Life

      override preBuildRendering(): boolean | void {
        this.startAfresh();
        this.columnNames = {};
        this.kc = {};
        return super.preBuildRendering();
      }

      override unrender(keepDom?: boolean): void {
        super.unrender(keepDom);
        this.destroyDICs();
      }

      override destroy(keepDom?: boolean): void {
        this.awaited?.ended.abort();
        super.destroy(keepDom);
      }

      /** All cells get new controls. Edits and marks stay. */
      protected startAfresh(): void {
        this.nm = {};
        this.dirtyRows = {};
        this.requiredCellsMap = {};
        this.waitingCells = [];
        this.lastIndex = 0;
        this.destroyDICs();
      }

      /** A little later: the event of one of the controls may still be running. */
      destroyDICs(): void {
        const groups = Object.values(this.dicGroupMap);
        this.dicGroupMap = {};
        if (!groups.length) return;
        const destroy = () => {
          for (const group of groups) group.destroy();
        };
        setTimeout(destroy, SETTLE);
      }

      _onvisibleChange(): void {
        if (this.visible) this.later("configureActions", { after: SETTLE, name: "configureActions" });
      }

      // Which control a cell gets

      groupKeyOf(cell?: EditedCell): string {
        if (!cell) return "";
        const { tui, fi, axis, mix } = cell;
        return Number(tui) >= 0 ? `h_${tui}_${fi}_${axis}` : `m_${mix}`;
      }

      /** The control of the cell's column, or nothing. Also notes where the cell's value belongs. */
      getDataInputInfo(cell: EditedCell, groupKey: string): ControlConfig | null {
        const index = cell._ei as number;
        const { title } = this.model.getCellTitleInfo(cell, this.dataBlocks?.[cell._gd ?? 0]);
        const { att, mtx } = (this.defn?.txi as TransactionInfo | undefined)?.dic ?? {};
        const isMetric = cell.mix !== undefined;
        const metric = title?.es?.[Number(cell.mti ?? cell.mix)];
        const form = title?.fs?.[cell.fi ?? 0];
        const named = isMetric ? metric : title;
        const found = isMetric ? mtx?.[metric?.oid ?? ""] : att?.[title?.id ?? ""]?.[form?.id ?? ""];
        if (!found || !named) return null;
        const config = this.prepareConfig(found);
        this.columnNames[groupKey] ??= named.n;
        if (Number(config.ipt) === DYNAMIC_LIST) config.vls = (this.gridData as any).dcv?.[config.k!] ?? [];
        if (index >= 0) this.kc[index] ??= this.newContext(cell, config, title, metric);
        config.key = index;
        if (config.dm !== undefined) config.dm = Math.trunc(Number(config.dm));
        return config;
      }

      /** The definition's own record: a control may keep there what holds for its column. */
      protected prepareConfig(config: ControlConfig): ControlConfig {
        return config;
      }

      protected newContext(cell: EditedCell, config: ControlConfig, title: any, metric: any): KeyContext {
        const { dt, t, ipt, vls, k } = config;
        const list = Number(ipt) === DYNAMIC_LIST && { vls, k };
        if (cell.mix !== undefined) {
          const o = (cell.o = cell._lp?.o ?? 0);
          const co = cell.pi?.top?.ci ?? 0;
          const row = { o, row: this.nameRow(cell, o) };
          return { isMv: true, co, metric_id: metric.oid, ...row, tp: METRIC_TYPE, dt, t, ...list } as KeyContext;
        }
        const { axis: ax, o, fi, ui, tui, rs } = cell;
        const ids = { atid: title.id, form_id: title.fs?.[fi ?? 0]?.id };
        const row = { o, row: standsInRow(cell) ? this.nameRow(cell, o) : undefined };
        return { isMv: false, ax, ...ids, ...row, tp: ATTRIBUTE_TYPE, fi, ui, tui, rs, dt, t, ...list } as KeyContext;
      }

      protected nameRow({ _gd = 0 }: EditedCell, row?: number): RowName | undefined {
        const data = this.dataBlocks?.[_gd] ?? this.gridData;
        return data && nameRows(data).get(row ?? -1);
      }

      /** Whether a title or header stands above cells that can be edited. */
      isEditableHeader(header: any): boolean {
        const { att, mtx } = (this.defn?.txi as TransactionInfo | undefined)?.dic ?? {};
        if (header.sst) return false;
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
        this.txModel?.markMissing?.(this);
        super.configureActions?.();
      }

      configureCellsAction(): void {
        const cells: EditedCell[] = this.interactiveCellsArray ?? [];
        const changed: HTMLElement[] = [];
        const due = this.waitingCells;
        for (; this.lastIndex < cells.length; this.lastIndex++) due.push(this.lastIndex);
        this.waitingCells = due.filter((index) => {
          const cell = cells[index];
          if (!((cell?.at ?? 0) & ACTION.input)) return false;
          const zone = this.zoneOf(index);
          const td = zone?.getNodeByPosition(zone.posMap[index]!);
          if (!td) return true;
          this.attachControl(cell!, index, zone!, td);
          if (cell!.mdf && !cell!.mark) changed.push(td);
          return false;
        });
        for (const group of Object.values(this.dicGroupMap)) group.render();
        const flag = () => {
          for (const td of changed) this.flagDirtyUnit?.(td);
        };
        if (changed.length) this.later(flag, { after: FLAG_DELAY });
        const { pageStatus = [] } = this.rowZone;
        // The list may have become shorter.
        const awaited = this.awaited && (pageStatus[this.awaited.page] ?? pageStatus.at(-1));
        if (awaited?.filled) this.later(() => this.goToAwaited(), { name: "goToAwaited" });
      }

      /** The zone in which the cell is written. */
      protected zoneOf(index: number): AndroidXtabZone | undefined {
        for (const name in this.zones) if (this.zones[name as "_BR"]?.posMap[index]) return this.zones[name as "_BR"];
        return undefined;
      }

      private attachControl(cell: EditedCell, index: number, zone: AndroidXtabZone, td: HTMLElement): void {
        // A cell that is edited does nothing else.
        cell.at = ACTION.input;
        cell.rv ??= Number.isNaN(Number(cell.mix)) ? (cell._e?.n ?? cell.v) : cell.v;
        const key = this.groupKeyOf(cell);
        const config = this.getDataInputInfo(cell, key);
        if (!config) return;
        this.showEditUnderWay(cell, index, td);
        const group = (this.dicGroupMap[key] ??= this.factory.createDICGroup({
          gk: key,
          dic: config,
          owner: this,
          openerType: CELL,
        }));
        const { rv } = cell as { rv: unknown };
        const member: Member = {
          value: rv === undefined ? (cell.v ?? cell.n) : typeof rv === "string" ? string.decodeHtmlString(rv) : rv,
          dv: isPicture(cell) ? cell.rv : (cell.v ?? cell.n),
          eid: cell.eid,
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
        if (cell.mark) return;
        const rows = this.rowsOf(cell, zone);
        if (config.req) for (const row of rows) (this.requiredCellsMap[row] ??= []).push(cell);
        if (cell.mdf) for (const row of rows) this.dirtyRows[row] = 1;
      }

      /** New data may lack an edit that the server has not got yet. */
      private showEditUnderWay(cell: EditedCell, index: number, td: HTMLElement): void {
        if (cell.mark) return;
        const edit: Edit | undefined = this.txModel?.getEditUnderWay?.(this, writePlace(this.kc[index]), cell.rv);
        if (!edit || (cell.rv === edit.v.v && cell.eid === edit.v.eid)) return;
        enterValue(cell, edit.v);
        if (edit.hasArrived) cell.mdf = 0;
        td.innerHTML = safeMarkup(cell.v as string);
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
        const { offsetHeight } = td;
        css.addClass(td, isInPlace ? "igDIC sbd" : "igDIC");
        td.style.height = `${offsetHeight}px`;
        const top = Math.trunc(stackedRh / 2 - offsetHeight / 2 + 1);
        member.inlineExtraCssText = `position:absolute;top:${top}px;--room:${stackedRh - top}px;`;
      }

      /** Pixels of a cell. Of the columns that share a place only the one on show has a width, which the others get in turn. */
      widthOf(td: HTMLElement): number {
        const layout = savedGrid(this.gridData)?.cols;
        if (td.clientWidth || !layout) return td.clientWidth;
        const { cellIndex } = td as HTMLTableCellElement;
        const { cells } = td.parentElement as HTMLTableRowElement;
        let first = 0;
        for (const { tg, cl, cc } of groupsOf(layout)) {
          const next = first + (tg ? cl : 1);
          if (cellIndex < next) return cells[first + (tg ? cc : 0)]!.clientWidth;
          first = next;
        }
        return 0;
      }

      /** Whether the server has left the width of the cell's column to what stands there. Headers on its left may span rows. */
      fitsContent(td: HTMLTableCellElement): boolean {
        const { cws = [] } = Object.values(this.zones ?? {}).find(({ tableNode }) => tableNode?.contains(td)) ?? {};
        const behind = (td.parentElement as HTMLTableRowElement).cells.length - td.cellIndex;
        return !cws.at(-behind)?.w;
      }

      /** The rendered rows that the cell spans. Those of column headers are others: they are counted from -1 down. */
      protected rowsOf(cell: EditedCell, zone: AndroidXtabZone | undefined): number[] {
        const row = zone?.getRowIdxByCell(cell) ?? 0;
        const first = standsInRow(cell) ? row : -1 - row;
        return Array.from({ length: Number(cell.rs) || 1 }, (_, at) => first + at);
      }

      private markEditableHeaders(zone: AndroidXtabZone): void {
        const tables = this.tablesOf(zone);
        for (const position of zone.thPosMap.splice(0)) {
          if (this.isEditableHeader(position.obj)) for (const table of tables) wrapContent(cellAt(table, position));
        }
      }

      /** The tables in which the zone's headers stand. */
      protected tablesOf({ tableNode }: AndroidXtabZone): (HTMLTableElement | undefined)[] {
        return [tableNode as HTMLTableElement | undefined];
      }

      // Opening a control

      /** Opens the control of the cell that was touched. Answers whether the cell has one. */
      showPopupDIC(target: Element): boolean {
        const td: HTMLElement | undefined = dom.findAncestorByAttr(target, "ei", true, this.viewport)?.node;
        const cell: EditedCell | null = this.getCellForNode(td);
        const group = cell && this.dicGroupMap[this.groupKeyOf(cell)];
        if (!group?.groupMembers[cell!._ei as number] || !this.canOpen(cell!, group)) return false;
        group.showPopupDIC(cell!._ei as number);
        return true;
      }

      protected canOpen(_cell: EditedCell, _group: DICGroup): boolean {
        return true;
      }

      override preclick(event: any): boolean | void {
        // Fingers come as taps.
        if (super.performActionForXtab && !isForMouse(event)) return super.preclick(event);
        return this.showPopupDIC(event.getTarget()) ? false : super.preclick(event);
      }

      override performActionForXtab(touch: Touch): boolean | void {
        return this.showPopupDIC(touch.target as Element) ? undefined : super.performActionForXtab?.(touch);
      }

      /**
       * Leads on to the next control that Tab reaches, row after row, once around at the most. The first row follows the last one of
       * the list, which may still be on the server. Rows that have moved meanwhile come once, too.
       */
      editNext(key: number): boolean {
        const { pageStatus } = this.rowZone;
        const { length } = pageStatus!;
        const placeOf = (index: number) => this.zoneOf(index)?.posMap[index];
        // Headers come before what they belong to, also where they are locked in a table of their own.
        const lineOf = (index: number) => {
          const { ax, isMv } = this.kc[index] ?? {};
          return ax === COLUMNS ? -1 : placeOf(index)!.row + (isMv ? 0.5 : 0);
        };
        if (key >= 0 && !this.isLast(key)) {
          // Who taps something begins anew.
          const end = () => (this.way = []);
          if (!this.way.length) addEventListener("pointerdown", end, { capture: true, once: true });
          this.way = [writePlace(this.kc[key])];
        }
        let { way } = this;
        const from = placeOf(key)?.page ?? 0;
        for (let step = 0; step <= length; step++) {
          const page = (from + step) % length;
          if (from + step === length) way = way.slice(-1);
          if (!pageStatus![page]!.filled && !this.rowZone.writeBeside(page)) {
            this.awaitPage(page);
            return true;
          }
          const keys = Object.keys(this.nm).map(Number);
          const stops = keys.filter((index) => placeOf(index)?.page === page);
          stops.sort((a, b) => lineOf(a) - lineOf(b) || a - b);
          const next = stops.slice(step ? 0 : stops.indexOf(key) + 1);
          const entered = next.find((index) => !way.includes(writePlace(this.kc[index])) && this.enter(index));
          if (entered === undefined) continue;
          // What comes after the end begins a new way.
          this.way = [...(from + step < length ? way : []), writePlace(this.kc[entered])];
          return true;
        }
        return false;
      }

      private enter(index: number): boolean {
        const cell: EditedCell = this.interactiveCellsArray![index];
        const group = this.dicGroupMap[this.groupKeyOf(cell)];
        if (!group?.groupMembers[index] || !DICConfig.isKeyNavigable(group.dic)) return false;
        // Columns that aren't on show have no width.
        if (!this.nm[index]!.offsetWidth || !this.canOpen(cell, group)) return false;
        // Without a focus whatever is typed would be lost.
        if (group.showByDefault && !group.widgetsMap[index]?.focus) return false;
        if (group.showByDefault) group.widgetsMap[index].focus();
        else group.showPopupDIC(index);
        const { inputNode: input, popup } = group.widgetsMap[index] ?? {};
        if (popup) this.showEdited?.(this.nm[index]!, popup.editorNode);
        // As browsers do: the first key replaces the text.
        input?.focus();
        input?.select();
        return true;
      }

      /** Whether Tab has led people there last. */
      private isLast(index: number): boolean {
        return writePlace(this.kc[index]) === this.way.at(-1);
      }

      /** Its pages hold all rows, also those of a list that has names alone. */
      private get rowZone(): AndroidXtabZone {
        return this.zones![this.hasRowsIn("_BR") ? "_BR" : "_BL"]!;
      }

      /** People go on in rows that are still to come, unless they tap something before. Until then no key is for anybody. */
      private awaitPage(page: number): void {
        const ended = new AbortController();
        const options = { capture: true, signal: ended.signal };
        addEventListener("keydown", (event) => this.domNode?.offsetWidth && event.preventDefault(), options);
        addEventListener("pointerdown", () => ended.abort(), options);
        this.awaited = { page, ended };
        (document.activeElement as HTMLElement | null)?.blur();
        this.stopLater("goOn");
        css.addClass(this.maskNode, "wait");
        const { rowZone: zone } = this;
        // Who scrolls back to other rows doesn't wait any more.
        zone._needsCleanup = true;
        // The browser may just have scrolled to the last field.
        this.showField?.();
        this.moveTo?.({ x: this.tPos!.x, y: zone.pages!.placeOf(zone.pages!.firstRow(page)) });
        // At once: a calculation before that would sort the rows by the last number, too.
        zone.renderStep();
      }

      /** Behind the value that people have left. With rows that have moved it may stand further up. */
      private goToAwaited(): void {
        const { page, ended } = this.awaited!;
        if (ended.signal.aborted || !this.domNode!.offsetWidth) return;
        ended.abort();
        css.removeClass(this.maskNode, "wait");
        const key = Object.keys(this.nm).find((index) => this.isLast(Number(index)));
        const above = this.rowZone.pageStatus!.findLastIndex(({ filled }, at) => at < page && !filled);
        if (key || above < 0) this.editNext(Number(key ?? -1));
        else this.awaitPage(above);
      }

      finishInput(): void {
        for (const control of this.getControls()) control?.finishInput();
      }

      protected getControls(): any[] {
        return Object.values(this.dicGroupMap).flatMap(({ widgetsMap }) => Object.values(widgetsMap));
      }

      protected controlOf(key: number): any {
        return this.dicGroupMap[this.groupKeyOf(this.interactiveCellsArray?.[key])]?.widgetsMap[key];
      }
    },
);

function cellAt(table: HTMLTableElement | undefined, { page: body, row, cell }: Position): HTMLElement | undefined {
  return table?.tBodies[body]?.rows[row]?.cells[cell];
}

/** The style sheet shows at the wrapped text that its column can be edited. */
function wrapContent(td: HTMLElement | undefined): void {
  if (!td || (td.firstElementChild as HTMLElement | null)?.className === "editable-column") return;
  const wrapper = document.createElement("div");
  wrapper.className = "editable-column";
  wrapper.append(...td.childNodes);
  td.append(wrapper);
}
