/*
 * Checks that input on the simulated phone reaches the page in the web view as a finger's would,
 * with and without a touch screen. The first test records the events that the page hears from a
 * tap or a dragged mouse. The second turns a mouse's wheel and measures how far the content moves.
 * Both open their own phone on one shared simulator.
 */
import { afterAll, beforeAll, expect, test } from "vitest";
import { type Simulator, startSimulator } from "./browser";
import { click, useFingers } from "./fingers";

let simulator: Simulator;
beforeAll(async () => {
  simulator = await startSimulator();
});
afterAll(() => simulator.close());

test.each([
  { hasTouch: true, moves: [] },
  { hasTouch: false, moves: ["touchmove 30,20 of 1"] },
])("the page feels a finger; touch screen: $hasTouch", async ({ hasTouch, moves }) => {
  const phone = await simulator.openPhone({ report: "heatmap" }, { hasTouch });
  // One button covers both 20,20 and 30,20, so that a click follows the drag too. A click has no
  // changed touches and is noted by its name alone; "of" tells how many fingers are still down,
  // hence 0 at the end.
  await phone.web.evaluate(`
    window.heard = [];
    const hear = ({ type, touches, changedTouches: [at] = [] }) =>
      heard.push(at ? type + " " + Math.round(at.clientX) + "," + Math.round(at.clientY) + " of " + touches.length : type);
    document.body.innerHTML = "<button style='position:absolute;left:0;top:0;width:90px;height:90px'></button>";
    for (const name of ["touchstart", "touchmove", "touchend", "click"]) document.body.addEventListener(name, hear);`);
  // The mouse moves in the simulator's page, so the web view's corner is added to each place.
  const { x, y } = (await phone.page.locator("#webView").boundingBox())!;
  if (hasTouch) {
    await (await useFingers(phone)).tap(20, 20);
  } else {
    await phone.page.mouse.move(x + 20, y + 20);
    await phone.page.mouse.down();
    await phone.page.mouse.move(x + 30, y + 20);
    await phone.page.mouse.up();
  }
  const end = hasTouch ? "20,20" : "30,20";
  await expect
    .poll(() => phone.web.evaluate("heard"))
    .toEqual(["touchstart 20,20 of 1", ...moves, `touchend ${end} of 0`, "click"]);
});

test.each([true, false])("the wheel of a mouse scrolls as a finger does; touch screen: %s", async (hasTouch) => {
  const phone = await simulator.openPhone({ report: "app", pointer: "mouse" }, { hasTouch });
  const { mouse } = phone.page;
  const press = (text: string) => click(phone, phone.web.getByText(text, { exact: true }).first());
  const last = phone.web.getByText("Countries as bars");
  await press("Sample reports");
  await press("The world");
  const top = async () => (await last.boundingBox())!.y;
  const before = await top();
  // The wheel acts on what lies under the mouse, which must therefore be over the web view.
  await phone.page.locator("#webView").hover();
  // So little would be a tap.
  for (const pixels of [5, 60, 40]) {
    await mouse.wheel(0, pixels);
  }
  // The three turns add up: 5 + 60 + 40 = 105 pixels, so even the smallest one has to count.
  await expect.poll(async () => Math.round(before - (await top()))).toBe(105);
});
