/**
 * The drawing of a wide chart, in pieces: what is seen is painted at once, what lies beside it a little later or when it
 * comes into sight. Places and sizes are pixels of the page.
 */

import { contextOf, sizeCanvas, sizeOf } from "../charts/canvas";
import { dotsInPixel } from "../core/density";

interface Drawing {
  width: number;
  /** The upper edge and the height of what is drawn on. */
  top: number;
  height: number;
  /** The width that is seen at once. */
  shownWidth: number;
}

/** Whole dots of the screen, or the pieces would not fit together. */
const toDots = (pixels: number) => Math.max(Math.ceil(pixels * dotsInPixel()), 1) / dotsInPixel();

export class LineTiles {
  /** Painted pieces by number; those of the last drawing wait to be used again. */
  private painted = new Map<number, HTMLCanvasElement>();
  private unused: HTMLCanvasElement[] = [];
  private drawing: Drawing = { width: 0, top: 0, height: 0, shownWidth: 1 };
  /** Piece 0 is what is seen first, from here on. The others are half as wide: each has to fit into a frame. */
  private start?: number;

  constructor(
    private holder: HTMLElement,
    /** Draws what lies from `left` to `right`; the context counts from the corner of the whole. */
    private paint: (context: CanvasRenderingContext2D, left: number, right: number) => void,
  ) {}

  /** Everything has changed. */
  reset(drawing: Drawing): void {
    for (const tile of this.painted.values()) {
      tile.remove();
      this.unused.push(tile);
    }
    this.painted.clear();
    this.start = undefined;
    this.drawing = { ...drawing, shownWidth: toDots(drawing.shownWidth) };
  }

  /** Paints what is missing from one place to another, or only so many pieces of it. Answers how many it painted. */
  show(from: number, to: number, most = Infinity): number {
    this.start ??= Math.floor(Math.max(from, 0) * dotsInPixel()) / dotsInPixel();
    const last = this.tileAt(Math.min(to, this.drawing.width) - 0.01);
    let count = 0;
    for (let n = this.tileAt(Math.max(from, 0)); n <= last && count < most; n++) {
      if (this.painted.has(n)) continue;
      this.paintTile(n);
      count++;
    }
    return count;
  }

  private leftOf(n: number): number {
    const { shownWidth } = this.drawing;
    const half = toDots(shownWidth / 2);
    return this.start! + (n > 0 ? shownWidth + (n - 1) * half : n * half);
  }

  private tileAt(x: number): number {
    const { shownWidth } = this.drawing;
    const half = toDots(shownWidth / 2);
    const beyond = x - this.start! - shownWidth;
    if (beyond >= 0) return 1 + Math.floor(beyond / half);
    return Math.min(Math.floor((x - this.start!) / half), 0);
  }

  private paintTile(n: number): void {
    const { top, height } = this.drawing;
    const [left, right] = [this.leftOf(n), this.leftOf(n + 1)];
    const fitting = this.unused.findIndex((tile) => sizeOf(tile).width === right - left);
    const tile = this.unused.splice(fitting, 1)[0] ?? document.createElement("canvas");
    tile.style.cssText = `position:absolute;top:${top}px;left:${left}px`;
    sizeCanvas(tile, right - left, height);
    const context = contextOf(tile);
    context.translate(-left, -top);
    this.paint(context, left, right);
    this.painted.set(n, tile);
    this.holder.append(tile);
  }
}
