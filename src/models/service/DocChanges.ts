import { isOffline, mobileApp } from "../../core/bridges";
import type { Props } from "../../core/classes";
import { publisher, type Subscription } from "../../core/publisher";
import { hash } from "../../core/util/hash";
import type { RequestCallbacks, RequestConfig } from "../../host/request";
import { loadingConfig, type ManipulationAction, progressConfig, rendering, type UpdateExtras } from "../doc/service";
import { findParent } from "../doc/tree";
import type { DataNode, GridFetch } from "../document";
import type { Actions } from "./actions";
import { DocActions, retrieving } from "./DocActions";
import type { AnyUnit, PreparedChange } from "./DocRequests";
import type { Update } from "./Update";

type Callbacks = RequestCallbacks | null;
/** A change as the grid's model describes it. */
type Change = Record<string, any> & { nodeKey?: string };

/** What callers may ask for of a layout, besides its key and its panel. */
const LAYOUT_WISHES = ["groupByIDs", "reload", "executionOrientation", "desiredElements"];
const PIVOT_MEMBERS = ["unitId", "unitType", "attFormId", "axis", "unitPos"];
const TOTALS_MEMBERS = ["unitId", "unitType", "subtotalType", "clearSubtotalType"];
const FETCH_MEMBERS = ["nodeKey", "rowPosition", "maxRows", "colPosition", "sliceId", "maxColumns"];
/** A grid's columns, as the target of a format, and their width by their contents. */
const COLUMNS = 52;
const FIT_CONTENTS = 2;

const suppressingData = (): UpdateExtras => ({ params: { suppressData: true } });

/** The part of the document's data service that sends a change at once, or adds it to a request that goes out later. */
export abstract class DocChanges extends DocActions {
  /** To the news of the connection, while the server doesn't know which layout is on show. */
  private news?: Subscription;

  /** Keys of layouts and panels to which page or server may have gone without the other. */
  declare private lost: Set<string>;
  /** What leads the server to others and isn't answered yet. */
  declare private ahead: Set<readonly ManipulationAction[]>;
  /** Panel stack → the panel at which the server still is, and the one to which people have gone without a network. */
  declare left: Map<string, { panelKey: string; nextKey: string }>;

  override init(props?: Props): void {
    this.lost = new Set();
    this.ahead = new Set();
    this.left = new Map();
    super.init(props);
  }

  /** The server may be at another layout, or at other panels, than the page. */
  get isElsewhere(): boolean {
    return this.findLost().length > 0;
  }

  /** The same, also where nobody has noticed so far that a request got lost. */
  get mayBeElsewhere(): boolean {
    return this.ahead.size > 0 || this.isElsewhere;
  }

  /** The layout on show. */
  private get shownKey(): string | undefined {
    return this.model.getCurrentLayoutDef?.()?.k;
  }

  /** Where the server has to be led. To the panels of another layout people have to come back first. */
  private findLost(): string[] {
    const { model, lost, shownKey: shown } = this;
    if (!lost.size || !shown) return [];
    const others: DataNode[] = model["data"]?.layouts?.filter(({ k }: DataNode) => k !== shown) ?? [];
    return [...lost].filter((key) => !others.some((layout) => findParent(layout, key)));
  }

  /** An answer brings what shows, as far as the server knows. */
  protected override tellPlace(changes: readonly ManipulationAction[]): PreparedChange {
    const { lost, ahead } = this;
    const keys = this.findLost();
    const moves = changes.filter(({ act }) => act === "setCurrentLayout" || act === "setCurrentPanel");
    if (moves.length) ahead.add(moves);
    const lose = () => {
      ahead.delete(moves);
      for (const { unitKey } of moves) lost.add(unitKey);
    };
    const success = () => {
      ahead.delete(moves);
      // A whole layout comes with the panels at which the server is.
      if (moves.some(({ disablePU }) => disablePU)) ahead.clear();
      for (const key of keys) lost.delete(key);
      for (const [stackKey, { nextKey }] of this.left) if (!lost.has(nextKey)) this.left.delete(stackKey);
    };
    const callbacks = { success, failure: lose, canceled: lose };
    const panels = this.newPanelActions(keys);
    const isTold = ({ unitKey }: ManipulationAction) => moves.some((move) => move.unitKey === unitKey);
    const isLed = moves.some(({ act }) => act === "setCurrentLayout") && panels.every(isTold);
    return { actions: !keys.length || isLed ? [] : [this.newLayoutAction(), ...panels], callbacks };
  }

