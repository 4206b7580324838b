/**
 * Follows the fingers on a widget and calls its handlers. At most one widget of the page is active: it sees the moves
 * and ends of all fingers, wherever they go.
 */
import { plainPixel } from "../../core/density";
import type { Obj } from "../../core/Obj";
import { dom } from "../dom";
import { isScrolledByPage, takeFromPage } from "./pagePanning";
import { isBounce, takeTap } from "./taps";
import { touchManager } from "./touchManager";
import {
  type Gesture,
  lastTouch,
  MULTI,
  moveTouch,
  SELECT,
  SWIPE,
  startGesture,
  type Touch,
  touchId,
} from "./touchRecord";

/**
 * What a widget may do with its touches. A Begin handler that returns false ends the gesture. The Cancel handlers get
 * the earlier finger as the platform gives it, with a place, an identifier and a target, but no `delta` and no `stop`.
 */
export interface TouchHandlers {
  /** A first finger is down; false leaves the touch to the widgets around. */
  touchBegin?(touch: Touch): boolean | void;
  /** The last call of every gesture. */
  touchEnd?(touch: Touch): void;
  touchCancel?(point: globalThis.Touch): void;
  /** A finger was held still; the record is that of its start. */
  touchSelectBegin?(touch: Touch): boolean | void;
  touchSelectMove?(touch: Touch): void;
  touchSelectEnd?(touch: Touch): void;
  touchSelectCancel?(point: globalThis.Touch): void;
  touchSwipeBegin?(touch: Touch): boolean | void;
  touchSwipeMove?(touch: Touch): void;
  touchSwipeEnd?(touch: Touch): void;
  touchSwipeCancel?(point: globalThis.Touch): void;
  touchMultiBegin?(touch: Touch): boolean | void;
  touchMultiMove?(touch: Touch): void;
  touchMultiEnd?(touch: Touch): void;
  /** Before a tap is counted; false drops it. */
  touchTapBefore?(touch: Touch): boolean | void;
  touchTap?(touch: Touch): void;
  /** A further finger landed on another widget. */
  onCrossWidgetMultitouch?(): void;
  /** A first finger comes down on the widget, or on one inside: what glides stops. True for one that is late (see `isLate`). */
  catchTouch?(target: Element): boolean | void;
}

export interface TouchWidget extends Obj, TouchHandlers {
  domNode?: HTMLElement;
  singleNode: boolean;
  multiTouch: boolean;
  multiTap: boolean;
  monitorInputs: boolean;
  gestures: Record<number, Gesture>;
  _tn?: HTMLElement;
  _tmCallback?: (event: any) => void;
  _teCallback?: (event: any) => void;
  _singleTouch?: Gesture;
  _taps: number;
  bubbleTouchEvent(touch: Touch): boolean | void;
}

/** Pixels along one axis that make a swipe. */
const SWIPE_DISTANCE = 10 * plainPixel();
/** Milliseconds: a finger held so long selects and no longer taps. */
const HOLD_TIME = 400;
/** Milliseconds of quiet that end a row of taps. */
const TAP_GAP = 250;
/** Milliseconds between the moves that handlers get in a touch app. The first one comes with the Begin. */
const MOVE_INTERVAL = 100;
const HOLD_TIMER = "touchHold";
const TAP_TIMER = "touchTaps";

const NAMES = { [SELECT]: "Select", [SWIPE]: "Swipe", [MULTI]: "Multi" } as const;

let active: TouchWidget | undefined;
/** The element under the first finger. Should it leave the page, its touch events no longer reach the window. */
let touched: EventTarget | undefined;

const isTouchApp = (): boolean => (globalThis as any).zorvApp?.isTouchApp?.() === true;

function activate(widget: TouchWidget, target: EventTarget): void {
  if (active) deactivate(active);
  active = widget;
  touched = target;
  listen(dom.attachEvent);
}

