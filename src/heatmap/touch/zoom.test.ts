import "../../widgets/touch/touchScreen.fixture";
import "../../../css/android/all.css";
import { beforeEach, expect, test, vi } from "vitest";
import { finger, wait } from "../../widgets/touch/fingers.fixture";
import { gridOf, randomRows } from "../data/data.fixture";
import { VisHeatMap } from "../VisHeatMap";

let map: VisHeatMap;
beforeEach(() => {
  vi.useFakeTimers();
  const placeholder = document.body.appendChild(document.createElement("div"));
  const data = gridOf(2, randomRows(200, 2, 1));
  map = new VisHeatMap({ node: { data }, placeholder, width: "800px", height: "600px", left: "0", top: "0" });
  map.update();
  map.render();
});

const nextFrame = () => vi.advanceTimersToNextFrame();
const isDrawn = () => !map.isLater("finishRefresh");
const drawn = () => expect.poll(isDrawn).toBe(true);

/** Two fingers go apart from `from` to `to` pixels, around a point that may move too, and leave unless they are to stay. */
async function pinch(from: number, to: number, { x = 300, y = 200, dx = 0, stays = false } = {}): Promise<void> {
  await finger.press(x - from / 2, y, 0);
  await finger.press(x + from / 2, y, 1);
  for (let step = 1; step <= 4; step++) {
    const half = (from + ((to - from) * step) / 4) / 2;
    const middle = x + (dx * step) / 4;
    await finger.move(middle - half, y, 0);
    await finger.move(middle + half, y, 1);
  }
  if (stays) return;
  await finger.lift(1);
  await finger.lift(0);
}

/** The point of the unzoomed map that is seen at a point of the page. */
function seenAt(x: number, y: number): [x: number, y: number] {
  const { left, top, width, height } = map.canvas.getBoundingClientRect();
  return [((x - left) / width) * 790, ((y - top) / height) * map.heatMapSize.h];
}
const near = ([x, y]: [number, number]) => [expect.closeTo(x, 0), expect.closeTo(y, 0)];

test("the map stays under the fingers at every frame, and is drawn sharp when they leave", async () => {
  vi.stubGlobal("zorvApp", { isTouchApp: () => true });
  const images = [...map.canvas.querySelectorAll("img")];
  const point = seenAt(300, 200);
  await pinch(100, 250, { dx: 40, stays: true });
  nextFrame();
  expect(map.canvas.getBoundingClientRect().width).toBeCloseTo(790 * 2.5, 0);
  expect(seenAt(340, 200)).toEqual(near(point));
  expect([...map.canvas.querySelectorAll("img")]).toEqual(images);
  await finger.lift(1);
  expect(seenAt(340, 200)).toEqual(near(point));
  await finger.lift(0);
  await drawn();
  expect([map.scaleFactor, map.canvasObject!.scale]).toEqual([2.5, 2.5]);
  expect(map.canvas.offsetWidth).toBe(790 * 2.5);
  expect(seenAt(340, 200)).toEqual(near(point));
  expect(map.canvas.querySelectorAll("[idx]").length).toBeGreaterThan(0);
});

test("the zoomed map is panned up to its edges, and a double tap shows it whole", async () => {
  await pinch(100, 200);
  await drawn();
  const before = seenAt(500, 300);
  await finger.press(500, 300);
  for (let x = 480; x >= 400; x -= 20) await finger.move(x, 280);
  nextFrame();
  expect(seenAt(400, 280)).toEqual(near(before));
  // A second finger takes over where the first has brought the map.
  await finger.press(600, 280, 1);
  await finger.move(620, 280, 1);
  nextFrame();
  expect(seenAt(400, 280)).toEqual(near(before));
  await finger.lift(1);
  await finger.lift(0);
  await drawn();
  await finger.press(700, 500);
  for (let x = 600; x >= 0; x -= 100) await finger.move(x, x / 2);
  await wait(100);
  await finger.lift();
  await expect.poll(() => map._scroller!.decelerating).toBe(false);
  const { right, bottom } = map.canvas.getBoundingClientRect();
  expect([right, bottom]).toEqual([expect.closeTo(795, 0), expect.closeTo(5 + map.heatMapSize.h, 0)]);

  for (let n = 0; n < 2; n++) await finger.tap(300, 300);
  await expect.poll(() => map.scaleFactor).toBe(1);
  // The picture is there before the map is drawn anew, as soon as it has glided back.
  const whole = () => map.canvas.getBoundingClientRect().toJSON();
  await expect.poll(whole).toMatchObject({ left: 5, top: 5, width: 790 });
  await drawn();
  expect(whole()).toMatchObject({ left: 5, top: 5, width: 790 });
});

test("a map pinched too small or too large glides back", async () => {
  await pinch(200, 100);
  expect(map.scaleFactor).toBe(1);
  await wait(200);
  const { width } = map.canvas.getBoundingClientRect();
  expect(width).toBeGreaterThan(395);
  expect(width).toBeLessThan(790);
  await wait(400);
  expect([map.scaleFactor, map.canvas.getBoundingClientRect().width]).toEqual([1, 790]);

  await pinch(50, 200);
  await drawn();
  const point = seenAt(300, 200);
  await pinch(50, 400);
  await wait(600);
  await drawn();
  expect([map.scaleFactor, map.relScaleFactor]).toEqual([10, 1]);
  expect(seenAt(300, 200)).toEqual(near(point));
});

test("what comes while the map glides back counts from where it goes", async () => {
  await pinch(50, 200);
  await drawn();
  await pinch(200, 20);
  await pinch(100, 200);
  await drawn();
  expect(map.scaleFactor).toBe(2);
  await pinch(50, 400);
  for (let n = 0; n < 2; n++) await finger.tap(300, 300);
  await wait(700);
  expect([map.scaleFactor, map.canvas.getBoundingClientRect().width]).toEqual([1, 790]);
});

test("fingers that meet leave the map in sight, and the platform may take them away", async () => {
  await pinch(0, 60);
  await wait(600);
  await drawn();
  expect(map.scaleFactor).toBe(10);
  await pinch(100, 50, { stays: true });
  await finger.cancel();
  await expect.poll(() => map.scaleFactor).toBe(5);
  await drawn();
  expect(map.canvas.getBoundingClientRect().width).toBe(7900 / 2);
});
