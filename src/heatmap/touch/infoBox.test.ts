import { expect, test } from "vitest";
import { placeInfoBox } from "./infoBox";

/** Text of 200 × 100 pixels on a page of 400 × 600; the frame has borders of 3, the triangle reaches 10. */
const place = (x: number, y: number, w: number, h: number, text = { w: 200, h: 100 }) =>
  placeInfoBox({
    inside: { x, y, w, h },
    frame: { x: x - 3, y: y - 3, w: w + 6, h: h + 6 },
    text,
    reach: 10,
    page: { w: 400, h: 600 },
  });

test.each([
  ["on the left", [300, 200, 50, 40], { x: 87, y: 170 }, { x: 287, y: 220 }, { x: 350, y: 200 }],
  ["on the right", [50, 200, 100, 40], { x: 163, y: 170 }, { x: 163, y: 220 }, { x: 50, y: 200 }],
  ["above", [50, 200, 300, 40], { x: 100, y: 87 }, { x: 200, y: 187 }, { x: 50, y: 240 }],
  ["below", [50, 50, 300, 40], { x: 100, y: 103 }, { x: 200, y: 103 }, { x: 50, y: 50 }],
] as const)("the text has room %s", (_, [x, y, w, h], tooltip, triangle, deleteButton) => {
  expect(place(x, y, w, h)).toEqual({ tooltip, triangle, deleteButton });
});

test("without room around the rectangle the text lies over it, away from the edges while it can", () => {
  expect(place(3, 3, 394, 594)).toEqual({ tooltip: { x: 0, y: 250 }, deleteButton: { x: 397, y: 3 } });
  // Neither beside the corner nor below it
  expect(place(3, 3, 350, 30, { w: 380, h: 40 })).toEqual({ tooltip: { x: 10, y: 18 }, deleteButton: { x: 3, y: 3 } });
  expect(place(100, 100, 200, 300, { w: 395, h: 595 }).tooltip).toEqual({ x: 2.5, y: 0 });
});
