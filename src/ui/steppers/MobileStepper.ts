/** The stepper for a finger: a tap steps once, holding goes on. */
import { mix, scriptClass } from "../../core/classes";
import type { DomEvent } from "../../widgets/_HasMarkup";
import { css } from "../../widgets/css";
import { _TouchGestures, type Touch } from "../../widgets/touch/_TouchGestures";
import { isForMouse } from "../../widgets/touch/mouseEvents";
import { Stepper } from "./Stepper";

@scriptClass("zorvquib.ui.MobileStepper")
export class MobileStepper extends mix(Stepper, _TouchGestures) {
  override _onclick(event: DomEvent): boolean {
    if (isForMouse(event)) super._onclick(event);
    return false;
  }

  override _onmousedown(event: DomEvent): boolean {
    if (isForMouse(event)) super._onmousedown(event);
    return false;
  }

  override touchBegin({ target }: Touch): void {
    if (this.isControl(target)) css.addClass(target, "glow");
  }

  /** Whoever scrolls gets the end of the touch. */
  override touchSwipeBegin(touch: Touch): any {
    this.touchEnd(touch);
    return this.bubbleTouchEvent(touch);
  }

  override touchEnd({ gesture }: Touch): void {
    const { target } = gesture.s;
    if (this.isControl(target)) css.removeClass(target, "glow");
  }

  override touchTap({ target }: Touch): void {
    this.processEvent(target);
  }

  override touchSelectBegin(touch: Touch): void {
    this.startStepperInterval(touch, "touchTap");
  }

  override touchSelectEnd(): void {
    this.stopStepperInterval();
  }

  private isControl(target: unknown): boolean {
    return target === this.nextNode || target === this.prevNode;
  }
}
