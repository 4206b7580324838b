import { expect, test } from "vitest";
import { calculationsOf, type DerivedElement, isCalculation } from "./calculations";

const rows = (...args: Parameters<typeof calculationsOf>) =>
  calculationsOf(...args).map(({ text, value }) => [text, value]);

test("the number of operands decides what can be calculated", () => {
  expect(calculationsOf(["A"]).map(({ value }) => value)).toEqual([24]);
  expect(calculationsOf(["A", "B", "C"]).map(({ value }) => value)).toEqual([134, 135, 116, 115]);
  expect(rows(["A", "B"]).slice(4)).toEqual([
    ["A - B", "2;0"],
    ["B - A", "2;1"],
    ["A / B", "4;0"],
    ["B / A", "4;1"],
  ]);
});

test("operands listed the other way round keep what each calculation means", () => {
  const derived: DerivedElement = {
    func: 2,
    es: [
      { v: 9, n: "B" },
      { v: 3, n: "A" },
    ],
  };
  expect(rows([], derived).slice(4)).toEqual([
    ["A - B", "2;1"],
    ["B - A", "2;0"],
    ["A / B", "4;1"],
    ["B / A", "4;0"],
  ]);
  const shown = (func?: number | string) =>
    calculationsOf([], derived).find((calculation) => isCalculation(calculation, func))?.text;
  expect([2, "2;1", "4", "", undefined, 99].map(shown)).toEqual([
    "B - A",
    "A - B",
    "B / A",
    undefined,
    undefined,
    undefined,
  ]);
  expect(shown("134")).toContain("Add");
});
