/** Shows the information windows of a document: beside their anchors on a tablet, over the whole page on a phone. */
import { mobileApp } from "../../core/bridges";
import { type Class, defineMixin, isDescendant, type Mixed } from "../../core/classes";
import type { ObjEvent } from "../../core/Obj";
import { all } from "../../core/registry";
import type { _IsRwDocument } from "../../documents/_IsRwDocument";
import type { DocInfoWindow } from "../../documents/DocInfoWindow";
import { page } from "../../host/page";

/** Pixels by which the window keeps off the title bar and the page's left edge. */
const MARGIN = { top: 3, left: 5 };

const getContentDimensions = (): { h: number; w: number } => page.zorvApp.getContentDimensions();

export const _ShowsDocWindows = defineMixin(
  "zorvquib.android.ui._ShowsDocWindows",
  <S extends Class<Mixed<typeof _IsRwDocument>>>(Super: S) =>
    class extends Super {
      /** An information window covers the page. */
      fullScreenInfoWindow = false;
      /** Another view is in front: the title and the device's turning are none of this one's business. */
      _stale = false;

      /** The window ends with its dialog. What waits in its filters waits on. */
      protected leaveFilters(_window: DocInfoWindow): void {}

      updateToolbar(): void {
        this.controller?.generateActionToolbar?.();
      }

      /** Closes the window that lies on top, unless a menu holds it, or else that of a map's marker. Answers whether there was one. */
      closeTopInfoWindow(): boolean {
        const isOpen = (window: DocInfoWindow) => window.visible && !window.destroyed && !window.isAutoCloseLocked();
        // One that was opened in another one holds it until then.
        const top = Object.values(this.ifwMap).filter(isOpen).at(-1);
        const map = !top && Object.values(all).find((one) => one.openedInfoWindow && isDescendant(this, one));
        if (map) map.closeInfoWindow();
        else top?.close();
        return !!(top ?? map);
      }

      closeInfoWindows(): void {
        while (this.closeTopInfoWindow());
      }

      closeInfoWindowsOnTablet(): void {
        if (!page.zorvApp.isTablet()) return;
        for (const window of Object.values(this.ifwMap)) if (window.visible) window.closeOnTablet();
      }

      override updateInfoWindowPS(psId: string): void {
        if (!page.zorvApp.isTablet()) all[psId]?.setInfoWindowDimensions?.(getContentDimensions());
      }

      override renderInfoWindow(window: DocInfoWindow): void {
        // Touches elsewhere close it, and no pointer leaves it.
        Object.assign(window, { autoCloses: false, locksHover: false });
        if (page.zorvApp.isTablet()) super.renderInfoWindow(window);
        else this.showInDialog(window);
      }

      private showInDialog(window: DocInfoWindow): void {
        const app = mobileApp();
        const root = this.controller?.rootCtrl;
        const title = root?.getTitle?.();
        const showTitle = (text: string) => root?.updateContent?.(null, text);
        const locks = app?.getLockedOrientation?.() === 0;
        this.fullScreenInfoWindow = true;
        this.updateToolbar();
        window.isFullScreen = true;
        let isOpen = true;
        let isClosed = false;
        const dialog = page.zorvApp.showDialog({
          cssClass: "FSInfoWindow",
          isInfoWindow: true,
          children: [window],
          positionDialog() {},
          resizeDialog(this: { editorNode?: HTMLElement }) {
            if (this.editorNode) fillPage(this.editorNode, window);
          },
          onClose: () => {
            isOpen = false;
            this.leaveFilters(window);
            // Another view has its own title there by now.
            if (title !== undefined && !this._stale) showTitle(title);
            this.fullScreenInfoWindow = false;
            this.updateToolbar();
            if (locks) app!.releaseOrientation();
            if (isClosed) return;
            window.leave();
            window.clearAnchorHilites();
          },
        });
        // It takes the dialog along, when it closes by itself and when it ends with its layout.
        const closeDialog = () => {
          if (!isOpen) return;
          isClosed = true;
          dialog.close();
        };
        window.onClose = closeDialog;
        window.addDisposable({ destroy: closeDialog });
        const [content] = window.children ?? [];
        if (content?.getTitle) showTitle(content.getTitle());
        content?.attachEventListener("titleChange", this.id, ({ value }: ObjEvent) => showTitle(value));
        if (locks) app!.lockOrientation(app!.getOrientation());
      }
    },
);

/** Below the title bar, as large as the page's content. */
function fillPage(editor: HTMLElement, window: DocInfoWindow): void {
  const { h, w } = getContentDimensions();
  const pageHeight = Number.parseInt(page.zorvApp.rootView?.getBrowserDimensions?.().h ?? "", 10) || innerHeight;
  Object.assign(editor.style, { top: `${pageHeight - h + MARGIN.top}px`, left: `${MARGIN.left}px` });
  if (window.infoNode) Object.assign(window.infoNode.style, { height: `${h}px`, width: `${w}px` });
  all[window.psId]?.setInfoWindowDimensions?.({ h, w });
}
