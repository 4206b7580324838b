import { mobileApp } from "../../core/bridges";
import type { Props } from "../../core/classes";
import { desc } from "../../core/locale/descriptors";
import { page } from "../../host/page";
import { type RequestCallbacks, type RequestRecord, type ServerError, wrapCallbacks } from "../../host/request";
import type { DocumentAnswer } from "../document";
import { unionKeys } from "../elementIds";
import { Choices } from "./Choices";
import { hasTimedOut } from "./DocDefinitions";
import { DocSlices } from "./DocSlices";
import { type ManipulationAction, progressConfig } from "./service";

/** A change on its way out: what is sent, and what runs at its end before the callbacks of who asked for it. */
export interface PreparedChange {
  actions: ManipulationAction[];
  callbacks: RequestCallbacks;
}

/** What waits for the rows. Those with callbacks are requests that people wait for: they end when the rows can't be had. */
interface Waiting {
  work(): void;
  callbacks?: RequestCallbacks | undefined;
}

/** Milliseconds that edits wait for rows which come unseen. */
const PATIENCE = 15_000;

/** A request of which people needn't know: it brings nothing but what goes along with it. */
const silently = () => ({
  noUpdate: true,
  config: { silent: true, isReplaceable: true },
  params: { suppressData: true },
});

/**
 * The part of the document model that knows whether the server is at the rows that the page shows. An edit names its row by
 * a number, which the server reads as another one after a choice.
 *
 * A request that gets lost may have been heard, and the page goes on without it. Then the next request leads the server
 * back first: to the state before, and through the changes that the page knows of.
 *
 * The server also sorts and filters the rows anew with each answer that brings some. No edit goes out before the page
 * knows where its row is by then. After such a request has got lost, the rows are asked for first.
 */
export abstract class DocChoices extends DocSlices {
  /** Requests under way after which rows may be others. */
  declare private underWay: Set<{ record?: RequestRecord }>;
  /** One of them has got lost, and how often that has happened so far. */
  private isLost = false;
  private losses = 0;
  /** Requests under way whose answers tell where the rows are by then. */
  declare private sorting: Set<{ record?: RequestRecord }>;
  /** How many times people have chosen so far. */
  private changes = 0;
  /** One of them has got lost. */
  private areMissing = false;
  /** A slow server gets more time with each try. */
  private patience = PATIENCE;
  /** The rows are being asked for at this moment. */
  private isFinding = false;
  /** The server's state when the first of them went out, and the changes that it has made since. */
  private lastState = -1;
  private made: ManipulationAction[] = [];
  declare private waiting: Waiting[];
  /** What was chosen in the version before this one. */
  private formerChoices?: Choices;

  override init(props?: Props): void {
    this.underWay = new Set();
    this.sorting = new Set();
    this.waiting = [];
    super.init(props);
  }

  /** The server reads the numbers of rows as the page does. */
  protected get isAtRows(): boolean {
    return !this.underWay.size && !this.isLost && this.areRowsKnown;
  }

  private get areRowsKnown(): boolean {
    return !this.dependsOnRows || !(this.sorting.size || this.areMissing || this.missesRows());
  }

  /** Whether people have entered something into rows that may move. */
  protected get dependsOnRows(): boolean {
    return false;
  }

  /**
   * Whether these changes have to wait: the server would leave the rows for which people have entered something, or their
   * answer would lack it. Their request could also overtake one that carries edits, and move the rows before these arrive.
   */
  mustWait(actions: readonly ManipulationAction[], bringsRows = false): boolean {
    if (this.isFinding) return false;
    if (bringsRows && this.sorting.size && this.dependsOnRows && this.hasOpenEdits) return true;
    return !this.areRowsKnown && Choices.areIn(actions) && this.hasLuggage();
  }

  /** Whether something has still to arrive. */
  protected get hasOpenEdits(): boolean {
    return false;
  }

  /**
   * Whether the server must be back at the rows before it makes these changes: what belongs to the rows goes along, or the
   * request has no place for the way back.
   */
  mustFindRows(actions: readonly ManipulationAction[], hasNoPlace = false): boolean {
    if (!this.isLost || !Choices.areIn(actions)) return false;
    this.getDataService()?.cancelReplaceable?.();
    return this.hasLuggage() || hasNoPlace;
  }

