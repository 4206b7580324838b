/** The selectors of a document, used by fingers: each choice reaches the server once and changes the grid. */
import { expect, test } from "vitest";
import { type Fingers, useFingers } from "./fingers";
import { openPhone, phone } from "./onePhone";

/**
 * Belongs to the phone that was opened last, so each call of open sets it anew and must come
 * before tap or swipe.
 */
let fingers: Fingers;

/**
 * Starts a fresh phone and presses its way from "Sample reports" through the given names, each
 * matched as a whole. It returns only when a selector is on the page, so a test can use one at
 * once.
 */
async function open(...steps: string[]): Promise<void> {
  await openPhone({ report: "app" }, { hasTouch: true });
  fingers = await useFingers(phone);
  for (const step of ["Sample reports", ...steps]) {
    await fingers.press(phone.web.getByText(step, { exact: true }).first());
  }
  await phone.web.locator(".zorvquib-DocSelector .item, .zorvquib-ui-Pulldown").first().waitFor();
}

/**
 * The middle of the first match, counted from the corner of the web view as the fingers expect it.
 * Both boxes are measured from the corner of the outer page, hence the subtraction: with the web
 * view at 100, 50, an element of 40 by 20 at 130, 250 gives 50, 210. An element that is not
 * displayed has no box, and the test then fails here.
 */
async function middleOf(selector: string, text?: string): Promise<[x: number, y: number]> {
  const corner = (await phone.page.locator("#webView").boundingBox())!;
  const target = phone.web.locator(selector, { hasText: text }).first();
  const { x, y, width, height } = (await target.boundingBox())!;
  return [x + width / 2 - corner.x, y + height / 2 - corner.y];
}
const tap = (selector: string, text?: string) => fingers.press(phone.web.locator(selector, { hasText: text }).first());
/**
 * Drags the first match sideways by that many pixels, to the right if positive, and keeps the
 * height.
 */
async function swipe(selector: string, by: number): Promise<void> {
  const [x, y] = await middleOf(selector);
  await fingers.swipe([x, y], [x + by, y]);
}

/** What selectors have told the server. */
async function changes(): Promise<any[]> {
  // The payload is JSON whose params hold the task. For manipulations these have params of their
  // own, which are JSON text once more and carry the actions. One request may bring several
  // actions, so the flat list counts actions, in the order they were sent.
  const sent = (await phone.calls("serverRequest")).map(([, , payload]) => JSON.parse(payload!).params);
  return sent
    .filter(({ taskId }) => taskId === "quibRWManipulation")
    .flatMap(({ params }) => JSON.parse(params).actions);
}
/** While the phone waits for an answer, its progress lies over the page and takes the touches. */
async function answered(count: number): Promise<void> {
  // The count is a total since the phone was opened, not since the last step. It is awaited before
  // the progress, because a progress that has not yet appeared would pass for one that has gone.
  await expect.poll(async () => (await changes()).length).toBe(count);
  await phone.page.locator(".progress").waitFor({ state: "detached" });
}
/**
 * Joins the texts of the visible grids only, so that rows in a hidden layout don't count.
 */
const rows = async () => (await phone.web.locator(".zorvquib-XtabZone:visible").allTextContents()).join(" ");

test("taps in lists and drags of sliders filter the grid, each with one request", async () => {
  await open("Films");
  await tap(".selector-linkbar .item", "Long");
  await expect.poll(async () => (await changes()).map(({ elemList }) => elemList)).toEqual(["hLong;length"]);
  // The next tap has to wait for this, or the progress would catch it.
  await answered(1);

  // A tap on (All) first empties the list, so that Adventure is then the only element sent. It is
  // a request of its own, the second.
  await tap(".selector-checklist.multi .item", "(All)");
  await answered(2);
  await tap(".selector-checklist.multi .item", "Adventure");
  await expect.poll(async () => (await changes()).at(-1).elemList).toBe("hAdventure;genre");
  await answered(3);
  await swipe(".scm .zorvquib-sliderSelFrom", 60);
  await expect
    .poll(async () => (await changes()).at(-1))
    .toMatchObject({ act: "setSelectorExpression", expFunction: 10 });
  // The whole drag of the slider adds one action to the three before it, however many moves the
  // finger made.
  await answered(4);

  // Each swipe takes the finger 400 pixels up, so the document scrolls down before the film is
  // looked for.
  for (let n = 0; n < 3; n++) await fingers.swipe([180, 560], [180, 160]);
  await expect.poll(rows).toContain("A Knight's Tale");
});

