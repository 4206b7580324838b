/** Fetches the next items of a list when it is scrolled to its end. */
import { type Class, defineMixin } from "../../core/classes";
import { all } from "../../core/registry";
import { zorvquib } from "../../core/root";
import { failureText } from "../../host/request";
import type { Widget } from "../../widgets/Widget";

/** Where the items come from. */
export interface ItemSource {
  hasNext(): boolean;
  next(callbacks: {
    success(response?: { items?: any[] } | null): void;
    failure(error: unknown): void;
    /** The request has ended, either way. */
    complete(): void;
  }): void;
}

interface Host {
  addItems?(items: any[]): void;
  add?(items: any[], index: number): unknown;
  preNext?(): void;
  postNext?(): void;
}

export const _IsIncFetchList = defineMixin(
  "zorvquib.ui._IsIncFetchList",
  <S extends Class<Widget & Host>>(Super: S) =>
    class extends Super {
      ifDataHelper: ItemSource | null = null;
      /** There may be more to fetch. */
      supportsIncFetch = false;
      isFetching = false;
      /** The element that scrolls; the root element when absent. */
      scrollNode?: HTMLElement;
      _fetchListener?: { node: HTMLElement; listener: () => void };

      /** Begins to follow the scrolling. For the list's class to call once its elements are there. */
      initScroll(): void {
        this.endScroll();
        this.supportsIncFetch = !!this.ifDataHelper?.hasNext();
        const node = this.scrollNode ?? this.domNode;
        if (!this.supportsIncFetch || !node) return;
        const { id } = this;
        const listener = () => {
          const isAtEnd = Math.ceil(node.offsetHeight + node.scrollTop) >= node.scrollHeight;
          if (isAtEnd) all[id]?.raiseEvent({ name: "incFetch", id });
        };
        this._fetchListener = { node, listener };
        node.addEventListener("scroll", listener);
        this.attachEventListener("incFetch", id, "fetchNext");
      }

      override unrender(keepDom?: boolean): void {
        this.endScroll();
        super.unrender(keepDom);
      }

      override addItems(items: any[]): void {
        if (super.addItems) super.addItems(items);
        else this.add?.(items, -1);
        if (this.ifDataHelper?.hasNext()) return;
        this.supportsIncFetch = false;
        this.endScroll();
      }

      fetchNext(): void {
        const source = this.ifDataHelper;
        if (!source || !this.supportsIncFetch || this.isFetching) return;
        this.preNext?.();
        this.set("isFetching", true);
        // The list may be gone, or show the items of another source, when the answer comes.
        const isAwaited = () => !this.destroyed && this.ifDataHelper === source;
        source.next({
          success: (response) => {
            if (isAwaited()) this.addItems(response?.items ?? []);
          },
          failure: (error) => {
            if (isAwaited()) this.supportsIncFetch = false;
            zorvquib.alert(`Error in fetching next: ${failureText(error)}`);
          },
          complete: () => {
            if (this.destroyed) return;
            this.postNext?.();
            this.set("isFetching", false);
          },
        });
      }

      private endScroll(): void {
        this._fetchListener?.node.removeEventListener("scroll", this._fetchListener.listener);
        this._fetchListener = undefined;
      }
    },
);
