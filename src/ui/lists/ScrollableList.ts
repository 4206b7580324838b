/** A list for the mouse with scroll bars of its own. A long one may render its items while it is scrolled. */

import { mix, scriptClass } from "../../core/classes";
import { slot } from "../../widgets/slot";
import { _HasScroller } from "../../widgets/touch/_HasScroller";
import { WebList } from "./WebList";

@scriptClass("zorvquib.ui.ScrollableList")
export class ScrollableList extends mix(WebList, _HasScroller) {
  override renderBlockSize = 150;
  override markupString =
    `<div id="{@id}" tstid="{@tstid}" class="zorvquib-ListBase {@cssClass}" style="{@cssText}" zorvAttach:click,dblclick,mousedown,mouseover,mouseout,contextmenu>` +
    `<div class="list-content"><div class="items-container {@icnCss}" style="{@icnCssText}"></div></div></div>`;
  override markupSlots: Record<string, (this: any) => any> = {
    itemsContainerNode: slot(0, 0),
    scrollboxNode: slot(0),
    scrollNode: slot(0),
  };

  _onScrollEnd(): void {
    if (this.renderOnScroll && this.doScroll()) this.updateScrollbars();
  }

  /** Adds the next block of items when the end of the last one comes near. Answers whether there is a new one. */
  doScroll(): boolean {
    const { scrollNode } = this;
    const next = this.countToRender();
    if (next >= this.items.length || !scrollNode) return false;
    const box = scrollNode.clientHeight === scrollNode.scrollHeight ? this.domNode! : scrollNode;
    // A fling is not to end there.
    const isNear = box.scrollTop + 3 * box.clientHeight > box.scrollHeight;
    return isNear && this.renderTo(next);
  }
}
