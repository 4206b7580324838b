import { mobileApp } from "../core/bridges";
import { type Class, defineMixin, type Props } from "../core/classes";
import type { Obj } from "../core/Obj";
import { ref } from "../core/registry";
import { attempt } from "../core/root";
import { hash } from "../core/util/hash";

/** Opens dialogs and popups of the page over its widget, and dialogs that the phone app draws. */
export const _ShowsDialogs = defineMixin(
  "zorvquib.android._ShowsDialogs",
  <S extends Class<Obj>>(Super: S) =>
    class extends Super {
      /** The open dialogs and popups of the page, the last on top. */
      declare openDialogs: any[];
      /** Makes a view from its name; absent in most pages. */
      viewFactory?: any;

      override init(props?: Props): void {
        this.openDialogs = [];
        super.init(props);
      }

      /**
       * Opens the dialog that the configuration, or a view of that name with the configuration, describes. One marked
       * `isNative` is drawn by the phone app and is none of the open dialogs.
       */
      showDialog(config: Props, viewName?: string): any {
        if (config.isNative) {
          const dialog = ref(config);
          dialog.show();
          return dialog;
        }
        mobileApp()?.showPopupDialog();
        const full: Props = hash.copy(config);
        full.scriptClass ||= "zorvquib.android.Dialog";
        let isOpen = true;
        const leave = () => {
          if (!isOpen) return;
          isOpen = false;
          mobileApp()?.closePopupDialog();
          // Its button may have opened the next one meanwhile: it need not be on top.
          this.openDialogs = this.openDialogs.filter((one) => one !== dialog);
        };
        full.onClose = function (this: unknown, ...args: unknown[]) {
          if (typeof config.onClose === "function") attempt(() => config.onClose.apply(this, args));
          leave();
        };
        const dialog = viewName ? this.viewFactory!.newView(viewName, full) : ref(full);
        // It may end without being closed.
        dialog.addDisposable({ destroy: leave });
        this.openDialogs.push(dialog);
        dialog.render();
        this.later(() => mobileApp()?.forceRepaint());
        return dialog;
      }

      /** Opens a popup beside the anchor. */
      showPopup(config: Props, anchor?: unknown): any {
        const full: Props = hash.copy(config);
        full.scriptClass ||= "zorvquib.android.Popup";
        if (anchor) full.anchor = anchor;
        return this.showDialog(full);
      }

      /** Closes the top dialog. Answers whether there was one. */
      closeDialog(): boolean {
        const top = this.openDialogs.at(-1);
        top?.close();
        return !!top;
      }

      closeAllDialogs(): void {
        const closed = this.openDialogs;
        this.openDialogs = [];
        for (const dialog of closed.reverse()) attempt(() => dialog.close());
      }

      /** Whether people have entered something in an editor that is still open. */
      isEditing(): boolean {
        return this.openDialogs.some(({ widget }) => widget?.hasInput?.());
      }

      isDialogUp(): boolean {
        return this.openDialogs.length > 0;
      }

      hasOpenDialog(): boolean {
        return this.isDialogUp();
      }

      /** Whether people are asked something. On a phone a document's information window is a dialog, too, but no question. */
      isAsking(): boolean {
        return this.openDialogs.some(({ isInfoWindow }) => !isInfoWindow);
      }
    },
);
