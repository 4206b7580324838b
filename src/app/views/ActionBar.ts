/** The bar that the page draws itself: the way up, the title and the toolbar. */

import { configure, mix, type Props, scriptClass } from "../../core/classes";
import type { ObjEvent } from "../../core/Obj";
import type { AnyMap } from "../../core/root";
import { page } from "../../host/page";
import { _HasLayout, type LayoutConfig } from "../../widgets/_HasLayout";
import { addMarkupMethods } from "../../widgets/_HasMarkup";
import { Box } from "../../widgets/boxes";
import { Container } from "../../widgets/Container";
import { css } from "../../widgets/css";
import { DPIManager, type SizesByDPI } from "../../widgets/DPIManager";
import { slot } from "../../widgets/slot";
import { Image } from "../../widgets/touch/controls";
import { _CanBeFullScreen } from "./_CanBeFullScreen";
import { ActionToolbar } from "./ActionToolbar";
import { TitleLabel } from "./TitleLabel";
import type { ToolbarConfig } from "./ToolbarConfig";

const HEIGHT = "56px";
const HEIGHT_SLOTS = ["logoNode", "containerNodeWrapper", "containerNode", "toolbarNode"];
/** The logo's width, in heights of the bar. */
const LOGO_SHARE = 1.333;
/** Milliseconds that the touched logo stays marked. */
const MARKED = 500;

/** The sign of the app, which leads up while it is active. */
@scriptClass("zorvquib.android.ui.Logo")
export class Logo extends Image {
  active = false;
  override cssDisplay = "flex";
}
addMarkupMethods(Logo, {
  onactiveChange(this: Logo) {
    css.toggleClass(this.domNode, "active", this.active);
  },
});

@scriptClass("zorvquib.android.ui.ActionBar")
export class ActionBar extends mix(Container, _HasLayout, _CanBeFullScreen) {
  override layoutConfig: LayoutConfig | undefined = {
    h: Object.fromEntries(HEIGHT_SLOTS.map((slot) => [slot, HEIGHT])),
    w: { logoNode: "66px", containerNodeWrapper: "100%", containerNode: "100%", toolbarNode: "auto" },
  };
  declare logo: Logo;
  declare title: TitleLabel;
  declare toolbar: ActionToolbar;
  override children: any[] | undefined = [
    configure(Logo, {
      alias: "logo",
      slot: "logoNode",
      touchTap() {
        this.parent.goUp();
      },
    }),
    configure(TitleLabel, { alias: "title", slot: "containerNode" }),
    configure(ActionToolbar, { alias: "toolbar", slot: "toolbarNode" }),
  ];
  override markupString =
    `<div id="{@id}" class="zorvquib-ActionBar {@cssClass}" style="{@cssText}"><div class="parts">` +
    `<div class="zorvquib-ActionBar-logo"></div>` +
    `<div class="wrapper"><div class="zorvquib-ActionBar-contents"></div></div>` +
    `<div class="zorvquib-ActionBar-toolbar"></div></div></div>`;
  override markupSlots: Record<string, (this: any) => any> = {
    logoNode: slot(0, 0),
    containerNodeWrapper(this: ActionBar) {
      return this.domNode!.firstChild!.childNodes[1];
    },
    containerNode(this: ActionBar) {
      return this.domNode!.firstChild!.childNodes[1]!.firstChild;
    },
    toolbarNode: slot(0, -1),
  };
  override markupMethods = Box.prototype.markupMethods;

  /** Sets the bar's heights by the screen's density. `scales`: the logo is wider than it is high. */
  static adjustLayoutConfig(heights: SizesByDPI, scales?: boolean): void {
    for (const slot of HEIGHT_SLOTS) DPIManager.registerClass(ActionBar, "h", slot, heights);
    const widths = Object.entries(heights).map(([dpi, height]) => [dpi, Math.ceil(height * LOGO_SHARE)]);
    DPIManager.registerClass(ActionBar, "w", "logoNode", scales ? Object.fromEntries(widths) : heights);
  }

  override init(props?: Props): void {
    super.init(props);
    this.title.attachEventListener("listSelectionMade", this.id, "jumpTo");
  }

  reset(): void {
    this.title.reset();
    this.toolbar.reset();
  }

  _onEnterFullScreen(): void {
    this.reset();
  }

  // What the controllers want shown

  setUpStatus(enabled: boolean): void {
    this.logo.set("active", enabled);
  }

  updateTitle(text: string): void {
    this.title.setText(text);
  }

  setLastOpened(list: AnyMap[]): void {
    this.title.setListItems(list);
  }

  updateToolbar(controllerId: string, config: ToolbarConfig): void {
    this.toolbar.setActions(controllerId, config);
    // It has more room now, or less.
    this.title.checkTextFit();
  }

  setActionToolbarStatus(active: boolean): void {
    this.toolbar.set("active", active);
  }

  /** Only a tablet has a navigation list. */
  setNavigation(_items: AnyMap[], _index: number): void {}
  clearNavigation(): void {}
  restoreNavigation(): void {}
  selectNavigationItem(_item: AnyMap): boolean {
    return false;
  }
  hasNavigationItems(): boolean {
    return false;
  }

  // What the user wants

  goUp(): void {
    page.zorvApp.closeAllDialogs();
    const { logo, controller } = this;
    if (!logo.active) return;
    css.flashClass(logo.domNode!, "selected", MARKED);
    controller?.goUp();
  }

  jumpTo({ item }: ObjEvent): void {
    this.controller?.jumpTo(item);
  }
}
