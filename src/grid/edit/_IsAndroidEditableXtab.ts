/**
 * Lets people edit the cells of a grid. Each editable cell gets the control of its column; where rows can be marked, a
 * column of check boxes comes first. When the server calculates with the edits, the rows are fetched anew.
 */

import { type Class, DynamicClassFactory, defineMixin, type Mixed } from "../../core/classes";
import { plainPixel } from "../../core/density";
import { desc } from "../../core/locale/descriptors";
import { all } from "../../core/registry";
import { hash } from "../../core/util/hash";
import { page } from "../../host/page";
import type { ServerError } from "../../host/request";
import type { Change, Edit, EditRecord } from "../../models/doc/DocEdits";
import { nameRows, numberRows } from "../../models/grid/rowNames";
import type { GridData, GridTitle, HeaderBlock, ValueBlock } from "../../models/gridData";
import { Button } from "../../widgets/Button";
import { css } from "../../widgets/css";
import { listingOf } from "../base/session";
import type { XtabNode } from "../base/Xtab";
import type { BlockMemo } from "../base/XtabRows";
import { type Cell, CONTENT, styleOf } from "../rows/cell";
import { XtabCP } from "../rows/XtabCP";
import { XtabOnDemandCP } from "../rows/XtabOnDemandCP";
import { XtabTitlesCP } from "../rows/XtabTitlesCP";
import type { AndroidXtabZone } from "../zone/AndroidXtabZone";
import { zoomOf } from "../zoomOf";
import { choiceIn } from "./_CanSupportTransaction";
import {
  _HasCellControls,
  type ControlledGrid,
  type EditedCell,
  editedMembers,
  isSubtotal,
  SETTLE,
  type TransactionInfo,
  writePlace,
} from "./_HasCellControls";
import { _IsEditableGridCP, EDITABLE, MARK_WIDTH } from "./_IsEditableGridCP";
import { insertChangedMark, isChangedMark, MARK_SIZE } from "./controls/changedMark";
import { changeUpdate, type EditedValue, gridXml, type KeyContext, type MarkChange, markUpdate } from "./gridUpdates";
import { ALL, FIXED, MARKED, RowMarks } from "./RowMarks";
import { describe, findNewValues, VALUE } from "./sameRows";

/** The crosstab with what `_CanSupportTransaction` and the mixins of its style bring. */
interface EditableGrid extends ControlledGrid {
  node?: { data: unknown };
  updateValue(key: number, change: Change): boolean;
  getUpdatedValues(edits?: readonly Edit[]): object[];
  placeOf(key: number): string;
  isInteractiveGrid?(): boolean;
  clear(): void;
  clearDirtyUnit?(td?: HTMLElement): void;
  alwaysEditing?: boolean;
}

const MARKS_ROWS = 2;
/** The axis of column headers. */
const COLUMNS = 2;
const MARKS_HEADERS = 1;
const MARK_GROUP = "m_x";

const [EditableTitles, EditableRows, EditableOnDemandRows] = [
  ["zorvquib.EditableXtabTitlesCP", XtabTitlesCP, { tp: CONTENT.titles }],
  ["zorvquib.EditableXtabCP", XtabCP, {}],
  ["zorvquib.EditableXtabOnDemandCP", XtabOnDemandCP, {}],
].map(([name, Base, members]) => {
  return DynamicClassFactory.newComponent(Base, [_IsEditableGridCP], { scriptClass: name, ...(members as object) });
});

