/** Maps under the finger. */
import { afterAll, beforeAll, expect, test } from "vitest";
import { type OpenPhone, type Simulator, startSimulator } from "./browser";
import { placeOf, useFingers } from "./fingers";
import { measureFrames } from "./frames";
import { openSection } from "./section";

/**
 * One simulator serves all tests of the file, and each test opens a phone of its own on it. The
 * tests read simulator.errors at their end without emptying it.
 */
let simulator: Simulator;

beforeAll(async () => {
  simulator = await startSimulator();
});
afterAll(() => simulator.close());

const open = (report: string): Promise<OpenPhone> =>
  simulator.openPhone({ report, device: "tablet", orientation: "landscape" }, { hasTouch: true });

/** The middle of a shape. */
async function find({ web }: OpenPhone, name: string, row = 0, column = 0): Promise<[number, number]> {
  // The function runs in the page and sees nothing of this scope, so row, column and name travel
  // along as its argument. Until the page has defined getCenterForAutoTest, the optional call
  // answers undefined instead of throwing, so that find may start right after the phone was
  // opened.
  const center = () =>
    web.evaluate(([r, c, shape]) => (window as any).getCenterForAutoTest?.(r, c, shape), [row, column, name] as const);
  // A missing function or answer counts as -1 and keeps the poll going until the shape has a place
  // to the right of 0.
  await expect.poll(async () => ((await center())?.x ?? -1) > 0).toBe(true);
  // Until the maps are there, a notice lies over them.
  await web.locator(".quib-loading").waitFor({ state: "hidden" });
  // Asked once more, now that the notice is gone: the point then belongs to the map as it lies
  // when the finger comes down.
  const { x, y } = await center();
  return [x, y];
}

test("a tap selects the area, a second one takes the selection back", async () => {
  const phone = await open("imagelayout");
  const texas = await find(phone, "Texas");
  const fingers = await useFingers(phone);
  await fingers.tap(...texas);
  // The first call is awaited before the second tap, so that each tap can be matched with its own
  // call.
  await expect.poll(() => phone.calls("applyDocSelection")).toHaveLength(1);
  await fingers.tap(...texas);
  await expect.poll(() => phone.calls("applyDocSelection")).toHaveLength(2);
  // The fifth argument of a call names the chosen element: the state after the first tap, the
  // entry for all after the second.
  const elements = (await phone.calls("applyDocSelection")).map((call) => call[4]);
  expect(elements).toEqual(["hTexas;state", "OA:(All)"]);
  expect(simulator.errors).toEqual([]);
});

test("an answer without a map counts as none", async () => {
  const { web } = await simulator.openPhone({ report: "imagelayout", server: "empty" });
  await web.getByText("The Image Map / Shape file cannot be found.").waitFor();
});

test("each map of a table has its tooltip, fingers zoom them, and one without a file says so", async () => {
  const phone = await open("imageMatrix");
  const { web } = phone;
  const fingers = await useFingers(phone);
  const tooltip = web.locator(".zorvquib-ImageLayout-tooltip");
  const missing = web.getByText("The Image Map / Shape file cannot be found.");
  // The last map's answer has come.
  await missing.waitFor();
  // Both maps have a Texas, in columns 0 and 1 of the same row. The different ranges in the
  // tooltip tell which of the two maps has answered.
  await fingers.tap(...(await find(phone, "Texas", 0, 0)));
  await expect.poll(() => tooltip.innerText()).toContain("<$10,000");
  await fingers.tap(...(await find(phone, "Texas", 0, 1)));
  await expect.poll(() => tooltip.innerText()).toContain("$10,000 to $14,999");
  // Counted after the taps: exactly one map of the table may show the notice, the others must have
  // been drawn.
  expect(await missing.count()).toBe(1);

  // clientWidth is a width of the layout and ignores CSS transforms. It grows when the map itself
  // is laid out larger, not when its picture is merely stretched.
  const width = () =>
    web
      .locator(".subImageLayout-subParent")
      .first()
      .evaluate((node) => node.clientWidth);
  const before = await width();
  // From 100 to 180 is a factor of 1.8. The check below asks for more than 1.5, which leaves room
  // for what the gesture loses at its start.
  await fingers.pinch([600, 400], 100, 180);
  await expect.poll(width).toBeGreaterThan(before * 1.5);
  expect(simulator.errors).toEqual([]);
});

