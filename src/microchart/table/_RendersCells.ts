/** Fills the rows of a micro chart's table, and draws their charts. */
import { type Class, defineMixin, type Props } from "../../core/classes";
import { color, type Triple } from "../../core/util/color";
import type { AndroidVis } from "../../vis/AndroidVis";
import { css } from "../../widgets/css";
import { VisMicroChartBar } from "../cells/VisMicroChartBar";
import { VisMicroChartBullet } from "../cells/VisMicroChartBullet";
import { VisMicroChartLine } from "../cells/VisMicroChartLine";
import { nameIn, valueIn } from "../model/cellContent";
import { TOKEN } from "../model/columnOrder";
import { COLUMN, type ColumnInfo } from "../model/columns";
import type { RowModel } from "../model/rowModels";
import type { MicroRow } from "../model/rows";
import type { TreeNode } from "../model/tree";
import type { VisMicroChart } from "../VisMicroChart";
import { arrowColor, flatStyle, treeStyle } from "./rowLook";

type RowElement = HTMLTableRowElement & { look?: string };

/** Milliseconds of a frame that go into charts out of sight. */
const SLICE = 4;
const DRAWING = "drawWaitingCharts";
/** A row whose charts are still those of another one. */
const WAITING = "quib-waiting";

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
      /** Rows whose charts are still to be drawn, in the order in which they may come into sight. */
      declare _waiting: MicroRow[];

      override init(props?: Props): void {
        this._waiting = [];
        super.init(props);
      }

      get hasCharts(): boolean {
        return this.colInfos.some(({ type }) => type === COLUMN.chart);
      }

      /** The row without contents. It has to be in the page to tell its colour. */
      buildTemplate(): HTMLTableRowElement {
        const { widget } = this;
        const row = document.createElement("tr");
        for (const column of this.colInfos) {
          const cell = row.insertCell();
          cell.setAttribute("mcol", String(column.colIdx));
          cell.className = this.classOf(column);
          cell.style.paddingLeft = `${column.padding.left}px`;
          cell.style.paddingRight = `${column.padding.right}px`;
          if (column.type === COLUMN.treeArrow) cell.append(document.createElement("div"));
        }
        row.style.cssText = widget.isTreeMode ? "" : flatStyle(widget.theme);
        return row;
      }

      findNameColor(): void {
        if (!this.widget.valueCssClass) return;
        const name = this.colInfos.findLastIndex(({ type }) => type === COLUMN.attribute || type === COLUMN.kpi);
        if (name < 0) return;
        const text = css.getComputedStyle(this.rowTemplate!.cells[name]!).color;
        this.bodyFontColorRGB = color.rgbStr2rgb(text).map(Number) as Triple;
      }

      private classOf({ type, valueCssClass }: ColumnInfo, more = this.widget.valueCssClass): string {
        if (type === COLUMN.chart) return "quib-chart-cell";
        if (type === COLUMN.treeArrow || type === COLUMN.shadow) return "";
        return more ? `${valueCssClass} ${more}` : valueCssClass;
      }

      /** Shows the row in the element that its reference brings, or in a new one. */
      renderRow(row: MicroRow, isDocked = false): RowElement {
        const { widget, colInfos } = this;
        const ref = row.rowRef!;
        const element: RowElement = (ref[this.domRefName] ??= this.rowTemplate!.cloneNode(true) as RowElement);
        element.setAttribute("mrow", String(row.rowIdx));
        element.setAttribute("rowType", isDocked ? "0" : "1");
        if (row.treeNode) this.styleRow(element, row.treeNode, row.rowIdx, isDocked);
        const cells = element.children;
        for (let n = 0; n < colInfos.length; n++) this.fillCell(cells[n] as HTMLElement, colInfos[n]!, row);
        if (this.hasCharts) {
          if (isDocked || widget.isOnScreen(row.rowIdx)) this.drawCharts(row);
          else this.drawLater(row);
        }
        widget.highlightRendered(row, element);
        return element;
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

      private drawLater(row: MicroRow): void {
        const element = row.rowRef![this.domRefName]!;
        element.classList.add(WAITING);
        this._waiting.push(row);
        if (!this.isLater(DRAWING)) this.later(DRAWING, { after: "frame", name: DRAWING });
      }

      /** Spends a part of the frame on charts that are not in sight yet. */
      drawWaitingCharts(): void {
        const end = performance.now() + SLICE;
        const { _waiting: waiting, widget } = this;
        // Those that have come into sight meanwhile go first.
        const seen = waiting.findIndex(({ rowIdx }) => widget.isOnScreen(rowIdx));
        if (seen > 0) waiting.push(...waiting.splice(0, seen));
        while (waiting.length && performance.now() < end) {
          const row = waiting.shift()!;
          // It may have left the rendered rows, or have been drawn for another reason.
          if (row.rowRef?.[this.domRefName]?.classList.contains(WAITING)) this.drawCharts(row);
        }
        if (waiting.length) this.later(DRAWING, { after: "frame", name: DRAWING });
      }

      drawCharts(row: MicroRow): void {
        const element = row.rowRef![this.domRefName]!;
        element.classList.remove(WAITING);
        this.colInfos.forEach((column, n) => {
          if (column.type === COLUMN.chart && row.model) this.drawChart(element.cells[n]!, column, row, row.model);
        });
      }

      private drawChart(cell: HTMLElement, column: ColumnInfo, row: MicroRow, model: RowModel): void {
        const { widget, bodyFontColorRGB: labelColorRGB } = this;
        const { isTreeMode, showMinLabel, theme, otherProps } = widget;
        const { charts } = row.rowRef!;
        const made = charts[column.colIdx];
        // Totals have no points, but values for a bullet.
        const isShown = !model.isTotal || isTreeMode || column.order === TOKEN.bullet;
        if (made) made.domNode.style.display = isShown ? "" : "none";
        if (!isShown) return;
        const isTextBold = row.treeNode?.level === 0;
        const kpiOffset = widget.kpiSize * row.rowIdx;
        const shown = { model: model.model, refv: model.refv, kpiOffset, isTextBold, labelColorRGB };
        if (made) {
          Object.assign(made, shown).reDrawChart();
          return;
        }
        const size = { width: column.contentWidth, height: otherProps.mRowHeight - 2 };
        const common = { ...shown, ...size, widget, theme, updated: true };
        const chart =
          column.order === TOKEN.line
            ? new VisMicroChartLine({ ...common, config: widget.sparklineProps })
            : column.order === TOKEN.bar
              ? new VisMicroChartBar({ ...common, config: widget.barProps })
              : new VisMicroChartBullet({ ...common, config: widget.bulletProps, showMinLabel });
        charts[column.colIdx] = chart;
        chart.render();
        cell.append(chart.domNode!);
      }
    },
);
