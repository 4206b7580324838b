/**
 * The image layout of documents whose bundle is that of the grid: a single map that fingers move and zoom. What is drawn
 * on it, and what touches do besides, is for classes that build on it.
 */

import { sizeCanvas } from "../charts/canvas";
import { VisChartUtils } from "../charts/VisChartUtils";
import { mix, type Props, scriptClass } from "../core/classes";
import type { Subscription } from "../core/publisher";
import { publish } from "../core/root";
import { completeRows, findTitlePlaces } from "../models/grid/headerRows";
import { AndroidVis } from "../vis/AndroidVis";
import { ZOOM_SCROLLING } from "../vis/pinch";
import { dom } from "../widgets/dom";
import { namedSlots } from "../widgets/namedSlots";
import { _HasTouchScroller, type ScrollerConfig } from "../widgets/touch/_HasTouchScroller";
import { _TouchGestures, type Touch } from "../widgets/touch/_TouchGestures";
import type { TouchScroller } from "../widgets/touch/TouchScroller";
import { touchManager } from "../widgets/touch/touchManager";
import { _ZoomsByFingers, MOST } from "./_ZoomsByFingers";
import { SIZES } from "./constants";
import type { Point } from "./geometry";
import { findFormIndices } from "./scopes";

/**
 * Holds one map on two stacked canvases and turns touches into zooming, scrolling or calls of
 * hooks that are empty here. postBuildRendering sizes the canvases, reads the attribute indices
 * from the data and starts listening. Touches are given coordinates within the widget before most
 * hooks see them, while those with the ctrl key go to the zoom instead. After a zoom, postScale
 * updates the scroller and then redraws through refreshWidget. scaleFactor links these steps,
 * since both the scroll range and the drawn size follow from it.
 */
const { loadingIndicatorFontSize: _a, loadingIndicatorDivHeight: _b, loadingIndicatorDivWidth: _c, ...OTHERS } = SIZES;
/**
 * What is left after taking out the sizes of the loading indicator and the subtitle; setFontByDPI
 * copies just these onto the widget.
 */
const { subTitleHeight: _d, subTitleFontSize: _e, subTitlePadding: _f, ...OWN_SIZES } = OTHERS;

type WidgetTouch = Touch & { widgetX?: number; widgetY?: number };

/**
 * Both canvases sit in scrollableCanvasDiv, the element that scrolls, so they move together. The
 * highlight canvas lies above the animation canvas, and the tooltip above both. The data-slot
 * names have to match the fields declared in the class.
 */
const markupString =
  `<div id="{@id}" class="zorvquib-Chart {@cssClass}" style="position:absolute;overflow:hidden;width:{@width}px;height:{@height}px;top:{@top}px;left:{@left}px;z-index:{@zIndex}">` +
  `<div data-slot="scrollableCanvasDiv" style="position:absolute;left:0;top:0;width:{@width}px">` +
  `<canvas data-slot="highlightCanvas" style="position:absolute;left:0;top:0;z-index:1"></canvas>` +
  `<canvas data-slot="animationCanvas" style="position:absolute;left:0;top:0"></canvas></div>` +
  `<div data-slot="tooltip" class="zorvquib-ImageLayout-tooltip" clk="clk" style="z-index:2"><table style="margin:0.3125rem 0.4375rem"></table></div>` +
  `<div data-slot="infowindowAnchor" style="position:absolute;width:1.125rem;height:1.125rem;z-index:-1"></div>` +
  `<div data-slot="cssDiv" style="display:none"></div>` +
  `<div data-slot="errorMessage" style="position:absolute;top:35%;text-align:center;overflow-wrap:anywhere"></div></div>`;

@scriptClass("AndroidImageLayout")
export class AndroidImageLayout extends mix(AndroidVis, _TouchGestures, _HasTouchScroller, _ZoomsByFingers) {
  override scrollerConfig = ZOOM_SCROLLING;
  isTablet = true;
  utils = VisChartUtils;
  /**
   * touchTap relies on taps being counted to tell a double tap from a single one.
   */
  override multiTap = true;
  sbwh = 0;
  override fixedFinger = { pageX: 100, pageY: 100 };
  attrFormIndices: number[][] | null = null;
  areaBubbleAttrIndex = -1;
  areaBubbleAttrFormCount = 0;
  /** Place of an element → its row. */
  headerIndexLineIndexObj: Record<number, number> = {};
  realtimeInfowindowOn = false;
  savedInfowindowOn = false;
  currSelectedObj: unknown = null;
  currSelectedObjBackup: unknown = null;
  private fullScreenListener?: Subscription;
  declare scrollableCanvasDiv: HTMLElement;
  declare highlightCanvas: HTMLCanvasElement;
  declare animationCanvas: HTMLCanvasElement;
  declare tooltip: HTMLElement;
  override markupString = markupString;
  override markupSlots = namedSlots(markupString);

