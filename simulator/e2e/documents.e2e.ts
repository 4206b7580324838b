/** A document of the app under a finger: its layouts, panels, links, information windows and filters. */
import { expect, test } from "vitest";
import { type Fingers, placeOf, useFingers } from "./fingers";
import { measureFrames } from "./frames";
import { openPhone, phone } from "./onePhone";

/**
 * Nothing can be pressed before this is set. `open` sets it, and the one test that opens the phone
 * by itself has to do the same before its first tap.
 */
let fingers: Fingers;
const WORLD = "The world in figures";
/**
 * A function and not a value, so that `expect.poll(text)` reads the page anew with each try.
 * `innerText` leaves out what styles hide, so a text that is in the page but not displayed counts
 * as absent.
 */
const text = () => phone.web.locator("body").innerText();

/**
 * `nth` counts from 0 among the matches in the whole page. A text in inner quotes has to match in
 * full and in its case; without them, as in `text=(All)`, a part is enough.
 */
const tap = (selector: string, nth = 0) => fingers.press(phone.web.locator(selector).nth(nth));

/**
 * Goes the way people go: the samples, a folder, then the title. The names are matched in full, so
 * a title that merely contains another one isn't taken for it.
 */
async function open(title: string, folder = "The world") {
  await openPhone({ report: "app" }, { hasTouch: true });
  fingers = await useFingers(phone);
  for (const name of ["Sample reports", folder, title]) {
    await tap(`text="${name}"`);
  }
  // Playwright would wait for something visible by default. Here it is enough that the first unit
  // is in the page, so a test that needs to see something has to wait for that itself.
  await phone.web.locator(".zorvquib-DocSubsection > *").first().waitFor({ state: "attached" });
}

test("a panel follows a swipe, the layout scrolls, and its links lead on and back", async () => {
  await open(WORLD);
  const chosen = phone.web.locator(".selector-btnbar .selected");
  // Asserted before the swipe, so that "How old" afterwards is the work of the finger and not how
  // the panel came up.
  await expect.poll(() => chosen.innerText()).toBe("How many");
  // The height decides what moves: at 370 the finger is on the panel, while the same movement to
  // the left at 100 turns the whole layout in the next test.
  await fingers.swipe([300, 370], [60, 370]);
  await expect.poll(() => chosen.innerText()).toBe("How old");

  await fingers.swipe([180, 500], [180, 100]);
  await phone.web.locator(".hasLink").first().waitFor();
  await expect
    .poll(() => phone.web.evaluate(() => (window as any).zorvApp.rootController.getCurrent().ttl))
    .toBeTruthy();
  await tap(".hasLink");
  // The first link opens a window over the document. The steps below leave by two ways: the
  // phone's own back button after following a link in the window, and `goBack()` of the web app
  // while the window is still open.
  await expect.poll(text).toContain("62 countries");
  // The window closes behind what it leads to, and the document is where it was.
  await tap('text="See all figures"');
  await expect.poll(text).toContain("Argentina");
  await phone.page.locator("#back").click();
  await expect.poll(text).not.toContain("Argentina");
  await tap(".hasLink");
  await expect.poll(text).toContain("62 countries");
  // `goBack()` has to answer true here, as there is a window that it can close. The poll in the
  // next line then shows that it did.
  expect(await phone.web.evaluate(() => (window as any).zorvApp.goBack())).toBe(true);
  await expect.poll(text).not.toContain("62 countries");

  // The second link leads straight to the figures, without a window between. One step back
  // therefore has to end at the document itself.
  await tap(".hasLink", 1);
  await expect.poll(text).toContain("Argentina");
  await phone.web.evaluate(() => (window as any).zorvApp.goBack());
  await expect.poll(text).toContain("Where people live");
});

