import { mobileApp } from "../../core/bridges";
import { mix, scriptClass } from "../../core/classes";
import { plainPixel } from "../../core/density";
import { page } from "../../host/page";
import { Dialog } from "../../ui/dialogs/Dialog";
import { dom, type Rect } from "../../widgets/dom";
import { _IsAnchorable } from "../../widgets/popup/_IsAnchorable";
import { _HasTouchScroller, type ScrollerConfig } from "../../widgets/touch/_HasTouchScroller";
import { _TouchGestures, type Touch } from "../../widgets/touch/_TouchGestures";
import type { XtabMagnifierHelper } from "./XtabMagnifierHelper";

/** Pixels of the screen that stay free above and below. */
const MARGIN = 30 * plainPixel();
/** Share of a phone's screen width. */
const WIDTH = { landscape: 0.4, portrait: 0.6 };

/** Shows a cell with its headers beside the finger, and what can be done with it. */
@scriptClass("zorvquib.Magnifier")
export class Magnifier extends mix(Dialog, _IsAnchorable, _TouchGestures, _HasTouchScroller) {
  override cssClass = "zorvquib-magnifier anchor";
  override anchorOrientation = "h";
  override anchorOffset = 0;
  override baseTipClass = "";
  override width?: string = "auto";
  screenDim?: { w: number; h: number };
  declare helper: XtabMagnifierHelper;
  onClose?(): void;

  override markupString =
    `<div id="{@id}" class="zorvquib-Dialog {@cssClass}"><div class="win zorvquib-Editor" style="{@cssText}">` +
    `<div class="zorvquib-InfoViewer-Title"><div class="zorvquib-Editor-title">{@en@title}</div></div>` +
    `<div class="zorvquib-InfoViewer-Content"></div><div class="zorvquib-InfoViewer-Buttons"></div></div>` +
    `<div class="zorvquib-Editor-curtain"></div><div class="zorvquib-Editor-tip"></div></div>`;

  override preBuildRendering(): boolean | void {
    const { zorvApp } = page;
    this.screenDim = zorvApp.getScreenDimensions();
    if (!zorvApp.isTablet()) {
      const share = zorvApp.isLandscape() ? WIDTH.landscape : WIDTH.portrait;
      this.width = `${Math.round(this.screenDim!.w * share)}px`;
    }
    return super.preBuildRendering();
  }

  /** A turned phone shows other cells. */
  override getResizeHandler(): () => void {
    return this.close;
  }

  close(): void {
    if (this.destroyed) return;
    this.onClose?.();
    this.destroy();
  }

  updateContent(): void {
    const { helper } = this;
    helper.shown = this;
    helper.createTitle(this.titleNode!);
    helper.createContent(this.containerNode!);
    helper.setCurrentTab();
  }

  /** Fits the content; with a square the magnifier moves beside it. */
  resizeAndPosition(square?: Rect): void {
    const { helper, screenDim } = this;
    const height = Math.min(helper.getContentHeight(), screenDim!.h - MARGIN - helper.titleHeight);
    this.containerNode!.style.height = `${height}px`;
    this.updateScroller();
    if (square) this.moveTo(square);
    else if (!this.isInScreen()) this.positionDialog();
    this.later(() => mobileApp()?.forceRepaint());
  }

  moveTo(square: Rect): void {
    this.anchorPosition = square;
    this.positionDialog();
  }

  private isInScreen(): boolean {
    const { x, y, w, h } = dom.position(this.editorNode);
    const { w: width, h: height } = this.screenDim!;
    return x >= 0 && y >= 0 && x + w <= width && y + h <= height;
  }

  override updateScrollerConfig(): ScrollerConfig {
    const content = this.containerNode;
    const shown = content?.querySelector<HTMLElement>(":scope > :not(.hide)");
    const over = Math.max((shown?.offsetHeight ?? 0) - (content?.clientHeight ?? 0), 0);
    return Object.assign(this.scrollerConfig, {
      scrollEl: shown,
      origin: { x: 0, y: 0 },
      bounces: false,
      noVScroll: true,
      noHScroll: true,
      vScroll: over > 0,
      offset: { y: { start: 0, end: over } },
    });
  }

  override touchBegin(touch: Touch): any {
    this.helper.glowOnTap(touch.target);
    return super.touchBegin(touch);
  }

  override touchTap({ target }: Touch): void {
    if (target === this.curtainNode) page.zorvApp.closeDialog();
    else this.helper.handleTouchTap(target);
  }

  /** Who swipes beside the magnifier means the grid, which scrolls with the next one. */
  override touchSwipeBegin(touch: Touch): any {
    if (touch.target !== this.curtainNode) return super.touchSwipeBegin(touch);
    page.zorvApp.closeDialog();
  }

  override touchSwipeEnd(touch: Touch): any {
    this.helper.handleTouchSwipe(touch);
    return super.touchSwipeEnd(touch);
  }
}
