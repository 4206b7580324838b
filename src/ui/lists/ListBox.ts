/**
 * A list box that renders its rows while it is scrolled, a page of rows at a time. Every page has a body of its own in
 * the table. Pages that are not rendered and stand side by side share one tall empty row.
 */
import { mix, scriptClass } from "../../core/classes";
import { EnumReadystate } from "../../core/loader";
import { _HasScrollbox } from "../../widgets/touch/_HasScrollbox";
import { ListBoxBase } from "./ListBoxBase";

interface Page {
  /** Has the page's rows; absent while the page is empty. */
  body?: HTMLTableSectionElement;
  /** Pixels, measured when the page had its rows. */
  height?: number;
}

/** A page to render, with its rows or as an empty one. */
interface PageTask {
  page: number;
  fill: boolean;
}

const ROWS_PER_PAGE = 100;
/** Pixels of a row whose renderer doesn't tell. */
const ROW_HEIGHT = 8;
/** So many pages keep their rows: a list of any length stays as light as one of a thousand rows. */
const MOST_FILLED = 10;
const TIMER = "renderPages";

@scriptClass("zorvquib.ListBox")
export class ListBox extends mix(ListBoxBase, _HasScrollbox) {
  renderAllItems = false;
  /** Milliseconds between two steps of rendering. */
  renderPause = 10;
  /** The data object that the list shows, where there is one. */
  defn?: any;
  rowHeight = ROW_HEIGHT;
  rowsPerPage = ROWS_PER_PAGE;
  pageCount = 0;
  /** The pages up to the last one that was in view. */
  pages: Page[] = [];
  isConnected = false;

  override buildRendering(): boolean {
    if (this.renderAllItems) return super.buildRendering();
    this._initPageSettings();
    const result = super.buildRendering();
    const first = this.itemsNode?.tBodies[0];
    if (first) this.pages = [{ body: first }];
    // Tells a page from a gap.
    first?.setAttribute("idx", "0");
    if (first && this.pageCount > 1) {
      // Where the screen's density makes rows higher, the way to scroll is as much longer.
      this.rowHeight = Math.max(this.rowHeight, first.offsetHeight / first.rows.length);
      this.itemsContainerNode!.style.minHeight = `${this.rowHeight * this.items.length}px`;
      this.isConnected = true;
      this.connectScrollbox(this as any);
    } else this.postRenderingCleanup();
    return result;
  }

  override unrender(keepDom?: boolean): void {
    this.postRenderingCleanup();
    super.unrender(keepDom);
  }

  override refresh(beforeRender?: () => void): void {
    if (!this.hasRendered) return;
    super.refresh(beforeRender);
    this.defn?.set?.("readyState", EnumReadystate.IDLE);
  }

  override countToRender(): number {
    return this.renderAllItems ? this.items.length : Math.min(this.items.length, this.rowsPerPage);
  }

  _initPageSettings(): void {
    this.rowHeight = this.itemRenderer?.rowHeight ?? ROW_HEIGHT;
    const shown = Math.ceil((this.scrollboxHeight ?? 0) / this.rowHeight);
    this.rowsPerPage = Math.max(ROWS_PER_PAGE, shown || 0);
    this.pageCount = Math.ceil(this.items.length / this.rowsPerPage);
    this.pages = [];
  }

  /** The scroll box tells that another part of the list is in view. */
  _onscroll(): void {
    if (this.isConnected && !this.isLater(TIMER)) this._startPageRenderThread();
  }

  _startPageRenderThread(): void {
    const step = () => {
      const tasks = this.getPagesToRender();
      if (tasks.length) this.renderPages(tasks);
      else {
        this.stopLater(TIMER);
        if (this.isRenderingComplete()) this.postRenderingCleanup();
      }
    };
    this.later(step, { after: this.renderPause, repeats: true, name: TIMER });
  }

  /** What is missing in view, and before it. */
  getPagesToRender(): PageTask[] {
    const [first, last] = this.pagesInView();
    const tasks: PageTask[] = [];
    for (let page = this.pages.length; page < first; page++) tasks.push({ page, fill: false });
    for (let page = first; page <= last; page++) if (!this.pages[page]?.body) tasks.push({ page, fill: true });
    return tasks;
  }

