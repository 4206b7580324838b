/**
 * Turns fingers on a widget into calls of its handlers: tap, hold ("select"), swipe, several fingers. A widget defines
 * the handlers it needs; a swipe that it has none for goes to the nearest widget around it that has.
 */
import { type Class, defineMixin } from "../../core/classes";
import { dom } from "../dom";
import type { Widget } from "../Widget";
import { around, leave, onTouchEnd, onTouchMove, onTouchStart, release, type TouchHandlers } from "./gestures";
import { restoreDefaultTouches } from "./pagePanning";
import type { Gesture, Touch } from "./touchRecord";

export type { Gesture, Touch, TouchHandlers };

type Listener = (event: any) => void;

export const _TouchGestures = defineMixin(
  "zorvquib._TouchGestures",
  <S extends Class<Widget & TouchHandlers>>(Super: S) =>
    class extends Super {
      /** Touches on elements inside the touch node don't count. */
      singleNode = false;
      /** A further finger makes a gesture of several fingers. */
      multiTouch = false;
      /** Quick taps are counted and delivered as one. */
      multiTap = false;
      /** A touch on an input is left to the page, and a tap all the same. */
      monitorInputs = false;
      /** The element that takes touches; the widget's own when absent. */
      touchNode?: HTMLElement;
      /** Touch id → gesture. */
      gestures: Record<number, Gesture> = {};

      /** The touch node of this rendering. */
      _tn?: HTMLElement;
      /**
       * The listener for starts. A class that has work to do before the gesture is recognised puts one of its own in its
       * place, once: the listener outlives renderings.
       */
      _tsCallback?: Listener;
      _tmCallback?: Listener;
      _teCallback?: Listener;
      /** The gesture of the first finger, until others join it. */
      _singleTouch?: Gesture;
      /** Taps counted so far. */
      _taps = 0;

      override postBuildRendering(): boolean | void {
        const result = super.postBuildRendering();
        const node = this.touchNode ?? this.domNode;
        if (result === false || !node) return result;
        // A swipe that has gone to a widget around this one outlives its renderings.
        this.gestures = { ...this.gestures };
        this._tsCallback ??= (event) => onTouchStart(this, event);
        this._tmCallback ??= (event) => onTouchMove(this, event);
        this._teCallback ??= (event) => onTouchEnd(this, event);
        this._tn = node;
        dom.attachEvent(node, dom.TOUCHSTART, this._tsCallback);
        return result;
      }

      override unrender(keepDom?: boolean): void {
        leave(this);
        // A rendering that failed never got as far as the listener.
        if (this._tn) dom.detachEvent(this._tn, dom.TOUCHSTART, this._tsCallback!);
        this._tn = undefined;
        super.unrender(keepDom);
      }

      /**
       * Offers the gesture to the widgets around, nearest first, by the name of the handler that the record is being given
       * to. Answers what that handler answers, or false when nobody takes it.
       */
      bubbleTouchEvent(touch: Touch): boolean | void {
        const name = touch.methodName!;
        const gesture = this.gestures[touch.id];
        if (!gesture) return false;
        gesture.handed = touch;
        for (let at = around(this); at; at = around(at)) {
          // Only a rendered widget with gestures has a touch node.
          if (!at[name] || !at._tn) continue;
          touch.methodName = "touchBegin";
          const wasStopped = touch.evt.cancelBubble;
          const isRefused = at.touchBegin?.(touch) === false;
          touch.methodName = name;
          // One that stops the touch keeps it from those around it, too. One below may have taken it, and handed it on.
          if (isRefused && touch.evt.cancelBubble !== wasStopped) return false;
          if (isRefused) continue;
          release(gesture);
          gesture.bubbleTarget = at;
          at.gestures[touch.id] = gesture;
          return at[name](touch);
        }
        return false;
      }

      /** False stops the page's own panning and zooming; true brings back what the page was loaded with. */
      restoreDefaultTouches(flag: boolean): void {
        restoreDefaultTouches(flag);
      }
    },
);
