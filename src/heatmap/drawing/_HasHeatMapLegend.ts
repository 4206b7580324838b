import { writeScale } from "../../charts/scale";
import { type Class, defineMixin } from "../../core/classes";
import { dotsInPixel, plainPixel } from "../../core/density";
import { localeText } from "../../core/locale/descriptors";
import { num } from "../../core/locale/num";
import { string } from "../../core/util/string";
import type { AndroidVis } from "../../vis/AndroidVis";
import { dom } from "../../widgets/dom";
import type { Touch } from "../../widgets/touch/touchRecord";
import { intToHexColor } from "../colors/colors";
import type { HeatMapData } from "../data/_HasHeatMapData";
import type { Rect } from "../layout/rectangles";
import type { HeatMapMarkup } from "./_HasHeatMapMarkup";
import { divideLegend, type Overhangs } from "./dimensions";

/** Pixels between the tooltip and the tick labels below it. */
const TOOLTIP_GAP = 5 * plainPixel();
/** The least space between two tick labels. */
const TICK_GAP = 4 * plainPixel();
/** The band's canvas is higher than the band. */
const BELOW_BAND = 10 * plainPixel();

const showIf = (element: HTMLElement, isShown: boolean): void => {
  element.style.display = isShown ? "" : "none";
};

const block = (text: string, className = ""): HTMLElement =>
  Object.assign(document.createElement("div"), { textContent: text, className });

/** The metric's name as text: it may have come encoded for markup. */
const nameOf = (map: HeatMapData, column: number): string => string.decodeHtmlString(map.getMetricName(column));

/** Two values with what lies between them. The name gives way when there is not enough room. */
const rangeBlocks = (from: string, name: string, to: string): HTMLElement[] => [
  block(`${from} < `),
  block(name, "heatmap-flex"),
  block(` < ${to}`),
];

