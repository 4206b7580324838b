import { isOffline, mobileApp } from "../../core/bridges";
import { mix, scriptClass } from "../../core/classes";
import { plainPixel } from "../../core/density";
import { desc } from "../../core/locale/descriptors";
import { type AnyMap, zorvquib } from "../../core/root";
import { page } from "../../host/page";
import { mark } from "../../host/profiling";
import type { ServerError } from "../../host/request";
import type { GraphModel } from "../../models/reports/GraphModel";
import type { RptXtabModel } from "../../models/reports/RptXtabModel";
import { touchManager } from "../../widgets/touch/touchManager";
import { EnumMenuOptions } from "../EnumMenuOptions";
import type { ResultSetView } from "../views/ResultSetView";
import type { ToolbarConfig } from "../views/ToolbarConfig";
import type { PageByTree } from "./_HasPageBy";
import type { DocumentModel } from "./_IsDocController";
import { _KeepsUpToDate } from "./_KeepsUpToDate";
import { _TakesPictures } from "./_TakesPictures";
import { type ControllerView, DOCUMENT, FOLDER, GRID_REPORT, ViewController } from "./ViewController";

/** What a start may do with the object: operations of its model. */
const ACTIONS = ["execute", "linkToObject", "open", "drillGrid", "drill2Grid"];
const REPORT_TYPE = 3;
/** `action` of the entry that enters full screen; the others leave it. */
const ENTER = 11;
/** Milliseconds after a view has come up. */
const CHECK_DELAY = 100;
const PICTURE_DELAY = 300;

/** A report or a document: a grid, a graph, a visualization in any style, or pages of units. */
export interface ResultView extends ControllerView {
  beforeViewHidden?(isBack?: boolean): void;
  isVis?(): boolean;
  /** Of a document. */
  getCurrentLayout?(): { k: string } | undefined;
  xtabModel?: RptXtabModel;
}

/** Shows a report or a document that the server executes, and asks for what it wants to know before. */
@scriptClass("zorvquib.android.controllers.ResultSetController")
export class ResultSetController extends mix(ViewController, _KeepsUpToDate, _TakesPictures) {
  override supportsFullScreen = true;
  override outlivesSettings = true;
  declare model: DocumentModel | RptXtabModel | GraphModel;
  declare view?: ResultView;
  /** What it was started with, and the title since it shows. */
  _startParams: AnyMap = {};
  /** The project that was current before. */
  _oldPID?: string;
  /** The description of what is on show. */
  desc?: string;
  pageByData?: PageByTree;
  /** Key of the layout that these are the pages of: each may be grouped by something else. */
  private pagedLayout?: string | undefined;
  /** The last question for them, and what then shows them. */
  protected asked?: { layout: string | undefined; next: (() => void) | undefined } | undefined;
  /** The user answers the prompts of what is on show anew. */
  repromptFlag = false;

  /** Makes the model, which runs the object. */
  initModel(): any {}

  /** Makes the view of the results. */
  createView(_result: any, _params: AnyMap): any {}

  hasPageBy(): boolean {
    return false;
  }

  /** The prompts of what is on show have new answers. */
  afterReprompt(_data: any): void {
    this.getPageByTree(true);
  }

  /** What answers have brought is on show, for the first time or anew. */
  protected afterAnswers(): void {}

  // Start

  override start(params: AnyMap): void {
    super.start(params);
    // The request is sent to that project: it doesn't name it.
    const { action = "execute", projectID = params.pid, ...request } = params;
    if (projectID) this.pid = page.zorvApp.getConfiguration().findProject(projectID)?.pid ?? projectID;
    this._startParams = { ...params };
    this.ctrlType = params.st;
    // A failure takes this controller out of the chain before the request has come to its end.
    const previous = this.prevController;
    mark(true, "ResultSetController", "start");
    let isRunning = true;
    const end = () => {
      if (!isRunning) return;
      isRunning = false;
      mark(false, "ResultSetController", "start");
      previous?.docRequestComplete?.();
    };
    const fail = (error?: unknown) => {
      end();
      if (this.destroyed) return;
      this.restoreProject();
      this.viewFailed(error);
    };
    try {
      this.model = this.initModel();
      if (this.ctrlType) Object.assign(this.model, { st: this.ctrlType, n: params.n });
      this.did ||= params.documentID ?? params.reportID ?? params.objectID;
      if (!ACTIONS.includes(action)) throw new Error(`The app can't open an object by "${action}".`);
      const model: AnyMap = this.model;
      model[action](request, {
        success: (result: any) => {
          end();
          if (this.destroyed) return;
          try {
            this.showResult(result ?? this.model, request);
          } catch (error) {
            this.dropView();
            fail(error);
          }
        },
        prompts: () => {
          end();
          if (this.destroyed) return;
          this.enterProject();
          this.openPrompts(request);
        },
        failure: fail,
        canceled: () => fail(),
      });
    } catch (error) {
      fail(error);
    }
  }

