/** The rows or the columns of a widget matrix: their sizes, which are measured when they come into view, and their places. */
export class Axis {
  /** Measured sizes; a hole for one that was never in view. */
  sizes: (number | undefined)[] = [];
  /** Where each one ends. */
  sums: number[] = [];
  /** The scroll range. */
  range = { s: 0, e: 0 };

  count = 0;

  /** Matrices that share the axis stay with it. */
  reset(count: number, estimate: number, isFixed: boolean): void {
    this.count = count;
    this.range.s = this.range.e = 0;
    this.sizes = isFixed ? Array<number>(count).fill(estimate) : Array<undefined>(count);
    this.sums = Array.from({ length: count }, (_, at) => (at + 1) * estimate);
  }

  get total(): number {
    return this.sums.at(-1) ?? 0;
  }

  positionOf(at: number): number {
    return at > 0 ? this.sums[at - 1]! : 0;
  }

  sizeOf(from: number, to = from): number {
    return this.sums[to]! - this.positionOf(from);
  }

  /** The one that holds the place; a border belongs to the one before it. */
  hitTest(place: number): number {
    return doHitTest(this.sums, place);
  }

  /** Whether the place lies beyond the last one. */
  isBeyond(place: number): boolean {
    return place < 0 || place > this.total;
  }

  /** Sets sizes. Answers how much longer the axis is now. */
  setSizes(sizes: ReadonlyMap<number, number>): number {
    let change = 0;
    for (let at = 0; at < this.count; at++) {
      const size = sizes.get(at);
      const was = this.sums[at]! - (at ? this.sums[at - 1]! - change : 0);
      if (size !== undefined) {
        this.sizes[at] = size;
        change += size - was;
      }
      this.sums[at]! += change;
    }
    return change;
  }
}

/** The first sum that reaches the value. */
export function doHitTest(sums: readonly number[], value: number): number {
  if (Number.isNaN(Number(sums[0] ?? 0)) || Number.isNaN(Number(value))) {
    console.log("Invalid input to function doHitTest.");
    return 0;
  }
  if (!sums.length || value <= sums[0]!) return 0;
  let [low, high] = [0, sums.length - 1];
  if (value > sums[high]!) return high;
  while (high - low > 1) {
    const middle = low + ((high - low) >> 1);
    if (sums[middle]! < value) low = middle;
    else high = middle;
  }
  return high;
}