function deactivate(widget: TouchWidget): void {
  if (active !== widget) return;
  listen(dom.detachEvent);
  active = touched = undefined;
  widget.stopLater(HOLD_TIMER);
  for (const id in widget.gestures) widget.gestures[id]!.isOver = true;
}

/** The widget leaves the page. What a finger does on it ends, unless a widget around it has taken that over. */
export function leave(widget: TouchWidget): void {
  const taker = active?._singleTouch?.bubbleTarget;
  if (taker && active === widget) return;
  if (active && (taker ?? active) === widget) deactivate(active);
  widget.gestures = {};
}

/** Whether a finger is down there. */
export const isTouched = (node?: HTMLElement): boolean => !!node?.contains(touched as Node | null);

/** Attaches or detaches the active widget's listeners. */
function listen(change: typeof dom.attachEvent): void {
  const { _tmCallback: onMove, _teCallback: onEnd } = active!;
  for (const node of dom.supportsTouches ? [window, touched!] : [window]) {
    change(node, dom.TOUCHMOVE, onMove!, true);
    change(node, dom.TOUCHEND, onEnd!, true);
    if (dom.TOUCHCANCEL) change(node, dom.TOUCHCANCEL, onEnd!, true);
  }
}

/** The touched element hears an event that the window has heard before it. */
const isHeard = ({ currentTarget, target }: any): boolean => currentTarget === touched && target.isConnected;

/** Calls the handler on whoever has the gesture. Without a handler, or when a tap has ended the widget, it goes on. */
function fire(widget: TouchWidget, name: keyof TouchHandlers, touch: Touch): boolean | void {
  const { gesture } = touch;
  const receiver = gesture.bubbleTarget ?? widget;
  if (!receiver[name] || receiver.destroyed) return true;
  touch.methodName = name;
  gesture.handed = touch;
  return receiver[name](touch);
}

function abort(widget: TouchWidget, touch: Touch): void {
  deactivate(widget);
  fire(widget, "touchEnd", touch);
}

/** Controls drawn in place have an owner and no parent. */
export const around = (widget: any): any => widget.parent ?? widget.owner;

/**
 * Whether the finger stops what glides, was on its way when rows moved, or has bounced. Such a finger does nothing there: no tap,
 * nothing that is held, no widget made for the mouse, no click of the browser. It can scroll at once.
 */
function isLate(widget: any, target: Element): boolean {
  let result = isBounce();
  for (let at = widget; at; at = around(at)) {
    // A popup belongs to a widget that doesn't hold it.
    if (at.domNode?.contains(target) && at.catchTouch?.(target)) result = true;
  }
  return result;
}

export function onTouchStart(widget: TouchWidget, event: any): void {
  if (event.which === 3) return;
  const touch = startGesture(event, dom.firstChangedTouch(window, event));
  const { gesture, id, target } = touch;
  const fingers = event.touches?.length ?? 1;
  if (fingers > 1 && active !== widget) {
    touch.stop();
    active?.onCrossWidgetMultitouch?.();
    return;
  }
  // The end of an earlier touch never came.
  if (fingers === 1) deactivate(widget);
  if (widget.singleNode && target !== widget._tn) return;
  if (touchManager.notify(widget.id, touch).ignore) {
    touch.stop();
    return;
  }
  if (active === widget) {
    widget.gestures[id] = gesture;
    join(widget, touch);
    touch.stop();
    return;
  }
  // The widgets around one that has taken an input's touch hear the event, too.
  const isTaken = active?._singleTouch?.evt === event;
  gesture.isQuiet = !isTaken && isLate(widget, target);
  const isOnInput = /^(input|select)$/i.test(target.nodeName);
  if (gesture.isQuiet) touch.stop();
  else if (isOnInput) {
    if (widget.monitorInputs) fire(widget, "touchTap", touch);
    // A mouse selects text.
    if (!dom.supportsTouches || isTaken) return;
  }
  if (gesture.isQuiet || isOnInput) {
    gesture.isUnheard = true;
    widget.gestures[id] = gesture;
    widget._singleTouch = gesture;
    activate(widget, target);
    return;
  }
  if (!dom.contains(widget._tn, event.target, true, widget.domNode)) return;
  widget.gestures[id] = gesture;
  widget._singleTouch = gesture;
  if (fire(widget, "touchBegin", touch) === false) {
    delete widget.gestures[id];
    return;
  }
  touch.stop();
  // The handler may have unrendered the widget, or rendered it anew.
  if (widget.gestures[id] !== gesture) return;
  activate(widget, target);
  if (widget.touchSelectBegin) widget.later(() => hold(widget, gesture), { after: HOLD_TIME, name: HOLD_TIMER });
}

