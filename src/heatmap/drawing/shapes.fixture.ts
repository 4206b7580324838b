/** Test support: what the page shows of a drawn map. */
import type { VisHeatMapCanvas } from "./VisHeatMapCanvas";

/** The shape at a point of the map. */
export const shapeAt = ({ domNode }: VisHeatMapCanvas, x: number, y: number): SVGPathElement | undefined =>
  [...domNode!.querySelectorAll("path")].find((path) => path.isPointInFill(new DOMPoint(x, y)));
