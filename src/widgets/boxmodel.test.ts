import { expect, test } from "vitest";
import { boxmodel } from "./boxmodel";

test.each([
  [0, 10, 10, 20, true],
  [10, 20, 0, 10, true],
  [5, 5, 5, 5, true],
  [0, 9, 10, 20, false],
  [10, 20, 0, 9, false],
] as const)("ranges that touch meet: %d to %d, %d to %d", (a1, a2, b1, b2, meet) => {
  expect(boxmodel.rangeIntersect(a1, a2, b1, b2)).toBe(meet);
});

test("an element's offset inside an ancestor, less what has been scrolled between them", () => {
  document.body.innerHTML = `<div id="outer" style="position:absolute;left:7px;top:7px;height:50px;overflow:auto">
    <div id="box" style="position:relative;margin:10px;width:100px;height:50px;overflow:auto">
      <p id="inner" style="position:absolute;left:20px;top:300px;margin:0">x</p></div></div>`;
  const [outer, box, inner] = ["outer", "box", "inner"].map((id) => document.getElementById(id)!) as [any, any, any];
  box.scrollTop = 30;
  expect(boxmodel.offset(inner, outer)).toEqual({ left: 30, top: 280 });
  outer.scrollTop = 5;
  expect(boxmodel.offset(inner, outer)).toEqual({ left: 30, top: 280 });
  expect(boxmodel.offset(inner)).toEqual({ left: 37, top: 282 });
});

test("lengths in inches and pixels", () => {
  expect(boxmodel.px2Inches({ zf: 1, dpi: 96 }, "120px")).toBe("1.25");
  (globalThis as any).zorvConfig = { decimalSep: "," };
  expect(boxmodel.px2Inches({ zf: 2, dpi: 96 }, "120.9px")).toBe("0,625");
  delete (globalThis as any).zorvConfig;
  document.body.innerHTML = `<div style="font-size:20px"></div>`;
  const box = document.body.firstElementChild!;
  expect([boxmodel.convert2px(box, "2em"), boxmodel.convert2px(box, "7px"), box.childNodes.length]).toEqual([
    "40px",
    "7px",
    0,
  ]);
});

test.each([
  [10, 25, "Left"],
  [50, 5, "Top"],
  [90, 25, "Right"],
  [50, 45, "Bottom"],
  [50, 25, "Right"],
  [25, 12.5, "Top"],
  [25, 37.5, "Bottom"],
])("the point %d, %d lies at the edge %s", (x, y, edge) => {
  expect(boxmodel.getEdgeQuadrantByPoint({ x: 1000, y: 500, w: 100, h: 50 }, { x: 1000 + x, y: 500 + y })).toBe(edge);
});

test("points in and outside an outline with a notch", () => {
  const outline = [0, 0, 10, 0, 10, 10, 5, 2, 0, 10].flatMap((x, at, all) => (at % 2 ? [] : [{ x, y: all[at + 1]! }]));
  const isIn = (x: number, y: number) => boxmodel.isPtInPolygon({ x, y }, outline);
  expect([isIn(1, 5), isIn(5, 1), isIn(9, 5)]).toEqual([true, true, true]);
  expect([isIn(5, 8), isIn(15, 5), isIn(-1, 5)]).toEqual([false, false, false]);
  expect(boxmodel.isPtInPolygon({ x: 0, y: 0 }, [])).toBe(false);
});
