/**
 * Whether people are at the controls of an editable grid. They go from one control to the next, and a finger that is on its way means
 * the rows that they saw: when others have taken their place, it meets none of them.
 */
import { type Class, defineMixin, type Mixed } from "../../core/classes";
import { emptyFn } from "../../core/root";
import { css } from "../../widgets/css";
import { dom } from "../../widgets/dom";
import type { Touch } from "../../widgets/touch/_TouchGestures";
import type { Gesture } from "../../widgets/touch/touchRecord";
import type { GridSession } from "../base/session";
import type { _HasCellControls } from "./_HasCellControls";
import { orderOf } from "./sameRows";

/** Milliseconds after a touch on a control in which people may go on to the next one. */
const WAY_ON = 2000;
/** Milliseconds for a finger that was on its way to the former rows. */
const LATE_TOUCH = 500;

export const _KnowsFingers = defineMixin(
  "zorvquib._KnowsFingers",
  <S extends Class<Mixed<typeof _HasCellControls>>>(Super: S) =>
    class extends Super {
      override preBuildRendering(): boolean | void {
        const tapped = this.session?.["tapped"];
        // The phone was turned, or all has come anew.
        const check = () => {
          if (tapped !== this.findPlaces()) this.refuseTouches();
        };
        if (tapped) this.later(check);
        return super.preBuildRendering();
      }

      override postBuildRendering(): boolean | void {
        dom.attachEvent(this.domNode!, dom.TOUCHSTART, ({ target }: Event) => this.noteTouch(target as Element), true);
        return super.postBuildRendering();
      }

      private noteTouch(target: Element): void {
        // The next taps of a series mean the same goods as the first one.
        if (this.maskNode!.classList.contains("moved")) this.refuseTouches();
        else if (this.getControls().some(({ openerNode }) => openerNode?.contains(target))) {
          this.later(emptyFn, { after: WAY_ON, name: "goOn" });
        }
      }

      /** Other rows stand there by now. People see that nothing has changed, look, and tap again. */
      protected refuseTouches(): void {
        css.addClass(this.maskNode, "moved");
        this.later(() => css.removeClass(this.maskNode, "moved"), { after: LATE_TOUCH, name: "takeTouches" });
      }

      /** The finger that catches a gliding list counts nothing there. */
      override touchSwipeEnd(touch: Touch): void {
        super.touchSwipeEnd?.(touch);
        if (!this._scroller?.y.some(({ decelerating }) => decelerating)) return;
        this.stopLater("takeTouches");
        css.addClass(this.maskNode, "moved");
      }

      override restVertically(): void {
        super.restVertically?.();
        if (!this.isLater("takeTouches")) css.removeClass(this.maskNode, "moved");
      }

      override getSession(): GridSession {
        return { ...super.getSession(), tapped: this.isLater("goOn") && this.findPlaces() };
      }

      /** Tells where the rows are. */
      private findPlaces(): string {
        return `${this.widthLimit} ${this.heightLimit} ${orderOf(this.gridData)}`;
      }

      /** People are in the text of one of the controls, a finger is on one or has just been, or one is open over the page. */
      protected isInUse(): boolean {
        const isUsed = ({ gestures = {}, popup, selected }: any) =>
          selected || (popup && !popup.destroyed) || Object.values<Gesture>(gestures).some(({ isOver }) => !isOver);
        return this.isLater("goOn") || this.getControls().some(isUsed);
      }

      /** Half a number stands in one of the cells. */
      get isTyping(): boolean {
        return this.getControls().some((control) => control?.selected && control.hasInput());
      }

      /** Who scrolls has left the control, wherever the finger began. */
      override touchSwipeBegin(touch: Touch): boolean | void {
        this.stopLater("goOn");
        (document.activeElement as HTMLElement | null)?.blur();
        return super.touchSwipeBegin?.(touch);
      }
    },
);
