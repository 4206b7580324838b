/** Moves a content element within its viewport: with the finger while it drags, and on with its momentum. */

import { type Props, scriptClass } from "../../core/classes";
import { plainPixel } from "../../core/density";
import { Obj } from "../../core/Obj";
import { publisher } from "../../core/publisher";
import { now } from "../../core/root";
import { dom, type Point } from "../dom";
import { fetchesAt, IncFetchEdges, isOutside, limit, Momentum, type ScrollRange } from "./momentum";
import { ScrollIndicators } from "./ScrollIndicators";
import type { Touch } from "./touchRecord";

export type { ScrollRange };

type Axis = "x" | "y";

export interface ScrollOffset {
  /** An axis that scrolls without a range follows the finger without end and gets no momentum. */
  x?: ScrollRange;
  y?: ScrollRange;
  /** The content can be dragged beyond its range and springs back. */
  scrollPast?: boolean;
}

/** What places a scroll bar. It moves by its ratio of the scroll position from its base. */
export interface ScrollBar {
  /** The bar's place at position 0, in pixels of its parent. */
  left: number;
  top: number;
  /** Length of the way that the bar has. */
  viewport: number;
  /** Pixels of the bar's way to a pixel of content. */
  ratio: number;
  length: number;
}
export type ScrollBarElement = HTMLElement & { bar: ScrollBar };

/** Pixels within the parent of the scroll bars. */
export interface ScrollBounds {
  top: number;
  right: number;
  bottom: number;
  left: number;
}

export interface ScrollerConfig {
  scrollEl?: HTMLElement;
  identifier?: string;
  hScroll?: boolean;
  vScroll?: boolean;
  offset?: ScrollOffset;
  origin?: Point;
  transform?: string;
  friction?: number;
  frameRate?: number;
  bounces?: boolean;
  showScrollbars?: boolean;
  showIndicators?: boolean;
  useTranslate3d?: boolean;
  /** Without ranges: no glow on that axis. */
  noHScroll?: boolean;
  noVScroll?: boolean;
  /** The edges of its parent glow; the content element's by default. */
  indicatorEl?: HTMLElement;
  [member: string]: any;
}

const AXES = ["x", "y"] as const;
/** Pixels from the far side of the bounds to a bar, and the least length of a bar. */
const BAR_INSET = 9 * plainPixel();
const LEAST_BAR = 6 * plainPixel();
/** Milliseconds by which the page's frames may come early. */
const EARLY = 6;
/** Milliseconds in which a finger still comes to stop what has just come to rest, as for what the browser scrolls. */
const ON_THE_WAY = 120;

/** All scrollers that move. They get the same time in a frame, so that a header stays in line with its data. */
const moving = new Set<TouchScroller>();
let nextFrame = 0;

function onFrame(time: number): void {
  // Asked for first, so that a listener that fails doesn't stop the others.
  nextFrame = moving.size ? requestAnimationFrame(onFrame) : 0;
  for (const scroller of moving) scroller.frame(time);
}

@scriptClass("zorvquib.TouchScroller")
export class TouchScroller extends Obj {
  static EnumIncFetchEdges = IncFetchEdges;
  static ScrollIndicators = ScrollIndicators;

  /** The content; it is translated by minus the position. */
  scrollEl?: HTMLElement;
  /** Goes into every event as `id`. */
  identifier = "";
  hScroll = false;
  vScroll = false;
  offset?: ScrollOffset;
  /** The scroll position. The owner's configuration holds the same object. */
  origin?: Point;
  /** Goes behind the translation, a scale for instance. */
  transform = "";
  /** Share of the speed that is lost every millisecond. */
  friction = 0.0015;
  /** The most frames a second while the content moves by itself. A slow page gets fewer. */
  frameRate = 60;
  bounces = true;
  showScrollbars = false;
  /** The edge glows when the content is dragged beyond it. */
  showIndicators = true;
  useTranslate3d = true;
  noHScroll?: boolean;
  noVScroll?: boolean;
  indicatorEl?: HTMLElement;
  /** More content has been asked for; the owner takes the flag back when it is there. */
  STATUS_INC_FETCH = false;
  decelerating = false;

