/** What taps on the rows of a tree select: a node in each level that drives a selector. */
import { ALL_ELEMENTS, allowsAll } from "../../models/targets";
import type { SelectedElement } from "../../models/xtab/cell";
import type { SelectedNode, SelectedNodes } from "../_HasMicroRows";
import type { RowTitle } from "../model/titles";
import { ancestorAt, type TreeNode } from "../model/tree";

export interface TreeSelection {
  nodes: SelectedNodes;
  entries: SelectedElement[];
}

const entryOf = ({ title }: RowTitle, { id, n }: SelectedNode, eid = id): SelectedElement => ({
  sc: title.sc!,
  es: n,
  eid,
});

const withoutEnd = (nodes: SelectedNodes): SelectedNodes => nodes.slice(0, nodes.findLastIndex((node) => node) + 1);

/**
 * Selects the node with those around it. What was selected in the levels below goes on as far as the node has the same
 * elements; from there on the first ones are selected. What an information window has left there is taken back, or goes on
 * the same way where it can't be.
 */
export function selectNode(
  node: TreeNode,
  titles: readonly RowTitle[],
  last: SelectedNodes,
  closed: SelectedNodes,
): TreeSelection {
  const isSelectable = (level: number) => !!titles[level]!.ctlMatrix;
  const before = titles.map(({ title }, level) => last[level] ?? (allowsAll(title.sc) ? undefined : closed[level]));
  const nodes: SelectedNodes = [];
  for (let level = 0; level <= node.level; level++) {
    nodes[level] = isSelectable(level) ? ancestorAt(node, level) : undefined;
  }
  let at = node;
  let goesOn = true;
  const end = withoutEnd(before).length;
  for (let level = node.level + 1; level < end && at.childrenTreeNodeList.length; level++) {
    const selected = isSelectable(level) ? before[level] : undefined;
    const children = at.childrenTreeNodeList;
    const same: TreeNode | undefined = goesOn && selected ? children.find(({ id }) => id === selected.id) : undefined;
    goesOn = !!same;
    at = same ?? children[0]!;
    nodes[level] = selected && at;
  }
  const entries = titles.flatMap((title, level) => {
    const [selected, left] = [nodes[level], closed[level]];
    if (selected) return entryOf(title, selected);
    return left && allowsAll(title.title.sc) ? entryOf(title, left, ALL_ELEMENTS) : [];
  });
  return { nodes: withoutEnd(nodes), entries };
}

/**
 * Takes the selection back, from a level downwards as far as the selectors allow. Nothing when they don't allow it at
 * all.
 */
export function clearNodes(
  from: number,
  titles: readonly RowTitle[],
  current: SelectedNodes,
  last: SelectedNodes,
): TreeSelection | undefined {
  const nodes = [...current];
  const entries: SelectedElement[] = [];
  let stop = last.length;
  for (let level = from; level < last.length; level++) {
    const node = nodes[level];
    if (!node) continue;
    const title = titles[level]!;
    if (!allowsAll(title.title.sc)) {
      stop = level;
      break;
    }
    entries.push(entryOf(title, node, ALL_ELEMENTS));
    nodes[level] = undefined;
  }
  if (stop === from) return undefined;
  // What has to stay selected is told again.
  const rest = withoutEnd(nodes);
  for (let level = stop; level < rest.length; level++) {
    if (rest[level]) entries.push(entryOf(titles[level]!, rest[level]!));
  }
  return { nodes: rest, entries };
}

/** Marks the selected nodes, or takes the marks away. A level without a node holds for all nodes around. */
export function markNodes(from: TreeNode, selected: SelectedNodes, isMarked: boolean, level = 0): void {
  if (level >= selected.length) return;
  const wanted = selected[level];
  if (!wanted) {
    for (const child of from.childrenTreeNodeList) markNodes(child, selected, isMarked, level + 1);
    return;
  }
  const found = from.childrenTreeNodeList.find(({ id }) => id === wanted.id);
  if (!found) return;
  found.selected = isMarked;
  markNodes(found, selected, isMarked, level + 1);
}
