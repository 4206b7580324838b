/** Describes a popup of widgets that opens and closes as menus do. One description serves one opening. */
import { scriptClass } from "../../core/classes";
import { PopupConfig } from "../../widgets/popup/PopupConfig";
import { MenuPopup } from "./MenuPopup";

@scriptClass("zorvquib.ui.menus.PopupConfig")
export class MenuPopupConfig extends PopupConfig {
  cssClass = "";
  /** The popup leaves room for check marks. */
  hasToggleItem = false;
  /** One widget or configuration, or a list of them. */
  contents: any = null;

  override clear(): void {
    super.clear();
    this.contents = null;
  }

  /** Closes the popup and all menus that it was opened from. */
  close(): void {
    this.getPopup()?.closeAllMenus?.();
  }

  /** Keeps the popup inside the page when its contents have grown. */
  refit(): void {
    this.getPopup()?.adjustCornersForPopupOverflow?.();
  }

  private getPopup(): any {
    return [this.contents].flat()[0]?.parent;
  }

  /** Makes the popup, which ends together with this description when it closes. */
  newInstance(): MenuPopup {
    return new MenuPopup({ popupConfig: this });
  }
}
