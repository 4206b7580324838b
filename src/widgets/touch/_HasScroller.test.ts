/*
 * Renders a small list in the page and works its scroll bars with mouse input, then compares
 * measured positions, class names and scroll offsets with worked values. Each test starts with
 * `show`, which renders a new list and keeps it in `shown`. The expected numbers hang together:
 * view, content and offset give the bar its length and place, and a drag or click is turned back
 * into an offset by the same ratio.
 */
import { expect, test, vi } from "vitest";
import "../../../css/mouse.css";
import { mix, type Props, scriptClass } from "../../core/classes";
import { mouse } from "../dnd/mouse.fixture";
import { dom } from "../dom";
import { Widget } from "../Widget";
import { _HasScroller } from "./_HasScroller";
import { wait } from "./fingers.fixture";

@scriptClass("test.ScrolledList")
class List extends mix(Widget, _HasScroller) {
  size = "width:200px;height:200px";
  content = "width:200px;height:800px";
  override markupString =
    `<div style="position:absolute;left:0;top:0"><div style="{@size}"><p style="margin:0;{@content}"></p></div></div>`;
  /**
   * Looked up anew at each update, because a refresh builds other elements and `unrender` forgets
   * the old ones.
   */
  override setupScrollNodes() {
    this.scrollNode = this.domNode!.firstElementChild as HTMLElement;
  }
}

/**
 * Lets a test destroy a list that it made inside an expectation.
 */
let shown: List;
function show(props: Props = {}): List {
  shown = new List(props);
  shown.placeholder = document.body.appendChild(document.createElement("div"));
  shown.render();
  return shown;
}

/** Scrolls and waits until the page has told. */
async function scrollTo(list: List, top: number, left = 0): Promise<void> {
  // Listens before it scrolls, so that the event cannot be missed. A list that already stands at
  // the asked place sends no event, and the wait would not end.
  const isTold = new Promise((resolve) => list.scrollNode!.addEventListener("scroll", resolve, { once: true }));
  list.scrollNode!.scrollTo(left, top);
  await isTold;
}
/**
 * Gives place and length on the page. The list lies at 0,0, so the place is also the offset within
 * the track.
 */
const bar = (list: List, axis: "v" | "h" = "v") => {
  const { x, y, w, h } = dom.position(list.scrollBarNodes![axis]);
  return axis === "v" ? [y, h] : [x, w];
};

test("content gets a bar on the axis on which it sticks out, of its share and at its place", async () => {
  const overflow = (list: List) => [list.scrollNode!.style.overflowY, list.scrollNode!.style.overflowX];
  // Sticks out by 2 pixels, within the slack of 3; the 4 pixels of the next list are beyond it.
  expect(overflow(show({ size: "width:200px;height:300px", content: "height:302px" }))).toEqual(["hidden", "hidden"]);
  shown.destroy();
  expect(overflow(show({ size: "width:200px;height:300px", content: "height:304px" }))).toEqual(["scroll", "hidden"]);
  // The phone is turned, and there is room for all.
  shown.scrollNode!.style.height = "400px";
  // Listeners run inside `dispatchEvent`, so the result can be read without waiting.
  window.dispatchEvent(new Event("resize"));
  expect(overflow(shown)).toEqual(["hidden", "hidden"]);
  shown.destroy();

  const list = show();
  await scrollTo(list, 300);
  // Length 200 * 200 / 800 = 50. With 300 of 600 hidden pixels passed, the bar stands at (200 -
  // 50) * 300 / 600 = 75.
  expect(bar(list)).toEqual([75, 50]);
  list.updateScrollbars();
  expect(bar(list)).toEqual([75, 50]);
  expect(list.domNode!.className).toBe("hasVertical zorvquib-scrollbar-host");

  list.content = "width:800px;height:10px";
  list.refresh();
  await scrollTo(list, 0, 600);
  // At the far end, 600 of 600, the bar stands at 200 - 50 = 150.
  expect(bar(list, "h")).toEqual([150, 50]);
  expect(list.domNode!.className).toBe("hasHorizontal zorvquib-scrollbar-host");
});

test("the bar of a very long content can still be seen and reaches both ends", async () => {
  const list = show({ content: "width:200px;height:400000px" });
  // Its share would be 200 * 200 / 400000 = 0.1 pixels; the style sheet keeps it at 24. At the
  // other end it stands at 200 - 24 = 176.
  expect(bar(list)).toEqual([0, 24]);
  await scrollTo(list, 400_000);
  expect(bar(list)).toEqual([176, 24]);
});

