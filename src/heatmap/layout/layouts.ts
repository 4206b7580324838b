/**
 * Puts the entities of a tree into nested rectangles whose areas follow their sizes. The layouts work on the sizes of
 * the last aggregation; all lengths are in pixels of the zoomed map.
 */
import { PLAIN_DENSITY, plainPixel } from "../../core/density";
import { type HeatMapEntity, isUsable, totalSize } from "../data/HeatMapEntity";
import { pivotByMiddle } from "./pivotByMiddle";
import { halfGap, isEmpty, type Rect, trim } from "./rectangles";
import { squarify } from "./squarify";

export const Layout = { Squarified: 0, PivotByMiddle: 1, SliceAndDice: 2 } as const;

/** By the number of levels, from one: the gaps between siblings from the top level down. Deeper levels have the last. */
const GAPS = [[1], [3, 1], [6, 3, 1], [8, 4, 2, 1]];

/** The gap between siblings for each level. */
export function levelGaps(levels: number, dotsPerInch: number): number[] {
  const gaps = GAPS[Math.min(levels, GAPS.length) - 1] ?? [];
  return Array.from({ length: levels }, (_, level) => {
    const gap = gaps[Math.min(level, gaps.length - 1)]!;
    const plain = dotsPerInch > PLAIN_DENSITY ? Math.trunc((gap * 149) / 160) || 1 : gap;
    return Math.round(plain * plainPixel());
  });
}

function clear(entities: HeatMapEntity[]): void {
  for (const entity of entities) {
    entity.size = undefined;
    if (entity.entityChildren) clear(entity.entityChildren);
  }
}

/** Gives every entity below the root that takes room its `size`; the others have none. An unknown layout places nothing. */
export function layOutTree(root: HeatMapEntity, layout: number, map: Rect, gaps: number[]): void {
  const { entityChildren = [] } = root;
  clear(entityChildren);
  if (layout === Layout.Squarified) squarify(root, { ...map }, map, gaps);
  else if (layout === Layout.PivotByMiddle) pivotByMiddle(entityChildren, map, gaps);
  else if (layout === Layout.SliceAndDice) sliceAndDice(entityChildren, map, gaps);
}

/** Siblings in the order of the tree, as slices one after the other along the longer side of their parent. */
function sliceAndDice(entities: HeatMapEntity[], within: Rect, gaps: number[]): void {
  const total = totalSize(entities);
  const isAcross = within.w >= within.h;
  const start = isAcross ? within.x : within.y;
  const length = isAcross ? within.w : within.h;
  let at = start;
  entities.forEach((entity, index) => {
    if (!isUsable(entity)) return;
    const gap = gaps[entity.level]!;
    let own = Math.ceil((entity.sizeValue / total) * length);
    if (entity.sizeValue < total) own = trim(own, index === 0 || index === entities.length - 1 ? halfGap(gap) : gap);
    const next = at + own + gap;
    if (next >= start + length) own = start + length - at;
    const size = isAcross ? { x: at, y: within.y, w: own, h: within.h } : { x: within.x, y: at, w: within.w, h: own };
    at = next;
    if (isEmpty(size)) return;
    entity.size = size;
    if (entity.entityChildren) sliceAndDice(entity.entityChildren, size, gaps);
  });
}