function hold(widget: TouchWidget, gesture: Gesture): void {
  gesture.action = SELECT;
  if (fire(widget, "touchSelectBegin", gesture.s) === false) abort(widget, gesture.s);
}

/** A further finger on the active widget. */
function join(widget: TouchWidget, touch: Touch): void {
  if (!widget.multiTouch) {
    widget.stopLater(HOLD_TIMER);
    const { touches } = touch.evt;
    const earlier = touches?.[touches.length - 2];
    const held: Gesture | undefined = earlier && widget.gestures[touchId(earlier)];
    // A finger that came down on another widget has no gesture here.
    if (!earlier || !held) return;
    const name = held.action ? (`touch${NAMES[held.action]}Cancel` as keyof TouchHandlers) : "touchCancel";
    const receiver = held.bubbleTarget ?? widget;
    if (!receiver[name]) return;
    receiver[name](Object.assign(earlier, { methodName: name }));
    return;
  }
  touch.gesture.action = MULTI;
  const single = widget._singleTouch;
  if (!single) return;
  widget.stopLater(HOLD_TIMER);
  widget._singleTouch = undefined;
  const { action, bubbleTarget: taker, p1 } = single;
  single.isPaired = true;
  // The one around, which has begun to move or to show something, would wait for an end that never comes.
  if (action) taker?.[`touch${NAMES[action]}End`]?.({ ...p1, velocity: { x: 0, y: 0 }, isTakenAway: true });
  single.action = MULTI;
  single.handed = undefined;
  release(single);
  fire(widget, "touchMultiBegin", touch);
}

/** Takes the gesture back from the ancestor that has it. */
export function release(gesture: Gesture): void {
  if (gesture.bubbleTarget) delete gesture.bubbleTarget.gestures[gesture.s.id];
  gesture.bubbleTarget = undefined;
}

export function onTouchMove(widget: TouchWidget, event: any): void {
  if (isHeard(event)) return;
  const point = dom.firstChangedTouch(window, event);
  const gesture = widget.gestures[touchId(point)];
  if (!gesture) return;
  const touch = moveTouch(event, point, gesture);
  gesture.isPaired ||= event.touches?.length > 1;
  const { x, y } = touch.delta;
  if (!gesture.action && (Math.abs(x) > SWIPE_DISTANCE || Math.abs(y) > SWIPE_DISTANCE)) {
    gesture.action = SWIPE;
    widget.stopLater(HOLD_TIMER);
    if (dom.supportsTouches && isScrolledByPage(touch.target, touch)) {
      abort(widget, touch);
      return;
    }
    // Sideways in the text that people are typing, the finger is after a letter.
    if (gesture.isUnheard && !touch.isVertical && touch.target === document.activeElement) {
      deactivate(widget);
      return;
    }
    const wasStopped = event.cancelBubble;
    const isRefused = gesture.isUnheard && fire(widget, "touchBegin", touch) === false;
    // One that stops the touch keeps it from those around it, too.
    if (isRefused && event.cancelBubble !== wasStopped) {
      deactivate(widget);
      return;
    }
    if (isRefused || (!widget.touchSwipeBegin && !widget.touchSwipeMove)) {
      touch.methodName = "touchSwipeBegin";
      widget.bubbleTouchEvent(touch);
      if (gesture.bubbleTarget) takeFromPage();
      else if (isRefused) deactivate(widget);
      return;
    }
    if (fire(widget, "touchSwipeBegin", touch) === false) {
      abort(widget, touch);
      return;
    }
    takeFromPage();
  }
  // The Begin handler may have ended the widget or its rendering.
  if (!gesture.action || gesture.isOver) return;
  const { lastMove } = gesture;
  if (lastMove !== undefined && touch.date - lastMove < MOVE_INTERVAL && isTouchApp()) return;
  gesture.lastMove = touch.date;
  fire(widget, `touch${NAMES[gesture.action]}Move`, touch);
}

