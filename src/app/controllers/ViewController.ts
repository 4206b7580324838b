import { mobileApp, openAddress } from "../../core/bridges";
import type { Props } from "../../core/classes";
import { scriptClass } from "../../core/classes";
import { desc } from "../../core/locale/descriptors";
import { Obj } from "../../core/Obj";
import { type AnyMap, type Lacking, zorvquib } from "../../core/root";
import { string } from "../../core/util/string";
import { decodeQueryValue, isScript } from "../../core/util/url";
import { page } from "../../host/page";
import type { Rect } from "../../widgets/dom";
import type { Widget } from "../../widgets/Widget";
import { EnumMenuOptions } from "../EnumMenuOptions";
import { findClass } from "../factories/makers";
import type { ResultSetView } from "../views/ResultSetView";
import type { ToolbarConfig } from "../views/ToolbarConfig";
import { CAME_BACK } from "./_KeepsUpToDate";
import type { DocumentController } from "./DocumentController";
import { buildLinkParams, choosesIn, isInApp } from "./linkParams";
import type { RootController } from "./RootController";

/** What an object's subtype, or an action of the home screen, opens: a key of the controller factory. */
const VIEW_KEYS = new Map([
  [1, "Projects"],
  [2, "Home"],
  [3, "Subscriptions"],
  [4, "Settings"],
  [5, "Projects"],
  [6, "Help"],
  [8, "Subscriptions"],
  [768, "Xtab"],
  [769, "Graph"],
  [774, "Xtab"],
  [2048, "Folder"],
  [14081, "Document"],
]);
export const GRID_REPORT = 768;
export const GRAPH_REPORT = 769;
export const FOLDER = 2048;
export const DOCUMENT = 14081;

/** Events of links to a report, a document and a document in the form of a web page. */
export const REPORT_LINK = 4001;
/** A document, and one that was made as a dashboard. */
export const DOCUMENT_LINKS: readonly number[] = [2048001, 3140];
const HTML_DOCUMENT_LINK = 32001;

/** Milliseconds in which a view that has come up settles. */
const SETTLE_TIME = 100;

export type Root = Lacking<RootController, "leadBack" | "restartIfOutdated" | "asksFirst" | "stopLoading">;

/** What a controller shows. */
export interface ControllerView extends Widget {
  rootOrientationChange?(isLandscape: boolean): void;
  /** The part of it that a picture is to show. */
  getCaptureDimensions?(): Rect | undefined;
}

/**
 * One step of the user's way through the app: it owns a view and the controller of the next step. The chain begins at the
 * root controller; its last controller is current, and has its view on the screen and its entries in the toolbar.
 */
@scriptClass("zorvquib.android.controllers.ViewController")
export class ViewController extends Obj {
  prevController?: ViewController;
  nextController?: ViewController;
  /** Absent on the root controller itself, and where a page shows a single widget. */
  rootCtrl?: Root;
  view?: ControllerView;
  /** Reports and documents stand in one that fills the page. */
  frame?: ResultSetView;
  /** The key that the factory made it by. */
  type?: string;
  /** It stands on the home screen's level: only another one of that level takes its place. */
  hsc?: boolean;
  /** 1 when the screen is upright, 0 when it lies. */
  orientation?: number;
  /** The project that it shows something of. */
  pid?: string;
  supportsFullScreen = false;
  /** It goes on with the server and the login that it has when the settings change. Lists don't. */
  outlivesSettings = false;
  /** The controller above needs no look for news when this one ends. */
  doNotRefresh = false;
  /** Subtype and id of the object on show. */
  ctrlType?: number;
  did?: string;
  model?: any;
  /** Id of a unit that documents are grouped by → the group at which people come here. */
  desiredUnits?: Record<string, string>;

  /** What was begun here, such as a drill, shows or has failed. */
  docRequestComplete?(): void;
  /** Asks for a newer version of the object on show. */
  checkCache?(resultSet?: AnyMap, params?: AnyMap, done?: () => void, mode?: number | false, options?: object): void;

