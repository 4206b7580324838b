/**
 * Whether the server is at the rows that the page shows. An edit names its row by a number, which the server reads as another one
 * after a choice, or when it has sorted the rows by what was entered.
 *
 * So a request after which rows may be others takes along all that people have entered. Until it is answered, nothing else
 * does, and the next such request waits. When it gets lost, the server may have heard it all the same: the next request
 * first leads it back to what the page shows.
 *
 * What was chosen counts in the layout in which people asked, and rows are those of the layout that the answer brings:
 * people may have gone on to another one.
 *
 * An answer brings what is on show. Whatever else a choice, a submit or a discard has changed, its panel asks for when it shows
 * (`takeRest`).
 *
 * A newer version takes the document's place only when nothing has come into that since, and what people choose meanwhile
 * waits for it.
 */
import { isOffline, mobileApp } from "../../core/bridges";
import type { Props } from "../../core/classes";
import { page } from "../../host/page";
import { type RequestCallbacks, type RequestRecord, type ServerError, wrapCallbacks } from "../../host/request";
import { type DataNode, type DocumentAnswer, EnumRWUnitType, type LayoutDefinition, type UnitNode } from "../document";
import { type SelectorElement, unionKeys } from "../elementIds";
import type { GridData } from "../gridData";
import type { ResultCallbacks } from "../reports/_ResultSetXt";
import { targetKeysOf } from "../targets";
import { withoutTimeouts } from "./answerStatus";
import { Choices, closure, type FindList, joinElements } from "./Choices";
import { PANEL_SELECTION } from "./DocSlices";
import { DocTransactions } from "./DocTransactions";
import { setDirty } from "./dirtyUnits";
import type { TransactionWidget } from "./edits";
import { Submissions } from "./Submissions";
import { loadingConfig, type ManipulationAction, progressConfig, rendering } from "./service";
import { childrenOf, groupsOf, keysBelow, nodeKeyOf, pathFrom, typeOf } from "./tree";

const { PANEL } = EnumRWUnitType;

/** A grid asks for rows. */
const FETCH = "gridIncrementalFetch";
/** A field has the server calculate. */
const UPDATE = "updateTransaction";
/** Stands for a submit, a discard and other requests that bring all rows anew. */
const TRANSACTION = [{ act: "docTransaction" }];

/** What waits for the rows. Those with callbacks are requests that people wait for: they end when the rows can't be had. */
interface Waiting {
  work(): void;
  callbacks?: RequestCallbacks;
  /** Absent for a submit and the like, which lead to no other layout. */
  actions?: Actions | undefined;
  /** The page is covered: people would go on with what the request is about to change. */
  isCovered?: boolean;
}

/** A request on its way after which rows may be others. */
interface Change {
  record?: RequestRecord;
  /** The grid that asks for rows. */
  nodeKey?: string | undefined;
  /** It only brings some more of them, and no edits go along. */
  isFurther?: boolean;
  /** A choice, a submit or the like: panels out of sight may be others, too. */
  isForAll?: boolean;
}

/** A newer version of the document on its way, and what people have chosen since it was asked for. */
interface NewerVersion {
  waiting: Waiting[];
  /** Shows the layout that they have chosen last. */
  showLayout?(): void;
}

type Actions = readonly ManipulationAction[];
type Send = (set: RequestCallbacks) => void;

/** Milliseconds until it looks again whether people have left the rows of a grid. */
const PAUSE = 50;

const ENTERED = "Something was entered in the document meanwhile. Submit or discard it first.";

const movesIn = (actions: Actions): boolean =>
  actions.some(({ act }) => act === "setCurrentPanel" || act === "setCurrentLayout");

const areOnly = (wanted: string, actions?: Actions): boolean =>
  !!actions?.length && actions.every(({ act }) => act === wanted);

