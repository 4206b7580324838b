/** What a held finger shows: a line and a dot at the nearest point, and a tooltip that tells of it. */

import { clearCanvas, sizeOf } from "../charts/canvas";
import { getFormattedDate } from "../charts/dates";
import { type Class, defineMixin, type Mixed } from "../core/classes";
import { plainPixel } from "../core/density";
import { AndroidVisTooltip, type TooltipItem } from "../vis/AndroidVisTooltip";
import type { Point } from "../widgets/dom";
import { type TouchesBeginEvent, touchManager } from "../widgets/touch/touchManager";
import type { Touch } from "../widgets/touch/touchRecord";
import type { _HasLegend } from "./_HasLegend";
import type { PointAddress } from "./selections";

/** A point of the data, and where it lies in the chart. */
export interface ChartPoint extends PointAddress {
  point: Point;
}

/** Pixels from the widget's edges to the tooltip. */
const EDGE = 5 * plainPixel();
/** Pixels of the top margin that the tooltip leaves free. */
const ROOM = 10 * plainPixel();
const DOT = 5 * plainPixel();

/** The height of a tooltip of two rows, measured once for the page. */
let tooltipHeight = 0;

export const _HasHighlight = defineMixin(
  "zorvquib._HasHighlight",
  <S extends Class<Mixed<typeof _HasLegend>>>(Super: S) =>
    class extends Super {
      _tooltip?: AndroidVisTooltip;
      _tooltipHeight = 0;
      /** The tooltip is open, in place of the intervals. */
      tooltipShown = false;
      lastHighlightPoint?: ChartPoint;
      /** What the tooltip tells of, and how wide it is. */
      _told?: { row: number; line: number; width: number };
      /** Hears touches elsewhere in the page while the tooltip is open. */
      _touchListener?: ReturnType<typeof touchManager.attachEventListener>;

      /** The tooltip is made when it is needed first. */
      renderVisTooltip(): AndroidVisTooltip {
        if (this._tooltip) return this._tooltip;
        const placeholder = document.createElement("div");
        this.tooltip.replaceChildren(placeholder);
        this._tooltip = new AndroidVisTooltip({ placeholder, cssClass: "timeseries-tooltip" });
        this._tooltip.render();
        this._tooltip.toggle(false);
        return this._tooltip;
      }

      /** The tooltip stands above the plot. */
      setMarginTopByTooltipHeight(): void {
        this._tooltipHeight = tooltipHeight ||= this.measureTooltip();
        if (!this.isLow) this.margin.t = Math.max(this.margin.t, this._tooltipHeight + ROOM);
      }

      measureTooltip(): number {
        const tooltip = this.renderVisTooltip();
        tooltip.displayInfo([
          { n: "legendName", v: "val" },
          { n: "rowHeaderName", v: "rowHeaderValue" },
        ]);
        tooltip.toggle(true);
        const { offsetHeight } = tooltip.domNode!;
        tooltip.toggle(false);
        return offsetHeight;
      }

      /** The line that a touch is about, whatever lies nearer. */
      getEmphasisedSeries(): number | undefined {
        const { isLegendSelected, legendSelectedIndex } = this.chartStatus;
        return isLegendSelected ? legendSelectedIndex : undefined;
      }

      getSeriesY(serieIdx: number, row: number): number {
        return this.utils.getYValue(this, this.model!.series[serieIdx]!.rv[row]!);
      }

      override getTouchValue(x: number): number | undefined {
        const count = this.shownPositions();
        const offset = Math.round(((x - this.margin.l) * (count - 1)) / this.getChartWidthOnScreen());
        return offset < count ? offset : undefined;
      }

      override findSeries(position: number, touchY: number): number {
        return this.getEmphasisedSeries() ?? super.findSeries(position, touchY);
      }

      /** The point of the data nearest to a touch in the plot. */
      getNearestPoint(pageX: number, pageY: number): ChartPoint | undefined {
        const { touchX, touchY } = this.utils.getTouchXYOnWidget(pageX, pageY, this);
        const { l, t, b } = this.margin;
        if (touchX < l || touchY < t || touchY > sizeOf(this.canvas).height - b) return undefined;
        const offset = this.getTouchValue(touchX);
        if (offset === undefined) return undefined;
        const rowIdx = this.firstPosition() + offset;
        const serieIdx = this.findSeries(rowIdx, touchY);
        const point = { x: offset * this.RTX + l, y: this.getSeriesY(serieIdx, rowIdx) };
        return { rowIdx, serieIdx, point };
      }

      override highlightPoint(offset: number, touchX: number, _touchY: number): void {
        const { utils, highlightCanvas, margin, formatProp } = this;
        clearCanvas(highlightCanvas);
        if (offset < 0) return;
        const serieIdx = this.seriesIndex;
        const context = this.highlightContext!;
        const bottom = sizeOf(highlightCanvas).height - margin.b;
        const text = utils.rgb2rgbStr(formatProp.textClr);
        Object.assign(context, { globalAlpha: 1, lineWidth: 2 * plainPixel(), lineCap: "round", strokeStyle: text });
        context.beginPath();
        context.moveTo(touchX, Math.min(this._tooltipHeight, margin.t));
        context.lineTo(touchX, bottom);
        context.stroke();
        const rowIdx = this.firstPosition() + offset;
        const point = { x: offset * this.RTX + margin.l, y: this.getSeriesY(serieIdx, rowIdx) };
        // On the area of an emphasised line its own colour would not be seen.
        context.fillStyle = this.getEmphasisedSeries() === undefined ? this.getSerieColor(serieIdx) : text;
        if (point.y >= margin.t && point.y <= bottom) {
          utils.drawArc(this, point.x, point.y, DOT, 0, 2 * Math.PI, false, true, context);
        }
        this.lastHighlightPoint = { rowIdx, serieIdx, point };
      }

      override renderTooltip(offset: number, touchX: number, _touchY: number): void {
        if (offset < 0) {
          this._tooltip?.toggle(false);
          this._told = undefined;
          return;
        }
        const tooltip = this.renderVisTooltip();
        const row = this.firstPosition() + offset;
        this.openTooltip();
        const width = this.getWidth();
        // While the finger stays with a point the tooltip only moves.
        if (this._told?.row !== row || this._told.line !== this.seriesIndex) {
          tooltip.displayInfo(this.describePoint(row, this.seriesIndex));
          tooltip.toggle(true);
          tooltip.doLayout(width - 2 * EDGE);
          this._told = { row, line: this.seriesIndex, width: tooltip.domNode!.offsetWidth };
        }
        const last = width - EDGE - this._told.width;
        let x = touchX - this._told.width / 2;
        // A low chart has no room above its plot: there the tooltip leaves the point free.
        if (this.isLow) x = touchX + ROOM > last ? touchX - ROOM - this._told.width : touchX + ROOM;
        tooltip.posTo({ x: Math.max(Math.min(x, last), EDGE), y: EDGE });
      }

      /** The line with its value, and the row. */
      describePoint(row: number, line: number): TooltipItem[] {
        const { colHeaders, series } = this.model!;
        const headers = this.getRowHeader(row);
        return [
          { n: this.getLegendName(colHeaders, series[line]!, line), v: series[line]!.v[row] || "null" },
          { n: headers.map(({ n }) => n).join(" "), v: headers.map(({ v }) => v).join(" ") },
        ];
      }

      /** The intervals make room, and a touch elsewhere in the page closes the tooltip. */
      openTooltip(): void {
        if (this.tooltipShown) return;
        this.hideTimeSelectorLabels();
        this.tooltipShown = true;
        this._touchListener = touchManager.attachEventListener("touchesBegin", this.id, "closeForTouchElsewhere");
      }

      closeForTouchElsewhere({ touch }: TouchesBeginEvent): void {
        if (touch && !this.isInWidget(touch)) this.hiddenTooltipAndShowTimeSelector();
      }

      /** The names and values of the row's headers. */
      getRowHeader(row: number): { n: string; v: string }[] {
        const { rowHeaders = [], ri, categories } = this.model!;
        const indexes = ri?.[row];
        if (!indexes) return [];
        if (categories.tp === this.TZL_XML_BASE_FORM_DATE) {
          const v = this.getFormattedDateForTooltip(categories.items[row]!, true);
          return [{ n: rowHeaders.at(-1)?.n ?? "", v }];
        }
        return rowHeaders.map(({ n = "", es }, level) => ({ n, v: es?.[indexes[level]!] ?? "" }));
      }

      getFormattedDateForTooltip(value: string, isLong?: boolean): string {
        return getFormattedDate(value, isLong);
      }

      override hiddenTooltipAndShowTimeSelector(): void {
        if (!this.tooltipShown) return;
        this.handleTouchEnd();
        this.tooltipShown = false;
        this.showTimeSelectorLabels();
        this.stopHearingTouches();
      }

      stopHearingTouches(): void {
        this._touchListener?.clear();
        this._touchListener = undefined;
      }

      // Places

      isInPlotArea({ pageX, pageY }: Pick<Touch, "pageX" | "pageY">): boolean {
        const { touchX, touchY } = this.utils.getTouchXYOnWidget(pageX, pageY, this);
        const { l, t, b } = this.margin;
        const isAcross = touchX >= l && touchX <= l + this.getChartWidthOnScreen();
        return isAcross && touchY >= t && touchY <= sizeOf(this.canvas).height - b;
      }

      isInWidget({ pageX, pageY }: Pick<Touch, "pageX" | "pageY">): boolean {
        const { touchX, touchY } = this.utils.getTouchXYOnWidget(pageX, pageY, this);
        return touchX > 0 && touchX < this.getWidth() && touchY > 0 && touchY < this.getHeight();
      }
    },
);
