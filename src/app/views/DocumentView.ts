/** The layouts of a document as pages that a finger turns. Each is fetched when it shows first, or when it is out of date. */
import { mobileApp } from "../../core/bridges";
import { configure, isDescendant, mix, type Props, scriptClass } from "../../core/classes";
import { publisher, type Subscription } from "../../core/publisher";
import { all } from "../../core/registry";
import { _IsRwDocument, type LayoutRequest } from "../../documents/_IsRwDocument";
import { finishInputIn } from "../../documents/DocInfoWindow";
import { AndroidDICPopup } from "../../grid/edit/controls/AndroidDICPopup";
import { page } from "../../host/page";
import type { RequestCallbacks } from "../../host/request";
import { findParent } from "../../models/doc/tree";
import type { LayoutDefinition, UnitNode } from "../../models/document";
import type { Update } from "../../models/service/Update";
import "../../documents/MobileDocBuilder";
import type { DocInfoWindow } from "../../documents/DocInfoWindow";
import { copyOf } from "../../vis/_HasDataStyles";
import { _HasBuilder } from "../../widgets/_HasBuilder";
import { css } from "../../widgets/css";
import type { Rect } from "../../widgets/dom";
import type { Touch } from "../../widgets/touch/_TouchGestures";
import { isInUse, whenFree } from "../whenFree";
import { _ShowsDocWindows } from "./_ShowsDocWindows";
import { _ShowsWatermark } from "./_ShowsWatermark";
import { LayoutPlaceholder } from "./LayoutPlaceholder";
import { LayoutSelector } from "./LayoutSelector";
import { type Coming, LayoutOrientations, PORTRAIT, supports } from "./layoutOrientations";
import { type ScrollInfo, ViewSlider } from "./ViewSlider";

/** An entry of the layout selector. */
interface LayoutTab {
  k: string;
  n: string;
}

const TURN = "turn";

@scriptClass("zorvquib.android.ui.DocumentView")
export class DocumentView extends mix(ViewSlider, _HasBuilder, _IsRwDocument, _ShowsDocWindows, _ShowsWatermark) {
  override cssClass = "zorvquib-DocumentView";
  layoutSelector?: LayoutSelector;
  _orientationInfo?: LayoutOrientations;
  /** What people have begun in units that are fetched anew, by the ids of their widgets. */
  declare private sessions: Record<string, unknown>;
  private connectivity?: Subscription;

  override init(props?: Props): void {
    this.sessions = {};
    super.init(props);
  }

  /** All layouts are built, and one at a time is a child. */
  override buildChildren(): any {
    this._layouts = super.buildChildren(true) || [];
    this.builtChildren = true;
    return this._layouts;
  }

  override afterRender(): void {
    super.afterRender();
    this.showFirst();
    const onChange = (isOnline: boolean) => {
      const { controller, model } = this;
      if (isOnline) {
        this.fitLater(!this.lacksPage());
        // The newer version may have been asked for in vain.
        controller?.queueChanged?.(true);
      } else if (controller?.isBehind && model.awaitsVersion) {
        // Nobody has asked for it: it comes with the network.
        page.zorvApp.cancelPending(true);
      }
    };
    const { NO_SRC, CONNECTIVITY_CHANGED_EVENT } = publisher;
    this.connectivity ??= publisher.subscribe(NO_SRC, CONNECTIVITY_CHANGED_EVENT, onChange, this.id);
  }

  override unrender(keepDom?: boolean): void {
    super.unrender(keepDom);
    this.connectivity?.clear();
    this.connectivity = undefined;
    this._stale = false;
  }

  override destroy(keepDom?: boolean): void {
    if (this.destroyed) return;
    const { builder } = this;
    super.destroy(keepDom);
    for (const layout of this.getLayouts()) layout.destroy();
    (builder as any)?.destroy?.();
  }

  /** Layouts have no controllers that wait for news of their page. */
  override getViewController(): undefined {
    return undefined;
  }

  beforeViewHidden(arg?: unknown): void {
    this._stale = true;
    this.closeInfoWindows();
    this.getCurrentLayout()?.beforeViewHidden?.(arg);
  }