test("a swipe turns to the next layout, where a choice filters the grid", async () => {
  await open(WORLD);
  await fingers.swipe([330, 100], [40, 100]);
  await expect.poll(text).toContain("Countries in 2005");
  await expect.poll(text).toContain("Afghanistan");
  // The page that was left is gone.
  await expect.poll(text).not.toContain("Where people live");
  await tap("text=(All)");
  // The list of choices comes up after the tap on "(All)", so its entry is awaited before a finger
  // goes for it.
  await phone.web.locator('text="Sub-Sahara"').waitFor();
  await tap('text="Sub-Sahara"');
  await expect.poll(text).not.toContain("Afghanistan");
  // That Afghanistan is gone would also be true of an empty grid. Kenya shows that the rows of the
  // chosen region are there.
  expect(await text()).toContain("Kenya");
});

test("what stands below a list comes up and shows when a choice makes the list shorter", async () => {
  await open("Countries of a region");
  await expect.poll(text).toContain("Afghanistan");
  // Makes sure that "Source" is out of the page's text while the list is long. Without this the
  // check after the choice would pass even if nothing had moved.
  expect(await text()).not.toContain("Source");
  await tap(".zorvquib-ui-Pulldown-text");
  await tap('.ctrl-popup-list .item:has-text("Middle East")');
  await expect.poll(text).toContain("Source");
  // The frame around the list is as short.
  const bottomOf = (selector: string) =>
    phone.web
      .locator(`.zorvquib-portlet-${selector} >> nth=-1`)
      .evaluate((node) => Math.round(node.getBoundingClientRect().bottom));
  // Both checks take the last match in the page and compare bottoms rounded to whole pixels. The
  // first proves that the frame has shrunk, the second that its shadow ends where it does.
  expect(await bottomOf("container")).toBeLessThan(400);
  expect(await bottomOf("slot-shadow")).toBe(await bottomOf("container"));
});

test("a row chooses what another grid shows, and stays chosen when the next one comes to nothing", async () => {
  await open("Regions in rows");
  // Answers the texts of all chosen rows. Comparing with a list of one entry thus also proves that
  // no second row is marked, such as the one whose data didn't come.
  const chosen = () => phone.web.locator(".ig-selected-row").allTextContents();
  await tap("text=Europe");
  await expect.poll(text).not.toContain("Argentina");
  expect(await text()).toContain("Austria");
  // Set after Argentina has gone, when the answer for Europe is there. Earlier, the failure could
  // hit the first choice, and there would be no chosen row to fall back to.
  await phone.evaluate((phone) => phone.change({ server: "failing" }));
  await tap("text=America");
  await phone.page.getByRole("button", { name: "OK" }).click();
  expect(await chosen()).toEqual([expect.stringContaining("Europe")]);
  // The same when people stop waiting for it.
  await phone.evaluate((phone) => phone.change({ server: "slow" }));
  await tap("text=America");
  // The way back is pressed while the request is still under way. Without this wait the press
  // could come before the app has begun to load, and would then mean something else.
  await phone.page.getByText("Loading", { exact: true }).waitFor();
  await phone.page.locator("#back").click();
  await expect.poll(chosen).toEqual([expect.stringContaining("Europe")]);
});

test("a layout that can't be fetched leaves the way back, and comes with the next try", async () => {
  await open(WORLD);
  await phone.evaluate((phone) => phone.change({ server: "failing" }));
  await fingers.swipe([330, 100], [40, 100]);
  const confirm = phone.page.getByRole("button", { name: "OK" });
  await confirm.click();
  await phone.evaluate((phone) => phone.change({ server: "normal" }));
  // The old layout has to be gone although the new one never came. So the swipe did turn the page,
  // and the next one, from left to right, has a way to go back.
  await expect.poll(text).not.toContain("Where people live");
  await fingers.swipe([40, 300], [330, 300]);
  await expect.poll(text).toContain("Where people live");
  // The page has settled.
  await expect.poll(() => phone.web.locator(".pre-loader").count()).toBe(0);
  // The same swipe as the one that failed. Nothing is opened anew in between, so this shows that a
  // failure isn't remembered for that layout.
  await fingers.swipe([330, 100], [40, 100]);
  await expect.poll(text).toContain("Afghanistan");
});

