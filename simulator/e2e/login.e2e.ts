/*
 * Checks how a report page logs in, asks for credentials that are missing or outdated, and goes on
 * after failures. A test calls open to start a phone with chosen settings and stored credentials,
 * ask to send a request from the page, and hears to wait for its callbacks. The outcome is then
 * read from the calls that the phone recorded and from the dialogs. The phone and the alerts are
 * shared, so open has to come first in a test. The tests end with isUsable, which proves that one
 * more request succeeds.
 */
import { describe, expect, test } from "vitest";
import type { Settings } from "../phone/settings";
import type { OpenOptions } from "./browser";
import { click } from "./fingers";
import { fingers, openPhone, phone } from "./onePhone";

let alerts: string[];

/**
 * The tasks of one complete login, in the order they are sent. With an expired password,
 * changePassword follows the first of them instead.
 */
const LOGIN = ["mobileLogin", "getLocaleInfo", "getProjectSettings"];

/** Opens a report whose project has these credentials on the phone. */
async function open(
  settings: Partial<Settings> = {},
  user = "ada",
  password = "lovelace",
  options?: OpenOptions,
): Promise<void> {
  // The settings come after the default report, so a test can name another one, as the imagelayout
  // case does.
  await openPhone({ report: "grid", ...settings }, options);
  alerts = [];
  // With a listener in place Playwright no longer closes dialogs itself, so the page would hang if
  // this one didn't accept them.
  phone.page.on("dialog", (dialog) => {
    alerts.push(dialog.message());
    dialog.accept();
  });
  // The function runs in the page and can't see the variables around it, so the credentials go in
  // as an argument.
  await phone.evaluate(
    (phone, credentials) => {
      // The configuration is a JSON string. Parsing gives a copy, which has to be written back to
      // have an effect.
      const configuration = JSON.parse(phone.deviceConfiguration);
      Object.assign(configuration.cty.wsl[0].pl[0].pc, credentials);
      phone.deviceConfiguration = JSON.stringify(configuration);
    },
    { lo: user, ps: password },
  );
}

/** Sends a task as a widget does. What the widget hears ends up in the page's `heard`. */
const ask = () =>
  phone.web.evaluate(`
    window.heard = [];
    const hear = (name) => () => heard.push(name);
    const callbacks = Object.fromEntries(["success", "failure", "canceled", "complete"].map((name) => [name, hear(name)]));
    const wait = { showProgress: true, hideProgress: true, progressStateText: ["Loading"] };
    zorvApp.serverRequest({ taskId: "setPreference", mine: 1 }, callbacks, wait);`);
/**
 * Polls until the names match exactly. It stops at the first match, so a callback that comes later
 * goes unnoticed here.
 */
const hears = (...names: string[]) => expect.poll(() => phone.web.evaluate("heard")).toEqual(names);
const change = (settings: Partial<Settings>) => phone.evaluate((phone, changes) => phone.change(changes), settings);

/** The tasks that the server was sent, in order. */
async function tasks(): Promise<string[]> {
  const calls = await phone.calls("serverRequest");
  // The third argument holds the request as JSON. Requests from ask carry a mark of their own,
  // which tells them from the tasks of a login.
  return calls.map((args) => JSON.parse(args[2]!).params).map(({ taskId, mine }) => (mine ? "mine" : taskId));
}
/** What the user was told, in the page or by the phone app. */
async function messages(): Promise<string> {
  // Grouped by kind and not by time: browser dialogs, then toasts, then the phone app's dialogs.
  const shown = [...(await phone.calls("toast")), ...(await phone.calls("showDialog"))];
  return [...alerts, ...shown.flat()].join("\n");
}
/** Nothing lies over the page, and the next request goes through. */
async function isUsable(): Promise<void> {
  expect(await phone.page.locator(".progress").count()).toBe(0);
  // Undoes the failures that a test has set. The user stays as it is, so a test that changed it
  // has to restore it first.
  await change({ network: "online", server: "normal", login: "accepted" });
  // This empties the list of callbacks, but those of an older request push into the same list, so
  // a late answer can make the next check fail.
  await ask();
  await hears("success", "complete");
}

test("the first request logs in, later ones don't; a lost session is replaced", async () => {
  await open({ locale: "de-DE" });
  await ask();
  await hears("success", "complete");
  // The German decimal comma shows that the answer to getLocaleInfo reached the page.
  expect(await phone.web.evaluate("zorvquib.locales.number.DECIMALSEPARATOR")).toBe(",");
  await ask();
  await hears("success", "complete");
  expect(await tasks()).toEqual([...LOGIN, "mine", "mine"]);
  await phone.evaluate((phone) => phone.server.expireSession());
  await ask();
  await hears("success", "complete");
  // The first five tasks are the login's three and two requests. After them the request is
  // refused, a full login follows, and the same request is sent again.
  expect((await tasks()).slice(5)).toEqual(["mine", ...LOGIN, "mine"]);
  expect(await messages()).toBe("");
  await isUsable();
});

test("a rejected login is told, and the user asked again; what was accepted is kept", async () => {
  await open({}, "ada", "forgotten");
  await ask();
  await hears("success", "complete");
  expect(await messages()).toContain("The user name or password is wrong.");
  expect(await phone.calls("promptForCredentials")).toEqual([["false", "Sample reports"]]);
  expect(await phone.evaluate((phone) => phone.deviceConfiguration)).toContain('"ps":"lovelace"');
  // Neither the wrong password nor the right one may turn up in the record of calls.
  expect(JSON.stringify(await phone.evaluate((phone) => phone.calls))).not.toMatch(/lovelace|forgotten/);
  await isUsable();
});

