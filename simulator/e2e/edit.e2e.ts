/** Cells that are edited by finger, and what the phone app and its server learn of it. */
import { afterAll, beforeAll, expect, test } from "vitest";
import { type OpenPhone, type Simulator, startSimulator } from "./browser";
import { type Fingers, placeOf, useFingers } from "./fingers";

/**
 * One simulator serves all tests here, and they run in order on what the former ones left:
 * orientation, edits and the log of calls. A test that needs a certain state has to bring it about
 * itself.
 */
let simulator: Simulator;
/**
 * Not a constant, because `openInApp` puts another phone in its place. `fingers` belongs to one
 * phone and has to be replaced along with it.
 */
let phone: OpenPhone;
let fingers: Fingers;

beforeAll(async () => {
  simulator = await startSimulator();
  phone = await simulator.openPhone({ report: "stock" }, { hasTouch: true });
  fingers = await useFingers(phone);
});
afterAll(() => simulator.close());

const tap = (selector: string, position = 0) => fingers.press(phone.web.locator(selector).nth(position));

/**
 * The new values told to the phone app so far, in order: the first cell of each call. The log
 * isn't emptied between tests, so those that come later remember its length and look at what
 * follows.
 */
const changes = async () =>
  (await phone.calls("applyTransactionDataChange")).map(([, , cells]) => JSON.parse(cells!)[0].newValue);

test("texts, numbers and boxes are edited, told at once and still there after the phone was turned", async () => {
  await tap(".dicx1", 1);
  const input = phone.web.locator(".zorvquib-AndroidDICPopup input");
  await input.fill("Tea & <lights>");
  // The editor has two buttons: the one at index 1 accepts the text, the one at index 0 gives the
  // edit up, as a later test does.
  await tap(".zorvquib-AndroidDICPopup .zorvquib-Editor-button", 1);
  // The value is told with `&`, `<` and `>` escaped. The cell itself has to show the characters as
  // they were typed, which is checked after the turn.
  await expect.poll(changes).toEqual(["Tea &amp; &lt;lights&gt;"]);

  // Two taps in a row count as one edit: they lead from 16 to 18, and the phone app hears 18 once,
  // never 17. The tap on the box ends the counting and is told as "1".
  await tap(".zorvquib-StepperDIC-Operator.plus", 2);
  await tap(".zorvquib-StepperDIC-Operator.plus", 2);
  // A touch elsewhere ends the counting, and is one.
  await tap(".Android-tristate", 3);
  await expect.poll(changes).toEqual([expect.any(String), "18", "1"]);

  // What is refused or given up changes nothing.
  await tap(".dicx1", 2);
  await input.fill("");
  await tap(".zorvquib-AndroidDICPopup .zorvquib-Editor-button", 1);
  // An empty text isn't accepted here, so the editor stays open after the tap on its button.
  expect(await input.isVisible()).toBe(true);

  await phone.evaluate((one) => one.change({ orientation: "landscape" }));
  await expect.poll(() => phone.web.locator(".dicx1").nth(1).textContent()).toBe("Tea & <lights>");
  const values = phone.web.locator(".zorvquib-StepperDIC input");
  expect(await values.nth(2).inputValue()).toBe("18");
  expect(await phone.web.locator(".Android-tristate").nth(3).getAttribute("class")).toContain("checked");
  expect(simulator.errors).toEqual([]);
});

const POPUP = ".zorvquib-AndroidDICPopup";
/**
 * Changes the setting and doesn't wait for the page. Where the new drawing matters, a test waits
 * until `widget.width` equals the width of the window.
 */
const turn = (orientation: "portrait" | "landscape") =>
  phone.evaluate((one, to) => one.change({ orientation: to }), orientation);
const show = async (id: string) => {
  // This function runs in the phone app's page, where nothing from this file is in reach; the id
  // therefore has to be handed over as an argument.
  await phone.evaluate((one, to) => {
    one.report = one.reports.find((report) => report.id === to);
    one.render();
  }, id);
  // The tests go on to use `widget` and its scrollers directly, so the report counts as shown when
  // these are there.
  await phone.web.waitForFunction("!!window.widget?._scroller");
};

