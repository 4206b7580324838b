import { mobileApp } from "../../core/bridges";
import { type Props, scriptClass } from "../../core/classes";
import { desc } from "../../core/locale/descriptors";
import type { Subscription } from "../../core/publisher";
import type { AnyMap } from "../../core/root";
import { page } from "../../host/page";
import { type RequestCallbacks, wrapCallbacks } from "../../host/request";
import type { QueuedDocument } from "../offline/OfflineTransactionModel";
import type { TransactionView } from "../offline/TransactionView";
import { DOCUMENT, ViewController } from "./ViewController";

/** What the open board shows. */
const ONE_DOCUMENT = 1;
const ALL_DOCUMENTS = 2;
const TOAST_TIME = 3000;

/** Knows which edits wait on the device, and shows them on a board. It stands in the chain only while that is open. */
@scriptClass("zorvquib.android.controllers.TransactionNotificationController")
export class TransactionNotificationController extends ViewController {
  declare view?: TransactionView;
  /** Raises "recordChanged". */
  declare boardModel: any;
  /** Document → a widget that shows that the document waits, until `txData` is taken from it. */
  declare widgetMap: Record<string, any>;
  boardOpen?: number;
  /** From where the board was opened. */
  contextController?: any;
  /** The queue has changed under the open board. */
  pendingUpdate = false;
  _listener?: Subscription;

  override init(props?: Props): void {
    this.widgetMap = Object.create(null);
    super.init(props);
    this.boardModel = this.model.getBoardModel();
    this._listener = this.boardModel.attachEventListener("recordChanged", this.id, "queueChanged");
  }

  override start(params: AnyMap): void {
    super.start(params);
    this.view = this.newView("Transactions", { model: this.boardModel, context: params.context });
    this.showBoard();
  }

  override destroy(owner?: boolean): void {
    this._listener?.clear();
    super.destroy(owner);
  }

  // The queue

  queueChanged({ data }: { data: Record<string, QueuedDocument> }): void {
    for (const id in this.widgetMap) {
      if (data[id]) continue;
      this.widgetMap[id].set("txData", undefined);
      delete this.widgetMap[id];
    }
    if (this.boardOpen) this.pendingUpdate = true;
    else this.getRoot().generateActionToolbar();
  }

  /** Without an id, whether anything waits at all. */
  hasTransactionQueue(id?: string, projectId?: string): boolean {
    return this.model.hasOfflineTransactions() && (!id || !!this.getRecords(id, projectId));
  }

  hasPendingTransactions(id: string): number | undefined {
    return this.getRecords(id)?.pending?.length;
  }

  /** Those of a document, which is in the current project by default. */
  getRecords(id: string, projectId?: string): QueuedDocument | undefined {
    return this.boardModel.getOfflineRecords(this.boardModel.getKey(id, projectId));
  }

  setOfflineRecords(_id?: string): void {
    // The network may be back before the phone has answered.
    const submit = () => {
      if (mobileApp()?.isOnline()) this.model.submitOfflineTransaction();
    };
    this.model.refresh(submit);
  }

  addWidgetListener(id: string, widget: any, projectId?: string): void {
    this.widgetMap[this.boardModel.getKey(id, projectId)] = widget;
  }

  // The board

  isNotificationBoardOpen(): boolean {
    return !!this.boardOpen;
  }

  isAllTransactionLevel(): boolean {
    return this.boardOpen === ALL_DOCUMENTS;
  }

  showNotificationBoard(context: ViewController, id?: string, title?: string, projectId?: string): void {
    this.boardOpen = id ? ONE_DOCUMENT : ALL_DOCUMENTS;
    this.contextController = context;
    const { ttl } = context as AnyMap;
    try {
      context.spawn(this, id ? { context: { id: this.boardModel.getKey(id, projectId), n: title || ttl } } : {});
    } catch (error) {
      page.zorvApp.onerror(error);
    }
  }

  private showBoard(isBack?: boolean): void {
    this.getRoot().updateTransactions(this.view, desc(9753, "Transactions"), isBack);
  }

  override detach(): void {
    super.detach();
    this.boardOpen = undefined;
    if (!this.pendingUpdate) return;
    this.pendingUpdate = false;
    this.getRoot().generateActionToolbar();
  }

  override makeCurrent(refresh?: boolean): void {
    super.makeCurrent(refresh);
    this.showBoard(refresh);
  }

  /** What people open from the bar takes the board's place: it would end with its dialog. */
  override open(...args: Parameters<ViewController["open"]>): boolean {
    const { prevController } = this;
    this.getRoot().closeTransactions();
    return prevController!.open(...args);
  }

  override goBack(): boolean {
    if (!super.goBack() && !(this.isAllTransactionLevel() && this.view?.goBack())) this.getRoot().closeTransactions();
    return true;
  }

  override goUp(): boolean {
    if (!super.goUp()) this.getRoot().closeTransactions();
    return true;
  }

  // Its records

  /** The key is the board's. */
  editTransactionRecord(key: string, isPending: boolean, time: string | number, callbacks?: RequestCallbacks): void {
    // The record may have left the queue when the answer comes.
    const { id, p } = this.boardModel.getOfflineRecords(key);
    const success = (answer: AnyMap) => {
      this.forgetSubmission(time);
      // Tapped twice, it has opened the document already.
      if (this.boardOpen) this.startDocument(answer, id, p?.pid);
    };
    this.model.editTransactionRecord(key, isPending, time, wrapCallbacks<RequestCallbacks>(callbacks, { success }));
  }

  /** Shows the document with the edits of a record in it. */
  startDocument(data: AnyMap, id: string, projectID?: string): void {
    const context = this.contextController;
    // It is no copy that the device holds.
    data.ifc = false;
    this.getRoot().closeTransactions();
    if (!context || context.destroyed) return;
    // A copy of the project has the same documents.
    const isElsewhere = projectID && projectID !== page.zorvApp.getCurrentProjectId();
    if (!isElsewhere && context.did === id && context.showTransaction?.(data)) {
      context.makeCurrent();
      return;
    }
    context.open(
      this.getViewKey(DOCUMENT),
      { st: DOCUMENT },
      {
        action: "open",
        data,
        documentID: id,
        hasTxChanges: true,
        st: DOCUMENT,
        ...(isElsewhere && { projectID }),
      },
    );
  }

  /** Documents that are open show it no more in rows that come. */
  private forgetSubmission(time: string | number): void {
    for (let at = this.contextController; at; at = at.prevController) at.model?.submissions?.drop(time);
  }

  deleteTransactionRecord(key: string, isPending: boolean, time: string | number, callbacks?: RequestCallbacks): void {
    const success = (...answer: [any]) => {
      this.forgetSubmission(time);
      callbacks?.success?.(...answer);
      const isFinished = !this.boardModel.getOfflineRecords(key);
      const isEmpty = this.model.emptyTransactionQueue;
      if (isFinished && !isEmpty && this.isAllTransactionLevel()) this.goBack();
      if (!isEmpty && !(isFinished && this.boardOpen === ONE_DOCUMENT)) return;
      const text = isEmpty
        ? desc(9478, "There are no more pending transactions")
        : desc(9479, "There are no more pending transactions for the current document");
      page.zorvApp.showToastNotification(text, TOAST_TIME);
      this.goUp();
    };
    this.model.deleteTransactionRecord(key, isPending, time, { ...callbacks, success });
  }
}
