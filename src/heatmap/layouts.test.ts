import { describe, expect, it } from "vitest";
import { type FixtureRow, gridOf, heatMapOf } from "./dataFixture";
import { Layout } from "./layouts";

const SIZES = [6, 6, 4, 3, 2, 2, 1];
const plainRows = (sizes: (string | number)[]): FixtureRow[] => sizes.map((size, at) => [`e${at}`, size]);

const rectsOf = (sizes: (string | number)[], layout: number) => {
  const map = heatMapOf(gridOf(1, plainRows(sizes)), { layout });
  map.layoutEntities();
  return map.root!.entityChildren!.map(({ size }) => size && `${size.w}x${size.h} at ${size.x},${size.y}`);
};

describe("seven siblings", () => {
  it.each([
    [
      "squarified",
      Layout.Squarified,
      [
        "299x199 at 0,0",
        "299x200 at 0,200",
        "171x233 at 300,0",
        "128x233 at 472,0",
        "119x166 at 300,234",
        "120x166 at 420,234",
        "59x166 at 541,234",
      ],
    ],
    [
      "pivot",
      Layout.PivotByMiddle,
      [
        "399x149 at 0,0",
        "239x250 at 0,150",
        "159x250 at 240,150",
        "200x149 at 400,0",
        "200x99 at 400,150",
        "133x150 at 400,250",
        "66x150 at 534,250",
      ],
    ],
    [
      "slices",
      Layout.SliceAndDice,
      [
        "149x400 at 0,0",
        "149x400 at 150,0",
        "99x400 at 300,0",
        "74x400 at 400,0",
        "49x400 at 475,0",
        "49x400 at 525,0",
        "25x400 at 575,0",
      ],
    ],
    ["unknown", 3, SIZES.map(() => undefined)],
  ])("%s", (_, layout, rects) => {
    expect(rectsOf(SIZES, layout)).toEqual(rects);
  });
});
