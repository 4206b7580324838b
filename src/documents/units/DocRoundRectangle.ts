/** A rectangle with round corners for browsers that draw none: strips above and below its body get narrower. */

import { mix, scriptClass } from "../../core/classes";
import type { MarkupMethods } from "../../widgets/_HasMarkup";
import { css } from "../../widgets/css";
import { _Formattable, type FormatHandler } from "../../widgets/mixins/_Formattable";
import { slot } from "../../widgets/slot";
import { Widget } from "../../widgets/Widget";
import { pixelsOf } from "../_ContainsDocObjects";
import { _FollowsData } from "./_FollowsData";

/** Pixels that the strips of both ends take, and those of the upper end. */
const [BOTH_ENDS, UPPER_END] = [8, 4];
const TOP_TO_BOTTOM = 0;

const strip = (height: number, corners: string) =>
  `<div class="zorvquib-DocRoundRectangle-l${height}" style="{@${corners}CssText}{@${corners}CssGradText}"></div>`;
const strips = (heights: number[], corners: string) => heights.map((height) => strip(height, corners)).join("");

@scriptClass("zorvquib.DocRoundRectangle")
export class DocRoundRectangle extends mix(Widget, _Formattable, _FollowsData) {
  rectNode?: HTMLElement;
  domNodeCssText?: string;
  rectNodeCssText?: string;
  bCornersCssText?: string;
  tCornersCssGradText = "";
  rectNodeGradCssText = "";
  bCornersCssGradText = "";
  override formatHandlers: Record<string, FormatHandler> = {
    domNode: ["top", "left", "width", "z-index", "fx"],
    rectNode: ["height", "background-color"],
    tCorners: ["background-color"],
    bCorners: ["background-color"],
  };
  override markupString =
    `<div id="{@id}" k="{@k}" class="zorvquib-DocRoundRectangle" title="{@tooltip}" style="{@domNodeCssText}">` +
    `${strips([1, 2, 3], "tCorners")}<div style="{@rectNodeCssText}{@rectNodeGradCssText}"></div>` +
    `${strips([3, 2, 1], "bCorners")}</div>`;
  override markupSlots = {
    rectNode: slot(3),
  };
  override markupMethods: MarkupMethods = {
    onvisibleChange: Widget.visibleMarkupMethod,
  };

  override preBuildRendering(): boolean | void {
    if (super.preBuildRendering() === false) return false;
    const { topc: topOnly } = this.defn ?? {};
    const { height = "", fx } = this.getFormats() ?? {};
    this.tCornersCssGradText = this.rectNodeGradCssText = this.bCornersCssGradText = "";
    // Style texts that another widget of the unit has made come without it.
    if (fx?.gd) this.formatGradient(fx.gd);
    const whole = height === "100%" ? this.parent?.domNode?.clientHeight : pixelsOf(height);
    const body = Math.max((whole || 0) - (topOnly ? UPPER_END : BOTH_ENDS), 0);
    // The last declaration holds.
    this.rectNodeCssText = `${this.rectNodeCssText ?? ""}height:${body}px;`;
    if (topOnly) this.bCornersCssText = `${this.bCornersCssText ?? ""}display:none;`;
    return true;
  }

  override formatGradient({ t: type, sc: start, ec: end }: { t: number; sc: string; ec: string }): void {
    const gradient = css.buildGradient(type, start, end);
    if (!gradient) return;
    const text = `${gradient.n}:${gradient.v};`;
    const isVertical = Number(type) === TOP_TO_BOTTOM;
    this.rectNodeGradCssText = text;
    this.tCornersCssGradText = isVertical ? `background-color:${start};` : text;
    this.bCornersCssGradText = isVertical ? `background-color:${end};` : text;
  }
}
