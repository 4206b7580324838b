/** A row of tabs with the selected one in the middle, which can follow a swipe. */
import { mix, scriptClass } from "../../core/classes";
import { _IsTouchList } from "../../ui/lists/_IsTouchList";
import { indexOf, type SelectionEvent } from "../../ui/lists/_ListSelections";
import { ListBase } from "../../ui/lists/ListBase";
import { css } from "../../widgets/css";
import { _TouchGestures } from "../../widgets/touch/_TouchGestures";

/** The tabs jump instead of gliding. */
const FIXED = "fixed";

@scriptClass("zorvquib.android.ui.ScrollableTabs")
export class ScrollableTabs extends mix(ListBase, _TouchGestures, _IsTouchList) {
  override cssClass = "zorvquib-ScrollableTabs";
  /** The tabs' widths in pixels. */
  _itemSizeMap: number[] = [];

  /** The user has chosen a tab. */
  tabSelected(_item: any): void {}

  /** New items come with a new rendering. */
  override afterRender(): void {
    super.afterRender();
    if (!this.items.length) {
      this.set("visible", false);
      return;
    }
    css.addClass(this.domNode, FIXED);
    this.measureTabs();
    this.placeTabs();
    this.later(() => css.removeClass(this.domNode, FIXED));
  }

  override _onselectionChange(event: SelectionEvent): void {
    super._onselectionChange(event);
    const chosen = event.added?.[0];
    if (chosen !== undefined) this.tabSelected(this.items[indexOf(chosen)]);
  }

  setCurrentTab(index: number): void {
    this.clearSelect();
    this.singleSelect(index, true);
    const node = this._getItemNode(index);
    if (node) this.itemRenderer?.select?.(node, this.items[index], index, this);
    this.placeTabs();
  }

  enterScroll(): void {
    css.addClass(this.domNode, FIXED);
  }

  /** Follows a finger that has moved that many pixels, at half its speed. */
  scroll(dx: number): void {
    this.placeTabs(dx);
  }

  exitScroll(index: number): void {
    css.removeClass(this.domNode, FIXED);
    this.setCurrentTab(index);
  }

  private measureTabs(): void {
    this._itemSizeMap = this.items.map((_, index) => this._getItemNode(index)?.offsetWidth ?? 0);
  }

  /** The neighbours of the selected tab lie at the strip's ends, all others beyond them. */
  private placeTabs(dx = 0): void {
    const { domNode, _itemSizeMap: widths } = this;
    if (!domNode) return;
    const selected = Math.max(this.selectedIndex, 0);
    const whole = domNode.clientWidth;
    widths.forEach((width, index) => {
      const node = this._getItemNode(index);
      if (!node) return;
      let left = index < selected ? -whole / 2 : whole * 1.5;
      if (index === selected) left = (whole - width) / 2;
      else if (index === selected - 1) left = 0;
      else if (index === selected + 1) left = whole - width;
      node.style.left = `${left + dx / 2}px`;
    });
  }
}
