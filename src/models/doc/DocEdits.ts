/**
 * The way of an edit to the server:
 * 1. Its widget keeps it in `updatedCellsMap` and waits in `delta`. The phone app hears of it at once.
 * 2. The next request, whatever it asks, takes it along, unless there is no network. Answered: the edit has arrived, and isn't
 *    told any more. Failed: the widget waits again. One value may set another, as a total and its rows do: what people have
 *    entered last is told last (`inTurn`), and follows what is told again (`tellSince`). A value is set, not added: twice is once.
 * 3. A submit takes along what is left. Without a network it tells all of `transaction`, for the phone to keep.
 *    `DocTransactions` tells how it ends.
 *
 * In a grid that the server calculates (`txar`) the edit doesn't wait for others: 250 ms later the grid asks for its rows
 * again (`DocChoices.calculate`). That request is the one of step 2, and its answer has the new sums. Only `news` let it
 * ask: that an edit was made, has arrived or has found its row. So when a calculation fails, the old sums stay and are
 * marked, until people edit on or have something else take the edits along.
 *
 * An edit names its row and column by numbers, and after any answer others may have these. It stays with its goods: so we
 * call whatever a row is about. Therefore each answer with rows gives it the numbers that its row and column have now
 * (`checkRows`). Where they aren't in it, the edit is away: it isn't sent before rows with them come, which its grid has
 * fetched, and people hear of it when none can come any more. While rows may be changing, no other request takes edits along
 * (`DocChoices`).
 *
 * A newer version of the document doesn't take the place of one into which something has come since it was asked for
 * (`watchEntries`). Whatever changes something in a layout that isn't on show has that come anew when people return to it
 * (`outdate`).
 */
import { isOffline } from "../../core/bridges";
import type { Props } from "../../core/classes";
import { all } from "../../core/registry";
import { zorvquib } from "../../core/root";
import { hash } from "../../core/util/hash";
import { string } from "../../core/util/string";
import { page } from "../../host/page";
import {
  type DataNode,
  type DocumentAnswer,
  EnumRWUnitType,
  type SelectionEvent,
  type TransactionRecord,
} from "../document";
import { nameRows, numberRows, type RowName } from "../grid/rowNames";
import type { GridData } from "../gridData";
import { DocSlices } from "./DocSlices";
import { type Edit, type Edits, inTurn, isChange, isTakenBack, type TransactionWidget } from "./edits";
import { nameEdit, Submissions } from "./Submissions";
import { childrenOf, pathFrom, typeOf } from "./tree";

const { TEXTFIELD, GRIDGRAPH } = EnumRWUnitType;

/** Where the column of a value stands by now, or -1 when the server has filtered it away. */
export const findColumn = ({ columns }: RowName, before: RowName, column: number): number =>
  columns[column] === before.columns[column] ? column : columns.indexOf(before.columns[column]!);

/** Names a value for whatever widget shows the unit later: under other choices the same row is another one. */
const writeChoice = (place: string, choice: number): string => (choice ? `${choice}:${place}` : place);

/** It names its row and its column by these numbers from now on. */
function moveTo(row: number, column: number | undefined, edit: Edit): void {
  Object.assign(edit.context!, { o: row, co: column });
  edit.isAway = false;
  const { update } = edit;
  if (!update || !("cells" in update)) return;
  for (const cell of update.cells) {
    cell.rowOrdinal = row;
    if (column !== undefined) cell.colOrdinal = column;
  }
}

/** Those whose rows have a number: the server couldn't tell the others from the edits of the rows that it is at. */
const withoutAway = (edits?: Edits | null): Edit[] => Object.values(edits ?? {}).filter(({ isAway }) => !isAway);

/** What a request takes along. */
type Carried = ReadonlyMap<TransactionWidget, Edit[]>;

/** What is told of a widget at once. */
interface Turn {
  widget: TransactionWidget;
  edits: Edit[];
}

/**
 * A field has one entry, and of a list the first one counts: it goes as a whole. But two lists may show the same goods, each
 * under a name of its own: where people have counted in both, all entries are told in their order, and a list has several turns.
 */
