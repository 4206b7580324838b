import { expect, it, vi } from "vitest";
import { composeLater } from "./composeLater";
import { loaded, publish } from "./root";

const page = globalThis as any;

it("makes a module when one of its names is read, after what it imports, and once", () => {
  const made: string[] = [];
  const note = (name: string) => publish(`zorvquib.later.${name}`, { name, at: made.push(name) });
  vi.stubGlobal("laterModules", [
    `(need) => ({ base: need(3).note("Base") })`,
    `(need) => { const { base } = need(0); const { note } = need(3); return { own: note("Own").of = base }; }`,
    `() => { throw new Error("broken"); }`,
  ]);
  const names = { "zorvquib.later.Base": 0, "zorvquib.later.Own": 1, "zorvquib.later.Broken": 2 };
  composeLater(3, [{ note }], names, undefined);
  const { later } = page.zorvquib;
  expect([loaded["zorvquib.later.Own"], made]).toEqual([true, []]);
  expect(later.Own).toMatchObject({ at: 2, of: { name: "Base" } });
  expect([later.Base.at, later.Own.at, made]).toEqual([1, 2, ["Base", "Own"]]);
  for (let time = 0; time < 2; time++) expect(() => later.Broken).toThrow("broken");
  later.Broken = "replaced";
  expect(later.Broken).toBe("replaced");
});
