/**
 * A list box that renders its rows while it is scrolled, a page of rows at a time. Every page has a body of its own in
 * the table, whose rows come in parts: no frame of a scroll has time for a whole page. Pages that are not rendered and
 * stand side by side share one tall empty row.
 */
import { mix, scriptClass } from "../../core/classes";
import { EnumReadystate } from "../../core/loader";
import type { BeforeRender } from "../../widgets/_HasMarkup";
import { _HasScrollbox } from "../../widgets/touch/_HasScrollbox";
import { ScrollPace } from "../../widgets/touch/ScrollPace";
import { ListBoxBase } from "./ListBoxBase";

interface Page {
  /** Has the page's rows; absent while the page is empty. */
  body?: HTMLTableSectionElement;
  /** The tall empty rows of the parts that are still to come, each at the index of its part. */
  missing?: (HTMLTableRowElement | undefined)[];
  /** Pixels, measured when the page had all its rows. */
  height?: number;
}

/** A page to render, with its rows or as an empty one. */
interface PageTask {
  page: number;
  fill: boolean;
}

const ROWS_PER_PAGE = 100;
const ROWS_PER_PART = 10;
/** Parts that come at once when nothing moves. */
const PARTS_AT_REST = 3;
/** The part that a moving list will reach within so many frames is rendered too. */
const FRAMES_AHEAD = 3;
/** Pixels of a row whose renderer doesn't tell. */
const ROW_HEIGHT = 8;
/** So many pages keep their rows: a list of any length stays as light as one of a thousand rows. */
const MOST_FILLED = 5;
const TIMER = "renderPages";

/** Rows that come into the page together. */
interface Place {
  page: number;
  part: number;
}

