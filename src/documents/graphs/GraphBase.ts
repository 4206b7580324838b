/** A graph that the server has drawn: a picture with a map of its areas, or the text that stands in its place. */

import { scriptClass } from "../../core/classes";
import type { MarkupMethods } from "../../widgets/_HasMarkup";
import type { Point } from "../../widgets/dom";
import { BLANK } from "../../widgets/Image";
import { slot } from "../../widgets/slot";
import { Widget } from "../../widgets/Widget";
import { hideTooltips } from "./_MobileGraphAreaHelper";
import { AREA_MARKUP, areaShapeName, buildAreas, cornerOf, type GraphArea, tooltipMarkup } from "./areas";
import { tipSize } from "./zoomFactor";

/** Makes the maps' names unlike. */
let mapCount = 0;

/** `hooks` are the events that the graph hears. */
export const graphMarkup = (hooks = ""): string =>
  `<div id="{@id}" class="{@cssClassPrefix} {@cssClass}" title="{@tooltip}" style="{@cssText}{@domNodeCssText}"${hooks}>` +
  `<div class="{@cssClassPrefix}-txt"></div>` +
  `<img {@att} src="${BLANK}" alt="" class="{@cssClassPrefix} {@cssImageClass}" hidefocus="true">` +
  `{@map}</div>`;

@scriptClass("zorvquib.GraphBase")
export class GraphBase extends Widget {
  /** The class of the tooltips beside the finger, and of the canvas that marks their points. */
  static tooltipCLS = "zorvquib-mobileGraph-Tooltip-content";
  static canvasCLS = "mobile-graph-highlight-canvas";
  static hideTooltips = hideTooltips;

  cssClassPrefix = "zorvquib-GraphBase";
  cssImageClass = "";
  domNodeCssText = "";
  /** Binds the picture to its map. */
  att = "";
  /** The map's markup, when it is built before the first rendering. */
  map = "";
  /** The area whose tooltip is ready. */
  cAreaIdx = -1;
  override useRichTooltip = true;
  as?: GraphArea[];
  /** The text in place of the picture, which may be empty. */
  eg?: string | null;
  /** For areas without one of their own. */
  defaultTooltip?: string;
  areaMarkup = AREA_MARKUP;
  model?: any;
  controller?: any;
  textNode!: HTMLElement;
  imgNode!: HTMLImageElement;
  mapNode?: HTMLElement | null;

  override markupString = graphMarkup();
  override markupSlots: Record<string, (this: any) => any> = {
    textNode: slot(0),
    imgNode: slot(1),
    mapNode: slot(2),
  };
  override markupMethods: MarkupMethods = {
    onvisibleChange: Widget.visibleMarkupMethod,
  };

  /** Its size and place, in pixels or as the document's formats say. */
  getFormats(): { height?: any; width?: any; [name: string]: any } | undefined {
    this.throwAbstractMethodError("getFormats");
  }

  /** Puts the picture or the drawing in its place. */
  retrieveGraphSrc(_height: any, _width: any): void {
    this.throwAbstractMethodError("retrieveGraphSrc");
  }

  setModel(model: any): void {
    this.model = model;
  }

  override preBuildRendering(): boolean | void {
    const map = this.buildMap();
    this.att = map ? `usemap="#${map.id}"` : "";
    this.map = map?.outerHTML ?? "";
    return super.preBuildRendering();
  }

  override postBuildRendering(): boolean | void {
    this.showGraph();
    return super.postBuildRendering();
  }

  /** Answers whether the graph shows its new data without being rendered anew. */
  override redraw(): boolean {
    if (!this.hasRendered) return false;
    this.showGraph();
    const { height, width } = this.getFormats() ?? {};
    if (height && width) this.refreshMap();
    return true;
  }

  refreshMap(): void {
    const map = this.buildMap();
    if (!map) return;
    if (this.mapNode) {
      this.mapNode.replaceChildren(...map.children);
      return;
    }
    this.imgNode.setAttribute("usemap", `#${map.id}`);
    this.mapNode = this.domNode!.appendChild(map);
  }

  getAreaShapeName(code: number | string): string {
    return areaShapeName(code);
  }

  /** Makes the tooltip of the area under the pointer, which an open tooltip follows. */
  updatingTooltipHelper(area: Element, pointer: Point): void {
    const index = Number(area.getAttribute("aid"));
    if (index === this.cAreaIdx) return;
    this.cAreaIdx = index;
    const { x, y } = cornerOf(area.getAttribute("coords"), pointer);
    this.set("richTooltip", null);
    this.set("richTooltip", {
      refNode: this.domNode,
      posType: "BL",
      left: x,
      top: y,
      content: tooltipMarkup(area.getAttribute("ttl") || this.defaultTooltip || ""),
      contentNodeCssClass: "gp-tooltip",
      contentNodeCssText: `font-size:${tipSize(this.model)};`,
    });
  }

  private buildMap(): HTMLMapElement | undefined {
    if (!this.as?.length) return undefined;
    const name = `${this.id}_map${mapCount++}`;
    const map = Object.assign(document.createElement("map"), { id: name, name });
    map.append(...buildAreas(this.as, this.id, this.areaMarkup));
    return map;
  }

  private showGraph(): void {
    const { eg, textNode, imgNode } = this;
    const isError = eg != null;
    textNode.style.display = isError ? "block" : "none";
    imgNode.style.display = isError ? "none" : "block";
    if (isError) {
      textNode.textContent = eg;
      return;
    }
    if (this.tooltip) imgNode.setAttribute("ttl", this.tooltip);
    const { height, width } = this.getFormats() ?? {};
    this.retrieveGraphSrc(height, width);
  }
}
