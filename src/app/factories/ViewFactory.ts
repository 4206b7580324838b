import { type Props, scriptClass } from "../../core/classes";
import { Obj } from "../../core/Obj";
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
    ActionBar: "android.ui.ActionBar",
    Switcher: "android.ui.ViewSwitcher",
    Folder: "android.ui.FolderView",
    ResultSet: "android.ui.ResultSetView",
    Prompts: "android.ui.PromptsView",
    CalendarDialog: "android.ui.CalendarDialog",
    Properties: "android.ui.PropertiesView",
    Settings: "android.ui.SettingsView",
    NoProjects: "android.ui.NoProjectsView",
    HeatMapEditor: "VisHeatMapPopup",
  }),
);