  _scrollBarEls?: { x?: ScrollBarElement; y?: ScrollBarElement };
  /** Axes that were dragged beyond their range. */
  _outside?: { x: boolean; y: boolean };
  _momentum?: { x?: Momentum; y?: Momentum };
  /** The time of the release, and that of the last frame since. */
  _released?: number;
  _lastFrame = 0;
  _isHalted = false;
  /** When it came to rest by itself. */
  _rested = -ON_THE_WAY;
  /** The record whose finger the content follows. */
  _followed?: Touch;
  /** The record that placed the content, until the drag's end. */
  _dragged?: Touch;
  /** The origin when the drag began, and the content's transform as the drag left it. */
  _dragOrigin?: Point;
  _dragTransform?: string;

  /** The scroll positions of a widget and all around it. */
  static getScrollPositionTotals(widget: any): Point {
    const total = { x: 0, y: 0 };
    for (let at = widget; at; at = at.parent) {
      total.x += at._scroller?.origin?.x ?? 0;
      total.y += at._scroller?.origin?.y ?? 0;
    }
    return total;
  }

  override init(props?: Props): void {
    super.init(props);
    ScrollIndicators.init();
  }

  override destroy(owner?: boolean): void {
    if (this.destroyed) return;
    this.stopDeceleration();
    this.unrender();
    super.destroy(owner);
  }

  /** Takes the owner's settings over; called again whenever its geometry has changed. */
  initScroller(config: ScrollerConfig): void {
    Object.assign(this, config);
  }

  /** Forgets the elements. */
  unrender(): void {
    if (this._dragged) ScrollIndicators.hideAll();
    this._dragged = this._followed = undefined;
    for (const axis of AXES) this._scrollBarEls?.[axis]?.remove();
    this._scrollBarEls = undefined;
    this.scrollEl = undefined;
  }

  /** Whether a finger or the momentum has the content. */
  get isMoving(): boolean {
    return this.decelerating || !!this._followed || !!this._dragged;
  }

  /** Whether a finger that comes down now was to stop the content. */
  get isToStop(): boolean {
    return this.decelerating || now() - this._rested < ON_THE_WAY;
  }

  canScroll(): boolean {
    return this.hScroll || this.vScroll;
  }

  scrolls(axis: Axis): boolean {
    return axis === "x" ? this.hScroll : this.vScroll;
  }

  /** Goes to a position within the range, in that many milliseconds. */
  scrollTo(x: number, y: number, duration?: number): void {
    if (!this.canScroll() && (x || y)) {
      this.place({ x: 0, y: 0 }, duration);
      return;
    }
    this._dragged = undefined;
    const position = {
      x: this.hScroll ? limit(x || 0, this.offset?.x) : 0,
      y: this.vScroll ? limit(y || 0, this.offset?.y) : 0,
    };
    this.moveOrigin(position);
    this.place(position, duration);
  }

  /** Goes to the end on the flagged axes. */
  scrollToEnd(x?: boolean, y?: boolean, duration?: number): void {
    const { origin, offset } = this;
    if (!origin || !offset) {
      this.scrollTo(0, 0, duration);
      return;
    }
    this.scrollTo(x ? (offset.x?.end ?? 0) : origin.x, y ? (offset.y?.end ?? 0) : origin.y, duration);
  }

  /** One step of a drag. Until the next one the content keeps up with the finger by itself. */
  scroll(touch: Touch): void {
    this.drag(touch);
    this.follow(touch);
  }

  /**
   * Keeps the content under the finger at every frame: handlers hear of moves ten times a second only. It ends with the
   * gesture, or when a later move reaches a handler that does not pass it on to `scroll`.
   */
  follow(touch: Touch): void {
    if (!touch.gesture) return;
    this._followed = touch;
    this.startFrames();
  }

