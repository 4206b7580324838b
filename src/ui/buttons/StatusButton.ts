/** A button that shows its status. A small button beside it opens a menu with all of them. */

import { mix, scriptClass } from "../../core/classes";
import { string } from "../../core/util/string";
import type { DomEvent, MarkupMethods } from "../../widgets/_HasMarkup";
import { dom } from "../../widgets/dom";
import { _TapsClick } from "../../widgets/mixins/_TapsClick";
import { type Alignment, ENUM_CORNERS } from "../../widgets/popup/PopupConfig";
import { slot } from "../../widgets/slot";
import { Widget } from "../../widgets/Widget";
import { _HasMenuPopup } from "../menus/_HasMenuPopup";
import { MenuConfig } from "../menus/MenuConfig";

export interface Status {
  n: string;
  /** A style class for its entry. */
  cls?: string;
  [member: string]: any;
}

const BELOW: Alignment = { host: ENUM_CORNERS.BOTTOM_LEFT, popup: ENUM_CORNERS.TOP_LEFT };

@scriptClass("zorvquib.ui.StatusButton")
export class StatusButton extends mix(Widget, _HasMenuPopup, _TapsClick) {
  status: Status | null = null;
  statusList: Status[] | null = null;
  override cssDisplay = "flex";
  /** Describes the menu in place of the list. */
  statusConfig: MenuConfig | null = null;
  alignment: Alignment | null = null;
  /** The member with the element that the menu opens at; the whole button by default. */
  hostElementName = "";
  iconClass = "";
  innerIconClass = "";
  title = "";
  textNode!: HTMLElement;
  menuButtonNode!: HTMLElement;
  onButtonClick(_status: Status | null, _event: DomEvent): void {}
  onStatusClick(_status: Status): void {}

  override markupString =
    `<div id="{@id}" class="zorvquib-StatusButton {@cssClass} {@iconClass}" style="{@cssText}" title="{@title}" zorvAttach:click>` +
    `<div class="zorvquib-Button {@innerIconClass}"><span class="zorvquib-text"></span></div>` +
    `<div class="menuButton"></div></div>`;
  override markupSlots: Record<string, (this: any) => any> = {
    textNode: slot(0),
    textSpanNode: slot(0, 0),
    menuButtonNode: slot(-1),
  };
  override markupMethods: MarkupMethods = {
    onvisibleChange: Widget.visibleMarkupMethod,
    onenabledChange: Widget.enabledMarkupMethod,
    onstatusChange(this: StatusButton) {
      this.textNode.firstElementChild!.innerHTML = string.toMarkup(this.status?.n);
    },
    onstatusListChange(this: StatusButton) {
      this.showMenuButton();
    },
    onstatusConfigChange(this: StatusButton) {
      this.showMenuButton();
    },
  };

  _onclick(event: DomEvent): void {
    const target = event.getTarget();
    if (!this.menuButtonNode.contains(target)) {
      if (this.textNode.contains(target)) this.onButtonClick(this.status, event);
    } else if (this._lastOpened?.visible) this.closePopup();
    else this.openMenu();
  }

  /** The press on the menu button closes the menu itself. */
  onPopupAutoClosed(event: Event, hWin: Window = window): boolean {
    return !dom.contains(this.menuButtonNode, dom.eventTarget(hWin, event), true);
  }

  private openMenu(): void {
    // A description ends with its menu.
    const config = new MenuConfig();
    const { statusConfig, statusList } = this;
    if (statusConfig) {
      const { hasToggleItem, maxHeight, menuCssClass, menus, supportsScroll } = statusConfig;
      Object.assign(config, { hasToggleItem, maxHeight, menuCssClass, menus: [...menus], supportsScroll });
    }
    if (!config.hasMenuItems()) {
      for (const status of statusList ?? []) {
        config.addMenuItem(status.n, status.cls, () => {
          this.set("status", status);
          this.onStatusClick(status);
        });
      }
    }
    if (!config.hasMenuItems()) return;
    config.alignment = this.alignment ?? BELOW;
    config.hostId = this.id;
    config.hostElement = (this as any)[this.hostElementName] ?? this.domNode;
    this.openPopup(config.newInstance());
  }

  private showMenuButton(): void {
    const isShown = this.statusConfig || (this.statusList?.length ?? 0) > 1;
    this.menuButtonNode.style.display = isShown ? "" : "none";
  }
}
