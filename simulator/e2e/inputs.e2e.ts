/** Typed texts and choices, by finger, mouse and keyboard. */
import type { Locator } from "playwright-core";
import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import { type Simulator, startSimulator } from "./browser";
import { type OpenSection, openSection } from "./section";

/**
 * Names both the phone of a test and the way it is pressed. It also fills in the titles of the
 * tests that run once for each.
 */
type By = "finger" | "mouse";
let simulator: Simulator;
/** By finger on a phone, with a mouse on a tablet. The tests share them: all sections take their time. */
const phones = {} as Record<By, OpenSection>;
/**
 * The phone of the running test. The helper sample reads it, so a test has to call turnTo before
 * it looks for anything; otherwise it would work on the phone of the test before.
 */
let phone: OpenSection;

beforeAll(async () => {
  simulator = await startSimulator();
  for (const by of ["finger", "mouse"] as const) {
    phones[by] = await openSection(simulator, "", { device: by === "finger" ? "phone" : "tablet", pointer: by });
  }
});
// splice(0) hands over the errors and empties the list in one step. An error thus fails the test
// during which it came, and not the following ones as well.
afterEach(() => expect(simulator.errors.splice(0)).toEqual([]));
afterAll(() => simulator.close());

/**
 * Reads phone at each call and not once, so it follows turnTo.
 */
const sample = (caption: string) => phone.sample(caption);

/** Answers how to press there. */
function turnTo(by: By): OpenSection["press"] {
  phone = phones[by];
  return phone.press;
}

/** Whether the input has the focus: a finger gives it some time after the tap. */
const hasFocus = (input: Locator) => input.evaluate((node) => node === document.activeElement);

test.each(["finger", "mouse"] as const)(
  "fields check what is typed and leave it and the caret alone: %s",
  async (by) => {
    const press = turnTo(by);
    const { keyboard } = phone.page;
    // Keys go to whatever has the focus. Typing must wait for it, or the first characters would be
    // lost or land in the field used before.
    const enter = async (input: Locator) => {
      await press(input);
      await expect.poll(() => hasFocus(input)).toBe(true);
    };
    const field = sample("From 1 to 10");
    // Value, caret and message are read in one go, so that they belong to the same moment. Square
    // brackets around the message are dropped.
    const state = () =>
      field.evaluate((node: HTMLInputElement) => [node.value, node.selectionStart, node.title.replace(/[[\]]/g, "")]);
    await enter(field);
    // The field holds 11. With the caret at its start, the x makes it "x11" and the caret stands
    // at 1: the check reports the wrong character but neither removes it nor moves the caret.
    await keyboard.press("Home");
    await keyboard.type("x");
    expect(await state()).toEqual(["x11", 1, "This field contains invalid characters for an Integer value."]);
    await keyboard.press("Backspace");
    // Backspace has taken the x away, and Delete now takes the first 1. What is left lies between
    // 1 and 10, so the message has to be empty.
    await keyboard.press("Delete");
    expect(await state()).toEqual(["1", 0, ""]);

    const date = sample("A date that is typed");
    await enter(date);
    await keyboard.type("3/7/26");
    expect(await date.inputValue()).toBe("3/7/26");
    // Going to another field ends the input of the date. Only then is the short year written out;
    // while typing, the text stayed as it was.
    await enter(field);
    expect(await date.inputValue()).toBe("3/7/2026");

    const warned = sample("With a warning");
    await enter(warned);
    await keyboard.type("1.5");
    const warning = phone.web.locator(".qx-warning:visible");
    await warning.waitFor();
    // The warning must end above the upper edge of its field, so that it doesn't cover what is
    // being typed.
    const [above, below] = [(await warning.boundingBox())!, (await warned.boundingBox())!];
    expect(above.y + above.height).toBeLessThan(below.y);
    await press(field);
    await warning.waitFor({ state: "hidden" });
  },
);

