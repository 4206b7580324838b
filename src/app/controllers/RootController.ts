import { scriptClass } from "../../core/classes";
import { desc } from "../../core/locale/descriptors";
import { type AnyMap, err, zorvquib } from "../../core/root";
import { ask } from "../../host/ask";
import { EnumHSButtonType, HomeScreenType } from "../../host/homeScreen";
import { MobileConfiguration } from "../../host/MobileConfiguration";
import { page } from "../../host/page";
import type { RootView } from "../views/RootView";
import type { ToolbarConfig } from "../views/ToolbarConfig";
import type { DocumentController } from "./DocumentController";
import { GRAPH_REPORT, ViewController } from "./ViewController";

/** `act` of the entry that leads to the home screen. */
const HOME = -1;
const MOST_LAST_OPENED = 5;
/** What the home screen says about the prompts of its report, and how it shows. */
const REPORT_MEMBERS = [
  "promptsAnswerXML",
  "elementsPromptAnswers",
  "valuePromptAnswers",
  "objectsPromptAnswers",
  "reportViewMode",
];
const AS_GRAPH = 2;

/** An object that was open before, newest first. */
interface Opened extends AnyMap {
  projectID: string;
  /** The object's id. */
  xId: string;
}

/** Heads the chain: it opens the home screen, and passes on to the root view what the others want shown. */
@scriptClass("zorvquib.android.controllers.RootController")
export class RootController extends ViewController {
  static EnumHSType = HomeScreenType;

  rootView!: RootView;
  _lastOpened: Opened[] = [];
  _lastTitle = "";
  /** Servers or logins have changed since the app began: only what is open goes on with those that it has. */
  isOutdated = false;
  /** People have agreed to lose their edits on the way that is taken at this time. */
  private isAgreed = false;
  private question?: ReturnType<typeof ask>;

  override start(): void {
    const app = page.zorvApp;
    const configuration = app.getConfiguration();
    this.isOutdated = false;
    this.orientation = app.isLandscape() ? 0 : 1;
    this._lastOpened = this._lastOpened.filter(({ projectID, pid }) => configuration.getProject(projectID ?? pid));
    this.rootView.updateLastOpened(this._lastOpened.map((one) => this.nameProject(one)));
    const [first] = Object.keys(configuration.getProjectHash());
    const current = configuration.findProject(app.getCurrentProjectId())?.pid ?? first;
    if (current) app.setCurrentProjectId(current);
    this.openHomeScreen(configuration, { hsc: true });
  }

  restart(): void {
    if (this.asksFirst(this.nextController, () => this.restart())) return;
    page.zorvApp.closeAllDialogs();
    this.nextController?.destroy();
    this.start();
  }

  /** For whoever is about to show a list from before. Answers whether the app begins anew instead. */
  restartIfOutdated(): boolean {
    const { isOutdated } = this;
    if (isOutdated) this.restart();
    return isOutdated;
  }

  /** The phone has other projects or logins. What is open goes on with its own, and lists begin anew. */
  outdate(): void {
    this.isOutdated = true;
    const configuration = page.zorvApp.getConfiguration();
    if (!this.getController("outlivesSettings", true, true)) this.restart();
    else if (this.isOpen((project) => !configuration.getProject(project))) {
      zorvquib.alert(
        "The phone has got new settings. What is open here goes on with the former ones until you leave it.",
      );
    }
  }

  /** Whether a report or document of that project is open: it belongs to the login under which it was opened. */
  hasOpen(projectId: string): boolean {
    return this.isOpen((project) => project === projectId);
  }

  private isOpen(isWanted: (project?: string) => boolean): boolean {
    let at = this.nextController;
    while (at && !(at.frame && isWanted(at.pid))) at = at.nextController;
    return !!at;
  }

  /** Opens the home screen of a configuration that the phone app gives, which is not kept. */
  direct(configuration: string): void {
    if (this.asksFirst(this.nextController, () => this.direct(configuration))) return;
    page.zorvApp.closeAllDialogs();
    this.openHomeScreen(new MobileConfiguration({ _cfg: JSON.parse(configuration) }), {});
  }

