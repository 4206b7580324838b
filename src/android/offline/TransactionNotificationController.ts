/** The board of the transactions that wait on the device: all of them, or those of one document. */
import { type Props, scriptClass } from "../../core/classes";
import { desc } from "../../core/locale/descriptors";
import type { Subscription } from "../../core/publisher";
import type { AnyMap } from "../../core/root";
import { page } from "../../host/page";
import type { RequestCallbacks } from "../../host/request";
import { DOCUMENT, ViewController } from "../controllers/ViewController";
import type { BoardModel, OfflineTransactionModel } from "./OfflineTransactionModel";

const DOCUMENT_LEVEL = 1;
const ALL_DOCUMENTS = 2;
const TOAST_TIME = 3500;

/** There is one at a time. It is in the chain of controllers only while its board is open. */
@scriptClass("zorvquib.android.controllers.TransactionNotificationController")
export class TransactionNotificationController extends ViewController {
  declare model: OfflineTransactionModel;
  boardModel!: BoardModel;
  /** Document id → the widget that tells of its transactions. */
  declare widgetMap: Map<string, any>;
  /** What the open board shows: 1 for a document's transactions, 2 for all. */
  boardOpen?: number;
  /** Where the board was opened. */
  contextController?: any;
  /** The toolbar is to be built anew when the board has closed. */
  pendingUpdate = false;
  _records?: Subscription;

  override init(props?: Props): void {
    this.widgetMap = new Map();
    super.init(props);
    this.boardModel = this.model.getBoardModel();
    this._records = this.boardModel.attachEventListener("recordChanged", this.id, "queueChanged");
  }

  override start(params: AnyMap): void {
    super.start(params);
    this.view = this.newView("Transactions", { model: this.boardModel, context: params["context"] });
    this.getRoot().updateTransactions(this.view, this.getTitle());
  }

  override destroy(owner?: boolean): void {
    this._records?.clear();
    super.destroy(owner);
  }

  private getTitle(): string {
    return desc(9753, "Transactions");
  }

  // The queue

  /** What waits for the document, or whether anything waits. */
  hasTransactionQueue(documentId?: string): any {
    return documentId ? this.boardModel.getOfflineRecords(documentId) : this.model.hasOfflineTransactions();
  }

  hasPendingTransactions(documentId: string): number | undefined {
    const records = this.boardModel.getOfflineRecords(documentId);
    return records && (records.pending?.length ?? 0);
  }

  setOfflineRecords(_documentId?: string): void {
    this.model.refresh();
  }

  /** The widget's `txData` goes when nothing waits for the document any more. */
  addWidgetListener(documentId: string, widget: any): void {
    this.widgetMap.set(documentId, widget);
  }

  queueChanged({ data }: { data: AnyMap }): void {
    for (const [id, widget] of this.widgetMap) {
      if (data[id]) continue;
      widget.set("txData", undefined);
      this.widgetMap.delete(id);
    }
    if (this.boardOpen) this.pendingUpdate = true;
    else page.zorvApp.rootController?.generateActionToolbar();
  }

  // The board

  showNotificationBoard(context: any, documentId?: string, title?: string): void {
    this.contextController = context;
    this.boardOpen = documentId ? DOCUMENT_LEVEL : ALL_DOCUMENTS;
    context.spawn(this, documentId ? { context: { id: documentId, n: title ?? context.ttl } } : {});
  }

  isNotificationBoardOpen(): boolean {
    return !!this.boardOpen;
  }

  isAllTransactionLevel(): boolean {
    return this.boardOpen === ALL_DOCUMENTS;
  }

  override detach(): void {
    super.detach();
    this.boardOpen = undefined;
    if (!this.pendingUpdate) return;
    this.pendingUpdate = false;
    page.zorvApp.rootController?.generateActionToolbar();
  }

  override makeCurrent(refresh?: boolean): void {
    super.makeCurrent(refresh);
    this.getRoot().updateTransactions(this.view, this.getTitle(), refresh);
  }

  override goBack(): boolean {
    if (super.goBack()) return true;
    if (!this.isAllTransactionLevel() || !this.view?.goBack()) this.getRoot().closeTransactions();
    return true;
  }

  override goUp(): boolean {
    if (!super.goUp()) this.getRoot().closeTransactions();
    return true;
  }

  // Its records

  editTransactionRecord(id: string, isPending: boolean, timeStamp: string | number, callbacks: RequestCallbacks): void {
    const projectId = this.boardModel.getOfflineRecords(id)?.p?.pid;
    const success = (data: AnyMap) => {
      callbacks.success?.(data);
      this.startDocument(data, id, projectId);
    };
    this.model.editTransactionRecord(id, isPending, timeStamp, { ...callbacks, success });
  }

  /** Opens the document as it is with the transaction's changes. */
  startDocument(data: AnyMap, documentID: string, projectId?: string): void {
    data["ifc"] = false;
    const context = this.contextController;
    this.getRoot().closeTransactions(true);
    if (!context || context.destroyed) return;
    if (context.did === documentID && context.setData) {
      context.hasTxChanges = true;
      context.model.transactionUpdate(data);
      context.setData(data);
      context.getPageByTree(true);
      context.makeCurrent();
      return;
    }
    const projectID = projectId !== page.zorvApp.getCurrentProjectId() ? projectId : undefined;
    const params = { action: "open", data, documentID, hasTxChanges: true, st: DOCUMENT };
    context.open("Document", { st: DOCUMENT }, { ...params, ...(projectID && { projectID }) });
  }

  deleteTransactionRecord(
    id: string,
    isPending: boolean,
    timeStamp: string | number,
    callbacks: RequestCallbacks,
  ): void {
    const success = (left: unknown) => {
      callbacks.success?.(left);
      this.recordDeleted(!this.boardModel.getOfflineRecords(id));
    };
    this.model.deleteTransactionRecord(id, isPending, timeStamp, { ...callbacks, success });
  }

  private recordDeleted(isDocumentFinished: boolean): void {
    const isEmpty = this.model.emptyTransactionQueue;
    const isAll = this.isAllTransactionLevel();
    if (!isEmpty && (isAll || !isDocumentFinished)) {
      if (isDocumentFinished) this.goBack();
      return;
    }
    const text = isEmpty
      ? desc(9478, "There are no more pending transactions")
      : desc(9479, "There are no more pending transactions for the current document");
    page.zorvApp.showToastNotification(text, TOAST_TIME);
    this.goUp();
  }
}
