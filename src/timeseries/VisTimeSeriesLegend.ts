import { findTouched, TOUCH_MARK } from "../charts/touched";
import { VisChartUtils } from "../charts/VisChartUtils";
import { mix, scriptClass } from "../core/classes";
import { plainPixel } from "../core/density";
import { string } from "../core/util/string";
import { AndroidVis } from "../vis/AndroidVis";
import { slot } from "../widgets/slot";
import { _HasTouchScroller, type ScrollerConfig } from "../widgets/touch/_HasTouchScroller";
import { _TouchGestures, type Touch } from "../widgets/touch/_TouchGestures";
import { scrollContent } from "./scrollContent";
import type { VisTimeSeries } from "./VisTimeSeries";

const NAME = "timeseries-legendAttr";
const SHADOW = "timeseries-legend-switcher-shadow";
const scaled = (pixels: number) => Math.round(pixels * plainPixel());
const FONT = `bold ${scaled(14)}px Roboto, sans-serif`;
const EMPHASIS_FONT = `bold ${scaled(18)}px Roboto, sans-serif`;
const SWITCHER_HEIGHT = scaled(30);
const CLOSED_WIDTH = scaled(40);
/** Free pixels below the names. */
const BOTTOM = scaled(15);
/** Pixels of an open bar that its names can't have. */
const PADDING = scaled(12);

/** The bar with the names of the lines: a strip of dots until it is opened. A name that is tapped is emphasised. */
@scriptClass("zorvquib.VisTimeSeriesLegend")
export class VisTimeSeriesLegend extends mix(AndroidVis, _TouchGestures, _HasTouchScroller) {
  override scrollerConfig: ScrollerConfig = { bounces: false, showScrollbars: false, useTranslate3d: true };
  override multiTouch = true;
  scrollPast = false;
  isAndroidTab = false;
  widget!: VisTimeSeries;
  utils = VisChartUtils;
  legendBarWidth = scaled(30);
  isLegendBarOpen = false;
  isLegendSelected = false;
  legendSelectedIndex = -1;
  /** The width of the widest name. */
  maxLegendAttrLength = 0;
  /** Pixels from one dot of the closed bar to the next. */
  y_axis_interval = scaled(25);

  legendBarDiv!: HTMLElement;
  legendBarSwitcher!: HTMLElement;
  triangle!: HTMLElement;
  switcherShadow!: HTMLElement;
  legendListDivContainer!: HTMLElement;
  legendListDiv!: HTMLElement;
  /** Frames the bar, and holds the dots of a closed one. */
  legendOutline!: HTMLElement;
  override markupString =
    `<div id="{@id}" class="quib-legend-bar" style="top:{@top}px"><div class="quib-legend-outline" ${TOUCH_MARK}="C"></div>` +
    `<div class="zorvquib-timeseries-legend-List-Div"><div></div></div>` +
    `<div class="zorvquib-timeseries-legend-switcher" ${TOUCH_MARK}="S"><div></div><div></div></div></div>`;
  override markupSlots = {
    legendBarDiv: slot(),
    legendOutline: slot(0),
    legendListDivContainer: slot(1),
    legendListDiv: slot(1, 0),
    legendBarSwitcher: slot(2),
    switcherShadow: slot(2, 0),
    triangle: slot(2, -1),
  };

  // Rendering

  override postBuildRendering(): boolean | void {
    const { series } = this.widget.model!;
    const isSingle = series.length === 1;
    this.calculateHeight();
    this.findEmphasised();
    this.calculateMaxLegendAttrLength(isSingle);
    this.calculateAndSetLegendWidth();
    this.scrollerConfig.scrollEl = this.legendListDiv;
    super.postBuildRendering();
    this.renderLegend();
    this.syncLegendScroller();
  }

  override reRender(): void {
    this.domNode!.style.top = `${this.widget.margin.t}px`;
    this.calculateAndSetLegendWidth();
    this.calculateHeight();
    this.renderLegend();
    this.syncLegendScroller();
  }

  /** The chart has got other lines. */
  showNewLines(): void {
    this.legendListDiv.replaceChildren();
    this.findEmphasised();
    this.calculateMaxLegendAttrLength(this.widget.model!.series.length === 1);
    this.reRender();
  }

  calculateHeight(): void {
    const { margin, slaveChartHeight } = this.widget;
    this.height = slaveChartHeight - margin.t - margin.b;
  }

