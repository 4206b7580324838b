import { scriptClass } from "../../core/classes";
import type { MarkupMethods } from "../../widgets/_HasMarkup";
import { Container } from "../../widgets/Container";
import { Widget } from "../../widgets/Widget";

/** A page of the editor. */
@scriptClass("zorvquib.VisHeatMapPopupPanel")
export class VisHeatMapPopupPanel extends Container {
  /** On its tab. */
  title = "";
  /** Runs each time the panel is shown. */
  naviAction?(): void;
  override markupString = `<div id="{@id}" class="heatmap-popup-panel" style="{@cssText}"></div>`;
  override markupSlots = {
    containerNode(this: VisHeatMapPopupPanel) {
      return this.domNode;
    },
  };
  override markupMethods: MarkupMethods = {
    onwidthChange: Widget.widthMarkupMethod,
    onheightChange: Widget.heightMarkupMethod,
    onvisibleChange: Widget.visibleMarkupMethod,
  };
}
