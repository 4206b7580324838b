/*
 * Draws short instruction lists on a fresh canvas of 100 × 100 pixels and reads single pixels
 * back, so a check passes through the unit, its formats and the pen as a real graph does. Where
 * pixels would say too little, the geometry is called directly: moving points, gradient lines,
 * polygon depths, marker corners. The lists share a square path and a fill, and formats share a
 * solid red with a bevel lit from above. Expected numbers follow from coordinates that can be
 * worked out by hand.
 */
import { describe, expect, test } from "vitest";
import { alignToPixels } from "./bevels";
import type { Format, Instruction, Spot } from "./displayList";
import { lineThrough } from "./gradients";
import { drawUnit, movingPoint } from "./instructions";
import { markerCorners } from "./markers";
import { Pen } from "./Pen";
import { depthOf, shadeOf, splitAtCrossing } from "./polygonBevel";

const red = { R: 255, G: 0, B: 0 };
const blue = { R: 0, G: 0, B: 255 };
const solid: Format = { Alpha: 255, SimpleColor: red, Color: blue, FillType: 0 };
const bevel = { FillBevelType: 0, Depth: 50, Intensity: 100, LightAngle: 270 };

const newContext = () =>
  Object.assign(document.createElement("canvas"), { width: 100, height: 100 }).getContext("2d", {
    willReadFrequently: true,
  })!;

/** Draws on 100 × 100 pixels; answers the colour of a pixel, with its opacity. */
function draw(InstructionList: Instruction[], formats: Format[] = [solid], IsAnimated = 0, progress?: number) {
  const context = newContext();
  drawUnit(context, { IsAnimated, InstructionList }, formats, progress);
  return (x: number, y: number) => [...context.getImageData(x, y, 1, 1).data];
}
const spots = (...places: [number, number][]): Spot[] => places.map(([X, Y]) => ({ X, Y }));
/**
 * Index 0 is falsy, so the first place starts the path with 111 and the others add lines with 112.
 */
const path = (...places: [number, number][]): Instruction[] => [
  { Ins: 101 },
  ...spots(...places).map((spot, at) => ({ Ins: at ? 112 : 111, ...spot })),
  { Ins: 102 },
];
const square: Instruction[] = [{ Ins: 101 }, { Ins: 121, X: 10, Y: 10, W: 80, H: 80 }];
const fill = { Ins: 501, Format: 0, DarkerFactor: 1 };
/** To hundredths, and without a sign for 0. */
const rounded = (value: number): number => Math.round(value * 100) / 100 + 0;
const whole = { X: 0, Y: 0, Width: 100, Height: 100 };

