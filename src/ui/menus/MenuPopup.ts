/** A popup of any widgets in a chain of menus. */
import { mix, type Props, scriptClass } from "../../core/classes";
import { css } from "../../widgets/css";
import { PopupWidget } from "../../widgets/popup/PopupWidget";
import { _IsMenuPopup } from "./_IsMenuPopup";
import type { MenuPopupConfig } from "./MenuPopupConfig";

@scriptClass("zorvquib.ui.menus.MenuPopup")
export class MenuPopup extends mix(PopupWidget, _IsMenuPopup) {
  declare popupConfig: MenuPopupConfig;

  override init(props?: Props): void {
    if (props?.popupConfig && !props.popupConfig.contents) throw new Error("Cannot open popup without contents.");
    super.init(props);
    const config = this.popupConfig;
    const classes = ["zorvquib-ui-MenuPopup", config.cssClass, config.hasToggleItem && "hasToggleItem"];
    css.addWidgetCssClass(this, classes.filter(Boolean) as string[]);
    // The description keeps the widgets, by which it finds this popup.
    config.contents = this.addChildren([config.contents].flat());
  }

  /** What opens from the contents keeps this popup open; the menus behind it are none of its business. */
  override shouldPropagateLockHover(): boolean {
    return false;
  }
}
