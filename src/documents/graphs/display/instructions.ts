/** What each instruction of a display list does to the canvas. */
import { bevelBand, bevelCircle, bevelRing, drawFrame, lightShape } from "./bevels";
import { colorText, linear, stopsOf } from "./colors";
import type { DisplayList, DrawingUnit, Format, Instruction, Spot } from "./displayList";
import { fillGradient } from "./gradients";
import { traceMarker } from "./markers";
import { Pen } from "./Pen";
import { bevelPolygon } from "./polygonBevel";
import { drawText } from "./texts";

/**
 * The canvas keeps the current path and settings from one instruction to the next, so the order of
 * the list matters.
 */
type Draw = (pen: Pen, instruction: Instruction) => void;

/** How the server writes a full turn. */
const FULL_TURN = 6.283;
const JOINS: readonly CanvasLineJoin[] = ["miter", "bevel", "round"];

/**
 * An arc to 6.283 would stop about 0.0002 short of closing. The comparison is exact, and both
 * values of a moving pair are replaced.
 */
const fullTurn = (angle: any): any =>
  Array.isArray(angle) ? angle.map(fullTurn) : angle === FULL_TURN ? 2 * Math.PI : angle;

/** A point that moves straight, or clockwise on a circle about the pivot. */
export function movingPoint(pen: Pen, { X, Y, CA, BPX, BPY }: Instruction): Spot {
  const straight = { X: pen.number(X), Y: pen.number(Y) };
  // Without a first value in CA, or in a unit that stands still, the pivot is not read and may be
  // absent.
  if (!pen.isAnimated || !CA?.[0]) return straight;
  const pivot = { X: BPX[0], Y: BPY[0] };
  const start = { X: X[0] - pivot.X, Y: Y[0] - pivot.Y };
  const end = { X: X[1] - pivot.X, Y: Y[1] - pivot.Y };
  // A start or an end on the pivot has no direction, so no angle can be measured.
  if (!(start.X || start.Y) || !(end.X || end.Y)) return straight;
  // The directions decide: coordinates in whole pixels don't lie on one circle.
  const turn = Math.atan2(start.X * end.Y - start.Y * end.X, start.X * end.X + start.Y * end.Y);
  // The angle comes from -π to π. As Y grows downwards, positive is clockwise, so a quarter turn
  // back becomes three quarters forward.
  const angle = pen.progress * (turn < 0 ? turn + 2 * Math.PI : turn);
  // The distance from the pivot stays that of the start, so the end can miss its given place by
  // the rounding of the coordinates.
  return {
    X: start.X * Math.cos(angle) - start.Y * Math.sin(angle) + pivot.X,
    Y: start.Y * Math.cos(angle) + start.X * Math.sin(angle) + pivot.Y,
  };
}

function strokePath({ context }: Pen, { Color, Alpha, Gradient }: Format): void {
  const { Valid, style, angle, Start, End, Colors } = Gradient ?? {};
  // The plain colour comes first and stays when the gradient is not valid or lacks stops or an
  // end.
  context.strokeStyle = colorText(Color, Alpha / 255);
  if (Valid && Colors?.length && Start && End) {
    const isAlong = Number(style) === 0;
    const isAcross = isAlong || Number(angle) === 0;
    const isDown = isAlong || !isAcross;
    // With Start (10, 20) and End (90, 60), style 0 keeps both points. Otherwise angle 0 runs from
    // (10, 0) to (90, 0), and another angle from (0, 20) to (0, 60).
    const place = ({ x, y }: { x: number; y: number }) => ({ X: isAcross ? x : 0, Y: isDown ? y : 0 });
    context.strokeStyle = linear(context, place(Start), place(End), stopsOf(Colors, Alpha / 255));
  }
  context.stroke();
}

/**
 * Looked up by `Ins`; a number that is not listed draws nothing.
 */