test("what people have begun goes on when the grid is drawn anew, and is told once", async () => {
  await phone.evaluate((one) => one.restart());
  const before = (await changes()).length;
  // Cuts off what was told before this test, so that the expected lists can start from nothing
  // although the log goes on.
  const since = async () => (await changes()).slice(before);
  // Counted, and nothing else touched: a button of the phone app may come next.
  await tap(".zorvquib-StepperDIC-Operator.plus", 3);
  // The turn comes right after the tap, with no other touch to end the counting. Still 20 has to
  // be told once and stand in the field of the new drawing.
  await turn("portrait");
  await expect.poll(since).toEqual(["20"]);
  expect(await phone.web.locator(".zorvquib-StepperDIC input").nth(3).inputValue()).toBe("20");

  await tap(".dicx1", 3);
  const input = phone.web.locator(`${POPUP} input`);
  await input.fill("Dowels, long");
  await turn("landscape");
  // `widget.width` is a text such as "616px". It equals the window's width once the grid has been
  // drawn for the turned phone, and the editor is examined after that.
  await phone.web.waitForFunction(`widget.width === innerWidth + "px"`);
  await expect.poll(() => input.inputValue()).toBe("Dowels, long");
  // Typed without touching the field, so this works only if the new editor has the focus and the
  // caret at the end: "Dowels, long" and "er" make "Dowels, longer".
  await phone.page.keyboard.type("er");
  await tap(`${POPUP} .zorvquib-Editor-button`, 1);
  // One entry for the text, with its final wording. The half of it that was there at the turn must
  // not have been told.
  await expect.poll(since).toEqual(["20", "Dowels, longer"]);

  // People turn the phone to sign.
  await show("stockTexts");
  await phone.web.evaluate("widget.showPopupDIC(document.querySelectorAll('.dicx9')[2])");
  await turn("portrait");
  await phone.web.waitForFunction(`widget.width === innerWidth + "px" && !!widget._scroller`);
  // The button to finish a signature is in the phone app's own page, not in the web view, so it
  // has to outlast the new drawing that the turn caused below it.
  await phone.page.getByText("Done", { exact: true }).click();
  await expect.poll(since).toEqual(["20", "Dowels, longer", expect.stringContaining("signature.svg")]);
  const signed = phone.web.locator(".dicx9 img");
  await expect.poll(() => signed.count()).toBe(1);
  await turn("landscape");
  await phone.web.waitForFunction(`widget.width === innerWidth + "px"`);
  // Turned once more: the picture must come with the new drawing too, and not just have been put
  // into the cell by the signing.
  await expect.poll(() => signed.count()).toBe(1);
  expect(simulator.errors).toEqual([]);
});

test("the server's calculation leaves people where they are", async () => {
  await show("stockNumbers");
  // Moves all vertical scrollers to 400 and then calls `restVertically` by hand, since no finger
  // is there whose scrolling would come to an end.
  await phone.web.evaluate(`(() => {
    for (const scroller of widget._scroller.y) scroller.scrollTo(0, 400);
    widget.restVertically();
  })()`);
  // Counted beforehand, because the poll below needs exactly one more. That tells that the tap had
  // the page fetch its configuration again, and only then does the place say something.
  const calls = (await phone.calls("getWidgetConfiguration")).length;
  const place = () => phone.web.evaluate("widget.tPos.y");
  await phone.web.evaluate(
    "widget.dicGroupMap.m_4.widgetsMap[Object.keys(widget.dicGroupMap.m_4.widgetsMap)[9]].touchTap()",
  );
  await expect.poll(async () => (await phone.calls("getWidgetConfiguration")).length).toBe(calls + 1);
  await expect.poll(place).toBe(400);

  // The next key may come while the page draws.
  await tap(".zorvquib-StepperDIC input", 9);
  await phone.page.keyboard.type("1");
  // Renders and reads within one evaluation, so nothing can happen in between. The digit has to be
  // in the focused field at once, not merely after the page has settled.
  expect(await phone.web.evaluate("parent.phone.render(), document.activeElement.value")).toBe("1");
});

test("a long list stays where it is when the phone is turned, though its controls need more room than the data say", async () => {
  await turn("portrait");
  // Until then, what is on show is drawn once more.
  await phone.web.waitForFunction(`widget.width === innerWidth + "px"`);
  await show("stockLong");
  // As by swipes: rows tell their heights when they are seen.
  for (let y = 500; y <= 9000; y += 500) {
    // On a busy machine the phone draws the list once more meanwhile.
    await phone.web.waitForFunction(`(() => {
      widget._scroller?.y.forEach((one) => one.scrollTo(0, ${y}));
      return !!widget._scroller && (widget.restVertically(), true);
    })()`);
    // Waits until the rows at this place are drawn before moving on by another 500. Skipping ahead
    // would leave rows whose heights nobody has learnt, and these are what the test is about.
    await phone.web.waitForFunction("widget._scroller && !widget.zones._BR.renderingRows");
  }
  for (const orientation of ["landscape", "portrait"] as const) {
    await turn(orientation);
    await phone.web.waitForFunction(`widget.width === innerWidth + "px" && widget._scroller`);
    // The same 9000 is expected at both widths, so neither the turn nor the way back may shift the
    // list.
    await expect.poll(() => phone.web.evaluate("widget.tPos.y")).toBe(9000);
  }
});

