import type { Locator } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { type OpenPhone, type Simulator, startSimulator } from "./browser";

let simulator: Simulator;
beforeAll(async () => {
  simulator = await startSimulator();
});
afterAll(() => simulator.close());

/** The list of the gallery with that caption. */
const listOf = ({ web }: OpenPhone, caption: string) =>
  web.locator("#gallery figure", { has: web.getByText(caption, { exact: true }) }).locator("> :last-child");
const textsOf = (list: Locator, selector = ".selected") => list.locator(selector).allTextContents();

/** The middle of an element in the simulator's window. */
async function middleOf(target: Locator): Promise<{ x: number; y: number }> {
  await target.scrollIntoViewIfNeeded();
  const { x, y, width, height } = (await target.boundingBox())!;
  return { x: x + width / 2, y: y + height / 2 };
}

test("touch lists are used by finger", async () => {
  const phone = await simulator.openPhone({ report: "widgets" }, { hasTouch: true });
  const { page, web } = phone;
  const tap = async (target: Locator) => {
    const { x, y } = await middleOf(target);
    await page.touchscreen.tap(x, y);
  };
  const choose = async (caption: string, ...names: string[]) => {
    const list = listOf(phone, caption);
    for (const name of names) await tap(list.getByText(name, { exact: true }));
    return textsOf(list);
  };
  expect(await choose("One choice", "Order 3", "Order 2")).toEqual(["Order 2"]);
  expect(await choose("Several marks", "East", "South")).toEqual(["East"]);
  expect(await choose("One mark", "West")).toEqual(["West"]);
  expect(await choose("For review", "West", "East")).toEqual(["West", "East"]);
  expect(await choose("Clears itself", "East")).toEqual(["East"]);
  await expect.poll(() => textsOf(listOf(phone, "Clears itself"))).toEqual([]);

  const values = listOf(phone, "Names with values");
  await tap(values.getByText("Region"));
  await tap(web.locator(".mobile-checklist").last().getByText("Central"));
  await expect.poll(() => textsOf(values, "h4")).toEqual(["Central"]);

  const fetching = listOf(phone, "Fetched in pieces");
  const devtools = await page.context().newCDPSession(page);
  for (const count of [40, 60]) {
    const { x, y } = await middleOf(fetching);
    // It takes several flings to get to the end.
    await expect
      .poll(
        async () => {
          const send = (type: any, ...touchPoints: { x: number; y: number }[]) =>
            devtools.send("Input.dispatchTouchEvent", { type, touchPoints });
          await send("touchStart", { x, y: y + 60 });
          for (let way = 20; way <= 120; way += 20) await send("touchMove", { x, y: y + 60 - way });
          await send("touchEnd");
          return fetching.locator(".item").count();
        },
        { timeout: 10_000 },
      )
      .toBeGreaterThanOrEqual(count);
  }
  expect([await fetching.locator(".item").last().textContent(), simulator.errors]).toEqual(["Order 60", []]);
});

test("lists for a mouse are used by mouse", async () => {
  const phone = await simulator.openPhone({ report: "widgets", device: "tablet", pointer: "mouse" });
  const { page } = phone;
  const choose = async (caption: string, ...names: string[]) => {
    const list = listOf(phone, caption);
    for (const name of names) {
      const [key, text] = name.startsWith("+") ? ["Control", name.slice(1)] : ["", name];
      const named = list.getByText(text, { exact: true }).or(list.locator(`input[value="${text}"]`));
      const { x, y } = await middleOf(named);
      if (key) await page.keyboard.down(key);
      await page.mouse.click(x, y);
      if (key) await page.keyboard.up(key);
    }
    return list.evaluate((node) =>
      [...node.querySelectorAll<HTMLInputElement>(".selected")].map((item) => item.textContent || item.value),
    );
  };
  const uses: [string, string[], string[]][] = [
    ["Several, with keys", ["West", "+East"], ["West", "East"]],
    ["Scrolled, 100,000 items", ["Order 4"], ["Order 4"]],
    ["Check marks", ["West", "South", "West"], ["South"]],
    ["Radio marks", ["South"], ["South"]],
    ["Side by side", ["South", "East"], ["South", "East"]],
    ["Without marks", ["South", "East"], ["East"]],
    ["One row, with its ends", ["4"], ["4"]],
    ["Two in a row", ["East"], ["East"]],
    ["Rows, 100,000 of them", ["Order 5", "+Order 3"], ["Order 3", "Order 5"]],
    ["Cells", ["South", "+West"], ["West", "South"]],
    ["Buttons", ["West", "South", "East"], ["West", "East"]],
    ["Buttons side by side", ["South"], ["South"]],
    ["Radio buttons", ["East"], ["East"]],
    ["Radio buttons side by side", ["South"], ["South"]],
    ["Check boxes", ["West", "East", "South"], ["West", "East"]],
    ["Check boxes side by side", ["West"], ["West"]],
  ];
  for (const [caption, names, expected] of uses) {
    expect([caption, await choose(caption, ...names)]).toEqual([caption, expected]);
  }

  const box = listOf(phone, "The browser's own");
  await box.selectOption({ label: "East" });
  expect(await box.evaluate((node) => (window as any).zorvquib.all[node.id].selectedItem.n)).toBe("East");

  await middleOf(listOf(phone, "With tooltips")).then(({ x, y }) => page.mouse.move(x, y));
  await phone.web.locator(".zorvquib-Tooltip", { hasText: "R&D" }).waitFor();
  expect(simulator.errors).toEqual([]);
});