describe("instructions", () => {
  test("draw paths, keep settings and pass over what they don't know", () => {
    // The first path serves only as a clip from 10 to 90, and the rectangle reaches across from 0
    // to 50, so red stays where both overlap. Instruction 2 lifts the clip again; without it the
    // last square at 95 would not show. That one takes its own blue because HEP is 1, and 255 ×
    // 0.5 rounds to 128.
    const at = draw([
      ...path([10, 10], [90, 10], [90, 90], [10, 90]),
      { Ins: 999 },
      null as unknown as Instruction,
      { Ins: 1 },
      { Ins: 11 },
      { Ins: 101 },
      { Ins: 121, X: 0, Y: 0, W: 50, H: 100 },
      fill,
      { Ins: 2 },
      { Ins: 101 },
      { Ins: 121, X: 95, Y: 95, W: 5, H: 5 },
      { ...fill, HEP: 1, FC: blue, DarkerFactor: 0.5 },
    ]);
    expect([at(30, 30), at(5, 30), at(60, 30), at(97, 97)]).toEqual([
      [255, 0, 0, 255],
      [0, 0, 0, 0],
      [0, 0, 0, 0],
      [0, 0, 128, 255],
    ]);
  });

  test("turn about an anchor, and draw a full circle for 6.283", () => {
    const arc = { Ins: 122, X: 50, Y: 50, Radius: 40, StartAngle: 0, EndAngle: 6.283 };
    expect(draw([{ Ins: 101 }, arc, fill])(50, 50)).toEqual([255, 0, 0, 255]);
    // The bar's middle lies at (10, 50), 40 to the left of the anchor. A quarter turn clockwise
    // brings it 40 above the anchor, to (50, 10), and leaves its old place empty.
    const turned = [{ Ins: 13, Radian: Math.PI / 2, Anchor: { X: 50, Y: 50 } }, { Ins: 101 }];
    const at = draw([...turned, { Ins: 121, X: 0, Y: 45, W: 20, H: 10 }, fill]);
    expect([at(50, 10), at(10, 50)]).toEqual([
      [255, 0, 0, 255],
      [0, 0, 0, 0],
    ]);
  });

  test("of units that move show their end, or the way there", () => {
    const pen = (progress: number) => new Pen(newContext(), { IsAnimated: 1, InstructionList: [] }, [], progress);
    const point = (more: object, progress = 1) => {
      const { X, Y } = movingPoint(pen(progress), { Ins: 111, ...more });
      return [X, Y].map((value) => rounded(value));
    };
    expect(point({ X: [0, 100], Y: [0, 0], CA: [0] })).toEqual([100, 0]);
    expect(point({ X: [0, 100], Y: [0, 0], CA: [0] }, 0.5)).toEqual([50, 0]);
    // From the right of the pivot to below it is a quarter turn, so half the way is 45 degrees: 10
    // × 0.7071 on both axes.
    const round = { X: [10, 0], Y: [0, 10], CA: [1], BPX: [0], BPY: [0] };
    expect([point(round), point(round, 0.5)]).toEqual([
      [0, 10],
      [7.07, 7.07],
    ]);
    // A needle whose ends are rounded to whole pixels, as a gauge draws it: from the left over the top to the right.
    const needle = { X: [28, 220], Y: [170, 70], CA: [1], BPX: [150], BPY: [170] };
    const [x, y] = point(needle);
    // Seen from the pivot the needle starts at (-122, 0) and ends at (70, -100), whose lengths
    // differ by less than a tenth of a pixel. It turns about 125 degrees, and halfway it stands
    // near Y 62, higher than its end at 70.
    expect([Math.round(x!), Math.round(y!), point(needle, 0.5)[1]! < 70]).toEqual([220, 70, true]);
    // Half a turn, and a point on the pivot.
    for (let angle = 0; angle < 6; angle += 0.1) {
      // For opposite points the cross product is 0 but for rounding, so its sign may fall either
      // way. Both signs must end up as half a turn clockwise.
      const [x, y] = [Math.cos(angle) * 7.3, Math.sin(angle) * 7.3];
      expect(point({ ...round, X: [x, -x], Y: [y, -y] })).toEqual([-x, -y].map((value) => rounded(value)));
    }
    // A start on the pivot has no direction to turn from, so the point moves straight.
    expect(point({ ...round, X: [0, 5], Y: [0, 5] })).toEqual([5, 5]);
  });

  test("write texts in the colour of their format, with a line under or through them", () => {
    const text = (Style: number) =>
      draw(
        [{ Ins: 701, Format: 0, Text: "MMM", StartPoint: { X: 5, Y: 60 } }],
        [{ ...solid, Size: 40, Name: "monospace", Style }],
      );
    // Letters leave gaps between their strokes, so only a drawn line covers 60 pixels of a row
    // without a break.
    const columns = (at: ReturnType<typeof draw>, y: number) =>
      Array.from({ length: 60 }, (_, x) => at(x + 10, y)[3]).every((alpha) => alpha! > 100);
    // Style is a set of bits: 4 draws the line at row 60, 8 the one at row 40, and 12 both.
    expect([0, 4, 8, 12].map((style) => [columns(text(style), 60), columns(text(style), 40)])).toEqual([
      [false, false],
      [true, false],
      [false, true],
      [true, true],
    ]);
  });

  test("write a text from right to left that begins so", () => {
    const ends = (letter: string) => {
      const text = { Ins: 701, Format: 0, Text: `${letter}  \u2588`, StartPoint: { X: 0, Y: 40 } };
      const at = draw([text], [{ ...solid, Size: 20, Name: "monospace" }]);
      // Only the block reaches below the line.
      return [5, 41].map((x) => at(x, 42)[3]! > 100);
    };
    // After the Latin letter the block ends up on the right, at x 41. The Hebrew letter turns the
    // order round, and the block stands on the left, at x 5.
    expect([ends("a"), ends("\u05d0")]).toEqual([
      [false, true],
      [true, false],
    ]);
  });
});

