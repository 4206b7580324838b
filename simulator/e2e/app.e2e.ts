/** The app itself, used with a finger: from its home screen into reports and documents and back, with failures on the way. */
import { describe, expect, it } from "vitest";
import type { Settings } from "../phone/settings";
import { content, goBack, press, set, start, tap, text, title, untilBarSettles, untilTitle } from "./inApp";
import { phone } from "./onePhone";

const FOLDER = "The world";
const REPORT = "The world's regions";
const DOCUMENT = "Regions and their countries";

/**
 * Taps through two folders into the report and answers once its title stands in the bar. Callers
 * can then tap a region or go back at once. The folder and the list above it stay on the way back.
 */
async function openReport(): Promise<void> {
  await start();
  for (const step of ["Sample reports", FOLDER, REPORT]) await tap(step);
  await untilTitle(REPORT);
}

/** What the phone app says over the page; it is closed. */
async function closeMessage(): Promise<string> {
  // The phone app's layer lies in the simulator's page and not in the loader page's frame, so it
  // is looked up through phone.page. The text has to be read before the click, which closes the
  // message.
  const button = phone.page.locator("#layer button").first();
  await button.waitFor();
  const said = await phone.page.locator("#layer").innerText();
  await button.click();
  return said;
}

// Walks down three levels and comes back in single steps. After each step it waits for a title or
// a text that belongs to the level it should have reached.
it("leads from the home screen through folders into a report and on to a document, and back step by step", async () => {
  await openReport();
  await tap("America");
  await untilTitle(DOCUMENT);
  expect(await text()).toContain("Argentina");
  await goBack();
  await untilTitle(REPORT);
  expect(await text()).not.toContain("Argentina");
  await goBack();
  await expect.poll(text).toContain("Countries by year");
  await goBack();
  await expect.poll(text).toContain("At work");
  await goBack();
  await expect.poll(text).toContain("Sample reports");
  await goBack();
  // Five steps back were taken, yet one call of this name is recorded: the first four were used up
  // by the page's own levels, and the one on the home screen goes on to the phone.
  expect((await phone.calls("goBack")).length).toBe(1);
});

it("shows a report in every style, with the colours of its data", async () => {
  await start();
  for (const step of ["Sample reports", "Every style"]) await tap(step);
  /** The colours that cover more than a line. */
  const countColors = () =>
    phone.web.locator(".subImageLayout-subParent canvas").evaluateAll((canvases) => {
      // Adds up the pixels of each colour over all canvases found, so an area that is split
      // between two canvases counts as one.
      const pixels = new Map<number, number>();
      for (const canvas of canvases as HTMLCanvasElement[]) {
        const { data } = canvas.getContext("2d")!.getImageData(0, 0, canvas.width, canvas.height);
        // Seen as 32-bit numbers, the four bytes of a pixel become one key. Two pixels share a
        // count when their red, green, blue and alpha all agree.
        for (const pixel of new Uint32Array(data.buffer)) pixels.set(pixel, (pixels.get(pixel) ?? 0) + 1);
      }
      // A colour with exactly 1000 pixels is left out, one with 1001 counts. Lines and the blended
      // edges of text stay below that.
      return [...pixels.values()].filter((count) => count > 1000).length;
    });
  // Each entry of the list goes with a selector for something that its style draws. The selector
  // is looked for inside the result view, so an empty frame around it doesn't pass.
  const styles: [name: string, drawn: string][] = [
    ["Groups in a grid", ".report-threshold-0"],
    ["Heat map", ".heatmap-canvas .heatmap-trun-text"],
    ["Time series", ".timeseries-intervals"],
    ["Micro charts", ".quib-chart-strip"],
    ["Map", ".zorv-googleMap path"],
    ["Pictures", ".zorvquib-ImageCarousel img"],
    ["Image layout", ".subImageLayout-subParent canvas"],
  ];
  for (const [name, drawn] of styles) {
    await tap(name);
    await phone.web.locator(`.zorvquib-ResultSetView ${drawn}`).first().waitFor();
    // The canvas may be in the page before anything is painted on it, so the colours are counted
    // again and again until at least four are there.
    if (name === "Image layout") await expect.poll(countColors).toBeGreaterThan(3);
    await goBack();
  }
});

it("brings back the bars over what fills the screen", async () => {
  await start();
  for (const step of ["Sample reports", "At work", "Countries on the wall"]) await tap(step);
  // This answers at once for the moment and doesn't wait, which is why it is always polled.
  const isFull = () => phone.page.locator("#bar").isHidden();
  await expect.poll(isFull).toBe(true);
  const { width, height } = (await phone.web.locator(".btnFullScreen img").boundingBox())!;
  expect(Math.min(width, height)).toBeGreaterThan(30);
  await press(".btnFullScreen");
  // The order matters: first the bar has to be seen, then it has to go away again without another
  // press. Asking for the hidden bar first would succeed before the press had any effect.
  await expect.poll(isFull).toBe(false);
  await expect.poll(isFull).toBe(true);
});

