/** Fetches the next items of a touch list when it is scrolled to its end. */

import { type Class, defineMixin, type Mixed } from "../../core/classes";
import { plainPixel } from "../../core/density";
import type { ObjEvent } from "../../core/Obj";
import { zorvquib } from "../../core/root";
import { failureText } from "../../host/request";
import type { _HasTouchScroller, ScrollerConfig } from "../../widgets/touch/_HasTouchScroller";
import { TouchScroller } from "../../widgets/touch/TouchScroller";
import type { ListBase } from "./ListBase";

export interface FetchCallbacks {
  /** Without items, the result's own are taken. */
  success(result?: { items?: any[] } | null, items?: any[] | null): void;
  failure(error: unknown): void;
  /** The request is over, also when people have stopped it. */
  complete?(): void;
}

/** Where the items come from. */
export interface FetchSource {
  /** Fetches the next block at an edge of the scroller. */
  next(callbacks: FetchCallbacks, edge: number): void;
  /** The number of items in all, -1 while nobody knows. */
  totalSize: number;
}

/** How far before the end of the view a fling must stop, in pixels of it. */
const KEPT_IN_VIEW = 100 * plainPixel();

export const _IsIncFetchTouchList = defineMixin(
  "zorvquib.android._IsIncFetchList",
  <S extends Class<ListBase & Mixed<typeof _HasTouchScroller>>>(Super: S) =>
    class extends Super {
      /** There is more to fetch. */
      override supportsIncFetch = true;
      ifDataHelper: FetchSource | null = null;
      /** "v": the list grows downwards; "h": to the right. */
      ifDirection: "v" | "h" = "v";
      /** Bits of `TouchScroller.EnumIncFetchEdges`. */
      supportedEdges: number = TouchScroller.EnumIncFetchEdges.end;
      /** The source that still has to answer. */
      _fetchedFrom?: FetchSource;

      override initScroller(scroller: TouchScroller): void {
        super.initScroller(scroller);
        scroller.attachEventListener("incFetch", this.id, "_onincFetch");
      }

      override updateScrollerConfig(): ScrollerConfig {
        const config = super.updateScrollerConfig();
        const isVertical = this.ifDirection === "v";
        const range = config.offset?.[isVertical ? "y" : "x"];
        if (range && (isVertical ? config.vScroll : config.hScroll)) {
          const { domNode, supportsIncFetch, supportedEdges } = this;
          const shown = isVertical ? domNode?.clientHeight : domNode?.clientWidth;
          const size = Number.parseInt((isVertical ? this.height : this.width) ?? "", 10) || (shown ?? 0);
          const pageSize = supportsIncFetch ? Math.max(size - KEPT_IN_VIEW, 0) : 0;
          Object.assign(range, { incFetch: supportsIncFetch, supportedEdges, pageSize });
        }
        this.scrollerConfig = config;
        return config;
      }

      override addItems(items: any): void {
        super.addItems(items);
        const total = this.ifDataHelper?.totalSize;
        if (total != null) this.supportsIncFetch = total === -1 || this.items.length < total;
        this.updateScroller();
      }

      /** The scroller has come to an edge. It may do so again during a fetch, which must not bring the same items twice. */
      _onincFetch({ edge }: ObjEvent): void {
        const source = this.ifDataHelper;
        if (!source || !this.supportsIncFetch) {
          this.endFetch();
          return;
        }
        if (this._fetchedFrom === source) return;
        this._fetchedFrom = source;
        /** A fling would ask at every frame, and leaves empty room below the items. The next scroll asks again. */
        const endWithout = () => {
          if (this.destroyed || this._fetchedFrom !== source) return;
          this._scroller?.stopDeceleration();
          this.updateScroller();
          this.endFetch();
        };
        const callbacks: FetchCallbacks = {
          success: (result, items) => {
            // The list may show the items of another source by now.
            if (this.destroyed || this._fetchedFrom !== source) return;
            if (this.ifDataHelper === source) this.addItems(items ?? result?.items ?? []);
            this.endFetch();
          },
          failure: (error) => {
            // The request's own report would say it once more.
            if (error) Object.assign(error, { handledError: true });
            zorvquib.alert(`Error in fetching next: ${failureText(error)}`);
            endWithout();
          },
          complete: endWithout,
        };
        source.next(callbacks, edge);
      }

      private endFetch(): void {
        this._fetchedFrom = undefined;
        if (this._scroller) this._scroller.STATUS_INC_FETCH = false;
      }
    },
);
