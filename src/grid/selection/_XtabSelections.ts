import { type Class, defineMixin } from "../../core/classes";
import { titleIndex } from "../../models/gridData";
import { COLUMNS, isValueCell, ROWS, type TappedCell } from "../../models/xtab/cell";
import type { DomEvent } from "../../widgets/_HasMarkup";
import { css } from "../../widgets/css";
import type { CellNodes, Xtab } from "../base/Xtab";
import { buildCopyText, offerForCopy } from "./copyText";

const DIMMED = 50;

type Cell = TappedCell & { _ei?: number };

const isSameUnit = (a: Cell, b?: Cell | null): boolean =>
  !!b && a.ui === b.ui && String(a.axis) === String(b.axis) && a.mix === b.mix;
const isSameElement = (a: Cell, b?: Cell | null): boolean => isSameUnit(a, b) && a.o === b!.o;

const isHeaderElement = ({ mix, o }: Cell): boolean => mix === undefined && o !== undefined;

const placeOf = (nodes: CellNodes, titleId: string): Record<string, HTMLElement[]> => (nodes[titleId] ??= {});
const rowOf = (td: HTMLElement) => td.parentElement as HTMLTableRowElement;
const rowsOf = (td: HTMLElement) => [...td.closest("table")!.rows];
const cellsOf = (row: HTMLTableRowElement) => [...row.cells] as HTMLElement[];

