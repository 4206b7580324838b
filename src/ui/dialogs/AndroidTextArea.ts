/** A text that scrolls by finger, such as the body of a message. */

import { mix, scriptClass } from "../../core/classes";
import type { MarkupMethods } from "../../widgets/_HasMarkup";
import { Label } from "../../widgets/Label";
import { slot } from "../../widgets/slot";
import { _HasTouchScroller, type ScrollerConfig } from "../../widgets/touch/_HasTouchScroller";
import { _TouchGestures } from "../../widgets/touch/_TouchGestures";
import { Widget } from "../../widgets/Widget";

@scriptClass("zorvquib.android.TextArea")
export class AndroidTextArea extends mix(Label, _TouchGestures, _HasTouchScroller) {
  override allowTouchBubble = false;
  /** Holds the text, which is markup. */
  textNode?: HTMLElement;
  override markupString = `<div id="{@id}" class="zorvquib-TextArea {@cssClass}" style="{@cssText}"><div></div></div>`;
  override markupSlots = {
    textNode: slot(0),
  };
  override markupMethods: MarkupMethods = {
    ontextChange(this: AndroidTextArea) {
      this.textNode!.innerHTML = this.text ?? "";
    },
    oncssTextChange: Widget.cssTextMarkupMethod,
    onvisibleChange: Widget.visibleMarkupMethod,
    onheightChange(this: AndroidTextArea) {
      this.domNode!.style.height = this.height || "auto";
    },
  };

  override updateScrollerConfig(): ScrollerConfig {
    const config = super.updateScrollerConfig();
    const height = Number.parseInt(this.height ?? "", 10) || this.domNode!.clientHeight;
    const end = Math.max(this.textNode!.offsetHeight - height, 0);
    config.bounces = false;
    config.scrollEl = this.textNode;
    config.origin ??= { x: 0, y: 0 };
    config.vScroll = end !== 0;
    config.offset = { y: { start: 0, end } };
    return config;
  }
}