  // The layouts

  override getSelectedLayoutWidget(): any {
    return this.getCurrentView();
  }

  /** The widget of the layout that the model is at. */
  getCurrentLayout(): any {
    return this.getLayout();
  }

  /** Those that fit the device as it is held. */
  getSupportedLayouts(): any[] {
    const orientation = getOrientation();
    return this.getLayouts().filter((layout) => supports(this.definitionOf(layout), orientation));
  }

  getCaptureDimensions(): Rect | undefined {
    return this.getCurrentLayout()?.getCaptureDimensions?.();
  }

  getMaskNode(): HTMLElement {
    return copyOf(this.gridStyles.element, this.domNode);
  }

  /** False for the layout that is on show. That one stays while an editor over it has a value that can't hold. */
  showLayout(layout: LayoutTab, callbacks?: RequestCallbacks, extra?: any, panelKey?: string): boolean {
    const { k } = layout;
    const show = () => {
      // It may lack that one.
      const made = this.getLayout(k);
      if (made) this.showLayout(made, callbacks, extra, panelKey);
    };
    if (!extra && this.model.showAfterVersion?.(show)) return true;
    if (k === this.model.getCurrentLayoutKey()) return false;
    if (!AndroidDICPopup.accept()) return true;
    this.finishInput();
    this.chosen = { k };
    const request = { ...this.requestFor(this.getLayout(k)), ...(panelKey && { panelKey }), choice: this.chosen };
    const success = (made: any) => {
      this.switchView(made);
      callbacks?.success?.(made);
    };
    this.getNewLayout(request, this.getLayouts(), true, { ...callbacks, success }, extra);
    return true;
  }

  /** Selects a panel with a request that is about to go out, as it may lead to another layout. */
  showPanel(panelKey: string, layoutKey: string, update: Update): void {
    const { model } = this;
    const stack = findParent(model.getLayoutDataNode(layoutKey), panelKey);
    if (stack) model.selectPanelDeferred(update, stack.k, panelKey, stack["wid"], true);
  }

  override switchView(view: any, arg?: unknown): void {
    super.switchView(view, arg);
    if (!view.isPreloader) this.selectLayout(view, true);
  }

  override takeOut(layout: any): void {
    this.finishInput();
    super.takeOut(layout);
  }

  /** Whatever holds units. On a phone, information windows stand in dialogs. */
  private get holders(): any[] {
    return [this, ...Object.values(this.ifwMap)];
  }

  finishInput(): void {
    for (const around of this.holders) finishInputIn(around);
  }

  override rebuildLayout(key: string): any {
    this.finishInput();
    // Only now: until the new layout is here, people go on in this one.
    const holders = [this.getLayout(key), ...this.holders];
    this.leaveSessions((widget) => holders.some((around) => isDescendant(around, widget)));
    return super.rebuildLayout(key);
  }

  reloadLayout(): void {
    const shown = this.getCurrentView();
    // If it doesn't come now, it does so later.
    this.definitionOf(shown).isOutdated = true;
    this.fetchInPlace(shown.k, true);
  }

  /** Layouts that are fetched again before they show: those with these keys, or grouped ones, or all. */
  unloadLayouts(keys?: readonly string[], groupedOnly?: boolean): void {
    const current = this.model.getCurrentLayoutKey();
    for (const { k, gb } of this.getLayouts()) {
      if (k === current) continue;
      if (groupedOnly ? gb?.groupbys : !keys || keys.includes(k)) this.markUnloaded(k);
    }
  }

  /** Something was edited in the layout on show, with which the server may calculate. */
  noteEdit(isCalculated?: boolean): void {
    const current = this.model.getCurrentLayoutKey();
    for (const layout of this.getLayouts()) {
      const defn = this.definitionOf(layout);
      if (defn.loaded !== false && (isCalculated || layout.k !== current)) defn.isOutdated = true;
    }
  }

