import { makeInIdleTime } from "../core/announce";
import { mobileApp, openAddress } from "../core/bridges";
import { mix, type Props, scriptClass } from "../core/classes";
import { isInDots } from "../core/density";
import { desc } from "../core/locale/descriptors";
import { Obj } from "../core/Obj";
import { publisher } from "../core/publisher";
import { all, ref } from "../core/registry";
import { attempt, emptyFn, publish, zorvquib } from "../core/root";
import { dom } from "../widgets/dom";
import { _CanMakeServerProxyRequests } from "./_CanMakeServerProxyRequests";
import { _CanSupportOfflineTransactions } from "./_CanSupportOfflineTransactions";
import { _ShowsDialogs } from "./_ShowsDialogs";
import { _ShowsErrors } from "./_ShowsErrors";
import { MobileConfiguration } from "./MobileConfiguration";
import { NativeBridge } from "./NativeBridge";
import { page } from "./page";
import { $PF } from "./profiling";
import type { AnyServerProxy } from "./ServerProxy";

/** What the phone app answers as its orientation. */
export const EnumOrientationTypes = publish("zorvquib.android.EnumOrientationTypes", { PORTRAIT: 1, LANDSCAPE: 2 });

/** A tablet whose screen has fewer pixels on one side counts as small. */
const MICRO_TABLET = 700;

interface Size {
  w: number;
  h: number;
}

/** The application shell's page-filling view. */
interface RootView {
  controllerId?: string;
  showMessage(text?: string): void;
  hideMessage(): void;
  showHTMLProgress(argument?: unknown): void;
  hideHTMLProgress(): void;
  getContentDimensions(argument?: unknown): Size;
  getTitleHeight(): number;
  getBrowserDimensions?(): { w: string; h: string };
  doLayout?(): void;
  render(): void;
}

/** The first of the application shell's controllers. */
interface RootController {
  id: string;
  start(): void;
  restart(): void;
  /** Projects have come, gone, or have another login. */
  outdate?(): void;
  /** Whether a report or document of that project is open. */
  hasOpen?(projectId: string): boolean;
  goBack(): boolean;
  goUp(): void;
  goHome(): void;
  /** The last controller of the chain. */
  getCurrent(): any;
  jumpTo(target: object): void;
  generateActionToolbar(): void;
}

/** The server proxy of the pages that log in. */
interface SessionProxy extends AnyServerProxy {
  getSession(projectId: string): string | undefined;
  getLocaleInfo(projectId: string): any;
  /** Project → its session. */
  getSessions(): Record<string, string>;
  closeAllSessions(): void;
}

/** Height and width. */
const getScreenDots = (): number[] =>
  (mobileApp()?.getScreenDimensions() ?? "").split("|").map((side) => Number.parseInt(side, 10));

type Listener = (...args: any[]) => unknown;

/**
 * The application object: the page's service point, the global `zorvApp`. The loader page makes the one instance. Pages
 * that show one widget never start the application shell, and have neither root view nor root controller.
 */
