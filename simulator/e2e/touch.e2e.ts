import { afterAll, beforeAll, expect, test } from "vitest";
import { type Simulator, startSimulator } from "./browser";

let simulator: Simulator;
beforeAll(async () => {
  simulator = await startSimulator();
});
afterAll(() => simulator.close());

test.each([
  [true, "touchstart"],
  [false, "mousedown"],
])("in a browser with touch %s, widgets follow %s", async (hasTouch, start) => {
  // Not in the simulator's phone: there the mouse acts as a finger.
  const page = await simulator.open("/html/notAllowed.html", { hasTouch });
  await page.addScriptTag({ url: "/js/bundles/quib-widgets-heatmap.js" });
  expect(await page.evaluate(() => (window as any).zorvquib.dom.TOUCHSTART)).toBe(start);
});
