/*
 * Edits filters in the sample section the way people do and checks the text that the sample then
 * shows for its filter. The tests share one simulator, but each opens the section anew, so none
 * depends on what another has saved. Changes are made in the editor and reach the sample's label
 * with "Save", which is why the label is polled afterwards. The last test saves nothing and only
 * measures where the button for confirming lies.
 */
import { afterAll, beforeAll, expect, test } from "vitest";
import { type Simulator, startSimulator } from "./browser";
import { openSection } from "./section";

let simulator: Simulator;
beforeAll(async () => {
  simulator = await startSimulator();
});
afterAll(() => simulator.close());

test.each(["finger", "mouse"] as const)("one condition of a filter is changed by %s", async (pointer) => {
  const { web, press, type, sample } = await openSection(simulator, "Filters", { pointer });
  const filter = sample("Of a dataset");
  const editor = web.locator(".zorvquib-FE");
  // The name must be the whole text, so "Year" doesn't also find a longer entry containing it. The
  // locator searches anew at each use and so serves every list that opens.
  const choice = (name: string) => editor.locator(".walk .item:visible", { hasText: new RegExp(`^${name}$`) });
  await press(filter.getByText("Edit the filter"));
  await press(editor.getByText("Region"));
  await press(choice("South Asia"));
  await press(editor.locator(".okBtn"));

  // It comes behind the one that was pressed last.
  await press(editor.getByText("Add Condition").first());
  await press(choice("Year"));
  await press(editor.locator(".zorvquib-fm .item", { hasText: "Year" }));
  await press(choice("Between"));
  await type("1980");
  // The first bound was typed where the focus stood; the second input is filled directly.
  await editor.locator(".zorvquib-cst input:visible").nth(1).fill("2005");
  await press(editor.locator(".okBtn"));
  await press(editor.getByText("Save"));
  await expect
    .poll(() => filter.locator(".zorvquib-Label").textContent())
    .toBe(
      "{Region} In List [America, South Asia] AND {Year}(Year) Between 1980 and 2005 AND (Life expectancy Greater than 70 OR Children per woman Greater than 3)",
    );
  expect(simulator.errors).toEqual([]);
});

test("a set is made of one condition, and another one gets a name", async () => {
  const { page, web, press, type, sample } = await openSection(simulator, "Filters");
  const filter = sample("Of a grid");
  const tap = (selector: string, hasText = "", across?: number) =>
    press(web.locator(selector, { hasText }).first(), across);
  await press(filter.getByText("Edit the filter"));

  // Beside its text, a tap only selects a condition.
  await tap(".zorvquib-FE .zorvquib-cond-contents", "America", 0.7);
  await tap(".chosen > .zorvquib-cond-contents > .zorvquib-create-set-text");
  await tap(".CreateSet-Editor .item", "Country");
  await tap(".CreateSet-Editor .zorvquib-Button", "OK");

  // The menu only chooses the kind of condition; the button pressed after it adds one.
  await tap(".zorvquib-FE-addCondition .menuButton");
  await tap(".item:visible", "Add Dynamic Condition");
  await tap(".zorvquib-FE-addCondition .zorvquib-Button");
  await tap(".zorvquib-dynamic-text");
  await tap(".zorvquib-rename-text");
  await type("Chosen year");
  await page.keyboard.press("Enter");
  // Indenting moves the condition into the bracket with Life expectancy, which is why the text
  // expected below has "AND Chosen year" before a closing bracket.
  await tap(".zorvquib-dynamic .zorvquib-indent");
  await tap(".zorvquib-FE .zorvquib-WebButton", "Save");

  const told = () => filter.locator(".zorvquib-Label").last().textContent();
  // Once this part has arrived the label is up to date, so the next check reads it without
  // polling.
  await expect.poll(told).toContain("({Country} Where {Region} In List [America]) AND ((Life expectancy");
  expect(await told()).toContain("AND Chosen year)");
  expect(simulator.errors).toEqual([]);
});

test.each(["portrait", "landscape"] as const)(
  "a condition can be confirmed without scrolling in %s",
  async (orientation) => {
    const { web, press, sample } = await openSection(simulator, "Filters", { orientation });
    await press(sample("Of a grid").getByText("Edit the filter"));
    await press(web.locator(".zorvquib-FE").getByText("Life expectancy").first());
    const ok = web.locator(".zorvquib-FE .okBtn");
    await ok.waitFor();
    // The lower edge must lie within the window: with a height of 600, a button ending at 610
    // fails.
    expect(await ok.evaluate((node) => node.getBoundingClientRect().bottom <= window.innerHeight)).toBe(true);
  },
);
