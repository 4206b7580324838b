import { mix, type Props } from "../../core/classes";
import { EnumReadystate } from "../../core/loader";
import { Model } from "../../core/Model";
import { all } from "../../core/registry";
import { err } from "../../core/root";
import { _CanProxyCallback } from "../_CanProxyCallback";
import {
  type DataNode,
  type DocumentAnswer,
  type DocumentDefinition,
  EnumRWUnitType,
  type LayoutDefinition,
  type UnitDefinition,
} from "../document";
import type { Numeric } from "../gridData";
import { hasTimedOut, newTimeout } from "./answerStatus";
import { own, typeOf } from "./tree";

const { LAYOUT, SUBSECTION, PANELSTACK, PANEL, SELECTOR, VISUALIZATION, QUIBVISUALIZATION, GRID, GRAPH, GRIDGRAPH } =
  EnumRWUnitType;

const hears = (...names: string[]): Record<string, boolean> => ({
  "*": false,
  ...Object.fromEntries(names.map((name) => [name, true])),
});

/** Unit type → which members of such a definition tell their changes. Definitions of other types stay plain. */
const AUDIBLES = new Map<number, Record<string, boolean>>([
  [LAYOUT, hears("readyState")],
  [SUBSECTION, hears("resize", "adjustSize")],
  [PANELSTACK, hears("selKey", "readyState")],
  [SELECTOR, hears("cek", "ds", "readyState")],
  [VISUALIZATION, hears("ds")],
  [QUIBVISUALIZATION, hears("ds")],
  [GRID, hears("readyState", "ds")],
  [GRAPH, hears("readyState", "ds")],
  [GRIDGRAPH, hears("qsm", "ds")],
]);

/** Joins the keys of a list. */
const SEPARATOR = "\u001E";

function addMissing<T>(map: Record<string, T>, given?: Record<string, T>): void {
  for (const key in given) if (!Object.hasOwn(map, key)) map[key] = given[key]!;
}

/** The grid and the graph of a grid-graph, which the server defines as one unit. */
const partsOf = ({ ck, fmts, txi }: UnitDefinition): [string, UnitDefinition][] => [
  ["_0", { ck, fmts: fmts?.gd, txi, t: GRID }],
  ["_1", { ck, fmts: fmts?.gp, t: GRAPH }],
];

/**
 * The part of the document model that knows what the document consists of: layouts, and the units on them. Definitions
 * become observable objects one by one, when they are first looked up.
 */
export abstract class DocDefinitions extends mix(Model, _CanProxyCallback) {
  override audibles: Record<string, boolean> = { data: true, tsp: true, "*": false };
  defn?: DocumentDefinition;
  /** Key of the layout on show. The document's view sets it; a page that shows a single widget has none. */
  currlaykey = "";
  /** How the device is held, as far as the server knows: it makes layouts for that. */
  serverOrientation?: number;
  /** Dots per inch by which pixels become lengths in formats. */
  dpi = 96;
  /** Number of the next unit key. */
  keySeed = 0;
  /** When the model was made; it ends every widget id. */
  declare buildTime: number;
  /** Switches that `hasFeatures` asks for. */
  declare features: Record<string, any>;

  override init(props?: Props): void {
    super.init(props);
    if (!this.features) this.features = this.addDisposable(new Model());
    this.ondefnChange();
    this.buildTime = Date.now();
  }

  ondefnChange(): void {
    if (!this.defn) return;
    const map: Record<string, LayoutDefinition> = Object.create(null);
    for (const layout of this.defn.layouts ?? []) {
      map[layout.k] = layout;
      layout.lastOrientation ??= this.serverOrientation;
    }
    this.defn.layoutMap = map;
  }

  // Keys and ids

  /** A key for a new unit. */
  getNextKey(): string {
    return `W${this.keySeed++}`;
  }

  getWidgetId(node: Pick<DataNode, "k" | "wid">, layoutKey: string | undefined = this.currlaykey): string {
    return this.buildId(node, layoutKey);
  }

