/** Frames a web page inside a document. */

import { mix, scriptClass } from "../../core/classes";
import { isScript } from "../../core/util/url";
import { page } from "../../host/page";
import type { MarkupMethods } from "../../widgets/_HasMarkup";
import { _Formattable, type FormatHandler } from "../../widgets/mixins/_Formattable";
import { Widget } from "../../widgets/Widget";
import { _FollowsData } from "./_FollowsData";

@scriptClass("zorvquib.DocHTMLContainer")
export class DocHTMLContainer extends mix(Widget, _Formattable, _FollowsData) {
  /** The page's address. */
  v = "";
  scrolling: "auto" | "no" = "auto";
  domNodeCssText?: string;
  override formatHandlers: Record<string, FormatHandler> = {
    domNode: ["RW", "B", "F", "background-color", "text-align", "white-space", "fx"],
  };
  override markupString =
    `<iframe id="{@id}" k="{@k}" class="zorvquib-DocHTMLContainer" title="{@tooltip}" style="{@domNodeCssText}"` +
    ` src="{@en@v}" scrolling="{@scrolling}"></iframe>`;
  override markupMethods: MarkupMethods = {
    onvisibleChange: Widget.visibleMarkupMethod,
  };

  override update(node?: any): boolean {
    this.v = node?.data?.v ?? "";
    if (page.zorvApp?.isTouchApp?.()) this.scrolling = "no";
    return super.update(node);
  }

  override preBuildRendering(): boolean | void {
    if (isScript(this.v)) this.v = "";
    return super.preBuildRendering();
  }
}
