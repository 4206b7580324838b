/** A popup with one content area, for widgets that open next to a control. */

import { mix, scriptClass } from "../../core/classes";
import type { DomEvent, MarkupMethods } from "../_HasMarkup";
import { Container } from "../Container";
import { slot } from "../slot";
import { Widget } from "../Widget";
import { _CanAutoClose } from "./_CanAutoClose";
import { _IsPopup } from "./_IsPopup";

@scriptClass("zorvquib.ui.PopupWidget")
export class PopupWidget extends mix(Container, _IsPopup, _CanAutoClose) {
  override autoCloses = true;
  override locksHover = true;
  override closeOnClick = true;
  override visible = true;
  override markupString =
    `<div id="{@id}" class="zorvquib-ui-PopupWidget {@cssClass}" style="{@cssText}" zorvAttach:mouseover,mouseout,click>` +
    `<div class="pw-content"></div></div>`;
  override markupSlots = {
    containerNode: slot(0),
  };
  override markupMethods: MarkupMethods = { onvisibleChange: Widget.visibleMarkupMethod };

  /** What is clicked in here is no click on the control around it. */
  _onclick(event: DomEvent): void {
    event.cancel();
  }

  /** In a touch app a click arrives as the end of a touch. */
  _ontouchend(event: DomEvent): void {
    // Outside its host the touch may go on: what scrolls in here waits for the end at the window.
    if (!this.hostProxy) this.runHandlers("click", event);
  }
}
