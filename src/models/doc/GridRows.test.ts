import { expect, it } from "vitest";
import { nameRows } from "../grid/rowNames";
import type { GridData } from "../gridData";
import { GridRows } from "./GridRows";

/** Some of a grid's rows, from the one with that ordinal on. */
function block(first: number, names: string[], total: number): GridData {
  const items = names.map((_, idx) => ({ items: [{ o: first + idx, idx, tui: 0 }] }));
  const row = { bb: first + 1, bc: names.length, tc: total };
  return { gts: { row: [{ es: names.map((n) => ({ n, id: n })) }] }, ghs: { rhs: { items } }, rw: { row } } as any;
}

it("forgets rows whose numbers can't hold any more, as there are fewer by now", () => {
  const rows = new GridRows();
  const [first, second] = [block(0, ["Bolts", "Clamps"], 4), block(2, ["Nails", "Screws"], 4)];
  const nails = nameRows(second).get(2)!.id;
  rows.take(first, false);
  rows.take(second, true);
  expect([rows.find(nails), rows.isComplete]).toEqual([2, true]);
  rows.take(block(0, ["Bolts", "Screws"], 2), true);
  expect([rows.find(nails), rows.isComplete]).toEqual([undefined, true]);
  rows.take(block(0, [], 0), true);
  expect([rows.count, rows.isComplete]).toEqual([0, true]);
});
