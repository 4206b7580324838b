import type { Props } from "../../core/classes";
import { hash } from "../../core/util/hash";
import { page } from "../../host/page";
import {
  type AnswerFilters,
  type DataNode,
  type DocumentAnswer,
  type DocumentData,
  EnumRWUnitType,
  type LayoutData,
  type UnitDefinition,
  type UnitNode,
  type UpdateIds,
  type XtabStyles,
} from "../document";
import { DataInterface } from "../grid/DataInterface";
import type { GridData } from "../gridData";
import { CacheUpdate } from "./CacheUpdate";
import { Choices } from "./Choices";
import { DocDefinitions } from "./DocDefinitions";
import { setDirty } from "./dirtyUnits";
import { parseResponseFilters } from "./filters";
import { beginGridChoices } from "./gridChoices";
import { type AnyNode, childrenOf, pathFrom, tellParent, typeOf } from "./tree";

const { DETAILS, PAGEHEADER, PAGEFOOTER, PANELSTACK, TEXTFIELD, VISUALIZATION, GRID, GRIDGRAPH } = EnumRWUnitType;

/** The unit nodes of one layout by widget id. */
export type LayoutCache = Record<string, UnitNode>;
type Children = { nodes: UnitNode[]; total: number };
type Pick = (children: DataNode[]) => DataNode[];

const everything: Pick = (children) => children;
const isEmpty = (map: object): boolean => {
  for (const _ in map) return false;
  return true;
};

const isFixed = ({ defn }: UnitNode) =>
  (typeOf(defn) === PAGEHEADER || typeOf(defn) === PAGEFOOTER) && Number(defn!.dk) === -1;
/** The share of the screen's height that may stay in place. */
const MOST_FIXED = 2 / 3;
/** The node of a layout → whether what stays in place leaves enough of the page. */
const leavingRoom = new WeakMap<AnyNode, boolean>();

/** The grid and the graph of a grid-graph stand in its place. */
function takePlace(part: DataNode, { k, wid }: DataNode): void {
  part.k = k;
  if (wid !== undefined) part.wid = wid;
}

/** Puts the answer's layout of that key in the place of the held one, or where it stands in the answer. Answers the former. */
function replaceIn<L extends { k: string }>(held: L[], key: string, given?: L[]): L | undefined {
  const from = given?.findIndex(({ k }) => k === key) ?? -1;
  if (from < 0) return undefined;
  const at = held.findLastIndex(({ k }) => k === key);
  return held.splice(at < 0 ? from : at, at < 0 ? 0 : 1, given![from]!)[0];
}

/**
 * The part of the document model that makes unit nodes of the document's data. Each layout keeps its own in a cache,
 * where the server's answers replace them, so that a layout can be shown again without asking the server.
 */
export abstract class DocUnits extends DocDefinitions {
  data?: DocumentData;
  /** State and message id of the document on the server. */
  bs?: string;
  mid?: string;
  /** Layout key → cache. */
  dataCache?: Record<string, LayoutCache>;
  /** Free for the elements that selectors search in. */
  searchElemsCache?: Record<string, any>;
  /** The panel stacks shown as information windows: by unit key, and by name. */
  infoWinByKey?: Record<string, UnitNode>;
  infoWindows?: Record<string, UnitNode>;
  /** Layout key → ids of the widgets that wait for an automatic width. */
  aws?: Record<string, string[]>;
  /** What people have chosen, as far as the server has answered. */
  declare choices: Choices;

  override init(props?: Props): void {
    this.choices = new Choices();
    super.init(props);
  }

  // Layouts

  getLayoutDataNode(key: string): LayoutData | undefined {
    return this.data?.layouts?.find(({ k }) => String(k) === String(key));
  }

  getSelectedXtabStyles(key: string = this.currlaykey): XtabStyles {
    return this.getLayoutDataNode(key)?.xtabStyles ?? {};
  }

  /** Takes over a layout's definition and data; one that the document doesn't hold only with `inserts`. */
  replaceLayout(key: string, answer: DocumentAnswer, inserts?: boolean): void {
    const cache = this.dataCache?.[key];
    if (cache) hash.clear(cache);
    this.bs = answer.bs;
    const { data, defn } = answer;
    const held: { k: string }[] = this.data?.layouts ?? this.defn?.layouts ?? [];
    const isTaken = inserts || held.some(({ k }) => k === key);
    if (data) {
      this.data ??= {};
      this.data.elems = data.elems;
      if (isTaken) replaceIn((this.data.layouts ??= []), key, data.layouts);
    }
    if (!defn || !isTaken) return;
    this.defn ??= {};
    const former = replaceIn((this.defn.layouts ??= []), key, defn.layouts);
    // Nobody else ends its definitions, and a document may refresh itself every few seconds.
    if (former && !defn.layouts?.includes(former)) this.clearDisposables(key);
    this.ondefnChange();
  }

