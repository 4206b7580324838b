/**
 * Which rows of a tree stay below the header. The place of a docked row belongs to the node of its level that is open
 * around the row scrolling behind it. The next row that is no part of the last docked one pushes it out.
 */
import type { MicroRow } from "./rows";
import { ancestorAt } from "./tree";

export interface Docked {
  /** Places in the list of rows, the outermost first. */
  rows: number[];
  /** The last of them is on its way out, as far as the rows have moved. */
  isLastReplaced: boolean;
}

/** `first` is the row that comes first in sight, and `isCut` tells that a part of it has left it. */
export function findDocked(list: readonly MicroRow[], first: number, isCut: boolean): Docked {
  const rows: number[] = [];
  const nodeAt = (place: number) => list[first + place]?.treeNode;
  for (let node = nodeAt(0); node && node.level >= rows.length; node = nodeAt(rows.length)) {
    const around = ancestorAt(node, rows.length);
    if (!around.needExpand) break;
    rows.push(around.rowIdx!);
  }
  const next = nodeAt(rows.length);
  return { rows, isLastReplaced: isCut && !!next && next.level < rows.length };
}