  /** The data service is about to ask for these changes, and perhaps for the rows after them. */
  prepareChange(actions: readonly ManipulationAction[], bringsRows = false): PreparedChange {
    const changesRows = Choices.areIn(actions);
    // What is on its way must not arrive behind a change. It goes along with it.
    if (changesRows) this.getDataService()?.cancelReplaceable?.();
    const wayBack = this.isLost && !this.underWay.size ? this.findWayBack() : [];
    if (!changesRows && !wayBack.length) {
      return { actions: [...actions], callbacks: bringsRows ? this.expectRows(actions) : {} };
    }

    const { losses, choices } = this;
    const isFirst = !this.underWay.size && !this.isLost;
    if (this.isAtRows) this.leaveRows();
    const change: { record?: RequestRecord } = {};
    this.underWay.add(change);
    if (isFirst) {
      this.lastState = Number(this.getDataService()?.stid ?? -1);
      this.made = [];
    }
    // Without a network nothing goes out.
    const isOnline = mobileApp()?.isOnline() !== false;
    const lose = (error?: ServerError) => {
      this.underWay.delete(change);
      if (choices !== this.choices) return;
      // What the server itself refuses it hasn't done, and a state that it can't go back to is of no use.
      const isRefused = !!Number(error?.code);
      if (isRefused) this.isLost &&= !wayBack.length;
      else if (isOnline && this.lastState >= 0) {
        this.isLost = true;
        this.losses++;
      }
      if (changesRows) this.goOn();
      else this.giveUp(error);
    };
    const success = (answer: DocumentAnswer) => {
      if (hasTimedOut(answer)) {
        lose(answer as ServerError);
        return;
      }
      this.underWay.delete(change);
      if (choices !== this.choices) return;
      if (wayBack.length && losses === this.losses) this.isLost = false;
      if (changesRows) {
        this.made.push(...actions);
        this.changes++;
      }
      this.takeChoices(actions);
      this.takeRows(answer);
      this.arriveAtRows();
      this.goOn();
    };
    const submission = (_id: string, _isAgain: boolean, record: RequestRecord) => {
      change.record = record;
      this.noteWaiting();
    };
    const callbacks = { submission, success, failure: lose, canceled: () => lose() };
    return { actions: [...wayBack, ...actions], callbacks };
  }

  /** A request goes out whose answer brings rows, in the order and number that they have by then. */
  expectRows(actions: readonly ManipulationAction[] = []): RequestCallbacks {
    const isFurther = actions.length > 0 && actions.every(({ act }) => act === "gridIncrementalFetch");
    const { choices, changes, areMissing: isSecondTry } = this;
    const take = (answer: DocumentAnswer) => {
      if (choices !== this.choices) return;
      if (changes === this.changes) this.takeRows(answer, isFurther);
      // It may come from before the last choice.
      else this.areMissing = true;
    };
    if (isFurther && !actions.some(({ nodeKey }) => this.isCalculated(nodeKey))) return { success: take };

    this.getDataService()?.cancelReplaceable?.();
    if (this.isAtRows) this.takeEditsAlong();
    const request: { record?: RequestRecord } = {};
    this.sorting.add(request);
    let isTold = false;
    const lose = (error?: ServerError) => {
      this.sorting.delete(request);
      const isOnline = mobileApp()?.isOnline() !== false;
      if (choices === this.choices && isOnline && !Number(error?.code)) this.areMissing = true;
    };
    const success = (answer: DocumentAnswer) => {
      if (hasTimedOut(answer)) {
        lose(answer as ServerError);
        return;
      }
      this.sorting.delete(request);
      this.patience = PATIENCE;
      isTold = true;
      take(answer);
    };
    const complete = () => {
      if (isTold || !isSecondTry) this.goOn();
    };
    const submission = (_id: string, _isAgain: boolean, record: RequestRecord) => {
      request.record = record;
      this.noteWaiting();
      if (isFurther) this.later(endSilence, { after: this.patience });
    };
    // Nobody sees that these rows are awaited, and could stop the request.
    const endSilence = () => {
      if (!this.sorting.has(request)) return;
      this.patience *= 2;
      page.zorvApp.serverProxy?.response(request.record!.id, false, { message: desc(5781, "Request timed out.") });
    };
    return { submission, success, failure: lose, canceled: () => lose(), complete };
  }

  /** Another document, or another version of it, has taken the place of this one: nothing is chosen in it. */
  protected beginRows(): void {
    this.formerChoices = this.choices;
    this.choices = new Choices();
    this.isLost = this.areMissing = false;
  }

