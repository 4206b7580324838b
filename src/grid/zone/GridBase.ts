/** The table of grids for a browser: trees can be indented and opened, links are links. */

import { mix, scriptClass } from "../../core/classes";
import { toInteger } from "../../core/util/number";
import { string } from "../../core/util/string";
import { page } from "../../host/page";
import { ROWS } from "../../models/xtab/cell";
import { dom } from "../../widgets/dom";
import { type Cell, isPicture } from "../rows/cell";
import { _RowRendTracker } from "./_RowRendTracker";
import { pictureAddress, safeMarkup } from "./cellText";
import { type CellParts, GridTable } from "./GridTable";

const [TEXT, URL, TAG] = [3, 5, 7];
const INDENT = "&nbsp;".repeat(4);
const isSingleTier = (): boolean => !!page.zorvApp?.isSingleTier;

/** The text of a cell as markup, its links and its indent included. */
export function formatCell(cell: Cell, singleTier = isSingleTier()): string {
  const type = Number(cell.ts);
  let text = String(cell.v ?? cell.n ?? "&nbsp;");
  if (type === TEXT || Number(cell.mdf) === 1) text = text.replace(/\r?\n/g, "<br/>");
  if (type === URL) {
    const target = singleTier ? ` target="_blank"` : "";
    const address = string.encodeXMLAttribute(string.decodeHtmlString(text));
    text = `<a href="${address}"${target}>${text}</a>`;
  } else if (type === TAG && singleTier) text = text.replace(/<a (?![^>]*target=)/gi, '<a target="_blank" ');
  text = safeMarkup(text);
  if (type === URL || cell.css?.includes("hl")) text = `<span>${text}</span>`;
  return cell.lv === undefined ? text : indentOf(cell) + text;
}

function indentOf({ lv = 0, hcd, fi, epd, axis }: Cell): string {
  const hasButton = hcd && fi === undefined;
  const indent = axis === ROWS ? `<span>${INDENT.repeat(lv + (hasButton ? 0 : 1))}</span>` : "";
  const button = hasButton ? `<span rabtn class="raBtn ${epd ? "icon-collapse" : "icon-expand"}"></span>` : "";
  return `${indent}${button}&nbsp;`;
}

@scriptClass("zorvquib.GridBase")
export class GridBase extends mix(GridTable, _RowRendTracker) {
  /** The first column of each cell of the row that is being written. */
  private firstColumns: number[] = [];

  override buildGridTable(container: HTMLElement, first: number, last: number, append?: boolean): void {
    super.buildGridTable(container, first, last, append);
    this.markPages(first, last);
    if (isSingleTier()) dom.redirectUrlToFormWrapper(container);
  }

  override _getGridWidths(): ReturnType<GridTable["_getGridWidths"]> {
    const widths = super._getGridWidths();
    if (!this.autoFitWindow) return widths;
    this.isFixedLayout = false;
    return { columns: "<col />".repeat(this.cc), layout: "auto", width: "100%" };
  }

  protected override beginRow(cells: readonly (Cell | undefined)[]): void {
    const spans = cells.map((cell) => cell?.cs ?? 1);
    let column = this.cc - spans.reduce((sum, span) => sum + span, 0);
    this.firstColumns = spans.map((span) => {
      column += span;
      return column - span;
    });
  }

  protected override ownClasses(cell: Cell, at: number): string {
    const first = this.firstColumns[at]!;
    const hasNoWidth = (column: number) => toInteger(this.cws[column]?.w) <= 0;
    const isHidden = this.isFixedLayout && hasNoWidth(first) && hasNoWidth(first + (cell.cs ?? 1) - 1);
    return `${isHidden ? " nwFixedWidth0" : ""}${cell.lv ? " ra" : ""}`;
  }

  /** The copy of a cell that was never written itself takes the place of the one in the row where it began. */
  protected override indexOfCopy(cell: Cell, row: number): number | "" {
    if (cell._ei !== undefined) return cell._ei;
    const titles = (this.cp as any).cps?.[0]?.rc ?? 0;
    const cells = this.cp.getRowCells((cell.o ?? row) + titles) ?? [];
    return cells.find((one) => one?.dpt === cell.dpt && one?.idx === cell.idx)?._ei ?? "";
  }

  protected override buildText(cell: Cell): string {
    return formatCell(cell);
  }

  override buildContent(cell: Cell): CellParts {
    // The text has its span already.
    return isPicture(cell) ? this.buildPicture(cell) : { style: "", content: this.buildText(cell) };
  }

  protected override buildPicture(cell: Cell): CellParts {
    const { model } = this.parent?.controller ?? {};
    const address = pictureAddress(model?.dataService?.getImage?.(cell.v ?? "") ?? cell.v ?? "");
    return { style: "", content: `<img src="${address}">` };
  }
}
