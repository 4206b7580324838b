/** A panel for a finger: it lies on the strip of its stack, grows with its units and scrolls them. */
import { mix, scriptClass } from "../../core/classes";
import { plainPixel } from "../../core/density";
import { publish } from "../../core/root";
import { page } from "../../host/page";
import { typeOf } from "../../models/doc/tree";
import { EnumRWUnitType, type UnitNode } from "../../models/document";
import type { MarkupMethods } from "../../widgets/_HasMarkup";
import type { Point } from "../../widgets/dom";
import type { FormatHandler } from "../../widgets/mixins/_Formattable";
import { _HasTouchScroller, type ScrollerConfig } from "../../widgets/touch/_HasTouchScroller";
import { _TouchGestures } from "../../widgets/touch/_TouchGestures";
import type { Touch } from "../../widgets/touch/touchRecord";
import { _CanGrowOrShrink } from "../_CanGrowOrShrink";
import { pixelsOf } from "../_ContainsDocObjects";
import { scrollOverflow } from "../scrollRanges";
import { DocPanel } from "./DocPanel";

const { QUIBVISUALIZATION, GRID, GRAPH } = EnumRWUnitType;
const FITTING = new Set<number>([QUIBVISUALIZATION, GRID, GRAPH]);
/** Height of the dots, in plain pixels. */
const DOTS = 24;

@scriptClass("zorvquib.android.AndroidDocPanel")
export class MobileDocPanel extends mix(DocPanel, _CanGrowOrShrink, _TouchGestures, _HasTouchScroller) {
  controller?: any;
  override scrollerConfig: ScrollerConfig = { bounces: false, showScrollbars: false };
  override scrollerSetupDelay = 0;
  /** Size of the stack in pixels. */
  parentSize = { height: 0, width: 0 };
  isInInfoWindow = false;
  /** Out of view: from the last field of the panel beside it nobody gets in here. */
  inert = false;
  /** How far the panel before this one was scrolled, until a finger moves it: shares of its content's width and height. */
  session?: Point;
  override formatHandlers: Record<string, FormatHandler> = {
    containerNode: ["background-color", "fx", "overflow", "D"],
  };

  override markupMethods: MarkupMethods = {
    ...DocPanel.prototype.markupMethods,
    oninertChange(this: MobileDocPanel) {
      this.domNode!.inert = this.inert;
    },
  };

  /** The stack gives the panel its place on the strip. */
  updatePanelDimensions(left: number, height: number, width: number, isInInfoWindow?: boolean): void {
    this.parentSize = { height, width };
    this.isInInfoWindow = !!isInInfoWindow;
    this.cssText = `left:${left}px;top:0;height:${height}px;width:${width}px;`;
    if (!this.domNode) return;
    if (isInInfoWindow) this.fillInfoWindow();
    Object.assign(this.domNode.style, { left: `${left}px`, height: `${height}px`, width: `${width}px` });
    if (this._isFP()) this.afterStacking();
    else this.updateScroller();
  }

  /** What fits itself to any size ends above the dots of the stack. */
  override getChildren(skipsCache = false): UnitNode[] {
    const nodes = super.getChildren(skipsCache);
    const [{ height }, dots] = [this.parentSize, this.getDotsHeight()];
    if (!dots || !height || this.isInInfoWindow) return nodes;
    const bottom = height - dots;
    for (const { defn } of nodes) {
      const room = bottom - (pixelsOf(defn?.fmts?.top) || 0);
      if (FITTING.has(typeOf(defn)) && room > 0 && pixelsOf(defn!.fmts!.height) > room) {
        defn!.fmts!.height = `${room}px`;
      }
    }
    return nodes;
  }

  override postBuildRendering(): boolean | void {
    if (this.isInInfoWindow) this.fillInfoWindow();
    return super.postBuildRendering();
  }

  override _onchildRenderingChange(child: any): void {
    super._onchildRenderingChange(child);
    if (!this.scrollsContent() || this._isFP()) return;
    const growsOnly = this.isInInfoWindow && !page.zorvApp?.isTablet?.();
    this.performCanGrowCanShrink([child.src ?? child], growsOnly);
  }

  override touchTap(touch: Touch): void {
    this.controller?.viewTap?.(touch);
  }

  override getCanGrowShrinkNode(): HTMLElement | undefined {
    return this.containerNode;
  }

  override afterCanGrowShrink(): void {
    this.updateScroller();
  }

  override updateScrollerConfig(): ScrollerConfig {
    const { containerNode: content, scrollerConfig: config, session } = this;
    if (!content || !this.scrollsContent()) return config;
    // What is longer than the stack ends above its dots, too, and its colours below them.
    const isLonger = content.clientHeight > this.parentSize.height + 1;
    const borderBottom = isLonger ? `${Math.ceil(this.getDotsHeight())}px solid transparent` : "";
    Object.assign(content.style, { borderBottom, backgroundOrigin: "border-box" });
    scrollOverflow(config, content, this.parentSize);
    if (session) config.origin = { x: session.x * content.offsetWidth, y: session.y * content.offsetHeight };
    return config;
  }

  override touchBegin(touch: Touch): any {
    this.session = undefined;
    return super.touchBegin(touch);
  }

  leaveSession(): Point | undefined {
    if (this.session) return this.session;
    const { x, y } = this.getScrollPos();
    const { offsetWidth, offsetHeight } = this.containerNode ?? {};
    return (x || y) && offsetWidth && offsetHeight ? { x: x / offsetWidth, y: y / offsetHeight } : undefined;
  }

  /** A finger reaches the filters beyond the panel's edges. Only those side by side need more than its width. */
  override afterStacking(): void {
    if (!this.containerNode) return;
    const { height, width } = this.parentSize;
    const beside = (this.children ?? []).filter((child) => child.isHorizFP?.() && child.portletContainerNode);
    const rights = beside.map(({ portletContainerNode: frame }) => frame.offsetLeft + frame.offsetWidth);
    const size = { height: `${Math.max(this.topStart, height)}px`, width: `${Math.max(...rights, width)}px` };
    Object.assign(this.containerNode.style, size);
    this.updateScroller();
  }

  private getDotsHeight(): number {
    return this.parent?.defn?.dk ? DOTS * Math.max(this.model.getZoomFactor(), plainPixel()) : 0;
  }

  /** What a window has no room for must be within reach in any case. */
  private scrollsContent(): boolean {
    return this._isFP() || this.isInInfoWindow || this.getFormats()?.["overflow"] === "auto";
  }

  /** The content is at least as large as the window, and no smaller than its author has made it. */
  private fillInfoWindow(): void {
    const formats = [this, this.parent].map((one) => one.getFormats() ?? {});
    for (const name of ["height", "width"] as const) {
      const authored = formats.map((one) => pixelsOf(one[name]) || 0);
      this.containerNode!.style[name] = `${Math.max(...authored, this.parentSize[name])}px`;
    }
  }
}

publish("zorvquib.AndroidDocPanel", MobileDocPanel);
