import "./touchScreen.fixture";
import { beforeEach, expect, test, vi } from "vitest";
import { mix, scriptClass } from "../../core/classes";
import { Container } from "../Container";
import type { Widget } from "../Widget";
import { _HasTouchScroller } from "./_HasTouchScroller";
import { _TouchGestures, type Touch } from "./_TouchGestures";
import { finger, wait } from "./fingers.fixture";
import { touchManager } from "./touchManager";

const HANDLERS = ["Begin", "End", "Cancel", "Tap", "TapBefore"].concat(
  ["Select", "Swipe", "Multi"].flatMap((kind) => ["Begin", "Move", "End", "Cancel"].map((phase) => kind + phase)),
);

@scriptClass("test.Pad")
class Pad extends mix(Container, _TouchGestures) {
  override markupString = `<div id="{@id}" style="position:absolute;{@cssText}"></div>`;
  override markupSlots = {
    containerNode(this: Pad) {
      return this.domNode;
    },
  };
}

@scriptClass("test.Page")
class Page extends mix(Pad, _HasTouchScroller) {
  override cssText = "left:0;top:0;width:300px;height:300px;overflow:hidden";
  override updateScrollerConfig() {
    const scrollEl = this.domNode!.firstElementChild as HTMLElement;
    return { scrollEl, vScroll: true, origin: { x: 0, y: 0 }, offset: { y: { start: 0, end: 1700 } } };
  }
}

let heard: string[];
let last: Record<string, any>;
let pads: Widget[];

/** A pad that takes note of the named handlers; a handler may be given an answer. */
function pad(props: object, handlers: string[] = HANDLERS, answers: Record<string, unknown> = {}): any {
  const made: any = new Pad({ cssText: "left:0;top:0;width:400px;height:300px", ...props });
  for (const name of handlers) {
    made[`touch${name}`] = (touch: Touch) => {
      heard.push(`${made.id}.${name}`);
      last[name] = touch;
      return answers[name];
    };
  }
  pads.push(made);
  return made;
}

function show(widget: any): any {
  widget.render();
  document.body.append(widget.domNode);
  return widget;
}

/** What was heard since the last call. */
const told = () => heard.splice(0).join(" ");

beforeEach(() => {
  vi.useFakeTimers();
  [heard, last, pads] = [[], {}, []];
});

test("a quick touch taps, a long one doesn't, and a cancelled one neither", async () => {
  const it = show(pad({ id: "p" }, ["Begin", "TapBefore", "Tap", "End"]));
  await finger.press(50, 60);
  await finger.move(60, 70);
  await finger.lift();
  expect(told()).toBe("p.Begin p.TapBefore p.Tap p.End");
  expect(last.Tap).toMatchObject({
    count: 1,
    delta: { x: 10, y: 10 },
    pageX: 60,
    target: it.domNode,
    methodName: "touchEnd",
  });
  await finger.press(50, 60);
  await finger.cancel();
  // The browser doesn't wait until the page has heard of it.
  await expect.poll(() => heard).toHaveLength(2);
  expect(told()).toBe("p.Begin p.End");
  await finger.press(50, 60);
  await wait(420);
  await finger.lift();
  expect(told()).toBe("p.Begin p.End");
});

test("quick taps are counted, also when the first renders the widget anew", async () => {
  const it = show(pad({ multiTap: true }, ["Tap"]));
  await finger.tap(50, 60);
  it.refresh();
  await finger.tap(50, 60);
  expect(heard).toHaveLength(0);
  await wait(300);
  expect([heard.length, last.Tap.count]).toEqual([1, 2]);
  await finger.tap(50, 60);
  it.destroy();
  await wait(300);
  expect(heard).toHaveLength(1);
});

test("a held finger selects from where it went down", async () => {
  const it = show(pad({ id: "p" }));
  await finger.press(50, 60);
  await finger.move(58, 60);
  await wait(420);
  expect(last.SelectBegin).toMatchObject({ pageX: 50, delta: { x: 0, y: 0 } });
  await finger.move(100, 60);
  await finger.lift();
  expect(told()).toBe("p.Begin p.SelectBegin p.SelectMove p.SelectEnd p.End");
  await finger.press(50, 60);
  it.unrender();
  await wait(420);
  await finger.lift();
  expect(told()).toBe("p.Begin");
});

