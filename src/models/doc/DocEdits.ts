import { mobileApp } from "../../core/bridges";
import type { Props } from "../../core/classes";
import { all } from "../../core/registry";
import { zorvquib } from "../../core/root";
import { hash } from "../../core/util/hash";
import { string } from "../../core/util/string";
import { page } from "../../host/page";
import { type RequestCallbacks, type ServerError, wrapCallbacks } from "../../host/request";
import type { DataNode, DocumentAnswer, SelectionEvent, TransactionRecord, UnitNode, UpdateIds } from "../document";
import { splitKeys } from "../elementIds";
import type { GridData } from "../gridData";
import { DocChoices } from "./DocChoices";
import type { LayoutCache } from "./DocUnits";
import { GridRows } from "./GridRows";
import { childrenOf, nodeKeyOf, pathFrom } from "./tree";

/** What a widget holds for each edited cell or field. Every edit stores a new record. */
type Edits = Record<string, any>;

/** A widget whose data the user edits. */
export interface TransactionWidget {
  id: string;
  /** Key and definition of its unit. */
  k?: string;
  defn?: { _lkz?: string } | null;
  /** The slice of its data. */
  sid?: number;
  /** The number of the choices from which its rows come; absent where nobody knows. */
  choice?: number;
  /** What is being typed or counted becomes an edit. */
  finishInput?(): void;
  txModel?: unknown;
  /** All edits since the last `clear`, or the given ones, as XML. */
  getUpdates(edits?: Edits): string | undefined;
  /** Forgets all edits. */
  clear(): void;
  updatedCellsMap?: Edits | null;
  /** The user has submitted or discarded the edits, also those that earlier requests had taken along. */
  transactionEnded?(isSubmitted?: boolean): void;
}

const RECALCULATE = 16;
/** Others may have added rows meanwhile. */
const SPARE_ROWS = 1000;

const sliceOf = ({ k, sid }: { k?: string; sid?: unknown }): string => `${k} ${sid ?? ""}`;

/**
 * The part of the document model that takes the user's edits to the server. Every request of the document carries the
 * edits that wait, and an edit is forgotten only when a request that carried it has succeeded.
 */
export abstract class DocEdits extends DocChoices {
  /** Widgets with edits that wait for the next request, in the order of their first edit. */
  declare delta: Set<TransactionWidget>;
  /** Request number → the widgets whose edits it carries, each with these edits. */
  declare pendingUpdate: Map<number, Map<TransactionWidget, Edits>>;
  /** Ids of the widgets whose edits a request discards at this time. */
  txDiscardTargets?: Record<string, unknown>;
  /** State of the transaction that the server holds and that isn't submitted yet. */
  txrcd?: TransactionRecord;
  /**
   * Widgets with edits since the last transaction → the keys of their unit and of what is around it: the buttons that
   * submit and discard name these. Later, the unit may be out of the page's data.
   */
  declare private edited: Map<TransactionWidget, readonly string[]>;
  /** Widget id → place → the last edit there since the last transaction: the server may have it by now. */
  declare private transaction: Record<string, Edits>;
  /** The next request takes along all edits of these widgets, also those that earlier ones have carried. */
  private wholeNext?: Set<TransactionWidget>;
  /** The next request has edits to take although the server is about to leave their rows. */
  private isLastChance = false;
  /** Unit and slice → the rows of an editable grid. */
  declare private rows: Map<string, GridRows>;
  /** The targets whose discarding request is known. */
  private discarded?: Record<string, unknown>;

  override init(props?: Props): void {
    this.delta = new Set();
    this.pendingUpdate = new Map();
    this.edited = new Map();
    this.transaction = {};
    this.rows = new Map();
    super.init(props);
  }

  /** The widget calls it on every edit. */
  deltaUpdate(widget: TransactionWidget): void {
    this.delta.add(widget);
    if (this.edited.has(widget)) return;
    const { k, defn } = widget;
    const layout = this.getLayoutDataNode(defn?._lkz ?? this.currlaykey);
    this.edited.set(widget, k === undefined ? [] : pathFrom(k, layout));
  }

