/** Light and shadow on shapes that look raised. */
import { black, colorText, linear, radial, type Stop, white } from "./colors";
import type { Box, Format, Instruction, Spot } from "./displayList";
import { lineThrough } from "./gradients";
import type { Pen } from "./Pen";

/** Bevel type of a band that runs across. */
const BAND = 3;
const GREY = { R: 128, G: 128, B: 128 };
const FRAME_LINE = { R: 230, G: 230, B: 230 };

/** Black, white where the light falls, and black again. */
const ridge = (opacity: number, place: number): Stop[] => [
  [0, black(opacity)],
  [place, white(opacity)],
  [1, black(opacity)],
];
const intensityOf = ({ Bevel, Alpha }: Format): number => (Bevel!.Intensity * 0.01 * Alpha) / 255;

/** The light on a rectangle or a circle. */
export function lightShape(pen: Pen, { Format, BoundingRect, IsCircularShape }: Instruction): void {
  const box = pen.box(BoundingRect);
  const format = pen.format(Format);
  const { Depth, Intensity, LightAngle, FillBevelType } = format.Bevel!;
  if (Number(FillBevelType) === BAND) {
    const opacity = intensityOf(format);
    const place = 1 - Depth * 0.01;
    const stops = ridge(opacity, place);
    stops.splice(1, 0, [place * 0.2, black(opacity)]);
    pen.fill(linear(pen.context, box, { X: box.X + box.Width, Y: box.Y }, stops));
    return;
  }
  const isPlain = Number(format.FillType) === 0;
  const light = (format.Alpha / 255) * (isPlain ? 1 : 0.8);
  const strong = (9 * light) / (10 - light);
  const middle = { X: box.X + box.Width / 2, Y: box.Y + box.Height / 2 };
  const color = isPlain ? format.SimpleColor : GREY;
  const { from, to } = lineThrough(box, LightAngle, middle);
  pen.fill(
    linear(pen.context, from, to, [
      [0, white(light)],
      [0.05 + Intensity * 0.001, white(strong)],
      [0.5, colorText(color, (format.Alpha / 255) * (isPlain ? 1 : 0.5))],
      [0.85 + (1 - Intensity * 0.01) * 0.05, black(strong)],
      [1, black(light)],
    ]),
  );
  if (!isPlain) return;
  const isCircle = !pen.isAnimated && IsCircularShape;
  const radius = Math.max(box.Width, box.Height) * 0.5 * (2 - Intensity * 0.01) * (isCircle ? 0.75 : 2);
  const glow = [1, 0.5, 0.1, 0].map((share) => colorText(color, light * share));
  pen.fill(
    radial(
      pen.context,
      middle,
      0,
      radius,
      [0, 0.5, 0.8, 1].map((place, at): Stop => [place, glow[at]!]),
    ),
  );
}

export function bevelRing(pen: Pen, instruction: Instruction): void {
  const { Format, CX, CY, InnerRadius, OuterRadius, RGUsage, HEP, ExtraDepth, ExtraIntensity } = instruction;
  const format = pen.format(Format);
  const opacity = intensityOf(format);
  const depth = format.Bevel!.Depth * 0.01;
  const hasExtra = Number(pen.fixed(HEP)) === 1;
  const stops = [
    () => ridge(opacity, 1 - depth),
    (): Stop[] => [
      [0, black(opacity)],
      [1, white(opacity)],
    ],
    () =>
      hasExtra
        ? ridge((pen.fixed<number>(ExtraIntensity) * 0.01 * format.Alpha) / 255, pen.fixed<number>(ExtraDepth) * 0.01)
        : ridge(opacity, depth),
  ][Number(pen.fixed(RGUsage))]?.();
  if (!stops) return;
  const middle = { X: pen.number(CX), Y: pen.number(CY) };
  pen.fill(radial(pen.context, middle, pen.fixed(InnerRadius), pen.fixed(OuterRadius), stops));
}

export function bevelBand(pen: Pen, { Format, StartPoint, EndPoint }: Instruction): void {
  const format = pen.format(Format);
  const stops = ridge(intensityOf(format), 1 - format.Bevel!.Depth * 0.01);
  pen.fillClipped(linear(pen.context, StartPoint, EndPoint, stops));
}