/** The part of the document model that sends choices, and all else after which rows may be others, when it is their turn. */
export abstract class DocChoices extends DocTransactions {
  declare protected underWay: Set<Change>;
  /** What the server may have done that the page doesn't show: such requests got lost, or it is at another layout. */
  protected lost: Actions = [];
  protected isReturning = false;
  declare protected waiting: Waiting[];
  private newerVersion?: NewerVersion | undefined;

  override init(props?: Props): void {
    this.underWay = new Set();
    this.waiting = [];
    super.init(props);
  }

  /** The server reads the numbers of rows as the page does. */
  get isAtRows(): boolean {
    return !this.underWay.size && !this.lost.length;
  }

  protected override get isChanging(): boolean {
    return [...this.underWay].some(({ isForAll }) => isForAll);
  }

  /**
   * No edits go along while the server may be at other rows, or can't hear them. A submit without a network takes them all the
   * same: it waits on the phone, which knows the rows on show.
   */
  override getTransactionUpdates(request: number): string {
    return (this.isAtRows && !isOffline()) || this.submitted ? super.getTransactionUpdates(request) : "";
  }

  // A newer version

  /** The callbacks of a request that runs the document again. */
  protected awaitVersion(callbacks: ResultCallbacks): ResultCallbacks {
    const version: NewerVersion = { waiting: [], ...this.newerVersion };
    this.newerVersion = version;
    const hasNews = this.watchEntries();
    const end =
      <A extends unknown[]>(tell?: (...args: A) => unknown) =>
      (...args: A) => {
        if (this.newerVersion === version) {
          const { waiting, showLayout: work } = version;
          this.newerVersion = undefined;
          this.waiting.push(...waiting, ...(work ? [{ work }] : []));
        }
        try {
          tell?.(...args);
        } finally {
          this.goOn();
        }
      };
    const { success, failure, canceled, prompts } = callbacks;
    return {
      ...callbacks,
      refuse: () => {
        // Another one was asked for since: that one counts.
        if (this.newerVersion !== version) return { handledError: true };
        return hasNews() ? { message: ENTERED } : undefined;
      },
      success: end(success),
      failure: end(failure),
      canceled: end(canceled),
      ...(prompts && { prompts: end(prompts) }),
    };
  }

  get awaitsVersion(): boolean {
    return !!this.newerVersion;
  }

  /** Who chooses a layout while a newer version is on its way is shown it after that. Answers whether one is. */
  showAfterVersion(showLayout: () => void): boolean {
    if (this.newerVersion) this.newerVersion.showLayout = showLayout;
    return this.awaitsVersion;
  }

  // Requests

  /**
   * `send` sends a request with these changes, or one that brings all rows anew. What becomes of it is decided in this order:
   *
   * 1. It waits for a newer version of the document: people choose in that.
   * 2. All rows are asked for in its place: the server would bring further ones in another order than those on the page.
   * 3. It waits for its turn: the server may be at other rows than the page. People's input ends when that has come. What a grid
   *    or a field asks for then goes first, and what has waited behind this one goes after it.
   * 4. It goes at once, since it changes no rows.
   * 5. It takes all edits along, and the next ones wait for its answer.
   */
  sendInTurn(actions: Actions | undefined, callbacks: RequestCallbacks, send: Send, isSilent?: boolean): void {
    const { currlaykey, newerVersion } = this;
    const work = () => this.inLayout(currlaykey, () => this.sendInTurn(actions, callbacks, send, isSilent));
    if (newerVersion && !this.isReturning && actions && (Choices.areIn(actions) || movesIn(actions))) {
      newerVersion.waiting.push({ work, callbacks });
      return;
    }
    const isFetch = areOnly(FETCH, actions);
    // The server sorts anew for a layout of which it has still to hear: further rows would be those of another order.
    if (isFetch && !this.lost.length && this.getDataService()?.isElsewhere) this.leaveRows();
    const sorted = isFetch && !this.underWay.size && this.findSorted(actions![0]!["nodeKey"]);
    if (sorted) {
      callbacks.canceled?.();
      callbacks.complete?.();
      this.news.add(sorted.id);
      this.calculate();
      return;
    }
    const movesRows = this.isReturning || !actions || Choices.areIn(actions) || this.bringsRows(actions);
    // People who are in a field go on there while the server calculates.
    const endsInput = movesRows && !isFetch && !this.isReturning && !areOnly(UPDATE, actions);
    const ahead = endsInput && !this.hasToWait(actions, movesRows) ? this.endInput() : this.waiting.length;
    if (this.hasToWait(actions, movesRows)) {
      this.wait({ work, callbacks, actions, isCovered: !isSilent && !areOnly(UPDATE, actions) }, ahead);
    } else if (!movesRows) {
      const success = (answer: DocumentAnswer) => {
        this.takeChosen(answer, undefined, false);
        // People may have entered something meanwhile.
        if (this.isEdited) this.takeRows(answer, isFetch);
      };
      send(this.inVersion(wrapCallbacks<RequestCallbacks>({ success }, callbacks)));
    } else this.sendWithEdits(actions, callbacks, send);
  }