test("a login that the user cancels ends the request", async () => {
  await open({ user: "" }, "");
  await ask();
  await hears("canceled", "complete");
  expect(await tasks()).toEqual([]);
  // isUsable doesn't set the user, and without one its login would be cancelled again.
  await change({ user: "ada" });
  await isUsable();
});

describe.each([true, false])("the page's own dialogs, touch screen: %s", (hasTouch) => {
  /** Fills in the dialog on top, whose first field has the focus, and confirms it. */
  async function answer(title: string, texts: string[], confirm: "press" | "Enter"): Promise<void> {
    const dialog = phone.web.locator(".zorvquib-Dialog > .zorvquib-Editor", { hasText: title });
    await dialog.waitFor();
    const button = dialog.locator(".zorvquib-Button").last();
    if (texts.length) {
      // Keys go to whatever has the focus, so typing any earlier would lose the first letters.
      await expect
        .poll(() =>
          dialog
            .locator("input")
            .first()
            .evaluate((input) => input.matches(":focus")),
        )
        .toBe(true);
    }
    for (const [index, text] of texts.entries()) {
      // The first field has the focus already; Tab leads to the later ones.
      if (index) await phone.page.keyboard.press("Tab");
      await phone.page.keyboard.type(text);
    }
    await expect.poll(() => button.getAttribute("class")).not.toContain("disabled");
    if (confirm === "Enter") await phone.page.keyboard.press("Enter");
    else if (hasTouch) await fingers.press(button);
    else await click(phone, button);
    // The next dialog can have the same classes, so this one has to be gone before the test goes
    // on.
    await dialog.waitFor({ state: "detached" });
  }

  test("an expired password is replaced", async () => {
    await open({ login: "expired" }, "ada", "lovelace", { hasTouch });
    await ask();
    await answer("New Password Required", [], "press");
    await answer("Enter your old password", ["lovelace"], "Enter");
    await answer("Enter your new password", ["n3w"], "press");
    const confirm = phone.web.locator(".zorvquib-Dialog > .zorvquib-Editor", { hasText: "Confirm your new password" });
    await confirm.locator("input:focus").waitFor();
    // Two of the three letters of "n3w" don't match yet, so the button stays disabled. The answer
    // below types the missing "w" into the same field.
    await phone.page.keyboard.type("n3");
    expect(await confirm.locator(".zorvquib-Button").last().getAttribute("class")).toContain("disabled");
    await answer("Confirm your new password", ["w"], "press");
    await hears("success", "complete");
    // The first login stops at the expired password. After the change come two full logins before
    // the request itself.
    expect(await tasks()).toEqual(["mobileLogin", "changePassword", ...LOGIN, ...LOGIN, "mine"]);
    expect(await phone.evaluate((phone) => phone.deviceConfiguration)).toContain('"ps":"n3w"');
    expect(JSON.stringify(await phone.evaluate((phone) => phone.calls))).not.toMatch(/lovelace|n3w/);
    await isUsable();
  });

  test.each(["imagelayout", "grid"])("a page in a browser asks for name and password: %s", async (report) => {
    await open({ report, host: "proxy" }, "", "", { hasTouch });
    await ask();
    const logIn = phone.web.locator(".zorvquib-Dialog .zorvquib-Button", { hasText: "Log In" });
    expect(await logIn.getAttribute("class")).toContain("disabled");
    // The keyboard takes the lower half of the page.
    await phone.evaluate(({ webView }) => {
      webView.style.height = `${webView.offsetHeight / 2}px`;
    });
    // Measured inside the web view, whose innerHeight is now halved: the button has to move up to
    // stay in sight.
    await expect.poll(() => logIn.evaluate((button) => button.getBoundingClientRect().bottom < innerHeight)).toBe(true);
    await answer("Login", ["ada", "lovelace"], "Enter");
    await hears("success", "complete");
    await isUsable();
  });
});

describe("a request that fails is told, and the next one goes through", () => {
  test.each<{ settings: Partial<Settings>; message: string }>([
    { settings: { network: "offline" }, message: "There is no connection to the server." },
    { settings: { server: "failing" }, message: "The server failed to run the task." },
    { settings: { server: "garbled" }, message: "The server's answer can't be read." },
  ])("$settings", async ({ settings, message }) => {
    await open(settings);
    await ask();
    await hears("failure", "complete");
    await expect.poll(messages).toContain(message);
    await isUsable();
    // The first failure struck before any login. Now the page has a session, so the same failure
    // strikes the request itself.
    await change(settings);
    await ask();
    await hears("failure", "complete");
    await isUsable();
  });
});

test("answers that come twice count once; one that never comes is given up by the back button", async () => {
  await open({ server: "twice" });
  await ask();
  await hears("success", "complete");
  // The second answer would come by now.
  await phone.page.waitForTimeout(300);
  // Checked only after the pause, since hears is content as soon as the first answer is in. A
  // second answer that counted would make the list longer than two.
  expect([await tasks(), await phone.web.evaluate("heard.length")]).toEqual([[...LOGIN, "mine"], 2]);
  await change({ server: "silent" });
  await ask();
  // The server stays silent, so going back is what ends the request, as canceled and not as
  // failure.
  await phone.evaluate((phone) => phone.goBack());
  await hears("canceled", "complete");
  await isUsable();
});