/** The strip below the map: the range of the sizes, the colours of the values, the edit button. */
export const _HasHeatMapLegend = defineMixin(
  "zorvquib._HasHeatMapLegend",
  <S extends Class<AndroidVis & HeatMapData & HeatMapMarkup>>(Super: S) =>
    class extends Super {
      override legendTickCount = 5;
      /** Where the colour band lies on its canvas. */
      legendBand: Rect = { x: 0, y: 0, w: 0, h: 0 };
      /** The section of the band that is outlined, -1 for none. */
      selectedBandIndex = -1;
      isUsingDefaultColorTheme = true;

      /** Where thresholds colour the map, the theme says nothing about it. */
      displayColorLegend(): boolean {
        return !this.isColoredByThresholds();
      }

      renderLegend(): void {
        const { props, legend, editorButton, legendSize, heatMapSize } = this;
        const { Padding } = this.LayoutProperties;
        if (!props.showLegend) {
          editorButton.className = "heatmap-editor-legend-unshown";
          editorButton.textContent = "";
          editorButton.style.cssText = "";
          showIf(this.sizeLegend, false);
          showIf(this.colorLegend, false);
          legend.style.cssText = "right:0;bottom:0;z-index:100";
          return;
        }
        legend.style.top = `${heatMapSize.h + 2 * Padding}px`;
        const { EditButtonHeight, EditButtonWidth, EditButtonRight } = this.LayoutProperties;
        editorButton.style.top = `${(legendSize.h - EditButtonHeight) >> 1}px`;
        editorButton.className = "heatmap-editor-button";
        const text = document.createElement("span");
        text.textContent = localeText("EDIT_ALL_CAPITAL", 11158, "EDIT");
        editorButton.replaceChildren(text);
        // In some languages the word is long: it gets smaller first, then the button wider.
        if (editorButton.offsetWidth > EditButtonWidth) text.className = "heatmap-small-text";

        const hasSizes = props.sizeMetricEnabled;
        const hasColors = props.colorMetricEnabled && this.displayColorLegend();
        const fits = (sizes: boolean, colors: boolean) =>
          this.layOutLegends(legendSize.w - editorButton.offsetWidth - EditButtonRight, sizes, colors);
        // On a small map only the colours have room, or the sizes, or nothing.
        if (fits(hasSizes, hasColors) || fits(false, hasColors)) return;
        // Colours tell more than the button's name.
        editorButton.textContent = "•••";
        if (hasColors && fits(false, true)) return;
        editorButton.replaceChildren(text);
        if (!fits(hasSizes, false)) fits(false, false);
      }

      /** Answers whether they stay within their strip. */
      private layOutLegends(free: number, hasSizes: boolean, hasColors: boolean): boolean {
        const { LegendMinPadding } = this.LayoutProperties;
        showIf(this.sizeLegend, hasSizes);
        showIf(this.colorLegend, hasColors);
        const sizeWidth = hasSizes ? this.fillSizeLegend() : 0;
        if (hasColors) this.renderColorLegend(free, sizeWidth, hasSizes);
        else if (hasSizes) {
          const width = Math.min(sizeWidth, free - 2 * LegendMinPadding);
          this.placeSizeLegend((free - width) >> 1, width);
        }
        return (!hasSizes || this.hasRoomForSizes()) && (!hasColors || this.hasRoomForColors());
      }

      /** The title gives way first. */
      private hasRoomForSizes(): boolean {
        const { sizeLegendTitle: title, sizeLegendLabel: label } = this;
        const isCut = ({ scrollWidth, clientWidth }: HTMLElement) => scrollWidth > clientWidth;
        if (isCut(title) || this.isLegendHigh(title, label)) showIf(title, false);
        return !isCut(label) && !this.isLegendHigh(label);
      }

      /** The title gives way first, too: a tap on the band tells the name. */
      private hasRoomForColors(): boolean {
        const { colorLegendTitle: title, colorLegendLabel, colorLegendBand, legendBand } = this;
        const ends = [...colorLegendLabel.querySelectorAll("div")].filter(({ offsetWidth }) => offsetWidth);
        const width = ends.reduce((sum, { offsetWidth }) => sum + offsetWidth + TICK_GAP, 0);
        if (width > colorLegendLabel.offsetWidth) return false;
        const parts = [colorLegendLabel, colorLegendBand.parentElement!];
        if (this.isLegendHigh(title, ...parts)) showIf(title, false);
        return legendBand.h > 0 && !this.isLegendHigh(...parts);
      }

      /** Whether the parts, one below the other, reach beyond the widget. */
      private isLegendHigh(...parts: HTMLElement[]): boolean {
        const height = parts.reduce((sum, { offsetHeight }) => sum + offsetHeight, 0);
        return height > this.legendSize.h + this.LayoutProperties.Padding;
      }

      /** Answers the width that it needs. */
      fillSizeLegend(): number {
        const { sizeLegend, sizeLegendTitle, sizeLegendLabel, sizeMetricIndex: column } = this;
        if (Number.isNaN(this.smin)) this.smin = 0;
        if (Number.isNaN(this.smax)) this.smax = 0;
        const write = (value: number) =>
          this.checkMetricValid(column) ? String(num.formatByMask(this.getFormatString(column), value)) : "0";
        const name = (this.hasNegativeSizeValue ? "Absolute value of " : "") + nameOf(this, column);
        showIf(sizeLegendTitle, true);
        sizeLegendTitle.textContent = localeText("HEATMAP_RECT_SIZE", 10079, "Rectangle Size:");
        sizeLegendLabel.replaceChildren(...rangeBlocks(write(this.smin), name, write(this.smax)));
        sizeLegend.style.width = "max-content";
        return sizeLegendLabel.offsetWidth;
      }

      placeSizeLegend(left: number, width: number): void {
        const { LegendGutter, Padding } = this.LayoutProperties;
        Object.assign(this.sizeLegend.style, {
          left: `${left}px`,
          width: `${width + LegendGutter + 2 * Padding}px`,
          height: `${this.legendSize.h}px`,
        });
      }

      renderColorLegend(free: number, ownSizeWidth: number, hasSizes: boolean): void {
        const { colorLegend, colorLegendTitle, colorLegendLabel, colorLegendBand, legendSize, cmin, cmax } = this;
        const { LegendTickCount, LegendBottomPadding } = this.LayoutProperties;
        const name = nameOf(this, this.colorMetricIndex);
        showIf(colorLegendTitle, true);
        colorLegendTitle.replaceChildren(
          ...(hasSizes ? [`${localeText("HEATMAP_RECT_COLOR", 10080, "Rectangle Color:")} `] : []),
          Object.assign(document.createElement(hasSizes ? "span" : "b"), { textContent: name }),
        );
        const ticks = (this.legendTickCount = cmin < cmax ? LegendTickCount : 1);
        const { gap, sizeWidth, bandWidth, bandHeight } = divideLegend(
          free,
          legendSize.h,
          ownSizeWidth,
          (width) => this.renderTickLabels(width, 0, ticks),
          this.LayoutProperties,
        );
        if (hasSizes) this.placeSizeLegend(gap, sizeWidth);
        const left = hasSizes ? sizeWidth + 2 * gap : (free - bandWidth) >> 1;
        Object.assign(colorLegend.style, { left: `${left}px`, width: `${bandWidth}px`, height: `${legendSize.h}px` });
        const rowHeight = legendSize.h - bandHeight - colorLegendTitle.offsetHeight - 2 * LegendBottomPadding;
        Object.assign(colorLegendLabel.style, { width: `${bandWidth}px`, height: `${rowHeight}px` });
        const { l, r } = this.renderTickLabels(bandWidth, rowHeight, ticks);
        const ratio = dotsInPixel();
        const height = bandHeight + BELOW_BAND;
        colorLegendBand.width = Math.round(bandWidth * ratio);
        colorLegendBand.height = Math.round(height * ratio);
        Object.assign(colorLegendBand.style, { width: `${bandWidth}px`, height: `${height}px` });
        Object.assign(colorLegendBand.parentElement!.style, { width: `${bandWidth}px`, height: `${bandHeight}px` });
        this.colorTheme.tooltipInfo = null;
        this.legendBand = { x: l, y: 0, w: bandWidth - l - r, h: bandHeight };
        this.renderGradientBand(this.legendBand);
      }

      /** Answers by how much the first and the last label reach beyond the band. */
      renderTickLabels(bandWidth: number, _rowHeight: number, ticks: number): Overhangs {
        const { cmin, cmax } = this;
        const format = this.getFormatString(this.colorMetricIndex);
        const isKnown = !Number.isNaN(cmin) && !Number.isNaN(cmax);
        const values = Array.from({ length: ticks + 1 }, (_, tick) => cmin + ((cmax - cmin) * tick) / ticks);
        const labels = (isKnown ? writeScale(values, format) : values.map(() => "Null")).map((text) => block(text));
        const cells = labels.map((label) => {
          const cell = document.createElement("td");
          cell.className = "heatmap-color-legend-label-td";
          cell.append(label);
          return cell;
        });
        this.colorLegendLabel.rows[0]!.replaceChildren(...cells);
        const most = bandWidth / (ticks + 1);
        const widths = labels.map(({ offsetWidth }) => offsetWidth);
        const l = Math.min(most, widths[0]!) >> 1;
        const r = Math.min(most, widths.at(-1)!) >> 1;
        // Each label stands over its place on the band. Where they have no room, only the ends are told.
        const step = (bandWidth - l - r) / ticks;
        const isTight = widths.some((width) => width + TICK_GAP > step);
        cells.forEach((cell, tick) => {
          const isEnd = tick === 0 || tick === ticks;
          const overhang = tick ? r : l;
          if (isTight) cell.style.width = isEnd ? "50%" : "0";
          else cell.style.width = `${isEnd ? overhang + step / 2 : step}px`;
          showIf(cell, isEnd || !isTight);
        });
        return { l, r };
      }

      renderGradientBand({ x, y, w, h }: Rect): void {
        const context = this.colorLegendBand.getContext("2d")!;
        const ratio = dotsInPixel();
        context.setTransform(ratio, 0, 0, ratio, 0, 0);
        context.clearRect(x, y, w + 2, h);
        const gradient = context.createLinearGradient(x, y, x + w, y);
        gradient.addColorStop(0, "#333333");
        const { c: colors, r: offsets } = this.colorTheme.getGradientFillInfo(this.cmin, this.cmax);
        colors.forEach((color, at) => {
          gradient.addColorStop(Math.floor(offsets[at]! * 100 + 0.5) / 100, intToHexColor(color));
        });
        context.fillStyle = gradient;
        context.fillRect(x, y, w - 1, h - 1);
      }

      renderHilightedBand(index: number): void {
        const { x, y, h } = this.legendBand;
        this.renderGradientBand(this.legendBand);
        this.selectedBandIndex = index;
        const { r } = this.colorTheme.tooltipInfo![index]!;
        const context = this.colorLegendBand.getContext("2d")!;
        context.strokeStyle = "#FFFFFF";
        context.lineWidth = 2 * plainPixel();
        context.strokeRect(r.x + x + 1, y + 1, r.w - 1, h - 3);
      }

      /** Whether the touch is on the colour band. */
      touchLegendTooltipValid({ target, pageX }: Touch): boolean {
        const { colorLegendBand, legendBand } = this;
        if (target !== colorLegendBand) return false;
        const x = pageX - dom.position(colorLegendBand, true).x;
        return x >= legendBand.x && x < legendBand.x + legendBand.w - 1;
      }

      /** Tells which values have the colour under the finger. */
      showLegendTooltip({ pageX }: Touch): void {
        const { colorTheme, colorLegendBand, colorLegendLabel, legendTooltip, legendBand } = this;
        const { colorMetricIndex: column, legend } = this;
        if (!colorTheme.tooltipInfo) {
          colorTheme.createTooltipInfo(this.legendTickCount, legendBand.w, this);
          this.selectedBandIndex = -1;
        }
        const band = dom.position(colorLegendBand, true);
        const index = colorTheme.getTooltipInfo(pageX - band.x - legendBand.x);
        if (index !== this.selectedBandIndex) this.renderHilightedBand(index);
        const { r, c, sv, ev } = colorTheme.tooltipInfo![index]!;
        const isKnown = sv !== "Null" && ev !== "Null";
        const [from, to] = isKnown ? writeScale([sv, ev], this.getFormatString(column)) : [sv, ev];
        legendTooltip.replaceChildren(...rangeBlocks(String(from), nameOf(this, column), String(to)));
        Object.assign(legendTooltip.style, { display: "flex", borderColor: intToHexColor(c) });
        // Over the section, as far as the legend reaches.
        const whole = dom.position(legend, true);
        const start = whole.x - band.x;
        legendTooltip.style.left = `${start}px`;
        const { offsetWidth: width, offsetHeight: height } = legendTooltip;
        const middle = legendBand.x + r.x + ((r.w - width) >> 1);
        const left = Math.max(start, Math.min(middle, start + whole.w - width));
        const top = -colorLegendLabel.offsetHeight - height - TOOLTIP_GAP;
        Object.assign(legendTooltip.style, { left: `${left}px`, top: `${top}px` });
      }

      hideLegendTooltip(): void {
        if (this.selectedBandIndex < 0) return;
        this.renderGradientBand(this.legendBand);
        this.selectedBandIndex = -1;
        this.legendTooltip.style.left = "-100000px";
      }
    },
);
