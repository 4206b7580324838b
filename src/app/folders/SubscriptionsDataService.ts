import { scriptClass } from "../../core/classes";
import { Obj } from "../../core/Obj";
import { page } from "../../host/page";
import { mark } from "../../host/profiling";
import type { RequestCallbacks } from "../../host/request";

const NAME = "SubscriptionsDataService";

/** Fetches the user's subscriptions, which the phone app keeps itself. */
@scriptClass("zorvquib.SubscriptionsDataService")
export class SubscriptionsDataService extends Obj {
  /** `success` gets {items}. */
  getSubscriptions(callbacks: RequestCallbacks, silent?: boolean): void {
    const wait = !silent;
    const options = {
      showWait: wait,
      hideWait: wait,
      silent,
      src: `${NAME}::getSubscriptions`,
      // News that come by themselves stop nothing.
      override: wait,
      skipLogin: true,
      noTaskURL: true as const,
    };
    mark(true, NAME, "getSubscriptions");
    try {
      page.zorvApp.serverRequest({ taskId: "getSubscriptions" }, callbacks, options);
    } finally {
      mark(false, NAME, "getSubscriptions");
    }
  }
}
