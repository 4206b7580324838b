/**
 * What a handler learns of a finger: a record for every touch event, and the gesture that ties one finger's records.
 *
 * The platform takes a finger away when it wants the gesture for itself, as a swipe from the screen's edge. Such a finger has
 * chosen nothing: in an End handler, `touch.isTakenAway` tells the widget to put back what was dragged and to keep its value.
 */
import { dom, type Point } from "../dom";

/** What a finger is doing on a widget. */
export const SELECT = 1;
export const SWIPE = 2;
export const MULTI = 3;
export type Action = typeof SELECT | typeof SWIPE | typeof MULTI;

/** The browser's event, of a finger or of a mouse. */
export type FingerEvent = (TouchEvent | (MouseEvent & { touches?: undefined; changedTouches?: undefined })) & {
  /** Added: a widget has used it, and those around leave it alone. */
  handled?: boolean;
};

export interface Gesture {
  /** The start record, the latest record, and the one before it. */
  s: Touch;
  p1: Touch;
  p2: Touch;
  evt: FingerEvent;
  target: any;
  /** Open while absent: the finger may still tap, hold or swipe. */
  action?: Action;
  /** Time stamp of the last move that reached a handler. */
  lastMove?: number;
  /** The ancestor that took the gesture. */
  bubbleTarget?: any;
  /** The widgets hear of it once it swipes: it went down on an input, whose taps are the page's, or is quiet. */
  isUnheard?: boolean;
  /** It has stopped what glided, or came late: it can only scroll. */
  isQuiet?: boolean;
  /** Another finger was down while it moved. */
  isPaired?: boolean;
  /** Belongs to the finger that stayed when the others of a gesture left. */
  wasMulti?: boolean;
  /** The record that a handler got last. */
  handed?: Touch;
  /** The finger is up, or its widget no longer follows it. */
  isOver?: boolean;
}

export interface Touch {
  /** 1 for a mouse. */
  id: number;
  evt: FingerEvent;
  pageX: number;
  pageY: number;
  clientX: number;
  clientY: number;
  target: any;
  /** Whole pixels from the gesture's start. */
  delta: Point;
  /** The event's time stamp in milliseconds. */
  date: number;
  gesture: Gesture;
  /** Keeps the event from the elements above. */
  stop(): void;
  /** Unsigned, in pixels per millisecond. This and the next three are on move and end records only. */
  velocity?: Point;
  /** Unsigned change of `delta` over the last two moves. */
  accelDelta?: Point;
  isVertical?: boolean;
  /** True for left and up; an axis without any movement is absent. */
  direction?: { x?: boolean; y?: boolean };
  /** The handler that the record is being given to. */
  methodName?: string;
  /** End records only: the platform, or a further finger, has taken the finger away, so that it has chosen nothing. */
  isTakenAway?: boolean;
  /** Taps only: how many in a row. */
  count?: number;
}

/** Milliseconds without a move after which a finger has come to rest. */
const REST = 30;

export const touchId = (point: any): number => point.identifier ?? 1;

/** A record that starts a gesture. */
export function startGesture(evt: any, point: any): Touch {
  const touch = record(evt, point, { x: 0, y: 0 });
  touch.gesture = { s: touch, p1: touch, p2: touch, evt, target: point.target };
  return touch;
}

/** A record of a move. */
export function moveTouch(evt: any, point: any, gesture: Gesture): Touch {
  const touch = nextTouch(evt, point, gesture);
  gesture.p2 = gesture.p1;
  gesture.p1 = touch;
  return touch;
}

/** A record of a later event, compared with the one before the last: single moves are too short to measure speed. */
function nextTouch(evt: any, point: any, gesture: Gesture): Touch {
  const { s: start, p2: before } = gesture;
  const delta = { x: Math.round(point.pageX - start.pageX), y: Math.round(point.pageY - start.pageY) };
  const touch = record(evt, point, delta);
  const change = { x: Math.abs(delta.x - before.delta.x), y: Math.abs(delta.y - before.delta.y) };
  const elapsed = touch.date - before.date;
  touch.gesture = gesture;
  touch.isTakenAway = evt.type === dom.TOUCHCANCEL;
  touch.accelDelta = change;
  // Events with one time stamp tell no speed; the last known one holds.
  touch.velocity =
    elapsed > 0 ? { x: change.x / elapsed, y: change.y / elapsed } : (gesture.p1.velocity ?? { x: 0, y: 0 });
  touch.isVertical = change.y > change.x;
  touch.direction = {
    x: isLess(point.pageX, before.pageX, start.pageX),
    y: isLess(point.pageY, before.pageY, start.pageY),
  };
  return touch;
}

/**
 * A record of a finger that leaves. The platform sends the last move along with the lift, at any time after the move before, so
 * the two tell no speed: who lifts right behind that move has the one with which it went, and who has rested has none.
 */
export function lastTouch(evt: any, point: any, gesture: Gesture): Touch {
  const touch = nextTouch(evt, point, gesture);
  const { accelDelta, velocity, isVertical, direction, date } = gesture.p1;
  if (!velocity) return touch;
  Object.assign(touch, { accelDelta, velocity, isVertical, direction });
  if (touch.date - date >= REST) touch.velocity = { x: 0, y: 0 };
  return touch;
}

function record(evt: any, point: any, delta: Point): Touch {
  const { pageX, pageY, clientX, clientY, target } = point;
  const stop = () => evt.stopPropagation();
  return { id: touchId(point), evt, pageX, pageY, clientX, clientY, target, delta, date: evt.timeStamp, stop } as Touch;
}

/** Compares with the first of the two that differs. */
function isLess(value: number, before: number, start: number): boolean | undefined {
  if (value !== before) return value < before;
  return value !== start ? value < start : undefined;
}
