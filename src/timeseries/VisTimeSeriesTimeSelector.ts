import { findTouched, TOUCH_MARK } from "../charts/touched";
import { VisChartUtils } from "../charts/VisChartUtils";
import { mix, scriptClass } from "../core/classes";
import { plainPixel } from "../core/density";
import { AndroidVis } from "../vis/AndroidVis";
import { css } from "../widgets/css";
import { slot } from "../widgets/slot";
import { _HasTouchScroller, type ScrollerConfig } from "../widgets/touch/_HasTouchScroller";
import { _TouchGestures, type Touch } from "../widgets/touch/_TouchGestures";
import { scrollContent } from "./scrollContent";
import type { VisTimeSeries } from "./VisTimeSeries";

const LABEL = "timeseries-intervals";
const FONT = `bold ${Math.round(15 * plainPixel())}px Roboto, sans-serif`;
/** Pixels between labels that are too wide for their slots. */
const LEAST_GAP = 20 * plainPixel();

/** The strip of named intervals. It scrolls when they don't fit. */
@scriptClass("zorvquib.VisTimeSeriesTimeSelector")
export class VisTimeSeriesTimeSelector extends mix(AndroidVis, _TouchGestures, _HasTouchScroller) {
  override scrollerConfig: ScrollerConfig = { bounces: false, showScrollbars: false, useTranslate3d: true };
  scrollPast = false;
  /** Pixels of the labels and the gaps around them. */
  _listWidth = 0;
  isAndroidTab = false;
  /** The strip's left edge within the chart. */
  offsetx = 0;
  widget!: VisTimeSeries;
  chartStatus!: VisTimeSeries["chartStatus"];

  timeSelectorListContainer!: HTMLElement;
  timeSelectorList!: HTMLElement;
  override markupString =
    `<div id="{@id}" class="zorvquib-timeseries-timeselector-div" style="left:{@offsetx}px">` +
    `<div class="quib-interval-list"></div></div>`;
  override markupSlots = {
    timeSelectorListContainer: slot(),
    timeSelectorList: slot(0),
  };

  override postBuildRendering(): boolean | void {
    this.scrollerConfig.scrollEl = this.timeSelectorList;
    super.postBuildRendering();
    this.reRender();
  }

  override reRender(): void {
    this.drawTimeSelectorLabels();
    this.syncSelectorScroller();
  }

  drawTimeSelectorLabels(): void {
    const { widget, chartStatus, domNode, timeSelectorList } = this;
    const { rl: entries = [] } = widget.baseModel?.vp ?? {};
    const { l, r, t } = widget.margin;
    const width = widget.getWidth() - l - r;
    Object.assign(domNode!.style, { width: `${width}px`, height: `${t}px` });
    if (!timeSelectorList.childElementCount && entries.length) {
      widget.currSelection = undefined;
      timeSelectorList.append(this.createWhiteSpace());
      entries.forEach(({ n }, index) => {
        const label = this.createLabel(n, index);
        const isChosen = !chartStatus.usingCustomInterval && widget.markedInterval === index;
        this.toggleSelected(label, isChosen);
        if (isChosen) widget.currSelection = label;
        timeSelectorList.append(label, this.createWhiteSpace());
      });
    }
    // The widths are reckoned: to read them would lay out the page.
    const slot = width / (entries.length + 1);
    const spaces = [...timeSelectorList.children].filter((_, n) => n % 2 === 0) as HTMLElement[];
    this._listWidth = 0;
    entries.forEach(({ n: text }, n) => {
      const labelWidth = widget.getTextWidth(text, FONT, 1, LABEL);
      const gap = labelWidth < slot ? slot - labelWidth : LEAST_GAP;
      for (const space of n ? [spaces[n + 1]!] : spaces.slice(0, 2)) {
        space.style.width = `${gap}px`;
        this._listWidth += gap;
      }
      this._listWidth += labelWidth;
    });
  }

  createLabel(text: string, index: number): HTMLElement {
    const label = document.createElement("div");
    label.id = label.className = LABEL;
    label.textContent = text;
    label.setAttribute(TOUCH_MARK, "S");
    label.setAttribute("value", String(index));
    label.style.font = FONT;
    return label;
  }

  createWhiteSpace(): HTMLElement {
    const space = document.createElement("div");
    space.className = "quib-interval-space";
    return space;
  }

  toggleSelected(label: HTMLElement, isSelected: boolean): void {
    const { backgroundClr, textClr } = this.widget.formatProp;
    const [background, text] = isSelected ? [textClr, backgroundClr] : [undefined, textClr];
    label.style.backgroundColor = VisChartUtils.rgb2rgbStr(background);
    label.style.color = VisChartUtils.rgb2rgbStr(text);
  }

  toggleGlowEffect(label: HTMLElement, glows: boolean): void {
    if (glows) css.applyShadow(label, 0, 0, 20 * plainPixel(), this.widget.glowColor);
    else css.removeShadow(label);
  }

  syncSelectorScroller(): void {
    const { margin } = this.widget;
    const room = this.widget.getWidth() - margin.l - margin.r;
    this.scrollPast = scrollContent(this._scroller!, "x", this._listWidth, room);
  }

  /** Nobody asks where it lies in the page. */
  override adjustWidgetOffsets(): void {}

  // Touch

  override touchBegin(touch: Touch): boolean | void {
    this.widget.hiddenTooltipAndShowTimeSelector();
    return super.touchBegin(touch);
  }

  /** A held label is chosen too, and glows until the finger leaves. */
  override touchSelectBegin({ target }: Touch): void {
    this.choose(target);
  }

  override touchSelectEnd(): void {
    this.endGlow();
  }

  override touchTap({ target }: Touch): void {
    this.choose(target);
    this.endGlow();
  }

  choose(target: Node): void {
    const touched = findTouched(target, this.domNode);
    if (touched) this.widget.timeSelectorOnClick(touched);
  }

  endGlow(): void {
    const { currSelection } = this.widget;
    if (currSelection) this.toggleGlowEffect(currSelection, false);
  }
}
