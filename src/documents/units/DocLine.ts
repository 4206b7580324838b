/** A line of a document: the upper or the left border of an empty box. */
import { mix, scriptClass } from "../../core/classes";
import { plainPixel } from "../../core/density";
import type { MarkupMethods } from "../../widgets/_HasMarkup";
import { _Formattable, type FormatHandler, type Formats } from "../../widgets/mixins/_Formattable";
import { Widget } from "../../widgets/Widget";
import { _FollowsData } from "./_FollowsData";

@scriptClass("zorvquib.DocLine")
export class DocLine extends mix(Widget, _Formattable, _FollowsData) {
  domNodeCssText?: string;
  override formatHandlers: Record<string, FormatHandler> = { domNode: ["RW", "border-top", "border-left", "fx"] };
  override markupString =
    `<div id="{@id}" k="{@k}" class="zorvquib-DocLine" title="{@tooltip}" style="{@domNodeCssText}"></div>`;
  override markupMethods: MarkupMethods = {
    onvisibleChange: Widget.visibleMarkupMethod,
  };

  override getFormats(): Formats | undefined {
    const formats = super.getFormats();
    if (formats && Number.parseFloat(formats["height"]) === 0) formats["height"] = `${plainPixel()}px`;
    return formats;
  }
}
