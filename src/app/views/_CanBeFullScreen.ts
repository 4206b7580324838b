/** A bar that goes away to leave the whole screen to the content, and may come back for a moment. */
import { mobileApp } from "../../core/bridges";
import { type Class, defineMixin } from "../../core/classes";
import type { Obj } from "../../core/Obj";
import { page } from "../../host/page";
import { afterTransition } from "../../widgets/afterTransition";

/** Milliseconds that the bars show when they come back for a moment. */
const FLASH_TIME = { host: 2000, page: 3000 };
const FLASH = "fullScreenFlash";

export const _CanBeFullScreen = defineMixin(
  "zorvquib.android.ui._CanBeFullScreen",
  <S extends Class<Obj & { domNode?: HTMLElement }>>(Super: S) =>
    class extends Super {
      /** "up": the bar leaves through the top of the page; otherwise through the bottom. */
      fullscreenDirection = "up";
      /** Given to the bar whose place the content takes, and which tells the phone app. */
      controller?: any;
      /** Absent until the first change. */
      _inFullScreen?: boolean;
      /** The bars are back for a moment. */
      _inFlash = false;

      onEnterFullScreen?(): void;
      onExitFullScreen?(): void;
      /** The bar has slid out of the page. */
      onEnterFullScreenEnd?(): void;

      enterFullScreen(): void {
        this.changeFullScreen(true, false, true);
      }

      exitFullScreen(animate?: boolean): void {
        this.stopLater(FLASH);
        this.changeFullScreen(false, false, !!animate);
      }

      /** Shows the bars for a moment. */
      flashFullScreen(): void {
        if (this._inFullScreen && !this._inFlash) this.changeFullScreen(false, true, true);
      }

      /** Answers whether the bars were there for a moment only. */
      cancelFlashFullScreen(): boolean {
        if (!this._inFullScreen || !this._inFlash) return false;
        this.stopLater(FLASH);
        this.changeFullScreen(true, true, false);
        return true;
      }

      /** Brings a bar that was built anew to where it was. */
      resetFullScreen(): void {
        if (!this._inFullScreen) return;
        this._inFullScreen = undefined;
        this.changeFullScreen(true, false, false);
      }

      private changeFullScreen(enter: boolean, isFlash: boolean, isAnimated: boolean): void {
        if (page.zorvApp.isActionBarNative()) this.changeInHost(enter, isFlash);
        else this.changeInPage(enter, isFlash, isAnimated);
      }

      private changeInHost(enter: boolean, isFlash: boolean): void {
        if (!isFlash && enter === this._inFullScreen) return;
        this._inFlash = isFlash && !enter;
        if (!isFlash) this._inFullScreen = enter;
        this.tellHost(enter);
        if (this._inFlash) this.endFlashAfter(FLASH_TIME.host);
      }

      private changeInPage(enter: boolean, isFlash: boolean, isAnimated: boolean): void {
        if (!isFlash && enter === !!this._inFullScreen) return;
        this._inFlash = false;
        const node = this.domNode;
        if (!node) return;
        const relayout = () => {
          node.style.position = enter ? "absolute" : "static";
          if (this.controller) page.zorvApp.rootView?.doLayout?.();
        };
        const notify = () => {
          if (this.controller) this.tellHost(enter);
        };
        if (!isFlash) {
          this._inFullScreen = enter;
          if (enter || !isAnimated) relayout();
        }
        const side = this.fullscreenDirection === "up" ? "top" : "bottom";
        if (!enter) {
          // As during a flash.
          if (!Number.parseFloat(node.style[side])) {
            relayout();
            notify();
            return;
          }
          this._inFlash = isFlash;
        }
        this.runHandlers(enter ? "EnterFullScreen" : "ExitFullScreen");
        node.style.transitionDuration = isAnimated ? "" : "0s";
        node.style[side] = enter ? `${-node.offsetHeight}px` : "0px";
        if (!isAnimated) {
          notify();
          return;
        }
        afterTransition(this, node, () => {
          if (enter) this.onEnterFullScreenEnd?.();
          else if (!isFlash) relayout();
          else if (this._inFlash) this.endFlashAfter(FLASH_TIME.page);
          if (!isFlash) notify();
        });
      }

      private endFlashAfter(ms: number): void {
        this.later(() => this.changeFullScreen(true, true, true), { after: ms, name: FLASH });
      }

      private tellHost(enter: boolean): void {
        const host = mobileApp();
        if (enter) host?.enterFullScreen();
        else host?.exitFullScreen();
      }
    },
);
