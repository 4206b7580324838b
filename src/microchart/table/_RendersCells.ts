/** Fills the rows of a micro chart's table, and draws their charts. */

import { contextOf, sizeCanvas } from "../../charts/canvas";
import { type Class, defineMixin, type Props } from "../../core/classes";
import { plainPixel } from "../../core/density";
import { color, type Triple } from "../../core/util/color";
import type { AndroidVis } from "../../vis/AndroidVis";
import { css } from "../../widgets/css";
import { VisMicroChartBar } from "../cells/VisMicroChartBar";
import { VisMicroChartBullet } from "../cells/VisMicroChartBullet";
import type { VisMicroChartCell } from "../cells/VisMicroChartCell";
import { VisMicroChartLine } from "../cells/VisMicroChartLine";
import { nameIn, valueIn } from "../model/cellContent";
import { type ChartToken, isChart, TOKEN } from "../model/columnOrder";
import { COLUMN, type ColumnInfo } from "../model/columns";
import type { RowModel } from "../model/rowModels";
import type { MicroRow } from "../model/rows";
import type { TreeNode } from "../model/tree";
import type { VisMicroChart } from "../VisMicroChart";
import { ChartStrips } from "./ChartStrips";
import { arrowColor, flatStyle, treeStyle } from "./rowLook";

type RowElement = HTMLTableRowElement & { look?: string };

/** Charts are drawn in plain pixels. */
const PIXEL = plainPixel();

/** Makes what draws the charts of a column, from what all kinds of them need. */
const MAKERS: Record<ChartToken, (widget: VisMicroChart, common: Props) => VisMicroChartCell> = {
  [TOKEN.line]: ({ sparklineProps: config }, common) => new VisMicroChartLine({ ...common, config }),
  [TOKEN.bar]: ({ barProps: config }, common) => new VisMicroChartBar({ ...common, config }),
  [TOKEN.bullet]: ({ bulletProps: config, showMinLabel }, common) =>
    new VisMicroChartBullet({ ...common, config, showMinLabel }),
};

/** A column of charts, and what draws them. */
interface ChartColumn {
  /** Its place in the table, as a column and in pixels. */
  at: number;
  left: number;
  column: ColumnInfo;
  chart: VisMicroChartCell;
}

