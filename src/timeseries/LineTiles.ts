/**
 * The drawing of a wide chart, in pieces: what is seen is painted at once, what lies beside it a little later or when it
 * comes into sight. Places and sizes are pixels of the page.
 */
import { sizeCanvas } from "../charts/canvas";

export class LineTiles {
  /** Painted pieces by number; those of the last drawing wait to be used again. */
  private painted = new Map<number, HTMLCanvasElement>();
  private unused: HTMLCanvasElement[] = [];
  private width = 0;
  private height = 0;
  private tileWidth = 1;

  constructor(
    private holder: HTMLElement,
    /** Draws what lies from `left` to `right`; the context counts from the left end of the whole. */
    private paint: (context: CanvasRenderingContext2D, left: number, right: number) => void,
  ) {}

  /** Everything has changed. */
  reset(width: number, height: number, tileWidth: number): void {
    this.clear();
    Object.assign(this, { width, height });
    // Whole dots of the screen, or the pieces would not fit together.
    this.tileWidth = Math.max(Math.ceil(tileWidth * devicePixelRatio), 1) / devicePixelRatio;
  }

  clear(): void {
    for (const tile of this.painted.values()) {
      tile.remove();
      this.unused.push(tile);
    }
    this.painted.clear();
  }

  /** Paints what is missing from one place to another, or only so many pieces of it. Answers how many it painted. */
  show(from: number, to: number, most = Infinity): number {
    const last = Math.min(Math.floor(to / this.tileWidth), Math.ceil(this.width / this.tileWidth) - 1);
    let count = 0;
    for (let n = Math.max(Math.floor(from / this.tileWidth), 0); n <= last && count < most; n++) {
      if (this.painted.has(n)) continue;
      this.paintTile(n);
      count++;
    }
    return count;
  }

  private paintTile(n: number): void {
    const { tileWidth, height } = this;
    const tile = this.unused.pop() ?? document.createElement("canvas");
    const left = n * tileWidth;
    tile.style.cssText = `position:absolute;top:0;left:${left}px`;
    sizeCanvas(tile, tileWidth, height);
    const context = tile.getContext("2d")!;
    context.translate(-left, 0);
    this.paint(context, left, left + tileWidth);
    this.painted.set(n, tile);
    this.holder.append(tile);
  }
}
