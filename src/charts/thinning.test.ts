import { expect, test } from "vitest";
import { seeded } from "../core/random.fixture";
import { sizeCanvas } from "./canvas";
import { drawLineSet } from "./lines";
import { thinnedPoints } from "./thinning";

const WIDTH = 300;
const HEIGHT = 100;

/** Draws a line of its points, or of all values. */
function draw(values: Float64Array, isThinned: boolean): Uint8ClampedArray {
  const canvas = document.createElement("canvas");
  sizeCanvas(canvas, WIDTH, HEIGHT, 1);
  const context = canvas.getContext("2d")!;
  const step = (WIDTH - 1) / (values.length - 1);
  const placement = { x: 0.5, step, y: HEIGHT, low: 0, ratio: HEIGHT, density: 1 };
  const points = isThinned
    ? thinnedPoints(values, 0, values.length, placement)
    : [...values].map((value, n) => (Number.isNaN(value) ? undefined : { x: 0.5 + n * step, y: HEIGHT * (1 - value) }));
  if (isThinned) expect(points.length).toBeLessThan(Math.min(5 * WIDTH, 2 * values.length));
  Object.assign(context, { lineWidth: 2, lineJoin: "round", lineCap: "round" });
  drawLineSet({ context }, points);
  return context.getImageData(0, 0, WIDTH, HEIGHT).data;
}

/** Dots of one picture that have nothing around them in the other. */
function countStrays(picture: Uint8ClampedArray, other: Uint8ClampedArray): number {
  const inkAt = (data: Uint8ClampedArray, x: number, y: number) => data[4 * (y * WIDTH + x) + 3] ?? 0;
  const around = [-1, 0, 1];
  let strays = 0;
  for (let y = 0; y < HEIGHT; y++) {
    for (let x = 1; x < WIDTH - 1; x++) {
      if (inkAt(picture, x, y) < 200) continue;
      if (!around.some((dx) => around.some((dy) => inkAt(other, x + dx, y + dy) > 100))) strays++;
    }
  }
  return strays;
}

test.each([50, 1000, 20_000])("a line of %i values looks the same with fewer points", (count) => {
  const next = seeded(count);
  let level = 0.5;
  const values = Float64Array.from({ length: count }, (_, n) => {
    level = Math.min(Math.max(level + (next() - 0.5) * (10 / Math.sqrt(count)), 0.1), 0.8);
    // A few peaks of one value, and gaps.
    if (n % Math.ceil(count / 7) === 5) return 1;
    return next() < 5 / count ? Number.NaN : level;
  });
  const [whole, thinned] = [draw(values, false), draw(values, true)];
  expect([countStrays(whole, thinned), countStrays(thinned, whole)]).toEqual([0, 0]);
  expect(whole.some((part) => part > 0)).toBe(true);
});

test("nothing comes of nothing", () => {
  const placement = { x: 0, step: 0.1, y: 0, low: 0, ratio: 1, density: 1 };
  expect(thinnedPoints(new Float64Array(3).fill(Number.NaN), 0, 3, placement)).toEqual([]);
  expect(thinnedPoints(Float64Array.of(1, Number.NaN, 2), 0, 3, placement)).toEqual([
    { x: 0.5, y: -1 },
    undefined,
    { x: 0.5, y: -2 },
  ]);
});