test("a pulldown opens over the document and shows what was chosen", async () => {
  await open("Films");
  await tap(".zorvquib-ui-Pulldown-text");
  await phone.web.locator(".ctrl-popup-list .item", { hasText: "Fantasy" }).waitFor();
  // The back key closes the list alone.
  await phone.page.locator("#back").click();
  await phone.web.locator(".ctrl-popup-list .item", { hasText: "Fantasy" }).waitFor({ state: "hidden" });
  // The pulldown can be opened again only because the document is still there after the back key.
  await tap(".zorvquib-ui-Pulldown-text");
  await phone.web.locator(".ctrl-popup-list .item", { hasText: "Fantasy" }).waitFor();
  await tap(".ctrl-popup-list .item", "Fantasy");
  // The list holds everything sent since the start, so this also shows that closing the pulldown
  // without a choice sent nothing.
  await expect.poll(async () => (await changes()).map(({ elemList }) => elemList)).toEqual(["hFantasy;kind"]);
  expect(await phone.web.locator(".zorvquib-ui-Pulldown-text").first().textContent()).toBe("Fantasy");
});

test("a finger reaches everything that a search has found", async () => {
  await open("Films");
  await fingers.swipe([180, 560], [180, 460]);
  await tap(".zorvquib-SearchBoxSelector");
  await phone.page.keyboard.type("an");
  // Measured once: the swipes below start and end 120 pixels from this middle, and only the
  // content of the list moves.
  const list = await middleOf(".zorvquib-suggest-list");
  // Fifty directors, of whom eight are in view.
  for (let n = 0; n < 12; n++) await fingers.swipe([list[0], list[1] + 120], [list[0], list[1] - 120]);
  await tap(".zorvquib-suggest-list .item", "Fernando Meirelles");
  await expect
    .poll(async () => (await changes()).at(-1)?.elemList)
    .toBe("hFernando Meirelles;director;Fernando Meirelles");
});

test("filters in a panel wait until they are applied together, and are cleared together", async () => {
  await open("Films with filters");
  await tap(".selector-checklist .item", "(All)");
  await tap(".selector-checklist .item", "Adventure");
  await swipe(".zorvquib-sliderSelFrom", 60);
  // Two taps and a drag have been made, and none of them has reached the server.
  expect(await changes()).toEqual([]);
  // A turn takes nothing away.
  for (const orientation of ["landscape", "portrait"] as const) {
    await phone.evaluate((phone, orientation) => phone.change({ orientation }), orientation);
    const width = orientation === "landscape" ? 616 : 360;
    // The layout must have taken the new width before the phone is turned again, otherwise the
    // second turn could overtake the first.
    await expect.poll(() => phone.web.locator(".zorvquib-DocLayout").evaluate((node) => node.clientWidth)).toBe(width);
  }
  await tap(".zorvquib-FilterPanel-Btn", "Apply");
  // One film must be there before another is missed: a grid that is still empty would also lack
  // 1408.
  await expect.poll(rows).toContain("A Bug's Life");
  await expect.poll(rows).not.toContain("1408");
  await tap(".zorvquib-FilterPanel-Btn", "Clear");
  await expect.poll(rows).toContain("1408");
  // Cleared means that every item of the list is selected again, not that none is.
  expect(await phone.web.locator(".selector-checklist .item:not(.selected)").count()).toBe(0);
  const sent = await phone.calls("serverRequest");
  // One request for Apply and one for Clear, although two selectors were changed. The search in
  // the raw payload also finds setSelectorExpression.
  expect(sent.filter(([, , payload]) => payload!.includes("setSelector"))).toHaveLength(2);
});

test("Apply takes along the number, the day or the title that was typed last", async () => {
  await open("Films on conditions");
  // Replaces what the field holds and taps Apply while the field still has the focus. Nothing
  // confirms the text in between, so the tap itself must make it count.
  const typeInto = async (selector: string, text: string) => {
    await tap(selector);
    await phone.page.keyboard.press("ControlOrMeta+A");
    await phone.page.keyboard.type(text);
    await tap(".zorvquib-FilterPanel-Btn", "Apply");
  };
  await typeInto(".qs input", "200");
  await expect.poll(rows).not.toContain("10,000 B.C.");
  // Avatar passes the condition on the number and falls only to the day below, which shows that
  // the second field counted as well.
  expect(await rows()).toContain("Avatar");
  await typeInto(".Attr-Qual-InputBox input", "1/1/2010");
  await expect.poll(rows).not.toContain("Avatar");
  await tap(".zorvquib-FilterPanel-Btn", "Clear");
  await expect.poll(rows).toContain("10,000 B.C.");
  await typeInto(".zorvquib-TextBoxSelector", "1408");
  await expect.poll(rows).not.toContain("10,000 B.C.");
  expect(await rows()).toContain("1408");
});