  /** The release: the content goes on with the finger's speed, or back from beyond its range. */
  scrollEnd(touch: Touch): void {
    ScrollIndicators.hideAll();
    this._followed = this._dragged = undefined;
    if (!this.canScroll()) return;
    const { offset, friction } = this;
    const position = this.positionOf(touch);
    const momentum: { x?: Momentum; y?: Momentum } = {};
    for (const axis of AXES) {
      const range = offset?.[axis];
      if (!range || !this.scrolls(axis)) continue;
      const isOut = isOutside(position[axis], range);
      if (isOut && !offset?.scrollPast) {
        position[axis] = limit(position[axis], range);
        continue;
      }
      const speed = Math.abs(touch.velocity?.[axis] ?? 0);
      // Anything but a finite speed would never come to rest.
      if (isOut || (speed > 0 && speed < Infinity)) {
        momentum[axis] = new Momentum(position[axis], !!touch.direction?.[axis], speed || 0, range, friction);
      }
    }
    this.moveOrigin(position);
    if (!offset?.scrollPast && !momentum.x && !momentum.y) {
      if (this.scrollEl) this.place(position);
      this.toggleScrollBars(false);
      this.finish();
      this.fetchAtRest();
      return;
    }
    this._momentum = momentum;
    this._released = undefined;
    this._isHalted = false;
    this.decelerating = true;
    this.startFrames();
  }

  /** Answers whether the content was moving by itself. */
  stopDeceleration(): boolean {
    const was = this.decelerating;
    this.decelerating = false;
    this._isHalted = false;
    this._outside = undefined;
    this._momentum = undefined;
    this._rested = -ON_THE_WAY;
    // A new drag may have begun and shown them again.
    if (was && !this._followed) this.toggleScrollBars(false);
    this.settle();
    return was;
  }

  /** Stops the content at the next frame. */
  haltScroller(): void {
    this._isHalted = this.decelerating;
    this._rested = -ON_THE_WAY;
    this.settle();
  }

  toggleScrollBars(show: boolean): void {
    for (const axis of AXES) {
      const el = this._scrollBarEls?.[axis];
      if (el) el.style.opacity = show && this.scrolls(axis) ? "1" : "0";
    }
  }

  /** Measures the bars. An owner whose content is more than its element may put its own measuring in this place. */
  updateScrollBars(bounds?: ScrollBounds, parent?: HTMLElement): void {
    const { scrollEl } = this;
    const viewport = scrollEl?.parentElement;
    if (!this.showScrollbars || !viewport) return;
    const { offsetWidth, offsetHeight } = scrollEl;
    const { top, right, bottom, left } = bounds ?? {
      top: 0,
      right: viewport.clientWidth,
      bottom: viewport.clientHeight,
      left: 0,
    };
    const barOf = (way: number, content: number) => {
      const ratio = content ? way / content : 1;
      return { viewport: way, ratio, length: Math.min(Math.round(way * ratio), way) };
    };
    if (this.hScroll) {
      this.setScrollBar("x", { left, top: bottom - BAR_INSET, ...barOf(right - left, offsetWidth) }, parent);
    }
    if (this.vScroll) {
      this.setScrollBar("y", { left: right - BAR_INSET, top, ...barOf(bottom - top, offsetHeight) }, parent);
    }
    if (this.origin) this.placeScrollBars(this.origin);
  }

  /** Gives the axis its bar, or the bar new measures. */
  setScrollBar(axis: Axis, bar: ScrollBar, parent?: HTMLElement): void {
    const bars = (this._scrollBarEls ??= {});
    let el = bars[axis];
    if (!el) {
      el = bars[axis] = document.createElement("div") as unknown as ScrollBarElement;
      el.className = `zorvquib-touch-scrollBar ${axis}Axis`;
      (parent ?? this.scrollEl?.parentElement)?.append(el);
    }
    // Of a long content a bar would be a dot.
    const length = Math.max(bar.length, Math.min(LEAST_BAR, bar.viewport));
    el.bar = { ...bar, length };
    el.style.left = `${bar.left}px`;
    el.style.top = `${bar.top}px`;
    el.style[axis === "x" ? "width" : "height"] = `${length}px`;
  }

