/** Graphs that the server describes by drawing instructions. */
import type { DisplayList, Format, Instruction, Spot } from "../../src/documents/graphs/display/displayList";
import type { Section } from "./section";

/**
 * Builds graphs as data: a list of formats and a list of numbered instructions on a plane of 300
 * by 200. Each sample computes its instructions from a few values, and graph() wraps them in a
 * single unit that it hands to the canvas widget. An instruction refers to a format by its
 * position in the list, so the order of the formats in a sample must fit the numbers in its
 * instructions. Y grows downwards, so a larger value means a smaller Y.
 */
const [W, H] = [300, 200];
const TURN = 2 * Math.PI;
const blue = { R: 78, G: 121, B: 167 };
const orange = { R: 242, G: 142, B: 43 };
const green = { R: 89, G: 161, B: 79 };
const red = { R: 225, G: 87, B: 89 };
const white = { R: 255, G: 255, B: 255 };
const dark = { R: 60, G: 60, B: 60 };
const bevel = { FillBevelType: 0, Depth: 30, Intensity: 60, LightAngle: 315 };

/**
 * The widget gets the same data object twice, directly and in its model. IsAnimated holds for the
 * whole unit, so a graph that sets it needs operands in the form that the gauge uses.
 */
function graph(FormatList: Format[], InstructionList: Instruction[], IsAnimated = 0) {
  const data: DisplayList = { GH: H, GW: W, UnitList: [{ IsAnimated, InstructionList }], FormatList };
  return {
    scriptClass: "zorvquib.graph.MobileXtabCanvasGraph",
    ...{ width: W, height: H, graphData: data, model: { data } },
    // A server would draw it in dots of the screen.
    cssText: "zoom: var(--zoom)",
  };
}
/**
 * The first point gets 111 and all later ones 112. Only a closed path ends with 102; the line
 * graph leaves it out, so that its last point isn't joined to its first.
 */
const path = (points: Spot[], isClosed = true): Instruction[] => [
  { Ins: 101 },
  ...points.map(({ X, Y }, at) => ({ Ins: at ? 112 : 111, X, Y })),
  ...(isClosed ? [{ Ins: 102 }] : []),
];
const text = (Format: number, Text: string, X: number, Y: number) => ({ Ins: 701, Format, Text, StartPoint: { X, Y } });

const values = [60, 95, 80, 140, 120, 165];
const bars = values.flatMap((value, at): Instruction[] => {
  // Every bar stands on Y 180: the value 60 gives Y 120 and height 60. Steps of 48 with a width of
  // 36 leave gaps of 12, and the sixth bar ends at 252 + 36 = 288, inside the width of 300.
  const box = { X: 12 + at * 48, Y: 180 - value, Width: 36, Height: value };
  return [
    { Ins: 101 },
    { Ins: 121, X: box.X, Y: box.Y, W: box.Width, H: box.Height },
    { Ins: 503, Format: 0, DarkerFactor: 1, BoundingRect: box },
    text(1, String(value), box.X + 8, box.Y - 5),
  ];
});

/**
 * Six points with steps of 52 run from X 20 to 280. The value 165 lies at Y 25, the value 60 at Y
 * 130.
 */
const spots = values.map((value, at) => ({ X: 20 + at * 52, Y: 190 - value }));
/**
 * The markers come after the line, so they are drawn over it. Each begins a path of its own with
 * 101; otherwise its fill would take in the shapes before it.
 */
const line = [
  ...path(spots, false),
  { Ins: 302, LineWidth: 3 },
  { Ins: 303, Type: 2 },
  { Ins: 601, Format: 0 },
  ...spots.flatMap(({ X, Y }): Instruction[] => [
    { Ins: 101 },
    { Ins: 122, X, Y, Radius: 5, StartAngle: 0, EndAngle: 6.283 },
    { Ins: 501, Format: 1, DarkerFactor: 1 },
  ]),
];

const shares = [0.4, 0.25, 0.2, 0.15];
const pie = shares.flatMap((share, at): Instruction[] => {
  // A slice starts where the shares before it end: the third at 0.4 + 0.25 = 0.65 of a turn, and
  // it ends at 0.85. The shares must add up to 1 for the circle to close.
  const start = TURN * shares.slice(0, at).reduce((sum, one) => sum + one, 0);
  const box = { X: 60, Y: 10, Width: 180, Height: 180 };
  // The position of the slice is also that of its format, and 4 is the outline's. The sample must
  // therefore list four fills first and the outline fifth.
  return [
    { Ins: 101 },
    { Ins: 111, X: 150, Y: 100 },
    { Ins: 122, X: 150, Y: 100, Radius: 90, StartAngle: start, EndAngle: start + TURN * share },
    { Ins: 102 },
    { Ins: 501, Format: at, DarkerFactor: 1 },
    { Ins: 513, Format: at, CX: 150, CY: 100, InnerRadius: 0, OuterRadius: 90, RGUsage: 0 },
    { Ins: 302, LineWidth: 2 },
    { Ins: 601, Format: 4 },
    ...(at === 3 ? [{ Ins: 101 }, { Ins: 121, X: box.X, Y: 195, W: 1, H: 1 }] : []),
  ];
});