test("filters on a dataset hold in all layouts, until they are cleared", async () => {
  await open("At work", "What came in March");
  // Changes the layout through the app's controller, without a finger.
  const show = (k: string) => phone.web.evaluate(`zorvApp.rootController.getCurrent().view.showLayout({ k: "${k}" })`);
  const typeDay = async (text: string) => {
    // Layouts that are not shown may have such a field too, so only the visible one is taken.
    await tap(".Attr-Qual-InputBox input >> visible=true");
    await phone.page.keyboard.press("ControlOrMeta+A");
    await phone.page.keyboard.type(text);
  };
  await typeDay("3/12/2024");
  await phone.page.keyboard.press("Enter");
  await expect.poll(rows).not.toContain("Clamps");
  await phone.web.locator(".selector-btnbar .item:visible", { hasText: "Submit" }).waitFor();
  await show("L2");
  // Waits for a row that belongs in this layout before the next line looks for the absent one,
  // which would also be missing while the grid is loading.
  await expect.poll(rows).toContain("Damaged");
  expect(await rows()).not.toContain("Clamps");

  await show("L3");
  // A later day, set from another layout, narrows the grid further: Clamps went with the first
  // day, Nails go with this one.
  await typeDay("3/25/2024");
  await tap(".zorvquib-FilterPanel-Btn", "Apply");
  await expect.poll(rows).not.toContain("Nails");
  await show("L2");
  await expect.poll(rows).toContain("Damaged");
  expect(await rows()).not.toContain("Nails");
  await show("L3");
  // Clearing in this layout also lifts the day that was entered in the first one, since Clamps
  // come back here and in L2.
  await tap(".zorvquib-FilterPanel-Btn", "Clear");
  await expect.poll(rows).toContain("Clamps");
  await show("L2");
  await expect.poll(rows).toContain("Clamps");
});

test("filters without an Apply button count at once: in a panel without a title, and in a phone's window", async () => {
  await open("Films in a moment");
  await tap(".zorvquib-ui-Pulldown-text");
  await tap(".ctrl-popup-list .item", "Fantasy");
  await expect.poll(rows).not.toContain("1408");
  await tap(".hasLink");
  await tap('text="G"');
  // One action came from the pulldown and one from the window, each without an Apply.
  await answered(2);
  await phone.page.locator("#back").click();
  // Both choices hold together: Aladdin meets them, 30 Days of Night does not.
  await expect.poll(rows).toContain("Aladdin");
  expect(await rows()).not.toContain("30 Days of Night");
});

test("the buttons of a document submit what was edited in its grid, or take it back", async () => {
  await open("At work", "Stocktaking with its buttons");
  // Reads the second stepper, as nth counts from 0.
  const count = () => phone.web.locator(".zorvquib-StepperDIC input").nth(1).inputValue();
  const actions = async () => {
    const sent = (await phone.calls("serverRequest")).map(([, , payload]) => JSON.parse(payload!).params);
    return sent.filter(({ taskId }) => taskId === "DocTransaction").map((params) => params.actions);
  };
  // The rounds build on each other. Submit keeps the 14 that the plus made of 13, and Discard
  // drops the 15 made of that 14, so both end at 14.
  for (const [button, action, left] of [
    ["Submit", 8, "14"],
    ["Discard", 4, "14"],
  ] as const) {
    const before = Number(await count());
    const [x, y] = await middleOf(".zorvquib-StepperDIC >> nth=1 >> .plus");
    await fingers.tap(x, y);
    await expect.poll(count).toBe(`${before + 1}`);
    // People are still counting.
    await tap(".selector-btnbar .item", button);
    expect(await phone.page.locator(".toast", { hasNotText: "Login" }).count()).toBe(0);
    await expect.poll(async () => (await actions()).at(-1)).toBe(action);
    // Until the answer has come, the phone's progress takes touches.
    await phone.page.locator(".progress").waitFor({ state: "detached" });
    await expect.poll(count).toBe(left);
  }
});

test("a text of a document that people fill in is submitted with its grid, or taken back", async () => {
  await open("At work", "Stocktaking with its buttons");
  const field = phone.web.locator(".editable-field");
  // The submitted text has characters that mean something in markup and must come back as typed.
  // Discard returns to this submitted text, not to the one the document opened with, so the order
  // of the rounds matters.
  for (const [button, typed, left] of [
    ["Submit", "Shelf <7> & 8", "Shelf <7> & 8"],
    ["Discard", "Shelf 9", "Shelf <7> & 8"],
  ] as const) {
    await tap(".editable-field");
    await phone.web.locator(".zorvquib-TextFieldDIC:visible").fill(typed);
    await tap(".zorvquib-AndroidDICPopup .zorvquib-Button", "OK");
    // The new text has to stand in the document before a button is pressed, or the last check
    // could pass without any edit.
    await expect.poll(() => field.textContent()).toBe(typed);
    await tap(".selector-btnbar .item", button);
    await phone.page.locator(".progress").waitFor({ state: "detached" });
    await expect.poll(() => field.textContent()).toBe(left);
  }
});
