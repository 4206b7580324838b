/*
 * Works through the menus of a dataset as a finger does and reads the outcome from the samples'
 * text. Each step opens the menu of an attribute or metric, changes something in the editor that
 * follows and confirms it. The steps share one page and build on each other's state, so their
 * order counts.
 */
import { afterAll, beforeAll, expect, test } from "vitest";
import { type Simulator, startSimulator } from "./browser";
import { openSection } from "./section";

let simulator: Simulator;
beforeAll(async () => {
  simulator = await startSimulator();
});
afterAll(() => simulator.close());

test("a finger makes attributes out of others; what is still being typed counts", async () => {
  const { web, press, type, sample } = await openSection(simulator, "Menus of datasets");
  // Closed menus and editors may stay in the page, so hidden matches are passed over and the first
  // visible one is pressed.
  const tap = (selector: string, text?: string) => press(web.locator(`${selector}:visible`, { hasText: text }).first());
  const dates = sample("An attribute with dates");
  const open = async (entry: string) => {
    await tap("#gallery .zorvquib-Button", "Order Date");
    await tap(".zorvquib-ui-Menu-item", entry);
  };

  await open("Data type");
  await tap(".ConfDataTypePullDown > .zorvquib-ui-Pulldown-text");
  await tap(".zorvquib-PopupList .item", "Date");
  await tap(".advancedLabel");
  await tap(".ConfDataTypePullDown > .zorvquib-ui-Pulldown-text", "Default");
  await type("YYYY");
  await tap(".me-buttons .hot");
  // The sample shows its quotes escaped, and String.raw keeps the backslashes that have to be
  // found.
  await expect.poll(() => dates.textContent()).toContain(String.raw`ToDateTime<Pattern=\"YYYY\">([Order Date]@ID)`);

  await open("Times");
  await tap(".zorvquib-ui-CheckList .item", "Quarter of Year");
  await tap(".me-buttons .hot");
  await expect.poll(() => dates.textContent()).toContain("Order Date (Quarter of Year)");

  await tap("#gallery .zorvquib-Button", "Revenue");
  await tap(".zorvquib-ui-Menu-item", "Number format");
  // Until the field loses the focus, nothing has changed, and OK is disabled.
  await tap(".nf-CurrencySymbol input");
  await type("CHF");
  // The press on OK comes straight from the field, with the symbol just typed.
  await tap(".me-buttons .hot");
  await expect.poll(() => sample("A metric").textContent()).toContain("CHF");
  expect(simulator.errors).toEqual([]);
});
