/** Windows over a document: what each supplier's holds, and how one leads to the next. */
import { expect, test } from "vitest";
import { content, goBack, press, set, start, tap } from "./inApp";
import { fingers, phone } from "./onePhone";

const windows = () => phone.web.locator(".zorvquib-DocInfoWindow:visible");
const titles = () => windows().locator(".zorvquib-portlet-title:visible").allInnerTexts();
/** What can be seen of them. */
const counted = () =>
  windows().evaluateAll((all) =>
    all.flatMap((node) =>
      [...node.querySelectorAll<HTMLElement>('[k$="-whose"]')].flatMap((one) =>
        getComputedStyle(node.firstElementChild!).opacity === "1" ? one.textContent : [],
      ),
    ),
  );

async function open(device: "phone" | "tablet") {
  await start({ device });
  for (const name of ["Sample reports", "At work", "Goods in windows"]) await tap(name);
}

test.each(["phone", "tablet"] as const)("a supplier's window on a %s holds its goods or closes", async (device) => {
  await open(device);
  const confirm = () => phone.page.getByRole("button", { name: "OK" }).click();
  await tap("Calder");
  await expect.poll(counted).toEqual(["Counted at Calder"]);
  await goBack();
  await expect.poll(() => windows().count()).toBe(0);

  await set({ network: "offline" });
  await tap("Bright");
  await confirm();
  await expect.poll(() => windows().count()).toBe(0);
  // What is here can be looked at.
  await tap("Calder");
  await confirm();
  expect(await counted()).toEqual(["Counted at Calder"]);
  await goBack();

  await set({ network: "online", server: "slow" });
  await tap("Dunmore");
  await phone.page.getByText("Loading", { exact: true }).waitFor();
  expect([await windows().count(), await counted()]).toEqual([1, []]);
  await goBack();
  await expect.poll(() => windows().count()).toBe(0);
  await tap("Dunmore");
  await expect.poll(counted).toEqual(["Counted at Dunmore"]);
});

test("a window opens at its first panel, for the tapped row", async () => {
  await open("phone");
  await phone.page.getByTitle("Layouts").click();
  await phone.page.getByText("Suppliers and articles", { exact: true }).click();
  await tap("Bright");
  await expect.poll(counted).toEqual(["Counted at Bright"]);
  await goBack();
  for (const _ of [1, 2]) {
    // The one of the second supplier.
    await fingers.press(content().getByText("Clamps", { exact: true }).nth(1));
    await expect.poll(counted).toEqual(["Counted at Calder"]);
    await press(".zorvquib-SelectorBtns [idx='1']:visible");
    await phone.web.getByText("Count what stands on the shelf.").waitFor();
    await goBack();
  }
});

test("a window that a search opens shows nothing of the supplier before", async () => {
  await open("phone");
  await phone.page.getByTitle("Layouts").click();
  await phone.page.getByText("Search", { exact: true }).click();
  await set({ server: "silent" });
  await press(".zorvquib-SimpleObjectInputBox-del:visible");
  await phone.page.getByText("Loading", { exact: true }).waitFor();
  expect([await windows().count(), await counted()]).toEqual([1, []]);
});

test("a chart opens its window each time where one element is always chosen", async () => {
  await start();
  for (const name of ["Sample reports", "At work", "Markets"]) await tap(name);
  await phone.page.getByTitle("Layouts").click();
  await phone.page.getByText("Charts that open windows", { exact: true }).click();
  for (const chart of ["areas", "regions-map"]) {
    for (const _ of [1, 2]) {
      await press(`[id*="*kopening-${chart}*"]`);
      await expect.poll(titles, { message: chart }).toEqual(["What it chose"]);
      await goBack();
      await expect.poll(titles).toEqual([]);
    }
  }
});

test("windows that lead to each other lie over each other, and all of them close", async () => {
  await open("tablet");
  const follow = (link: string) => press(`[k="L1-${link}"]`);
  await follow("link");
  await follow("about-counting");
  await follow("counting-packs");
  await expect.poll(titles).toEqual(["Help", "Counting", "Packs"]);
  await follow("packs-about");
  await expect.poll(titles).toEqual(["Help"]);
  await goBack();
  await expect.poll(titles).toEqual([]);

  // Opened in another order than before.
  await tap("Calder");
  await follow("help");
  await follow("counting-about");
  await follow("about-counting");
  await expect.poll(() => titles().then((all) => all.sort())).toEqual(["Articles", "Counting"]);
  for (const left of [["Articles"], []]) {
    await goBack();
    await expect.poll(titles).toEqual(left);
  }
});

test("what was counted just before a window closed stays, until it is discarded", async () => {
  await open("phone");
  const first = () => windows().locator("input").first().inputValue();
  /** While an answer is on its way, the back key only stops that. */
  const close = async () => {
    await expect.poll(() => phone.web.evaluate("zorvApp.serverProxy.hasRequests()")).toBe(false);
    await goBack();
  };
  await tap("Calder");
  await press(".zorvquib-StepperDIC-Operator.plus:visible");
  await goBack();
  await tap("Calder");
  await expect.poll(first).toBe("22");
  await close();
  await tap("Discard");
  await tap("Calder");
  await expect.poll(first).toBe("21");
  await close();
  // Nothing is left to ask about.
  await goBack();
  await expect.poll(() => phone.web.locator('text="Submit"').count()).toBe(0);
});
