/** A touch list: a swipe scrolls it, a tap or a long press selects an item. */

import { mix, type Props, scriptClass } from "../../core/classes";
import { plainPixel } from "../../core/density";
import { page } from "../../host/page";
import { css } from "../../widgets/css";
import { _HasTouchScroller, type ScrollerConfig } from "../../widgets/touch/_HasTouchScroller";
import { _TouchGestures, type Touch } from "../../widgets/touch/_TouchGestures";
import type { TouchScroller } from "../../widgets/touch/TouchScroller";
import { _IsTouchList } from "./_IsTouchList";
import { ListBase } from "./ListBase";

/** Pixels that a held finger may tremble. */
const STILL = 10 * plainPixel();

@scriptClass("zorvquib.android.SimpleList")
export class SimpleList extends mix(ListBase, _IsTouchList, _TouchGestures, _HasTouchScroller) {
  /** `offsetIdx` names the item that the next rendering scrolls to. */
  override scrollerConfig: ScrollerConfig = { bounces: false, showScrollbars: false };
  /** A long list brings the items that come into view. */
  override renderOnScroll = true;
  override renderBlockSize = 50;
  /** A held finger shows at once which item it will select. */
  highlightOnSelect = false;
  /** All rows are equally high, so that only the first rendering has to measure them. */
  hasEvenRows = false;
  /** Pixels; -1 until it is measured. */
  rowHeight = -1;
  itemsFloat = false;
  /** In a dialog: it gives the list its height once it knows how much the items want. */
  isElastic?: boolean;
  /** The index of the item under a held finger, -1 when the finger has left it. */
  _heldIndex = -1;
  /** A second finger came down beside the first one. */
  _isPinched = false;

  override init(props?: Props): void {
    super.init(props);
    if (page.zorvApp?.isTouchApp?.() === false) css.addWidgetCssClass(this, "hosted");
  }

  override buildRendering(): boolean {
    const result = super.buildRendering();
    if (this.itemsFloat) this.endFloat();
    return result;
  }

  override touchBegin(touch: Touch): any {
    this._isPinched = false;
    return super.touchBegin(touch);
  }

  override touchCancel(): void {
    this._isPinched = true;
  }

  /** Each of two fingers would choose an item. */
  override touchTapBefore(): boolean {
    return !this._isPinched;
  }

  /** Renders an item again, and those that depend on it. Answers the new node. */
  updateItem(index: number, done = new Set<number>()): HTMLElement | null {
    done.add(index);
    // It comes as it is by then.
    if (index >= this.countToRender()) return null;
    const item = this.items[index];
    const old = this._getItemNode(index);
    old?.insertAdjacentHTML("beforebegin", this._buildItemsMarkup(index, index).join(""));
    old?.remove();
    for (const { _renderIdx } of item?.dependents ?? []) if (!done.has(_renderIdx)) this.updateItem(_renderIdx, done);
    return this._getItemNode(index);
  }

  /** For the layout around the list. Answers whether the size is new. */
  setDimensions(height?: string, width?: string): boolean {
    if (height === this.height && width === this.width) return false;
    this.height = height;
    this.width = width;
    if (this.domNode) {
      Object.assign(this.domNode.style, { height, width });
      this.updateScroller();
    }
    return true;
  }

  override appendItems(from: number): void {
    super.appendItems(from);
    if (this.itemsFloat) this.endFloat();
  }

  // Scrolling

  override initScroller(scroller: TouchScroller): void {
    super.initScroller(scroller);
    scroller.attachEventListener("scrollMoved", this.id, ({ y }) => {
      if (this.renderInView(y)) this.updateScroller(true);
    });
  }

  private get viewHeight(): number {
    const height = Number.parseInt(this.height ?? "", 10);
    return Number.isNaN(height) ? (this.domNode?.clientHeight ?? 0) : height;
  }

  /** Until its dialog has given it one. */
  private get awaitsHeight(): boolean {
    return !!this.isElastic && !this.height;
  }

  /**
   * Brings the items that a scroll position shows, and the next screen, into the page. A list that doesn't scroll is as high
   * as its items, and gets all. Answers whether there are new ones.
   */
  private renderInView(y = 0): boolean {
    const count = this.countToRender();
    if (count >= this.items.length || this.awaitsHeight) return false;
    const height = this.itemsContainerNode?.offsetHeight;
    const bottom = y + 2 * this.viewHeight;
    if (!height || height >= bottom) return false;
    this.renderTo(Math.ceil((count * bottom) / height));
    this.renderInView(y);
    return true;
  }

