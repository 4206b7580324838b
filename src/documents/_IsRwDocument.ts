/**
 * Makes a widget the container of a document's layouts: it builds them, fetches and exchanges them, takes over what the
 * server changes in the one on show, and opens information windows over it.
 */
import { type Class, defineMixin, type Mixed, type Props } from "../core/classes";
import type { ObjEvent } from "../core/Obj";
import { all } from "../core/registry";
import { err, walk } from "../core/root";
import type { RequestCallbacks } from "../host/request";
import type { LayoutData, LayoutDefinition, UnitNode, UpdateIds, XtabStyles } from "../models/document";
import type { AnyDocModel } from "../models/ViewerDocModel";
import type { _HasBuilder } from "../widgets/_HasBuilder";
import type { Container } from "../widgets/Container";
import { dom } from "../widgets/dom";
import { PLACEMENT } from "../widgets/popup/anchoring";
import { pixelsOf } from "./_ContainsDocObjects";
import { authoredPlace, type DocInfoWindow } from "./DocInfoWindow";
import { GridStyleSheet } from "./GridStyleSheet";

/** What to fetch of a layout, and how. */
export interface LayoutRequest {
  layoutKey: string;
  panelKey?: string;
  /** Fetch it although it is here. */
  reload?: boolean;
  executionOrientation?: number;
  desiredElements?: string;
  /** The element to show: its attribute, what kind that is, and its id. */
  groupByIDs?: string;
  /** People have chosen it: only their last choice counts. */
  choice?: { k: string };
}

interface PartialUpdateEvent extends ObjEvent {
  tree?: { layouts?: LayoutData[] };
  ids?: UpdateIds;
  unloadCache?: unknown;
}

/** How to open an information window again. */
interface WindowRecord {
  psId: string;
  psKey: string;
  autoCloseLocks: string[];
  lockInfoWinId?: string;
  anchorPos: object;
  anchorOrn: "h" | "v";
}

const windowId = (psId: string) => `${psId}_ifw`;
const isElement = (thing: unknown): thing is Element => thing instanceof Element;

