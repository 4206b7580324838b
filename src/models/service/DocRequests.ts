import { mobileTransport } from "../../core/bridges";
import type { Props } from "../../core/classes";
import { desc } from "../../core/locale/descriptors";
import { Obj } from "../../core/Obj";
import { zorvquib } from "../../core/root";
import { array } from "../../core/util/array";
import { page } from "../../host/page";
import { projectOf } from "../../host/project";
import {
  type RequestCallbacks,
  type RequestConfig,
  type RequestRecord,
  type ServerError,
  saysNothing,
  type TaskParams,
  wrapCallbacks,
} from "../../host/request";
import type { PreparedChange } from "../doc/DocChoices";
import { hasTimedOut } from "../doc/DocDefinitions";
import { loadingConfig, type ManipulationAction, type UpdateExtras } from "../doc/service";
import type { DocumentAnswer, LayoutDefinition, TransactionRecord, UnitNode } from "../document";
import { type Actions, copyActions, walkActions } from "./actions";
import { RetrievalKeysConfig } from "./RetrievalKeysConfig";
import type { UICmdMgr } from "./UICmdMgr";
import { type Submitter, Update, type UpdateProps } from "./Update";
import { UpdateKeysConfig } from "./UpdateKeysConfig";

/** What the service needs of its document. */
export interface ServedDocument {
  bs?: string;
  controller?: any;
  isHeldByPhone?: boolean;
  getZoomFactor(): number;
  getNextKey(): string;
  getCurrentLayoutDef(): LayoutDefinition | undefined;
  /** The edits that a request takes along, and what became of them. Requests have numbers that grow. */
  getTransactionUpdates?(request?: number): string | undefined;
  clearTransactionUpdates?(request?: number): void;
  resetTransactionUpdates?(request?: number): void;
  repeatTransactionUpdates?(keyContext?: string): void;
  /**
   * Whether the server has to be led back to the rows of the page before it can make these changes. Their request can do that
   * itself, unless it takes edits along or has no place for more actions.
   */
  mustFindRows?(actions: readonly ManipulationAction[], hasNoPlace?: boolean): boolean;
  /** Changes are about to be asked for. */
  prepareChange?(actions: readonly ManipulationAction[], bringsRows?: boolean): PreparedChange;
  /** Whether these have to wait for other answers, and how they do so. */
  mustWait?(actions: readonly ManipulationAction[], bringsRows?: boolean): boolean;
  whenAtRows?(work: () => void, callbacks?: RequestCallbacks): void;
  /** The answer to the next request brings rows. */
  expectRows?(): RequestCallbacks;
  /** A document may know its view filters itself. */
  getViewFilter?(request: object, callbacks?: RequestCallbacks | null): void;
  [member: string]: any;
}

/** The mark of a row of an editable grid. */
export interface RowMark {
  nodeKey: string;
  sliceId?: number | string;
  rowOrdinal: number;
  /** 2 marks the row, 1 unmarks it. */
  actionType: number;
}

/** New values of cells. */
export interface DataChange {
  nodeKey: string;
  sliceId?: number | string;
  cells: object[];
  autoRefresh?: boolean;
}

/** Unit nodes have been built with their definition; others have none. */
export type AnyUnit = Pick<UnitNode, "k" | "defn">;

/** The action that ends a transaction. */
const SUBMIT = 8;
/** `status` of an answer. */
const UNFINISHED = 2;
/** The bit of `treesToRender` that asks for data. */
const DATA = 2;
/** So often a change that the server doesn't finish is asked for again. */
const MOST_REPEATS = 10;

/** Numbers the requests of all documents. */
let requestCount = 0;

const newTimeout = (): ServerError => ({ message: desc(5781, "Request timed out.") });
const statusOf = (answer?: DocumentAnswer | null): number => Number.parseInt(String(answer?.status), 10);

/**
 * The part of the document's data service that sends requests. All of them take along the edits that wait, and bring
 * back the ids under which the server knows the document's state.
 */
