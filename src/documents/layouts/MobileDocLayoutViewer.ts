/** The layout under a finger: it scrolls, or hands the swipe to the document's view, which shows the next layout. */
import { mix, scriptClass } from "../../core/classes";
import { all } from "../../core/registry";
import type { LayoutConfig } from "../../widgets/_HasLayout";
import { dom, type Point, type Rect } from "../../widgets/dom";
import type { FormatHandler } from "../../widgets/mixins/_Formattable";
import { _HasTouchScroller, type ScrollerConfig } from "../../widgets/touch/_HasTouchScroller";
import { _TouchGestures, type Touch } from "../../widgets/touch/_TouchGestures";
import type { TouchScroller } from "../../widgets/touch/TouchScroller";
import type { PartPlace } from "./_CanRenderDocOnScroll";
import { _ChecksLayoutLinks } from "./_ChecksLayoutLinks";
import { DocLayoutViewer } from "./DocLayoutViewer";

/** The name of the pending news of the scroll position. */
const FOLLOW = "followScroller";

@scriptClass("zorvquib.MobileDocLayoutViewer")
export class MobileDocLayoutViewer extends mix(DocLayoutViewer, _TouchGestures, _HasTouchScroller, _ChecksLayoutLinks) {
  override usesTouches = true;
  override layoutConfig?: LayoutConfig = {
    h: { groupBy: "0", fixedHeaderNode: "auto", layout: "100%", fixedFooterNode: "auto", incFetchNode: "0" },
    w: { layout: "100%" },
  };
  override formatHandlers: Record<string, FormatHandler> = { domNode: ["background-color"] };
  override scrollerConfig: ScrollerConfig = { vScroll: false, hScroll: false, bounces: false, showScrollbars: false };
  /** Id of a map in the layout, which wants to know when it is hidden. */
  mapID?: string;
  /** The last scroll position. */
  _origin?: Point;
  /** Where the next rendering begins: a share of the layout's width, and a place in one of its parts, whose height may change. */
  place?: PartPlace & { x: number };
  /** The swipe is the document view's. */
  private isHandedOn = false;

  override postCreate(): void {
    super.postCreate?.();
    this.model?.attachEventListener("partialUpdate", this.id, "updateScroller");
  }

  override preBuildRendering(): boolean | void {
    if (super.preBuildRendering() === false) return false;
    this._scrollCssText = `overflow:${dom.isWinPhone ? "auto" : "hidden"}`;
    // The layout ends the subscription when it is destroyed; by name, one more rendering adds none.
    this.docLayout?.attachEventListener("afterScroll", this.id, "afterScroll");
    return true;
  }

  override postBuildRendering(): boolean | void {
    const result = super.postBuildRendering();
    // The layout leaves room for a footer that has a height by now.
    if (this.fixedFooterNode?.offsetHeight) this.layoutSlots(false);
    return result;
  }

  override renderChildren(): void {
    super.renderChildren();
    this.updateScroller();
  }

  override afterRender(): void {
    super.afterRender();
    const { place, docLayout: layout } = this;
    this.place = undefined;
    if (!layout || !place) return;
    // The first time draws what lets the part grow, the second time finds it as high as it was.
    for (let round = 0; round < 2; round++) {
      this._scroller!.scrollTo(place.x * layout.getWidth(), layout.measureRows(place));
      this.scrollDone(this.getScrollPos());
      // At once, or an empty page would show first.
      layout.renderBoxes();
    }
  }

  /** The next rendering, of this viewer or of the one in its place, begins where the layout is scrolled to by now. */
  keepPlace(): this["place"] {
    const { docLayout: layout, _origin: origin } = this;
    const part = origin && layout?.findPart(origin.y);
    if (part) this.place = { ...part, x: origin.x / layout!.getWidth() };
    return this.place;
  }

  override unrender(keepDom?: boolean): void {
    this._origin = undefined;
    this.scrollerConfig.origin = undefined;
    super.unrender(keepDom);
  }

  override setSlotDimensions(slot: string, height?: string, width?: string): void {
    let own = height;
    if (slot === "layout" && height?.endsWith("px")) {
      const fixed = (this.fixedHeaderNode?.offsetHeight ?? 0) + (this.fixedFooterNode?.offsetHeight ?? 0);
      own = `${Math.max(this.getHeight() - fixed, 0)}px`;
    }
    super.setSlotDimensions(slot, own, width);
  }

