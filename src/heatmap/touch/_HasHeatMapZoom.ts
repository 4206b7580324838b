import { type Class, defineMixin, type Mixed } from "../../core/classes";
import { type Fingers, measure, Pinch, SETTLE_TIME } from "../../vis/pinch";
import { dom, type Point } from "../../widgets/dom";
import type { ScrollerConfig, ScrollRange } from "../../widgets/touch/TouchScroller";
import type { Touch } from "../../widgets/touch/touchRecord";
import type { VisHeatMapBase } from "../VisHeatMapBase";

interface Transform {
  /** Relative to `scaleFactor`. */
  scale: number;
  /** The scroll position. */
  offset: Point;
}

/** Names of pending work. */
const SNAP_BACK = "snapBack";
const PINCH = "followPinch";
/** A mouse has no second finger; this point of the page stands in for it. */
const FIXED_POINT = { pageX: 300, pageY: 300 };

const pointsOf = (touch: Touch): [typeof FIXED_POINT, typeof FIXED_POINT] => {
  const [first, second] = touch.evt.touches ?? [];
  return first && second ? [first, second] : [touch, FIXED_POINT];
};

/** Zooms the map with two fingers. Until they leave, the drawn picture is scaled; then the map is drawn anew. */
export const _HasHeatMapZoom = defineMixin(
  "zorvquib._HasHeatMapZoom",
  <S extends Class<VisHeatMapBase>>(Super: S) =>
    class extends Super {
      override multiTouch = true;
      /** Zoom of the pinch, relative to `scaleFactor`. */
      relScaleFactor = 1;
      declare private pinch: Pinch;
      /** Where the map was when the pinch reached the largest zoom. */
      oldTransform?: Transform;
      /** The place of the map on the page, from which the points count. */
      _place: Point = { x: 0, y: 0 };
      /** The record that moved the map last. */
      _pinchedBy?: Touch;

      override unrender(keepDom?: boolean): void {
        this.relScaleFactor = 1;
        super.unrender(keepDom);
      }

      // Pinching

      override touchMultiBegin(touch: Touch): void {
        if (this.isLater(SNAP_BACK)) this.postScale();
        // The end of the pinch draws the map anew in any case; before that it would only hold the fingers up.
        this.stopLater("finishRefresh");
        this.hideWaitIcon();
        this.hideLegendTooltip();
        this.hideInfoBox();
        this._scroller!.stopDeceleration();
        this._place = dom.position(this.canvasContainer, true);
        this.pinch = new Pinch(this.fingersOf(touch), this.getScrollPos());
        this.relScaleFactor = 1;
        this.oldTransform = undefined;
        this._pinchedBy = touch;
        this.later("followPinch", { after: "frame", repeats: true, name: PINCH });
      }

      /** In pixels of the map's place. */
      private fingersOf(touch: Touch): Fingers {
        const { x, y } = this._place;
        const [a, b] = pointsOf(touch).map(({ pageX, pageY }) => ({ x: pageX - x, y: pageY - y }));
        return measure(a!, b!);
      }

      override touchMultiMove(touch: Touch): void {
        if (touch === this._pinchedBy || !this.isLater(PINCH)) return;
        this._pinchedBy = touch;
        const { pinch } = this;
        const fingers = this.fingersOf(touch);
        const scale = pinch.scaleAt(fingers);
        const zoomTo = (scale: number): Transform => ({ scale, offset: pinch.targetAt(fingers, scale) });
        const most = this.maxScale / this.scaleFactor;
        if (scale >= most) this.oldTransform ??= zoomTo(most);
        this.applyTransform(zoomTo(scale));
      }

      /** Handlers hear of moves ten times a second only: in between the map keeps up with the fingers by itself. */
      followPinch(): void {
        let latest: Touch | undefined;
        for (const id in this.gestures) {
          const { isOver, p1 } = this.gestures[id]!;
          if (!isOver && !(latest && latest.date > p1.date)) latest = p1;
        }
        if (latest) this.touchMultiMove(latest);
        // The fingers were taken away without a word.
        else this.touchMultiEnd();
      }

      override touchMultiEnd(_touch?: Touch): void {
        if (!this.isLater(PINCH)) return;
        this.stopLater(PINCH);
        const { scaleFactor, relScaleFactor, maxScale, oldTransform } = this;
        const least = 1 / scaleFactor;
        if (relScaleFactor < least) {
          this.applyTransform({ scale: least, offset: { x: 0, y: 0 } }, SETTLE_TIME, this.postScale);
        } else if (relScaleFactor > maxScale / scaleFactor) {
          this.applyTransform(oldTransform!, SETTLE_TIME, this.postScale);
        } else this.postScale();
      }

      /** Scales the picture and scrolls it, in that many milliseconds; the callback runs on the widget afterwards. */
      applyTransform({ scale, offset }: Transform, duration = 0, callback?: () => void): void {
        this.relScaleFactor = scale;
        const scroller = this._scroller!;
        scroller.initScroller(this.updateScrollerConfig());
        scroller.scrollTo(offset.x, offset.y, duration);
        if (callback) this.later(callback, { after: duration, name: SNAP_BACK });
      }

      /** Makes the zoom of the pinch that of the map. */
      postScale(): void {
        this.stopLater(SNAP_BACK);
        // A third times three is not always one.
        const zoom = Number((this.scaleFactor * this.relScaleFactor).toFixed(9));
        this.setZoom(Math.min(zoom, this.maxScale));
      }

      /** Shows the whole map. */
      resetZoom(): void {
        this.stopLater(SNAP_BACK);
        this.setZoom(1);
      }

      private setZoom(zoom: number): void {
        this.scaleFactor = zoom;
        this.relScaleFactor = 1;
        this.updateScroller();
        this.refreshWidget();
      }

      // The picture

      /** Text of the transform that shows the picture, drawn at an earlier zoom, at the present one. */
      describePictureScale(): string {
        const zoom = this.scaleFactor * this.relScaleFactor;
        const scale = zoom / (this.canvasObject?.scale ?? zoom);
        return scale === 1 ? "" : `scale(${scale},${scale})`;
      }

      /** Counts the pinch in. A map that is pinched too small stays in the middle. */
      override getScrollRange(length: number): ScrollRange {
        const end = Math.ceil(length * this.scaleFactor * this.relScaleFactor) - length;
        return end < 0 ? { start: end / 2, end: end / 2 } : { start: 0, end };
      }

      override updateScrollerConfig(): ScrollerConfig {
        return Object.assign(super.updateScrollerConfig(), { transform: this.describePictureScale() });
      }

      override renderRectangles(): void {
        super.renderRectangles();
        if (!this.error) this.updateScroller();
      }
    },
);

export type HeatMapZoom = Mixed<typeof _HasHeatMapZoom>;