/** The platform ends touches that it takes away too: then nobody tapped. */
export function onTouchEnd(widget: TouchWidget, event: any): void {
  if (isHeard(event)) return;
  const point = dom.firstChangedTouch(window, event);
  const id = touchId(point);
  const gesture = widget.gestures[id];
  if (!gesture) return;
  const touch = lastTouch(event, point, gesture);
  const fingers = event.touches?.length ?? 0;
  const { action } = gesture;
  const focused = document.activeElement;
  gesture.isOver = true;
  if (!action) widget.stopLater(HOLD_TIMER);
  if (fingers) delete widget.gestures[id];
  else {
    deactivate(widget);
    widget.gestures = {};
  }
  if (gesture.bubbleTarget) delete gesture.bubbleTarget.gestures[id];
  if (gesture.isUnheard && !action) {
    if (gesture.isQuiet) {
      // Neither widgets that are made for the mouse nor the browser's own click.
      touch.stop();
      if (event.cancelable) event.preventDefault();
    }
    return;
  }

  if (action === MULTI) {
    if (fingers < 2) fire(widget, "touchMultiEnd", touch);
    if (fingers === 1) stay(widget, event);
    if (fingers) return;
  } else if (action) {
    touch.stop();
    fire(widget, `touch${NAMES[action]}End`, touch);
  } else if (!gesture.wasMulti && widget.touchTap && !touch.isTakenAway) tap(widget, touch);
  fire(widget, "touchEnd", touch);
  if (!action || action === SELECT) keepClick(touch, focused);
}

/**
 * The browser's own click comes later: where another element stands by then, as an editor that has opened or what lay below, it would
 * be for that one. People leave the text that they were in all the same.
 */
function keepClick({ evt, gesture: { s: start } }: Touch, focused: Element | null): void {
  if (start.target.contains(document.elementFromPoint(start.clientX, start.clientY))) return;
  if (focused === document.activeElement) (focused as HTMLElement | null)?.blur();
  takeTap(evt);
}

/** The last finger of several starts anew where it is. It can still swipe, but neither tap nor select. */
function stay(widget: TouchWidget, event: any): void {
  const point = event.touches[0];
  if (!widget.gestures[touchId(point)]) return;
  const { gesture, id } = startGesture(event, point);
  gesture.wasMulti = true;
  widget.gestures[id] = gesture;
  widget._singleTouch = gesture;
}

function tap(widget: TouchWidget, touch: Touch): void {
  widget.stopLater(TAP_TIMER);
  if (touch.date - touch.gesture.s.date >= HOLD_TIME) {
    widget._taps = 0;
    return;
  }
  if (fire(widget, "touchTapBefore", touch) === false) return;
  touch.count = widget.multiTap ? ++widget._taps : 1;
  if (!widget.multiTap) {
    fire(widget, "touchTap", touch);
    return;
  }
  const deliver = () => {
    widget._taps = 0;
    fire(widget, "touchTap", touch);
  };
  // A first tap may have rendered the widget anew.
  widget.later(deliver, { after: TAP_GAP, name: TAP_TIMER, survivesUnrender: true });
}
