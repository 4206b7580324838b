/**
 * Canvases that are as fine as the screen: code draws on them in pixels of the page, and lines and dots are sharp on
 * every screen. One on which nothing is drawn takes no memory. A canvas that was not sized here is measured by its own
 * dots.
 */
import { dotsInPixel } from "../core/density";

interface Size {
  width: number;
  height: number;
}

interface Held extends Size {
  density: number;
  /** Its context counts in pixels of the page. */
  isOpen: boolean;
}

/** Sizes of whole dots come out a little larger, and must not get another dot. */
const NOISE = 1e-6;

const known = new WeakMap<HTMLCanvasElement, Held>();

/** Gives the canvas its size in pixels of the page, which clears it. */
export function sizeCanvas(canvas: HTMLCanvasElement, width: number, height: number, density = dotsInPixel()): void {
  const [columns, rows] = [width, height].map((pixels) => Math.ceil(pixels * density - NOISE)) as [number, number];
  if (known.has(canvas) && canvas.width === columns && canvas.height === rows) {
    // Its memory is used again, which saves most of the time.
    clearCanvas(canvas);
  } else {
    canvas.width = columns;
    canvas.height = rows;
  }
  canvas.style.width = `${columns / density}px`;
  canvas.style.height = `${rows / density}px`;
  known.set(canvas, { width, height, density, isOpen: false });
}

/** The context to draw with. There is none without a canvas, or when the browser can't draw. */
export function contextOf(canvas: HTMLCanvasElement): CanvasRenderingContext2D {
  const context = canvas?.getContext("2d");
  const held = context && known.get(canvas);
  if (held && !held.isOpen) {
    held.isOpen = true;
    context.setTransform(held.density, 0, 0, held.density, 0, 0);
  }
  return context!;
}

/** In pixels of the page. */
export const sizeOf = (canvas: HTMLCanvasElement): Size => known.get(canvas) ?? canvas;

export function clearCanvas(canvas: HTMLCanvasElement): void {
  if (known.get(canvas)?.isOpen === false) return;
  const context = canvas.getContext("2d");
  if (!context) return;
  context.save();
  context.resetTransform();
  context.clearRect(0, 0, canvas.width, canvas.height);
  context.restore();
}