  override init(props?: Props): void {
    super.init(props);
    // A new object for each widget; getAreaBubbleAttrElems fills it.
    this.headerIndexLineIndexObj = {};
  }

  // For classes that draw

  createTooltipTable(): void {}
  drawMap(): void {}
  highlightPoint(): void {}
  touchSelectBegin_mouseOver(_touch: WidgetTouch): void {}
  touchSelectMove_mouseMove(_touch: WidgetTouch): void {}
  touchSelectEnd_mouseOut(_touch: WidgetTouch): void {}
  touchSwipeBegin_mouseDown(_touch: WidgetTouch): void {}
  touchTap_click(_touch: WidgetTouch): void {}
  touchDblTap_dblClick(_touch: WidgetTouch): void {}

  // Rendering

  override postBuildRendering(): boolean | void {
    const [width, height] = [this.getWidth(), this.getHeight()];
    // A zoom to the most needs no other canvas.
    for (const canvas of [this.highlightCanvas, this.animationCanvas]) sizeCanvas(canvas, MOST * width, MOST * height);
    this.createTooltipTable();
    // Comes before the form count, which is the length of the first list found here, or 0 without
    // attributes.
    this.attrFormIndices = this.getAttrFormIndices();
    this.areaBubbleAttrIndex = this.getAreaBubbleAttrIndex();
    this.areaBubbleAttrFormCount = this.attrFormIndices?.[0]?.length ?? 0;
    // Before the gestures hear of the touch, which may close the window.
    dom.attachEvent(this.domNode!, dom.TOUCHSTART, () => this.noteState(), true);
    const result = super.postBuildRendering();
    // The handler is passed by name, so renaming adjustWidgetOffsets would break it without a type
    // error.
    this.fullScreenListener = touchManager.attachEventListener("fullScreenStateChange", this.id, "adjustWidgetOffsets");
    return result;
  }

  override unrender(keepDom?: boolean): void {
    this.fullScreenListener?.clear();
    // Forgotten once cleared, so a second unrender has nothing to clear again.
    this.fullScreenListener = undefined;
    super.unrender(keepDom);
  }

  override initScroller(scroller: TouchScroller): void {
    scroller.vScroll = scroller.hScroll = true;
  }

  /**
   * The range is what the zoom adds: 400 wide at a factor of 2 scrolls from 0 to 400, and at 1 not
   * at all. The origin is pulled back to the new end, or zooming out would leave the map scrolled
   * past its edge. From an origin of 300, a factor of 1.5 gives 200.
   */
  override updateScrollerConfig(): ScrollerConfig {
    const { scrollerConfig: config, scaleFactor } = this;
    const [x, y] = [this.getWidth() * (scaleFactor - 1), this.getHeight() * (scaleFactor - 1)];
    config.scrollEl = this.scrollableCanvasDiv;
    config.offset = { x: { start: 0, end: x }, y: { start: 0, end: y } };
    config.origin = { x: Math.min(config.origin?.x ?? 0, x), y: Math.min(config.origin?.y ?? 0, y) };
    return config;
  }

  /** The sizes of what is drawn. */
  setFontByDPI(): void {
    Object.assign(this, OWN_SIZES);
  }

  // The rows

  getAttrFormIndices(): number[][] | null {
    // Missing data is treated as data without titles, and null stands for no attributes.
    const places = findTitlePlaces(this.getData() ?? {});
    return places.length ? findFormIndices(places) : null;
  }

  getAreaBubbleAttrIndex(): number {
    // The first attribute on the rows, or -1 if there is none.
    return this.getData()?.gts?.row?.length ? 0 : -1;
  }

