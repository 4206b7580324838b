/*
 * Goes through menus, popups and tab strips twice, once by finger and once by mouse. The press
 * helper hides most of the difference; the tests branch on the pointer only where the two gestures
 * differ, as in scrolling and dragging. Whether a menu is open is read from the page's elements,
 * and what was chosen from the text of its opener. The simulator is shared by both tests and
 * closed after them.
 */
import { afterAll, beforeAll, expect, test } from "vitest";
import { type Simulator, startSimulator } from "./browser";
import { openSection } from "./section";

let simulator: Simulator;
beforeAll(async () => {
  simulator = await startSimulator();
});
afterAll(() => simulator.close());

test.each(["finger", "mouse"] as const)("menus and their popups are used by %s", async (pointer) => {
  const { web, fingers, press, sample } = await openSection(simulator, "Menus", { pointer });
  const entry = (text: string) => web.locator(".zorvquib-ui-Menu-item", { hasText: text });
  // Matches whatever is open, submenus included, so its count tells how many lie over the page.
  // The visibility condition belongs to the popup list alone.
  const open = web.locator(".zorvquib-ui-Menu, .zorvquib-ui-MenuPopup, .zorvquib-PopupList:visible");
  const everyKind = sample("Every kind of entry");

  // Each way is pressed from the top, and the opener must then show the answer. "Not now" leaves
  // the menu open, or "Regions" couldn't be pressed after it.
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
  // The arrow opens a second popup beside the menu, whereas a press on the entry itself chooses
  // "Filtered", as above.
  await press(entry("Filter").locator(".arw"));
  await expect.poll(() => open.count()).toBe(2);
  await press(entry("Calculate"));
  await press(entry("Average"));
  // The entries pressed before leave the popup open; this button confirms "Average" and closes
  // both.
  await press(web.locator(".me-buttons .hot"));
  await expect.poll(() => open.count()).toBe(0);
  expect(await everyKind.textContent()).toBe("Average");

  const long = sample("Longer than the page");
  await press(long);
  if (pointer === "finger") {
    const { x, y, height } = await open.evaluate((node) => node.getBoundingClientRect().toJSON());
    // The swipe covers half the menu's height. In a menu 600 pixels high that is 300, and the list
    // must scroll by more than 150.
    await fingers.swipe([x + 30, y + height - 40], [x + 30, y + height / 2 - 40]);
    const list = open.locator("> div").first();
    await expect.poll(() => list.evaluate((node) => node.scrollTop)).toBeGreaterThan(height / 4);
  }
  await press(entry("Entry 20"));
  await expect.poll(() => open.count()).toBe(0);
  expect(await long.textContent()).toBe("Entry 20");

  const around = sample("Inside its opener");
  await press(around);
  await press(open);
  // The popup lies within its opener, so a press on it could also count for the opener. The title
  // shows that it was opened just once.
  expect([await open.count(), await around.getAttribute("title")]).toEqual([1, "Opened 1 times"]);

  const list = sample("A list in a popup");
  // The second round shows that the list opens again after a choice and replaces the text.
  for (const name of ["Northeast", "Web"]) {
    await press(list);
    await press(open.locator(".item", { hasText: name }));
    await expect.poll(() => open.count()).toBe(0);
    expect(await list.textContent()).toBe(name);
  }
  await press(everyKind);
  await open.waitFor();
  await press(web.locator("#gallery > main"), 0.97);
  await expect.poll(() => open.count()).toBe(0);
  expect(simulator.errors).toEqual([]);
});

test.each(["finger", "mouse"] as const)("tabs are selected, scrolled and deleted by %s", async (pointer) => {
  const { web, page, press, sample } = await openSection(simulator, "Tab strips", { pointer });
  const strip = sample("More than fit");
  const tabs = strip.locator(".zorvquib-QXTab");
  const tab = (text: string) => strip.locator(".zorvquib-QXTab", { hasText: text });
  const selected = () => strip.locator(".selected").textContent();
  const right = strip.locator(".zorvquib-QXTabStrip-rightBtn");
  const firstLeft = () => tabs.first().evaluate((node) => node.getBoundingClientRect().left);
  if (pointer === "finger") await press(right);
  else {
    // A press that is over at once doesn't scroll.
    await right.hover();
    await page.mouse.down();
  }
  // The first tab has left the page on the left side, so the strip did scroll.
  await expect.poll(firstLeft).toBeLessThan(0);
  // The button is held until the scrolling shows, and then released so that it doesn't disturb the
  // next press.
  if (pointer === "mouse") await page.mouse.up();
  await press(tab("Page 2").locator(".zorvquib-Label, .zorvquib-EditableLabel"));
  await expect.poll(selected).toBe("Page 2");
  await press(tab("Page 2").locator(".zorvquib-QXTab-menu"));
  await press(web.locator(".zorvquib-ui-Menu-item", { hasText: "Delete" }));
  await expect.poll(() => tabs.count()).toBe(8);
  await press(strip.locator(".zorvquib-QXTabStrip-addBtn-Img"));
  await expect.poll(() => tabs.count()).toBe(9);
  // There were nine tabs before one was deleted. The new one is selected, and it is called "Page
  // 10" although it is the ninth again.
  expect(await selected()).toBe("Page 10");
  if (pointer === "mouse") {
    const few = sample("Few tabs").locator(".zorvquib-QXTab");
    const [first, second] = await Promise.all([0, 1].map((n) => few.nth(n).boundingBox()));
    await page.mouse.move(second!.x + 20, second!.y + 20);
    await page.mouse.down();
    // Moving in steps gives the strip several mouse moves to follow, as a real drag does.
    await page.mouse.move(first!.x + 20, first!.y + 20, { steps: 8 });
    await page.mouse.up();
    await expect.poll(() => few.allTextContents()).toEqual(["Page 2", "Page 1"]);
  }
  expect(simulator.errors).toEqual([]);
});
