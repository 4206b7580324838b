/**
 * The detail chart: a window of the data in full width. More than the window is drawn, so that scrolling only moves what
 * is there; when the content rests, the window is read from its place and the drawing follows it.
 */

import { clearCanvas, sizeOf } from "../charts/canvas";
import type { DateRecord } from "../charts/dates";
import { INSET, pixelsPerUnit } from "../charts/geometry";
import { Y_LABELS_CLASS } from "../charts/labels";
import { type Class, defineMixin, type Mixed } from "../core/classes";
import { plainPixel } from "../core/density";
import { dom, type Point } from "../widgets/dom";
import type { TouchScroller } from "../widgets/touch/TouchScroller";
import type { _HasOverview } from "./_HasOverview";
import { bandAround, widthsOf } from "./band";
import { LineTiles } from "./LineTiles";

/** Pixels of the neighbours that a piece of the drawing draws too: lines and dots have a width. */
const AROUND = 10 * plainPixel();
/** Milliseconds between pieces that are painted before they are seen. */
const PAUSE = 30;
const PAINT_AHEAD = "paintAhead";
/** Pixels from the plot to the x labels. */
const LABEL_DISTANCE = 5 * plainPixel();

/** Lines of the page are sharp on every screen. One without a width or height is as thin as lines are. */
function newLine(place: { left: number; top: number; width?: number; height?: number }, color: string): HTMLElement {
  const line = document.createElement("div");
  line.className = "quib-chart-line";
  for (const [name, pixels] of Object.entries(place)) line.style.setProperty(name, `${pixels}px`);
  line.style.color = color;
  return line;
}