  /** Replaces the layout that the answer is about and has it built anew. */
  loadLayout(answer: DocumentAnswer, unloadCache?: unknown, restoreIW?: unknown): void {
    this.replaceLayout(answer.currlaykey!, answer);
    this.raiseEvent({ name: "rebuildLayout", unloadCache: !!unloadCache, restoreIW: !!restoreIW });
  }

  /** The cache of a layout, by widget id; none without a key. */
  getLayoutDataCache(key?: string): LayoutCache | undefined {
    if (!key) return undefined;
    this.dataCache ??= Object.create(null) as Record<string, LayoutCache>;
    return (this.dataCache[key] ??= Object.create(null) as LayoutCache);
  }

  getSearchElemsCache(): Record<string, any> {
    return (this.searchElemsCache ??= Object.create(null) as Record<string, any>);
  }

  // Units

  extractChildren(node?: DataNode): DataNode[] | undefined {
    return childrenOf(node);
  }

  /** The unit nodes below a node, or the layouts. `skipsCache` reads the data as it is in the node. */
  getChildren(
    node: AnyNode | null | undefined,
    skipsCache: boolean | undefined,
    start: number | undefined,
    count: number | undefined,
    withTotal: true,
  ): Children;
  getChildren(
    node?: AnyNode | null,
    skipsCache?: boolean,
    start?: number,
    count?: number,
    withTotal?: false,
  ): UnitNode[];
  getChildren(node?: AnyNode | null, skipsCache = false, start = 0, count = 0, withTotal = false) {
    const pick: Pick = (children) => children.slice(start, count ? start + count : undefined);
    const found = this.findChildren(node, start || count ? pick : everything, skipsCache);
    return withTotal ? found : found.nodes;
  }

  /** The unit nodes with these keys below a node, in the order of the keys. */
  getChildrenByKey(node: AnyNode | null | undefined, skipsCache: boolean, keys: string[], withTotal: true): Children;
  getChildrenByKey(
    node: AnyNode | null | undefined,
    skipsCache: boolean,
    keys: string[],
    withTotal?: false,
  ): UnitNode[];
  getChildrenByKey(node: AnyNode | null | undefined, skipsCache: boolean, keys: string[], withTotal = false) {
    const pick: Pick = (children) => keys.flatMap((key) => children.find(({ k }) => k === key) ?? []);
    const found = this.findChildren(node, pick, skipsCache);
    return withTotal ? found : found.nodes;
  }

  /**
   * A unit of the current layout, whether or not anybody has seen it. Several may have that key, as the parts of a grid-graph do and
   * whatever stands in a part or a window that repeats: `id` names one of them.
   */
  findUnitNode(key: string, id?: string): UnitNode | undefined {
    const [layoutKey, ...path] = pathFrom(key, this.getLayoutDataNode(this.currlaykey)).reverse();
    let node = path.length ? this.getChildren().find(({ k }) => k === layoutKey) : undefined;
    if (node && id) {
      const cache = this.getLayoutDataCache(layoutKey)!;
      // The cache has a node's children only once they were asked for.
      for (const next of [layoutKey, ...path]) {
        for (const around of Object.values(cache)) if (around.k === next) this.getChildren(around);
      }
      return cache[id];
    }
    for (const next of path) {
      if (!node) break;
      node = this.getChildren(node).find(({ k }) => k === next) ?? this.infoWinByKey?.[next];
    }
    return node;
  }

  getFixedHeaders(node?: AnyNode, skipsCache?: boolean): UnitNode[] {
    return this.findFixed(node, skipsCache).filter(({ defn }) => typeOf(defn) === PAGEHEADER);
  }

  getFixedFooters(node?: AnyNode, skipsCache?: boolean): UnitNode[] {
    return this.findFixed(node, skipsCache).filter(({ defn }) => typeOf(defn) === PAGEFOOTER);
  }

