/** Reads the records of a document's definition and data. */
import {
  CHILD_LISTS,
  type DataNode,
  type DocumentData,
  EnumRWUnitType,
  type LayoutData,
  type LayoutDefinition,
  type UnitDefinition,
  type UnitNode,
} from "../document";

/** A unit node, or a data node that has none yet. */
export type AnyNode = UnitNode | DataNode;

/** The unit type of a definition, -1 without one. */
export const typeOf = (defn?: UnitDefinition | LayoutDefinition): number =>
  defn ? Number.parseInt(String(defn.t), 10) || EnumRWUnitType.LAYOUT : -1;

/** The child list of a data node. */
export function childrenOf(node?: DocumentData | DataNode): DataNode[] | undefined {
  const name = CHILD_LISTS.find((one) => node?.[one]);
  return name && node![name];
}

/** The node whose child has that key, anywhere below this one. */
export function findParent(node: DocumentData | DataNode | undefined, key: string): DataNode | undefined {
  const children = childrenOf(node) ?? [];
  if (children.some(({ k }) => k === key)) return node as DataNode;
  for (const child of children) {
    const found = findParent(child, key);
    if (found) return found;
  }
  return undefined;
}

/** Lets a unit's data answer for the node around it (`parent`). That is looked up when asked, and no copy or request has it. */
export function tellParent<N extends DataNode>(data: N, layout: () => DataNode | undefined): N {
  return Object.defineProperty(data, "parent", {
    configurable: true,
    get() {
      const parent = findParent(layout(), data.k);
      return parent && tellParent(parent, layout);
    },
  });
}

/** The keys from the unit with that key up to this node; none when it doesn't stand below. */
export function pathFrom(key: string, node?: DataNode): string[] {
  if (!node || node.k === key) return node ? [key] : [];
  for (const child of childrenOf(node) ?? []) {
    const path = pathFrom(key, child);
    if (path.length) return [...path, node.k];
  }
  return [];
}

/** The keys of all that stands below a node. */
export const keysBelow = (node?: DocumentData | DataNode): string[] =>
  (childrenOf(node) ?? []).flatMap((child) => [child.k, ...keysBelow(child)]);

/** Id of a unit that the layout is grouped by → the element on show. */
export function groupsOf(layout?: LayoutData): Record<string, string> {
  const groups: Record<string, string> = {};
  for (const { unit } of layout?.gbys?.groupbys ?? []) {
    const element = unit?.elms?.[unit.idx ?? -1]?.v;
    if (unit?.target && element !== undefined) groups[unit.target.did] = element;
  }
  return groups;
}

/** A member that the map holds itself: keys come from outside. */
export const own = <T>(map: Record<string, T> | undefined, key: string): T | undefined =>
  map && Object.hasOwn(map, key) ? map[key] : undefined;

/** The node key within a key context. */
export const nodeKeyOf = (keyContext: unknown): string | undefined => String(keyContext ?? "").split("\u001E")[1];