  /** Layouts themselves stand in no layout. */
  protected buildId({ k, wid }: Pick<DataNode, "k" | "wid">, layoutKey?: string): string {
    const layout = layoutKey ? `*l${layoutKey}` : "";
    return `${layout}*k${k}${wid === undefined ? "" : `*x${wid}`}*t${this.buildTime}`;
  }

  /** The widget of that instance of the unit, counted from 1, in the current layout. */
  getUnitInstance(key: string, instance: Numeric): any {
    return all[this.buildId({ k: key, wid: instance }, this.currlaykey)];
  }

  /** The key of the first unit of that name in the current layout. */
  findKeyByName(name: string): string | undefined {
    const units = this.findLayout(this.currlaykey)?.units ?? {};
    return Object.keys(units).find((one) => units[one]!.n === name);
  }

  getFirstUnitInstanceByName(name: string): any {
    const key = this.findKeyByName(name);
    return key === undefined ? undefined : this.getUnitInstance(key, 1);
  }

  /** Whether every feature of the comma-joined list is on; a "!" asks for one that is off. */
  hasFeatures(names: string): boolean {
    const { features } = this;
    if (!features) return false;
    return names.split(",").every((name) => (name.startsWith("!") ? !features[name.slice(1)] : !!features[name]));
  }

  // Layouts

  getCurrentLayoutKey(): string {
    return this.currlaykey;
  }

  getSelectedKey(isIgnored?: boolean): string | undefined {
    return isIgnored ? undefined : this.currlaykey || undefined;
  }

  getLayoutDefn(key: string): LayoutDefinition | undefined {
    return this.defn?.layouts?.find(({ k }) => String(k) === String(key));
  }

  getCurrentLayoutDef(): LayoutDefinition | undefined {
    return this.getLayoutDefn(this.currlaykey);
  }

  /** Group-by key → key of the unit that follows it, in the current layout. */
  getCGBMap(): Record<string, string> | undefined {
    return this.findLayout(this.currlaykey)?.cgbMap;
  }

  getZoomFactor(): number {
    return Number(this.getCurrentLayoutDef()?.zf) || 1;
  }

  getZoomProps(): { dpi: number; zf: number } {
    return { dpi: this.dpi, zf: this.getZoomFactor() };
  }

  // Units

  getLayoutUnitDefn(key: string, layoutKey: string = this.currlaykey): UnitDefinition | undefined {
    return this.findUnit(key, layoutKey);
  }

  /** As `getLayoutUnitDefn`, and the definition stays as plain as it is. */
  getRawLayoutUnitDefn(
    key: string,
    defn: DocumentDefinition | undefined = this.defn,
    layoutKey: string = this.currlaykey,
  ): UnitDefinition | undefined {
    return this.findUnit(key, layoutKey, defn, true);
  }

  /** Unit key → its definition in the current layout, for a list of keys or a joined text. */
  getUnitDefinitions(
    keys?: string | readonly string[] | null,
    separator = SEPARATOR,
  ): Record<string, UnitDefinition | undefined> | undefined {
    const list = typeof keys === "string" ? keys.split(separator).filter((key) => key) : keys;
    if (!list?.length) return undefined;
    const definitions: Record<string, UnitDefinition | undefined> = Object.create(null);
    for (const key of list) definitions[key] = this.findUnit(key, this.currlaykey);
    return definitions;
  }

  getTargetDefn(keys?: string | readonly string[] | null): Record<string, UnitDefinition | undefined> | undefined {
    return this.getUnitDefinitions(keys);
  }

  /** Those of the units that are information windows. */
  getTargetInfoWin(keys?: string | readonly string[]): string[] {
    const definitions = this.getTargetDefn(keys) ?? {};
    return Object.keys(definitions).filter((key) => definitions[key]?.ifw);
  }

  /** The observable object that takes a definition's place, where its type has members that tell their changes. */
  makeObservable<D extends UnitDefinition | LayoutDefinition>(defn: D): D {
    const audibles = AUDIBLES.get(typeOf(defn));
    // Detail rows are many: they stay plain.
    if (!audibles || defn.scriptClass || defn.dt) return defn;
    defn.audibles = audibles;
    const state = audibles.readyState ? { readyState: EnumReadystate.IDLE } : undefined;
    return new Model({ ...defn, ...state }) as Model & D;
  }

