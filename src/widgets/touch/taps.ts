/** Taps on widgets that are made for the mouse. A tap is a touch that stays about where it began. */
import { plainPixel } from "../../core/density";
import { now } from "../../core/root";
import type { Point } from "../dom";
import type { FingerEvent } from "./touchRecord";

/** Pixels that the finger may move during a tap. */
const STILL = 10 * plainPixel();
/** Milliseconds and pixels between the two taps of a double click. */
const DOUBLE_TIME = 300;
const DOUBLE_DISTANCE = 30 * plainPixel();

/** Milliseconds between the scroll events of what still scrolls. */
const SCROLL_GAP = 120;

const pointOf = ({ changedTouches }: TouchEvent): Point => {
  const { clientX: x, clientY: y } = changedTouches[0]!;
  return { x, y };
};
const distance = (a: Point, b: Point) => Math.hypot(a.x - b.x, a.y - b.y);

type Tap = { at: Point; time: number };
/** Whether a finger there and then belongs to the tap before. What a script sends may have a time of its own. */
const isDouble = (at: Point, time: number, before?: Tap): boolean =>
  !!before && Math.abs(time - before.time) <= DOUBLE_TIME && distance(at, before.at) <= DOUBLE_DISTANCE;

/**
 * Starts to follow the touches on the node. The answer tells, at the end of one, whether it is a tap. A finger that stops
 * what scrolls by itself chooses nothing.
 */
export function followTaps(node: HTMLElement): (event: TouchEvent) => boolean {
  let from: Point | undefined;
  let scrolled = -SCROLL_GAP;
  // On the way down, so that no element inside keeps them from us.
  const options = { capture: true, passive: true };
  node.addEventListener("scroll", () => void (scrolled = now()), options);
  const onStart = (event: TouchEvent) => {
    const isFree = event.touches.length === 1 && !isSecond && now() - scrolled > SCROLL_GAP;
    from = isFree ? pointOf(event) : undefined;
  };
  node.addEventListener("touchstart", onStart, options);
  const isTap = (event: TouchEvent) => {
    if (from && distance(from, pointOf(event)) > STILL) from = undefined;
    return !!from;
  };
  // Who drags something away and back hasn't tapped.
  node.addEventListener("touchmove", isTap, options);
  return isTap;
}

/** Where the last finger went down; a mouse has no such place. */
let down: Point | undefined;
/** What lies over the page, or takes its place: the next tap there may be one that meant something else. */
const GROUNDS =
  ".zorvquib-Dialog, .zorvquib-Editor-wrapper, .zorvquib-DocInfoWindow-wrapper, .zorvquib-Popup, .zorvquib-popup-widget-hosted, .folder-browser";
/** The one that the last finger meant; null is the page. */
let ground: Element | null = null;
/** Where and when the last finger lifted. */
let lifted: Tap | undefined;
/** When the last first finger went down. */
let downTime = 0;
let isSecond = false;
let answered = -DOUBLE_TIME;
/** The phone app tells what people chose there. It took their tap: the second one of a double tap comes to the page. */
export const noteAnswer = () => void (answered = performance.now());

/**
 * Whether the finger is the second one of a double tap, and the first has opened or closed what it meets now. People haven't seen
 * that yet: the finger taps nothing, but it can scroll.
 */
export const isBounce = (): boolean => isSecond;

const isIn = ({ left, right, top, bottom }: DOMRect, { x, y }: Point) =>
  x >= left && x <= right && y >= top && y <= bottom;

/** Milliseconds that people rest before they mean something else in the same place. */
const REST = 700;
/** The value that the last finger in a grid met, where that stood, and when. */
let meant: { value: string; place: DOMRect; time: number } | undefined;

/** Whether people tap on in one place while the page moves: the finger meets another value than those before. */
export function isAstray(value: string, node?: Element): boolean {
  if (!down) return false;
  const time = now();
  if (meant && meant.value !== value && Math.abs(time - meant.time) < REST) {
    meant.time = time;
    return true;
  }
  meant = node && { value, place: node.getBoundingClientRect(), time };
  return false;
}

document.addEventListener(
  "touchstart",
  (event) => {
    down = pointOf(event);
    // Who taps something else in between begins anew, such as the button of another panel.
    if (meant && !isIn(meant.place, down)) meant = undefined;
    if (event.touches.length > 1) return;
    downTime = event.timeStamp;
    const met = (event.target as Element).closest(GROUNDS);
    isSecond = Math.abs(downTime - answered) < DOUBLE_TIME || (met !== ground && isDouble(down, downTime, lifted));
    // A third one means the same as the first.
    if (!isSecond) ground = met;
  },
  { capture: true, passive: true },
);
// Ahead of all who may stop it.
window.addEventListener(
  "touchend",
  (event) => {
    // A host's touch may have no place.
    if (!event.changedTouches) return;
    const [at, time] = [pointOf(event), event.timeStamp];
    lifted = { at, time };
    // Who scrolls begins anew.
    if (down && distance(down, at) > STILL) meant = undefined;
    // What a held finger has opened, people have seen by now.
    const isHeld = !isSecond && time - downTime > DOUBLE_TIME;
    if (isHeld) ground = document.elementFromPoint(at.x, at.y)?.closest(GROUNDS) ?? null;
    // Who has held + may tap on.
    if (isHeld && meant) meant.time = now();
  },
  true,
);

/**
 * Whether the finger has slid off the button, as that of people who don't want it after all. One that has stayed where it went
 * down hasn't: browsers give a button the touches beside it, and it may move by itself. A host's touch may have no place.
 */
export function isOff(button: Element | undefined, { clientX: x, clientY: y }: Partial<Touch> = {}): boolean {
  if (x === undefined || (down && distance(down, { x, y: y! }) <= STILL)) return false;
  return !button?.contains(document.elementFromPoint(x, y!));
}

let last: Tap | undefined;

/**
 * Keeps the mouse events that the browser makes of a tap from the page, when a widget acts on the tap itself: they would
 * take the focus from an input that it shows, or press what it uncovers. Inputs, their labels and links need them.
 */
export function takeTap(event: FingerEvent): void {
  const target = event.target as HTMLElement;
  // A mouse has no others.
  if (!event.changedTouches || event.defaultPrevented || target.isContentEditable) return;
  if (target.closest("input, textarea, select, label, a[href]")) return;
  event.preventDefault();
  // The browser's double click has gone with them.
  const { timeStamp: time } = event;
  const at = pointOf(event);
  if (!isDouble(at, time, last)) {
    last = { at, time };
    return;
  }
  last = undefined;
  const double = new MouseEvent("dblclick", { bubbles: true, cancelable: true, clientX: at.x, clientY: at.y });
  // Behind the clicks of all widgets around.
  setTimeout(() => target.dispatchEvent(double));
}
