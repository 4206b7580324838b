/** One layout of a document: its sections, as wide and in such a place as the document's zoom wants it. */

import { mix, scriptClass } from "../../core/classes";
import { all } from "../../core/registry";
import { page } from "../../host/page";
import { typeOf } from "../../models/doc/tree";
import { EnumRWUnitType, type UnitDefinition, type UnitNode } from "../../models/document";
import { _HasBuilder } from "../../widgets/_HasBuilder";
import type { MarkupMethods } from "../../widgets/_HasMarkup";
import { Container } from "../../widgets/Container";
import { css } from "../../widgets/css";
import { dom, type Rect } from "../../widgets/dom";
import { _CanMeasureChildren } from "../../widgets/mixins/_CanMeasureChildren";
import { _FillsBrowser } from "../../widgets/mixins/_FillsBrowser";
import { _Formattable, type FormatHandler } from "../../widgets/mixins/_Formattable";
import { _HasWaitIcon } from "../../widgets/mixins/_HasWaitIcon";
import { slot } from "../../widgets/slot";
import { pixelsOf } from "../_ContainsDocObjects";
import { _CanRenderDocOnScroll } from "./_CanRenderDocOnScroll";

/** Zoom types that fit the document to the page. */
const fitsPage = (type: unknown) => Number(type) === 1 || Number(type) === 2;
const isCentred = (): boolean => !!page.zorvApp?.features?.["is-document-center-align"];
const sizeOf = (node: HTMLElement, size: "width" | "height"): number =>
  node[size === "width" ? "clientWidth" : "clientHeight"] || pixelsOf(node.style[size]) || 0;

/** The part that knows no formats. */
@scriptClass("zorvquib.rw.DocLayout")
export class RwDocLayout extends mix(
  Container,
  _HasBuilder,
  _CanMeasureChildren,
  _CanRenderDocOnScroll,
  _FillsBrowser,
) {
  override k = "";
  override alias = "docLayout";
  override preserveChildDomOrder = false;
  override markupString =
    `<div id="{@id}"><div class="zorvquib-DocLayout {@cssClass}" style="{@domNodeCssText}"></div></div>`;
  override markupSlots: Record<string, (this: any) => any> = {
    containerNode: slot(0),
    popupNode: slot(0),
  };

  override buildRendering(): boolean {
    const result = super.buildRendering();
    // It shows when it stands where it belongs. Until then a field in it can have the focus, as after a turn.
    if (isCentred() || fitsPage(this.model?.zt)) css.addClass(this.containerNode, "unplaced");
    return result;
  }

  override postBuildRendering(): boolean | void {
    const result = super.postBuildRendering();
    if (isCentred()) this.later("centre", { after: 10 });
    else this.reveal();
    return result;
  }

  override browserResized(): boolean | void {
    if (this.hasRendered && isCentred()) this.centre();
  }

  centre(): void {
    const box = this.containerNode!;
    const { domNode } = this;
    const freeWidth = sizeOf(domNode!, "width") - sizeOf(box, "width");
    const freeHeight = (domNode!.parentElement ? sizeOf(domNode!.parentElement, "height") : 0) - sizeOf(box, "height");
    if (freeWidth > 0) box.style.left = `${freeWidth / 2}px`;
    if (freeHeight > 0) box.style.top = `${freeHeight / 2}px`;
    this.reveal();
  }

  private reveal(): void {
    const { model, containerNode } = this;
    if (!fitsPage(model?.zt) || !model.zoomFactorUpdating) css.removeClass(containerNode, "unplaced");
  }
}

@scriptClass("zorvquib.DocLayout")
export class DocLayout extends mix(RwDocLayout, _Formattable, _HasWaitIcon) {
  /** Pixels, or a length as a style takes it. */
  minHeight?: number | string;
  domNodeCssText?: string;
  rules?: any;
  controller?: any;
  /** The margins that place it in a zoomed document. */
  _zoomPlace?: string;
  /** The viewer around the layout has the background. */
  override formatHandlers: Record<string, FormatHandler> = { domNode: ["B", "D", "min-height", "width"] };
  override markupMethods: MarkupMethods = {
    onminHeightChange(this: DocLayout) {
      const height = this.minHeight || this.getFormats()?.["min-height"];
      if (height) this.containerNode!.style.minHeight = Number.isNaN(Number(height)) ? `${height}` : `${height}px`;
    },
  };

  override getSections(): UnitNode[] {
    return this.model.getNonFixedSections(this.node);
  }

