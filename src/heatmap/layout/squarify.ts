import { type HeatMapEntity, totalSize } from "../data/HeatMapEntity";
import { halfGap, isEmpty, type Rect, trim } from "./rectangles";

/**
 * The children that have a size, largest first; deleted ones keep their place among them. The numbers are sorted without
 * a comparison function, which takes a third of the time: their lowest bits, far below a pixel, say whose they are.
 */
function sortChildren({ entityChildren = [] }: HeatMapEntity): HeatMapEntity[] {
  const sizes = new Float64Array(entityChildren.length);
  const halves = new Uint32Array(sizes.buffer);
  const mask = 2 ** (32 - Math.clz32(sizes.length)) - 1;
  let count = 0;
  entityChildren.forEach(({ sizeValue }, at) => {
    if (!(sizeValue > 0)) return;
    sizes[count] = sizeValue;
    // Of equal ones, the first in the tree comes first.
    halves[2 * count] = (halves[2 * count]! & ~mask) | (mask - at);
    count++;
  });
  sizes.subarray(0, count).sort();
  return Array.from({ length: count }, (_, at) => entityChildren[mask - (halves[2 * (count - 1 - at)]! & mask)]!);
}

/** How far a rectangle of the row is from a square at worst; -1 when that can't be told. */
function worstAspectRatio(sum: number, largest: number, smallest: number, side: number, area: number, whole: number) {
  if (!(area > 0 && whole > 0)) return -1;
  const shorter = Math.min(side, (area * sum) / whole / side);
  const square = shorter * shorter;
  return Math.max(aspectRatio((area * largest) / whole / square), aspectRatio((area * smallest) / whole / square));
}

const aspectRatio = (ratio: number) => (ratio > 1 ? ratio : 1 / ratio);

/**
 * Packs the children of an entity into rows, largest first, each along the shorter side of what is still free. A row
 * takes children in as long as that brings the worst of its rectangles nearer to a square.
 *
 * `bounds` is the rectangle of the parent, `free` the same before it was cut to the end of its row. `free` shrinks.
 */
export function squarify(parent: HeatMapEntity, free: Rect, bounds: Rect, gaps: number[]): void {
  const children = sortChildren(parent);
  const total = totalSize(children);
  let side = Math.min(bounds.w, bounds.h);
  let start = 0;
  let ratio = -1;
  let sum = 0;
  let largest = Number.NaN;
  let smallest = Number.NaN;
  for (let at = 0; at < children.length; at++) {
    const { deleted, sizeValue } = children[at]!;
    if (!deleted) {
      // In order of size, so no other comparison is needed.
      if (Number.isNaN(largest)) largest = sizeValue;
      smallest = sizeValue;
      sum += sizeValue;
    }
    const next = worstAspectRatio(sum, largest, smallest, side, free.w * free.h, total);
    if (ratio === -1 || ratio >= next) {
      ratio = next;
      continue;
    }
    layoutSquarifiedRow(children, start, at, total, free, bounds, gaps);
    side = Math.min(free.w, free.h);
    // The child begins the next row.
    start = at;
    sum = deleted ? 0 : sizeValue;
    largest = smallest = deleted ? Number.NaN : sizeValue;
    ratio = worstAspectRatio(sum, largest, smallest, side, free.w * free.h, total);
  }
  layoutSquarifiedRow(children, start, children.length, total, free, bounds, gaps);
}

/** Cuts the row's share off the free rectangle and fills it with the children from `start` to below `end`. */
function layoutSquarifiedRow(
  children: HeatMapEntity[],
  start: number,
  end: number,
  total: number,
  free: Rect,
  bounds: Rect,
  gaps: number[],
): void {
  if (start === end) return;
  let sum = 0;
  for (let at = start; at < end; at++) if (!children[at]!.deleted) sum += children[at]!.sizeValue;
  const gap = gaps[children[start]!.level]!;
  const area = total && bounds.w * bounds.h * (sum / total);
  // The strip goes along the shorter side: at the left of a wide rectangle, at the top of a tall one.
  const isTop = free.w <= free.h;
  const left = isTop ? free.y : free.x;
  const width = isTop ? free.h : free.w;
  const top = isTop ? free.x : free.y;
  const height = isTop ? free.w : free.h;
  const boundsEnd = isTop ? bounds.y + bounds.h : bounds.x + bounds.w;
  const boundsTop = isTop ? bounds.x : bounds.y;
  const boundsHeight = isTop ? bounds.w : bounds.h;
  const isInside = boundsTop < top || boundsTop + boundsHeight > top + height;
  const effective = height + (gap >= 2 && isInside ? gap >> 1 : 0);
  let strip = effective && Math.min(width, Math.ceil(area / effective));
  const isFollowed = () => sum > 0 && sum < total && left + strip < boundsEnd;
  if (isFollowed()) strip -= halfGap(gap);
  placeRowEntities(children, start, end, sum, left, top, strip, height, isTop, gaps);
  const taken = strip + (isFollowed() ? gap : 0);
  const rest = Math.max(width - taken, 0);
  if (isTop) {
    free.y = left + taken;
    free.h = rest;
  } else {
    free.x = left + taken;
    free.w = rest;
  }
}

/** Puts the row's children one after the other along the longer side of its strip. */
function placeRowEntities(
  children: HeatMapEntity[],
  start: number,
  end: number,
  sum: number,
  left: number,
  top: number,
  strip: number,
  height: number,
  isTurned: boolean,
  gaps: number[],
): void {
  const isDown = strip < height;
  const length = isDown ? height : strip;
  const thickness = isDown ? strip : height;
  const across = isDown ? left : top;
  const isVertical = isDown !== isTurned;
  const gap = gaps[children[start]!.level]!;
  let position = isDown ? top : left;
  const stop = position + length;
  let last = end - 1;
  while (last > start && children[last]!.deleted) last--;
  const makeRect = (own: number): Rect =>
    isVertical ? { x: across, y: position, w: thickness, h: own } : { x: position, y: across, w: own, h: thickness };

  for (let at = start; at < end; at++) {
    const child = children[at]!;
    const { sizeValue, entityChildren } = child;
    if (child.deleted) continue;
    const isFirst = at === start;
    const isLast = at === last;
    const isAlone = sizeValue >= sum;
    let own = Math.ceil((length * sizeValue) / sum);
    if (entityChildren) {
      if (isAlone) own = length;
      else if (isFirst) own -= halfGap(gap);
      else if (isLast) own = stop - position;
      else own -= gap;
      const size = makeRect(Math.min(own, stop - position));
      if (!isEmpty(size)) {
        child.size = size;
        squarify(child, makeRect(own), size, gaps);
      }
      position += own + gap;
    } else {
      if (!isAlone) own = trim(own, isFirst || isLast ? halfGap(gap) : gap);
      const next = position + own + gap;
      const size = makeRect(next >= stop ? stop - position : own);
      if (!isEmpty(size)) child.size = size;
      position = next;
    }
  }
}