  /** Whether the server may be at other rows than the page. Without a network nothing waits: the phone has the rows on show. */
  private hasToWait(actions: Actions | undefined, movesRows: boolean): boolean {
    if (this.isReturning || isOffline()) return false;
    if (this.lost.length) return !this.makesUp(actions);
    if (!this.underWay.size) return false;
    // A request that has still to go out may lead to the layout that these are about.
    if (this.waiting.some((one) => one.callbacks && one.actions)) return true;
    // Rows come in the order of others. Beside further ones a calculation would lack its edits.
    const isWithOthers =
      areOnly(FETCH, actions) &&
      [...this.underWay].every((one) => one.nodeKey && !(one.isFurther && this.isCalculating(actions![0]!["nodeKey"])));
    return movesRows && !isWithOthers;
  }

  /** What a grid or a field asks for then goes before all that waits. Answers how many of these requests have to wait as well. */
  private endInput(): number {
    const behind = this.waiting;
    this.waiting = [];
    try {
      this.finishInput();
      return this.waiting.length;
    } finally {
      this.waiting.push(...behind);
    }
  }

  /** `ahead`: how many requests go before it. */
  private wait(request: Waiting, ahead: number): void {
    // The back key stops what people wait for, also a request that was silent so far.
    for (const { record } of this.underWay) if (record) record.config.isAwaited = () => this.isAwaited();
    if (request.isCovered) mobileApp()?.showProgress(loadingConfig().progressStateText!, false);
    this.waiting.splice(ahead, 0, request);
    this.goOn();
  }

  private sendWithEdits(actions: Actions | undefined, callbacks: RequestCallbacks, send: Send): void {
    const isFetch = areOnly(FETCH, actions);
    if (!isFetch && !this.isReturning) this.repeatUnderWay();
    // A grid calculates with its edits when it fetches all rows anew. Further ones must be those of the same calculation.
    const nodeKey: string | undefined = isFetch ? actions![0]!["nodeKey"] : undefined;
    const isForAll = !actions || Choices.areIn(actions);
    const change: Change = { nodeKey, isForAll, isFurther: isFetch && !this.isCalculating(nodeKey) };
    if (change.isFurther) this.underWay.add(change);
    const { currlaykey } = this;
    // Who has asked goes on first.
    const after: RequestCallbacks = {
      success: ({ data }: DocumentAnswer) => {
        // A phone that submits or discards without a network changes nothing else.
        if (!isForAll || (!actions && isOffline())) return;
        const brought = new Set(keysBelow(data));
        this.inLayout(currlaykey, () => this.takeRest(brought, this.getLayoutDataNode(currlaykey)));
      },
      complete: () => {
        this.goOn();
        this.calculate();
      },
    };
    const own = this.follow(change, actions);
    send(wrapCallbacks(wrapCallbacks(own, this.inVersion(callbacks)), after));
  }