test("choices wait until they are applied, and a filter closes under its title", async () => {
  await open(WORLD);
  await fingers.swipe([330, 100], [40, 100]);
  await expect.poll(text).toContain("Afghanistan");
  // The names of the layouts lie over it for a moment.
  const isFree = () =>
    phone.web.locator(".tbDown").evaluate((button) => {
      const { x, y, width, height } = button.getBoundingClientRect();
      // `elementFromPoint` answers the topmost element at the middle of the button. `contains` is
      // true for the button itself and for what is inside it, and false for anything that lies
      // over it or for null.
      return button.contains(document.elementFromPoint(x + width / 2, y + height / 2));
    });
  await expect.poll(isFree).toBe(true);
  await tap(".tbDown");
  await phone.web.locator('text="Auto-Apply changes"').waitFor();
  // Switches off what applies choices at once. The "Apply" button that is awaited next is the sign
  // that the switch has taken effect.
  await tap('text="Auto-Apply changes"');
  await phone.web.locator('text="Apply"').waitFor();
  await tap("text=(All)");
  await phone.web.locator('text="South Asia"').waitFor();
  await tap('text="South Asia"');
  // Once the other region is out of the text, the list of choices has closed. Then Argentina has
  // to be there still, because the choice of South Asia waits for "Apply".
  await expect.poll(text).not.toContain("Sub-Sahara");
  expect(await text()).toContain("Argentina");
  await tap('text="Apply"');
  await expect.poll(text).not.toContain("Argentina");
  // Clearing takes effect without another tap on "Apply", and the filter shows "(All)" again. That
  // is the text that has to vanish when a tap on the title folds the filter.
  await tap('text="Clear"');
  await expect.poll(text).toContain("Argentina");
  await tap('text="Region"');
  await expect.poll(text).not.toContain("(All)");
});

test("a button offers its links, and a note fills the page and comes back", async () => {
  await open("Two countries");
  const frame = phone.web.locator(".zorvquib-portlet-container", { hasText: "United Nations" });
  // Rounded, as the width may be a fraction of a pixel and is compared for equality. `boundingBox`
  // answers null for what isn't visible, and the poll would then fail on it.
  const width = async () => Math.round((await frame.boundingBox())!.width);
  const before = await width();
  await tap(".mx");
  // 360 is the width of the whole layout on an upright phone, the same number as in the test that
  // turns the phone. Afterwards the frame has to return to the very width measured before.
  await expect.poll(width).toBe(360);
  await tap(".rs");
  await expect.poll(width).toBe(before);
  await tap('text="More"');
  await phone.web.locator('text="Year by year"').waitFor();
  await tap('text="Year by year"');
  await expect.poll(text).toContain("Argentina");
});

test("an address in a grid opens outside the page, which stays as it is", async () => {
  await open("Deliveries", "At work");
  const link = phone.web.locator("td a").first();
  // The calls that the phone app has received so far, each as a list of its arguments. The list
  // grows during the test, so later checks see earlier calls too.
  const opened = () => phone.calls("openLink");
  // Who scrolls by it opens nothing.
  const { x, y } = (await link.boundingBox())!;
  // The finger starts 9 pixels right of and 2 below the corner of the link, so on the link itself.
  // It moves up by 42 pixels, then the next swipe goes down by 60.
  await fingers.swipe([x + 9, y + 2], [x + 9, y - 40]);
  await fingers.swipe([x + 9, y], [x + 9, y + 60]);
  expect(await opened()).toEqual([]);
  await fingers.press(link);
  // The whole list is compared, not its last entry. A call that one of the swipes had caused with
  // some delay would show up here as well.
  await expect.poll(opened).toEqual([["https://example.com/ash", ""]]);
  // One of the app's own does what it says, and one without an address nothing.
  for (const address of ["", "#", "zorvWeb?evt=4001&reportID=plain"]) {
    // Sets the address and clicks by script, on the same link for all three cases. The first two
    // must change nothing; the third leads within the app to the page with Argentina.
    await link.evaluate((node: HTMLAnchorElement, address) => {
      node.setAttribute("href", address);
      node.click();
    }, address);
  }
  await expect.poll(text).toContain("Argentina");
  // Still the single call from the press above: none of the three addresses has gone to the phone
  // app.
  expect(await opened()).toHaveLength(1);
});

