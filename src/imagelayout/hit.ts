/** A touched shape. */
import type { Point } from "./geometry";

export interface Hit {
  /** The shape's name. */
  touchVal: string;
  /** Its place among the elements, and its row; -1 for a shape without data. */
  hdrIndex: number;
  lineIndex: number;
  /** Where it was touched, in pixels of its map. */
  point: Point;
}
