/** A thin line between tools or parts of an editor. */
import { scriptClass } from "../../core/classes";
import type { MarkupMethods } from "../../widgets/_HasMarkup";
import { Widget } from "../../widgets/Widget";

@scriptClass("zorvquib.ToolSeparator")
export class ToolSeparator extends Widget {
  override markupString = `<div id="{@id}" class="zorvquib-ToolSeparator {@cssClass}" style="{@cssText}"></div>`;
  override markupMethods: MarkupMethods = { onvisibleChange: Widget.visibleMarkupMethod };
}
