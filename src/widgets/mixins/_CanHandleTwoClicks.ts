/** Recognises two slow clicks, such as those that begin the renaming of a chosen item. */
import { type Class, defineMixin } from "../../core/classes";
import { now } from "../../core/root";
import type { DomEvent } from "../_HasMarkup";
import type { Widget } from "../Widget";

/** Milliseconds between the two clicks; both limits are outside. A faster pair is a double click. */
const SOONEST = 400;
const LATEST = 1500;

export interface TwoClicksEvent extends DomEvent {
  firstTarget?: any;
  secondTarget?: any;
}

export const _CanHandleTwoClicks = defineMixin(
  "zorvquib._CanHandleTwoClicks",
  <S extends Class<Widget & { _onclick?(event: DomEvent): boolean | void }>>(Super: S) =>
    class extends Super {
      firstClickTimeStamp?: number;
      firstClickTarget?: any;

      onTwoClicks(_event: TwoClicksEvent): void {}

      override _onclick(event: TwoClicksEvent): boolean | void {
        const time = now();
        const passed = time - (this.firstClickTimeStamp ?? Number.NEGATIVE_INFINITY);
        if (passed > SOONEST && passed < LATEST) {
          event.secondTarget = event.getTarget();
          event.firstTarget = this.firstClickTarget;
          this.runHandlers("TwoClicks", event);
          event.cancel();
        } else {
          this.firstClickTarget = event.getTarget();
          this.firstClickTimeStamp = time;
        }
        return super._onclick?.(event);
      }
    },
);
