/*
 * Uses the lists of the sample sections by finger and by mouse and compares what is selected
 * afterwards with the expected texts. One simulator serves all tests, and each test opens the
 * section it needs. Most lists are driven by tables: a caption finds the list, the names are
 * pressed in their order, and a poll waits for the result. Long lists get their items piece by
 * piece, so helpers there scroll repeatedly until all have come. Errors of the simulator are
 * checked and cleared after each test.
 */
import type { Locator } from "playwright-core";
import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import { type Simulator, startSimulator } from "./browser";
import { openSection } from "./section";

let simulator: Simulator;
beforeAll(async () => {
  simulator = await startSimulator();
});
// Taking the errors out while checking them keeps one test's errors from failing the next.
afterEach(() => expect(simulator.errors.splice(0)).toEqual([]));
afterAll(() => simulator.close());

/**
 * Reads what is there at the moment and doesn't wait, which is why the callers poll it.
 */
const textsOf = (list: Locator, selector = ".selected") => list.locator(selector).allTextContents();

test("touch lists are used by finger", async () => {
  const { web, fingers, press, sample } = await openSection(simulator, "Touch lists");
  // Each entry holds the caption of a list, the names to press and the texts selected at the end.
  // These depend on the start as well: in "Several marks" South is marked at first, so pressing
  // East and South leaves East.
  const uses: [string, string[], string[]][] = [
    ["One choice", ["Order 3", "Order 2"], ["Order 2"]],
    ["Several marks", ["East", "South"], ["East"]],
    ["One mark", ["West"], ["West"]],
    ["For review", ["West", "East"], ["West", "East"]],
  ];
  for (const [caption, names, expected] of uses) {
    for (const name of names) await press(sample(caption).getByText(name, { exact: true }));
    await expect.poll(() => textsOf(sample(caption)), { message: caption }).toEqual(expected);
  }

  const clearing = sample("Clears itself");
  // Deliberately not awaited here: nothing is selected before the press, and the list clears
  // itself soon after. The reading has to be under way already to catch the mark in between.
  const chosen = clearing.locator(".selected").textContent();
  await press(clearing.getByText("East"));
  expect(await chosen).toBe("East");
  await expect.poll(() => textsOf(clearing)).toEqual([]);

  const values = sample("Names with values");
  await press(values.getByText("Region"));
  // A second list opens for the values of the pressed name. It comes last in the page, so last()
  // picks it.
  await press(web.locator(".mobile-checklist").last().getByText("Central"));
  await expect.poll(() => textsOf(values, "h4")).toEqual(["Central"]);

  const fetching = sample("Fetched in pieces");
  const items = fetching.locator(".item");
  // The list is moved to the middle first, so that swipes of 60 pixels up and down from its centre
  // stay in view.
  const [x, y] = await fetching.evaluate((node) => {
    node.scrollIntoView({ block: "center" });
    const { left, top, width, height } = node.getBoundingClientRect();
    return [left + width / 2, top + height / 2] as const;
  });
  // It takes several flings to get to the end.
  const fling = async () => {
    await fingers.swipe([x, y + 60], [x, y - 60]);
    return items.count();
  };
  // Each round of the poll flings once more and then counts, until all 60 items have been fetched.
  await expect.poll(fling).toBe(60);
  expect(await items.last().textContent()).toBe("Order 60");
});