test("zoomed maps stay under the finger, down to the last one", async () => {
  const phone = await simulator.openPhone({ report: "imageMatrix" }, { hasTouch: true });
  await find(phone, "Texas");
  const fingers = await useFingers(phone);
  await fingers.pinch([180, 300], 100, 220);
  const [first, last] = ["<$10,000", "$200,000+"].map((title) => phone.web.getByText(title, { exact: true }));
  const top = async () => (await first!.boundingBox())!.y;
  // The zoom has been laid out once the title has its final height. Swipes before that would be
  // measured against positions that still change.
  await expect.poll(async () => (await first!.boundingBox())!.height).toBe(50);
  // Playwright measures boxes from the corner of the whole page, also for elements inside the web
  // view, so the titles can be compared with this frame directly.
  const frame = (await phone.page.locator("#webView").boundingBox())!;
  // Maps that were never in view have no element.
  const isThere = async () => !!(await last!.count()) && (await last!.boundingBox())!.y < frame.y + frame.height / 2;
  // Swipes until the last title stands in the upper half of the web view. Eight attempts are the
  // limit, so that maps which never get there fail the check after the loop instead of swiping on
  // forever.
  for (let count = 0; count < 8 && !(await isThere()); count++) {
    const before = await top();
    // The finger itself moves 500 pixels. With the limit of 1200 below, up to 700 are left for the
    // momentum; a larger step means that the maps have jumped.
    await fingers.swipe([180, 550], [180, 50], 12);
    // Its momentum carries it on a little.
    expect(before - (await top())).toBeLessThan(1200);
    await placeOf(first!);
  }
  expect(await isThere()).toBe(true);
  expect(simulator.errors).toEqual([]);
});

test("pictures, photos and the page's map under a finger", async () => {
  const { page, web, press, sample } = await openSection(simulator, "Pictures, photos and maps");

  const carousel = sample("One picture at a time");
  await press(carousel.locator("img").first());
  const whole = web.locator(".image-FullScreen img");
  // With 0 digits, toBeCloseTo accepts a difference of less than half a pixel, so fractions in the
  // layout don't matter. The poll waits until the picture has grown to the full width.
  await expect
    .poll(async () => (await whole.boundingBox())?.width)
    .toBeCloseTo((await page.locator("#webView").boundingBox())!.width, 0);
  await press(whole);
  await whole.waitFor({ state: "detached" });

  const photos = sample("Adds photos");
  await press(photos.getByText("Add photo"));
  // The camera belongs to the page around the web view, so its button is looked for in page and
  // not in the sample.
  await page.getByRole("button", { name: "Take" }).click();
  await expect.poll(() => photos.locator(".badgeText").textContent()).toBe("1");

  const map = sample("A map");
  // The bubbles are the titled elements of the map, and their widths stand for the values that
  // they show.
  const sizes = () =>
    map.locator(".zorv-googleMap [title]").evaluateAll((bubbles) => bubbles.map((node) => node.clientWidth));
  const before = await sizes();
  await press(map.locator(".zorvquib-AndroidDropDownList"));
  // The choices of this drop-down are drawn in a layer above the web view, not beside the control
  // that opened them.
  await page.locator("#layer").getByText("Hurricanes").click();
  await expect.poll(sizes).not.toEqual(before);
  // The poll would also end if bubbles had vanished. The same number as before shows that they
  // only changed in size.
  expect(await sizes()).toHaveLength(before.length);
  await press(map.locator("[title=Juneau]"));
  await map.getByRole("cell", { name: "Juneau" }).waitFor();
  expect(simulator.errors).toEqual([]);
});

