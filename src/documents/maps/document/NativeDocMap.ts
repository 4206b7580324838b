/** The phone app's map in a document. It has one map only, which belongs to the first that asks for it. */

import { mobileApp } from "../../../core/bridges";
import { mix, type Props, scriptClass } from "../../../core/classes";
import { desc } from "../../../core/locale/descriptors";
import type { ObjEvent } from "../../../core/Obj";
import { all } from "../../../core/registry";
import { hash } from "../../../core/util/hash";
import { page } from "../../../host/page";
import { EnumRWUnitType } from "../../../models/document";
import { completeRows, findTitlePlaces } from "../../../models/grid/headerRows";
import { Box } from "../../../widgets/boxes";
import { css } from "../../../widgets/css";
import { _Formattable } from "../../../widgets/mixins/_Formattable";
import { Overlay } from "../../../widgets/Overlay";
import { pixelsOf } from "../../_ContainsDocObjects";
import { DocInfoWindow } from "../../DocInfoWindow";
import { DocPanel } from "../../panels/DocPanel";
import { NativeMap } from "../NativeMap";
import { _ServesDocument, type WindowContent } from "./_ServesDocument";
import { NativePanelStackWindow } from "./infoWindows";
import { ancestorsOf, isCovered, viewTreeOf } from "./viewTree";

const REMOVE = 1;
const SHOW = 1;
/** Milliseconds until a view that comes back has settled. */
const SETTLE = 300;
const HIDE_DELAY = 100;
const ELEMENT_SEPARATOR = "\u001E";
/** What the document tells → what the map does then. */
const EVENTS = [
  ["infoWindowRendered", "enterWindow"],
  ["infoWindowClosed", "leaveWindow"],
  ["panelSelected", "leavePanel"],
] as const;
const MARKER_ANCHOR = "zorvMapMarkerAnchor";
const INFO_WINDOW = "zorvMapInfoWindow";
/** What the phone app learns of the document's view and model. */
const OF_VIEW = ["did", "ttl", "st"];
const OF_MODEL = ["mid", "ci", "bs", "zt", "defn", "currlaykey"];
/** The share of the screen that a layout without a size takes. */
const SHARE = { w: 0.6, h: 0.5 };

/** Maps that found the phone app's one taken. */
const waiting = new Set<NativeDocMap>();

interface Size {
  w: number;
  h: number;
}

/** How much smaller the content must be to fit into the box. */
export function zoomFor(box: Size, content: Size): number {
  const isWide = Math.max(box.w, content.w) > Math.max(box.h, content.h);
  return Math.min(isWide ? box.w / content.w : box.h / content.h, 1);
}

@scriptClass("zorvquib.maps.androidmap.AndroidDocMap")
export class NativeDocMap extends mix(NativeMap, _Formattable, _ServesDocument) {
  isFullScreenWidget = false;
  domNodeCssText?: string;
  /** What the phone app may open at a marker. */
  iwConfig?: object;
  /** Where the map stands, as a text that changes with it. */
  mapPath = "";
  /** Holds what a marker has opened. */
  anchor?: Box;
  /** Ids of the scrolling ancestors that the map listens to → what their content has been moved by. */
  declare private scrollOffsets: Record<string, number>;
  private hasScrollers?: Set<string>;
  override markupString =
    `<div id="{@id}" class="zorvquib-Box {@cssClass}" style="{@domNodeCssText}{@cssText}"` +
    ` zorvAttach:touchstart></div>`;

  override init(props?: Props): void {
    this.scrollOffsets = {};
    super.init(props);
  }

  override initFromVisProps(properties?: Record<string, any>): void {
    super.initFromVisProps(properties);
    this.readWindowLayout(properties);
  }

  // Rendering

  override postBuildRendering(): boolean | void {
    (page as any).mapId = this.id;
    return super.postBuildRendering();
  }

