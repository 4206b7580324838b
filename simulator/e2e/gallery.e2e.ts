/*
 * Opens the gallery of widgets in a simulator that the tests share, and checks what a user would
 * meet there: widgets in their places, sections, the theme and scrolling. The simulator starts
 * once before the tests and closes after them. Each test opens the section it needs through
 * openSection and acts through the helpers that this answers, partly in the web view and partly on
 * the page around it.
 */
import { afterAll, beforeAll, expect, test } from "vitest";
import { type Simulator, startSimulator } from "./browser";
import { placeOf } from "./fingers";
import { openSection } from "./section";

let simulator: Simulator;
beforeAll(async () => {
  simulator = await startSimulator();
});
afterAll(() => simulator.close());

test.each(["phone", "tablet"] as const)("every widget shows on a %s and fits it", async (device) => {
  const { web } = await openSection(simulator, "", { device });
  // The widget must be the second child of its figure, and one without height counts as missing. A
  // good figure adds an empty list, so only faults remain, each with its caption.
  const faults = await web.evaluate(`[...document.querySelectorAll("#gallery figure")].flatMap((figure) => {
    const widget = figure.children[1];
    const caption = figure.firstChild.textContent;
    if (!widget?.zorvquibId || !widget.offsetHeight) return [caption + " is not there"];
    return widget.getBoundingClientRect().right > innerWidth ? [caption + " leaves the page"] : [];
  })`);
  expect([faults, simulator.errors]).toEqual([[], []]);
});

test("a section has its address; a tap on a touch button changes the theme", async () => {
  const { page, web, press } = await openSection(simulator, "Labels");
  const titles = () => web.locator("#gallery h2").allTextContents();
  expect(await titles()).toEqual(["Labels"]);
  await web.getByLabel("Section").selectOption("Menus");
  await expect.poll(titles).toEqual(["Menus"]);
  expect(new URL(page.url()).searchParams.get("section")).toBe("Menus");
  await press(web.locator("#gallery > header .zorvquib-Button"));
  await web.locator("body.quib-theme-dark").waitFor();
});

test.each(["finger", "mouse", "wheel"])("it scrolls by %s, but not from a widget that takes swipes", async (by) => {
  const { page, web, fingers, sample } = await openSection(simulator, "", {}, by === "finger");
  const { mouse } = page;
  // Places from placeOf count from the corner of the web view, as the fingers take them. The mouse
  // moves over the whole page, so it needs this corner added.
  const { x, y } = (await page.locator("#webView").boundingBox())!;
  const top = () => web.evaluate("Math.round(document.querySelector('#gallery main').scrollTop)") as Promise<number>;
  /** Answers how far the page has gone. */
  const swipe = async (caption: string) => {
    const [left, from] = await placeOf(sample(caption), 0.5);
    const before = await top();
    if (by === "finger") await fingers.swipe([left, from], [left, from - 100]);
    else {
      await mouse.move(x + left, y + from);
      if (by === "wheel") await mouse.wheel(0, 100);
      else {
        await mouse.down();
        await mouse.move(x + left, y + from - 100, { steps: 5 });
        await mouse.up();
      }
    }
    // A swipe that should move nothing gives no condition to wait for, so the time is fixed.
    await page.waitForTimeout(300);
    return (await top()) - before;
  };
  // It is a button, which the end of a swipe doesn't press.
  expect(await swipe("To pick one")).toBeGreaterThan(50);
  expect(await web.locator(".zorvquib-Editor").count()).toBe(0);
  expect(await swipe("For review")).toBe(0);
  expect(simulator.errors).toEqual([]);
});
