import "./touchScreen.fixture";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { mix, scriptClass } from "../../core/classes";
import { Container } from "../Container";
import { _HasTouchScroller } from "./_HasTouchScroller";
import { _NeedSyncScroller } from "./_NeedSyncScroller";
import { _TouchGestures, type Touch } from "./_TouchGestures";
import { finger, wait } from "./fingers.fixture";
import type { ScrollerConfig, TouchScroller } from "./TouchScroller";

/** A box of 200 × 200 pixels over rows that are 1000 pixels high. */
@scriptClass("test.Rows")
class Rows extends mix(Container, _TouchGestures, _HasTouchScroller) {
  content = "width:200px;height:1000px";
  override markupString =
    `<div id="{@id}" style="position:absolute;left:0;top:0;width:200px;height:200px;overflow:hidden;{@cssText}">
    <div style="{@content}"></div></div>`;
  override markupSlots = {
    containerNode(this: Rows) {
      return this.domNode!.firstElementChild;
    },
  };
  override updateScrollerConfig(): ScrollerConfig {
    const scrollEl = this.containerNode!;
    return Object.assign(this.scrollerConfig, {
      scrollEl,
      vScroll: true,
      origin: this.scrollerConfig.origin ?? { x: 0, y: 0 },
      offset: { y: { start: 0, end: 800 }, ...this.scrollerConfig.offset },
    });
  }
}

@scriptClass("test.Pane")
class Pane extends mix(Rows, _NeedSyncScroller) {}

const made: Container[] = [];

function show<W extends Container>(widget: W): W {
  made.push(widget);
  widget.placeholder = document.body.appendChild(document.createElement("div"));
  widget.render();
  return widget;
}

const rows = (scrollerConfig: ScrollerConfig = {}, more = {}) => show(new Rows({ scrollerConfig, ...more }));
const shownAt = ({ _scroller }: Rows) => 0 - new DOMMatrix(_scroller!.scrollEl!.style.transform).m42;
const nextFrame = () => vi.advanceTimersToNextFrame();

/** Notes the scroller's events by name. */
function listen(scroller: TouchScroller, ...names: string[]): any[] {
  const heard: any[] = [];
  for (const name of names) scroller.attachEventListener(name, undefined, (event) => heard.push({ ...event, src: 0 }));
  return heard;
}

/** Long enough for every movement to come to rest. */
function rest(scroller: TouchScroller): void {
  vi.advanceTimersByTime(4000);
  expect(scroller.decelerating).toBe(false);
}

/** A release as the gestures tell it. */
const release = (speed: number, up = true, delta = 0): Touch =>
  ({ delta: { x: 0, y: delta }, velocity: { x: 0, y: speed }, direction: { y: up } }) as Touch;

beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  for (const one of made.splice(0)) one.destroy();
  // The scrollers share their frames: one that never came would stop those of the next test.
  vi.advanceTimersByTime(100);
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test("the content is under the finger at every frame, although handlers hear ten times a second", async () => {
  vi.stubGlobal("zorvApp", { isTouchApp: () => true });
  const it = rows();
  const calls = vi.spyOn(it, "touchSwipeMove");
  await finger.press(100, 190);
  const start = Date.now();
  let behind = 0;
  // The browser keeps the first 15 pixels to itself.
  for (let y = 172; y > 40; y -= 6) {
    await finger.move(100, y);
    nextFrame();
    if (shownAt(it) !== 190 - y) behind++;
  }
  expect(behind).toBe(0);
  expect(calls.mock.calls.length).toBeLessThanOrEqual((Date.now() - start) / 100 + 1);
  // A finger that rests before it leaves throws nothing.
  await wait(300);
  await finger.move(100, 41);
  await wait(300);
  await finger.lift();
  rest(it._scroller!);
  expect(Math.abs(it._scroller!.origin!.y - 149)).toBeLessThan(3);
  expect(shownAt(it)).toBe(it._scroller!.origin!.y);
  // The next drag goes on from there.
  const before = shownAt(it);
  await finger.press(100, 100);
  await finger.move(100, 120);
  nextFrame();
  expect(shownAt(it)).toBe(before - 20);
  await finger.lift();
});

test("a widget that uses a swipe for something else keeps its content still", async () => {
  vi.stubGlobal("zorvApp", { isTouchApp: () => true });
  const it = rows();
  const { touchSwipeMove, touchSwipeEnd } = it;
  it.touchSwipeMove = it.touchSwipeEnd = () => {};
  const drag = async () => {
    await finger.press(100, 190);
    for (const y of [165, 150, 140]) await finger.move(100, y);
    nextFrame();
    return shownAt(it);
  };
  expect(await drag()).toBe(0);
  await finger.lift();
  // One that scrolls begins at once.
  Object.assign(it, { touchSwipeMove, touchSwipeEnd });
  expect(await drag()).toBe(50);
  await finger.lift();
});

