import { afterAll, beforeAll, expect, test } from "vitest";
import { type Simulator, startSimulator } from "./browser";

let simulator: Simulator;
let phone: Awaited<ReturnType<Simulator["openPhone"]>>;
beforeAll(async () => {
  simulator = await startSimulator();
  phone = await simulator.openPhone({ report: "widgets" });
  await phone.web.locator("#gallery figure").last().waitFor();
});
afterAll(() => simulator.close());

test("a formula is written with suggestions, checked by the server and mended", async () => {
  const { web, page } = phone;
  const sample = web.locator("figure", { hasText: "A metric" }).filter({ has: web.locator(".zorvquib-MEBox") });
  const line = sample.locator(".zorvquib-TokenInputBox-edit");
  const status = sample.locator(".zorvquib-MEBox-status");
  const validate = () => status.locator(".zorvquib-Button").click();
  await line.click();
  await page.keyboard.press("Control+A");
  await page.keyboard.type("av");
  await web.locator(".zorvquib-suggest-list .item", { hasText: "Avg" }).click();
  await expect.poll(() => line.textContent()).toBe("Avg()");
  await page.keyboard.type("Population");
  await page.keyboard.press("End");
  await page.keyboard.type(" *");
  await validate();
  // A metric and a fact have that name.
  const dialog = web.locator(".zorvquib-ME-ambiguityDialog");
  await dialog.locator(".item").last().click();
  await dialog.locator(".hot").click();
  await status.getByText("The formula ends too early.").waitFor();
  await line.click();
  await page.keyboard.press("End");
  await page.keyboard.type("2");
  await validate();
  await sample.getByText("Understood: Avg ( Population ) * 2").waitFor();
  await status.getByText("Valid Metric Formula.").waitFor();
  expect(simulator.errors).toEqual([]);
});

test("the forms of a derived attribute are saved when all are right", async () => {
  const { web, page } = phone;
  const sample = web.locator("figure", { hasText: "A derived attribute with two forms" });
  const line = sample.locator(".zorvquib-TokenInputBox-edit");
  const save = () => sample.getByText("Save all forms").click();
  await save();
  await sample.getByText('")" is missing.').waitFor();
  expect(await sample.locator(".zorvquib-AEB-Tab.selected").textContent()).toBe("DESC");
  await line.click();
  await page.keyboard.press("End");
  await page.keyboard.type(")");
  await save();
  await sample.getByText("ID: Country@ID; DESC: Max ( Year )").waitFor();
  expect(simulator.errors).toEqual([]);
});