export function findTurns(entries: Turn[]): Turn[] {
  const turnOf = ({ edits }: Turn) => inTurn(edits)[0]?.nth ?? 0;
  const counted = entries.filter(({ edits }) => edits.some(({ context }) => context?.row));
  if (new Set(counted.map(({ widget }) => widget.id)).size < 2) return entries.sort((a, b) => turnOf(a) - turnOf(b));
  const turns = entries.filter(({ edits }) => !edits.length);
  const all = entries.flatMap(({ widget, edits }) => edits.map((edit) => ({ widget, edit })));
  for (const { widget, edit } of all.sort((a, b) => (a.edit.nth ?? 0) - (b.edit.nth ?? 0))) {
    if (turns.at(-1)?.widget !== widget) turns.push({ widget, edits: [] });
    turns.at(-1)!.edits.push(edit);
  }
  return turns;
}

/** The part of the document model that takes the user's edits to the server. */
export abstract class DocEdits extends DocSlices {
  /** Widgets with edits that wait for the next request, in the order of their first edit. */
  declare delta: Set<TransactionWidget>;
  /** Request number → the widgets whose edits it carries, each with these edits. */
  declare pendingUpdate: Map<number, Carried>;
  /** Ids of the widgets whose edits a request discards at this time. */
  txDiscardTargets?: Record<string, unknown>;
  /** State of the transaction that the server holds and that isn't submitted yet. */
  txrcd?: TransactionRecord;
  /**
   * Widgets with edits since the last transaction → the keys of their unit and of what is around it: the buttons that
   * submit and discard name these. Later, the unit may be out of the page's data.
   */
  declare protected edited: Map<TransactionWidget, readonly string[]>;
  /** Widget id → place → the last edit there since the last transaction: the server may have it by now. */
  declare protected transaction: Record<string, Edits>;
  declare submissions: Submissions;
  private entries = 0;
  /** What has told an edit at once → that edit. */
  declare private told: WeakMap<object, Edit>;
  /** Ids of the widgets with an edit that was made, can go or has arrived since the server was last asked to calculate. */
  declare protected news: Set<string>;
  /** A submit or discard is on its way: nothing may be entered, or submitted, until the server has answered. */
  isEnding = false;
  /** The next request submits these. */
  protected submitted?: TransactionWidget[] | undefined;
  /** The last submit has told the whole transaction. */
  protected hasToldAll = false;
  /** The phone has kept a part of the last submit, whatever it says of its network: the next one tells all, or nothing. */
  protected isPartKept = false;
  /** Number of the last request that has brought edits to the server. */
  private lastRequest = 0;

  override init(props?: Props): void {
    this.delta = new Set();
    this.pendingUpdate = new Map();
    this.edited = new Map();
    this.transaction = {};
    this.submissions = new Submissions();
    this.told = new WeakMap();
    this.news = new Set();
    super.init(props);
  }

  /** Whether people are at the document: elsewhere they have waits of their own. */
  isOnShow(): boolean {
    return this.controller?.isCurrent?.() !== false;
  }

  /** Whether people wait at the document: who has gone elsewhere, or leaves a question that has come up over a submit, stops nothing. */
  isAwaited(): boolean {
    return this.isOnShow() && !(this.isEnding && page.zorvApp.isAsking?.());
  }

  // An edit

  /** The widget calls it on every edit. */
  deltaUpdate(widget: TransactionWidget): void {
    this.delta.add(widget);
    this.edited.set(widget, this.pathOf(widget));
  }

  /** Where the widget's unit stood when its first edit was made: by now, the page's data may lack it. */
  protected pathOf(widget: TransactionWidget): readonly string[] {
    const { k, defn } = widget;
    const find = () => (k === undefined ? [] : pathFrom(k, this.getLayoutDataNode(defn?._lkz ?? this.currlaykey)));
    return this.edited.get(widget) ?? find();
  }