test.each<[string, (it: Rows) => void, number]>([
  ["goes on from what is seen", () => {}, 160],
  ["leaves an origin that the owner has set", ({ _scroller }) => void (_scroller!.origin!.y = 80), 160],
  ["leaves content that the owner has put back", ({ _scroller }) => _scroller!.show({ x: 0, y: 0 }), 80],
])("a touch after a drag that nobody ended %s", async (_name, meanwhile, y) => {
  const it = rows();
  it.touchSwipeEnd = () => {};
  for (const next of [meanwhile, () => {}]) {
    await finger.press(100, 190);
    await finger.move(100, 150);
    await finger.move(100, 110);
    nextFrame();
    if (next === meanwhile) {
      await finger.lift();
      meanwhile(it);
    }
  }
  expect(shownAt(it)).toBe(y);
  await finger.lift();
});

test("a fling goes on, slows down and rests; a touch catches it", async () => {
  const it = rows();
  const scroller = it._scroller!;
  const done = listen(scroller, "scrollDone");
  await finger.press(100, 190);
  for (let y = 160; y > 20; y -= 40) await finger.move(100, y);
  await finger.lift();
  expect(scroller.decelerating).toBe(true);
  const released = shownAt(it);
  await wait(100);
  const later = shownAt(it);
  expect(later).toBeGreaterThan(released + 10);
  await wait(100);
  expect(shownAt(it)).toBeGreaterThan(later);
  await finger.press(100, 100);
  nextFrame();
  const caught = shownAt(it);
  expect(scroller.decelerating).toBe(false);
  await wait(50);
  await finger.lift();
  expect(shownAt(it)).toBe(caught);
  expect(done).toMatchObject([{ name: "scrollDone", x: 0, y: caught }]);
});

test("speed and friction decide how far it goes, on the same pixel in every pane", async () => {
  const panes = [rows({ offset: { y: { start: 0, end: 5000 } } }), rows({ offset: { y: { start: 0, end: 5000 } } })];
  for (const { _scroller } of panes) _scroller!.scrollEnd(release(1.5));
  vi.advanceTimersByTime(1500);
  expect(panes[0]!._scroller!.decelerating).toBe(true);
  vi.advanceTimersByTime(100);
  expect(panes[0]!._scroller!.decelerating).toBe(false);
  const [one, other] = panes.map(({ _scroller }) => _scroller!.origin!.y);
  expect(Math.abs(one! - 900)).toBeLessThan(2);
  expect(one).toBe(other);
  // A speed that is none does not move it for ever.
  for (const speed of [Number.NaN, Infinity]) panes[0]!._scroller!.scrollEnd(release(speed));
  vi.advanceTimersByTime(50);
  expect(panes[0]!._scroller!.decelerating).toBe(false);
});

test.each([
  ["bounces at an end and comes back to it", { bounces: true }, 700, release(2), 800, 810],
  ["stops at an end", { bounces: false }, 700, release(2), 800, 800],
  ["springs back from beyond an end", { offset: { scrollPast: true } }, 760, release(0.2, true, -140), 800, 890],
  ["springs back from before the start", { offset: { scrollPast: true } }, 0, release(0.2, false, 100), 0, 0],
  ["keeps the edge when it was dragged beyond", {}, 760, release(2, true, -140), 800, 800],
  ["is not thrown to the other end by a slow release at the start", {}, 0, release(0.01), 0, 0],
])("%s", (_name, config: ScrollerConfig, y, touch, restsAt, furthest) => {
  const it = rows({ ...config, origin: { x: 0, y } });
  const scroller = it._scroller!;
  const heard = listen(scroller, "scrollMoved", "scrollDone", "bounceOut");
  scroller.scrollEnd(touch);
  vi.advanceTimersByTime(3000);
  const moves = heard.filter(({ name }) => name === "scrollMoved").map((event) => event.y);
  expect([scroller.origin!.y, shownAt(it)]).toEqual([restsAt, restsAt]);
  expect(Math.max(...moves)).toBeGreaterThanOrEqual(furthest);
  if (furthest === 800) expect(Math.max(...moves)).toBe(800);
  expect(heard.at(-1)).toMatchObject({ name: "scrollDone", y: restsAt });
  expect(heard.filter(({ name }) => name === "scrollDone")).toHaveLength(1);
  // No step is larger than the speed allows.
  for (let n = 1; n < moves.length; n++) expect(Math.abs(moves[n] - moves[n - 1])).toBeLessThan(40);
});

