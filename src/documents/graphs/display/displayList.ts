/** A graph as a list of drawing instructions with their formats, which the server sends in place of a picture. */
import type { TouchArea } from "../areas";

export interface Spot {
  X: number;
  Y: number;
}
export interface Box extends Spot {
  Width: number;
  Height: number;
}

/** Parts from 0 to 255. Stops of gradients may have the names with an "m". */
export type GraphColor = { R: number; G: number; B: number } | { mR: number; mG: number; mB: number };
/** A place from 0 to 1 along a gradient. */
export interface ColorStep {
  Step: number;
  Color: GraphColor;
}

/** How an instruction paints; each reads what it needs. Opacities reach from 0 to 255. */
export interface Format {
  Alpha: number;
  /** Fills. */
  SimpleColor?: GraphColor;
  /** Lines and texts. */
  Color?: GraphColor;
  /** 0 for a plain fill. */
  FillType?: number;
  Gradient?: FillGradient & LineGradient;
  Bevel?: Bevel;
  /** The font: pixels, family, and bits for bold (1), italic (2), underline (4) and strikeout (8). */
  Size?: number;
  Name?: string;
  Style?: number;
}

/** Angles in degrees, offsets in percent of the filled rectangle. */
export interface FillGradient {
  /** 14 linear, 9 radial, 10 crossed. */
  GradientType?: number;
  /** For a linear one 0 for a band with its middle at the offsets. */
  style?: number;
  Angle?: number;
  HorizontalOffset?: number;
  VerticalOffset?: number;
  StartGraphColor?: GraphColor;
  EndGraphColor?: GraphColor;
  EndAlpha?: number;
  IntermediateColors?: ColorStep[];
}

export interface LineGradient {
  Valid?: boolean;
  /** 0 from start to end; otherwise straight across, or down for an `angle` that is not 0. */
  style?: number;
  angle?: number;
  Start?: { x: number; y: number };
  End?: { x: number; y: number };
  Colors?: ColorStep[];
}

/** Depth and intensity in percent, the angle in degrees. */
export interface Bevel {
  FillBevelType?: number;
  Depth: number;
  Intensity: number;
  LightAngle: number;
}

/** `Ins` is the operation; `instructions.ts` tells the operands of each. */
export interface Instruction {
  Ins: number;
  Format?: number;
  [operand: string]: any;
}

export interface DrawingUnit {
  /** 0 for a unit that stands still. In others, operands that may move are pairs of their first and their last value. */
  IsAnimated?: number;
  InstructionList: (Instruction | null)[];
}

export interface DisplayList {
  /** Pixels; without them the drawing is as large as its widget. */
  GH?: number;
  GW?: number;
  UnitList?: DrawingUnit[];
  FormatList?: Format[];
  /** Series and group, in turns, of the areas that are selected. */
  Selected?: number[];
  Areas?: TouchArea[];
  /** With an error text to show in place of the drawing. */
  data?: { eg?: string };
}