/** The border of a gauge. */
export function bevelCircle(pen: Pen, { Format, CX, CY, Radius, BorderUse, Thickness }: Instruction): void {
  const at = (radius: number, turns: number): Spot => ({
    X: CX + radius * Math.cos(turns * Math.PI),
    Y: CY + radius * Math.sin(turns * Math.PI),
  });
  const fill = (from: Spot, to: Spot, stops: Stop[]) => pen.fillClipped(linear(pen.context, from, to, stops));
  const shade: Stop[] = [
    [0, black(0.4)],
    [1, white(0.4)],
  ];
  if (BorderUse === 2) {
    fill(at(Radius, 1.25), at(Radius, 0.25), shade);
    const { SimpleColor } = pen.format(Format);
    const [none, full] = [0, 1].map((opacity) => colorText(SimpleColor, opacity)) as [string, string];
    fill(at(0.3 * Radius, 0.75), at(0.3 * Radius, 1.75), [
      [0, none],
      [0.2, full],
      [0.8, full],
      [1, none],
    ]);
  } else if (BorderUse === 3) {
    fill(at(0.2 * Radius, 1.25), at(Radius, 0.25), [
      [0, white(0.6)],
      [0.3, black(0.6)],
      [1, white(0.6)],
    ]);
  } else {
    const radius = Radius - Thickness;
    fill(at(radius, 1.25), at(radius, 0.25), shade);
  }
}

/** Corners from the top left one clockwise, turned about the middle of the rectangle. */
function cornersOf({ X, Y, Width, Height }: Box, middle: Spot, angle: number): [Spot, Spot, Spot, Spot] {
  const turn = (x: number, y: number): Spot => {
    const [across, down] = [x - middle.X, y - middle.Y];
    return {
      X: middle.X + across * Math.cos(angle) - down * Math.sin(angle),
      Y: middle.Y + across * Math.sin(angle) + down * Math.cos(angle),
    };
  };
  return [turn(X, Y), turn(X + Width, Y), turn(X + Width, Y + Height), turn(X, Y + Height)];
}

/** Lines along whole pixels are sharp when they run through the middle of the pixels. */
export function alignToPixels(points: readonly Spot[]): Spot[] {
  return points.map(({ X, Y }, at) => {
    const neighbours = [points.at(at - 1)!, points[(at + 1) % points.length]!];
    return {
      X: neighbours.some((other) => other.X === X) ? X + 0.5 : X,
      Y: neighbours.some((other) => other.Y === Y) ? Y + 0.5 : Y,
    };
  });
}

/** Two bands around a rectangle, one in the light and one in the shadow. */
export function drawFrame(pen: Pen, instruction: Instruction): void {
  const { Rect, RotationAngle = 0, BevelDepth, LTColor, LTAlpha, RBColor, RBAlpha } = instruction;
  const box = pen.box(Rect);
  const middle = { X: box.X + box.Width / 2, Y: box.Y + box.Height / 2 };
  const across = Math.min(BevelDepth, box.Width / 2);
  const down = Math.min(BevelDepth, box.Height / 2);
  const inside = {
    X: box.X + across,
    Y: box.Y + down,
    Width: box.Width - 2 * across,
    Height: box.Height - 2 * down,
  };
  const outer = cornersOf(box, middle, RotationAngle);
  const inner = cornersOf(inside, middle, RotationAngle);
  pen.trace([outer[3], inner[3], inner[0], inner[1], outer[1], outer[0]]);
  pen.fill(colorText(LTColor, LTAlpha / 255));
  pen.trace([outer[3], inner[3], inner[2], inner[1], outer[1], outer[2]]);
  pen.fill(colorText(RBColor, RBAlpha / 255));
  const { context } = pen;
  context.lineWidth = 1;
  context.strokeStyle = colorText(FRAME_LINE, LTAlpha / 510);
  for (const corners of [outer, inner]) {
    pen.trace(alignToPixels(corners));
    context.stroke();
  }
}
