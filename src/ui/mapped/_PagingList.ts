/** Divides what a list scrolls into pages. */
import { type Class, defineMixin } from "../../core/classes";
import type { Widget } from "../../widgets/Widget";
import type { ListBase2 } from "./ListBase2";

export const _PagingList = defineMixin(
  "zorvquib._PagingList",
  <S extends Class<Widget>>(Super: S) =>
    class extends Super {
      usePaging = false;
      /** The page on show, from 0. */
      page = 0;
      totalPages = 1;
      /** The height of a page in pixels; that of the view when absent. */
      pageSize?: number;
      /** The page changes because the list scrolls: there is nothing to scroll to. */
      _isPageFromScroll = false;
      /** The list scrolls because the page has changed. */
      _isScrollFromPage = false;

      /** A page that isn't there is told as a change too, and the list scrolls back to the one that it is at. */
      _set_page(_name: string, page: number): boolean {
        if (!this.usePaging || page === this.page) return false;
        if (page >= 0 && page < this.totalPages) this.page = page;
        return true;
      }

      _onscroll(_event?: Event): void {
        const isFromPage = this._isScrollFromPage;
        this._isScrollFromPage = false;
        if (!this.usePaging || isFromPage) return;
        const list = this as unknown as ListBase2;
        this._isPageFromScroll = true;
        this.set("page", list.listMapper!.whichPage(list));
        this._isPageFromScroll = false;
      }

      /** Scrolls to the current page. */
      showPage(): void {
        const list = this as unknown as ListBase2;
        if (!this.usePaging || this._isPageFromScroll || !list.scrollboxNode) return;
        const before = list.scrollboxNode.scrollTop;
        list.listMapper!.toPage(list, this.page);
        // Without a move there is no scroll event.
        this._isScrollFromPage = list.scrollboxNode.scrollTop !== before;
      }
    },
);
