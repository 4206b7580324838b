/**
 * The canvases on which the charts of a table are drawn. Each holds those of some neighbouring rows, in all columns, and
 * moves with them, so that a few canvases serve a list of any length.
 */

import { clearCanvas, contextOf, sizeCanvas } from "../../charts/canvas";
import { plainPixel } from "../../core/density";

/** Rows of a canvas. A phone takes several milliseconds to make a large one. */
const ROWS = 12;

export class ChartStrips {
  /** Number of the block of rows → its canvas. */
  private readonly strips = new Map<number, HTMLCanvasElement>();
  private readonly spare: HTMLCanvasElement[] = [];
  private start = 0;

  constructor(
    private readonly holder: HTMLElement,
    /** Where the first column of charts begins, and the pixels to the end of the last one. */
    private readonly left: number,
    private readonly width: number,
    private readonly rowHeight: number,
  ) {}

  /** The rows from one to another one are rendered now. Charts of others are let go. */
  place(start: number, end: number): void {
    this.start = start;
    for (const [block, canvas] of this.strips) {
      if (block * ROWS < end && (block + 1) * ROWS > start) this.putAt(block, canvas);
      else this.release(block, canvas);
    }
  }

  /** For another list. */
  clear(): void {
    for (const [block, canvas] of this.strips) this.release(block, canvas);
  }

  /** Draws a row's chart at a place of the table, with the corner of its cell at the origin. */
  draw(rowIdx: number, left: number, width: number, draw: (context: CanvasRenderingContext2D) => void): void {
    const block = Math.floor(rowIdx / ROWS);
    const context = contextOf(this.strips.get(block) ?? this.take(block));
    context.save();
    // The row's lines are a plain pixel wide.
    const line = plainPixel();
    context.translate(Math.round(left - this.left), (rowIdx % ROWS) * this.rowHeight + line);
    // A chart with long texts keeps to its column.
    context.beginPath();
    context.rect(0, -line, width, this.rowHeight);
    context.clip();
    context.clearRect(0, -line, width, this.rowHeight);
    draw(context);
    context.restore();
  }

  private take(block: number): HTMLCanvasElement {
    let canvas = this.spare.pop();
    if (canvas) clearCanvas(canvas);
    else {
      canvas = document.createElement("canvas");
      canvas.className = "quib-chart-strip";
      canvas.style.left = `${this.left}px`;
      sizeCanvas(canvas, this.width, ROWS * this.rowHeight);
    }
    this.strips.set(block, canvas);
    this.putAt(block, canvas);
    this.holder.append(canvas);
    return canvas;
  }

  private putAt(block: number, canvas: HTMLCanvasElement): void {
    canvas.style.top = `${(block * ROWS - this.start) * this.rowHeight}px`;
  }

  private release(block: number, canvas: HTMLCanvasElement): void {
    canvas.remove();
    this.strips.delete(block);
    this.spare.push(canvas);
  }
}