  /** Puts the bars where the position says. They get shorter when the content stands beyond its range. */
  placeScrollBars(position: Point): void {
    for (const axis of AXES) {
      const el = this._scrollBarEls?.[axis];
      if (!el) continue;
      const { ratio, viewport, length, left, top } = el.bar;
      const base = axis === "x" ? left : top;
      const at = position[axis];
      const last = base + viewport - length;
      let place = Math.round(base + ratio * at);
      let shown = length;
      if (place < base) {
        place = base - at;
        shown += at;
      } else if (place > last) {
        const over = (at - (this.offset?.[axis]?.end ?? at)) * ratio;
        place = Math.min(last + over, viewport + base - LEAST_BAR) - 1;
        shown -= over;
      }
      const scale = length ? Math.min(Math.max(shown, LEAST_BAR) / length, 1) : 1;
      const [x, y, resize] =
        axis === "x" ? [place - base, 0, `scale(${scale},1)`] : [0, place - base, `scale(1,${scale})`];
      dom.translate(el, x, y, 0, resize, this.useTranslate3d);
    }
  }

  /** Puts content and bars where the position says and tells nobody. */
  show(position: Point): void {
    this.placeScrollBars(position);
    if (this.scrollEl) {
      dom.translate(this.scrollEl, -position.x, -position.y, 0, this.transform, this.useTranslate3d);
    }
  }

  /** One frame of the page, for a scroller that moves. */
  frame(time: number): void {
    if (this.decelerating) this.decelerate(time);
    else if (this._followed) this.keepUp(this._followed);
    else moving.delete(this);
  }

  private startFrames(): void {
    moving.add(this);
    if (!nextFrame) nextFrame = requestAnimationFrame(onFrame);
  }

  private place(position: Point, duration = 0): void {
    const { scrollEl } = this;
    if (!scrollEl) {
      this.finish();
      return;
    }
    const text = `${duration}ms`;
    if (scrollEl.style.transitionDuration !== text) scrollEl.style.transitionDuration = text;
    this.show(position);
    this.tell("scrollMoved", position);
  }

  /** The owner's configuration keeps the object, so its members change and not the object. */
  private moveOrigin({ x, y }: Point): void {
    this.origin ??= { x: 0, y: 0 };
    this.origin.x = x;
    this.origin.y = y;
  }

  /** The whole pixels to which a finger takes the content, whatever the range. `origin` stays where the drag began. */
  private positionOf({ delta }: Touch): Point {
    const { x = 0, y = 0 } = this.origin ?? {};
    return { x: this.hScroll ? Math.round(x - delta.x) : 0, y: this.vScroll ? Math.round(y - delta.y) : 0 };
  }

  private drag(touch: Touch): void {
    const { scrollEl, offset } = this;
    if (!scrollEl) return;
    if (this._dragged?.gesture !== touch.gesture) {
      this.settle();
      this._dragOrigin = { x: 0, y: 0, ...this.origin };
      this._dragTransform = undefined;
    }
    this._dragged = touch;
    const glowing = this.indicatorEl ?? scrollEl;
    if (!offset) {
      const { x, y } = touch.delta;
      const pull = { x: this.noHScroll ? 0 : -x, y: this.noVScroll ? 0 : -y };
      if (this.showIndicators) ScrollIndicators.scroll(glowing, pull, { x: 0, y: 0 });
      return;
    }
    const raw = this.positionOf(touch);
    if (offset.scrollPast) {
      this.tellOutside(raw, touch);
      this.place(raw);
    } else {
      const clamped = { x: limit(raw.x, offset.x), y: limit(raw.y, offset.y) };
      if (this.showIndicators) ScrollIndicators.scroll(glowing, raw, clamped);
      this.place(clamped);
    }
    this._dragTransform = scrollEl.style.transform;
  }