  override updateScrollerConfig(): ScrollerConfig {
    const config = super.updateScrollerConfig();
    config.scrollEl = this.itemsContainerNode ?? undefined;
    config.hScroll = false;
    config.origin ??= { x: 0, y: 0 };
    if (!this.awaitsHeight) {
      if (config.offsetIdx > 0) config.origin.y = this.getItemOffset(config.offsetIdx);
      delete config.offsetIdx;
    }
    this.renderInView(config.origin.y);
    const hidden = this.getItemsContainerHeight() - this.viewHeight;
    config.vScroll = hidden > 0 && !config.noVScroll;
    config.offset = config.vScroll ? { y: { start: 0, end: hidden } } : undefined;
    return config;
  }

  /** How far the item lies below the top of the list's content. */
  getItemOffset(index: number): number {
    this.renderTo(index);
    const node = this._getItemNode(index);
    if (!node) return 0;
    const container = this.itemsContainerNode!;
    const top = node.offsetTop - (node.offsetParent === container ? 0 : container.offsetTop);
    return Math.max(top - Number.parseFloat(getComputedStyle(node).marginTop), 0);
  }

  /** The index of the item at the top of the view. */
  getOffsetIndex(): number {
    const y = this.scrollerConfig.origin?.y ?? 0;
    if (!y) return 0;
    if (this.hasEvenRows && this.rowHeight > 0) return Math.round(y / this.rowHeight);
    let first = 0;
    let last = this.countToRender() - 1;
    while (first <= last) {
      const middle = (first + last) >> 1;
      const { offsetHeight: height = 0 } = this._getItemNode(middle) ?? {};
      const top = this.getItemOffset(middle);
      if (y < top - height) last = middle - 1;
      else if (y > top + 2 * height) first = middle + 1;
      else return middle;
    }
    return 0;
  }

  /** `duration` in milliseconds. */
  scrollToItem(index: number, duration = 0): void {
    this._scroller?.scrollTo(0, this.getItemOffset(index), duration);
  }

  /** Scrolls as far as it takes to see the whole item. */
  showItem(index: number): void {
    const scroller = this._scroller;
    if (!scroller?.canScroll()) return;
    this.renderTo(index);
    const item = this._getItemNode(index)?.getBoundingClientRect();
    const view = this.domNode!.getBoundingClientRect();
    if (!item) return;
    const { x, y } = this.getScrollPos();
    const right = Math.min(Math.max(item.right - view.right, 0), item.left - view.left);
    const down = Math.max(item.bottom - view.bottom, 0) + Math.min(item.top - view.top, 0);
    if (right || down) scroller.scrollTo(x + right, y + down);
  }

  getItemsContainerHeight(): number {
    if (this.hasEvenRows && this.rowHeight > 0) return this.rowHeight * this.items.length;
    const height = this.itemsContainerNode?.offsetHeight ?? 0;
    // The mean of the rows that are there, since a row's own height may be a fraction. Nothing is measured while the list is hidden.
    const mean = height / (this.countToRender() || 1);
    this.rowHeight = this.hasEvenRows && height ? mean : -1;
    return mean * this.items.length;
  }

  // A held finger

  override touchSelectBegin(touch: Touch): any {
    this._heldIndex = this.getItemIdxTouch(touch);
    if (this.highlightOnSelect) this.highlight(true);
    return super.touchSelectBegin(touch);
  }

  override touchSelectMove(touch: Touch): any {
    const { x, y } = touch.delta;
    if (Math.hypot(x, y) > STILL) this.dropHeld();
    return super.touchSelectMove(touch);
  }

  override touchSelectEnd(touch: Touch): any {
    if (this._heldIndex > -1 && !touch.isTakenAway) return super.touchSelectEnd(touch);
    this.dropHeld();
    if (this.useSelectScroll) this.touchSwipeEnd(touch);
  }

  private dropHeld(): void {
    if (this.highlightOnSelect) this.highlight(false);
    this._heldIndex = -1;
  }

  /** Shows the held item as if it were selected. One that is selected stays as it looks. */
  private highlight(isOn: boolean): void {
    const index = this._heldIndex;
    const node = index > -1 && !this.selectedIndices[index] && this._getItemNode(index);
    if (node) this.itemRenderer?.[isOn ? "select" : "unselect"]?.(node, this.items[index], index, this);
  }

  private endFloat(): void {
    const container = this.itemsContainerNode!;
    const end = container.querySelector(":scope > .clear-me") ?? document.createElement("div");
    end.className = "clear-me";
    container.append(end);
  }
}
