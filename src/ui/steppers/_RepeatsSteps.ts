/** A control that is held down goes on stepping until it is let go. */
import { type Class, defineMixin } from "../../core/classes";
import { listenFor } from "../../widgets/popup/pageListener";
import type { Widget } from "../../widgets/Widget";

/** Milliseconds from the press to the first repeated step, and from each to the next. */
const HOLD_TIME = 500;
const REPEAT_TIME = 50;

export const _RepeatsSteps = defineMixin(
  "zorvquib._RepeatsSteps",
  <S extends Class<Widget>>(Super: S) =>
    class extends Super {
      _stopHearingRelease?: () => void;

      /** Calls the method with the event until `stopStepperInterval`, or until the rendering ends. */
      startStepperInterval(event: unknown, methodName: string): void {
        const step = function (this: any) {
          this[methodName](event);
        };
        this.later(step, { after: REPEAT_TIME, repeats: true, name: "repeatStep" });
      }

      stopStepperInterval(): void {
        this.stopLater("repeatStep");
      }

      /** For a mouse press: waits, repeats the method, and ends when the button is released anywhere. */
      holdStepper(event: unknown, methodName: string): void {
        if (this.isLater("holdStepper") || this.isLater("repeatStep")) return;
        this._stopHearingRelease?.();
        this.later(() => this.startStepperInterval(event, methodName), { after: HOLD_TIME, name: "holdStepper" });
        this._stopHearingRelease = listenFor(this, document, "mouseup", "releaseStepper", true);
      }

      releaseStepper(): void {
        this.stopLater("holdStepper");
        this.stopStepperInterval();
        this._stopHearingRelease?.();
        this._stopHearingRelease = undefined;
      }

      override unrender(keepDom?: boolean): void {
        this.releaseStepper();
        super.unrender(keepDom);
      }
    },
);
