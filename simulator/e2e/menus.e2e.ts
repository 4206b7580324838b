import type { Locator } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { type Simulator, startSimulator } from "./browser";

let simulator: Simulator;
beforeAll(async () => {
  simulator = await startSimulator();
});
afterAll(() => simulator.close());

async function openGallery(isFinger: boolean) {
  const { web, page } = await simulator.openPhone(
    { report: "widgets", pointer: isFinger ? "finger" : "mouse" },
    { hasTouch: true },
  );
  const pressAt = async (x: number, y: number) => {
    await (isFinger ? page.touchscreen.tap(x, y) : page.mouse.click(x, y, { delay: 50 }));
    // What the browser sends after a tap comes late.
    await page.waitForTimeout(100);
  };
  const press = async (target: Locator) => {
    await target.scrollIntoViewIfNeeded();
    const { x, y, width, height } = (await target.boundingBox())!;
    await pressAt(x + width / 2, y + height / 2);
  };
  const sample = (caption: string) => web.locator("#gallery figure", { hasText: caption });
  return { web, page, press, pressAt, sample };
}

test.each([true, false])("menus and their popups are used; by finger: %s", async (isFinger) => {
  const { web, page, press, pressAt, sample } = await openGallery(isFinger);
  const entry = (text: string) => web.locator(".zorvquib-ui-Menu-item", { hasText: text });
  const open = web.locator(".zorvquib-ui-Menu, .zorvquib-ui-MenuPopup, .zorvquib-PopupList:visible");
  const everyKind = sample("Every kind of entry").locator(".zorvquib-Button");

  for (const [way, answer] of [
    [["Sort"], "Sorted"],
    [["Not now", "Regions", "South"], "South"],
    [["Filter"], "Filtered"],
  ] as const) {
    await press(everyKind);
    for (const text of way) await press(entry(text).first());
    await open.first().waitFor({ state: "detached" });
    expect(await everyKind.textContent()).toBe(answer);
  }

  await press(everyKind);
  await press(entry("Filter").locator(".arw"));
  expect(await open.count()).toBe(2);
  await press(entry("Calculate"));
  await press(entry("Average"));
  await press(web.locator(".me-buttons .hot"));
  expect([await open.count(), await everyKind.textContent()]).toEqual([0, "Average"]);

  const long = sample("Longer than the page").locator(".zorvquib-Button");
  await press(long);
  if (isFinger) {
    const { x, y, height } = (await open.boundingBox())!;
    const devtools = await page.context().newCDPSession(page);
    const distance = -height / 2;
    await devtools.send("Input.synthesizeScrollGesture", { x: x + 30, y: y + height - 40, yDistance: distance });
    expect(
      await open
        .locator("> div")
        .first()
        .evaluate((node) => node.scrollTop),
    ).toBeGreaterThan(height / 4);
  }
  await press(entry("Entry 20"));
  expect([await open.count(), await long.textContent()]).toEqual([0, "Entry 20"]);

  const around = sample("Inside its opener").locator(".zorvquib-Button");
  await press(around);
  await press(open);
  expect([await open.count(), await around.getAttribute("title")]).toEqual([1, "Opened 1 times"]);

  const list = sample("A list in a popup").locator(".zorvquib-Button");
  for (const name of ["Northeast", "Web"]) {
    await press(list);
    await press(open.locator(".item", { hasText: name }));
    expect([await open.count(), await list.textContent()]).toEqual([0, name]);
  }
  await press(everyKind);
  const view = (await page.locator("#webView").boundingBox())!;
  await pressAt(view.x + view.width - 10, view.y + view.height / 2);
  expect([await open.count(), simulator.errors]).toEqual([0, []]);
});

test.each([true, false])("tabs are selected, scrolled and deleted; by finger: %s", async (isFinger) => {
  const { web, page, press, sample } = await openGallery(isFinger);
  const strip = sample("More than fit");
  const tabs = strip.locator(".zorvquib-QXTab");
  const tab = (text: string) => strip.locator(".zorvquib-QXTab", { hasText: text });
  const selected = () => strip.locator(".selected").textContent();
  await press(strip.locator(".zorvquib-QXTabStrip-rightBtn"));
  const firstLeft = () => tabs.first().evaluate((node) => node.getBoundingClientRect().left);
  await expect.poll(firstLeft).toBeLessThan(0);
  await press(tab("Page 2").locator(".zorvquib-Label, .zorvquib-EditableLabel"));
  expect(await selected()).toBe("Page 2");
  await press(tab("Page 2").locator(".zorvquib-QXTab-menu"));
  await press(web.locator(".zorvquib-ui-Menu-item", { hasText: "Delete" }));
  await expect.poll(() => tabs.count()).toBe(8);
  await press(strip.locator(".zorvquib-QXTabStrip-addBtn-Img"));
  expect([await tabs.count(), await selected()]).toEqual([9, "Page 10"]);
  if (!isFinger) {
    const [first, second] = await Promise.all(
      [0, 1].map((n) => sample("Few tabs").locator(".zorvquib-QXTab").nth(n).boundingBox()),
    );
    await page.mouse.move(second!.x + 20, second!.y + 20);
    await page.mouse.down();
    await page.mouse.move(first!.x + 20, first!.y + 20, { steps: 8 });
    await page.mouse.up();
    expect(await sample("Few tabs").locator(".zorvquib-QXTab").allTextContents()).toEqual(["Page 2", "Page 1"]);
  }
  expect(simulator.errors).toEqual([]);
});
