/** Sums about places and sizes. */
import { publish } from "../core/root";
import type { Point, Rect } from "./dom";

export const boxmodel = publish("zorvquib.boxmodel", {
  /** Whether two ranges meet; their ends belong to them. */
  rangeIntersect: (a1: number, a2: number, b1: number, b2: number): boolean =>
    a1 < b1 ? b1 <= a2 : a1 === b1 || a1 <= b2,

  /** How far the element lies from its ancestor (or from the page), less what the elements between have scrolled. */
  offset(node: HTMLElement, stopAncestor?: Element | null): { left: number; top: number } {
    let [left, top] = [0, 0];
    for (let at: Element | null = node; at && at !== stopAncestor; at = (at as HTMLElement).offsetParent) {
      left += (at as HTMLElement).offsetLeft;
      top += (at as HTMLElement).offsetTop;
    }
    for (let at = node.parentElement; at && at !== stopAncestor; at = at.parentElement) {
      left -= at.scrollLeft;
      top -= at.scrollTop;
    }
    return { left, top };
  },

  /** A size as format properties hold it: inches, written with the page's decimal separator. */
  px2Inches({ zf, dpi }: { zf: number; dpi: number }, pixels: string | number): string {
    const inches = Number.parseInt(`${pixels}`, 10) / zf / dpi;
    const decimalSep = (globalThis as any).zorvConfig?.decimalSep ?? ".";
    return `${Math.round(inches * 10_000) / 10_000}`.replace(".", decimalSep);
  },

  /** A length of any unit in pixels, as the container's content would take it. */
  convert2px(container: Element, value: string): string {
    if (value.endsWith("px")) return value;
    const probe = document.createElement("img");
    probe.style.cssText = "position:absolute;z-index:-1";
    probe.style.left = value;
    container.append(probe);
    const { left } = getComputedStyle(probe);
    probe.remove();
    return left;
  },

  /** In which of the four triangles between the rectangle's diagonals the point lies. */
  getEdgeQuadrantByPoint(rect: Rect, point: Point): "Left" | "Top" | "Right" | "Bottom" {
    const [x, y, slope] = [point.x - rect.x, point.y - rect.y, rect.h / rect.w];
    const isAboveRising = y < rect.h - slope * x;
    if (y > slope * x) return isAboveRising ? "Left" : "Bottom";
    return isAboveRising ? "Top" : "Right";
  },

  /** Whether a line from the point to the right crosses the outline an odd number of times. */
  isPtInPolygon({ x, y }: Point, polygon: readonly Point[]): boolean {
    let isInside = false;
    let before = polygon.at(-1)!;
    for (const at of polygon) {
      const isCrossed = at.y >= y !== before.y >= y;
      if (isCrossed && x < ((before.x - at.x) * (y - at.y)) / (before.y - at.y) + at.x) isInside = !isInside;
      before = at;
    }
    return isInside;
  },
});
