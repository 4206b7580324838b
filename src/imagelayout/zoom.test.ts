import "../widgets/touch/touchScreen.fixture";
import { beforeEach, expect, test, vi } from "vitest";
import "../widgets/Tooltip";
import { finger, wait } from "../widgets/touch/fingers.fixture";
import { AndroidImageLayout } from "./AndroidImageLayout";

let layout: AndroidImageLayout;
beforeEach(() => {
  vi.useFakeTimers();
  document.body.style.margin = "0";
  const placeholder = document.body.appendChild(document.createElement("div"));
  layout = new AndroidImageLayout({ placeholder, width: "300px", height: "200px", left: "50px", top: "100px" });
  layout.render();
});

/** Two fingers go apart around a point, until one is `by` times as far from the other. */
async function pinch(by: number, [x, y] = [150, 200]): Promise<void> {
  const places = (distance: number) => [x! - distance / 2, x! + distance / 2];
  for (const [id, at] of places(40).entries()) await finger.press(at, y!, id);
  for (const [id, at] of places(40 * by).entries()) await finger.move(at, y!, id);
  await finger.lift(1);
  await finger.lift(0);
}

/** The point of the map, at its plain size, that is seen at a point of the page. */
function seenAt(x: number, y: number): number[] {
  const { left, top } = layout.scrollableCanvasDiv.getBoundingClientRect();
  return [(x - left) / layout.scaleFactor, (y - top) / layout.scaleFactor].map(Math.round);
}

test("the map is zoomed between the fingers, up to twice its size", async () => {
  const redrawn = vi.spyOn(layout, "drawMap");
  await pinch(1.5);
  expect([layout.scaleFactor, redrawn.mock.calls.length, ...seenAt(150, 200)]).toEqual([1.5, 1, 100, 100]);
  await pinch(2);
  await wait(500);
  expect([layout.scaleFactor, redrawn.mock.calls.length]).toEqual([2, 2]);
  expect(layout._scroller!.offset).toEqual({ x: { start: 0, end: 300 }, y: { start: 0, end: 200 } });
  await pinch(0.1);
  await wait(500);
  expect([layout.scaleFactor, ...seenAt(50, 100)]).toEqual([1, 0, 0]);
});

test("a touch that comes while the zoom glides back begins where it ends", async () => {
  await pinch(3);
  await pinch(0.8);
  expect(layout.scaleFactor).toBeCloseTo(1.6);
  await pinch(3);
  await finger.press(150, 200);
  expect([layout.scaleFactor, layout._scroller!.transform]).toEqual([2, ""]);
});
