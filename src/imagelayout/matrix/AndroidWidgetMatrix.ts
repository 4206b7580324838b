/** The table of maps under the fingers: it scrolls and zooms, and finds out which shape of which map is meant. */

import { VisChartUtils } from "../../charts/VisChartUtils";
import { mix, scriptClass } from "../../core/classes";
import type { Subscription } from "../../core/publisher";
import { Pinch, ZOOM_SCROLLING } from "../../vis/pinch";
import { dom, type Point } from "../../widgets/dom";
import { slot } from "../../widgets/slot";
import { _HasTouchScroller, type ScrollerConfig } from "../../widgets/touch/_HasTouchScroller";
import { _TouchGestures, type Touch } from "../../widgets/touch/_TouchGestures";
import { _ZoomsByFingers, LEAST } from "../_ZoomsByFingers";
import type { AndroidVisMap } from "../AndroidVisMap";
import type { Hit } from "../hit";
import type { AndroidBaseImageLayoutPrototype as ImageMap } from "../map/AndroidBaseImageLayoutPrototype";
import { WidgetMatrixForAndroid } from "./WidgetMatrixForAndroid";

/** Screens above and below the view whose maps stay drawn. */
const NEAR = 2;

@scriptClass("zorvquib.AndroidWidgetMatrix")
export class AndroidWidgetMatrix extends mix(
  WidgetMatrixForAndroid,
  _TouchGestures,
  _HasTouchScroller,
  _ZoomsByFingers,
) {
  declare APIOwner: AndroidVisMap;
  utils = VisChartUtils;
  override scrollerConfig = ZOOM_SCROLLING;
  override multiTap = true;
  override canvasScrolled = true;
  beingScrolled = false;
  /** A held finger moves an information window along. */
  touchSelectWithIfw = false;
  private listeners: Subscription[] = [];
  declare tooltip: HTMLElement;

  override markupString = WidgetMatrixForAndroid.prototype.markupString.replace(
    `<div style="visibility:hidden">`,
    `<div id="{@id}-tooltip" class="zorvquib-ImageLayout-tooltip" clk="clk" style="z-index:2"><table style="margin:0.3125rem 0.4375rem"></table></div><div style="visibility:hidden">`,
  );
  override markupSlots = {
    ...WidgetMatrixForAndroid.prototype.markupSlots,
    tooltip: slot(1),
  };

  // Rendering

  override postBuildRendering(): boolean | void {
    const owner = this.APIOwner;
    // Before the gestures hear of the touch, which may close the window: what they do depends on what was there.
    if (owner) dom.attachEvent(this.domNode!, dom.TOUCHSTART, () => this.noteState(), true);
    const result = super.postBuildRendering();
    const scroller = this._scroller!;
    if (!this.listeners.length) {
      this.listeners = [
        scroller.attachEventListener("scrollDone", this.id, (point: any) => this.onScrollDone(point)),
        scroller.attachEventListener("scrollMoved", this.id, (point: any) => this.onScrollMoved(point)),
      ];
    }
    owner?.createTooltipTable();
    return result;
  }

  private noteState(): void {
    const owner = this.APIOwner;
    owner.savedInfowindowOn = owner.realtimeInfowindowOn;
    owner.currSelectedObjBackup = owner.currSelectedObj;
  }

  override unrender(keepDom?: boolean): void {
    this.chartsPool.clear();
    this.activeCharts.clear();
    this.listeners = [];
    super.unrender(keepDom);
  }

  override updateScrollerConfig(): ScrollerConfig {
    const { scrollerConfig: config, cols, rows } = this;
    config.scrollEl = this.domCanvas;
    config.offset!.x = { start: 0, end: cols.range.e };
    config.offset!.y = { start: 0, end: rows.range.e };
    return config;
  }

  updateOrigin({ x, y }: Point): void {
    Object.assign(this.origin, { x, y });
  }

  /** The matrix corrects its place after a zoom; the scroller has to follow. */
  override scrollTo(x?: number, y?: number): void {
    super.scrollTo(x, y);
    if (this._scroller?.scrollEl) this._scroller.scrollTo(this.origin.x, this.origin.y);
  }

  private onScrollDone(point: Point): void {
    if (this.pinch) return;
    this.beingScrolled = false;
    this.updateOrigin(point);
    this.APIOwner?.manager?.drawCharts();
    this.getMapsAndDraw();
  }

  private onScrollMoved(point: Point): void {
    if (!this.beingScrolled) return;
    this.updateOrigin(point);
    this.APIOwner?.manager?.drawCharts();
  }

  /** Draws the maps that have come into view. */
  getMapsAndDraw(): void {
    for (const cell of this.activeCharts) {
      const map = this.APIOwner.mapIn(cell);
      if (map?.hasDrawnMap === false && !this.isFar(cell)) map.getMapAndDraw();
    }
  }

  /** The finger has to go over several screens to get there. */
  isFar(cell: HTMLElement): boolean {
    const { top, height } = this.getChartBBox(Number(cell.getAttribute("row")), 0, true);
    const reach = NEAR * this.height;
    return top + height < -reach || top > this.height + reach;
  }

  // What is touched

  getWidgetXY({ pageX, pageY }: Pick<Touch, "pageX" | "pageY">): Point {
    const { touchX: x, touchY: y } = this.utils.getTouchXYOnWidget(pageX, pageY, this.APIOwner);
    return { x, y };
  }

  /** The map under the finger, and the finger's place in it. */
  getMiniChartFromTouch(touch: Touch): { map: ImageMap; x: number; y: number } | undefined {
    const { cols, rows, APIOwner: owner } = this;
    const place = this.getWidgetXY(touch);
    const { x: left, y: top } = this.getScrollPos();
    const [x, y] = [place.x + left, place.y + top];
    if (cols.isBeyond(x) || rows.isBeyond(y)) return undefined;
    const [row, column] = [rows.hitTest(y), cols.hitTest(x)];
    const inside = { x: x - cols.positionOf(column), y: y - rows.positionOf(row) - owner.subTitleHeight };
    const map = inside.y > 0 ? owner.getMiniChart(row, column) : null;
    return map ? { map, ...inside } : undefined;
  }

  // A finger that is held

  override touchSelectBegin(touch: Touch): any {
    if (touch.evt?.ctrlKey) {
      this.touchMultiBegin(touch);
      return;
    }
    this.touchSelectWithIfw = this.APIOwner.savedInfowindowOn;
    this.followFinger(touch);
  }

  override touchSelectMove(touch: Touch): any {
    if (touch.evt?.ctrlKey) this.touchMultiMove(touch);
    else this.followFinger(touch);
  }

  override touchSelectEnd(touch: Touch): any {
    if (touch.evt?.ctrlKey) this.touchMultiEnd();
    this.APIOwner.touchedMiniChart = null;
    this.touchSelectWithIfw = false;
  }

  private followFinger(touch: Touch): void {
    const place = this.getMiniChartFromTouch(touch);
    this.APIOwner.touchedMiniChart = place?.map ?? null;
    const hit: Hit | null = place?.map.getAreaOrNearestBubble(false, place.x, place.y) ?? null;
    if (this.touchSelectWithIfw) this.handleTouchSelectWithIfw(hit);
    else this.handleTouchSelectNoIfw(hit);
  }

  handleTouchSelectWithIfw(hit: Hit | null): void {
    const owner = this.APIOwner;
    if (!hit || hit.hdrIndex < 0) {
      owner.closeInfowindow();
      return;
    }
    const { currSelectedObj: selected, currSelectedObjMiniChart, touchedMiniChart } = owner;
    const isSelected = selected?.touchVal === hit.touchVal && currSelectedObjMiniChart === touchedMiniChart;
    if (isSelected && owner.realtimeInfowindowOn) return;
    owner.select(hit);
    owner.showInfowindow(hit);
  }

  handleTouchSelectNoIfw(hit: Hit | null): void {
    const owner = this.APIOwner;
    if (!hit) owner.hideTooltip();
    else if (!this.isHovered(hit)) this.hover(hit);
    else owner.touchedMiniChart!.renderTooltip(hit.touchVal, hit.point.x, hit.point.y, hit.hdrIndex);
  }

  /** The same shape of the same map. */
  private isHovered({ touchVal }: Hit): boolean {
    const { currHoverObj, currHoverObjMiniChart, touchedMiniChart } = this.APIOwner;
    return currHoverObj?.touchVal === touchVal && currHoverObjMiniChart === touchedMiniChart;
  }

  private hover(hit: Hit): void {
    const owner = this.APIOwner;
    owner.currHoverObj = hit;
    owner.currHoverObjMiniChart = owner.touchedMiniChart;
    owner.highlightMiniCharts();
  }

  // Taps

  override touchTap(touch: Touch): void {
    if (touch.count === 2) {
      this.zoomOut(touch);
      return;
    }
    const place = this.getMiniChartFromTouch(touch);
    this.APIOwner.touchedMiniChart = place?.map ?? null;
    this.handleSingleTouchTap(touch, place);
  }

  handleSingleTouchTap({ target }: Touch, place?: { map: ImageMap; x: number; y: number }): void {
    const owner = this.APIOwner;
    if (owner.tooltipOn && dom.findAncestorByAttr(target, "clk", true, owner.domNode)) {
      owner.hideTooltip();
      return;
    }
    const hit: Hit | null = place?.map.getTouchedObj(true, place.x, place.y) ?? null;
    if (!hit) this.tapNothing();
    else if (hit.hdrIndex >= 0 && owner.pointCanBeSelected(hit)) {
      if (owner.wasSelected(hit)) this.tapSelected(hit);
      else this.tapShape(hit);
    } else if (this.isHovered(hit)) owner.hideTooltip();
    else this.hover(hit);
  }

  private tapNothing(): void {
    const owner = this.APIOwner;
    owner.hideTooltip();
    if (!owner.wasSelected() || !owner.hasNonifwTarget) return;
    this.clearBy(owner.getActionObj(null, true));
  }

  private clearBy(action: any): boolean {
    const owner = this.APIOwner;
    if (!action) return false;
    owner.select(null);
    owner.performAction([action]);
    return true;
  }

  private tapShape(hit: Hit): void {
    const owner = this.APIOwner;
    owner.hideTooltip();
    const action = owner.getActionObj(hit);
    if (!action) return;
    if (action.scObjList) {
      owner.select(hit);
      owner.performAction([action]);
      return;
    }
    owner.currLinkObj = hit;
    owner.currLinkObjMiniChart = owner.touchedMiniChart;
    owner.highlightMiniCharts();
    owner.performAction([action]);
    owner.currLinkObj = owner.currLinkObjMiniChart = null;
  }

  private tapSelected(hit: Hit): void {
    const owner = this.APIOwner;
    const isHovered = owner.currHoverObj?.touchVal === hit.touchVal;
    const clearing = owner.getActionObj(hit, true, true);
    const { sc } = owner.shapeTitle ?? {};
    if (!isHovered && sc && owner.opensWindowAgain({ scObjList: [{ sc }] }, !!clearing)) this.tapShape(hit);
    else if (!isHovered && owner.hasNonifwTarget) this.clearBy(clearing);
    owner.hideTooltip();
  }

  // Scrolling and zooming

  override touchSwipeBegin(touch: Touch): any {
    this.beingScrolled = true;
    this.APIOwner.hideTooltip();
    return super.touchSwipeBegin(touch);
  }

  override placeOf(at: Pick<Touch, "pageX" | "pageY">): Point {
    return this.getWidgetXY(at);
  }

  override getSizes(): { drawn: Point; room: Point } {
    const { cols, rows, width, height } = this;
    return { drawn: { x: cols.total, y: rows.total }, room: { x: width, y: height } };
  }

  override touchMultiBegin(touch: Touch): any {
    this.beingScrolled = false;
    this.APIOwner.hideTooltip();
    return super.touchMultiBegin(touch);
  }

  /** Back to the plain size, with the tapped point under the finger. */
  private zoomOut(touch: Touch): void {
    this.APIOwner.hideTooltip();
    if (this.scaleFactor === LEAST) return;
    this.finishSettling();
    const center = this.getWidgetXY(touch);
    this.pinch = new Pinch({ distance: 1, center }, this.getScrollPos());
    this.relScaleFactor = LEAST / this.scaleFactor;
    this.settle(this.pinch.targetAt({ distance: 1, center }, this.relScaleFactor));
  }

  override postScale(): void {
    const owner = this.APIOwner;
    const { x, y } = this.getScrollPos();
    super.postScale();
    if (!this._scroller || !owner) return;
    if (owner.hasMultiAttr) {
      for (const name of ["subTitleHeight", "subTitleFontSize", "subTitlePadding"] as const)
        owner[name] *= this.relScaleFactor;
    }
    this.refreshWidget({ x: Math.max(x, 0), y: Math.max(y, 0) });
  }

  /** Gives all cells their size at the new scale. */
  refreshWidget(origin: Point): void {
    const manager = this.APIOwner.manager!;
    this.clearCharts();
    manager.resizeRowCol(this, 0, this.scaleFactor);
    this.updateScroller(true);
    manager.scrollTo(Math.min(origin.x, this.cols.range.e), Math.min(origin.y, this.rows.range.e));
    this._scroller!.scrollTo(this.origin.x, this.origin.y);
    manager.drawCharts();
    this.getMapsAndDraw();
  }
}