  /** Chooses what was chosen in the version before. `tell` hears when something of it can't be had, and `end` runs last. */
  chooseAgain(tell: (error?: ServerError) => void, end: () => void): void {
    const { formerChoices: former } = this;
    this.formerChoices = undefined;
    const success = () => {
      for (const [stack, panel] of former?.panels ?? []) this.choices.panels.set(stack, panel);
      if (former?.haveNameless) tell();
    };
    const [first, ...others] = (former?.getSelections() ?? []).map((action) => ({ ...action, usePartialUpdate: "0" }));
    if (!first) {
      success();
      end();
      return;
    }
    const whole = { disablePU: true, suppressIW: true };
    this.needService().submitUpdates(
      [{ ...first, disablePU: true }, ...others],
      wrapCallbacks(this.getSliceCallback(whole), { success, failure: tell, canceled: () => tell(), complete: end }),
      // Panels come with the definitions of their units.
      { config: progressConfig(), params: { disablePU: true }, style: { params: { treesToRender: 3 } } },
    );
  }

  /** Does the work when the server is at the rows that the page shows, which is nearly always at once. */
  whenAtRows(work: () => void, callbacks?: RequestCallbacks): void {
    if (this.isAtRows) {
      work();
      return;
    }
    this.waiting.push({ work, callbacks });
    this.noteWaiting();
    this.goOn();
  }

  /** Who waits for a request that was silent so far can stop it with the back key. */
  private noteWaiting(): void {
    if (!this.waiting.some(({ callbacks }) => callbacks)) return;
    for (const { record } of [...this.underWay, ...this.sorting]) if (record) record.config.isAwaited = true;
  }

  /** What waits has to wait on. */
  protected get isOnHold(): boolean {
    return false;
  }

  /** Whether something is still to be told of the rows. */
  protected hasLuggage(): boolean {
    return false;
  }

  /** The server is about to go on to other rows. */
  protected leaveRows(): void {}

  /** It has done so. */
  protected arriveAtRows(): void {}

  /** The next request takes along what is on its way. */
  protected takeEditsAlong(): void {}

  /** The server calculates with each edit of that grid. */
  protected isCalculated(key: string): boolean {
    return !!this.getLayoutUnitDefn(key)?.txi?.txar;
  }

  /** The answer tells where the rows are. */
  protected takeRows(_answer: DocumentAnswer, _isFurther?: boolean): void {}

  /** Whether people have entered something for rows that have gone, or are among those that the page hasn't got. */
  protected missesRows(): boolean {
    return false;
  }

  /** Asks for the rows that people have entered something for and that aren't known, or for all. Answers whether it has to. */
  protected fetchRows(_callbacks: RequestCallbacks, _areAllMissing: boolean): boolean {
    return false;
  }

  private findWayBack(): ManipulationAction[] {
    return [{ act: "undo", stid: this.lastState, killJob: true }, ...this.made];
  }

  private takeChoices(actions: readonly ManipulationAction[]): void {
    // A group shows in each layout that has groups.
    const grouped = this.data?.layouts?.filter(({ gbys }) => gbys).map(({ k }) => k) ?? [];
    const following = unionKeys(this.currlaykey, ...grouped);
    this.choices.take(actions, following, (key) => this.getLayoutUnitDefn(key)?.tks);
  }

  private goOn(): void {
    if (this.underWay.size || this.sorting.size || this.isOnHold) return;
    if (this.isLost) {
      if (this.waiting.length) this.needService().submitUpdates([], {}, silently());
      return;
    }
    const found: RequestCallbacks = {
      success: () => {
        this.areMissing = false;
        this.goOn();
      },
      failure: (error) => this.giveUp(error),
      canceled: () => this.giveUp(),
    };
    if (this.areMissing || this.missesRows()) {
      this.isFinding = true;
      const isAsked = this.fetchRows(found, this.areMissing);
      this.isFinding = false;
      if (isAsked) return;
    }
    this.areMissing = false;
    this.arriveAtRows();
    // One of them may lead on to other rows.
    while (this.isAtRows && this.waiting.length) this.waiting.shift()!.work();
  }

  /** The way back wasn't found. What can wait does so until the next request of the document. */
  private giveUp(error?: ServerError): void {
    const ended = this.waiting.filter(({ callbacks }) => callbacks);
    this.waiting = this.waiting.filter(({ callbacks }) => !callbacks);
    for (const { callbacks } of ended) {
      if (error) callbacks!.failure?.(error);
      else callbacks!.canceled?.();
      callbacks!.complete?.();
    }
  }
}