  /** The panels on show where the server may be at others. */
  private newPanelActions(lost = this.findLost()): ManipulationAction[] {
    const { model } = this;
    return lost.flatMap((key) => {
      const stack = findParent(model["getLayoutDataNode"]?.(this.shownKey), key);
      const unitKey: string | undefined = stack && model["getLayoutUnitDefn"](stack.k)?.selKey;
      return unitKey ? { act: "setCurrentPanel", unitKey } : [];
    });
  }

  /** Changes on the template of one grid or graph. */
  submitTemplateUpdates(
    nodeKey: string,
    actions: ManipulationAction | readonly ManipulationAction[],
    callbacks?: Callbacks,
    extras?: UpdateExtras | null,
  ): void {
    this.submitUpdates(this.getUpdateTemplateAction(nodeKey, actions), callbacks, extras);
  }

  // Layouts and panels

  loadDocLayout(request: Record<string, any>, callbacks?: Callbacks, update?: Update | null): void {
    const { layoutKey: unitKey, panelKey: panelUnitKey } = request;
    const layout = { unitKey, panelUnitKey, ...hash.copyProps(LAYOUT_WISHES, request) };
    this.sendOrAdd({ act: "setCurrentLayout", disablePU: true, ...layout }, callbacks, rendering(3), update);
  }

  /** Tells the server which layout is on show. */
  setCurrentDocLayout(unitKey: string, callbacks?: Callbacks, update?: Update | null): void {
    const isLater = !update && isOffline();
    // Without a network the layout shows all the same, and the server hears of it later.
    if (isLater) this.awaitNetwork();
    const isAwaited = !callbacks || !update || !hash.isEmpty(callbacks) || !hash.isEmpty(update.callback);
    const config = { silent: isLater || !isAwaited };
    // Nobody would take data, for which the server may sort rows anew. Those of other changes come all the same.
    const extras = { config, ...(!update && suppressingData()) };
    this.sendOrAdd(this.newLayoutAction(unitKey), callbacks, extras, update);
    mobileApp()?.clearWebViewCache(false);
  }

  /** What it answers from now on, it makes for the device as it is held. */
  private newLayoutAction(unitKey = this.shownKey): ManipulationAction {
    const executionOrientation = mobileApp()?.getOrientation();
    this.model["serverOrientation"] = executionOrientation;
    return { act: "setCurrentLayout", unitKey, ...(executionOrientation && { executionOrientation }) };
  }

  private awaitNetwork(): void {
    const { NO_SRC, CONNECTIVITY_CHANGED_EVENT } = publisher;
    this.news ??= publisher.subscribe(NO_SRC, CONNECTIVITY_CHANGED_EVENT, "tellLayout", this.id);
  }

  /** The phone has a network again: choices in the layout on show need a server that knows it. Nobody waits for that. */
  tellLayout(isOnline: boolean): void {
    if (!isOnline) return;
    this.news?.clear();
    this.news = undefined;
    if (!this.shownKey) return;
    const failure = () => this.awaitNetwork();
    this.submitUpdates(
      [this.newLayoutAction(), ...this.newPanelActions()],
      { failure, canceled: failure },
      { config: { silent: true }, ...suppressingData() },
    );
  }

  /** Without a network a panel that the page has shows all the same, and the server hears of it later. */
  leavePanel(stackKey: string, panelKey: string, nextKey: string): void {
    this.left.set(stackKey, { panelKey, ...this.left.get(stackKey), nextKey });
    this.lost.add(nextKey);
    this.awaitNetwork();
  }

  /** `nodeKeys` joined by ",": what the answer must bring of the panel. */
  requestPanelChangeDeferred(
    update: Pick<Update, "add">,
    unitKey: string,
    nodeKeys: string | undefined,
    needsBothTrees: boolean,
    showsProgress: boolean,
    callbacks: RequestCallbacks,
  ): void {
    const hint = nodeKeys ? { partialRetrieval: { nodes: nodeKeys.split(",") } } : undefined;
    const config = { ...loadingConfig(), showProgress: showsProgress, hideProgress: showsProgress };
    const extras = { config, ...rendering(needsBothTrees ? 3 : 0) };
    update.add({ act: "setCurrentPanel", unitKey, ...hint }, callbacks, extras);
  }

  moveLayout(node: AnyUnit, targetKey: string, index?: number): void {
    this.submitUpdates(this.getMoveNodeAction(node, targetKey, index), {}, suppressingData());
  }

  removeLayout(unitKey: string, isCurrent: unknown, callbacks?: Callbacks): void {
    this.submitUpdates({ act: "removeLayout", unitKey, isCurrent }, callbacks);
  }

