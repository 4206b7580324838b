import { expect, test, vi } from "vitest";
import { mix, scriptClass } from "../../core/classes";
import { mouse } from "../dnd/mouse.fixture";
import { Widget } from "../Widget";
import { _HasTouchScroller } from "./_HasTouchScroller";
import { _TouchGestures } from "./_TouchGestures";

@scriptClass("test.Sheet")
class Sheet extends mix(Widget, _TouchGestures, _HasTouchScroller) {
  override markupString =
    `<div style="position:absolute;left:0;top:0;width:200px;height:200px;overflow:hidden"><p></p></div>`;
  override updateScrollerConfig() {
    const scrollEl = this.domNode!.firstElementChild as HTMLElement;
    return { scrollEl, vScroll: true, origin: { x: 0, y: 0 }, offset: { y: { start: 0, end: 800 } } };
  }
}

test("without a touch screen the mouse taps and drags", async () => {
  vi.useFakeTimers();
  const it = new Sheet();
  const tapped = vi.fn();
  it.touchTap = tapped;
  it.render();
  document.body.append(it.domNode!);
  await mouse.click(100, 150);
  expect(tapped).toHaveBeenCalledTimes(1);
  await mouse.press(100, 150, "right");
  await mouse.release(100, 150);
  await mouse.press(100, 150);
  await mouse.move([100, 150], [100, 100]);
  expect(it._scroller!.scrollEl!.style.transform).toContain("-50px");
  await mouse.release(100, 100);
  await mouse.move([100, 100], [100, 20]);
  expect(tapped).toHaveBeenCalledTimes(1);
  it.destroy();
  vi.useRealTimers();
});