test("the bar is dragged, the track is not", async () => {
  const list = show();
  await mouse.press(194, 10);
  await mouse.move([194, 10], [194, 20], 4);
  // 10 pixels of the bar times 800 / 200 make 40 of the content.
  expect(list.scrollNode!.scrollTop).toBe(40);
  expect([list.scrollBarNodes!.v!.className, list.domNode!.className]).toEqual([
    "zorvquib-scrollbar vertical scrolling",
    "hasVertical zorvquib-scrollbar-host scrollingMode",
  ]);
  await mouse.release(194, 20);
  expect(list.domNode!.className).toBe("hasVertical zorvquib-scrollbar-host");

  const start = vi.spyOn(list, "_ondragstart");
  // The bar now covers 10 to 60, so 150 is on the bare track.
  await mouse.press(194, 150);
  await mouse.move([194, 150], [194, 190], 6);
  await mouse.release(100, 190);
  expect(start).not.toHaveBeenCalled();
});

test("a click on the track goes on towards it, by at most a third of the content or 500 pixels", async () => {
  const list = show({ size: "width:300px;height:300px", content: "width:900px;height:3000px" });
  await mouse.click(294, 280);
  // The click is 265 below the middle of the bar, which is 2650 pixels of content. A third would
  // be 1000, so the limit of 500 decides.
  await expect.poll(() => list.scrollNode!.scrollTop).toBe(500);
  // 30 pixels long, from 50 on: the click is 25 above its middle.
  await mouse.click(294, 40);
  await expect.poll(() => list.scrollNode!.scrollTop).toBe(250);
  // 100 pixels long: the click is 60 right of its middle.
  await mouse.click(110, 294);
  await expect.poll(() => list.scrollNode!.scrollLeft).toBe(180);
});

test("letting go of a bar beside it is no click on the track", async () => {
  const list = show({ content: "width:200px;height:400000px" });
  // The way of 130 pixels scrolls 130 * 2000 = 260000, which puts the bar at about 114 to 138. The
  // pointer at 150 is then over the track.
  await mouse.drag([194, 20], [194, 150]);
  const { scrollTop } = list.scrollNode!;
  // Longer than the 200 milliseconds of a track step, so that one would have shown.
  await wait(300);
  expect(list.scrollNode!.scrollTop).toBe(scrollTop);
});

test("the wheel over a track scrolls the content", async () => {
  const list = show();
  await mouse.wheel(194, 150, 120);
  await mouse.wheel(194, 10, -30);
  await expect.poll(() => list.scrollNode!.scrollTop).toBe(90);

  // An engine that counts lines.
  vi.spyOn(dom, "isMac").mockReturnValue(false);
  Object.assign(dom, { isFF: true });
  await mouse.wheel(194, 150, 3);
  await wait(50);
  // `isFF` is assigned and not spied on, so `restoreAllMocks` would leave it. It is reset before
  // the expectation, which may throw.
  Object.assign(dom, { isFF: false });
  vi.restoreAllMocks();
  // A delta of 3 counts as one wheel line of 40 pixels: 90 + 40 = 130.
  expect(list.scrollNode!.scrollTop).toBe(130);
});

test("a new rendering has one bar for each axis, and the old one has let go", async () => {
  const list = show();
  const old = list.scrollNode!;
  list.refresh();
  // A track and a bar for both axes, although only the vertical one is needed.
  expect(list.domNode!.querySelectorAll(".zorvquib-scrolltrack, .zorvquib-scrollbar")).toHaveLength(4);
  const scrolled = vi.spyOn(list, "_onscroll");
  old.dispatchEvent(new Event("scroll"));
  expect(scrolled).not.toHaveBeenCalled();
  // Each track has a click and a wheel listener, each bar a wheel listener; scroll and resize come
  // once.
  expect(list.installedEventListeners.map(({ evt }) => evt).sort()).toEqual([
    "click",
    "click",
    "resize",
    "scroll",
    "wheel",
    "wheel",
    "wheel",
    "wheel",
  ]);

  list.set("enabled", false);
  await scrollTo(list, 300);
  // The content has moved to 300, but the bar of a disabled list stays.
  expect(bar(list)[0]).toBe(0);
});

test("with the platform's bars only the horizontal overflow is switched", () => {
  Object.assign(globalThis, { zorvApp: { isSingleTier: true } });
  vi.spyOn(dom, "getOSInfo").mockReturnValue({ name: "Mac OS X", version: "" });
  const list = show({ content: "width:300px;height:800px" });
  // The choice of bars was made in `init`, so the spy is no longer needed.
  vi.restoreAllMocks();
  const { style, className } = list.scrollNode!;
  // `overflowY` stays empty because this mode leaves it to the element's own styles.
  expect([style.overflowX, style.overflowY, className]).toEqual(["scroll", "", "zorvquib-sb-show-default"]);
  expect(list.domNode!.querySelector(".zorvquib-scrolltrack")).toBe(null);
});
