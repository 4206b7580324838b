/** Puts the column in which rows are marked before the rows of a provider. Each row repeats the headers that span it. */
import { type Class, defineMixin } from "../../core/classes";
import { ACTION, titleIndex } from "../../models/gridData";
import type { ColumnGroup } from "../interactive/columns";
import { type SavedGrid, savedGrid } from "../interactive/properties";
import { type Cell, CONTENT, styleOf } from "../rows/cell";
import type { XtabCP } from "../rows/XtabCP";
import { zoomOf } from "../zoomOf";

/** Plain pixels. */
export const MARK_WIDTH = 60;

/** A cell that a row has of its own, besides those of the grid data. */
export interface OwnCell extends Cell {
  /** The header that the cell repeats. */
  _src?: Cell;
  /** The cell marks its row, or all. */
  mark?: boolean;
  markAll?: boolean;
  /** Id of the entry that people have chosen from a list. */
  eid?: string;
}

/** The columns of the layout make room for the marks. */
function shiftColumns(vp: SavedGrid, width: string, titles: any[] = []): void {
  titles.forEach((title, index) => {
    title.ci = index + 1;
  });
  if (vp._adjusted) return;
  vp._adjusted = true;
  const { cg, cws } = vp.cols;
  const count = Number(cg?.cgc);
  if (count > 0) {
    const groups: ColumnGroup[] = Array.from({ length: count }, (_, index) => cg[index]!);
    for (const { attForms } of groups) for (const form of attForms ?? []) form.idx++;
    groups.unshift({ tg: false, cc: 0, cl: 1, attForms: [{ n: "", idx: 0 }] });
    Object.assign(cg, groups, { cgc: groups.length });
  }
  cws?.unshift({ w: width, xc: true });
  if (vp.dafIdx !== undefined) vp.dafIdx = Number(vp.dafIdx) + 1;
}

export const _IsEditableGridCP = defineMixin(
  "zorvquib._IsEditableGridCP",
  <S extends Class<XtabCP>>(Super: S) =>
    class extends Super {
      /** What the provider shows: 1 titles, otherwise row headers. */
      declare tp?: number;
      /** Row → the cells that it has of its own. Edits are known by these cells. */
      declare private ownCells: Map<number, { base: unknown; cells: OwnCell[] }>;

      override initContent(start?: number): void {
        super.initContent(start);
        this.ownCells ??= new Map();
        const vp = savedGrid(this.gridData);
        const isRowSide = this.type === CONTENT.titles || this.type === CONTENT.rowHeaders;
        const w = `${MARK_WIDTH * zoomOf(this.dataSource)}px`;
        if (vp?.cols && isRowSide) shiftColumns(vp, w, this.gridData.gts?.row);
        // The grid data's own list of widths must not grow.
        this.colWidths = [{ w }, ...this.colWidths.filter((width) => !(width as any).isMark)];
        (this.colWidths[0] as any).isMark = true;
      }

      /** The headers come with each row. */
      override getUnmergedCells(): Cell[] {
        return [];
      }

      override getRowCells(row: number): (Cell | undefined)[] | undefined {
        const cells = super.getRowCells(row);
        const isTitles = this.tp === CONTENT.titles;
        if (isTitles && row > 0) return cells;
        const first = cells?.[0];
        if (!first) return [{ css: "", v: "" } as Cell, ...(cells ?? [])];
        const own = this.ownCellsOf(row, first, isTitles);
        for (const cell of own) this.enlist(cell);
        const unmerged = isTitles
          ? cells!
          : cells!.map((cell) => (cell && (cell.rs ?? 1) > 1 ? { ...cell, rs: 1 } : cell));
        return [...own, ...unmerged];
      }

      private ownCellsOf(row: number, first: Cell, isTitles: boolean): OwnCell[] {
        const kept = this.ownCells.get(row);
        if (kept?.base === first) {
          // The header may have been edited in another row.
          for (const cell of kept.cells) if (cell._src?.mdf) Object.assign(cell, pick(cell._src));
          return kept.cells;
        }
        const copies = isTitles ? [] : this.cellsFromAbove(row).map(({ cell }) => this.repeat(cell, first));
        const cells = [this.newMark(first, copies[0]?.css, isTitles), ...copies];
        this.ownCells.set(row, { base: first, cells });
        return cells;
      }

      private repeat(parent: Cell, first: Cell): OwnCell {
        const copy: OwnCell = { ...parent, _src: parent, rs: 1, o: first.o ?? 0, _ei: undefined };
        copy.css ??= styleOf(this.gridData, copy);
        copy.tui ??= titleIndex(copy);
        const element = this.lookupBase?.[copy.tui!]?.es?.[copy.idx!];
        if (element) {
          copy.v = parent.v ?? element.n;
          copy._e = element;
        }
        if (Number(first.stt) > 0) copy.at = (copy.at ?? 0) & ~ACTION.input;
        copy.axis ??= this.axis;
        return copy;
      }

      private newMark(first: Cell, css: string | undefined, isTitles: boolean): OwnCell {
        const mark: OwnCell = {
          ...first,
          rv: "",
          v: "",
          n: "",
          at: ACTION.input,
          cs: 1,
          mark: true,
          mix: "x",
          _ei: undefined,
        };
        if (css !== undefined) mark.css = css;
        if (isTitles) mark.markAll = true;
        mark.rs = isTitles ? this.rc : 1;
        for (const name of ["ui", "tui", "fs", "mdf"] as const) delete mark[name];
        return mark;
      }

      /** Gives the cell a place in the grid's list, as the cells of the grid data have. */
      private enlist(cell: OwnCell): void {
        const list = this.interactiveCellsArray;
        if (list && (cell._ei === undefined || list[cell._ei as number] !== cell)) cell._ei = list.push(cell) - 1;
      }
    },
);

const pick = ({ v, rv, eid, mdf }: OwnCell) => ({ v, rv, eid, mdf });
