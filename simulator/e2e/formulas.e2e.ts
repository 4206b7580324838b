/*
 * Writes formulas in two editors and follows them from a reported mistake to an accepted result.
 * Both tests use the one phone opened at the start, each keeping to its own figure on the same
 * page. Keys go to whatever has the focus, so a press on the line has to come before typing.
 */
import { afterAll, beforeAll, expect, test } from "vitest";
import { type Simulator, startSimulator } from "./browser";
import { type OpenSection, openSection } from "./section";

let simulator: Simulator;
let phone: OpenSection;
beforeAll(async () => {
  simulator = await startSimulator();
  phone = await openSection(simulator, "Formulas", {}, false);
});
afterAll(() => simulator.close());

test("a formula is written with suggestions, checked by the server and mended", async () => {
  const { web, page } = phone;
  // The text alone could fit other figures, since it matches any part and ignores case; the box
  // inside settles which one is meant.
  const sample = web.locator("figure", { hasText: "A metric" }).filter({ has: web.locator(".zorvquib-MEBox") });
  const line = sample.locator(".zorvquib-TokenInputBox-edit");
  const status = sample.locator(".zorvquib-MEBox-status");
  const validate = () => phone.press(status.locator(".zorvquib-Button"));
  await phone.press(line);
  await page.keyboard.press("Control+A");
  await page.keyboard.type("av");
  await phone.press(web.locator(".zorvquib-suggest-list .item", { hasText: "Avg" }));
  // Typing must wait for the suggestion to be inserted. The caret then stands between the
  // brackets, so the name lands inside them.
  await expect.poll(() => line.textContent()).toBe("Avg()");
  await page.keyboard.type("Population");
  // Leaves the brackets, so that the operator follows them. The formula is left without its second
  // operand to make the check fail.
  await page.keyboard.press("End");
  await page.keyboard.type(" *");
  await validate();
  // A metric and a fact have that name.
  const dialog = web.locator(".zorvquib-ME-ambiguityDialog");
  await phone.press(dialog.locator(".item").last());
  await phone.press(dialog.locator(".hot"));
  await status.getByText("The formula ends too early.").waitFor();
  await phone.press(line);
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
  const save = () => phone.press(sample.getByText("Save all forms"));
  // Saving comes first, with nothing changed, because one form lacks its closing bracket. The
  // failure leaves that form's tab, DESC, selected, so the line edited next is the broken one.
  await save();
  await sample.getByText('")" is missing.').waitFor();
  expect(await sample.locator(".zorvquib-AEB-Tab.selected").textContent()).toBe("DESC");
  await phone.press(line);
  await page.keyboard.press("End");
  await page.keyboard.type(")");
  await save();
  // Both forms appear in the result, so the mended one was saved together with the one that was
  // right already.
  await sample.getByText("ID: Country@ID; DESC: Max ( Year )").waitFor();
  expect(simulator.errors).toEqual([]);
});