  override getNewLayout(
    request: LayoutRequest,
    layouts: any[],
    select?: boolean,
    callbacks: RequestCallbacks = {},
    extra?: any,
  ): void {
    const desiredElements = this.controller?.getDesiredElements?.();
    const success = (layout: any) => {
      callbacks.success?.(layout);
      this.updateToolbar();
    };
    this.closeInfoWindows();
    const full = desiredElements ? { ...request, desiredElements } : request;
    super.getNewLayout(full, layouts, select, { ...callbacks, success }, extra);
  }

  /** Who has begun an edit meanwhile keeps the layout on show until they are done. */
  override loadDocLayout(request: LayoutRequest, callbacks: RequestCallbacks = {}, extra?: any): void {
    const executionOrientation = getOrientation();
    const success = (answer: any) => {
      this.model.serverOrientation = executionOrientation;
      const shown = this.getCurrentView();
      const isOnShow = request.reload && request.layoutKey === shown?.k && !shown.isPreloader;
      if (isOnShow && isInUse()) {
        this.model.leaveRows?.();
        this.rootOrientationChange();
      } else callbacks.success?.(answer);
    };
    super.loadDocLayout({ ...request, executionOrientation }, { ...callbacks, success }, extra);
  }

  override selectLayout(layout: any, tellsServer?: boolean, callbacks?: RequestCallbacks, extra?: any): any {
    super.selectLayout(layout, tellsServer, callbacks, extra);
    // Without a network it can't come anew: what the server has calculated in it lacks the edits.
    const isStale = !!this.definitionOf(layout).isOutdated && !mobileApp()?.isOnline();
    css.toggleClass(layout.domNode, "outdated", isStale);
    this.fitWatermark();
    this.controller?.getPageByTree?.(true);
    if (!this.definitionOf(layout)["iw"]) this.setSelector(layout.k, true);
    return layout;
  }

  override replaceLayout(old: any, node: UnitNode): any {
    const layouts = (this._layouts ??= []);
    const at = old ? layouts.findIndex(({ k }) => k === old.k) : -1;
    const place = old?.keepPlace?.();
    // Both have the same ids, and own the same definitions.
    old?.destroy();
    const [layout] = this.buildNodes([node]);
    layout.place = place;
    layouts.splice(at < 0 ? layouts.length : at, at < 0 ? 0 : 1, layout);
    return layout;
  }

  override onLayoutRebuilt(layout: any): void {
    if (!layout) return;
    this.replaceView(layout, this.getCurrentView());
    const swipe = this._scrollInfo ?? this._settling;
    if (!swipe) return;
    // The finger that held the former one halfway isn't heard any more, and the page that it led to may be out of date.
    Object.assign(swipe, { oldView: layout, isCompleted: false });
    this.finishSwipe();
  }

  // Swipes

  /** Whether a swipe in that direction has a layout to go to. Two fingers turn no page. */
  canScroll({ delta, isVertical, gesture }: Touch): boolean {
    return !isVertical && !gesture?.isPaired && !!this.findNeighbour(delta.x < 0);
  }

  override beginScroll(touch: Touch): boolean | void {
    // The finger may be down before the phone's wait comes up.
    if (this.isAnimating() || this.model.awaitsVersion) return false;
    const layout = this.findNeighbour(touch.delta.x < 0);
    if (!layout) return;
    this.finishInput();
    const request = this.requestFor(layout);
    // They belong to the layout that is left.
    this.closeInfoWindows();
    if (!this.needLoadLayout(layout, request)) return super.beginScroll(touch, layout);

    const placeholder = newPlaceholder(layout);
    const result = super.beginScroll(touch, placeholder);
    const success = (made: any) => {
      const { _scrollInfo: info } = this;
      if (!this.replaceView(made, placeholder)) placeholder.destroy();
      else if (info && info.newView === placeholder) info.newView = made;
    };
    this.getNewLayout(request, this.getLayouts(), false, { success });
    return result;
  }

  override scrollStarted(): void {
    this.layoutSelector?.set("visible", true);
    this.layoutSelector?.enterScroll();
  }

  override scrollProgress(_info: ScrollInfo, dx: number): void {
    this.layoutSelector?.scroll(dx);
  }