  /** An answer about the version before counts no more: it ends as if people had stopped it. */
  private inVersion(callbacks: RequestCallbacks): RequestCallbacks {
    const { choices } = this;
    const { success, canceled } = callbacks;
    const take: RequestCallbacks["success"] = (answer, record) => {
      if (choices === this.choices) success?.(answer, record);
      else canceled?.();
    };
    return { ...callbacks, success: take };
  }

  /**
   * Whether rows may be others after these changes, though they choose nothing: the server may sort them by what people have
   * entered. Those of another layout or panel also depend on the choices before it.
   */
  private bringsRows(actions: Actions): boolean {
    const has = (...acts: string[]) => actions.some(({ act }) => acts.includes(act));
    if (movesIn(actions)) return this.isEdited || !!this.underWay.size || !!this.waiting.length;
    return this.isEdited && has(FETCH, UPDATE);
  }

  /** Whether the grid begins to ask for all rows anew: of several requests for them the first is the calculation. */
  private isCalculating(nodeKey?: string): boolean {
    if ([...this.underWay].some((change) => change.nodeKey === nodeKey)) return false;
    return this.shownWidgets.some(({ k, recalculating }) => k === nodeKey && recalculating);
  }

  /** That grid, where the server has got edits with which it sorts the rows as soon as it is asked for some. */
  private findSorted(nodeKey: string): TransactionWidget | undefined {
    const sorted = this.findUncalculated(({ hasArrived }) => !!hasArrived);
    return sorted.find(({ k, recalculating }) => k === nodeKey && !recalculating);
  }

  /** Whether nothing but rows of that grid got lost. */
  private hasLostOnly(nodeKey?: string): boolean {
    return this.lost.every((one) => one.act === FETCH && one["nodeKey"] === nodeKey);
  }

  /** Whether it doesn't matter any more what became of the lost changes: these ask for the same again, or choose anew there. */
  private makesUp(actions: Actions = []): boolean {
    const [first] = actions;
    if (first?.act === FETCH) return this.hasLostOnly(first["nodeKey"]) && this.isCalculating(first["nodeKey"]);
    return !this.hasOpenEdits && Choices.replace(this.lost, actions);
  }

  /** What becomes of a request after which rows may be others. */
  private follow(change: Change, actions: Actions = TRANSACTION): RequestCallbacks {
    const { choices, lost, isReturning, currlaykey } = this;
    const wasOffline = isOffline();
    const makesUp = isReturning || this.makesUp(actions);
    const state = this.getDataService()?.["stid"];
    const end = () => {
      this.underWay.delete(change);
      // Another version of the document may have come.
      return choices === this.choices;
    };
    const lose = (error?: ServerError) => {
      // What the server itself refuses it hasn't done, and without a network nothing goes out.
      if (!end() || (wasOffline && isOffline()) || isReturning || change.isFurther || Number(error?.code)) return;
      if (!Choices.areIn(actions) && !this.isEdited) return;
      this.lost = [...this.lost, ...actions];
    };
    const success = (answer: DocumentAnswer) => {
      if (!end()) return;
      if (!isReturning) {
        this.inLayout(currlaykey, () => this.takeChoices(actions));
        // Other layouts may have the same selector, or one that it narrows. It doesn't count where its `tsk` is empty.
        const chosen = actions.map(({ nodeKey, keyContext }) => nodeKey ?? nodeKeyOf(keyContext));
        const keys = [...closure(unionKeys(...chosen), (key) => this.findFollowing(key))];
        const isMeant = ({ k, units }: LayoutDefinition) =>
          k === currlaykey || keys.some((key) => units?.[key] && units[key]["tsk"] !== "");
        if (Choices.areIn(actions)) for (const { k } of this.defn?.layouts?.filter(isMeant) ?? []) this.outdate(k);
      } else {
        if (!this.choices.findWayBack(this.lost) && answer.stid !== state) choices.takeUnknown();
        this.leaveHidden();
      }
      if (makesUp && this.lost === lost) this.lost = [];
      this.takeChosen(answer, actions, isReturning || Choices.areIn(actions));
      this.takeRows(answer, !!change.isFurther);
    };
    return withoutTimeouts({
      submission: (_id, _isAgain, record) => {
        change.record = record;
        this.underWay.add(change);
      },
      success,
      failure: lose,
      canceled: () => {
        lose();
        // People have stopped what waited for it, too.
        this.endWaiting();
      },
    });
  }