  start(_params: AnyMap): void {
    this.orientation = page.zorvApp.isLandscape() ? 0 : 1;
    this.pid = page.zorvApp.getCurrentProjectId();
  }

  override destroy(owner?: boolean): void {
    if (this.destroyed) return;
    this.detach();
    super.destroy(owner);
  }

  // The chain

  /** Puts a controller below this one, or below those that give no way to it, and starts it. */
  spawn(controller: ViewController, params: AnyMap = {}): void {
    const next = this.nextController;
    if (next && !next.canDetach(controller)) {
      next.spawn(controller, params);
      return;
    }
    next?.destroy();
    this.nextController = controller;
    controller.prevController = this;
    controller.rootCtrl = this.getRoot();
    controller.start(params);
  }

  /** Makes the controller for that key and puts it into the chain. Otherwise tells the user and answers false. */
  open(key: string | undefined, config?: Props, params?: AnyMap): boolean {
    try {
      this.spawn(page.zorvApp.controllerFactory.newController(key, config), params);
      return true;
    } catch (error) {
      page.zorvApp.onerror(error);
      return false;
    }
  }

  /** Whether the new controller may take this one's place. */
  canDetach(newController: { hsc?: boolean }): boolean {
    return !!newController.hsc || !this.hsc;
  }

  /** Leaves the chain, with all that is below. */
  detach(): void {
    const { prevController, nextController, view } = this;
    if (prevController?.nextController === this) prevController.nextController = undefined;
    this.prevController = this.nextController = this.view = undefined;
    nextController?.destroy();
    view?.destroy?.();
  }

  /** Comes back to the screen, for which all that is below ends. */
  makeCurrent(refresh?: boolean): void {
    const next = this.nextController;
    const mayCheck = !next?.doNotRefresh;
    next?.destroy();
    const app = page.zorvApp;
    if (!this.supportsFullScreen) this.getRoot().exitFullScreen();
    if (this.pid) app.setCurrentProjectId(this.pid);
    if (!refresh || !app.useBinaryFormat || !app.getCurrentProjectId() || !this.ctrlType) return;
    const { ctrlType: st, did = "", model } = this;
    const layoutKey = model?.currlaykey;
    const mid = model?.getDataService?.()?.msgId ?? "";
    app.serverRequest(
      { taskId: "setCurrentView", st, did, mid, ...(layoutKey && { layoutKey }) },
      {
        success: () => {
          if (!this.checkCache || !mayCheck) return;
          this.later(() => this.checkCache!(undefined, undefined, undefined, CAME_BACK), { after: SETTLE_TIME });
        },
      },
      { silent: true, projectId: this.pid! },
    );
  }

  makeHome(): void {
    this.makeCurrent(true);
  }

  /** Opens an object, such as one that was open before, below the last controller. */
  jumpTo(target: AnyMap): void {
    if (this.nextController) this.nextController.jumpTo(target);
    else this.open(this.getViewKey(target.st), { ...target }, { ...target });
  }

  /** Answers whether there was a step to take back. */
  goBack(): boolean {
    if (!this.nextController) return false;
    if (this.nextController.goBack()) return true;
    if (!this.rootCtrl) return false;
    if (this.outlivesSettings || !this.rootCtrl.restartIfOutdated?.()) this.makeCurrent(true);
    return true;
  }

  /** Answers whether somebody knew a place above. */
  goUp(): boolean {
    return this.nextController ? this.nextController.goUp() : false;
  }

  getRoot(): Root {
    return this.rootCtrl!;
  }

  getCurrent(): ViewController {
    return this.nextController ? this.nextController.getCurrent() : this;
  }

  isCurrent(): boolean {
    return (this.rootCtrl ?? this).getCurrent() === this;
  }

  getDepth(): number {
    return this.prevController ? this.prevController.getDepth() + 1 : 1;
  }

