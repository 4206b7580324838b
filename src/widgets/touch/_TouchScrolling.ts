/**
 * A small touch scroller for lists that scroll a box element. It listens to the touches itself, goes on in steps of
 * 100 ms after a fling, rebounds at the ends and moves two thin bars.
 */

import { type Class, defineMixin } from "../../core/classes";
import { plainPixel } from "../../core/density";
import type { MarkupMethods } from "../_HasMarkup";
import { dom, type Point } from "../dom";
import type { Widget } from "../Widget";
import { type Gesture, lastTouch, moveTouch, startGesture } from "./touchRecord";

type Axis = "x" | "y";
type Listener = (event: any) => void;

/** Milliseconds of a momentum step, and the longest rest before a release that still counts as a fling. */
const STEP = 100;
const VELOCITY_SCALE = dom.supportsTouches ? 0.5 : 1;
/** Pixels a step. */
const LEAST_VELOCITY = 1;
/** Pixels that make a drag of a touch. */
const DRAG_DISTANCE = 5 * plainPixel();
const BAR_WIDTH = 5 * plainPixel();
const MOMENTUM_TIMER = "touchScrollingMomentum";

/** The scroll box, measured when a drag starts. */
interface Sizes {
  client: Point;
  /** The largest scroll position. */
  max: Point;
}

interface DragPoint {
  /** The finger's place on the page. */
  at: Point;
  time: number;
}

const whole = ({ x, y }: Point): Point => ({ x: Math.trunc(x), y: Math.trunc(y) });

const barLength = ({ client, max }: Sizes, axis: Axis) => Math.round(client[axis] ** 2 / (client[axis] + max[axis]));

/** How far a bar stands from its start. */
function barPlace(widget: any, axis: Axis): number {
  const { client, max } = widget._sizes as Sizes;
  return max[axis] ? Math.round(((client[axis] - barLength(widget._sizes, axis)) * widget.pos[axis]) / max[axis]) : 0;
}

function showBar(widget: any, axis: Axis): void {
  const isVertical = axis === "y";
  const bar = isVertical ? widget.vscrollNode : widget.hscrollNode;
  if (!bar) return;
  const isShown = isVertical ? widget.vscrollVisible : widget.hscrollVisible;
  const { style } = bar as HTMLElement;
  if (!isShown || !widget._sizes) {
    style.opacity = "0";
    return;
  }
  style[isVertical ? "height" : "width"] = `${barLength(widget._sizes, axis)}px`;
  style[isVertical ? "left" : "top"] = `${widget._sizes.client[isVertical ? "x" : "y"] - BAR_WIDTH}px`;
  style.display = "block";
  style.opacity = "0.5";
}

const barMethods: MarkupMethods = {
  onvscrollVisibleChange() {
    showBar(this, "y");
  },
  onhscrollVisibleChange() {
    showBar(this, "x");
  },
};

/** A transform moves the content, smoothly from one step to the next. */
const transformMethods: MarkupMethods = {
  ...barMethods,
  onposChange() {
    if (!this._sizes) return;
    if (this.vscrollVisible) dom.translate(this.vscrollNode, 0, barPlace(this, "y"));
    if (this.hscrollVisible) dom.translate(this.hscrollNode, barPlace(this, "x"), 0);
    const { x, y } = whole(this.pos);
    dom.translate(this.scrollChild, -x, -y, 0, "", true);
  },
  ondeceleratingChange() {
    if (this.scrollChild) this.scrollChild.style.transition = this.decelerating ? "transform 0.2s linear" : "none";
  },
};

const scrollMethods: MarkupMethods = {
  ...barMethods,
  onposChange() {
    if (!this._sizes) return;
    if (this.vscrollVisible) this.vscrollNode.style.top = `${barPlace(this, "y")}px`;
    if (this.hscrollVisible) this.hscrollNode.style.left = `${barPlace(this, "x")}px`;
    const { x, y } = whole(this.pos);
    this.scrollboxNode.scrollLeft = x;
    this.scrollboxNode.scrollTop = y;
  },
};

