/**
 * The drawing of a wide chart, in pieces: what is seen is painted at once, what lies beside it a little later or when it
 * comes into sight. Places and sizes are pixels of the page.
 */
import { contextOf, sizeCanvas } from "../charts/canvas";

interface Drawing {
  width: number;
  /** The upper edge and the height of what is drawn on. */
  top: number;
  height: number;
  tileWidth: number;
}

export class LineTiles {
  /** Painted pieces by number; those of the last drawing wait to be used again. */
  private painted = new Map<number, HTMLCanvasElement>();
  private unused: HTMLCanvasElement[] = [];
  private drawing: Drawing = { width: 0, top: 0, height: 0, tileWidth: 1 };
  /** Where a piece begins: at what is seen first. */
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
    // Whole dots of the screen, or the pieces would not fit together.
    const tileWidth = Math.max(Math.ceil(drawing.tileWidth * devicePixelRatio), 1) / devicePixelRatio;
    this.drawing = { ...drawing, tileWidth };
  }

  /** Paints what is missing from one place to another, or only so many pieces of it. Answers how many it painted. */
  show(from: number, to: number, most = Infinity): number {
    const { width, tileWidth } = this.drawing;
    const start = (this.start ??= Math.max(Math.floor(from), 0));
    const tileAt = (x: number) => Math.floor((x - start) / tileWidth);
    const last = tileAt(Math.min(to, width) - 0.01);
    let count = 0;
    for (let n = tileAt(Math.max(from, 0)); n <= last && count < most; n++) {
      if (this.painted.has(n)) continue;
      this.paintTile(n, start + n * tileWidth);
      count++;
    }
    return count;
  }

  private paintTile(n: number, left: number): void {
    const { tileWidth, top, height } = this.drawing;
    const tile = this.unused.pop() ?? document.createElement("canvas");
    tile.style.cssText = `position:absolute;top:${top}px;left:${left}px`;
    sizeCanvas(tile, tileWidth, height);
    const context = contextOf(tile);
    context.translate(-left, -top);
    this.paint(context, left, left + tileWidth);
    this.painted.set(n, tile);
    this.holder.append(tile);
  }
}
