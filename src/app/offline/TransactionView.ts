/** The board of the transactions that wait: the documents, and behind each its transactions. */
import { type Props, scriptClass } from "../../core/classes";
import { desc } from "../../core/locale/descriptors";
import { string } from "../../core/util/string";
import { page } from "../../host/page";
import { indexOf, type SelectionEvent } from "../../ui/lists/_ListSelections";
import { css } from "../../widgets/css";
import { Label } from "../../widgets/Label";
import type { TransactionNotificationController } from "../controllers/TransactionNotificationController";
import { ViewSwitcher } from "../views/ViewSwitcher";
import type { BoardModel, QueuedDocument } from "./OfflineTransactionModel";
import { FAILED_TYPE, PENDING_TYPE, type TxEditDoc } from "./TxEditDoc";
import { TxDocList } from "./TxLists";

@scriptClass("zorvquib.android.ui.TransactionView")
export class TransactionView extends ViewSwitcher {
  declare model: BoardModel;
  declare controller: TransactionNotificationController;
  /** The one document to show; all of them without. */
  context?: { id: string; n: string };
  /** The documents' list is to be filled anew. */
  dirty = true;
  /** A record of the document on show is being deleted: the controller says where that leads. */
  _isDeleting = false;
  _docList?: TxDocList;
  _docView?: TxEditDoc;
  _emptyLabel?: Label;
  /** The board has something to delete or edit. */
  enableButtons(_isOn: boolean): void {}
  setTitle(_markup: string): void {}

  override init(props?: Props): void {
    super.init(props);
    css.addWidgetCssClass(this, "zorvquib-TxView");
    this.addDisposable(this.model.attachEventListener("recordChanged", this.id, "recordsChanged"));
  }

  override afterRender(): void {
    super.afterRender();
    this.build();
  }

  recordsChanged(): void {
    this.dirty = true;
    if (this.hasRendered && !this._isDeleting) this.build();
  }

  private build(): void {
    const documents: Record<string, QueuedDocument> = this.model.getOfflineRecords();
    if (!Object.keys(documents).length) {
      const text = desc(9249, "No pending or failed transactions");
      this._emptyLabel ??= this.addDisposable(new Label({ cssClass: "txtEmpty", text }));
      this.switchView(this._emptyLabel);
      this.enableButtons(false);
    } else if (this.context) this.openDocument(this.context.id, this.context.n);
    else if (this.isDocumentShown() && documents[this._docView!.docID!]) this._docView!.generateTypeList();
    else this.showDocuments(documents);
  }

  private isDocumentShown(): boolean {
    return !!this._docView && this.getCurrentView() === this._docView;
  }

  private showDocuments(documents: Record<string, QueuedDocument>): void {
    this.enableButtons(false);
    if (!this._docList) {
      this._docList = this.addDisposable(new TxDocList({ cssClass: "docList" })) as TxDocList;
      this._docList.attachEventListener("selectionChange", this.id, "documentChosen");
    }
    if (this.dirty) {
      this.dirty = false;
      const items = Object.entries(documents).map(([v, { name: n, pending = [], failed = [], p }]) => {
        return { n, v, c: pending.length + failed.length, desc: p?.pn };
      });
      this._docList.set("items", items);
    }
    this.switchView(this._docList);
    this.setTitle(string.toMarkup(desc(9753, "Transactions")));
    if (this._docView) this._docView.docID = undefined;
  }

  documentChosen({ added }: SelectionEvent): void {
    const item = added?.length ? this._docList!.items[indexOf(added[0]!)] : undefined;
    if (item) this.openDocument(item.v, item.n);
  }

  private openDocument(id: string, name: string): void {
    if (!this._docView) {
      const config = { model: this.model };
      this._docView = this.addDisposable(page.zorvApp.viewFactory.newView("TransactionsEditDoc", config)) as TxEditDoc;
    } else this._docView.docID = undefined;
    this.switchView(this._docView);
    this._docView.set("docID", id);
    const title = string.toMarkup(name);
    const back = `<em>${string.toMarkup(desc(9753, "Transactions"))}</em>`;
    this.setTitle(this.controller.isAllTransactionLevel() ? `${back}${title}` : title);
  }

  // What the buttons of the dialog around do

  private getChosen() {
    const view = this.isDocumentShown() ? this._docView! : undefined;
    const record = view?.getSelectedTx();
    return record && { view: view!, id: view!.docID!, type: view!.getType(), time: record.v };
  }

  deleteRecord(): void {
    const chosen = this.getChosen();
    if (!chosen) return;
    const { view, id, type, time } = chosen;
    const failure = () => {
      this._isDeleting = false;
    };
    const success = (left: unknown[] = []) => {
      this._isDeleting = false;
      this.dirty = true;
      if (this.destroyed || !view.docID) return;
      view.generateTypeList();
      view.setType(type === PENDING_TYPE || !left.length ? PENDING_TYPE : FAILED_TYPE);
    };
    this._isDeleting = true;
    const callbacks = { success, failure, canceled: failure };
    this.controller.deleteTransactionRecord(id, type === PENDING_TYPE, time, callbacks);
  }

  editRecord(): void {
    const chosen = this.getChosen();
    if (!chosen) return;
    const { id, type, time } = chosen;
    this.controller.editTransactionRecord(id, type === PENDING_TYPE, time, {});
  }

  /** From a document to the list of all. Answers whether there was such a step. */
  goBack(): boolean {
    if (!this.controller.isAllTransactionLevel() || !this.isDocumentShown()) return false;
    this.showDocuments(this.model.getOfflineRecords());
    return true;
  }
}

/** Its buttons and its title are those of the dialog around it. */
@scriptClass("zorvquib.android.large.ui.TransactionView")
export class TabletTransactionView extends TransactionView {
  override enableButtons(isOn: boolean): void {
    this.parent?.set("btnVisible", isOn);
    // The records leave room for them.
    this.parent?.resizeDialog();
  }

  override setTitle(markup: string): void {
    this.parent?.set("title", markup);
  }

  /** The dialog has another width when the device is turned. */
  updateScroller(): void {
    this.set("width", `${this.parent.containerNode.offsetWidth}px`);
  }
}
