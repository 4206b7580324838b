/** Opens a widget for another one, beside it and inside the page, and closes it again. */
import { type Class, defineMixin } from "../../core/classes";
import { all } from "../../core/registry";
import { type AnyMap, walk } from "../../core/root";
import { css } from "../css";
import { dom, type Rect } from "../dom";
import type { Widget } from "../Widget";
import { type Alignment, PopupConfig } from "./PopupConfig";
import { onWindowResize } from "./pageListener";
import { cornerOffsets, EDGE_GAP, findOverflow, flipCorners, isLeft, isTop } from "./placing";

/** What a popup needs of the document's information windows: they stay open and in place while a popup locks them. */
interface InfoWindow {
  registerLock(widget: object): void;
  releaseLock(widget: object): void;
  registerScrollLock(widget: object): void;
  releaseScrollLock(widget: object): void;
}

/** The information window that the widget lies in; none in bundles without them. */
export function infoWindowAround(widget: any): InfoWindow | undefined {
  const DocInfoWindow = walk("zorvquib.DocInfoWindow");
  if (DocInfoWindow) for (let at = widget; at; at = at.parent) if (at instanceof DocInfoWindow) return at;
  return undefined;
}

/** Above everything of the page that sets no z-index above 1000 itself. */
const PROXY_Z_INDEX = 10001;

