/** The dialog of pages with a mouse: it can be moved, and opened for a widget as a popup is. */

import { configure, mix, scriptClass } from "../../core/classes";
import { desc } from "../../core/locale/descriptors";
import { page } from "../../host/page";
import type { DomEvent, MarkupMethods } from "../../widgets/_HasMarkup";
import { css } from "../../widgets/css";
import { _IsMovable } from "../../widgets/dnd/_IsMovable";
import { dom } from "../../widgets/dom";
import { AnimateProp, FadeOut } from "../../widgets/fx";
import { _HasPopup } from "../../widgets/mixins/_HasPopup";
import { _HasUITheme } from "../../widgets/mixins/_HasUITheme";
import { _IsPopup } from "../../widgets/popup/_IsPopup";
import { slot } from "../../widgets/slot";
import "../../widgets/Tooltip";
import { onPagePress } from "../../widgets/popup/pageListener";
import { isOff } from "../../widgets/touch/taps";
import { Dialog } from "./Dialog";

/** The curtain's opacity, in percent and as a share. */
const CURTAIN = 60;

/** Clones of an effect's configuration run on the effect, which knows its widget. */
const effects = {
  fadeIn: configure(AnimateProp, {
    slot: "curtainNode",
    props: {
      backgroundColor: {
        start: 255,
        stop: 0,
        fn(value: number) {
          const grey = Math.round(value);
          return `rgb(${grey},${grey},${grey})`;
        },
      },
    },
    preStart() {
      const { editorNode, curtainNode, modal }: Editor = this.widget;
      editorNode!.style.display = "block";
      if (!modal) return false;
      css.setOpacity(curtainNode!, CURTAIN);
      curtainNode!.style.display = "block";
      return true;
    },
  }),
  fadeOut: configure(FadeOut, {
    slot: "curtainNode",
    start: CURTAIN / 100,
    stop: 0,
    preStart() {
      const { editorNode, modal }: Editor = this.widget;
      editorNode!.style.display = "none";
      return modal;
    },
  }),
};

const buttonMarkup = (name: string, tooltip: string) =>
  `<div class="edt-title-btn zorvquib-Editor-${name}" tooltip="${tooltip}"></div>`;

@scriptClass("zorvquib.Editor")
export class Editor extends mix(Dialog, _IsPopup, _HasPopup, _IsMovable, _HasUITheme) {
  static openEffect_fadeIn = effects.fadeIn;
  static closeEffect_fadeOut = effects.fadeOut;

  /** The help topic; without one there is no help button. */
  help = "";
  /** A press outside closes the editor. */
  autoClose = false;
  showTitle = true;
  openEffect: any = null;
  closeEffect: any = null;
  override themeClassName = "quib-theme-light";
  override useRichTooltip = true;
  contentNodeCssClass = "";
  helpNode?: HTMLElement;
  closeNode?: HTMLElement;
  /** It made its own place on the page's body. */
  _isOnBody = false;
  /** The title part's markup, made at each rendering. */
  titleHtml = "";
  _stopPressWatch?: () => void;

  override markupString =
    `<div id="{@id}" class="zorvquib-Editor-wrapper" tabindex="-1">` +
    `<div class="zorvquib-Editor {@cssClass}" style="z-index:{@zIndex};{@cssText}" zorvAttach:mouseup,mousedown,click,contextmenu>` +
    `{@titleHtml}<div class="zorvquib-Editor-content {@contentNodeCssClass}"></div>` +
    `<div class="zorvquib-Editor-buttons"></div></div><div class="zorvquib-Editor-curtain"></div></div>`;
  override markupSlots: Record<string, (this: any) => any> = {
    editorNode: slot(0),
    curtainNode: slot(1),
    titlebarNode: titleSlot("title"),
    titleNode: titleSlot("title"),
    helpNode: titleSlot("help"),
    closeNode: titleSlot("close"),
    containerNode: slot(0, 2),
    buttonNode: slot(0, 3),
  };
  override markupMethods: MarkupMethods = {
    ontitleChange(this: Editor) {
      if (this.titleNode) this.writeTitle(this.titleNode);
    },
    onzIndexChange: Dialog.prototype.markupMethods!.onzIndexChange!,
    onvisibleChange(this: Editor, isFirstPaint) {
      const [effect, other] = this.visible ? ["openEffect", "closeEffect"] : ["closeEffect", "openEffect"];
      if (isFirstPaint || !(this as any)[effect!]) {
        if (!isFirstPaint || !this.visible) this.toggleParts(this.visible);
        return;
      }
      // Its end would hide what the new effect shows.
      (this as any)[other!]?.pause?.();
      this.playEffect(effect!);
    },
    onhelpChange(this: Editor) {
      if (this.helpNode) this.helpNode.style.display = this.help ? "block" : "none";
    },
    onleftChange: Dialog.prototype.markupMethods!.onleftChange!,
    ontopChange: Dialog.prototype.markupMethods!.ontopChange!,
  };

