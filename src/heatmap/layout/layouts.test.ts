/*
 * Checks the layouts from grid rows to the `size` of each entity. Small maps of 600 by 400 are
 * compared with exact rectangles, written as texts in the order of the tree. Seeded random trees
 * are checked by rules instead: children stay inside their parent, don't overlap, and have areas
 * near their share. Most cases run once for each entry of `Layout`.
 */
import { describe, expect, it } from "vitest";
import type { HeatMapData } from "../data/_HasHeatMapData";
import { type FixtureRow, gridOf, heatMapOf, randomRows } from "../data/data.fixture";
import type { HeatMapEntity } from "../data/HeatMapEntity";
import { Layout, levelGaps } from "./layouts";
import { intersect, overlaps, type Rect } from "./rectangles";

/**
 * An entity without room gives undefined, so the expected lists can name it in its place.
 */
const text = (rect?: Rect) => rect && `${rect.w}x${rect.h} at ${rect.x},${rect.y}`;
const siblings = (sizes: (string | number)[]): FixtureRow[] => sizes.map((size, at) => [`e${at}`, size]);

function layOut(layout: number, levels: number, rows: FixtureRow[], more?: Partial<HeatMapData>) {
  const map = heatMapOf(gridOf(levels, rows), { layout }, more);
  map.layoutEntities();
  return map;
}

const rectsOf = (entity?: HeatMapEntity) => entity!.entityChildren!.map(({ size }) => text(size));

describe("siblings", () => {
  // Together 24, so one unit is 25 pixels of the width: the first slice gets 150, less 1 for the
  // gap, and the next begins at 150.
  const sizes = [6, 6, 4, 3, 2, 2, 1];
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
      "around a pivot",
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
      "in slices",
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
    ["by no known layout", 3, sizes.map(() => undefined)],
  ])("%s", (_, layout, rects) => {
    expect(rectsOf(layOut(layout, 1, siblings(sizes)).root)).toEqual(rects);
  });

  it.each(Object.entries(Layout))("%s leaves out what has no size", (_, layout) => {
    expect(rectsOf(layOut(layout, 1, siblings(["", 5, 0])).root)).toEqual([undefined, "600x400 at 0,0", undefined]);
  });

  // With every second sign turned the sizes add up to 2 instead of 24, yet the rectangles must
  // stay the same.
  it.each(Object.entries(Layout))("%s goes by absolute values, whatever these are together", (_, layout) => {
    const rects = rectsOf(layOut(layout, 1, siblings(sizes)).root);
    const changes = layOut(layout, 1, siblings(sizes.map((size, at) => (at % 2 ? -size : size))));
    expect([rectsOf(changes.root), changes.hasNegativeSizeValue]).toEqual([rects, true]);
    const averages = heatMapOf({ ...gridOf(1, siblings(sizes)), vp: { agfm0: "1" } }, { layout });
    averages.layoutEntities();
    expect(rectsOf(averages.root)).toEqual(rects);
  });

  // The pivot is the second: the first takes 300 of the width less 1, and the last shares the
  // pivot's column.
  it("three around a pivot: one at its left, one below", () => {
    const rects = rectsOf(layOut(Layout.PivotByMiddle, 1, siblings([2, 1, 1])).root);
    expect(rects).toEqual(["299x400 at 0,0", "300x199 at 300,0", "300x200 at 300,200"]);
  });
});

describe.each(Object.entries(Layout))("%s", (_, layout) => {
  // The first pass gave the entity a rectangle, so undefined shows that the second cleared it. Of
  // the 9 left, 6 take 400 pixels less the gap.
  it("gives a deleted entity no room, and forgets where it was", () => {
    const map = layOut(layout, 1, siblings([6, 4, 2, 1]));
    map.root!.entityChildren![1]!.deleted = true;
    map.calculateValuesInTree();
    map.layoutEntities();
    const [first, deleted] = map.root!.entityChildren!;
    expect([text(first!.size), deleted!.size]).toEqual(["399x400 at 0,0", undefined]);
  });

  it("keeps siblings apart, wider at the upper levels and narrower on dense screens", () => {
    const rows: FixtureRow[] = [
      ["a", "a1", 2],
      ["a", "a2", 2],
      ["b", "b1", 1],
      ["b", "b2", 1],
      ["c", "", ""],
    ];
    const gapsOf = (DPI: number) => {
      const [a, b, c] = layOut(layout, 2, rows, { DPI }).root!.entityChildren!;
      expect(c!.size).toBeUndefined();
      // Along the axis where the two lie side by side this is the gap; along the other it is
      // negative, so the larger one counts.
      const gap = (one: HeatMapEntity, two: HeatMapEntity) =>
        Math.max(two.size!.x - one.size!.x - one.size!.w, two.size!.y - one.size!.y - one.size!.h);
      expect(b!.size!.x + b!.size!.w).toBe(600);
      return [gap(a!, b!), gap(a!.entityChildren![0]!, a!.entityChildren![1]!)];
    };
    // At 320 dots per inch, 3 * 149 / 160 is cut to 2, while 1 would become 0 and is kept at 1.
    expect([gapsOf(160), gapsOf(320)]).toEqual([
      [3, 1],
      [2, 1],
    ]);
  });

  it("fills each rectangle with areas that follow the sizes, and none over another", () => {
    const check = ({ entityChildren: children }: HeatMapEntity, bounds: Rect, gaps: number[]) => {
      if (!children) return;
      const gap = gaps[children[0]!.level]!;
      const total = children.reduce((sum, { sizeValue }) => sum + sizeValue, 0);
      // Each child counts with one gap at its right and bottom, and so does the parent. Slices of
      // 149, 149, 99, 74, 49, 49 and 25 then make 601, which is 600 and the gap.
      const whole = (bounds.w + gap) * (bounds.h + gap);
      let difference = 0;
      children.forEach((child, at) => {
        const size = child.size!;
        // Equal to its own intersection with the parent, so no part sticks out.
        expect(intersect(size, bounds)).toEqual(size);
        expect(children.slice(at + 1).some((other) => overlaps(other.size, size))).toBe(false);
        difference += Math.abs((size.w + gap) * (size.h + gap) - (child.sizeValue / total) * whole);
        check(child, size, gaps);
      });
      // Pixels are whole, and the gaps take more of small rectangles.
      expect(difference / whole).toBeLessThan(0.03);
    };
    for (let seed = 1; seed <= 30; seed++) {
      // Seeds 1, 2 and 3 give two, three and one levels, and so on, ten seeds for each depth.
      const levels = 1 + (seed % 3);
      const heatMapSize = { x: 0, y: 0, w: 2400, h: 1700 };
      // No size so small that rounding takes all of it.
      const rows = randomRows(27, levels, seed).map((row) => row.with(levels, 10 + (Number(row[levels]) % 90)));
      const map = layOut(layout, levels, rows, { heatMapSize });
      // Must be the gaps the map itself used, or the areas compared above would be off.
      check(map.root!, heatMapSize, levelGaps(levels, 160));
    }
  });
});