test("the box in the title row marks all goods, also those that nobody has seen", async () => {
  await show("stockNumbers");
  // The first such box in the page is the one in the title row. The locator below takes the boxes
  // in the first cells of rows.
  await tap(".Android-tristate");
  const boxes = phone.web.locator("td:first-child > .Android-tristate");
  const areChecked = () => boxes.evaluateAll((all) => all.map((box) => box.className.includes("checked")));
  // Rows are added to the page as they come into view. After each swipe the boxes are counted
  // again, and the loop ends when all 21 are there.
  for (let rows = 0; rows < 21; rows = (await areChecked()).length) {
    // Checked at each stop, so a box that came in unmarked is noticed where it appears.
    await expect.poll(areChecked).not.toContain(false);
    await fingers.swipe([100, 500], [100, 200]);
  }
  await expect.poll(areChecked).toEqual(Array(21).fill(true));

  // The phone app hears of each row.
  await show("stockLong");
  await tap(".Android-tristate");
  // The first argument names the unit. The filter keeps out the marks from the shorter list above,
  // which are in the same log.
  const told = async () => (await phone.calls("applyTransactionMarkRow")).filter(([unit]) => unit === "stockLong");
  // Counts different rows, the third argument, so a row that is told twice doesn't make up for one
  // that is missing. The list has 160.
  await expect.poll(async () => new Set((await told()).map(([, , row]) => row)).size).toBe(160);
});

test("who types goes on in a row that comes later when the grid is drawn anew, and finds it in its place", async () => {
  await show("sumsBlocks");
  await phone.web.evaluate(`(() => {
    for (const scroller of widget._scroller.y) scroller.scrollTo(0, 1900);
    widget.restVertically();
  })()`);
  // Found by the exact text of a cell, and searched for anew with each use, because every drawing
  // replaces the row's elements.
  const row = phone.web.locator('tr:has(> td:text-is("Hinges B"))');
  const field = row.locator(".zorvquib-StepperDIC input");
  await fingers.press(field);
  const place = await placeOf(row);
  await phone.page.keyboard.type("1");
  // Draws the grid again and answers in the same evaluation whether the session holds a draft,
  // which is what the typed digits live in until the row is back.
  const drawAnew = () => phone.web.evaluate("parent.phone.render(), !!widget.session.drafts.length");
  await drawAnew();
  await phone.page.keyboard.type("8");
  await drawAnew();
  // Takes away the "8" that was typed right after a drawing. If that key or this one had been
  // lost, the field would not hold "1" here.
  await phone.page.keyboard.press("Backspace");
  await expect.poll(() => field.inputValue()).toBe("1");
  expect(await drawAnew()).toBe(true);
  await phone.page.keyboard.type("47");
  await expect.poll(() => field.inputValue()).toBe("147");
  // The row must be at the very place it had before the three drawings, so that who types doesn't
  // lose sight of it.
  expect(await placeOf(row)).toEqual(place);
  await phone.page.keyboard.press("Enter");
  await expect.poll(async () => (await changes()).at(-1)).toBe("147");
});