  private openHomeScreen(configuration: MobileConfiguration, params: AnyMap): void {
    const type = configuration.getHomeScreenType()!;
    const { DEFAULT, RESULTSET, FOLDER } = HomeScreenType;
    if (!(type >= DEFAULT && type <= FOLDER)) {
      err({ name: "StartupError", message: `illegal default homescreen type, hsc=${type}` });
      return;
    }
    if (type === RESULTSET || type === FOLDER) {
      const home = configuration.getHomeScreen() ?? {};
      const target = type === FOLDER ? (home.oi ?? {}) : home;
      const { did, pid, st } = target;
      Object.assign(params, { did, pid, st });
      if (home.systemFolder) params.systemFolder = home.systemFolder;
      if (type === FOLDER) params.csp = !!home.csp;
      else {
        params.projectID = pid;
        for (const name of REPORT_MEMBERS) params[name] = home[name];
        if (Number.parseInt(home.reportViewMode, 10) === AS_GRAPH) params.st = GRAPH_REPORT;
      }
      page.zorvApp.setCurrentProjectId(pid);
    }
    this.initHomeScreen(type, params);
  }

  /** A home screen that is no object of the server is known by its type. */
  initHomeScreen(type: number, params: AnyMap): void {
    this.open(this.getViewKey(params.st ?? type), { ...params }, { ...params });
  }

  // The chain

  override getRoot(): this {
    return this;
  }

  override makeCurrent(_refresh?: boolean): void {}

  /** The home screen itself can't show: what is left is the way to begin again. */
  override spawnFailed(error?: unknown): void {
    this.nextController?.destroy();
    this.initNav();
    page.zorvApp.onerror(error);
  }

  /**
   * Whether people are asked first: what they are about to do ends `from` and all below it, and with that their edits. When
   * they agree, `go` does it again.
   */
  asksFirst(from: ViewController | undefined, go: () => void): boolean {
    if (!this.isAgreed) from?.finishInput();
    const edited = this.isAgreed ? [] : (from?.findEdited() ?? []);
    if (!edited.length) return false;
    this.question?.close();
    this.question = ask({
      name: "edits",
      title: edited.at(-1)!.getPlainTitle(),
      text: desc(8322, "Do you want to discard your changes?"),
      confirmText: desc(1442, "OK"),
      onConfirm: () => {
        this.isAgreed = true;
        try {
          go();
        } finally {
          this.isAgreed = false;
        }
        for (const { destroyed, model } of edited) if (destroyed) model.dropEdits?.();
      },
    });
    return true;
  }

  /** The same for an editor that is open over the page: every way closes it. */
  private asksAboutInput(go: () => void): boolean {
    return page.zorvApp.isEditing() && this.asksFirst(this.getCurrent(), go);
  }

  /**
   * No wait covers the phone's bar, and what still loads would come up over what people open there, or close it: they stop it,
   * as with the back key. Answers whether a step has gone with it.
   */
  stopLoading(): boolean {
    const current = this.getCurrent();
    if (!current.frame) page.zorvApp.cancelPending(true);
    return this.getCurrent() !== current;
  }

  override goUp(): boolean {
    if (this.stopLoading() || this.asksAboutInput(() => this.goUp())) return true;
    page.zorvApp.closeAllDialogs();
    return super.goUp();
  }

  goHome(): void {
    if (this.asksFirst(this.nextController?.nextController, () => this.goHome())) return;
    if (this.restartIfOutdated()) return;
    const { nextController: home } = this;
    // The home screen's report gave way to what people had opened before it showed.
    if (home?.frame && !home.hsc && home.isCurrent()) {
      this.restart();
      return;
    }
    page.zorvApp.closeAllDialogs();
    home?.makeHome();
  }

  override jumpTo(target: AnyMap): void {
    const { act, fromNav } = target;
    this.stopLoading();
    if (this.asksAboutInput(() => this.jumpTo(target))) return;
    if (!act) {
      if (this.leadBack(target)) return;
      page.zorvApp.closeAllDialogs();
      super.jumpTo(target);
      return;
    }
    if (this.asksFirst(this.nextController, () => this.jumpTo(target))) return;
    page.zorvApp.closeAllDialogs();
    if (!fromNav) {
      if (this.rootView.hasNavigationItems()) this.restoreNavigation();
      else this.initNav();
      this.rootView.selectNavigationItem(target);
    }
    if (act === HOME) this.restart();
    else if (act === EnumHSButtonType.SHAREDLIBRARY) this.open("Projects", { hsc: true });
    else if (act === EnumHSButtonType.SUBSCRIPTIONS) this.open("Subscriptions", { hsc: true });
  }

