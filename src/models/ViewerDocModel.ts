import { mix, scriptClass } from "../core/classes";
import { isUrlExternal } from "../core/loader";
import { all } from "../core/registry";
import type { Lacking } from "../core/root";
import { UUID } from "../core/util/UUID";
import { page } from "../host/page";
import { wrapCallbacks } from "../host/request";
import { DATASET_UNIT_MEMBERS, DocModel } from "./DocModel";
import { _HasMapLayers } from "./doc/_HasMapLayers";
import type { CacheUpdate } from "./doc/CacheUpdate";
import { forgetAssignedColors } from "./doc/colors";
import type { ManipulationAction } from "./doc/service";
import { childrenOf, typeOf } from "./doc/tree";
import {
  type DataNode,
  type DocumentAnswer,
  EnumRWUnitType,
  type SelectionEvent,
  type UnitDefinition,
  type UnitNode,
} from "./document";
import type { DocDataServiceXt } from "./reports/DocDataServiceXt";
import type { Update } from "./service/Update";

const { PANEL, GRID, GRAPH } = EnumRWUnitType;

/** The model of a document as its widgets find it, which may be that of another host. */
export type AnyDocModel = Lacking<
  ViewerDocModel,
  | "awaitedWindows"
  | "awaitsVersion"
  | "choiceFor"
  | "findEdited"
  | "findInfoWindow"
  | "findKeyByName"
  | "findUnitNode"
  | "finishInput"
  | "getFixedHeight"
  | "isEnding"
  | "isOnShow"
  | "leaveRows"
  | "isPartOfSubmit"
  | "leavesEdits"
  | "showAfterVersion"
>;

/** The model of a document that the viewer shows whole. It differs from the one behind a single widget in a few steps. */
@scriptClass("zorvquib.DocModel")
export class ViewerDocModel extends mix(DocModel, _HasMapLayers) {
  override isHeldByPhone = false;
  /** The last selection over several units chose elements. */
  hasUnitSelector?: boolean;
  protected override datasetUnitMembers = [...DATASET_UNIT_MEMBERS, "ndetype"];
  /** While view filters are set up, a unit may be shown a second time under another id, and back. */
  adjustNodeId?(id: string): string;
  restoreNodeId?(id: string): string;

  /** The id of a node's widget; the receiver is the model. */
  static fnBuildId(this: ViewerDocModel, node: DataNode, layoutKey?: string): string {
    return this.buildId(node, layoutKey);
  }

  override getNextKey(): string {
    return page.zorvApp?.features?.["guid-as-node-identifier"] ? `W${UUID.create()}` : super.getNextKey();
  }

  resetKeySeed(seed: number): void {
    this.keySeed = seed;
  }

  deleteDataCache(widgetId: string): void {
    delete this.getLayoutDataCache(this.currlaykey)?.[widgetId];
  }

  updateWidgetsProps(): void {
    this.raiseEvent({ name: "updWgtsProps" });
  }

  override idInAnswer(widgetId: string): string {
    return this.restoreNodeId?.(widgetId) ?? widgetId;
  }

  override onUnitAnswered(node: UnitNode, isInTarget: boolean, update: CacheUpdate): void {
    const widget = page.zorvApp?.isInVFConfigMode ? all[node.id] : undefined;
    const defn: UnitDefinition | undefined = widget?.node?.defn;
    if (!defn?.iifp) return;
    let { id } = node;
    const second = this.adjustNodeId?.(id);
    if (second && all[second]) {
      update.store(Object.assign(node, { id: second }));
      node.id = this.restoreNodeId!(second);
      id = second;
    } else if (!isInTarget || !update.isTarget(widget.k) || (typeOf(defn) !== GRID && typeOf(defn) !== GRAPH)) return;
    update.ids.upd[id] = update.ids.tgts[id] = true;
  }

  protected override readColors(): void {
    forgetAssignedColors();
    super.readColors();
  }

  protected override putMessageId(url: string): string {
    const { mid } = this;
    const address = super.putMessageId(url);
    return mid ? address.replace(/originMessageID=[a-z\d]+(?=&|$)/gi, () => `originMessageID=${mid}`) : address;
  }

  /** The web application keeps its session in its own links; other sites must not learn of it. */
  protected override finishLink(url: string): string {
    const { name, servletState = page.zorvConfig?.["servletState"] ?? "" } = page.zorvApp ?? {};
    if (!name || url.includes(`${name}=`) || isUrlExternal(url)) return url;
    return `${url}${url.includes("?") ? "&" : "?"}${name}=${encodeURIComponent(servletState)}`;
  }

  protected override prepareForNewPanel(panel: UnitDefinition): void {
    super.prepareForNewPanel(panel);
    if (panel.isNavigation) delete panel.exp;
  }

  /** Also while the cache is left aside, until the window is known. */
  protected override registersInfoWindow(child: DataNode, layoutKey: string, skipsCache: boolean): boolean {
    return this.isInfoWindow(child.k, layoutKey) && !(skipsCache && this.infoWinByKey?.[child.k]);
  }

  /** A panel whose units have changed shows them as the tree has them, with the data that the cache holds. */
  protected override chooseData(child: DataNode, held: UnitNode | undefined, defn?: UnitDefinition): DataNode {
    const cached = held && typeOf(defn) === PANEL ? childrenOf(held.data) : undefined;
    const units = childrenOf(child);
    if (!cached || !units || cached.length === units.length) return super.chooseData(child, held, defn);
    let isKnown = false;
    units.forEach((unit, position) => {
      const same = cached.find(({ k }) => k === unit.k);
      if (!same) return;
      units[position] = same;
      isKnown = true;
    });
    if (isKnown) cached.splice(0, cached.length, ...units);
    return child;
  }

  protected override idOfProvider(key: string): string {
    return this.getWidgetId({ k: key, wid: 1 }, this.getLayoutKeyByUnitKey(key));
  }

  protected override selectorsOf({ ctlKey, events }: SelectionEvent): (string | undefined)[] {
    return events ? Object.values(events).map((one) => one?.ctlKey) : [ctlKey];
  }

  protected override markForReload(event: SelectionEvent): void {
    super.markForReload(event);
    if (event.eid === undefined && event.fid && this.isGroupedByAll()) event.disablePU = true;
  }

  protected override newSelectorAction(service: DocDataServiceXt, event: SelectionEvent): ManipulationAction {
    const action = super.newSelectorAction(service, event);
    if (action.act === "multiUnitSelection") this.hasUnitSelector = !!event.selections?.hasElements;
    return action;
  }

  /** A selection may lead to another layout or panel, which comes with the same answer. */
  protected override onSelectionsAdded(update: Update, events: SelectionEvent[]): void {
    const { isNavigation, layoutKey, panelKey, cgb } = events.at(-1) ?? {};
    if (!isNavigation) return;
    const { view } = this.controller;
    const layout = view._layouts?.find(({ k }: { k: string }) => k === layoutKey);
    if (!layout) {
      view.loadDocLayout({ layoutKey, panelKey }, undefined, update);
      return;
    }
    if (view.showLayout(layout, undefined, update, panelKey) !== false) return;
    update.addExtras({ style: { params: { treesToRender: 3 } } });
    const success = ({ data, defn, puFilters }: DocumentAnswer) =>
      void this.partialUpdate(data, this.getTargetDefn(cgb), defn, cgb, puFilters);
    update.callback = wrapCallbacks({ success }, update.callback);
    view.showPanel(panelKey, layoutKey, update);
  }
}
