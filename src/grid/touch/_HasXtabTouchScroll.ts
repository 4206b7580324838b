import { type Class, defineMixin } from "../../core/classes";
import { plainPixel } from "../../core/density";
import type { ObjEvent } from "../../core/Obj";
import type { SectionMove, StickySections } from "../../widgets/StickySections";
import type { Touch, TouchHandlers } from "../../widgets/touch/_TouchGestures";
import { FIELD_EVENTS, showInScrollers, takeBoxScroll } from "../../widgets/touch/fieldInView";
import { type ScrollBounds, type ScrollOffset, TouchScroller } from "../../widgets/touch/TouchScroller";
import type { ColumnInView, GridSession } from "../base/session";
import type { Xtab } from "../base/Xtab";
import { toPixels } from "../base/XtabLayout";

export type Axis = "x" | "y";
type PerAxis<T> = Record<Axis, T>;

const AXES = ["x", "y"] as const;
/** Row height that a fling beyond the last row counts with when the data names none. */
const ROW_HEIGHT = 25 * plainPixel();
const ROWS_IN_VIEW = 4;

/** Axes that don't move in the current swipe; there is one swipe at a time. */
const locked: PerAxis<boolean> = { x: false, y: false };

/** What the mixin needs of the widget. */
interface TouchedWidget extends Xtab, TouchHandlers {
  bubbleTouchEvent(touch: Touch): any;
  isDocXtab?: boolean;
  isFullScreenWidget?: boolean;
  /** The group header that stays in view. */
  ss?: StickySections;
}

