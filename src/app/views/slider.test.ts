import { beforeEach, expect, test, vi } from "vitest";
import { Label } from "../../widgets/Label";
import { LayoutSelector } from "./LayoutSelector";
import { ViewSlider } from "./ViewSlider";
import { ViewSwitcher } from "./ViewSwitcher";

const WIDTH = 400;
const touch = (x: number, speed = 0): any => ({ delta: { x, y: 0 }, velocity: { x: speed, y: 0 } });
const view = (text: string, controller?: object): any => new Label({ text, controller });

function show<W extends { render(): boolean }>(Made: new (props: object) => W, props: object = {}): W {
  const placeholder = document.body.appendChild(document.createElement("i"));
  const made = new Made({ height: "300px", width: `${WIDTH}px`, placeholder, ...props });
  made.render();
  // The look that the widgets count on.
  const style = document.createElement("style");
  style.textContent = `.switch-slider, .switch-page { position: absolute; inset: 0 }
    .zorvquib-AndroidSwitcher { position: relative; overflow: hidden }
    .zorvquib-ScrollableTabs .item { position: absolute; width: 100px }`;
  document.head.append(style);
  return made;
}

/** What lies at the left, the middle and the right of the slider, as far as it shows. */
const seen = (slider: ViewSwitcher) =>
  (slider.children ?? [])
    .filter(({ domNode }) => {
      const { left, right } = domNode.getBoundingClientRect();
      const frame = slider.domNode!.getBoundingClientRect();
      return left < frame.right && right > frame.left;
    })
    .map(({ text }) => text)
    .join("+");

beforeEach(() => {
  vi.useFakeTimers();
});

test("a switch tells both controllers in order, and the views take turns in the two pages", () => {
  const heard: string[] = [];
  const hooks = (name: string) =>
    Object.fromEntries(
      ["beforeViewHidden", "beforeViewVisible", "afterViewHidden", "afterViewVisible"].map((hook) => [
        hook,
        (arg: unknown) => heard.push(`${name} ${hook} ${arg}`),
      ]),
    );
  const switcher = show(ViewSwitcher);
  const [a, b] = [view("a", hooks("a")), view("b", hooks("b"))];
  switcher.switchView(a, 1);
  expect([a.slot, seen(switcher)]).toEqual(["node2", "a"]);
  heard.length = 0;
  switcher.switchView(b, 2);
  expect(heard).toEqual([
    "a beforeViewHidden 2",
    "b beforeViewVisible 2",
    "a afterViewHidden 2",
    "b afterViewVisible 2",
  ]);
  expect([b.slot, seen(switcher), a.hasRendered, a.destroyed]).toEqual(["node1", "b", false, undefined]);
  heard.length = 0;
  switcher.switchView(b);
  expect(heard).toEqual([]);
  // A controller that went away has destroyed its view before the next one comes.
  b.destroy();
  switcher.switchView(a);
  expect([seen(switcher), switcher.children!.length]).toEqual(["a", 1]);
});

test("a view that can't be drawn leaves the old one in its place", () => {
  const switcher = show(ViewSwitcher);
  const [a, broken] = [view("a"), view("b")];
  switcher.switchView(a);
  broken.buildDom = () => {
    throw new Error("no");
  };
  expect(() => switcher.switchView(broken)).toThrow("no");
  expect([switcher.getCurrentView(), seen(switcher), switcher.children!.length]).toEqual([a, "a", 1]);
});

test("a replaced view ends, unless it is kept", () => {
  const switcher = show(ViewSwitcher);
  const [a, b, c] = [view("a"), view("b"), view("c")];
  switcher.switchView(a);
  expect(switcher.replaceView(c, b)).toBeUndefined();
  expect(switcher.replaceView(b, a, true)).toBe(b);
  switcher.replaceView(c, b);
  expect([seen(switcher), a.destroyed, b.destroyed, c.slot]).toEqual(["c", undefined, true, "node2"]);
});

test.each<[string, number, number, "new" | "old", number, string]>([
  ["a quarter of the width springs back", -100, 5, "old", 175, "ease"],
  ["a little more stays", -101, 0, "new", 177, "ease"],
  ["half the width", -200, 0, "new", 350, "ease"],
  ["a quick finger", -200, 2, "new", 100, "ease-out"],
  ["a slow finger doesn't draw it out", -200, 0.1, "new", 350, "ease-out"],
  ["to the right", 200, 0, "new", 350, "ease"],
])("a swipe settles: %s", (_, x, speed, staying, duration, easing) => {
  const slider = show(ViewSlider);
  const [a, b] = [view("old"), view("new")];
  slider.switchView(a);
  slider.beginScroll(touch(x / 10), b);
  vi.advanceTimersByTime(0);
  slider.scroll(touch(x));
  expect(seen(slider)).toBe("old+new");
  slider.endScroll(touch(x, speed));
  expect(slider.beginScroll(touch(-20), view("other"))).toBe(false);
  vi.advanceTimersByTime(20);
  expect(slider.sliderNode!.style.transition).toBe(`transform ${duration}ms${easing === "ease" ? "" : ` ${easing}`}`);
  vi.advanceTimersByTime(duration + 99);
  expect(slider.isAnimating()).toBe(true);
  vi.advanceTimersByTime(1);
  slider.sliderNode!.style.transition = "none";
  expect([slider.isAnimating(), seen(slider), slider.getCurrentView().text, slider.children!.length]).toEqual([
    false,
    staying,
    staying,
    1,
  ]);
});