export const _IsPopup = defineMixin(
  "zorvquib._IsPopup",
  <S extends Class<Widget>>(Super: S) =>
    class extends Super {
      override visible = false;
      /** Information windows around the opener stay where they are while the popup is open. */
      lockIWForScroll = false;
      /** Whoever opens the popup destroys it with itself. */
      disposable = true;
      /** The widget that the popup is open for. */
      opener: any = null;
      popupConfig: PopupConfig | null = null;
      /** Holds the popup's element on the page's body when the host doesn't. */
      hostProxy?: HTMLElement;
      /** This popup turned the shared direction and has to turn it back. */
      resetDirection = false;
      /** The alignment before the corners were flipped for want of room. */
      _orgalgn?: Alignment;
      /** While opening: a widget inside the information window to keep open. While open: that window. */
      lockIW?: any;
      /** The scrolling element and its bars, where the class has them. */
      scrollNode?: HTMLElement;
      _stopMonitor?: () => void;
      /** Takes the settings of `open`; by default they become the popup's properties. */
      updatePopupConfig?(settings: any, opener: any): void;
      /** The popup finds its place by itself. */
      nudge?(): void;
      updateScrollbars?(): void;
      onOpen(): void {}
      onClose(_arg?: any): void {}

      open(opener: any, settings?: AnyMap | null): void {
        this.tellPopupHandlers(true);
        this.restoreAlignment();
        if (this.updatePopupConfig) this.updatePopupConfig(settings, opener);
        else for (const name in settings) this.set(name, settings[name]);
        this.set("opener", opener);
        if (!this.hasRendered) this.renderHidden();
        const node = this.domNode!;
        if (this.nudge) node.style.top = "-10000px";
        if (this.hostProxy && !this.popupConfig?.isHostedWithin) {
          this.hostProxy.style.display = "";
          // Over the popups that were opened before it.
          document.body.append(this.hostProxy);
        }
        this.set("visible", true);
        if (this.lockIWForScroll) infoWindowAround(opener)?.registerScrollLock(this);
        if (settings?.lockIW) {
          this.lockIW = infoWindowAround(settings.lockIW);
          this.lockIW?.registerLock(this);
        }
        this.nudge?.();
        this.adjustCornersForPopupOverflow();
        this.runHandlers("Open");
        css.removeClass(node, "popup-mid-render");
      }

      close(arg?: any): void {
        this.runHandlers("Close", arg);
        if (this.hostProxy && !this.popupConfig?.isHostedWithin) this.hostProxy.style.display = "none";
        if (this.lockIWForScroll) infoWindowAround(this.opener)?.releaseScrollLock(this);
        this.set("visible", false);
        this.set("opener", null);
        this.lockIW?.releaseLock?.(this);
        this.lockIW = undefined;
        this.tellPopupHandlers(false);
        this.restoreAlignment();
      }

      /** Places the popup at its host, on the side that has room. False without a configuration. */
      adjustCornersForPopupOverflow(): boolean {
        const config = this.popupConfig;
        if (!config) return false;
        this.restoreAlignment();
        const node = this.domNode!;
        const anchorElement = config.anchorElement ?? config.hostElement;
        const anchor: Partial<Rect> = config.position ?? dom.position(anchorElement, config.includeScroll !== false);
        const proxy = config.isHostedWithin ? undefined : this.placeInProxy(anchor);

        const page = dom.position(document.body);
        const overflow = findOverflow(config.alignment!, anchor, dom.position(node), page);
        const { directionCfg } = PopupConfig;
        if (overflow.right && !directionCfg.isRightToLeft()) {
          directionCfg.setDirection(true);
          this.resetDirection = true;
        }
        // One that hangs from its right corner opens to the left anyway.
        overflow.right = isLeft(config.alignment!.popup) && directionCfg.isRightToLeft();
        if (overflow.right || overflow.bottom || overflow.left || overflow.top) {
          const { host, popup } = flipCorners(config.alignment!, overflow);
          this._orgalgn = config.alignment!;
          config.setAlignment(host, popup);
        }

        if (proxy && Number.isFinite(anchor.y) && Number.isFinite(anchor.h)) {
          const isBeyondAnchor = isTop(config.alignment!.popup) !== (config.alignWithAnchor === true);
          proxy.style.top = `${anchor.y! + (isBeyondAnchor ? anchor.h! : 0)}px`;
          const zIndex = Number.parseInt(anchorElement?.style.zIndex ?? "", 10);
          proxy.style.zIndex = `${zIndex > 1000 ? zIndex + 1 : PROXY_Z_INDEX}`;
        }
        Object.assign(node.style, cornerOffsets(config.alignment!));
        if (overflow.left || overflow.right) this.keepInWidth(page.w);
        if (overflow.bottom || overflow.top) this.keepInPage(anchor, page.h, proxy);
        return true;
      }

      /** The window's size has changed, as when the phone is turned. */
      monitorWindow(): void {
        if (this.popupConfig?.isHostedWithin === false && this.updateScrollbars && this.scrollNode) {
          this.capScrollHeight();
        }
        if (!this.visible) return;
        this.nudge?.();
        this.adjustCornersForPopupOverflow();
      }

      override buildRendering(): boolean {
        if (super.buildRendering() === false) return false;
        if (!this.parent && this.domNode && !this.domNode.isConnected) document.body.append(this.domNode);
        return true;
      }

      override postBuildRendering(): boolean | void {
        this._stopMonitor ??= onWindowResize(this, "monitorWindow");
        return super.postBuildRendering();
      }

      /** A popup that renders anew while it is open has lost its place. */
      override afterRender(): void {
        super.afterRender();
        if (this.visible && this.opener) this.adjustCornersForPopupOverflow();
      }

      override unrender(keepDom?: boolean): void {
        this.hostProxy?.remove();
        this.hostProxy = undefined;
        super.unrender(keepDom);
      }

      override destroy(keepDom?: boolean): void {
        if (this.destroyed) return;
        this._stopMonitor?.();
        // Destroyed while it is open, it must not leave the whole page turned.
        this.restoreAlignment();
        super.destroy(keepDom);
      }

      renderHidden(): void {
        const { visible } = this;
        this.visible = false;
        this.render();
        css.addClass(this.domNode, "popup-mid-render");
        this.visible = visible;
      }

      tellPopupHandlers(isOpen: boolean): void {
        const handlers = this.popupConfig?.popupHandlers;
        for (const id in handlers) {
          const handler: (this: any, isOpen: any) => void = isOpen ? handlers[id]!.open : handlers[id]!.close;
          handler.call(all[id] ?? handler, isOpen);
        }
      }

      /** Back to the corners that were configured, and to the page's usual direction if this popup turned it. */
      restoreAlignment(): void {
        if (this._orgalgn && this.popupConfig) this.popupConfig.alignment = this._orgalgn;
        this._orgalgn = undefined;
        if (this.resetDirection) PopupConfig.directionCfg.setDirection(false);
        this.resetDirection = false;
      }

      /** Lays the proxy over the anchor. One that holds the popup already stays: moving an element loses its focus. */
      placeInProxy({ x, y, w }: Partial<Rect>): HTMLElement {
        const node = this.domNode!;
        let proxy = this.hostProxy;
        if (!proxy?.contains(node)) {
          proxy?.remove();
          proxy = this.hostProxy = document.createElement("div");
          proxy.append(node);
          document.body.append(proxy);
        }
        const { hostProxyCssClass } = this.popupConfig!;
        proxy.className = `${hostProxyCssClass} zorvquib-popup-widget-hosted`.trim();
        proxy.style.cssText = "position:absolute;background:none;height:0";
        const pixels = (value?: number) => (Number.isFinite(value) ? `${value}px` : "");
        Object.assign(proxy.style, { left: pixels(x), top: pixels(y), width: pixels(w) });
        return proxy;
      }

      /** A popup with room neither below nor above its host starts at the top of the page. */
      keepInPage(anchor: Partial<Rect>, pageHeight: number, proxy?: HTMLElement): void {
        const node = this.domNode!;
        const { y, h } = dom.position(node, true);
        if (y >= 0 && y + h <= pageHeight) return;
        if (this.scrollNode && this.scrollNode.style.maxHeight !== `${dom.getMaxScrollHeight()}px`)
          this.capScrollHeight();
        node.style.top = `${EDGE_GAP - (proxy ? 0 : (anchor.y ?? 0))}px`;
        node.style.bottom = "auto";
        if (proxy) proxy.style.top = "0px";
      }

      /** A popup with room on neither side of its host lies over the host. */
      keepInWidth(pageWidth: number): void {
        const { style } = this.domNode!;
        const { x, w } = dom.position(this.domNode, true);
        const way = Math.max(Math.min(x, pageWidth - w - EDGE_GAP), EDGE_GAP) - x;
        if (!way) return;
        if (style.left !== "auto") style.left = `calc(${style.left} + ${way}px)`;
        else style.right = `calc(${style.right} - ${way}px)`;
      }

      capScrollHeight(): void {
        this.scrollNode!.style.maxHeight = `${dom.getMaxScrollHeight()}px`;
        this.updateScrollbars?.();
      }
    },
);