describe("gradients", () => {
  // The path covers the whole canvas whatever the rectangle is, so a test can change the rectangle
  // alone. Start is red and end is blue.
  const over = (Gradient: object, BoundingRect: object = whole) =>
    draw(
      [{ Ins: 101 }, { Ins: 121, X: 0, Y: 0, W: 100, H: 100 }, { Ins: 503, Format: 0, DarkerFactor: 1, BoundingRect }],
      [{ Alpha: 255, Gradient: { StartGraphColor: red, EndGraphColor: blue, EndAlpha: 255, ...Gradient } }],
    );
  const isRed = ([r, , b]: number[]) => r! > b!;

  // The band at 135 degrees counts its offset from the right, so 20 percent puts the red middle at
  // x 80. The round one reaches plain blue at 100 pixels from its middle, half of its outer radius
  // of 200; at 49 pixels red still just outweighs blue.
  test.each([
    ["down", { GradientType: 14, style: 1, Angle: 90 }, [[50, 2], true], [[50, 97], false]],
    ["across", { GradientType: 14, style: 1, Angle: 0 }, [[2, 50], true], [[97, 50], false]],
    [
      "a band",
      { GradientType: 14, style: 0, Angle: 0, HorizontalOffset: 50 },
      [[50, 9], true],
      [[2, 9], false],
      [[97, 9], false],
    ],
    [
      "a band that runs back",
      { GradientType: 14, style: 0, Angle: 135, HorizontalOffset: 20, VerticalOffset: 50 },
      [[80, 50], true],
      [[10, 10], false],
    ],
    ["round", { GradientType: 9, HorizontalOffset: 50, VerticalOffset: 50 }, [[50, 50], true], [[50, 99], true]],
    ["crossed", { GradientType: 10, Angle: 0, HorizontalOffset: 50, VerticalOffset: 50 }, [[50, 50], true]],
  ] as [string, object, ...[[number, number], boolean][]][])("run %s", (_, gradient, ...places) => {
    const at = over(gradient);
    // The message names the pixel, as one row checks several.
    for (const [[x, y], expected] of places) expect(isRed(at(x, y)), `${x}, ${y}`).toBe(expected);
  });

  test("are left out on less than a pixel, and take stops beyond their ends", () => {
    const gradient = { GradientType: 14, style: 1, Angle: 0 };
    // The rectangle is narrower than a pixel, so nothing is painted even though the path is large.
    expect(over(gradient, { ...whole, Width: 0.5 })(50, 50)).toEqual([0, 0, 0, 0]);
    // A canvas gradient throws on a stop at 1.2, so the step has to be held to 1 before it is
    // added.
    const steps = [{ Step: 1.2, Color: { mR: 0, mG: 255, mB: 0 } }];
    expect(over({ ...gradient, IntermediateColors: steps })(50, 50)[3]).toBe(255);
  });

  test("reach from corner to corner", () => {
    // The line runs 70.7 pixels each way from the middle, which is 50 on each axis, so the anchor
    // lies halfway.
    const { from, to, place } = lineThrough(whole, 45, { X: 50, Y: 50 });
    expect([from, to].map(({ X, Y }) => [rounded(X), rounded(Y)])).toEqual([
      [0, 100],
      [100, 0],
    ]);
    expect(place).toBeCloseTo(0.5);
  });
});