test("a graph makes room for its grid, and maps tell of their places", async () => {
  await open("Maps and graphs");
  await fingers.swipe([180, 500], [180, 150]);
  await tap(".tbGrid");
  await expect.poll(text).toContain("4.33");
  // A swipe this close to the top turns to the layout with the maps. While it turns, more than one
  // layout can be in the page, hence the wait for a count of 1 before the tap.
  await fingers.swipe([330, 60], [40, 60]);
  const place = phone.web.locator('[title="Honolulu, Hawaii"]');
  await place.waitFor();
  // The page has settled.
  await expect.poll(() => phone.web.locator(".zorvquib-DocLayout").count()).toBe(1);
  await tap('[title="Honolulu, Hawaii"]');
  await expect.poll(text).toContain("1,428,557");
});

test("a map's markers fill a window, or a layout of their own, and the page goes on", async () => {
  await open("Maps and graphs");
  // Source text that is evaluated in the page each time it is used, so it finds the document's
  // view as it is then. It takes the first object that has a `showLayout`.
  const view = "Object.values(zorvquib.all).find(({ showLayout }) => showLayout)";
  // Pairs a layout with the way its enlarged map is left: for L3 a tap near the top of the screen,
  // for L4 the phone's back button.
  for (const [key, close] of [
    ["L3", () => fingers.tap(100, 20)],
    ["L4", () => phone.page.locator("#back").click()],
  ] as const) {
    await phone.web.evaluate(`${view}.showLayout({ k: "${key}" })`);
    for (const [city, people] of [
      ["Juneau, Alaska", "741,894"],
      ["Honolulu, Hawaii", "1,428,557"],
    ]) {
      await tap(`[title="${city}"]`);
      await expect.poll(text).toContain(people);
    }
    await close();
    await expect.poll(text).not.toContain("1,428,557");
    // After closing, the document must be at the layout from which the map was opened, and not at
    // one that was made for the markers.
    expect(await phone.web.evaluate(`${view}.model.getCurrentLayoutKey()`)).toBe(key);
  }
});

test("what was counted a moment before shows in another layout, and behind what covers the document", async () => {
  await openPhone({ report: "app" }, { hasTouch: true });
  fingers = await useFingers(phone);
  for (const name of ["Sample reports", "At work", "Stock of the warehouse"]) await tap(`text="${name}"`);
  const root = "zorvApp.rootController.getCurrent()";
  const count = () => phone.web.locator(".zorvquib-StepperDIC input").nth(1).inputValue();
  await tap(".plus", 1);
  // Follows the count without any wait, so the layout is built while the count may not have
  // reached the server yet.
  await phone.web.evaluate(`${root}.view.showLayout({ k: "L3" })`);
  // Eight at eleven each.
  await expect.poll(text).toMatch(/\b8\s+88\b/);
  await phone.web.evaluate(`${root}.view.showLayout({ k: "L1" })`);
  await expect.poll(count).toBe("8");
  await tap(".plus", 1);
  // Covers the document right after another count. When the cover is gone, 9 has to stand there:
  // the 8 of before and the one tap.
  await phone.web.evaluate(`${root}.open("Settings")`);
  await phone.page.locator("#back").click();
  await expect.poll(count).toBe("9");
  // The rows come anew once the server has calculated them.
  await expect.poll(() => phone.web.evaluate("zorvApp.serverProxy.hasRequests()")).toBe(false);

  // Without a network the layout is built of what the page holds: the rows as the server has calculated them last.
  for (const [goods, worth] of [
    [2, "300"],
    [3, "638"],
  ] as const) {
    // One tap brings these counts to 15 and 22, as the last check shows, and 300 and 638 are 15 ×
    // 20 and 22 × 29. Waiting for them makes sure that the server has answered before the network
    // goes.
    await tap(".plus", goods);
    await expect.poll(text).toContain(worth);
  }
  await phone.evaluate((phone) => phone.change({ network: "offline" }));
  // L1 is on show, so it is left for L3 first. Coming back then has to build it without the
  // network.
  for (const k of ["L3", "L1"]) await phone.web.evaluate(`${root}.view.showLayout({ k: "${k}" })`);
  const counts = phone.web.locator(".zorvquib-StepperDIC input");
  await expect
    .poll(() => counts.evaluateAll((all) => all.slice(0, 4).map((one) => (one as HTMLInputElement).value)))
    .toEqual(["0", "9", "15", "22"]);
});