  /** People begin to see something of this project: until then they are at what was on show before. */
  private enterProject(): void {
    this._oldPID ??= page.zorvApp.getCurrentProjectId();
    page.zorvApp.setCurrentProjectId(this.pid!);
  }

  private restoreProject(): void {
    if (this._oldPID) page.zorvApp.setCurrentProjectId(this._oldPID);
  }

  private showResult(result: any, params: AnyMap): void {
    this.enterProject();
    const view = this.createView(result, { ...params });
    this.view = view;
    view.slot = "containerNode";
    const frame: ResultSetView = this.newView("ResultSet");
    this.frame = frame;
    frame.addChildren([view]);
    const title = result.n ?? params.ttl ?? params.n ?? "";
    this.ttl = title;
    this.getRoot().updateContent(frame, title);
    this._startParams.n = title;
    this.desc = result.dsc;
    this.tellLastOpened();
    this.later(() => this.checkCache(result, { ...params }), { after: CHECK_DELAY });
  }

  private dropView(): void {
    this.frame?.destroy();
    this.view?.destroy();
    this.frame = this.view = undefined;
  }

  /** A drill can't be opened by itself later. */
  private tellLastOpened(): void {
    const { action } = this._startParams;
    const isDrill = action === "drillGrid" || action === "drill2Grid";
    this.getRoot().updateLastOpened(isDrill ? undefined : this._startParams);
  }

  override destroy(owner?: boolean): void {
    if (this.destroyed) return;
    const { model, frame } = this;
    super.destroy(owner);
    frame?.destroy();
    model?.destroy?.();
  }

  // Prompts

  override reprompt(): void {
    this.getRoot().stopLoading?.();
    this.repromptFlag = true;
    this.openPrompts();
  }

  openPrompts(params: AnyMap = {}): void {
    const { prompts } = this.model;
    const supported: any[] = [];
    let hasOpenOnes = false;
    for (let index = 0; index < prompts.size(); index++) {
      const prompt = prompts.get(index);
      if (prompt.supported) supported.push(prompt);
      else if (!prompt.hasAnswer) {
        if (prompt.req) {
          const text = "Report cannot be executed because it contains unanswered, required prompts.";
          this.viewFailed({ message: desc(8623, text) });
          return;
        }
        hasOpenOnes = true;
      }
    }
    const answer = () => {
      if (!this.destroyed) this.answerPrompts();
    };
    const callback = () => {
      if (!hasOpenOnes) answer();
      else zorvquib.alert(desc(8624, "Warning: Report contains unasnwered, unsupported prompts."), answer);
    };
    if (!supported.length) {
      callback();
      return;
    }
    const isOpen = this.open("Prompts", undefined, {
      maskNode: this.frame?.getMaskNode(),
      prompts,
      supportedPrompts: supported,
      // A link may not know what its target is called.
      n: params.n || params.ttl || this.ttl || desc(6189, "Filter"),
      callback,
    });
    if (!isOpen && !this.view) this.viewFailed();
  }

  /** Nobody has run the answers that stand in the prompts: those of the results on show come back. */
  private giveUpAnswers(): void {
    const { model } = this;
    this.repromptFlag = false;
    model.setPrompts(model.getDataService().getPrompts());
  }

