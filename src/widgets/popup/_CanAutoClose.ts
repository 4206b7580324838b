/** Closes a popup when the pointer leaves it, or when its curtain or the page outside it is pressed. */
import { type Class, defineMixin, type Mixed } from "../../core/classes";
import { all } from "../../core/registry";
import type { AnyMap } from "../../core/root";
import { dom } from "../dom";
import { touchManager } from "../touch/touchManager";
import { startGesture } from "../touch/touchRecord";
import type { _IsPopup } from "./_IsPopup";
import { onPagePress } from "./pageListener";

/** The widget or popup that stands behind this one. */
const behind = (widget: any) => widget.opener ?? widget.parent;

function lock(widget: any, by: 1 | -1): void {
  widget.ignoreHoverCount = Math.max((widget.ignoreHoverCount ?? 0) + by, 0);
  const ignoreHover = widget.ignoreHoverCount > 0;
  if (widget.set) widget.set("ignoreHover", ignoreHover);
  else widget.ignoreHover = ignoreHover;
}

export const _CanAutoClose = defineMixin(
  "zorvquib._CanAutoClose",
  <S extends Class<Mixed<typeof _IsPopup>>>(Super: S) =>
    class extends Super {
      /** The pointer leaving the hot element closes the popup. */
      autoCloses = false;
      /** Milliseconds in which the pointer may come back; with 0 it closes at once. */
      autoCloseDelay = 100;
      /** The open popup, and what it was opened from, stay open without the pointer; a press outside closes it. */
      locksHover = false;
      /** The slot whose element is watched for the pointer; the root element by default. */
      hotSlot: string | null = null;
      /** For classes that show their curtain by it. The curtain closes the popup whatever it says. */
      closeOnClick = false;
      curtainNode?: HTMLElement | null = null;
      /** True while open popups, this one included, hold hover locks on this one. */
      ignoreHover = false;
      ignoreHoverCount = 0;
      /** What this popup has locked. */
      _hoverLocked?: any[];
      _stopPressWatch?: () => void;
      _onhotover?: (event: MouseEvent) => void;
      _onhotout?: (event: MouseEvent) => void;
      _oncurtain?: (event: any) => void;

      override postBuildRendering(): boolean | void {
        const result = super.postBuildRendering();
        if (this.autoCloses) this.watchHover();
        this._oncloseOnClickChange();
        return result;
      }

      _onautoClosesChange(): void {
        if (this.autoCloses) this.watchHover();
        else this.unwatchHover();
      }

      _oncloseOnClickChange(): void {
        const { curtainNode, id } = this;
        if (!curtainNode) return;
        const isTouchApp = (globalThis as AnyMap).zorvApp?.isTouchApp?.() === true;
        this._oncurtain ??= (event) => {
          const popup = all[id];
          if (!popup) return;
          // What lies under the curtain must not get the rest of the touch.
          if (isTouchApp && event.cancelable) event.preventDefault();
          popup.close();
          if (isTouchApp) touchManager.notify([], startGesture(event, dom.firstChangedTouch(window, event)));
        };
        curtainNode.addEventListener(isTouchApp ? "touchstart" : "click", this._oncurtain);
      }

      /** The pointer has come back. */
      autoUnclose(_event?: any, _hWin?: Window): void {
        this.stopLater("autoClose");
      }

      /** The pointer has left: the opener closes the popup. */
      autoClose(_event?: any, _hWin?: Window): void {
        if (this.ignoreHover) return;
        this.stopLater("autoClose");
        const { opener } = this;
        if (!opener) return;
        if (!this.autoCloseDelay) opener.closePopup?.();
        else this.later(() => all[opener.id]?.closePopup?.(), { after: this.autoCloseDelay, name: "autoClose" });
      }

      override open(opener: any, settings?: AnyMap | null): void {
        if (this.autoCloses) this.autoUnclose();
        super.open(opener, settings);
        if (this.locksHover) this.lockHover();
      }

      override close(arg?: any): void {
        // Its work is done; the opener may have another popup open by then.
        this.stopLater("autoClose");
        this.unlockHover();
        super.close(arg);
      }

      override destroy(keepDom?: boolean): void {
        if (this.destroyed) return;
        this.unlockHover();
        super.destroy(keepDom);
      }

      /** Keeps this popup and those that it was opened from open without the pointer, until a press outside or the back key. */
      lockHover(): void {
        this.unlockHover();
        this._hoverLocked = [];
        for (let at: any = this; at; at = behind(at)) {
          if (at !== this && at.shouldPropagateLockHover?.() === false) break;
          if (at.open || at.openPopup) this._hoverLocked.push(at);
        }
        for (const widget of this._hoverLocked) lock(widget, 1);
        this._stopPressWatch = onPagePress(this, "_unlockHoverCheck");
        (globalThis as AnyMap).zorvApp?.setMenuStatus?.(this.id, true);
      }

      /** Releases what was locked, also when the way back to it has changed since. */
      unlockHover(): void {
        const locked = this._hoverLocked;
        if (!locked) return;
        this._hoverLocked = undefined;
        for (const widget of locked) if (!widget.destroyed) lock(widget, -1);
        this._stopPressWatch?.();
        (globalThis as AnyMap).zorvApp?.setMenuStatus?.(this.id, false);
      }

      /** A press outside closes the popup, unless the opener says false to that. */
      _unlockHoverCheck(event: any, hWin: Window): void {
        const target = dom.eventTarget(hWin, event);
        if (dom.contains(this.domNode, target, true, document.body) || this.isWithinParentWidget(target)) return;
        if (this.opener?.onPopupAutoClosed?.(event, hWin) === false) return;
        this.close(target);
      }

      /** Whether the element belongs to a child of this popup or to something opened from it. */
      isWithinParentWidget(element: Node): boolean {
        for (let at = dom.findWidget(element); at; at = at.parent ?? at.opener) if (at === this) return true;
        return false;
      }

      /** False keeps the hover locks of popups opened from inside this one away from it and what is behind it. */
      shouldPropagateLockHover(): boolean {
        return true;
      }

      watchHover(): void {
        const { id } = this;
        const node = this.hotNode();
        if (!node) return;
        this._onhotover ??= (event) => {
          const popup = all[id];
          if (popup && !popup.ignoreHover) popup.autoUnclose(event, window);
        };
        this._onhotout ??= (event) => {
          const popup = all[id];
          if (!popup || popup.ignoreHover) return;
          // The pointer also goes "out" to the elements inside.
          if (!popup.hotNode()?.contains(event.relatedTarget)) popup.autoClose(event, window);
        };
        dom.attachEvent(node, "mouseover", this._onhotover);
        dom.attachEvent(node, "mouseout", this._onhotout);
      }

      unwatchHover(): void {
        const node = this.hotNode();
        if (this._onhotover) dom.detachEvent(node, "mouseover", this._onhotover);
        if (this._onhotout) dom.detachEvent(node, "mouseout", this._onhotout);
      }

      hotNode(): HTMLElement | undefined {
        return this.hotSlot ? (this as AnyMap)[this.hotSlot] : this.domNode;
      }
    },
);