  /** Takes over the members of a new definition. */
  refreshDefinition(
    key: string,
    fresh: UnitDefinition | undefined,
    layoutKey: string = this.currlaykey,
    _filter?: unknown,
  ): void {
    const held = fresh && this.findUnit(key, layoutKey);
    if (!held) return;
    if (typeOf(held) === PANEL) this.prepareForNewPanel(held);
    const { id } = held;
    Object.assign(held, fresh);
    // The id under which others listen to it.
    if (held.scriptClass) held.id = id;
    if (typeOf(held) !== GRIDGRAPH) return;
    for (const [suffix, part] of partsOf(held)) Object.assign(this.findUnit(key + suffix, layoutKey) ?? {}, part);
  }

  /** Refreshes the listed units of the current layout from an answer, and takes over what is new there. */
  updateDefnCache(defn: DocumentDefinition | undefined, keys?: readonly string[] | null, filters?: unknown): void {
    if (!defn) return;
    const layoutKey = this.currlaykey;
    const fresh = this.findLayout(layoutKey, defn);
    const held = this.findLayout(layoutKey);
    for (const key of keys ?? []) {
      this.refreshDefinition(key, this.getRawLayoutUnitDefn(key, defn, layoutKey), layoutKey, filters);
    }
    if (!fresh || !held) return;
    addMissing((held.units ??= {}), fresh.units);
    if (!fresh.cgbMap) return;
    addMissing((held.cgbMap ??= {}), fresh.cgbMap);
    this.raiseEvent({ name: "CGBMapChange", cgbMap: held.cgbMap });
  }

  /** Ends the observable definitions, all of them or those of one layout. */
  clearDisposables(layoutKey?: string): void {
    const isMeant = ({ _lkz }: UnitDefinition) => _lkz !== undefined && (layoutKey ?? _lkz) === _lkz;
    const ended = this.disposables.filter(isMeant);
    this.disposables = this.disposables.filter((one) => !isMeant(one));
    for (const one of ended) one.destroy();
  }

  /** Whether the answer can be used. A request that timed out is shown as an error. */
  checkStatus(answer?: DocumentAnswer): boolean {
    if (!hasTimedOut(answer)) return true;
    err(Object.assign(answer!, newTimeout()));
    return false;
  }

  /** A panel's definition is about to be replaced: what its old contents had must not stay. */
  protected prepareForNewPanel(panel: UnitDefinition): void {
    delete panel.layoutXML;
  }

  /** Definitions of an answer stay plain: an observable one has an id of its own, which would be copied with it. */
  protected findLayout(key: string, defn: DocumentDefinition | undefined = this.defn): LayoutDefinition | undefined {
    const layout = own(defn?.layoutMap, key) ?? defn?.layouts?.find(({ k }) => k === key);
    if (!layout) return undefined;
    layout.t ||= LAYOUT;
    if (defn !== this.defn) return layout;
    layout._lkz = key;
    const observable = this.observe(layout);
    if (observable !== layout) {
      const { layoutMap, layouts = [] } = defn!;
      if (layoutMap) layoutMap[key] = observable;
      const at = layouts.indexOf(layout);
      if (at >= 0) layouts[at] = observable;
    }
    return observable;
  }

  private findUnit(
    key: string,
    layoutKey: string,
    defn: DocumentDefinition | undefined = this.defn,
    isRaw = false,
  ): UnitDefinition | undefined {
    const layout = this.findLayout(layoutKey, defn);
    if (layout && key === layoutKey) return layout as UnitDefinition;
    const units = layout?.units;
    let unit = own(units, key);
    if (!unit) return undefined;
    if (typeOf(unit) === GRIDGRAPH) for (const [suffix, part] of partsOf(unit)) units![key + suffix] ??= part;
    if (!isRaw) units![key] = unit = this.observe(unit);
    unit._lkz = layoutKey;
    return unit;
  }

  private observe<D extends UnitDefinition | LayoutDefinition>(defn: D): D {
    const observable = this.makeObservable(defn);
    return observable === defn ? defn : this.addDisposable(observable);
  }
}