test("a swipe tells way, speed and direction; an answer of false ends it", async () => {
  show(pad({ id: "p" }));
  await finger.press(200, 100);
  await wait(30);
  await finger.move(200, 90);
  await wait(30);
  await finger.move(195, 60);
  expect(last.SwipeBegin).toMatchObject({
    delta: { x: -5, y: -40 },
    isVertical: true,
    direction: { x: true, y: true },
  });
  await finger.move(195, 130);
  await finger.lift();
  expect(told()).toBe("p.Begin p.SwipeBegin p.SwipeMove p.SwipeMove p.SwipeEnd p.End");
  expect(last.SwipeMove.direction.y).toBe(false);
  const { velocity, accelDelta, date, gesture } = last.SwipeBegin;
  expect(velocity.y).toBeCloseTo(40 / (date - gesture.s.date));
  expect(accelDelta).toEqual({ x: 5, y: 40 });

  show(pad({ id: "q" }, HANDLERS, { SwipeBegin: false }));
  await finger.press(200, 100);
  await finger.move(220, 100);
  await finger.move(240, 100);
  await finger.lift();
  expect(told()).toBe("q.Begin q.SwipeBegin q.End");
});

test("a finger that lifts right behind its last move keeps its speed, whenever that move came; one that has rested has none", async () => {
  show(pad({}, ["SwipeEnd"]));
  for (const [gap, after, speed] of [
    [1, 1, 1],
    [9, 4, 1],
    [16, 29, 1],
    [4, 31, 0],
  ] as const) {
    await finger.press(100, 250);
    for (let y = 234; y >= 170; y -= 16) await finger.move(100, y);
    await finger.move(100, 170 - gap, 0, gap);
    await finger.lift(0, after);
    expect(last.SwipeEnd.velocity.y).toBeCloseTo(speed, 1);
    expect(last.SwipeEnd.direction.y).toBe(true);
  }
});

test("in a touch app moves reach handlers with the swipe's begin and then ten times a second, while the gesture keeps up", async () => {
  vi.stubGlobal("zorvApp", { isTouchApp: () => true });
  show(pad({}, ["SwipeMove"]));
  await finger.press(20, 100);
  // 320 ms, a frame each.
  for (let n = 1; n <= 20; n++) await finger.move(20 + 12 * n, 100);
  const { delta, gesture } = last.SwipeMove;
  expect([heard.length, gesture.p1.delta.x]).toEqual([3, 240]);
  expect(delta.x).toBeLessThan(240);
  await finger.lift();
});

test("a swipe that a widget has no use for goes to the nearest around it that takes it", async () => {
  const inner = pad({ id: "inner", cssText: "width:100px;height:100px" }, ["Begin", "Tap", "End"]);
  const refusing = pad({ id: "no", children: [inner] }, ["Begin", "SwipeBegin"], { Begin: false });
  const owner = pad({ id: "outer" }, ["Begin", "SwipeBegin", "SwipeMove", "SwipeEnd", "End"]);
  show(owner);
  show(refusing).owner = owner;
  await finger.press(50, 50);
  await finger.move(50, 80);
  await finger.move(50, 90);
  await finger.lift();
  expect(told()).toBe("inner.Begin no.Begin outer.Begin outer.SwipeBegin outer.SwipeMove outer.SwipeEnd outer.End");
  expect([inner.gestures, owner.gestures]).toEqual([{}, {}]);
  refusing.owner = undefined;
  await finger.press(50, 50);
  await finger.move(50, 80);
  await finger.lift();
  expect(told()).toBe("inner.Begin no.Begin inner.End");
});

test("a swipe reaches the widgets around one that takes it and hands it on, unless one of them stops it", async () => {
  const inner = pad({ id: "inner", cssText: "width:100px;height:100px" }, []);
  const between = pad({ id: "between", children: [inner] }, []);
  between.touchBegin = (touch: Touch) => touch.stop();
  between.touchSwipeBegin = (touch: Touch) => between.bubbleTouchEvent(touch);
  const refusing = pad({ id: "no", children: [between] }, ["Begin", "SwipeBegin"], { Begin: false });
  show(pad({ id: "outer", children: [refusing] }, ["SwipeBegin"]));
  const swipe = async () => {
    await finger.press(50, 50);
    await finger.move(50, 80);
    await finger.lift();
    return told();
  };
  expect(await swipe()).toBe("no.Begin outer.SwipeBegin");
  between.touchBegin = undefined;
  refusing.touchBegin = (touch: Touch) => {
    touch.stop();
    return false;
  };
  expect(await swipe()).toBe("");
});

test("a swipe that has gone to a widget around lasts while the one below is drawn anew, and ends with its own", async () => {
  const inner = pad({ id: "inner", cssText: "width:100px;height:100px" }, ["Begin", "End"]);
  const owner = show(pad({ id: "outer", children: [inner] }, ["SwipeBegin", "SwipeMove", "SwipeEnd", "End"]));
  await finger.press(50, 50);
  await finger.move(50, 80);
  inner.refresh();
  await finger.move(50, 90);
  await finger.lift();
  expect(told()).toBe("inner.Begin outer.SwipeBegin outer.SwipeMove outer.SwipeEnd outer.End");
  await finger.press(50, 50);
  await finger.move(50, 80);
  owner.unrender();
  await finger.move(50, 90);
  await finger.lift();
  expect(told()).toBe("inner.Begin outer.SwipeBegin");
});

