/** The page's own map in a document. */
import { mix, scriptClass } from "../../../core/classes";
import type { Subscription } from "../../../core/publisher";
import { all } from "../../../core/registry";
import { page } from "../../../host/page";
import { _Formattable } from "../../../widgets/mixins/_Formattable";
import { Overlay } from "../../../widgets/Overlay";
import { type TouchesBeginEvent, touchManager } from "../../../widgets/touch/touchManager";
import { pixelsOf } from "../../_ContainsDocObjects";
import { PageMap } from "../PageMap";
import { _ServesDocument, type WindowContent } from "./_ServesDocument";
import { PanelStackWindow } from "./infoWindows";

/** The map service places its windows when it likes to: milliseconds between two looks, and until one gives up. */
const [POLL, GIVE_UP] = [300, 3000];

@scriptClass("zorvquib.maps.jsmap.AndroidDocMap")
export class PageDocMap extends mix(PageMap, _Formattable, _ServesDocument) {
  private touches?: Subscription;
  /** Holds what a marker has opened, inside the map service's window. */
  windowNode?: HTMLElement;

  override initFromVisProps(properties?: Record<string, any>): void {
    super.initFromVisProps(properties);
    this.readWindowLayout(properties);
  }

  override postBuildRendering(): boolean | void {
    this.touches ??= touchManager.attachEventListener("touchesBegin", this.id, "closeForTouchElsewhere");
    this.applyCSSFormatToNode("domNode", this.getFormats());
    return super.postBuildRendering();
  }

  override destroy(keepDom?: boolean): void {
    this.touches?.clear();
    this.touches = undefined;
    super.destroy(keepDom);
  }

  closeForTouchElsewhere({ touch }: TouchesBeginEvent): void {
    const target: Node | undefined = touch?.target;
    if (!this.openedInfoWindow || (target && this.domNode?.contains(target)) || page.zorvApp.isDialogUp?.()) return;
    this.closeInfoWindow();
  }

  override getInfoWindow(map: any, marker: any): any {
    if (this.iwDocLayout) this.getInfoWindowFromLayout(map, marker);
    else if (!this.findSelectorTarget()) return super.getInfoWindow(map, marker);
    return undefined;
  }

  showInfoWindow(map: any, marker: any, infoWindow: any): void {
    this.openedInfoWindow = infoWindow;
    infoWindow.open(map, marker);
  }

  /** Shows a layout of the document for the marker's element. */
  getInfoWindowFromLayout(map: any, marker: any): void {
    const { doc, docModel, iwLayoutKey } = this;
    const layouts = doc.getLayouts();
    const layout = layouts.find(({ k }: any) => k === iwLayoutKey);
    if (!layout) return;
    this.rememberLayout();
    const success = (made: any) => {
      if (this.destroyed || !this.googleMap) return;
      const { fmts = {} } = made.node?.defn ?? {};
      const size = { width: fmts.width, height: fmts.height ?? made.node?.data?.mh };
      const overlay = new Overlay(size);
      overlay.addChildren([made]);
      this.openWith(map, marker, overlay, size);
    };
    const complete = () => {
      const defn = docModel.getLayoutDefn(iwLayoutKey);
      if (defn) defn.loaded = false;
      const { zorvApp } = page;
      const callbacks = {
        submission: () => zorvApp.showMessage(),
        complete: () => {
          zorvApp.hideMessage();
          // It has not come.
          if (!this.openedInfoWindow) this.resetLayout();
        },
        success,
      };
      doc.getNewLayout(this.getLayoutRequest(marker.attrid, marker.eid), layouts, false, callbacks);
    };
    doc.selectLayout(layout, docModel.getCurrentLayoutKey() !== iwLayoutKey, { complete });
  }

  /** The marker's element is selected whatever it opens. */
  override postHandleMarkerClick(map: any, marker: any): void {
    this.selectElement(marker.eid, ({ psKey, psId, defn }: WindowContent) => {
      if (!this.googleMap || this.iwDocLayout) return undefined;
      const id = `${psId}_ifw`;
      all[id]?.destroy();
      const builder = this.builder ?? this.doc.builder;
      const place = { parent: this, slot: "windowNode", close: () => this.closeInfoWindow() };
      const window = new PanelStackWindow({ id, ...place, builder, model: this.docModel, psKey, psId });
      // With a title, the formats of the frame are its own.
      const { width, height } = defn.fmts?.["p_fmts"] ?? defn.fmts ?? {};
      this.openWith(map, marker, window, { width, height });
      return undefined;
    });
  }

  /** Puts a widget of the document into a window of the map service, which ends with it. */
  private openWith(map: any, marker: any, widget: any, size: { width?: string; height?: string }): void {
    const content = document.createElement("div");
    this.windowNode = content;
    Object.assign(content.style, { overflow: "hidden", ...size });
    Object.assign(widget, size);
    widget.placeholder = content.appendChild(document.createElement("div"));
    // It measures itself in the page, before the map service takes it.
    this.domNode!.append(content);
    widget.render();
    content.remove();
    const infoWindow = this.newServiceWindow(content);
    const { close } = infoWindow;
    infoWindow.close = (...args: unknown[]) => {
      close.apply(infoWindow, args);
      widget.destroy();
      if (this.openedInfoWindow === infoWindow) this.openedInfoWindow = null;
      this.resetLayout();
    };
    this.showInfoWindow(map, marker, infoWindow);
    this.fitLater(content, widget, size, 0);
  }

  /** The window may have got another size than the document's. */
  private fitLater(content: HTMLElement, widget: any, size: { width?: string; height?: string }, waited: number): void {
    const check = () => {
      // Without the gap that the service leaves around it.
      const { width = "", height = "" } = (content.isConnected && getComputedStyle(content.parentElement!)) || {};
      const isOther = pixelsOf(width) !== pixelsOf(size.width) || pixelsOf(height) !== pixelsOf(size.height);
      if (width && isOther) {
        widget.set("height", height);
        widget.set("width", width);
      } else if (waited + POLL <= GIVE_UP) this.fitLater(content, widget, size, waited + POLL);
    };
    this.later(check, { after: POLL });
  }
}