/** Selects cells one by one or in ranges, dims them and offers their texts to the copy command. */
export const _XtabSelections = defineMixin(
  "zorvquib._XtabSelections",
  <S extends Class<Xtab>>(Super: S) =>
    class extends Super {
      /** All dimmed cells: the selected ones and those that are only copied. */
      selectionsForCopy?: CellNodes;
      /** Ranges begin here. */
      lastSelectedTD?: HTMLElement | null;

      override preBuildRendering(): boolean | void {
        this.selectionsForCopy = {};
        this.lastSelectedTD = null;
        return super.preBuildRendering();
      }

      override doSelection(event: DomEvent, _hWin: Window, td: HTMLElement): void {
        const cell: Cell | null = this.getCellForNode(td);
        if (!cell) return;
        if (!event.ctrlKey) this.clearSelections();
        if (!isHeaderElement(cell) && !isValueCell(cell)) this.singleSelectForCopy(td);
        else if (event.shiftKey && this.lastSelectedTD) this.rangeSelect(this.lastSelectedTD, td);
        else {
          this.singleSelect(td, event.ctrlKey);
          this.lastSelectedTD = td;
        }
        this.copySelections();
      }

      /** With `toggle` a selected element loses its selection. */
      singleSelect(td: HTMLElement, toggle?: boolean): void {
        const cell: Cell = this.getCellForNode(td);
        const titleId = this.getCellTitleId(cell);
        const unitIndex = this.getCellUnitIndex(cell)!;
        const selected = this.selections![titleId]?.[unitIndex];
        if (toggle && selected) {
          for (const node of selected) css.setOpacity(node, 100);
          delete this.selections![titleId]![unitIndex];
          delete this.selectionsForCopy![titleId]![unitIndex];
          return;
        }
        const isSame = (node: HTMLElement) => isSameElement(cell, this.getCellForNode(node));
        const forms = this.countForms(cell);
        let found = [td];
        if (isValueCell(cell) || !forms) found = [td];
        else if (Number(cell.axis) === ROWS) found = cellsOf(rowOf(td)).filter(isSame).slice(0, forms);
        else if (Number(cell.axis) === COLUMNS) {
          const rows = rowsOf(td);
          found = rows.flatMap((row) => cellsOf(row).find(isSame) ?? []).slice(0, forms);
        }
        for (const node of found) this.mark(node, true);
      }

      /** Selects what lies between two cells of one unit. */
      rangeSelect(from: HTMLElement, to: HTMLElement): void {
        let [first, last] = [from, to];
        let [start, end]: Cell[] = [this.getCellForNode(from), this.getCellForNode(to)];
        if (!isSameUnit(start!, end)) return;
        if ((start!.o ?? start!._ei!) > (end!.o ?? end!._ei!)) [first, last, start, end] = [last, first, end, start];
        const isOfUnit = (node: HTMLElement) => isSameUnit(start!, this.getCellForNode(node));
        const rows = rowsOf(first);
        const between = rows.slice(rows.indexOf(rowOf(first)), rows.indexOf(rowOf(last)) + 1);
        const forms = this.countForms(start!);
        let found: HTMLElement[];
        if (isValueCell(start!)) {
          found =
            between.length === 1
              ? cellsOf(between[0]!).slice((first as any).cellIndex, (last as any).cellIndex + 1)
              : between.flatMap((row) => cellsOf(row).find(isOfUnit) ?? []);
        } else if (Number(start!.axis) === ROWS) {
          found = between.flatMap((row) => cellsOf(row).filter(isOfUnit).slice(0, forms));
        } else found = this.findColumns(rows, start!, end!, forms).flat();
        for (const node of found) this.mark(node, true);
      }

      /** In each row that has them: the headers from the first element to the last. */
      private findColumns(rows: HTMLTableRowElement[], start: Cell, end: Cell, forms: number): HTMLElement[][] {
        const found = rows.map((row) => {
          const cells = cellsOf(row);
          const at = (cell: Cell) => cells.findIndex((node) => isSameElement(cell, this.getCellForNode(node)));
          const [from, to] = [at(start), at(end)];
          return from < 0 ? [] : cells.slice(from, to < 0 ? undefined : to + 1);
        });
        return found.filter(({ length }) => length).slice(0, forms);
      }

      /** Marks the cells under a title or a metric's header, and not that itself. */
      singleSelectForCopy(td: HTMLElement): void {
        const cell: Cell = this.getCellForNode(td);
        const isUnder = (other?: Cell | null) =>
          cell.mix === undefined ? isSameUnit(cell, other) : other?.mix === cell.mix;
        for (const node of rowsOf(td).flatMap(cellsOf)) {
          if (node !== td && isUnder(this.getCellForNode(node))) this.mark(node, false);
        }
      }

      /** How many cells show an element of the cell's unit: one for each form. */
      private countForms(cell: Cell): number {
        if (cell.mix !== undefined) return 0;
        const { row = [], col = [] } = this.gridData?.gts ?? {};
        const titles = Number(cell.axis) === ROWS ? row : col;
        const own = titles[titleIndex(cell)!];
        return titles.filter(({ id }) => id === own?.id).length;
      }

      private mark(td: HTMLElement, isSelected: boolean): void {
        const cell: Cell = this.getCellForNode(td);
        const titleId = this.getCellTitleId(cell);
        const unitIndex = this.getCellUnitIndex(cell)!;
        for (const nodes of [this.selectionsForCopy!, ...(isSelected ? [this.selections!] : [])]) {
          const marked = (placeOf(nodes, titleId)[unitIndex] ??= []);
          if (!marked.includes(td)) marked.push(td);
        }
        css.setOpacity(td, DIMMED);
      }

      private clearSelections(): void {
        for (const td of this.markedNodes()) css.setOpacity(td, 100);
        this.selections = {};
        this.selectionsForCopy = {};
      }

      private markedNodes(): HTMLElement[] {
        return Object.values(this.selectionsForCopy ?? {}).flatMap((units) => Object.values(units).flat());
      }

      private copySelections(): void {
        const cells = this.markedNodes().map((td) => {
          const cell = this.getCellForNode(td);
          return { td, cell, title: this.model.getCellTitleInfo(cell).title };
        });
        offerForCopy(cells.length ? buildCopyText(cells, this.gridData?.gts?.row ?? []) : "");
      }
    },
);
