/** Cells that are edited by finger, and what the phone app and its server learn of it. */
import { afterAll, beforeAll, expect, test } from "vitest";
import { type OpenPhone, type Simulator, startSimulator } from "./browser";

let simulator: Simulator;
let phone: OpenPhone;

beforeAll(async () => {
  simulator = await startSimulator();
  phone = await simulator.openPhone({ report: "stock" }, { hasTouch: true });
});
afterAll(() => simulator.close());

async function tap(selector: string, position = 0): Promise<void> {
  const target = phone.web.locator(selector).nth(position);
  await target.waitFor();
  const { x, y, width, height } = (await target.boundingBox())!;
  await phone.page.touchscreen.tap(x + width / 2, y + height / 2);
  // Two taps in the same place would be a double tap.
  await phone.page.waitForTimeout(400);
}

const changes = async () =>
  (await phone.calls("applyTransactionDataChange")).map(([, , cells]) => JSON.parse(cells!)[0].newValue);

test("texts, numbers and boxes are edited, told at once and still there after the phone was turned", async () => {
  await tap(".dicx1", 1);
  const input = phone.web.locator(".zorvquib-AndroidDICPopup input");
  await input.fill("Tea & <lights>");
  await tap(".zorvquib-AndroidDICPopup .zorvquib-Editor-button", 1);
  expect(await changes()).toEqual(["Tea &amp; &lt;lights&gt;"]);

  await tap(".zorvquib-StepperDIC-Operator.plus", 2);
  await tap(".zorvquib-StepperDIC-Operator.plus", 2);
  // A touch elsewhere ends the counting and means nothing else.
  await tap(".Android-tristate", 3);
  expect(await changes()).toEqual([expect.any(String), "18"]);
  await tap(".Android-tristate", 3);
  expect((await changes())[2]).toBe("1");

  // What is refused or given up changes nothing.
  await tap(".dicx1", 2);
  await input.fill("");
  await tap(".zorvquib-AndroidDICPopup .zorvquib-Editor-button", 1);
  expect(await input.isVisible()).toBe(true);

  await phone.evaluate((one) => one.change({ orientation: "landscape" }));
  await expect.poll(() => phone.web.locator(".dicx1").nth(1).textContent()).toBe("Tea & <lights>");
  const values = phone.web.locator(".zorvquib-StepperDIC input");
  expect(await values.nth(2).inputValue()).toBe("18");
  expect(await phone.web.locator(".Android-tristate").nth(3).getAttribute("class")).toContain("checked");
  expect(simulator.errors).toEqual([]);
});