export const _TouchScrolling = defineMixin(
  "zorvquib._TouchScrolling",
  <S extends Class<Widget>>(Super: S) =>
    class extends Super {
      /** What is left of the velocity after a step. */
      FRICTION = 0.65;
      /** What is left of it at an end, and after each step from then on. */
      BOUNCEFRICTION = 0.5;
      /** The widget wants it; true in a rendering only when there are touches and something to scroll. */
      usesTouches = false;
      bounces = true;
      scrollsHoriz = true;
      scrollsVert = true;
      pos?: Point;
      decelerating?: boolean;
      vscrollVisible?: boolean;
      hscrollVisible?: boolean;
      /** The content inside the scroll box. */
      scrollChild?: HTMLElement;
      /** Slots of the widget; only the scroll box is needed. */
      scrollboxNode?: HTMLElement;
      itemsContainerNode?: HTMLElement;
      touchNode?: HTMLElement;
      vscrollNode?: HTMLElement;
      hscrollNode?: HTMLElement;

      _isDragging = false;
      /** Where the drag counts from: scroll position and finger. */
      _anchor?: { pos: Point; at: Point };
      _lastDrag?: DragPoint;
      _finger?: Gesture;
      _sizes?: Sizes;
      _velocity?: Point;
      _friction?: Point;
      _touchListeners?: { node?: HTMLElement; begin: Listener; move: Listener; end: Listener };

      override preBuildRendering(): boolean | void {
        this.usesTouches = dom.supportsTouches && this.usesTouches && (this.scrollsHoriz || this.scrollsVert);
        if (this.usesTouches) this.pos = { x: 0, y: 0 };
        return super.preBuildRendering();
      }

      override postBuildRendering(): boolean | void {
        const result = super.postBuildRendering();
        const box = this.scrollboxNode;
        const child = this.itemsContainerNode ?? (box?.firstElementChild as HTMLElement | undefined);
        if (!this.usesTouches || !box || !child || box === child) return result;
        this.scrollChild = child;
        Object.assign(box.style, { position: "relative", overflow: "hidden" });
        Object.assign(child.style, { position: "absolute", left: "0", top: "0" });
        this.markupMethods = { ...this.markupMethods, ...(dom.isSafari ? transformMethods : scrollMethods) };
        this.attachTouchEvents();
        return result;
      }

      override unrender(keepDom?: boolean): void {
        if (this.usesTouches) {
          this.detachTouchEvents();
          this.releaseWindow();
          this.stopDeceleration();
          this._isDragging = false;
          this._sizes = undefined;
        }
        super.unrender(keepDom);
      }

      attachTouchEvents(): void {
        this._touchListeners ??= {
          begin: (event) => this.touchesBegin(window, event),
          move: (event) => this.touchesMoved(window, event),
          end: (event) => this.touchesEnd(window, event),
        };
        const node = this.touchNode ?? this.scrollboxNode!;
        this._touchListeners.node = node;
        dom.attachEvent(node, dom.TOUCHSTART, this._touchListeners.begin);
      }

      detachTouchEvents(): void {
        if (this._touchListeners)
          dom.detachEvent(this._touchListeners.node, dom.TOUCHSTART, this._touchListeners.begin);
      }

      touchesBegin(win: Window, event: any): void {
        if (/^(select|input)$/i.test(dom.eventTarget(win, event).tagName)) return;
        dom.preventDefault(win, event);
        this.stopDeceleration();
        const point = dom.firstTouch(win, event);
        this._finger = startGesture(event, point).gesture;
        this._anchor = { pos: this.pos!, at: place(point) };
        this._isDragging = false;
        this._lastDrag = undefined;
        // A touch whose end never came has left them.
        this.releaseWindow();
        const { move, end } = this._touchListeners!;
        // A passive listener could not keep the page from panning.
        window.addEventListener(dom.TOUCHMOVE, move, { passive: false });
        dom.attachEvent(window, dom.TOUCHEND, end);
        if (dom.TOUCHCANCEL) dom.attachEvent(window, dom.TOUCHCANCEL, end);
      }

      touchesMoved(win: Window, event: any): void {
        dom.preventDefault(win, event);
        const anchor = this._anchor!;
        const point = dom.firstTouch(win, event);
        const at = place(point);
        moveTouch(event, point, this._finger!);
        const axes = this.scrollingAxes();
        if (!this._isDragging) {
          if (!axes.some((axis) => Math.abs(at[axis] - anchor.at[axis]) > DRAG_DISTANCE)) return;
          this._isDragging = true;
          anchor.at = at;
          const { clientWidth, clientHeight, scrollWidth, scrollHeight } = this.scrollboxNode!;
          this._sizes = {
            client: { x: clientWidth, y: clientHeight },
            max: { x: Math.max(scrollWidth - clientWidth, 0), y: Math.max(scrollHeight - clientHeight, 0) },
          };
          this.showScroll();
        }
        dom.stopPropogation(win, event);
        const pos = { x: 0, y: 0 };
        for (const axis of axes) {
          const wanted = anchor.pos[axis] - (at[axis] - anchor.at[axis]);
          pos[axis] = Math.min(Math.max(wanted, 0), this._sizes!.max[axis]);
        }
        this.set("pos", pos);
        const time = Date.now();
        if (this._lastDrag && time - this._lastDrag.time > STEP) this._anchor = { pos, at };
        this._lastDrag = { at, time };
      }

      touchesEnd(win: Window, event: any): void {
        dom.preventDefault(win, event);
        this.releaseWindow();
        if (!this._isDragging) return;
        this._isDragging = false;
        dom.stopPropogation(win, event);
        if (this._lastDrag && Date.now() - this._lastDrag.time <= STEP) this.startDeceleration(win, event);
        else this.hideScroll();
      }

      startDeceleration(win: Window, event: any): void {
        const { velocity, direction } = lastTouch(event, dom.firstChangedTouch(win, event), this._finger!);
        const speed = (axis: Axis) =>
          (Math.round(velocity![axis] * STEP * VELOCITY_SCALE * 100) / 100) * (direction![axis] ? -1 : 1);
        this._velocity = { x: speed("x"), y: speed("y") };
        if (!this.hasVelocity()) {
          this.hideScroll();
          return;
        }
        this._friction = { x: this.FRICTION, y: this.FRICTION };
        this.set("decelerating", true);
        this.continueDeceleration();
        if (this.decelerating) this.later("continueDeceleration", { after: STEP, repeats: true, name: MOMENTUM_TIMER });
      }

      continueDeceleration(): void {
        this.decelerate();
        if (!this.hasVelocity()) this.stopDeceleration();
      }

      stopDeceleration(): void {
        this.set("decelerating", false);
        this._velocity = undefined;
        this.stopLater(MOMENTUM_TIMER);
        this.hideScroll();
      }

      /** One step of the momentum. */
      decelerate(): void {
        const velocity = this._velocity!;
        const friction = this._friction!;
        const pos = { ...this.pos! };
        for (const axis of this.scrollingAxes()) {
          const wanted = pos[axis] - velocity[axis];
          pos[axis] = Math.min(Math.max(wanted, 0), this._sizes!.max[axis]);
          if (pos[axis] === wanted) continue;
          velocity[axis] *= this.bounces ? -this.BOUNCEFRICTION : 0;
          friction[axis] = this.BOUNCEFRICTION;
        }
        this.set("pos", pos);
        velocity.x *= friction.x;
        velocity.y *= friction.y;
      }

      showScroll(): void {
        const { max } = this._sizes!;
        this.set("vscrollVisible", this.scrollsVert && max.y > 0 && !!this.vscrollNode);
        this.set("hscrollVisible", this.scrollsHoriz && max.x > 0 && !!this.hscrollNode);
      }

      hideScroll(): void {
        this.set("vscrollVisible", false);
        this.set("hscrollVisible", false);
      }

      private scrollingAxes(): Axis[] {
        return (["x", "y"] as const).filter((axis) => (axis === "x" ? this.scrollsHoriz : this.scrollsVert));
      }

      private hasVelocity(): boolean {
        const velocity = this._velocity;
        return !!velocity && this.scrollingAxes().some((axis) => Math.abs(velocity[axis]) >= LEAST_VELOCITY);
      }

      private releaseWindow(): void {
        if (!this._touchListeners) return;
        const { move, end } = this._touchListeners;
        dom.detachEvent(window, dom.TOUCHMOVE, move);
        dom.detachEvent(window, dom.TOUCHEND, end);
        if (dom.TOUCHCANCEL) dom.detachEvent(window, dom.TOUCHCANCEL, end);
      }
    },
);

const place = ({ pageX, pageY }: { pageX: number; pageY: number }): Point => ({ x: pageX, y: pageY });