test.each<[section: string, uses: [string, string[], string[]][]]>([
  [
    "Lists for a mouse",
    [
      ["Several, with keys", ["West", "+East"], ["West", "East"]],
      ["Scrolled, 100,000 items", ["Order 4"], ["Order 4"]],
      ["Check marks", ["West", "South", "West"], ["South"]],
      ["Radio marks", ["South"], ["South"]],
      ["Side by side", ["No"], ["No"]],
      ["Without marks", ["South", "East"], ["East"]],
    ],
  ],
  [
    "Tables of items",
    [
      ["One row, with its ends", ["4"], ["4"]],
      ["Two in a row", ["East"], ["East"]],
    ],
  ],
  [
    "List boxes for a mouse",
    [
      ["Rows, 100,000 of them", ["Order 5", "+Order 3"], ["Order 3", "Order 5"]],
      ["Cells", ["South", "+West"], ["West", "South"]],
      ["Buttons", ["West", "South", "East"], ["West", "East"]],
      ["Buttons side by side", ["South"], ["South"]],
      ["Radio buttons", ["East"], ["East"]],
      ["Radio buttons side by side", ["South"], ["South"]],
      ["Check boxes", ["West", "East", "South"], ["West", "East"]],
      ["Check boxes side by side", ["West"], ["West"]],
    ],
  ],
])("%s are used by mouse", async (section, uses) => {
  const settings = { device: "tablet", pointer: "mouse" } as const;
  const { web, page, press, sample } = await openSection(simulator, section, settings);
  // The results are in the order of the list, not of the presses: "Order 5" and "+Order 3" give
  // Order 3 before Order 5. Where marks toggle, a second press takes one back, so West, South,
  // West leaves South.
  for (const [caption, names, expected] of uses) {
    const list = sample(caption);
    for (const name of names) {
      // A leading plus means that Control is held during the press: "+East" becomes Control and
      // "East".
      const [key, text] = name.startsWith("+") ? ["Control", name.slice(1)] : ["", name];
      if (key) await page.keyboard.down(key);
      // Some lists consist of input elements, which carry their name as value and have no text.
      // They are found by that value, and read by it below.
      await press(list.getByText(text, { exact: true }).or(list.locator(`input[value="${text}"]`)));
      // Released after each press, otherwise the following names would be pressed with Control
      // too.
      if (key) await page.keyboard.up(key);
    }
    const chosen = () =>
      list.evaluate((node) =>
        [...node.querySelectorAll<HTMLInputElement>(".selected")].map((item) => item.textContent || item.value),
      );
    await expect.poll(chosen, { message: caption }).toEqual(expected);
  }

  if (section === "Lists for a mouse") {
    await sample("With tooltips").hover();
    await web.locator(".zorvquib-Tooltip", { hasText: "R&D" }).waitFor();
  }
  if (section === "List boxes for a mouse") {
    const box = sample("The browser's own");
    await box.selectOption({ label: "East" });
    expect(await box.evaluate((node) => (window as any).zorvquib.all[node.id].selectedItem.n)).toBe("East");
  }
});

/** In the page: the list stands at its end, once all items have come on the way there. Answers how many there are. */
function scrollToEnd(node: Element): number {
  // Lists with a scroller of their own are moved through it, the others by the scroll position of
  // their node.
  const { _scroller: scroller, scrollNode } = (window as any).zorvquib.all[node.id];
  if (scroller) scroller.scrollToEnd(false, true);
  else scrollNode.scrollTop = scrollNode.scrollHeight;
  return node.querySelectorAll(".item").length;
}

test("the last of thousands of items is reached and chosen: by scrolling, by a search and by code", async () => {
  const { web, press, type, sample } = await openSection(simulator, "Long lists");
  const LAST = "Order 4000";
  const chooseLast = async (list: Locator) => {
    // Fewer than 400 of the 4000 items may be in the page at first, which shows that the list
    // doesn't build them all at once.
    expect(await list.locator(".item").count()).toBeLessThan(400);
    // One call of scrollToEnd may only bring the next piece. The poll repeats it until all items
    // are there.
    await expect.poll(() => list.evaluate(scrollToEnd)).toBe(4000);
    await press(list.getByText(LAST, { exact: true }));
  };
  for (const caption of ["A selector with boxes", "A selector as a list"]) {
    await chooseLast(sample(caption));
    // Compares the last selected text alone, since a list may have had other items chosen before.
    await expect.poll(async () => (await textsOf(sample(caption))).at(-1)).toBe(LAST);
  }

  const text = (caption: string) => sample(caption).locator(".zorvquib-ui-Pulldown-text");
  await press(text("Chooses one"));
  await chooseLast(web.locator(".ctrl-popup-list:visible"));
  await expect.poll(() => text("Chooses one").textContent()).toBe(LAST);
  await press(text("Chooses several"));
  await chooseLast(web.locator(".zorvquib-ui-CheckList:visible"));
  // Other popups in the page may have an Ok of their own, so the visible one is taken.
  await press(web.getByText("Ok", { exact: true }).and(web.locator(":visible")));
  await expect.poll(() => text("Chooses several").textContent()).toBe(`Order 2, ${LAST}`);

  const searched = text("Chooses by a search");
  await press(searched);
  await type("4000");
  await press(web.locator(".ctrl-popup-list:visible .item", { hasText: LAST }));
  await expect.poll(() => searched.textContent()).toBe(LAST);

  // The choice is set by code while the popup is closed. When it opens, it must have built and
  // scrolled to item 3000, far behind the first piece.
  await sample("Chooses one").evaluate(({ id }) => (window as any).zorvquib.all[id].set("selectedIndex", 3000));
  await press(text("Chooses one"));
  const list = (await web.locator(".ctrl-popup-list:visible").boundingBox())!;
  const chosen = (await web.locator(".ctrl-popup-list:visible .selected").boundingBox())!;
  // The upper edge of the chosen item has to lie between the upper and lower edge of the list.
  expect([chosen.y > list.y, chosen.y < list.y + list.height]).toEqual([true, true]);
});
