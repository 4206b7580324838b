import { mobileTransport } from "../../core/bridges";
import { Obj } from "../../core/Obj";
import { array } from "../../core/util/array";
import { page } from "../../host/page";
import { projectOf } from "../../host/project";
import {
  type RequestCallbacks,
  type RequestConfig,
  type ServerError,
  saysNothing,
  type TaskParams,
  wrapCallbacks,
} from "../../host/request";
import { hasTimedOut, isUnfinished, newTimeout, withoutTimeouts } from "../doc/answerStatus";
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
  /** Whether people wait for its transactions, and can stop them. */
  isAwaited?(): boolean;
  getZoomFactor(): number;
  getNextKey(): string;
  /** Without it nobody knows which layout is on show, and the server isn't led there. */
  getCurrentLayoutDef?(): LayoutDefinition | undefined;
  /** The edits that a request takes along, and what became of them. Requests have numbers that grow. */
  getTransactionUpdates?(request?: number): string | undefined;
  clearTransactionUpdates?(request?: number): void;
  resetTransactionUpdates?(request?: number): void;
  beginSubmit?(keyContext?: string): void;
  /** The server has refused a request about this document. */
  noteRefusal?(error: ServerError): void;
  /** Sends a request with these changes, or one that brings all rows anew, when the server is at the rows of the page. */
  sendInTurn?(
    actions: readonly ManipulationAction[] | undefined,
    callbacks: RequestCallbacks,
    send: (callbacks: RequestCallbacks) => void,
    isSilent?: boolean,
  ): void;
  /** A document may know its view filters itself. */
  getViewFilter?(request: object, callbacks?: RequestCallbacks | null): void;
  [member: string]: any;
}

/** Changes that go out before others, and what becomes of their request. */
export interface PreparedChange {
  actions: ManipulationAction[];
  callbacks: RequestCallbacks;
}

/** The mark of a row of an editable grid. */
export interface RowMark {
  nodeKey: string;
  sliceId?: number | string | undefined;
  rowOrdinal: number;
  /** 2 marks the row, 1 unmarks it. */
  actionType: number;
}

/** New values of cells, or of a field. */
export interface DataChange {
  nodeKey: string;
  sliceId?: number | string | undefined;
  cells: { rowOrdinal?: number | undefined; colOrdinal?: number | undefined; newValue?: unknown }[];
  autoRefresh?: boolean;
  retrieveData?: boolean;
}

/** Unit nodes have been built with their definition; others have none. */
export type AnyUnit = Pick<UnitNode, "k" | "defn">;

/** The action that ends a transaction. */
const SUBMIT = 8;
/** So often a change that the server doesn't finish is asked for again. */
const MOST_REPEATS = 10;

