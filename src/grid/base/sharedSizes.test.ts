import { expect, test } from "vitest";
import { levelZones } from "./sharedSizes";

/** A table whose cells are as high, and whose columns are as wide, as given. */
function zoneOf(heights: number[], widths: number[], isFixedLayout = false) {
  const tableNode = document.createElement("table");
  tableNode.cellSpacing = "0";
  const cells = widths.map((width) => `<td style="padding: 0"><div style="width: ${width}px"></div></td>`).join("");
  tableNode.innerHTML =
    `<colgroup>${"<col>".repeat(widths.length)}</colgroup>` +
    heights.map((height) => `<tr style="height: ${height}px">${cells}</tr>`).join("");
  document.body.append(tableNode);
  return { tableNode, isFixedLayout, cws: widths.map(() => ({})), totalColWidth: 0 };
}
const heightsOf = ({ tableNode }: ReturnType<typeof zoneOf>) =>
  Array.from(tableNode.rows, ({ offsetHeight }) => offsetHeight);
const widthsOf = ({ tableNode }: ReturnType<typeof zoneOf>) =>
  Array.from(tableNode.rows[0]!.cells, ({ offsetWidth }) => offsetWidth);

test("rows beside locked headers are level, also when both tables are equally high", () => {
  const zones = { _BL: zoneOf([20, 40, 20], [9], true), _BR: zoneOf([40, 20, 20], [9], true) };
  levelZones(zones, [0]);
  expect([zones._BL, zones._BR].map(heightsOf)).toEqual([
    [40, 40, 20],
    [40, 40, 20],
  ]);
});

test("columns as wide as their content stand under their titles, and follow when they get wider", () => {
  const zones = { _TR: zoneOf([20], [50, 10]), _BR: zoneOf([20, 20], [20, 70]) };
  const widths = () => [zones._TR, zones._BR].map(widthsOf);
  levelZones(zones);
  expect(widths()).toEqual([
    [50, 70],
    [50, 70],
  ]);
  zones._BR.tableNode.rows[1]!.cells[0]!.innerHTML = `<div style="width: 90px"></div>`;
  levelZones(zones);
  expect([widths(), zones._BR.totalColWidth]).toEqual([
    [
      [90, 70],
      [90, 70],
    ],
    160,
  ]);
});

test("names stand under their own titles when there are titles without values", () => {
  const zones = { _TR: zoneOf([20], [50, 30, 30]), _BR: zoneOf([20], [20]) };
  levelZones(zones);
  expect([widthsOf(zones._TR), widthsOf(zones._BR)]).toEqual([[50, 30, 30], [50]]);
});