  /** The edit that the widget has just made. */
  noteEdit(widget: TransactionWidget, placeInUnit: string, edit: Edit): void {
    const { id } = widget;
    const now = this.choiceNow(widget);
    const { choice = now } = widget;
    const place = writeChoice(placeInUnit, choice);
    const edits = (this.transaction[id] ??= {});
    const former = edits[place];
    edits[place] = edit;
    edit.place = place;
    edit.nth = ++this.entries;
    edit.original = former ? former.original : edit.r;
    edit.wasTold = former?.wasTold;
    edit.lastArrived = former?.hasArrived ? former : former?.lastArrived;
    edit.choice = choice;
    edit.chosen = choice === now ? this.choices.copyFor(this.pathOf(widget)) : undefined;
    edit.isUnseen = widget.destroyed;
    edit.isAway = choice !== now || !!edit.context?.isFormer || !!widget.awaitsRow?.(edit.context?.o);
    if (edit.update) this.told.set(edit.update, edit);
    this.news.add(id);
    // The widget that had the unit before may still have to tell its edits: the one in this place is over.
    this.takeFromWidgets(id, former);
  }

  /** A unit may have had several, which all have its id. */
  private takeFromWidgets(id: string, edit?: Edit): void {
    if (!edit) return;
    const { key = edit.place! } = edit;
    for (const { id: unit, updatedCellsMap: held } of this.edited.keys()) {
      if (unit === id && held?.[key] === edit) delete held[key];
    }
  }

  /** The number of what is chosen for the widget's unit by now. Fields have keys for their values, whatever is chosen. */
  private choiceNow(widget: TransactionWidget): number {
    return typeOf(widget.defn ?? undefined) === TEXTFIELD ? 0 : this.choices.of(this.pathOf(widget));
  }

  /** The last edits in all places of the widget's unit since the last transaction. */
  protected lastOf({ id }: TransactionWidget): Edit[] {
    return Object.values(this.transaction[id] ?? {});
  }

  /** These, and those that the server has there. */
  protected editsOf(widget: TransactionWidget): Edit[] {
    return this.lastOf(widget).flatMap((edit) => (edit.lastArrived ? [edit, edit.lastArrived] : edit));
  }

  /** The former number of a row whose goods an edit of the widget waits for. */
  findAwaited(widget: TransactionWidget): number | undefined {
    const isMeant = ({ isAway, hasArrived, choice }: Edit) => isAway && !hasArrived && choice === widget.choice;
    return this.lastOf(widget).find(isMeant)?.context?.o;
  }

  /** Whether the edit that the widget tells with this record has still to go, and can: also one that it hasn't noted here. */
  isOpen({ id }: TransactionWidget, update: object): boolean {
    const edit = this.told.get(update);
    return !edit || (this.transaction[id]?.[edit.place!] === edit && !edit.hasArrived && !edit.isAway);
  }

  /** Whether people have entered something since the last transaction. */
  protected get isEdited(): boolean {
    return this.edited.size > 0;
  }

  /** Whether edits have still to arrive. */
  get hasOpenEdits(): boolean {
    return this.allEdits.some(({ hasArrived }) => !hasArrived);
  }

  /**
   * The last edit in that place, until the server and the data on the page have it; or the one that was submitted without a
   * network (it "has arrived"): data that come meanwhile lack it. The same goods may show in another list, by another name, or
   * under another choice: where they bring a `value` that people have entered since, that holds.
   */
  getEditUnderWay(widget: TransactionWidget, placeInUnit: string, value?: unknown): any {
    const place = writeChoice(placeInUnit, widget.choice ?? this.choiceNow(widget));
    const edit = this.transaction[widget.id]?.[place];
    if (edit && !edit.hasArrived) return edit;
    // Widgets show one that "has arrived" as no change.
    if (edit) return edit.isUnseen && !edit.isIncluded ? { ...edit, hasArrived: false } : undefined;
    const submitted = this.submissions.find(nameEdit(widget.id, place));
    // These are as before it, whatever people have entered for goods of the same name.
    if (!submitted || `${value}` === `${submitted.original}`) return submitted;
    const isSince = (one: Edit) => one.nth! > submitted.nth! && `${one.v.v}` === `${value}`;
    return [...this.submissions.told, ...this.allEdits].some(isSince) ? undefined : submitted;
  }

  /** Whether rows of the widget show what was submitted without a network: the server calculates without it. */
  showsSubmitted(widget: TransactionWidget): boolean {
    return this.submissions.showIn(widget.id, widget.choice ?? this.choiceNow(widget));
  }

