/** A list box whose items stand side by side. */
import { scriptClass } from "../../core/classes";
import { ListBoxBase } from "./ListBoxBase";

/**
 * The table has a single row, opened by the prefix and closed by the suffix, so each item adds
 * just a cell. Unlike in the base class, no item renderer is asked for these pieces.
 */
@scriptClass("zorvquib.ListBoxHoriz")
export class ListBoxHoriz extends ListBoxBase {
  override cssClass = "zorvquib-ListBoxHoriz";
  override cellCssClass = "";
  cellSpacing = 0;
  cellPadding = 0;

  override _markupPrefix(): string {
    const { tableCssClass, tableCssText, rowCssClass, rowCssText, cellSpacing, cellPadding } = this;
    const table = `<table class="${tableCssClass}" style="${tableCssText}" cellspacing="${cellSpacing}" cellpadding="${cellPadding}">`;
    return `${table}<tbody><tr class="${rowCssClass}" style="${rowCssText}">`;
  }

  override _markupSuffix(): string {
    return "</tr></tbody></table>";
  }

  override _itemPrefix(): string {
    return `<td class="${this.cellCssClass}" style="${this.cellCssText}">`;
  }

  override _itemSuffix(): string {
    return "</td>";
  }

  /**
   * The index counts cells of row 0 here; the base lookup by row would find item 0 and nothing
   * else.
   */
  override _getItemNode(index: number): HTMLElement | null {
    return (this.itemsNode?.rows[0]?.cells[index]?.firstElementChild as HTMLElement | undefined) ?? null;
  }
}
