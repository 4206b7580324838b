/** Where the parts of a bullet graph lie. All values are counted from the minimum of the axis. */
export interface BulletValues {
  value: number;
  maximum: number;
  /** The upper limits of the low and the medium band. */
  low: number;
  medium: number;
  target: number;
}

/** A part of the cell's width, in pixels. */
export interface Span {
  x: number;
  width: number;
}

export interface BulletLayout {
  bar: Span;
  /** The medium band before the low one, which lies on it. Those outside of the graph are left out. */
  medium?: Span;
  low?: Span;
  target?: Span;
  /** The minimum, when the value lies below it. */
  minimum?: Span;
  /** Bands begin this far from the top and are this high. */
  top: number;
  height: number;
}

/** Pixels of the lines. */
const LINE = 2;
const PAD = 5;
const LABELLED_PAD = 9.5;
/** Pixels above and below the bands where the minimum's label has its place. */
const LABEL_ROOM = 19;

/** Why there can be no graph. */
export function findFault({ value, maximum, low, medium }: BulletValues): "insufficient" | "outOfRange" | undefined {
  if ([value, maximum, low, medium].some(Number.isNaN)) return "insufficient";
  const isBeyond = value * maximum > 0 && Math.abs(value) > Math.abs(maximum);
  return isBeyond || !maximum ? "outOfRange" : undefined;
}

/** The graph reaches from the least to the greatest of value, maximum and minimum. */
export function layOutBullet(
  { value, maximum, low, medium, target }: BulletValues,
  { width, height }: { width: number; height: number },
  isInverted: boolean,
  keepsLabelRoom: boolean,
): BulletLayout {
  const least = Math.min(value, maximum, 0);
  const greatest = Math.max(value, maximum, 0);
  const unit = width / (greatest - least);
  // Towards a maximum below the minimum the graph grows to the left.
  const isFalling = maximum < 0;
  const placeOf = (at: number) => (isFalling && value <= 0 ? -at : at - least) * unit;
  const isMirrored = isFalling !== isInverted;
  const span = (x: number, wide: number): Span => ({ x: isMirrored ? width - x - wide : x, width: wide });
  const between = (a: number, b: number) => span(Math.min(a, b), Math.abs(a - b));
  const band = (limit: number) =>
    limit > least && limit < greatest ? between(isFalling && value > 0 ? width : 0, placeOf(limit)) : undefined;
  const isPlain = value > 0 && !isFalling;
  const top = isPlain && keepsLabelRoom ? LABELLED_PAD : PAD;
  return {
    bar: between(placeOf(0), placeOf(value)),
    medium: band(medium),
    low: band(low),
    target: target >= least && target <= greatest ? span(placeOf(target), LINE) : undefined,
    minimum: value < 0 ? span(placeOf(0), LINE) : undefined,
    top,
    height: isPlain ? height - 2 * top : height - LABEL_ROOM,
  };
}

/** "$-123,456"; 0 stands alone. */
export function formatMinimum(minimum: number): string {
  if (!minimum) return "0";
  const [whole = "", decimals] = String(minimum).split(".");
  const grouped = whole.replace(/\B(?=(\d{3})+$)/g, ",");
  return `$${grouped}${decimals ? `.${decimals}` : ""}`;
}