  /**
   * The edit that the widget has just made. Answers false when it comes too late: the server has other rows by now, and
   * people are told.
   */
  noteEdit(widget: TransactionWidget, placeInUnit: string, edit: Edits[string]): boolean {
    const { id } = widget;
    const place = this.findPlace(widget, placeInUnit);
    const edits = (this.transaction[id] ??= {});
    const former = edits[place];
    const original = former ? former.original : edit.r;
    const arrived = former?.hasArrived ? former : former?.arrived;
    edits[place] = edit;
    Object.assign(edit, { place, original, arrived, choice: widget.choice ?? this.choiceNow(widget) });
    // The widget that had the unit before may still have to tell its edits: the one in this place is over.
    this.takeFromWidgets(id, former);
    if (!this.isAtRows || this.isAtRowOf(widget, edit)) return true;
    this.dropLateEdits();
    // The page must have missed something.
    this.controller?.view?.reloadLayout?.();
    return false;
  }

  /** A unit may have had several, which all have its id. */
  private takeFromWidgets(id: string, edit?: Edits[string]): void {
    for (const { id: unit, updatedCellsMap: held } of this.edited.keys()) {
      if (unit === id) for (const key in held) if (held[key] === edit) delete held[key];
    }
  }

  /** Names a value for whatever widget shows the unit later: under other choices the same row is another one. */
  private findPlace(widget: TransactionWidget, place: string): string {
    const choice = widget.choice ?? this.choiceNow(widget);
    return choice ? `${choice}:${place}` : place;
  }

  /** The number of what is chosen for the widget's unit by now. */
  private choiceNow({ k, defn }: TransactionWidget): number {
    return k === undefined ? 0 : this.choiceFor(k, defn?._lkz);
  }

  /** Whether the server has the row. The edit names it by the number that it has there by now. */
  private isAtRowOf(widget: TransactionWidget, edit: Edits[string]): boolean {
    const { choice, context } = edit;
    if (choice !== this.choiceNow(widget)) return false;
    const rows = this.rows.get(sliceOf(widget));
    if (!rows || !context?.goods) return true;
    const number = rows.find(context.goods.id);
    edit.isFound = number !== undefined;
    if (edit.isFound) context.o = number;
    return edit.isFound;
  }

  override storeNode(node: UnitNode, cache: LayoutCache): void {
    super.storeNode(node, cache);
    if (!this.rows.has(sliceOf(node.data))) this.takeRowsOf(node.data, false);
  }

  /** The number by which the server knows the row now. */
  findRow(widget: TransactionWidget, name: string): number | undefined {
    return this.rows.get(sliceOf(widget))?.find(name);
  }

  /** The server shows the row no more. */
  hasLostRow(widget: TransactionWidget, name: string): boolean {
    return !!this.rows.get(sliceOf(widget))?.isComplete && this.findRow(widget, name) === undefined;
  }

  protected override takeRows({ data }: Pick<DocumentAnswer, "data">, isFurther = false): void {
    const take = (node: DataNode) => {
      this.takeRowsOf(node, isFurther);
      childrenOf(node)?.forEach(take);
    };
    for (const layout of data?.layouts ?? []) if (layout.loaded) take(layout);
    this.renumber();
  }

  private takeRowsOf(node: DataNode, isFurther: boolean): void {
    const data = node as GridData;
    if (!data.ghs && data.eg == null) return;
    const slice = sliceOf(node);
    if (!this.rows.has(slice)) this.rows.set(slice, new GridRows());
    const rows = this.rows.get(slice)!;
    rows.take(data, isFurther && !(rows.isOutdated && this.isCalculated(node.k)));
  }

  protected override get hasOpenEdits(): boolean {
    const isOpen = ({ updatedCellsMap }: TransactionWidget) => !hash.isEmpty(updatedCellsMap);
    return [...this.delta].some(isOpen) || [...this.pendingUpdate.values()].some((widgets) => widgets.size);
  }

  protected override get dependsOnRows(): boolean {
    return [...this.edited.keys()].some((widget) => this.rows.has(sliceOf(widget)));
  }

  /** The edits follow their goods. */
  private renumber(): void {
    for (const widget of this.edited.keys()) {
      for (const edit of Object.values(this.transaction[widget.id] ?? {})) {
        this.isAtRowOf(widget, edit);
        if (edit.arrived) this.isAtRowOf(widget, edit.arrived);
      }
    }
  }

  protected override missesRows(): boolean {
    return [...this.edited.keys()].some((widget) => {
      const isOpen = (edit: Edits[string]) => !edit.hasArrived && edit.choice === this.choiceNow(widget);
      const edits = Object.values(this.transaction[widget.id] ?? {}).filter(isOpen);
      return edits.some((edit) => !this.isAtRowOf(widget, edit));
    });
  }

