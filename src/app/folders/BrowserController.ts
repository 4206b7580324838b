/** Shows folders beside the properties of what is in them. What the user opens comes below it in the chain. */

import { mix, scriptClass } from "../../core/classes";
import { pageDPI } from "../../core/density";
import type { AnyMap } from "../../core/root";
import { HomeScreenType } from "../../host/homeScreen";
import { page } from "../../host/page";
import { type SizesByDPI, sizeFor } from "../../widgets/DPIManager";
import { _SupportsQueuedTransactions } from "../controllers/_SupportsQueuedTransactions";
import { ViewController } from "../controllers/ViewController";
import { EnumMenuOptions } from "../EnumMenuOptions";
import type { ToolbarConfig } from "../views/ToolbarConfig";
import type { BrowserView } from "./BrowserView";
import type { FolderItem } from "./folderItems";
import type { PropertiesController } from "./PropertiesController";

/** The properties' dialog in pixels, by density. */
const HEIGHTS: SizesByDPI = { 160: 700, 213: 700, 240: 1000, 320: 1400 };
const WIDTHS: SizesByDPI = { 160: 550, 213: 550, 240: 750, 320: 1000 };
const UPRIGHT = 1;

@scriptClass("zorvquib.android.large.controllers.BrowserController")
export class BrowserController extends mix(ViewController, _SupportsQueuedTransactions) {
  declare view?: BrowserView;
  _propsController?: PropertiesController;
  /** Holds the properties on a screen without room for them. */
  _propsDialog?: any;

  override start(params: AnyMap): void {
    super.start(params);
    const { orientation } = this;
    const rootCtrl = this.getRoot();
    this.view = this.newView("Browser");
    this.view!.set("orientation", orientation);
    rootCtrl.updateContent(this.view);
    const properties = page.zorvApp.controllerFactory.newController("Properties", { rootCtrl, orientation });
    this._propsController = this.addDisposable(properties) as PropertiesController;
    this._propsController.start({});
    const { screenType, ...others } = params;
    if (screenType === HomeScreenType.FOLDER) this.open(this.getViewKey(params["st"]), { ...others }, others);
    else if (screenType === HomeScreenType.CUSTOM) this.open("HomeScreen", { ...others });
    else if (screenType) this.open("Projects", { hsc: true });
  }

  override getDefaultMenus(): number {
    const { SETTINGS, HELP, LEARN } = EnumMenuOptions;
    return SETTINGS + HELP + LEARN;
  }

  override updateActionToolbar(config: ToolbarConfig): ToolbarConfig {
    return super.updateActionToolbar(this.getTxnToolbarButton(config));
  }

  // The chain: the browser stays, and is never what the user sees alone.

  override canDetach(): boolean {
    return false;
  }

  override makeCurrent(refresh?: boolean): void {
    this.nextController?.makeCurrent(refresh);
  }

  override goBack(): boolean {
    return !!(this._propsController?.nextController ?? this.nextController)?.goBack();
  }

  override _onorientationChange(): void {
    const { orientation } = this;
    this._propsDialog?.close();
    this._propsController?.set("orientation", orientation);
    this.view?.set("orientation", orientation);
    super._onorientationChange();
  }

  // The view

  updateDisplayMessage(view: any): void {
    this.view!.updateDisplayMessage(view);
  }

  updateFolder(folderView: any, _title?: string, isBack?: boolean): void {
    const root = this.getRoot();
    if (!this.view!.domNode) {
      root.updateContent(this.view, undefined, isBack);
      root.restoreNavigation();
      folderView?.controller?.syncItemProperties?.();
    }
    this.view!.updateFolder(folderView, root.getPath());
  }

  updateProperties(view: any): void {
    this.view!.updateProperties(view);
  }

  syncPath(): void {
    this.view!.updateFolder(undefined, this.getRoot().getPath());
  }

  /** In the pane beside the folders, or in a dialog when there is none or the item asks for it. */
  override updateItemProperties(message?: string, item?: FolderItem, controllerId?: string, available?: boolean): void {
    const properties = this._propsController!;
    if (item && !this._propsDialog && (item["propsPopup"] || this.orientation === UPRIGHT)) this.openProperties();
    properties.updateItemProperties(message, item, controllerId, available);
    // It has its content only now.
    this._propsDialog?.resizeDialog();
    this._propsDialog?.positionDialog();
  }

  private openProperties(): void {
    const properties = this._propsController!;
    const view = properties.extractView();
    const dpi = pageDPI();
    view.slot = "";
    const dialog = page.zorvApp.showDialog({
      cssClass: "zorvquib-TabletPropertiesView-portrait",
      autoClose: true,
      src: this,
      popDimensions: { h: sizeFor(dpi, HEIGHTS), w: sizeFor(dpi, WIDTHS) },
      children: [view],
      onClose: () => {
        this._propsDialog = undefined;
        dialog.removeChildren(view);
        view.onOpenItem = () => {};
        if (!this.destroyed) properties.restoreView(view);
      },
    });
    this._propsDialog = dialog;
    view.onOpenItem = () => dialog.close();
  }
}
