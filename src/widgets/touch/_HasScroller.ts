/** Gives a widget scroll bars of its own over its one scrolling element. They follow the mouse: dragged, clicked, wheeled. */

import { type Class, defineMixin, type Props } from "../../core/classes";
import { plainPixel } from "../../core/density";
import { css } from "../css";
import { type DragContext, type DragSource, dnd } from "../dnd/dnd";
import { dom } from "../dom";
import { AnimateProp, ease } from "../fx";
import type { Widget } from "../Widget";

type Axis = "v" | "h";

/** The names of everything that differs between the axes. */
const AXES = {
  v: {
    styleDim: "height",
    styleDir: "top",
    dimension: "h",
    position: "y",
    scroll: "scrollTop",
    scrollDimension: "scrollHeight",
    cls: "vertical",
    hostCls: "hasVertical",
    scrollNodeCls: "hasVertical",
  },
  h: {
    styleDim: "width",
    styleDir: "left",
    dimension: "w",
    position: "x",
    scroll: "scrollLeft",
    scrollDimension: "scrollWidth",
    cls: "horizontal",
    hostCls: "hasHorizontal",
    scrollNodeCls: "hasHorizontal",
  },
} as const;
/**
 * The union of both records. Their literal names let an element be indexed with `scroll` or
 * `scrollDimension` without a cast.
 */
export type ScrollBarProps = (typeof AXES)[Axis];

/** Pixels that the content may stick out without a bar. */
const SLACK = 3;
/** The most pixels that a click on a track scrolls, and milliseconds that it takes. */
const MOST_STEP = 500 * plainPixel();
const STEP_TIME = 200;
/** Pixels of a wheel line, for engines that count lines. */
const WHEEL_LINE = 40 * plainPixel();

/**
 * What the class below the mixin may bring along. The members are optional, so calls to them
 * through `super` are guarded with `?.`.
 */
interface Around extends DragSource {
  _onscroll?(event?: any): void;
  /** Runs after every scroll. */
  onScrollEnd?(): void;
}

/** How long the scrolling element is on the axis, how long its content, and whether that asks for a bar. */
function measure(node: HTMLElement, axis: Axis) {
  const { dimension, scrollDimension } = AXES[axis];
  const length = dom.position(node)[dimension];
  const content = node[scrollDimension];
  // Rounded up because `scrollHeight` and `scrollWidth` are whole numbers: a length of 199.5 with
  // a content of 200 gives 1 and no bar. An element without layout gives 0 / 0, which is NaN and
  // not below 1, so it gets no bar either.
  const ratio = Math.ceil(length) / content;
  return { length, content, ratio, isNeeded: ratio < 1 && content - length > SLACK };
}

