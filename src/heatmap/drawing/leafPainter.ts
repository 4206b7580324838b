/**
 * Paints leaves into pictures, pixel by pixel: the rectangles are whole pixels of plain colours, and with many thousands of
 * them this takes a fraction of the time that the canvas takes to fill them one by one.
 */
import type { HeatMapEntity } from "../data/HeatMapEntity";
import { isEmpty, type Rect } from "../layout/rectangles";

/** Left, top, right and bottom of a leaf. */
const EDGES = 4;

/** Rows of more pixels are filled faster by the engine than one pixel after another. */
const LONG_ROW = 40;
const OPAQUE = 0xff000000;
/** What shows through translucent colours. */
const BACKGROUND = "#333333";

const pixels = new Map<string, number>();
let canvas: CanvasRenderingContext2D | undefined;

/** A colour as a pixel in memory. */
export function pixelOf(color: string): number {
  let pixel = pixels.get(color);
  if (pixel === undefined) pixels.set(color, (pixel = color.startsWith("#") ? fromHex(color) : fromPage(color)));
  return pixel;
}

function fromHex(color: string): number {
  const value = Number.parseInt(color.slice(1), 16);
  return (OPAQUE | ((value & 255) << 16) | (value & 0xff00) | (value >> 16)) >>> 0;
}

/** The page's style rules may give any form of colour. */
function fromPage(color: string): number {
  canvas ??= document.createElement("canvas").getContext("2d", { willReadFrequently: true })!;
  for (const fill of [BACKGROUND, color]) {
    canvas.fillStyle = fill;
    canvas.fillRect(0, 0, 1, 1);
  }
  return new Uint32Array(canvas.getImageData(0, 0, 1, 1).data.buffer)[0]!;
}

export class LeafPainter {
  private readonly edges: number[] = [];
  private readonly pixels: number[] = [];

  constructor(root: HeatMapEntity) {
    this.collect(root);
  }

  /**
   * Fills the part of the leaves that lies in the area. A pixel of the map becomes `ratio` pixels of the picture; gaps are
   * equally wide everywhere although the ratio may be broken. The picture begins at the row `first` of the area.
   */
  paint({ data, width, height }: ImageData, area: Rect, ratio: number, background: number, first = 0): void {
    const target = new Uint32Array(data.buffer);
    target.fill(background);
    const { edges, pixels } = this;
    // A gap is at least one pixel of the map. In a smaller picture there is no room for gaps.
    const lap = ratio < 1 ? 0 : 1;
    const gap = Math.round(lap * ratio);
    const place = (edge: number, from: number) => Math.round((edge - from) * ratio);
    for (let leaf = 0, at = 0; leaf < pixels.length; leaf++, at += EDGES) {
      const top = Math.max(place(edges[at + 1]!, area.y) - first, 0);
      const bottom = Math.min(place(edges[at + 3]! + lap, area.y) - gap - first, height);
      if (top >= bottom) continue;
      const left = Math.max(place(edges[at]!, area.x), 0);
      const right = Math.min(place(edges[at + 2]! + lap, area.x) - gap, width);
      if (left >= right) continue;
      const pixel = pixels[leaf]!;
      const length = right - left;
      for (let start = top * width + left; start < bottom * width; start += width) {
        if (length > LONG_ROW) target.fill(pixel, start, start + length);
        else for (let to = start; to < start + length; to++) target[to] = pixel;
      }
    }
  }

  private collect({ deleted, entityChildren, size, color }: HeatMapEntity): void {
    if (deleted) return;
    if (entityChildren) {
      for (const child of entityChildren) this.collect(child);
    } else if (!isEmpty(size)) {
      const { x, y, w, h } = size!;
      this.edges.push(x, y, x + w, y + h);
      this.pixels.push(pixelOf(color));
    }
  }
}
