/**
 * Grids whose rows can be marked: a column of check boxes comes first, with one for all rows in its title.
 *
 * A mark is an edit whose place is its row. Data keep the last one of each row, as cells keep their values: until others come in
 * their place, each request tells them.
 */
import { type Class, DynamicClassFactory, defineMixin, type Mixed } from "../../core/classes";
import { plainPixel } from "../../core/density";
import { desc } from "../../core/locale/descriptors";
import { all } from "../../core/registry";
import { page } from "../../host/page";
import { type Change, type Edit, isTakenBack } from "../../models/doc/edits";
import { nameRows } from "../../models/grid/rowNames";
import type { GridData, GridTitle, HeaderBlock, ValueBlock } from "../../models/gridData";
import { Button } from "../../widgets/Button";
import { css } from "../../widgets/css";
import type { XtabNode } from "../base/Xtab";
import { CONTENT } from "../rows/cell";
import { XtabCP } from "../rows/XtabCP";
import { XtabOnDemandCP } from "../rows/XtabOnDemandCP";
import { XtabTitlesCP } from "../rows/XtabTitlesCP";
import type { AndroidXtabZone } from "../zone/AndroidXtabZone";
import { zoomOf } from "../zoomOf";
import { type EditedCell, isSubtotal, standsInRow, type TransactionInfo, writePlace } from "./_HasCellControls";
import type { _IsCalculated } from "./_IsCalculated";
import { _IsEditableGridCP, MARK_WIDTH } from "./_IsEditableGridCP";
import { type ControlConfig, MARK_ROW } from "./controls/DICConfig";
import { ALL, type HeaderMark, type KeyContext, MARKED, markUpdate, UNMARKED } from "./gridUpdates";

const MARKS_ROWS = 2;
const MARKS_HEADERS = 1;
const MARK_GROUP = "m_x";

const [EditableTitles, EditableRows, EditableOnDemandRows] = [
  ["zorvquib.EditableXtabTitlesCP", XtabTitlesCP, { tp: CONTENT.titles }],
  ["zorvquib.EditableXtabCP", XtabCP, {}],
  ["zorvquib.EditableXtabOnDemandCP", XtabOnDemandCP, {}],
].map(([name, Base, members]) => {
  return DynamicClassFactory.newComponent(Base, [_IsEditableGridCP], { scriptClass: name, ...(members as object) });
});

/** Row, or `ALL` → the last edit of its mark; nothing for one that the server has marked. */
type Marks = Map<number, Edit | undefined>;

const stateOf = (edit?: Edit): number => (edit ? Number(edit.v.v) : MARKED);

export const statesOf = (marks: Marks): Record<number, number> =>
  Object.fromEntries(Array.from(marks, ([row, edit]) => [row, stateOf(edit)]));