  calculateMaxLegendAttrLength(isSingle: boolean): void {
    const { widget } = this;
    const font = isSingle ? EMPHASIS_FONT : FONT;
    const widths = widget.model!.series.map((_, n) => widget.getTextWidth(this.nameOf(n), font, 1, NAME));
    this.maxLegendAttrLength = Math.max(0, ...widths);
  }

  /** The chart gets what the bar leaves. */
  calculateAndSetLegendWidth(): void {
    const { widget, isLegendBarOpen, maxLegendAttrLength } = this;
    const widest = (widget.getWidth() - scaled(50)) * 0.3 + scaled(20);
    this.legendBarWidth = isLegendBarOpen ? Math.min(widest, maxLegendAttrLength) : CLOSED_WIDTH;
    widget.setlegendStatus(isLegendBarOpen, this.legendBarWidth);
  }

  /** Data may come encoded. */
  nameOf(index: number): string {
    const { widget } = this;
    const { colHeaders, series } = widget.model!;
    return string.decodeHtmlString(widget.getLegendName(colHeaders, series[index]!, index));
  }

  renderLegend(showSwitcherShadow?: boolean): void {
    const { widget, isLegendBarOpen, legendBarWidth, legendListDiv, legendListDivContainer } = this;
    const { series } = widget.model!;
    const height = this.getHeight();
    const width = `${legendBarWidth}px`;
    Object.assign(this.domNode!.style, { width, height: `${height}px` });
    Object.assign(this.legendBarSwitcher.style, { width, height: `${SWITCHER_HEIGHT}px` });
    if (!legendListDiv.childElementCount) {
      const names = series.map((_, n) => this.createName(n));
      legendListDiv.append(...names);
      // Measured once, so that the dots stay in their places.
      legendListDivContainer.style.display = "block";
      this.y_axis_interval = Math.max(names.at(-1)?.offsetHeight ?? 0, scaled(25));
    }
    legendListDivContainer.style.display = isLegendBarOpen ? "block" : "none";
    Object.assign(legendListDivContainer.style, {
      width,
      height: `${height - SWITCHER_HEIGHT - BOTTOM}px`,
      top: `${SWITCHER_HEIGHT}px`,
    });
    this.domNode!.style.color = VisChartUtils.rgb2rgbStr(widget.formatProp.textClr);
    this.legendOutline.replaceChildren(...(isLegendBarOpen ? [] : this.createDots(height)));
    this.toggleTriangle(isLegendBarOpen);
    this.switcherShadow.className = showSwitcherShadow ? SHADOW : "";
  }

  createName(index: number): HTMLElement {
    const name = document.createElement("div");
    name.id = `legendAttr${index}`;
    name.className = NAME;
    name.textContent = this.nameOf(index);
    name.setAttribute(TOUCH_MARK, "LA");
    name.setAttribute("vIndex", String(index));
    name.style.font = this.isEmphasised(index) ? EMPHASIS_FONT : FONT;
    name.style.color = this.widget.getSerieColor(index);
    return name;
  }

  /** As many as there is room for. */
  createDots(height: number): HTMLElement[] {
    const { widget, y_axis_interval } = this;
    const room = Math.ceil((height - BOTTOM - 1.5 * y_axis_interval) / y_axis_interval);
    return widget.model!.series.slice(0, Math.max(room, 0)).map((_: unknown, n: number) => {
      const dot = document.createElement("div");
      dot.className = "quib-legend-dot";
      dot.style.top = `${(n + 1.5) * y_axis_interval}px`;
      dot.style.backgroundColor = widget.getSerieColor(n);
      return dot;
    });
  }

  /** An open bar's arrow points to where it closes. */
  toggleTriangle(isOpen: boolean): void {
    this.triangle.className = `quib-legend-triangle ${isOpen ? "open" : ""}`;
  }

  syncLegendScroller(): void {
    const room = this.getHeight() - SWITCHER_HEIGHT - BOTTOM;
    const length = this.isLegendBarOpen ? this.legendListDiv.offsetHeight : 0;
    this.scrollPast = scrollContent(this._scroller!, "y", length, room);
  }

  // What people choose

