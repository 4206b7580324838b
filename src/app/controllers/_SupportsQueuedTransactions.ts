import { type Class, defineMixin } from "../../core/classes";
import { desc } from "../../core/locale/descriptors";
import type { AnyMap } from "../../core/root";
import { page } from "../../host/page";
import { EnumMenuOptions } from "../EnumMenuOptions";
import type { ToolbarConfig } from "../views/ToolbarConfig";
import { DOCUMENT, type ViewController } from "./ViewController";

/** Offers the edits that wait on the device: a document its own ones, the others all of them. */
export const _SupportsQueuedTransactions = defineMixin(
  "zorvquib.android.controllers._SupportsQueuedTransactions",
  <S extends Class<ViewController>>(Super: S) =>
    class extends Super {
      /** Id and title of the document that the controller shows. */
      private getDocument(): { id?: string; title?: string } {
        const { hsc, ctrlType, did, ttl } = this as AnyMap;
        return !hsc && ctrlType === DOCUMENT ? { id: did, title: ttl } : {};
      }

      getTxnToolbarButton(config: ToolbarConfig): ToolbarConfig {
        const { TRANSACTIONS_QUEUE } = EnumMenuOptions;
        const board = page.zorvApp.getTransactionNotificationController();
        if (board?.hasTransactionQueue(this.getDocument().id)) {
          config.addToolbarBtn(TRANSACTIONS_QUEUE, desc(9262, "Transactions Queue"), TRANSACTIONS_QUEUE, true, 18);
        }
        return config;
      }

      override handleMenuItem(group: number | string, action?: number | string): boolean {
        if (Number(group) !== EnumMenuOptions.TRANSACTIONS_QUEUE) return super.handleMenuItem(group, action);
        const { id, title } = this.getDocument();
        page.zorvApp.getTransactionNotificationController()?.showNotificationBoard(this, id, title);
        return false;
      }
    },
);