  protected override fetchRows(callbacks: RequestCallbacks, areAllMissing: boolean): boolean {
    const grids = new Map(Array.from(this.edited.keys(), (widget) => [sliceOf(widget), widget]));
    for (const slice of grids.keys()) {
      const rows = this.rows.get(slice);
      if (!rows || (rows.isComplete && !areAllMissing)) grids.delete(slice);
    }
    let open = grids.size;
    for (const [slice, { id: xtabId, k = "", sid: sliceId }] of grids) {
      const rows = this.rows.get(slice)!;
      const success = () => {
        rows.isComplete = true;
        if (!--open) callbacks.success?.({});
      };
      const fetch = { xtabId, nodeKey: k, sliceId, rowPosition: 1, maxRows: rows.count + SPARE_ROWS };
      this.needService().downloadGridData(fetch, { ...callbacks, success });
    }
    return grids.size > 0;
  }

  /** The last edit in that place while the server hasn't got it: data that come meanwhile lack it. */
  getEditUnderWay(widget: TransactionWidget, place: string): any {
    const edit = this.transaction[widget.id]?.[this.findPlace(widget, place)];
    return edit?.hasArrived ? undefined : edit;
  }

  /** Whether people have entered something that was neither submitted nor discarded. What they have taken back doesn't count. */
  hasEdits(): boolean {
    const isChange = ({ v, original }: Edits[string]) => `${v.v}` !== `${original}`;
    return Object.values(this.transaction).some((edits) => Object.values(edits).some(isChange));
  }

  /**
   * Whether the button with that key context would leave out edits that it is to submit, or `all` of them: without a network
   * these wait on the phone, which knows the rows on show alone.
   */
  leavesEdits(keyContext?: string, all = false): boolean {
    if (mobileApp()?.isOnline() !== false) return false;
    const areHere = this.findTargets(keyContext).flatMap((widget) =>
      Object.values(this.transaction[widget.id] ?? {}).map((edit) => this.isAtRowOf(widget, edit)),
    );
    return areHere.includes(false) && !(all && areHere.includes(true));
  }

  /** Ids of the widgets with edits in that unit. Those of closed windows and other layouts may have ended. */
  findEdited(unitKey: string): string[] {
    return [...this.edited].filter(([, path]) => path.includes(unitKey)).map(([{ id }]) => id);
  }

  /** The edited widgets that a button acts on. One without targets acts on all. */
  private findTargets(keyContext?: string): TransactionWidget[] {
    const targets = splitKeys(this.getLayoutUnitDefn(nodeKeyOf(keyContext) ?? "")?.tks);
    const isMeant = (path: readonly string[]) => !targets.length || path.some((key) => targets.includes(key));
    return [...this.edited].filter(([, path]) => isMeant(path)).map(([widget]) => widget);
  }

  /** An edit of the document before would count for the row of this one that has its number. */
  protected override beginRows(): void {
    this.dropEdits();
    super.beginRows();
    this.rows.clear();
    this.takeRows(this);
  }

  /** People have given their edits up: nothing tells or shows them any more. */
  dropEdits(): void {
    for (const widget of this.edited.keys()) {
      widget.clear();
      widget.transactionEnded?.();
    }
    this.delta.clear();
    this.edited.clear();
    this.pendingUpdate.clear();
    this.transaction = {};
  }

  /** The edits that go with a request. Numbers grow from request to request. */
  getTransactionUpdates(request: number): string {
    const { delta, wholeNext, isLastChance, txDiscardTargets: targets } = this;
    this.isLastChance = false;
    const isFirst = targets !== this.discarded;
    this.discarded = targets;
    if (targets) {
      // The first request is the one that discards: with it these edits end.
      if (isFirst) this.addPending(request, this.editedAmong(targets));
      return "";
    }
    const areTaken = !!wholeNext || this.isAtRows || isLastChance;
    this.wholeNext = undefined;
    const widgets = wholeNext ?? delta;
    if (!areTaken || !widgets.size) return "";
    const updates = wholeNext ? this.writeTransaction(wholeNext) : Array.from(delta, (widget) => widget.getUpdates());
    this.addPending(request, widgets);
    const text = updates.join("");
    return text && `<updates>${text}</updates>`;
  }

  /**
   * The next request submits. It takes along what earlier ones carry as well: these may never arrive. Without a network, which
   * may also go while it is on its way, it waits on the phone, and the server may have forgotten by then what it has got. So
   * it holds all that belongs to the button, and nothing else.
   */
  repeatTransactionUpdates(keyContext?: string): void {
    this.getDataService()?.cancelReplaceable?.();
    this.repeatUnderWay();
    this.wholeNext = new Set(this.findTargets(keyContext));
  }