  /** The nearest controller above, or below (`forward`), that has this value. */
  getController<M extends "ctrlType" | "outlivesSettings">(
    member: M,
    value: ViewController[M],
    forward?: boolean,
  ): ViewController | undefined {
    const side = forward ? "nextController" : "prevController";
    let found = this[side];
    while (found && found[member] !== value) found = found[side];
    return found;
  }

  /** The folders on the way to what is on show. */
  getPath(): any[] {
    return this.nextController?.getPath() ?? [];
  }

  updateItemProperties(message?: string, item?: AnyMap, controllerId?: string, available?: boolean): void {
    this.nextController?.updateItemProperties(message, item, controllerId, available);
  }

  /** Whether a way up is offered. */
  getUpStatus(): boolean {
    return !this.hsc;
  }

  /** What is being counted or typed, here or below, becomes an edit. */
  finishInput(): void {
    this.nextController?.finishInput();
  }

  /** This controller and those below it that hold edits which were neither submitted nor discarded, in their order. */
  findEdited(): DocumentController[] {
    return this.nextController?.findEdited() ?? [];
  }

  // Failures

  /** The controller below could not show anything. */
  spawnFailed(error?: any): void {
    this.makeCurrent();
    page.zorvApp.onerror(error);
  }

  /** Goes back to what can be seen, and tells the user once. */
  viewFailed(error?: any): void {
    const app = page.zorvApp;
    if (error) zorvquib.dbg(`details: ${error.message ?? error}`);
    app.hideMessage();
    if (!this.view) this.prevController?.spawnFailed(error);
    else if (this.nextController) this.makeCurrent(true);
    app.onerror(error);
  }

  // The view

  newView(name: string, config?: Props): any {
    return page.zorvApp.viewFactory.newView(name, { controller: this, ...config });
  }

  getViewKey(subtype: number | string): string | undefined {
    return VIEW_KEYS.get(Number(subtype));
  }

  _onorientationChange(): void {
    const { orientation, view } = this;
    if (view?.hasRendered) view.rootOrientationChange?.(orientation === 0);
    this.nextController?.set("orientation", orientation);
  }

  // The view switcher calls these; `isBack` says that the controller above was made current again.
  beforeViewVisible(_isBack?: boolean): void {}
  beforeViewHidden(_isBack?: boolean): void {}
  afterViewHidden(_isBack?: boolean): void {}
  afterViewVisible(_isBack?: boolean): void {
    this.later("generateActionToolbar", { after: SETTLE_TIME, name: "toolbar" });
  }

  exitFullScreen(_immediately?: boolean, _isBack?: boolean): void {}

  // The toolbar

  /** The standard entries that it has, as bits. */
  getDefaultMenus(): number {
    return -1;
  }

  /** Fills the toolbar anew with what the current controller offers. */
  generateActionToolbar(): void {
    const root = this.getRoot();
    const current = root.getCurrent();
    root.setActionToolbar(current.id, current.updateActionToolbar(this.newToolbarConfig()));
  }

  newToolbarConfig(): ToolbarConfig {
    return findClass("android.ui.ActionToolbar").newToolbarConfig();
  }

  /** Adds its entries to the toolbar's configuration, and answers what the toolbar is to show. */
  updateActionToolbar(config: ToolbarConfig): ToolbarConfig {
    const { LEARN, SETTINGS, HELP } = EnumMenuOptions;
    const app = page.zorvApp;
    const configuration = app.getConfiguration();
    const mask = this.getDefaultMenus();
    const add = (option: number, label: string, checked: boolean, icon: number) => {
      if (configuration.isMenuAllowed(option, mask)) config.addMenuItem(option, label, option, checked, icon);
    };
    add(LEARN, desc(9849, "Learn More"), true, 6);
    add(SETTINGS, desc(7831, "Settings"), true, 6);
    add(HELP, desc(1143, "Help"), false, 9);
    if (!app.isTablet()) config.maxBtnCount = app.isLandscape() ? Math.round(mobileApp()!.getDeviceDPI() / 105) + 1 : 2;
    return config;
  }

