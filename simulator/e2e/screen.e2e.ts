/** The app on the screen of a phone, which has several dots to a pixel and lays pages out by their viewport. */
import type { Locator } from "playwright-core";
import { expect, it } from "vitest";
import type { Simulator } from "./browser";
import { simulator } from "./onePhone";

/** The app in a window of its own, in which the browser is the web view. */
async function openOnScreen(dots: number): ReturnType<Simulator["open"]> {
  const page = await simulator.open(`/?report=app&dpi=${160 * dots}`, {
    isMobile: true,
    hasTouch: true,
    deviceScaleFactor: dots,
    viewport: { width: 360, height: 616 },
  });
  await page.context().addInitScript("if (opener) window.phone = opener.phone");
  const [web] = await Promise.all([page.waitForEvent("popup"), page.evaluate("void open('/html/loader.html?phone')")]);
  return web;
}

it("is laid out in the dots of the screen and looks the same on each", async () => {
  const places = [];
  for (const dots of [1, 3]) {
    const web = await openOnScreen(dots);
    const placeOf = async (shown: Locator) => {
      await shown.waitFor();
      const { x, y, height } = (await shown.boundingBox())!;
      return [x, y, height].map((size) => Math.round(size / dots));
    };
    const folder = web.getByText("Sample reports");
    places.push([await placeOf(folder)]);
    expect(await web.evaluate("innerWidth")).toBe(360 * dots);
    await folder.tap();
    for (const name of ["The world", "Two countries"]) await web.getByText(name, { exact: true }).tap();
    // A picture has a size of its own.
    places.at(-1)!.push(await placeOf(web.locator(".zorvquib-DocButton img.normal").first()));
    await web.context().close();
  }
  expect(places[1]).toEqual(places[0]);
});
