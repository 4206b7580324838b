/**
 * Writes the rows of a table page by page as they come into view, and has rows fetched that are not there yet. Each page is
 * a body of the table, and body n is page n: pages above the view that nobody has seen are held by one empty row.
 */

import { type Class, defineMixin } from "../../core/classes";
import { css } from "../../widgets/css";
import type { GridSession } from "../base/session";
import { zoomOf } from "../zoomOf";
import { cutTexts, highlight } from "./cellLook";
import type { GridTable } from "./GridTable";
import { parseBody } from "./GridTable";
import { type PageStatus, Pages } from "./Pages";
import type { Position } from "./position";

/** What a zone uses of its crosstab. */
interface Host {
  id: string;
  parent?: any;
  gridData?: any;
  numRowFixed?: boolean;
  scrollboxHeightFixed?: boolean;
  scrollboxHeight?: number;
  scrollboxTop?: number;
  scrollboxBottom?: number;
  maskNode?: HTMLElement;
  session?: GridSession;
  connectScrollbox?(zone: object): void;
  disconnectScrollbox?(zone: object): void;
  showDownloadStatus?(rows: number): void;
  closeDownloadStatus?(): void;
  configureActions?(): void;
  onGridWidthChanged?(): void;
  gridPagesRendered?(): void;
  levelPage?(page: number): void;
  growWithRows?(): void;
}

/** A page has so many cells, unless the view needs more: the engine lays them out one by one, and a frame has to wait. */
const MOST_CELLS = 120;
/** How many pages on each side of the view stay written: a table lays itself out slower with every row. */
const KEPT_PAGES = 16;

/** The nearest layout around, which may get as wide as its grids; panel stacks size themselves. */
function findLayout(host: Host): any {
  let at = host.parent;
  while (at && !at.adjustAutoWidth) at = at.scriptClass?.includes("DocPanelStack") ? undefined : at.parent;
  return at;
}

