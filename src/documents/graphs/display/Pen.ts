import type { Box, DisplayList, DrawingUnit, Format, Spot } from "./displayList";

/** Draws one unit: it knows the canvas and the formats, and reads operands that may move. */
export class Pen {
  readonly isAnimated: boolean;
  /** Only the units of gauges have needles. */
  readonly hasNeedles: boolean;

  constructor(
    readonly context: CanvasRenderingContext2D,
    { IsAnimated }: DrawingUnit,
    private readonly formats: NonNullable<DisplayList["FormatList"]>,
    /** How much of the movement is over: 0 at its start, 1 at its end. */
    readonly progress = 1,
  ) {
    this.isAnimated = IsAnimated !== 0;
    this.hasNeedles = IsAnimated === 1;
  }

  format(index: number | undefined): Format {
    return this.formats[index!]!;
  }

  /** A number, or one on the way between a pair. */
  number(value: any): number {
    return this.isAnimated ? value[0] * (1 - this.progress) + value[1] * this.progress : value;
  }

  /** A value that doesn't move: units that do have it in a list. */
  fixed<T>(value: any): T {
    return this.isAnimated ? value?.[0] : value;
  }

  box(value: any): Box {
    if (!this.isAnimated) return value;
    const [from, to] = value as [Box, Box];
    const between = (name: keyof Box) => this.number([from[name], to[name]]);
    return { X: between("X"), Y: between("Y"), Width: between("Width"), Height: between("Height") };
  }

  /** Makes the points the current path; fewer than three leave it as it is. */
  trace(points: readonly Spot[]): void {
    if (points.length < 3) return;
    const { context } = this;
    context.beginPath();
    points.forEach(({ X, Y }, at) => {
      if (at) context.lineTo(X, Y);
      else context.moveTo(X, Y);
    });
    context.closePath();
  }

  fill(style: string | CanvasGradient): void {
    this.context.fillStyle = style;
    this.context.fill();
  }

  /** Fills only what the path holds, whatever the engine makes of its edge. */
  fillClipped(style: string | CanvasGradient): void {
    this.context.save();
    this.context.clip();
    this.fill(style);
    this.context.restore();
  }
}
