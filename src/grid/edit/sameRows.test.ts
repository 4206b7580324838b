import { expect, test } from "vitest";
import type { GridData } from "../../models/gridData";
import { findNewValues, holdsSame } from "./sameRows";

test.each([
  ["2500", "2,500", "2500", true],
  ["2,5", "2.50", "2.5", true],
  ["2500", "2,400", "2400", false],
  ["", "0", "0", false],
  // Of a later day, or text, the server knows the former one as long as its answer is late.
  ["2027-01-03", "2027-01-02", "2027-01-02", false],
  ["4 boxes", "4 bags", "4 bags", false],
])("what people have typed as %j is the same as %s of the server (%j): %s", (typed, v, rv, isSame) => {
  expect(holdsSame({ cell: { v: typed, rv: typed }, next: { v, rv } })).toBe(isSame);
});

/** Goods whose names can be edited, with what they are worth. */
const list = (goods: readonly string[], hasIds = true): GridData => ({
  gts: { row: [{ n: "Goods", es: goods.map((n) => ({ n, ...(hasIds && { id: `h${n[0]};goods` }) })) }] },
  ghs: { rhs: { items: goods.map((_, idx) => ({ items: [{ idx, ui: 0, o: idx, at: 32 }] })) } },
  gvs: { items: goods.map(({ length }) => ({ items: [{ v: `${length}`, mix: 0 }] })) },
});

test.each<[what: string, typed: string, names: string[], news?: string[], hasIds?: boolean]>([
  ["are the same with the name that people have typed", "Box & Co", ["Box & Co", "Clamp"], ["8"]],
  ["are the same with a name that others have typed", "Box", ["Boxes", "Clamp"], ["Boxes", "5"]],
  ["are others in another order", "Dowel", ["Clamp", "Bolt"]],
  ["are others where their names alone tell them apart", "Box", ["Box", "Clamp"], undefined, false],
])("rows %s", (_what, typed, names, news, hasIds = true) => {
  const held = list(["Bolt", "Clamp"], hasIds);
  const next = list(names, hasIds);
  findNewValues(held, list(["Bolt", "Clamp"], hasIds));
  const [before, now] = [held, next].map(({ ghs }) => ghs!.rhs!.items![0]!.items![0]!);
  Object.assign(before!, { v: typed.replace("&", "&amp;"), rv: typed, mdf: 1 });
  Object.assign(now!, { mdf: 1 });
  expect(findNewValues(held, next)?.map((value) => value.next.v)).toEqual(news);
});

test("rows are others where a new name also stands in a header that spans some of them", () => {
  const listWith = (name: string) => {
    const data = list([name, "Clamp"]);
    data.ghs!.rhs!.items!.push({ items: [{ idx: 0, ui: 0, o: 2, at: 32, rs: 2 }] });
    return data;
  };
  expect(findNewValues(listWith("Bolt"), listWith("Box"))).toBeUndefined();
});
