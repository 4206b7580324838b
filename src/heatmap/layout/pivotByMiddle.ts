import { type HeatMapEntity, isUsable } from "../data/HeatMapEntity";
import { halfGap, isEmpty, type Rect, trim } from "./rectangles";

/** Siblings that take room, and for each the sum of the sizes up to its own. */
interface Siblings {
  list: HeatMapEntity[];
  totals: Float64Array;
  gap: number;
}

/**
 * Siblings in the order of the tree. The one in the middle is the pivot: those before it go to its left, some of those
 * after it below it, the rest to its right; each of these parts is laid out in the same way.
 */
export function pivotByMiddle(entities: HeatMapEntity[], within: Rect, gaps: number[]): void {
  const list = entities.filter(isUsable);
  if (!list.length) return;
  const totals = new Float64Array(list.length);
  let total = 0;
  list.forEach(({ sizeValue }, at) => {
    totals[at] = total += sizeValue;
  });
  layOutPart({ list, totals, gap: gaps[list[0]!.level]! }, 0, list.length - 1, within, gaps);
}

const turn = ({ x, y, w, h }: Rect): Rect => ({ x: y, y: x, w: h, h: w });

/** A length less half a gap, where another part follows. */
const shorten = (length: number, whole: number, gap: number) => (length < whole ? trim(length, halfGap(gap)) : length);

/** Places the siblings from `first` to `last`. */
function layOutPart(siblings: Siblings, first: number, last: number, within: Rect, gaps: number[]): void {
  if (isEmpty(within)) return;
  const { list, totals, gap } = siblings;
  const sizeOf = (from: number, to: number) => totals[to]! - (from ? totals[from - 1]! : 0);
  // The work is done in a rectangle wider than tall, and each result turned back.
  const isTurned = within.w <= within.h;
  const { x, y, w, h } = isTurned ? turn(within) : within;
  const place = (at: number, rect: Rect) => {
    const size = isTurned ? turn(rect) : rect;
    if (isEmpty(size)) return;
    const entity = list[at]!;
    entity.size = size;
    if (entity.entityChildren) pivotByMiddle(entity.entityChildren, size, gaps);
  };
  const part = (from: number, to: number, rect: Rect) => {
    if (from <= to) layOutPart(siblings, from, to, isTurned ? turn(rect) : rect, gaps);
  };
  if (first === last) {
    place(first, { x, y, w, h });
    return;
  }

  const pivot = last - first > 1 ? first + ((last - first) >> 1) : last;
  const left = sizeOf(first, pivot - 1);
  const right = sizeOf(pivot, last);
  const leftWidth = shorten(Math.ceil(w * (left / (left + right))), within.w, gap);
  const rest = { x: x + leftWidth + gap, y, w: w - leftWidth - gap, h };
  part(first, pivot - 1, { x, y, w: leftWidth, h });
  if (pivot === last) {
    place(last, rest);
    return;
  }

  // From the totals as well: alone in its column, it must have all of the height.
  const pivotSize = sizeOf(pivot, pivot);
  const end = findColumnEnd(siblings, pivot, last, rest.w / rest.h);
  const column = sizeOf(pivot, end);
  const columnWidth = shorten(Math.ceil(rest.w * (column / right)), rest.w, gap);
  const pivotHeight = shorten(Math.ceil(rest.h * (pivotSize / column)), rest.h, gap);
  place(pivot, { x: rest.x, y, w: columnWidth, h: pivotHeight });
  part(pivot + 1, end, { x: rest.x, y: y + pivotHeight + gap, w: columnWidth, h: h - pivotHeight - gap });
  part(end + 1, last, { x: rest.x + columnWidth + gap, y, w: rest.w - columnWidth - gap, h });
}

/**
 * The last sibling below the pivot: the one that leaves the pivot nearest to a square. `aspect` is width by height of the
 * room for the pivot and what follows. A column never ends one before the last, which would stand alone at its right.
 */
function findColumnEnd({ list, totals }: Siblings, pivot: number, last: number, aspect: number): number {
  const before = pivot && totals[pivot - 1]!;
  const all = totals[last]! - before;
  const pivotSize = list[pivot]!.sizeValue;
  let tested = -1;
  let previous = 0;
  for (let at = pivot; at <= last; at++) {
    if (at === last - 1) continue;
    const column = totals[at]! - before;
    const ratio = (column / all / (pivotSize / column)) * aspect;
    if (ratio >= 1) return tested >= 0 && previous * ratio > 1 ? tested : at;
    tested = at;
    previous = ratio;
  }
  return last;
}
