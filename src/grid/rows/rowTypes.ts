/** The kinds of rows of an interactive grid: a row of data may stand as a stack of several rows. */
import { type SizesByDPI, sizeFor } from "../../widgets/DPIManager";

export const ROW = {
  stackTop: 1,
  stackMiddle: 2,
  stackBottom: 3,
  stackBottomLast: 4,
  single: 5,
  stackFull: 6,
  group: 7,
  title: 8,
} as const;

/** Pixels by density. */
const HEIGHTS: Record<number, SizesByDPI> = {
  [ROW.stackTop]: { 160: 33, 213: 45, 240: 50, 320: 67 },
  [ROW.stackMiddle]: { 160: 22, 213: 31, 240: 34, 320: 44 },
  [ROW.stackBottom]: { 160: 20, 213: 26, 240: 30, 320: 38 },
  [ROW.stackBottomLast]: { 160: 30, 213: 39, 240: 44, 320: 58 },
  [ROW.single]: { 160: 53, 213: 71, 240: 80, 320: 107 },
  [ROW.stackFull]: { 160: 40, 213: 40, 240: 40, 320: 40 },
  [ROW.group]: { 160: 27, 213: 35, 240: 40, 320: 53 },
  [ROW.title]: { 160: 53, 213: 71, 240: 80, 320: 107 },
};
const PADDINGS: Record<number, SizesByDPI> = {
  1: { 160: 11, 213: 15, 240: 16, 320: 22 },
  2: { 160: 11, 213: 15, 240: 16, 320: 22 },
  3: { 160: 1, 213: 2, 240: 2, 320: 2 },
  4: { 160: 16, 213: 21, 240: 24, 320: 32 },
  5: { 160: 16, 213: 21, 240: 24, 320: 32 },
};
const ANY_PADDING = 4;

const pick = (table: Record<number, SizesByDPI>, dpi: number): Record<number, number> =>
  Object.fromEntries(Object.entries(table).map(([kind, sizes]) => [kind, sizeFor(dpi, sizes)!]));

/** The sizes for one density. */
export class RowSizes {
  private heights: Record<number, number>;
  private paddings: Record<number, number>;

  constructor(dpi: number) {
    this.heights = pick(HEIGHTS, dpi);
    this.paddings = pick(PADDINGS, dpi);
  }

  height(rowType?: number): number {
    return this.heights[rowType!] ?? this.heights[ROW.single]!;
  }

  padding(kind: number): number {
    return this.paddings[kind] ?? this.paddings[ANY_PADDING]!;
  }
}

/** What the rows of a stack are, from the top. */
export function stackRows(levels: number): number[] {
  if (levels < 2) return [ROW.single];
  const between = Array.from({ length: levels - 2 }, (_, at) => (at ? ROW.stackBottom : ROW.stackMiddle));
  return [ROW.stackTop, ...between, ROW.stackBottomLast];
}
