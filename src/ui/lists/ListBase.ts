/** A widget that shows its items through an item renderer, and on them what is selected. */

import { mix, type Props, scriptClass } from "../../core/classes";
import type { ObjEvent } from "../../core/Obj";
import type { DomEvent, MarkupMethods } from "../../widgets/_HasMarkup";
import { slot } from "../../widgets/slot";
import { Widget } from "../../widgets/Widget";
import { _ListSelections, type Entry, indexOf, type SelectionChange, type SelectionEvent } from "./_ListSelections";

type ShowSelection = (node: HTMLElement, item: any, position: number, list: any) => void;

export interface ItemRenderer {
  /** The item's markup. */
  render?(item: any, index: number, list: any): string;
  /** Show on an item's node that it is selected, or that it no longer is. */
  select?: ShowSelection;
  unselect?: ShowSelection;
}

@scriptClass("zorvquib.ListBase")
export class ListBase extends mix(Widget, _ListSelections) {
  override selectionPolicy: string | null = null;
  itemRenderer: ItemRenderer | null = null;
  /** Style class and inline style of the items container. */
  icnCss = "";
  icnCssText = "";
  /** Visible only while there are items. */
  autoHide = false;
  /** A slot: holds the item nodes. */
  itemsContainerNode: HTMLElement | null = null;
  /** A slot: the first child of the container, the table of lists that have one. */
  itemsNode?: Element | null;
  /** Renders `renderIndex` + 1 blocks of items; the class that sets it calls `renderTo` when others are needed. */
  renderOnScroll = false;
  renderBlockSize = 0;
  renderIndex = 0;
  /** Called with the change of the selection that the list has shown. */
  onchange?(added?: Entry[], removed?: Entry[]): void;
  getItemFromTarget?(target: any): any;
  /** Markup around all items, and around each. */
  _markupPrefix?(): string;
  _markupSuffix?(): string;
  _itemPrefix?(): string;
  _itemSuffix?(): string;

  override markupString =
    `<div id="{@id}" tstid="{@tstid}" class="zorvquib-ListBase {@cssClass}" style="{@cssText}" zorvAttach:click,dblclick,mousedown,mouseover,mouseout,contextmenu>` +
    `<div class="{@icnCss}" style="{@icnCssText}"></div></div>`;
  override markupSlots: Record<string, (this: any) => any> = {
    itemsContainerNode: slot(0),
    scrollboxNode: slot(),
  };
  override markupMethods: MarkupMethods = {
    onvisibleChange: Widget.visibleMarkupMethod,
    onheightChange: Widget.heightMarkupMethod,
    onwidthChange: Widget.widthMarkupMethod,
  };

  override init(props?: Props): void {
    super.init(props);
    if (this.autoHide) this.visible = this.items.length > 0;
  }

  /** The items are in place before the widget is painted. */
  override paint(isFirstPaint?: boolean): void {
    const container = this.itemsContainerNode;
    if (container) {
      const count = this.countToRender();
      if (count) container.innerHTML = this.itemsMarkup(0, count - 1);
      this.addSlots({ itemsNode: container.firstElementChild });
    }
    super.paint(isFirstPaint);
  }

  override addItems(items: any): void {
    const from = this.items.length;
    super.addItems(items);
    if (this.autoHide) this.set("visible", this.items.length > 0);
    if (this.itemsContainerNode && this.items.length > from) this.appendItems(from);
  }

  /** The setter of `items`: another list begins without a selection. */
  _set_items(_name: string, items: any[] | null): boolean {
    if (this.autoHide) this.set("visible", !!items?.length);
    if (items === this.items) return false;
    this.items = items ?? [];
    this.renderIndex = 0;
    if (!this.hasRendered) this.clearSelect();
    else {
      this.renderInPlace(() => {
        this.unrender(true);
        this.clearSelect();
      });
    }
    return true;
  }

  /** The selection has changed, and the item nodes show it. */
  onselectionChange(_event: SelectionEvent): boolean | void {}
  /** `clearSelect` was called, whether or not anything was selected. */
  onclearSelection?(event: ObjEvent): void;

  _onselectionChange({ added, removed }: SelectionEvent): void {
    if (!this.itemRenderer) return;
    this.showSelection({ added, removed });
    this.onchange?.(added, removed);
  }

  override _onselectionUndone(undoing: SelectionChange): void {
    this.showSelection(undoing);
  }

  /** True keeps the event from the elements above. */
  onItemContextMenu(_item: any, _event: DomEvent): boolean | void {}

  /** The browser's own menu never shows. */
  _oncontextmenu(event: DomEvent): void {
    event.preventDefault();
    const item = this.getItemFromTarget?.(event.getTarget());
    if (item && this.onItemContextMenu(item, event) === true) event.cancel();
  }

  /** The markup of a range of items, in pieces. */
  _buildItemsMarkup(from: number, to: number, prefix = "", suffix = "", itemPrefix = "", itemSuffix = ""): string[] {
    const pieces = [prefix];
    const { items, itemRenderer } = this;
    if (itemRenderer?.render) {
      const last = Math.min(to, items.length - 1);
      for (let index = from; index <= last; index++) {
        pieces.push(itemPrefix, itemRenderer.render(items[index], index, this), itemSuffix);
      }
    }
    pieces.push(suffix);
    return pieces;
  }

  /** The node at a position among the item nodes. */
  _getItemNode(position: number): HTMLElement | null {
    return (this.itemsContainerNode?.children[position] as HTMLElement | undefined) ?? null;
  }

  /** The markup of a range of items with all that the list puts around them. */
  itemsMarkup(from: number, to: number): string {
    const around = [this._markupPrefix?.(), this._markupSuffix?.(), this._itemPrefix?.(), this._itemSuffix?.()];
    return this._buildItemsMarkup(from, to, ...around).join("");
  }

  /** Brings the items from that index on into the page, after those that are there. */
  appendItems(from: number): void {
    const markup = this._buildItemsMarkup(from, this.countToRender() - 1).join("");
    this.itemsContainerNode!.insertAdjacentHTML("beforeend", markup);
  }

  /** Brings the items up to that index into the page. Answers whether there are new ones. */
  renderTo(index: number): boolean {
    const from = this.countToRender();
    if (!this.itemsContainerNode || index < from || from >= this.items.length) return false;
    this.renderIndex = Math.floor(Math.min(index, this.items.length - 1) / this.renderBlockSize);
    this.appendItems(from);
    return true;
  }

  /** How many items the next rendering brings. */
  countToRender(): number {
    const count = this.items.length;
    return this.renderOnScroll ? Math.min((this.renderIndex + 1) * this.renderBlockSize, count) : count;
  }

  private showSelection({ added, removed }: SelectionChange): void {
    const { select, unselect } = this.itemRenderer ?? {};
    if (unselect) this.showOn(removed, unselect);
    if (select) this.showOn(added, select);
  }

  private showOn(entries: Entry[] | undefined, show: ShowSelection): void {
    for (const entry of entries ?? []) {
      const index = indexOf(entry);
      // The first item's node is always the first.
      const position = typeof entry === "number" || !index ? index : entry.positions;
      const node = this._getItemNode(position);
      if (node) show.call(this.itemRenderer, node, this.items[index], position, this);
    }
  }
}
