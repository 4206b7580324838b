/** Several tooltips at once, for areas that lie upon each other. There is one set of them in the page. */
import { plainPixel } from "../../core/density";
import { all } from "../../core/registry";
import type { Point } from "../../widgets/dom";
import { Tooltip } from "../../widgets/Tooltip";
import { tooltipMarkup } from "./areas";

const GAP = 5 * plainPixel();
/** Of areas that are neither circles nor rectangles. */
const PLAIN_WIDTH = 10 * plainPixel();

interface Size {
  w: number;
  h: number;
}

/** In turns right and left of the area, as far as the page allows. */
function placeAround(first: Point, areaWidth: number, sizes: Size[], page: Size): { l: number; t: number }[] {
  const rows = Math.ceil(sizes.length / 2);
  const widest = Math.max(...sizes.map(({ w }) => w));
  const tallest = Math.max(...sizes.map(({ h }) => h));
  let { x, y } = first;
  if (x + areaWidth + widest + GAP > page.w) x = page.w - areaWidth - widest - GAP;
  else if (sizes.length > 1 && x - widest - GAP < 0) x = widest + GAP;
  const bottom = y + tallest;
  const half = rows === 1 ? tallest : (rows * tallest + (rows - 1) * GAP) / 2;
  if (half > bottom) y = 0;
  else y = half + bottom > page.h ? page.h - 2 * half : bottom - half;
  return sizes.map(({ w }, at) => ({
    l: at % 2 ? x - w - GAP : x + areaWidth + GAP,
    t: y + Math.floor(at / 2) * (tallest + GAP),
  }));
}

function widthOf(area: Element): number {
  const values = (area.getAttribute("coords") ?? "").split(",").map(Number.parseFloat) as [number, number, number];
  if (values.length === 3) return 2 * values[2];
  return values.length === 4 ? values[2] - values[0] : PLAIN_WIDTH;
}

let open: Tooltip[] = [];

export const multiTooltip = {
  open(graph: any, event: any, win: Window, areas: Element[], options: object = {}): void {
    const areaWidth = widthOf(areas[0]!);
    let placed = 0;
    areas.forEach((area, at) => {
      let one = open[at];
      if (!one || all[one.id] !== one) {
        one = open[at] = new Tooltip({
          // They know their sizes once they are painted; the last one moves all.
          optimizePos: () => {
            if (++placed < open.length) return;
            placed = 0;
            const sizes = open.map(({ domNode }) => ({ w: domNode!.offsetWidth, h: domNode!.offsetHeight }));
            const { offsetLeft: x = 0, offsetTop: y = 0 } = open[0]?.domNode ?? {};
            const { clientWidth: w, clientHeight: h } = document.body;
            multiTooltip._posMultiTp(placeAround({ x, y }, areaWidth, sizes, { w, h }));
          },
        });
      }
      one.open(graph, { ...options, e: event, win });
      one.set("content", tooltipMarkup(area.getAttribute("ttl") ?? ""));
    });
  },

  close(): void {
    for (const one of open.reverse()) one.close();
    open = [];
  },

  _posMultiTp(positions: { l: number; t: number }[]): void {
    positions.forEach(({ l, t }, at) => {
      Object.assign(open[at]!.domNode!.style, { left: `${l}px`, top: `${t}px` });
    });
  },
};