  override getChildren(): UnitNode[] {
    return this.getSections();
  }

  override getHeight(): number {
    return this.domNode ? this.measureRows() || this.containerNode!.offsetHeight : 0;
  }

  override getWidth(): number {
    return this.children?.[0]?.getWidth() || (this.containerNode?.offsetWidth ?? 0);
  }

  override preBuildRendering(): boolean | void {
    const formats = this.getFormats();
    if (formats?.["min-width"]) formats["width"] = formats["min-width"];
    return super.preBuildRendering();
  }

  override postBuildRendering(): boolean | void {
    this._zoomPlace = undefined;
    return super.postBuildRendering();
  }

  override afterRender(): void {
    super.afterRender();
    const units: UnitDefinition[] = Object.values(this.defn?.units ?? {});
    if (this.scrollboxOwner && units.some((unit) => unit?.ifw && typeOf(unit) === EnumRWUnitType.PANELSTACK)) {
      this.later("findInfoWindows");
    }
  }

  /** The model knows an information window when it has made the nodes around it: a link may ask before anyone scrolls there. */
  findInfoWindows(): void {
    for (const { sections } of this.rows) {
      for (const section of sections) for (const node of this.nodesOf(section)) this.model.getChildren(node, false);
    }
  }

  /** The least width that the sections need. */
  getLayoutMinWidth(): number {
    return 0;
  }

  override resizeOrReposition(): void {
    if (this.defn?.aw && !this.widenToUnits()) return;
    this.placeZoomed();
  }

  /** A unit has another size: the layout follows when it has taken effect. */
  adjustAutoWidth(unit: any): void {
    if (!this.defn?.aw) return;
    this.later(
      () => {
        const right = this._getWidgetRightMostPosition(unit);
        if (right > this.containerNode!.offsetWidth) this.containerNode!.style.width = `${right}px`;
      },
      { after: 1 },
    );
  }

  _getWidgetRightMostPosition(unit: any): number {
    const node: HTMLElement | undefined = unit.dimNode ?? unit.domNode;
    return (pixelsOf(unit.getFormats?.()?.left) || 0) + (node?.offsetWidth ?? 0);
  }

  /** Where the layout stands on the page, as much of it as is there. */
  getCaptureDimensions(): Rect | undefined {
    const node = this.domNode;
    if (!node) return undefined;
    const position = dom.position(node);
    return {
      ...position,
      w: Math.min(position.w, node.offsetWidth),
      h: Math.min(position.h, node.offsetHeight),
    };
  }

  /** False when no unit waits for it. */
  private widenToUnits(): boolean {
    const ids: string[] | undefined = this.model.getAutoWidthIDs();
    if (!ids?.length) return false;
    const edges = ids.map((id) => (all[id] ? this._getWidgetRightMostPosition(all[id]) : 0));
    const width = Math.max(this.getLayoutMinWidth(), ...edges);
    if (width > (pixelsOf(this.getFormats()?.["width"]) || 0)) this.containerNode!.style.width = `${width}px`;
    return true;
  }

  tellPlace(): void {
    const { offsetLeft: left, offsetTop: top } = this.containerNode!;
    this.controller?.nudgeWidget?.(this.id, { left, top });
  }

  /** Between the headers and footers that stay in place, in the middle of the page as they are. */
  private placeZoomed(): void {
    const { parent: viewer, controller, model, containerNode } = this;
    const type = Number(model?.zt);
    if (!page.zorvApp?.isMobile || !type || !viewer?.domNode || !containerNode) return;
    let margin = 0;
    if (type === 2) {
      const fixed = (viewer.fixedHeaderNode?.offsetHeight ?? 0) + (viewer.fixedFooterNode?.offsetHeight ?? 0);
      const free = viewer.getHeight() - fixed - (controller?.getBottomToolBarHeight?.() ?? 0);
      if (controller?.orientation !== undefined) margin = Math.round(Math.max(free - this.getHeight(), 0) / 2);
    }
    const place = `${margin}px auto`;
    if (this._zoomPlace === place) return;
    this._zoomPlace = containerNode.style.margin = place;
    const width = `${this.getWidth()}px`;
    for (const node of [viewer.fixedHeaderNode, viewer.fixedFooterNode]) {
      if (node?.firstChild) Object.assign(node.style, { width, margin: "0 auto" });
    }
    this.later("tellPlace", { name: "tellPlace" });
  }
}
