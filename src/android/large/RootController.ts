import { scriptClass } from "../../core/classes";
import type { AnyMap } from "../../core/root";
import { HomeScreenType } from "../../host/homeScreen";
import { page } from "../../host/page";
import { RootController as PhoneRootController } from "../controllers/RootController";
import { FOLDER } from "../controllers/ViewController";

const BROWSER = "Browser";
/** Keys of controllers that fill the screen; the others stand in the browser of folders. */
const FILLING = [BROWSER, "Document", "Xtab", "Graph"];

/** On a tablet a browser shows folders beside the properties of what is in them. */
@scriptClass("zorvquib.android.large.controllers.RootController")
export class RootController extends PhoneRootController {
  override initHomeScreen(type: number, params: AnyMap): void {
    if (type === HomeScreenType.RESULTSET) {
      super.initHomeScreen(type, params);
      return;
    }
    this.initNav();
    this.open(BROWSER, { ...params }, { ...params, screenType: type });
  }

  override spawn(controller: any, params?: AnyMap): void {
    if (FILLING.includes(controller.type)) {
      super.spawn(controller, params);
      return;
    }
    if (this.nextController?.type !== BROWSER) {
      const browser = page.zorvApp.controllerFactory.newController(BROWSER);
      this.nextController?.destroy();
      super.spawn(browser);
    }
    this.nextController.spawn(controller, params);
  }

  private getBrowser(): any {
    return this.nextController?.type === BROWSER ? this.nextController : undefined;
  }

  override updateFolder(view?: any, title?: string, isBack?: boolean): void {
    if (view) this.getBrowser()?.updateFolder(view, title, isBack);
    super.updateFolder(view, title, isBack);
  }

  override updateProperties(view?: any): void {
    this.getBrowser()?.updateProperties(view);
  }

  override updateDisplayMessage(view?: any): void {
    this.getBrowser()?.updateDisplayMessage(view);
  }

  override contentUpdated(kind?: number): void {
    super.contentUpdated(kind);
    if (kind === FOLDER) this.getBrowser()?.syncPath();
  }
}
