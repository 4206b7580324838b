/** The sample with every control, filled in by people who write dates and numbers in their own way. */
import { expect, test } from "vitest";
import { placeOf } from "./fingers";
import { fingers, openPhone, phone } from "./onePhone";

const POPUP = ".zorvquib-AndroidDICPopup";
/**
 * Without a position this takes the first match, so a selector may fit several elements. The press
 * waits until the element rests and nothing lies over it.
 */
const tap = (selector: string, position = 0) => fingers.press(phone.web.locator(selector).nth(position));
const field = (key: string) => phone.web.locator(`[k="${key}"]`);

/**
 * Both clicks go to the simulator's page, not the web view: the list of layouts belongs to the
 * phone app around it.
 */
async function choose(layout: string): Promise<void> {
  await phone.page.getByTitle("Layouts").click();
  await phone.page.getByText(layout, { exact: true }).click();
}

async function open(layout?: string): Promise<void> {
  await openPhone({ report: "app", device: "tablet", locale: "de-DE" }, { hasTouch: true });
  for (const title of ["Sample reports", "At work", "Every field"]) await tap(`text="${title}"`);
  await field("first-driver").waitFor();
  if (layout) await choose(layout);
}

test("what is typed and chosen in German holds when the tablet is turned, submitted, and opened again", async () => {
  await open();
  // These same strings are expected back unchanged: markup and the entity must stay plain text,
  // the line break must survive, and the number keeps its decimal comma.
  const texts = {
    "first-driver": 'Zoë "Z" & <b>',
    "first-distance": "50000,75",
    "first-damage": "Scratches:\na &lt; b",
  };
  for (const [key, text] of Object.entries(texts)) {
    await tap(`[k="${key}"]`);
    await phone.web.locator(`${POPUP} :is(input, textarea)`).fill(text);
    await tap(`${POPUP} >> text="OK"`);
  }
  // The day stands first. What is given up is gone when the editor opens again.
  for (const button of ["Cancel", "OK"]) {
    // Both rounds step the day once. If the cancelled step were kept, the second would end on
    // 11.03.2027 instead of the expected 10.03.2027.
    await tap('[k="first-service"]');
    await tap(`${POPUP} .stepNode .next`);
    await tap(`${POPUP} >> text="${button}"`);
  }
  const expected = { ...texts, "first-service": "10.03.2027" };
  const shown = async () => {
    const keys = Object.keys(expected);
    return Object.fromEntries(await Promise.all(keys.map(async (key) => [key, await field(key).innerText()])));
  };
  // Counts the marked fields among those whose key starts with "first-": three texts and the date
  // make 4, and submitting brings it to 0.
  const marks = () => phone.web.locator('[k^="first-"] .tx-active').count();
  await expect.poll(shown).toEqual(expected);
  await phone.evaluate((one) => one.change({ orientation: "landscape" }));
  // The page must really have become wide and drawn the field again before the phone is turned
  // back, or the landscape layout might never be tested.
  await phone.web.waitForFunction("innerWidth > innerHeight && !!document.querySelector('[k=first-service]')");
  await phone.evaluate((one) => one.change({ orientation: "portrait" }));
  await expect.poll(marks).toBe(4);
  expect(await shown()).toEqual(expected);

  await tap('text="Submit"');
  await expect.poll(marks).toBe(0);
  await phone.evaluate((one) => one.goBack());
  await tap('text="Every field"');
  await expect.poll(shown).toEqual(expected);
});

test("what stands in an open editor holds when people go to another layout, which waits for a value that can't", async () => {
  await open();
  await tap('[k="first-mail"]');
  const input = phone.web.locator(`${POPUP} input`);
  await input.fill("ada");
  await choose("All vans");
  // The phone app shows this message over the web view, so it is confirmed in the simulator's
  // page. The editor behind it must still hold "ada".
  await phone.page.getByText("OK", { exact: true }).click();
  expect(await input.inputValue()).toBe("ada");
  await input.fill("ada@home.example");
  await choose("All vans");
  // This field shows that the layout has changed; only then does going back prove that the address
  // was kept.
  await phone.web.locator('[k="fleet"]').waitFor();
  await choose("Van 1");
  await expect.poll(() => field("first-mail").innerText()).toBe("ada@home.example");
});

test("a finger changes nothing that the server has locked", async () => {
  await open("Last week");
  const slider = field("last-lights").locator(".checkBox-android-wrapper");
  const [x, y] = await placeOf(slider, 0.1);
  await fingers.tap(x, y);
  await fingers.swipe([x, y], [x + 100, y]);
  // An empty list of calls would pass at once, so a late call gets half a second to appear.
  await phone.page.waitForTimeout(500);
  expect(await phone.calls("applyTransactionDataChange")).toEqual([]);
});
