import { mobileApp } from "../../core/bridges";
import { mix, scriptClass } from "../../core/classes";
import { desc } from "../../core/locale/descriptors";
import { publisher, type Subscription } from "../../core/publisher";
import { type AnyMap, zorvquib } from "../../core/root";
import { AndroidDICPopup } from "../../grid/edit/controls/AndroidDICPopup";
import { ask } from "../../host/ask";
import { page } from "../../host/page";
import { type RequestCallbacks, type RequestConfig, type ServerError, wrapCallbacks } from "../../host/request";
import { Choices } from "../../models/doc/Choices";
import type { EditRecord, TransactionWidget } from "../../models/doc/edits";
import type { DocumentAnswer, GridFetch } from "../../models/document";
import type { ResultSetDocumentModel } from "../../models/ResultSetDocumentModel";
import type { PageByUnit } from "../../models/reports/_ReportDataService";
import type { DataChange, RowMark } from "../../models/service/DocRequests";
import { noteAnswer } from "../../widgets/touch/taps";
import { EnumMenuOptions } from "../EnumMenuOptions";
import type { DocumentView } from "../views/DocumentView";
import type { ToolbarConfig } from "../views/ToolbarConfig";
import { whenFree } from "../whenFree";
import { _HasPageBy } from "./_HasPageBy";
import { _IsDocController, type DocumentModel, type DocumentPages, type DocumentWidget } from "./_IsDocController";
import { SENT, TIMER } from "./_KeepsUpToDate";
import { _OpensDocumentLinks } from "./_OpensDocumentLinks";
import { _SupportsQueuedTransactions } from "./_SupportsQueuedTransactions";
import { chooseFromList } from "./chooseFromList";
import { hideGraphTooltips, isPicture } from "./graphTooltips";
import { lockFor, restoreLock, UNCHANGED } from "./orientationLock";
import { ResultSetController } from "./ResultSetController";

const waitingText = () =>
  desc(9256, "There are one or more pending submissions in the transaction queue for this document.");
/** `manipulation` of an edit that marks a row. All others change data. */
const MARK = 1;
/** Milliseconds that the server gets to calculate with an edit. */
const REFRESH_DELAY = 250;
/** Name of the timer that looks for newer data. */
const AUTO_REFRESH = "documentRefresh";

/**
 * Shows a document and answers what its units ask for. A page that shows a single widget gives it one that is never
 * started: that has the widget as view, no place in a chain and perhaps no model.
 */