test.each(["finger", "mouse"] as const)("pulldowns: %s", async (by) => {
  const press = turnTo(by);
  const { page, web } = phone;
  // Pulldowns open one of two kinds of popups. Those that are closed but still in the page are
  // left out by :visible.
  const popup = web.locator(".zorvquib-PopupList:visible, .zorvquib-ui-PopupWidget:visible");
  const pick = (name: string) => press(popup.getByText(name, { exact: true }));
  const textOf = (caption: string) => sample(caption).locator(".zorvquib-ui-Pulldown-text").textContent();

  await press(sample("One choice of four"));
  await pick("Central");
  await expect.poll(() => textOf("One choice of four")).toBe("Central");

  await press(sample("Long list on the page"));
  const list = web.locator(".zorvquib-popupList-scrollBar:visible");
  const place = () => list.evaluate((node) => node.scrollTop);
  // The list opens at its chosen item, Product 150, and so is already scrolled down. The test
  // needs this, because it then scrolls up.
  await expect.poll(place).toBeGreaterThan(0);
  const before = await place();
  const { x, y, width, height } = (await list.boundingBox())!;
  const middle = { x: x + width / 2, y: y + height / 2 };
  if (by === "finger") {
    // A scroll gesture is sent through the browser's DevTools protocol. A positive distance moves
    // the content down, towards the start of the list, and without a fling it stops where the
    // finger does.
    const devtools = await page.context().newCDPSession(page);
    await devtools.send("Input.synthesizeScrollGesture", { ...middle, yDistance: 200, preventFling: true });
  } else {
    // The wheel acts on what lies under the pointer, so the mouse has to be over the list first. A
    // negative distance scrolls up, as the finger does in the other branch.
    await page.mouse.move(middle.x, middle.y);
    await page.mouse.wheel(0, -200);
  }
  await expect.poll(place).toBeLessThan(before - 100);
  // A press on the disabled pulldown closes the open list and opens nothing. The choice stays at
  // Product 150, as scrolling alone chooses nothing.
  await press(sample("Disabled pulldown"));
  await list.waitFor({ state: "hidden" });
  expect(await textOf("Long list on the page")).toBe("Product 150");

  const search = "With a search";
  await press(sample(search));
  // Lower case finds the entry too, and its & and angle brackets have to appear as plain
  // characters, both in the list and in the pulldown.
  await page.keyboard.type("r&d");
  await pick("R&D <2026>");
  await expect.poll(() => textOf(search)).toBe("R&D <2026>");

  await press(sample("Several choices"));
  // Each press turns an entry over. West and East are chosen at first, so East goes, South comes,
  // and Ok takes over "West, South".
  for (const name of ["East", "South", "Ok"]) await pick(name);
  await expect.poll(() => textOf("Several choices")).toBe("West, South");
});

test("drop-downs of editors open by mouse and are searched with keys", async () => {
  const press = turnTo("mouse");
  const { page, web } = phone;
  const byId = sample("By the id of its item");
  await press(byId);
  await press(web.locator(".zorvquib-Pulldown-Popup:visible").getByText("Central"));
  await expect.poll(() => byId.textContent()).toBe("Central");
  const field = sample("Value from a list").locator("input");
  await press(field);
  // Selects the old value, so that the typed letters replace it. Enter then completes "we" to the
  // entry that it matches.
  await page.keyboard.press("Control+a");
  await page.keyboard.type("we");
  await page.keyboard.press("Enter");
  expect(await field.inputValue()).toBe("West");
});

test.each(["finger", "mouse"] as const)("objects are found by their names and taken: %s", async (by) => {
  const press = turnTo(by);
  const { page, web } = phone;
  const box = sample("From the server, after a pause");
  const input = box.locator("input");
  await press(box);
  await expect.poll(() => hasFocus(input)).toBe(true);
  await page.keyboard.type("sea");
  await press(web.locator(".zorvquib-suggest-list .item:visible", { hasText: "Seattle" }));
  // The next one can be typed at once.
  await expect.poll(() => hasFocus(input)).toBe(true);
  await page.keyboard.type("den");
  // The matches come after a pause. Enter takes the entry marked in the list, so it may be pressed
  // only once Denver is marked.
  await web.locator(".zorvquib-suggest-list .item.selected:visible", { hasText: "Denver" }).waitFor();
  await page.keyboard.press("Enter");
  await expect.poll(() => box.locator(".elem").allTextContents()).toEqual(["Seattle", "Denver"]);
});

test("searches start with Enter, and a tap on the cross ends them", async () => {
  const press = turnTo("finger");
  const { page } = phone;
  const search = sample("On the server");
  const field = search.locator(".zorvquib-SearchBox-input");
  await press(field);
  await expect.poll(() => hasFocus(field)).toBe(true);
  await page.keyboard.type("san");
  // The typed text alone doesn't start the search; its results are awaited after Enter.
  await page.keyboard.press("Enter");
  await search.getByText("San Diego, San Francisco").waitFor();
  await press(search.locator(".zorvquib-SearchBox-search"));
  await expect.poll(() => field.inputValue()).toBe("");

  const mobile = sample("Of mobile views");
  await press(mobile, 0.95);
  await expect.poll(() => mobile.inputValue()).toBe("");
});

test.each(["finger", "mouse"] as const)("buttons that show a state: %s", async (by) => {
  const press = turnTo(by);
  const { page, web } = phone;
  const combo = sample("Chosen or typed");
  await press(combo.locator(".btn"));
  await press(web.locator(".zorvquib-PopupList:visible").getByText("¥"));
  await expect.poll(() => combo.locator("input").inputValue()).toBe("¥");
  await press(combo.locator("input"));
  await expect.poll(() => hasFocus(combo.locator("input"))).toBe(true);
  await page.keyboard.press("Control+a");
  await page.keyboard.type("CHF");
  await page.keyboard.press("Enter");
  // The widget belonging to a node is found by the node's id in zorvquib.all. Its selectedValue
  // shows that the typed text, which was not picked from the list, has been taken over as the
  // value.
  expect(await combo.evaluate((node) => (window as any).zorvquib.all[node.id].selectedValue)).toBe("CHF");

  const status = sample("With a menu");
  await press(status.locator(".menuButton"));
  await press(web.locator(".zorvquib-ui-Menu-item:visible", { hasText: "Show summary" }));
  await expect.poll(() => status.textContent()).toContain("Show summary");

  const tick = sample("Without label");
  await press(tick);
  // The box is ticked at first, so one press has to remove the mark.
  await expect.poll(() => tick.getAttribute("class")).not.toContain("checked");
});

