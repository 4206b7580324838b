/** A list that opens below a bar and closes with the next touch beside it. */
import { mix, type Props, scriptClass } from "../../core/classes";
import type { Subscription } from "../../core/publisher";
import { page } from "../../host/page";
import { _IsTouchList } from "../../ui/lists/_IsTouchList";
import { ListBase } from "../../ui/lists/ListBase";
import { addMarkupMethods } from "../../widgets/_HasMarkup";
import { css } from "../../widgets/css";
import { dom } from "../../widgets/dom";
import { _TouchGestures } from "../../widgets/touch/_TouchGestures";
import { type TouchesBeginEvent, touchManager } from "../../widgets/touch/touchManager";

/** The most of the screen's width that a menu takes. */
const SHARE = 0.98;

@scriptClass("zorvquib.android.ui.Menu")
export class Menu extends mix(ListBase, _TouchGestures, _IsTouchList) {
  /** It grows to the right edge of the screen at most. */
  setMaxWidth = false;
  _touches?: Subscription;
  /** What the parent was told last. */
  _wasVisible = false;

  override init(props?: Props): void {
    super.init(props);
    css.addWidgetCssClass(this, "zorvquib-ActionMenu");
  }

  override unrender(keepDom?: boolean): void {
    if (this.hasRendered) this.leave();
    super.unrender(keepDom);
  }

  override getItemDisplayName(item: any): any {
    return item.n || item.ttl || "";
  }

  showOrHide(isFirstPaint?: boolean): void {
    const { parent, visible } = this;
    const node = this.domNode!;
    node.style.display = visible ? this.cssDisplay : "none";
    if (isFirstPaint && !visible) return;
    if (visible !== this._wasVisible) {
      this._wasVisible = visible;
      parent?.propogateMenuVisibleChange?.(visible);
    }
    if (!visible) {
      this.leave();
      return;
    }
    if (this.setMaxWidth) {
      const width = Math.round(page.zorvApp.getScreenDimensions().w * SHARE);
      node.style.maxWidth = `${width - dom.position(node).x}px`;
    }
    this._touches ??= touchManager.attachEventListener("touchesBegin", this.id, "closeForTouch");
    page.zorvApp.setMenuStatus(this.id, true);
  }

  /** The touch only closes the menu. */
  closeForTouch(event: TouchesBeginEvent): void {
    if (event.srcId === this.id) return;
    event.ignore = true;
    this.set("visible", false);
  }

  private leave(): void {
    this._touches?.clear();
    this._touches = undefined;
    this.clearSelect();
    page.zorvApp.setMenuStatus(this.id, false);
  }
}

addMarkupMethods(Menu, {
  onvisibleChange(this: Menu, isFirstPaint) {
    this.showOrHide(isFirstPaint);
  },
});