/** Finds its views itself: one before and one behind the current one, as far as there are any. */
class Pages extends ViewSlider {
  before?: any;
  behind?: any;
  stopped: boolean[] = [];
  override beginScroll(given: any): boolean | void {
    const next = given.delta.x < 0 ? this.behind : this.before;
    return next && super.beginScroll(given, next);
  }
  override scrollStopped(_info: object, isCompleted: boolean): void {
    this.stopped.push(isCompleted);
  }
}

test("a finger that turns back brings the view on the other side, or the current one back", () => {
  const slider: any = show(Pages as any);
  const [before, current, behind] = [view("before"), view("current"), view("behind")];
  Object.assign(slider, { before, behind, stopped: [] });
  slider.switchView(current);
  slider.beginScroll(touch(-20));
  // So soon that the first view isn't in its page yet.
  slider.scroll(touch(30));
  vi.advanceTimersByTime(0);
  expect([seen(slider), slider.children.length]).toEqual(["current+before", 2]);
  slider.before = undefined;
  slider.scroll(touch(-20));
  vi.advanceTimersByTime(0);
  expect(seen(slider)).toBe("current+behind");
  slider.scroll(touch(20));
  expect([seen(slider), slider.children.length, slider.stopped]).toEqual(["current", 1, [false]]);
  slider.endScroll(touch(20));
  expect(slider.isAnimating()).toBe(false);
});

test.each<[string, (slider: ViewSlider) => void, string]>([
  ["hidden while it settles", (slider) => slider.refresh(), "new"],
  ["another view comes while it settles", (slider) => slider.switchView(view("other")), "other"],
])("%s, a slider still takes touches", (_, interrupt, shown) => {
  const slider = show(ViewSlider);
  slider.switchView(view("old"));
  slider.beginScroll(touch(-200), view("new"));
  slider.endScroll(touch(-200));
  interrupt(slider);
  vi.advanceTimersByTime(1000);
  expect([seen(slider), slider.isAnimating(), slider.children!.length]).toEqual([shown, false, 1]);
  expect(slider.beginScroll(touch(-20), view("next"))).not.toBe(false);
});

const names = (count: number) => Array.from({ length: count }, (_, n) => ({ n: `Layout ${n}` }));
const lefts = (tabs: LayoutSelector) =>
  tabs.items.map((_, n) => Math.round(Number.parseFloat(tabs._getItemNode(n)!.style.left)));

test("tabs lie around the selected one and follow the finger at half its speed", () => {
  const chosen: unknown[] = [];
  const tabs = show(LayoutSelector, { items: [], tabSelected: ({ n }: any) => chosen.push(n) });
  tabs.set("items", names(5));
  tabs.setCurrentTab(1);
  expect(lefts(tabs)).toEqual([0, 150, 300, 600, 600]);
  tabs.enterScroll();
  tabs.scroll(-100);
  expect(lefts(tabs)).toEqual([-50, 100, 250, 550, 550]);
  tabs.exitScroll(2);
  expect(lefts(tabs)).toEqual([-200, 0, 150, 300, 600]);
  expect([...tabs.domNode!.querySelectorAll(".selected")].map((node) => node.textContent)).toEqual(["Layout 2"]);
  expect(chosen).toEqual([]);
  tabs.touchTap({ target: tabs._getItemNode(3) } as any);
  expect(chosen).toEqual(["Layout 3"]);
});

test("a layout selector opens for several layouts only, and goes off the page by itself", () => {
  const tabs = show(LayoutSelector, { items: names(1), visible: false });
  const state = () => [tabs.domNode!.classList.contains("open"), tabs.domNode!.style.marginTop];
  tabs.set("visible", true);
  expect(state()[0]).toBe(false);
  tabs.set("items", names(2));
  tabs.set("visible", true);
  tabs.initiateFade();
  vi.advanceTimersByTime(1999);
  expect(state()).toEqual([true, "0px"]);
  vi.advanceTimersByTime(1);
  expect(state()[0]).toBe(false);
  vi.advanceTimersByTime(200);
  expect(state()).toEqual([false, "-10000px"]);
});