test("what was counted last is told when the report goes, and is no count in another one", async () => {
  const before = (await changes()).length;
  const since = async () => (await changes()).slice(before);
  const count = () => tap(".zorvquib-StepperDIC-Operator.plus", 1);
  await show("stock");
  await count();
  // Restarts directly after the tap, while the counting hasn't been ended by another touch. The
  // one entry in the log shows that leaving ends it.
  await phone.evaluate((one) => one.restart());
  await expect.poll(since).toHaveLength(1);

  const values = phone.web.locator(".zorvquib-StepperDIC input");
  await values.nth(1).waitFor();
  // Read before the next count, as the number that the other document has to show.
  const value = await values.nth(1).inputValue();
  await count();
  // Another document has a unit with the same key and the same goods.
  await phone.evaluate((one) => {
    const { getConfiguration, ...report } = one.getReport()!;
    // Wraps the report's own configuration and changes nothing but `mid` in the model. Keys and
    // goods stay alike, so a count that is kept by these alone would turn up in the wrong
    // document.
    const newConfiguration = () => {
      const { model, ...more } = getConfiguration() as { model: object };
      return { ...more, model: { ...model, mid: "M2" } };
    };
    one.report = { ...report, getConfiguration: newConfiguration };
    one.render();
  });
  // There is nothing to poll for when something must not happen, so this leaves time in which a
  // late count could still be told.
  await phone.page.waitForTimeout(1500);
  // The field shows the number from before the second count, and the log has no more than the
  // entry from the restart.
  expect([await values.nth(1).inputValue(), await since()]).toEqual([value, [expect.any(String)]]);
});

test("a finger that scrolls counts nothing", async () => {
  await show("stock");
  const numbers = () =>
    phone.web.locator(".zorvquib-StepperDIC input").evaluateAll((all: any[]) => all.map(({ value }) => value));
  const before = await numbers();
  const [x, y] = await placeOf(phone.web.locator(".zorvquib-StepperDIC-Operator.plus").nth(4), 0.5);
  // As long as a finger that is held to go on counting.
  await fingers.swipe([x, y], [x, y - 150], 60);
  // Proves that the finger has scrolled the list. If it hadn't moved anything, the unchanged
  // numbers would say nothing.
  await expect.poll(() => phone.web.evaluate("widget.tPos.y")).toBeGreaterThan(100);
  await phone.page.waitForTimeout(300);
  expect(await numbers()).toEqual(before);
});

/**
 * Closes the phone that the tests share and puts a tablet with the app in its place, for the tests
 * that follow too. Each of them calls this first and so begins with a freshly opened document.
 */
async function openInApp(title: string): Promise<void> {
  await phone.page.close();
  phone = await simulator.openPhone({ report: "app", device: "tablet" }, { hasTouch: true });
  fingers = await useFingers(phone);
  for (const name of ["Sample reports", "At work", title]) await tap(`text="${name}"`);
}

test("a document is calculated anew while people go on counting, and nothing is lost", async () => {
  await openInApp("What the stock is worth");
  const row = (at: number) => phone.web.locator(`tr:has(> td > .zorvquib-StepperDIC) >> nth=${at}`);
  const before = await Promise.all([1, 2].map((at) => row(at).locator("input").inputValue()));
  const places = await Promise.all(
    [1, 2].map((at) => phone.web.locator(".zorvquib-StepperDIC-Operator.plus").nth(at).boundingBox()),
  );
  // The first touch in the next row ends the counting in this one, and counts.
  for (const { x, y, width, height } of places.flatMap((place) => [place!, place!])) {
    await phone.page.touchscreen.tap(x + width / 2, y + height / 2);
    await phone.page.waitForTimeout(400);
  }
  for (const at of [1, 2]) {
    const count = Number(before[at - 1]) + 2;
    // The price is 2.50 in the first row and 3.50 in the second. With 13 at the start, two taps
    // make 15, and the row has to show 15 × 2.50 = 37.50.
    await expect.poll(() => row(at).innerText()).toContain((count * (1.5 + at)).toFixed(2));
    expect(await row(at).locator("input").inputValue()).toBe(`${count}`);
  }
  expect(simulator.errors).toEqual([]);
});

test("what the server couldn't calculate looks old until it can", async () => {
  await openInApp("What the stock is worth");
  const worth = phone.web.getByText("32.50", { exact: true });
  // An outdated number is shown in italics. The default looks at the worth from before the count,
  // 13 × 2.50 = 32.50; the last line hands over the new one.
  const looksOld = (value = worth) => value.evaluate((cell) => getComputedStyle(cell).fontStyle === "italic");
  expect(await looksOld()).toBe(false);
  await phone.evaluate((one) => one.change({ server: "failing" }));
  await tap(".zorvquib-StepperDIC-Operator.plus", 1);
  // The count is 14 by now, but its worth couldn't be calculated. So 32.50 stays in the page and
  // changes its look.
  await expect.poll(looksOld).toBe(true);
  await phone.evaluate((one) => one.change({ server: "normal" }));
  // The next count asks for it again.
  await tap(".zorvquib-StepperDIC-Operator.plus", 1);
  // The second count makes 15, hence 37.50. The old number has to be gone, and the new one
  // upright.
  await expect.poll(() => worth.count()).toBe(0);
  expect(await looksOld(phone.web.getByText("37.50", { exact: true }))).toBe(false);
});

