import { afterAll, beforeAll, expect, test } from "vitest";
import { type Simulator, startSimulator } from "./browser";

let simulator: Simulator;
beforeAll(async () => {
  simulator = await startSimulator();
});
afterAll(() => simulator.close());

test.each(["phone", "tablet"] as const)("every widget shows on a %s and fits it", async (device) => {
  const { web } = await simulator.openPhone({ report: "widgets", device });
  await web.locator("#gallery figure").last().waitFor();
  const faults = await web.evaluate(`[...document.querySelectorAll("#gallery figure")].flatMap((figure) => {
    const widget = figure.children[1];
    const caption = figure.firstChild.textContent;
    if (!widget?.zorvquibId || !widget.offsetHeight) return [caption + " is not there"];
    return widget.getBoundingClientRect().right > innerWidth ? [caption + " leaves the page"] : [];
  })`);
  expect([faults, simulator.errors]).toEqual([[], []]);
});

test("a tap on a touch button changes the theme", async () => {
  const { web } = await simulator.openPhone({ report: "widgets" });
  // A page that is still busy would take the tap for a held finger.
  await web.locator("#gallery figure").last().waitFor();
  await web.locator("#gallery > header .zorvquib-Button").click();
  await web.locator("body.quib-theme-dark").waitFor();
});
