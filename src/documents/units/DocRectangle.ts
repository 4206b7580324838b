/** A rectangle of a document, with square or round corners. */
import { mix, scriptClass } from "../../core/classes";
import type { MarkupMethods } from "../../widgets/_HasMarkup";
import { css } from "../../widgets/css";
import { setGround } from "../../widgets/ground";
import { _Formattable, type FormatHandler, type Formats, lightnessOf } from "../../widgets/mixins/_Formattable";
import { Widget } from "../../widgets/Widget";
import { _FollowsData } from "./_FollowsData";

const sizeMethod = (name: "height" | "width") =>
  function (this: DocRectangle) {
    const pixels = Number.parseFloat(this[name] ?? "");
    if (pixels) this.domNode!.style[name] = `${pixels}px`;
  };

@scriptClass("zorvquib.DocRectangle")
export class DocRectangle extends mix(Widget, _Formattable, _FollowsData) {
  domNodeCssText?: string;
  override formatHandlers: Record<string, FormatHandler> = { domNode: ["RW", "B", "background-color", "fx"] };
  override markupString =
    `<div id="{@id}" k="{@k}" class="zorvquib-DocRectangle" title="{@tooltip}" style="{@domNodeCssText}"></div>`;
  override markupMethods: MarkupMethods = {
    onvisibleChange: Widget.visibleMarkupMethod,
    onheightChange: sizeMethod("height"),
    onwidthChange: sizeMethod("width"),
  };

  /** Nothing is written on it: only a colour of its own gives it a theme, and with that touches. */
  override followGround(): void {
    setGround(this.domNode, lightnessOf(this.getFormats() ?? {}));
  }

  override preBuildRendering(): boolean | void {
    if (super.preBuildRendering() === false) return false;
    // A size that was measured belongs to the last rendering.
    this.height = this.width = undefined;
    const { r: radius, topc: topOnly } = this.defn ?? {};
    if (radius) this.domNodeCssText = `${this.domNodeCssText ?? ""}${css.buildRoundCorners(radius, topOnly)}`;
    return true;
  }

  /** A share of the container is meant with the border. */
  override postBuildRendering(): boolean | void {
    const result = super.postBuildRendering();
    const formats = this.getFormats() ?? {};
    const points = Number.parseInt(formats["border"] || formats["border-width"], 10) || 0;
    const borders = 2 * (points / 72) * (this.model?.dpi ?? 0);
    const isShare = formats["height"] === "100%" || formats["width"] === "100%";
    if (!borders || !isShare) return result;
    const { clientHeight, clientWidth } = this.domNode!;
    if (formats["height"] === "100%") this.set("height", `${clientHeight - borders}px`);
    if (formats["width"] === "100%") this.set("width", `${clientWidth - borders}px`);
    return result;
  }

  /** A threshold doesn't move the unit in the stack. */
  override getFormats(): Formats | undefined {
    const formats = super.getFormats();
    const own = this.defn?.fmts?.["z-index"];
    if (formats && own !== undefined && formats["z-index"] !== own) formats["z-index"] = own;
    return formats;
  }
}
