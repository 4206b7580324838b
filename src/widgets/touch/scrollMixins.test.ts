import "./touchScreen.fixture";
import { expect, test, vi } from "vitest";
import { mix, scriptClass } from "../../core/classes";
import { Widget } from "../Widget";
import { _HasScrollbox } from "./_HasScrollbox";
import { _HasTouchScroller } from "./_HasTouchScroller";
import { _TouchGestures } from "./_TouchGestures";
import { _TouchScrolling } from "./_TouchScrolling";
import { finger, wait } from "./fingers.fixture";

const BOX = `<div id="{@id}"><div style="width:200px;height:200px;overflow:auto"><div style="width:200px;height:1000px"></div></div><i></i></div>`;
const slots = {
  scrollboxNode(this: Widget) {
    return this.domNode!.firstElementChild;
  },
  vscrollNode(this: Widget) {
    return this.domNode!.lastElementChild;
  },
};

@scriptClass("test.TouchList")
class TouchList extends mix(Widget, _TouchScrolling) {
  override usesTouches = true;
  override markupString = BOX;
  override markupSlots = slots;
}

@scriptClass("test.BoxList")
class BoxList extends mix(Widget, _HasScrollbox) {
  override markupString = BOX;
  override markupSlots = slots;
}

@scriptClass("test.Sheet")
class Sheet extends mix(Widget, _TouchGestures, _HasTouchScroller) {
  override markupString =
    `<div style="width:200px;height:200px;overflow:hidden"><div><input><input style="display:block;margin-top:900px"></div></div>`;
  override scrollerConfig = { vScroll: true, offset: { y: { start: 0, end: 800 } }, origin: { x: 0, y: 0 } };
  override updateScrollerConfig() {
    return Object.assign(this.scrollerConfig, { scrollEl: this.domNode!.firstElementChild as HTMLElement });
  }
}

function show<W extends Widget>(widget: W): W {
  widget.placeholder = document.body.appendChild(document.createElement("div"));
  widget.render();
  return widget;
}

test("the small scroller follows the finger, flings, rebounds and lets go when it is unrendered", async () => {
  const list = show(new TouchList());
  const top = () => list.scrollboxNode!.scrollTop;
  await finger.press(100, 190);
  await finger.move(100, 160);
  await finger.move(100, 110);
  expect([top(), list.vscrollVisible, list.vscrollNode!.style.height]).toEqual([50, true, "40px"]);
  await wait(150);
  await finger.lift();
  expect([list.decelerating, list.vscrollVisible]).toEqual([false, false]);

  Object.assign(list, { pos: { x: 0, y: 795 }, _velocity: { x: 0, y: -10 }, _friction: { x: 0.65, y: 0.65 } });
  list.decelerate();
  expect(top()).toBe(800);
  list.decelerate();
  expect(list.pos!.y).toBe(797.5);

  const moved = vi.spyOn(list, "touchesMoved");
  await finger.press(100, 190);
  await finger.move(100, 150);
  expect(moved).toHaveBeenCalled();
  moved.mockClear();
  list.unrender();
  await finger.move(100, 100);
  await finger.lift();
  expect(moved).not.toHaveBeenCalled();
});

test("listeners hear which part of the box is in view, and hear on after a new rendering", async () => {
  const list = new BoxList();
  const heard: number[][] = [];
  const listener = {
    id: "ear",
    onscroll: (owner: BoxList) => heard.push([owner.scrollboxTop!, owner.scrollboxBottom!, owner.scrollboxRight!]),
  };
  list.connectScrollbox(listener);
  list.connectScrollbox(listener);
  show(list);
  list.scrollTo({ x: 0, y: 90 });
  await vi.waitFor(() => expect(heard.splice(0)).toEqual([[90, 290, 200]]));
  list.refresh();
  list.scrollTo({ x: 0, y: 100 });
  list.scrollTo({ x: 0, y: 300 }, true);
  expect(heard.splice(0)).toEqual([[300, 500, 200]]);
  await vi.waitFor(() => expect(heard.splice(0)).toEqual([[300, 500, 200]]));
  list.disconnectScrollbox(listener);
  list.scrollTo({ x: 0, y: 100 });
  await wait(90);
  expect(heard).toEqual([]);
});

test("the scroller goes to the field that people are in, where the browser scrolls the box and where it can't", async () => {
  const { domNode: box, _scroller: scroller } = show(new Sheet());
  const [first, last] = box!.querySelectorAll("input");
  const { top } = box!.getBoundingClientRect();
  last!.focus();
  await expect.poll(() => [box!.scrollTop, scroller!.origin!.y > 700]).toEqual([0, true]);
  expect(last!.getBoundingClientRect().top).toBeLessThan(top + 200);
  first!.focus();
  await expect.poll(() => first!.getBoundingClientRect().top).toBe(top);
});