test("who goes on to the next number after a turn types there, although the document is drawn anew", async () => {
  await openInApp("Stocktaking with its buttons");
  const next = phone.web.locator(".zorvquib-StepperDIC input").nth(2);
  await tap(".zorvquib-StepperDIC input", 1);
  await phone.page.keyboard.type("147");
  await turn("landscape");
  // A handle stays with this very element, whereas the locator `next` finds whichever field is
  // there at the time. Thus the poll below can tell when the document has been drawn anew.
  const before = await next.elementHandle();
  await next.focus();
  await expect.poll(() => before!.evaluate((field) => field.isConnected)).toBe(false);
  // Goes to whatever has the focus, without touching the field again. "258" alone in the new field
  // means that the focus moved over and that the typing replaced the old number.
  await phone.page.keyboard.type("258");
  expect(await next.inputValue()).toBe("258");
});

test("what a refused submit lacked is marked, also where people come later", async () => {
  await openInApp("Report of an accident");
  /** Whether the frame that people see there is red. */
  const isMarked = (at: number) =>
    phone.web.locator(`[k="told-${at}"]`).evaluate((field) => {
      // The frame is at different places depending on the kind of field: on an inner `.prv` or
      // `textarea` if there is one, or else on the field itself.
      const { boxShadow } = getComputedStyle(field.querySelector(".prv, textarea") ?? field);
      return boxShadow.includes("rgb(192, 57, 43)");
    });
  const story = phone.web.locator('[k="told-3"] textarea');
  await story.fill("A rack fell.");
  await tap('text="Submit"');
  await phone.page.locator("#layer").getByText("OK", { exact: true }).click();
  // Only the story was filled in, so it has no mark, while the first field has one.
  expect([await isMarked(0), await isMarked(3)]).toEqual([true, false]);
  await turn("landscape");
  await story.waitFor();
  // The last ones haven't been on show so far.
  while (!(await phone.web.locator('[k="told-8"]').count())) await fingers.swipe([600, 600], [600, 200]);
  // Fields that were drawn after the refusal carry their marks too, and the story still has none
  // after the turn.
  expect([await isMarked(3), await isMarked(5), await isMarked(8)]).toEqual([false, true, true]);
});

test("a window over a document closes after an edit in it was given up", async () => {
  await openInApp("Stocktaking with its buttons");
  await tap('text="Remarks"');
  const field = phone.web.getByText("None", { exact: true });
  await tap('text="None"');
  // Without a position this takes the first button, which gives the edit up. The window below must
  // stay open then, and close by its own button.
  await tap(`${POPUP} .zorvquib-Editor-button`);
  expect(await field.isVisible()).toBe(true);
  await tap(".zorvquib-DocInfoWindow-close");
  await expect.poll(() => field.isVisible()).toBe(false);
});

test("what is typed stays with its supplier, although the next one has the same articles", async () => {
  await openInApp("Articles of a supplier");
  const counts = phone.web.locator(".zorvquib-StepperDIC input");
  const first = async () => [await counts.nth(0).inputValue(), await counts.nth(1).inputValue()];
  await tap(".zorvquib-StepperDIC input");
  await phone.page.keyboard.type("8");
  await phone.page.keyboard.press("Enter");
  // A new number, and not more digits of that one.
  await tap(".zorvquib-StepperDIC input");
  // The new number isn't confirmed by a key. The tap on the other supplier is what ends the
  // typing, and 77 must be kept for the first one.
  await phone.page.keyboard.type("77");
  // The field keeps the focus while the rows change.
  await tap('text="Calder"');
  await expect.poll(first).toEqual(["21", "14"]);
  // Counts in the other supplier's second article: 14 becomes 15 there, and must still be 14 for
  // the first supplier, whose article has the same key.
  await tap(".zorvquib-StepperDIC-Operator.plus", 1);
  await tap('text="Bright"');
  await expect.poll(first).toEqual(["77", "14"]);
  await tap('text="Calder"');
  await expect.poll(first).toEqual(["21", "15"]);
  expect(simulator.errors).toEqual([]);
});