  override dispatchMapData(): void {
    const window = this.findWindow();
    // By name: one more rendering adds none.
    for (const [event, method] of EVENTS) this.docModel.attachEventListener(event, this.id, method);
    // One that can't be seen renders again when it can.
    if (!this.visible || (window && !(window.hasRendered && window.visible))) return;
    const app = page.zorvApp;
    // The map that had the place may have failed before it could leave it.
    if (app.renderingMap && app.renderingMap !== this.id && all[app.renderingMap]) {
      const note = document.createElement("div");
      note.textContent = desc(9480, "Only one map visualization is supported at a time");
      this.domNode!.append(note);
      css.addClass(this.domNode, "noMapVis");
      waiting.add(this);
      return;
    }
    app.renderingMap = this.id;
    this.listenToScrollers();
    const viewTree = viewTreeOf(this);
    const path = ancestorsOf(this).map(({ id }) => id);
    this.mapPath = `${path.join("")}:${JSON.stringify(viewTree)}`;
    const { doc, docModel, isFullScreenWidget } = this;
    const { prop: gdProp, es, data } = this.simplifyGridData();
    doc?.getLayout?.()?.setMapID?.(this.id);
    const model = {
      ...this.getMapModel(),
      fullScreen: Number(isFullScreenWidget),
      infoWindow: this.getInfoWindowConfig(),
      viewTree,
      mapPath: this.mapPath,
      active: !isFullScreenWidget && isCovered(this),
      docModelId: docModel?.id,
      zt: docModel?.zt,
      gdProp,
    };
    const document_ = { ...hash.copyProps(OF_VIEW, doc ?? {}), ...hash.copyProps(OF_MODEL, docModel ?? {}) };
    mobileApp()?.loadMap(JSON.stringify(model), es, data, JSON.stringify(document_));
    this.mapRendered = true;
  }

  /** The phone app's map lies over the page: it comes and goes with the unit. */
  override _onvisibleChange(): void {
    if (this.hasRendered) this.reRender();
  }

  /** An information window has opened. Only by now the one around the map stands in its place; others lie over the map. */
  enterWindow({ id }: ObjEvent): void {
    if (this.findWindow()?.id === id) this.reRender();
    else if (this.mapRendered) page.zorvApp.coverMap?.(id, true);
  }

  leaveWindow({ psKey }: ObjEvent): void {
    if (this.findWindow()?.psKey === psKey) this.unrender();
    else {
      for (const window of Object.values(this.doc?.ifwMap ?? {}))
        if (window.psKey === psKey) page.zorvApp.coverMap?.(window.id, false);
    }
  }

  /** Its panel has gone, and renders it again when it comes back. */
  leavePanel({ panelId, panelVisible }: ObjEvent): void {
    if (!panelVisible && ancestorsOf(this).some(({ id }) => id === panelId)) this.unrender();
  }

  private findWindow(): DocInfoWindow | undefined {
    return ancestorsOf(this).find((ancestor) => ancestor instanceof DocInfoWindow);
  }

  override getMapModel(): Record<string, any> {
    return { ...super.getMapModel(), hasTarget: !!this.getInfoWindowSelectorControl()?.tks };
  }

  getInfoWindowConfig(): object {
    return (this.iwConfig ??= this.findInfoWindowConfig());
  }

  private findInfoWindowConfig(): object {
    if (this.iwDocLayout) return { dft: false };
    const key = this.findSelectorTarget();
    if (!key) return { dft: true };
    const { width, height } = this.docModel.getTargetDefn(key)?.[key]?.fmts ?? {};
    return { dft: false, size: { w: pixelsOf(width), h: pixelsOf(height) } };
  }