  private tellOutside(position: Point, { direction }: Touch): void {
    const was = this._outside;
    const x = isOutside(position.x, this.offset?.x);
    const y = isOutside(position.y, this.offset?.y);
    if (was ? was.x === x && was.y === y : !x && !y) return;
    this._outside = x || y ? { x, y } : undefined;
    const name = was ? "scrollIn" : "scrollOut";
    if (!publisher.hasSubs(this.id, name)) return;
    this.raise(name, {
      x: { position: position.x, direction: direction?.x },
      y: { position: position.y, direction: direction?.y },
    });
  }

  private keepUp(followed: Touch): void {
    const { gesture } = followed;
    if (gesture.isOver || gesture.handed !== followed) this._followed = undefined;
    else if (gesture.p1 !== this._dragged) this.drag(gesture.p1);
  }

  /**
   * A drag that nobody ended has left the content off its origin; what comes next starts from what is seen. An owner that
   * has set the origin since, or has placed the content, means it so.
   */
  private settle(): void {
    const touch = this._dragged;
    const gesture = touch?.gesture;
    // Further fingers take the record of the first one away.
    if (!gesture || (gesture.handed && !gesture.isOver)) return;
    this._dragged = undefined;
    const { x = 0, y = 0 } = this.origin ?? {};
    const isOwners = x !== this._dragOrigin?.x || y !== this._dragOrigin.y;
    if (isOwners || this.scrollEl?.style.transform !== this._dragTransform) return;
    const position = this.positionOf(touch);
    if (!this.offset?.scrollPast) for (const axis of AXES) position[axis] = limit(position[axis], this.offset?.[axis]);
    this.moveOrigin(position);
  }

  private decelerate(time: number): void {
    if (this._isHalted) {
      this.finish();
      return;
    }
    const interval = Math.round(1000 / this.frameRate);
    // The first frame shows the content one interval on, whenever it comes.
    if (this._released === undefined) this._released = time - interval;
    else if (time - this._lastFrame < interval - EARLY) return;
    this._lastFrame = time;
    const { origin, offset } = this;
    let isOver = true;
    for (const axis of AXES) {
      const momentum = this._momentum?.[axis];
      const range = offset?.[axis];
      if (!momentum || !range || momentum.isDone) continue;
      const position = momentum.positionAt(time - this._released, range, this.bounces);
      if (Number.isFinite(position)) origin![axis] = position;
      isOver &&= momentum.isDone;
      if (momentum.wantsMoreAt && !this.STATUS_INC_FETCH) this.fetchMore(momentum.wantsMoreAt);
      if (momentum.hasHitEdge) {
        this.raise("bounceOut", { axis, direction: momentum.isForward, value: Math.round(position) });
      }
    }
    this.place(origin!);
    // Last, and only once: what its listeners do with content and origin stands.
    if (!isOver || !this.decelerating) return;
    this.finish();
    this._rested = now();
  }

  private finish(): void {
    try {
      if (this.origin) this.tell("scrollDone", this.origin);
    } finally {
      this.stopDeceleration();
    }
  }

  /** Content that comes to rest at an edge asks for more, even when it has done so before. */
  private fetchAtRest(): void {
    for (const axis of AXES) {
      const range = this.offset?.[axis];
      const at = this.origin![axis];
      if (!range) continue;
      if (at === range.end && fetchesAt(range, IncFetchEdges.end)) this.fetchMore(IncFetchEdges.end);
      else if (at === range.start && fetchesAt(range, IncFetchEdges.start)) this.fetchMore(IncFetchEdges.start);
    }
  }

  private fetchMore(edge: number): void {
    this.STATUS_INC_FETCH = true;
    this.raise("incFetch", { edge });
  }

  /** Tells a position, which happens at every frame, only to those who listen. */
  private tell(name: string, { x, y }: Point): void {
    if (publisher.hasSubs(this.id, name)) this.raise(name, { x, y });
  }

  private raise(name: string, more: object): void {
    this.raiseEvent({ name, id: this.identifier, ...more });
  }
}