  private takeChoices(actions: Actions): void {
    const { currlaykey } = this;
    const findList: FindList = (key) => {
      const { defn, data } = this.findUnitNode(key) ?? {};
      // Where the server searches, nobody here knows all of them.
      if (!data || defn?.["sos"]) return undefined;
      return { elements: data["elms"] ?? [], path: pathFrom(key, this.getLayoutDataNode(currlaykey)) };
    };
    this.choices.take(actions, currlaykey, (key) => this.findFollowing(key), findList);
  }

  private findFollowing(selectorKey: string): string | undefined {
    const { layouts = [] } = this.defn ?? {};
    // What filters a dataset changes all layouts.
    if (layouts.some((layout) => this.filtersDataset(selectorKey, layout)))
      return unionKeys(...layouts.map(({ k }) => k));
    const found = layouts.flatMap(({ units, cgbMap }) => {
      const unit = units?.[selectorKey];
      return (unit?.tks ?? unit?.["cgb"]) === undefined ? [] : targetKeysOf(unit!, cgbMap);
    });
    return found.length ? unionKeys(...found) : undefined;
  }

  /** Whether it is a selector of that layout, or a grid in which people choose, that works on a dataset. */
  private filtersDataset(key: string, { k, units }: LayoutDefinition): boolean {
    if (units?.[key]?.["dsTks"]) return true;
    const { gts } = (this.dataCache?.[k]?.[this.buildId({ k: key, wid: 1 }, k)]?.data ?? {}) as GridData;
    return [...(gts?.row ?? []), ...(gts?.col ?? [])].some(({ sc }) => sc?.isUConDS);
  }

  /** Takes note of what selectors have chosen, also where nobody has looked so far. */
  protected readChoices(node: DataNode, layoutKey: string): void {
    this.beginChoices(node, this.getRawLayoutUnitDefn(node.k, this.defn, layoutKey));
    for (const child of childrenOf(node) ?? []) this.readChoices(child, layoutKey);
  }

  /** Names what is chosen for a unit, the same whenever the document is opened. */
  nameChoice(key: string, layoutKey = this.currlaykey): string {
    const layout = this.getLayoutDataNode(layoutKey);
    if (layout) this.readChoices(layout, layoutKey);
    const chosen = this.choices.nameFor(pathFrom(key, layout), (selector) => this.findFollowing(selector));
    return [...Object.values(groupsOf(layout)), chosen].filter((name) => name).join();
  }

  /**
   * The layouts that have come after these changes tell which groups show, and what selectors have chosen: a choice of one may lead
   * to another one below it. `isNews`: it may be so only since these changes.
   */
  protected takeChosen({ data }: DocumentAnswer, actions?: Actions, isNews = true): void {
    for (const layout of data?.layouts ?? []) {
      if (!layout.loaded) continue;
      this.choices.takeGroups(layout, actions);
      this.inLayout(layout.k, () => {
        const chosen = this.findChosen(layout, layout.k);
        // Otherwise it was so already when the rows on the page came.
        const rows = isNews || !chosen.length ? [] : this.findRows(({ k, data }) => data.choice === this.choiceFor(k));
        this.takeChoices(chosen);
        this.keepRows(rows);
      });
    }
  }

  /** What the server has chosen in the selectors below a node of that layout, and people haven't. */
  protected findChosen(node: DataNode, layoutKey: string): ManipulationAction[] {
    const below = childrenOf(node)?.flatMap((child) => this.findChosen(child, layoutKey)) ?? [];
    const elements: SelectorElement[] | undefined = node["ces"];
    if (!elements) return below;
    const { ckey: ctlKey, ck: keyContext, ct, include } = this.getRawLayoutUnitDefn(node.k, this.defn, layoutKey) ?? {};
    // Panels are no elements.
    if (Number(ct) === PANEL_SELECTION || !this.choices.differ(ctlKey, elements)) return below;
    const elemList = joinElements(elements.map(({ v }) => v));
    return [...below, { act: "setSelectorElements", keyContext, ctlKey, elemList, include }];
  }

