/** The gradients that fill shapes. */
import { colorText, hold, linear, radial, type Stop, stopsOf, white } from "./colors";
import type { Box, FillGradient, Format, Instruction, Spot } from "./displayList";
import type { Pen } from "./Pen";

const LINEAR = 14;
const RADIAL = 9;
const CROSSED = 10;
/** Bevel type of fills that lie on white. */
const ON_WHITE = 4;

const toDegrees = 180 / Math.PI;

interface Line {
  from: Spot;
  to: Spot;
  /** The anchor's place between the two, from 0 to 1. */
  place: number;
}

/** The line through the anchor, counter-clockwise from the right by the angle, as far as the rectangle's corners reach. */
export function lineThrough({ X, Y, Width, Height }: Box, degrees: number, anchor: Spot): Line {
  const angle = ((degrees % 360) + 360) % 360;
  const toRight = angle < 90 || angle >= 270;
  const toTop = angle < 180;
  const direction = { X: Math.cos(angle / toDegrees), Y: -Math.sin(angle / toDegrees) };
  const reach = (isRight: boolean, isTop: boolean) =>
    (X + (isRight ? Width : 0) - anchor.X) * direction.X + (Y + (isTop ? 0 : Height) - anchor.Y) * direction.Y;
  const near = reach(!toRight, !toTop);
  const far = reach(toRight, toTop);
  const at = (distance: number) => ({ X: anchor.X + distance * direction.X, Y: anchor.Y + distance * direction.Y });
  return { from: at(near), to: at(far), place: hold(-near / (far - near)) };
}

/** From one end over the colour at the anchor to the other end. */
function band({ context }: Pen, { from, to, place }: Line, edge: string, middle: string): CanvasGradient {
  return linear(context, from, to, [
    [0, edge],
    [place, middle],
    [1, edge],
  ]);
}

/** Fills the path with the format's gradient over a rectangle. */
export function fillGradient(pen: Pen, { Format, BoundingRect, DarkerFactor }: Instruction): void {
  const box = pen.box(BoundingRect);
  if (!(box.Width >= 1 && box.Height >= 1)) return;
  const format = pen.format(Format);
  const { Gradient: gradient = {}, Bevel, Alpha } = format;
  if (Number(Bevel?.FillBevelType) === ON_WHITE && pen.progress === 1) pen.fill(white(Alpha / 255));
  const whole = { ...box, Width: Math.floor(box.Width), Height: Math.floor(box.Height) };
  const fill = FILLS[Number(gradient.GradientType)];
  fill?.(pen, whole, gradient, format, pen.fixed<number>(DarkerFactor));
}

type Fill = (pen: Pen, box: Box, gradient: FillGradient, format: Format, factor: number) => void;

const FILLS: Record<number, Fill> = {
  [LINEAR](pen, box, gradient, { Alpha }, factor) {
    const { style, Angle = 0, IntermediateColors } = gradient;
    const start = colorText(gradient.StartGraphColor, Alpha / 255, factor);
    const end = colorText(gradient.EndGraphColor, gradient.EndAlpha! / 255, factor);
    if (Number(style) === 0) {
      pen.fill(band(pen, lineThrough(box, Angle, anchorOf(box, gradient, true)), end, start));
      return;
    }
    const to = Angle === 0 ? { X: box.X + box.Width, Y: box.Y } : { X: box.X, Y: box.Y + box.Height };
    const stops: Stop[] = [[0, start], ...stopsOf(IntermediateColors, Alpha / 255, factor), [1, end]];
    pen.fill(linear(pen.context, box, to, stops));
  },

  [RADIAL](pen, box, gradient, { Alpha }, factor) {
    const { context } = pen;
    const ratio = box.Width / box.Height;
    const { X, Y } = anchorOf(box, gradient, true);
    const end = colorText(gradient.EndGraphColor, gradient.EndAlpha! / 255, factor);
    const stops: Stop[] = [
      [0, colorText(gradient.StartGraphColor, Alpha / 255, factor)],
      [0.5, end],
      [1, end],
    ];
    // Circles become ellipses of the rectangle's proportions; the path is there already and stays as it is.
    context.save();
    context.scale(1, 1 / ratio);
    pen.fill(radial(context, { X, Y: Y * ratio }, 0, 2 * box.Width, stops));
    context.restore();
  },

  [CROSSED](pen, box, gradient, { Alpha }, factor) {
    const { Angle = 0, EndAlpha = 0, StartGraphColor, EndGraphColor } = gradient;
    const anchor = anchorOf(box, gradient);
    const turn = Angle % 90;
    const diagonal = Math.atan(box.Height / box.Width) * toDegrees;
    const bent = (diagonal * turn) / 45;
    // Together the two have the opacity of one.
    const cross = (angle: number, share: (alpha: number) => number) => {
      const edge = colorText(EndGraphColor, share(EndAlpha), factor);
      pen.fill(band(pen, lineThrough(box, angle, anchor), edge, colorText(StartGraphColor, share(Alpha), factor)));
    };
    cross(2 * turn - bent + 90 + diagonal, (alpha) => alpha / (510 - alpha));
    cross(bent + 90 - diagonal, (alpha) => alpha / 510);
  },
};

/** The middle of the gradient. Where it runs against the reading direction, the offset across counts from the right. */
function anchorOf(box: Box, gradient: FillGradient, isMirrored = false): Spot {
  const { Angle = 0, HorizontalOffset = 0, VerticalOffset = 0 } = gradient;
  const isTurned = isMirrored && ((Angle > 90 && Angle < 180) || Angle > 270);
  const across = isTurned ? 100 - HorizontalOffset : HorizontalOffset;
  return { X: box.X + (box.Width * across) / 100, Y: box.Y + (box.Height * VerticalOffset) / 100 };
}
