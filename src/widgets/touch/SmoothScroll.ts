/**
 * Keeps only the visible part of a long column in the page. The column stands under one element and its units are of one
 * size; padding takes the place of the units that are taken out, so that the rest stays where it is.
 */
import { type Class, defineMixin, type Mixed, type Props } from "../../core/classes";
import type { Subscription } from "../../core/publisher";
import { dom, type Rect } from "../dom";
import type { Widget } from "../Widget";
import type { _HasTouchScroller } from "./_HasTouchScroller";

/** A unit's element. The three marks are set while it is out of the page. */
export interface Unit extends HTMLElement {
  outside?: boolean;
  _parentNode?: HTMLElement;
  /** Its place among the parent's children when it was taken out. */
  _oldIndex?: number;
}

export const SmoothScroll = defineMixin(
  "zorvquib.SmoothScroll",
  <S extends Class<Widget & Mixed<typeof _HasTouchScroller>>>(Super: S) =>
    class extends Super {
      /** The element through which the column is seen. */
      viewNode?: HTMLElement;
      viewRect?: Rect;
      /** The first unit of the cache gives it when the widget doesn't. */
      unitRect?: Rect;
      /** The whole column. */
      scrollRect?: Rect;
      /** From top to bottom, also those that are out of the page. */
      declare cachedUnits: Unit[];
      smoothSwipeListener?: Subscription;

      override init(props?: Props): void {
        this.cachedUnits = [];
        super.init(props);
      }

      override postBuildRendering(): boolean | void {
        const result = super.postBuildRendering();
        console.log("event binded!");
        this.smoothSwipeListener = this._scroller?.attachEventListener("scrollMoved", this.id, "viewCutY");
        return result;
      }

      override updateScroller(keepsContent?: boolean, duration?: number): void {
        super.updateScroller(keepsContent, duration);
        const { cachedUnits, viewNode } = this;
        if (!this.unitRect?.w || !this.unitRect.h) {
          if (!cachedUnits.length) return;
          this.unitRect = dom.position(cachedUnits[0]);
        }
        if (viewNode) this.viewRect = dom.position(viewNode);
        this.scrollRect = { ...this.unitRect, h: this.unitRect.h * cachedUnits.length };
        if (this.viewRect) this.viewCutY(this._scroller?.origin);
      }

      /** Fills the cache with the units that show at their places in the column. */
      storeUnits(): void {
        const { unitRect, scrollRect } = this;
        // A unit that is out of the page can't be found there.
        this.appendUnits(0, this.cachedUnits.length - 1);
        this.cachedUnits = [];
        if (!unitRect || !scrollRect) return;
        const { x, y, w, h } = unitRect;
        const count = Math.ceil(scrollRect.h / h);
        for (let n = 0; n < count; n++) {
          const unit = this.getUnitFromPoint(x + w / 2, y + n * h + h / 2);
          if (unit) this.cachedUnits.push(unit);
        }
      }

      /** The topmost element at the point (of the viewport) that has exactly a unit's size. */
      getUnitFromPoint(x: number, y: number): Unit | undefined {
        for (const node of document.elementsFromPoint(x, y)) {
          if (node === document.body) break;
          const { w, h } = dom.position(node);
          if (w === this.unitRect?.w && h === this.unitRect.h) return node as Unit;
        }
        return undefined;
      }

      /** Leaves those units in the page that show when the column is scrolled to the position, or to where it is. */
      viewCutY(position?: { y?: number }): void {
        const { viewRect, scrollRect, unitRect, _scroller: scroller } = this;
        if (!viewRect || !scrollRect || !unitRect) return;
        if (!scroller?.scrollEl) {
          console.log("no scrollEl.");
          return;
        }
        const top = position?.y ?? scroller.origin?.y ?? 0;
        const first = Math.floor(top / unitRect.h);
        const last = Math.floor((top + viewRect.h) / unitRect.h);
        this.removeUnits(0, first - 1);
        this.appendUnits(first, last);
        this.removeUnits(last + 1, this.cachedUnits.length - 1);
        console.log("do viewCut.");
      }

      /** Puts the units from the first to the last index back into the page. */
      appendUnits(first: number, last: number): void {
        const units = this.cachedUnits;
        const [from, to] = this.limitRange(first, last);
        let next: Node | null | undefined;
        for (let n = to; n >= from; n--) {
          const unit = units[n]!;
          if (unit.outside) {
            next = next === undefined ? this.findPlace(n) : next;
            unit._parentNode!.insertBefore(unit, next);
            delete unit.outside;
            delete unit._parentNode;
            delete unit._oldIndex;
          }
          next = unit;
        }
        this.padColumn();
        console.log(`${to - from + 1} units added.`);
      }

      /** Takes the units from the first to the last index out of the page. */
      removeUnits(first: number, last: number): void {
        const [from, to] = this.limitRange(first, last);
        let before: Element | null | undefined;
        let index = 0;
        for (let n = from; n <= to; n++) {
          const unit = this.cachedUnits[n]!;
          const parent = unit.parentElement;
          if (unit.outside || !parent) continue;
          // Units in a row leave from the same place, which is counted out once.
          if (before === undefined || unit.previousElementSibling !== before) {
            before = unit.previousElementSibling;
            index = Array.prototype.indexOf.call(parent.children, unit);
          }
          unit._parentNode = parent;
          unit._oldIndex = index;
          unit.outside = true;
          unit.remove();
        }
        this.padColumn();
        console.log(`${to - from + 1} units removed.`);
      }

      private limitRange(first: number, last: number): [from: number, to: number] {
        const from = Math.max(first, 0);
        return [from, Math.max(Math.min(last, this.cachedUnits.length - 1), from - 1)];
      }

      /** Before which node a unit returns. */
      private findPlace(index: number): Node | null {
        const units = this.cachedUnits;
        const later = units.find((unit, n) => n > index && !unit.outside);
        if (later) return later;
        const earlier = units.findLast((unit, n) => n < index && !unit.outside);
        if (earlier) return earlier.nextSibling;
        // The column is empty. The unit that left it last had no other before it, so its place is the lowest.
        const place = units.reduce((least, unit) => Math.min(least, unit._oldIndex!), Infinity);
        return units[index]!._parentNode!.children[place] ?? null;
      }

      /** Padding above and below stands for the units that are out of the page there. */
      private padColumn(): void {
        const units = this.cachedUnits;
        const shown = units.findIndex((unit) => !unit.outside);
        const column = units[shown]?.parentElement ?? units[0]?._parentNode;
        if (!column || !this.unitRect) return;
        const above = shown < 0 ? units.length : shown;
        const below = shown < 0 ? 0 : units.length - 1 - units.findLastIndex((unit) => !unit.outside);
        column.style.paddingTop = above ? `${above * this.unitRect.h}px` : "";
        column.style.paddingBottom = below ? `${below * this.unitRect.h}px` : "";
      }
    },
);