test("photos of a document keep their rows when the phone is turned, and go with it when people agree", async () => {
  const phone = await simulator.openPhone({ report: "app" }, { hasTouch: true });
  const { page, web } = phone;
  const fingers = await useFingers(phone);
  const press = (text: string, nth = 0) => fingers.press(web.getByText(text, { exact: true }).nth(nth));
  const take = async (nth = 0) => {
    await fingers.press(web.locator(".zorvquib-PhotoUploader").nth(nth));
    await page.getByRole("button", { name: "Take" }).click();
  };
  // Uploaders without photos are marked as empty and left out, so an empty array means that no
  // uploader holds a photo.
  const badges = () => web.locator(".zorvquib-PhotoUploader:not(.empty) .badgeText").allTextContents();
  // Joins the node's key with the row of the last cell in each reported change: "goods" and row 1
  // become "goods1".
  const rows = async () =>
    (await phone.calls("applyTransactionDataChange")).map(
      ([nodeKey, , cells]) => nodeKey + JSON.parse(cells!).at(-1).rowOrdinal,
    );
  for (const name of ["Sample reports", "At work", "Photos of a delivery"]) await press(name);

  await take();
  await phone.evaluate((phone) => phone.change({ orientation: "landscape" }));
  // Wider than 250 pixels is reached only after the turn has been laid out. The next photo must
  // not be taken before that.
  await expect
    .poll(async () => (await web.locator(".zorvquib-PhotoUploader").first().boundingBox())?.width)
    .toBeGreaterThan(250);
  await take();
  await take(1);
  await expect.poll(badges).toEqual(["2", "1"]);
  // The second photo of the goods gets row 1 although the phone was turned after the first one,
  // and the papers count from 0 on their own.
  await expect.poll(rows).toEqual(["goods0", "goods1", "papers0"]);

  await press("Discard");
  await expect.poll(badges).toEqual([]);
  // Submitting after the discard proves that the changes are gone from the document too, and not
  // just from the badges.
  await press("Submit");
  await page.locator("#layer").getByText("You haven't made any changes to submit.").waitFor();

  await take();
  await expect.poll(badges).toEqual(["1"]);
  // The first way back is cancelled and the document stays open; the second is agreed to and
  // leaves it. Each round waits until its question has been removed, otherwise the next click on
  // the back button would meet it.
  for (const answer of ["Cancel", "OK"]) {
    await page.locator("#back").click();
    await press(answer);
    await web.getByText(answer, { exact: true }).waitFor({ state: "detached" });
  }
  await press("Photos of a delivery");
  // An empty list of badges proves something only when the uploaders are there.
  await web.locator(".zorvquib-PhotoUploader").first().waitFor();
  expect([await badges(), await web.getByText("not submitted").count()]).toEqual([[], 0]);
  expect(simulator.errors).toEqual([]);
});

test("the phone app draws the map where it does so", async () => {
  const { page } = await openSection(simulator, "Pictures, photos and maps", { maps: "app" });
  // With this setting the bubbles are found in the layer above the web view, whereas the other map
  // test finds them inside the sample.
  await page.locator("#layer [title=Juneau]").waitFor();
});

// With SPEED=1 only: other work on the machine would fail it.
test.runIf(process.env.SPEED)("a phone six times slower follows the finger over its maps", async () => {
  const phone = await simulator.openPhone({ report: "imageMatrix" }, { hasTouch: true });
  await find(phone, "Texas");
  const fingers = await useFingers(phone);
  const { count, smooth } = await measureFrames(phone.page, async () => {
    await fingers.swipe([180, 500], [180, 60], 60);
    await fingers.swipe([180, 100], [180, 540], 60);
  });
  // The share of smooth frames says little when few were drawn, so their number is checked first.
  expect(count).toBeGreaterThan(60);
  expect(smooth).toBeGreaterThan(0.95);
});