export const _RendersPages = defineMixin(
  "zorvquib._RendersPages",
  <S extends Class<GridTable>>(Super: S) =>
    class extends Super {
      declare parent?: Host & Record<string, any>;
      /** "vscroll" writes pages; all rows are written at once otherwise. */
      renderMode?: string;
      /** Pixels of a row for estimates: those of the first rows, as soon as they stand. */
      effectiveRh = 0;
      rhMin = 15;
      defaultRowsPerPage = 100;
      minRowsPerPage = 50;
      /** Milliseconds between two steps of writing. */
      renderPause = 10;
      declare pages?: Pages;
      renderingRows = false;
      connectedScrollbox = false;
      lastWidth = 0;
      _needsCleanup = false;
      /** Pages that have been written since `postRenderPages` ran. */
      declare private unfitted?: number[];
      /** Cells whose texts have been measured for the width that they have. */
      declare private fitted: WeakSet<Element>;
      /** The first page is written from this row on when its rows in view have been seen; 0 when it is whole. */
      _restFrom = 0;

      get isPaged(): boolean {
        return this.renderMode === "vscroll";
      }

      get pageStatus(): PageStatus[] | undefined {
        return this.pages?.pageStatus;
      }

      /** Leading pages that have a body. */
      get numPagesRendered(): number {
        return this.tableNode?.tBodies.length ?? 0;
      }

      // Setting up

      initPageSettings(): void {
        const { parent, cp } = this;
        const known = cp.rc && cp.getRowsHeight(0, cp.rc - 1) / cp.rc;
        this.effectiveRh = known || Number(this.rh) || this.rhMin * zoomOf(parent) || 1;
        let rowsPerPage = this.defaultRowsPerPage;
        if (parent!.numRowFixed) rowsPerPage = cp.getAvailableRowsCount();
        else if (parent!.scrollboxHeightFixed) rowsPerPage = this.fixedPageSize(parent!.scrollboxHeight!);
        const heights = {
          // The browser isn't made to lay out what is still being drawn, and the first page may lack rows.
          measure: (page: number) => (this.hasRendered && (page || !this._restFrom) ? this.getPageHeight(page) : 0),
          estimate: (first: number, last: number) => this.estimateHeight(first, last),
          place: (page: number, row: number) => this.tableNode!.tBodies[page]?.rows[row]?.offsetTop,
        };
        const former = parent!.session?.pages;
        const before = former?.rowsPerPage === rowsPerPage ? former.heights : [];
        const held = before.map((height) => height * this.effectiveRh);
        this.pages = new Pages(rowsPerPage, heights, held);
        this.unfitted = [];
        this.fitted = new WeakSet();
        this.initPageStatus();
      }

      protected fixedPageSize(height: number): number {
        const { gridData, zones } = this.parent!;
        // Zones beside each other have the same pages.
        const columns = zones?._BL ? (gridData?.gts?.cws?.length ?? 0) + (gridData?.gvs?.cws?.length ?? 0) : this.cc;
        const least = Math.min(this.minRowsPerPage, Math.ceil(MOST_CELLS / (columns || 1)));
        const size = Math.max(Math.ceil(height / this.effectiveRh), least);
        // Pages divide the first block, where they can: none is to wait for rows that are still on the server.
        const rows = this.cp.getAvailableRowsCount();
        if (!rows || rows === this.cp.rc) return size;
        for (let fit = size; fit < 2 * size; fit++) if (rows % fit === 0) return fit;
        return Math.min(size, rows);
      }

      /** Finds out which pages lack rows. */
      initPageStatus(): void {
        const { cp } = this;
        this.rc = cp.rc;
        this.pages!.update(cp.rc, (first, last) => cp.isDataAvailable(first, last));
      }

      override buildRendering(): boolean {
        if (!this.isPaged) {
          const result = super.buildRendering();
          this.configureActions();
          return result;
        }
        this.initPageSettings();
        const { parent } = this;
        const pages = this.pages!;
        const isMissing = !!pages.pageStatus[0]?.onDemand;
        this._restFrom = isMissing ? 0 : this.firstOutOfView();
        this.preRenderPages();
        if (super.buildRendering() === false) return false;
        this.holdScrollRange();
        if (!this.connectedScrollbox) {
          this.connectedScrollbox = true;
          parent!.connectScrollbox?.(this);
        }
        this.postRenderPage(0, !isMissing);
        this.postRenderPages();
        if (this._restFrom) this.later("completeFirstPage", { after: this.renderPause });
        const grows = this.grows();
        if (grows && !isMissing && pages.totalPages <= 1) this.postRenderingCleanup();
        else if (isMissing || grows || this.endsInView()) this.onscroll();
        return true;
      }

      /** Locked headers are written anew in the element that they have: the grid moves it. */
      override redraw(): boolean {
        if (this.isPaged) return false;
        this.readProvider();
        this.renderGrid();
        this.configureActions();
        return true;
      }

      /** Whether there is room for more rows than came first: nothing could be scrolled to bring them. */
      private endsInView(): boolean {
        const { totalPages } = this.pages!;
        return totalPages > 1 && this.estimateHeight(0, this.pages!.lastRow(0)) < this.parent!.scrollboxHeight!;
      }

      /** The row of the first page that can wait, where rows have heights of their own and none spans others; else 0. */
      private firstOutOfView(): number {
        const { parent, cp, pages } = this;
        const last = pages!.lastRow(0);
        if (!parent!.scrollboxHeightFixed || !cp.getRowsHeight(0, last)) return 0;
        let row = 0;
        while (row < last && cp.getRowsHeight(0, row) <= parent!.scrollboxHeight!) row++;
        return row < last ? row + 1 : 0;
      }

      protected override lastAtFirst(): number {
        if (!this.isPaged) return super.lastAtFirst();
        if (this.pageStatus![0]?.onDemand) return -1;
        return this._restFrom ? this._restFrom - 1 : this.pages!.lastRow(0);
      }

      completeFirstPage(): void {
        const from = this._restFrom;
        if (!from || !this.tableNode) return;
        this._restFrom = 0;
        const { rows } = parseBody(this.buildTableRowsMarkup(from, this.pages!.lastRow(0)).join(""));
        this.tableNode.tBodies[0]!.append(...rows);
        this.postRenderPage(0, true);
        this.postRenderPages();
        this.parent!.gridPagesRendered?.();
      }

      /** Leaves room for rows that are still to be written. They are taken to be as high as the others, once these stand. */
      holdScrollRange(): void {
        const { cp, pages, tableNode, gridContainerNode } = this;
        const written = this._restFrom || pages?.firstRow(this.numPagesRendered) || cp.rc;
        if (written >= cp.rc) return;
        const height = this.hasRendered && !cp.getRowsHeight(0, 0) ? (tableNode!.offsetHeight * cp.rc) / written : 0;
        gridContainerNode!.style.minHeight = `${height || pages!.getHeights().reduce((sum, page) => sum + page, 0)}px`;
      }

      /** Pixels that rows will take when they are written. */
      private estimateHeight(first: number, last: number): number {
        return this.cp.getRowsHeight(first, last) || (last - first + 1) * this.effectiveRh;
      }

      override unrender(keepDom?: boolean): void {
        this.stopLater("renderPages");
        this.renderingRows = this._needsCleanup = false;
        this._restFrom = 0;
        this.leaveScrollbox();
        this.lastWidth = 0;
        super.unrender(keepDom);
      }

      private leaveScrollbox(): void {
        if (!this.connectedScrollbox) return;
        this.connectedScrollbox = false;
        this.parent?.disconnectScrollbox?.(this);
      }

      // The steps of writing

      /** Another part came into view, or rows have arrived. */
      onscroll(showWait?: unknown): void {
        // What is covered may have been taken out of the page: its rows are written when it comes back.
        if (this.renderingRows || !this.isPaged || !this.gridContainerNode) return;
        if (showWait === true) css.addClass(this.parent?.maskNode, "wait");
        this.startSteps();
      }

      protected startSteps(): void {
        this.renderingRows = true;
        this.later("renderStep", { after: this.renderPause, repeats: true, name: "renderPages" });
      }

      private stopSteps(): void {
        this.stopLater("renderPages");
        this.renderingRows = false;
      }

      renderStep(): void {
        // Rows may arrive when the grid is out of the page.
        if (!this.hasRendered) {
          this.stopSteps();
          return;
        }
        // The first rows tell how high the others will be.
        if (this.unfitted?.length) return;
        try {
          const pages = this.getPagesToRender();
          const isWriting = pages.some(({ fill, page }) => fill || page >= this.numPagesRendered);
          if (isWriting) {
            this.preRenderPages();
            this.renderPages(pages);
            this.postRenderPages();
            this._needsCleanup = true;
            return;
          }
          if (!pages.length && this._needsCleanup) {
            this._needsCleanup = false;
            this.postRenderPagesCleanup();
            // The new range may have moved the grid: the next step looks for rows that are missing there.
            return;
          }
          this.stopSteps();
          // The rows that are still missing start it again when they come, and the wait mask stays until then.
          if (pages.length) return;
          if (this.isRenderingComplete()) this.postRenderingCleanup();
        } catch (error) {
          this.stopSteps();
          throw error;
        }
      }

      /** The pages that the view needs, in order; those whose rows are missing are asked for. */
      getPagesToRender(): { page: number; fill: boolean }[] {
        const { parent } = this;
        const pages = this.pages!;
        if (!pages.totalPages) return [];
        const [first, last] = this.findWindow(parent!.scrollboxTop ?? 0, this.windowBottom());
        const needed: { page: number; fill: boolean }[] = [];
        for (let page = this.numPagesRendered; page < first; page++) needed.push({ page, fill: false });
        let asked = 0;
        let isMissing = false;
        for (let page = first; page <= last; page++) {
          const { filled, onDemand } = pages.pageStatus[page]!;
          if (filled && !onDemand) continue;
          needed.push({ page, fill: !onDemand });
          if (!onDemand) continue;
          isMissing = true;
          this.holdMovedRows(page);
          if (pages.isDownloading) continue;
          pages.isDownloading = true;
          asked += pages.rowsPerPage;
          this.cp.download(pages.firstRow(page), pages.firstRow(page + 1) - 1);
        }
        if (isMissing) parent!.showDownloadStatus?.(asked);
        else parent!.closeDownloadStatus?.();
        return needed;
      }

      private windowBottom(): number {
        const { scrollboxBottom, scrollboxTop } = this.parent!;
        if (this.grows()) return Number.POSITIVE_INFINITY;
        return Number.isFinite(scrollboxBottom) ? scrollboxBottom! : (scrollboxTop ?? 0);
      }

      /** The grid gets as high as all its rows. */
      private grows(): boolean {
        return !this.parent!.scrollboxHeightFixed && !this.parent!.numRowFixed;
      }

      /** The first and the last page between two heights. */
      protected findWindow(top: number, bottom: number): [first: number, last: number] {
        this.completeFirstPage();
        return [this.pages!.find(top), this.pages!.find(bottom)];
      }

      /**
       * Writes rows that are about to come into view while the grid moves, one page at a time. Those that are still on the
       * server wait until it rests.
       */
      writeAhead(top: number, bottom: number): void {
        if (!this.isPaged || this.renderingRows || !this.pages!.totalPages) return;
        const [first, last] = this.findWindow(top, bottom);
        const rendered = this.numPagesRendered;
        for (let page = Math.min(first, rendered); page <= last; page++) {
          const status = this.pageStatus![page]!;
          const fill = page >= first && !status.onDemand && !status.filled;
          if (!fill && page < rendered) {
            this.holdMovedRows(page);
            continue;
          }
          this.renderPage(page, fill);
          if (!fill) continue;
          this.postRenderPages();
          this._needsCleanup = true;
          return;
        }
      }

      /** The zone beside this one has written the page. Answers whether this one has followed. */
      writeBeside(page: number): boolean {
        const status = this.pageStatus?.[page];
        if (!this.hasRendered || !status || status.filled || status.onDemand) return false;
        for (let above = this.numPagesRendered; above < page; above++) this.renderPage(above, false);
        this.renderPage(page, true);
        this._needsCleanup = true;
        this.postRenderPages();
        return true;
      }

      preRenderPages(): void {}

      renderPages(pages: readonly { page: number; fill: boolean }[]): void {
        for (const { page, fill } of pages) this.renderPage(page, fill);
      }

      /** Controls make their rows higher. */
      postRenderPages(): void {
        this.configureActions();
        // The first ones don't stand in the page yet, and show with the next frame.
        if (this.hasRendered) this.fitRows();
        else this.later("fitRows", { after: "frame" });
      }

      renderPage(page: number, fill: boolean): void {
        const table = this.tableNode!;
        const before = table.tBodies[page];
        if (before && (!fill || this.pageStatus![page]?.filled)) return;
        const body = fill ? this.newBody(page) : this.newPlaceholder(page);
        if (before) before.replaceWith(body);
        else table.append(body);
        this.postRenderPage(page, fill);
      }

      private newBody(page: number): HTMLTableSectionElement {
        const [first, last] = [this.pages!.firstRow(page), this.pages!.lastRow(page)];
        return parseBody(this.buildTableRowsMarkup(first, last, `<table><tbody n="${page}">`).join(""));
      }

      private newPlaceholder(page: number): HTMLTableSectionElement {
        const height = this.pages!.released(page);
        const rows = this.pages!.lastRow(page) - this.pages!.firstRow(page) + 1;
        const body = document.createElement("tbody");
        body.setAttribute("n", `${page}`);
        const cell = body.insertRow().insertCell();
        // Drawn as empty rows.
        cell.style.cssText = `height:${height}px;padding:0;border:0;background-size:100% ${height / rows}px`;
        cell.colSpan = this.cc || 1;
        cell.className = "xtab-to-come";
        cell.textContent = "\u00a0";
        return body;
      }

      postRenderPage(page: number, fill: boolean): void {
        if (fill) {
          this.pages!.written(page);
          this.unfitted!.push(page);
        }
        const isLast = page === this.pages!.totalPages - 1 && !this._restFrom;
        if (isLast) this.gridContainerNode!.style.minHeight = "";
      }

      /** What can only be found out when the rows stand in the page. */
      fitRows(): void {
        for (const page of this.unfitted?.splice(0) ?? []) {
          this.parent!.levelPage?.(page);
          this.cutPage(page);
          if (!page) this.measureRows();
        }
      }

      /** What has no room is cut. Pictures tell only when they have come. */
      cutPage(page: number): void {
        // They may have come for rows that are gone.
        const body = this.tableNode?.tBodies[page];
        if (body && !this.parent!.configureActions) cutTexts(body, this.fitted);
      }

      /** What is still to be written is taken to be as high as the first rows. */
      measureRows(): void {
        // An empty row may stand for the page.
        const height = this.getPageHeight(0) / (this.pages!.lastRow(0) + 1);
        if (!height || this.cp.getRowsHeight(0, 0)) return;
        this.effectiveRh = height;
        this.pages!.remeasure();
        this.holdScrollRange();
      }

      override moveWidth(from: number, to: number): void {
        super.moveWidth(from, to);
        this.fitted = new WeakSet();
        this.pageStatus?.forEach(({ filled }, page) => {
          if (filled) this.unfitted!.push(page);
        });
        this.fitRows();
      }

      /** For editable grids, which have controls in their cells. */
      configureActions(): void {
        this.parent?.configureActions?.();
      }

      // After writing

      postRenderPagesCleanup(): void {
        const parent = this.parent!;
        if (parent.gridData?.afc) {
          const width = this.tableNode!.offsetWidth;
          if (width !== this.lastWidth) {
            parent.onGridWidthChanged?.();
            this.pages!.remeasure();
            this.lastWidth = width;
          }
          findLayout(parent)?.adjustAutoWidth(parent);
        }
        this.releasePages();
        this.holdScrollRange();
        parent.gridPagesRendered?.();
        css.removeClass(parent.maskNode, "wait");
        this.hightLightChangedCells();
      }

      /**
       * Lets go of the rows that are far out of sight; they are written again when they come back. Columns that are as wide
       * as their content need all rows, and so do cells with controls or marks.
       */
      releasePages(kept = KEPT_PAGES): void {
        const { isFixedLayout, parent, pageStatus, tableNode } = this;
        if (!isFixedLayout || !parent!.scrollboxHeightFixed || parent!.configureActions) return;
        const [first, last] = this.findWindow(parent!.scrollboxTop ?? 0, this.windowBottom());
        const released = new Set<number>();
        for (let page = 0; page < this.numPagesRendered; page++) {
          if (!pageStatus![page]?.filled || (page >= first - kept && page <= last + kept)) continue;
          const body = tableNode!.tBodies[page]!;
          if (body.querySelector('.ig-selected-row, [class*="sc_"]')) continue;
          released.add(page);
          body.replaceWith(this.newPlaceholder(page));
        }
        this.forgetPlaces(released);
      }

      /** Other rows stand there by now: until they come, those in sight take no input. */
      private holdMovedRows(page: number): void {
        const body = this.tableNode!.tBodies[page];
        if (body && !body.inert && !this.pageStatus![page]!.filled) body.inert = true;
      }

      /** The rows that were to take the place of those in sight don't come. */
      leaveMovedRows(): void {
        for (const [page, body] of [...(this.tableNode?.tBodies ?? [])].entries())
          if (body.inert) body.replaceWith(this.newPlaceholder(page));
      }

      /** Places are noted again when their page is. */
      private forgetPlaces(pages: ReadonlySet<number>): void {
        if (!pages.size) return;
        const isKept = ({ page }: Position) => !pages.has(page);
        this.thPosMap = this.thPosMap.filter(isKept);
        for (const index in this.eiMap) {
          const kept = this.eiMap[index]!.filter(isKept);
          if (kept.length) this.eiMap[index] = kept;
          else delete this.eiMap[index];
        }
      }

      isRenderingComplete(): boolean {
        return !!this.pages?.isComplete;
      }

      /** Nothing is left to write. */
      postRenderingCleanup(): void {
        if (this.parent!.scrollboxHeightFixed) return;
        this.leaveScrollbox();
        this.parent!.growWithRows?.();
      }

      /** The data has changed: what comes into view is written anew. `mayStay`: its rows may come as they are. */
      invalidAllPages(mayStay = false): void {
        this._restFrom = 0;
        this.pages?.invalidate(mayStay);
        if (!mayStay) {
          this.thPosMap = [];
          this.posMap = [];
          this.hiliteCellsMap = {};
        }
        // A zone that was written to its end hears of scrolling again.
        if (this.connectedScrollbox || !this.isPaged) return;
        this.connectedScrollbox = true;
        this.parent?.connectScrollbox?.(this);
      }

      /** Rows have arrived. */
      dataDownloaded(): void {
        if (!this.pages) return;
        this.pages.isDownloading = false;
        this.initPageStatus();
        this.onscroll();
      }

      /** Shows for a moment which cells have other values than before. */
      hightLightChangedCells(): void {
        const { cp, tableNode } = this;
        const flashing: HTMLElement[] = [];
        for (const key in cp.getUpdatedRows()) {
          const row = Number(key);
          const { page, row: at } = this.getPosObj(row, 0);
          const written = tableNode?.tBodies[page]?.rows[at];
          const cells = cp.getRowCells(row);
          if (!written || !cells) continue;
          for (const cell of cells) {
            if (!cell?._d) continue;
            const td = written.querySelector<HTMLElement>(`[ei="${cell._ei}"]`);
            if (!td) continue;
            flashing.push(td);
            delete cell._d;
            const own = this.parent!.interactiveCellsArray?.[cell._ei as number];
            if (own) delete own._d;
          }
        }
        highlight(flashing);
      }

      // Where cells are

      override getPosObj(row: number, cell: number): Position {
        if (!this.isPaged) return super.getPosObj(row, cell);
        const page = Math.floor(row / this.pages!.rowsPerPage);
        return { row: row - this.pages!.firstRow(page), cell, page };
      }

      override getNodeByPosition({ page, row, cell }: Position): HTMLTableCellElement | undefined {
        return this.tableNode?.tBodies[page]?.rows[row]?.cells[cell];
      }

      /** The row in which the cell was written first. */
      getRowIdxByCell({ _ei }: { _ei?: number | "" }): number {
        const { page = 0, row = 0 } = this.posMap[_ei as number] ?? {};
        return page ? this.pages!.firstRow(page) + row : row;
      }

      getPageHeight(page: number): number {
        return this.tableNode?.tBodies[page]?.getBoundingClientRect().height ?? 0;
      }

      /** The cell at a place of the zone, in pixels. */
      getTargetCell(x: number, y: number): HTMLTableCellElement | undefined {
        const table = this.tableNode;
        for (const body of table?.tBodies ?? []) {
          if (y >= body.offsetTop + body.offsetHeight) continue;
          for (const row of body.rows) {
            for (const td of row.cells) {
              const { offsetTop: top, offsetLeft: left, offsetHeight: height, offsetWidth: width } = td;
              if (y >= top && y < top + height && x >= left && x < left + width) return td;
            }
          }
          return undefined;
        }
        return undefined;
      }

      getRowInfoByPosition(position: number): unknown {
        return (this.cp as any).getRowCellInfo?.(position, (row: number) => this.pages!.placeOf(row));
      }

      /** All parts of a header that is split among pages are marked. */
      override setHilites(title: string, td: HTMLTableCellElement): void {
        const parts = this.getNodesByPositions(this.eiMap[Number(td.getAttribute("ei"))] ?? []);
        for (const part of parts.length ? parts : [td]) super.setHilites(title, part);
      }
    },
);
