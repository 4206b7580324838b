/** A dialog that fits the device's screen, may point at an anchor and closes when its curtain is tapped. */
import { mix, type Props, scriptClass } from "../../core/classes";
import type { ObjEvent } from "../../core/Obj";
import { page } from "../../host/page";
import type { DomEvent } from "../../widgets/_HasMarkup";
import { css } from "../../widgets/css";
import { dom } from "../../widgets/dom";
import { FadeOut } from "../../widgets/fx";
import { _IsAnchorable } from "../../widgets/popup/_IsAnchorable";
import type { Widget } from "../../widgets/Widget";
import { Dialog } from "./Dialog";

/** The child that takes the height that the others leave. */
interface ElasticChild extends Widget {
  isElastic: true;
  /** The pixels that its content needs, in a member or from a method; measured when it has neither. */
  elasticHeight?: number;
  getItemsContainerHeight?(): number;
  updateScroller?(): void;
}

/** The most that a dialog takes of the screen. */
const PHONE = { w: 0.85, h: 0.9 };
const TABLET = { landscape: 0.43, portrait: 0.65, h: 0.6 };
/** Milliseconds. The style sheet fades for a shorter time. */
const FADE_TIME = 400;

@scriptClass("zorvquib.android.Popup")
export class AndroidPopup extends mix(Dialog, _IsAnchorable) {
  fadeOnClose = false;
  /** A tap on the curtain closes the popup. */
  autoClose = true;
  /** The size on a tablet, in pixels. */
  popDimensions?: { w?: number; h?: number };
  /** The dialog has been closed and is fading. */
  _isFading = false;
  onClose?(...args: unknown[]): void;
  /** The popup fits its content or the screen anew. In pixels: its limit, and the room that its content has. */
  onpopupResized?(event: ObjEvent & { maxheight: number; height: number; width: number }): void;

  override init(props?: Props): void {
    super.init(props);
    if (this.anchor) css.addWidgetCssClass(this, "anchor");
  }

  /** Fits the dialog into its share of the screen; the elastic child gets what is left of it. */
  override resizeDialog(): void {
    // Rendering does it anyway.
    if (!this.domNode) return;
    const { w, h } = this.getScreenShare();
    this.set("width", `${w}px`);
    const bars = this.titleNode!.offsetHeight + this.buttonNode!.offsetHeight;
    const child: ElasticChild | undefined = this.children?.find(({ isElastic }) => isElastic);
    const elastic = child?.visible && child.domNode ? child : undefined;
    let maxheight = h;
    let height: number;
    if (elastic) {
      if (elastic.height !== "auto") elastic.set("height", "auto");
      const natural = elastic.domNode!.offsetHeight;
      const others = this.containerNode!.offsetHeight - natural;
      const wanted = elastic.elasticHeight ?? elastic.getItemsContainerHeight?.() ?? natural;
      height = Math.max(Math.min(wanted, h - bars - others), 0);
    } else {
      height = this.getAvailableContentSpace();
      maxheight = Math.max(h, height + bars);
    }
    this.editorNode!.style.maxHeight = `${maxheight}px`;
    this.raiseEvent({ name: "popupResized", maxheight, height, width: Math.trunc(w) });
    if (elastic) {
      elastic.set("height", `${height}px`);
      elastic.updateScroller?.();
    }
    super.resizeDialog();
  }

  /** The pixels that the content has or could have. */
  getAvailableContentSpace(): number {
    const bars = this.titleNode!.offsetHeight + this.buttonNode!.offsetHeight;
    return Math.max(this.containerNode!.offsetHeight, this.editorNode!.clientHeight - bars);
  }

  close(): void {
    if (this.destroyed || this._isFading) return;
    this.onClose?.();
    if (!this.fadeOnClose) this.destroy();
    else if (this.domNode) this.fadeOut();
  }

  _onclick(event: DomEvent): boolean | void {
    if (!this.autoClose || event.getTarget() !== this.curtainNode) return;
    // What lies under the curtain must not get the mouse events that follow a touch.
    event.preventDefault();
    this.close();
  }

  /** In a touch app a click arrives as the end of a touch. */
  _ontouchend(event: DomEvent): boolean | void {
    return this.runHandlers("click", event);
  }

  /** The greatest width and height, in pixels. */
  private getScreenShare(): { w: number; h: number } {
    const { zorvApp } = page;
    const screen = zorvApp.getScreenDimensions();
    const w = screen.w * PHONE.w;
    const h = Math.round(screen.h * PHONE.h);
    if (!zorvApp.isTablet()) return { w, h };
    const { popDimensions } = this;
    const share = zorvApp.isLandscape() ? TABLET.landscape : TABLET.portrait;
    return {
      w: popDimensions?.w ?? Math.min(Math.round(screen.w * share), w),
      h: popDimensions?.h ?? Math.min(Math.round(screen.h * TABLET.h), h),
    };
  }

  private fadeOut(): void {
    this._isFading = true;
    if (dom.isWinPhone) {
      new FadeOut({ target: this.domNode, duration: FADE_TIME, onEnd: () => this.destroy() }).play();
      return;
    }
    css.onTransitionEnd(this.domNode!, () => this.destroy());
    this.domNode!.style.opacity = "0";
    // A hidden page has no transitions.
    this.later("destroy", { after: FADE_TIME });
  }
}
