import type { HeatMapEntity } from "./HeatMapEntity";
import { isEmpty, type Rect } from "./rectangles";
import { halfGap, isUsable, totalSize, trim } from "./siblings";

/** Siblings in the order of the tree, as slices one after the other along the longer side of their parent. */
export function sliceAndDice(entities: HeatMapEntity[], within: Rect, gaps: number[]): void {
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
