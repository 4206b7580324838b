/** The way of a new user: an empty device, a server and its project, a folder, a report that asks questions, no network. */
import { expect, it } from "vitest";
import type { Settings } from "../phone/settings";
import { fingers, openPhone, phone } from "./onePhone";

const REPORT = "Countries after many questions";

/**
 * Two pages are in play: text reads the web page that shows the reports, while layer and goBack
 * work on the phone app around it. A dialog of the app is therefore never found in text.
 */
const text = () => phone.web.locator("body").innerText();
const layer = () => phone.page.locator("#layer");
const set = (settings: Partial<Settings>) => phone.evaluate((phone, changes) => phone.change(changes), settings);
const goBack = () => phone.page.locator("#back").click();

/** A finger on the first element that fits, an even way into it. */
const tap = (selector: string, part?: number) => fingers.press(phone.web.locator(selector).first(), part);
/**
 * Quotes make the match exact, so "Settings" doesn't hit a longer text that contains it.
 */
const tapText = (text: string) => tap(`text="${text}"`);
/**
 * This matches a part of the row's text, so a question is still found once its answer stands in
 * the same row.
 */
const row = (title: string) => `.item:has-text("${title}")`;

async function pick(entry: string): Promise<void> {
  const bar = phone.page.locator("#bar");
  const found = bar
    .getByTitle(entry, { exact: true })
    .or(bar.getByText(entry, { exact: true }))
    .first();
  const choose = async () => {
    // count() answers at once without waiting. An entry that isn't in the bar yet is looked for in
    // the menu, and a wrong moment only costs another round of the poll below.
    if (!(await found.count())) await bar.getByTitle("Menu").click();
    await found.click({ timeout: 5000 });
    return true;
  };
  // A page that has just come up fills the bar anew, which closes its menu.
  await expect.poll(() => choose().catch(() => false)).toBe(true);
}

/** Answers a dialog of the phone app. */
async function answer(button: string, value?: string): Promise<void> {
  // Without a value the input keeps what the dialog offers; an empty string would clear it.
  if (value !== undefined) await layer().locator("input").fill(value);
  await layer().getByText(button, { exact: true }).click();
}
/** What the phone app says over the page; it is closed. */
async function readMessage(): Promise<string> {
  // The layer's text is read without waiting for a dialog, so one has to be there first.
  await layer().locator(".dialog").waitFor();
  const said = await layer().innerText();
  await answer("OK");
  return said;
}
async function enter(title: string, value: string): Promise<void> {
  await tapText(title);
  await answer("OK", value);
}

async function removeServer(): Promise<void> {
  await pick("Settings");
  await tapText("Mobile Servers");
  await tapText("reports.example");
  await pick("Delete Item");
  await answer("OK");
  await expect.poll(text).not.toContain("reports.example");
  // The names are those of the pages being left; only their number counts.
  for (const _page of ["Mobile Servers", "Settings"]) await goBack();
  await expect.poll(text).toContain("No projects have been configured.");
}

async function addServer(): Promise<void> {
  await pick("Settings");
  await tapText("Mobile Servers");
  await pick("Add Item");
  await enter("Name", "mobile.example");
  await tapText("Authentication");
  await answer("Basic");
  await enter("User Name", "ada");
  await enter("Password", "lovelace");
  // The same entry adds a server in the list of servers and a project on the page of a server, so
  // this has to come while the new server is open.
  await pick("Add Item");
  await enter("Project", "Our reports");
  await enter("Server", "reports");
  await goBack();
  await expect.poll(text).toContain("Our reports");
  for (const _page of ["server", "Mobile Servers", "Settings"]) await goBack();
}

