/** What stands around a layout: the scroll box, the headers and footers that don't scroll, and a notice while it renders. */

import type { ChildrenEvent } from "../../core/_HasChildren";
import { mix, scriptClass } from "../../core/classes";
import type { UnitNode } from "../../models/document";
import type { AnyDocModel } from "../../models/ViewerDocModel";
import { _HasLayout, type LayoutConfig } from "../../widgets/_HasLayout";
import type { MarkupMethods } from "../../widgets/_HasMarkup";
import { Container } from "../../widgets/Container";
import { _Formattable } from "../../widgets/mixins/_Formattable";
import { _HasPopup } from "../../widgets/mixins/_HasPopup";
import { _ShowsStatus } from "../../widgets/mixins/_ShowsStatus";
import { slot } from "../../widgets/slot";
import { _HasScrollbox } from "../../widgets/touch/_HasScrollbox";
import { Widget } from "../../widgets/Widget";
import { pixelsOf } from "../_ContainsDocObjects";
import { enlargePictures } from "../units/images";
import type { DocLayout } from "./DocLayout";

const SIZES = ["height", "width"] as const;

@scriptClass("zorvquib.DocLayoutViewer")
export class DocLayoutViewer extends mix(Container, _Formattable, _HasScrollbox, _HasLayout, _ShowsStatus, _HasPopup) {
  /** Key and name of the layout. */
  declare k: string;
  n?: string;
  declare node: UnitNode;
  declare model: AnyDocModel;
  controller?: any;
  /** What the layout is grouped by. */
  gb?: any;
  /** State of the document on the server. */
  bs?: string;
  docLayout?: DocLayout;
  docGroupBy?: any;
  border?: string;
  fixedHeaderNode?: HTMLElement;
  fixedFooterNode?: HTMLElement;
  domNodeCssText = "";
  _scrollCssText = "";
  scrollboxHeightFixed = true;
  scrollboxWidthFixed = true;
  override layoutConfig?: LayoutConfig = {
    h: { groupBy: "auto", fixedHeaderNode: "auto", layout: "100%", fixedFooterNode: "auto", incFetchNode: "auto" },
    w: { layout: "100%" },
  };
  override markupString =
    `<div id="{@id}" class="zorvquib-DocLayoutViewer {@cssClass}" style="{@domNodeCssText}{@cssText}"><div></div><div>` +
    `<div class="zorvquib-progress" style="display:none"><div class="zorvquib-progress-barbg">` +
    `<div class="zorvquib-progress-bar"></div></div><div class="zorvquib-progress-text"></div></div>` +
    `<div id="{@id}_fh"></div>` +
    `<div id="{@id}_scrollboxNode" class="zorvquib-DocLayoutViewer-layout" style="{@_scrollCssText}"></div>` +
    `<div id="{@id}_ff"></div></div><div></div></div>`;
  override markupSlots: Record<string, (this: any) => any> = {
    popupNode: slot(),
    groupBy: slot(0),
    _STATUS: slot(1, 0),
    _STATUS_BAR: slot(1, 0, 0, 0),
    _STATUS_TXT: slot(1, 0, 1),
    fixedHeaderNode: slot(1, 1),
    layout: slot(1, 2),
    scrollboxNode: slot(1, 2),
    containerNode: slot(1, 2),
    fixedFooterNode: slot(1, 3),
    incFetchNode: slot(2),
  };
  override markupMethods: MarkupMethods = {
    onvisibleChange: Widget.visibleMarkupMethod,
    onborderChange(this: DocLayoutViewer) {
      if (this.border) this.domNode!.style.border = this.border;
    },
  };

  override destroy(keepDom?: boolean): void {
    if (this.destroyed) return;
    // Menus that all layouts share live on.
    for (const child of [...(this.children ?? [])]) if (child.disposable === false) this.removeChildren(child);
    super.destroy(keepDom);
  }

  /** Pixels. */
  getHeight(): number {
    return pixelsOf(this.height) || (this.domNode?.offsetHeight ?? 0);
  }

  getWidth(): number {
    return pixelsOf(this.width) || (this.domNode?.offsetWidth ?? 0);
  }

  override preBuildRendering(): boolean | void {
    const slot: HTMLElement | undefined = this.parent?.slotFor?.(this);
    for (const name of SIZES) if (this[name] === "auto" && slot?.style[name]) this[name] = slot.style[name];
    this.bs = this.model?.bs;
    return super.preBuildRendering();
  }

  override postBuildDom(): void {
    super.postBuildDom?.();
    enlargePictures(this.domNode!, this.model?.getLayoutDefn?.(this.k));
  }

  override setSlotDimensions(slot: string, height?: string, width?: string): void {
    // A popup's size is not that of the viewer.
    if (slot === "popupNode") return;
    if (slot === "layout") {
      this.scrollboxHeight = pixelsOf(height) || 0;
      this.scrollboxWidth = pixelsOf(width) || 0;
    }
    super.setSlotDimensions(slot, height, width);
  }

  override afterLayout(): void {
    super.afterLayout();
    this.notifyScrollListeners();
  }

  override onaddChild({ value }: ChildrenEvent): void {
    for (const child of value) if (child.slot === "groupBy") this.docGroupBy = child;
  }

  /** For the units inside, whose menus find the nearest widget that opens them. */
  openPopupMenu(name: string, config?: object): void {
    this.openPopup(name, config);
  }
}