  /** Whether people have entered something that was neither submitted nor discarded. */
  hasEdits(former?: ReadonlySet<Edit>): boolean {
    return this.allEdits.some((edit) => isChange(edit) && !former?.has(edit));
  }

  /** The last one in each place since the last transaction. */
  protected get allEdits(): Edit[] {
    return Object.values(this.transaction).flatMap((edits) => Object.values(edits));
  }

  /** The answer tells whether something has come in since that is still open, also a transaction that was opened again. */
  protected watchEntries(): () => boolean {
    const { txrcd } = this;
    const former = new Set(this.allEdits);
    return () => {
      const isTyping = this.shownWidgets.some((widget) => widget.isTyping);
      if (!isTyping) this.finishInput();
      return isTyping || (!!this.txrcd && this.txrcd !== txrcd) || this.hasEdits(former);
    };
  }

  /** The widgets on the page in which people edit this document. */
  protected get shownWidgets(): TransactionWidget[] {
    return Object.values(all).filter(({ txModel }) => txModel === this);
  }

  /** What is being typed or counted becomes an edit. */
  finishInput(): void {
    for (const widget of this.shownWidgets) widget.finishInput?.();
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

  // Its request

  /** The edits that go with a request. Numbers grow from request to request. */
  getTransactionUpdates(request: number): string {
    const { delta, submitted } = this;
    this.submitted = undefined;
    if (this.txDiscardTargets) return "";
    const widgets = [...(submitted ?? delta)];
    const tellsAll = !!submitted && (isOffline() || this.isPartKept);
    if (submitted) {
      const hasArrived = () => widgets.some((widget) => this.lastOf(widget).some((edit) => edit.hasArrived));
      this.hasToldAll = tellsAll || !hasArrived();
      this.isPartKept = false;
    }
    if (!widgets.length) return "";
    const entries = widgets.map((widget) => ({ widget, edits: withoutAway(widget.updatedCellsMap) }));
    const turns = findTurns(tellsAll ? this.findAll(entries) : entries);
    const updates = turns.map(({ widget, edits }) => widget.getUpdates(edits, tellsAll));
    for (const edit of turns.flatMap(({ edits }) => edits)) edit.wasTold ||= !isTakenBack(edit);
    this.pendingUpdate.set(request, new Map(entries.map(({ widget, edits }) => [widget, edits])));
    for (const widget of widgets) {
      if (!Object.values(widget.updatedCellsMap ?? {}).some(({ isAway }) => isAway)) delta.delete(widget);
    }
    const text = updates.join("");
    return text && `<updates>${text}</updates>`;
  }

  /** With what the server has got of them. Each value once: of the widgets that a unit has had, the last one tells for all of them. */
  private findAll(entries: Turn[]): Turn[] {
    const writers = new Map(entries.map((entry) => [entry.widget.id, entry]));
    return Array.from(writers.values(), ({ widget, edits }) => {
      const noted = this.lastOf(widget).filter(({ isAway }) => !isAway);
      // Of some the widget may have told nothing.
      return { widget, edits: [...noted, ...edits.filter(({ place }) => place === undefined)] };
    });
  }

  /** Sends the edits that wait, so that the server calculates with them. People are at the next field already. */
  sendTransactionUpdates(event: SelectionEvent = {}): void {
    const service = this.needService();
    const extras = { config: { isAwaited: () => false, noErrorMessage: true } };
    service.submitUpdates(service.getUpdateTransactionAction(event), this.getSliceCallback(event), extras);
  }

  /** The request succeeded. */
  clearTransactionUpdates(request: number): void {
    this.clearTxDeltaUpdate(request);
  }

  clearTxDeltaUpdate(request: number): void {
    const carried = this.pendingUpdate.get(request);
    this.pendingUpdate.delete(request);
    // The server may have heard it last.
    if (request < this.lastRequest) this.tellSince(carried);
    else if (carried) this.lastRequest = request;
    this.noteArrived(carried);
  }

  protected noteArrived(carried?: Carried): void {
    for (const [widget, edits] of carried ?? []) {
      for (const edit of edits) {
        this.news.add(widget.id);
        Object.assign(edit, { hasArrived: true, lastArrived: undefined });
        const last = this.transaction[widget.id]?.[edit.place!];
        if (last && last !== edit) last.lastArrived = edit;
      }
      const held = widget.updatedCellsMap ?? {};
      for (const key in held) if (edits.includes(held[key]!)) delete held[key];
      if (!hash.isEmpty(held)) continue;
      widget.clear();
      this.delta.delete(widget);
    }
  }

  /** Those on show that the server calculates, with an edit since which no rows have come, whatever has taken it along. */
  protected findUncalculated(isMeant = (_edit: Edit) => true): TransactionWidget[] {
    // What the server has got of a field or a mark needs no rows.
    const needsRows = ({ context, hasArrived, isAway, isIncluded }: Edit) =>
      hasArrived ? !isIncluded && context?.o !== undefined && !context.rowop : !isAway;
    const edited = [...this.edited.keys()].filter((widget) =>
      this.editsOf(widget).some((edit) => needsRows(edit) && isMeant(edit)),
    );
    const shown = new Set<TransactionWidget | undefined>(edited.map(({ id }) => all[id]));
    return [...shown].filter((widget) => !!widget?.txar) as TransactionWidget[];
  }

  /** The request failed, was cancelled or timed out: its edits go with the next one. */
  resetTransactionUpdates(request: number): void {
    const carried = this.pendingUpdate.get(request);
    this.pendingUpdate.delete(request);
    this.repeat(carried);
  }

  /** The next request takes along what earlier ones carry as well: these may never arrive. */
  protected repeatUnderWay(): void {
    for (const carried of this.pendingUpdate.values()) this.repeat(carried);
  }

  private repeat(carried?: Carried): void {
    for (const widget of carried?.keys() ?? []) this.delta.add(widget);
    this.tellSince(carried);
  }

  /** What people have entered since these edits goes again after them: it may stand in the same place, or be set by one of them. */
  private tellSince(carried?: Carried): void {
    const edits = [...(carried?.values() ?? [])].flat();
    const first = Math.min(...edits.map(({ nth = Number.POSITIVE_INFINITY }) => nth));
    const isSince = (edit: Edit) => edit.hasArrived && !edit.isAway && edit.nth! > first && !edits.includes(edit);
    for (const widget of this.edited.keys()) this.tellAgain(widget, this.lastOf(widget).filter(isSince));
  }

  /** Nobody knows whether the server has these any more. */
  protected tellAgain(widget: TransactionWidget, edits: readonly Edit[]): void {
    for (const edit of edits) {
      if (edit.hasArrived) (widget.updatedCellsMap ??= {})[edit.place!] = Object.assign(edit, { key: undefined });
      Object.assign(edit, { hasArrived: false, lastArrived: undefined, isIncluded: false });
      this.delta.add(widget);
    }
  }

  // Rows that have moved

  /** An answer brings rows of the layout that it names. `isFurther`: all others stay where they were. */
  protected takeRows(answer: DocumentAnswer, isFurther: boolean): void {
    this.inLayoutOf(answer.data, () => this.takeRowsHere(answer, isFurther));
  }

  private takeRowsHere({ data, defn, offln }: DocumentAnswer, isFurther: boolean): void {
    // Without a network the phone has the first rows of a grid alone, in the order that they had.
    const isPart = isFurther || !!offln;
    /** No rows will come for them. */
    const gone = new Set<Edit>();
    for (const widget of this.edited.keys()) {
      const choice = this.choiceNow(widget);
      for (const edit of this.editsOf(widget))
        if (edit.choice !== choice) gone.add(Object.assign(edit, { isAway: true }));
    }
    // Another layout may have a unit with the same key.
    const isHere = ({ defn }: TransactionWidget) => (defn?._lkz ?? this.currlaykey) === this.currlaykey;
    // Those on show may have their first edit under way.
    const widgets = [...new Set([...this.edited.keys(), ...this.shownWidgets])].filter(isHere);
    const take = (node: DataNode) => {
      // The parts of a grid-graph may have its key, another one or none.
      const isPair = typeOf(this.getLayoutUnitDefn(node.k)) === GRIDGRAPH;
      const rows = (isPair && childrenOf(node)?.[0]) || node;
      const isMeant = ({ k, sid }: TransactionWidget) => k === node.k && `${sid ?? ""}` === `${rows["sid"] ?? ""}`;
      for (const widget of widgets.filter(isMeant)) {
        this.checkRows(widget, rows as GridData, isPart);
        const { bc = 0, tc = 0 } = (rows as GridData).rw?.row ?? {};
        if (bc >= tc) for (const edit of this.editsOf(widget)) gone.add(edit);
      }
      if (!isPair) childrenOf(node)?.forEach(take);
    };
    const loaded = data?.layouts?.filter((layout) => layout.loaded) ?? [];
    loaded.forEach(take);
    this.dropLateEdits((edit) => gone.has(edit));
    if (isFurther || !loaded.length || !this.hasOpenEdits) return;
    // It lacks what the server hasn't got yet: it comes anew when people return to it.
    for (const one of [this.getCurrentLayoutDef(), ...(defn?.layouts ?? [])]) if (one) one.isOutdated = true;
  }

  /** Something has changed in that layout. One that isn't on show comes anew when people return to it. */
  protected outdate(layoutKey = this.currlaykey): void {
    const defn = layoutKey === this.currlaykey ? undefined : this.getLayoutDefn(layoutKey);
    if (defn) defn.isOutdated = true;
  }

  /** The server is at the rows on show. Those of other layouts it may have sorted: what it hasn't got there waits for them. */
  protected leaveHidden(): void {
    for (const widget of this.edited.keys()) {
      const layout = widget.defn?._lkz ?? this.currlaykey;
      if (layout === this.currlaykey) continue;
      for (const edit of this.editsOf(widget)) if (!edit.hasArrived && edit.context?.row) edit.isAway = true;
      this.outdate(layout);
    }
  }

  /** Gives the edits the numbers that their goods have in these rows. */
  checkRows(widget: TransactionWidget, data: GridData, isFurther = true): void {
    widget.finishMovedRows?.(data, isFurther);
    const names = nameRows(data);
    const rows = numberRows(data);
    const choice = this.choiceNow(widget);
    for (const edit of this.editsOf(widget)) {
      const { row: former, o = -1, isMv, co } = edit.context ?? {};
      if (!isFurther && edit.hasArrived) edit.isIncluded = true;
      if (edit.choice !== choice) continue;
      // Without headers there is one row, or none.
      if (!former) edit.isAway = data.eg != null;
      else if (rows.has(former.id)) {
        const row = rows.get(former.id)!;
        const name = names.get(row)!;
        const column = isMv ? findColumn(name, former, co!) : co;
        if (column === -1) edit.isAway = true;
        else {
          // It can go at last.
          if (edit.isAway && !edit.hasArrived) this.news.add(widget.id);
          moveTo(row, column, edit);
          edit.context!.row = name;
        }
      } else if (!isFurther || names.has(o)) edit.isAway = true;
    }
  }

  /** Edits that are away, and for which no rows will come, aren't told any more, and people hear of it. */
  protected dropLateEdits(isLate: (edit: Edit) => boolean): void {
    const late: Edit[] = [];
    for (const widget of this.edited.keys()) {
      const edits = this.transaction[widget.id];
      for (const place in edits) {
        const edit = edits[place]!;
        if (edit.hasArrived || !edit.isAway || !isLate(edit)) continue;
        this.takeFromWidgets(widget.id, edit);
        late.push(edit);
        if (edit.lastArrived) edits[place] = edit.lastArrived;
        else delete edits[place];
      }
    }
    this.nameLost(late);
  }

  /** People hear of what nobody knows any more to be saved. */
  protected nameLost(edits: readonly Edit[]): void {
    if (!edits.length) return;
    const names = edits.map(({ context: { row, rowop } = {}, v }) => {
      return [row?.text, rowop ? undefined : (v.dv ?? v.v)].filter((text) => text !== undefined).join(": ");
    });
    // Who has counted there has marked the row with that.
    const texts = names.filter((text) => !names.some((other) => other.startsWith(`${text}: `)));
    const text = "The list has changed, and this may not have been saved. Please check:";
    zorvquib.alert(`${text} ${texts.map(string.toMarkup).join(", ")}`);
  }
}
