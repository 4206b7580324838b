/** A popup in a chain of menus: it is made for one opening, and its end is that of everything it was opened from. */
import { type Class, defineMixin, type Mixed, type Props } from "../../core/classes";
import { all } from "../../core/registry";
import type { _IsPopup } from "../../widgets/popup/_IsPopup";
import type { PopupConfig } from "../../widgets/popup/PopupConfig";

/** The slot of the host widget that stands for the host element. */
const HOST_SLOT = "xqxPopopNode";

export const _IsMenuPopup = defineMixin(
  "zorvquib.ui.menus._IsMenuPopup",
  <S extends Class<Mixed<typeof _IsPopup>>>(Super: S) =>
    class extends Super {
      /** Owned: it ends with the popup. */
      declare popupConfig: PopupConfig;
      _isClosed = false;

      override init(props?: Props): void {
        // First of all, so that a popup without it leaves nothing behind.
        if (!(props?.popupConfig ?? this.popupConfig)) {
          throw new Error("Cannot instantiate popup without supplying the popupConfig property.");
        }
        super.init(props);
        this.addDisposable(this.popupConfig);
        this.takePlaceInHost();
      }

      /** Closes this popup and all that it was opened from. */
      closeAllMenus(): void {
        const { opener } = this;
        opener?.closePopup?.();
        opener?.closeAllMenus?.();
      }

      override close(target?: any): void {
        // The hosts' answer below may be to close this popup.
        if (this._isClosed) return;
        this._isClosed = true;
        const { opener } = this;
        const host = all[this.popupConfig.hostId];
        if (this.slot === HOST_SLOT) host?.removeSlots({ [HOST_SLOT]: true });
        super.close(target);
        this.leaveOpener(opener);
        this.release();
        for (const widget of new Set([opener, host])) {
          if (widget?.closePopup && (!widget._lastOpened || widget._lastOpened === this)) widget.closePopup();
        }
      }

      /** The popup is over. */
      release(): void {
        this.destroy();
      }

      /** A popup that opens inside its host element needs a slot there. */
      takePlaceInHost(): void {
        const { isHostedWithin, hostId, hostElement } = this.popupConfig;
        const host = all[hostId];
        if (!isHostedWithin || !host || !hostElement) return;
        host.addSlots({ [HOST_SLOT]: hostElement });
        this.slot = HOST_SLOT;
      }

      /** Ends on its own from here on, also when the opener ends first. */
      private leaveOpener(opener: any): void {
        this.parent?.removeChildren?.(this, true);
        const at = opener?.disposables?.indexOf(this) ?? -1;
        if (at >= 0) opener.disposables.splice(at, 1);
      }
    },
);
