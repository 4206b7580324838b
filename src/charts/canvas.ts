/**
 * Canvases that are as fine as the screen: code draws on them in pixels of the page, and lines and dots are sharp on
 * every screen. One on which nothing is drawn takes no memory. A canvas that was not sized here is measured by its own
 * dots.
 */
interface Size {
  width: number;
  height: number;
}

interface Held extends Size {
  density: number;
  /** Its context counts in pixels of the page. */
  isOpen: boolean;
}

const known = new WeakMap<HTMLCanvasElement, Held>();

/** Gives the canvas its size in pixels of the page, which clears it. */
export function sizeCanvas(canvas: HTMLCanvasElement, width: number, height: number, density = devicePixelRatio): void {
  canvas.width = Math.ceil(width * density);
  canvas.height = Math.ceil(height * density);
  canvas.style.width = `${canvas.width / density}px`;
  canvas.style.height = `${canvas.height / density}px`;
  known.set(canvas, { width, height, density, isOpen: false });
}

/** The context to draw with, or nothing when the browser has none. */
export function contextOf(canvas: HTMLCanvasElement): CanvasRenderingContext2D {
  const context = canvas.getContext("2d");
  const held = known.get(canvas);
  if (context && held && !held.isOpen) {
    held.isOpen = true;
    if (held.density !== 1) context.setTransform(held.density, 0, 0, held.density, 0, 0);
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
