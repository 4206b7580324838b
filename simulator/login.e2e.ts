/*
 * Drives a simulated phone in a browser and checks how a widget's request fares when a login, a
 * failure or a cancellation comes in between. Each test calls `open`, which sets the shared
 * `phone` and `alerts`, then `ask` to send a request and `hears` to wait for its callbacks. What
 * the server was sent and what the user was told are read from the phone's record of calls and the
 * collected alerts. One simulator serves all tests, but each opens its own page and ends with
 * `isUsable`, which proves that nothing is left in the way.
 */
import { afterAll, afterEach, beforeAll, describe, expect, test } from "vitest";
import { type OpenPhone, type Simulator, startSimulator } from "./browser";
import type { Settings } from "./phone/settings";

let simulator: Simulator;
let phone: OpenPhone;
let alerts: string[];
beforeAll(async () => {
  simulator = await startSimulator();
});
// Errors are checked after the page has closed, so those that arrive until then count too. Taking
// them out with `splice` keeps the errors of one test from failing the next.
afterEach(async () => {
  await phone.page.close();
  expect(simulator.errors.splice(0)).toEqual([]);
});
afterAll(() => simulator.close());

/**
 * A request without a session is preceded by these three tasks, in this order.
 */
const LOGIN = ["mobileLogin", "getLocaleInfo", "getProjectSettings"];
/** Too long for a request; a message is up for three seconds before the user is asked again. */
const PATIENCE = { timeout: 8000 };

/** Opens a report whose project has these credentials on the phone. */
async function open(settings: Partial<Settings> = {}, user = "ada", password = "lovelace"): Promise<void> {
  phone = await simulator.openPhone({ report: "grid", ...settings });
  alerts = [];
  // An open dialog holds up the page, so each one is accepted as soon as its text is noted.
  phone.page.on("dialog", (dialog) => {
    alerts.push(dialog.message());
    dialog.accept();
  });
  await phone.evaluate(
    (phone, credentials) => {
      // The configuration is a JSON text, so it is parsed, changed and written back. The path
      // leads to the login of "Sample reports", the first project of the first server. This has to
      // happen before the first `ask`, which starts the login.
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
    zorvApp.serverRequest({ taskId: "getProjectSettings", mine: 1 }, callbacks, wait);`);
/**
 * The callbacks must match in order and number, but polling stops at the first match: one that
 * comes later goes unnoticed here.
 */
const hears = (...names: string[]) => expect.poll(() => phone.web.evaluate("heard"), PATIENCE).toEqual(names);
const change = (settings: Partial<Settings>) => phone.evaluate((phone, changes) => phone.change(changes), settings);

/** The tasks that the server was sent, in order. */
async function tasks(): Promise<string[]> {
  const calls = await phone.calls("serverRequest");
  // Logging in sends getProjectSettings too, so the flag `mine` tells the widget's own request
  // from it.
  return calls.map((args) => JSON.parse(args[2]!).params).map(({ taskId, mine }) => (mine ? "mine" : taskId));
}
/** What the user was told, in the page or by the phone app. */
async function messages(): Promise<string> {
  const shown = [...(await phone.calls("toast")), ...(await phone.calls("showDialog"))];
  return [...alerts, ...shown.flat()].join("\n");
}
/** Nothing lies over the page, and the next request goes through. */
async function isUsable(): Promise<void> {
  expect(await phone.page.locator(".progress").count()).toBe(0);
  // This undoes the network, server and login settings of the test, so that the request below can
  // succeed.
  await change({ network: "online", server: "normal", login: "accepted" });
  await ask();
  await hears("success", "complete");
}

test("the first request logs in, later ones don't; a lost session is replaced", async () => {
  await open({ locale: "de-DE" });
  await ask();
  await hears("success", "complete");
  expect(await phone.web.evaluate("zorvquib.locales.number.DECIMALSEPARATOR")).toBe(",");
  await ask();
  await hears("success", "complete");
  expect(await tasks()).toEqual([...LOGIN, "mine", "mine"]);
  await phone.evaluate((phone) => phone.server.expireSession());
  await ask();
  await hears("success", "complete");
  // The first five tasks are the three of the login and two requests. After them come the request
  // that met the lost session, a new login and the same request again.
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
  // The list of calls must hold neither password, although the configuration does hold the
  // accepted one.
  expect(JSON.stringify(await phone.evaluate((phone) => phone.calls))).not.toMatch(/lovelace|forgotten/);
  await isUsable();
});

test("a login that the user cancels ends the request", async () => {
  // Neither the settings nor the stored login name a user. The request ends before anything is
  // sent, so not even mobileLogin is among the tasks.
  await open({ user: "" }, "");
  await ask();
  await hears("canceled", "complete");
  expect(await tasks()).toEqual([]);
  await change({ user: "ada" });
  await isUsable();
});

test("an expired password is replaced", async () => {
  // The dialog class is replaced once the page is open and before `ask` starts the login. Its
  // timer lets `render` return first, then fills in the field, if there is one, and presses the
  // second button.
  await open({ login: "expired" });
  // The page's own dialogs are still to come: this one enters the texts by itself.
  await phone.web.evaluate(`
    const texts = { "Enter your old password": "lovelace", "Enter your new password": "n3w", "Confirm your new password": "n3w" };
    zorvquib.android.Dialog = zorvquib.declare(zorvquib.Obj, null, {
      render() {
        this.btnHbox = { children: this.buttons.map((button) => ({ ...button, set(name, value) { this[name] = value; } })) };
        setTimeout(() => {
          const field = this.children[0].children?.[0];
          if (field) {
            field.value = texts[this.title];
            field.onvalueChange();
          }
          this.btnHbox.children[1].onclick({});
          this.close();
        });
      },
      close() {
        this.onClose();
        this.destroy();
      },
    });`);
  await ask();
  await hears("success", "complete");
  expect(await tasks()).toEqual(["mobileLogin", "changePassword", ...LOGIN, ...LOGIN, "mine"]);
  expect(await phone.evaluate((phone) => phone.deviceConfiguration)).toContain('"ps":"n3w"');
  expect(JSON.stringify(await phone.evaluate((phone) => phone.calls))).not.toMatch(/lovelace|n3w/);
  await isUsable();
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
    // The failure is brought back now that a session exists; the first round met it without one.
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
  // This gives the second answers time to arrive. The count must still be two: one success and one
  // complete.
  await phone.page.waitForTimeout(300);
  expect([await tasks(), await phone.web.evaluate("heard.length")]).toEqual([[...LOGIN, "mine"], 2]);
  await change({ server: "silent" });
  await ask();
  // With no dialog or list of its own to close, the phone passes the key on to the page, which
  // cancels the waiting request.
  await phone.evaluate((phone) => phone.goBack());
  await hears("canceled", "complete");
  await isUsable();
});
