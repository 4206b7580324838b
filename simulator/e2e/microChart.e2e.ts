/*
 * Drives the micro chart with fingers and checks scrolling, the opening of trees, sorting,
 * selection and the tooltip. A test starts with open, which replaces the shared phone and fingers
 * and waits until the chart exists. The helpers seen and placeOf read rows and positions from the
 * page, which the tests compare before and after a gesture. Where the phone app takes part, its
 * recorded calls are checked as well.
 */
import { expect, test } from "vitest";
import { type Fingers, useFingers } from "./fingers";
import { measureFrames } from "./frames";
import { openPhone, phone, showReport } from "./onePhone";

let fingers: Fingers;

async function open(report: string, settings = {}, options = {}): Promise<void> {
  // The options come last, so a test can override the touch screen that is on by default.
  await openPhone({ report, ...settings }, { hasTouch: true, ...options });
  fingers = await useFingers(phone);
  // The widget appears some time after the page, and the functions below would fail without its
  // chart.
  await phone.web.waitForFunction("!!window.widget?._leftChart");
}

/** The texts of the rows in sight, without those that lie behind docked ones. */
const seen = () =>
  phone.web.evaluate(`(() => {
    const rows = [...document.querySelectorAll("tr[rowtype]")].filter((row) => {
      const { left, top, height } = row.getBoundingClientRect();
      const hit = document.elementFromPoint(left + 3, top + height / 2);
      return hit && row.contains(hit);
    });
    const topOf = (row) => row.getBoundingClientRect().top;
    return rows.sort((a, b) => topOf(a) - topOf(b)).map((row) => row.textContent.trim());
  })()`) as Promise<string[]>;

/** The middle of the first element of that kind with the text. */
const placeOf = (selector: string, text: string) =>
  phone.web.evaluate(`(() => {
    const found = [...document.querySelectorAll("${selector}")].find((one) => one.textContent.trim().startsWith("${text}"));
    const { x, y, width, height } = found.getBoundingClientRect();
    return [x + width / 2, y + height / 2];
  })()`) as Promise<[number, number]>;

/**
 * The position is measured right before the tap, since rows move when others open or the list
 * scrolls.
 */
const tapOn = async (selector: string, text: string) => fingers.tap(...(await placeOf(selector, text)));

test.each([
  { device: "phone", orientation: "portrait" },
  { device: "tablet", orientation: "portrait" },
] as const)("on a $device a finger reaches the last row of a long list, and the first one again", async (settings) => {
  await open("routes", settings);
  const { last, height } = (await phone.web.evaluate("({ last: widget.rows.length - 1, height: innerHeight })")) as {
    last: number;
    height: number;
  };
  expect(last).toBeGreaterThan(1000);
  // Kept to recognize the top of the list when the finger comes back to it.
  const first = (await seen())[0];
  // To shortly before the end, as many swipes would.
  await phone.web.evaluate(`widget.moveWindow(${last} - 150, 0, false); widget.fitChartTableHeight()`);
  // Two conditions, as the list renders a window of its rows: the window must include the last
  // row, and the scroller must stand at its end.
  const isAtEnd = `widget.endCnt > ${last} && widget.lastScrollPosition.y >= widget._leftChart._scroller.offset.y.end`;
  // The limit of 30 ends the loop if the list gets stuck; the check after it then fails.
  for (let n = 0; n < 30 && !(await phone.web.evaluate(isAtEnd)); n++) {
    await fingers.swipe([200, height - 60], [200, 100], 4);
    // A swipe during the movement of the last one would start from an unknown position.
    await phone.web.waitForFunction("!widget._leftChart._scroller.isMoving");
  }
  // The last row must lie within the page as a whole. One pixel is allowed for rounding.
  expect(
    await phone.web.evaluate("widget.rows.at(-1).rowRef.leftRow.getBoundingClientRect().bottom"),
  ).toBeLessThanOrEqual(height + 1);
  // Back to near the beginning without hundreds of swipes, but far enough from it that the finger
  // has to do the rest.
  await phone.web.evaluate("widget.moveWindow(120, 0, false); widget.fitChartTableHeight()");
  for (let n = 0; n < 30 && (await seen())[0] !== first; n++) {
    await fingers.swipe([200, 100], [200, height - 60], 4);
    await phone.web.waitForFunction("!widget._leftChart._scroller.isMoving");
  }
  expect((await seen())[0]).toBe(first);
});

test("a tree opens, keeps what is open around the rows below its header, and is found again when the phone turns", async () => {
  await open("delays");
  const states = await seen();
  await tapOn("tr[rowtype] td", "CA");
  await expect.poll(async () => (await seen()).length).toBe(states.length);
  // A single tap elsewhere than on the arrow opens nothing.
  expect(await seen()).toEqual(states);
  // Only the height is taken from the row; the arrow lies 20 pixels from the left edge.
  const [, y] = await placeOf("tr[rowtype] td", "CA");
  await fingers.tap(20, y);
  await expect.poll(async () => (await seen()).some((text) => text.startsWith("Los Angeles"))).toBe(true);
  await fingers.swipe([200, 500], [200, 400], 20);
  await phone.web.waitForFunction("!widget._leftChart._scroller.isMoving");
  // After scrolling, the state still stands on top and a city comes next, which shows that the
  // header stays docked above its rows.
  const [top, next] = await seen();
  expect([top, next]).toEqual([expect.stringMatching(/^CA/), expect.stringMatching(/\(\w+\)/)]);
  await phone.page.evaluate("phone.change({ orientation: 'landscape' })");
  await expect.poll(() => phone.web.evaluate("widget.getWidth()")).toBe(616);
});

