/** A small editor in a chain of menus. OK and Cancel close them all, then the answer is handled. */

import { mix, type Props, scriptClass } from "../../core/classes";
import { desc } from "../../core/locale/descriptors";
import { page } from "../../host/page";
import type { DomEvent } from "../../widgets/_HasMarkup";
import { Button } from "../../widgets/Button";
import { slot } from "../../widgets/slot";
import { _HasScroller } from "../../widgets/touch/_HasScroller";
import type { EditorConfig } from "./EditorConfig";
import { MenuPopup } from "./MenuPopup";
import { heightLimit, hidePlatformBar } from "./scrolling";

/** Closes the lists of the contents, which ends the edits of their texts. */
function endEdits({ children = [] }: { children?: any[] }): void {
  for (const child of children) {
    if (child.isPopupOpen?.()) child.getPopupWidget().closePopup();
    else if (child.isEditing) child.set("isEditing", false);
    endEdits(child);
  }
}

@scriptClass("zorvquib.ui.menus.MenuEditor")
export class MenuEditor extends mix(MenuPopup, _HasScroller) {
  declare popupConfig: EditorConfig;
  themeClassName = "quib-theme-dark";
  /** What the contents and the handlers share. */
  data: any = null;
  scCssText = "";
  /** The answer is being handled: the contents are still needed although the editor has closed. */
  _isAnswering = false;
  override markupString =
    `<div id="{@id}" class="zorvquib-ui-MenuEditor {@cssClass} {@themeClassName}" style="{@cssText}" zorvAttach:mouseover,mouseout,click>` +
    `<div class="scroll-container" style="{@scCssText}"><div class="me-content"></div><div class="me-buttons"></div>` +
    `<div class="me-bottom"></div></div></div>`;
  override markupSlots = {
    containerNode: slot(0, 0),
    btnNode: slot(0, 1),
    bottomNode: slot(0, 2),
    scrollNode: slot(0),
    scrollbarHostNode: slot(),
  };

  override init(props?: Props): void {
    super.init(props);
    const config = this.popupConfig;
    const limit = heightLimit(config);
    this.cssText += limit;
    this.scCssText += limit;
    if (page.zorvApp?.isQuendle) this.themeClassName = "quib-theme-light";
    this.data = config.data ?? {};
    if (config.onOpen) this._onOpen = config.onOpen;
    this.addChildren([
      this.newButton("ok", config.okBtnText || desc(1442, "Ok")),
      this.newButton("cancel", config.cancelBtnText || desc(2140, "Cancel")),
      config.bottomNode && { ...config.bottomNode, slot: "bottomNode" },
    ]);
  }

  override postBuildRendering(): boolean | void {
    const result = super.postBuildRendering();
    // It is measured when it is rendered, before it shows.
    this.later("updateScrollbars", { after: 10 });
    return result;
  }

  override updateScrollbars(): void {
    super.updateScrollbars();
    hidePlatformBar(this.scrollNode);
  }

  _onOpen(): void {
    for (const child of this.children!) {
      if (child.scriptClass === "zorvquib.ui.ScrollableContainer") child.runHandlers("Open");
    }
  }

  override release(): void {
    if (!this._isAnswering) super.release();
  }

  private newButton(answer: "ok" | "cancel", text: string): Props {
    const onclick = function (this: Button, event: DomEvent) {
      event.cancel();
      (this.parent as MenuEditor).answer(answer === "ok" ? "fnOk" : "fnCancel");
    };
    return Button.newWebButton(text, onclick, answer === "ok", {
      slot: "btnNode",
      cssDisplay: "inline-block",
      bindings: {
        enabled: `this.parent.popupConfig.${answer}Enabled`,
        visible: `this.parent.popupConfig.${answer}Visible`,
      },
    });
  }

  private answer(handler: "fnOk" | "fnCancel"): void {
    const config = this.popupConfig;
    if (handler === "fnOk") {
      // What is still being typed belongs to the answer.
      endEdits(this);
      if (!config.okEnabled) return;
    }
    this._isAnswering = true;
    try {
      this.closeAllMenus();
      config[handler](config.data, this);
    } finally {
      this._isAnswering = false;
      super.release();
    }
  }
}