  // Scrolling

  override initScroller(scroller: TouchScroller): void {
    super.initScroller(scroller);
    scroller.attachEventListener("scrollDone", this.id, "scrollDone");
    scroller.attachEventListener("scrollMoved", this.id, "scrollMoved");
  }

  scrollDone(position: Point): void {
    this.stopLater(FOLLOW);
    this.tellPosition(position);
  }

  /** On a long way the layout is rendered while it moves. */
  scrollMoved({ x, y }: Point): void {
    this._origin = { x, y };
    this.shiftFixed(x);
    if (this.isLater(FOLLOW)) return;
    this.later(() => this.tellPosition(this._origin!), { after: this.scrollInterval, name: FOLLOW });
  }

  /** What stays in place while the page scrolls down goes with it to the side, or nobody would reach its end. */
  private shiftFixed(x: number): void {
    for (const node of [this.fixedHeaderNode, this.fixedFooterNode]) {
      if (node?.firstChild) node.style.transform = x ? `translateX(${-x}px)` : "";
    }
  }

  /** The scroller also tells where it is when it has only heard of its new range. */
  private tellPosition({ x, y }: Point): void {
    this._origin = { x, y };
    this.shiftFixed(x);
    if (x !== this.scrollboxLeft || y !== this.scrollboxTop) this.notifyScrollListeners(this._origin);
  }

  override updateScrollerConfig(): ScrollerConfig {
    const config = this.scrollerConfig;
    const { docLayout: layout, scrollboxNode } = this;
    if (!layout?.containerNode) return config;
    const x = Math.max(layout.getWidth() - (this.scrollboxWidth ?? 0), 0);
    const y = Math.max(layout.getHeight() - (this.scrollboxHeight ?? 0), 0);
    config.hScroll = x > 0;
    config.vScroll = y > 0;
    if (x || y) config.offset = { x: { start: 0, end: x }, y: { start: 0, end: y } };
    else config.origin = { x: 0, y: 0 };
    config.origin ??= { x: 0, y: 0 };
    config.scrollEl = scrollboxNode?.firstElementChild as HTMLElement;
    config.showScrollbars = false;
    // The view fills the page.
    layout.scrollBuffer = this.getHeight();
    return config;
  }

  /** The content stays where a finger has it. */
  override updateScroller(keepsContent?: unknown, duration?: number): void {
    super.updateScroller(keepsContent === true || this._scroller?.isMoving, duration);
  }

  /** The layout has rendered what is in view. */
  afterScroll(): void {
    this.updateScroller();
    this.checkNewLinks();
  }

  // Touches

  override touchBegin(touch: Touch): any {
    return this.parent?.isAnimating?.() ? false : super.touchBegin(touch);
  }

  override shouldTouchBubble(touch: Touch): boolean {
    const isInside = !!this.scrollboxNode?.contains(touch.target as Node);
    return isInside ? super.shouldTouchBubble(touch) : true;
  }

  override touchSwipeBegin(touch: Touch): any {
    this.isHandedOn = false;
    if (!this.shouldTouchBubble(touch)) return super.touchSwipeBegin(touch);
    if (!this.parent?.canScroll?.(touch)) return false;
    this.isHandedOn = true;
    this.parent.beginScroll(touch);
    return true;
  }

  override touchSwipeMove(touch: Touch): any {
    if (this.isHandedOn) this.parent?.scroll(touch);
    else super.touchSwipeMove(touch);
  }

  override touchSwipeEnd(touch: Touch): any {
    touch.evt.handled = true;
    if (this.isHandedOn) this.parent?.endScroll(touch);
    else super.touchSwipeEnd(touch);
    this.isHandedOn = false;
  }

  override touchTap(): any {
    this.controller?.viewTap?.();
  }

  // For the document's view

  setMapID(id: string): void {
    this.mapID = id;
  }

  beforeViewHidden(arg?: unknown): void {
    this.keepPlace();
    if (this.mapID) all[this.mapID]?.beforeViewHidden?.(arg);
    this.mapID = undefined;
  }

  getCaptureDimensions(): Rect | undefined {
    return this.docLayout?.getCaptureDimensions();
  }
}
