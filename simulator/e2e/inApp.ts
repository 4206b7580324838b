/** Steps through the app on a phone of its own, for end-to-end tests. */
import { expect } from "vitest";
import type { Settings } from "../phone/settings";
import { fingers, openPhone, phone } from "./onePhone";

export const start = (settings: Partial<Settings> = {}) =>
  openPhone({ report: "app", ...settings }, { hasTouch: true });
export const set = (settings: Partial<Settings>) => phone.evaluate((phone, changes) => phone.change(changes), settings);

/** What lies below the phone's bar. */
export const content = () => phone.web.locator(".zorvquib-RootView-content");
export const text = () => content().innerText();
export const title = () => phone.page.locator("#title").innerText();
export const untilTitle = (text: string) => expect.poll(title).toContain(text);

export const tap = (text: string) => fingers.press(content().getByText(text, { exact: true }).first());
export const press = (selector: string) => fingers.press(phone.web.locator(selector).first());
export const goBack = () => phone.page.locator("#back").click();

/** The page fills the phone's bar in several calls, and each closes the bar's lists: until it has said all. */
export const untilBarSettles = () =>
  phone.evaluate(async ({ calls }) => {
    const count = () => calls.reduce((sum, { times }) => sum + times, 0);
    for (let before = -1; before !== count(); await new Promise((done) => setTimeout(done, 300))) before = count();
  });
