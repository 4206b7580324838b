/** The modal window of the page: a title bar, the content and a row of buttons, over a curtain. */

import { configure, type Props, scriptClass } from "../../core/classes";
import { string } from "../../core/util/string";
import type { MarkupMethods } from "../../widgets/_HasMarkup";
import { HBox } from "../../widgets/boxes";
import { Container } from "../../widgets/Container";
import { css } from "../../widgets/css";
import { dom } from "../../widgets/dom";
import { Label } from "../../widgets/Label";
import { listenFor, onWindowResize } from "../../widgets/popup/pageListener";
import { slot } from "../../widgets/slot";
import { giveKeys } from "../buttonKeys";

/** A button's configuration. `onclick` returning false keeps the dialogs open that close by their buttons. */
export interface ButtonConfig extends Props {
  cssClass?: string;
  onclick?(this: any, event?: any): unknown;
}

/** Top of a dialog that is not centred. */
const TOP = "0.625rem";

@scriptClass("zorvquib.Dialog")
export class Dialog extends Container {
  title = "";
  /** The title is markup. */
  allowHTMLTitle = false;
  buttons: ButtonConfig[] | null = null;
  alignment: "center" | "top" = "center";
  /** The side that the buttons stand on. */
  btnAlignment: "left" | "right" = "right";
  /** The buttons keep their own style classes only. */
  noButtonCls?: boolean;
  zIndex: number | string = 10;
  modal = true;
  /** The curtain's top and height in pixels, when it doesn't cover the whole page. */
  curtainPosition?: { y?: number; h?: number };
  /** The row of buttons, once it is built. */
  btnHbox: HBox | null = null;

  editorNode: HTMLElement | null = null;
  curtainNode?: HTMLElement;
  titleNode?: HTMLElement;
  buttonNode?: HTMLElement;
  tipNode?: HTMLElement;
  _stopResizeWatch?: () => void;
  /** Each ends a listener. */
  _keyWatches: (() => void)[] = [];
  /** What people did last was to press Tab in the dialog. */
  protected isTabbing = false;

  override markupString =
    `<div id="{@id}" class="zorvquib-Dialog {@cssClass}" style="z-index:1100" tabindex="0" zorvAttach:click>` +
    `<div class="win zorvquib-Editor" style="{@cssText}">` +
    `<div class="zorvquib-Editor-titlebar"><div class="zorvquib-Editor-title"></div></div>` +
    `<div class="zorvquib-Editor-content"></div><div class="zorvquib-Editor-buttons"></div></div>` +
    `<div class="zorvquib-Editor-curtain"></div><div class="zorvquib-Editor-tip"></div></div>`;
  override markupSlots: Record<string, (this: any) => any> = {
    editorNode: slot(0),
    curtainNode: slot(1),
    tipNode: slot(2),
    titleNode: slot(0, 0),
    containerNode: slot(0, 1),
    buttonNode: slot(0, 2),
  };
  override markupMethods: MarkupMethods = {
    onzIndexChange(this: Dialog) {
      this.editorNode!.style.zIndex = `${this.zIndex}`;
      const below = `${Number(this.zIndex) - 1}`;
      this.curtainNode!.style.zIndex = below;
      if (this.tipNode) this.tipNode.style.zIndex = below;
    },
    onwidthChange(this: Dialog) {
      this.editorNode!.style.width = this.width || "auto";
    },
    onvisibleChange(this: Dialog, isFirstPaint) {
      if (!isFirstPaint || !this.visible) this.toggleParts(this.visible);
    },
    onleftChange(this: Dialog) {
      this.editorNode!.style.left = this.left ?? "";
    },
    ontopChange(this: Dialog) {
      this.editorNode!.style.top = this.top ?? "";
    },
    ontitleChange(this: Dialog) {
      this.writeTitle(this.titleNode!.firstElementChild!);
    },
  };

  override preBuildRendering(): boolean | void {
    if (this.buttons && !this.btnHbox) {
      const row = configure(HBox, {
        slot: "buttonNode",
        alias: "btnHbox",
        cssText: `float:${this.btnAlignment}`,
        children: this.buttons.map((button) => this.prepareButton(button)),
      });
      this.addChildren([row, configure(Label, { slot: "buttonNode", cssClass: "zorvquib-clearMe" })]);
    }
    if (this.modal) css.addWidgetCssClass(this, "modal");
    return super.preBuildRendering();
  }

