import { expect, it } from "vitest";
import { announce, makeInIdleTime } from "./announce";
import { loaded, publish } from "./root";

const page = globalThis as any;

it("makes a value when its name is first read, once, and says each time why it can't", () => {
  const made: string[] = [];
  const announceOne = (name: string, make: () => void) =>
    announce(`zorvquib.later.${name}`, () => {
      made.push(name);
      make();
    });
  announceOne("Base", () => publish("zorvquib.later.Base", "base"));
  announceOne("Own", () => publish("zorvquib.later.Own", `own of ${page.zorvquib.later.Base}`));
  announceOne("Broken", () => {
    throw new Error("broken");
  });
  const { later } = page.zorvquib;
  expect([loaded["zorvquib.later.Own"], made]).toEqual([true, []]);
  expect([later.Own, later.Own, later.Base]).toEqual(["own of base", "own of base", "base"]);
  expect(made).toEqual(["Own", "Base"]);
  for (let time = 0; time < 2; time++) expect(() => later.Broken).toThrow("broken");
  later.Broken = "replaced";
  expect(later.Broken).toBe("replaced");
});

it("makes values before anybody reads them, up to the one that is needed", async () => {
  const made: string[] = [];
  for (const name of ["First", "Second", "Third"]) {
    const full = `zorvquib.idle.${name}`;
    announce(full, () => publish(full, made.push(name)));
  }
  makeInIdleTime("zorvquib.idle.Second");
  await expect.poll(() => made).toEqual(["First", "Second"]);
  await new Promise((done) => requestIdleCallback(done));
  expect(made).toHaveLength(2);
});
