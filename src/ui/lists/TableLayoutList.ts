/** A list that lays its items out in the cells of a table, with titles at the ends of its rows, and has a value. */
import { mix, type Props, scriptClass } from "../../core/classes";
import { string } from "../../core/util/string";
import { css } from "../../widgets/css";
import { _TapsClick } from "../../widgets/mixins/_TapsClick";
import { _IsList, type ItemProps, toAttribute } from "./_IsList";
import type { SelectionEvent } from "./_ListSelections";
import { ListBase } from "./ListBase";

const titleCell = (cssClass: string, title: string) =>
  `<td class="${cssClass}" title="${toAttribute(title)}">${string.toMarkup(title)}</td>`;

const ITEM = `<{@tag} class="item {@cls}" idx="{@idx}" title="{@title}" style="{@style}">{@en@n}</{@tag}>`;
const LEFT_END = `<td class="left_text" title="{@leftTitle}">{@leftText}</td>`;
const RIGHT_END = `<td class="right_text" title="{@rightTitle}">{@rightText}</td>`;

@scriptClass("zorvquib.TableLayoutList")
export class TableLayoutList extends mix(ListBase, _IsList, _TapsClick) {
  override cssClass = "zorvquib-TableLayoutList";
  /** One more style class. */
  styleCssClass = "";
  override itemIdField = "v";
  override allowUnlistedValues = false;
  /** The way the table finds its column widths. */
  tableLayoutCssStyle = "auto";
  /** Texts of a row above the items. */
  titleItems: string[] | null = null;
  /** 0: all in one row. */
  itemsPerRow = 0;
  /** The `v` of the selected item; of several, all joined by `delim`. */
  value?: any;
  delim?: string;

  override init(props?: Props): void {
    super.init(props);
    css.addWidgetCssClass(this, this.styleCssClass);
  }

  /** Texts of the cells at the ends of the row that the item stands in; the row of titles asks with -1. */
  getLeftEndTitle(_index: number): string {
    return "";
  }

  getRightEndTitle(_index: number): string {
    return "";
  }

  getTitleRowMarkup(): string {
    if (!this.titleItems) return "";
    const titles = this.titleItems.map((title) => titleCell("item_title", title));
    const [left, right] = [this.getLeftEndTitle(-1), this.getRightEndTitle(-1)];
    return `<tr>${titleCell("left_text", left)}${titles.join("")}${titleCell("left_text", right)}</tr>`;
  }

  override _markupPrefix(): string {
    const style = `table-layout:${this.tableLayoutCssStyle}`;
    return `<table class="tableLayoutList" style="${style}" cellspacing="0" cellpadding="0"><tbody>${this.getTitleRowMarkup()}`;
  }

  override _markupSuffix(): string {
    return "</tbody></table>";
  }

  /** The item's cell, with the ends of its row where it is the first or the last. */
  override getItemMarkup(_item: any, index: number): string {
    const { itemsPerRow: perRow, items } = this;
    if (perRow > 0) {
      const isFirst = index % perRow === 0;
      const isLast = (index + 1) % perRow === 0;
      return `${isFirst ? `<tr>${LEFT_END}` : ""}<td>${ITEM}</td>${isLast ? `${RIGHT_END}</tr>` : ""}`;
    }
    const isEnd = index > 0 && index === items.length - 1;
    const cell = `<td><div class="item_wrapper" idx="{@idx}">${ITEM}</div></td>`;
    return `${index ? "" : `<tr>${LEFT_END}`}${cell}${isEnd ? `${RIGHT_END}</tr>` : ""}`;
  }

  override getItemProps(item: any, index: number): ItemProps {
    const props = super.getItemProps(item, index);
    const [left, right] = [this.getLeftEndTitle(index), this.getRightEndTitle(index)];
    props.title = props.n;
    Object.assign(props, { leftTitle: toAttribute(left), leftText: string.toMarkup(left) });
    return Object.assign(props, { rightTitle: toAttribute(right), rightText: string.toMarkup(right) });
  }

  override _getItemNode(index: number): HTMLElement | null {
    const perRow = this.itemsPerRow;
    const row = (this.titleItems ? 1 : 0) + (perRow > 0 ? Math.floor(index / perRow) : 0);
    const cell = 1 + (perRow > 0 ? index % perRow : index);
    const table = this.itemsNode as HTMLTableElement | undefined;
    return (table?.rows[row]?.cells[cell]?.firstElementChild as HTMLElement | undefined) ?? null;
  }

  /** A new item may belong into the last row. */
  override appendItems(): void {
    this.refresh();
  }

  override _onselectionChange(event: SelectionEvent): void {
    super._onselectionChange(event);
    const values = this.getSelectedItems().map(({ v }) => v);
    // Without a selection the value stays: when other items come, it may be among them.
    if (!this.multiSelect && !values.length) return;
    const value = this.multiSelect ? values.join(this.delim || ",") : values[0];
    // The items may hold a number where the value is a text.
    if (`${value}` !== `${this.value}`) this.set("value", value);
  }

  override postBuildRendering(): boolean | void {
    const result = super.postBuildRendering();
    const { value } = this;
    if (value != null) {
      const values = this.multiSelect ? `${value}`.split(this.delim || ",") : [value];
      this.setSelectedItems(values.map((v) => ({ v })));
    }
    return result;
  }
}
