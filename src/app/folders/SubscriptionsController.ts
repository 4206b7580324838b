/** Lists what the user has subscribed to. */
import { mobileApp } from "../../core/bridges";
import { mix, scriptClass } from "../../core/classes";
import { desc } from "../../core/locale/descriptors";
import { publisher } from "../../core/publisher";
import type { AnyMap } from "../../core/root";
import { page } from "../../host/page";
import { ViewController } from "../controllers/ViewController";
import { EnumMenuOptions } from "../EnumMenuOptions";
import type { ToolbarConfig } from "../views/ToolbarConfig";
import { _HasFolderView } from "./_HasFolderView";
import type { FolderItem } from "./folderItems";
import type { SubscriptionsDataService } from "./SubscriptionsDataService";

/**
 * The list is loaded in start and again, silently, at the end of a reconcile. `spawnedItem` links
 * an opening with the return from it: openItem sets it, makeCurrent uses it to take off the unread
 * mark, and spawnFailed drops it so that the mark stays.
 */
@scriptClass("zorvquib.android.controllers.SubscriptionsController")
export class SubscriptionsController extends mix(ViewController, _HasFolderView) {
  csp?: unknown;
  /** The title that the controller was made with. */
  txt?: string;
  /** The subscription that was opened last. */
  spawnedItem?: FolderItem;
  dataService?: SubscriptionsDataService;

  override start(params: AnyMap): void {
    super.start(params);
    this.csp = params["csp"];
    this.dataService = this.addDisposable(page.zorvApp.modelFactory.newDataService("Subscriptions"));
    this.initFolderView();
    publisher.subscribe(publisher.NO_SRC, publisher.RECONCILE_END_EVENT, "loadSilently", this.id);
    // Comes last because load needs both the data service and the view.
    this.load();
  }

  /**
   * start names this method in a string, so a new name has to be set there too.
   */
  loadSilently(): void {
    this.load(true);
  }

  private load(silent?: boolean): void {
    // The answer can come after the controller was destroyed, and is dropped then. A controller
    // that is not the current one still fills its list, but leaves the root's folder and message
    // alone.
    const show = (items: FolderItem[], emptyText = "") => {
      if (this.destroyed) return;
      this.view!.emptyText = emptyText;
      this.view!.set("items", items);
      if (this.getRoot().getCurrent() !== this) return;
      this.getRoot().updateFolder(this.view, this.hsc ? undefined : desc(1089, "Subscriptions"));
      this.updatePropertiesMsg();
    };
    const success = ({ items = [] }: { items?: FolderItem[] }) => show(items, "You have no subscriptions.");
    // A hosted app gets one entry without a subtype, which openItem refuses to open. Elsewhere a
    // silent failure changes nothing, so the list from before stays.
    const failure = (error: any) => {
      if (page.zorvApp.isHosted()) show([{ n: "Subscriptions Unavailable" }]);
      else if (!silent && !this.destroyed) {
        // An empty list leaves the user a way to try again.
        if (!this.view!.hasRendered) show([]);
        this.viewFailed(error);
      }
    };
    const canceled = () => {
      if (!silent) show([]);
    };
    this.dataService!.getSubscriptions({ success, failure, canceled }, silent);
  }

  /** An entry without a subtype only tells something. */
  override openFolder(item: FolderItem): void {
    this.openItem(item);
  }

  override openItem(item: FolderItem): void {
    if (!item.st) {
      this.view!.clearSelect();
      return;
    }
    this.spawnedItem = item;
    // `_renderIdx` concerns the list and not what is opened, so it is left out. The copies also
    // keep the list's own object, held in `spawnedItem`, apart from the parameters.
    const { _renderIdx, ...params } = item;
    this.open(this.getViewKey(item.st), { ...params }, params);
  }

  override itemLongPressed(item: FolderItem): boolean {
    return !!item.st && super.itemLongPressed(item);
  }

  override spawnFailed(error?: any): void {
    this.spawnedItem = undefined;
    super.spawnFailed(error);
  }

  override makeCurrent(refresh?: boolean): void {
    if (refresh && this.spawnedItem) {
      // `spawnedItem` is the list's own object, so clearing its flag and drawing the list again is
      // enough; nothing is fetched.
      this.spawnedItem.unread = false;
      this.spawnedItem = undefined;
      this.view!.refresh();
    }
    super.makeCurrent(refresh);
    const root = this.getRoot();
    root.updateFolder(this.view, this.txt, refresh);
    root.restoreNavigation();
    this.updatePropertiesMsg();
  }

  override updateActionToolbar(config: ToolbarConfig): ToolbarConfig {
    const { REFRESH } = EnumMenuOptions;
    config.addMenuItem(REFRESH, desc(773, "Refresh"), REFRESH, true, 5);
    return super.updateActionToolbar(config);
  }

  /** The phone app fetches the subscriptions anew, and tells when it has them. */
  override handleMenuItem(group: number | string, action?: number | string): boolean {
    // The group may come as a string, hence the conversion. Nothing is loaded here: the new list
    // arrives through loadSilently when the reconcile ends.
    if (Number(group) !== EnumMenuOptions.REFRESH) return super.handleMenuItem(group, action);
    mobileApp()?.restartReconciler();
    return false;
  }

  override getDefaultMessage(items: FolderItem[]): string {
    return items.length ? desc(9931, "Select a subscription to view its content.") : (this.view?.emptyText ?? "");
  }
}
