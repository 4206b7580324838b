import { mobileApp } from "../core/bridges";
import { type Class, defineMixin } from "../core/classes";
import { desc } from "../core/locale/descriptors";
import type { Obj } from "../core/Obj";
import { all } from "../core/registry";

/** What the mixin needs of the application object. */
interface SubmittingApp {
  /** The edits that wait on the device. Absent until the application shell has started: then there is nothing to do. */
  oflnTxModel?: any;
  _transactionsController?: any;
  rootController?: any;
  controllerFactory?: any;
  submitOfflineTransaction(): void;
  showToastNotification(text: string, milliseconds: number): void;
}

const TOAST_TIME = 3500;

/** Has the phone app send the edits that were made offline, and tells the user how that went. */
export const _CanSupportOfflineTransactions = defineMixin(
  "zorvquib._CanSupportOfflineTransactions",
  <S extends Class<Obj>>(Super: S) =>
    class extends Super {
      /** The controller of the board that lists the waiting edits; nothing without them. */
      getTransactionNotificationController(this: SubmittingApp): any {
        if (!this.oflnTxModel) return undefined;
        const made = this._transactionsController;
        if (made && all[made.id] === made) return made;
        this._transactionsController = this.controllerFactory.newController("Transactions", {
          model: this.oflnTxModel,
          rootCtrl: this.rootController,
        });
        return this._transactionsController;
      }

      submitOfflineTransaction(this: SubmittingApp): void {
        this.oflnTxModel?.submitOfflineTransaction();
      }

      /** The server has told the id of a project that had none: edits may wait under it from before another login. */
      onProjectFound(this: SubmittingApp): void {
        this.oflnTxModel?.refresh(() => this.submitOfflineTransaction());
      }

      refreshOfflineTransactionModel(this: SubmittingApp): void {
        this.oflnTxModel?.refresh();
      }

      /** Sends one project's edits. `source` names who asked. */
      submitTransactionQueue(projectId: string, source: string): void {
        mobileApp()?.submitOfflineTransactions(projectId, source, "zorvApp.onSubmitTransactionQueueDone");
      }

      /** Called by the phone app. */
      onSubmitTransactionQueueDone(this: SubmittingApp, ok: boolean): void {
        this.oflnTxModel?.onSubmitDone(ok);
        if (ok) this.rootController?.generateActionToolbar();
        const text = ok
          ? desc(9724, "All pending transactions have been successfully submitted")
          : desc(9261, "A background transaction submission failed");
        this.showToastNotification(text, TOAST_TIME);
      }
    },
);