test("a finger leads on from the end of a list, of a text and of panels that are higher than the screen", async () => {
  await open("Longer than the screen");
  await phone.evaluate((phone) => phone.change({ orientation: "landscape" }));
  const show = (key: string) =>
    phone.web.evaluate(`Object.values(zorvquib.all).find(({ showLayout }) => showLayout).showLayout({ k: "${key}" })`);
  const isSeen = (text: string) =>
    phone.web.evaluate((text) => {
      // If no unit has exactly this text, the defaults of -1 make the answer false. Otherwise the
      // whole rectangle has to lie within the window; a text that is cut off counts as not seen.
      const found = [...document.querySelectorAll(".zorvquib-DocTextfield")].find((one) => one.textContent === text);
      const { x = -1, y = -1, right = 0, bottom = 0 } = found?.getBoundingClientRect() ?? {};
      return x >= 0 && y >= 0 && right <= innerWidth && bottom <= innerHeight;
    }, text);
  /** Swipes until people see the text; a few times more than would be enough. */
  const reach = async (text: string, from: [number, number], to: [number, number]) => {
    // Looks before each swipe, so it stops as soon as the text is there and doesn't carry it out
    // of view again. The 300 milliseconds let the scrolling run on before the next look.
    for (let n = 0; n < 20 && !(await isSeen(text)); n++) {
      await fingers.swipe(from, to);
      await phone.page.waitForTimeout(300);
    }
    // The second argument names the text in the message of a failure, which would otherwise say no
    // more than that false isn't true.
    expect(await isSeen(text), text).toBe(true);
  };
  // Also where the names are, which stay while the charts beside them scroll.
  for (const [key, start, end] of [
    ["L1", "The world's people, and work in America", "The end of the lists"],
    ["L2", "Today", "The end of the diary"],
  ] as const) {
    await show(key);
    await expect.poll(() => isSeen(start)).toBe(true);
    // Down to the end and back to the start, by swipes of 300 pixels near the left edge. The way
    // back shows that the finger leads on in both directions.
    await reach(end, [60, 330], [60, 30]);
    await reach(start, [60, 30], [60, 330]);
  }
  await show("L3");
  await reach("Swipe back", [140, 250], [10, 250]);
});

test("a turned phone shows the layout at its new width", async () => {
  await open(WORLD);
  const width = () =>
    phone.web.evaluate(() => document.querySelector(".zorvquib-DocLayout")!.getBoundingClientRect().width);
  // The phone starts upright, so landscape comes first to make a real change, and portrait then
  // proves the way back: 360, 616, 360.
  for (const orientation of ["landscape", "portrait"] as const) {
    await phone.evaluate((phone, orientation) => phone.change({ orientation }), orientation);
    await expect.poll(width).toBe(orientation === "landscape" ? 616 : 360);
    await expect.poll(text).toContain("Where people live");
  }
});

test("a turned phone shows the same floor, whatever is written above it", async () => {
  await open("Floor by floor", "At work");
  /** What stands at the top of the page, and the share of it that is above. */
  const atTop = () =>
    phone.web.evaluate(() => {
      // Takes the unit at the top left corner of the page. If its top is at -100 and it is 400
      // high, its share is 100 / 400 = 0.25, which can be compared although a turn changes its
      // height.
      const part = document.elementFromPoint(1, 1)!.closest(".zorvquib-DocSubsection")!;
      const { top, width, height } = part.getBoundingClientRect();
      return { id: part.id, width, share: -top / height };
    });
  for (let n = 0; n < 4; n++) await fingers.swipe([90, 500], [90, 150]);
  await placeOf(phone.web.locator(".zorvquib-DocLayout"));
  const before = await atTop();
  await phone.evaluate((phone) => phone.change({ orientation: "landscape" }));
  // The id must be the same and the width the new one. `closeTo` with one digit allows the share
  // to differ by less than 0.05, as the unit's content breaks into other lines.
  await expect.poll(atTop).toEqual({ ...before, width: 616, share: expect.closeTo(before.share, 1) });
});

