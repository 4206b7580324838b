import { afterAll, beforeAll, expect, test } from "vitest";
import { type OpenPhone, type Simulator, startSimulator } from "./browser";

let simulator: Simulator;
let phone: OpenPhone;
beforeAll(async () => {
  simulator = await startSimulator();
  phone = await simulator.openPhone({ report: "grid" });
  // Answers go to the widget whose id the dialog carries, so this object is registered under
  // "dialog" and notes the kind of answer with its values.
  await phone.web.evaluate(`
    window.heard = [];
    const hear = (name) => (...values) => heard.push([name, ...values]);
    zorvquib.all.dialog = {
      onPositiveButtonClick: hear("positive"),
      onNegativeButtonClick: hear("negative"),
      onSelectionChange: hear("pick"),
    }`);
});
afterAll(() => simulator.close());

const date = { year: 2026, month: 3, day: 9, hour: 7, min: 5 };

test.each([
  { shown: { type: 4, text: "Saved" }, press: "Close", answer: ["negative"] },
  { shown: { type: 3, textValue: "Tea" }, press: "OK", answer: ["positive", "Tea"] },
  { shown: { type: 5, min: 0, max: 2, interval: 0.25, dv: 1.25 }, press: "OK", answer: ["positive", 1.25] },
  { shown: { type: 6, ...date }, press: "OK", answer: ["positive", '{"time":{"hour":7,"min":5}}'] },
  { shown: { type: 7, ...date }, press: "OK", answer: ["positive", '{"date":{"year":2026,"month":3,"day":9}}'] },
  { shown: { type: 1, items: [{ n: "A" }, { n: "B" }], choiceMode: 1 }, press: "B", answer: ["pick", 1] },
  { shown: { type: 2, items: [{ n: "G", items: [{ n: "A" }] }] }, press: "A", answer: ["pick", 0, 0] },
])("a native dialog of type $shown.type answers the page", async ({ shown, press, answer }) => {
  const dialog = { quibId: "dialog", title: "Title", negativeButtonText: "Close", positiveButtonText: "OK", ...shown };
  await phone.web.evaluate((text) => (window as any).zorvMobileApp.showDialog(text), JSON.stringify(dialog));
  await phone.page.getByRole("dialog").getByRole("button", { name: press, exact: true }).click();
  // Taking the answers out also empties the list for the next case. Exactly one answer is
  // expected, so a second call would fail as well.
  expect(await phone.web.evaluate("heard.splice(0)")).toEqual([answer]);
  expect(await phone.page.getByRole("dialog").count()).toBe(0);
});
