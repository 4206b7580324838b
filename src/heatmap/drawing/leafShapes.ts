/** The leaves as shapes of the page, which paints them beside its other work and without a picture in memory. */
import { string } from "../../core/util/string";
import type { HeatMapEntity } from "../data/HeatMapEntity";
import { isEmpty } from "../layout/rectangles";

/**
 * What all edges are moved by, in pixels of the screen. Where the map begins in the middle of one, so do they, and would be
 * drawn on either side of it.
 */
const HAIR = 0.01;

/** Colour → the path of all leaves that have it. Each piece of the map has its own. */
export type Shapes = Map<string, string>;

/**
 * Adds the leaves below an entity. Each belongs to the piece in which its corner lies, and may reach into the next ones.
 * `ratio` tells how many pixels of the screen there are to one of the map: between these, gaps would differ in width.
 */
export function collectShapes(root: HeatMapEntity, shapesAt: (x: number, y: number) => Shapes, ratio: number): void {
  const isWhole = Number.isInteger(ratio);
  const sharp = (edge: number) => (isWhole ? edge : (Math.round(edge * ratio) + HAIR) / ratio);
  const gap = isWhole ? 1 : Math.round(ratio) / ratio;
  const write = (pixels: number) => (isWhole ? pixels : Math.round(pixels * 1000) / 1000);
  const collect = ({ deleted, entityChildren, size, color }: HeatMapEntity): void => {
    if (deleted) return;
    if (entityChildren) {
      for (const child of entityChildren) collect(child);
    } else if (!isEmpty(size)) {
      const { x, y, w, h } = size!;
      const [left, top] = [sharp(x), sharp(y)];
      const width = write(sharp(x + w + 1) - gap - left);
      const height = write(sharp(y + h + 1) - gap - top);
      // The last ones in a row may have less than a pixel.
      if (width <= 0 || height <= 0) return;
      const shapes = shapesAt(x, y);
      shapes.set(color, `${shapes.get(color) ?? ""}M${write(left)} ${write(top)}h${width}v${height}h${-width}z`);
    }
  };
  collect(root);
}

export function shapeMarkup(shapes: Shapes): string {
  let markup = "";
  for (const [color, path] of shapes) markup += `<path fill="${string.encodeXMLAttribute(color)}" d="${path}"/>`;
  return markup;
}
