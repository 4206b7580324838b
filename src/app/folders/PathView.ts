/** The way from the first folder to the one on show. A bar that is too narrow for it can be held to see all of it. */
import { mix, scriptClass } from "../../core/classes";
import type { Subscription } from "../../core/publisher";
import { page } from "../../host/page";
import { _IsTouchList } from "../../ui/lists/_IsTouchList";
import { indexOf, type SelectionEvent } from "../../ui/lists/_ListSelections";
import { ListBase } from "../../ui/lists/ListBase";
import { css } from "../../widgets/css";
import { _HasTouchScroller, type ScrollerConfig } from "../../widgets/touch/_HasTouchScroller";
import { _TouchGestures } from "../../widgets/touch/_TouchGestures";
import { type TouchesBeginEvent, touchManager } from "../../widgets/touch/touchManager";

/** Milliseconds in which it scrolls to its end, and that it waits for its new width before. */
const SCROLL_TIME = 200;

@scriptClass("zorvquib.android.ui.PathView")
export class PathView extends mix(ListBase, _TouchGestures, _IsTouchList, _HasTouchScroller) {
  override scrollerConfig: ScrollerConfig = { bounces: false, showScrollbars: false };
  override selectionPolicy: string | null = "reselect";
  _expanded = false;
  /** The width to go back to. */
  _collapsedWidth?: string;
  _touches?: Subscription;

  override unrender(keepDom?: boolean): void {
    this._touches?.clear();
    this._touches = undefined;
    super.unrender(keepDom);
  }

  override _set_items(name: string, items: any[] | null): boolean {
    const hasGrown = (items?.length ?? 0) > this.items.length;
    const isChanged = super._set_items(name, items);
    if (this.domNode) this.domNode.style.height = this.items.length ? "" : "0px";
    if (this._expanded) this.collapse();
    else if (hasGrown) this.scrollToEnd();
    return isChanged;
  }

  override updateScrollerConfig(): ScrollerConfig {
    const config = super.updateScrollerConfig();
    const hidden = Math.max(this.getItemsWidth() - (this.domNode?.clientWidth ?? 0), 0);
    config.scrollEl = this.itemsContainerNode ?? undefined;
    config.vScroll = false;
    config.hScroll = hidden > 0;
    config.offset = { x: { start: 0, end: hidden } };
    config.origin ??= { x: 0, y: 0 };
    config.origin.x = Math.min(config.origin.x, hidden);
    return config;
  }

  setDimensions(height?: string, width?: string): boolean {
    if (this._expanded || width === this.width) return false;
    this.set("width", width);
    this.updateScroller();
    this.scrollToEnd();
    return height !== undefined;
  }

  override _onselectionChange(event: SelectionEvent): void {
    super._onselectionChange(event);
    const chosen = event.added?.[0];
    if (chosen !== undefined) this.items[indexOf(chosen)]?.fn?.();
  }

  override touchSelectBegin(): any {
    if (this._expanded) this.collapse();
    else if (this.getItemsWidth() > this.domNode!.clientWidth) this.expand();
    return false;
  }

  private getItemsWidth(): number {
    return this.itemsContainerNode?.scrollWidth ?? 0;
  }

  private scrollToEnd(): void {
    const end = this._scroller?.offset?.x?.end;
    if (end) this._scroller!.scrollTo(end, 0, SCROLL_TIME);
  }

  private expand(): void {
    this._collapsedWidth = this.width;
    this._expanded = true;
    this.resize(`${page.zorvApp.getContentDimensions().w}px`);
    this._touches = touchManager.attachEventListener("touchesBegin", this.id, "collapseForTouch");
  }

  collapseForTouch({ srcId }: TouchesBeginEvent): void {
    if (srcId !== this.id) this.collapse();
  }

  private collapse(): void {
    this._touches?.clear();
    this._touches = undefined;
    this._expanded = false;
    this.resize(this._collapsedWidth);
    this.later(() => this.scrollToEnd(), { after: SCROLL_TIME });
  }

  private resize(width?: string): void {
    css.toggleClass(this.domNode, "expanded", this._expanded);
    this.set("width", width);
    this.updateScroller();
  }
}