export const _HasDetailChart = defineMixin(
  "zorvquib._HasDetailChart",
  <S extends Class<Mixed<typeof _HasOverview>>>(Super: S) =>
    class extends Super {
      chartWidth = 0;
      totalChartWidth = 0;
      acContentWidth = 0;
      /** The width that the y labels need. */
      maxYLblWidth = 0;
      xdiv?: HTMLElement;
      /** The grid lines of the x labels. */
      _gridLines?: HTMLElement;
      /** The band that the labels were made for: they stay on their points when another one is drawn. */
      _labelled = { from: 0, to: 0 };
      _tiles?: LineTiles;
      /** The place of the content that is seen. */
      _contentX = 0;
      /** The last step of a scroll has reached an end of the data. */
      windowClipped = false;

      /** Marks the selected point. */
      highlightSelectedPoint(_context: CanvasRenderingContext2D): void {}
      hiddenTooltipAndShowTimeSelector(): void {}

      // Drawing

      override drawChart(): void {
        const { model, margin, utils } = this;
        if (model!.err || !model!.series) return;
        this.repairWindow();
        margin.l = utils.getLabelWidthForMargin(this, model!.mls ?? "");
        this.drawOverview();
        this.setMasterSlider();
        const { width, height } = sizeOf(this.canvas);
        if (width !== this.getWidth() || height !== this.slaveChartHeight) this.sizeCanvases();
        this.maxYLblWidth = this.getMaxTextWidth(model!.ylbls ?? []) + LABEL_DISTANCE;
        this.drawPreparation();
        this.syncScrollerToWindow();
      }

      /** Shows the marked interval when the stored window doesn't fit the data. */
      repairWindow(): void {
        let { rns, rne } = this.chartStatus;
        if (!rne || rns === undefined || rns < 0 || rne > this.windowSize) {
          this.chartStatus.usingCustomInterval = false;
          ({ rns = 0, rne = 0 } = this.model!);
          if (rne - rns < 2) [rns, rne] = rns > 0 ? [rne - 2, rne] : [rns, rns + 2];
        }
        this.updateRnsRne(rns, rne);
      }

      /** Chooses the band for the window, and lets the window fill the plot. */
      drawPreparation(): void {
        const { slaveChartHeight, windowSize, margin } = this;
        const { rns = 0, rne = 0, mvalues } = this.model!;
        const band = bandAround(windowSize, rns, rne);
        this.chartWidth = this.getChartWidthOnScreen();
        Object.assign(this, widthsOf(windowSize, rns, rne, band, this.chartWidth));
        this.ACrns = band.ACrns;
        this.ACrne = band.ACrne;
        this.RTY = pixelsPerUnit(mvalues, slaveChartHeight - margin.t - margin.b - plainPixel() - INSET);
        const height = `${slaveChartHeight}px`;
        Object.assign(this.itemsContainerNode.style, { width: `${this.chartWidth}px`, height });
        Object.assign(this.xLabelsDivContainer.style, { width: `${this.maxYLblWidth + this.chartWidth}px`, height });
        const { t, b } = margin;
        this.getTiles().reset({
          width: this.acContentWidth + AROUND,
          top: t - AROUND,
          height: slaveChartHeight - t - b + 2 * AROUND,
          shownWidth: this.chartWidth,
        });
      }

      getTiles(): LineTiles {
        this._tiles ??= new LineTiles(this.animationCanvasDiv, (context, left, right) => {
          const pointAt = (x: number) => this.ACrns + x / this.RTX;
          const from = Math.max(Math.floor(pointAt(left - AROUND)), this.ACrns);
          const to = Math.min(Math.ceil(pointAt(right + AROUND)) + 1, this.ACrne);
          this.drawSeries(from, to, context);
          this.highlightSelectedPoint(context);
        });
        return this._tiles;
      }

      /** Paints what can be seen of the band, and soon what lies beside it. */
      showBand(x: number): void {
        this._contentX = x;
        this.getTiles().show(x, x + this.chartWidth);
        this.later("paintAhead", { after: PAUSE, name: PAINT_AHEAD });
      }

      paintAhead(): void {
        const { _contentX, chartWidth } = this;
        if (!this.getTiles().show(_contentX - chartWidth, _contentX + 2 * chartWidth, 1)) return;
        this.later("paintAhead", { after: PAUSE, name: PAINT_AHEAD });
      }

      override unrender(keepDom?: boolean): void {
        this._tiles = this._gridLines = undefined;
        super.unrender(keepDom);
      }

      // Labels

      override drawLabels(): void {
        this.drawChartXYAxis();
        super.drawLabels();
      }

      drawChartXYAxis(): void {
        const { margin, maxYLblWidth, formatProp } = this;
        const bottom = this.slaveChartHeight - margin.b;
        const color = this.utils.rgb2rgbStr(formatProp.textClr, 0.8);
        const left = margin.l - maxYLblWidth;
        this.axesDiv.append(
          newLine({ left: Math.floor(margin.l) - 1, top: margin.t, height: bottom - margin.t }, color),
          newLine({ left, top: Math.floor(bottom), width: maxYLblWidth + this.chartWidth }, color),
        );
      }

      override drawHorizontalLine(y: number): void {
        const place = { left: this.margin.l, top: y, width: this.chartWidth };
        const line = newLine(place, this.utils.rgb2rgbStr(this.formatProp.textClr, 0.35));
        line.classList.add("quib-dotted-line");
        this.axesDiv.append(line);
      }

      /** The labels stay on their points while the chart scrolls. */
      override drawXLabels(): void {
        const { model, ACrns, ACrne, maxXLabels } = this;
        const { categories, rns = 0 } = model!;
        const { items, tp } = categories;
        this.xdiv = document.createElement("div");
        this._gridLines?.remove();
        this._gridLines = document.createElement("div");
        this._gridLines.className = "quib-vertical-lines";
        const { t, b } = this.margin;
        this._gridLines.style.cssText =
          `top:${t}px;height:${this.slaveChartHeight - b - t}px;` +
          `color:${this.utils.rgb2rgbStr(this.formatProp.textClr, 0.35)}`;
        const step = this.labelStep((Math.min(items.length, maxXLabels) * this.totalChartWidth) / this.chartWidth);
        let isSeen = false;
        for (let n = Math.ceil(ACrns / step) * step; n < ACrne; n += step) {
          // The first label that is seen says everything.
          if (!isSeen && n >= rns) this.prevDate = undefined;
          isSeen = n >= rns;
          const date: DateRecord = { month: 0, day: 0, year: 0 };
          const text = tp === this.TZL_XML_BASE_FORM_DATE ? this.getFormattedDateLabel(items[n]!, date) : items[n]!;
          if (this.addXLabel(text, (n - ACrns) * this.RTX)) this.prevDate = date;
        }
        this.xLabelsDiv.replaceChildren(...this.xdiv.childNodes);
        this.animationCanvasDiv.prepend(this._gridLines);
        this.xdiv = undefined;
        this._labelled = { from: ACrns, to: ACrne };
        this.moveXLabels({ x: this._contentX, y: 0 });
      }

      override labelTop(height: number): number {
        return height - this.margin.b + LABEL_DISTANCE;
      }

      override drawVerticalLine(x: number): void {
        const line = document.createElement("div");
        line.style.left = `${x}px`;
        this._gridLines!.append(line);
      }

      override drawBackground(): void {
        const { backgroundClr, backgroundAlpha } = this.formatProp;
        this.canvas.style.backgroundColor = this.utils.rgb2rgbStr(backgroundClr, backgroundAlpha);
      }

      override removeLabels(): void {
        this.axesDiv.replaceChildren();
        this.xLabelsDiv.replaceChildren();
        this.domNode!.querySelector(`.${Y_LABELS_CLASS}`)?.replaceChildren();
      }

      // Drawing again

      /** Draws everything anew; with `reprocess` the values are others, and so is their axis. */
      override refreshChart(clear?: boolean, reprocess?: boolean): void {
        if (this.model!.err) return;
        clearCanvas(this.highlightCanvas);
        if (clear) {
          this.removeLabels();
          if (reprocess) this.data.processLinearData(this);
        }
        this.drawChart();
        this.setAnimationCanvasContainer();
        this.drawLabels();
      }

      /** Draws what a window needs that has moved. */
      incFetchChart(force?: boolean): void {
        const { rns = 0, rne = 0 } = this.model!;
        const { ACrns, ACrne } = bandAround(this.windowSize, rns, rne);
        if (force || ACrns !== this.ACrns || ACrne !== this.ACrne) this.drawPreparation();
        this.syncScrollerToWindow();
        this.drawMovedLabels();
      }

      /** Follows a window that is still on the move: what is not urgent waits for the next frame. */
      followWindow(): void {
        const { rns = 0, rne = 0 } = this.model!;
        if (rns < this.ACrns || rne > this.ACrne) this.drawPreparation();
        this.syncScrollerToWindow();
        const { from, to } = this._labelled;
        if (rns < from || rne > to) this.later("drawMovedLabels", { after: "frame", name: "drawMovedLabels" });
      }

      /** The labels of the y axis stay where they are. */
      drawMovedLabels(): void {
        Object.assign(this.prevXLabel, { x: 0, y: 0, w: 0 });
        this.prevDate = undefined;
        this.drawXLabels();
      }

      /** Draws a window of another length, or in another width. */
      reDrawSlaveChartImpl(): void {
        this.drawPreparation();
        this.syncScrollerToWindow();
        this.removeLabels();
        this.drawLabels();
      }

      /** Draws the window that a handle of the slider has made. */
      reDrawSlaveChart(): void {
        this.calculateRnsRneFromSXP();
        const { rns, rne } = this.windowOfSlider();
        // The other handle may have stood beside its end.
        if (rns !== this.model!.rns || rne !== this.model!.rne) this.setMasterSlider();
        this.reDrawSlaveChartImpl();
        this.sliderDragMode = undefined;
        this.hideMessage();
      }

      setAnimationCanvasContainer(): void {
        this.itemsContainerNode.style.left = `${this.margin.l}px`;
        this.xLabelsDivContainer.style.left = `${this.margin.l - this.maxYLblWidth}px`;
      }

      // Scrolling

      override initScroller(scroller: TouchScroller): void {
        scroller.offset ??= { scrollPast: this.scrollPast };
        super.initScroller(scroller);
        scroller.attachEventListener("scrollMoved", this.id, "followScroll");
        scroller.attachEventListener("scrollDone", this.id, "endScroll");
      }

      /** Moves the content to where the window begins. */
      syncScrollerToWindow(): void {
        const scroller = this._scroller!;
        const origin = { x: Math.trunc((this.firstPosition() - this.ACrns) * this.RTX), y: 0 };
        const end = Math.max(this.acContentWidth - this.chartWidth, 0);
        scroller.initScroller({
          origin,
          hScroll: true,
          offset: { x: { start: 0, end }, scrollPast: this.scrollPast },
        });
        dom.translate(this.animationCanvasDiv, -origin.x, 0, 0, "", true);
        this.moveXLabels(origin);
        this.showBand(origin.x);
      }

      moveXLabels({ x, y }: Point): void {
        const start = (this._labelled.from - this.ACrns) * this.RTX;
        dom.translate(this.xLabelsDiv, this.maxYLblWidth + start - x, -y, 0, "", true);
        if (this._gridLines) this._gridLines.style.left = `${start}px`;
      }

      /** The content moves: labels and slider go with it. */
      followScroll({ x, y }: Point): void {
        const { windowSize } = this;
        const { rns = 0, rne = 0 } = this.model!;
        this.hiddenTooltipAndShowTimeSelector();
        const first = this.ACrns + Math.round(x / this.RTX);
        const [start, end] = [Math.max(first, 0), Math.min(first + rne - rns, windowSize)];
        if (end - start !== rne - rns) this.windowClipped = true;
        this.moveXLabels({ x, y });
        this.showBand(x);
        this.calculateSXP(start, end, this.windowClipped);
        this.makeSureSXPNotEqual();
        this.makeSureMasterSliderNoOverlap();
        this.setMasterSliderLayout();
      }

      /** The content rests: the window is where it lies. */
      endScroll({ x }: Point): void {
        const { rns = 0, rne = 0 } = this.model!;
        const length = rne - rns;
        const first = this.ACrns + Math.round(x / this.RTX) + (length === 1 ? 1 : 0);
        const start = Math.min(Math.max(first, 0), this.windowSize - length);
        this.updateRnsRne(start, start + length);
        // A tap may have stopped the content beyond its end, where the slider marks only a part of the window.
        if (this.windowClipped) this.setMasterSlider();
        this.windowClipped = false;
        this.incFetchChart();
      }
    },
);
