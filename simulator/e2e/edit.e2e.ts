/** Cells that are edited by finger, and what the phone app and its server learn of it. */
import { afterAll, beforeAll, expect, test } from "vitest";
import { type OpenPhone, type Simulator, startSimulator } from "./browser";
import { type Fingers, useFingers } from "./fingers";

let simulator: Simulator;
let phone: OpenPhone;
let fingers: Fingers;

beforeAll(async () => {
  simulator = await startSimulator();
  phone = await simulator.openPhone({ report: "stock" }, { hasTouch: true });
  fingers = await useFingers(phone);
});
afterAll(() => simulator.close());

const tap = (selector: string, position = 0) => fingers.press(phone.web.locator(selector).nth(position));

const changes = async () =>
  (await phone.calls("applyTransactionDataChange")).map(([, , cells]) => JSON.parse(cells!)[0].newValue);

test("texts, numbers and boxes are edited, told at once and still there after the phone was turned", async () => {
  await tap(".dicx1", 1);
  const input = phone.web.locator(".zorvquib-AndroidDICPopup input");
  await input.fill("Tea & <lights>");
  await tap(".zorvquib-AndroidDICPopup .zorvquib-Editor-button", 1);
  await expect.poll(changes).toEqual(["Tea &amp; &lt;lights&gt;"]);

  await tap(".zorvquib-StepperDIC-Operator.plus", 2);
  await tap(".zorvquib-StepperDIC-Operator.plus", 2);
  // A touch elsewhere ends the counting and means nothing else.
  await tap(".Android-tristate", 3);
  await expect.poll(changes).toEqual([expect.any(String), "18"]);
  await tap(".Android-tristate", 3);
  await expect.poll(async () => (await changes())[2]).toBe("1");

  // What is refused or given up changes nothing.
  await tap(".dicx1", 2);
  await input.fill("");
  await tap(".zorvquib-AndroidDICPopup .zorvquib-Editor-button", 1);
  expect(await input.isVisible()).toBe(true);

  await phone.evaluate((one) => one.change({ orientation: "landscape" }));
  await expect.poll(() => phone.web.locator(".dicx1").nth(1).textContent()).toBe("Tea & <lights>");
  const values = phone.web.locator(".zorvquib-StepperDIC input");
  expect(await values.nth(2).inputValue()).toBe("18");
  expect(await phone.web.locator(".Android-tristate").nth(3).getAttribute("class")).toContain("checked");
  expect(simulator.errors).toEqual([]);
});

const POPUP = ".zorvquib-AndroidDICPopup";
const turn = (orientation: "portrait" | "landscape") =>
  phone.evaluate((one, to) => one.change({ orientation: to }), orientation);
const show = async (id: string) => {
  await phone.evaluate((one, to) => {
    one.report = one.reports.find((report) => report.id === to);
    one.render();
  }, id);
  await phone.web.waitForFunction("!!window.widget?._scroller");
};

test("what people have begun goes on when the grid is drawn anew, and is told once", async () => {
  await phone.evaluate((one) => one.restart());
  const before = (await changes()).length;
  const since = async () => (await changes()).slice(before);
  // Counted, and nothing else touched: a button of the phone app may come next.
  await tap(".zorvquib-StepperDIC-Operator.plus", 3);
  await turn("portrait");
  await expect.poll(since).toEqual(["20"]);
  expect(await phone.web.locator(".zorvquib-StepperDIC input").nth(3).inputValue()).toBe("20");

  await tap(".dicx1", 3);
  const input = phone.web.locator(`${POPUP} input`);
  await input.fill("Dowels, long");
  await turn("landscape");
  await phone.web.waitForFunction(`widget.width === innerWidth + "px"`);
  await expect.poll(() => input.inputValue()).toBe("Dowels, long");
  await phone.page.keyboard.type("er");
  await tap(`${POPUP} .zorvquib-Editor-button`, 1);
  await expect.poll(since).toEqual(["20", "Dowels, longer"]);

  // People turn the phone to sign.
  await show("stockTexts");
  await phone.web.evaluate("widget.showPopupDIC(document.querySelectorAll('.dicx9')[2])");
  await turn("portrait");
  await phone.web.waitForFunction(`widget.width === innerWidth + "px" && !!widget._scroller`);
  await phone.page.getByText("Done", { exact: true }).click();
  await expect.poll(since).toEqual(["20", "Dowels, longer", expect.stringContaining("signature.svg")]);
  const signed = phone.web.locator(".dicx9 img");
  await expect.poll(() => signed.count()).toBe(1);
  await turn("landscape");
  await phone.web.waitForFunction(`widget.width === innerWidth + "px"`);
  await expect.poll(() => signed.count()).toBe(1);
  expect(simulator.errors).toEqual([]);
});

test("the server's calculation leaves people where they are", async () => {
  await show("stockNumbers");
  await phone.web.evaluate(`(() => {
    for (const scroller of widget._scroller.y) scroller.scrollTo(0, 400);
    widget.restVertically();
  })()`);
  const calls = (await phone.calls("getWidgetConfiguration")).length;
  const place = () => phone.web.evaluate("widget.tPos.y");
  await phone.web.evaluate(
    "widget.dicGroupMap.m_4.widgetsMap[Object.keys(widget.dicGroupMap.m_4.widgetsMap)[9]].touchTap()",
  );
  await expect.poll(async () => (await phone.calls("getWidgetConfiguration")).length).toBe(calls + 1);
  await expect.poll(place).toBe(400);
});