  /** An entry was picked. The phone app may send the numbers as texts. Answers false: nothing is left to do. */
  handleMenuItem(group: number | string, _action?: number | string): boolean {
    const { LEARN, SETTINGS, HELP } = EnumMenuOptions;
    const option = Number(group);
    if (option === SETTINGS) this.open("Settings");
    else if (option === LEARN) mobileApp()?.displayLearnMore();
    else if (option === HELP) page.zorvApp.displayHelp();
    return false;
  }

  // Links

  buildLinkParams(link: AnyMap): AnyMap {
    return buildLinkParams(link);
  }

  /** Follows a link: an address with what it stands in (`src`), or the parameters of an action. */
  onLink(source: unknown, link: AnyMap): void {
    const { url, target = "", src = source } = link;
    const uri = url && string.parseUri(url);
    if (!uri) this.openLinkTarget(link, src);
    else if (uri.protocol === "zorv") this.handleSpecialLink(uri, { ...link, src });
    else if (isInApp(uri)) this.openLinkTarget(this.getInAppParams(uri, src), src);
    else if (isScript(url)) page.zorvApp.onerror({ message: "This link can't be opened." });
    else {
      const message = openAddress(url, target);
      if (message) page.zorvApp.onerror({ message });
    }
  }

  /** What the address of an object says. */
  getInAppParams({ queryKey }: AnyMap, _source?: unknown): AnyMap {
    const params: AnyMap = { srcMsgId: this.model?.mid ?? this.model?.data?.mid };
    for (const name in queryKey) params[name] = decodeQueryValue(queryKey[name]);
    return params;
  }

  /** Shows the target of a link in a controller of its own. */
  private openLinkTarget(link: AnyMap, source: unknown): void {
    const params: AnyMap = { ...this.buildLinkParams(link), ttl: link.linkInfo?.n, action: "linkToObject" };
    const event = Number.parseInt(link.evt, 10);
    let st = GRID_REPORT;
    if (event === REPORT_LINK) {
      if (Number.parseInt(link.reportViewMode, 10) === 2) st = GRAPH_REPORT;
      params.styleName = "AndroidMessageResultStyle";
    } else if (DOCUMENT_LINKS.includes(event)) st = DOCUMENT;
    const key = event === HTML_DOCUMENT_LINK ? "HTMLDoc" : this.getViewKey(st);
    this.leadTo(st, params, source, key);
  }

  /** Unit → its group where that widget stands. What has no groups hands on those at which people have come. */
  getGroupsAt(_source?: unknown): Record<string, string> {
    return this.desiredUnits ?? {};
  }

  /** Opens what a link or a submit leads to, or leads back to it: a second copy would lack what was entered there. */
  protected leadTo(st: number, params: AnyMap, source?: unknown, key = this.getViewKey(st)): void {
    const did = params.did ?? params.objectID ?? params.reportID;
    const { projectID } = params;
    // A link may name groups itself.
    const desiredUnits = params.desiredElements ? {} : this.getGroupsAt(source);
    const isWanted = (open: DocumentController) =>
      !choosesIn({ desiredUnits, ...params }, this.model, open.model, open.getGroupsAt());
    if (this.isCurrent() && this.rootCtrl?.leadBack?.({ did, projectID }, isWanted)) return;
    this.open(key, { st, did, desiredUnits }, { ...params, st });
  }

  /** Does what a link of the app itself asks for, out of a list of what a link may ask. */
  handleSpecialLink({ queryKey }: AnyMap, _link?: AnyMap): void {
    const app = page.zorvApp;
    const root = app.rootController!;
    // This controller may end on the way.
    const repaint = () => setTimeout(() => mobileApp()?.forceRepaint());
    switch (queryKey.evt) {
      case "3999":
        this.open("Settings", {}, {});
        break;
      case "3124":
        app.goBack();
        repaint();
        break;
      case "3994":
        app.displayHelp();
        break;
      case "3997":
        root.jumpTo({ act: 8 });
        break;
      case "3995":
        root.goHome();
        repaint();
        break;
      case "3996":
        root.jumpTo({ act: 5 });
        repaint();
        break;
    }
  }
}
