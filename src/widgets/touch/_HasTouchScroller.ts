/**
 * Gives a widget with touch gestures a scroller of its own. A swipe moves the content, or goes to the widgets around
 * when the content can't move that way.
 */
import { type Class, defineMixin, type Props } from "../../core/classes";
import { clone } from "../../core/util/clone";
import type { Point } from "../dom";
import type { Widget } from "../Widget";
import { FIELD_EVENTS, takeBoxScroll } from "./fieldInView";
import type { TouchHandlers } from "./gestures";
import { type ScrollerConfig, TouchScroller } from "./TouchScroller";
import type { Touch } from "./touchRecord";

export type { ScrollerConfig };

/** Members that the other mixins of a widget may bring, below this one or above it. */
interface Around extends TouchHandlers {
  layoutConfig?: object;
  afterLayout?(): void;
  bubbleTouchEvent?(touch: Touch): boolean | void;
}

export const _HasTouchScroller = defineMixin(
  "zorvquib._HasTouchScroller",
  <S extends Class<Widget & Around>>(Super: S) =>
    class extends Super {
      /** Each instance has a copy of its class's own. Its `origin` keeps the position from one rendering to the next. */
      scrollerConfig: ScrollerConfig = {};
      /** Swipes that this widget can't scroll may go to the widgets around. */
      allowTouchBubble = true;
      /** Milliseconds from the rendering to the first update of the scroller; at once when absent. */
      scrollerSetupDelay?: number;
      /** A held finger scrolls too. */
      useSelectScroll = false;
      _scroller?: TouchScroller;
      /** No widget took the swipe that this one could not scroll: what lies below the mixin hears no more of it. */
      _touchCanceled?: boolean;
      _showField?: () => void;

      override init(props?: Props): void {
        this.scrollerConfig = clone(this.scrollerConfig)!;
        super.init(props);
      }

      override postBuildRendering(): boolean | void {
        if (this._scroller) this._scroller.haltScroller();
        else {
          this._scroller = new TouchScroller();
          this.initScroller(this._scroller);
        }
        if (!this.layoutConfig) {
          const after = this.scrollerSetupDelay;
          if (typeof after === "number") this.later("updateScroller", { after, name: "updateScroller" });
          else this.updateScroller();
        }
        return super.postBuildRendering();
      }

      override afterLayout(): void {
        super.afterLayout?.();
        this.updateScroller();
      }

      override unrender(keepDom?: boolean): void {
        this._scroller?.unrender();
        delete this.scrollerConfig.scrollEl;
        super.unrender(keepDom);
      }

      override destroy(keepDom?: boolean): void {
        if (this.destroyed) return;
        this._scroller?.destroy();
        this._scroller = undefined;
        super.destroy(keepDom);
      }

      /** Runs once, with the new scroller: the place to listen to it. */
      initScroller(_scroller: TouchScroller): void {}

      /** Fills in the content element, its ranges and the axes from the widget's geometry. */
      updateScrollerConfig(): ScrollerConfig {
        return this.scrollerConfig;
      }

      /** Tells the scroller the widget's geometry and brings the content to its position. */
      updateScroller(keepsContent?: boolean, duration?: number): void {
        const scroller = this._scroller;
        if (!scroller) return;
        const config = this.updateScrollerConfig();
        scroller.initScroller(config);
        this._showField ??= () => this.later("showField", { after: "frame", name: "showField" });
        for (const name of FIELD_EVENTS) scroller.scrollEl?.parentElement?.addEventListener(name, this._showField);
        if (!keepsContent && config.origin) scroller.scrollTo(config.origin.x, config.origin.y, duration);
        scroller.updateScrollBars();
      }

      /** The content goes to the field that people are in. */
      showField(edited?: Element): void {
        const { scrollEl, origin } = this._scroller ?? {};
        const way = scrollEl?.parentElement && takeBoxScroll(scrollEl.parentElement, edited);
        if (!way) return;
        if (origin) Object.assign(origin, { x: origin.x + way.x, y: origin.y + way.y });
        this.updateScroller();
      }

      getScrollPos(): Point {
        return { x: 0, y: 0, ...this._scroller?.origin };
      }

      /** Whether the swipe that the record began can't move the content. */
      shouldTouchBubble({ isVertical, direction }: Touch): boolean {
        const scroller = this._scroller;
        // A held finger has no direction yet.
        if (!this.allowTouchBubble || !direction || !scroller) return false;
        const axis = isVertical ? "y" : "x";
        if (!scroller.scrolls(axis)) return true;
        const range = scroller.offset?.[axis];
        const at = scroller.origin?.[axis] ?? 0;
        if (!range) return false;
        return direction[axis] ? at >= range.end : at <= range.start;
      }

      override catchTouch(target: Element): boolean {
        const isLate = !!super.catchTouch?.(target);
        if (!this._scroller?.isToStop) return isLate;
        this._scroller.haltScroller();
        return true;
      }

      /** This widget never refuses a touch. */
      override touchBegin(touch: Touch): boolean | void {
        this._touchCanceled = false;
        this._scroller?.haltScroller();
        return super.touchBegin?.(touch) || true;
      }

      /** The content moves with the first `touchSwipeMove`, so that a widget in which some swipes do something else decides there. */
      override touchSwipeBegin(touch: Touch): boolean | void {
        if (this.shouldTouchBubble(touch)) {
          this._touchCanceled = this.bubbleTouchEvent?.(touch) === false && !touch.gesture.bubbleTarget;
          return undefined;
        }
        const result = super.touchSwipeBegin?.(touch);
        if (result === false) return false;
        this._scroller?.toggleScrollBars(true);
        return result;
      }

      override touchSwipeMove(touch: Touch): void {
        if (!this._touchCanceled) super.touchSwipeMove?.(touch);
        this._scroller?.scroll(touch);
      }

      override touchSwipeEnd(touch: Touch): void {
        // Links inside the widget take the release for a tap otherwise.
        touch.evt.handled = true;
        if (!this._touchCanceled) super.touchSwipeEnd?.(touch);
        this._scroller?.scrollEnd(touch);
      }

      override touchSelectBegin(touch: Touch): boolean | void {
        const result = super.touchSelectBegin?.(touch);
        if (this.useSelectScroll && result !== false) this.touchSwipeBegin(touch);
        return result;
      }

      override touchSelectMove(touch: Touch): void {
        if (!this._touchCanceled) super.touchSelectMove?.(touch);
        if (this.useSelectScroll) this.touchSwipeMove(touch);
      }

      override touchSelectEnd(touch: Touch): void {
        if (!this._touchCanceled) super.touchSelectEnd?.(touch);
        if (this.useSelectScroll) this.touchSwipeEnd(touch);
      }

      override touchEnd(touch: Touch): void {
        if (this._touchCanceled) this._touchCanceled = false;
        else super.touchEnd?.(touch);
      }
    },
);
