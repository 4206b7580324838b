import { expect, it } from "vitest";
import type { HeatMapData } from "./_HasHeatMapData";
import { type FixtureRow, gridOf, heatMapOf } from "./data.fixture";
import { buildEntityDetails } from "./details";
import { Aggregation } from "./metrics";

/** The lines as the page shows them, those in black marked. */
function linesOf(map: HeatMapData, idx: string): string[] {
  const box = document.createElement("div");
  box.innerHTML = buildEntityDetails(map, map.getObjectByIdx(idx)!);
  expect(box.querySelector("img")).toBeNull();
  return Array.from(box.children, (line) => {
    const [caption, separator, value] = line.children;
    expect([line.className, separator!.textContent]).toEqual(["heatmap-inline", ":\u00a0"]);
    const isBlack = value!.className === "heatmap-tooltip-black";
    expect(caption!.className).toBe(`${value!.className}-bold`);
    return `${isBlack ? "* " : ""}${caption!.textContent}: ${value!.textContent}`;
  });
}

const ROWS: FixtureRow[] = [
  ["A", '<img src="x">', 2, 5, -1.25],
  ["A", "b &lt; c & d", 4, 5, ""],
];

it("a leaf shows its levels, size, colour and other metrics as the grid writes them, a group its totals", () => {
  const map = heatMapOf(gridOf(2, ROWS), { sizeMetricID: "m1", colorMetricID: "m2" });
  expect(linesOf(map, "0:0")).toEqual([
    "Level 0: A",
    '* Level 1: <img src="x">',
    "* Metric m1: <5>",
    "* Metric m2: <-1.25>",
    "Metric m0: <2>",
  ]);
  expect(linesOf(map, "0:1")[1]).toBe("* Level 1: b < c & d");
  map.aggFunctions = [Aggregation.Avg, Aggregation.Cnt, Aggregation.Sum];
  map.calculateValuesInTree();
  expect(linesOf(map, "0")).toEqual([
    "* Level 0: A",
    "* Count of Metric m1: 2",
    "Average of Metric m0: 3.0",
    "Sum of Metric m2: -1.3",
  ]);
});

it("where a leaf stands for several rows, all leaves show totals", () => {
  const map = heatMapOf(gridOf(2, [...ROWS, ["A", "x", -1, 1, ""], ["A", "x", -2, 1, ""]]));
  expect(linesOf(map, "0:2").slice(2)).toEqual([
    "* Sum of Metric m0: -3.0",
    "* Sum of Metric m1: 2.0",
    "Sum of Metric m2: -",
  ]);
});