/** Moves the zones with the finger and with its momentum. Elements that belong together get the same positions. */
export const _HasXtabTouchScroll = defineMixin(
  "zorvquib._HasXtabTouchScroll",
  <S extends Class<TouchedWidget>>(Super: S) =>
    class extends Super {
      /** Everything fits, or nothing is to move. */
      noScrolling = false;
      override useTouchScrolling = true;
      override usesTouches = true;
      scrollerConfig = { showScrollbars: false, scrollPast: false };
      /** Frames a second while the grid moves by itself. */
      frameRate = 30;
      scrollerFriction?: number;
      /** Appends further rows when the last one is reached. */
      useSeamlessIncFetch = false;
      endFetching?: boolean;
      /** Further rows are being fetched. */
      _isDownloading?: boolean;
      /** The elements that move along each axis, and their scrollers. */
      declare _TSN?: PerAxis<HTMLElement[]>;
      declare _scroller?: PerAxis<TouchScroller[]>;
      /** The scroll position on show. */
      declare tPos: PerAxis<number>;
      _TMIN: PerAxis<number> = { x: 0, y: 0 };
      /** Size of the viewport less that of the content, never above 0. */
      declare _TMAX: PerAxis<number>;
      _viewportCoords?: ScrollBounds;
      /** The column that people saw before these rows, and the scroll position that it has given. */
      private held?: { last: ColumnInView; x: number } | undefined;
      /** The last row was reached. */
      onScrolledToLastRow?(): void;

      override postBuildRendering(): boolean | void {
        const result = super.postBuildRendering();
        this.tPos = { x: 0, y: 0 };
        this._TMAX = { x: 0, y: 0 };
        if (!this.zones || this.gridData?.eg != null) return result;
        const showField = () => this.later("showField", { after: "frame", name: "showField" });
        for (const box of this.scrollBoxes()) for (const name of FIELD_EVENTS) box.addEventListener(name, showField);
        // By then the first rows have told how high all are.
        this.later("startScrolling", { after: "frame", name: "startScrolling" });
        return result;
      }

      /** From the place that the last rendering has left. */
      startScrolling(): void {
        this.stopLater("startScrolling");
        this._TSN = { x: [], y: [] };
        this.setupTNs();
        this.setupScrollers();
        const { x, y, last } = this.session?.place ?? { x: 0, y: 0 };
        const left = last && !x ? this.findLeft(last) : x;
        if (left || y) this.moveTo({ x: left, y: y * this.zones!._BR!.effectiveRh });
        this.held = last && !x ? { last, x: this.tPos.x } : undefined;
      }

      override getPlace(): GridSession {
        // Until the grid is set up it hasn't taken up its place.
        if (!this._TSN) return { ...super.getPlace(), place: this.session?.place };
        const { x, y } = this.tPos;
        const last = x ? this.findLastColumn() : undefined;
        return { ...super.getPlace(), place: { x, y: y / this.zones!._BR!.effectiveRh, last } };
      }

      /** For each column from the last one on, the pixels from its end to that of the last one. */
      private getRests(): number[] {
        const { tableNode } = this.zones!._BR!;
        const width = tableNode!.offsetWidth;
        const columns = Array.from(tableNode!.querySelectorAll("col")).reverse();
        return columns.map((one) => width - one.offsetLeft - one.offsetWidth);
      }

      /** The scroll position at which that column stands where it stood. */
      private findLeft({ behind, beside }: ColumnInView): number {
        const rests = this.getRests();
        return beside - this._TMAX.x - (rests[behind] ?? rests.at(-1)!);
      }

      private findLastColumn(): ColumnInView {
        const rests = this.getRests();
        const hidden = -this._TMAX.x - this.tPos.x;
        const behind = Math.min(rests.filter((rest) => rest < hidden).length, rests.length - 1);
        return { behind, beside: rests[behind]! - hidden };
      }

      /** A text that was entered meanwhile may have made its row higher. */
      private forgetPlaces(): void {
        this.zones!._BR!.pages?.forgetPlaces();
      }

      moveTo({ x, y }: PerAxis<number>): void {
        this.forgetPlaces();
        for (const scroller of this.allScrollers()) scroller.scrollTo(x, y);
        this.restVertically();
      }

      /** The zones go to the field that people are in, all together, and not below the locked titles. */
      showField(edited?: Element): void {
        const titles = this._T_ROW;
        const covered = titles?.contains(edited ?? document.activeElement) === false ? titles.offsetHeight : 0;
        for (const box of this.scrollBoxes()) {
          const isInner = box === this.scrollboxNode;
          const way = takeBoxScroll(box, edited, isInner ? this._BR_CELL : box, isInner ? 0 : covered);
          const { x, y } = this.tPos;
          if (way) this.moveTo({ x: x + way.x, y: y + way.y });
        }
      }

      /** Shows the cell that people edit in a window over the page: above that, or below it where the list ends. */
      showEdited(td: HTMLElement, editor: Element): void {
        showInScrollers(this, td);
        const over = editor.getBoundingClientRect();
        const isRoomAbove = over.top - this._BR_CELL!.getBoundingClientRect().top >= td.offsetHeight;
        for (const isAbove of [isRoomAbove, false]) {
          const { top, bottom } = td.getBoundingClientRect();
          const way = isAbove ? bottom - over.top : top - over.bottom;
          if (bottom > over.top && top < over.bottom) this.moveTo({ x: this.tPos.x, y: this.tPos.y + way });
        }
      }

      /** The inner one comes first. */
      private scrollBoxes(): HTMLElement[] {
        return [this.scrollboxNode, this.viewport].filter((box) => !!box);
      }

      /** Who has followed a link comes back to the same rows. */
      override unrender(keepDom?: boolean): void {
        if (this._TSN) this.session = { ...this.session, ...this.getPlace() };
        for (const scroller of this.allScrollers()) scroller.destroy();
        this._scroller = this._TSN = undefined;
        super.unrender(keepDom);
      }

      override renderEmptyGrid(): void {
        super.renderEmptyGrid();
        this.noScrolling = true;
      }

      // Elements and ranges

      /** Finds the elements that move. */
      setupTNs(): void {
        this._TSN!.x.push(this.domNode!);
        this._TSN!.y.push(this.domNode!);
      }

      setupScrollers(): void {
        const { x, y } = this._TMAX;
        this.noScrolling = !!this.gridData?.co || (!this.scrollerConfig.scrollPast && !x && !y);
        if (!this.noScrolling && !this._scroller && this._TSN) this.createScrollers(this._TSN);
      }

      private createScrollers(nodes: PerAxis<HTMLElement[]>): void {
        const { frameRate, scrollerFriction: friction, domNode } = this;
        const { showScrollbars } = this.scrollerConfig;
        const create = (axis: Axis) => {
          const offset = this.getOffset(axis);
          return nodes[axis].map((scrollEl, index) => {
            const scroller = new TouchScroller({
              scrollEl,
              vScroll: axis === "y",
              hScroll: axis === "x",
              frameRate,
              showScrollbars: showScrollbars && index === nodes[axis].length - 1,
              offset,
              origin: { x: 0, y: 0 },
              bounces: false,
              useTranslate3d: false,
              indicatorEl: domNode,
              ...(friction && { friction }),
            });
            // With a layer of its own the element moves without being painted anew.
            scrollEl.style.willChange = "transform";
            scroller.show({ x: 0, y: 0 });
            scroller.updateScrollBars(this._viewportCoords, domNode);
            return scroller;
          });
        };
        this._scroller = { x: create("x"), y: create("y") };
        for (const axis of AXES) {
          const [first] = this._scroller[axis];
          for (const name of ["scrollMoved", "scrollDone"]) {
            first?.attachEventListener(name, this.id, (event) => this.onScrollerMove(axis, event));
          }
        }
      }

      private getOffset(axis: Axis): ScrollOffset {
        const { _TMIN, _TMAX, scrollerConfig, gridData } = this;
        const range = { start: _TMIN[axis], end: -_TMAX[axis] };
        const more = axis === "y" &&
          this.useSeamlessIncFetch && {
            incFetch: !this.endFetching,
            pageSize: (this.scrollboxHeight ?? 0) - (toPixels(gridData?.rh) || ROW_HEIGHT) * ROWS_IN_VIEW,
          };
        return { [axis]: { ...range, ...more }, scrollPast: scrollerConfig.scrollPast };
      }

      /** Takes over new sizes of content and viewport. */
      setOffsets(): void {
        const { _TR, _BL } = this.zones ?? {};
        const isPart = this.isDocXtab && !this.isFullScreenWidget;
        this._viewportCoords = {
          top: (_TR?.cp?.rc ?? 0) * toPixels(this.gridData?.rh),
          right: isPart ? this.widthLimit : toPixels(this.width),
          bottom: isPart ? this.heightLimit : toPixels(this.height),
          left: _BL?.totalColWidth ?? 0,
        };
        for (const axis of AXES) {
          const offset = this.getOffset(axis);
          for (const scroller of this._scroller?.[axis] ?? []) {
            scroller.offset = offset;
            scroller.updateScrollBars(this._viewportCoords, this.domNode);
            // Rows arrive under a moving finger too: the content stays with it.
            if (!scroller.isMoving) scroller.scrollTo(scroller.origin!.x, scroller.origin!.y);
          }
        }
        this.showColumns();
      }

      override gridPagesRendered(): void {
        super.gridPagesRendered();
        this.fitScrolling();
      }

      override fitScrolling(): void {
        if (!this._TSN) return;
        this.setOffsets();
        this.setupScrollers();
        this.holdColumn();
      }

      /** Further rows may need wider columns. Until people move it, the column stays. */
      private holdColumn(): void {
        const { held, tPos } = this;
        if (held?.x !== tPos.x) return;
        const left = this.findLeft(held.last);
        if (left === held.x) return;
        for (const scroller of this._scroller?.x ?? []) if (!scroller.isMoving) scroller.scrollTo(left, tPos.y);
        held.x = this.tPos.x;
      }

      /** The widget has got another width or height. */
      takeSize(name: "width" | "height"): void {
        if (!this.hasRendered) return;
        const before = this[`${name}Limit`];
        this[`${name}Limit`] = toPixels(this[name]);
        if (name === "height" && this.scrollboxHeightFixed) this.scrollboxHeight! += this.heightLimit - before;
        if (this.zones) this.later("fitSize");
      }

      /** A turned device may have room for rows that were never written. */
      fitSize(): void {
        this.fitHeaders();
        this.fitScrolling();
        this.restVertically();
      }

      postwidthChange(): void {
        this.takeSize("width");
      }

      postheightChange(): void {
        this.takeSize("height");
      }

      // Touches

      override catchTouch(target: Element): boolean {
        const isGliding = this.allScrollers().some(({ isToStop }) => isToStop);
        this.stopGliding();
        return super.catchTouch?.(target) || isGliding;
      }

      override touchBegin(touch: Touch): any {
        if (this.noScrolling || !this._scroller) return true;
        touch.stop();
        this.stopGliding();
        return true;
      }

      /** Beyond its ends the grid goes back by itself. */
      private stopGliding(): void {
        if (this.noScrolling || !this._scroller || this._isDownloading) return;
        for (const axis of AXES) {
          const at = this.tPos[axis];
          if (at < this._TMIN[axis] || at > -this._TMAX[axis]) continue;
          const wasMoving = this._scroller[axis].map((scroller) => scroller.stopDeceleration()).some(Boolean);
          if (wasMoving && axis === "y") this.restVertically();
        }
      }

      override touchSwipeBegin(touch: Touch): any {
        if (this.noScrolling || !this._scroller) return this.bubbleTouchEvent(touch);
        if (this._isDownloading) return false;
        const { x, y } = touch.accelDelta!;
        locked.x = x < y;
        locked.y = y < x;
        if (this.standsAtEnd(locked.y ? "x" : "y", touch)) {
          const answer = this.bubbleTouchEvent(touch);
          if (answer !== undefined) return answer;
        }
        this.forgetPlaces();
        for (const scroller of this.freeScrollers()) {
          scroller.stopDeceleration();
          scroller.follow(touch);
          scroller.toggleScrollBars(true);
        }
        return true;
      }

      /** Whether the swipe can't move the axis any further. */
      private standsAtEnd(axis: Axis, { direction }: Touch): boolean {
        const { origin, offset } = this._scroller![axis][0]!;
        const { start, end } = offset![axis]!;
        return direction?.[axis] ? origin![axis] >= end : origin![axis] <= start;
      }

      override touchSwipeMove(touch: Touch): any {
        for (const scroller of this.freeScrollers()) scroller.scroll(touch);
      }

      /** One axis goes on with the finger's speed, the other one stays where it is. */
      override touchSwipeEnd(touch: Touch): any {
        if (!this._scroller) return;
        // Links inside the grid take the release for a tap otherwise.
        touch.evt.handled = true;
        const free = AXES.filter((axis) => !locked[axis]);
        const ending = free.length === 1 ? free[0]! : touch.isVertical ? "y" : "x";
        for (const axis of free) {
          if (axis === ending) continue;
          const { x, y } = this.tPos;
          for (const scroller of this._scroller[axis]) scroller.scrollTo(x, y);
          if (axis === "y") this.restVertically();
        }
        const isForward = touch.direction?.[ending];
        const direction = ending === "y" ? (isForward ? "up" : "down") : isForward ? "left" : "right";
        this.raiseEvent({ name: "scrolledOut", value: this.tPos[ending], axis: ending, direction });
        for (const scroller of this._scroller[ending]) scroller.scrollEnd(touch);
      }

      // Positions

      /** The first scroller of an axis tells every position. */
      onScrollerMove(axis: Axis, event: ObjEvent): void {
        const offset: number = event[axis];
        if (axis === "y" && this.ss?.domNode) {
          const info = this.zones!._BR!.getRowInfoByPosition(offset) as SectionMove | undefined;
          if (info) this.ss.onMove({ ...info, position: offset });
        }
        const way = offset - this.tPos[axis];
        this.tPos[axis] = offset;
        if (axis === "x") this.showColumns();
        if (event.name !== "scrollDone") {
          if (axis === "y" && way) this.writeAhead(offset, way);
          return;
        }
        for (const scroller of this.allScrollers()) scroller.toggleScrollBars(false);
        if (axis === "y") this.restVertically();
      }

      private showColumns(): void {
        this.zones?._BR?.showColumns?.(Math.max(this.tPos.x, 0), toPixels(this.width));
      }

      /** No row is to be missing when it comes into view: the next screenful is written too. */
      private writeAhead(top: number, way: number): void {
        const height = this.scrollboxHeight ?? 0;
        if (!this.scrollboxHeightFixed) return;
        // Rows that arrive meanwhile are written where the grid is now.
        this.scrollboxTop = Math.max(top, 0);
        this.scrollboxBottom = this.scrollboxTop + height;
        const [first, last] = way > 0 ? [top, top + 2 * height] : [top - height, top + height];
        for (const name of ["_BL", "_BR"] as const) this.zones![name]?.writeAhead(Math.max(first, 0), last);
      }

      /** The grid stands still: the rows in view are written, and fetched when they are not here. */
      restVertically(): void {
        const { x, y } = this.tPos;
        if (!this._isDownloading && -y <= this._TMAX.y) this.onScrolledToLastRow?.();
        if (this.scrollboxHeightFixed) this.notifyScrollListeners({ x, y: Math.max(y, 0) });
      }

      private allScrollers(): TouchScroller[] {
        const { x = [], y = [] } = this._scroller ?? {};
        return [...x, ...y];
      }

      private freeScrollers(): TouchScroller[] {
        return AXES.flatMap((axis) => (locked[axis] ? [] : (this._scroller?.[axis] ?? [])));
      }
    },
);
