import { expect, test } from "vitest";
import { gridOf, heatMapOf } from "../data/data.fixture";
import { LeafPainter, pixelOf } from "./leafPainter";

test("leaves of one size are painted with gaps of one width at every ratio", () => {
  const map = heatMapOf(gridOf(1, [["a", 1, 1]]));
  const [leaf] = map.root!.entityChildren!;
  map.root!.entityChildren = Array.from({ length: 30 }, (_, at) =>
    Object.assign(Object.create(leaf!), { size: { x: at * 11, y: 0, w: 10, h: 1 }, color: "#010203" }),
  );
  const painter = new LeafPainter(map.root!);
  const gapsAt = (ratio: number) => {
    const picture = new ImageData(Math.round(330 * ratio), 1);
    painter.paint(picture, { x: 0, y: 0, w: 330, h: 1 }, ratio, pixelOf("#333333"));
    const row = [...new Uint32Array(picture.data.buffer)].map((pixel) => (pixel === 0xff333333 ? " " : "x"));
    return [...new Set(row.join("").match(/ +(?=x)/g))].map(({ length }) => length);
  };
  expect([1, 1.33, 1.5, 2, 2.625, 3].map(gapsAt)).toEqual([[1], [1], [2], [2], [3], [3]]);
  // A smaller picture of the whole has no room for gaps.
  expect(gapsAt(0.1)).toEqual([]);
});

test("colours of style rules are painted as the page shows them", () => {
  const pixels = ["#010203", "rgb(1, 2, 3)", "rgba(0, 0, 0, 0)"].map((color) => pixelOf(color).toString(16));
  expect(pixels).toEqual(["ff030201", "ff030201", "ff333333"]);
});
