/**
 * The corner of a crosstab: the titles of its rows, and those of its columns below each other beside them. It is as wide as the
 * row headers and as high as the column headers, whatever it shows.
 */
import { scriptClass } from "../../core/classes";
import { isMetricsTitle } from "../../models/grid/cells";
import type { GridTitle } from "../../models/gridData";
import { COLUMNS, ROWS } from "../../models/xtab/cell";
import { type Cell, emptyRow, type Row, widthsOf } from "./cell";
import { XtabCP } from "./XtabCP";

const spanOf = (size?: number): number => size || 1;

@scriptClass("zorvquib.XtabTitlesCP")
export class XtabTitlesCP extends XtabCP {
  /** The column titles, as copies whose spans may be cut. */
  cts?: GridTitle[];
  nRowSpan = 0;
  nColSpan = 0;
  _builtFrom?: object;

  override initContent(_start?: number): void {
    this.startIndexInContainer = 0;
    const { gts, ghs } = this.gridData;
    this.isDownloaded = true;
    // Built once: the spans of the copies are cut.
    if (this._builtFrom === gts) return;
    this._builtFrom = gts;
    const { row: rows = [], col: columns = [], show } = gts ?? {};
    const copies = (this.cts = columns.map((title) => ({ ...title })));
    const block: Row[] = [];
    this.base = { show: true, items: block };
    const { rhs, chs } = ghs ?? {};
    this.colWidths = widthsOf({ cws: (show ? gts : rhs)?.cws, items: rhs?.items });
    this.rc = this.nRowSpan = this.nColSpan = 0;
    if (rhs && !rhs.show) return;
    if (!show) {
      if (rhs && chs?.show) block.push(...(chs.items ?? []).map(() => emptyRow(this.colWidths.length, rows[0])));
      this.rc = block.length;
      return;
    }
    this.rc = copies.length || (rows.length ? 1 : 0);
    if (!this.rc) return;

    rows.forEach((title, ui) => {
      title.axis = ROWS;
      title.ui = ui;
      this.nColSpan += spanOf(title.cs);
    });
    block.push({ items: [...rows] as Cell[] });
    let lastSpan = 1;
    copies.forEach((title, ui) => {
      for (const one of [title, columns[ui]]) if (one) Object.assign(one, { axis: COLUMNS, ui });
      const span = spanOf(title.rs);
      const split = span > 1 && this.shouldClonedLastTitleCell() ? this.cut(title) : undefined;
      if (ui === 0) {
        this.nColSpan += spanOf(title.cs);
        block[0]!.items!.push(title as Cell);
      } else block.push({ items: [title as Cell] });
      lastSpan = span;
      // The rows that the title's span covers; the last title's are those of the column headers beside it.
      if (ui === copies.length - 1) return;
      for (let left = span - 1; left > 0; left--) {
        block.push({ items: split ? [this.filler(split, left === 1 ? "fsbp_3" : "fsbp_2")] : [] });
      }
    });
    this.rc = block.length;
    this.nRowSpan = this.rc + lastSpan - 1;
    if (gts!.rec) this._removeExtraColumn();
  }

  /** Whether a title that spans several rows is written as one cell for each. */
  shouldClonedLastTitleCell(): boolean {
    return this.gridData.lhv !== 0;
  }

  getSpanDimension(): { nRow: number; nCol: number } {
    return { nRow: this.nRowSpan, nCol: this.nColSpan };
  }

  override isDataAvailable(): boolean {
    return true;
  }

  override download(): void {}

  /** Makes the title one row high. Answers what the rows below it are made from. */
  private cut(title: GridTitle): Cell {
    title.rs = 1;
    const template: Cell = { ...title, n: "&nbsp;" };
    title.cni = this.addStyleEntry(title.cni, "fsbp_1");
    delete (title as Cell).css;
    return template;
  }

  private filler(template: Cell, name: string): Cell {
    return { ...template, cni: this.addStyleEntry(template.cni, name) };
  }

  private addStyleEntry(cni: number | undefined, name: string): number {
    const styles = (this.gridData.css ??= []);
    const before = cni === undefined ? "" : (styles[cni]?.n ?? "");
    return styles.push({ n: `${before} ${name}` }) - 1;
  }

  /** The metrics have no title of their own in a grid with compact headers: another title takes its place. */
  _removeExtraColumn(): void {
    const { row: rows = [], col: columns = [] } = this.gridData.gts!;
    const block = this.base!.items!;
    const copies = this.cts!;
    const last = rows.at(-1);
    if (!last || !copies.length) {
      if (copies.length !== 1 || !isMetricsTitle(copies[0]!)) return;
      hide(columns.at(-1));
      this.base!.items = [];
      this.rc = this.nRowSpan = this.nColSpan = 0;
      return;
    }
    const top = block[0]!.items!;
    if (isMetricsTitle(last)) {
      hide(last);
      this.nColSpan -= spanOf(last.cs);
      top.splice(rows.length - 1, 1);
      return;
    }
    const bottom = block[this.rc - 1]!.items!;
    const count = bottom.length;
    const fixed = last.fix && last.fix > 0 ? last.fix : 0;
    const moved = fixed || 1;
    if (count) hide(columns.at(-1));
    bottom.splice(Math.max(count - 1, 0), 1, ...(rows.slice(rows.length - moved) as Cell[]));
    for (const title of copies.slice(0, -1)) title.cs = fixed || last.cs;
    top.splice(rows.length - moved, moved);
    this.nColSpan -= 1;
  }
}

function hide(title: GridTitle | undefined): void {
  if (title) title._hid = true;
}
