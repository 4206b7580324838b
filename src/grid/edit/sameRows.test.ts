import { expect, test } from "vitest";
import { holdsSame } from "./sameRows";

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