  /** What is being typed or counted becomes an edit. */
  finishInput(): void {
    for (const widget of Object.values(all)) if (widget.txModel === this) widget.finishInput?.();
  }

  /** No edit may be told behind the discard that it ends with. */
  protected override get isOnHold(): boolean {
    return !!this.txDiscardTargets;
  }

  protected override hasLuggage(): boolean {
    this.finishInput();
    return [...this.delta].some(({ updatedCellsMap }) => !hash.isEmpty(updatedCellsMap));
  }

  /** The server enters edits before it makes the change that they come with. */
  protected override leaveRows(): void {
    this.finishInput();
    this.takeEditsAlong();
  }

  protected override takeEditsAlong(): void {
    this.repeatUnderWay();
    this.isLastChance = true;
  }

  protected override arriveAtRows(): void {
    this.dropLateEdits();
  }

  private repeatUnderWay(): void {
    for (const carried of this.pendingUpdate.values()) {
      for (const widget of carried.keys()) this.delta.add(widget);
      this.repeatNewer(carried);
    }
  }

  /** Edits that were made in the old rows after the server had left them, and that no request could take along. */
  private dropLateEdits(): void {
    const late: string[] = [];
    for (const widget of this.edited.keys()) {
      const edits = this.transaction[widget.id];
      for (const place in edits) {
        const edit = edits[place];
        if (edit.hasArrived || this.isAtRowOf(widget, edit)) continue;
        late.push([edit.context?.goods?.text, edit.v.dv ?? edit.v.v].filter((text) => text !== undefined).join(": "));
        if (edit.arrived) edits[place] = edit.arrived;
        else delete edits[place];
        this.takeFromWidgets(widget.id, edit);
      }
    }
    if (!late.length) return;
    const text = "The list had changed before this could be saved. Please enter it again:";
    zorvquib.alert(`${text} ${late.map(string.toMarkup).join(", ")}`);
  }

  /** On its way, a request may be overtaken by the next one: what has been edited since in the same places goes again. */
  private repeatNewer(carried: Map<TransactionWidget, Edits>): void {
    for (const [widget, edits] of carried) {
      for (const { place } of Object.values(edits)) {
        const last = this.transaction[widget.id]?.[place];
        if (!last?.hasArrived || Object.values(edits).includes(last) || !this.isAtRowOf(widget, last)) continue;
        this.repeat(widget, last);
      }
    }
  }

  private repeat(widget: TransactionWidget, edit: Edits[string]): void {
    edit.hasArrived = false;
    (widget.updatedCellsMap ??= {})[edit.place] = edit;
    this.deltaUpdate(widget);
  }

  /** Nobody knows whether the server has discarded these edits. The page still shows them, and so they go out again. */
  private keepDiscarded(targets: Record<string, unknown>): void {
    for (const widget of [...this.edited.keys()]) {
      if (!Object.hasOwn(targets, widget.id)) continue;
      for (const edit of Object.values(this.transaction[widget.id] ?? {})) {
        if (edit.hasArrived && this.isAtRowOf(widget, edit)) this.repeat(widget, edit);
        Object.assign(edit, { hasArrived: false, arrived: undefined });
      }
    }
    if (this.isAtRows) this.dropLateEdits();
  }

  /** Each value once: the last one of the widgets that a unit has had tells for all of them. */
  private writeTransaction(widgets: Iterable<TransactionWidget>): (string | undefined)[] {
    const writers = new Map(Array.from(widgets, (widget) => [widget.id, widget]));
    return Array.from(writers.values(), (widget) => {
      // The server couldn't tell the others from those of the rows that it is at.
      const edits = Object.entries(this.transaction[widget.id] ?? {}).filter(([, edit]) =>
        this.isAtRowOf(widget, edit),
      );
      return widget.getUpdates(Object.fromEntries(edits));
    });
  }

  /** The request succeeded. */
  clearTransactionUpdates(request: number): void {
    this.clearTxDeltaUpdate(request);
  }

  clearTxDeltaUpdate(request: number): void {
    const carried = this.pendingUpdate.get(request);
    if (!carried) return;
    this.pendingUpdate.delete(request);
    this.repeatNewer(carried);
    if (carried.size) for (const rows of this.rows.values()) rows.isOutdated = true;
    for (const [widget, edits] of carried) {
      for (const edit of Object.values(edits)) Object.assign(edit, { hasArrived: true, arrived: undefined });
      const held = widget.updatedCellsMap ?? {};
      for (const key in edits) if (held[key] === edits[key]) delete held[key];
      if (!hash.isEmpty(held)) continue;
      widget.clear();
      this.delta.delete(widget);
    }
  }

