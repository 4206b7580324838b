/** A tap on a header has the rows sorted: upwards, downwards, and as they were. An arrow beside its title tells how. */

import { contextOf, sizeCanvas } from "../../charts/canvas";
import { type Class, defineMixin, type Mixed } from "../../core/classes";
import { plainPixel } from "../../core/density";
import type { GridData } from "../../models/gridData";
import { css } from "../../widgets/css";
import type { _LaysOutRows } from "../_LaysOutRows";
import { COLUMN, type ColumnInfo } from "../model/columns";
import { ARROW_ROOM } from "../model/columnWidths";

export const SORT_ORDER = { NORMAL: 0, ASCENDING: 1, DESCENDING: 2 } as const;
const ORDERS = 3;
/** How the server sorts. */
const SORT_TYPE = { list: 2, tree: 3 } as const;
/** Pixels of the arrow. */
const ARROW = { width: ARROW_ROOM / 2, height: 15 * plainPixel(), head: 3 * plainPixel() };

interface SortRequest {
  type: number;
  id: string;
  fid: string;
  asc: boolean;
}

export const _SortsColumns = defineMixin(
  "zorvquib._SortsColumns",
  <S extends Class<Mixed<typeof _LaysOutRows>>>(Super: S) =>
    class extends Super {
      enableSortOnMobile = true;
      /** How often the user has sorted: only the last answer counts. */
      sortID = 0;

      sortOnTap(mcol: number): void {
        const column = this.colInfos[mcol];
        if (this.isKPI || !column || column.type > COLUMN.value || !this.canSort()) return;
        const last = this.sortedColumn;
        const lastOrder = last?.sortOrder ?? SORT_ORDER.NORMAL;
        this.showOrder(column, ((column.sortOrder ?? 0) + 1) % ORDERS);
        const id = ++this.sortID;
        // The rows stay as they were, and so does what the headers say of them.
        const takeBack = () => {
          if (id === this.sortID && this.hasRendered) this.showOrder(last ?? column, lastOrder);
        };
        const success = (data: GridData) => this.takeSorted(data, id);
        this.doSort(column, { success, failure: takeBack, canceled: takeBack });
      }

      /** Only one column has an arrow. */
      private showOrder(column: ColumnInfo, order: number): void {
        const { sortedColumn } = this;
        if (sortedColumn && sortedColumn !== column) this.toggleSortOrderAndArrow(sortedColumn, SORT_ORDER.NORMAL);
        this.toggleSortOrderAndArrow(column, order);
      }

      /** Reports that the app has opened have nobody who sorts them: their service can't. */
      canSort(): boolean {
        return !!this.getDataService()?.applySorts;
      }

      getSortRequest({ sortOrder, type, mid, id, fid }: ColumnInfo): SortRequest {
        const request = { type: this.isTreeMode ? SORT_TYPE.tree : SORT_TYPE.list, id: "", fid: "", asc: false };
        if (!sortOrder) return request;
        request.asc = sortOrder === SORT_ORDER.ASCENDING;
        if (type === COLUMN.value) return { ...request, id: mid ?? "" };
        const { title } = this.rowTitles[this.maxTreeLevel] ?? {};
        const sorted = this.isTreeMode ? title : { id, fid };
        return { ...request, id: sorted?.id ?? "", fid: sorted?.fid ?? "" };
      }

      /** Has the document's server sort the rows. */
      doSort(column: ColumnInfo, callbacks: object): void {
        const { type, ...request } = this.getSortRequest(column);
        this.getDataService()!.applySorts(this.getModelK(), type, [request], callbacks);
      }

      getDataService() {
        return (this.getDocModel() ?? this.xtabModel)?.getDataService?.();
      }

      /** Shows the sorted rows from the first one on. The columns stay as they are. */
      takeSorted(data: GridData, id: number): void {
        if (id !== this.sortID) {
          console.log(`current sortID:${this.sortID}, this sortID:${id}, obsolete data, ignore`);
          return;
        }
        if (data.eg || this.destroyed || !this.hasRendered) return;
        data.k = this.getModelK();
        this.storeMCStatus(true);
        this.pushToReusePool();
        this.clearDockedHeader();
        this.model = this.keepSorted(data);
        if (this.processModel(true) !== undefined) {
          this.refresh();
          return;
        }
        this.restoreMCStatus();
        this.showSelection();
        this.firstRowIdxOnScrn = 0;
        this.moveWindow(0, 0, false);
        this.initDockedHeaders();
        this.fitChartTableHeight();
        this.removeMCStatus();
      }

      /**
       * The document shows them again when its layout comes back. They say themselves what is selected in them: what was
       * noted before names rows by their places, where others stand now.
       */
      private keepSorted(data: GridData): GridData {
        const docModel = this.getDocModel();
        const held = docModel?.getLayoutDataCache?.(docModel.getCurrentLayoutKey())?.[this.id];
        if (!held) return data;
        const { prevSelected: _row, unselectedRemainCells: _cells, ctlMatrixs: _elements, ...known } = held.data;
        return (held.data = Object.assign(known, data));
      }

      /** Gives the header the arrow of that order, or takes it away. */
      toggleSortOrderAndArrow(column: ColumnInfo, order: number): void {
        const was = column.sortOrder;
        column.sortOrder = order;
        this.sortedColumn = order ? column : undefined;
        const header = column.thRef;
        this.sortArrowCanvas.remove();
        if (!header) return;
        const isLeft = !/right|end/.test(css.getComputedStyle(header).textAlign);
        if (!was !== !order) {
          const room = order ? ARROW_ROOM : 0;
          const { left, right } = column.padding;
          header.style.paddingLeft = `${left + (isLeft ? room : 0)}px`;
          header.style.paddingRight = `${right + (isLeft ? 0 : room)}px`;
          column.titleOverflow = this._leftChart!.showTitle(column, room);
        }
        if (order) this.drawSortArrow(header, order, isLeft);
      }

      /** The arrow stands beside the last line of the title, and moves with it. */
      private drawSortArrow(header: HTMLElement, order: number, isLeft: boolean): void {
        const canvas = this.sortArrowCanvas;
        const text = document.createRange();
        text.selectNodeContents(header);
        const line = [...text.getClientRects()].at(-1) ?? header.getBoundingClientRect();
        const box = header.getBoundingClientRect();
        const { width, head } = ARROW;
        const height = Math.min(Math.round(line.height) || ARROW.height, ARROW.height);
        header.append(canvas);
        canvas.style.left = `${Math.round(isLeft ? line.left - 2 * width : line.right + width) - box.left}px`;
        canvas.style.top = `${Math.round(line.top - box.top + (line.height - height) / 2)}px`;
        sizeCanvas(canvas, width + 1, height);
        const context = contextOf(canvas);
        context.fillStyle = context.strokeStyle = css.getComputedStyle(header).color;
        const isUp = order === SORT_ORDER.ASCENDING;
        const [tip, base, end] = isUp ? [0, head, height] : [height, height - head, 0];
        const middle = (width + 1) / 2;
        context.lineWidth = plainPixel();
        context.beginPath();
        context.moveTo(0, base);
        context.lineTo(middle, tip);
        context.lineTo(width + 1, base);
        context.closePath();
        context.fill();
        context.beginPath();
        context.moveTo(middle, base);
        context.lineTo(middle, end);
        context.stroke();
      }
    },
);