describe("bevels", () => {
  const lit = (more: object, format: Format = { ...solid, Bevel: bevel }) =>
    draw(
      [...square, { Ins: 512, Format: 0, BoundingRect: { X: 10, Y: 10, Width: 80, Height: 80 }, ...more }],
      [format],
    );

  test("light shapes from their side, coloured ones glow", () => {
    const at = lit({});
    // Solid red has no green of its own, so green at these pixels tells how much light was added.
    expect(at(50, 12)[1]).toBeGreaterThan(at(50, 88)[1]!);
    expect(at(50, 50)[0]).toBeGreaterThan(200);
    const [r, g, b] = lit({}, { ...solid, FillType: 1, Bevel: bevel })(50, 50);
    expect(r === g && g === b).toBe(true);
  });

  test("of a polygon follow its edges, loop by loop, and leave it as the path", () => {
    const corners: [number, number][] = [
      [10, 10],
      [90, 10],
      [90, 90],
      [10, 90],
    ];
    const bevelled = [{ Ins: 511, Format: 0, Polygon: spots(...corners) }];
    // The square has 40 pixels of room, and a Depth of 50 percent makes the bands 20 wide. Rows 15
    // and 85 lie in the upper and the lower band, and the middle stays empty.
    const at = draw(bevelled, [{ ...solid, Bevel: bevel }]);
    // The light comes from above.
    expect(at(50, 15)[0]).toBeGreaterThan(200);
    expect(at(50, 85)[0]).toBeLessThan(60);
    expect(at(50, 50)[3]).toBe(0);
    // The fill has no path of its own: it paints the corners that the bevel traced last.
    expect(draw([...bevelled, fill], [{ ...solid, Bevel: bevel }])(50, 50)).toEqual([255, 0, 0, 255]);
    // The two diagonals cross at (5, 5), which becomes a corner of both triangles.
    expect(splitAtCrossing(spots([0, 0], [10, 10], [10, 0], [0, 10])).map((loop) => loop!.length)).toEqual([3, 3]);
    // Fewer than three corners skip the shading, and four equal ones give no depth, which ends it.
    for (const polygon of [[], spots([1, 1]), spots([1, 1], [1, 1], [1, 1], [1, 1])]) {
      expect(() => draw([{ Ins: 511, Format: 0, Polygon: polygon }], [{ ...solid, Bevel: bevel }])).not.toThrow();
    }
  });

  test("know how deep a polygon is and how an edge is lit", () => {
    // Twice the area over the perimeter: 12 / 12. The rectangle below has room for half its short
    // side, 4 / 2.
    expect(depthOf(spots([0, 0], [4, 0], [0, 3]))).toBeCloseTo(1);
    expect(depthOf(spots([0, 0], [10, 0], [10, 4], [0, 4]))).toBeCloseTo(2);
    // An arrow: its corner that points inwards leaves less room.
    const arrow = depthOf(spots([0, 0], [10, 0], [10, 10], [5, 4], [0, 10]))!;
    expect(arrow > 0 && arrow < 3).toBe(true);
    // A U: its bottom is narrower than its arms.
    const u = spots([0, 0], [100, 0], [100, 100], [60, 100], [60, 30], [40, 30], [40, 100], [0, 100]);
    // The bottom is 30 high and the arms are 40 wide, so the bottom decides: 30 / 2.
    expect(depthOf(u)).toBeCloseTo(15);
    // Facing the light gives 0.9 + 0.1 as white and 0.8 + 0.2 as opacity; turned away it is black
    // at 2 × 0.2.
    expect([shadeOf(1, 100), shadeOf(-1, 100)]).toEqual([
      [255, 1],
      [0, 0.4],
    ]);
  });

  test("frame a rectangle; lines along whole pixels are sharp", () => {
    const frame = { Ins: 801, Rect: whole, BevelDepth: 10, LTColor: red, LTAlpha: 255, RBColor: blue, RBAlpha: 255 };
    const at = draw([frame]);
    expect([at(5, 50), at(95, 50), at(50, 50)]).toEqual([
      [255, 0, 0, 255],
      [0, 0, 255, 255],
      [0, 0, 0, 0],
    ]);
    // A depth of 80 is more than half the side of 100, so opposite bands would overlap.
    expect(() => draw([{ ...frame, BevelDepth: 80 }])).not.toThrow();
    // A line of one pixel covers a pixel fully only when it runs through the pixel's middle, hence
    // the added half.
    expect(alignToPixels(spots([0, 0], [10, 0], [10, 10], [0, 10]))).toEqual(
      spots([0.5, 0.5], [10.5, 0.5], [10.5, 10.5], [0.5, 10.5]),
    );
  });
});

test("markers stand at the tip of a gauge's needle only", () => {
  // Shape 6 is a triangle with its corners at (0, -100), (100, 100) and (-100, 100), here scaled
  // by 10 / 100.
  expect(markerCorners(6, 10, { X: 50, Y: 50 })).toEqual(spots([50, 40], [60, 60], [40, 60]));
  const needle = {
    Ins: 132,
    Angle: [0, Math.PI / 2],
    NeedleSize: [40],
    BPX: [50],
    BPY: [50],
    MarkSize: [5],
    MarkShape: [0],
  };
  // At its end the needle points straight up, so its tip is 40 above (50, 50). The square marker
  // covers 45 to 55 across and 5 to 15 down.
  const drawn = (IsAnimated: number) => draw([{ Ins: 101 }, needle, fill], [solid], IsAnimated)(50, 10);
  expect([drawn(1)[0], drawn(2)[0]]).toEqual([255, 0]);
});
