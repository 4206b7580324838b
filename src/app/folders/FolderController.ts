/** Walks the folders of a project. */
import { mobileApp } from "../../core/bridges";
import { mix, scriptClass } from "../../core/classes";
import { desc } from "../../core/locale/descriptors";
import type { AnyMap } from "../../core/root";
import { page } from "../../host/page";
import { _SupportsQueuedTransactions } from "../controllers/_SupportsQueuedTransactions";
import { FOLDER, ViewController } from "../controllers/ViewController";
import { EnumMenuOptions } from "../EnumMenuOptions";
import type { ToolbarConfig } from "../views/ToolbarConfig";
import { _HasFolderView } from "./_HasFolderView";
import type { FolderDataService } from "./FolderDataService";
import { type FolderItem, SHARED_REPORTS } from "./folderItems";

/** A folder on the way from the first one to the one on show. */
interface OpenFolder {
  /** How it was asked for. */
  p: AnyMap;
  /** What the server answered. */
  res: { n?: string; items: FolderItem[] };
  /** How its list was left. */
  hasState?: boolean;
  isLandscape?: boolean;
  idx?: number;
  origin?: { x: number; y: number };
}

@scriptClass("zorvquib.android.controllers.FolderController")
export class FolderController extends mix(ViewController, _SupportsQueuedTransactions, _HasFolderView) {
  override ctrlType = FOLDER;
  dataService?: FolderDataService;
  /** Passed on to the server. */
  csp?: unknown;
  declare _requests: OpenFolder[];
  /** The first folder, until the server has answered. */
  _start?: AnyMap;

  override start(params: AnyMap): void {
    super.start(params);
    this._requests = [];
    const service: FolderDataService = page.zorvApp.modelFactory.newDataService("Folder", { controller: this });
    this.dataService = this.addDisposable(service);
    this.initFolderView();
    this._start = params;
    this.requestStart();
  }

  private getFolder(): OpenFolder | undefined {
    return this._requests.at(-1);
  }

  // Requests

  private requestStart(): void {
    const params = this._start!;
    this.request(params, {
      done: (folder) => {
        if (Number(params["systemFolder"]) === SHARED_REPORTS)
          folder.res.n = params["n"] ?? params["txt"] ?? folder.res.n;
        this.showFolder(true);
      },
      canceled: () => this.startFailed(),
    });
  }

  /** Without a folder there is nothing to come back to, unless this is the home screen: there a refresh tries again. */
  private startFailed(error?: any): void {
    if (!this.hsc) {
      if (error) this.prevController?.spawnFailed(error);
      else this.prevController?.makeCurrent();
      return;
    }
    this.getRoot().updateFolder(this.view);
    if (error) this.viewFailed(error);
  }

  private request(
    params: AnyMap,
    { done, canceled }: { done(folder: OpenFolder): void; canceled?(): void },
    refreshed?: OpenFolder,
  ): void {
    const success = (res: OpenFolder["res"]) => {
      if (this.destroyed) return;
      const folder = refreshed ?? { p: params, res };
      folder.res = { ...res, n: refreshed?.res.n ?? res.n, items: res.items ?? [] };
      if (!refreshed) this._requests.push(folder);
      if (folder !== this.getFolder()) return;
      this.view!.emptyText = this.getDefaultMessage([]);
      this.view!.showItems(folder.res.items);
      done(folder);
    };
    const failure = (error: any) => {
      if (this.destroyed) return;
      if (this._requests.length) this.viewFailed(error);
      else this.startFailed(error);
    };
    const { csp = params["csp"] } = this;
    const callbacks = { success, failure, canceled };
    this.dataService!.getData(csp === undefined ? params : { ...params, csp }, callbacks, !!refreshed);
  }

  private refreshFolder(): void {
    const folder = this.getFolder();
    if (folder) this.request(folder.p, { done: () => this.updatePropertiesMsg() }, folder);
    else this.requestStart();
  }