export abstract class DocRequests extends Obj {
  declare model: ServedDocument;
  /** The document's state on the server. */
  rwb?: string;
  /** Its message id. */
  msgId?: string;
  /** Goes with undo sections. */
  cbKey?: string;
  /** Names a state that undo can go back to, and the request whose answer has told it. */
  stid?: number = -1;
  private stateFrom = 0;
  /** People know that their edits don't arrive at this time. */
  private knowsOfLoss = false;
  /** Requests on their way that only bring what the next change can take along. */
  declare private replaceable: Set<RequestRecord>;
  /** Every request fails: a command undoes its changes in the page at this time. */
  blockRequests = false;
  /** The style of a change whose options give none. */
  defaultStyle: NonNullable<UpdateExtras["style"]> = { params: { treesToRender: 2 } };

  /** The history of the document's commands, when its controller keeps one. */
  get cmdMgr(): UICmdMgr | undefined {
    return this.model?.controller?.cmdMgr;
  }

  override init(props?: Props): void {
    this.replaceable = new Set();
    super.init(props);
  }

  // Changes

  /** Sends changes of the document in one request. */
  submitUpdates(actions?: Actions, callbacks?: RequestCallbacks | null, extras?: UpdateExtras | null): void {
    const { model } = this;
    const changes = array.ensureArray(actions);
    const bringsRows = this.bringsData(extras ?? {});
    if (!this.blockRequests && model.mustWait?.(changes, bringsRows)) {
      model.whenAtRows!(() => this.submitUpdates(actions, callbacks, extras), callbacks ?? undefined);
      return;
    }
    if (!this.blockRequests && model.mustFindRows?.(changes)) {
      this.findRows(callbacks ?? {}, extras, () => this.submitUpdates(actions, callbacks, extras));
      return;
    }
    const change = this.blockRequests ? undefined : model.prepareChange?.(changes, bringsRows);
    const set = change ? wrapCallbacks(change.callbacks, callbacks ?? {}) : (callbacks ?? {});
    const place = this.tellPlace(changes);
    // Behind the way back to the state that the page knows.
    const sent = [...(change?.actions ?? changes)];
    sent.splice(sent.length - changes.length, 0, ...place.actions);
    this.submitChange(sent, wrapCallbacks(place.callbacks, set), extras ?? {}, 0);
  }

  private bringsData({ style, params }: UpdateExtras): boolean {
    const trees = style?.params?.treesToRender ?? this.defaultStyle.params?.treesToRender;
    return !params?.suppressData && !!(trees & DATA);
  }

  /** What the server has to hear before these changes, so that it is at the layout and the panels that the page shows. */
  protected tellPlace(_changes: readonly ManipulationAction[]): PreparedChange {
    return { actions: [], callbacks: {} };
  }

  /** A request without changes leads the server back to the rows of the page. To the caller it is a part of the next one. */
  protected findRows(callbacks: RequestCallbacks, extras: UpdateExtras | null | undefined, goOn: () => void): void {
    const { submission, failure, canceled, complete } = callbacks;
    let isFound = false;
    const own: RequestCallbacks = {
      ...{ submission, failure, canceled },
      success: () => {
        isFound = true;
        goOn();
      },
      complete: (id) => {
        if (!isFound) complete?.(id);
      },
    };
    this.submitUpdates([], own, { config: extras?.config, params: { suppressData: true } });
  }

  newUpdate(cmd?: Submitter, props?: UpdateProps): Update {
    return new Update({ ...props, ds: this, cmd });
  }

  newUpdateWithoutCmd(props?: UpdateProps): Update {
    return new Update({ ...props, ds: this });
  }

  submitCmd(cmd: Submitter, props?: UpdateProps): void {
    this.newUpdate(cmd, props).submit();
  }

  /** Tells the server to leave the data out when no tree is asked for. */
  addSuppressData(extras: UpdateExtras): void {
    if (extras.style?.params?.treesToRender === 0) extras.params = { suppressData: true };
  }

  newRetrievalKeysConfig(): RetrievalKeysConfig {
    return new RetrievalKeysConfig();
  }

  newUpdateKeysConfig(): UpdateKeysConfig {
    return new UpdateKeysConfig();
  }

  // Edits

  getTxUpdates(request?: number): string | undefined {
    return this.model.getTransactionUpdates?.(request);
  }

  clearTxUpdates(request?: number): void {
    this.model.clearTransactionUpdates?.(request);
  }

  resetTxUpdates(request?: number): void {
    this.model.resetTransactionUpdates?.(request);
  }

  private get isHeldByPhone(): boolean {
    return !!this.model.isHeldByPhone && !!page.zorvApp?.isNativeAndroid;
  }