test("names stand beside their numbers in a list that has changed out of sight", async () => {
  await openInApp("Articles of a supplier");
  const name = phone.web.locator('td[r]:has-text("Hinges")');
  const control = phone.web.locator("td[r]:has(.plus)").nth(3);
  /** Until the list has the other supplier's rows. */
  const choose = async (supplier: string) => {
    // Holds the element of the present list. When it is no longer in the document, the rows have
    // been replaced, even if the new list has the same name in it.
    const former = await name.elementHandle();
    await tap(`text="${supplier}"`);
    await expect.poll(() => former!.evaluate((node) => node.isConnected)).toBe(false);
  };
  // Compares the tops of the name and of the control in its row, which may differ by less than
  // half a pixel.
  const expectLevel = () =>
    expect.poll(async () => (await name.boundingBox())!.y - (await control.boundingBox())!.y).toBeCloseTo(0, 0);
  // The list is put away first, so that its rows change while nobody sees them, and is measured
  // after it has come back. The second half does the same with a graph in the list's place.
  await tap(".mn");
  await choose("Calder");
  await tap(".rs");
  await expectLevel();
  await phone.web.evaluate(`zorvApp.rootController.getCurrent().view.showLayout({ k: "L3" })`);
  await tap(".tbGraph");
  await choose("Dunmore");
  await tap(".tbGrid");
  await expectLevel();
  expect(simulator.errors).toEqual([]);
});

test("each of two grids is submitted by its own button, also when that waits for a network", async () => {
  await openInApp("Stock of the warehouse");
  const said = () => phone.page.locator("#layer").innerText();
  const count = () => phone.web.locator(".zorvquib-StepperDIC input").nth(1).inputValue();
  // Matches a whole cell of one capital letter and one digit, so it finds the shelf both as "A1"
  // and after the edit to "Z9".
  const shelf = phone.web.locator("td", { hasText: /^[A-Z]\d$/ }).first();
  const showLayout = (k: string) =>
    phone.web.evaluate(`zorvApp.rootController.getCurrent().view.showLayout({ k: "${k}" })`);
  // Leaves an edit in the grid of L1 that isn't submitted. The button in L2 must send that
  // layout's edit and leave this one alone.
  await tap(".zorvquib-StepperDIC-Operator.plus", 1);
  await showLayout("L2");
  await tap('text="A1"');
  await phone.web.locator(`${POPUP} input`).fill("Z9");
  await tap(`${POPUP} .zorvquib-Editor-button`, 1);
  await phone.evaluate((one) => one.change({ network: "offline" }));
  await tap('text="Submit"');
  await expect.poll(said).toContain("will be submitted");
  await phone.evaluate((one) => one.change({ network: "online" }));
  await expect.poll(said).toContain("successfully submitted");
  await showLayout("L1");
  // 8 is still there as an open edit, as "Discard" proves by bringing back 7. Had it been
  // submitted along with the shelf, there would be nothing to discard.
  await expect.poll(count).toBe("8");
  await tap('text="Discard"');
  await expect.poll(count).toBe("7");
  await showLayout("L2");
  // The shelf keeps its new name: discarding in the one grid doesn't touch what the other has
  // submitted.
  await expect.poll(() => shelf.textContent()).toBe("Z9");
  expect(simulator.errors).toEqual([]);
});

test("names stand beside their numbers when a count follows a choice that has failed", async () => {
  await openInApp("Goods, and what comes after");
  await phone.web.locator(".zorvquib-StepperDIC").first().waitFor();
  await phone.web.evaluate(`zorvApp.rootController.getCurrent().view.showLayout({ k: "one" })`);
  await phone.web.getByText("C", { exact: true }).waitFor();
  // Set after the layout and its choices are there, so that the failure hits the choice of "C" and
  // nothing before it.
  await phone.evaluate((one) => one.change({ server: "failing" }));
  await tap('text="C"');
  await phone.page.getByText("OK", { exact: true }).click();
  await phone.evaluate((one) => one.change({ server: "normal" }));
  await tap(".zorvquib-StepperDIC-Operator.plus", 1);
  const topOf = async (selector: string) => (await phone.web.locator(selector).last().boundingBox())!.y;
  // Waits for the worth that the server calculates after the count. The places are compared once
  // the rows with the new numbers are in.
  await expect.poll(() => phone.web.getByText("180", { exact: true }).count()).toBe(1);
  await expect
    .poll(async () =>
      Math.abs((await topOf('td:has-text("Adhesive")')) - (await topOf("td:has(.zorvquib-StepperDIC)"))),
    )
    .toBeLessThan(2);
  expect(simulator.errors).toEqual([]);
});
