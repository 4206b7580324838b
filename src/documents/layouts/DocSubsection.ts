/** A part of a section: a box with a size and a look of its own, in which the units stand. */

import { mix, scriptClass } from "../../core/classes";
import type { ObjEvent } from "../../core/Obj";
import type { UnitNode } from "../../models/document";
import { _HasBuilder } from "../../widgets/_HasBuilder";
import type { MarkupMethods } from "../../widgets/_HasMarkup";
import { boxmodel } from "../../widgets/boxmodel";
import { Container } from "../../widgets/Container";
import { _Formattable, type FormatHandler } from "../../widgets/mixins/_Formattable";
import { slot } from "../../widgets/slot";
import { Widget } from "../../widgets/Widget";
import { _CanGrowOrShrink } from "../_CanGrowOrShrink";
import { _ContainsDocObjects, pixelsOf } from "../_ContainsDocObjects";
import { cardsFirst } from "../cards";
import { _IsFilledOnScroll } from "./DocSection";

/** What "adjustSize" tells those who raised it. */
export interface AdjustSizeEvent extends ObjEvent {
  /** The subsection got smaller. */
  heightReduced?: boolean;
}

@scriptClass("zorvquib.rw.DocSubsection")
export class RwDocSubsection extends mix(Container, _Formattable, _ContainsDocObjects, _HasBuilder, _IsFilledOnScroll) {
  override k = "";
  override preserveChildDomOrder = false;
  domNodeCssText?: string;
  override formatHandlers: Record<string, FormatHandler> = { domNode: ["D", "B", "background-color", "fx"] };
  override markupString =
    `<div id="{@id}" k="{@k}" class="zorvquib-DocSubsection {@cssClass}" style="{@domNodeCssText}"></div>`;
  override markupSlots = {
    containerNode: slot(),
  };
  override markupMethods: MarkupMethods = {
    onvisibleChange: Widget.visibleMarkupMethod,
  };

  override update(node?: any): boolean {
    this.takeThreshold(node);
    return super.update(node);
  }

  override getChildren(): UnitNode[] {
    return cardsFirst(super.getChildren());
  }

  /** Renders the units that nobody has scrolled to so far. */
  renderRest(): void {
    if (this.renderMode === "scroll") this.parent.parent.renderRest(this);
  }

  performCanGrowCanShrink(_units?: any[], _growsOnly?: boolean): void {}
}

const SIZES = [
  { flag: "vc", size: "height", norm: "normHeight", name: "Height", suffix: "", fixed: "_fixedHeight" },
  { flag: "hc", size: "width", norm: "normWidth", name: "Width", suffix: "Horizontal", fixed: "_fixedWidth" },
] as const;

/** It can grow and shrink with its units. All instances of a repeated subsection follow their common definition. */
@scriptClass("zorvquib.DocSubsection")
export class DocSubsection extends mix(RwDocSubsection, _CanGrowOrShrink) {
  /** The sizes that the formats had at the rendering. */
  private normal: { height?: string; width?: string } = {};

  private canResize(): boolean {
    return !!(this.defn?.vc || this.defn?.hc);
  }

  override postBuildRendering(): boolean | void {
    if (this.canResize()) {
      const { height, width } = this.getFormats() ?? {};
      this.normal = { height, width };
      // By method name: each further rendering would add a handler otherwise.
      this.defn.attachEventListener?.("resized", this.id, "takeFormatSize");
      this.defn.attachEventListener?.("adjustSize", this.id, "adjustSize");
    }
    return super.postBuildRendering();
  }

  override _onchildRenderingChange(child: any): void {
    super._onchildRenderingChange(child);
    if (this.renderMode === "scroll" || !child.domNode) return;
    const { slot } = this.parent ?? {};
    this.performCanGrowCanShrink([child], slot === "fixedHeaderNode" || slot === "fixedFooterNode");
  }

  /** Fits the subsection, and all that share its definition, to their units. */
  adjustSectionSize(): AdjustSizeEvent | undefined {
    if (!this.canResize()) return undefined;
    const event: AdjustSizeEvent = { name: "adjustSize" };
    // Detail rows have plain definitions.
    if (this.defn.raiseEvent) this.defn.raiseEvent(event);
    else this.adjustSize(event);
    return event;
  }

  adjustSize(event: AdjustSizeEvent): void {
    const node = this.domNode;
    if (!node) return;
    const before = node.offsetHeight;
    for (const { flag, size } of SIZES) if (this.defn[flag]) node.style[size] = this.normal[size] ?? "";
    this._fixedHeight = this._fixedWidth = undefined;
    this.performCanGrowCanShrink(this.children);
    if (node.offsetHeight < before) event.heightReduced = true;
  }

  takeFormatSize(): void {
    const formats = this.getFormats() ?? {};
    for (const { size } of SIZES) if (this.domNode && formats[size]) this.domNode.style[size] = formats[size];
  }

  /** A unit fills the subsection: it keeps its present size. Answers the format changes that tell the server. */
  portalMaximized(): Record<string, number | string> {
    const { defn, domNode, model } = this;
    if (!this.canResize()) return {};
    const change: Record<string, number | string> = { HideIfEmpty: -1 };
    const formats = this.getFormats() ?? {};
    const resizable = SIZES.filter(({ flag }) => defn[flag]);
    for (const { size, norm, name, suffix, fixed } of resizable) {
      const pixels = Math.max(pixelsOf(domNode?.style[size]) || 0, pixelsOf(formats[norm]) || 0);
      if (`${pixels}px` !== formats[size]) {
        formats[size] = `${pixels}px`;
        change[name] = boxmodel.px2Inches(model.getZoomProps(), pixels);
        this[fixed] = undefined;
      }
      change[`Max${name}`] = change[`CanGrow${suffix}`] = change[`CanShrink${suffix}`] = 0;
    }
    defn.vc = defn.hc = defn.ck = undefined;
    if (defn.raiseEvent) defn.raiseEvent({ name: "resized" });
    else this.takeFormatSize();
    return change;
  }
}
