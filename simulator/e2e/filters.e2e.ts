import type { Locator, Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { type Simulator, startSimulator } from "./browser";

let simulator: Simulator;
beforeAll(async () => {
  simulator = await startSimulator();
});
afterAll(() => simulator.close());

/** Taps in the middle, or at a share of the width. */
async function tap(page: Page, target: Locator, across = 0.5): Promise<void> {
  await target.scrollIntoViewIfNeeded();
  const { x, y, width, height } = (await target.boundingBox())!;
  await page.touchscreen.tap(x + width * across, y + height / 2);
}

test.each(["finger", "mouse"] as const)("one condition of a filter is changed by %s", async (pointer) => {
  const { web, page } = await simulator.openPhone({ report: "widgets", pointer }, { hasTouch: true });
  const press = (target: Locator) => (pointer === "mouse" ? target.click() : tap(page, target));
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

test("a set is made of one condition, and another one gets a name", async () => {
  const { page, web } = await simulator.openPhone({ report: "widgets" }, { hasTouch: true });
  const sample = web.locator("#gallery figure", { has: web.getByText("Of a grid", { exact: true }) });
  const press = async (selector: string, hasText = "", across?: number) => {
    await tap(page, web.locator(selector, { hasText }).first(), across);
    // What the browser sends after a tap comes late.
    await page.waitForTimeout(350);
  };
  await tap(page, sample.getByText("Edit the filter"));

  // Beside its text, a tap only selects a condition.
  await press(".zorvquib-FE .zorvquib-cond-contents", "America", 0.7);
  await press(".chosen > .zorvquib-cond-contents > .zorvquib-create-set-text");
  await press(".CreateSet-Editor .item", "Country");
  await press(".CreateSet-Editor .zorvquib-Button", "OK");

  await press(".zorvquib-FE-addCondition .menuButton");
  await press(".item:visible", "Add Dynamic Condition");
  await press(".zorvquib-FE-addCondition .zorvquib-Button");
  await press(".zorvquib-dynamic-text");
  await press(".zorvquib-rename-text");
  await page.keyboard.type("Chosen year");
  await page.keyboard.press("Enter");
  await press(".zorvquib-dynamic .zorvquib-indent");
  await press(".zorvquib-FE .zorvquib-WebButton", "Save");

  const told = await sample.locator(".zorvquib-Label").last().textContent();
  expect(told).toContain("({Country} Where {Region} In List [America]) AND ((Life expectancy");
  expect(told).toContain("AND Chosen year)");
  expect(simulator.errors).toEqual([]);
});

test.each(["portrait", "landscape"] as const)(
  "a condition can be confirmed without scrolling in %s",
  async (orientation) => {
    const { page, web } = await simulator.openPhone({ report: "widgets", orientation }, { hasTouch: true });
    const sample = web.locator("#gallery figure", { has: web.getByText("Of a grid", { exact: true }) });
    await tap(page, sample.getByText("Edit the filter"));
    await tap(page, web.locator(".zorvquib-FE").getByText("Life expectancy").first());
    const ok = web.locator(".zorvquib-FE .okBtn");
    await ok.waitFor();
    expect(await ok.evaluate((node) => node.getBoundingClientRect().bottom <= window.innerHeight)).toBe(true);
  },
);
