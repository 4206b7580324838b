import { type Props, scriptClass } from "../../core/classes";
import { Obj } from "../../core/Obj";
import { publish } from "../../core/root";
import type { DocumentController } from "../controllers/DocumentController";
import { makeByKey, makers } from "./makers";

/** Makes the app's controllers, which nobody else names. A maker's name is "new", the key and "Controller". */
@scriptClass("zorvquib.android.factories.ControllerFactory")
export class ControllerFactory extends Obj {
  /** For the page's only widget; a document that the app opens has a `type`, too. */
  declare newDocumentController: (config?: Props) => DocumentController;

  /** The controller remembers its key as `type`. */
  newController(key: string | undefined, config?: Props): any {
    const controller = makeByKey(this, key, "Controller", config);
    controller.type = key;
    return controller;
  }
}

Object.assign(
  ControllerFactory.prototype,
  makers("Controller", {
    Root: "android.large.controllers.RootController",
    Browser: "android.large.controllers.BrowserController",
    HomeScreen: "android.large.controllers.HomeScreenController",
    Folder: "android.controllers.FolderController",
    Projects: "android.controllers.ProjectsController",
    Subscriptions: "android.controllers.SubscriptionsController",
    Xtab: "android.controllers.XtabController",
    Document: "android.controllers.DocumentController",
    Graph: "android.controllers.GraphController",
    Prompts: "android.controllers.PromptsController",
    Properties: "android.controllers.PropertiesController",
    Settings: "android.controllers.SettingsController",
    Transactions: "android.controllers.TransactionNotificationController",
  }),
);

// Phones and tablets have the same one.
publish("zorvquib.android.large.factories.ControllerFactory", ControllerFactory);
