/** The dialog that the application opens by default. Each of its buttons closes it, and all have one width. */

import { mix, type Props, scriptClass } from "../../core/classes";
import { page } from "../../host/page";
import type { MarkupMethods } from "../../widgets/_HasMarkup";
import { css } from "../../widgets/css";
import { dom } from "../../widgets/dom";
import { _TouchGestures } from "../../widgets/touch/_TouchGestures";
import { AndroidPopup } from "./AndroidPopup";
import { closingButton } from "./closingButton";
import type { ButtonConfig } from "./Dialog";

/** Milliseconds from the press of a button to the dialog's end. */
const CLOSING_TIME = 50;

@scriptClass("zorvquib.android.Dialog")
export class AndroidDialog extends mix(AndroidPopup, _TouchGestures) {
  override autoClose = false;
  btnVisible = true;
  /** The buttons don't close the dialog. */
  manualClose?: boolean;
  onTitleClick?(event: Event): void;
  /** Takes the place of the resizing when the window's size changes. */
  dialogRefresh?(): void;

  override markupMethods: MarkupMethods = {
    ...AndroidPopup.prototype.markupMethods,
    onbtnVisibleChange(this: AndroidDialog) {
      this.setButtonVisibility(this.btnVisible);
    },
  };

  override init(props?: Props): void {
    super.init(props);
    css.addWidgetCssClass(this, this.title ? "dialog has-ttl" : "dialog");
  }

  override postBuildRendering(): boolean | void {
    if (this.onTitleClick) this.titleNode!.addEventListener("click", (event) => this.onTitleClick?.(event));
    return super.postBuildRendering();
  }

  override getResizeHandler(): (this: any) => void {
    const resize = super.getResizeHandler();
    return function (this: AndroidDialog) {
      if (this.dialogRefresh) this.dialogRefresh();
      else resize.call(this);
    };
  }

  override resizeDialog(): void {
    super.resizeDialog();
    if (this.domNode) this.levelButtons();
  }

  override resizeCurtain(): void {
    // Pages that show one widget have no title bar to leave free.
    if (this.anchor && page.zorvApp.rootView) this.curtainPosition = page.zorvApp.getContentPosition();
    super.resizeCurtain();
  }

  override prepareButton(button: ButtonConfig): ButtonConfig {
    const close = (event?: any) => {
      // A second press must not put the end off.
      if (!this.manualClose && !this.isLater("closeAfterPress")) {
        this.later("close", { after: CLOSING_TIME, name: "closeAfterPress", survivesUnrender: true });
      }
      dom.stopPropogation(window, event?.e);
    };
    return closingButton(super.prepareButton(button), close);
  }

  /** Shows or hides the buttons and leaves `btnVisible` as it is. */
  setButtonVisibility(isShown: boolean): void {
    this.buttonNode!.style.display = isShown ? "block" : "none";
  }

  /** Adds an element with that style class to the title bar. */
  createTitleBarButton(cssClass: string, onclick: (event: Event) => void, title = ""): HTMLElement {
    const button = document.createElement("div");
    button.className = cssClass;
    button.title = title;
    button.addEventListener(page.zorvApp.isTouchApp() ? "touchend" : "click", onclick);
    this.titleNode!.append(button);
    return button;
  }

  /** Shares the width of the bar among the buttons. */
  private levelButtons(): void {
    const buttons = this.btnHbox?.children ?? [];
    const first = buttons[0]?.domNode;
    if (!first) return;
    const bar = this.buttonNode!;
    const { display } = bar.style;
    bar.style.display = "block";
    const sum = (node: Element, ...names: string[]) => {
      const style = getComputedStyle(node) as any;
      return names.reduce((total, name) => total + (Number.parseFloat(style[name]) || 0), 0);
    };
    const room = bar.clientWidth - sum(bar, "paddingLeft", "paddingRight");
    const extra = sum(first, "paddingLeft", "paddingRight", "borderLeftWidth", "borderRightWidth");
    bar.style.display = display;
    const width = Math.max(Math.floor((room - buttons.length * extra) / buttons.length), 0);
    for (const button of buttons) button.set("width", `${width}px`);
  }
}
