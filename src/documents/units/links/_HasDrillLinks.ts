/** Gives a unit the links to other reports and documents that its definition and its data list. */
import { type Class, defineMixin } from "../../../core/classes";
import type { Widget } from "../../../widgets/Widget";

export interface LinkItem {
  /** Its place among the others, and what it is known by. */
  index?: number | string;
  url?: string;
  /** Display name. */
  n?: string;
  target?: string;
}

export interface LinkList {
  items?: LinkItem[];
  /** Holds for all items. */
  target?: string;
}

/** The definition's item comes before one of the data with the same index. */
function merge(defined: LinkList | undefined, given: LinkList | undefined): LinkItem[] {
  const items = new Map<number, LinkItem>();
  for (const item of [...(defined?.items ?? []), ...(given?.items ?? [])]) {
    const index = Number(item.index ?? 0);
    if (!items.has(index)) items.set(index, defined?.target ? { ...item, target: defined.target } : item);
  }
  return [...items].sort(([a], [b]) => a - b).map(([, item]) => item);
}

export const _HasDrillLinks = defineMixin(
  "zorvquib._HasDrillLinks",
  <S extends Class<Widget & { update?(node?: any): any }>>(Super: S) =>
    class extends Super {
      /** In the order of their indexes. */
      drillLinkItems?: LinkItem[];

      override update(node?: any): any {
        const result = super.update?.(node);
        this.drillLinkItems = merge(node?.defn?.dl, node?.data?.dl);
        return result;
      }
    },
);
