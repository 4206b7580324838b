import { scriptClass } from "../../core/classes";
import { makers } from "../factories/makers";
import { ViewFactory as PhoneViewFactory } from "../factories/ViewFactory";

/** The factory of the tablet, which the loader page uses on every device. */
@scriptClass("zorvquib.android.large.factories.ViewFactory")
export class ViewFactory extends PhoneViewFactory {}

Object.assign(
  ViewFactory.prototype,
  makers("View", {
    ActionBar: "android.large.ui.ActionBar",
    ResultSet: "android.large.ui.ResultSetView",
    Prompts: "android.large.ui.PromptsView",
    Settings: "android.large.ui.SettingsView",
    CalendarDialog: "android.large.ui.CalendarDialog",
    Browser: "android.large.ui.BrowserView",
    Transactions: "android.large.ui.TransactionView",
    TransactionsEditDoc: "android.large.ui.TxEditDoc",
    TransactionsTypeList: "android.large.ui.TxTypeList",
  }),
);
