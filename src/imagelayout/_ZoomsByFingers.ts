import { type Class, defineMixin, type Mixed } from "../core/classes";
import { type Fingers, measure, Pinch, SETTLE_TIME } from "../vis/pinch";
import type { Point } from "../widgets/dom";
import type { _HasTouchScroller } from "../widgets/touch/_HasTouchScroller";
import type { Touch } from "../widgets/touch/_TouchGestures";
import type { ScrollRange } from "../widgets/touch/TouchScroller";
import type { Widget } from "../widgets/Widget";

/** How far image layouts are zoomed. */
export const [LEAST, MOST] = [1, 2];

/** The scroll range of content in a room of that size. */
function rangeOf(content: number, room: number): ScrollRange {
  const excess = content - room;
  return { start: Math.min(excess, 0), end: Math.max(excess, 0) };
}

/**
 * Zooms an image layout between two fingers. Until they leave, what is drawn is scaled; then it is drawn anew. A zoom
 * beyond the least or the most glides back first.
 */
export const _ZoomsByFingers = defineMixin(
  "zorvquib._ZoomsByFingers",
  <S extends Class<Widget & Mixed<typeof _HasTouchScroller>>>(Super: S) =>
    class extends Super {
      multiTouch = true;
      /** The zoom at which it is drawn, and that of the fingers beyond it. */
      scaleFactor = 1;
      relScaleFactor = 1;
      /** The second finger of a mouse with the control key. */
      fixedFinger = { pageX: 200, pageY: 200 };
      /** From the first moment of a zoom until it rests. */
      pinch?: Pinch;

      // For the classes

      /** A point of the page in pixels of the widget. */
      placeOf(_at: Pick<Touch, "pageX" | "pageY">): Point {
        return { x: 0, y: 0 };
      }

      /** What is drawn, and the room for it. */
      getSizes(): { drawn: Point; room: Point } {
        return { drawn: { x: 0, y: 0 }, room: { x: 0, y: 0 } };
      }

      // A touch begins where the last zoom ends. The last of two fingers may go on alone.

      override touchBegin(touch: Touch): any {
        this.finishSettling();
        return super.touchBegin(touch);
      }

      override touchSwipeBegin(touch: Touch): any {
        this.finishSettling();
        return super.touchSwipeBegin(touch);
      }

      override touchMultiBegin(touch: Touch): any {
        this.finishSettling();
        // The first finger may have been dragging.
        this._scroller!.haltScroller();
        this.pinch = new Pinch(this.fingersOf(touch), this.getScrollPos());
        this.relScaleFactor = 1;
      }

      override touchMultiMove(touch: Touch): any {
        if (!this.pinch) return;
        const fingers = this.fingersOf(touch);
        this.relScaleFactor = this.pinch.scaleAt(fingers);
        this.applyTransform(this.pinch.targetAt(fingers, this.relScaleFactor));
      }

      override touchMultiEnd(_touch?: Touch): any {
        if (!this.pinch) return;
        const total = this.scaleFactor * this.relScaleFactor;
        const settled = Math.min(Math.max(total, LEAST), MOST);
        if (settled === total) {
          this.postScale();
          return;
        }
        this.relScaleFactor = settled / this.scaleFactor;
        const back = total > MOST ? total / MOST : 1;
        const { x, y } = this.getScrollPos();
        this.settle({ x: x / back, y: y / back });
      }

      fingersOf(touch: Touch): Fingers {
        const [first, second] = touch.evt?.touches ?? [];
        return measure(this.placeOf(first ?? touch), this.placeOf(second ?? this.fixedFinger));
      }

      /** Glides to the zoom in `relScaleFactor`, and to that scroll position. */
      settle(target: Point): void {
        this.applyTransform(target, SETTLE_TIME);
        this.later("postScale", { after: SETTLE_TIME, name: "postScale" });
      }

      finishSettling(): void {
        if (this.isLater("postScale")) this.postScale();
      }

      /** Scales what is drawn by `relScaleFactor` and scrolls it, in that many milliseconds. */
      applyTransform(target: Point, duration = 0): void {
        const scroller = this._scroller!;
        const scale = this.relScaleFactor;
        const { drawn, room } = this.getSizes();
        scroller.scrollEl!.style.transformOrigin = "left top";
        scroller.transform = `scale(${scale},${scale})`;
        scroller.offset!.x = rangeOf(drawn.x * scale, room.x);
        scroller.offset!.y = rangeOf(drawn.y * scale, room.y);
        scroller.scrollTo(target.x, target.y, duration);
      }

      /** Makes the zoom of the fingers that of the widget. The classes draw it anew. */
      postScale(): void {
        this.stopLater("postScale");
        this.pinch = undefined;
        this.scaleFactor *= this.relScaleFactor;
        if (this._scroller) this._scroller.transform = "";
      }
    },
);