test("a finger is followed although the element under it has left the page", async () => {
  const it = show(pad({ id: "p" }));
  it.domNode.innerHTML = `<p style="margin:0;height:100px"></p>`;
  await finger.press(50, 50);
  await finger.move(50, 80);
  it.domNode.firstChild.remove();
  await finger.move(50, 120);
  await finger.lift();
  expect(told()).toBe("p.Begin p.SwipeBegin p.SwipeMove p.SwipeMove p.SwipeEnd p.End");
  expect(last.SwipeEnd.delta.y).toBe(70);
  // Or the page would pan and keep most moves to itself.
  expect(last.SwipeMove.evt.defaultPrevented).toBe(true);
});

test("fingers that join make one gesture, and the last to stay can't tap", async () => {
  show(pad({ id: "p", multiTouch: true }));
  await finger.press(100, 100);
  await finger.press(200, 100, 1);
  await finger.move(250, 100, 1);
  expect(last.MultiMove).toMatchObject({ id: 1, delta: { x: 50, y: 0 } });
  await finger.lift(0);
  expect(told()).toBe("p.Begin p.MultiBegin p.MultiMove p.MultiEnd");
  await finger.lift(1);
  expect(told()).toBe("p.End");
});

test("a held finger that a widget around has taken ends there as it began when another one joins", async () => {
  const inner = pad({ id: "inner", multiTouch: true }, ["MultiBegin"]);
  inner.touchSelectBegin = (touch: Touch) => inner.bubbleTouchEvent(touch);
  show(pad({ id: "outer", children: [inner] }, ["SelectBegin", "SelectEnd", "SwipeEnd"]));
  await finger.press(100, 100);
  await wait(420);
  await finger.press(200, 100, 1);
  expect(told()).toBe("outer.SelectBegin outer.SelectEnd inner.MultiBegin");
  await finger.lift(0);
  await finger.lift(1);
});

test("without gestures of several fingers each finger is followed, and the first hears of the second", async () => {
  show(pad({ id: "p" }));
  await finger.press(100, 100);
  await finger.press(200, 100, 1);
  expect(last.Cancel).toMatchObject({ identifier: 0, pageX: 100 });
  await finger.lift(1);
  expect(told()).toBe("p.Begin p.Cancel p.TapBefore p.Tap p.End");
  await finger.lift(0);
  expect(told()).toBe("p.TapBefore p.Tap p.End");
});

test("a finger on another widget is left out", async () => {
  const onCrossWidgetMultitouch = vi.fn();
  show(pad({ id: "a", onCrossWidgetMultitouch, cssText: "left:0;width:100px;height:100px" }));
  show(pad({ id: "b", cssText: "left:200px;width:100px;height:100px" }));
  await finger.press(50, 50);
  await finger.press(250, 50, 1);
  await finger.lift(1);
  await finger.lift(0);
  expect(onCrossWidgetMultitouch).toHaveBeenCalledTimes(1);
  expect(told()).toBe("a.Begin a.TapBefore a.Tap a.End");
});

test("a listener may keep a touch from every widget", async () => {
  const inner = pad({ id: "inner", cssText: "width:100px;height:100px" });
  show(pad({ id: "outer", children: [inner] }));
  const sources: string[] = [];
  const listening = touchManager.attachEventListener("touchesBegin", undefined, (event) => {
    sources.push(event.srcId);
    event.ignore = true;
  });
  await finger.tap(50, 50);
  listening.clear();
  expect([sources, told()]).toEqual([["inner"], ""]);
});

test("a swipe from an input is the widget's, unless it goes along the text that people type", async () => {
  const it = show(pad({ id: "p" }, ["Begin", "Tap", "SwipeBegin", "End"]));
  it.domNode.innerHTML = `<input style="position:absolute;left:0;top:0;width:80px;height:40px">`;
  const input = it.domNode.querySelector("input");
  const swipe = async (x: number, y: number) => {
    await finger.press(40, 20);
    await finger.move(x, y);
    await finger.lift();
    return told();
  };
  const swiped = "p.Begin p.SwipeBegin p.End";
  expect([await swipe(40, 60), await swipe(80, 20), document.activeElement]).toEqual([swiped, swiped, document.body]);
  await finger.tap(40, 20);
  await expect.poll(() => document.activeElement).toBe(input);
  expect([told(), await swipe(80, 20), await swipe(40, 60)]).toEqual(["", "", swiped]);
});

