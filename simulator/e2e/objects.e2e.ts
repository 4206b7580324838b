import { afterAll, beforeAll, expect, test } from "vitest";
import { type Simulator, startSimulator } from "./browser";
import { useFingers } from "./fingers";

let simulator: Simulator;
beforeAll(async () => {
  simulator = await startSimulator();
});
afterAll(() => simulator.close());

test("a finger picks an object, and finds one for a field in the folders", async () => {
  const phone = await simulator.openPhone({ report: "widgets" }, { hasTouch: true });
  const { web } = phone;
  const fingers = await useFingers(phone);
  const tap = async (selector: string) => {
    const found = web.locator(selector).filter({ visible: true }).first();
    const { x, y, width, height } = await found.evaluate((node) => {
      node.scrollIntoView({ block: "nearest" });
      return node.getBoundingClientRect().toJSON();
    });
    await fingers.tap(x + width / 2, y + height / 2);
  };
  /** Opens one after the other; another folder opens only when the last one has been there for a moment. */
  const open = async (...names: string[]) => {
    for (const name of names) {
      const item = `.zorvquib-Editor .zorvquib-OBListItem:has-text("${name}")`;
      await web.locator(item).filter({ visible: true }).first().waitFor();
      await phone.page.waitForTimeout(500);
      await tap(item);
    }
  };
  await web.locator("#gallery figure").last().waitFor();
  await tap(`.zorvquib-WebButton:has-text("Pick an object")`);
  await open("Metrics", "Countries", "Life expectancy");
  await tap(".zorvquib-qx-ObjectPicker .hot");
  await web.getByText("Picked: Life expectancy").waitFor();

  const field = `#gallery figure:has-text("Typed or browsed")`;
  await tap(`${field} > :last-child`);
  await phone.page.keyboard.type("reg");
  // The list gets shorter with each letter.
  const suggested = web.locator(".zorvquib-ObjectInputBox-suggest .item").filter({ visible: true });
  await expect.poll(() => suggested.allTextContents()).toEqual(["Region", "Browse..."]);
  await tap(`.zorvquib-ObjectInputBox-suggest .item:has-text("Browse...")`);
  await open("Attributes", "Countries", "Country");
  await expect.poll(() => web.locator(field).textContent()).toContain("Country");
  expect(simulator.errors).toEqual([]);
});