export const _RendersCells = defineMixin(
  "zorvquib._RendersCells",
  <S extends Class<AndroidVis>>(Super: S) =>
    class extends Super {
      declare widget: VisMicroChart;
      declare colInfos: ColumnInfo[];
      /** The member of a row's reference that holds this table's row. */
      domRefName: "leftRow" | "rightRow" = "leftRow";
      /** Every row begins as a copy of it. */
      rowTemplate?: HTMLTableRowElement;
      /** The colour of the names, where it comes from the grid. */
      bodyFontColorRGB?: Triple;
      declare _charts: ChartColumn[];
      strips?: ChartStrips;
      /** Of texts in charts whose cell has no mark. */
      chartTextColor = "";

      override init(props?: Props): void {
        this._charts = [];
        super.init(props);
      }

      /** The row without contents. */
      buildTemplate(): HTMLTableRowElement {
        const { widget } = this;
        const row = document.createElement("tr");
        row.setAttribute("rowType", "1");
        if (widget.isTreeMode) row.className = "quib-branch";
        else row.style.cssText = flatStyle(widget.theme);
        for (const column of this.colInfos) {
          const cell = row.insertCell();
          cell.setAttribute("mcol", String(column.colIdx));
          cell.className = this.classOf(column);
          cell.style.width = `${column.colWidth}px`;
          cell.style.paddingLeft = `${column.padding.left}px`;
          cell.style.paddingRight = `${column.padding.right}px`;
          if (column.type === COLUMN.treeArrow) cell.append(document.createElement("div"));
        }
        return row;
      }

      private classOf({ type, valueCssClass }: ColumnInfo, more = this.widget.valueCssClass): string {
        if (type === COLUMN.chart || type === COLUMN.treeArrow || type === COLUMN.shadow) return "";
        return more ? `${valueCssClass} ${more}` : valueCssClass;
      }

      /** Makes what draws the charts. The template is in the page and tells the colour of texts. */
      prepareCharts(holder: HTMLElement): void {
        const { widget, colInfos } = this;
        const { theme, otherProps } = widget;
        const isName = ({ type }: ColumnInfo) => type === COLUMN.attribute || type === COLUMN.kpi;
        const name = this.rowTemplate!.cells[colInfos.findLastIndex(isName)];
        const textColor = (this.chartTextColor = css.getComputedStyle(name ?? this.rowTemplate!).color);
        if (name && widget.valueCssClass) this.bodyFontColorRGB = color.rgbStr2rgb(textColor).map(Number) as Triple;
        let left = 0;
        colInfos.forEach((column, at) => {
          const { contentWidth: width = 0, padding, order } = column;
          if (isChart(order)) {
            const canvas = { width: width / PIXEL, height: otherProps.mRowHeight / PIXEL - 2 };
            const chart = MAKERS[order](widget, { widget, theme, canvas, textColor });
            this._charts.push({ at, left: left + padding.left, column, chart });
          }
          left += column.colWidth;
        });
        const [first, last] = [this._charts[0], this._charts.at(-1)];
        if (!first || !last) return;
        const end = last.left + last.chart.canvas.width * PIXEL;
        this.strips = new ChartStrips(holder, first.left, Math.ceil(end - first.left), otherProps.mRowHeight);
      }

      /** Shows the row in the element that its reference brings, or in a new one. */
      renderRow(row: MicroRow, isDocked = false): RowElement {
        const { widget, colInfos } = this;
        const ref = (row.rowRef ??= widget.popFromReusePool());
        const element: RowElement = (ref[this.domRefName] ??= this.rowTemplate!.cloneNode(true) as RowElement);
        element.setAttribute("mrow", String(row.rowIdx));
        element.setAttribute("rowType", isDocked ? "0" : "1");
        if (row.treeNode) this.styleRow(element, row.treeNode, row.rowIdx, isDocked);
        const cells = element.children;
        for (let n = 0; n < colInfos.length; n++) this.fillCell(cells[n] as HTMLElement, colInfos[n]!, row);
        widget.highlightRendered(row, element);
        this.drawCharts(row, element);
        return element;
      }

      /** Brings the marks of a rendered row up to date. */
      markRow(row: MicroRow): void {
        const element = row.rowRef?.[this.domRefName];
        if (element && this.widget.highlightRendered(row, element)) this.drawCharts(row, element);
      }

      private drawCharts(row: MicroRow, element: RowElement): void {
        if (row.model) for (const one of this._charts) this.drawChart(one, row, row.model, element);
      }

      private styleRow(element: RowElement, node: TreeNode, rowIdx: number, isDocked: boolean): void {
        const before = this.widget.rows[rowIdx - 1]?.treeNode;
        const look = treeStyle(this.widget.theme, node, before, isDocked, this.bodyFontColorRGB);
        if (element.look !== look) element.style.cssText = element.look = look;
      }

      private fillCell(cell: HTMLElement, column: ColumnInfo, row: MicroRow): void {
        const { type } = column;
        if (type === COLUMN.attribute || type === COLUMN.kpi) {
          cell.textContent = nameIn(column, row.model, row.treeNode);
        } else if (type === COLUMN.value) this.fillValue(cell, column, row.model);
        else if (type === COLUMN.treeArrow && row.treeNode) this.styleArrow(cell, row.treeNode);
        // The chart of a row that was docked.
        else if (cell.firstChild) cell.replaceChildren();
      }

      private fillValue(cell: HTMLElement, column: ColumnInfo, model?: RowModel): void {
        const { widget } = this;
        const content = model && valueIn(column, model, widget.model!, widget.kpiSize);
        // A mark of the row that was shown here before would stay with its class.
        widget.highlightCell(cell, false);
        const cssClass = this.classOf(column, content?.thresholdClass);
        if (cell.className !== cssClass) cell.className = cssClass;
        const fontSize = content?.isThresholdText ? widget.fontSize : "";
        if (cell.style.fontSize !== fontSize) cell.style.fontSize = fontSize;
        if (!content?.picture) {
          cell.textContent = content?.text ?? "";
          return;
        }
        const picture = document.createElement("img");
        picture.src = content.picture;
        cell.replaceChildren(picture);
      }

      // Arrows

      private styleArrow(cell: HTMLElement, node: TreeNode, chosen?: string): void {
        const arrow = cell.firstElementChild as HTMLElement;
        cell.toggleAttribute("clk", !node.isLeaf);
        const kind = node.needExpand ? "open" : "close";
        arrow.className = node.isLeaf ? "" : `microchart-tree-arrow-${kind}`;
        arrow.style.color = chosen ?? arrowColor(this.widget.theme, node.level, this.bodyFontColorRGB);
      }

      /** Gives the row's arrow that colour, or its own again. */
      setTreeArrow({ rowRef, treeNode }: MicroRow, chosen?: string): void {
        const at = this.colInfos.findIndex(({ type }) => type === COLUMN.treeArrow);
        const cell = rowRef?.[this.domRefName]?.cells[at];
        if (cell && treeNode) this.styleArrow(cell, treeNode, chosen);
      }

      // Charts

      /** Totals have no points, but values for a bullet. */
      private hasChart({ order }: ColumnInfo, { isTotal }: RowModel): boolean {
        return !isTotal || this.widget.isTreeMode || order === TOKEN.bullet;
      }

      /** A docked row has its charts in its cells. Their texts have the colour of the cell. */
      private drawChart(
        { at, left, column, chart }: ChartColumn,
        row: MicroRow,
        model: RowModel,
        element: RowElement,
      ): void {
        if (!this.hasChart(column, model)) return;
        const cell = element.cells[at]!;
        chart.textColor = cell.style.color || this.chartTextColor;
        chart.setRow(model, row.rowIdx, row.treeNode?.level === 0);
        const draw = (context: CanvasRenderingContext2D) => {
          context.scale(PIXEL, PIXEL);
          chart.context = context;
          chart.drawChart();
        };
        const [width, height] = [chart.canvas.width * PIXEL, chart.canvas.height * PIXEL];
        if (element.getAttribute("rowType") !== "0") {
          this.strips!.draw(row.rowIdx, left, width, draw);
          return;
        }
        const canvas = document.createElement("canvas");
        sizeCanvas(canvas, width, height);
        cell.replaceChildren(canvas);
        draw(contextOf(canvas));
      }

      /** What draws the chart of a column, with a row's data, if the row has a chart there. */
      getChart(mcol: number, { model, rowIdx, treeNode }: MicroRow): VisMicroChartCell | undefined {
        const found = this._charts.find(({ column }) => column.colIdx === mcol);
        if (!found || !model || !this.hasChart(found.column, model)) return undefined;
        found.chart.setRow(model, rowIdx, treeNode?.level === 0);
        return found.chart;
      }
    },
);