  /** Tells the name and the way to the folder on show. */
  private showFolder(isStart?: boolean): void {
    const root = this.getRoot();
    const { n } = this.getFolder()!.res;
    root.updateFolder(isStart ? this.view : undefined, n);
    if (!isStart) root.contentUpdated(FOLDER);
    else if (this.hsc && !page.zorvApp.isTablet()) root.updateContent(undefined, n);
    this.updatePropertiesMsg();
  }

  // Opening

  override openFolder(item: FolderItem): void {
    this.saveState(item);
    const { _renderIdx, ...params } = item;
    const canceled = () => {
      if (!page.zorvApp.isTablet()) this.view!.clearSelect();
    };
    this.request(params, { done: () => this.showFolder(), canceled });
  }

  override openItem(item: FolderItem): void {
    this.saveState(item);
    const { n: ttl, st, did, ab, rtf } = item;
    const params = { ttl, st, did, ab, rtf };
    this.open(this.getViewKey(st!), { ...params }, params);
  }

  override itemLongPressed(item: FolderItem): boolean {
    this.saveState(item);
    return super.itemLongPressed(item);
  }

  private saveState({ _renderIdx: idx }: FolderItem): void {
    const folder = this.getFolder();
    const isLandscape = page.zorvApp.isLandscape();
    const origin = { ...this.view!.getScrollPos() };
    if (folder) Object.assign(folder, { hasState: true, isLandscape, idx, origin });
  }

  private restoreState({ res, hasState, isLandscape, idx, origin }: OpenFolder): void {
    const isTurned = page.zorvApp.isTablet() && isLandscape !== page.zorvApp.isLandscape();
    // Rows have other heights in the other orientation.
    const state = isTurned ? { idx, offsetIdx: idx } : { idx, origin };
    this.view!.showItems(res.items, hasState ? state : undefined);
  }

  // The way back

  /** Goes back to a folder on the way, the one before by default. Answers whether there was one. */
  private leaveTo(index = this._requests.length - 2): boolean {
    if (index < 0 || index >= this._requests.length - 1) return false;
    this._requests.length = index + 1;
    this.restoreState(this.getFolder()!);
    this.showFolder();
    return true;
  }

  override makeCurrent(refresh?: boolean): void {
    super.makeCurrent(refresh);
    const folder = this.getFolder();
    if (folder) this.restoreState(folder);
    else this.requestStart();
    const name = this.hsc && page.zorvApp.isTablet() ? undefined : folder?.res.n;
    this.getRoot().updateFolder(this.view, name, refresh);
  }

  override makeHome(): void {
    super.makeHome();
    this.goHome();
  }

  goHome(): void {
    this.leaveTo(0);
  }

  override goBack(): boolean {
    return super.goBack() || this.leaveTo();
  }

  override goUp(): boolean {
    return (!this.nextController && this.leaveTo(0)) || super.goUp();
  }

  override getUpStatus(): boolean {
    return !this.hsc || this._requests.length > 1;
  }

  override getPath(): { n?: string; fn(): void }[] {
    return this._requests.map(({ res }, index) => ({ n: res.n, fn: () => void this.leaveTo(index) }));
  }

  // Toolbar and message

  override getDefaultMenus(): number {
    const { SETTINGS, HELP, LEARN } = EnumMenuOptions;
    return SETTINGS + HELP + LEARN;
  }

  override updateActionToolbar(config: ToolbarConfig): ToolbarConfig {
    const { REFRESH } = EnumMenuOptions;
    this.getTxnToolbarButton(config);
    if (mobileApp()?.isOnline()) config.addMenuItem(REFRESH, desc(773, "Refresh"), REFRESH, true, 5);
    return super.updateActionToolbar(config);
  }

  override handleMenuItem(group: number | string, action?: number | string): boolean {
    if (Number(group) !== EnumMenuOptions.REFRESH) return super.handleMenuItem(group, action);
    this.refreshFolder();
    return false;
  }

  override getDefaultMessage(items: FolderItem[]): string {
    return items.length
      ? desc(8386, "Select a report, document or folder to view its content")
      : desc(8388, "No items in folder");
  }
}