  getNonFixedSections(node?: AnyNode, skipsCache?: boolean): UnitNode[] {
    const fixed = this.findFixed(node, skipsCache).map(({ id }) => id);
    return this.getChildren(node, skipsCache).filter(({ id }) => !fixed.includes(id));
  }

  /** Pixels of what stays in place around a layout. */
  getFixedHeight(node?: AnyNode): number {
    return this.measure(this.findFixed(node));
  }

  /** Page headers and footers that stay in place while the page scrolls; there are some on phones only. */
  private findFixed(node?: AnyNode, skipsCache?: boolean): UnitNode[] {
    const fixed = page.zorvApp?.isMobile ? this.getChildren(node, skipsCache).filter(isFixed) : [];
    return fixed.length && this.leaveRoom(fixed, node!) ? fixed : [];
  }

  /** Whether enough of the page is left to scroll. What has been built of a layout's node holds, also when the phone is turned. */
  private leaveRoom(fixed: UnitNode[], layout: AnyNode): boolean {
    const isTooHigh = () => this.measure(fixed) > MOST_FIXED * page.zorvApp.getScreenDimensions?.().h;
    if (!leavingRoom.has(layout)) leavingRoom.set(layout, !isTooHigh());
    return leavingRoom.get(layout)!;
  }

  private measure(sections: UnitNode[]): number {
    const parts = sections.flatMap(({ defn, data }) =>
      (childrenOf(data) ?? []).map(({ k }) => this.getLayoutUnitDefn(k, defn!._lkz)?.fmts?.["height"]),
    );
    return parts.reduce((sum, height) => sum + (Number.parseFloat(height) || 0), 0);
  }

  addAutoWidthID(id: string): void {
    this.aws ??= {};
    (this.aws[this.currlaykey] ??= []).push(id);
  }

  /** The ids that wait in the current layout; they are handed out once. */
  getAutoWidthIDs(): string[] | undefined {
    const ids = this.aws?.[this.currlaykey];
    if (ids) delete this.aws![this.currlaykey];
    return ids;
  }

  /**
   * Takes over the units of an answer that are targets or stand below one. `instance` chooses among the information
   * windows of a unit that occurs several times.
   */
  updateDataCache(
    tree?: DocumentData,
    targets?: Record<string, unknown> | null,
    instance?: unknown,
    filters?: AnswerFilters | null,
  ): UpdateIds {
    const update = new CacheUpdate(this, targets ?? {}, instance, parseResponseFilters(filters).data);
    const ids = update.run(targets ? tree : undefined);
    if (tree) for (const key in targets) if (!ids.def[key]) setDirty(this, key, true);
    return ids;
  }

  /** An answer belongs to the layout that it brings: people may have gone on to another one. */
  inLayoutOf<T>(tree: DocumentData | undefined, work: () => T): T {
    return this.inLayout(tree?.layouts?.find(({ loaded }) => loaded)?.k, work);
  }

  /** Does the work as if that layout were on show. */
  inLayout<T>(key: string | undefined, work: () => T): T {
    const { currlaykey } = this;
    if (!currlaykey || !key || key === currlaykey || !this.getLayoutDefn(key)) return work();
    this.currlaykey = key;
    try {
      return work();
    } finally {
      if (this.currlaykey === key) this.currlaykey = currlaykey;
    }
  }

  /** Runs for each unit of an answer when its data has been taken over. */
  onUnitAnswered(_node: UnitNode, _isInTarget: boolean, _update: CacheUpdate): void {}

  isInfoWindow(key: string, layoutKey: string = this.currlaykey): boolean {
    const defn = this.getLayoutUnitDefn(key, layoutKey);
    return typeOf(defn) === PANELSTACK && !!defn!.ifw;
  }

  /**
   * The information window with that key. Where a part of the layout stands several times, each may have one of its own: the one
   * in the part around that widget is meant.
   */
  findInfoWindow(key: string, widget?: any): UnitNode | undefined {
    let at = widget;
    while (at && at.node?.data?.wid === undefined) at = at.parent;
    const { currlaykey } = this;
    const own =
      at && this.getLayoutDataCache(currlaykey)?.[this.buildId({ k: key, wid: at.node.data.wid }, currlaykey)];
    return own ?? this.infoWinByKey?.[key];
  }