  override scrollStopped({ isForward }: ScrollInfo, isCompleted: boolean): void {
    const selector = this.layoutSelector;
    const step = isForward ? 1 : -1;
    selector?.exitScroll(Math.max(selector.selectedIndex, 0) + (isCompleted ? step : 0));
  }

  override scrollComplete(info: ScrollInfo): void {
    super.scrollComplete(info);
    // The request that fetches a layout makes it the current one.
    this.selectLayout(info.newView, !info.newView.isPreloader);
    this.updateToolbar();
  }

  override scrollCanceled(info: ScrollInfo): void {
    super.scrollCanceled(info);
    const { newView, oldView } = info;
    // The server has gone to the layout that was fetched.
    if (newView?.isPreloader || this.model.currlaykey !== oldView.k) this.setCurrentDocLayout(oldView.k);
    this.selectLayout(oldView, false);
  }

  /** The next layout in that direction that fits the device; a placeholder on show counts as its layout. */
  private findNeighbour(isForward: boolean): any {
    const layouts = this.getLayouts();
    const at = layouts.findIndex(({ k }) => k === this.getCurrentView()?.k);
    const orientation = getOrientation();
    const ahead = isForward ? layouts.slice(at + 1) : layouts.slice(0, Math.max(at, 0)).reverse();
    return ahead.find((layout) => supports(this.definitionOf(layout), orientation));
  }

  // Orientation

  /** The document has different views for the orientations: the server makes each layout for the one that it shows in. */
  private isMixed(): boolean {
    const [first, ...others] = this.model.defn?.views ?? [];
    return others.some(({ orientation }: any) => Number(orientation) !== Number(first.orientation));
  }

  private get orientations(): LayoutOrientations {
    return (this._orientationInfo ??= new LayoutOrientations(() =>
      this.getLayouts().map((one) => this.definitionOf(one)),
    ));
  }

  /** How a layout comes. With `isNew` people weren't at it before. */
  private judge(layout: any, isNew = false, isOutdated = this.definitionOf(layout).isOutdated): Coming {
    const { zt, serverOrientation } = this.model;
    const isMixed = this.isMixed();
    const defn = this.definitionOf(layout);
    return this.orientations.judge(defn, {
      orientation: getOrientation(),
      serverOrientation,
      isOnline: !!mobileApp()?.isOnline(),
      // One visualization that fills the screen follows by itself.
      isFitted: isMixed || (!!Number(zt) && !layout.isFullScreenWidget),
      isOutdated: isOutdated || (isMixed && isNew),
    });
  }

  private requestFor(layout: any): LayoutRequest {
    return { layoutKey: layout.k, ...(this.judge(layout, true) === "make anew" && { reload: true }) };
  }

  private showFirst(): void {
    if (!this.layoutSelector) this.addSelector();
    const layout = this.getCurrentLayout();
    if (!layout) return;
    // The device may have been turned while something else was in front.
    const coming = this.judge(layout, !!this.controller?.isBack);
    if (typeof coming === "object") {
      this.markUnloaded(layout.k);
      const placeholder = this.newSubstitute(layout, coming.swapFor);
      super.switchView(placeholder);
      this.fetchInPlace(coming.swapFor);
      return;
    }
    if (layout.hasRendered) this.stackViews(layout.slot);
    else super.switchView(layout);
    if (coming === "make anew") this.fetchInPlace(layout.k, true);
    else {
      this.setSelector(layout.k);
      this.controller?.getPageByTree?.();
    }
  }

  rootOrientationChange(): void {
    this.fitLater();
  }

  /** The device has been turned, or it has a network again: what it didn't get without one may come. */
  private fitLater(rests?: boolean): void {
    if (this._stale || !this.hasRendered) return;
    this.fitWatermark();
    whenFree(this, TURN, () => this.fitDevice(), rests);
  }

  /** What is on show is empty, or made for the device as it was held before: nobody is in the middle of something there. */
  private lacksPage(): boolean {
    const shown = this.getCurrentView();
    const layout = shown && this.getLayout(shown.k);
    return !!layout && (shown.isPreloader || this.judge(layout, false, false) !== "stay");
  }