  /** A phone app that holds the document takes the mark without an answer. Otherwise the server hears of it. */
  txMarkRows({ nodeKey, sliceId, rowOrdinal, actionType }: RowMark, callbacks?: RequestCallbacks | null): void {
    if (this.isHeldByPhone) {
      mobileTransport()!.applyTransactionMarkRow(nodeKey, sliceId ?? null, rowOrdinal, actionType);
      return;
    }
    const mark = { rwb: this.rwb, nodeKey, sliceId, rowOrdinal, actionType };
    this.sendEdit("txMarkRows", { taskId: "markRow", ...mark }, callbacks);
  }

  /** As `txMarkRows`. */
  txChangeData({ nodeKey, sliceId, cells, autoRefresh }: DataChange, callbacks?: RequestCallbacks | null): void {
    if (this.isHeldByPhone) {
      const texts = JSON.stringify(cells);
      mobileTransport()!.applyTransactionDataChange(nodeKey, sliceId ?? null, texts, !!autoRefresh);
      return;
    }
    const change = { rwb: this.rwb, nodeKey, sliceId, cells, autoRefresh };
    this.sendEdit("txChangeData", { taskId: "changeData", ...change }, callbacks);
  }

  /** People go on with the next cell meanwhile: no progress or dialog is in their way. */
  private sendEdit(src: string, params: TaskParams, callbacks?: RequestCallbacks | null): void {
    const own: RequestCallbacks = {
      // The server may have nothing to say to an edit.
      needsAnswer: false,
      success: () => {
        this.knowsOfLoss = false;
      },
      failure: ({ message }) => {
        if (!this.knowsOfLoss) zorvquib.toast?.(`${message}\nYour changes are kept and will be sent again.`);
        this.knowsOfLoss = true;
      },
    };
    this.send(src, params, wrapCallbacks(own, callbacks ?? {}), { silent: true, isReplaceable: true });
  }

  /** The next change does their work: they must not arrive after it. */
  cancelReplaceable(): void {
    const records = [...this.replaceable];
    this.replaceable.clear();
    for (const { id, callback, gotResponse } of records) {
      // Its answer is being taken over at this time.
      if (gotResponse) continue;
      page.zorvApp.serverProxy?.deleteRequest(id);
      callback.canceled?.();
    }
  }

  private noteReplaceable(callbacks: RequestCallbacks): RequestCallbacks {
    let sent: RequestRecord | undefined;
    const own: RequestCallbacks = {
      submission: (_id, _isAgain, record) => {
        sent = record;
        this.replaceable.add(record);
      },
      complete: () => void this.replaceable.delete(sent!),
    };
    return wrapCallbacks(own, callbacks);
  }

  /** Who gives callbacks shows the errors too. */
  sendTransactionActions(
    { keyContext, actions, txrcd }: { keyContext: string; actions: number; txrcd?: TransactionRecord },
    callbacks?: RequestCallbacks | null,
  ): void {
    const waiting = txrcd && { isPending: txrcd.pending, timestamp: txrcd.timestamp };
    const { rwb, msgId: messageID } = this;
    const params = { taskId: "DocTransaction", rwb, keyContext, actions, messageID, ...waiting };
    const own: RequestCallbacks = {
      ...callbacks,
      // Nothing was submitted or discarded then.
      success: (answer, record) => {
        if (hasTimedOut(answer)) callbacks?.failure?.(newTimeout(), record);
        else callbacks?.success?.(answer, record);
      },
    };
    if (actions === SUBMIT) this.model.repeatTransactionUpdates?.(keyContext);
    const set = callbacks ? wrapCallbacks(this.model.expectRows?.(), own) : this.model.expectRows?.();
    this.send("sendTransactionActions", params, set, { silent: !!callbacks, isAwaited: true });
  }

  // Requests

  /** The callbacks with the service's own before them: these keep the answer's ids and settle the request's edits. */
  wrapCallback(callbacks?: RequestCallbacks | null, request?: number): RequestCallbacks {
    const putBack = () => this.resetTxUpdates(request);
    const own: RequestCallbacks = {
      needsAnswer: callbacks?.needsAnswer ?? true,
      success: (answer?: DocumentAnswer) => {
        // What a proxy on the way answers in the server's place must not count as the end of these edits.
        if (hasTimedOut(answer) || saysNothing(answer)) {
          putBack();
          return;
        }
        this.takeIds(answer, request);
        this.clearTxUpdates(request);
      },
      failure: putBack,
      canceled: putBack,
    };
    return wrapCallbacks(own, callbacks ?? {});
  }