test("inputs are the page's, and so is scrolling in text areas and scroll nodes that overflow", async () => {
  const it = show(pad({ id: "p", monitorInputs: true }, ["Tap", "SwipeBegin", "End"]));
  it.domNode.innerHTML = `<input style="position:absolute;left:0;top:0;width:80px;height:40px">
    <div class="zorvquib-scrollNode" style="position:absolute;left:100px;top:0;width:80px;height:100px;overflow-y:scroll">
      <p style="height:900px;margin:0"></p></div>`;
  await finger.tap(40, 20);
  expect(told()).toBe("p.Tap");
  const prevented: boolean[] = [];
  const note = (event: Event) => prevented.push(event.defaultPrevented);
  it.domNode.addEventListener("touchmove", note);
  for (const x of [130, 250]) {
    await finger.press(x, 90);
    await finger.move(x, 70);
    await finger.move(x, 20);
    await finger.lift();
  }
  expect(told()).toBe("p.End p.SwipeBegin p.End");
  expect([prevented[0], prevented.at(-1)]).toEqual([false, true]);
  expect(it.domNode.querySelector("div").scrollTop).toBeGreaterThan(20);
});

test("a widget whose rendering failed can be taken down", () => {
  const it = pad({ postBuildDom: () => expect.unreachable() });
  expect(() => it.render()).toThrow();
  it.unrender();
});

test("a finger that stops a page does nothing else there, short or held; it scrolls at once, and the next one taps", async () => {
  const inner = pad({ id: "inner", cssText: "width:300px;height:2000px" }, ["Begin", "Tap", "SelectBegin", "End"]);
  const page: any = new Page({ children: [inner] });
  show(page);
  inner.domNode.innerHTML = `<input style="margin:50px;width:200px;height:1900px">`;
  page.updateScroller();
  const { _scroller: scroller } = page;
  for (const type of ["touchend", "click"]) inner.domNode.addEventListener(type, () => heard.push(type));
  const press = async (hold: number) => {
    await finger.press(20, 250);
    for (const to of [220, 190]) await finger.move(20, to);
    await finger.lift();
    await wait(50);
    told();
    expect(scroller.decelerating).toBe(true);
    await finger.press(150, 150);
    await wait(hold);
  };
  for (const hold of [20, 1000]) {
    await press(hold);
    await finger.lift();
    const { y } = scroller.origin;
    await wait(500);
    expect([told(), scroller.origin.y, document.activeElement]).toEqual(["", y, document.body]);
  }
  await press(20);
  const { y } = scroller.origin;
  for (const to of [130, 110]) await finger.move(150, to);
  expect(new DOMMatrix(scroller.scrollEl.style.transform).f).toBe(-y - 40);
  await finger.lift();
  await wait(3000);
  // What follows the finger by itself, as a map does, keeps it from the page.
  await press(20);
  const { transform } = scroller.scrollEl.style;
  inner.touchBegin = (touch: Touch) => {
    touch.stop();
    return false;
  };
  for (const to of [130, 110]) await finger.move(150, to);
  expect(scroller.scrollEl.style.transform).toBe(transform);
  await finger.lift();
  inner.touchBegin = undefined;
  await wait(3000);
  told();
  await finger.tap(150, 150);
  await expect.poll(told).toContain("click");
  expect(document.activeElement?.nodeName).toBe("INPUT");
});

test("the second of two quick taps does nothing in a dialog that the first has opened, nor in the page that it has uncovered", async () => {
  const page = show(pad({ id: "page" }, ["Begin"]));
  const dialog = show(pad({ id: "dialog" }, ["Begin", "Tap"]));
  const { classList, style } = dialog.domNode;
  classList.add("zorvquib-Dialog");
  dialog.domNode.innerHTML = `<input style="position:absolute;left:0;width:200px;height:100px">`;
  const toggle = () => void (style.display = style.display ? "" : "none");
  toggle();
  page.touchTap = toggle;
  for (const type of ["touchend", "click"]) dialog.domNode.addEventListener(type, () => heard.push(type));
  const tap = async (x: number, after: number) => {
    await wait(after);
    await finger.tap(x, 50);
  };
  await tap(100, 0);
  for (const after of [100, 200]) await tap(100, after);
  await wait(500);
  expect([told(), document.activeElement]).toEqual(["page.Begin", document.body]);
  // People have seen it, or mean another place.
  await tap(100, 350);
  await expect.poll(told).toContain("click");
  expect(document.activeElement?.nodeName).toBe("INPUT");
  toggle();
  await tap(250, 100);
  expect(told()).toBe("page.Begin");
});