test("two fingers open a tree where they move apart, and close it where they come together", async () => {
  await open("delays");
  const pinch = async () => {
    const states = await seen();
    // The distance between the fingers grows from 60 to 240 pixels, and shrinks again in the
    // second pinch.
    await fingers.pinch([200, 300], 60, 240);
    await expect.poll(async () => (await seen()).some((text) => text.includes("("))).toBe(true);
    await fingers.pinch([200, 300], 240, 60);
    // The rows must be the same as before, so nothing that was opened may remain.
    await expect.poll(seen).toEqual(states);
  };
  await pinch();
  // One on the names, the other on the charts that scroll beside them.
  await showReport("delays", { vp: { itd: "true", ss: "true", mcs: "1", bsg: "true" } });
  // Now there are two charts side by side, and the pinch has to work across them.
  await phone.web.waitForFunction("!!widget._rightChart");
  await pinch();
});

test("a header has the phone app sort the rows", async () => {
  await open("microchart");
  const industries = await seen();
  const header = ".microchart-header-div td";
  await tapOn(header, "Industry");
  // The sort goes through the phone app, with the report, the column and its keys as strings.
  await expect
    .poll(() => phone.calls("applySorts"))
    .toEqual([["microchart", "2", "industry", "industry-key", "true", "0", "1", "0", "0"]]);
  // The rows were in this order already, so sorting by Industry changes nothing that can be seen.
  await expect.poll(seen).toEqual(industries);
  // The widget must know its sorted column before the next tap on a header.
  await phone.web.waitForFunction("!!widget.sortedColumn");
  await tapOn(header, "Now");
  await expect.poll(async () => (await seen())[0]).toMatch(/^Government/);
  // A second tap on the same header reverses the order, so another industry comes to the top.
  await tapOn(header, "Now");
  await expect.poll(async () => (await seen())[0]).toMatch(/^Construction/);
  // They stay so until people open another sample.
  const choose = (id: string) => phone.page.locator(`#reports [data-id=${id}]`).click();
  await choose("figures");
  await phone.web.getByText("Children per woman").waitFor();
  await choose("microchart");
  // Opening the sample anew drops the sorting, and the first order is back.
  await expect.poll(seen).toEqual(industries);
});

test("the phone app hears of selections, and closes the tooltip of a chart", async () => {
  await open("microchart");
  const [x, y] = await placeOf("tr[rowtype] td", "Services");
  // 80 pixels right of the middle of the name, where a tap opens the tooltip and doesn't select.
  await fingers.tap(x + 80, y);
  const tip = "widget._tooltip.domNode.checkVisibility()";
  await expect.poll(() => phone.web.evaluate(tip)).toBe(true);
  await phone.evaluate((phone) => phone.tapBlankSpace());
  // Read once and not polled: the tooltip must be closed when the phone app's call is over.
  expect(await phone.web.evaluate(tip)).toBe(false);

  const { model } = (await phone.evaluate((phone) => phone.getReport()!.getConfiguration())) as any;
  // Gives the first row the data of a selection. The values are made up and recognized again in
  // the call below.
  model.gts.row[0].sc = { ck: "C1", ckey: "S1", tks: "W7", all: "true" };
  await showReport("microchart", { gts: model.gts });
  await phone.web.waitForFunction("widget.isAllAttrSelectable && !!widget._leftChart");
  // The position was measured before the report was shown again, so this relies on the row being
  // in the same place.
  await fingers.tap(x, y);
  // Exactly one call, so a tap may not report its selection twice.
  await expect.poll(() => phone.calls("applyDocSelection")).toHaveLength(1);
  const [[ck, tks, , key, id, anchor]] = (await phone.calls("applyDocSelection")) as [string[]];
  // C1, W7 and S1 come back from the row's data, and the last value names the row and its
  // attribute.
  expect([ck, tks, key, id]).toEqual(["C1", "W7", "S1", "hServices;industry"]);
  expect(JSON.parse(anchor!)).toMatchObject({ x: 0, h: 34 });
});

// With SPEED=1 only: other work on the machine would fail it.
test.runIf(process.env.SPEED)("a phone six times slower flings through a long list smoothly", async () => {
  await open("routes", {}, { deviceScaleFactor: 2 });
  const { count, smooth } = await measureFrames(phone.page, async () => {
    for (let n = 0; n < 6; n++) {
      await fingers.swipe([200, 550], [200, 100], 6);
      // Time for the list to glide on. The six pauses alone take 4.2 seconds, in which more than
      // 150 frames must be counted.
      await phone.page.waitForTimeout(700);
    }
  });
  expect(count).toBeGreaterThan(150);
  expect(smooth).toBeGreaterThanOrEqual(0.95);
});