  /** The phone app moves its map together with the page's content. */
  private listenToScrollers(): void {
    this.hasScrollers ??= new Set();
    for (const ancestor of ancestorsOf(this)) {
      if (ancestor instanceof DocPanel) {
        const left = Number.parseFloat(ancestor.domNode?.style.left ?? "");
        if (left > 0) this.scrollOffsets[ancestor.parent.id] = left;
      }
      const { id, _scroller: scroller } = ancestor;
      if (!scroller || this.hasScrollers.has(id)) continue;
      this.hasScrollers.add(id);
      const tell = ({ x, y }: { x: number; y: number }) =>
        mobileApp()?.scrollerUpdated(JSON.stringify({ id, x: x - (this.scrollOffsets[id] ?? 0), y }));
      for (const event of ["scrollMoved", "scrollDone", "transformAnim"]) {
        scroller.attachEventListener(event, this.id, tell);
      }
    }
  }

  override unrender(keepDom?: boolean): void {
    waiting.delete(this);
    this.anchor?.destroy();
    this.anchor = undefined;
    super.unrender(keepDom);
  }

  override removeMap(): void {
    // Other dialogs are none of the map's business: a value may be being typed in one.
    if (all[INFO_WINDOW]) this.closeInfoWindow();
    this.removeMarkerAnchor();
    this.resetLayout();
    const app = page.zorvApp;
    if (app?.renderingMap !== this.id) return;
    app.renderingMap = undefined;
    mobileApp()?.hideMapView?.(REMOVE);
    // As after a swipe from one layout with a map to another.
    const [next] = waiting;
    next?.later("reRender");
  }

  // Called by the document's view

  afterViewVisible(): void {
    this.later(() => mobileApp()?.showMapView?.(SHOW), { after: SETTLE, name: "showMap" });
  }

  beforeViewHidden(): void {
    this.unrender();
  }

  // Called by the phone app

  override switchToImage(address: string, width: number, height: number): void {
    const { imgPreview: preview } = this;
    if (address && preview.hasRendered && address !== preview.src) {
      preview.firstLoad = false;
      preview.set("visible", true);
      Object.assign(preview.imgNode!, { width, height });
      preview.set("src", address);
      return;
    }
    if (address) preview.setOpacity(1);
    this.later(() => mobileApp()?.hideMapView?.(0), { after: address ? HIDE_DELAY : 0, name: "hideMap" });
  }

  override closeInfoWindow(): void {
    super.closeInfoWindow();
    this.resetLayout();
  }

  removeMarkerAnchor(): void {
    all[MARKER_ANCHOR]?.destroy();
    document.getElementById(MARKER_ANCHOR)?.remove();
    if (this.iwDocLayout) this.later("resetLayout");
  }

  /** Opens what belongs to a marker beside it: in the lower half of the map for "v", otherwise in its left half. */
  override handleMarkerSelection(row = 0, direction = "", maxHeight = 0, maxWidth = 0, offset = 0): void {
    if (this.iwDocLayout && !this.doc.getLayout(this.iwLayoutKey)) return;
    const { style } = this.domNode!;
    const isBelow = direction === "v";
    const w = Math.min(maxWidth, pixelsOf(style.width) || maxWidth);
    const h = Math.min(maxHeight, pixelsOf(style.height) || maxHeight);
    const size: Size = isBelow ? { w, h: h / 2 - offset } : { w: w / 2 - offset, h };
    const anchor = (this.anchor ??= new Box({ cssClass: "androidMap-anchorBox" }));
    if (anchor.hasRendered) anchor.unrender();
    anchor.placeholder = this.domNode!.appendChild(document.createElement("div"));
    Object.assign(anchor, { height: `${size.h}px`, width: `${size.w}px` });
    anchor.render();
    css.addClass(anchor.domNode, isBelow ? "bottomAnchor" : "leftAnchor");
    const element = this.findElement(row);
    if (this.iwDocLayout) this.showLayoutWindow(element, isBelow, size);
    else this.showTargetWindow(element, isBelow, size);
  }