  answerPrompts(): void {
    if (this.getRoot().asksFirst?.(this, () => this.answerPrompts())) return;
    const fail = (error?: unknown) => {
      // The user can change the answers, or goes back to what can be seen.
      if (this.view || this.nextController) page.zorvApp.onerror(error);
      else if (!this.destroyed) this.viewFailed(error);
    };
    this.model.answerPrompts({
      success: (answer: any) => {
        if (this.destroyed) return;
        this.nextController?.destroy();
        try {
          if (this.repromptFlag) this.showNewAnswer(answer);
          else this.showResult(answer ?? this.model, this._startParams);
          this.afterAnswers();
        } catch (error) {
          if (!this.repromptFlag) this.dropView();
          this.viewFailed(error);
        }
        this.repromptFlag = false;
      },
      prompts: () => this.viewFailed({ message: desc(8625, "Prompts in prompts are not supported.") }),
      failure: fail,
      canceled: () => fail(),
    });
  }

  private showNewAnswer(answer: any): void {
    this.afterReprompt(answer);
    this.getRoot().updateContent(this.frame, answer.n);
    this.tellLastOpened();
    this.checkCache(answer);
  }

  // Pages

  /** Fetches the pages to choose from. With `next`, which then shows them, people hear of a failure offline, too. */
  override getPageByTree(force?: boolean, next?: () => void): void {
    const isOnline = !isOffline();
    const { view, model } = this;
    const getLayout = () => view?.getCurrentLayout?.()?.k;
    const layout = getLayout();
    const isHeld = this.pageByData && layout === this.pagedLayout;
    if (!this.hasPageBy() || (isHeld && !(force && isOnline))) return;
    const source = view?.isVis?.() ? view.xtabModel : model;
    if (!source?.getPageByTree) return;
    if (this.pageByData) this.set("pageByData", undefined);
    // Who waits for the pages gets them with the last answer. Others may come after people have chosen.
    const { asked: former } = this;
    const asked = { layout, next: next ?? (former?.layout === layout ? former?.next : undefined) };
    this.asked = asked;
    /** Answers whether anybody still waits for this answer. */
    const end = (): boolean => {
      if (asked !== this.asked) return false;
      this.asked = undefined;
      return layout === getLayout();
    };
    source.getPageByTree({
      success: (tree: PageByTree) => {
        if (!end() || this.destroyed) return;
        this.pagedLayout = layout;
        this.set("pageByData", tree);
        // People may have gone on to another object.
        if (tree && this.isCurrent()) asked.next?.();
      },
      failure: (error: ServerError) => {
        if (end() && this.isCurrent() && (asked.next || isOnline)) page.zorvApp.onerror(error);
        else error.handledError = true;
      },
      canceled: end,
    });
  }

  // The chain

  override goBack(): boolean {
    // The first object of all has nothing before it, and nothing to show while it asks its prompts.
    const isFirst = !this.frame && this.prevController === this.rootCtrl;
    const isDone = isFirst ? !!this.nextController?.goBack() : super.goBack();
    if (!isDone) this.restoreProject();
    return isDone;
  }

  override makeCurrent(refresh?: boolean): void {
    if (!this.frame) {
      this.doNotRefresh = true;
      this.prevController?.makeCurrent(refresh);
      return;
    }
    super.makeCurrent(refresh);
    if (this.repromptFlag) this.giveUpAnswers();
    this.getRoot().updateContent(this.frame, this.ttl, refresh);
    this.tellLastOpened();
  }

  override goUp(): boolean {
    if (super.goUp()) return true;
    const root = this.getRoot();
    const folder = this.getController("ctrlType", FOLDER);
    if (!folder) root.goHome();
    else if (root.asksFirst?.(folder.nextController, () => root.goUp()) || root.restartIfOutdated?.()) return true;
    else folder.makeCurrent(true);
    return true;
  }

  /** An answer to what was tapped here may come late: it doesn't take the place of what people have opened meanwhile. */
  override open(...args: Parameters<ViewController["open"]>): boolean {
    return this.isCurrent() && super.open(...args);
  }

  /** A widget asks for another object. */
  onExecuteNewObject(source: unknown, parameters: AnyMap): void {
    const st = parameters.objType === REPORT_TYPE ? GRID_REPORT : DOCUMENT;
    this.leadTo(st, parameters, source);
  }