  /** What is on show comes for the device as it is held by now. */
  private fitDevice(): void {
    const shown = this.getCurrentView();
    // The model may be at one that a map has opened.
    const layout = shown && this.getLayout(shown.k);
    if (this._stale || !layout) return;
    const coming = this.judge(layout);
    const { isPreloader } = shown;
    if (this.orientations.isSpecific) this.setSelector(layout.k);
    if (typeof coming === "object") {
      const { swapFor } = coming;
      if (!isPreloader) layout.keepPlace?.();
      this.replaceView(this.newSubstitute(layout, swapFor), shown, !isPreloader);
      this.fetchInPlace(swapFor);
      // What was edited in the other one shows as soon as the server has answered.
      const isHere = !this.getCurrentView().isPreloader;
      if (isHere && this.judge(this.getLayout(swapFor), true) === "make anew") this.fetchInPlace(swapFor, true);
    } else if (coming === "make anew" || (isPreloader && mobileApp()?.isOnline())) {
      this.finishInput();
      this.fetchInPlace(layout.k, true);
    }
    this.updateToolbar();
  }

  /** Stands there until the layout has come that takes the other one's place. */
  private newSubstitute(layout: any, key: string): LayoutPlaceholder {
    this.orientations.leave(this.definitionOf(layout));
    return newPlaceholder(this.getLayout(key));
  }

  /** Those of the units in the layout, and in information windows. A window that isn't opened again before the next turn keeps its own. */
  private leaveSessions(isMeant: (widget: any) => boolean): void {
    for (const widget of Object.values(all)) {
      const session = widget.leaveSession && isMeant(widget) && widget.leaveSession();
      if (session) this.sessions[widget.id] = session;
    }
  }

  protected override leaveFilters(window: DocInfoWindow): void {
    const isFilter = (widget: any) => !!(widget.applyBufferedSlices ?? widget.getFilterPanel?.());
    this.leaveSessions((widget) => isFilter(widget) && isDescendant(window, widget));
  }

  /** What was begun in the widget that had this id before. */
  takeSession(id: string): unknown {
    const session = this.sessions[id];
    delete this.sessions[id];
    return session;
  }

  /** Fetches a layout, selects it and puts it in the place of what is on show, which stays when the server has failed. */
  private fetchInPlace(layoutKey: string, reload?: boolean): void {
    const success = (layout: any) => {
      this.setSelector(layout.k);
      this.replaceView(layout, this.getCurrentView());
      // People may have gone on to another page.
      if (this.hasRendered) this.resetSliderNodes(false);
    };
    this.getNewLayout({ layoutKey, ...(reload && { reload }) }, this.getLayouts(), true, { success });
  }

  // The layout selector

  private addSelector(): void {
    this.addChildren([
      configure(LayoutSelector, {
        alias: "layoutSelector",
        slot: "overlayNode",
        visible: false,
        items: this.getTabs(),
        tabSelected: (tab: LayoutTab) => void this.showLayout(tab),
      }),
    ]);
  }

  private getTabs(): LayoutTab[] {
    return this.getSupportedLayouts().map(({ k, n }) => ({ k, n }));
  }

  /** Shows the selector for a moment with `fades`; without, it stays hidden and follows the orientation. */
  private setSelector(key: string, fades?: boolean): void {
    const selector = this.layoutSelector;
    if (!selector) return;
    if (!fades) selector.set("items", this.getTabs());
    selector.setCurrentTab(selector.items.findIndex(({ k }: LayoutTab) => k === key));
    selector.set("visible", !!fades);
    if (fades) selector.initiateFade();
  }

  private definitionOf({ k, defn }: { k: string; defn?: LayoutDefinition }): LayoutDefinition {
    return this.model.getLayoutDefn(k) ?? defn ?? { k };
  }
}

const getOrientation = (): number => mobileApp()?.getOrientation() ?? PORTRAIT;

const newPlaceholder = ({ k, n }: LayoutTab) => new LayoutPlaceholder({ k, n });