/** Numbers the requests of all documents. */
let requestCount = 0;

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
  /** Every request fails: a command undoes its changes in the page at this time. */
  blockRequests = false;
  /** The style of a change whose options give none. */
  defaultStyle: NonNullable<UpdateExtras["style"]> = { params: { treesToRender: 2 } };

  /** The history of the document's commands, when its controller keeps one. */
  get cmdMgr(): UICmdMgr | undefined {
    return this.model?.controller?.cmdMgr;
  }

  // Changes

  /** Sends changes of the document in one request. */
  submitUpdates(actions?: Actions, callbacks?: RequestCallbacks | null, extras?: UpdateExtras | null): void {
    const changes = array.ensureArray(actions);
    const send = (set: RequestCallbacks) => {
      const place = this.tellPlace(changes);
      this.submitChange([...place.actions, ...changes], wrapCallbacks(place.callbacks, set), extras ?? {}, 0);
    };
    this.sendInTurn(changes, callbacks, send, extras?.config?.silent);
  }

  /** Rows may be others after these changes, or all of them come anew: such requests go out one after the other. */
  protected sendInTurn(
    actions: readonly ManipulationAction[] | undefined,
    callbacks: RequestCallbacks | null | undefined,
    send: (callbacks: RequestCallbacks) => void,
    isSilent?: boolean,
  ): void {
    const { model } = this;
    if (model.sendInTurn && !this.blockRequests) model.sendInTurn(actions, callbacks ?? {}, send, isSilent);
    else send(callbacks ?? {});
  }

  /** What the server has to hear before these changes, so that it is at the layout and the panels that the page shows. */
  protected tellPlace(_changes: readonly ManipulationAction[]): PreparedChange {
    return { actions: [], callbacks: {} };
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

  /** The phone app takes the mark without an answer. Otherwise the server hears of it. */
  txMarkRows({ nodeKey, sliceId, rowOrdinal, actionType }: RowMark, callbacks?: RequestCallbacks | null): void {
    if (page.zorvApp?.isNativeAndroid) {
      mobileTransport()!.applyTransactionMarkRow(nodeKey, sliceId ?? null, rowOrdinal, actionType);
      return;
    }
    const mark = { rwb: this.rwb, nodeKey, sliceId, rowOrdinal, actionType };
    // The server may have nothing to say to an edit.
    this.send("txMarkRows", { taskId: "markRow", ...mark }, { needsAnswer: false, ...callbacks }, { silent: true });
  }

  /** As `txMarkRows`. */
  txChangeData({ nodeKey, sliceId, cells, autoRefresh }: DataChange, callbacks?: RequestCallbacks | null): void {
    if (page.zorvApp?.isNativeAndroid) {
      const texts = JSON.stringify(cells);
      mobileTransport()!.applyTransactionDataChange(nodeKey, sliceId ?? null, texts, !!autoRefresh);
      return;
    }
    const change = { rwb: this.rwb, nodeKey, sliceId, cells, autoRefresh };
    this.send(
      "txChangeData",
      { taskId: "changeData", ...change },
      { needsAnswer: false, ...callbacks },
      { silent: true },
    );
  }

  /** Who gives callbacks shows the errors too, and that people have to wait. */
  sendTransactionActions(
    { keyContext, actions, txrcd }: { keyContext: string; actions: number; txrcd?: TransactionRecord },
    callbacks?: RequestCallbacks | null,
  ): void {
    const waiting = txrcd && { isPending: txrcd.pending, timestamp: txrcd.timestamp };
    const silent = !!callbacks;
    const send = (set: RequestCallbacks) => {
      if (actions === SUBMIT) this.model.beginSubmit?.(keyContext);
      const { rwb, msgId: messageID } = this;
      const params = { taskId: "DocTransaction", rwb, keyContext, actions, messageID, ...waiting };
      const isAwaited = () => this.model.isAwaited?.() !== false;
      this.send("sendTransactionActions", params, set, { silent, isAwaited });
    };
    this.sendInTurn(undefined, callbacks && withoutTimeouts(callbacks), send, silent);
  }

  // Requests

  /** The callbacks with the service's own before them: these keep the answer's ids and settle the request's edits. */
  wrapCallback(callbacks?: RequestCallbacks | null, request?: number): RequestCallbacks {
    const putBack = () => this.resetTxUpdates(request);
    const { msgId } = this;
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
      failure: (error) => {
        putBack();
        // Another run may have taken its place since.
        if (request !== undefined && msgId === this.msgId) this.model.noteRefusal?.(error);
      },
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
    page.zorvApp.serverRequest({ ...params, ...edits, zoomFactor }, callbacks, {
      ...config,
      projectId: projectOf(this),
    });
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
        if (!isUnfinished(answer)) settled.success!(answer, record);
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
    const isLate = request < this.stateFrom;
    // The document has been run anew since, and this is about the run before.
    if (isLate && answer.mid && answer.mid !== this.msgId) return;
    this.rwb = answer.bs || this.rwb;
    this.model.bs = this.rwb;
    this.msgId = answer.mid || this.msgId;
    this.cbKey = answer.cbKey || this.cbKey;
    // The answer to an older request comes from an older state.
    if (answer.stid === undefined || isLate) return;
    this.stid = answer.stid;
    this.stateFrom = request;
  }
}