it("stays where the user was when the server fails, is slow or sends nonsense", async () => {
  await openReport();
  // In both cases the tap ends in a message and the title stays that of the report. Closing the
  // message clears the way for the next tap on the same region.
  for (const server of ["failing", "garbled"] as const) {
    await set({ server });
    await tap("America");
    expect(await closeMessage()).toMatch(/server/);
    expect(await title()).toContain(REPORT);
  }
  await set({ server: "slow" });
  await tap("America");
  const progress = phone.page.locator(".progress");
  // The way back may be taken only once the progress shows. Then it ends the waiting request;
  // earlier it would leave the report itself.
  await progress.waitFor();
  await goBack();
  await progress.waitFor({ state: "detached" });
  await set({ server: "normal" });
  expect(await title()).toContain(REPORT);
  // The same tap works after three that led nowhere, so none of them has left the report stuck.
  await tap("America");
  await untilTitle(DOCUMENT);
});

// The phone starts lying and is turned, while the tablet stands upright from the start, so that
// setting it to portrait turns nothing.
it.each([
  ["phone", "landscape"],
  ["tablet", "portrait"],
] as const)("fills an upright %s that was %s with the rows of a long report", async (device, orientation) => {
  await start({ device, orientation });
  for (const step of ["Sample reports", FOLDER, "Countries"]) await tap(step);
  // The rows have to be there before the turn; otherwise the report would be laid out for the
  // upright screen from the beginning.
  await content().getByText("Bahamas").first().waitFor();
  await set({ orientation: "portrait" });
  const isFull = () =>
    content().evaluate((node) => {
      // Without any row the greatest bottom is -Infinity, so an empty report never counts as full.
      // The comparison of height and width keeps rows from being measured while the window is
      // still wide.
      const bottoms = [...node.querySelectorAll("tr")].map((row) => row.getBoundingClientRect().bottom);
      return innerHeight > innerWidth && Math.max(...bottoms) > innerHeight;
    });
  await expect.poll(isFull).toBe(true);
});

it("follows the turned phone, and loses its connection without losing its page", async () => {
  await openReport();
  await tap("America");
  await untilTitle(DOCUMENT);
  await set({ orientation: "landscape" });
  // The connection goes right after the turn. The document must still become wide and keep its
  // text, and the way back to the report must work before the network returns.
  await set({ network: "offline" });
  const isWide = () => content().evaluate(({ clientWidth, clientHeight }) => clientWidth > clientHeight);
  await expect.poll(isWide).toBe(true);
  expect(await text()).toContain("Argentina");
  await goBack();
  await untilTitle(REPORT);
  await set({ network: "online" });
  await tap("America");
  await untilTitle(DOCUMENT);
});

describe("a turned device keeps what was entered", () => {
  const OK = ".zorvquib-Editor-button >> text=OK";
  // The layout's width tells whether the one for the turned page has arrived: it differs between
  // upright and lying.
  const width = () => phone.web.locator(".zorvquib-DocLayout").evaluate((node) => node.clientWidth);

  it.each(["phone", "tablet"] as const)("for a question, on a %s", async (device) => {
    await start({ device });
    for (const step of ["Sample reports", FOLDER, "Countries after many questions", "Country*"]) await tap(step);
    // Both countries are picked but not confirmed when the device turns. The text after OK names
    // the two of them only if the open picker has kept its picks.
    for (const country of ["Argentina", "Austria"]) await press(`.edtElementPicker .item >> text=${country}`);
    await set({ orientation: "landscape" });
    await press(OK);
    await expect.poll(text).toContain("Argentina, Austria");
  });

  it("in the fields and grids of a document", async () => {
    await start();
    for (const step of ["Sample reports", "At work", "Stocktaking with its buttons"]) await tap(step);
    const input = phone.web.locator(".zorvquib-AndroidDICPopup input");
    // The second edit turns the device back from where the first one left it, so the width changes
    // in both rounds.
    const edits: [opener: string, text: string, turned: Settings["orientation"]][] = [
      ["text=Shelf 12", "Shelf 99", "landscape"],
      ["text=Candles", "Candles, white", "portrait"],
    ];
    for (const [opener, typed, orientation] of edits) {
      await press(opener);
      await input.fill(typed);
      // Has to be read before the turn, as the later wait compares with it.
      const before = await width();
      await set({ orientation });
      await press(OK);
      await expect.poll(text).toContain(typed);
      // The layout is fetched anew, as large as the page is by now.
      await expect.poll(width).not.toBe(before);
      // The text was already there before the new layout came; this second look shows that the new
      // layout has it too.
      expect(await text()).toContain(typed);
    }
  });

  it("while a slow server still makes the layout", async () => {
    await start();
    for (const step of ["Sample reports", "At work", "Stocktaking with its buttons"]) await tap(step);
    const count = () => phone.web.locator(".zorvquib-StepperDIC input").nth(1).inputValue();
    // The stepper goes up by one, so "13" is expected to become "14". It is made a string because
    // the field's value and the request are compared as text.
    const [before, counted] = [await width(), `${Number(await count()) + 1}`];
    // Server and orientation change in one call, so the request for the new layout already meets
    // the slow server, and the press on plus falls into the time before its answer.
    await set({ server: "slow", orientation: "landscape" });
    await press(".zorvquib-StepperDIC >> nth=1 >> .plus");
    await expect.poll(width).not.toBe(before);
    expect(await count()).toBe(counted);
    await set({ server: "normal" });
    await press('text="Submit"');
    await expect.poll(async () => (await phone.calls("serverRequest")).join()).toContain("DocTransaction");
    // Quotes are escaped within the recorded request, so the text to find has a backslash before
    // each of them: value=\"14\" for a count of 14.
    expect((await phone.calls("serverRequest")).join()).toContain(`value=\\"${counted}\\"`);
  });
});