  onDrill(widget: unknown, action: AnyMap): void {
    this.openDrill(action, widget);
  }

  /** Shows what a drill leads to as a report of its own. Answers whether that could begin. */
  protected openDrill(drill: AnyMap, source: unknown): boolean {
    const action = this.ctrlType === GRID_REPORT ? "drillGrid" : "drill2Grid";
    return this.open("Xtab", { desiredUnits: this.getGroupsAt(source) }, { ...drill, st: GRID_REPORT, action });
  }

  // The view

  override _onorientationChange(): void {
    const { frame, orientation } = this;
    if (frame?.hasRendered) frame.rootOrientationChange(orientation === 0);
    super._onorientationChange();
  }

  /** A tap that meant nothing to the widget under it. */
  viewTap(): void {}

  getMagnifierConfig(): object {
    return { curtainPosition: this.frame?.getPosition() };
  }

  /** The pixels that the toolbar takes of a phone's lower end. */
  getBottomToolBarHeight(): number {
    if (page.zorvApp.isTablet() || this.isFullScreen || !this.orientation) return 0;
    return Math.round(50 * plainPixel());
  }

  override beforeViewHidden(isBack?: boolean): void {
    super.beforeViewHidden(isBack);
    this.view?.beforeViewHidden?.(isBack);
    if (this.isFullScreen) this.exitFullScreen(true, isBack);
  }

  override afterViewVisible(isBack?: boolean): void {
    super.afterViewVisible(isBack);
    const app = mobileApp();
    const { fs, data }: AnyMap = this.model;
    if (this.isFullScreen || fs || data?.fs) this.enterFullScreen();
    else if (app && app.getSDKVersion() >= 16) {
      this.later(() => mobileApp()?.clearWebViewCache(false), { after: CHECK_DELAY });
    }
    app?.hideProgress();
    if (isBack) return;
    this.later(
      () => {
        if (this.isCurrent()) this.takeScreenShot();
      },
      { after: PICTURE_DELAY },
    );
  }

  // Full screen

  /** Hook for the button that enters full screen. */
  addFullScreenButton(_config: unknown): void {}

  enterFullScreen(): void {
    this.frame?.enterFullScreen();
    this.getRoot().enterFullScreen();
    this.tellFullScreen(true);
  }

  override exitFullScreen(immediately?: boolean, _isBack?: boolean): void {
    this.frame?.exitFullScreen();
    this.getRoot().exitFullScreen(!immediately);
    this.tellFullScreen(false);
  }

  private tellFullScreen(isFullScreen: boolean): void {
    this.isFullScreen = isFullScreen;
    this.generateActionToolbar();
    touchManager.raiseEvent({ name: "fullScreenStateChange" });
  }

  // The toolbar

  canDelegateToolBar(): boolean {
    return true;
  }

  override getDefaultMenus(): number {
    return 0;
  }

  override updateActionToolbar(config: ToolbarConfig): ToolbarConfig {
    // It may have nothing to show yet.
    if (!this.frame) return super.updateActionToolbar(config);
    const { ANNOTATION, SHARE } = EnumMenuOptions;
    if (page.zorvApp.getConfiguration().isMenuAllowed(SHARE, SHARE)) {
      if (mobileApp()!.getSDKVersion() >= 11) {
        config.addMenuItem(ANNOTATION, desc(11191, "Annotation"), ANNOTATION, false, 24);
      }
      config.addMenuItem(SHARE, desc(9099, "Share"), SHARE, false, 22);
    }
    const filled = super.updateActionToolbar(config);
    return this.frame.delegateToolbar(filled) ? this.newToolbarConfig() : filled;
  }

  override handleMenuItem(group: number | string, action?: number | string): boolean {
    const { SHARE, FULL_SCREEN, ANNOTATION } = EnumMenuOptions;
    const option = Number(group);
    if (option === SHARE) this.share("", false);
    else if (option === ANNOTATION) this.startAnnotate();
    else if (option !== FULL_SCREEN) return super.handleMenuItem(group, action);
    else if (Number(action) === ENTER) this.enterFullScreen();
    else this.exitFullScreen();
    return false;
  }
}
