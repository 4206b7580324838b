/** A strip of years. The one in its middle is chosen, by a tap or by scrolling; without limits it goes on at both ends. */
import { mix, type Props, scriptClass } from "../../../core/classes";
import { date } from "../../../core/locale/date";
import type { Point } from "../../../widgets/dom";
import { _HasTouchScroller, type ScrollerConfig } from "../../../widgets/touch/_HasTouchScroller";
import { _TouchGestures } from "../../../widgets/touch/_TouchGestures";
import { TouchScroller } from "../../../widgets/touch/TouchScroller";
import { _IsIncFetchTouchList, type FetchCallbacks } from "../../lists/_IsIncFetchTouchList";
import { _IsTouchList } from "../../lists/_IsTouchList";
import type { SelectionEvent } from "../../lists/_ListSelections";
import { ListBase } from "../../lists/ListBase";

interface Year {
  n: number;
}

/** How many years a fetch brings, and how many stay in a strip without limits. */
const BLOCK = 50;
const KEPT = BLOCK + 20;
/** The item that stands in its middle after a fetch at either end. */
const AFTER_START = BLOCK;
const AFTER_END = 17;
/** Milliseconds. */
const GLIDE = 200;
/** The share of an item beyond which its neighbour counts as in the middle. */
const OVER = 0.3;

const { start: AT_START, end: AT_END } = TouchScroller.EnumIncFetchEdges;
const years = (from: number, to: number): Year[] =>
  Array.from({ length: to - from + 1 }, (_, at) => ({ n: from + at }));

@scriptClass("zorvquib.android.ui.YearStrip")
class YearStrip extends mix(ListBase, _IsTouchList, _TouchGestures, _HasTouchScroller) {
  override scrollerConfig: ScrollerConfig = { bounces: false, showScrollbars: false };
  /** Pixels. */
  itemWidth = 0;

  /** The strip begins and ends with half its own width free, so that every year reaches the middle. */
  override updateScrollerConfig(): ScrollerConfig {
    const config = super.updateScrollerConfig();
    const { domNode, itemsContainerNode, items, itemWidth } = this;
    const middle = ((domNode?.clientWidth ?? 0) - itemWidth) / 2;
    config.scrollEl = itemsContainerNode ?? undefined;
    config.vScroll = false;
    config.hScroll = true;
    config.origin ??= { x: 0, y: 0 };
    config.offset = { x: { start: -middle, end: items.length * itemWidth - middle - itemWidth }, scrollPast: true };
    return config;
  }
}

@scriptClass("zorvquib.android.ui.CalendarYearList")
export class CalendarYearList extends mix(YearStrip, _IsIncFetchTouchList) {
  initialYear!: number;
  /** The first and last year; absent without limit. */
  start?: number;
  end?: number;
  override ifDirection = "h" as const;
  override cssClass = "zorvquib-CalendarYearList";
  /** The next selection comes to the middle at once. */
  _isPlaced = false;

  override init(props?: Props): void {
    super.init(props);
    const thisYear = new Date(date.now()).getFullYear();
    const { initialYear = thisYear } = this;
    const first = this.start ?? Math.min(new Date(0).getFullYear(), initialYear);
    const last = this.end ?? Math.max(thisYear, initialYear) + 5;
    this.items = years(first, Math.max(first, last));
    this.supportedEdges = (this.start == null ? AT_START : 0) | (this.end == null ? AT_END : 0);
    this.supportsIncFetch = this.supportedEdges > 0;
    this.ifDataHelper = { totalSize: -1, next: (callbacks, edge) => this.fetchYears(callbacks, edge) };
  }

  override getItemMarkup(): string {
    return `<div class="item {@cls}" idx="{@idx}"><span>{@n}</span><div class="marker"></div></div>`;
  }

  override initScroller(scroller: TouchScroller): void {
    super.initScroller(scroller);
    scroller.attachEventListener("scrollDone", this.id, "onscrollDone");
  }

  override afterRender(): void {
    super.afterRender();
    this.itemWidth = (this.itemsContainerNode?.querySelector(".item") as HTMLElement | null)?.offsetWidth ?? 0;
    this.updateScroller();
    this.choose(this.items.findIndex(({ n }: Year) => n === this.initialYear));
  }

  /** The chosen year stays in the middle. */
  _onwidthChange(): void {
    if (!this.domNode) return;
    this.domNode.style.width = this.width!;
    this.updateScroller();
    this.bringToMiddle(this.selectedIndex, 0);
  }

  /** The item that a scroll to that place has brought to the middle. */
  onscrollDone({ x }: Point): void {
    const { itemWidth } = this;
    if (!itemWidth) return;
    const at = (x + this.middle()) / itemWidth;
    const index = Math.floor(at) + (at % 1 > OVER ? 1 : 0);
    const last = this.items.length - 1;
    const within = Math.max(0, Math.min(index, last));
    // The strip goes on where its first or last year has come to the middle, however slowly.
    const edge = this.supportedEdges & (within === 0 ? AT_START : within === last ? AT_END : 0);
    if (edge) this._onincFetch({ name: "incFetch", edge });
    if (within === this.selectedIndex) this.bringToMiddle(within, GLIDE);
    else this.singleSelect(within);
  }

  postselectionChange({ added }: SelectionEvent): void {
    if (!added?.length || !this.hasRendered) return;
    this.bringToMiddle(this.selectedIndex, this._isPlaced ? 0 : GLIDE);
    this.raiseEvent({ name: "yearChanged", value: this.items[this.selectedIndex].n });
  }

  private choose(index: number): void {
    this._isPlaced = true;
    this.singleSelect(index);
    this._isPlaced = false;
  }

  private middle(): number {
    return ((this.domNode?.clientWidth ?? 0) - this.itemWidth) / 2;
  }

  private bringToMiddle(index: number, duration: number): void {
    this._scroller?.scrollTo(index * this.itemWidth - this.middle(), 0, duration);
  }

  /** Puts the years before the first or behind the last one. Those at the other end go if they can be fetched again. */
  private fetchYears(callbacks: FetchCallbacks, edge: number): void {
    const isStart = edge === AT_START;
    const isEndless = this.supportedEdges === (AT_START | AT_END);
    const items: Year[] = this.items;
    const [first, last] = [items[0]!.n, items.at(-1)!.n];
    const all = isStart ? [...years(first - BLOCK, first - 1), ...items] : [...items, ...years(last + 1, last + BLOCK)];
    const kept = isStart ? all.slice(0, KEPT) : all.slice(-KEPT);
    const next = isEndless ? kept : all;
    const atEnd = isEndless ? AFTER_END : items.length - 1;
    callbacks.success({ items: [] });
    this.later(() => {
      // The rendering brings it to the middle.
      this.initialYear = next[isStart ? AFTER_START : atEnd]!.n;
      this.set("items", next);
    });
  }
}