export const _HasScroller = defineMixin(
  "zorvquib.ui._HasScroller",
  <S extends Class<Widget & Around>>(Super: S) =>
    class extends Super {
      /** False leaves the scrolling element the platform's bars. */
      hasCustomScrollbar?: boolean;
      /** For its bars. */
      draggable: unknown = true;
      ownAvatar: unknown = true;
      /** The element that scrolls. */
      scrollNode?: HTMLElement;
      /** Holds the bars; the parent of `scrollNode` when absent. */
      scrollbarHostNode?: HTMLElement;
      /**
       * Filled by the first update after a rendering, for both axes even if only one needs a bar.
       * Absent with the platform's bars.
       */
      scrollBarNodes?: Partial<Record<Axis, HTMLElement>>;
      /**
       * Each track is the parent of the bar of its axis.
       */
      scrollTrackNodes?: Partial<Record<Axis, HTMLElement>>;
      /**
       * Only the type: `declare` creates no field, and `init` supplies the array. An entry holds
       * exactly what `detachEvent` needs, so `fn` must be the function that was attached.
       */
      declare installedEventListeners: { e: EventTarget; evt: string; fn: (event: any) => unknown }[];
      /**
       * The animation of the last click on a track, kept so that the next click or `unrender` can
       * stop it.
       */
      _trackEffect?: AnimateProp;

      override init(props?: Props): void {
        this.installedEventListeners = [];
        super.init(props);
        // A value that is already set wins. Otherwise the platform's bars are left only where both
        // hold, single tier and Mac.
        this.hasCustomScrollbar ??= !((globalThis as any).zorvApp?.isSingleTier && dom.isMac());
      }

      override afterRender(): void {
        super.afterRender();
        // Must come first: it calls `setupScrollNodes`, and without a `scrollNode` the next call
        // returns without attaching the scroll listener.
        this.updateScrollbars();
        this.addScrollNodeProperties();
      }

      /**
       * Stops the animation and detaches the listeners while their nodes are still known, then
       * forgets the nodes. If the bars were kept, `updateAxis` would find them after the next
       * rendering and add none to the new elements.
       */
      override unrender(keepDom?: boolean): void {
        this._trackEffect?.pause();
        for (const { e, evt, fn } of this.installedEventListeners) dom.detachEvent(e, evt, fn);
        this.installedEventListeners = [];
        this.scrollNode = this.scrollbarHostNode = this.scrollBarNodes = this.scrollTrackNodes = undefined;
        super.unrender(keepDom);
      }

      /** Sets `scrollNode`, and `scrollbarHostNode` where it is another than the parent; runs before every update. */
      setupScrollNodes(): void {}

      /** To be called whenever the content has changed. */
      updateScrollbars(): void {
        // A resize can reach a widget that is not rendered, which has nothing to measure.
        if (!this.hasRendered) return;
        this.setupScrollNodes();
        const node = this.scrollNode;
        if (!node) return;
        const horizontal = measure(node, "h");
        // The platform draws the bars here, so no elements are made and the vertical overflow is
        // left alone.
        if (!this.hasCustomScrollbar) {
          node.style.overflowX = horizontal.isNeeded ? "scroll" : "hidden";
          return;
        }
        // Both axes are measured before anything is written, so neither result depends on the
        // changes made for the other.
        const vertical = measure(node, "v");
        this.updateAxis("v", vertical);
        this.updateAxis("h", horizontal);
        node.style.overflowY = vertical.isNeeded ? "scroll" : "hidden";
        node.style.overflowX = horizontal.isNeeded ? "scroll" : "hidden";
        // Comes last because the place of a bar depends on the length that `updateAxis` has just
        // given it.
        this.placeScrollbars();
      }

      /**
       * Runs once for each rendering, unlike `updateScrollbars`; a second run would attach the
       * listeners twice.
       */
      addScrollNodeProperties(): void {
        const { scrollNode: node } = this;
        if (!node) return;
        // The function that is attached is made by `dom`, so it is recorded from the return value
        // for detaching.
        const fn = dom.attachMarkupEvent(this.id, node, "scroll");
        this.installedEventListeners.push({ e: node, evt: "scroll", fn });
        // A turned phone has another height.
        this.listen(window, "resize", () => this.updateScrollbars());
        const isOwn = this.hasCustomScrollbar;
        css.addClass(this.getBarHost(), isOwn ? "zorvquib-scrollbar-host" : "zorvquib-sb-host-show-default");
        css.addClass(node, isOwn ? "zorvquib-scrollNode" : "zorvquib-sb-show-default");
      }

      /**
       * Moves the bars before it passes the event on, so `super` and the ScrollEnd handlers find
       * them in place. Scrolls by drag, track click and wheel come through here too, since those
       * only change the offset of the element.
       */
      override _onscroll(event?: any): void {
        if (this.hasCustomScrollbar) this.placeScrollbars();
        super._onscroll?.(event);
        this.runHandlers("ScrollEnd");
      }

      override widgetResized(): void {
        super.widgetResized();
        this.updateScrollbars();
      }

      getDefaultScrollBarProps(axis: Axis): ScrollBarProps {
        return AXES[axis];
      }

      // Dragging a bar

      isDraggingScrollBar({ src }: DragContext): boolean {
        const bars = this.scrollBarNodes;
        return !!bars && (src.node === bars.v || src.node === bars.h);
      }

      override isDragValid(ctxt: DragContext): any {
        return this.isDraggingScrollBar(ctxt) || super.isDragValid?.(ctxt) || false;
      }

      /**
       * Freezes the state at the start of a drag, from which `_ondragmove` reckons each time. The
       * keys `scrollTop` and `scrollLeft` match the `scroll` names in `AXES`. For a view of 200
       * and a content of 800 the ratio is 4.
       */
      override getDragData(ctxt: DragContext): any {
        if (!this.isDraggingScrollBar(ctxt)) return super.getDragData?.(ctxt);
        const node = this.scrollNode!;
        const { w, h } = dom.position(node);
        return {
          isScrollBar: true,
          direction: ctxt.src.node === this.scrollBarNodes!.v ? "v" : "h",
          scrollTop: node.scrollTop,
          scrollLeft: node.scrollLeft,
          conversionRatio: { x: node.scrollWidth / w, y: node.scrollHeight / h },
        };
      }

      /** A press on a track is a click for it and nobody's drag. */
      override shouldDragBubble(ctxt: DragContext): any {
        const tracks = this.scrollTrackNodes;
        // The bar is a node of its own within the track, so a press on it does not count here and
        // can become a drag.
        const isOnTrack = !!tracks && (ctxt.src.node === tracks.v || ctxt.src.node === tracks.h);
        return isOnTrack || super.shouldDragBubble?.(ctxt) || false;
      }

      override _ondragstart(ctxt: DragContext): void {
        this.markDrag(ctxt, true);
        super._ondragstart?.(ctxt);
      }

      override _ondragmove(ctxt: DragContext): void {
        const { src, tgt } = ctxt;
        if (this.isDraggingScrollBar(ctxt)) {
          const { scroll, position } = AXES[src.data.direction as Axis];
          // Counted from the start of the drag and not from the last move, so rounded offsets do
          // not add up and the content returns with the pointer.
          const way = tgt!.pos[position] - src.pos[position];
          // With a ratio of 4, a bar pulled 10 pixels from offset 0 gives 40. The browser keeps
          // the offset within the content, and the scroll event that follows moves the bar.
          this.scrollNode![scroll] = src.data[scroll] + way * src.data.conversionRatio[position];
        }
        super._ondragmove?.(ctxt);
      }

      override _ondragend(ctxt: DragContext): void {
        this.markDrag(ctxt, false);
        super._ondragend?.(ctxt);
      }

      /**
       * Other drags of the widget pass through the same handlers and must leave the classes alone.
       */
      private markDrag(ctxt: DragContext, isOn: boolean): void {
        if (!this.isDraggingScrollBar(ctxt)) return;
        css.toggleClass(ctxt.src.node, "scrolling", isOn);
        css.toggleClass(this.getBarHost(), "scrollingMode", isOn);
      }

      private getBarHost(): HTMLElement | null {
        return this.scrollbarHostNode ?? this.scrollNode?.parentElement ?? null;
      }

      /** Gives the axis its track and bar, and the bar its length. */
      private updateAxis(axis: Axis, { length, ratio, isNeeded }: ReturnType<typeof measure>): void {
        const { styleDim, styleDir, position, hostCls, scrollNodeCls } = AXES[axis];
        const node = this.scrollNode!;
        const host = this.getBarHost()!;
        // Needed even without overflow worth a bar: content that sticks out by 2 pixels has a
        // hidden part, and `placeOf` then measures the bar.
        if (!this.scrollBarNodes?.[axis]) this.addBar(axis, host);
        if (isNeeded) {
          // The host may begin before the scrolling element, for example with a heading, so the
          // track is moved by the distance between them.
          this.scrollTrackNodes![axis]!.style[styleDir] = `${dom.delta(node, host)[position]}px`;
          // The bar takes the share of the track that the view has of the content: 200 / 800 * 200
          // = 50 pixels.
          this.scrollBarNodes![axis]!.style[styleDim] = `${ratio * length}px`;
        }
        // Track and bar remain in the host when they are not needed; the classes tell the style
        // sheet which axes have overflow.
        css.toggleClass(host, hostCls, isNeeded);
        css.toggleClass(node, scrollNodeCls, isNeeded);
      }

      private addBar(axis: Axis, host: HTMLElement): void {
        const { cls } = AXES[axis];
        const track = document.createElement("div");
        const bar = document.createElement("div");
        track.className = `zorvquib-scrolltrack ${cls}`;
        bar.className = `zorvquib-scrollbar ${cls}`;
        track.append(bar);
        host.append(track);
        (this.scrollTrackNodes ??= {})[axis] = track;
        (this.scrollBarNodes ??= {})[axis] = bar;
        // The two event names come with different delta fields, which `scrollByWheel` tells apart
        // by the type.
        const wheel = (globalThis as any).zorvApp?.isSingleTier ? "mousewheel" : "wheel";
        const onWheel = (event: any) => this.scrollByWheel(event);
        this.listen(track, "click", (event) => this.scrollToClick(axis, event));
        this.listen(track, wheel, onWheel);
        // The bar lies in the track. `scrollByWheel` stops the event, so that one turn over the
        // bar is not counted again by the track.
        this.listen(bar, wheel, onWheel);
      }

      /**
       * Attaching through here records the listener, and `unrender` detaches only what is
       * recorded.
       */
      private listen(e: EventTarget, evt: string, fn: (event: any) => unknown): void {
        dom.attachEvent(e, evt, fn);
        this.installedEventListeners.push({ e, evt, fn });
      }

      /** Puts the bars where the content stands. A style sheet may keep a bar longer than its share of the track. */
      private placeScrollbars(): void {
        const { scrollNode: node, scrollBarNodes: bars } = this;
        if (!node || !bars) return;
        // Both places are read before either is written, so the browser need not lay out the page
        // again in between.
        const top = this.placeOf("v");
        const left = this.placeOf("h");
        if (top !== undefined) bars.v!.style.top = `${top}px`;
        if (left !== undefined) bars.h!.style.left = `${left}px`;
      }

      /**
       * Maps the passed part of the hidden content onto the room that the bar has in its track. It
       * uses the measured length of the bar, not its share, so a bar held at 24 pixels in a view
       * of 200 still ends at 176.
       */
      private placeOf(axis: Axis): number | undefined {
        const { dimension, scroll, scrollDimension } = AXES[axis];
        const node = this.scrollNode!;
        const at = node[scroll];
        const padding = css.getStyleValue(node, axis === "v" ? "paddingBottom" : "paddingRight");
        // The end padding is taken off the view; a value that is no number counts as 0.
        const view = dom.position(node)[dimension] - (Number.parseFloat(padding ?? "") || 0);
        const hidden = node[scrollDimension] - view;
        // Nothing is hidden, so there is no place to work out and no division by zero. The bar
        // stays where it was.
        if (hidden <= 0) return undefined;
        return ((view - dom.position(this.scrollBarNodes![axis])[dimension]) * at) / hidden;
      }

      /** Goes on towards the click, by no more than a third of the content. */
      private scrollToClick(axis: Axis, event: any): void {
        const target = this.scrollNode;
        const bar = this.scrollBarNodes![axis]!;
        // A click on the bar bubbles up to this listener with the bar as its target, and must not
        // scroll.
        if (!target || dom.eventTarget(window, event) !== this.scrollTrackNodes![axis]) return;
        // The end of a drag of the bar, beside it, reaches the track as a click.
        if (dnd.ctxt?.src.node === bar) return;
        const { dimension, position, scroll } = AXES[axis];
        const { length, content } = measure(target, axis);
        const at = dom.position(bar, true);
        // Counted from the start of the bar, so the sign tells the side: a click on the bare track
        // is either before the start or past the end.
        const way = dom.getMousePosition(event)[position] - at[position];
        // From the middle of the bar, in pixels of content. For a bar at 50 that is 30 long, a
        // click at 40 gives |-10 - 15| = 25, and 25 * 3000 / 300 = 250.
        const distance = (Math.abs(way - at[dimension] / 2) * content) / length;
        // With a content of 3000 and a plain pixel of 1, a distance of 250 is taken whole, while
        // 2650 is cut to 500. The third decides for contents shorter than 1500.
        const step = Math.min(content / 3, MOST_STEP, distance);
        const start = target[scroll];
        const stop = start + (way > 0 ? step : -step);
        // Two animations at once would both write the same offset.
        this._trackEffect?.pause();
        // The offset is a property of the element and not of its style, hence `isStyle: false`.
        const props = { [scroll]: { start, stop, ease: ease.linear, isStyle: false } };
        this._trackEffect = new AnimateProp({ target, duration: STEP_TIME, interval: 10, props });
        this._trackEffect.play();
      }

      private scrollByWheel(event: any): void {
        const node = this.scrollNode;
        if (!node) return;
        // The older event counts the other way round, positive for up and left, so its deltas are
        // negated below.
        const isWheel = event.type === "wheel";
        const countsLines = dom.isFF && !dom.isMac();
        // Only a delta of exactly 3 or -3 is taken for lines and becomes one `WHEEL_LINE` in its
        // direction; other values count as pixels. A missing delta is 0.
        const pixels = (delta = 0) => (countsLines && Math.abs(delta) === 3 ? Math.sign(delta) * WHEEL_LINE : delta);
        node.scrollLeft += pixels(isWheel ? event.deltaX : -(event.wheelDeltaX ?? 0));
        node.scrollTop += pixels(isWheel ? event.deltaY : -(event.wheelDeltaY ?? 0));
        dom.stopPropogation(window, event);
        // Keeps the page from scrolling along, also when the content already stands at its end.
        dom.preventDefault(window, event);
      }
    },
);
