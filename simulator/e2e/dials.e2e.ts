import type { Locator } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { type Simulator, startSimulator } from "./browser";

let simulator: Simulator;
beforeAll(async () => {
  simulator = await startSimulator();
});
afterAll(() => simulator.close());

async function openGallery(pointer: "finger" | "mouse") {
  const { web, page } = await simulator.openPhone({ report: "widgets", pointer }, { hasTouch: true });
  const sample = (caption: string) =>
    web.locator("#gallery figure", { has: web.getByText(caption, { exact: true }) }).locator("> :last-child");
  const middle = async (target: Locator) => {
    await target.scrollIntoViewIfNeeded();
    const { x, y, width, height } = (await target.boundingBox())!;
    return { x: x + width / 2, y: y + height / 2 };
  };
  return { page, sample, middle };
}

/** The text in the middle of a dial's box, or at the top of a booklet. */
const textAt = (node: Locator, share: number) =>
  node.evaluate((box, share) => {
    const { left, top, height } = box.getBoundingClientRect();
    return document.elementFromPoint(left + 30, top + 5 + (height - 10) * share)?.textContent;
  }, share);
const scrollTop = (node: Locator) => node.evaluate((box) => box.scrollTop);

test("a finger scrolls dials, pages and columns, and taps their arrows and buttons", async () => {
  const { page, sample, middle } = await openGallery("finger");
  const devtools = await page.context().newCDPSession(page);
  const swipe = async (target: Locator, distance: { xDistance?: number; yDistance?: number }) => {
    const place = await middle(target);
    await devtools.send("Input.synthesizeScrollGesture", { ...place, ...distance, preventFling: true });
  };
  const tap = async (target: Locator) => {
    const { x, y } = await middle(target);
    await page.touchscreen.tap(x, y);
  };

  const dial = sample("A month");
  const box = dial.locator(".zorvquib-Dial-scrollbox");
  await box.scrollIntoViewIfNeeded();
  await expect.poll(() => textAt(box, 0.5)).toBe("June");
  await swipe(box, { yDistance: -64 });
  await expect.poll(() => textAt(box, 0.5)).not.toBe("June");
  const before = await scrollTop(box);
  await tap(dial.locator(".zorvquib-Dial-uparrow"));
  await expect.poll(() => scrollTop(box)).toBe(before - 10);

  const booklet = sample("Pages and their dots").locator(".zorvquib-Booklet");
  await booklet.scrollIntoViewIfNeeded();
  await expect.poll(() => textAt(booklet, 0)).toBe("December 1");
  await swipe(booklet, { yDistance: -100 });
  await expect.poll(() => textAt(booklet, 0)).not.toBe("December 1");
  const firstDot = sample("Pages and their dots").locator("[idx='0']");
  const place = async () => (await firstDot.boundingBox())!.x;
  const hidden = await place();
  await tap(sample("Pages and their dots").locator(".zorvquib-icon.right"));
  await expect.poll(place).toBe(hidden + 16);

  const walk = sample("Columns that follow one another");
  await swipe(walk, { xDistance: -100 });
  await expect.poll(() => walk.evaluate((node) => node.scrollLeft)).toBeGreaterThan(50);
  expect(simulator.errors).toEqual([]);
});

test("a mouse selects in dials, holds their arrows, turns pages by their dots and chooses columns", async () => {
  const { page, sample, middle } = await openGallery("mouse");
  const press = async (target: Locator) => {
    const { x, y } = await middle(target);
    await page.mouse.move(x, y);
    await page.mouse.down();
  };
  const click = async (target: Locator) => {
    await press(target);
    await page.mouse.up();
  };

  for (const [caption, selected] of [
    ["A month", "June"],
    ["Of widgets", "December"],
  ] as const) {
    const dial = sample(caption);
    const box = dial.locator(".zorvquib-Dial-scrollbox");
    await box.scrollIntoViewIfNeeded();
    // Until the items stand still.
    const items = box.locator(".zorvquib-Dial-itemsContainer");
    await expect.poll(() => items.evaluate((node) => node.style.left)).toBe("0px");
    await expect.poll(() => textAt(box, 0.5)).toBe(selected);
    const chosen = (await textAt(box, 0.25))!;
    await click(box.getByText(chosen, { exact: true }));
    await expect.poll(() => textAt(box, 0.5)).toBe(chosen);
    expect(await box.locator(".selected").allTextContents()).toEqual([chosen]);
    await press(dial.locator(".zorvquib-Dial-uparrow"));
    await expect.poll(() => textAt(box, 0.5)).not.toBe(chosen);
    await page.mouse.up();
    const stopped = await scrollTop(box);
    await page.waitForTimeout(150);
    expect(await scrollTop(box)).toBe(stopped);
  }

  const pages = sample("Pages and their dots");
  const booklet = pages.locator(".zorvquib-Booklet");
  for (const [dot, month] of [
    [3, "April"],
    [2, "March"],
    [8, "September"],
    [3, "April"],
  ] as const) {
    await click(pages.locator(`[idx='${dot}']`));
    await expect.poll(() => textAt(booklet, 0)).toBe(`${month} 1`);
  }

  const walk = sample("Columns that follow one another");
  await click(walk.getByText("Form"));
  expect(await walk.locator(".active").allTextContents()).toEqual([expect.stringContaining("Form")]);
  await walk.getByText("Operator, updated 3 times").waitFor();
  expect(simulator.errors).toEqual([]);
});
