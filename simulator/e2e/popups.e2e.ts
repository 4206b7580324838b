/*
 * Opens the samples of two gallery sections, each once with a touch screen and once without, and
 * checks that popups and tooltips answer a tap in both cases. Every run opens its section anew in
 * the one shared simulator and ends by checking for page errors.
 */
import { afterAll, beforeAll, expect, test } from "vitest";
import { type Simulator, startSimulator } from "./browser";
import { openSection } from "./section";

let simulator: Simulator;
beforeAll(async () => {
  simulator = await startSimulator();
});
afterAll(() => simulator.close());

test.each([true, false])(
  "popups open by a tap and close by the next one outside; touch screen: %s",
  async (hasTouch) => {
    const { web, press, sample } = await openSection(simulator, "Popups", {}, hasTouch);
    for (const caption of ["Below its opener, or where there is room", "Beside its opener", "With a title"]) {
      const popup = web.locator(".zorvquib-ui-PopupWidget:visible, .zorvquib-Popup:visible");
      await press(sample(caption));
      await popup.waitFor();
      // It stays for the second tap.
      for (const across of [0.2, 0.8]) await press(popup, across);
      // The heading lies outside the popup, so this press is the one that closes it.
      await press(web.locator("#gallery h2"));
      // The selector asks for visible popups, so one that is merely hidden counts as gone too.
      await popup.waitFor({ state: "detached" });
    }
    expect(simulator.errors).toEqual([]);
  },
);

test.each([true, false])("tooltips open by a tap; touch screen: %s", async (hasTouch) => {
  const { web, press, sample } = await openSection(simulator, "Tooltips", {}, hasTouch);
  for (const [caption, text] of Object.entries({ Plain: "Revenue less returns & discounts", Rich: "West: 1,204" })) {
    await press(sample(caption));
    await web.locator(".zorvquib-Tooltip:visible", { hasText: text }).waitFor();
  }
  expect(simulator.errors).toEqual([]);
});