  switchLegendBar(): void {
    this.isLegendBarOpen = !this.isLegendBarOpen;
    this.calculateAndSetLegendWidth();
    this.widget.reDrawSlaveChartImpl();
    this.renderLegend(true);
    this.syncLegendScroller();
  }

  isEmphasised(index: number): boolean {
    return this.isLegendSelected && this.legendSelectedIndex === index;
  }

  /** Emphasises a line, or none for -1. */
  emphasise(index: number, isAlone = false): void {
    this.isLegendSelected = index >= 0;
    this.legendSelectedIndex = index;
    this.widget.setLegendSelected(this.isLegendSelected, index, isAlone);
  }

  /** The lines of other data stand in other places. A line that is gone leaves the emphasis to none. */
  private findEmphasised(): void {
    const { series } = this.widget.model!;
    const { isSelectedAlone, legendSelectedName } = this.widget.chartStatus;
    if (series.length === 1) this.emphasise(0, true);
    else if (isSelectedAlone) this.emphasise(-1);
    else if (this.isLegendSelected) {
      const isChosen = (index: number) => !!series[index] && this.nameOf(index) === legendSelectedName;
      if (!isChosen(this.legendSelectedIndex)) this.emphasise(series.findIndex((_, index) => isChosen(index)));
    }
  }

  handleLegendItemTap(index: number): void {
    const { widget } = this;
    if (widget.model!.series.length === 1) return;
    const was = this.legendSelectedIndex;
    this.emphasise(this.isEmphasised(index) ? -1 : index);
    this.hiddenLegendGlowEffect(was);
    this.enableLegendGlowEffect(this.legendSelectedIndex);
    widget.reDrawSlaveChart();
  }

  enableLegendGlowEffect(index: number): void {
    const name = this.legendListDiv.children[index] as HTMLElement | undefined;
    if (name) name.style.font = EMPHASIS_FONT;
  }

  hiddenLegendGlowEffect(index: number): void {
    const name = this.legendListDiv.children[index] as HTMLElement | undefined;
    if (name) name.style.font = FONT;
  }

  hiddenSwitcherArrowGlowEffect(): void {
    this.switcherShadow.className = "";
  }

  /** Nobody asks where it lies in the page. */
  override adjustWidgetOffsets(): void {}

  // Touch

  /** Whether a tap there opens or closes the bar. */
  private isSwitch(value?: string): boolean {
    return value === "S" || (value === "C" && !this.isLegendBarOpen);
  }

  /** The switch glows, and does no more yet: the finger may be about to swipe. */
  override touchBegin(touch: Touch): boolean | void {
    this.widget.hiddenTooltipAndShowTimeSelector();
    if (this.isSwitch(findTouched(touch.target, this.domNode)?.value)) this.switcherShadow.className = SHADOW;
    return super.touchBegin(touch);
  }

  override touchSwipeBegin(touch: Touch): boolean | void {
    this.hiddenSwitcherArrowGlowEffect();
    return super.touchSwipeBegin(touch);
  }

  override touchTap({ target }: Touch): void {
    const touched = findTouched(target, this.domNode);
    if (touched?.value === "LA") this.handleLegendItemTap(Number(touched.node.getAttribute("vIndex")));
    else if (this.isSwitch(touched?.value)) this.switchLegendBar();
  }

  /** A name that is cut off shows whole while it is held. */
  override touchSelectBegin({ target }: Touch): void {
    const touched = findTouched(target, this.domNode);
    if (touched?.value !== "LA") {
      if (this.isSwitch(touched?.value)) this.switchLegendBar();
      return;
    }
    const index = Number(touched.node.getAttribute("vIndex"));
    const font = this.isEmphasised(index) ? EMPHASIS_FONT : FONT;
    const width = this.widget.getTextWidth(this.nameOf(index), font, 1, NAME);
    if (width > this.legendBarWidth - PADDING) this.widget.showLegendTooltip(touched.node);
  }

  override touchSelectEnd(): void {
    this.widget.hiddenLegendTooltip();
  }

  override touchMultiBegin(): void {
    this.widget.hiddenLegendTooltip();
  }

  override touchEnd(touch: Touch): void {
    this.hiddenSwitcherArrowGlowEffect();
    super.touchEnd(touch);
  }

  override onCrossWidgetMultitouch(): void {
    this.widget.hiddenLegendTooltip();
    this.hiddenSwitcherArrowGlowEffect();
  }
}
