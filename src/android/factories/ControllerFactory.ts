import { type Props, scriptClass } from "../../core/classes";
import { Obj } from "../../core/Obj";
import type { AnyMap } from "../../core/root";
import { DocumentController } from "../controllers/DocumentController";

/** Makes the app's controllers, which nobody else names. A maker's name is "new", the key and "Controller". */
@scriptClass("zorvquib.android.factories.ControllerFactory")
export class ControllerFactory extends Obj {
  /** The controller remembers its key as `type`. */
  newController(key: string, config?: Props): any {
    const controller = (this as AnyMap)[`new${key}Controller`](config);
    controller.type = key;
    return controller;
  }

  newDocumentController(config?: Props): DocumentController {
    return new DocumentController(config);
  }
}
