/**
 * Whether people are at the controls of an editable grid. They go from one control to the next, and a finger that is on its way means
 * the rows that they saw: when others have taken their place, it meets none of them.
 */
import { type Class, defineMixin, type Mixed } from "../../core/classes";
import { emptyFn } from "../../core/root";
import type { Touch } from "../../widgets/touch/_TouchGestures";
import { isAstray } from "../../widgets/touch/taps";
import type { Gesture } from "../../widgets/touch/touchRecord";
import type { GridSession } from "../base/session";
import { type _HasCellControls, writePlace } from "./_HasCellControls";
import { orderOf } from "./sameRows";

/** Milliseconds after a touch on a control in which people may go on to the next one. */
const WAY_ON = 2000;
/** Milliseconds for a finger that was on its way to the former rows, and for all taps of a series. */
const LATE_TOUCH = 500;
const SERIES = 2000;

/** Where an element stands on the page. */
function spotOf(node: Element): string {
  const { left, top } = node.getBoundingClientRect();
  return `${Math.round(left)},${Math.round(top)}`;
}

export const _KnowsFingers = defineMixin(
  "zorvquib._KnowsFingers",
  <S extends Class<Mixed<typeof _HasCellControls>>>(Super: S) =>
    class extends Super {
      /** Spot → the value that people saw there when their finger set out, or "" for one of several. */
      private former?: Map<string, string>;

      override preBuildRendering(): boolean | void {
        const tapped = this.session?.["tapped"];
        // The phone was turned, or all has come anew.
        const check = () => {
          if (tapped.rows !== this.describeRows()) this.refuseTouches(tapped.places);
        };
        if (tapped) {
          this.later(check);
          // All may come anew once more.
          this.later(emptyFn, { after: WAY_ON, name: "goOn" });
        }
        return super.preBuildRendering();
      }

      override getSession(): GridSession {
        // A finger may still mean the rows before these.
        const former = this.isLater("takeTouches") ? { rows: "", places: this.former } : undefined;
        const tapped = former ?? (this.isLater("goOn") && { rows: this.describeRows(), places: this.findPlaces() });
        return { ...super.getSession(), tapped };
      }

      /** Their order, as far as they have come, and the room for them. */
      private describeRows(): string {
        const orders = (this.dataBlocks ?? [this.gridData]).map((block) => block && orderOf(block));
        return `${this.widthLimit} ${this.heightLimit} ${orders}`;
      }

      /** Spot → value. */
      protected findPlaces(): Map<string, string> {
        return new Map(Object.entries(this.nm).map(([key, td]) => [spotOf(td), writePlace(this.kc[Number(key)])]));
      }

      /** Other rows may have taken these places. People see that nothing has changed, look, and tap again. */
      protected refuseTouches(places: Map<string, string>): void {
        const former = this.isLater("takeTouches") ? this.former! : new Map<string, string>();
        for (const [spot, value] of places) former.set(spot, (former.get(spot) ?? value) === value ? value : "");
        this.former = former;
        this.later(emptyFn, { after: SERIES, name: "tapOn" });
        this.later(emptyFn, { after: LATE_TOUCH, name: "takeTouches" });
      }

      override catchTouch(target: Element): boolean {
        if (super.catchTouch?.(target)) return true;
        const key = Object.keys(this.nm).find((one) => this.nm[Number(one)]!.contains(target));
        const td = this.nm[Number(key)];
        if (this.isLater("takeTouches") && !(td && this.standsAsBefore(td))) {
          // The next taps of a series mean the same goods as the first one.
          if (this.isLater("tapOn")) this.later(emptyFn, { after: LATE_TOUCH, name: "takeTouches" });
          // Who has tapped the next field would type into the former one.
          (document.activeElement as HTMLElement | null)?.blur();
          return true;
        }
        if (isAstray(writePlace(this.kc[Number(key)]), td)) return true;
        if (td) this.later(emptyFn, { after: WAY_ON, name: "goOn" });
        return false;
      }

      private standsAsBefore(td: Element): boolean {
        const spot = spotOf(td);
        const value = this.findPlaces().get(spot);
        return !!value && value === this.former!.get(spot);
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

      /** The text that people are in is the browser's: there a held finger marks a word, or pastes. */
      override touchSelectBegin(touch: Touch): boolean | void {
        return touch.target.matches("textarea:focus") ? false : super.touchSelectBegin?.(touch);
      }

      /** Who scrolls has left the control, wherever the finger began. */
      override touchSwipeBegin(touch: Touch): boolean | void {
        this.stopLater("goOn");
        (document.activeElement as HTMLElement | null)?.blur();
        return super.touchSwipeBegin?.(touch);
      }
    },
);
