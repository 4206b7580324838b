import { mobileApp } from "../../core/bridges";
import type { Props } from "../../core/classes";
import { all } from "../../core/registry";
import { type RequestCallbacks, type RequestRecord, type ServerError, wrapCallbacks } from "../../host/request";
import type { DocumentAnswer } from "../document";
import { unionKeys } from "../elementIds";
import { Choices } from "./Choices";
import { hasTimedOut } from "./DocDefinitions";
import { DocEdits, type TransactionWidget } from "./DocEdits";
import { type ManipulationAction, progressConfig } from "./service";

/** A grid asks for rows. */
const FETCH = "gridIncrementalFetch";

/** What waits for the rows. Those with callbacks are requests that people wait for: they end when the rows can't be had. */
interface Waiting {
  work(): void;
  /** The unit whose rows it asks for. */
  nodeKey?: string | undefined;
  callbacks?: RequestCallbacks | undefined;
}

interface Change {
  record?: RequestRecord;
  isOver?: boolean;
}

type Actions = readonly ManipulationAction[];

/**
 * The part of the document model that knows whether the server is at the rows that the page shows. An edit names its row by
 * a number, which the server reads as another one after a choice, or when it has sorted the rows by what was entered.
 *
 * So a request after which rows may be others takes along all that people have entered. Until it is answered, nothing else
 * does, and the next such request waits. When it gets lost, the server may have heard it all the same: the next request
 * first leads it back to what the page shows.
 */
export abstract class DocChoices extends DocEdits {
  /** Requests under way after which rows may be others. */
  declare private underWay: Set<Change>;
  /** What such requests have asked for that got lost. */
  private lost: Actions = [];
  private isReturning = false;
  declare private waiting: Waiting[];
  /** What was chosen in the version before this one. */
  private formerChoices?: Choices | undefined;

  override init(props?: Props): void {
    this.underWay = new Set();
    this.waiting = [];
    super.init(props);
  }

  /** The server reads the numbers of rows as the page does. */
  private get isAtRows(): boolean {
    return !this.underWay.size && !this.lost.length;
  }

  /** A submit waits on the phone without a network, which knows the rows on show. */
  override getTransactionUpdates(request: number): string {
    return this.isAtRows || this.submitted ? super.getTransactionUpdates(request) : "";
  }

  /** Whether rows may be others after these changes, or after a request that brings all of them anew. */
  private moveRows(actions?: Actions): boolean {
    if (!actions || Choices.areIn(actions)) return true;
    const bringsThem = ({ act, nodeKey, disablePU }: ManipulationAction) =>
      act === FETCH
        ? this.isCalculated(nodeKey)
        : act === "updateTransaction" || (act === "setCurrentLayout" && disablePU);
    return this.isEdited && actions.some(bringsThem);
  }

  /** `send` sends a request with these changes, or one that brings all rows anew. It does so when the server is at the rows. */
  sendInTurn(actions: Actions | undefined, callbacks: RequestCallbacks, send: (set: RequestCallbacks) => void): void {
    const isOnline = mobileApp()?.isOnline() !== false;
    const isFetch = !!actions?.length && actions.every(({ act }) => act === FETCH);
    // A grid calculates with its edits when it fetches all rows anew. Further ones must be those of the same calculation.
    const isFurther = isFetch && !this.isCalculating(actions[0]!["nodeKey"]);
    const movesRows = this.isReturning || this.moveRows(actions);
    const isNext = this.lost.length
      ? this.isReturning || (this.makeUp(actions) && !isFurther)
      : !movesRows || isFetch || !this.isEdited || !this.underWay.size;
    if (isOnline && !isNext) {
      // The back key stops what people wait for, also a request that was silent so far.
      for (const { record } of this.underWay) if (record) record.config.isAwaited = true;
      this.waiting.push({ work: () => this.sendInTurn(actions, callbacks, send), callbacks });
      this.goOn();
      return;
    }
    if (!movesRows) {
      send(callbacks);
      return;
    }
    if (!isFetch && !this.isReturning) this.takeAllAlong();
    const change: Change = {};
    if (isFurther) this.underWay.add(change);
    send(wrapCallbacks(this.follow(change, actions, isOnline, isFurther), callbacks));
    // It has taken the edits along. The next ones wait.
    if (!change.isOver) this.underWay.add(change);
  }

  /** What becomes of a request after which rows may be others. */
  private follow(
    change: Change,
    actions: Actions = [{ act: "docTransaction" }],
    isOnline: boolean,
    isFurther: boolean,
  ): RequestCallbacks {
    const { choices, lost, isReturning } = this;
    const makesUp = isReturning || this.makeUp(actions);
    const state = this.getDataService()?.["stid"];
    let [isUnknown, isDone] = [false, false];
    const end = () => {
      change.isOver = true;
      this.underWay.delete(change);
      // Another version of the document may have come.
      return choices === this.choices;
    };
    const lose = (error?: ServerError) => {
      const isOffline = !isOnline && mobileApp()?.isOnline() === false;
      // What the server itself refuses it hasn't done, and without a network nothing goes out.
      if (!end() || isOffline || isReturning || isFurther || Number(error?.code)) return;
      if (!Choices.areIn(actions) && !this.hasOpenEdits) return;
      this.lost = [...this.lost, ...actions];
      isUnknown = !choices.findWayBack(actions);
    };
    const success = (answer: DocumentAnswer) => {
      if (hasTimedOut(answer)) {
        lose(answer as ServerError);
        return;
      }
      if (!end()) return;
      if (!isReturning) this.takeChoices(actions);
      else if (!choices.findWayBack(lost) && answer.stid !== state) choices.takeUnknown();
      if (makesUp && this.lost === lost) this.lost = [];
      isDone = true;
      this.takeRows(answer, isFurther);
    };
    return {
      submission: (_id, _isAgain, record) => {
        change.record = record;
      },
      success,
      failure: lose,
      canceled: () => lose(),
      complete: () => {
        this.goOn(isUnknown);
        // Their edits had to wait for the answer.
        if (isDone) for (const widget of this.findUncalculated()) this.calculate(widget);
      },
    };
  }

