/** The rows of a micro chart's list, and the elements that they lend each other while the list scrolls. */
import type { RowModel } from "./rowModels";
import { type TreeNode, walkTree } from "./tree";

/** The elements that show a row. They pass from rows that are out of sight to those that come into it. */
export interface RowRef {
  leftRow?: HTMLTableRowElement;
  rightRow?: HTMLTableRowElement;
}

export class MicroRow {
  /** While the row is rendered. */
  rowRef?: RowRef = undefined;

  constructor(
    readonly model: RowModel | undefined,
    readonly rowIdx: number,
    readonly treeNode?: TreeNode,
  ) {}
}

/** The nodes that can be seen, or with `isWhole` the first ones of the whole tree. */
export function flattenVisibleTree(root: TreeNode, isWhole = false, limit = Infinity): MicroRow[] {
  const rows: MicroRow[] = [];
  walkTree(root, (node) => {
    if (rows.length >= limit) return false;
    if (!isWhole) node.rowIdx = rows.length;
    rows.push(new MicroRow(node.model, rows.length, node));
    return isWhole || node.needExpand;
  });
  return rows;
}
