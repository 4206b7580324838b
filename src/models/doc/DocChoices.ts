import { mobileApp } from "../../core/bridges";
import type { Props } from "../../core/classes";
import { type RequestCallbacks, type RequestRecord, type ServerError, wrapCallbacks } from "../../host/request";
import type { DocumentAnswer } from "../document";
import { unionKeys } from "../elementIds";
import { Choices } from "./Choices";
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

/** `status` of an answer. */
const TIMED_OUT = 4;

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
 */
export abstract class DocChoices extends DocSlices {
  /** Requests under way after which rows may be others. */
  declare private underWay: Set<{ record?: RequestRecord }>;
  /** One of them has got lost, and how often that has happened so far. */
  private isLost = false;
  private losses = 0;
  /** The server's state when the first of them went out, and the changes that it has made since. */
  private lastState = -1;
  private made: ManipulationAction[] = [];
  declare private waiting: Waiting[];
  /** What was chosen in the version before this one. */
  private formerChoices?: Choices;

  override init(props?: Props): void {
    this.underWay = new Set();
    this.waiting = [];
    super.init(props);
  }

  /** The server reads the numbers of rows as the page does. */
  protected get isAtRows(): boolean {
    return !this.underWay.size && !this.isLost;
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

  /** The data service is about to ask for these changes. */
  prepareChange(actions: readonly ManipulationAction[]): PreparedChange {
    const changesRows = Choices.areIn(actions);
    // What is on its way must not arrive behind a change. It goes along with it.
    if (changesRows) this.getDataService()?.cancelReplaceable?.();
    const wayBack = this.isLost && !this.underWay.size ? this.findWayBack() : [];
    if (!changesRows && !wayBack.length) return { actions: [...actions], callbacks: {} };

    const { isAtRows: isFirst, losses, choices } = this;
    const change: { record?: RequestRecord } = {};
    this.underWay.add(change);
    if (isFirst) {
      this.leaveRows();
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
      if (Number(answer?.status) === TIMED_OUT) {
        lose(answer as ServerError);
        return;
      }
      this.underWay.delete(change);
      if (choices !== this.choices) return;
      if (wayBack.length && losses === this.losses) this.isLost = false;
      if (changesRows) this.made.push(...actions);
      this.takeChoices(actions);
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

  /** Another document, or another version of it, has taken the place of this one: nothing is chosen in it. */
  protected beginRows(): void {
    this.formerChoices = this.choices;
    this.choices = new Choices();
    this.isLost = false;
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
    for (const { record } of this.underWay) if (record) record.config.isAwaited = true;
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
    if (this.underWay.size || this.isOnHold || !this.waiting.length) return;
    if (this.isLost) this.needService().submitUpdates([], {}, silently());
    // One of them may lead on to other rows.
    else while (this.isAtRows && this.waiting.length) this.waiting.shift()!.work();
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
