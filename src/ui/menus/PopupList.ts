/** A scrolling list in a popup, for controls that offer a choice. */

import { mix, scriptClass } from "../../core/classes";
import { _CanAutoClose } from "../../widgets/popup/_CanAutoClose";
import { _IsPopup } from "../../widgets/popup/_IsPopup";
import { slot } from "../../widgets/slot";
import { _HasListTooltip } from "../lists/_HasListTooltip";
import { ScrollableList } from "../lists/ScrollableList";

@scriptClass("zorvquib.ui.PopupList")
export class PopupList extends mix(ScrollableList, _IsPopup, _CanAutoClose, _HasListTooltip) {
  override autoCloses = true;
  override locksHover = true;
  override closeOnClick = true;
  /** Holds a list without a parent; the page's body by default. */
  parentDomNode: HTMLElement | null = null;
  override markupString =
    `<div id="{@id}" class="zorvquib-PopupList {@cssClass}" style="{@cssText}" zorvAttach:click,dblclick,mouseover,mouseout,contextmenu>` +
    `<div class="zorvquib-popupList-scrollBar"><div class="{@icnCss}" style="{@icnCssText}"></div></div></div>`;
  override markupSlots: Record<string, (this: any) => any> = {
    itemsContainerNode: slot(0, 0),
    scrollboxNode: slot(0),
  };

  override postBuildRendering(): boolean | void {
    const result = super.postBuildRendering();
    if (!this.parent) {
      this.parentDomNode ??= document.body;
      this.parentDomNode.append(this.domNode!);
    }
    return result;
  }

  override setupScrollNodes(): void {
    this.scrollNode = (this as any).scrollboxNode;
  }

  _onOpen(): void {
    this.updateScrollbars();
  }

  closePopup(): void {
    if (this.opener) this.close();
    else this.set("visible", false);
  }
}
