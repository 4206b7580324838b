import { isOffline } from "../../core/bridges";
import type { Props } from "../../core/classes";
import { all } from "../../core/registry";
import { err } from "../../core/root";
import { hash } from "../../core/util/hash";
import { toInteger } from "../../core/util/number";
import { page } from "../../host/page";
import { type RequestCallbacks, wrapCallbacks } from "../../host/request";
import {
  type AnswerFilters,
  type DocumentAnswer,
  type DocumentData,
  type DocumentDefinition,
  EnumRWUnitType,
  type GridFetch,
  type LayoutData,
  type SelectionEvent,
  type UnitDefinition,
  type UpdateIds,
} from "../document";
import { elementHelper, unionKeys } from "../elementIds";
import type { Numeric } from "../gridData";
import type { DocDataServiceXt } from "../reports/DocDataServiceXt";
import type { Update } from "../service/Update";
import { AwaitedWindows } from "./AwaitedWindows";
import { withoutTimeouts } from "./answerStatus";
import { replaceClosed } from "./closedChoices";
import { DocUnits } from "./DocUnits";
import { setDirty } from "./dirtyUnits";
import { gridFetchCallbacks } from "./gridFetch";
import { markEmpty, markFresh, SliceAnswer } from "./SliceAnswer";
import { type ManipulationAction, progressConfig, rendering } from "./service";
import { keysBelow } from "./tree";

const { GRID, GRAPH } = EnumRWUnitType;
/** Type of a selection event that selects a panel. */
export const PANEL_SELECTION = 3;
/** Control type of a selector that works on several units. */
const MULTI_UNIT = 6;

const isOnAndroid = () => navigator.userAgent.includes("Android");

/** The part of the document model that applies selections to the document and takes over what they changed. */
export abstract class DocSlices extends DocUnits {
  /** The document controller; a page that shows a single widget has none here. */
  controller?: any;
  dataService?: DocDataServiceXt;
  /** State id of the document on the server, and the key that goes with undo sections. */
  stid?: number;
  cbKey?: string;
  exopt?: any;
  dty?: any;
  /** Units that give another visualization its data and have no widget: unit key → its style. */
  sdp?: Record<string, { k: string; visName: string }>;
  /** Those that don't hold yet what they have opened for. */
  declare awaitedWindows: AwaitedWindows;

  override init(props?: Props): void {
    this.awaitedWindows = new AwaitedWindows(this);
    super.init(props);
  }

  /** Turns changes into requests. Pages without factories have none. */
  getDataService(): DocDataServiceXt | undefined {
    if (!this.dataService) {
      const { modelFactory, viewFactory } = page.zorvApp ?? {};
      const { bs, mid, stid, cbKey } = this;
      const config = { rwb: bs, msgId: mid, stid, cbKey, model: this };
      this.dataService = this.addDisposable(
        modelFactory ? modelFactory.newDataService("Document", config) : viewFactory?.newDocDataService?.(config),
      );
    }
    return this.dataService;
  }

  /** Builds the document's view anew from an answer. */
  getRebuildCallback(): RequestCallbacks {
    return this.controller?.getRefreshCallback?.() ?? {};
  }

  /** Datasets show in the document only. */
  getDatasetsUpdateCallback(): RequestCallbacks {
    return this.getRebuildCallback();
  }

  /** What undo keeps of the page; nothing so far. */
  getUIState(): object {
    return {};
  }

  /** A choice, a submit or a discard is on its way: its answer brings the panel that was on show, and no other one. */
  protected abstract get isChanging(): boolean;

  // Selections

  /** Applies a selection with a request of its own, whose callers hear of it first. Answers whether there is one. */
  slice(event: SelectionEvent, callbacks?: RequestCallbacks): boolean {
    const service = this.needService();
    const update = service.newUpdateWithoutCmd();
    if (callbacks) update.add([], withoutTimeouts(callbacks));
    this.sliceDeferred(update, event);
    if (!update.actions.length) return false;
    const windows = event.anchor ? this.getTargetInfoWin(unionKeys(event["ifw"], event.tks)) : [];
    if (windows.length) update.add([], this.awaitedWindows.add(windows, event, update.actions));
    service.addSuppressData(update.extras);
    update.submit();
    return true;
  }