  /** The request failed, was cancelled or timed out: its edits go with the next one. */
  resetTransactionUpdates(request: number): void {
    const carried = this.pendingUpdate.get(request);
    if (!carried) return;
    this.pendingUpdate.delete(request);
    for (const widget of carried.keys()) this.delta.add(widget);
    this.repeatNewer(carried);
  }

  /** Submits (8), discards (4) or recalculates (16) the edits of a grid or of a selector's targets. */
  sendTransactionActions(keyContext: string, actions: number, callbacks?: RequestCallbacks): void {
    const own: RequestCallbacks = {
      success: (answer: DocumentAnswer) => void this.transactionUpdate(answer),
      // The service shows no errors of a request that comes with callbacks.
      failure: (error: ServerError) => page.zorvApp.handleError(error),
    };
    const { txrcd, txDiscardTargets: targets } = this;
    let isSent = false;
    const lose = (error?: ServerError) => {
      if (targets && isSent && !Number(error?.code)) this.keepDiscarded(targets);
    };
    const ended: RequestCallbacks = {
      success: (answer?: DocumentAnswer) => {
        if (actions === RECALCULATE) return;
        const isDiscarded = ({ id }: TransactionWidget) => Object.hasOwn(targets!, id);
        const widgets = targets ? [...this.edited.keys()].filter(isDiscarded) : this.findTargets(keyContext);
        this.endTransaction(widgets, !!answer?.["offln"]);
      },
      submission() {
        isSent = true;
      },
      failure: lose,
      canceled: () => lose(),
    };
    const set: RequestCallbacks = this.newCallback(wrapCallbacks(ended, callbacks ?? own));
    const service = this.needService();
    const send = () => service.sendTransactionActions({ keyContext, actions, txrcd }, set);
    const discard = () => {
      this.txDiscardTargets = targets;
      service.cancelReplaceable?.();
      send();
    };
    const act = targets ? discard : send;
    // Without a network the phone does it.
    if (mobileApp()?.isOnline() === false) act();
    else {
      // The answer brings the rows that the server is at. On the way there it may still take edits: they end with the others.
      delete this.txDiscardTargets;
      this.whenAtRows(act, set);
    }
  }

  /** Sends the edits that wait, so that the server calculates with them. */
  sendTransactionUpdates(event: SelectionEvent = {}): void {
    const service = this.needService();
    service.submitUpdates(service.getUpdateTransactionAction(event), this.getSliceCallback(event));
  }

  /** Takes over the answer to a transaction. */
  transactionUpdate(answer: DocumentAnswer, event?: SelectionEvent): UpdateIds | undefined {
    const { data, pukeys, txrcd, puFilters } = answer;
    if (!this.checkStatus(answer) || !data) return undefined;
    this.txrcd = txrcd;
    return this.inLayoutOf(data, () => {
      const targets = this.getTargetDefn(pukeys || event?.tks);
      if (pukeys) for (const key in targets) if (targets[key]?.cek) targets[key].cek = undefined;
      const ids = this.updateDataCache(data, targets, event?.sid, puFilters);
      this.tellPartialUpdate(data, ids, event);
      return ids;
    });
  }

  /** Their edits are over, but for those that are still to go. `isWaiting`: they wait on the phone, without those of other rows. */
  private endTransaction(widgets: readonly TransactionWidget[], isWaiting: boolean): void {
    for (const widget of widgets) {
      const { id } = widget;
      const isLeft = (edit: Edits[string]) => !edit.hasArrived || (isWaiting && !this.isAtRowOf(widget, edit));
      const left = Object.entries(this.transaction[id] ?? {}).filter(([, edit]) => isLeft(edit));
      this.transaction[id] = Object.fromEntries(left);
      widget.transactionEnded?.(!this.txDiscardTargets);
      if (!left.length && hash.isEmpty(widget.updatedCellsMap)) this.edited.delete(widget);
    }
  }

  private editedAmong(targets: Record<string, unknown>): Set<TransactionWidget> {
    const pending = [...this.pendingUpdate.values()].flatMap((widgets) => [...widgets.keys()]);
    return new Set([...this.delta, ...pending].filter(({ id }) => Object.hasOwn(targets, id)));
  }

  private addPending(request: number, widgets: Set<TransactionWidget>): void {
    this.pendingUpdate.set(request, new Map(Array.from(widgets, (widget) => [widget, { ...widget.updatedCellsMap }])));
    this.delta = new Set([...this.delta].filter((widget) => !widgets.has(widget)));
  }
}
