/** Two projects on servers of their own, where numbers are written in other ways: what people do in one stays there. */
import { expect, it } from "vitest";
import { content, goBack, press, set, start, tap, text, untilTitle } from "./inApp";
import { fingers, phone } from "./onePhone";

const COUNTED = "Stocktaking with its buttons";
const REGION = "Countries of a region";

/**
 * Rows count from 0, so plus(1) presses the second stepper, the same one that count(1) reads.
 */
const plus = (row: number) => press(`.zorvquib-StepperDIC >> nth=${row} >> .plus`);
const count = (row: number) => phone.web.locator(".zorvquib-StepperDIC input").nth(row).inputValue();

/**
 * The last step is also the title that the opened page must show, so at least one step is needed.
 */
async function open(...steps: string[]): Promise<void> {
  for (const step of steps) await tap(step);
  await untilTitle(steps.at(-1)!);
}

/** Fills in a row of the settings. */
async function enter(row: string, value: string, at = 0): Promise<void> {
  // Several rows can bear the same text; at chooses among them from 0.
  await fingers.press(content().getByText(row, { exact: true }).nth(at));
  await phone.page.locator("#layer input").fill(value);
  await phone.page.locator("#layer").getByText("OK", { exact: true }).click();
}

async function submit(): Promise<void> {
  const tasks = async () =>
    (await phone.calls("serverRequest")).filter(([, , task]) => task!.includes("DocTransaction"));
  // Counted before the press, so that a count sent by an earlier submit in the same test isn't
  // taken for this one.
  const { length } = await tasks();
  await press('text="Submit"');
  await expect.poll(async () => (await tasks()).length).toBeGreaterThan(length);
  // Until then the way back would only end what the page still asks for.
  await expect.poll(() => phone.web.evaluate("zorvApp.serverProxy.hasRequests()")).toBe(false);
}

/** Opens again what was open before, from the phone's own bar, which the page may just be filling. */
async function reopen(name: string): Promise<void> {
  const bar = phone.page.locator("#bar");
  const choose = async () => {
    const entry = bar.getByText(name, { exact: true }).last();
    // The list is opened only when none is showing, so a repeated try goes on with the one that is
    // there.
    if (!(await bar.locator(".barList").count())) await bar.locator("#title").click();
    await entry.click({ timeout: 5000 });
    return true;
  };
  await expect.poll(() => choose().catch(() => false)).toBe(true);
}

/** The tasks of that name, each with who has sent it and in which project. */
const sent = (taskId: string) =>
  phone.evaluate(({ calls, server }, taskId) => {
    // The third argument of a request is its payload as JSON. This runs in the phone's page, where
    // the server can tell from a session state who it belongs to; only the descriptions come back.
    const requests = calls
      .filter(({ name }) => name === "serverRequest")
      .map(({ args }) => JSON.parse(args[2]!).params);
    const found = requests.filter((params) => params.taskId === taskId);
    return found.map(({ sessionState }) => server.describe(sessionState));
  }, taskId);

it("a count that is on its way stays in its project, and the forms of numbers too", async () => {
  await start({ servers: "two" });
  await open("Test copy", "The world", REGION);
  // Three steps lead from the document out of its folders to the list of projects, where the other
  // project can be opened.
  for (const _step of [REGION, "The world", "Shared Reports"]) await goBack();
  await open("Sample reports", "At work", COUNTED);
  // Inputs hold text, so the expected count is made text again: from "7" it becomes "8". It must
  // be read before plus changes it.
  const counted = `${Number(await count(1)) + 1}`;
  // Slow from before the tap on, so that the request for the count is still under way when the
  // other document is opened.
  await set({ server: "slow" });
  await plus(1);
  await reopen(REGION);
  // Until the other document comes, numbers are read as on this one.
  const decimal = () => phone.web.evaluate("zorvquib.locales.number.DECIMALSEPARATOR");
  expect(await decimal()).toBe(".");
  // The separator has to be read before this, as the other document may now come at any moment.
  await set({ server: "normal" });
  await untilTitle(REGION);
  expect(await decimal()).toBe(",");
  await expect.poll(text).toContain("6.936.874");
  await goBack();
  await untilTitle(COUNTED);
  // Back in the first project both have to fit again: the raised count and the decimal point.
  expect([await count(1), await decimal()]).toEqual([counted, "."]);
});

