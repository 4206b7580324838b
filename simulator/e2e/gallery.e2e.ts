import { afterAll, beforeAll, expect, test } from "vitest";
import { type Simulator, startSimulator } from "./browser";
import { openSection } from "./section";

let simulator: Simulator;
beforeAll(async () => {
  simulator = await startSimulator();
});
afterAll(() => simulator.close());

test.each(["phone", "tablet"] as const)("every widget shows on a %s and fits it", async (device) => {
  const { web } = await openSection(simulator, "", { device });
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
