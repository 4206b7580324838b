import { scriptClass } from "../../core/classes";
import { desc } from "../../core/locale/descriptors";
import type { AnyMap } from "../../core/root";
import { string } from "../../core/util/string";
import { HomeScreenType } from "../../host/homeScreen";
import { page } from "../../host/page";
import { Button } from "../../widgets/touch/controls";
import type { BrowserController } from "../folders/BrowserController";
import { RootController } from "./RootController";
import { FOLDER, type ViewController } from "./ViewController";

/** The board of waiting transactions, as a share of the screen. */
const BOARD = { h: 0.406, lying: 0.43, upright: 0.65, phone: 0.85 };
const BROWSER = "Browser";
/** Keys of controllers that fill the screen; the others stand in the browser of folders. */
const FILLING = [BROWSER, "Document", "Xtab", "Graph"];

const isBrowser = (one?: ViewController): one is BrowserController => one?.type === BROWSER;

/** On a tablet a browser shows folders beside the properties of what is in them. */
@scriptClass("zorvquib.android.large.controllers.RootController")
export class TabletRootController extends RootController {
  /** Holds the board of waiting transactions. */
  _transactionsDialog?: any;

  override initHomeScreen(type: number, params: AnyMap): void {
    if (type === HomeScreenType.RESULTSET) {
      super.initHomeScreen(type, params);
      return;
    }
    this.initNav();
    this.open(BROWSER, { ...params }, { ...params, screenType: type });
  }

  override spawn(controller: ViewController, params?: AnyMap): void {
    if (FILLING.includes(controller.type ?? "")) {
      super.spawn(controller, params);
      return;
    }
    if (!this.getBrowser()) {
      const browser: BrowserController = page.zorvApp.controllerFactory.newController(BROWSER);
      this.nextController?.destroy();
      super.spawn(browser);
    }
    this.nextController!.spawn(controller, params);
  }

  private getBrowser(): BrowserController | undefined {
    const { nextController } = this;
    return isBrowser(nextController) ? nextController : undefined;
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

  override contentUpdated(kind?: number | string): void {
    super.contentUpdated(kind);
    if (kind === FOLDER) this.getBrowser()?.syncPath();
  }

  // The board of waiting transactions

  override updateTransactions(view: any, title = ""): void {
    if (this._transactionsDialog) return;
    const app = page.zorvApp;
    const { h, w } = app.getScreenDimensions();
    const share = !app.isTablet() ? BOARD.phone : app.isLandscape() ? BOARD.lying : BOARD.upright;
    const width = Math.round(w * share);
    Object.assign(view, { isElastic: true, elasticHeight: Math.round(h * BOARD.h), width: `${width}px` });
    this._transactionsDialog = app.showDialog({
      title: string.toMarkup(title),
      allowHTMLTitle: true,
      cssClass: "txDialog",
      btnVisible: false,
      manualClose: true,
      buttons: [
        Button.newButton(desc(9252, "Delete"), () => view.deleteRecord()),
        Button.newButton(desc(9253, "Edit"), () => view.editRecord()),
      ],
      children: [view],
      /** A title with a way back has it in an element of its own. */
      onTitleClick: ({ target }: Event) => {
        if ((target as Element).nodeName === "EM") view.goBack();
      },
      goBack: () => this.goBack(),
      onClose: () => this.closeTransactions(),
    });
    this.generateActionToolbar();
  }

  override closeTransactions(): void {
    const dialog = this._transactionsDialog;
    if (!dialog) return;
    // Forgotten first: the dialog's end comes here again.
    this._transactionsDialog = undefined;
    const [view] = dialog.children;
    view.controller.detach();
    dialog.close();
    this.generateActionToolbar();
  }
}
