import { afterAll, beforeAll, expect, test } from "vitest";
import { type Simulator, startSimulator } from "./browser";

let simulator: Simulator;
beforeAll(async () => {
  simulator = await startSimulator();
});
afterAll(() => simulator.close());

test("a finger makes attributes out of others; what is still being typed counts", async () => {
  const { web, page } = await simulator.openPhone({ report: "widgets" }, { hasTouch: true });
  const tap = async (selector: string, text?: string) => {
    const target = web.locator(`${selector}:visible`, { hasText: text }).first();
    await target.scrollIntoViewIfNeeded();
    const { x, y, width, height } = (await target.boundingBox())!;
    await page.touchscreen.tap(x + width / 2, y + height / 2);
    // What the browser sends after a tap comes late.
    await page.waitForTimeout(100);
  };
  const sample = web.locator("#gallery figure", { hasText: "An attribute with datesOrder Date" });
  const open = async (entry: string) => {
    await tap("#gallery .zorvquib-Button", "Order Date");
    await tap(".zorvquib-ui-Menu-item", entry);
  };

  await open("Data type");
  await tap(".ConfDataTypePullDown > .zorvquib-ui-Pulldown-text");
  await tap(".zorvquib-PopupList .item", "Date");
  await tap(".advancedLabel");
  await tap(".ConfDataTypePullDown > .zorvquib-ui-Pulldown-text", "Default");
  await page.keyboard.type("YYYY");
  await tap(".me-buttons .hot");
  expect(await sample.textContent()).toContain(String.raw`ToDateTime<Pattern=\"YYYY\">([Order Date]@ID)`);

  await open("Times");
  await tap(".zorvquib-ui-CheckList .item", "Quarter of Year");
  await tap(".me-buttons .hot");
  expect(await sample.textContent()).toContain("Order Date (Quarter of Year)");
  expect(simulator.errors).toEqual([]);
});