  renderPages(tasks: PageTask[]): void {
    for (const { page, fill } of tasks) {
      const held = (this.pages[page] ??= {});
      if (fill) held.body ??= this.buildPage(page);
    }
    this.emptyFarPages();
    this.placeBodies();
    // From here on the table is as high as the list.
    if (this.pages.length === this.pageCount) this.itemsContainerNode!.style.minHeight = "";
  }

  isRenderingComplete(): boolean {
    return this.pages.length >= this.pageCount && this.pages.every(({ body }) => body);
  }

  postRenderingCleanup(): void {
    if (!this.isConnected) return;
    this.isConnected = false;
    this.disconnectScrollbox(this as any);
  }

  override _getItemNode(index: number): HTMLElement | null {
    if (this.renderAllItems) return super._getItemNode(index);
    const row = this.pages[Math.floor(index / this.rowsPerPage)]?.body?.rows[index % this.rowsPerPage];
    return (row?.cells[0]?.firstElementChild as HTMLElement | undefined) ?? null;
  }

  /** The first and the last page of which anything is in view. */
  private pagesInView(): [first: number, last: number] {
    const end = this.pageCount - 1;
    let first = -1;
    let bottom = 0;
    for (let page = 0; page <= end; page++) {
      bottom += this.heightOf(page);
      if (first < 0 && bottom >= this.scrollboxTop!) first = page;
      if (first >= 0 && bottom >= this.scrollboxBottom!) return [first, page];
    }
    return [first < 0 ? end : first, end];
  }

  private heightOf(page: number): number {
    const held = this.pages[page];
    if (held?.body?.parentNode) held.height ??= held.body.offsetHeight;
    return held?.height ?? this.rowsPerPage * this.rowHeight;
  }

  private buildPage(page: number): HTMLTableSectionElement {
    const from = page * this.rowsPerPage;
    const to = from + this.rowsPerPage - 1;
    const body = document.createElement("tbody");
    body.setAttribute("idx", `${page}`);
    body.innerHTML = this._buildItemsMarkup(from, to, "", "", this._itemPrefix(), this._itemSuffix()).join("");
    return body;
  }

  /** Takes the rows of the pages that lie farthest from the view. */
  private emptyFarPages(): void {
    const filled = [...this.pages.keys()].filter((page) => this.pages[page]!.body);
    if (filled.length <= MOST_FILLED) return;
    const [first, last] = this.pagesInView();
    const distance = (page: number) => Math.max(first - page, page - last);
    filled.sort((a, b) => distance(a) - distance(b));
    for (const page of filled.slice(MOST_FILLED)) {
      if (distance(page) <= 1) continue;
      this.heightOf(page);
      this.pages[page]!.body!.remove();
      this.pages[page]!.body = undefined;
    }
  }

  /** Brings the bodies in order, with one empty body for each gap between them. */
  private placeBodies(): void {
    const table = this.itemsNode!;
    let at: Element | null = table.tBodies[0] ?? null;
    let gap = 0;
    const closeGap = () => {
      if (!gap) return;
      const style = `height:${gap}px`;
      gap = 0;
      if (at && !at.hasAttribute("idx")) {
        at.querySelector("td")!.style.cssText = style;
        at = at.nextElementSibling;
        return;
      }
      const body = document.createElement("tbody");
      body.innerHTML = `<tr><td style="${style}">&nbsp;</td></tr>`;
      table.insertBefore(body, at);
    };
    for (let page = 0; page < this.pages.length; page++) {
      const { body } = this.pages[page]!;
      if (!body) {
        gap += this.heightOf(page);
        continue;
      }
      closeGap();
      if (body.parentNode !== table) table.insertBefore(body, at);
      else {
        // A gap that has been filled is left over.
        for (; at !== body; at = this.removeBody(at!));
        at = body.nextElementSibling;
      }
    }
    closeGap();
    while (at) at = this.removeBody(at);
  }

  private removeBody(body: Element): Element | null {
    const next = body.nextElementSibling;
    body.remove();
    return next;
  }
}