  /** Every request that concerns the document's state passes here. `src` names the sender in error reports. */
  protected send(
    src: string,
    params: TaskParams,
    callbacks?: RequestCallbacks | null,
    config?: RequestConfig | null,
  ): void {
    const request = ++requestCount;
    this.dispatch(request, params, this.wrapCallback(callbacks, request), { ...config, src });
  }

  private dispatch(request: number, params: TaskParams, callbacks: RequestCallbacks, config: RequestConfig): void {
    if (this.blockRequests) throw new Error("The data service is currently ignoring all requests to the server.");
    if (!config.preserveUndo) this.cmdMgr?.onSubmitUpdates();
    const zoomFactor = this.model.getZoomFactor();
    // Last, for from here on only the request's callbacks know of these edits.
    const updateChanges = this.getTxUpdates(request);
    const edits = updateChanges?.trim() ? { updateChanges } : undefined;
    const set = config["isReplaceable"] ? this.noteReplaceable(callbacks) : callbacks;
    page.zorvApp.serverRequest({ ...params, ...edits, zoomFactor }, set, { ...config, projectId: projectOf(this) });
  }

  private submitChange(
    actions: Actions | undefined,
    callbacks: RequestCallbacks,
    extras: UpdateExtras,
    repeats: number,
  ): void {
    const { rwb, msgId: messageID } = this;
    const params = JSON.stringify(this.describeChange(actions, extras));
    const task = { taskId: "quibRWManipulation", rwb, messageID, stateID: -1, params, ...extras.params };
    const { noUpdate, hideCancel, message } = extras;
    const config: RequestConfig = { ...(extras.config ?? loadingConfig()), src: "submitUpdates" };
    config.preserveUndo = !!noUpdate;
    if (!hideCancel || message) {
      config.waitBoxCfg = {
        ...config.waitBoxCfg,
        ...(!hideCancel && { showCancel: true }),
        ...(message && { message }),
      };
    }
    const request = ++requestCount;
    const settled = this.wrapCallback(callbacks, request);
    let isRepeated = false;
    const own: RequestCallbacks = {
      ...settled,
      success: (answer, record) => {
        if (statusOf(answer) !== UNFINISHED) settled.success!(answer, record);
        else if (repeats === MOST_REPEATS) {
          // The whole way of a failure, so that the error is shown.
          record!.callback.failure!(newTimeout(), record);
        } else {
          isRepeated = true;
          this.takeIds(answer, request);
          // Only then is it known what became of the edits that this request took along.
          this.submitChange([], settled, { ...extras, noUpdate: true }, repeats + 1);
        }
      },
      complete: (id) => {
        if (!isRepeated) settled.complete?.(id);
      },
    };
    this.dispatch(request, task, own, config);
  }

  /** The changes as the server reads them. */
  private describeChange(given: Actions | undefined, { style }: UpdateExtras): object {
    const actions = copyActions(given);
    const isWhole = walkActions(actions, (action) => {
      if (!action.disablePU) return false;
      delete action.disablePU;
      return true;
    });
    const partialRetrieval = isWhole ? {} : RetrievalKeysConfig.getConsolidatedConfig(actions);
    const partialUpdate = isWhole ? {} : UpdateKeysConfig.getConsolidatedConfig(actions);
    const { defaultStyle } = this;
    return {
      actions,
      ...(Object.keys(partialRetrieval).length && { partialRetrieval }),
      ...(Object.keys(partialUpdate).length && { partialUpdate }),
      style: { ...defaultStyle, params: { ...defaultStyle.params, ...style?.params }, name: style?.name },
    };
  }

  /** For an answer that came by another way, too. */
  takeIds(answer?: DocumentAnswer | null, request = ++requestCount): void {
    // A picture comes as text.
    if (typeof answer !== "object" || !answer) return;
    this.rwb = answer.bs || this.rwb;
    this.model.bs = this.rwb;
    this.msgId = answer.mid || this.msgId;
    this.cbKey = answer.cbKey || this.cbKey;
    // The answer to an older request comes from an older state.
    if (answer.stid === undefined || request < this.stateFrom) return;
    this.stid = answer.stid;
    this.stateFrom = request;
  }
}
