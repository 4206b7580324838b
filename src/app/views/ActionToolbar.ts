/** The buttons of the current controller, and a menu for what has no room among them. */
import { configure, mix, type Props, scriptClass } from "../../core/classes";
import { all } from "../../core/registry";
import { page } from "../../host/page";
import { indexOf, type SelectionEvent } from "../../ui/lists/_ListSelections";
import { addMarkupMethods } from "../../widgets/_HasMarkup";
import { Box } from "../../widgets/boxes";
import { css } from "../../widgets/css";
import { touchManager } from "../../widgets/touch/touchManager";
import { EnumMenuOptions } from "../EnumMenuOptions";
import { _CanBeFullScreen } from "./_CanBeFullScreen";
import { ActionToolbarButtons } from "./ActionToolbarButtons";
import { Menu } from "./Menu";
import { ToolbarConfig, type ToolbarItem } from "./ToolbarConfig";

@scriptClass("zorvquib.android.ui.ActionToolbar")
export class ActionToolbar extends mix(Box, _CanBeFullScreen) {
  override cssClass = "zorvquib-ActionToolbar";
  /** False while the app is busy: choices are dropped. */
  active = true;
  declare buttons: ActionToolbarButtons;
  declare menu: Menu;
  override children: any[] | undefined = [
    configure(ActionToolbarButtons, { alias: "buttons" }),
    configure(Menu, { alias: "menu", visible: false }),
  ];
  /** The controller that hears of choices. */
  _controllerId = "";

  static newToolbarConfig(): ToolbarConfig {
    return new ToolbarConfig();
  }

  override init(props?: Props): void {
    super.init(props);
    for (const list of [this.buttons, this.menu]) list.attachEventListener("selectionChange", this.id, "choose");
  }

  setActions(controllerId: string, config: ToolbarConfig): void {
    const items = config.takeButtons(config.getBtnCount(config.minBtnCount, config.maxBtnCount));
    const others = config.getItems();
    if (others.length) items.push({ cls: "menu", isMenu: true, n: "Menu" });
    this.reset();
    this.menu.set("items", others);
    this.buttons.set("items", items);
    this._controllerId = controllerId;
    // The bar makes room for the buttons.
    this.raiseEvent({ name: "renderComplete" });
    this.resetFullScreen();
  }

  reset(): void {
    if (this.menu.visible) this.menu.set("visible", false);
  }

  _onEnterFullScreen(): void {
    this.reset();
  }

  /** The title area goes above the page while its menu is open. */
  propogateMenuVisibleChange(value: boolean): void {
    touchManager.raiseEvent({ name: "actionBarMenuStateChange", value });
  }

  choose({ src, added }: SelectionEvent): void {
    const item: ToolbarItem | undefined = this.active && added?.length ? src.items[indexOf(added[0]!)] : undefined;
    if (!item) return;
    if (item.isMenu) {
      this.menu.set("visible", !this.menu.visible);
      return;
    }
    const { SHARE, ANNOTATION } = EnumMenuOptions;
    // These two take a picture of what is on show.
    if (item.grp !== SHARE && item.grp !== ANNOTATION) page.zorvApp.closeAllDialogs();
    if (src === this.menu) this.reset();
    all[this._controllerId]?.handleMenuItem(item.grp, item.act);
  }
}

addMarkupMethods(ActionToolbar, {
  onactiveChange(this: ActionToolbar) {
    css.toggleClass(this.domNode, "inactive", !this.active);
  },
});