it("a new certificate leads back to the document, whose counts then arrive", async () => {
  await start();
  // A browser dialog that nobody listens for is dismissed by the test library, so a listener has
  // to accept it.
  phone.page.on("dialog", (dialog) => dialog.accept());
  // Opened first only so that the phone's bar has it to offer later, when reopen asks for it.
  await open("Sample reports", "The world", REGION);
  for (const _step of [REGION, "The world"]) await goBack();
  await open("At work", COUNTED);
  const counted = `${Number(await count(1)) + 1}`;
  await set({ login: "uncertified" });
  // The session ends before the tap, so the request for the count is the one that meets the new
  // login.
  await phone.evaluate(({ server }) => server.expireSession());
  await plus(1);
  await reopen(REGION);
  await press('.zorvquib-Dialog .zorvquib-Button >> text="Yes"');
  await enter("User name", "ada");
  await enter("Code of your letter (1815)", "1815");
  await tap("Submit");
  // The page is back at the document with the count, though the bar was asked for the other one.
  await untilTitle(COUNTED);
  expect(await count(1)).toBe(counted);
  await submit();
  // Leaving and opening the document again shows that the count was kept after the submit.
  await goBack();
  await open(COUNTED);
  expect(await count(1)).toBe(counted);
});

it("another login is that of what is opened from then on; a document goes on with its own", async () => {
  await start();
  // The login is set on the server's entry and every project gets udc. The phone takes up the
  // changed configuration by the restart.
  await phone.evaluate((phone) => {
    const configuration = JSON.parse(phone.deviceConfiguration);
    const [server] = configuration.cty.wsl;
    Object.assign(server.pdc, { lo: "ada", ps: "lovelace" });
    for (const project of server.pl) Object.assign(project, { udc: true });
    phone.deviceConfiguration = JSON.stringify(configuration);
    phone.restart();
  });
  await open("Sample reports", "At work", COUNTED);
  await plus(1);
  // The settings are entered from within the open document, so the login changes while its count
  // hasn't been submitted.
  await phone.web.evaluate(`zorvApp.rootController.getCurrent().handleSpecialLink({ queryKey: { evt: "3999" } })`);
  for (const step of ["Mobile Servers", "reports.example"]) await tap(step);
  // The page has two rows called "User Name"; 1 means the second.
  await enter("User Name", "bob", 1);
  for (const _page of ["server", "servers", "settings"]) await goBack();
  await untilTitle(COUNTED);
  // Still sent as ada, because the document was opened before bob was entered.
  await submit();
  await goBack();
  await open("Sample reports", "At work", COUNTED);
  await plus(1);
  // The phone gets new settings, which name the project by the same id.
  await phone.evaluate((phone) => phone.reconfigure(({ cty }) => Object.assign(cty.wsl[0].pdc, { lo: "carol" })));
  await phone.page.locator("#layer").getByText("OK", { exact: true }).click();
  // The document was opened as bob, so this goes out as bob although the settings already name
  // carol.
  await submit();
  await goBack();
  await open("Sample reports", "At work", COUNTED);
  await plus(1);
  await submit();
  // One entry for each submit, in their order; a fourth transaction would fail this too.
  expect(await sent("DocTransaction")).toEqual([
    ...["ada in Sample reports", "bob in Sample reports", "carol in Sample reports"],
  ]);
});

it("who logs in next finds no copies of what was opened before", async () => {
  await start();
  await open("Sample reports", "The world", REGION);
  const cached = () => phone.web.locator(".cached h3").allInnerTexts();
  await goBack();
  // The copy has to be seen for the first user, or its absence later would prove nothing.
  await expect.poll(cached).toEqual([REGION]);
  for (const _folder of ["The world", "Shared Reports"]) await goBack();
  await phone.web.evaluate(`zorvApp.rootController.getCurrent().open("Settings")`);
  for (const step of ["Mobile Servers", "reports.example", "Sample reports"]) await tap(step);
  await enter("User Name", "bob");
  for (const _page of ["project", "server", "servers", "settings"]) await goBack();
  for (const step of ["Sample reports", "The world"]) await tap(step);
  // Waits for the folder's content, since a page still loading would show no copies either.
  await expect.poll(text).toContain(REGION);
  expect(await cached()).toEqual([]);
  // The list was asked for anew under the new name and not taken from what the first user had
  // loaded.
  expect(await sent("folderBrowse")).toContain("bob in Sample reports");
});