  /** The units of the layout on show with rows in which people can enter something. */
  private findRows(isMeant: (row: UnitNode) => boolean): UnitNode[] {
    const nodes = Object.values(this.getLayoutDataCache(this.currlaykey) ?? {});
    return nodes.filter((node) => node.data.choice !== undefined && isMeant(node));
  }

  /** These rows belong to what is chosen now: the server has left them as they are. */
  private keepRows(units: readonly UnitNode[]): void {
    const layout = this.getLayoutDataNode(this.currlaykey);
    for (const { k, id, data } of units) {
      const path = pathFrom(k, layout);
      if (!path.length || data.choice === this.choices.of(path)) continue;
      this.choices.keep(path, data.choice!);
      for (const widget of this.edited.keys()) if (widget.id === id) this.checkRows(widget, data as GridData);
    }
  }

  /**
   * What the answer has left as it is on show, or in windows that have closed, is still so, unless it comes anew. A panel out of
   * sight of which it lacks something asks for all that it holds when it shows: texts may have changed as well, and nothing says
   * which.
   */
  private takeRest(brought: ReadonlySet<string>, node?: DataNode): void {
    const { selKey = node?.selKey, lastChosen = selKey } = (node && this.getLayoutUnitDefn(node.k)) ?? {};
    for (const child of childrenOf(node) ?? []) {
      const { k } = child;
      const isPanel = typeOf(this.getLayoutUnitDefn(k)) === PANEL;
      // The answer may bring the panel to which people are on their way, in place of the one on show.
      const isSure = !isPanel || (k === selKey && k === lastChosen);
      if (!isSure && keysBelow(child).some((key) => !brought.has(key))) setDirty(this, k, true);
      if (isPanel && k !== selKey) continue;
      const unit = this.getLayoutDataCache(this.currlaykey)?.[this.getWidgetId(child)];
      if (unit?.data.choice !== undefined && unit.data.choice !== this.choiceFor(k)) {
        // The answer brings the panel at which the server is. The one on show comes with the next request.
        if (this.getDataService()?.mayBeElsewhere) this.leaveRows(true);
        else this.keepRows([unit]);
      }
      this.takeRest(brought, child);
    }
  }

  /**
   * The page stays at its rows, though the server may be at others: the next request leads it back. `areOld`: it brings them anew,
   * also where nobody has entered anything.
   */
  leaveRows(areOld = false): void {
    if (areOld || this.isEdited) this.lost = [...this.lost, { act: "setCurrentLayout", unitKey: this.currlaykey }];
  }

  // What waits

  /** Does the work when the server is at the rows that the page shows, which is nearly always at once. */
  whenAtRows(work: () => void): void {
    if (this.isAtRows) work();
    else this.waiting.push({ work });
  }

  /** Grids and fields with news have the server calculate with them, when it is at the rows of the page. */
  calculate(): void {
    const due = this.findUncalculated().filter(({ id, recalculating }) => this.news.has(id) && !recalculating);
    const widgets = due.filter(({ keepsRows }) => !keepsRows);
    if (widgets.length < due.length) this.later("calculate", { after: PAUSE, name: "calculate" });
    if (this.underWay.size || !widgets.length) return;
    const isAtLayout = widgets.every(({ k }) => this.hasLostOnly(k));
    // Nothing leads the server back without a network: the edits stay news.
    if (!isAtLayout && isOffline()) {
      for (const widget of widgets) widget.markOutdated?.();
      return;
    }
    for (const { id } of widgets) this.news.delete(id);
    // What an earlier request still carries would be missing in the sums.
    this.repeatUnderWay();
    // No edits go along when the server has to be led back to the rows first: it is news then that it is there.
    const renew = () => {
      for (const { id } of widgets) this.news.add(id);
    };
    if (this.lost.length) this.waiting.push({ work: renew });
    if (!isAtLayout) this.goBack(false);
    else for (const widget of widgets) widget.autoRefresh!();
  }

