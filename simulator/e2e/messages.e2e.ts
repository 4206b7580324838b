/*
 * Checks who shows a page's messages, which depends on the report: the browser, the phone app or
 * the page itself. The first test opens a phone for each report and compares what the page defines
 * and where a toast and an alert appear. The second opens the sample dialogs on a phone and a
 * tablet, and checks that they fit into the page and can be closed.
 */
import { afterAll, beforeAll, expect, test } from "vitest";
import { type OpenPhone, type Simulator, startSimulator } from "./browser";
import { openSection } from "./section";

let simulator: Simulator;
beforeAll(async () => {
  simulator = await startSimulator();
});
afterAll(() => simulator.close());

const DIALOG = ".zorvquib-Editor:visible";

/** What a page shows for an alert. */
async function alertOf({ page, web, calls }: OpenPhone): Promise<string> {
  let isBrowsers = false;
  // Registered before the alert, because a browser dialog blocks the page until it is accepted,
  // and the evaluation below would not return.
  page.once("dialog", (dialog) => {
    isBrowsers = true;
    dialog.accept();
  });
  await web.evaluate(`zorvquib.alert("Saved")`);
  if (isBrowsers) return "browser";
  // One earlier call would be enough for this answer, so the page must not have shown a dialog
  // through the phone app before.
  if ((await calls("showDialog")).length) return "phone app";
  return (await web.locator(DIALOG).getAttribute("class"))!.includes("zorvquib-alert") ? "editor" : "dialog";
}

test.each([
  { report: "heatmap", alert: "dialog", toast: "phone app", others: "" },
  { report: "imagelayout", alert: "browser", toast: "", others: "" },
  { report: "grid", alert: "phone app", toast: "phone app", others: "warn error notify" },
  { report: "microchart", alert: "editor", toast: "page", others: "warn error notify" },
  { report: "timeseries", alert: "editor", toast: "page", others: "warn error notify" },
])("the messages of a page: $report", async ({ report, alert, toast, others }) => {
  const phone = await simulator.openPhone({ report });
  const { web, page, calls } = phone;
  const defined = await web.evaluate(`["warn", "error", "notify"].filter((name) => zorvquib[name]).join(" ")`);
  // The checks before the last one keep a missing toast from being called. The call itself sends
  // the message that is looked for next, and it must return nothing truthy.
  const hasToast = await web.evaluate(`!!zorvquib.toast && !!zorvquib.mask && !zorvquib.toast("Sent")`);
  const toastOf = (await calls("toast")).length ? "phone app" : (await web.locator(".toastCss").count()) ? "page" : "";
  expect([defined, hasToast, toastOf]).toEqual([others, toast !== "", toast]);
  expect(await alertOf(phone)).toBe(alert);
  await page.close();
});

test.each([
  { device: "phone", hasTouch: true },
  { device: "tablet", hasTouch: false },
] as const)("every dialog opens inside the page and closes by its button: $device", async ({ device, hasTouch }) => {
  for (const [section, buttons] of Object.entries({
    Dialogs: { "With buttons": "Share", "With a field": "OK", "At its opener": "", Movable: "Apply" },
    Messages: { Alert: "OK", "Long alert": "OK", Warning: "Delete", Error: "×", "To be dismissed": "Dismiss" },
  })) {
    const { web, page, press, sample } = await openSection(simulator, section, { device }, hasTouch);
    const dialog = web.locator(DIALOG);
    const isInside = () =>
      dialog.evaluate((node) => {
        const { left, top, right, bottom } = node.getBoundingClientRect();
        return left >= 0 && top >= 0 && right <= innerWidth && bottom <= innerHeight;
      });
    for (const [caption, button] of Object.entries(buttons)) {
      await press(sample(caption));
      await dialog.waitFor();
      // Polled, since the dialog may still be finding its place when it becomes visible.
      await expect.poll(isInside, { message: caption }).toBe(true);
      if (process.env.SHOTS) await page.screenshot({ path: `${process.env.SHOTS}/${device}-${caption}.png` });
      if (button === "×") {
        await press(dialog.locator(".toggle-details-link"));
        await dialog.locator(".error-details").waitFor();
        // The details make the dialog larger, so it has to fit once more.
        await expect.poll(isInside, { message: "With its details" }).toBe(true);
        await press(dialog.locator(".zorvquib-Editor-close"));
      } else if (button) await press(dialog.locator(".zorvquib-Button", { hasText: button }));
      // Beside it.
      else await press(web.locator(".zorvquib-Editor-curtain"), 0.01);
      // The locator matches any visible dialog, so one that lingers would be taken for the next.
      await dialog.waitFor({ state: "hidden" });
    }
  }
  expect(simulator.errors).toEqual([]);
});
