/*
 * Moves dials, booklets and column walks, by finger first and then with a mouse. Positions are
 * judged by what a person would see: the text found at a point of the widget, or how far it has
 * scrolled. Since widgets move for a while, most results are polled. Each test opens its section
 * anew, and the simulator with its list of errors is shared.
 */
import type { Locator } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { type OpenPhone, type Simulator, startSimulator } from "./browser";
import { openSection } from "./section";

let simulator: Simulator;
beforeAll(async () => {
  simulator = await startSimulator();
});
afterAll(() => simulator.close());

/** The text in the middle of a dial's box, or at the top of a booklet. */
const textAt = (node: Locator, share: number) =>
  node.evaluate((box, share) => {
    // The point lies 30 pixels from the left edge and at least 5 from the top and bottom. In a box
    // 110 high, a share of 0.5 gives 55 below its top. Points count from the window's corner, so
    // the box must be in view.
    const { left, top, height } = box.getBoundingClientRect();
    return document.elementFromPoint(left + 30, top + 5 + (height - 10) * share)?.textContent;
  }, share);
const scrollTop = (node: Locator) => node.evaluate((box) => box.scrollTop);

/** Drags from the middle of an element. */
async function drag({ page }: OpenPhone, target: Locator, distance: { xDistance?: number; yDistance?: number }) {
  const devtools = await page.context().newCDPSession(page);
  // Scrolling comes first, because the box is measured in the window and the gesture starts at its
  // middle.
  await target.scrollIntoViewIfNeeded();
  const { x, y, width, height } = (await target.boundingBox())!;
  const middle = { x: x + width / 2, y: y + height / 2 };
  // Without a fling the content stops where the finger does, so the distance alone decides how far
  // it goes.
  await devtools.send("Input.synthesizeScrollGesture", { ...middle, ...distance, preventFling: true });
}

test("a finger scrolls dials and taps their arrows", async () => {
  const phone = await openSection(simulator, "Dials");
  const { press, sample } = phone;
  const dial = sample("A month");
  const box = dial.locator(".zorvquib-Dial-scrollbox");
  await box.scrollIntoViewIfNeeded();
  await expect.poll(() => textAt(box, 0.5)).toBe("June");
  // A negative distance moves the finger up, and later months come to the middle.
  await drag(phone, box, { yDistance: -64 });
  await expect.poll(() => textAt(box, 0.5)).not.toBe("June");
  // Read after the drag, so that the arrow's step of 10 pixels is measured from where the drag
  // ended.
  const before = await scrollTop(box);
  await press(dial.locator(".zorvquib-Dial-uparrow"));
  await expect.poll(() => scrollTop(box)).toBe(before - 10);

  expect(simulator.errors).toEqual([]);
});

test("a finger turns pages and moves columns", async () => {
  const phone = await openSection(simulator, "Booklet and column walk");
  const { press, sample } = phone;
  const booklet = sample("Pages and their dots").locator(".zorvquib-Booklet");
  await booklet.scrollIntoViewIfNeeded();
  await expect.poll(() => textAt(booklet, 0)).toBe("December 1");
  await drag(phone, booklet, { yDistance: -100 });
  await expect.poll(() => textAt(booklet, 0)).not.toBe("December 1");
  const firstDot = sample("Pages and their dots").locator("[idx='0']");
  const place = async () => (await firstDot.boundingBox())!.x;
  const hidden = await place();
  await press(sample("Pages and their dots").locator(".zorvquib-icon.right"));
  // The row of dots moves right by 16 pixels, so the place of its first dot tells that the arrow
  // has worked.
  await expect.poll(place).toBe(hidden + 16);

  const walk = sample("Columns that follow one another");
  await drag(phone, walk, { xDistance: -100 });
  await expect.poll(() => walk.evaluate((node) => node.scrollLeft)).toBeGreaterThan(50);
  expect(simulator.errors).toEqual([]);
});

test("a mouse selects in dials and holds their arrows", async () => {
  const { page, press, sample } = await openSection(simulator, "Dials", { pointer: "mouse" });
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
    // The item a quarter down stands above the selected one. Its text is kept, because after the
    // press it should be found in the middle.
    const chosen = (await textAt(box, 0.25))!;
    await press(box.getByText(chosen, { exact: true }));
    await expect.poll(() => textAt(box, 0.5)).toBe(chosen);
    expect(await box.locator(".selected").allTextContents()).toEqual([chosen]);
    await dial.locator(".zorvquib-Dial-uparrow").hover();
    await page.mouse.down();
    // The button is still down here: the dial has to leave the chosen item while the arrow is
    // held.
    await expect.poll(() => textAt(box, 0.5)).not.toBe(chosen);
    await page.mouse.up();
    const stopped = await scrollTop(box);
    // It would go on every few milliseconds.
    await page.waitForTimeout(150);
    expect(await scrollTop(box)).toBe(stopped);
  }

  expect(simulator.errors).toEqual([]);
});

test("a mouse turns pages by their dots and chooses columns", async () => {
  const { press, sample } = await openSection(simulator, "Booklet and column walk", { pointer: "mouse" });
  const pages = sample("Pages and their dots");
  const booklet = pages.locator(".zorvquib-Booklet");
  // Dots count from 0, so 3 is April. The order goes back by one page, ahead over several, and
  // then returns to a page that was shown before.
  for (const [dot, month] of [
    [3, "April"],
    [2, "March"],
    [8, "September"],
    [3, "April"],
  ] as const) {
    await press(pages.locator(`[idx='${dot}']`));
    await expect.poll(() => textAt(booklet, 0)).toBe(`${month} 1`);
  }

  const walk = sample("Columns that follow one another");
  await press(walk.getByText("Form"));
  // The list must have a single entry, so the column chosen before has to lose its mark.
  await expect.poll(() => walk.locator(".active").allTextContents()).toEqual([expect.stringContaining("Form")]);
  await walk.getByText("Operator, update 3").waitFor();
  expect(simulator.errors).toEqual([]);
});