@scriptClass("zorvquib.android.AndroidApp")
export class AndroidApp extends mix(
  Obj,
  _CanMakeServerProxyRequests,
  _CanSupportOfflineTransactions,
  _ShowsErrors,
  _ShowsDialogs,
) {
  /** Notes for the phone app that a method begins or ends. */
  static $PF = $PF;

  /** Absent in the pages whose widgets ask the server for nothing. */
  serverProxy?: SessionProxy;
  isMobile = true;
  handledCompatibilityError = false;
  nativeBridge = new NativeBridge();
  /** Requests carry their parameters as JSON, and alerts and lists are drawn by the phone app. */
  useBinaryFormat?: boolean;
  /** The element for the application shell. */
  placeholder?: string;
  /** The web application's name. */
  name?: string;
  /** Set in all pages of the phone app, also where the page shows a document of its own. */
  isNativeAndroid?: boolean;
  deviceType?: number;
  localeId?: string;
  _currentProjId = "";
  /** Made by `start`. */
  rootView?: RootView;
  rootController?: RootController;
  controllerFactory?: any;
  modelFactory?: any;
  started?: boolean;
  diagnosticMode?: boolean;
  /** The edits that wait on the device. */
  oflnTxModel?: any;
  _configuration?: MobileConfiguration;
  _isMicroTablet?: boolean;
  /** The menus that are open, the last on top, by their ids: how many dialogs they lie over. */
  declare openMenus: Map<string, number>;
  /** Ids of what is open over the phone app's map. */
  declare private overMap: Set<string>;
  /** Key → its listeners, the last one in force. */
  declare listeners: Map<string, { tag: string; listener: Listener }[]>;

  doSearch: () => void = emptyFn;
  menuShown: () => void = emptyFn;

  override init(props?: Props): void {
    this.openMenus = new Map();
    this.overMap = new Set();
    this.listeners = new Map();
    super.init(props);
  }

  /** Builds the application shell. */
  start(): void {
    const host = mobileApp()!;
    const configuration = this.getConfiguration();
    this.started = true;
    host.setTaskServletName(page.zorvConfig.taskURL);
    this.diagnosticMode = configuration.getDiagnosticMode();
    host.setDiagnosticMode(this.diagnosticMode);
    this.useBinaryFormat = configuration.getBinaryMode();
    zorvquib.DPIManager.setDPI();
    this.oflnTxModel = ref("zorvquib.OfflineTransactionModel");
    const rootView: RootView = this.viewFactory!.newView("Root", { id: "rootView", placeholder: this.placeholder });
    const rootController: RootController = this.controllerFactory.newController("Root", {
      id: "rootController",
      rootView,
    });
    this.rootView = rootView;
    this.rootController = rootController;
    rootView.controllerId = rootController.id;
    rootView.render();
    rootController.start();
    if (!this.isActionBarNative()) this.later(() => host.getTitleBarHeight(rootView.getTitleHeight()));
    // The first document opens sooner.
    makeInIdleTime("zorvquib.android.DocSelectorViewFactory");
  }

  restart(): void {
    if (this.rootController) this.rootController.restart();
    else this.start();
  }

  // The device

  onMobileDevice(): boolean {
    return !!page.zorvConfig?.onMobileDevice;
  }

  isTouchApp(): boolean {
    return (dom.isIPad || dom.isAndroid || this.onMobileDevice()) && !dom.isWinPhone;
  }

  isLandscape(): boolean {
    return mobileApp()?.getOrientation() === EnumOrientationTypes.LANDSCAPE;
  }

  isTablet(): boolean {
    return !!mobileApp()?.isTablet();
  }

  isMicroTablet(): boolean {
    if (this._isMicroTablet === undefined) {
      this._isMicroTablet = this.isTablet() && getScreenDots().some((side) => side < MICRO_TABLET);
    }
    return this._isMicroTablet;
  }

  /** The screen in pixels of the page. */
  getScreenDimensions(): Size {
    const dotsInPixel = isInDots() ? 1 : devicePixelRatio;
    const [h, w] = getScreenDots().map((side) => Math.round(side / dotsInPixel));
    return { h: h!, w: w! };
  }

  getContentDimensions(argument?: unknown): Size {
    return this.rootView!.getContentDimensions(argument);
  }

  getContentPosition(): Size & { x: number; y: number } {
    const { w, h } = this.getContentDimensions();
    return { x: 0, y: this.rootView!.getTitleHeight(), w, h };
  }

  /** Whether the page runs in a browser behind a proxy and not in the phone app itself. */
  isHosted(): boolean {
    return !!mobileApp()?.isProxy;
  }

  isActionBarNative(): boolean {
    return !this.isHosted();
  }

  // Messages

  onerror(error: any, callback?: () => void): void {
    this.handleError(error, this, callback);
  }

  showMessage(text?: string): void {
    this.rootView?.showMessage(text);
  }

  hideMessage(): void {
    this.rootView?.hideMessage();
  }

  showHTMLProgress(argument?: unknown): void {
    this.rootView?.showHTMLProgress(argument);
  }

  hideHTMLProgress(): void {
    this.rootView?.hideHTMLProgress();
  }

  displayHelp(): void {
    const message = mobileApp()?.displayHelp();
    if (message) this.onerror({ message });
  }

  openPage(address: string, target: string): void {
    const message = openAddress(address, target);
    if (message) this.onerror({ message });
  }

  /** Tells the user, once, that the server wants a newer app. */
  handleCompatibilityError(): void {
    if (this.handledCompatibilityError || this.isHosted()) return;
    this.handledCompatibilityError = true;
    const text =
      "The version of this app is incompatible with one or more of the Calvorn Mobile Server(s). Please update the app to a more recent version.";
    this.showToastNotification(desc(9419, text), 3500);
  }

  // The back action

  /** A widget tells that it opened or closed as a menu: the back action closes it. */
  setMenuStatus(id: string, isOpen: boolean): void {
    this.openMenus.delete(id);
    if (isOpen) this.openMenus.set(id, this.openDialogs.length);
    this.coverMap(id, isOpen);
  }

  /** The phone app draws its map over the page: where something of the page opens there, it gives a picture of the map. */
  coverMap(id: string, isCovered: boolean): void {
    const { overMap } = this;
    if (isCovered) {
      overMap.add(id);
      mobileApp()?.genMapPreview?.();
    } else if (overMap.delete(id) && ![...overMap].some((other) => all[other])) mobileApp()?.showMapView?.(0);
  }

  hasOpenMenu(): boolean {
    return !!this.getTopMenu();
  }

  private getTopMenu(): any {
    // Some have left the page without a word.
    const menus = [...this.openMenus.keys()].map((id) => all[id]);
    return menus.filter((menu) => menu?.visible && menu.hasRendered !== false).at(-1);
  }

  /** Cancels the requests that people wait for, or else closes the top dialog. Answers whether there was anything to do. */
  cancelPending(keepDialogs?: boolean): boolean {
    this.hideMessage();
    mobileApp()?.hideProgress();
    if (this.serverProxy?.cancelRequests(true)) return true;
    return keepDialogs ? false : this.closeDialog();
  }

  /** Answers whether the page took the back action; the phone app takes it otherwise. */
  goBack(): boolean {
    return (
      this.cancelPending(true) ||
      this.closeMenu() ||
      !!this.openDialogs.at(-1)?.goBack?.() ||
      this.closeDialog() ||
      !!this.rootController?.goBack() ||
      !!mobileApp()?.goBack()
    );
  }

  /** Closes the top menu, unless a dialog lies over it. Answers whether there was one. */
  private closeMenu(): boolean {
    const menu = this.getTopMenu();
    if (!menu || this.openMenus.get(menu.id)! < this.openDialogs.length) return false;
    this.openMenus.delete(menu.id);
    if (menu.close) menu.close();
    else menu.set("visible", false);
    return true;
  }

  // Search listeners

  registerListener(key: string, tag: string, listener: Listener): void {
    const stack = this.listeners.get(key);
    if (stack) stack.push({ tag, listener });
    else this.listeners.set(key, [{ tag, listener }]);
  }

  /** Only the last one registered can go. */
  unregisterListener(key: string, tag: string): void {
    if (this.getListener(key, tag)) this.listeners.get(key)!.pop();
    else window.alert("Unregister Search listener out of order.");
  }

  getListener(key: string, tag: string): Listener | undefined {
    const last = this.listeners.get(key)?.at(-1);
    return last?.tag === tag ? last.listener : undefined;
  }

  // Project, server and caches

  /** The project of what is on show, whose forms of numbers and dates people read and type. */
  setCurrentProjectId(id: string): void {
    if (id === this._currentProjId) return;
    this._currentProjId = id;
    this.serverProxy?.showProject?.(id);
  }

  getCurrentProjectId(): string {
    return this._currentProjId;
  }

  getConfiguration(): MobileConfiguration {
    this._configuration ??= new MobileConfiguration();
    return this._configuration;
  }

  getSessionState(projectId?: string): string | undefined {
    return this.serverProxy!.getSession(projectId || this.getCurrentProjectId());
  }

  getLocaleInfo(projectId?: string): any {
    return this.serverProxy!.getLocaleInfo(projectId || this.getCurrentProjectId());
  }

  getResSetStore(): any {
    return mobileApp()?.getResSetStore(this.getCurrentProjectId());
  }

  getResSetStoreMgr() {
    return mobileApp()?.getResSetStoreMgr();
  }

  /** The phone app keeps copies of what was opened there by the project alone: the next user would read them. */
  removeProjectCaches(projectId: string): void {
    // A login or a changed setting must not get lost with it.
    attempt(() => this.getResSetStoreMgr()?.removeProjectCaches(projectId));
  }

  // Events of the phone app

  onConnectivityChanged(isOnline: boolean, isConfigurationChanged?: boolean): void {
    try {
      if (isOnline && isConfigurationChanged && this.getConfiguration().reload()) this.rootController?.outdate?.();
    } catch (error) {
      // The page goes on with the configuration that it has.
      this.onerror(error);
    }
    publisher.publish(publisher.NO_SRC, publisher.CONNECTIVITY_CHANGED_EVENT, isOnline);
    if (isOnline) this.submitOfflineTransaction();
    this.rootController?.generateActionToolbar();
  }

  onReconcileEnd(): void {
    publisher.publish(publisher.NO_SRC, publisher.RECONCILE_END_EVENT, {});
    if (mobileApp()?.isOnline()) this.submitOfflineTransaction();
  }

  cachesCleared(): void {
    this.refreshOfflineTransactionModel();
  }
}