  /** Adds what a selection changes to a request that goes out later. */
  sliceDeferred(update: Update, event?: SelectionEvent | null): void {
    if (!event || this.isLeftToBrowser(event)) return;
    try {
      const type = toInteger(event.type);
      if (type === PANEL_SELECTION) this.addPanelSelection(update, event);
      else if (event.multiSelect) this.selectInSeveral(event, update.callback);
      else if (type === GRAPH) this.addGraphSelection(update, event);
      else this.addSelections(update, event);
    } catch (error) {
      err(error as Error);
    }
  }

  /** The handlers of a selection's request. */
  getSliceCallback(event: SelectionEvent): RequestCallbacks {
    const answer = new SliceAnswer(this, event);
    const isReloading = event.isUConDS || (toInteger(event.type) === GRAPH && event.tty === 1);
    if (isReloading) return this.newCallback(answer.callbacks((data) => this.controller.setData(data, true), true));
    if (toInteger(event.type) === PANEL_SELECTION) {
      return this.newCallback(answer.callbacks((data) => answer.takeOver(data)));
    }
    return this.newCallback(
      answer.callbacks((data) => {
        answer.takeOver(data);
        answer.markStaleTargets();
        for (const key of this.selectorsOf(event)) answer.keepChoice(key);
      }),
    );
  }

  selectPanelDeferred(
    update: Update,
    stackKey: string,
    panelKey: string,
    instance: Numeric = 1,
    hasLoader?: boolean,
    skipServerCall?: boolean,
  ): void {
    this.addPanelSelection(update, {
      type: PANEL_SELECTION,
      tks: stackKey,
      ck: stackKey,
      eid: panelKey,
      sid: instance,
      hasLoader,
      skipServerCall,
    });
  }

  addSDP(key?: string, provider?: { k: string; visName: string }): void {
    if (!key || !provider) return;
    this.sdp ??= {};
    this.sdp[key] = provider;
  }

  removeSDP(key: string): void {
    if (this.sdp) delete this.sdp[key];
  }

  // Answers

  /** Takes over the units of an answer that are targets, and has the page update them. */
  partialUpdate(
    tree?: DocumentData,
    targets?: Record<string, UnitDefinition | undefined>,
    defn?: DocumentDefinition,
    keys?: readonly string[] | null,
    filters?: AnswerFilters,
  ): UpdateIds | undefined {
    return this.inLayoutOf(tree, () => {
      if (defn) this.updateDefnCache(defn, keys, filters);
      if (!tree) return undefined;
      const ids = this.updateDataCache(tree, targets, undefined, filters);
      this.raiseEvent({ name: "partialUpdate", tree, ids });
      return ids;
    });
  }

  /** Updates one unit without the document's view. */
  loadPartialData(tree: DocumentData | undefined, key: string): void {
    const { upd } = this.updateDataCache(tree, { [key]: this.getLayoutUnitDefn(key) });
    for (const layout of tree?.layouts ?? []) if (layout.xtabStyles) this.tellStyles(layout);
    const cache = this.getLayoutDataCache(this.currlaykey);
    for (const id in upd) all[id]?.update?.(cache?.[id]);
  }

  downloadGridData(fetch: GridFetch): void {
    this.needService().downloadGridData(fetch, this.newCallback(gridFetchCallbacks(this, fetch)));
  }

  /** Information windows open for a selection in a grid or a graph, next to the anchor that comes with it. */
  tellPartialUpdate(tree: DocumentData | undefined, ids: UpdateIds, event?: SelectionEvent, more?: object): void {
    const opensWindows = !event?.suppressIW && [GRID, GRAPH].includes(event?.type as typeof GRID);
    if (!opensWindows) hash.clear(ids.ifws);
    const anchor = hash.isEmpty(ids.ifws) ? undefined : { anchor: event!.anchor };
    this.raiseEvent({ name: "partialUpdate", tree, ids, ...more, ...anchor });
  }

  tellStyles({ k, xtabStyles }: LayoutData): void {
    this.raiseEvent({ name: "updateStyles", key: k, updatedStyles: xtabStyles });
  }

  /** A unit without a widget may have given another one its data. */
  tellSecondaryData(key: string): void {
    const node = this.sdp?.[key] && this.getLayoutDataCache(this.currlaykey)?.[this.idOfProvider(key)];
    if (node) this.raiseEvent({ name: "secondaryDataSliced", key, data: node.data });
  }