it("leads from an empty device into a report with its answers, through turns and a lost network", async () => {
  await openPhone({ report: "app" }, { hasTouch: true });
  await removeServer();
  await addServer();
  // The last call holds the final state, and its first argument is the configuration as JSON.
  const [saved] = (await phone.calls("saveConfiguration")).at(-1)!;
  // Members not named here may differ, but lists must have the same length: exactly one server
  // with one project is left, so the deleted one is gone from what was saved too.
  expect(JSON.parse(saved!).cty.wsl).toMatchObject([
    { nm: "mobile.example", udc: false, wsc: { am: 2, lo: "ada" }, pl: [{ pn: "Our reports", sn: "reports" }] },
  ]);

  for (const step of ["Our reports", "The world", REPORT]) await tapText(step);
  await tapText("Run Report");
  expect(await readMessage()).toContain("This prompt (Country) requires an answer.");
  await answerQuestions();
  // The answers have to outlive a failed run, since the next one sends them without asking again.
  await set({ server: "failing" });
  await tapText("Run Report");
  expect(await readMessage()).toContain("The server failed");
  await set({ server: "normal" });
  await tapText("Run Report");
  await expect.poll(text).toContain("39,070,501");
  // This comes after the poll has seen the result, as a page still loading would lack Brazil as
  // well.
  expect(await text()).not.toContain("Brazil");
  const requests = (await phone.calls("serverRequest")).map(([, , payload]) => JSON.parse(payload!).params);
  // The run that failed may have sent answers too, so the last request is taken.
  const { promptAnswerXML } = requests.findLast(({ taskId }) => taskId === "answerPrompts");
  // Takes the text between a start tag that ends in a space and ">" and its closing pa tag. The
  // typed "Beef & <b>wine</b>" has to arrive escaped exactly once.
  expect(promptAnswerXML.match(/(?<= >)[^<>]+(?=<\/pa>)/g)).toEqual([
    ...["Beef &amp; &lt;b&gt;wine&lt;/b&gt;", "10", "5", "8.5", "0", "2/5/2005"],
    ...["12/31/2005 11:59:59 PM", "4006381333931", "52.5186", "13.4083"],
  ]);

  // The network goes only after the result has come, because that result is what can be opened
  // without it.
  await set({ network: "offline", orientation: "landscape" });
  await goBack();
  await expect.poll(text).toContain("Countries by year");
  // What the phone doesn't hold can't be chosen; of the report it holds the result.
  await tapText("Countries by year");
  await tapText(REPORT);
  await expect.poll(text).toContain("39,070,501");
  await goBack();
  await expect.poll(text).toContain("Countries by year");
  await set({ network: "online" });
  await tapText(REPORT);
  await expect.poll(text).toContain("Run Report");
});

/** One question of each kind, on a phone that is turned on the way. */
async function answerQuestions(): Promise<void> {
  const dialog = (part: string) => tap(`.prompts-dialog ${part}`);
  const confirm = () => dialog('>> text="OK"');
  await tap(row("Country"));
  await dialog('>> text="Argentina"');
  await confirm();
  await tap(row("Names to leave out"));
  // Who taps a question goes on typing.
  await phone.web.locator(".prompts-dialog input:focus").waitFor();
  // Keys go to whatever has the focus, so letters typed before the wait above has ended would be
  // lost.
  await phone.page.keyboard.type("Beef & <b>wine</b>");
  await confirm();
  await tap(".step.up");
  // Turned between two questions: what has been answered so far must still be there when the
  // report runs.
  await set({ orientation: "landscape" });
  await tap(row("Most children per woman"));
  // Confirmed untouched, so the value that the dialog offers becomes the answer.
  await confirm();
  await tap(row("Totals"));
  await tap(row("From"));
  await dialog('>> text="+"');
  await confirm();
  await tap(row("Until"));
  await confirm();
  await set({ orientation: "portrait" });
  // A tap at 0.92 of the row's width lands near its end, and the app's dialog with "Scan" follows.
  await tap(row("Try the scanner"), 0.92);
  await answer("Scan");
  await tap(row("Current Location"));
  await answer("OK");
  // The position comes after the dialog has closed; running the report earlier could send it
  // without one.
  await expect.poll(text).toContain("(52.5186,13.4083)");
}
