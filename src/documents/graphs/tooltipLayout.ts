/** Finds places for the tooltips of several data points, so that they don't cover each other. */
import { plainPixel } from "../../core/density";

export interface Placement {
  /** Where the tooltip lies up and to the left of its point; then where it shows. */
  left: number;
  top: number;
  width: number;
  height: number;
  /** There is no room for it. */
  isHidden?: boolean;
}

export interface Room {
  width: number;
  /** The height of the app's title bar. */
  titleHeight: number;
  margin: number;
}

/** Pixels between two tooltips of a column, from a point to its tooltip, and from one column to the other. */
const VERTICAL_GAP = 20 * plainPixel();
export const POINT_GAP = 6 * plainPixel();
const SIDE_GAP = 2 * POINT_GAP;
/** More don't fit above each other. */
const MOST_IN_COLUMN = 5;

export function placeTooltips(boxes: Placement[], room: Room): void {
  if (boxes.length === 1) placeOne(boxes[0]!, room);
  else if (boxes.length) new Columns(boxes, room).place();
}

/** Right of its point where it fits there. */
function placeOne(box: Placement, { width, titleHeight, margin }: Room): void {
  const right = box.left + box.width + SIDE_GAP;
  if (right + box.width <= width) box.left = right;
  else if (box.left < 0) box.left = margin;
  box.top = Math.max(box.top, titleHeight + VERTICAL_GAP);
}

/** One half grows upwards left of the points, the other half stands right of them, or above where there is no room. */
class Columns {
  /** The column has no room left of the points: it stands right of them. */
  private isFlipped = false;
  /** It has no room on either side: it stands at the margin. */
  private isNarrow = false;

  constructor(
    private readonly boxes: Placement[],
    private readonly room: Room,
  ) {}

  place(): void {
    const { boxes } = this;
    const half = Math.ceil(boxes.length / 2);
    const most = Math.min(boxes.length, MOST_IN_COLUMN);
    const rightOf = ({ left, width }: Placement) => left + width + SIDE_GAP;
    const rightSide = rightOf(boxes.at(-1)!);
    this.stack(0, half);
    if (!this.isFlipped && !this.isNarrow) {
      this.placeRight(half, most, rightSide);
      return;
    }
    this.stack(half, most);
    for (const box of boxes.slice(most)) box.isHidden = true;
    if (this.isFlipped && !this.isNarrow) this.flip(boxes.slice(0, most), rightOf(boxes[most - 1]!));
  }

  /** Puts the boxes of the range on top of those before them, their right edges in line. */
  private stack(from: number, to: number): void {
    const { boxes, room } = this;
    for (let at = from; at < to; at++) {
      const box = boxes[at]!;
      const below = boxes[at - 1];
      if (below) box.left = below.left + below.width - box.width;
      if (box.left < 0) {
        this.isNarrow ||= 2 * box.width + SIDE_GAP > room.width;
        this.isFlipped = !this.isNarrow;
        if (this.isNarrow) {
          box.left = room.margin;
          for (const other of boxes.slice(0, at)) other.left = room.margin + box.width - other.width;
        }
      }
      const least = room.titleHeight + VERTICAL_GAP;
      if (!below) {
        if (box.top < room.titleHeight) box.top = least;
        continue;
      }
      box.top = below.top - VERTICAL_GAP - box.height;
      if (box.top >= room.titleHeight) continue;
      // All move down until this one is clear of the title.
      const shift = Math.abs(box.top) + least;
      for (const other of boxes.slice(0, at + 1)) other.top += shift;
    }
  }

  private placeRight(half: number, most: number, left: number): void {
    const { boxes, room } = this;
    for (let at = half; at < boxes.length; at++) {
      const box = boxes[at]!;
      if (left + box.width > room.width) {
        if (at <= most) this.stack(half, boxes.length);
        else for (const other of boxes.slice(at)) other.isHidden = true;
        return;
      }
      box.left = left;
      // Beside the left column, from its top downwards.
      box.top = boxes[2 * half - 1 - at]!.top;
    }
  }

  private flip(column: Placement[], left: number): void {
    const widest = Math.max(...column.map(({ width }) => width));
    const hasRoom = left + widest <= this.room.width;
    for (const box of column) box.left = hasRoom ? left : this.room.margin + widest - box.width;
  }
}