it("opens again what was open before, from the phone's own bar", async () => {
  await openReport();
  await goBack();
  // One step back from the report leads to the folder, which also lists the document. By now both
  // have been open, and the bar's title offers them.
  await tap(DOCUMENT);
  await untilTitle(DOCUMENT);
  await untilBarSettles();
  const bar = phone.page.locator("#bar");
  await bar.locator("#title").click();
  await bar.getByText(REPORT).click();
  await untilTitle(REPORT);
  await bar.getByLabel("Up").click();
  await untilTitle("Home");
  await untilBarSettles();
  await bar.getByTitle("Menu").click();
  await bar.getByText("Refresh").click();
  // The title reads "Home", but the page is the folder's list: this is the text that also shows
  // one step back from the report.
  expect(await text()).toContain("Countries by year");
});

it("keeps what was submitted without a network: it can be edited again, and is sent later", async () => {
  await start();
  for (const step of ["Sample reports", "At work", "Stocktaking with its buttons"]) await tap(step);
  const said = () => phone.page.locator("#layer").innerText();
  const count = () => phone.web.locator(".zorvquib-StepperDIC input").nth(1).inputValue();
  await press(".zorvquib-StepperDIC >> nth=1 >> .plus");
  // Read before the submit, to be compared with what the waiting transaction shows when it is
  // opened for editing.
  const edited = await count();
  await set({ network: "offline" });
  await press('text="Submit"');
  await expect.poll(said).toContain("will be submitted");
  // Until then the way back would only end what the page still asks for.
  await untilBarSettles();
  await goBack();
  await untilTitle("Home");
  await untilBarSettles();
  await phone.page.locator("#bar").getByTitle("Transactions Queue").click();
  // From outside the document the queue first lists documents, then the transactions of one, and
  // then a dialog for the chosen transaction.
  for (const step of [".docList .item", ".txList .item", '.txDialog >> text="Edit"']) await press(step);
  await expect.poll(count).toBe(edited);
  await goBack();
  // Nothing is pressed to send it: the return of the network is enough. The queue's button leaves
  // the bar once nothing waits.
  await set({ network: "online" });
  await expect.poll(said).toContain("successfully submitted");
  await expect.poll(() => phone.page.locator("#bar").getByTitle("Transactions Queue").count()).toBe(0);
});

// Follows three steppers. The second one's change is in the waiting transaction, the first one's
// is made in the document after that submit, and the third one's is added while the transaction is
// open for editing.
it("replaces a waiting transaction that is opened again by the next submit", async () => {
  await start();
  for (const step of ["Sample reports", "At work", "Stocktaking with its buttons"]) await tap(step);
  const count = (row: number) => phone.web.locator(".zorvquib-StepperDIC input").nth(row).inputValue();
  const plus = (row: number) => press(`.zorvquib-StepperDIC >> nth=${row} >> .plus`);
  const queue = phone.page.locator("#bar").getByTitle("Transactions Queue");
  await plus(1);
  await set({ network: "offline" });
  await press('text="Submit"');
  await untilBarSettles();
  // What has just been typed goes along with the next submit, and not with the transaction.
  await plus(0);
  // The network returns together with a failing server, so the transaction can't be sent and stays
  // in the queue. With a working server it would be gone before it could be opened again.
  await set({ server: "failing", network: "online" });
  await untilBarSettles();
  await set({ server: "normal" });
  const openAgain = async () => {
    await queue.click();
    // Here the queue is opened from within the document, and the list of transactions comes
    // without a list of documents before it.
    for (const step of [".txList .item", '.txDialog >> text="Edit"']) await press(step);
  };
  await openAgain();
  // The first stepper shows 10 and not 11, as its press came after the submit. The second shows
  // 14, the count that was submitted.
  await expect.poll(() => count(0)).toBe("10");
  expect(await count(1)).toBe("14");
  // So does what the server has refused.
  await plus(2);
  await set({ server: "failing" });
  await press('text="Submit"');
  expect(await closeMessage()).toContain("The server failed");
  await set({ server: "normal" });
  // It is open already: people go on with what they have added.
  await openAgain();
  await expect.poll(() => count(2)).toBe("17");
  await press('text="Submit"');
  // One submit empties the queue, so the edited transaction has taken the place of the waiting one
  // and was not put beside it.
  await expect.poll(() => queue.count()).toBe(0);
  await untilBarSettles();
  await goBack();
  // Back in the document the first stepper has its 11 again: the press that was kept out of the
  // transaction was not lost.
  await expect.poll(() => count(0)).toBe("11");
});