  private findElement(row: number): string {
    const { gridData: data } = this;
    const [cell] = completeRows(data, findTitlePlaces(data))[row] ?? [];
    return data.gts.row[0].es[cell?.idx ?? -1]?.id ?? "-1";
  }

  private showLayoutWindow(element: string, isBelow: boolean, box: Size): void {
    const { doc, docModel, iwLayoutKey } = this;
    this.rememberLayout();
    mobileApp()?.obscureNonMapView();
    const request = { ...this.getLayoutRequest(this.gridData.gts.row[0].id, element), reload: true };
    const success = (layout: any) => {
      if (!this.anchor?.domNode) return;
      const fmts = docModel.getLayoutDefn(iwLayoutKey)?.["fmts"] ?? {};
      const screen = page.zorvApp.getScreenDimensions();
      const w = pixelsOf(fmts.width) || SHARE.w * screen.w;
      const h = pixelsOf(fmts.height) || pixelsOf(layout.node?.data?.mh) || SHARE.h * screen.h;
      Object.assign(layout, { width: `${w}px`, height: `${h}px` });
      const overlay = new Overlay({ cssClass: "iwOverlay", width: `${box.w}px`, height: `${box.h}px` });
      overlay.addChildren([layout]);
      this.renderIntoAnchor(overlay);
      const zoom = zoomFor(box, { w, h });
      // In the middle of the width it stands by itself.
      const top = isBelow ? 0 : Math.max(Math.floor((box.h - h) / 2 / zoom), 0);
      for (const part of overlay.domNode!.querySelectorAll<HTMLElement>(".zorvquib-DocSubsection")) {
        part.style.top = `${top}px`;
      }
      const content = overlay.domNode!.querySelector<HTMLElement>(".zorvquib-DocLayout");
      content?.style.setProperty("zoom", String(zoom));
      doc.selectLayout(layout, true);
    };
    doc.getNewLayout(request, doc.getLayouts(), false, { success });
  }

  private showTargetWindow(element: string, isBelow: boolean, box: Size): void {
    this.selectElement(element, (content: WindowContent) => {
      if (!this.anchor?.domNode) return undefined;
      const { psKey, psId, width: w, height: h } = content;
      const id = `${psKey}_ifw`;
      all[id]?.destroy();
      const close = () => this.anchor?.unrender();
      const { builder } = this.doc;
      const window = new NativePanelStackWindow({ id, psKey, psId, builder, model: this.docModel, close });
      Object.assign(window, { width: `${box.w}px`, height: `${box.h}px` });
      this.renderIntoAnchor(window);
      const zoom = zoomFor(box, { w, h });
      const free = isBelow ? box.w - w : box.h - h;
      const { style } = window.infoNode!;
      if (free > 0) style[isBelow ? "left" : "top"] = `${Math.floor(free / 2 / zoom)}px`;
      style.position = "absolute";
      style.setProperty("zoom", String(zoom));
      const panel = window.domNode!.querySelector(".zorvquib-DocSubPanel-content");
      const { domNode } = this.anchor;
      if (panel) domNode.style.backgroundColor = getComputedStyle(panel).backgroundColor;
      return domNode;
    });
  }

  private renderIntoAnchor(widget: any): void {
    this.anchor!.addDisposable(widget);
    widget.placeholder = this.anchor!.domNode!.appendChild(document.createElement("div"));
    widget.render();
  }

  /** Selects elements of a row title, or of the first one where it has no targets. */
  slice(row: number, indices: number[]): void {
    const titles = this.gridData.gts.row;
    const title = [titles[row], titles[0]].find((one) => one?.sc?.tks);
    if (!title) return;
    const { ck, ckey: ctlKey, tks } = title.sc;
    const eid = indices.map((index) => title.es[index]?.id).join(ELEMENT_SEPARATOR);
    this.docModel.slice({ ck, ctlKey, eid, tks, include: true, suppressIW: true, type: EnumRWUnitType.GRID });
  }
}
