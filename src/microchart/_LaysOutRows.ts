/** Puts the rows into one table, or into one that stays and one that scrolls beside it, and follows their scrolling. */

import { type Class, defineMixin, type Mixed } from "../core/classes";
import { plainPixel } from "../core/density";
import type { Point } from "../widgets/dom";
import type { ScrollerConfig } from "../widgets/touch/_HasTouchScroller";
import type { TouchScroller } from "../widgets/touch/TouchScroller";
import type { _KeepsStatus } from "./_KeepsStatus";
import type { ColumnInfo } from "./model/columns";
import { VisMicroChartTable } from "./table/VisMicroChartTable";
import { THEME } from "./theme";

/** Pixels of a scroll bar with what is free beside it. */
const BAR = 9 * plainPixel();

export const _LaysOutRows = defineMixin(
  "zorvquib._LaysOutRows",
  <S extends Class<Mixed<typeof _KeepsStatus>>>(Super: S) =>
    class extends Super {
      tooltipShow = false;
      /** Closes what is told about a place of the rows. */
      hideChartTooltip(): void {}

      renderMicroChart(): void {
        this.computeColumnWidths();
        this.renderLegend();
        this.chartTableMaxHeight = this.getHeight() - this.legendHeight;
        this.restoreMCStatus();
        this.showSelection();
        this.renderTables();
        const [left] = this.tables;
        this.chartTableMaxHeight = this.getHeight() - left!.headerTableOffsetHeight - this.legendHeight;
        this.fitPages();
        this.fitChartTableHeight();
        this.initDockedHeaders();
      }

      /** Finds out what is selected, before the rows are rendered with their marks. */
      showSelection(): void {
        this.getDefaultHighlightRow();
        this.updateSelectedStatus();
      }

      private renderTables(): void {
        const { colInfos, attrColumnCount: staying, enableSmoothScroll } = this;
        this.itemsContainerNode.style.display = enableSmoothScroll ? "block" : "none";
        if (!enableSmoothScroll) {
          this._leftChart = this.newTable(this.leftChart, colInfos, this.getWidth(), true);
          return;
        }
        this._leftChart = this.newTable(this.leftChart, colInfos.slice(0, staying), this.leftWidth, false);
        this._rightChart = this.newTable(this.rightChart, colInfos.slice(staying), this.rightWidth, true);
        this._leftChart.addSyncScroller(this._rightChart);
        this._rightChart.addSyncScroller(this._leftChart);
        const height = Math.max(...this.tables.map((table) => table.headerTableOffsetHeight));
        for (const table of this.tables) table.setHeaderHeight(height);
        const shade = this.theme === THEME.light || this.theme === THEME.onLight ? 0.25 : 0.5;
        this.dropShadowDiv.style.backgroundImage = `linear-gradient(to right, rgba(0,0,0,${shade}), rgba(0,0,0,0))`;
        const { hScrollPos = 0 } = this.mcStatus ?? {};
        this.scrollerConfig.origin = { x: Math.round(hScrollPos * this.rightWidth), y: 0 };
        this.updateScroller();
      }

      private newTable(placeholder: HTMLElement, colInfos: ColumnInfo[], width: number, showScrollbars: boolean) {
        const isLeft = placeholder === this.leftChart;
        const table = new VisMicroChartTable({
          ...{ placeholder, colInfos, width, showScrollbars, widget: this, updated: true },
          height: this.getHeight() - this.legendHeight,
          domRefName: isLeft ? "leftRow" : "rightRow",
          backgroundColor: this.backgroundColor,
        });
        // Rows tell of their scrolling while they are being rendered.
        if (isLeft) this._leftChart = table;
        else this._rightChart = table;
        table.render();
        // Only now: a child without a slot is taken out of the page.
        table.parent = this;
        return table;
      }

      /** Sizes what can be seen, whenever the rendered rows have changed. */
      fitChartTableHeight(): void {
        const [left] = this.tables;
        if (!left) return;
        const { chartTableOffsetHeight: rows, headerTableOffsetHeight: header } = left;
        const height = (rows ? Math.min(rows, this.chartTableMaxHeight) : this.chartTableMaxHeight) + 1;
        this.chartTableHeight = height;
        for (const table of this.tables) table.itemsContainerNode.style.height = `${height}px`;
        this.legend.style.top = `${header + height}px`;
        this.dropShadowDiv.style.height = `${header + height}px`;
        Object.assign(this.indicatorBox.style, { top: `${header}px`, height: `${height}px` });
        for (const table of this.tables) table._scroller!.updateScrollBars();
        this._scroller?.updateScrollBars();
      }

      // Rows

      onScrollMoved({ y }: Point): void {
        if (this.tooltipShow) this.hideChartTooltip();
        this.lastScrollPosition = { x: 0, y };
        this.firstRowIdxOnScrn = this.rowAt(y);
        for (const table of this.tables) table.showRowsInSight();
        this.updateDockedHeaders();
      }

      /** At rest there is time to render what may come into sight next. */
      onScrollDone({ y }: Point): void {
        this.getChartWithScrollBar()?._scroller?.toggleScrollBars(false);
        if (!this.needsOtherRows(y)) return;
        this.reRenderChartWhenScrollDone({ x: 0, y });
        this.fitChartTableHeight();
      }

      // Sideways

      override initScroller(scroller: TouchScroller): void {
        super.initScroller(scroller);
        scroller.updateScrollBars = () => this.measureSideBar();
        scroller.attachEventListener("scrollMoved", this.id, "hideChartTooltip");
      }

      /** How far the charts reach beyond what can be seen of them. */
      override updateScrollerConfig(): ScrollerConfig {
        const config = this.scrollerConfig;
        const end = this.enableSmoothScroll ? Math.max(this.rightWidth + this.leftWidth - this.getWidth(), 0) : 0;
        config.scrollEl = this._rightChart?.domNode;
        config.hScroll = end > 0;
        config.offset = { x: { start: 0, end } };
        return config;
      }

      private measureSideBar(): void {
        const { _scroller: scroller, itemsContainerNode: viewport, rightWidth } = this;
        const [left] = this.tables;
        if (!scroller?.hScroll || !left) return;
        const way = viewport.clientWidth;
        const ratio = way / rightWidth;
        const top = left.headerTableOffsetHeight + this.chartTableHeight - BAR;
        scroller.setScrollBar("x", { left: 0, top, viewport: way, ratio, length: Math.round(way * ratio) }, viewport);
        scroller.placeScrollBars(this.getScrollPos());
      }
    },
);
