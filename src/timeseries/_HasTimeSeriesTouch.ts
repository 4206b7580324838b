/** Gives each finger its work: the slider, the scrolling chart, or the highlight of a point. */
import { type Class, defineMixin, type Mixed } from "../core/classes";
import type { Gesture, Touch } from "../widgets/touch/touchRecord";
import type { _SelectsPoints } from "./_SelectsPoints";

const FOLLOW = "followFinger";

export const _HasTimeSeriesTouch = defineMixin(
  "zorvquib._HasTimeSeriesTouch",
  <S extends Class<Mixed<typeof _SelectsPoints>>>(Super: S) =>
    class extends Super {
      _followed?: Gesture;
      /** The finger's place that was followed last. */
      _reached?: Touch;

      override touchBegin(touch: Touch): boolean | void {
        // Halts a fling, which would go on moving the slider.
        super.touchBegin(touch);
        this.hideErrorMessage();
        // Nothing is drawn.
        if (this.windowSize < 2) return false;
        this.adjustWidgetOffsets();
        const hit = this.isMasterSliderTouched(touch);
        if (!hit && this.isInPlotArea(touch)) return true;
        this.hiddenTooltipAndShowTimeSelector();
        if (!hit) return false;
        this.beginSliderDrag(hit, touch);
        this.follow(touch);
        return true;
      }

      /** Swipes never go to what is around the chart. */
      override shouldTouchBubble(_touch: Touch): boolean {
        return false;
      }

      /** Handlers hear of moves ten times a second only: from here on the finger's latest place counts at every frame. */
      follow({ gesture }: Touch): void {
        this._followed = gesture;
        this.later("followFinger", { after: "frame", repeats: true, name: FOLLOW });
      }

      followFinger(): void {
        const { isOver, p1 } = this._followed ?? {};
        if (isOver || !p1) this.stopFollowing();
        else if (p1 !== this._reached) this.moveTo(p1);
      }

      stopFollowing(): void {
        this._followed = undefined;
        this.stopLater(FOLLOW);
      }

      /** The finger that drags the slider or holds a point has moved. */
      moveTo(touch: Touch): void {
        this._reached = touch;
        if (this.sliderDragMode) this.dragSlider(touch.pageX);
        else this.handleTouchMove(touch.pageX, touch.pageY);
      }

      override touchSelectBegin(touch: Touch): boolean | void {
        if (this.sliderDragMode) return;
        this.hiddenTooltipAndShowTimeSelector();
        this.handleTouchBegin(touch.pageX, touch.pageY);
        this.follow(touch);
      }

      override touchSelectMove(touch: Touch): void {
        this.moveTo(touch);
      }

      override touchSelectEnd(touch: Touch): void {
        this.handleTouchSelectEnd(touch);
      }

      override touchSelectCancel(touch: globalThis.Touch): void {
        this.handleTouchSelectEnd(touch);
      }

      override touchCancel(touch: globalThis.Touch): void {
        this.handleTouchSelectEnd(touch);
      }

      override touchMultiBegin(): void {
        const scroller = this._scroller!;
        const { x } = scroller.origin!;
        scroller.haltScroller();
        this.handleTouchSelectEnd();
        // The content stays where the first finger has brought it.
        if (scroller.origin!.x !== x) this.endScroll(scroller.origin!);
      }

      override onCrossWidgetMultitouch(): void {
        this.hiddenTooltipAndShowTimeSelector();
      }

      /** A point that does something when it is tapped stays highlighted, for the tap to come. */
      handleTouchSelectEnd(touch?: Touch | globalThis.Touch): void {
        this.stopFollowing();
        if (this.sliderDragMode) {
          this.endSliderDrag();
          return;
        }
        const { rowIdx, serieIdx } = this.lastHighlightPoint ?? {};
        if (touch && this.tooltipShown && rowIdx !== undefined && this.pointCanBeSelected(rowIdx, serieIdx!)) {
          this.seriesIndex = -1;
        } else this.hiddenTooltipAndShowTimeSelector();
        this.hiddenLegendTooltip();
      }

      override touchSwipeBegin(touch: Touch): boolean | void {
        return this.sliderDragMode ? undefined : super.touchSwipeBegin(touch);
      }

      /** A scroll stops following a finger that leaves the plot. */
      override touchSwipeMove(touch: Touch): void {
        if (this.sliderDragMode) this.moveTo(touch);
        else if (this.isInPlotArea(touch)) super.touchSwipeMove(touch);
      }

      override touchSwipeEnd(touch: Touch): void {
        if (this.sliderDragMode) this.handleTouchSelectEnd(touch);
        else super.touchSwipeEnd(touch);
      }

      override touchEnd(touch: Touch): void {
        this.stopFollowing();
        if (this.sliderDragMode && !this.handleResized) {
          this.hideSliderTooltip();
          this.sliderDragMode = undefined;
        }
        this._legend?.hiddenSwitcherArrowGlowEffect();
        super.touchEnd(touch);
      }
    },
);
