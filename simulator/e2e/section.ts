/** One section of "All widgets" on a phone, for end-to-end tests of widgets that need no report. */
import type { Locator } from "playwright-core";
import type { Settings } from "../phone/settings";
import type { OpenPhone, Simulator } from "./browser";
import { click, type Fingers, useFingers } from "./fingers";

export interface OpenSection extends OpenPhone {
  fingers: Fingers;
  /** The widget with that caption. */
  sample(caption: string): Locator;
  /** Presses an element with a finger or a mouse, once it stands still. */
  press(target: Locator, across?: number): Promise<void>;
  /** Types into the field that has the focus, which comes some time after a press. */
  type(text: string): Promise<void>;
}

export async function openSection(
  simulator: Simulator,
  title: string,
  settings: Partial<Settings> = {},
  /** Without a touch screen, the mouse moves the phone's finger. */
  hasTouch = settings.pointer !== "mouse",
): Promise<OpenSection> {
  const phone = await simulator.openPhone({ report: "widgets", section: title, ...settings }, { hasTouch });
  const { web, page } = phone;
  await web.locator("#gallery figure").last().waitFor();
  const fingers = await useFingers(phone);
  return {
    ...phone,
    fingers,
    sample: (caption) =>
      web.locator("#gallery figure", { has: web.getByText(caption, { exact: true }) }).locator("> :last-child"),
    async type(text) {
      await web.locator(":is(input, textarea, [contenteditable]):focus").waitFor();
      await page.keyboard.type(text);
    },
    press: hasTouch ? fingers.press : (target, across) => click(phone, target, across),
  };
}