  /** The id under which an answer holds the unit of a widget. */
  idInAnswer(widgetId: string): string {
    return widgetId;
  }

  // Steps that the document viewer's model takes in another way

  protected idOfProvider(key: string): string {
    return this.getWidgetId({ k: key, wid: 1 });
  }

  /** Control keys of the selectors whose choice was sent. */
  protected selectorsOf(event: SelectionEvent): (string | undefined)[] {
    return [event.ctlKey];
  }

  /** The change that a selector asks for. */
  protected newSelectorAction(service: DocDataServiceXt, event: SelectionEvent): ManipulationAction {
    if (event.eid !== undefined) return service.getSelectorElementsAction(event);
    if (event.fromGM) return service.getSelectorFromGMAction(event);
    if (toInteger(event.srct) === 4 || event.fid) return service.getSelectorExpressionAction(event);
    if (event.unset) return service.getUnsetSelectorAction(event);
    if (toInteger(event.ct) === MULTI_UNIT) return service.getMultiUnitSelectorAction(event);
    return service.getSelectorIncludeAction(event);
  }

  /** Whether the layout is grouped by an attribute of which all elements are shown: selections then change all of it. */
  protected isGroupedByAll(): boolean {
    const { groupbys = [] } = this.getLayoutDataNode(this.currlaykey)?.gbys ?? {};
    return groupbys.some(({ unit }) => unit?.elms?.[unit.idx ?? -1]?.v === elementHelper.ELEM_ALL_ID);
  }

  /** Marks a selection whose answer brings the whole layout. */
  protected markForReload(event: SelectionEvent): void {
    if (event.isUConDS) event.disablePU = true;
    if (event.eid !== undefined && this.isGroupedByAll()) event.disablePU = event.restoreIW = true;
  }

  /** The changes of these selections will go out with the request. */
  protected onSelectionsAdded(_update: Update, _events: SelectionEvent[]): void {}

  needService(): DocDataServiceXt {
    const service = this.getDataService();
    if (!service) throw new Error("This page can't change the document: it has no data service.");
    return service;
  }

  /** Outside the app, selections without targets are none of the model's business. */
  private isLeftToBrowser({ type, tty, tks, multiSelect }: SelectionEvent): boolean {
    if (tks || multiSelect || isOnAndroid()) return false;
    return toInteger(type) === PANEL_SELECTION || (toInteger(type) === GRAPH && toInteger(tty) !== 1);
  }

  /** With a request of its own, of which those hear who would have heard of the update. */
  private selectInSeveral(event: SelectionEvent, callbacks?: RequestCallbacks): void {
    if (!event.selectorObjects?.length) return;
    const callback = wrapCallbacks(callbacks, this.getSliceCallback(event));
    const selectors = [...replaceClosed(this, event.selectorObjects), ...event.selectorObjects];
    this.needService().setMultiDocSelectorElements(selectors, event.multiSelect, callback);
  }

  private addGraphSelection(update: Update, event: SelectionEvent): void {
    const { src, cks, sid, x, y, tty, tks, showLoadingIcon } = event;
    // Other units have it in their definition. What a graph chooses for is told with the touch.
    const defn = src ? this.getLayoutUnitDefn(src) : undefined;
    if (defn && tks) defn.tks = unionKeys(defn.tks, tks);
    const service = this.needService();
    const disablePU = toInteger(tty) === 1;
    const closed = replaceClosed(this, [event]).map((one) => this.newSelectorAction(service, { ...one, disablePU }));
    const action = service.getGraphSelectionAction(src, cks, sid, x, y, disablePU);
    // No request has it.
    Object.defineProperty(action, "touched", { value: event.touched });
    update.add([...closed, action], this.getSliceCallback(event), disablePU ? rendering(3) : undefined);
    if (showLoadingIcon) update.addExtras({ config: progressConfig() });
  }

  private addSelections(update: Update, event: SelectionEvent): void {
    const service = this.needService();
    const events = event.events ? Object.values(event.events) : [event];
    const end = events.findIndex((one) => !one);
    if (end >= 0) events.length = end;
    events.unshift(...replaceClosed(this, events));
    const params: Record<string, unknown> = {};
    const actions = events.map((one) => {
      this.markForReload(one);
      if (one.eid !== undefined) this.nameProviders(params);
      if (one.disablePU && one !== event) {
        // One answer comes for all of them.
        event.disablePU = true;
        event.restoreIW ||= one.restoreIW;
        event.isUConDS ||= one.isUConDS;
      }
      return this.newSelectorAction(service, one);
    });
    if (event.disablePU) params.disablePU = true;
    const whole = event.disablePU ? rendering(3) : undefined;
    update.add(actions, this.getSliceCallback(event), { config: progressConfig(), params, ...whole });
    this.onSelectionsAdded(update, events);
  }

