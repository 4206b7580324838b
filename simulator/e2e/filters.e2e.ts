import type { Locator } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { type Simulator, startSimulator } from "./browser";

let simulator: Simulator;
beforeAll(async () => {
  simulator = await startSimulator();
});
afterAll(() => simulator.close());

test.each(["finger", "mouse"] as const)("one condition of a filter is changed by %s", async (pointer) => {
  const { web, page } = await simulator.openPhone({ report: "widgets", pointer }, { hasTouch: true });
  const press = async (target: Locator) => {
    if (pointer === "mouse") return target.click();
    await target.scrollIntoViewIfNeeded();
    const { x, y, width, height } = (await target.boundingBox())!;
    await page.touchscreen.tap(x + width / 2, y + height / 2);
  };
  const sample = web.locator("#gallery figure", { has: web.getByText("Of a dataset", { exact: true }) });
  const editor = web.locator(".zorvquib-FE");
  const choice = (name: string) => editor.locator(".walk .item:visible", { hasText: new RegExp(`^${name}$`) });
  await press(sample.getByText("Edit the filter"));
  await press(editor.getByText("Region"));
  await press(choice("South Asia"));
  await press(editor.locator(".okBtn"));

  // It comes behind the one that was pressed last.
  await press(editor.getByText("Add Condition").first());
  await press(choice("Year"));
  await press(editor.locator(".zorvquib-fm .item", { hasText: "Year" }));
  await press(choice("Between"));
  await page.keyboard.type("1980");
  await editor.locator(".zorvquib-cst input:visible").nth(1).fill("2005");
  await press(editor.locator(".okBtn"));
  await press(editor.getByText("Save"));
  await expect
    .poll(() => sample.locator(".zorvquib-Label").textContent())
    .toBe(
      "{Region} In List [America, South Asia] AND {Year}(Year) Between 1980 and 2005 AND (Life expectancy Greater than 70 OR Children per woman Greater than 3)",
    );
  expect(simulator.errors).toEqual([]);
});