/** Operands of a unit that moves: from, to. */
const pair = (from: number, to = from) => [from, to];
/**
 * The needle's operands agree with each other. From the pivot at 150, 170 its tip moves from 28,
 * 170 to 220, 70, which is 70 across and 100 up: a length of about 122 and an angle of about 0.96,
 * as NeedleSize and Angle say. Who moves the tip must change these too.
 */
const gauge: Instruction[] = [
  { Ins: 101 },
  {
    Ins: 122,
    X: pair(150),
    Y: pair(170),
    Radius: pair(140),
    StartAngle: pair(Math.PI),
    EndAngle: pair(TURN),
    AntiClockwise: [false],
  },
  { Ins: 102 },
  {
    Ins: 503,
    Format: 0,
    DarkerFactor: [1],
    BoundingRect: [
      { X: 10, Y: 30, Width: 280, Height: 140 },
      { X: 10, Y: 30, Width: 280, Height: 140 },
    ],
  },
  { Ins: 101 },
  { Ins: 111, X: pair(150), Y: pair(170), CA: [0] },
  { Ins: 112, X: pair(28, 220), Y: pair(170, 70), CA: [1], BPX: [150], BPY: [170] },
  { Ins: 302, LineWidth: 4 },
  { Ins: 601, Format: 1 },
  { Ins: 132, Angle: pair(Math.PI, 0.96), NeedleSize: [122], BPX: [150], BPY: [170], MarkSize: [9], MarkShape: [8] },
  { Ins: 501, Format: 2, DarkerFactor: 1 },
];

/**
 * Ten corners, 36 degrees apart, alternate between the radii 85 and 38, which gives five points.
 * Taking off a quarter turn puts the first at the top, at 95, 15.
 */
const star = Array.from({ length: 10 }, (_, at): Spot => {
  const radius = at % 2 ? 38 : 85;
  const angle = (at * Math.PI) / 5 - Math.PI / 2;
  return { X: 95 + radius * Math.cos(angle), Y: 100 + radius * Math.sin(angle) };
});
const raised: Instruction[] = [
  ...path(star),
  { Ins: 501, Format: 0, DarkerFactor: 1 },
  { Ins: 511, Format: 1, Polygon: star },
  {
    Ins: 801,
    Rect: { X: 200, Y: 30, Width: 80, Height: 50 },
    BevelDepth: 8,
    LTColor: white,
    LTAlpha: 200,
    RBColor: dark,
    RBAlpha: 160,
  },
  { Ins: 101 },
  { Ins: 121, X: 200, Y: 110, W: 80, H: 60 },
  { Ins: 501, Format: 0, DarkerFactor: 1 },
  { Ins: 512, Format: 0, BoundingRect: { X: 200, Y: 110, Width: 80, Height: 60 } },
];

const plain = (SimpleColor: Format["SimpleColor"]): Format => ({ Alpha: 255, SimpleColor, FillType: 0, Bevel: bevel });
const label: Format = { Alpha: 255, Color: dark, Size: 12, Name: "sans-serif", Style: 1 };
/**
 * The entries of more are spread last, so they replace the angle or the colours given above them.
 */
const gradient = (GradientType: number, style = 1, more = {}): Format => ({
  Alpha: 255,
  Gradient: {
    ...{ GradientType, style, Angle: 90, HorizontalOffset: 50, VerticalOffset: 50 },
    ...{ StartGraphColor: orange, EndGraphColor: blue, EndAlpha: 255 },
    ...more,
  },
});
/**
 * The number of fills is tied to the last sample: its lettering uses formats 4 to 7, right behind
 * these four.
 */
const fills = [gradient(14), gradient(14, 0, { Angle: 45 }), gradient(9), gradient(10, 1, { Angle: 30 })];

export const graphs: Section[] = [
  {
    title: "Graphs from drawing instructions",
    width: 320,
    samples: {
      Bars: graph([gradient(14), label], bars),
      "A line with markers": graph([{ Alpha: 255, Color: red }, plain(red)], line),
      "A pie with a bevel": graph(
        [plain(blue), plain(orange), plain(green), plain(red), { Alpha: 255, Color: white }],
        pie,
      ),
      "A gauge": graph(
        [
          gradient(14, 1, { Angle: 0, StartGraphColor: red, EndGraphColor: green }),
          { Alpha: 255, Color: dark },
          plain(dark),
        ],
        gauge,
        1,
      ),
      "Raised shapes": graph(
        [plain(orange), { Alpha: 255, Bevel: { ...bevel, FillBevelType: 1, Intensity: 80, Depth: 60 } }],
        raised,
      ),
      "Kinds of gradients, and lettering": graph(
        [...fills, label, { ...label, Style: 2 }, { ...label, Style: 4 }, { ...label, Style: 8 }],
        fills.flatMap((_, at): Instruction[] => {
          const box = { X: 8 + at * 73, Y: 10, Width: 65, Height: 130 };
          return [
            { Ins: 101 },
            { Ins: 121, X: box.X, Y: box.Y, W: box.Width, H: box.Height },
            { Ins: 503, Format: at, DarkerFactor: 1, BoundingRect: box },
            text(4 + at, ["Bold", "Italic", "Under", "Struck"][at]!, box.X + 8, 170),
          ];
        }),
      ),
    },
  },
];