  protected goOn(): void {
    if (this.underWay.size) return;
    while (this.isAtRows && this.waiting.length) {
      const { work, isCovered } = this.waiting.shift()!;
      // The request itself covers the page from now on.
      if (isCovered) mobileApp()?.hideProgress();
      work();
    }
    if (!this.lost.length || !this.waiting.some(({ callbacks }) => callbacks)) return;
    // It covers the page: for rows that nobody has asked for it waits until people have left their number.
    const isAsked = this.isEnding || this.waiting.some(({ isCovered }) => isCovered);
    if (isAsked || !this.shownWidgets.some(({ keepsRows }) => keepsRows)) this.goBack(true);
    else this.later(() => this.goOn(), { after: PAUSE, name: "goOn" });
  }

  /** The rows can't be had, or people don't wait for them any more. */
  protected endWaiting(error?: ServerError): void {
    const ended = this.waiting.filter(({ callbacks }) => callbacks);
    this.waiting = this.waiting.filter(({ callbacks }) => !callbacks);
    for (const { callbacks, isCovered } of ended) {
      if (isCovered) mobileApp()?.hideProgress();
      if (error) callbacks!.failure?.(error);
      else callbacks!.canceled?.();
      callbacks!.complete?.();
    }
    for (const widget of this.findUncalculated()) widget.markOutdated?.();
  }

  /** Nothing submits them any more, as if people had pressed the back key: what waits for its turn ends with the others. */
  override dropEdits(): void {
    for (const { record } of this.underWay) {
      if (!record) continue;
      page.zorvApp.serverProxy!.deleteRequest(record.id);
      record.callback.canceled!();
    }
    super.dropEdits();
  }

  // The way back

  /** Leads the server back to what the page shows. What has no name there, the page shows as the server has it. */
  protected goBack(isAwaited: boolean): void {
    const callbacks: RequestCallbacks = {
      // What is to be submitted may have to look for its rows first.
      success: () => {
        for (const widget of this.shownWidgets) widget.fetchAwaited?.();
      },
      failure: (error) => this.endWaiting(error),
    };
    // A submit that waits for it covers the page until its own end.
    const wait = this.isEnding ? undefined : progressConfig();
    const config = { ...wait, isAwaited: () => this.isAwaited(), noErrorMessage: !isAwaited };
    const back = this.choices.findWayBack(this.lost);
    this.isReturning = true;
    if (back && !this.isEdited && !Choices.sort(this.lost) && !movesIn(this.lost)) {
      this.needService().submitUpdates(back, callbacks, { config, params: { suppressData: true } });
    } else {
      const layout = { act: "setCurrentLayout", unitKey: this.currlaykey };
      this.fetchWhole([layout, ...(back ?? [])], callbacks, config);
    }
    this.isReturning = false;
  }

  /** Makes these changes and brings the whole layout. */
  protected fetchWhole([first, ...others]: Actions, callbacks: RequestCallbacks, config = progressConfig()): void {
    const whole = { disablePU: true, suppressIW: true, restoreIW: true };
    this.needService().submitUpdates(
      [{ ...first!, disablePU: true }, ...others.map((action) => ({ ...action, usePartialUpdate: "0" }))],
      wrapCallbacks(this.getSliceCallback(whole), callbacks),
      { config, params: { disablePU: true }, ...rendering(3) },
    );
  }

  /** Another document, or another version of it, has taken the place of this one. */
  protected beginRows(): void {
    // An edit of the document before would count for the row of this one that has its number.
    super.dropEdits();
    this.choices = this.choices.renew();
    this.submissions = new Submissions();
    this.underWay.clear();
    this.lost = [];
  }
}
