/** Widgets that scroll by themselves where the style sheet limits their height. A menu editor tells it when it opens. */

import { mix, scriptClass } from "../../core/classes";
import type { MarkupMethods } from "../../widgets/_HasMarkup";
import { Container } from "../../widgets/Container";
import { slot } from "../../widgets/slot";
import { _HasScroller } from "../../widgets/touch/_HasScroller";
import { Widget } from "../../widgets/Widget";

@scriptClass("zorvquib.ui.ScrollableContainer")
export class ScrollableContainer extends mix(Container, _HasScroller) {
  override markupString =
    `<div id="{@id}" class="zorvquib-ui-ScrollableContainer {@cssClass}" style="{@cssText}">` +
    `<div class="scroll-container"></div></div>`;
  override markupSlots = {
    containerNode: slot(0),
  };
  override markupMethods: MarkupMethods = {
    onvisibleChange: Widget.visibleMarkupMethod,
    onheightChange: Widget.heightMarkupMethod,
    onwidthChange: Widget.widthMarkupMethod,
  };

  override setupScrollNodes(): void {
    this.scrollNode = this.containerNode;
  }

  _onOpen(): void {
    this.updateScrollbars();
  }
}
