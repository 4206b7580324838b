/** A panel stack for a finger: the panels lie side by side on a strip, which a swipe moves by one panel. */

import { mix, scriptClass } from "../../core/classes";
import { pageDPI, plainPixel } from "../../core/density";
import type { ObjEvent } from "../../core/Obj";
import { _HasBuilder } from "../../widgets/_HasBuilder";
import type { MarkupMethods } from "../../widgets/_HasMarkup";
import { afterTransition } from "../../widgets/afterTransition";
import { Container } from "../../widgets/Container";
import { css } from "../../widgets/css";
import { dom } from "../../widgets/dom";
import { setGround } from "../../widgets/ground";
import { _Formattable, type FormatHandler, lightnessOf } from "../../widgets/mixins/_Formattable";
import { _IsSelectorTarget } from "../../widgets/mixins/_IsSelectorTarget";
import { slot } from "../../widgets/slot";
import { _HasTouchScroller, type ScrollerConfig } from "../../widgets/touch/_HasTouchScroller";
import { _TouchGestures } from "../../widgets/touch/_TouchGestures";
import { ScrollIndicators } from "../../widgets/touch/ScrollIndicators";
import type { TouchScroller } from "../../widgets/touch/TouchScroller";
import type { Touch } from "../../widgets/touch/touchRecord";
import { Widget } from "../../widgets/Widget";
import { frameOf } from "../scrollRanges";
import { _IsFilterPanel } from "./_IsFilterPanel";
import { _IsPanelStack } from "./_IsPanelStack";
import { DocPortlet } from "./DocPortlet";

/** Milliseconds in which the strip moves by the width of a panel. */
const SWIPE_TIME = 700;
/** The share of a panel's width from which on a swipe leads to the next one. */
const SWIPE_SHARE = 0.2;
/** Width of a dot by the screen's dots per inch. */
const DOT_WIDTHS: Record<number, number> = { 160: 26, 213: 26, 240: 38, 320: 57 };

/** Pixels of an information window. */
export interface Dimensions {
  h: number;
  w: number;
}

