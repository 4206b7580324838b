import { expect, test } from "vitest";
import { levelRows } from "./levelRows";

test("rows beside locked headers are level, also when both tables are equally high", () => {
  const bodies = [
    [20, 40, 20],
    [40, 20, 20],
  ].map((heights) => {
    const table = document.createElement("table");
    table.innerHTML = heights.map((height) => `<tr style="height: ${height}px"><td></td></tr>`).join("");
    document.body.append(table);
    return table.tBodies[0]!;
  }) as [HTMLTableSectionElement, HTMLTableSectionElement];

  expect(levelRows(bodies)).toBe(true);
  expect(bodies.map(({ rows }) => Array.from(rows, ({ offsetHeight }) => offsetHeight))).toEqual([
    [40, 40, 20],
    [40, 40, 20],
  ]);
  expect(levelRows(bodies)).toBe(false);
});
