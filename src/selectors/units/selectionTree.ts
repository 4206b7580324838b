/** What is selected in a unit, as the server takes it for other units to filter by. */
import type { SelectedElement, SelectionMap } from "../../vis/selections";

/** How the entries of a group are joined. */
const JOIN = { AND: 19, OR: 20 } as const;

/** The elements of one attribute, or of a consolidation. */
export interface TreeEntry {
  id: string;
  elems: string[];
  /** Object type and subtype. */
  t?: number;
  st?: number;
  attId?: string;
}
export interface TreeGroup {
  ft: number;
  d: TreeEntry[];
}
export type SelectionTree = TreeGroup[] & {
  /** Anything is selected that units can be filtered by; nothing is selected at all. */
  hasElements?: boolean;
  clearSelections?: boolean;
};

/** Attribute id → elements. */
type Units = Map<string, readonly SelectedElement[]>;

/** Elements are selected one by one: the last one and its attribute come first. */
function mergeElements(selections: SelectionMap): Units {
  let merged: Units = new Map();
  for (const selection of Object.values(selections)) {
    const [[id, [element]] = ["", []]] = Object.entries(selection);
    if (!element) continue;
    const others = (merged.get(id) ?? []).filter((one) => one.id !== element.id);
    merged = new Map([[id, [element, ...others]], ...[...merged].filter(([key]) => key !== id)]);
  }
  return merged;
}

/** One group for each selected point, or one for all selected elements. `describe` answers nothing for what can't filter. */
export function buildSelectionTree(
  selections: SelectionMap,
  arePoints: boolean,
  describe: (id: string) => Omit<TreeEntry, "id" | "elems"> | undefined,
): SelectionTree {
  const groups: Units[] = arePoints
    ? Object.values(selections).map((selection) => new Map(Object.entries(selection)))
    : [mergeElements(selections)].filter(({ size }) => size);
  const tree: SelectionTree = groups
    .map((units) => ({
      ft: arePoints ? JOIN.AND : JOIN.OR,
      d: [...units].flatMap(([id, elements]): TreeEntry[] => {
        const unit = describe(id);
        return unit ? [{ id, elems: elements.map((element) => element.id), ...unit }] : [];
      }),
    }))
    .filter(({ d }) => d.length);
  return Object.assign(tree, { hasElements: tree.length > 0, clearSelections: !groups.length });
}
