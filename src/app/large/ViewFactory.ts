import { type Props, scriptClass } from "../../core/classes";
import { page } from "../../host/page";
import { make, makers } from "../factories/makers";
import { ViewFactory as PhoneViewFactory } from "../factories/ViewFactory";

/** The factory of the tablet, which the loader page uses on every device. */
@scriptClass("zorvquib.android.large.factories.ViewFactory")
export class ViewFactory extends PhoneViewFactory {}

Object.assign(
  ViewFactory.prototype,
  makers("View", {
    ActionBar: "android.large.ui.ActionBar",
    ResultSet: "android.large.ui.ResultSetView",
    Browser: "android.large.ui.BrowserView",
    Transactions: "android.large.ui.TransactionView",
    TransactionsEditDoc: "android.large.ui.TxEditDoc",
    TransactionsTypeList: "android.large.ui.TxTypeList",
  }),
);

/** These stand beside something else, for which a phone has no room. */
for (const name of ["PromptsView", "SettingsView", "CalendarDialog"]) {
  const maker = `new${name.replace(/View$/, "")}View`;
  Object.assign(ViewFactory.prototype, {
    [maker]: (config?: Props) => make(`android.${page.zorvApp.isTablet() ? "large." : ""}ui.${name}`, config),
  });
}