@scriptClass("zorvquib.android.DocPanelStack")
export class MobileDocPanelStack extends mix(
  mix(Container, _Formattable, _IsSelectorTarget, _HasBuilder),
  _TouchGestures,
  _HasTouchScroller,
  _IsPanelStack,
  _IsFilterPanel,
) {
  controller?: any;
  /** Size of one panel, and how far the strip is moved to the left, in pixels. */
  _pnlWidth = 0;
  _pnlHeight = 0;
  _translateX = 0;
  _isAnimating = false;
  /** It fills an information window. */
  isInInfoWindow = false;
  /** The area of the dots, and the dots. */
  selector?: HTMLElement;
  selectorBtns?: HTMLElement;
  domNodeCssText?: string;
  override scrollerConfig: ScrollerConfig = { vScroll: false, noVScroll: true, bounces: false, showScrollbars: false };
  override formatHandlers: Record<string, FormatHandler> = { domNode: ["RW", "B"] };
  override markupString =
    `<div id="{@id}" title="{@tooltip}" class="zorvquib-DocPanelStack touch {@cssClass}" style="{@domNodeCssText}">` +
    `<div class="zorvquib-PanelStrip"></div>` +
    `<div class="zorvquib-PanelSelector"><div class="zorvquib-SelectorBtns"></div></div></div>`;
  override markupSlots = {
    containerNode: slot(0),
    selector: slot(-1),
    selectorBtns: slot(-1, 0),
  };
  override markupMethods: MarkupMethods = {
    onvisibleChange: Widget.visibleMarkupMethod,
  };

  override addChildren(given: any, position?: number, silent?: boolean): any {
    const made = super.addChildren(given, position, silent);
    this.layOutPanels();
    return made;
  }

  override postBuildRendering(): boolean | void {
    this.layOutPanels();
    const result = super.postBuildRendering();
    this.drawDots();
    return result;
  }

  getTitle(): string | undefined {
    return this.title;
  }

  /** Fills an information window of that size. */
  setInfoWindowDimensions(size: Dimensions): void {
    // It leaves what its title needs.
    if (this.parent instanceof DocPortlet) this.parent.setInfoWindowDimensions(size);
    this.isInInfoWindow = true;
    this.resizePanels(size.h, size.w);
  }

  /** Stands in an information window, no higher than that: the panels scroll what has no room. */
  limitHeight(height: number): void {
    if (this.isInInfoWindow && this._pnlHeight <= height) return;
    this.isInInfoWindow = true;
    this.resizePanels(Math.min(this._pnlHeight, height));
  }

  resizePanels(height: number, width = this._pnlWidth): void {
    if (!this.domNode) return;
    Object.assign(this.domNode.style, { height: `${height}px`, width: `${width}px` });
    this._pnlHeight = height;
    this._pnlWidth = width;
    this.placePanels();
  }

  /** All panels are in view while the strip moves. */
  override showPanel(panel: any, isSelected: boolean): void {
    panel.set("visible", true);
    panel.set("selected", isSelected);
  }

  override _onselectedKeyChange(event: ObjEvent): { on: any; off: any } {
    const panels = super._onselectedKeyChange(event);
    if (this._translateX !== this.selectedIdx * this._pnlWidth) this.moveTo(this.selectedIdx);
    return panels;
  }

  _onselectedIdxChange({ value, valueWas }: ObjEvent): void {
    const dots = this.selectorBtns?.children;
    dots?.[valueWas]?.classList.remove("on");
    dots?.[value]?.classList.add("on");
    this.colorDots();
  }

  /** The strip has followed the finger to a panel that didn't come, or a window was to open on its first one. */
  override onSelectionFailed(): void {
    const index = this.getPanels().findIndex(({ k }) => k === this.selectedKey);
    this.set("selectedIdx", Math.max(0, index));
    this.getPanels()[index]?.set("selected", true);
    this.moveTo(index);
  }

  // The strip

  private layOutPanels(): void {
    if (!this.domNode || !this.children?.length) return;
    if (!this.isInInfoWindow) {
      const { height, width } = frameOf(this.domNode, this.getFormats());
      this._pnlHeight = height;
      this._pnlWidth = width;
    }
    for (const panel of this.getPanels()) panel.visible = true;
    this.placePanels();
  }

  private placePanels(): void {
    const { _pnlHeight: height, _pnlWidth: width } = this;
    const panels = this.getPanels();
    this.containerNode!.style.width = `${width * panels.length}px`;
    panels.forEach((panel, index) => {
      panel.updatePanelDimensions?.(index * width, height, width, this.isInInfoWindow);
    });
    this.moveTo(this.selectedIdx);
  }

  /** Brings the panel at that index into view, in that many milliseconds. */
  private moveTo(index: number, duration = 0): void {
    const shown = Math.max(index, 0);
    this._translateX = shown * this._pnlWidth;
    this.getPanels().forEach((panel, at) => {
      panel.set("inert", at !== shown);
    });
    this._isAnimating = duration > 0;
    this.updateScroller(false, duration);
    if (duration) afterTransition(this, this.containerNode!, this.endAnimation);
    this._scroller?.raiseEvent({ name: "transformAnim", x: this._translateX, y: 0 });
  }

  endAnimation(): void {
    this._isAnimating = false;
  }

  override initScroller(scroller: TouchScroller): void {
    super.initScroller(scroller);
    scroller.attachEventListener("scrollDone", this.id, "keepPosition");
  }

  keepPosition({ x }: ObjEvent): void {
    this._translateX = x;
  }

  /** A swipe reaches the panels beside the one in view. */
  override updateScrollerConfig(): ScrollerConfig {
    const { scrollerConfig: config, _translateX: at, _pnlWidth: width } = this;
    const last = (this.getPanels().length - 1) * width;
    if (last < 0) return config;
    const x = { start: Math.max(at - width, 0), end: Math.min(at + width, last) };
    const offset = { x, scrollPast: false };
    return Object.assign(config, { scrollEl: this.containerNode, hScroll: last > 0, offset, origin: { x: at, y: 0 } });
  }

  // Dots

  private drawDots(): void {
    const dots = this.selectorBtns!;
    if (!this.defn.dk) return;
    const panels = this.getPanels();
    dots.replaceChildren(
      ...panels.map((_, index) => {
        const dot = document.createElement("div");
        dot.setAttribute("idx", `${index}`);
        css.toggleClass(dot, "on", index === this.selectedIdx);
        dot.append(document.createElement("div"));
        return dot;
      }),
    );
    const width = DOT_WIDTHS[pageDPI()] ?? 26 * plainPixel();
    // In a document that is enlarged the dots stand as far apart as they are large.
    const growth = Math.max(this.model.getZoomFactor() / plainPixel(), 1);
    dots.style.width = `${panels.length * width * growth}px`;
    this.selector!.style.display = "block";
    this.colorDots();
  }

  /** They lie on the panel on show. */
  private colorDots(): void {
    setGround(this.selector, lightnessOf(this.getPanels()[this.selectedIdx]?.getFormats() ?? {}));
  }

  private isOnDots({ target }: Touch): boolean {
    return !!this.selector?.contains(target);
  }

  // Touches

  override touchBegin(touch: Touch): any {
    if (this._isAnimating) {
      // The page may be scrolled meanwhile, but not to the next layout.
      if (!touch.isVertical) touch.stop();
      return false;
    }
    return this.defn.sw || this.isOnDots(touch) ? super.touchBegin(touch) : false;
  }

  override touchTap(touch: Touch): void {
    if (!this.isOnDots(touch)) {
      this.controller?.viewTap?.(touch);
      return;
    }
    const dot = (touch.target as Element).closest("[idx]")?.getAttribute("idx");
    const isLeft = touch.pageX - dom.position(this.domNode, true).x < this._pnlWidth / 2;
    const panel = this.getPanels()[dot ? Number(dot) : this.selectedIdx + (isLeft ? -1 : 1)];
    if (panel) this.selectPanel(panel.k);
  }

  override touchSwipeBegin(touch: Touch): any {
    const isTurned = !touch.gesture?.isPaired && (this.defn.sw || this.isOnDots(touch));
    return isTurned ? super.touchSwipeBegin(touch) : this.bubbleTouchEvent(touch);
  }

  override touchSwipeEnd(touch: Touch): any {
    touch.evt.handled = true;
    ScrollIndicators.hideAll();
    const { _translateX: from, _pnlWidth: width } = this;
    const { start, end } = this.scrollerConfig.offset!.x!;
    const target = Math.min(Math.max(from - touch.delta.x, start), end);
    const distance = Math.abs(from - target);
    const before = Math.round(from / width);
    const isFar = distance >= SWIPE_SHARE * width && !touch.gesture?.isPaired && !touch.isTakenAway;
    const index = isFar ? before + Math.sign(target - from) : before;
    this.moveTo(index, Math.round((SWIPE_TIME * (isFar ? width - distance : distance)) / width));
    const panel = this.getPanels()[index];
    if (panel) this.selectPanel(panel.k, true);
  }
}
