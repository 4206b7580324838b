/** A list that lays its items out as the rows of a table. */
import { mix, scriptClass } from "../../core/classes";
import { _TapsClick } from "../../widgets/mixins/_TapsClick";
import { _RendersItemDivs } from "./_RendersItemDivs";
import { ListBase } from "./ListBase";

/**
 * The prefix opens the table and its body, each item is wrapped in a row with one cell, and the
 * suffix closes what the prefix opened. An item renderer can replace each of these four pieces
 * separately, so a replaced piece must still nest with the others.
 */
@scriptClass("zorvquib.ListBoxBase")
export class ListBoxBase extends mix(ListBase, _RendersItemDivs, _TapsClick) {
  override cssClass = "zorvquib-ListBox";
  override itemsNode?: HTMLTableElement | null;
  // The page scrolls it under a finger.
  override markupString = ListBase.prototype.markupString.replace("-ListBase ", "-ListBase zorvquib-sb-show-default ");

  override _markupPrefix(): string {
    const { itemRenderer, tableCssClass, tableCssText } = this;
    const table = `<table class="${tableCssClass}" style="${tableCssText}" cellspacing="0" cellpadding="0"><tbody>`;
    return itemRenderer?.markupPrefix ?? table;
  }

  override _markupSuffix(): string {
    return this.itemRenderer?.markupSuffix ?? "</tbody></table>";
  }

  override _itemPrefix(): string {
    const { itemRenderer, rowCssClass, rowCssText, cellCssClass, cellCssText } = this;
    const row = `<tr class="${rowCssClass}" style="${rowCssText}"><td class="${cellCssClass}" style="${cellCssText}">`;
    return itemRenderer?.itemPrefix ?? row;
  }

  override _itemSuffix(): string {
    return this.itemRenderer?.itemSuffix ?? "</td></tr>";
  }

  /**
   * Takes item and row numbers as equal, so a subclass that leaves rows out must override it, as
   * ListBox does. Gives null where no such row is rendered.
   */
  override _getItemNode(index: number): HTMLElement | null {
    return (this.itemsNode?.rows[index]?.cells[0]?.firstElementChild as HTMLElement | undefined) ?? null;
  }

  /** New items belong into the table. */
  override appendItems(_from: number): void {
    // Renders the whole list again instead of adding rows from the given index.
    this.refresh();
  }
}
