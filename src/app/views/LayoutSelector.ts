/** The names of a document's layouts, shown over its pages for a moment. */

import { scriptClass } from "../../core/classes";
import { addMarkupMethods } from "../../widgets/_HasMarkup";
import { afterTransition } from "../../widgets/afterTransition";
import { css } from "../../widgets/css";
import { ScrollableTabs } from "./ScrollableTabs";

/** Milliseconds that it stays. */
const STAY = 2000;
const FADE = "fade";
/** Hidden, it must not lie over the page and catch touches. */
const OFF_SCREEN = "-10000px";

@scriptClass("zorvquib.android.ui.LayoutSelector")
export class LayoutSelector extends ScrollableTabs {
  /** Ends the wait for the selector to have faded. */
  _stopParking?: () => void;

  initiateFade(ms = STAY): void {
    this.later(() => this.set("visible", false), { after: ms, name: FADE });
  }

  /** One layout alone is no choice. */
  showOrHide(isFirstPaint?: boolean): void {
    const node = this.domNode!;
    const isOpen = this.visible && this.items.length > 1;
    this.stopLater(FADE);
    this._stopParking?.();
    this._stopParking = undefined;
    if (isOpen) node.style.marginTop = "0";
    else if (isFirstPaint) node.style.marginTop = OFF_SCREEN;
    css.toggleClass(node, "open", isOpen);
    if (isOpen || isFirstPaint) return;
    this._stopParking = afterTransition(this, node, () => {
      node.style.marginTop = OFF_SCREEN;
    });
  }
}

addMarkupMethods(LayoutSelector, {
  onvisibleChange(this: LayoutSelector, isFirstPaint) {
    this.showOrHide(isFirstPaint);
  },
});
