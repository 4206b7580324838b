import { expect, test, vi } from "vitest";
import { cdp } from "vitest/browser";
import { mix, scriptClass } from "../../core/classes";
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
  const it = new Sheet();
  const tapped = vi.fn();
  it.touchTap = tapped;
  it.render();
  document.body.append(it.domNode!);
  const mouse = async (type: string, y: number, button = "left") => {
    const { left, top } = window.frameElement!.getBoundingClientRect();
    const place = { x: left + 100, y: top + y };
    await (cdp() as any).send("Input.dispatchMouseEvent", { type, ...place, button, clickCount: 1 });
  };
  await mouse("mousePressed", 150);
  await mouse("mouseReleased", 150);
  expect(tapped).toHaveBeenCalledTimes(1);
  await mouse("mousePressed", 150, "right");
  await mouse("mouseReleased", 150, "right");
  await mouse("mousePressed", 150);
  await mouse("mouseMoved", 100);
  expect(it._scroller!.scrollEl!.style.transform).toContain("-50px");
  await mouse("mouseReleased", 100);
  await mouse("mouseMoved", 20);
  expect(tapped).toHaveBeenCalledTimes(1);
  it.destroy();
});
