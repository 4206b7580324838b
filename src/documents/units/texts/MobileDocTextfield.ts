/** A text that a finger scrolls when it is longer than its field. */
import { mix, scriptClass } from "../../../core/classes";
import type { FormatHandler } from "../../../widgets/mixins/_Formattable";
import { _HasTouchScroller, type ScrollerConfig } from "../../../widgets/touch/_HasTouchScroller";
import { _TouchGestures } from "../../../widgets/touch/_TouchGestures";
import type { Touch } from "../../../widgets/touch/touchRecord";
import { frameOf, scrollOverflow } from "../../scrollRanges";
import { DocTextfield } from "./DocTextfield";

const FORMATS: Record<string, FormatHandler> = {
  domNode: ["T", "D", "fx", "z-index"],
  valueNode: ["B", "F", "P", "background-color", "text-align", "white-space", "overflow"],
};
/** The border stays while the text moves. */
const SCROLLING_FORMATS: Record<string, FormatHandler> = {
  domNode: ["T", "D", "B", "background-color", "fx", "z-index"],
  valueNode: ["F", "P", "text-align", "white-space"],
};

@scriptClass("zorvquib.android.DocTextfield")
export class MobileDocTextfield extends mix(DocTextfield, _TouchGestures, _HasTouchScroller) {
  override scrollerConfig: ScrollerConfig = { bounces: false, showScrollbars: false };
  override formatHandlers = FORMATS;

  override preBuildRendering(): boolean | void {
    const [other, own] = this.scrolls() ? [FORMATS, SCROLLING_FORMATS] : [SCROLLING_FORMATS, FORMATS];
    // A field with a control has formats of its own.
    if (this.formatHandlers === other) this.formatHandlers = own;
    return super.preBuildRendering();
  }

  /** Most texts fit: they need no scroller, and leave touches to what stands around them. */
  override postBuildRendering(): boolean | void {
    if (this.scrolls()) return super.postBuildRendering();
    this.resize();
    return DocTextfield.prototype.postBuildRendering.call(this);
  }

  /** The text is as large as its field. */
  resize(): void {
    const { height, width } = this.domNode!.style;
    if (this.scrolls()) this.updateScroller();
    else Object.assign(this.valueNode!.style, { height, width });
  }

  override updateScrollerConfig(): ScrollerConfig {
    const { domNode: node, valueNode: value, scrollerConfig: config } = this;
    if (!node || !value) return config;
    node.style.overflow = "hidden";
    // A text that is narrower than its field still stands at its side, or in the middle.
    Object.assign(value.style, { display: "inline-block", minWidth: "100%", boxSizing: "border-box" });
    return scrollOverflow(config, value, frameOf(node, this.getFormats()));
  }

  override shouldTouchBubble(touch: Touch): boolean {
    return !this._scroller || super.shouldTouchBubble(touch);
  }

  private scrolls(): boolean {
    return /^(scroll|auto)/i.test(this.getFormats()?.["overflow"] ?? "");
  }
}