const isComplete = (page?: Page): boolean => !!page?.body && !page.missing;
/** Its text must not make it higher. */
const emptyRow = (height: number) => `<tr><td style="height:${height}px;line-height:0">&nbsp;</td></tr>`;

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
  /** It hears of every frame of a scroll. */
  override scrollInterval = 0;
  declare _pace: ScrollPace;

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

  override refresh(beforeRender?: BeforeRender): void {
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
    this._pace = new ScrollPace();
  }

  /** The scroll box tells that another part of the list is in view: its rows are there before anybody sees it. */
  _onscroll(): void {
    if (!this.isConnected) return;
    this.renderMoving(this._pace.move(this.scrollboxTop!));
    if (!this.isLater(TIMER)) this._startPageRenderThread();
  }

  /** Completes the pages in view when the list stands still. */
  _startPageRenderThread(): void {
    const step = () => {
      if (this._pace.rest) return;
      const tasks = this.getPagesToRender();
      if (tasks.length) {
        this.openPages(tasks);
        const [from, to] = [tasks[0]!.page, tasks.at(-1)!.page];
        const places = this.missingParts({ page: from, part: 0 }, { page: to, part: Infinity });
        for (const place of places.slice(0, PARTS_AT_REST)) this.fillPart(place);
      } else {
        this.stopLater(TIMER);
        if (this.isRenderingComplete()) this.postRenderingCleanup();
      }
    };
    this.later(step, { after: this.renderPause, repeats: true, name: TIMER });
  }

  /** What is missing in view, and before it. */
  getPagesToRender(): PageTask[] {
    return this.tasksFor(...this.pagesInView());
  }

  renderPages(tasks: PageTask[]): void {
    this.openPages(tasks);
    for (const { page, fill } of tasks) {
      if (fill) this.pages[page]!.missing?.forEach((_, part) => void this.fillPart({ page, part }));
    }
  }

  isRenderingComplete(): boolean {
    return this.pages.length >= this.pageCount && this.pages.every(isComplete);
  }

  postRenderingCleanup(): void {
    if (!this.isConnected) return;
    this.isConnected = false;
    this.disconnectScrollbox(this as any);
  }

  override _getItemNode(index: number): HTMLElement | null {
    if (this.renderAllItems) return super._getItemNode(index);
    const { body, missing = [] } = this.pages[Math.floor(index / this.rowsPerPage)] ?? {};
    const part = Math.floor((index % this.rowsPerPage) / ROWS_PER_PART);
    if (missing[part]) return null;
    const ahead = missing.slice(0, part).filter(Boolean).length;
    const row = body?.rows[(index % this.rowsPerPage) - ahead * (ROWS_PER_PART - 1)];
    return (row?.cells[0]?.firstElementChild as HTMLElement | undefined) ?? null;
  }

  /** One frame of a scroll: all rows in view, and one part of those that the list will reach next. */
  private renderMoving(way: number): void {
    const from = this.placeOf(this.scrollboxTop!);
    const to = this.placeOf(this.scrollboxBottom! - 1);
    const isUp = way < 0;
    const ahead = this.placeOf((isUp ? this.scrollboxTop! : this.scrollboxBottom!) + way * FRAMES_AHEAD);
    this.openPages(this.tasksFor(Math.min(from.page, ahead.page), Math.max(to.page, ahead.page)));
    for (const place of this.missingParts(from, to)) this.fillPart(place);
    const next = isUp ? this.missingParts(ahead, from).at(-1) : this.missingParts(to, ahead)[0];
    if (next && this._pace.share > 0.5) this.fillPart(next);
  }

  /** What is still to come between two places, both included. */
  private missingParts(from: Place, to: Place): Place[] {
    const places: Place[] = [];
    for (let page = from.page; page <= to.page; page++) {
      const first = page === from.page ? from.part : 0;
      const last = page === to.page ? to.part : Infinity;
      this.pages[page]!.missing?.forEach((row, part) => {
        if (row && part >= first && part <= last) places.push({ page, part });
      });
    }
    return places;
  }

  private tasksFor(first: number, last: number): PageTask[] {
    const tasks: PageTask[] = [];
    for (let page = this.pages.length; page < first; page++) tasks.push({ page, fill: false });
    for (let page = first; page <= last; page++) {
      if (!isComplete(this.pages[page])) tasks.push({ page, fill: true });
    }
    return tasks;
  }

  /** The rows at a distance from the top of the list. */
  private placeOf(top: number): Place {
    let page = 0;
    let rest = Math.max(top, 0);
    for (; page < this.pageCount - 1 && rest >= this.heightOf(page); page++) rest -= this.heightOf(page);
    const rows = this.rowsIn(page);
    const row = Math.min((rest * rows) / this.heightOf(page), rows - 1);
    return { page, part: Math.floor(row / ROWS_PER_PART) };
  }

  private rowsIn(page: number): number {
    return Math.min(this.rowsPerPage, this.items.length - page * this.rowsPerPage);
  }

  /** The first and the last page of which anything is in view. */
  private pagesInView(): [first: number, last: number] {
    return [this.placeOf(this.scrollboxTop!).page, this.placeOf(this.scrollboxBottom! - 1).page];
  }

  private heightOf(page: number): number {
    const held = this.pages[page];
    if (held?.body?.parentNode && isComplete(held)) held.height ??= held.body.offsetHeight;
    return held?.height ?? this.rowsIn(page) * this.rowHeight;
  }

  /** Gives the pages their bodies, with room for the rows. All that is read of the layout is read first. */
  private openPages(tasks: PageTask[]): void {
    const isNew = ({ page, fill }: PageTask) => !this.pages[page] || (fill && !this.pages[page].body);
    if (!tasks.some(isNew)) return;
    this.emptyFarPages();
    for (const { page, fill } of tasks) {
      const held = (this.pages[page] ??= {});
      if (!fill || held.body) continue;
      held.body = document.createElement("tbody");
      held.body.setAttribute("idx", `${page}`);
      const rows = this.rowsIn(page);
      const parts = Array.from({ length: Math.ceil(rows / ROWS_PER_PART) }, (_, part) => {
        return emptyRow((Math.min(ROWS_PER_PART, rows - part * ROWS_PER_PART) * this.heightOf(page)) / rows);
      });
      held.body.innerHTML = parts.join("");
      held.missing = [...held.body.rows];
    }
    this.placeBodies();
    // From here on the table is as high as the list.
    if (this.pages.length === this.pageCount) this.itemsContainerNode!.style.minHeight = "";
  }

  private fillPart({ page, part }: Place): void {
    const held = this.pages[page]!;
    const row = held.missing?.[part];
    if (!row) return;
    held.missing![part] = undefined;
    if (!held.missing!.some(Boolean)) held.missing = undefined;
    const from = page * this.rowsPerPage + part * ROWS_PER_PART;
    const to = Math.min(from + ROWS_PER_PART, (page + 1) * this.rowsPerPage) - 1;
    const holder = document.createElement("tbody");
    holder.innerHTML = this._buildItemsMarkup(from, to, "", "", this._itemPrefix(), this._itemSuffix()).join("");
    row.replaceWith(...holder.childNodes);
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
      const held = this.pages[page]!;
      held.body!.remove();
      held.body = held.missing = undefined;
    }
  }

  /** Brings the bodies in order, with one empty body for each gap between them. */
  private placeBodies(): void {
    const table = this.itemsNode!;
    let at: Element | null = table.tBodies[0] ?? null;
    let gap = 0;
    const closeGap = () => {
      if (!gap) return;
      const height = gap;
      gap = 0;
      if (at && !at.hasAttribute("idx")) {
        at.querySelector("td")!.style.height = `${height}px`;
        at = at.nextElementSibling;
        return;
      }
      const body = document.createElement("tbody");
      body.innerHTML = emptyRow(height);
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