export const _IsAndroidEditableXtab = defineMixin(
  "zorvquib._IsAndroidEditableXtab",
  <S extends Class<EditableGrid>>(Super: S) =>
    class extends (_HasCellControls(Super) as unknown as Class<EditableGrid & Mixed<typeof _HasCellControls>>) {
      txar = false;
      sci = false;
      tca = 0;
      /** The change that is being told. */
      lmr: MarkChange | null = null;
      lastKey = -1;
      /** How often the server was to calculate. */
      calculation = 0;
      /** It couldn't do so with the last edits. */
      awaitsServer = false;
      editButton?: Button;

      protected updateOptions: Parameters<typeof gridXml>[3] = {};
      protected tellsControlKey = false;

      // Life

      override update(node: XtabNode): boolean {
        const isOther = choiceIn(node) !== this.choice;
        const result = super.update(node);
        if (isOther) Object.assign(this, { marks: new RowMarks(), lmr: null, lastKey: -1 });
        const data = this.gridData as (GridData & Record<string, any>) | undefined;
        if (data?.marks) this.marks = data.marks as RowMarks;
        if (data) this.marks.place(data);
        this.marks.renew(!!(Number(data?.mgh) & MARKS_HEADERS), data?.marked);
        if (!data || data.eg != null) return result;
        if (this.defn?.txi?.txar) describe(data);
        const rows = data.gvs?.items?.length ?? 0;
        data.rw ??= { row: { bb: 1, bc: rows, tc: rows }, col: { bb: -1, bc: -1, tc: 0 } };
        return result;
      }

      override preBuildRendering(): boolean | void {
        const { txar, sci, tca }: TransactionInfo = this.defn?.txi ?? {};
        this.txar = !!txar;
        this.sci = !!sci;
        this.tca = Number(tca);
        if (this.tca !== MARKS_ROWS) this.editing = false;
        else if (page.zorvApp?.isMobile) this.editing = this.alwaysEditing = true;
        this.startAfresh();
        this.columnNames = {};
        this.kc = {};
        // The first rows show, whatever has become of them.
        if (this.gridData) (this.dataBlocks ??= [])[0] = this.gridData;
        if (this.recalculating || this.dataBlocks?.some((block) => block?.isOutdated)) {
          // Those in view may have been the only ones to come.
          this.recalculating = false;
          this.later("autoRefresh", { name: "calculateAgain" });
        }
        const drafts = this.session?.drafts;
        const result = super.preBuildRendering();
        // What was begun follows its goods, also when other rows come first by now.
        if (drafts?.length) this.session = { ...this.session, listing: this.listing, drafts };
        return result;
      }

      /** Edits on their way are known by the indexes of their cells, which must not become those of others. */
      protected override newCellList(): any[] {
        return new Array(hash.isEmpty(this.updatedCellsMap) ? 0 : (this.interactiveCellsArray?.length ?? 0));
      }

      override clear(): void {
        super.clear();
        const { marks, updatedCellsMap } = this.shown;
        if (hash.isEmpty(updatedCellsMap)) marks.noteArrived();
      }

      override postBuildRendering(): boolean | void {
        const result = super.postBuildRendering();
        if (this.tca === MARKS_ROWS && this.gridData?.eg == null && !this.alwaysEditing) this.showEditButton();
        return result;
      }

      override unrender(keepDom?: boolean): void {
        // As the cells keep their values there: another grid may be made of them when people come back.
        const { gridData, marks } = this;
        if (gridData && this.tca === MARKS_ROWS) Object.assign(gridData, { marked: marks.list, marks });
        super.unrender(keepDom);
        // The rows that are on their way belong to this rendering.
        if (this.recalculating) this.calculation++;
        this.editButton?.destroy();
        this.editButton = undefined;
        this.destroyDICs();
      }

      override destroy(keepDom?: boolean): void {
        if (this.destroyed) return;
        super.destroy(keepDom);
        for (const group of Object.values(this.dicGroupMap)) group.destroy();
        // The document holds the grid until its edits are submitted.
        this.nm = {};
      }

      /** Shows and hides the row marks, where they don't always show. */
      private showEditButton(): void {
        const top = Math.max(-16 * plainPixel(), -this.domNode!.offsetTop);
        const toggle = () => {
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
        const made = this.marksRows && !provider ? newEditableProvider(type) : undefined;
        const result = super.initCP(gridData, cells, type, base, lookupBase, axis, (made ?? provider) as P);
        // The first rows, too, are fetched when the server has calculated.
        result.dataSource = this;
        return result;
      }

      override createOnDemandCP(blockNum: number, rc: number, type: number): XtabOnDemandCP {
        if (!this.marksRows || type !== CONTENT.rowHeaders) return super.createOnDemandCP(blockNum, rc, type);
        return new EditableOnDemandRows({ dataSource: this, blockNum, rc });
      }

      private get marksRows(): boolean {
        return this.tca === MARKS_ROWS && this.editing;
      }

      protected override getMarksWidth(): number {
        return this.marksRows ? MARK_WIDTH * zoomOf(this) : 0;
      }

      // A change

      override dataChanged(key: number, oldValue: any, change: Change, opener?: Element, controlKey?: string): void {
        if (opener) this.nm[key] = opener as HTMLElement;
        super.dataChanged(key, oldValue, change, opener, this.tellsControlKey ? controlKey : undefined);
      }

      override updateValue(key: number, change: Change): boolean {
        super.updateValue(key, change);
        const cell: EditedCell = this.interactiveCellsArray![key];
        const edited = editedMembers(change);
        Object.assign(cell, edited);
        if (cell._src) Object.assign(cell._src, edited);
        const td = this.nm[key];
        this.showValue(key, change, td);
        if (!cell.mark) {
          css.removeClass(td, "required");
          for (const row of this.rowsOf(cell, this.zoneOf(key))) this.dirtyRows[row] = 1;
          this.flagDirtyUnit(td);
        }
        if (this.tca === MARKS_ROWS) {
          this.markRows(cell, key, change.v);
          const { goods, marked = goods } = this.kc[key] ?? {};
          if (marked && this.blockOf(cell.o ?? 0)?.hasMoved) this.marks.leave(cell.o ?? 0, marked.id);
        }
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
      }

      protected textOf(value: any): string {
        return `${value ?? ""}`;
      }

      private markRows(cell: EditedCell, key: number, value: any): void {
        const { marks } = this;
        this.later("showMarks", { name: "showMarks" });
        if (cell.mark) {
          if (cell.markAll) marks.setAll(Number(value));
          else marks.setRow(cell.o ?? 0, Number(value));
          return;
        }
        const row = cell.o ?? 0;
        const span = Number(cell.rs) || 1;
        const isHeader = !this.editing && marks.mghMarks && cell.mix === undefined;
        if (isHeader) marks.markHeader({ o: row, rs: span, k: key });
        else marks.markChanged(row);
        if (this.editing) {
          this.dicGroupMap[MARK_GROUP]?.widgetsMap[this.ko[row]!]?.set("checked", true);
          return;
        }
        for (let below = row + 1; below < row + span; below++) if (!this.isSubtotalRow(below)) marks.rs[below] = MARKED;
      }

      /** Of a subtotal nothing can be marked. */
      private isSubtotalRow(row: number): boolean {
        const { rs } = this.marks;
        if (rs[row] !== undefined) return rs[row] === FIXED;
        const cell = this.rhsCP?.getRowCells(row)?.[0] as EditedCell | undefined;
        if (cell?.o !== row) return false;
        if (cell.sst) rs[row] = FIXED;
        return isSubtotal(cell);
      }

      // What the server is told

      /** The grid that shows the unit by now: it knows which rows are marked. */
      private get shown(): this {
        return (all[this.id] as this | undefined) ?? this;
      }

      getKeyContext(key: number): KeyContext | undefined {
        return this.kc[key];
      }

      getUpdateObject(): EditRecord {
        if (this.lmr) return markUpdate(this, this.lmr);
        const edit = this.updatedCellsMap?.[this.lastKey];
        const value = edit && ({ ...(edit.context ?? this.kc[this.lastKey]), v: edit.v.v } as EditedValue);
        return changeUpdate(this, value, this.txar);
      }

      override placeOf(key: number): string {
        return writePlace(this.kc[key]);
      }

      getUpdates(edits?: readonly Edit[]): string {
        const { shown } = this;
        // What the server has got is told again.
        if (edits) shown.marks.repeat();
        return gridXml(
          shown,
          this.getUpdatedValues(edits) as EditedValue[],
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
        const { rs } = this.marks;
        // A header may span several rows.
        const missing = new Map<EditedCell, boolean>();
        for (const row in this.requiredCellsMap) {
          for (const cell of this.requiredCellsMap[row]!) {
            const { o = 0, ax } = this.kc[cell._ei as number] ?? {};
            const counts = this.tca === MARKS_ROWS ? ax !== COLUMNS && rs[o] === MARKED : !!this.dirtyRows[row];
            missing.set(cell, missing.get(cell) || (counts && !cell.mdf));
          }
        }
        for (const [{ _ei }, isMissing] of missing) {
          const zone = this.zoneOf(_ei as number);
          css.toggleClass(zone?.getNodeByPosition(zone.posMap[_ei as number]!), "required", isMissing);
        }
        return ![...missing.values()].includes(true);
      }

      // The server calculates

      /** Fetches the rows again. The request brings the edits to the server. */
      autoRefresh(): void {
        this.forBodyZones((zone) => zone.invalidAllPages(true));
        this.rhsCP?.invalid();
        this.valuesCP?.invalid();
        this.calculation++;
        for (const block of this.dataBlocks ?? []) if (block) block.isOutdated = true;
        this.freeZones();
        css.addClass(this._STATUS, "recalculate");
        this.recalculating = true;
        this.scrollAfterRefresh();
        // At once: the next edit of these rows would have to wait for the answer.
        this.forBodyZones((zone) => zone.renderStep());
      }

      protected scrollAfterRefresh(): void {
        this.zones?._BR?.onscroll(true);
      }

      forBodyZones(act: (zone: AndroidXtabZone) => void): void {
        for (const name of ["_BL", "_BR"] as const) if (this.zones?.[name]) act(this.zones[name]);
      }

      override closeDownloadStatus(): void {
        super.closeDownloadStatus();
        css.removeClass(this._STATUS, "recalculate");
      }

      /** Rows that were asked for before the last calculation don't know of the edits. */
      private isOutdated(memo?: BlockMemo): boolean {
        return memo?.calculation < this.calculation;
      }

      protected override newMemo(blockNum: number): BlockMemo {
        return { ...super.newMemo(blockNum), calculation: this.calculation };
      }

      override dataDownloaded(node: { data: GridData }, memo: BlockMemo): void {
        if (this.isOutdated(memo)) {
          // The server has other rows by now, whatever becomes of those that were asked for later.
          this.moveMarks();
          for (const block of this.dataBlocks ?? []) if (block) block.hasMoved = true;
          return;
        }
        const data = node.data as GridData & Record<string, any>;
        if (!this.txar) {
          super.dataDownloaded(node, memo);
          this.loadMarks(data);
          return;
        }
        describe(data);
        if (this.takeValues(data, memo)) return;
        // The block was here before: the controls in its rows end.
        const isCalculated = this.recalculating || !!this.dataBlocks?.[memo.blockNum ?? 0];
        memo.recalculating = isCalculated;
        if (isCalculated && this.isInUse()) {
          // A tap on a control that goes would mean nothing, and so would the OK of one that is open.
          const take = () => {
            if (this.isInUse()) {
              this.later(take, { after: SETTLE });
              return;
            }
            this.txModel?.checkRows?.(this, data);
            this.dataDownloaded(node, memo);
            // What was entered meanwhile had to wait.
            this.txModel?.calculate?.();
          };
          take();
          return;
        }
        if (isCalculated) {
          this.moveMarks(data);
          this.takeCalculated();
        }
        keepWidths(this.gridData!, data);
        if (!memo.blockNum) {
          const { dataBlocks } = this;
          this.set("gridData", data);
          // For other data, the first ones would be all.
          this.dataBlocks = dataBlocks;
          this.choice = data.choice;
          // People keep their place although the first rows are others.
          this.listing = listingOf(data);
          // The layout may be built anew from what the document holds.
          if (this.node) this.node.data = data;
        }
        if (data.eg) {
          this.refresh();
          return;
        }
        this.pointHeadersAt(data, isCalculated);
        super.dataDownloaded(node, memo);
        this.loadMarks(data);
        // At once: the controls in the old rows have ended, and the next calculation may ask for all rows anew.
        this.forBodyZones((zone) => zone.renderStep());
      }

      private blockOf(row: number): GridData | undefined {
        return this.dataBlocks?.[Math.floor(row / (this.rw?.row?.bc || Number.POSITIVE_INFINITY))];
      }

      /** Whether the row with that number is still to come: the server calculates. */
      awaitsRow(row: number): boolean {
        const { bc = 0 } = this.rw?.row ?? {};
        return this.txar && !!bc && !Number.isNaN(Number(row)) && !this.hasBlock(Math.floor(row / bc));
      }

      private hasBlock(blockNum: number): boolean {
        const data = this.dataBlocks?.[blockNum];
        return !!data && !data.hasMoved && this.providersOf(blockNum).every((one) => one.isDataAvailable());
      }

      private loadMarks(data: GridData & Record<string, any>): void {
        if (Number(data.mgh) & MARKS_HEADERS) this.marks.mghMarks = {};
        const { bb = 1, bc = 0, tc = 0 } = data.rw?.row ?? {};
        if (this.marks.place(data)) this.txModel?.deltaUpdate?.(this);
        this.marks.load(bb - 1, Math.min(bb - 1 + bc, tc), data.marked);
        this.showMarks(Object.keys(this.ko).map(Number));
      }

      /** Writes only what the server has calculated, and leaves the controls, where the rows are those on the page. */
      private takeValues(data: GridData & Record<string, any>, memo: BlockMemo): boolean {
        const { blockNum = 0 } = memo;
        const held = this.dataBlocks?.[blockNum];
        const values = held && !this.hasBlock(blockNum) ? findNewValues(held, data) : undefined;
        const isUnderWay = ({ _ei }: Cell) =>
          !!this.txModel?.getEditUnderWay?.(this, writePlace(this.kc[_ei as number]));
        if (!values?.every(({ cell }) => !(Number(cell.at) & EDITABLE) || isUnderWay(cell))) return false;

        memo.recalculating = this.recalculating;
        this.moveMarks(data);
        for (const provider of this.providersOf(blockNum)) provider?.revalidate();
        for (const { cell, next } of values)
          if (!(Number(cell.at) & EDITABLE)) this.writeValue(cell, next, styleOf(held!, cell), styleOf(data, next));
        this.loadMarks(data);
        this.recalculating = this.awaitsServer = held!.isOutdated = held!.hasMoved = false;
        // The others may be in another order by now, though these are not.
        for (const block of this.dataBlocks ?? []) if (block?.isOutdated) block.hasMoved = true;
        for (const td of this.domNode?.querySelectorAll(".outdated") ?? []) css.removeClass(td, "outdated");
        this.showRows();
        return true;
      }

      /** The zones show the rows that they hold, which may have got their controls or other heights only now. */
      private showRows(): void {
        this.forBodyZones((zone) => {
          zone._needsCleanup = true;
          zone.dataDownloaded(true);
        });
        this.zones?._BR?.pageStatus?.forEach(({ filled }, page) => {
          if (filled) this.levelPage(page);
        });
      }

      private writeValue(cell: Cell, next: Cell, before: string, style: string): void {
        const index = cell._ei as number;
        const zone = this.zoneOf(index);
        const td = zone?.getNodeByPosition(zone.posMap[index]!);
        // Providers add classes to those of the data.
        const css = cell.css?.replace(before, style);
        const value = Object.fromEntries(VALUE.map((name) => [name, (next as Record<string, unknown>)[name]]));
        // Rows that nobody has seen so far have no cells on the page.
        for (const one of [cell, this.interactiveCellsArray![index] ?? cell]) Object.assign(one, value, { css });
        if (!td) return;
        td.className = td.className.replace(before, style);
        td.innerHTML = zone!.buildContent(cell).content;
      }

      /** Nobody knows whether such rows will be written again: what was begun there is an edit. */
      finishMovedRows(data: GridData): void {
        const names = nameRows(data);
        for (const key in this.kc) {
          const { goods, o = -1, co = -1 } = this.kc[key]!;
          const name = names.get(o);
          // Without headers there is one row, or none.
          const isInPlace = goods ? name?.id === goods.id && name.columns[co] === goods.columns[co] : data.eg == null;
          if (!isInPlace) this.controlOf(Number(key))?.finishInput();
        }
      }

      /** The server has calculated: rows may have other numbers, but for those that have come since. */
      private moveMarks(data?: GridData): void {
        if (this.tca !== MARKS_ROWS) return;
        this.marks = this.marks.follow(this.findRowIn(data, (row) => !this.awaitsRow(row)));
      }

      passMarks(data: GridData): void {
        if (this.tca === MARKS_ROWS) data.marks = this.marks.follow(this.findRowIn(data));
      }

      /** Where a row that shows is in these data. Nobody knows the numbers of others any more, but for those that are kept. */
      private findRowIn(data?: GridData, isKept?: (row: number) => boolean): Parameters<RowMarks["follow"]>[0] {
        const blocks = [this.gridData!, ...(this.dataBlocks ?? [])];
        const before = new Map(blocks.flatMap((block) => (block && !block.hasMoved ? [...nameRows(block)] : [])));
        const numbers = data && numberRows(data);
        const { bc = 0, tc = 0 } = data?.rw?.row ?? {};
        return (row) => {
          const id = before.get(row)?.id;
          return numbers?.get(id ?? "") ?? (data && bc >= tc ? undefined : isKept?.(row) ? row : id);
        };
      }

      /** The new rows hold all edits that the request carried; the others are still to go. */
      private takeCalculated(): void {
        this.forBodyZones((zone) => zone.invalidAllPages());
        this.keepDrafts();
        const cells = (this.interactiveCellsArray = this.newCellList());
        // Blocks whose rows were the same are written from the cells that they have.
        for (const provider of [...this.rhsCPList!, ...this.valuesCPList!]) provider.interactiveCellsArray = cells;
        this.kc = {};
        this.startAfresh();
        // The server has other rows by now, but for those that have come since.
        this.dataBlocks = (this.dataBlocks ?? []).map((block, at) => (this.hasBlock(at) ? block : undefined));
        this.gridData!.hasMoved = !this.dataBlocks[0];
        this.recalculating = this.awaitsServer = false;
      }

      private pointHeadersAt(data: GridData, isCalculated: boolean): void {
        const cells = this.interactiveCellsArray!;
        const { titlesCP, chsCP, zones } = this;
        if (titlesCP) this.initCP(data, cells, CONTENT.titles, undefined, undefined, undefined, titlesCP).initContent();
        if (chsCP) this.getColumnHeadersCP(data, chsCP).initContent();
        if (isCalculated) for (const name of ["_TR", "_TL"] as const) zones?.[name]?.refresh();
      }

      /** After a failed calculation the cells keep their values, and the edits go with the next request. */
      override dataDownloadErr(failure?: ServerError | null, memo?: BlockMemo): void {
        if (this.isOutdated(memo)) return;
        super.dataDownloadErr(failure, memo);
        if (!this.txar || !this.recalculating) return;
        this.recalculating = false;
        this.dataBlocks?.forEach((block, at) => {
          if (block) for (const provider of this.providersOf(at)) provider.revalidate();
        });
        css.removeClass(this._STATUS, "recalculate");
        this.showRows();
        for (const block of this.dataBlocks ?? []) if (block && !block.hasMoved) this.txModel?.checkRows?.(this, block);
        this.markOutdated();
      }

      /** What the server calculates doesn't match the edits beside it. */
      markOutdated(): void {
        this.awaitsServer = true;
        for (const td of this.domNode?.querySelectorAll("td[ei]") ?? []) {
          const index = Number(td.getAttribute("ei"));
          const { mix, tui }: Partial<EditedCell> = this.interactiveCellsArray?.[index] ?? {};
          if (mix !== undefined && tui === undefined && !this.kc[index]) css.addClass(td, "outdated");
        }
      }

      override gridPagesRendered(): void {
        super.gridPagesRendered();
        if (this.awaitsServer) this.markOutdated();
      }
    },
);

/** Other texts may ask for other columns, but those of the rows stay, and the titles must stand above them. */
function keepWidths(before: GridData, data: GridData): void {
  const blocksOf = ({ gts, ghs, gvs }: GridData) => [gts, ghs?.rhs, ghs?.chs, gvs];
  const old = blocksOf(before);
  for (const [at, block] of blocksOf(data).entries()) {
    if (block?.cws && block.cws.length === old[at]?.cws?.length) block.cws = old[at].cws;
  }
}

function newEditableProvider(type: number): XtabCP | undefined {
  if (type === CONTENT.titles) return new EditableTitles();
  return type === CONTENT.rowHeaders ? new EditableRows() : undefined;
}
