/** The marker at the tip of a gauge's needle. */
import type { Instruction, Spot } from "./displayList";
import type { Pen } from "./Pen";

/**
 * Corners reach 100 to either side, so the size is half the side of the square: size 5 gives 10
 * pixels.
 */
const SQUARE = "-100,-100 100,-100 100,100 -100,100";
/** By shape, the corners in hundredths of the marker's size from its middle. */
const SHAPES: readonly string[] = [
  SQUARE,
  "-80,-100 0,-20 80,-100 100,-80 20,0 100,80 80,100 0,20 -80,100 -100,80 -20,0 -100,-80",
  "-33,-100 33,-100 33,-33 100,-33 100,33 33,33 33,100 -33,100 -33,33 -100,33 -100,-33 -33,-33",
  "-50,-100 50,-100 50,-50 100,-50 100,50 50,50 50,100 -50,100 -50,50 -100,50 -100,-50 -50,-50",
  SQUARE,
  "0,-100 100,0 0,100 -100,0",
  "0,-100 100,100 -100,100",
  SQUARE,
  "0,-100 23,-31 95,-31 36,12 59,81 0,38 -59,81 -36,12 -95,-31 -23,-31",
  "0,-60 100,-100 100,100 -100,100 -100,-100 0,-60 0,100",
];

export function markerCorners(shape: number, size: number, { X, Y }: Spot): Spot[] {
  // A shape that isn't in the list gives no corners.
  return (SHAPES[shape]?.split(" ") ?? []).map((corner) => {
    const [x, y] = corner.split(",").map(Number) as [number, number];
    return { X: X + (x * size) / 100, Y: Y + (y * size) / 100 };
  });
}

export function traceMarker(pen: Pen, instruction: Instruction): void {
  // Leaves before the operands are read, so the path stays as it was.
  if (!pen.hasNeedles) return;
  const { Angle, NeedleSize, BPX, BPY, MarkSize, MarkShape } = instruction;
  const angle = pen.number(Angle);
  const length = pen.fixed<number>(NeedleSize);
  // Y is subtracted because it grows downwards, so angles count counter-clockwise from the right.
  // Length 40 at a quarter turn about (50, 50) puts the tip at (50, 10).
  const tip = {
    X: length * Math.cos(angle) + pen.fixed<number>(BPX),
    Y: -length * Math.sin(angle) + pen.fixed<number>(BPY),
  };
  pen.trace(markerCorners(Number(pen.fixed(MarkShape)), pen.fixed(MarkSize), tip));
}
