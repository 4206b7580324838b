/** The app itself, used with a finger: from its home screen into reports and documents and back, with failures on the way. */
import { expect, it } from "vitest";
import type { Settings } from "../phone/settings";
import { openPhone, phone } from "./onePhone";

const FOLDER = "The world";
const REPORT = "The world's regions";
const DOCUMENT = "Regions and their countries";

const title = () => phone.page.locator("#title").innerText();
const untilTitle = (text: string) => expect.poll(title, { timeout: 15_000 }).toContain(text);
const content = () => phone.web.locator(".zorvquib-RootView-content");
const text = () => content().innerText();

async function tap(text: string): Promise<void> {
  const found = content().getByText(text, { exact: true }).first();
  await found.waitFor({ timeout: 15_000 });
  const { x, y, width, height } = (await found.boundingBox())!;
  await phone.page.touchscreen.tap(x + width / 2, y + height / 2);
}
const start = (settings: Partial<Settings> = {}) => openPhone({ report: "app", ...settings }, { hasTouch: true });
const set = (settings: Partial<Settings>) => phone.evaluate((phone, changes) => phone.change(changes), settings);
const goBack = () => phone.page.locator("#back").click();

async function openReport(): Promise<void> {
  await start();
  for (const step of ["Sample reports", FOLDER, REPORT]) await tap(step);
  await untilTitle(REPORT);
}

/** What the phone app says over the page; it is closed. */
async function closeMessage(): Promise<string> {
  const button = phone.page.locator("#layer button").first();
  await button.waitFor({ timeout: 15_000 });
  const said = await phone.page.locator("#layer").innerText();
  await button.click();
  return said;
}

it("leads from the home screen through folders into a report and on to a document, and back step by step", async () => {
  await openReport();
  await tap("America");
  await untilTitle(DOCUMENT);
  expect(await text()).toContain("Afghanistan");
  await goBack();
  await untilTitle(REPORT);
  expect(await text()).not.toContain("Afghanistan");
  await goBack();
  await expect.poll(text).toContain("Countries by year");
  await goBack();
  await expect.poll(text).toContain("At work");
  await goBack();
  await expect.poll(text).toContain("Sample reports");
  await goBack();
  expect((await phone.calls("goBack")).length).toBe(1);
});

it("stays where the user was when the server fails, is slow or sends nonsense", async () => {
  await openReport();
  for (const server of ["failing", "garbled"] as const) {
    await set({ server });
    await tap("America");
    expect(await closeMessage()).toMatch(/server/);
    expect(await title()).toContain(REPORT);
  }
  await set({ server: "slow" });
  await tap("America");
  await phone.page.waitForTimeout(500);
  await goBack();
  await set({ server: "normal" });
  await phone.page.waitForTimeout(500);
  expect(await title()).toContain(REPORT);
  await tap("America");
  await untilTitle(DOCUMENT);
});

it("follows the turned phone, and loses its connection without losing its page", async () => {
  await openReport();
  await tap("America");
  await untilTitle(DOCUMENT);
  await set({ orientation: "landscape" });
  await set({ network: "offline" });
  const isWide = () => content().evaluate(({ clientWidth, clientHeight }) => clientWidth > clientHeight);
  await expect.poll(isWide).toBe(true);
  expect(await text()).toContain("Afghanistan");
  await goBack();
  await untilTitle(REPORT);
  await set({ network: "online" });
  await tap("America");
  await untilTitle(DOCUMENT);
});