export const _MarksRows = defineMixin(
  "zorvquib._MarksRows",
  <S extends Class<Mixed<typeof _IsCalculated>>>(Super: S) =>
    class extends Super {
      /** 2: rows can be marked. */
      tca = 0;
      /** The column of row marks shows. */
      editing = false;
      /** It always does. */
      alwaysEditing?: boolean;
      /** Row → mark of its header, in grids whose rows are marked through headers. */
      mghMarks?: Record<number, HeaderMark> | undefined;
      /** Row ordinal, or `ALL` → index of the cell that marks the row. */
      ko: Record<number, number> = {};
      editButton?: Button | undefined;

      // Life

      override update(node: XtabNode): boolean {
        const result = super.update(node);
        this.mghMarks = Number(this.gridData?.mgh) & MARKS_HEADERS ? {} : undefined;
        return result;
      }

      override preBuildRendering(): boolean | void {
        this.tca = Number((this.defn?.txi as TransactionInfo | undefined)?.tca);
        if (!this.canMark) this.editing = false;
        else if (page.zorvApp?.isMobile) this.editing = this.alwaysEditing = true;
        return super.preBuildRendering();
      }

      override postBuildRendering(): boolean | void {
        const result = super.postBuildRendering();
        if (this.canMark && this.gridData?.eg == null && !this.alwaysEditing) this.showEditButton();
        return result;
      }

      override unrender(keepDom?: boolean): void {
        super.unrender(keepDom);
        this.editButton?.destroy();
        this.editButton = undefined;
      }

      protected override startAfresh(): void {
        this.ko = {};
        super.startAfresh();
      }

      /** The grid that shows the unit by now: it knows which rows are marked. */
      protected get shown(): this {
        return (all[this.id] as this | undefined) ?? this;
      }

      // The column of boxes

      protected get canMark(): boolean {
        return this.tca === MARKS_ROWS;
      }

      private get hasBoxes(): boolean {
        return this.canMark && this.editing;
      }

      protected override getMarksWidth(): number {
        return this.hasBoxes ? MARK_WIDTH * zoomOf(this) : 0;
      }

      override initCP<P extends XtabCP = XtabCP>(
        gridData: GridData,
        cells: any[],
        type: number,
        base?: HeaderBlock | ValueBlock,
        lookupBase?: GridTitle[],
        axis?: number,
        provider?: P,
      ): P {
        const made = this.hasBoxes && !provider ? newEditableProvider(type) : undefined;
        const result = super.initCP(gridData, cells, type, base, lookupBase, axis, (made ?? provider) as P);
        // The first rows, too, are fetched when the server has calculated.
        result.dataSource = this;
        return result;
      }

      override createOnDemandCP(blockNum: number, rc: number, type: number): XtabOnDemandCP {
        if (!this.hasBoxes || type !== CONTENT.rowHeaders) return super.createOnDemandCP(blockNum, rc, type);
        return new EditableOnDemandRows({ dataSource: this, blockNum, rc });
      }

      override getDataInputInfo(cell: EditedCell, groupKey: string): ControlConfig | null {
        return cell.mark ? this.getMarkInfo(cell) : super.getDataInputInfo(cell, groupKey);
      }

      private getMarkInfo(cell: EditedCell): ControlConfig | null {
        const index = cell._ei as number;
        if (!cell.markAll && isSubtotal(cell)) return null;
        const row = cell.markAll ? ALL : (cell.o ?? 0);
        this.ko[row] = index;
        cell.rv = (this.isMarked(row) ? MARKED : UNMARKED) as any;
        cell.v = `${cell.rv}`;
        this.kc[index] = this.placeMark(row);
        const vls = [{ v: UNMARKED }, { v: MARKED }];
        return { key: index, t: MARK_ROW, vls, wm: 1, w: 22, hm: 1, h: 16, dm: 1 };
      }

      /** Each row has its own copy of a header beside its box. */
      protected override rowsOf(cell: EditedCell, zone: AndroidXtabZone | undefined): number[] {
        const rows = super.rowsOf(cell, zone);
        return this.editing ? rows.slice(0, 1) : rows;
      }

      /** The boxes of these rows tell whether they are marked, that of the title row whether all are. */
      showMarks(rows: readonly number[] = [ALL]): void {
        for (const row of rows) {
          const box = this.controlOf(this.ko[row] ?? ALL);
          if (!box?.domNode) continue;
          const checked = this.isMarked(row);
          const value = checked ? MARKED : UNMARKED;
          Object.assign(box, { checked, value, lv: value });
          box.paint();
        }
      }

      /** Shows and hides the column, where it doesn't always show. */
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

      // Marks

      /** The ordinals of the rows that have come and can be marked. */
      private *findRows(): Generator<number> {
        const { rhsCP } = this;
        for (let row = 0; row < (rhsCP?.rc ?? 0); row++) {
          const first = rhsCP!.getCell(row, 0) as EditedCell | undefined;
          if (first && !isSubtotal(first)) yield first.o ?? 0;
        }
      }

      /** Those of the block with that row. */
      private marksAt(row: number): Marks {
        const at = this.blockAt(row);
        const data = this.dataBlocks?.[at] ?? this.gridData!;
        if (!data.marks) {
          const names = nameRows(data);
          // Data may name marked rows of other blocks, too. These bring their own marks.
          data.marks = new Map(data.marked?.flatMap(({ o }) => (names.has(o) ? [[o, undefined]] : [])));
          // These the server hasn't got yet.
          for (const one of names.keys()) {
            const edit = this.txModel?.getEditUnderWay?.(this, writePlace(this.placeMark(one)));
            if (edit) data.marks.set(one, edit);
          }
        }
        return data.marks;
      }

      /** Whether the row is marked, or all are. */
      protected isMarked(row: number): boolean {
        if (row === ALL) {
          for (const one of this.findRows()) if (!this.isMarked(one)) return false;
          return true;
        }
        const marks = this.marksAt(row);
        return marks.has(row) && stateOf(marks.get(row)) === MARKED;
      }

      private placeMark(row: number): KeyContext {
        if (row === ALL) return { rowop: true };
        return { rowop: true, o: row, row: this.nameRow({ _gd: this.blockAt(row) } as EditedCell, row) };
      }

      /**
       * What a request tells, with what was entered. One that `repeats` also tells what the server has: it may have forgotten that.
       * `isElsewhere`: the rows on show are others, and their marks don't belong to it.
       */
      findMarks(entered: readonly Edit[] = [], repeats = false, isElsewhere = false): Marks {
        const blocks = (this.dataBlocks ?? []).filter((block) => block && block.state !== "moved");
        const held = isElsewhere ? [] : blocks.flatMap((block) => [...(block!.marks ?? [])]);
        // The server may have moved rows that people are still in: an edit knows where its own is by now.
        const marks: Marks = new Map(held.map(([row, edit]) => [edit?.context?.o ?? row, edit]));
        for (const edit of entered) if (edit.context?.rowop) marks.set(edit.context.o ?? ALL, edit);
        const all = marks.get(ALL);
        const isTold = ([, edit]: [number, Edit | undefined]) => {
          if (!edit || edit.isAway) return !edit && repeats;
          if (all) return edit === all || (edit.nth! > all.nth! && stateOf(edit) !== stateOf(all));
          return !isTakenBack(edit) || (repeats && stateOf(edit) === MARKED);
        };
        return new Map([...marks].filter(isTold));
      }

      /**
       * Rows that nobody has seen so far have no boxes, and get the mark all the same. The next request tells it. The phone app
       * hears of each row, as if it had a box.
       */
      markUnseen(state: number): void {
        this.txModel?.deltaUpdate?.(this);
        for (const row of this.findRows()) {
          if (this.ko[row] !== undefined || this.isMarked(row) === (state === MARKED)) continue;
          this.markRow(row, state, -state);
          if (this.txModel?.isHeldByPhone) {
            this.controller.onTransactionUpdates(this, markUpdate(this, { r: row, v: state }));
          }
        }
      }

      /** An edit that no box tells. */
      private markRow(row: number, state: number, before = this.isMarked(row) ? MARKED : UNMARKED): void {
        const context = this.placeMark(row);
        const key = writePlace(context);
        const edit: Edit = { key, r: before, v: { v: state, dv: `${state}` }, context };
        (this.updatedCellsMap ??= {})[key] = edit;
        this.txModel?.noteEdit?.(this, key, edit);
        this.marksAt(row).set(row, edit);
      }

      /** A tick belongs to its row from now on. */
      override dataChanged(key: number, before: any, change: Change, opener?: Element, controlKey?: string): void {
        super.dataChanged(key, before, change, opener, controlKey);
        const { rowop, o = ALL } = this.kc[key] ?? {};
        if (rowop) this.marksAt(o).set(o, this.updatedCellsMap![key]);
      }

      /** A box was ticked, or a row has another value, which marks it. */
      protected markChange(cell: EditedCell, key: number): void {
        if (!this.canMark || !standsInRow(cell)) return;
        this.later("showMarks", { name: "showMarks" });
        if (cell.markAll) this.mghMarks &&= {};
        else if (!cell.mark) this.markChanged(cell, key);
      }

      private markChanged(cell: EditedCell, key: number): void {
        const row = cell.o ?? 0;
        const box = this.editing ? this.dicGroupMap[MARK_GROUP]?.widgetsMap[this.ko[row]!] : undefined;
        if (box && !box.checked) box.set("checked", true);
        else this.markRow(row, MARKED);
        if (this.editing) return;
        const rs = Number(cell.rs) || 1;
        const headers = cell.mix === undefined ? this.mghMarks : undefined;
        if (headers && rs > (headers[row]?.rs ?? 0)) headers[row] = { o: row, rs, k: key };
        for (let below = row + 1; below < row + rs; below++) {
          if (this.isMarked(below) || this.isSubtotalRow(below)) continue;
          if (headers) this.markRow(below, MARKED);
          else this.marksAt(below).set(below, undefined);
        }
      }

      /** Of a subtotal nothing can be marked. */
      protected isSubtotalRow(row: number): boolean {
        const cell = this.rhsCP?.getRowCells(row)?.[0] as EditedCell | undefined;
        return cell?.o === row && isSubtotal(cell);
      }

      /** They bring the marks that the server has. */
      protected override rowsCame(data: GridData): void {
        if (Number(data.mgh) & MARKS_HEADERS) this.mghMarks = {};
        const block = this.dataBlocks?.[this.blockAt((data.rw?.row?.bb ?? 1) - 1)];
        if (block) Object.assign(block, { marked: data.marked, marks: undefined });
        this.showMarks(Object.keys(this.ko).map(Number));
      }
    },
);

function newEditableProvider(type: number): XtabCP | undefined {
  if (type === CONTENT.titles) return new EditableTitles();
  return type === CONTENT.rowHeaders ? new EditableRows() : undefined;
}
