import { beforeEach, expect, test, vi } from "vitest";
import { AnimateProp, ease, FadeIn, FadeOut, Parallel, Typewriter } from "./fx";
import { Widget } from "./Widget";

beforeEach(() => void vi.useFakeTimers());

const element = () => document.createElement("div");

test("ten steps in 450 ms, from the first value to the last, then the end", () => {
  const target = { at: 0 };
  const seen: number[] = [];
  const onEnd = vi.fn();
  const effect = new AnimateProp({
    target,
    onEnd,
    props: {
      at: { start: 0, stop: 90, isStyle: false, ease: "zorvquib.ease.linear", fn: (n: number) => seen.push(n) && n },
    },
  });
  effect.play();
  expect([seen, effect.isPlaying]).toEqual([[0], true]);
  vi.advanceTimersByTime(449);
  expect([seen.length, onEnd.mock.calls.length]).toEqual([9, 0]);
  vi.advanceTimersByTime(1);
  expect(seen.map(Math.round)).toEqual([0, 10, 20, 30, 40, 50, 60, 70, 80, 90]);
  expect([target.at, onEnd.mock.calls.length, effect.isPlaying, vi.getTimerCount()]).toEqual([90, 1, false, 0]);
  expect(effect.props!.at!.ease).toBe(ease.linear);
});

test.each([{ duration: 0 }, { interval: 0 }, { duration: Number.NaN }])("a single step shows the end: %o", (timing) => {
  const target = element();
  const onEnd = vi.fn();
  new AnimateProp({ ...timing, target, onEnd, props: { left: { start: 0, stop: 100, suffix: "px" } } }).play();
  expect([target.style.left, onEnd.mock.calls.length, vi.getTimerCount()]).toEqual(["100px", 1, 0]);
});

test("a delay can be paused; playing again starts over with one timer; preStart can stop it all", () => {
  const target = element();
  const fade = new FadeIn({ target, delay: 300 });
  fade.play();
  fade.play();
  vi.advanceTimersByTime(299);
  expect(target.style.opacity).toBe("");
  fade.pause();
  vi.advanceTimersByTime(1000);
  expect([target.style.opacity, fade.isPlaying]).toEqual(["", false]);
  delete fade.delay;
  fade.play();
  vi.advanceTimersByTime(100);
  fade.play();
  expect([target.style.opacity, vi.getTimerCount()]).toEqual(["0", 1]);
  fade.preStart = () => false;
  fade.play();
  expect([fade.isPlaying, fade.started, vi.getTimerCount()]).toEqual([false, false, 0]);
});

test("fading out hides and leaves the element opaque; a cancel brings it back", () => {
  const target = element();
  const onCancel = vi.fn();
  const fade = new FadeOut({ target, onCancel });
  fade.cancel();
  expect(onCancel).not.toHaveBeenCalled();
  fade.play();
  vi.advanceTimersByTime(200);
  expect(Number(target.style.opacity)).toBeLessThan(1);
  fade.cancel();
  expect([target.style.display, target.style.opacity, onCancel.mock.calls.length]).toEqual(["block", "1", 1]);
  fade.play();
  vi.runAllTimers();
  expect([target.style.display, target.style.opacity]).toEqual(["none", "1"]);
});

test("fading in shows the element", () => {
  const target = element();
  target.style.display = "none";
  const fade = new FadeIn({ target });
  fade.play();
  expect([target.style.display, target.style.opacity]).toEqual(["block", "0"]);
  fade.cancel();
  expect(target.style.display).toBe("none");
  fade.play();
  vi.runAllTimers();
  expect([target.style.display, target.style.opacity]).toEqual(["block", "1"]);
});

test("the target is a widget's element, that of an ancestor, or missing: the effect ends all the same", () => {
  const [own, outer] = [element(), element()];
  const play = (props: object) => {
    const onEnd = vi.fn();
    const fade = new FadeOut({ ...props, duration: 0, onEnd });
    fade.play();
    expect([onEnd.mock.calls.length, fade.isPlaying]).toEqual([1, false]);
    return fade.target;
  };
  expect(play({ widget: { domNode: own } })).toBe(own);
  expect(play({ widget: { domNode: own, icon: outer }, slot: "icon" })).toBe(outer);
  expect(play({ target: { scriptClass: "X", icon: outer }, slot: "icon" })).toBe(outer);
  expect(play({ widget: {}, parent: { parent: { domNode: outer } } })).toBe(outer);
  expect(play({ getTarget: () => own, widget: { domNode: outer } })).toBe(own);
  expect(play({ widget: {} })).toBeUndefined();
});

test("a typewriter types its widget's text in groups, and reads it anew each time", () => {
  const widget = { domNode: element(), text: "abcdefghijklmnopqrstuvwxy" as unknown };
  const effect = new Typewriter({ widget, preStart: () => false });
  const seen: string[] = [];
  effect.play();
  do {
    seen.push(widget.domNode.textContent!);
    vi.advanceTimersByTime(50);
  } while (effect.isPlaying);
  expect(seen.slice(0, 3)).toEqual(["", "ab_", "abcd_"]);
  expect([seen.length, seen[8], widget.domNode.innerHTML]).toEqual([9, "abcdefghijklmnop_", widget.text]);
  widget.text = 42;
  effect.play();
  vi.runAllTimers();
  expect(widget.domNode.textContent).toBe("42");
  new Typewriter({ widget: { text: "nowhere" } }).play();
});

test("a group plays, and takes back, its children together", () => {
  const targets = [element(), element()];
  const group = new Parallel({
    children: [new FadeOut({ target: targets[0] }), { scriptClass: "zorvquib.fx.FadeOut", target: targets[1] }],
  });
  group.play();
  vi.advanceTimersByTime(100);
  expect(targets.every(({ style }) => Number(style.opacity) < 1)).toBe(true);
  group.cancel();
  expect(targets.map(({ style }) => style.opacity)).toEqual(["1", "1"]);
  expect([vi.getTimerCount(), group.children[1]!.parent]).toEqual([0, group]);
});

test("a widget plays the effect that a member describes, and takes it along when it goes", () => {
  const onEnd = vi.fn();
  const widget: any = new Widget({
    markupString: "<p></p>",
    fade: { scriptClass: "zorvquib.fx.FadeOut", delay: 10, onEnd },
  });
  widget.render();
  widget.playEffect("fade");
  vi.runAllTimers();
  expect([widget.domNode.style.display, onEnd.mock.calls.length]).toEqual(["none", 1]);
  const { fade } = widget;
  widget.playEffect("fade");
  expect(widget.fade).toBe(fade);
  widget.destroy();
  expect(vi.getTimerCount()).toBe(0);
});
