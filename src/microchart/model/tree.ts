/** The tree of a micro chart: a level for each row attribute but the last, a node for each row that can be seen. */
import type { TitleElement } from "../../models/gridData";
import type { RowModel } from "./rowModels";
import type { HeaderGroups, RowTitle } from "./titles";

export interface TreeNode {
  id?: string;
  n?: string;
  /** Its element. */
  es: TitleElement[];
  /** Its row, or that of its subtotals. Without subtotals it has no values: those of the first row below it aren't its own. */
  model?: RowModel;
  /** 0 for the outermost attribute, -1 for the root. */
  level: number;
  /** Its place among its siblings and theirs, from the root: "0_2_1". */
  treePath: string;
  parentNode?: TreeNode;
  childrenTreeNodeList: TreeNode[];
  /** Its children are on show. */
  needExpand: boolean;
  isLeaf: boolean;
  /** Position of its element in its title. */
  attrElemIdx: number;
  selected: boolean;
  /** Its place in the list of rows, while it has one. */
  rowIdx?: number;
}

/** An expanded node by the ids on the way to it. */
export type ExpandedEntry = { element?: string }[];

/** What is open when the tree is built. */
export interface Expansion {
  /** Nodes up to this level are open; -1 for those of the entries. */
  expandToLevel: number;
  expandedEntry?: ExpandedEntry[];
}

export const newRoot = (): TreeNode => ({
  es: [],
  level: -1,
  treePath: "",
  childrenTreeNodeList: [],
  needExpand: true,
  isLeaf: false,
  attrElemIdx: -1,
  selected: false,
});

/** The node that the last row so far has reached at a level. */
function lastAt(root: TreeNode, level: number): TreeNode {
  let node = root;
  while (node.level < level && node.childrenTreeNodeList.length) node = node.childrenTreeNodeList.at(-1)!;
  return node;
}

function append(parent: TreeNode, element: TitleElement | undefined, attrElemIdx: number, model?: RowModel): TreeNode {
  const siblings = parent.childrenTreeNodeList;
  const place = siblings.length;
  const node: TreeNode = {
    ...{ id: element?.id, n: element?.n, es: element ? [element] : [], model, attrElemIdx },
    level: parent.level + 1,
    treePath: parent.treePath ? `${parent.treePath}_${place}` : String(place),
    parentNode: parent,
    childrenTreeNodeList: [],
    needExpand: false,
    isLeaf: false,
    selected: false,
  };
  siblings.push(node);
  return node;
}

/** A row with its header rows. */
type Group = RowModel & { group: number; start: number; end: number };

/** Puts the rows under the root. The titles are those of the levels, from the outermost. */
export function buildTree(
  root: TreeNode,
  groups: { length: number; at(row: number): Group | undefined },
  headers: HeaderGroups,
  titles: readonly RowTitle[],
  expansion: Expansion,
): void {
  const levelOf = (position: number) => titles.findLastIndex(({ first }) => first <= position);
  let last = -1;
  for (let group = 0; group < groups.length; group++) {
    const model = groups.at(group)!;
    for (let row = model.start; row < model.end; row++) {
      const subtotals = headers.subtotalsFrom(row);
      // A total over the points belongs to no level.
      if (subtotals === -1) continue;
      addRow(model, subtotals === undefined ? undefined : levelOf(subtotals));
      last = model.group;
      break;
    }
  }
  openNodes(root, expansion);

  function addRow(model: Group, subtotalLevel?: number): void {
    const deepest = titles.length - 1;
    const difference = last < 0 ? 0 : levelOf(headers.firstDifference(model.group, last));
    for (let level = Math.min(subtotalLevel ?? deepest, difference); level <= deepest; level++) {
      const parent = lastAt(root, level - 1);
      if (subtotalLevel !== undefined && level > 0 && level >= subtotalLevel) {
        parent.model = model;
        return;
      }
      const { title, first } = titles[level]!;
      const index = headers.elementOf(model.group, first);
      append(parent, title.es?.[index], index, level === deepest ? model : undefined);
    }
  }
}

function openNodes(root: TreeNode, { expandToLevel, expandedEntry = [] }: Expansion): void {
  walkTree(root, (node) => {
    node.isLeaf = !node.childrenTreeNodeList.length;
    node.needExpand = !node.isLeaf && node.level <= expandToLevel;
  });
  if (expandToLevel >= 0) return;
  for (const entry of expandedEntry) {
    let node = root;
    for (const { element } of entry) {
      const next = node.childrenTreeNodeList.find(({ id }) => id === element);
      if (!next) break;
      node = next;
    }
    node.needExpand = !node.isLeaf;
  }
}

/** Visits the nodes below one, each before its children. Children of a node for which the answer is false are left out. */
export function walkTree(from: TreeNode, visit: (node: TreeNode) => boolean | void): void {
  for (const node of from.childrenTreeNodeList) if (visit(node) !== false) walkTree(node, visit);
}

/** The node itself or the one around it that stands at the level. */
export function ancestorAt(node: TreeNode, level: number): TreeNode {
  let at = node;
  while (at.level > level) at = at.parentNode!;
  return at;
}

/**
 * Follows marks down the tree: at each level the node that is marked there. A level without marks is passed by, on the
 * first way that leads to a mark. Such levels have no node in the answer.
 */
export function findMarked(
  root: TreeNode,
  markAt: (level: number) => ((node: TreeNode) => boolean) | undefined,
): (TreeNode | undefined)[] {
  const found: (TreeNode | undefined)[] = [];
  const visit = ({ childrenTreeNodeList: children }: TreeNode, level: number): boolean => {
    const isMarked = markAt(level);
    if (!isMarked) return children.some((child) => visit(child, level + 1));
    const marked = children.find(isMarked);
    if (!marked) return false;
    found[level] = marked;
    visit(marked, level + 1);
    return true;
  };
  visit(root, 0);
  return found;
}
