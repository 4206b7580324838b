/*
 * Taps through one section of the gallery with a single simulator: first an object is picked by
 * walking down folders, then another is found for a field by typing and browsing. Both ways share
 * the open helper, which relies on the page having finished the folder before. Errors of the page
 * are checked once, at the end.
 */
import { afterAll, beforeAll, expect, test } from "vitest";
import { type Simulator, startSimulator } from "./browser";
import { openSection } from "./section";

let simulator: Simulator;
beforeAll(async () => {
  simulator = await startSimulator();
});
afterAll(() => simulator.close());

test("a finger picks an object, and finds one for a field in the folders", async () => {
  const { web, press, type } = await openSection(simulator, "Objects of the server");
  // Hidden elements can fit the same selector, so the first visible one is pressed.
  const tap = (selector: string) => press(web.locator(selector).filter({ visible: true }).first());
  /** Opens one after the other; another folder opens only when the last one has been there for a moment. */
  const open = async (...names: string[]) => {
    for (const name of names) {
      const item = `.zorvquib-Editor .zorvquib-OBListItem:has-text("${name}")`;
      // Holds once no living object has a browse under way any more.
      await web.waitForFunction("Object.values(zorvquib.all).every(({ onBrowsing }) => !onBrowsing)");
      await tap(item);
    }
  };
  await tap(`.zorvquib-WebButton:has-text("Pick an object")`);
  await open("Metrics", "Countries", "Life expectancy");
  await tap(".zorvquib-qx-ObjectPicker .hot");
  await web.getByText("Picked: Life expectancy").waitFor();

  const field = `#gallery figure:has-text("Typed or browsed")`;
  await tap(`${field} > :last-child`);
  await type("reg");
  // The list gets shorter with each letter.
  const suggested = web.locator(".zorvquib-ObjectInputBox-suggest .item").filter({ visible: true });
  // Polled, because the suggestions for "r" and "re" may still be showing.
  await expect.poll(() => suggested.allTextContents()).toEqual(["Region", "Browse..."]);
  await tap(`.zorvquib-ObjectInputBox-suggest .item:has-text("Browse...")`);
  await open("Attributes", "Countries", "Country");
  await expect.poll(() => web.locator(field).textContent()).toContain("Country");
  expect(simulator.errors).toEqual([]);
});
