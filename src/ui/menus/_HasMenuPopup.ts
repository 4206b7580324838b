/** Opens menus, one at a time. The element that a menu is open for has the style class "open" meanwhile. */
import { type Class, defineMixin } from "../../core/classes";
import type { Obj } from "../../core/Obj";
import type { AnyMap } from "../../core/root";
import { css } from "../../widgets/css";
import { _HasPopup } from "../../widgets/mixins/_HasPopup";

const markHost = (popup: any, isOpen: boolean): void =>
  css.toggleClass(popup?.popupConfig?.hostElement, "open", isOpen);

export const _HasMenuPopup = defineMixin(
  "zorvquib.ui.menus._HasMenuPopup",
  <S extends Class<Obj>>(Super: S) =>
    class extends _HasPopup(Super) {
      override openPopup(popup: any, config?: AnyMap | null): void {
        if (this._lastOpened) this.closePopup();
        super.openPopup(popup, config);
        if (this._lastOpened?.visible) markHost(this._lastOpened, true);
      }

      override closePopup(): void {
        const popup = this._lastOpened;
        markHost(popup, false);
        super.closePopup();
        // Also when it has closed by itself.
        if (this._lastOpened === popup) this._lastOpened = null;
      }

      /** The popup that was open until now has taken the place for popups inside the host with it. */
      override adoptPopup(popup: any): void {
        popup.takePlaceInHost?.();
        super.adoptPopup(popup);
      }
    },
);
