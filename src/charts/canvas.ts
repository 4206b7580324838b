/**
 * Canvases that are as fine as the screen: code draws on them in pixels of the page, and lines and dots are sharp on
 * every screen. A canvas that was not sized here is measured by its own dots.
 */
interface Size {
  width: number;
  height: number;
}

const sizes = new WeakMap<HTMLCanvasElement, Size>();

/** Gives the canvas its size in pixels of the page, which clears it. */
export function sizeCanvas(canvas: HTMLCanvasElement, width: number, height: number, density = devicePixelRatio): void {
  canvas.width = Math.ceil(width * density);
  canvas.height = Math.ceil(height * density);
  canvas.style.width = `${canvas.width / density}px`;
  canvas.style.height = `${canvas.height / density}px`;
  canvas.getContext("2d")?.setTransform(density, 0, 0, density, 0, 0);
  sizes.set(canvas, { width, height });
}

/** In pixels of the page. */
export const sizeOf = (canvas: HTMLCanvasElement): Size => sizes.get(canvas) ?? canvas;

export function clearCanvas(canvas: HTMLCanvasElement): void {
  const context = canvas.getContext("2d");
  if (!context) return;
  context.save();
  context.resetTransform();
  context.clearRect(0, 0, canvas.width, canvas.height);
  context.restore();
}