describe("where the phone app takes over", () => {
  const dialog = () => phone.page.getByRole("dialog");

  // Picks an entry of the menu in the phone's bar. The bar has to settle first, since it may still
  // be changing after the last step.
  async function choose(entry: string): Promise<void> {
    await untilBarSettles();
    await phone.page.locator("#bar").getByTitle("Menu").click();
    await phone.page.locator("#bar").getByText(entry).click();
  }

  it("a document can be used on after a picture of it was written on or sent", async () => {
    await start();
    for (const step of ["Sample reports", FOLDER, DOCUMENT]) await tap(step);
    await untilTitle(DOCUMENT);
    // Annotation comes a second time after the mail, to show that neither of the two leaves the
    // page unusable.
    for (const [entry, shown] of [
      ["Annotation", "to write on"],
      ["Share", "a mail"],
      ["Annotation", "to write on"],
    ] as const) {
      await choose(entry);
      // Messages with the same words may still be there from the first round, so the last one is
      // waited for.
      await phone.page.locator(".toast", { hasText: shown }).last().waitFor();
      await phone.page.locator(".progress").waitFor({ state: "detached" });
    }
    expect(await phone.calls("startAnnotate")).toHaveLength(2);
  });

  it("its dialog refuses a number that is out of bounds, and the back key closes it alone", async () => {
    await start();
    await choose("Settings");
    for (const step of ["Mobile Servers", "reports.example", "Port"]) await tap(step);
    await dialog().locator("input").fill("99999");
    await dialog().getByText("OK").click();
    // The greatest port is 65535, so 99999 is refused with an alert and the dialog stays open for
    // the back key to close.
    await dialog().getByRole("alert").getByText("65535").waitFor();
    await goBack();
    // Both are compared at once: the dialog is gone, and the title shows that the page below has
    // not moved.
    expect([await dialog().count(), await title()]).toEqual([0, "reports.example"]);
    await tap("Port");
    await dialog().locator("input").fill("8080");
    await dialog().getByText("OK").click();
    await content().getByText("8080").waitFor();
    await phone.page.locator("#bar").getByTitle("Menu").click();
    // The open menu takes the back key just as the dialog did. With nothing open any more, the
    // next one leaves the page.
    await goBack();
    expect([await phone.page.locator(".barList").count(), await title()]).toEqual([0, "reports.example"]);
    await goBack();
    await untilTitle("Mobile Servers");
  });
});

// With this host the title, the way up and the menu are looked for in the loader page's frame
// instead of the simulator's bar, and a login comes before the folders.
it("draws the bar itself behind a proxy", async () => {
  await start({ host: "proxy" });
  await tap("Sample reports");
  const fields = phone.web.locator(".zorvquib-Editor input");
  for (const [index, value] of ["ada", "lovelace"].entries()) await fields.nth(index).fill(value);
  await press(".zorvquib-Editor-button >> text=Log In");
  for (const step of [FOLDER, REPORT]) await tap(step);
  const barTitle = phone.web.locator(".zorvquib-AndroidTitleLabel > .zorvquib-Label").first();
  await expect.poll(() => barTitle.innerText()).toBe(REPORT);
  await press(".zorvquib-ActionBar-logo .zorvquib-Image");
  await expect.poll(text).toContain("Countries by year");
  await untilBarSettles();
  await press(".zorvquib-ActionToolbar-buttons .menu");
  await press(".zorvquib-ActionMenu .item >> text=Refresh");
  // A closed menu may stay in the page, so its visibility is asked for and not its presence.
  await expect.poll(() => phone.web.locator(".zorvquib-ActionMenu").last().isVisible()).toBe(false);
  expect(await text()).toContain("Countries by year");
});
