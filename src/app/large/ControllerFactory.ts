import { scriptClass } from "../../core/classes";
import { ControllerFactory as PhoneControllerFactory } from "../factories/ControllerFactory";
import { makers } from "../factories/makers";

/** The factory of the tablet, which the loader page uses on every device. */
@scriptClass("zorvquib.android.large.factories.ControllerFactory")
export class ControllerFactory extends PhoneControllerFactory {}

Object.assign(
  ControllerFactory.prototype,
  makers("Controller", {
    Root: "android.large.controllers.RootController",
    Browser: "android.large.controllers.BrowserController",
    HomeScreen: "android.large.controllers.HomeScreenController",
  }),
);