export const _IsRwDocument = defineMixin(
  "zorvquib._IsRwDocument",
  <S extends Class<Container & Mixed<typeof _HasBuilder>>>(Super: S) =>
    class extends Super {
      declare model: AnyDocModel;
      /** The widgets of all layouts. */
      _layouts?: any[];
      declare gridStyles: GridStyleSheet;
      /** Id of a panel stack → its information window. A closed one may be gone. */
      declare ifwMap: Record<string, DocInfoWindow>;
      controller?: any;
      /** What people have chosen last. */
      chosen?: LayoutRequest["choice"];
      /** The model that the document listens to. */
      private heard?: AnyDocModel;

      // Hooks of the class
      /** The layout viewer on the screen. */
      getSelectedLayoutWidget(): any {}
      /** Builds a layout anew in the place of the old widget, which ends first: both have the same ids. */
      replaceLayout(_old: any, _node: UnitNode): any {}
      restoreLayoutState(_layout: any): void {}
      onLayoutRebuilt(_layout: any): void {}
      updateInfoWindowPS(_psId: string, _psKey?: string): void {}

      override init(props?: Props): void {
        this.gridStyles = new GridStyleSheet();
        this.ifwMap = {};
        super.init(props);
      }

      override buildChildren(returnOnly?: boolean): any {
        const { model } = this;
        if (model && this.heard !== model) {
          this.heard = model;
          for (const [event, method] of [
            ["partialUpdate", "takePartialUpdate"],
            ["rebuildLayout", "rebuildCurrentLayout"],
            ["updateStyles", "takeStyles"],
            ["showInfoWin", "openInfoWindow"],
            ["refresh", "refresh"],
          ] as const) {
            model.attachEventListener(event, this.id, method);
          }
        }
        try {
          this.updateXtabStyles(model.getCurrentLayoutKey());
          return super.buildChildren(returnOnly);
        } catch (error) {
          err(error as Error);
          return undefined;
        }
      }

      override postBuildRendering(): boolean | void {
        this.gridStyles.show();
        this.lock();
        return super.postBuildRendering();
      }

      override unrender(keepDom?: boolean): void {
        this.destroyInfoWindows();
        super.unrender(keepDom);
        this.gridStyles.remove();
      }

      override destroy(keepDom?: boolean): void {
        if (this.destroyed) return;
        this.destroyInfoWindows();
        super.destroy(keepDom);
        this.gridStyles.remove();
      }

      /** Nothing can be entered or chosen until a submit is answered. On a phone, windows stand outside of the document. */
      lock(): void {
        for (const { domNode } of [this, ...Object.values(this.ifwMap)])
          if (domNode) domNode.inert = !!this.model.isEnding;
      }

      // Layouts

      getLayouts(): any[] {
        return this._layouts ?? [];
      }

      getLayout(key: string = this.model.getCurrentLayoutKey()): any {
        return this.getLayouts().find(({ k }) => k === key);
      }

      /** Whether it comes from the server: it isn't here, the request wants it anew, or a newer version is on its way. */
      needLoadLayout(layout: any, { reload, panelKey }: Partial<LayoutRequest>): boolean {
        const defn: LayoutDefinition | undefined = layout?.defn && this.model.getLayoutDefn(layout.k);
        return !!defn && (!!reload || !!panelKey || defn.loaded === false || !!this.model.awaitsVersion);
      }

      /** Gets one of the layouts ready, from the server if need be, and hands it to `callbacks.success`. */
      getNewLayout(
        request: LayoutRequest,
        layouts: any[],
        select?: boolean,
        callbacks: RequestCallbacks = {},
        extra?: any,
      ): void {
        const { model } = this;
        const key = request.layoutKey;
        const layout = layouts.find(({ k }) => k === key);
        const answer = (made: any) => {
          this.controller?.getPageByTree?.(true);
          callbacks.success?.(made);
        };
        if (!this.needLoadLayout(layout, request)) {
          if (select) {
            const success = ({ bs }: any = {}) => {
              if (bs) model.bs = bs;
            };
            this.selectLayout(layout, true, { success }, extra);
          }
          if (layout.hasRendered) callbacks.success?.(layout);
          else answer(this.rebuildLayout(key));
          return;
        }
        const success = (data: any) => {
          if (!model.checkStatus(data)) return;
          // People have chosen another one since. This one is fetched when they choose it again.
          if (request.choice && request.choice !== this.chosen) {
            if (key !== model.currlaykey) model.getLayoutDefn(key)!.isOutdated = true;
            // The server may have gone there last.
            if (this.chosen!.k === model.currlaykey) model.getDataService()!.tellLayout?.(true);
            return;
          }
          const former = model.currlaykey;
          model.replaceLayout(key, data, false);
          model.currlaykey = key;
          if (select) this.selectLayout(this.getLayout(key), false);
          const made = this.rebuildLayout(key);
          answer(made);
          // The swipe that it was fetched for is over, and another layout is on the screen.
          if (!select && !made?.parent) model.currlaykey = former;
        };
        this.loadDocLayout(request, { ...callbacks, success }, extra);
      }

      selectLayout(layout: any, tellsServer?: boolean, callbacks?: RequestCallbacks, extra?: any): any {
        const { model } = this;
        const isNew = model.currlaykey !== layout.k;
        model.currlaykey = layout.k;
        this.controller?.updateZoom?.();
        this.restoreLayoutState(layout);
        if (tellsServer && isNew) this.setCurrentDocLayout(layout.k, callbacks, extra);
        else callbacks?.complete?.(undefined as any);
        return layout;
      }

      loadDocLayout(request: LayoutRequest, callbacks?: RequestCallbacks, extra?: any): void {
        this.model.getDataService()!.loadDocLayout(request, callbacks, extra);
      }

      setCurrentDocLayout(key: string, callbacks?: RequestCallbacks, extra?: any): void {
        this.model.getDataService()!.setCurrentDocLayout(key, callbacks, extra);
      }

      /** Builds a layout anew from what the model has of it by now. */
      rebuildLayout(key: string): any {
        const { model } = this;
        const node = (model.getChildren(undefined, false) as UnitNode[]).find(({ k }) => k === key);
        if (!node) return undefined;
        this.destroyInfoWindows();
        walk("zorvquib.DICPopup")?.cancel?.();
        const layout = this.replaceLayout(this.getLayout(key), node);
        this.gridStyles.forget(key);
        this.updateXtabStyles(key);
        return layout;
      }

      /** The server has changed the layout on show as a whole. */
      rebuildCurrentLayout({ unloadCache, restoreIW }: ObjEvent): void {
        const { model } = this;
        const windows = restoreIW ? this.recordInfoWindows() : [];
        if (restoreIW) model.aws = undefined;
        this.onLayoutRebuilt(this.rebuildLayout(model.currlaykey));
        if (unloadCache) this.unloadOthers();
        if (!restoreIW) return;
        for (const { psId, psKey, anchorPos, anchorOrn, lockInfoWinId, autoCloseLocks } of windows) {
          const anchor = { lockInfoWinId };
          this.showInfoWindow(psId, psKey, anchor, false, anchorOrn, anchorPos, autoCloseLocks);
        }
      }

      /** The other layouts are fetched again before they show. */
      unloadOthers(): void {
        const current = this.model.getCurrentLayoutKey();
        for (const { k } of this.getLayouts()) if (k !== current) this.markUnloaded(k);
      }

      markUnloaded(key: string): void {
        const defn = this.model.getLayoutDefn(key);
        if (defn) defn.loaded = false;
      }

      /**
       * Runs for the first unit of that name in the current layout. One that nobody has seen yet, as in a window that was
       * never open, has a widget for that moment.
       */
      withUnit(name: string, work: (unit: any) => void): void {
        const { model } = this;
        const held = model.getFirstUnitInstanceByName(name);
        const key = held ? undefined : model.findKeyByName?.(name);
        const node = key === undefined ? undefined : model.findUnitNode?.(key);
        const made = node && this.builder!.build([node], model, {})[0];
        const unit = held ?? made?.content ?? made;
        if (!unit) return;
        if (!unit.hasRendered) unit.preBuildRendering();
        work(unit);
        made?.destroy();
      }

      // What the server has changed

      takePartialUpdate({ tree, ids, unloadCache }: PartialUpdateEvent): void {
        const { model } = this;
        const key = model.getCurrentLayoutKey();
        const nodes: Record<string, UnitNode> | undefined = model.getLayoutDataCache(key);
        if (!ids || !nodes || !Object.keys(nodes).length) return;
        const layout = tree?.layouts?.find(({ k }) => k === key);
        if (layout) this.takeLayoutData(layout);
        for (const [psKey, psId] of Object.entries(ids.ifws)) {
          if (all[windowId(psId)]?.visible) this.updateInfoWindowPS(psId, psKey);
        }
        // What is written out of sight can't measure itself.
        for (const window of Object.values(this.ifwMap)) window.isOutOfDate ||= !window.visible;
        for (const id in ids.upd) updateUnit(all[id], nodes[id]);
        for (const id in ids.tgts) refreshUnit(all[id]);
        const sections = Object.keys(ids.secs);
        for (const id of sections) all[id]?.adjustSectionSize?.();
        const viewer = this.getSelectedLayoutWidget();
        // The renderer fills the space that has become free: a unit may have fitted its section by itself.
        if (sections.length) viewer?.notifyScrollListeners?.();
        viewer?.docLayout?.resizeOrReposition();
        if (unloadCache) this.unloadOthers();
      }

      takeStyles({ key, updatedStyles }: ObjEvent): void {
        this.updateXtabStyles(key, updatedStyles);
      }

      updateXtabStyles(key: string, updates?: XtabStyles): void {
        if (!this.gridStyles.has(key)) this.gridStyles.add(key, this.model.getSelectedXtabStyles(key));
        if (updates) this.gridStyles.add(key, updates);
        this.gridStyles.show();
      }

      private takeLayoutData({ k, xtabStyles, gbys }: LayoutData): void {
        if (xtabStyles) this.updateXtabStyles(k, xtabStyles);
        if (!gbys) return;
        const widget = this.getLayout(k);
        if (widget?.docGroupBy) {
          widget.docGroupBy.set("data", gbys.groupbys);
          widget.gb = gbys;
        }
        this.controller?.getPageByTree?.(true);
      }

      // Information windows

      openInfoWindow({ psId, psKey, anchor, invalidate, anchorOrientation, anchorPosition }: ObjEvent): void {
        this.showInfoWindow(psId, psKey, anchor, invalidate, anchorOrientation, anchorPosition);
      }

      /** `invalidate` tells that the content may be out of date, `autoCloseLocks` the ids of the widgets that hold the window open. */
      showInfoWindow(
        psId: string,
        psKey: string,
        anchor?: any,
        invalidate?: boolean,
        anchorOrientation?: "h" | "v",
        anchorPosition?: any,
        autoCloseLocks?: string[],
      ): void {
        const { model } = this;
        const node: UnitNode | undefined = model.getLayoutDataCache(model.getCurrentLayoutKey())?.[psId];
        if (!node?.defn) return;
        const placement = Number.parseInt(String(node.defn["iwpl"]), 10) || PLACEMENT.AUTO;
        const place = {
          anchor: anchor ?? null,
          anchorPosition: anchorPosition ?? null,
          anchorOrientation: anchorOrientation ?? "h",
          boundary: this.domNode,
          popPosition: placement === PLACEMENT.FIXED ? this.findFixedPlace(node) : null,
        };
        const held: DocInfoWindow | undefined = all[windowId(psId)];
        if (held?.comeBack(place.anchor)) return;
        // The last one opened is the last one here.
        delete this.ifwMap[psId];
        if (held) {
          this.ifwMap[psId] = held;
          held.open(this, { ...place, isOutOfDate: !!invalidate || held.isOutOfDate });
          return;
        }
        const made: DocInfoWindow = (this.builder as any).newInfoWindow({
          ...place,
          id: windowId(psId),
          psId,
          psKey,
          placement,
          opener: this,
          parent: this,
          builder: this.builder,
          model,
          autoCloses: true,
          locksHover: true,
          closeOnClick: false,
          autoCloseLocks,
        });
        this.ifwMap[psId] = made;
        this.renderInfoWindow(made);
        this.lock();
      }

      renderInfoWindow(window: DocInfoWindow): void {
        window.render();
      }

      destroyInfoWindows(): void {
        const windows = Object.values(this.ifwMap);
        this.ifwMap = {};
        // The last one first: it may have been opened from the others.
        for (const window of windows.reverse()) window.destroy();
      }

      private recordInfoWindows(): WindowRecord[] {
        return Object.values(this.ifwMap)
          .filter(({ visible, destroyed }) => visible && !destroyed)
          .map((window) => ({
            psId: window.psId,
            psKey: window.psKey,
            autoCloseLocks: window.getCloseLocks(),
            lockInfoWinId: window.lockIW?.id,
            anchorPos: window.anchorPosition ?? dom.position(isElement(window.anchor) ? window.anchor : null, true),
            anchorOrn: window.anchorOrientation as "h" | "v",
          }));
      }

      /** Where the author has put the window, relative to the document. */
      private findFixedPlace({ defn, p }: UnitNode): { left: number; top: number } {
        const { left, top } = authoredPlace(defn!);
        const at = { left: pixelsOf(left) || 0, top: pixelsOf(top) || 0 };
        const around = p && all[this.model.getWidgetId(p)]?.domNode;
        if (around) {
          const { x, y } = dom.delta(around, this.domNode);
          return { left: at.left + x, top: at.top + y };
        }
        const { x = 0, y = 0 } = this.getSelectedLayoutWidget()?.getScrollPos?.() ?? {};
        return { left: at.left - x, top: at.top - y };
      }
    },
);

function updateUnit(unit: any, node?: UnitNode): void {
  if (!unit) return;
  if (unit.updateForPU) {
    unit.updateForPU(node);
    return;
  }
  unit.node = node;
  unit.update?.(node);
}

function refreshUnit(unit: any): void {
  if (unit?.refreshForPU) unit.refreshForPU();
  else unit?.refresh?.();
  if (unit?.parent?.fc) unit.parent.updateContentHeight();
}