  override buildRendering(): boolean {
    const isFree = !this.parent && !this.placeholder && !this.domNode?.isConnected;
    if (super.buildRendering() === false) return false;
    if (isFree) document.body.append(this.domNode!);
    return true;
  }

  override postBuildRendering(): boolean | void {
    const result = super.postBuildRendering();
    if (result === false) return false;
    if (this.modal && this.visible) this.curtainNode!.style.display = "block";
    if (this.buttonNode) giveKeys(this.buttonNode);
    this._stopResizeWatch ??= onWindowResize(this, this.getResizeHandler());
    if (this.modal) {
      this._keyWatches = ["keydown", "pointerdown"].map((type) => listenFor(this, document, type, "holdKey", true));
    }
    this.resizeDialog();
    this.positionDialog();
    // A field inside may have taken the focus while it rendered.
    if (!this.domNode!.contains(document.activeElement)) this.domNode!.focus({ preventScroll: true });
    return result;
  }

  override unrender(keepDom?: boolean): void {
    for (const stop of this._keyWatches) stop();
    super.unrender(keepDom);
  }

  override destroy(keepDom?: boolean): void {
    if (this.destroyed) return;
    this._stopResizeWatch?.();
    super.destroy(keepDom);
  }

  /**
   * Tab may lead to a field that lies below the dialog: the next key brings people back, and changes nothing there. Where
   * scripts lead, as buttons do before their dialog has gone, each key counts.
   */
  holdKey(event: KeyboardEvent): void {
    const { isTabbing } = this;
    const node = this.domNode!;
    const field = event.target as Element;
    const isOutside = !field.contains(node) && !node.contains(field);
    this.isTabbing = event.key === "Tab" && !isOutside;
    if (!isTabbing || !isOutside) return;
    const { x, y, width, height } = field.getBoundingClientRect();
    if (!node.contains(document.elementFromPoint(x + width / 2, y + height / 2))) return;
    node.focus({ preventScroll: true });
    // Some take no focus.
    if (document.activeElement !== node) return;
    event.preventDefault();
    event.stopPropagation();
  }

  /** What the dialog does when the window's size changes; runs on the dialog. */
  getResizeHandler(): (this: any) => void {
    return function (this: Dialog) {
      if (!this.domNode) return;
      this.resizeDialog();
      this.positionDialog();
    };
  }

  resizeDialog(): void {
    if (this.modal) this.resizeCurtain();
  }

  /** Lays the curtain over the whole page. */
  resizeCurtain(): void {
    this.sizeCurtain(() => {
      const { body, documentElement: page } = document;
      return { w: Math.max(body.clientWidth, page.scrollWidth), h: Math.max(body.clientHeight, page.scrollHeight) };
    });
  }

  positionDialog(_force?: boolean): void {
    const { left, top } = this;
    if (left && top) return;
    const node = this.editorNode!;
    dom.center(node);
    if (this.alignment === "top") node.style.top = TOP;
    if (left) node.style.left = left;
    if (top) node.style.top = top;
  }

  /** Makes of a button's configuration that of a button of this dialog; the given one stays as it is. */
  prepareButton(button: ButtonConfig): ButtonConfig {
    const { cssClass = "" } = button;
    return this.noButtonCls ? { ...button } : { ...button, cssClass: `${cssClass} zorvquib-Editor-button` };
  }

  /** Measures the page without the curtain, which would keep it as large as it once was. */
  sizeCurtain(measure: () => { w: number; h: number }): void {
    const { style } = this.curtainNode!;
    const { y, h } = this.curtainPosition ?? {};
    style.width = style.height = "0";
    const page = measure();
    style.width = `${page.w}px`;
    style.height = `${h ?? page.h}px`;
    if (y !== undefined) style.top = `${y}px`;
    this.raiseEvent({ name: "resizeCurtain" });
  }

  /** Shows or hides the box, and the curtain with it. */
  toggleParts(isShown: boolean): void {
    const display = isShown ? "block" : "none";
    this.editorNode!.style.display = display;
    if (this.modal) this.curtainNode!.style.display = display;
  }

  writeTitle(node: Element): void {
    node.innerHTML = this.allowHTMLTitle ? (this.title ?? "") : string.toMarkup(this.title);
  }
}
