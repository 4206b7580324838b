import { afterAll, beforeAll, expect, test } from "vitest";
import { type Simulator, startSimulator } from "./browser";

let simulator: Simulator;
beforeAll(async () => {
  simulator = await startSimulator();
});
afterAll(() => simulator.close());

test.each([true, false])(
  "popups open by a tap and close by the next one outside; touch screen: %s",
  async (hasTouch) => {
    const { web, page } = await simulator.openPhone({ report: "widgets" }, { hasTouch });
    const press = async (target: ReturnType<typeof web.locator>) => {
      await target.scrollIntoViewIfNeeded();
      const { x, y, height } = (await target.boundingBox())!;
      const at = [x + 5, y + height / 2] as const;
      await (hasTouch ? page.touchscreen.tap(...at) : page.mouse.click(...at));
    };
    const title = web.locator("#gallery h2", { hasText: "Popups" });
    for (const caption of ["Below its opener", "Beside its opener", "With a title"]) {
      const opener = web.locator("#gallery figure", { hasText: caption }).locator(".zorvquib-Button");
      const popup = web.locator(".zorvquib-ui-PopupWidget:visible, .zorvquib-Popup:visible");
      await press(opener);
      await popup.waitFor();
      // What the browser sends after a tap comes late.
      await page.waitForTimeout(100);
      await press(popup);
      await page.waitForTimeout(100);
      expect(await popup.count()).toBe(1);
      await press(title);
      await popup.waitFor({ state: "detached" });
    }
    for (const [caption, text] of Object.entries({ Plain: "Revenue less returns & discounts", Rich: "West: 1,204" })) {
      await press(
        web.locator("#gallery figure", { hasText: caption }).locator(".zorvquib-Button", { hasText: "Show" }),
      );
      await web.locator(".zorvquib-Tooltip:visible", { hasText: text }).waitFor();
    }
    expect(simulator.errors).toEqual([]);
  },
);