  /** Keeps a unit node under its id. A grid without values gets blank ones; what can be edited keeps its choices. */
  storeNode(node: UnitNode, cache: LayoutCache): void {
    const { defn, data, k } = node;
    const type = typeOf(defn);
    if (type >= GRID) DataInterface.inflateGridData(data as GridData);
    // What draws data goes by the colour that it stands on.
    if (type >= VISUALIZATION) tellParent(data, () => this.getLayoutDataNode(defn!._lkz!));
    this.beginChoices(data, defn);
    if (defn?.txi && type !== TEXTFIELD) data.choice ??= this.choiceFor(k, defn._lkz);
    cache[node.id] = node;
  }

  /** Takes note of what was chosen in a selector, a grid or a chart before people choose there. */
  protected beginChoices(data: DataNode, defn?: UnitDefinition): void {
    const { k, vs, ces = vs, unset } = data;
    if (defn?.ckey && (ces || unset)) this.choices.begin(defn["ckey"], ces, k, !!unset, defn["include"]);
    if (typeOf(defn) >= VISUALIZATION) beginGridChoices(this.choices, data as GridData);
  }

  /** The number of what is chosen for a unit. */
  choiceFor(key: string, layoutKey: string = this.currlaykey): number {
    return this.choices.of(pathFrom(key, this.getLayoutDataNode(layoutKey)));
  }

  /** The children in the order of `pick`, and how many there are before it. */
  protected findChildren(parent: AnyNode | null | undefined, pick: Pick, skipsCache: boolean): Children {
    const parentDefn = parent?.defn as UnitDefinition | undefined;
    const layoutKey = parent ? (parentDefn?._lkz ?? parent.k) : undefined;
    const cache = this.getLayoutDataCache(parent ? layoutKey : this.currlaykey);
    const reads = !skipsCache && !!cache && !isEmpty(cache);
    let data: DocumentData | DataNode | undefined = parent ? ((parent.data ?? parent) as DataNode) : this.data;
    // The parts of a grid-graph have its key: only their ids tell them from it.
    if (parent && reads) data = cache[parent.id ?? this.buildId(data as DataNode, layoutKey)]?.data ?? data;
    const children = childrenOf(data) ?? [];
    const type = parent ? typeOf(parentDefn ?? this.getLayoutUnitDefn(parent.k, layoutKey)) : -1;
    const nodes: UnitNode[] = [];
    for (const child of pick(children)) {
      let part = "";
      if (type === GRIDGRAPH) {
        takePlace(child, data as DataNode);
        part = `_${children.indexOf(child)}`;
      }
      const { k } = child;
      const id = this.buildId(child, layoutKey) + part;
      const defn = this.getLayoutUnitDefn(k + part, layoutKey ?? k);
      if (parent && this.registersInfoWindow(child, layoutKey!, skipsCache)) {
        const held = cache?.[id] ?? { k, id, defn, data: child };
        this.addInfoWindow(Object.assign(held, { p: data }), cache);
        continue;
      }
      if (defn && type === DETAILS) defn.dt = true;
      // Each layout lives in its own cache, which ends when the layout is replaced.
      const home = parent ? cache : this.getLayoutDataCache(k);
      const node = { k, id, defn, data: this.chooseData(child, reads ? home?.[id] : undefined, defn) };
      // An answer may bring a part of it alone. What is wanted of that is taken over by itself.
      if (home && !home[id] && !skipsCache) this.storeNode(node, home);
      nodes.push(node);
    }
    return { nodes, total: children.length };
  }

  /** Whether a child is kept for later, as an information window, in place of standing among the children. */
  protected registersInfoWindow(child: DataNode, layoutKey: string, skipsCache: boolean): boolean {
    return !skipsCache && this.isInfoWindow(child.k, layoutKey);
  }

  /** What a unit shows: the data held in the cache comes before that of the tree. */
  protected chooseData(child: DataNode, held: UnitNode | undefined, _defn?: UnitDefinition): DataNode {
    return held?.data ?? child;
  }

  private addInfoWindow(node: UnitNode, cache?: LayoutCache): void {
    if (cache) this.storeNode(node, cache);
    this.infoWinByKey ??= Object.create(null) as Record<string, UnitNode>;
    this.infoWindows ??= Object.create(null) as Record<string, UnitNode>;
    const held = this.infoWinByKey[node.k];
    if (held && !held.defn?.["destroyed"]) return;
    this.infoWinByKey[node.k] = node;
    if (node.defn?.n != null) this.infoWindows[node.defn.n] = node;
  }
}