  removeUnit(unit: Change & { nodeKey: string }, callbacks?: Callbacks): void {
    this.submitTemplateUpdates(unit.nodeKey, { act: "removeUnit", ...unit }, callbacks);
  }

  setDocZoom(zoom: Record<string, any>, callbacks?: Callbacks): void {
    this.submitUpdates({ act: "setDocZoom", disablePU: true, ...zoom }, callbacks, rendering(3));
  }

  /** One group-by with its new element, or several units. */
  changeDocGroupBy(groupBy: Record<string, any>, callbacks?: Callbacks, config?: RequestConfig): void {
    const { flags, groupbyKey: gbKey, elementId: elemId, gbUnits } = groupBy;
    const chosen = gbKey ? { gbKey, elemId } : { gbUnits };
    const action = { act: "changeDocGroupBy", disablePU: true, ...(flags && { flags }), ...chosen };
    this.submitUpdates(action, callbacks, { config, ...rendering(3) });
  }

  // Grids

  setGridDisplayMode(unitKey: string, displayMode: number, callbacks?: Callbacks, extras?: UpdateExtras | null): void {
    const action = { act: "setGridDisplayMode", unitKey, displayMode };
    this.submitUpdates(action, callbacks, { ...extras, ...suppressingData() });
  }

  sortGrid(sort: Change & { nodeKey: string }, callbacks?: Callbacks): void {
    this.submitTemplateUpdates(sort.nodeKey, { ...sort, act: "sort" }, callbacks);
  }

  pivot(move: Change & { nodeKey: string }, callbacks?: Callbacks): void {
    this.submitTemplateUpdates(move.nodeKey, { act: "pivot", ...hash.copyProps(PIVOT_MEMBERS, move) }, callbacks);
  }

  showTotals(totals: Change & { nodeKey: string }, callbacks?: Callbacks): void {
    const action = { act: "showTotals", ...hash.copyProps(TOTALS_MEMBERS, totals) };
    this.submitTemplateUpdates(totals.nodeKey, action, callbacks);
  }

  resizeXtabColumn(width: ManipulationAction & { nodeKey: string }, callbacks?: Callbacks): void {
    const { nodeKey: unitKey } = width;
    const format = { FormattingSize: { WidthMode: FIT_CONTENTS } };
    this.submitUpdates(
      [
        this.getUpdateTemplateAction(unitKey, width),
        { act: "format", unitType: COLUMNS, unitKey, formatType: 1, format },
      ],
      callbacks,
    );
  }

  getDrillGridAction(drill: Change): ManipulationAction {
    const { nodeKey, sliceId, drillPathIndex, drillPathKey, drillElements: elementList, retainParent, x, y } = drill;
    return {
      act: "gridDrillWithin",
      messageID: this.msgId,
      nodeKey,
      sliceId,
      drillPathIndex,
      drillPathKey,
      elementList,
      retainParent,
      ...(x && { x, y }),
      partialUpdate: { nodes: [nodeKey] },
    };
  }

  drillGrid(drill: Change, callbacks?: Callbacks): void {
    this.submitUpdates(this.getDrillGridAction(drill), callbacks, { config: progressConfig() });
  }

  /** Fetches further rows or columns. */
  downloadGridData(fetch: Omit<GridFetch, "xtabId">, callbacks?: Callbacks): void {
    const { nodeKey, rowMode = 1, partialUpdate } = fetch;
    const action = {
      act: "gridIncrementalFetch",
      ...hash.copyProps(FETCH_MEMBERS, fetch),
      rowMode,
      ...retrieving(nodeKey),
      ...(partialUpdate && { partialUpdate }),
    };
    this.submitUpdates(action, callbacks, { noUpdate: true, config: { silent: true } });
  }

  saveViewFilter(filter: Change, callbacks?: Callbacks): void {
    const { nodeKey, expr, limitExp, limitMdxToRemove: limitToRemove = [] } = filter;
    const unit = { messageID: this.msgId, nodeKey };
    this.submitUpdates(
      [
        { act: "saveViewFilter", ...unit, expr },
        { act: "saveViewFilterLimit", ...unit, limitExp, limitToRemove },
      ],
      callbacks,
    );
  }

  private sendOrAdd(actions: Actions, callbacks?: Callbacks, extras?: UpdateExtras, update?: Update | null): void {
    if (update) update.add(actions, callbacks, extras);
    else this.submitUpdates(actions, callbacks, extras);
  }
}