  override preBuildRendering(): boolean | void {
    if (!this.slot && !this.placeholder && !this.domNode) {
      this.placeholder = document.body.appendChild(document.createElement("div"));
      this._isOnBody = true;
      this.tellModal(true);
    }
    this.titleHtml = this.showTitle
      ? `<div class="zorvquib-Editor-title-container"><div class="zorvquib-Editor-title"></div>` +
        `${buttonMarkup("help", desc(1143, "help"))}${buttonMarkup("close", desc(2102, "Close"))}</div>` +
        `<div class="zorvquib-Editor-titleSpacer"></div>`
      : "<div></div><div></div>";
    return super.preBuildRendering();
  }

  override postBuildRendering(): boolean | void {
    const result = super.postBuildRendering();
    this.watchPresses();
    return result;
  }

  override unrender(keepDom?: boolean): void {
    this._stopPressWatch?.();
    super.unrender(keepDom);
    this.tellModal(false);
  }

  override destroy(keepDom?: boolean): void {
    if (this.destroyed) return;
    super.destroy(keepDom);
    this.tellModal(false);
  }

  override open(opener: any, settings?: any): void {
    super.open(opener, settings);
    this.tellModal(true);
  }

  /** Hides the editor, which stays rendered. */
  override close(arg?: any): void {
    super.close(arg);
    this.tellModal(false);
  }

  _set_visible(_name: string, value: boolean): boolean {
    if (value === this.visible) return false;
    this.visible = value;
    if (value && this._isOnBody && this.domNode) {
      this.resizeDialog();
      this.positionDialog();
    }
    this.watchPresses();
    return true;
  }

  override getMovingHandle(): HTMLElement | undefined {
    return this.titleNode;
  }

  override getMovingTarget(): HTMLElement | undefined {
    return this.editorNode ?? undefined;
  }

  /** Runs when the close button is released; true lets the editor close. */
  onPreClose(): boolean {
    this.hideTooltip();
    return true;
  }

  premousedown(event: DomEvent): void {
    const button = this.titleButtonOf(event);
    if (button) css.addClass(button, "active");
  }

  premouseup(event: DomEvent): void {
    const button = this.titleButtonOf(event);
    if (!button) return;
    css.removeClass(button, "active");
    if (button === this.closeNode && this.onPreClose()) this.close();
  }

  _onclick(event: DomEvent): boolean | void {
    if (!this.helpNode || this.titleButtonOf(event) !== this.helpNode) return undefined;
    const { zorvApp } = page;
    if (zorvApp.showHelpTopic) {
      zorvApp.showHelpTopic(this.help);
      return undefined;
    }
    const { helpUrl = "../help/", helpLocaleId = zorvApp.localeId, userHelpPage = "Calvorn_Web_Help.htm#" } = zorvApp;
    window.open(`${helpUrl}WebUser/WebHelp/Lang_${helpLocaleId}/${userHelpPage}${this.help || ""}`, "_blank");
    return false;
  }

  /** A touch app hears no mouse events: there the end of a touch stands for them. */
  _ontouchend(event: DomEvent): boolean | void {
    const button = this.titleButtonOf(event);
    if (button) {
      // The report below must not get the mouse events that follow a touch.
      event.preventDefault();
      if (isOff(button, dom.firstChangedTouch(event.hWin, event.e))) return undefined;
      this.premouseup(event);
    }
    return this.runHandlers("click", event);
  }

  /** The title's buttons have tooltips. */
  override showTooltip(event: any, win: Window): void {
    if (this.hasOpenTooltip) return;
    const found = dom.findAncestorByAttr(dom.eventTarget(win, event), "tooltip", true, this.domNode);
    if (!found) return;
    const { x, y } = dom.position(found.node);
    this.richTooltip = {
      cssClass: "qx-regular A-center qx-tooltip-A",
      content: found.value,
      top: Math.max(y + 40, 0),
      left: Math.max(x + 4, 0),
      posType: "TC",
    };
    super.showTooltip(event, win);
  }

  private titleButtonOf(event: DomEvent): HTMLElement | undefined {
    const target = event.getTarget();
    return [this.closeNode, this.helpNode].find((node) => node && node === target);
  }

  /** Tells the application that a dialog covers the page, or no longer does. */
  private tellModal(isOpening: boolean): void {
    if (this.modal) page.zorvApp?.modalEditorChange?.(this.id, isOpening);
  }

  /** Presses outside count while the editor is to be seen. */
  private watchPresses(): void {
    this._stopPressWatch?.();
    this._stopPressWatch = undefined;
    if (!this.autoClose || !this.visible || !this.domNode) return;
    this._stopPressWatch = onPagePress(this, (event) => {
      const target = dom.eventTarget(window, event);
      if (target.isConnected && !this.editorNode!.contains(target)) this.close();
    });
  }
}

function titleSlot(name: string) {
  return function (this: Editor): Element | null | undefined {
    return this.showTitle ? this.domNode!.querySelector(`.zorvquib-Editor-${name}`) : undefined;
  };
}