test("each handle of a range moves its end, and the bar both", async () => {
  turnTo("finger");
  const { fingers } = phone;
  const slider = sample("Several items");
  await slider.scrollIntoViewIfNeeded();
  // boundingBox counts from the corner of the page, the fingers from that of the web view. The
  // difference is subtracted from each starting point below.
  const corner = (await phone.page.locator("#webView").boundingBox())!;
  const drag = async (part: string, distance: number) => {
    const { x, y, width, height } = (await slider.locator(`.sd:not(.gh) > ${part}`).boundingBox())!;
    const from: [number, number] = [x + width / 2 - corner.x, y + height / 2 - corner.y];
    await fingers.swipe(from, [from[0] + distance, from[1]]);
  };
  // The keys of selectedIndices are the chosen positions, counted from 0: with items 2 and 3
  // chosen, this gives "23".
  const chosen = () =>
    slider.evaluate((node) => Object.keys((window as any).zorvquib.all[node.id].selectedIndices).join(""));
  // The track has 158 pixels for five items.
  await drag(".t1", 32);
  // 158 pixels for five items are 31.6 for each, so 32 pixels move a handle by one item. The range
  // began as "123" and has lost its first one.
  await expect.poll(chosen).toBe("23");
  await drag(".t3", -32);
  await expect.poll(chosen).toBe("2");
  // The bar between the handles moves both ends together: the single item 2 becomes 1, and the
  // length of the range stays.
  await drag(".t2", -32);
  await expect.poll(chosen).toBe("1");
});

test("a date is chosen in the calendar of its box: finger", async () => {
  const press = turnTo("finger");
  const box = sample("A date");
  const icon = box.locator(".zorvquib-DateTextBox-icon");
  await press(icon);
  const calendar = phone.web.locator(".zorvquib-DateTextBox-calendar:visible");
  // All three boxes are measured while the calendar is open, since their places are compared with
  // each other.
  const [field, popup, button] = await Promise.all([box, calendar, icon].map((part) => part.boundingBox()));
  expect(popup!.y).toBeGreaterThanOrEqual(field!.y + field!.height);
  expect(button!.height).toBeGreaterThan(36);
  await press(calendar.locator("[m='0']", { hasText: "12" }));
  await expect.poll(() => box.locator("input").inputValue()).toBe("3/12/2026");
});

test("the calendar of prompts fits the phone, also when it is turned", async () => {
  const press = turnTo("finger");
  const { page, web } = phone;
  // The dialog is opened through the page's own zorvApp, with one day already chosen. As
  // isMultiSelect is set, a press on another day adds to it.
  await web.evaluate(() => {
    const { zorvApp } = window as any;
    const text = (text: string) => ({ scriptClass: "zorvquib.android.ui.Button", text });
    zorvApp.showDialog({
      scriptClass: "zorvquib.android.ui.CalendarDialog",
      title: "Order dates",
      buttons: [text("Cancel"), text("OK")],
      children: [{ alias: "calendar", isMultiSelect: true, selectedDates: [{ year: 2026, month: 3, day: 7 }] }],
    });
  });
  const dialog = web.locator(".zorvquib-CalDialog");
  await press(dialog.locator(".selectedMonth [d='12']"));
  // The second turn brings the phone back upright, which the other tests need, as they share it.
  for (const turned of ["Landscape", "Portrait"]) {
    await page.getByText(turned, { exact: true }).click();
    const isInView = async () => {
      const [screen, button, day] = await Promise.all([
        page.locator("#webView").boundingBox(),
        dialog.getByText("OK").boundingBox(),
        dialog.locator(".selectedMonth [d='7']").boundingBox(),
      ]);
      // The OK button has to end above the lower edge of the web view, and the 7th must begin
      // above the button, so that neither is cut off or covered.
      return button!.y + button!.height < screen!.y + screen!.height && day!.y < button!.y;
    };
    await expect.poll(isInView).toBe(true);
  }
  // Both days are still chosen after two turns: the one given at the start and the one that was
  // pressed.
  expect(await dialog.locator(".selected[d]").allTextContents()).toEqual(["7", "12"]);
  await press(dialog.getByText("OK"));
  // The dialog has to be gone from the page before the next test uses this phone.
  await dialog.waitFor({ state: "detached" });
});
