/** The touch variants of the label, the button and the image: they take part in gestures instead of hearing clicks. */
import { configure, mix, type Props, scriptClass } from "../../core/classes";
import { Button as WebButton } from "../Button";
import { css } from "../css";
import { Image as WebImage } from "../Image";
import { Label as WebLabel } from "../Label";
import { _TouchGestures, type Touch } from "./_TouchGestures";
import { isOff } from "./taps";

type Press = Pick<Touch, "evt">;

@scriptClass("zorvquib.android.ui.Label")
export class Label extends mix(WebLabel, _TouchGestures) {
  override touchTap(_touch: Touch): boolean | void {}
}

@scriptClass("zorvquib.android.ui.Image")
export class Image extends mix(WebImage, _TouchGestures) {
  override touchTap(_touch: Touch): boolean | void {}
}

@scriptClass("zorvquib.android.ui.Button")
export class Button extends mix(WebButton, _TouchGestures) {
  // Touches arrive through the gestures only.
  override markupString = WebButton.prototype.markupString!.replace(/ zorvAttach:[\w,]+/, "");

  static newButton(text: string, onclick?: (event: any) => unknown, props?: Props): Props {
    const config = configure(Button, { text });
    if (onclick) config.onclick = onclick;
    return Object.assign(config, props);
  }

  override touchBegin(): void {
    if (this.enabled) css.addClass(this.domNode!, "glow");
  }

  override touchTap(touch: Touch): void {
    this.click(touch);
  }

  /** Being there, it turns a press that is held still into a gesture of its own, which clicks at its end. */
  override touchSelectBegin(): void {}

  override touchSelectEnd(touch: Press & Partial<Touch>): void {
    if (!isOff(this.domNode, touch) && !touch.isTakenAway) this.click(touch);
  }

  override touchEnd(): void {
    if (this.domNode) css.removeClass(this.domNode, "glow");
  }

  /** A press that has become a swipe clicks no more, and its end may be another widget's. */
  override bubbleTouchEvent(touch: Touch): boolean | void {
    this.touchEnd();
    return super.bubbleTouchEvent(touch);
  }

  click(touch: Press): void {
    this.endTyping();
    if (this.enabled) this.runHandlers("click", { e: touch.evt });
  }
}
