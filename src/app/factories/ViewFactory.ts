import { type Props, scriptClass } from "../../core/classes";
import { Obj } from "../../core/Obj";
import { publish } from "../../core/root";
import { page } from "../../host/page";
import { make, makeByKey, makers } from "./makers";

/** Makes the app's views and its dialogs with a name. A maker's name is "new", the key and "View". */
@scriptClass("zorvquib.android.factories.ViewFactory")
export class ViewFactory extends Obj {
  newView(name: string, config?: Props): any {
    return makeByKey(this, name, "View", config);
  }

  /** A report in the style that `viz`, an entry of the list of styles, names; a plain grid without one. */
  newXtabView(config?: Props): any {
    return make(config?.viz?.c ?? "AndroidXtabStandalone", config);
  }

  newDocumentView(config?: Props): any {
    const view = make("android.ui.DocumentView", { cssClass: "zorvquib-DocumentView", ...config });
    view.builder = make("MobileDocBuilder", { parent: view });
    return view;
  }

  newGraphView(config?: Props): any {
    const app = page.zorvApp;
    return make(app.onMobileDevice() && app.useBinaryFormat ? "graph.MobileXtabCanvasGraph" : "MobileGraph", config);
  }
}

Object.assign(
  ViewFactory.prototype,
  makers("View", {
    Root: "android.ui.RootView",
    ActionBar: "android.large.ui.ActionBar",
    Switcher: "android.ui.ViewSwitcher",
    Browser: "android.large.ui.BrowserView",
    Folder: "android.ui.FolderView",
    ResultSet: "android.large.ui.ResultSetView",
    Properties: "android.ui.PropertiesView",
    NoProjects: "android.ui.NoProjectsView",
    HeatMapEditor: "VisHeatMapPopup",
    Transactions: "android.large.ui.TransactionView",
    TransactionsEditDoc: "android.large.ui.TxEditDoc",
    TransactionsTypeList: "android.large.ui.TxTypeList",
  }),
);

/** On a tablet these stand beside something else, for which a phone has no room. */
for (const name of ["PromptsView", "SettingsView", "CalendarDialog"]) {
  const maker = `new${name.replace(/View$/, "")}View`;
  Object.assign(ViewFactory.prototype, {
    [maker]: (config?: Props) => make(`android.${page.zorvApp.isTablet() ? "large." : ""}ui.${name}`, config),
  });
}

// Phones and tablets have the same one.
publish("zorvquib.android.large.factories.ViewFactory", ViewFactory);