  /** Shows an object that is open with edits once more, since a second copy would lack these. Answers whether there is one. */
  leadBack(
    { did, projectID = page.zorvApp.getCurrentProjectId() }: AnyMap,
    isWanted: (open: DocumentController) => boolean = () => true,
  ): boolean {
    this.finishInput();
    const open = this.findEdited().findLast((one) => one.did === did && one.pid === projectID && isWanted(one));
    if (!open) return false;
    if (this.asksFirst(open.nextController, () => this.leadBack({ did, projectID }, isWanted))) return true;
    page.zorvApp.closeAllDialogs();
    if (open.isCurrent()) open.showBeginning();
    else open.makeCurrent(true);
    return true;
  }

  override _onorientationChange(): void {
    super._onorientationChange();
    this.rootView.reset();
    this.raiseEvent({ name: "rootOrientationChange" });
  }

  // What the others want shown

  /** Shows a view, a title, or both. A view that can't be shown leaves the title as it is. */
  updateContent(view?: any, title?: string, isBack?: boolean): void {
    if (view) this.rootView.setContent(view, isBack);
    if (title && title !== this._lastTitle) {
      this._lastTitle = title;
      this.rootView.setTitle(title);
      this.rootView.clearNavigation();
    }
    this.updateUpStatus();
  }

  updateFolder(_view?: any, _title?: string, _isBack?: boolean): void {
    this.updateUpStatus();
  }

  updatePrompts(view: any, title?: string): void {
    this.updateContent(view, title);
  }

  // A tablet has room for these.
  updateProperties(_view?: any, _title?: string): void {}
  updateTransactions(_view?: any, _title?: string, _isBack?: boolean): void {}
  closeTransactions(): void {}
  updateDisplayMessage(_view?: any): void {}

  getTitle(): string {
    return this._lastTitle;
  }

  private updateUpStatus(): void {
    this.rootView.setUpStatus(this.getCurrent().getUpStatus());
  }

  /** The object on show, if it can be opened again, heads the list of those that the phone app offers. */
  updateLastOpened(params?: AnyMap): void {
    const projectID = page.zorvApp.getCurrentProjectId();
    const xId = params && (params.did ?? params.documentID ?? params.reportID ?? params.objectID);
    const others = this._lastOpened.filter((one) => !params || one.xId !== xId || one.projectID !== projectID);
    this._lastOpened = params
      ? [{ ...params, did: params.did ?? xId, projectID, xId }, ...others].slice(0, MOST_LAST_OPENED)
      : others;
    this.rootView.updateLastOpened(others.map((one) => this.nameProject(one)));
  }

  /** A copy of a project has objects of the same names: people must see which one they open. */
  private nameProject(opened: Opened): Opened {
    const { n, projectID } = opened;
    if (!this._lastOpened.some((one) => one["n"] === n && one.projectID !== projectID)) return opened;
    const project = page.zorvApp.getConfiguration().findProject(projectID)?.pn;
    return project ? { ...opened, n: `${n} (${project})` } : opened;
  }

  initNav(): void {
    const entries = [{ n: desc(1873, "Home"), act: HOME, fromNav: true }];
    if (page.zorvApp.getConfiguration().isSubscriptionEnabled()) {
      entries.push({ n: desc(1089, "Subscriptions"), act: EnumHSButtonType.SUBSCRIPTIONS, fromNav: true });
    }
    // The list stands where the title was.
    this._lastTitle = "";
    this.rootView.setNavigation(entries, 0);
  }

  restoreNavigation(): void {
    this._lastTitle = "";
    this.rootView.restoreNavigation();
  }

  contentUpdated(_kind?: number | string): void {
    this.rootView.contentUpdated();
  }

  setActionToolbarStatus(active: boolean): void {
    this.rootView.setActionToolbarStatus(active);
  }

  setActionToolbar(controllerId: string, config: ToolbarConfig): void {
    this.rootView.setActionToolbar(controllerId, config);
  }

  enterFullScreen(): void {
    this.rootView.enterFullScreen();
  }

  flashFullScreen(): void {
    this.rootView.flashFullScreen();
  }

  /** `animate` lets the bars slide back. */
  override exitFullScreen(animate?: boolean): void {
    this.rootView.exitFullScreen(animate);
  }

  cancelFlashFullScreen(): unknown {
    return this.rootView.cancelFlashFullScreen();
  }
}