test("more content is asked for once, while the fling goes a page beyond the end", () => {
  const range = { start: 0, end: 800, incFetch: true, supportedEdges: 2, pageSize: 60 };
  const it = rows({ origin: { x: 0, y: 700 }, offset: { y: range } });
  const scroller = it._scroller!;
  const heard = listen(scroller, "incFetch");
  scroller.scrollEnd(release(2));
  vi.advanceTimersByTime(3000);
  expect([scroller.origin!.y, heard.length, heard[0].edge]).toEqual([860, 1, 2]);
  scroller.scrollTo(0, 800);
  scroller.scrollEnd(release(0));
  expect(heard).toHaveLength(2);
});

test("what listeners of the end do with the position stands", () => {
  const it = rows({ origin: { x: 0, y: 300 } });
  const scroller = it._scroller!;
  scroller.attachEventListener("scrollDone", undefined, () => scroller.scrollTo(0, 50));
  scroller.scrollEnd(release(0, true, -100));
  expect([scroller.origin!.y, shownAt(it), it.scrollerConfig.origin]).toEqual([50, 50, { x: 0, y: 50 }]);
  it.refresh();
  expect([it._scroller === scroller, shownAt(it)]).toEqual([true, 50]);
});

test("a swipe that can't move the content goes to the widget around", async () => {
  const inner = new Rows({ id: "inner" });
  const outer = show(new Rows({ id: "outer", children: [inner] }));
  outer._scroller!.scrollTo(0, 300);
  inner._scroller!.scrollTo(0, 0);
  inner.domNode!.style.top = "300px";
  await finger.press(100, 60);
  await finger.move(100, 90);
  await finger.move(100, 110);
  nextFrame();
  expect([shownAt(inner), shownAt(outer)]).toEqual([0, 250]);
  await wait(150);
  await finger.lift();
  rest(outer._scroller!);
  await finger.press(100, 110);
  await finger.move(100, 60);
  nextFrame();
  expect(shownAt(inner)).toBe(50);
  await finger.lift();
});

test("a drag beyond the edge glows, and the glow goes with the finger or with the widget", async () => {
  const glow = () => [...document.querySelectorAll<HTMLElement>(".zorvquib-touch-scroll-indicator.top")];
  const it = rows({}, { allowTouchBubble: false });
  for (const end of [() => finger.lift(), () => it.unrender()]) {
    await finger.press(100, 60);
    await finger.move(100, 100);
    await finger.move(100, 160);
    nextFrame();
    expect(shownAt(it)).toBe(0);
    expect(glow()).toHaveLength(1);
    expect(glow()[0]!.style.background).toContain("50%");
    await end();
    expect(glow()).toHaveLength(0);
  }
  await finger.lift();
});

test("a bar shows the place, and gets shorter beyond the ends", () => {
  const it = rows({ showScrollbars: true, origin: { x: 0, y: 400 } });
  const scroller = it._scroller!;
  const { bar, style } = scroller._scrollBarEls!.y!;
  expect(bar).toEqual({ left: 191, top: 0, viewport: 200, ratio: 0.2, length: 40 });
  const place = () => new DOMMatrix(style.transform);
  expect(place().m42).toBe(80);
  scroller.placeScrollBars({ x: 0, y: -20 });
  expect([place().m42, place().m22]).toEqual([20, 0.5]);
  scroller.placeScrollBars({ x: 0, y: 850 });
  expect([place().m42, place().m22]).toEqual([169, 0.75]);
  it.content = "height:100000px";
  it.refresh();
  expect(it.domNode!.querySelectorAll<HTMLElement>(".yAxis")).toHaveLength(1);
  expect(scroller._scrollBarEls!.y!.style.height).toBe("6px");
});

test("a bar goes with the finger, also where the content can go no further", async () => {
  const it = rows({ showScrollbars: true, origin: { x: 0, y: 780 } });
  const { style } = it._scroller!._scrollBarEls!.y!;
  await finger.press(100, 160);
  await finger.move(100, 140);
  await finger.move(100, 40);
  expect(style.opacity).toBe("1");
  await finger.lift();
  expect([style.opacity, it._scroller!.decelerating]).toEqual(["0", false]);
});

test("panes that follow go along, and one that is gone is left out", () => {
  const [lead, next, gone] = [0, 1, 2].map(() => show(new Pane({}))) as [Pane, Pane, Pane];
  lead.addSyncScroller(next);
  lead.addSyncScroller(gone);
  gone.destroy();
  lead._scroller!.scrollTo(0, 120);
  expect([shownAt(next), next._scroller!.origin!.y]).toEqual([120, 120]);
});