// With SPEED=1 only: other work on the machine would fail it.
test.runIf(process.env["SPEED"])("a phone six times slower scrolls 250 units smoothly", async () => {
  await open("Country by country");
  const { count, smooth } = await measureFrames(phone.page, async () => {
    // Each swipe covers 440 pixels, and the 700 milliseconds after it belong to the measurement
    // too, so that frames of the scrolling that runs on are counted.
    for (let n = 0; n < 6; n++) {
      await fingers.swipe([180, 500], [180, 60]);
      await phone.page.waitForTimeout(700);
    }
  });
  // A share of smooth frames says little when there are few of them, so a minimum is asked for
  // first. Venezuela at the end shows that the list has really moved on.
  expect(count).toBeGreaterThan(60);
  expect(smooth).toBeGreaterThanOrEqual(0.95);
  await expect.poll(text).toContain("Venezuela");
});

test("what has no colour of its own shows the dark layout or panel that it stands on, and can be read there", async () => {
  await open("The night shift", "At work");
  /** The texts that are dark, or stand on something light, and how many there are in all. On light fills it is the other way. */
  const look = () =>
    phone.web.evaluate(() => {
      const { isLightColor } = (window as any).zorvquib.VisChartUtils;
      const groundOf = (node: Element): string => {
        const { backgroundColor } = getComputedStyle(node);
        return /, 0(\.\d+)?\)$/.test(backgroundColor) ? groundOf(node.parentElement!) : backgroundColor;
      };
      // Takes visible elements that hold a text of their own that isn't blank. One whose text is
      // all in its children is left out, so the same words aren't judged several times.
      const texts = [...document.querySelectorAll(".zorvquib-DocSubsection *")].filter(
        (node) => node.checkVisibility() && [...node.childNodes].some((one) => one instanceof Text && one.data.trim()),
      );
      const wrong = texts.filter((node) => {
        const isFilled = node.matches(".report-threshold");
        // On a `.report-threshold` the text has to be dark and its ground light; anywhere else the
        // text has to be light and its ground dark. Either one being off makes the text wrong.
        return isLightColor(getComputedStyle(node).color) === isFilled || isLightColor(groundOf(node)) !== isFilled;
      });
      return { wrong: wrong.map(({ textContent }) => textContent), count: texts.length };
    });
  for (const part of ["layout", "panel"]) {
    // The last unit comes into view.
    await phone.web.locator(`[k=${part}-gates]`).waitFor();
    await fingers.swipe([350, 500], [350, 100]);
    await phone.web.locator(".mil-dark").waitFor();
    await expect.poll(look).toEqual({ wrong: [], count: expect.any(Number) });
    // An empty list of wrong texts would also come from a page with hardly any text, so the number
    // of texts that were looked at is checked as well.
    expect((await look()).count).toBeGreaterThan(30);
    if (part === "layout") await fingers.swipe([330, 100], [40, 100]);
  }
});

test("what lies on a card can be read when a choice gives the card another colour", async () => {
  await open("The night shift", "At work");
  await phone.web.evaluate(`zorvApp.rootController.getCurrent().view.showLayout({ k: "L4" })`);
  await tap('[k="signal-gate"] >> text="South gate"');
  /** In both grids the colour of a name, and of what hides the values that slide under it. */
  const look = () =>
    phone.web.evaluate(() =>
      [...document.querySelectorAll(".zorvquib-XtabZone")].flatMap((zone) =>
        [...zone.querySelectorAll("td")]
          .filter(({ textContent }) => textContent === "South gate")
          .map((name) => [getComputedStyle(name).color, getComputedStyle(zone).backgroundColor]),
      ),
    );
  const dark = "rgb(37, 48, 59)";
  // Two entries, as the name stands once in each grid. The first grid has no fill of its own, so
  // the card shows through; the second has a light one. The name is dark on both.
  await expect.poll(look).toEqual([
    [dark, "rgba(0, 0, 0, 0)"],
    [dark, "rgb(191, 227, 198)"],
  ]);
});