@scriptClass("zorvquib.android.controllers.DocumentController")
export class DocumentController extends mix(
  ResultSetController,
  _SupportsQueuedTransactions,
  _IsDocController,
  _OpensDocumentLinks,
  _HasPageBy,
) {
  declare model: DocumentModel;
  declare view?: DocumentPages;
  /** The user has edited something since the document was opened or submitted. */
  hasTxChanges = false;
  /** The subscription through which it was opened. */
  sub_id?: string;
  isSubscription?: boolean;
  /** Seconds between looks for newer data, as the document said last. */
  old_rf?: number | string;
  /** How the screen was held before. */
  _previousOr = UNCHANGED;
  /** The user comes back to the document. */
  isBack = false;
  /** Tells what still waits to be sent, as long as the document is behind the server's. */
  private queue?: Subscription | undefined;
  private question?: { close(): void };

  override initModel(): ResultSetDocumentModel {
    const choices = new Choices(this.desiredUnits);
    return page.zorvApp.modelFactory.newModel("Document", { ...this._startParams, choices, controller: this });
  }

  override start(params: AnyMap): void {
    const { desiredUnits = this.desiredUnits, ...request } = params;
    this.sub_id = params.sub_id;
    this.hasTxChanges = !!params.hasTxChanges;
    if (desiredUnits) {
      this.desiredUnits = { ...desiredUnits };
      const elements = Object.entries(desiredUnits).flat().join("\u001F");
      if (elements) request.desiredElements = elements;
    }
    super.start(request);
  }

  override createView(result: any, params: AnyMap): DocumentView {
    // A window holds the screen while it is open: what it led to would hold it on for good.
    (this.prevController?.view as Partial<DocumentView> | undefined)?.closeInfoWindows?.();
    this._previousOr = lockFor((result.defn ?? this.model.defn)?.layouts);
    const view: DocumentView = this.newView("Document", params);
    view.model = this.model;
    view.buildChildren();
    return view;
  }

  override afterReprompt(data: DocumentAnswer): void {
    this.hasTxChanges = false;
    this.catchUp();
    this.view?.unloadLayouts(undefined, false);
    this.model.loadLayout(data, true);
    super.afterReprompt(data);
  }

  /** Answers name no group: what they bring begins with the first one, wherever people have been or come from. */
  protected override afterAnswers(): void {
    this.chooseGroups(this.model.choices?.start ?? {});
  }

  override destroy(owner?: boolean): void {
    if (this.destroyed) return;
    this.uncover();
    this.resetOrientation();
    super.destroy(owner);
  }

  resetOrientation(): void {
    restoreLock(this._previousOr);
    this._previousOr = UNCHANGED;
  }

  getContentDimensions(): { w: number; h: number } {
    return page.zorvApp.getContentDimensions();
  }

  override nudgeWidget(id: string, offset: object): void {
    mobileApp()?.nudgeWidget?.(id, JSON.stringify(offset));
  }

  // Data

  override setData(data: DocumentAnswer, reload?: boolean): void {
    this.catchUp();
    super.setData(data, reload);
    // It may be covered by what the user has opened from it, and its timer stands still.
    if (!this.frame || !this.isCurrent()) return;
    if (Number(data.rf ?? 0) !== Number(this.old_rf ?? 0)) this.startAutoRefresh();
    this.getRoot().updateContent(undefined, this.model.n, false);
  }

  protected override keepPage(answer: unknown, show: (data: unknown) => void): void {
    const { view, model } = this;
    const layoutOnShow = view?.getCurrentView();
    const shown = layoutOnShow?.k;
    // The first layout takes its place for a moment.
    layoutOnShow?.keepPlace?.();
    show(answer);
    const showLayout = () => {
      const layout = this.isCurrent() && view?.getSupportedLayouts().find(({ k }: { k: string }) => k === shown);
      if (layout) view?.showLayout(layout);
    };
    const tell = (error?: ServerError) => {
      if (error) error.handledError = true;
      this.tellUnchosen();
    };
    model.chooseAgain?.(tell, showLayout);
  }

  /** The document has run again, and what people had chosen there can't be had. */
  tellUnchosen(): void {
    if (!this.isCurrent()) return;
    zorvquib.alert("The latest version of the document shows without what you had chosen. Please choose again.");
  }

  override refresh(params: AnyMap = {}, callbacks?: RequestCallbacks): void {
    this.model.getDataService()!.refresh(params, wrapCallbacks(this.getRefreshCallback(), callbacks ?? {}));
  }

  /** Shows the document that an answer brings. */
  getRefreshCallback(): RequestCallbacks {
    return {
      success: (answer: DocumentAnswer) => {
        if (!this.destroyed) this.setData(answer, true);
      },
    };
  }

  override getCachedResult(): AnyMap {
    return { ifc: true, ci: this.getCacheInfo() };
  }

  override checkCache(...args: Parameters<ResultSetController["checkCache"]>): void {
    this.old_rf = this.model.rf;
    super.checkCache(...args);
  }

  private startAutoRefresh(): void {
    this.stopLater(AUTO_REFRESH);
    const seconds = Number(this.model.rf);
    if (!(seconds > 0) || this.isSubscription) return;
    const check = () => {
      // Newer data would close what the user is at.
      if (!page.zorvApp.isDialogUp()) this.checkCache(undefined, undefined, undefined, TIMER);
    };
    this.later(check, { after: seconds * 1000, repeats: true, name: AUTO_REFRESH });
  }

  // Groups

  override hasPageBy(): boolean {
    const layout = this.view?.getCurrentLayout?.();
    return !!layout?.gb && !!layout.defn?.dpb;
  }

  /** The group on show stays while an editor over it has a value that can't hold. */
  override onPageBy(selections: PageByUnit[], restore: () => void): void {
    if (!AndroidDICPopup.accept()) {
      restore();
      return;
    }
    const gbUnits = selections.map(({ id: key, v: value }) => ({ key, value }));
    this.onGroupBy({ gbUnits }, { failure: restore, canceled: restore });
  }

  override onGroupBy(groupBy: AnyMap, callbacks?: RequestCallbacks, options?: RequestConfig): void {
    const { pageByData: marked } = this;
    const success = (answer: DocumentAnswer) => {
      if (this.destroyed) return;
      // A link doesn't mark its choice in the pages. Those that have been asked for since people chose may lack the mark.
      const isMarked = groupBy["gbUnits"] && !this.asked && this.pageByData === marked;
      this.view?.unloadLayouts(undefined, true);
      this.model.loadLayout(answer);
      if (isMarked) return;
      this.set("pageByData", undefined);
      // Those that were asked for before are at the former group.
      if (this.asked) this.getPageByTree(true);
    };
    this.model
      .getDataService()!
      .changeDocGroupBy(groupBy, wrapCallbacks<RequestCallbacks>({ success }, callbacks ?? {}), {
        ...options,
        showWait: true,
        hideWait: true,
        delay: true,
      });
  }

  // What units ask for

  /** A grid needs rows that it doesn't hold. */
  onDownloadGridData(widget: DocumentWidget, action: GridFetch): void {
    this.model.downloadGridData(this._addNodeKeyToAction(widget, action));
  }

  override onDrill(widget: DocumentWidget, action: AnyMap): void {
    if (this.isInRequest()) return;
    this._addNodeKeyToAction(widget, action);
    if (action.isWithin) widget.model.drillGrid(action, this._getXtabCallback(widget));
    else if (!this.openDrill({ ...action, rwGroupByElements: this.getGroupByPath(widget) }, widget))
      this.docRequestComplete();
  }

  onReExecute(source: unknown): void {
    if (this.destroyed) return;
    // It would come over what people have opened since: it runs when they are back.
    if (!this.isCurrent()) this.stayBehind();
    // Other buttons have edits of their own, which end with this version. Where it is only drawn again, they stay.
    else if (!page.zorvApp.useBinaryFormat || !this.getRoot()?.asksFirst?.(this, () => this.onReExecute(source))) {
      this.reExecute(source);
    }
  }

  // Edits

  /**
   * Tells an edit of a grid or a field. A document of the page's own waits until the server is at its rows, and the next request
   * takes the edit along. One that the phone app or another host holds has nothing later, and that knows the rows that it has drawn.
   */
  onTransactionUpdates(widget: TransactionWidget, update: EditRecord, autoRefresh?: boolean): void {
    const { model } = this;
    const { isHeldByPhone = true } = model;
    if (page.zorvApp.useBinaryFormat) {
      const isMark = Number(update.manipulation) === MARK;
      const calculate = () => {
        const work = () => (model.calculate ? model.calculate() : widget.autoRefresh?.());
        this.later(work, { after: REFRESH_DELAY, name: model.calculate ? "calculate" : widget.id });
      };
      const callbacks = model.newCallback({ success: autoRefresh ? calculate : undefined });
      // The phone app answers nothing. A document that it holds it draws anew itself.
      if (autoRefresh && page.zorvApp.isNativeAndroid && !isHeldByPhone) calculate();
      const tell = () => {
        const service = model.getDataService()!;
        if (isMark) service.txMarkRows(update as RowMark, callbacks);
        else service.txChangeData(update as DataChange, callbacks);
      };
      // Another request may have taken it along meanwhile.
      const tellOpen = () => {
        if (model.isOpen(widget, update)) tell();
      };
      if (isHeldByPhone) tell();
      else if (!isMark) model.whenAtRows(tellOpen);
      // Later the row of a mark may have another number: then it goes with the next request alone.
      else if (model.isAtRows) tellOpen();
    } else if (autoRefresh) widget.autoRefresh?.();
    this.hasTxChanges = true;
    this.view?.noteEdit?.(autoRefresh);
    // Who takes back a count has nothing open any more.
    if (this.isBehind && !this.hasEdits()) this.queueChanged();
  }

  override finishInput(): void {
    this.view?.finishInput?.();
    super.finishInput();
  }

  /** The model of another host may not know which edits are open: then any since the last submit may be. */
  private hasEdits(): boolean {
    return this.model?.hasEdits?.() ?? this.hasTxChanges;
  }

  override findEdited(): DocumentController[] {
    const isEdited = this.hasEdits() || (this.isCurrent() && page.zorvApp.isEditing());
    return [...(isEdited ? [this] : []), ...super.findEdited()];
  }

  /** What the user should know before the edits are submitted. */
  confirmMsgBeforeSubmit(): string | undefined {
    if (!this.hasTxChanges || !this.hasWaiting()) return undefined;
    if (this.model.txrcd) {
      const consequence = desc(9255, "You are about to replace a pending transaction.");
      return `${desc(9254, "Pending transaction exists")}. ${consequence}`;
    }
    return `${waitingText()} ${desc(9257, "Continuing will submit a new transaction.")}`;
  }

  offlineTransactionsSubmitted(_controlKey?: string): void {
    if (!mobileApp()?.isOnline()) this.stayBehind();
    page.zorvApp.getTransactionNotificationController()?.setOfflineRecords(this.did);
    // Other buttons have edits of their own.
    this.hasTxChanges = !!this.model.hasEdits?.();
  }

  transactionDiscarded(_controlKey?: string): void {
    this.hasTxChanges = !!this.model.hasEdits?.();
    this.queueChanged();
  }

  /**
   * In place of what is on show: the same document with a waiting transaction, and with what was chosen for that. Answers
   * false when edits would go.
   */
  showTransaction(data: DocumentAnswer): boolean {
    const { txrcd } = this.model;
    if (this.findEdited().length) {
      // People go on with the edits that they have added to it. Opened twice, the older one could be submitted last.
      const isOpen = !!txrcd && String(txrcd.timestamp) === String(data.txrcd?.timestamp);
      if (isOpen) this.model.txrcd = data.txrcd;
      return isOpen;
    }
    this.hasTxChanges = true;
    // The next requests are about the document that was answered.
    this.model.getDataService()!.takeIds(data);
    this.model.open({ data });
    this.pageByData = undefined;
    this.setData(data, true);
    return true;
  }

  override get isBehind(): boolean {
    return !!this.queue;
  }

  private hasWaiting(): boolean {
    return !!page.zorvApp.getTransactionNotificationController?.()?.hasPendingTransactions(this.did);
  }

  /** It shows as it was before the submissions that wait: who counts on from there would lose them. */
  private leadToQueue(): void {
    if (this.queue || this.hasTxChanges || !this.hasWaiting()) return;
    this.stayBehind();
    this.question = ask({
      name: "queue",
      title: this.getPlainTitle(),
      text: waitingText(),
      confirmText: desc(9262, "Transactions Queue"),
      cancelText: desc(1442, "OK"),
      onConfirm: () => this.openOfflineTransactions(),
    });
  }

  /** The results are those of the server by now. They lack what still waits to be sent. */
  private catchUp(): void {
    if (this.hasWaiting()) return;
    this.queue?.clear();
    this.queue = undefined;
  }

  /** What was submitted without a network is in the newer version as soon as the phone has sent it. */
  protected override stayBehind(): void {
    const board = page.zorvApp.getTransactionNotificationController();
    this.queue ??= this.addDisposable(board?.boardModel.attachEventListener("recordChanged", this.id, "takeQueue"));
  }

  /** The phone has taken a submission, sent some or had some refused. */
  takeQueue(): void {
    const board = page.zorvApp.getTransactionNotificationController();
    this.model.submissions?.takeQueue(board?.getRecords(this.did) ?? {});
    this.queueChanged(true);
  }

  /**
   * The newer version has to wait while people are at something else or have edits: it is asked for again after that. `rests`: it
   * comes for the network alone.
   */
  queueChanged(rests = false): void {
    if (!this.queue || this.hasWaiting()) return;
    this.question?.close();
    if (rests) whenFree(this, "queueChanged", () => this.queueChanged(), true);
    else if (mobileApp()?.isOnline()) this.checkCache(undefined, undefined, undefined, SENT);
  }

  openOfflineTransactions(): void {
    page.zorvApp.getTransactionNotificationController()?.showNotificationBoard(this, this.did, this.ttl);
  }

  // The view

  /** What lies over the document closes before it. */
  override goBack(): boolean {
    const root = this.getRoot();
    const goOn = () => root.goBack() || mobileApp()?.goBack();
    const isCurrent = !this.nextController;
    return (isCurrent && (this.view?.closeTopInfoWindow?.() || root.asksFirst?.(this, goOn))) || super.goBack();
  }

  override spawn(...below: Parameters<ResultSetController["spawn"]>): void {
    this.uncover();
    super.spawn(...below);
  }

  /** The wait for a submit isn't one for what people go on to. */
  private uncover(): void {
    if (this.model?.isEnding) zorvquib.mask.hide();
  }

  override makeCurrent(refresh?: boolean): void {
    const { nextController: left, newerQuestions } = this;
    this.isBack = true;
    try {
      super.makeCurrent(refresh);
    } finally {
      this.isBack = false;
    }
    // Who leaves the questions of a newer version would be asked them again at once.
    if (left && left === newerQuestions) return;
    // What was open below, or was still loading there, takes its wait down first.
    this.later(() => {
      if (this.isCurrent()) this.queueChanged();
    });
  }

  override beforeViewHidden(isBack?: boolean): void {
    // Who goes back was asked.
    if (!isBack) this.finishInput();
    super.beforeViewHidden(isBack);
    if (isBack) {
      hideGraphTooltips();
      this.resetOrientation();
    }
    this.stopLater(AUTO_REFRESH);
  }

  /** The document may have changed each time, and its preview with it. */
  override afterViewVisible(): void {
    super.afterViewVisible();
    this.startAutoRefresh();
    if (!this.isBack) this.leadToQueue();
  }

  // The toolbar

  /** On a phone an information window fills the screen. */
  hasFullScreenInfoWindow(): boolean {
    return !!this.view?.fullScreenInfoWindow;
  }

  override canDelegateToolBar(): boolean {
    return !this.hasFullScreenInfoWindow();
  }

  override updateActionToolbar(config: ToolbarConfig): ToolbarConfig {
    if (this.frame && !this.hasFullScreenInfoWindow()) this.addDocumentButtons(config);
    return super.updateActionToolbar(config);
  }

  private addDocumentButtons(config: ToolbarConfig): void {
    const { REPROMPT, GROUP_BY, DOC_LAYOUTS } = EnumMenuOptions;
    const { model, view } = this;
    this.getTxnToolbarButton(config);
    this.addFullScreenButton(config);
    const allowsPrompts = model.getCurrentLayoutDef()?.dri ?? true;
    if (mobileApp()?.isOnline() && model.prompts?.hasSupported() && allowsPrompts) {
      config.addToolbarBtn(REPROMPT, desc(6189, "Filter"), REPROMPT, true, 3);
    }
    if (this.hasPageBy()) config.addToolbarBtn(GROUP_BY, desc(2941, "Grouping"), GROUP_BY, true, 2);
    if (view && view.getSupportedLayouts().length > 1) {
      config.addToolbarBtn(DOC_LAYOUTS, desc(4174, "Layouts"), DOC_LAYOUTS, false, 8);
    }
  }

  override handleMenuItem(group: number | string, action?: number | string): boolean {
    // The phone app's menu lies over buttons such as "Discard".
    noteAnswer();
    const { REPROMPT, GROUP_BY, DOC_LAYOUTS } = EnumMenuOptions;
    const option = Number(group);
    // No wait covers the phone's bar.
    if (this.model.isEnding && ([REPROMPT, GROUP_BY, DOC_LAYOUTS] as number[]).includes(option)) return false;
    if (!isPicture(group)) {
      hideGraphTooltips();
      if (page.zorvApp.isTablet()) this.view?.closeInfoWindowsOnTablet?.();
    }
    if (option === DOC_LAYOUTS) this.chooseLayout();
    else if (option === GROUP_BY) this.showGroupByDialog();
    else if (option === REPROMPT) this.reprompt();
    else return super.handleMenuItem(group, action);
    return false;
  }

  /** As when it has just opened: a link to the document that it stands in leads there. */
  showBeginning(): void {
    this.view?.closeInfoWindows?.();
    this.onLayoutChange(0);
  }

  /** Shows one of the layouts that fit the screen. Answers false for the one on show. */
  onLayoutChange(index: number): boolean {
    const { view } = this;
    const layout = view?.getSupportedLayouts()[index];
    return !!layout && !!view?.showLayout(layout);
  }

  private chooseLayout(): void {
    const describe = (): [items: { n: string }[], selectedIndex: number] => {
      const layouts = this.view?.getSupportedLayouts() ?? [];
      return [layouts.map(({ n }: { n: string }) => ({ n })), layouts.indexOf(this.view?.getCurrentLayout())];
    };
    const [items, selectedIndex] = describe();
    // Other layouts may fit when the device is turned.
    const turning = publisher.subscribe(this.getRoot().id, "rootOrientationChange", () => list.update(...describe()));
    const list = chooseFromList({
      title: desc(4174, "Layouts"),
      items,
      selectedIndex,
      nativeClass: "LayoutDialog",
      onChoose: (_layout, index) => this.onLayoutChange(index),
      onClose: () => turning.clear(),
    });
  }
}