  private nameProviders(params: Record<string, unknown>): void {
    const styles = Object.entries(this.sdp ?? {}).map(([key, { visName }]) => [key, visName]);
    if (styles.length) params.sdpKeys = JSON.stringify(Object.fromEntries(styles));
  }

  private addPanelSelection(update: Update, event: SelectionEvent): void {
    const { tks: stackKey, eid: panelKey, skipServerCall, hasLoader } = event;
    const panel = panelKey ? this.getLayoutUnitDefn(panelKey) : undefined;
    const stack = stackKey ? this.getLayoutUnitDefn(stackKey) : undefined;
    if (!panelKey || !stackKey || !panel || !stack) return;
    // Where people have gone on or back meanwhile, the one on show stays.
    const select = () => {
      const { selKey = panelKey, lastChosen } = stack;
      this.switchPanel(stack, stackKey, lastChosen === panelKey ? panelKey : selKey);
    };
    // The layout may have come anew meanwhile, with the panel that was on show, and perhaps without this one's contents.
    const isLost = () => {
      const isNew = this.getLayoutUnitDefn(stackKey) !== stack && this.currlaykey === stack._lkz;
      if (isNew) this.slice(event);
      return isNew;
    };
    const wasLoaded = panel.l;
    if (wasLoaded && !isOffline() && this.isChanging) setDirty(this, panelKey, true);
    stack.newSelKey = stack.lastChosen = panelKey;
    const staleKeys = Object.keys(panel.dirtyKeys ?? {});
    if (wasLoaded && !staleKeys.length) {
      if (skipServerCall) select();
      else if (isOffline()) {
        this.needService().leavePanel(stackKey, this.findPanelOnShow(stackKey), panelKey);
        select();
      } else this.tellPanel(update, panelKey, () => isLost() || select());
      return;
    }
    const answer = new SliceAnswer(this, event);
    const callback = answer.callbacks((data) => {
      if (isLost()) return;
      this.updateDefnCache(data.defn, [panelKey]);
      answer.takeOver(data);
      select();
      // The answer may name its units alone.
      if (staleKeys.includes(panelKey) && keysBelow(data.data).includes(panelKey)) setDirty(this, panelKey, false);
      if (wasLoaded) markFresh(this, answer.ids);
      else {
        markEmpty(this, answer.ids);
        panel.l = true;
      }
      this.getUnitInstance(stackKey, 0)?.clearDirtyChild?.(panelKey);
    });
    if (wasLoaded) answer.targets = answer.initialTargets = this.getUnitDefinitions(staleKeys);
    const keys = wasLoaded ? staleKeys.join(",") : panelKey;
    const service = this.needService();
    service.requestPanelChangeDeferred(update, panelKey, keys, true, !hasLoader, this.newCallback(callback));
  }

  private findPanelOnShow(stackKey: string): string {
    const nodes = Object.values(this.getLayoutDataCache(this.currlaykey) ?? {});
    return nodes.find(({ k }) => k === stackKey)!.data["selKey"]!;
  }

  /** The stack has switched, also for widgets that are built of the data later on. */
  protected switchPanel(stack: UnitDefinition, stackKey: string, panelKey: string): void {
    for (const { k, data } of Object.values(this.getLayoutDataCache(stack._lkz) ?? {})) {
      if (k === stackKey) data["selKey"] = panelKey;
    }
    stack.set!("selKey", panelKey);
    this.choices.panels.set(stackKey, panelKey);
  }

  /** The server needs to know which panel is selected; the page has everything it needs. */
  private tellPanel(update: Update, panelKey: string, select: () => unknown): void {
    const success = (answer: DocumentAnswer) => {
      if (this.checkStatus(answer)) select();
    };
    const callback = this.newCallback({ method: "slice", success });
    this.needService().requestPanelChangeDeferred(update, panelKey, undefined, false, false, callback);
  }
}