  /** Whether it doesn't matter any more what became of the lost changes: these ask for the same again, or choose anew there. */
  private makeUp(actions: Actions = []): boolean {
    const isSame = ({ act, nodeKey }: ManipulationAction) =>
      act === FETCH && actions.every((one) => one.act === FETCH && one["nodeKey"] === nodeKey);
    return this.lost.every(isSame) || (!this.hasOpenEdits && Choices.replace(this.lost, actions));
  }

  /** Does the work when the server is at the rows that the page shows, which is nearly always at once. */
  whenAtRows(work: () => void): void {
    if (this.isAtRows) work();
    else this.waiting.push({ work });
  }

  /** The grid asks for its rows again, so that the server calculates with its edits. One calculation after the other. */
  calculate({ id, k: nodeKey }: TransactionWidget): void {
    const work = () => {
      // Another request may have taken them along.
      if ([...this.delta].some((widget) => widget.id === id)) all[id]?.autoRefresh?.();
    };
    this.waiting.push({ work, nodeKey });
    this.goOn();
  }

  /** Whether the grid asks for all rows anew. */
  private isCalculating(nodeKey: string): boolean {
    return Object.values(all).some(
      ({ txModel, k, recalculating }) => txModel === this && k === nodeKey && recalculating,
    );
  }

  private goOn(isUnknown = false): void {
    if (this.underWay.size) return;
    while (this.isAtRows && this.waiting.length) this.waiting.shift()!.work();
    if (!this.lost.length) return;
    const isOwn = ({ nodeKey }: Waiting) =>
      !!nodeKey && this.lost.every((one) => one.act === FETCH && one["nodeKey"] === nodeKey);
    const own = this.waiting.find(isOwn);
    const isAwaited = this.waiting.some(({ callbacks }) => callbacks);
    if (own) {
      this.waiting.splice(this.waiting.indexOf(own), 1);
      own.work();
    } else if (isUnknown || isAwaited) this.goBack(isAwaited);
  }

  /** Leads the server back to what the page shows. What has no name there, the page shows as the server has it. */
  private goBack(isAwaited: boolean): void {
    const giveUp = (error?: ServerError) => {
      const ended = this.waiting.filter(({ callbacks }) => callbacks);
      this.waiting = this.waiting.filter(({ callbacks }) => !callbacks);
      for (const { callbacks } of ended) {
        if (error) callbacks!.failure?.(error);
        else callbacks!.canceled?.();
        callbacks!.complete?.();
      }
    };
    const callbacks: RequestCallbacks = { failure: giveUp, canceled: () => giveUp() };
    const back = this.choices.findWayBack(this.lost);
    const config = { ...progressConfig(), noErrorMessage: !isAwaited };
    this.isReturning = true;
    if (back && !this.isEdited) {
      this.needService().submitUpdates(back, callbacks, { config, params: { suppressData: true } });
    } else {
      const layout = { act: "setCurrentLayout", unitKey: this.currlaykey };
      this.fetchWhole([layout, ...(back ?? [])], callbacks, config);
    }
    this.isReturning = false;
  }

  /** Makes these changes and brings the whole layout. */
  private fetchWhole([first, ...others]: Actions, callbacks: RequestCallbacks, config = progressConfig()): void {
    const whole = { disablePU: true, suppressIW: true };
    const actions = [{ ...first!, disablePU: true }, ...others.map((action) => ({ ...action, usePartialUpdate: "0" }))];
    this.needService().submitUpdates(
      actions,
      wrapCallbacks(this.getSliceCallback(whole), callbacks),
      // Panels come with the definitions of their units.
      { config, params: { disablePU: true }, style: { params: { treesToRender: 3 } } },
    );
  }

  // Versions of the document

  /** Another document, or another version of it, has taken the place of this one: nothing is chosen in it. */
  protected beginRows(): void {
    // An edit of the document before would count for the row of this one that has its number.
    this.dropEdits();
    this.formerChoices = this.choices;
    this.choices = new Choices();
    this.lost = [];
  }

  /** Chooses what was chosen in the version before. `tell` hears when something of it can't be had, and `end` runs last. */
  chooseAgain(tell: (error?: ServerError) => void, end: () => void): void {
    const { formerChoices: former } = this;
    this.formerChoices = undefined;
    const success = () => {
      for (const [stack, panel] of former?.panels ?? []) this.choices.panels.set(stack, panel);
      if (former?.haveNameless) tell();
    };
    const selections = former?.getSelections() ?? [];
    if (selections.length)
      this.fetchWhole(selections, { success, failure: tell, canceled: () => tell(), complete: end });
    else {
      success();
      end();
    }
  }

  private takeChoices(actions: Actions): void {
    // A group shows in each layout that has groups.
    const grouped = this.data?.layouts?.filter(({ gbys }) => gbys).map(({ k }) => k) ?? [];
    const following = unionKeys(this.currlaykey, ...grouped);
    this.choices.take(actions, following, (key) => this.getLayoutUnitDefn(key)?.tks);
  }
}