  /** Element name in lower case → its place. */
  getAreaBubbleAttrElems(): Record<string, number> {
    const data = this.getData();
    const [title] = data?.gts?.row ?? [];
    // Without a prototype, so an element called constructor isn't mistaken for one already found.
    const found: Record<string, number> = Object.create(null);
    if (!data || !title) return found;
    completeRows(data, findTitlePlaces(data)).forEach(([cell], line) => {
      // A row without an element gets -1 and is skipped.
      const index = cell?.idx ?? -1;
      const name = index >= 0 ? title.es?.[index]?.n : undefined;
      if (name === undefined) return;
      // Names that differ only in case share a key, and the later row wins.
      found[String(name).toLowerCase()] = index;
      // Filled along the way, so the rows can be looked up only after this method has run. An
      // element on several rows keeps the last one.
      this.headerIndexLineIndexObj[index] = line;
    });
    return found;
  }

  // Fingers

  isTouchedOnWidget(touch: Pick<Touch, "pageX" | "pageY">): boolean {
    const { x, y } = this.placeOf(touch);
    // The edges count as outside: in a width of 400, neither 0 nor 400 is a touch on the widget.
    return x > 0 && x < this.getWidth() && y > 0 && y < this.getHeight();
  }

  getWidgetXY(touch: WidgetTouch): void {
    const { x, y } = this.placeOf(touch);
    touch.widgetX = x;
    touch.widgetY = y;
  }

  /**
   * Keeps the selection and the infowindow state as they were when the finger came down, because
   * the gestures that follow may change both.
   */
  private noteState(): void {
    this.savedInfowindowOn = this.realtimeInfowindowOn;
    this.currSelectedObjBackup = this.currSelectedObj;
  }

  override touchSelectBegin(touch: Touch): any {
    this.route(touch, "touchMultiBegin", "touchSelectBegin_mouseOver");
  }

  override touchSelectMove(touch: Touch): any {
    this.route(touch, "touchMultiMove", "touchSelectMove_mouseMove");
  }

  override touchSelectEnd(touch: Touch): any {
    this.route(touch, "touchMultiEnd", "touchSelectEnd_mouseOut");
  }

  /**
   * With the ctrl key the touch goes to the zoom and the hook isn't called. Otherwise widgetX and
   * widgetY are set first, since the hooks work in coordinates of the widget.
   */
  private route(
    touch: Touch,
    zoom: "touchMultiBegin" | "touchMultiMove" | "touchMultiEnd",
    own: "touchSelectBegin_mouseOver" | "touchSelectMove_mouseMove" | "touchSelectEnd_mouseOut",
  ): void {
    if (touch.evt?.ctrlKey) {
      this[zoom](touch);
      return;
    }
    this.getWidgetXY(touch);
    this[own](touch);
  }

  override touchSwipeBegin(touch: Touch): any {
    // The hook runs before the inherited swipe starts. This method doesn't fill widgetX and
    // widgetY itself.
    this.touchSwipeBegin_mouseDown(touch);
    return super.touchSwipeBegin(touch);
  }

  override touchTap(touch: Touch): void {
    this.getWidgetXY(touch);
    // Exactly two taps make a double tap; any other count, three included, is a click.
    if (touch.count === 2) this.touchDblTap_dblClick(touch);
    else this.touchTap_click(touch);
  }

  // Zoom

  override placeOf({ pageX, pageY }: Pick<Touch, "pageX" | "pageY">): Point {
    const { touchX: x, touchY: y } = this.utils.getTouchXYOnWidget(pageX, pageY, this);
    return { x, y };
  }

  /**
   * For the zoom: at a factor of 2, a widget of 300 by 200 has 600 by 400 drawn in a room of 300
   * by 200.
   */
  override getSizes(): { drawn: Point; room: Point } {
    const [x, y] = [this.getWidth(), this.getHeight()];
    return { drawn: { x: x * this.scaleFactor, y: y * this.scaleFactor }, room: { x, y } };
  }

  override touchMultiBegin(touch: Touch): any {
    // A tooltip placed for the old scale would no longer point at its spot.
    this.hideTooltip();
    return super.touchMultiBegin(touch);
  }

  override postScale(): void {
    super.postScale();
    // After the inherited step and before the redraw, so that the scroll range suits the new scale
    // by the time the map is drawn.
    this.updateScroller();
    this.refreshWidget();
  }

  refreshWidget(): void {
    this.drawMap();
    this.highlightPoint();
  }
}

publish("zorvquib.AndroidImageLayout", AndroidImageLayout);