const INSTRUCTIONS: Record<number, Draw> = {
  1: ({ context }) => context.save(),
  // Brings back the clip, the transformation and the line settings of the last save, but not the
  // path, which a canvas doesn't save.
  2: ({ context }) => context.restore(),
  // A further clip only narrows the one in force, so only a restore widens it again.
  11: ({ context }) => context.clip(),
  12: ({ context }, { X, Y }) => context.scale(X, Y),
  13({ context }, { Radian, Anchor }) {
    if (!Radian) return;
    // A canvas applies the last call to the points first: they move to the anchor's origin, turn,
    // and move back. The turn holds for what is traced afterwards.
    context.translate(Anchor.X, Anchor.Y);
    context.rotate(Radian);
    context.translate(-Anchor.X, -Anchor.Y);
  },

  101: ({ context }) => context.beginPath(),
  102: ({ context }) => context.closePath(),
  111(pen, instruction) {
    const { X, Y } = movingPoint(pen, instruction);
    pen.context.moveTo(X, Y);
  },
  112(pen, instruction) {
    const { X, Y } = movingPoint(pen, instruction);
    pen.context.lineTo(X, Y);
  },
  113(pen, { CP1X, CP1Y, CP2X, CP2Y, X, Y }) {
    const [a, b, c, d, x, y] = [CP1X, CP1Y, CP2X, CP2Y, X, Y].map((value) => pen.number(value));
    pen.context.bezierCurveTo(a!, b!, c!, d!, x!, y!);
  },
  121(pen, { X, Y, W, H }) {
    pen.context.rect(pen.number(X), pen.number(Y), pen.number(W), pen.number(H));
  },
  122(pen, { X, Y, Radius, StartAngle, EndAngle, AntiClockwise }) {
    // The full turn is put in before the value for the current progress is taken, so that a
    // growing arc also closes at its end.
    const end = pen.number(fullTurn(EndAngle));
    const isBack = !!pen.fixed(AntiClockwise);
    // `arc` throws on a negative radius.
    const radius = Math.max(pen.number(Radius), 0);
    pen.context.arc(pen.number(X), pen.number(Y), radius, pen.number(StartAngle), end, isBack);
  },
  132: traceMarker,

  302({ context }, { LineWidth }) {
    context.lineWidth = LineWidth;
  },
  303({ context }, { Type }) {
    // An unlisted type keeps the join that is set.
    context.lineJoin = JOINS[Type] ?? context.lineJoin;
  },

  401: ({ context }) => context.fill(),
  402: ({ context }) => context.stroke(),
  501(pen, { Format, HEP, FC, DarkerFactor }) {
    const { SimpleColor, Alpha } = pen.format(Format);
    pen.fill(colorText(Number(HEP) === 1 ? FC : SimpleColor, Alpha / 255, DarkerFactor));
  },
  503: fillGradient,
  511: bevelPolygon,
  512: lightShape,
  513: bevelRing,
  514: bevelBand,
  515: bevelCircle,
  601: (pen, { Format }) => strokePath(pen, pen.format(Format)),
  701: drawText,
  801: drawFrame,
};

export function drawUnit(
  context: CanvasRenderingContext2D,
  unit: DrawingUnit,
  formats: NonNullable<DisplayList["FormatList"]> = [],
  progress?: number,
): void {
  const pen = new Pen(context, unit, formats, progress);
  for (const instruction of unit.InstructionList) {
    // Empty entries and unknown numbers are passed over, so the rest of the unit is still drawn.
    if (instruction) INSTRUCTIONS[instruction.Ins]?.(pen, instruction);
  }
}

/** Draws the whole graph as it is at the end of its movements: nothing on the page moves by itself. */
export function drawDisplayList(context: CanvasRenderingContext2D, { UnitList, FormatList }: DisplayList): void {
  // Units are painted in the order of the list, later ones over earlier ones.
  for (const unit of UnitList ?? []) drawUnit(context, unit, FormatList);
}
