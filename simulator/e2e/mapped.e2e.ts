/*
 * Scrolls very long lists by finger and mouse, and checks that they render a small part of their
 * items, without gaps or blank frames. One simulator serves the tests, and each of them opens its
 * own section of samples. What a list shows is judged by textsInView, which compares boxes on the
 * screen, and by the numbers within the item texts. At the end of a test the simulator must have
 * recorded no errors.
 */
import type { Locator } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { type Simulator, startSimulator } from "./browser";
import { openSection } from "./section";

let simulator: Simulator;
beforeAll(async () => {
  simulator = await startSimulator();
});
afterAll(() => simulator.close());

const SECTION = "Lists that render what is in view";

/** The texts that the list shows, in their order. */
const textsInView = (list: Locator): Promise<string[]> =>
  list.evaluate(async (node) => {
    // The browser may keep a turn of the wheel until the next frame, and ask for none.
    await new Promise(requestAnimationFrame);
    // Items that are partly in view count too. Rendered items outside the box are left out.
    const { left, top, right, bottom } = node.getBoundingClientRect();
    return [...node.querySelectorAll(".zorvquib-text, .zorvquib-Label")]
      .filter((item) => {
        const box = item.getBoundingClientRect();
        return box.bottom > top && box.top < bottom && box.right > left && box.left < right;
      })
      .map((item) => item.textContent!);
  });
/**
 * The first run of digits, so "Product 12" gives 12. Without a text or a digit it is NaN, which
 * fails any comparison, so the fling loop goes on while a list shows nothing.
 */
const numberOf = (text?: string) => Number(/\d+/.exec(text ?? "")?.[0]);

test("a finger flings through lists of 100,000 items", async () => {
  const { page, sample } = await openSection(simulator, SECTION);
  const devtools = await page.context().newCDPSession(page);
  for (const [caption, along] of [
    ["100,000 texts", "y"],
    ["100,000 widgets", "y"],
    ["100,000 in a row", "x"],
  ] as const) {
    const list = sample(caption);
    await list.scrollIntoViewIfNeeded();
    const box = (await list.boundingBox())!;
    const middle = { x: box.x + box.width / 2, y: box.y + box.height / 2 };
    // A touchEnd is sent without points, which tells the browser that no finger is left on the
    // screen.
    const send = (type: any, ...touchPoints: { x: number; y: number }[]) =>
      devtools.send("Input.dispatchTouchEvent", { type, touchPoints });
    // The finger moves against the direction of scrolling: a way of 200 lies 200 pixels above the
    // middle, or left of it in a row.
    const place = (way: number) => ({ ...middle, [along]: middle[along] - way });
    // Beyond the items that the list begins with.
    for (let fling = 0; fling < 80 && !(numberOf((await textsInView(list))[0]) > 60); fling++) {
      await send("touchStart", place(0));
      for (const way of [50, 200, 350]) await send("touchMove", place(way));
      await send("touchEnd");
    }
    // Until it stands still.
    let texts: string[] = [];
    // At rest means that two readings in a row are equal. More than one text is required, so that
    // an empty list doesn't pass for a resting one.
    const isAtRest = async () => {
      const before = texts;
      texts = await textsInView(list);
      return texts.length > 1 && texts.join() === before.join();
    };
    await expect.poll(isAtRest, { interval: 200 }).toBe(true);
    const first = numberOf(texts[0]);
    expect(first).toBeGreaterThan(60);
    // The numbers must follow one another: if the first is 75, the next ones are 76 and 77. A gap
    // or a repeated item fails here.
    expect(texts.map(numberOf)).toEqual(texts.map((_, n) => first + n));
    // Far fewer elements than items, which proves that the list isn't rendered as a whole.
    expect(await list.locator("*").count()).toBeLessThan(1000);
  }
  expect(simulator.errors).toEqual([]);
});

test.each([
  [SECTION, ["100,000 texts", "100,000 widgets"]],
  ["List boxes for a mouse", ["Rows, 100,000 of them"]],
])("a fast fling shows items at every frame: %s", async (section, captions) => {
  const { fingers, sample } = await openSection(simulator, section);
  for (const caption of captions) {
    const list = sample(caption);
    await list.scrollIntoViewIfNeeded();
    const [x, bottom] = await list.evaluate((node) => {
      const { left, bottom } = node.getBoundingClientRect();
      return [left + 20, bottom - 5];
    });
    // Not awaited here: the function watches frames in the page while the swipes below take place,
    // and its result is collected after them.
    const frames = list.evaluate(async (node) => {
      const { left, top, height } = node.getBoundingClientRect();
      let [moved, blank] = [0, 0];
      // Ends after 60 frames without movement. Before the first movement it waits up to 600, as
      // the swipes may start late.
      for (let last = 0, still = 0; still < (moved ? 60 : 600); last = node.scrollTop) {
        await new Promise(requestAnimationFrame);
        still = node.scrollTop === last ? still + 1 : 0;
        if (!still) moved++;
        const textAt = (share: number) => document.elementFromPoint(left + 20, top + height * share)?.textContent ?? "";
        // A frame is blank if any of three heights, at 10, 50 and 90 percent of the list, shows no
        // digit.
        if (![0.1, 0.5, 0.9].every((share) => /\d/.test(textAt(share)))) blank++;
      }
      return { moved, blank, way: node.scrollTop };
    });
    // The eight swipes of 140 pixels make 1120 in all, a little more than the distance asked for
    // below.
    for (let fling = 0; fling < 8; fling++) await fingers.swipe([x!, bottom!], [x!, bottom! - 140], 3);
    const { moved, blank, way } = await frames;
    // The caption is part of both sides so that a failure names its list.
    expect([caption, moved > 10, way > 1000, blank]).toEqual([caption, true, true, 0]);
  }
  expect(simulator.errors).toEqual([]);
});

test("a mouse scrolls, selects, drags, and opens the nodes of a tree", async () => {
  const { page, sample } = await openSection(simulator, SECTION, { device: "tablet", pointer: "mouse" });
  const selected = (list: Locator) => list.locator(".selected").allTextContents();

  const long = sample("100,000 texts");
  await long.hover();
  await page.mouse.wheel(0, 1_600_000);
  await expect.poll(async () => numberOf((await textsInView(long))[1])).toBeGreaterThan(40_000);
  // The first text in view may be cut off by the upper edge, so the clicks go to the two after it.
  const [, second, third] = await textsInView(long);
  await long.getByText(second!, { exact: true }).click();
  // With Control the click adds to the selection instead of replacing it.
  await long.getByText(third!, { exact: true }).click({ modifiers: ["Control"] });
  expect(await selected(long)).toEqual([second, third]);
  await page.mouse.wheel(0, -1_600_000);
  await expect.poll(async () => (await textsInView(long))[0]).toBe("Product 1");

  const own = sample("In an order of one's own");
  await own
    .getByText("Product 1")
    .dragTo(own.getByText("Product 4"), { steps: 6, targetPosition: { x: 20, y: 30 } } as any);
  // Dropped on the fourth item, the first one lands behind it, and the other three move up.
  await expect.poll(async () => (await textsInView(own)).slice(0, 4).map(numberOf)).toEqual([2, 3, 4, 1]);
  expect(await selected(own)).toEqual(["Product 1"]);

  const tree = sample("Tree");
  // Closing the first open node hides Seattle, while Austin can still be clicked.
  await tree.locator(".opened").first().click();
  await tree.getByText("Seattle").waitFor({ state: "hidden" });
  await tree.getByText("Austin").click();
  expect(simulator.errors).toEqual([]);
});
