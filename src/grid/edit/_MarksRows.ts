/** Grids whose rows can be marked: a column of check boxes comes first, with one for all rows in its title. */
import { type Class, DynamicClassFactory, defineMixin, type Mixed, type Props } from "../../core/classes";
import { plainPixel } from "../../core/density";
import { desc } from "../../core/locale/descriptors";
import { all } from "../../core/registry";
import { hash } from "../../core/util/hash";
import { page } from "../../host/page";
import { nameRows, numberRows } from "../../models/grid/rowNames";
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
import { choiceIn } from "./_CanSupportTransaction";
import { type EditedCell, isSubtotal, standsInRow, type TransactionInfo } from "./_HasCellControls";
import type { _IsCalculated } from "./_IsCalculated";
import { _IsEditableGridCP, MARK_WIDTH } from "./_IsEditableGridCP";
import { type ControlConfig, MARK_ROW } from "./controls/DICConfig";
import { markUpdate } from "./gridUpdates";
import { ALL, FIXED, MARKED, RowMarks, UNMARKED } from "./RowMarks";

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
      declare marks: RowMarks;
      /** Row ordinal, or `ALL` → index of the cell that marks the row. */
      ko: Record<number, number> = {};
      editButton?: Button | undefined;

      // Life

      override init(props?: Props): void {
        this.marks = new RowMarks();
        super.init(props);
      }

      override update(node: XtabNode): boolean {
        const isOther = choiceIn(node) !== this.choice;
        const result = super.update(node);
        const { gridData: data } = this;
        if (isOther) this.marks = new RowMarks();
        if (data?.marks) this.marks = data.marks as RowMarks;
        if (data) this.marks.place(data);
        this.marks.renew(!!(Number(data?.mgh) & MARKS_HEADERS), data?.marked);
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
        // As the cells keep their values there: another grid may be made of them when people come back.
        const { gridData, marks } = this;
        if (gridData && this.canMark) Object.assign(gridData, { marked: marks.list, marks });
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

      override clear(): void {
        super.clear();
        const { marks, updatedCellsMap } = this.shown;
        if (hash.isEmpty(updatedCellsMap)) marks.noteArrived();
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
        const { rs } = this.marks;
        const row = cell.markAll ? ALL : (cell.o ?? 0);
        if (!cell.markAll && isSubtotal(cell)) {
          rs[row] = FIXED;
          return null;
        }
        this.ko[row] = index;
        cell.rv = (cell.markAll ? this.stateOfAll() : rs[row] || UNMARKED) as any;
        cell.v = `${cell.rv}`;
        this.kc[index] = { rowop: true, marked: this.nameRow(cell, cell.o) };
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
          const checked = (row === ALL ? this.stateOfAll() : this.marks.rs[row]) === MARKED;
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

      private stateOfAll(): number {
        const { rs } = this.marks;
        for (const row of this.findRows()) if (rs[row] !== MARKED) return UNMARKED;
        return MARKED;
      }

      /**
       * Rows that nobody has seen so far have no boxes, and get the mark all the same. The next request tells it. The phone app
       * hears of each row, as if it had a box.
       */
      markUnseen(state: number): void {
        for (const row of this.findRows()) {
          if (this.ko[row] !== undefined) continue;
          const isNews = this.marks.rs[row] !== state;
          this.marks.setRow(row, state);
          if (isNews && this.txModel?.isHeldByPhone) {
            this.controller.onTransactionUpdates(this, markUpdate(this, { r: row, v: state }));
          }
        }
        this.txModel?.deltaUpdate?.(this);
      }

      /** A box was ticked, or a row has another value, which marks it. */
      protected markChange(cell: EditedCell, key: number, value: any): void {
        if (!this.canMark || !standsInRow(cell)) return;
        this.later("showMarks", { name: "showMarks" });
        const { marks } = this;
        const row = cell.o ?? 0;
        if (cell.markAll) marks.setAll(Number(value));
        else if (cell.mark) marks.setRow(row, Number(value));
        else this.markChanged(cell, key);
        const { row: name, marked = name } = this.kc[key] ?? {};
        if (marked && this.dataBlocks?.[this.blockAt(row)]?.state === "moved") marks.leave(row, marked.id);
      }

      private markChanged(cell: EditedCell, key: number): void {
        const { marks } = this;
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

      // Rows that come and move

      protected override rowsCame(data: GridData): void {
        if (Number(data.mgh) & MARKS_HEADERS) this.marks.mghMarks = {};
        const { bb = 1, bc = 0, tc = 0 } = data.rw?.row ?? {};
        if (this.marks.place(data)) this.txModel?.deltaUpdate?.(this);
        this.marks.load(bb - 1, Math.min(bb - 1 + bc, tc), data.marked);
        this.showMarks(Object.keys(this.ko).map(Number));
      }

      protected override rowsMoved(data?: GridData): void {
        const hasStayed = (row: number) => {
          const block = this.dataBlocks?.[this.blockAt(row)];
          return !!block && !block.state;
        };
        if (this.canMark) this.marks = this.marks.follow(this.findRowIn(data, hasStayed));
      }

      protected override findAwaited(): number | undefined {
        return super.findAwaited() ?? (this.marks.areAway ? 0 : undefined);
      }

      passMarks(data: GridData): void {
        if (this.canMark) data.marks = this.marks.follow(this.findRowIn(data));
      }

      /** Where a row that shows is in these data. Nobody knows the numbers of others any more, but for those that have stayed. */
      private findRowIn(data?: GridData, hasStayed?: (row: number) => boolean): Parameters<RowMarks["follow"]>[0] {
        const blocks = [this.gridData!, ...(this.dataBlocks ?? [])];
        const before = new Map(
          blocks.flatMap((block) => (block && block.state !== "moved" ? [...nameRows(block)] : [])),
        );
        const numbers = data && numberRows(data);
        const { bc = 0, tc = 0 } = data?.rw?.row ?? {};
        return (row) => {
          const id = before.get(row)?.id;
          return numbers?.get(id ?? "") ?? (data && bc >= tc ? undefined : hasStayed?.(row) ? row : id);
        };
      }
    },
);

function newEditableProvider(type: number): XtabCP | undefined {
  if (type === CONTENT.titles) return new EditableTitles();
  return type === CONTENT.rowHeaders ? new EditableRows() : undefined;
}
