import { all } from "../../core/registry";
import { type DataNode, type DocumentData, EnumRWUnitType, type UnitNode, type UpdateIds } from "../document";
import type { DocUnits, LayoutCache } from "./DocUnits";
import { type NodeFilter, takeFiltered } from "./filters";
import { type AnyNode, childrenOf, typeOf } from "./tree";

const { PANELSTACK, SUBSECTION } = EnumRWUnitType;

const newMap = <T>(): Record<string, T> => Object.create(null);

/** Copies the tree of nodes; what a unit shows is shared, since it may be large. */
function copyTree(node: DataNode): DataNode {
  const copy = { ...node };
  const children = childrenOf(node);
  for (const name in copy) if (copy[name] === children) copy[name] = children?.map(copyTree);
  return copy;
}

/**
 * Gives the document's data what the answer holds beyond it. Answers the held node that `child` stands for, which is
 * most often the one at the same position: a document may have thousands of detail rows.
 */
function merge(held: DataNode | undefined, parent: DataNode, child: DataNode, position: number): DataNode | undefined {
  if (!held) return undefined;
  const children = childrenOf(held);
  if (!children) {
    Object.assign(held, copyTree(parent));
    return undefined;
  }
  const inPlace = children[position];
  if (inPlace?.k === child.k && inPlace.wid === child.wid) return inPlace;
  const known = children.filter(({ k }) => k === child.k);
  if (!known.length) children.push(copyTree(child));
  return known.find(({ wid }) => wid === child.wid) ?? known[0];
}

/** One answer on its way into the cache of the current layout. */
export class CacheUpdate {
  readonly ids: UpdateIds = { upd: newMap(), tgts: newMap(), secs: newMap(), def: newMap(), ifws: newMap() };
  private layoutKey = "";
  private cache: LayoutCache = {};

  constructor(
    private readonly model: DocUnits,
    private readonly targets: Record<string, unknown>,
    private readonly instance: unknown,
    private readonly filters: Record<string, NodeFilter>,
  ) {}

  run(tree?: DocumentData): UpdateIds {
    const layout = tree?.layouts?.find(({ loaded }) => loaded);
    if (layout) {
      this.layoutKey = this.model.currlaykey || layout.k;
      this.cache = this.model.getLayoutDataCache(this.layoutKey)!;
      this.walk(layout, this.model.getLayoutDataNode(layout.k), true, false);
    }
    return this.ids;
  }

  isTarget(key: string): boolean {
    return Object.hasOwn(this.targets, key);
  }

  /** Takes over the unit's data: all of it, or the members that the answer brings. */
  store(node: UnitNode): void {
    const held = this.cache[node.id];
    const filter = held && all[node.id] ? this.filters[held.k] : undefined;
    if (filter && takeFiltered(held!.data, node.data, filter)) node.data = held!.data;
    // The answer comes from what is chosen now.
    delete node.data.choice;
    this.model.storeNode(node, this.cache);
  }

  private walk(parent: AnyNode, held: DataNode | undefined, isParentRendered: boolean, isInTarget: boolean): void {
    const data = (parent.data ?? parent) as DataNode;
    const type = typeOf(parent.defn);
    const widget = all[parent.id];
    let isRendered = isParentRendered && (!parent.id || !!widget);
    const selected = type === PANELSTACK && parent.defn.od ? data.selKey : undefined;
    for (const [position, child] of this.model.getChildren(parent, true).entries()) {
      const { k, id } = child;
      const heldChild = merge(held, data, child.data, position);
      if (all[id]) isRendered = true;
      const isTarget = this.isTarget(k);
      if (isTarget) {
        this.updateInfoWindow(child, isInTarget);
        if (isRendered && selected && selected !== k) continue;
        if (isRendered && !isInTarget) {
          this.ids.tgts[id] = true;
          const sizedBy = parent.defn?.ck;
          if (widget && type === SUBSECTION && typeof sizedBy === "object" && Object.hasOwn(sizedBy, k)) {
            this.ids.secs[parent.id] = true;
          }
        }
      }
      const isMeant = isInTarget || isTarget;
      if (isMeant && (!selected || selected === k)) {
        this.store(child);
        this.ids.def[k] = true;
        if (isRendered) this.ids.upd[id] = true;
      }
      this.model.onUnitAnswered(child, isInTarget, this);
      this.walk(child, heldChild, isRendered, isMeant);
    }
  }

  private updateInfoWindow(node: UnitNode, isInTarget: boolean): void {
    const { model, instance, layoutKey } = this;
    if (!model.isInfoWindow(node.k, layoutKey)) return;
    if (instance != null && String(node.data.wid) !== String(instance)) return;
    this.store(node);
    const known = model.infoWinByKey?.[node.k];
    if (known && !isInTarget) this.ids.ifws[node.k] = instance == null ? known.id : node.id;
  }
}
