/** A text that a finger scrolls when it is longer than its field. */
import { mix, scriptClass } from "../../../core/classes";
import type { FormatHandler } from "../../../widgets/mixins/_Formattable";
import { _HasTouchScroller, type ScrollerConfig } from "../../../widgets/touch/_HasTouchScroller";
import { _TouchGestures } from "../../../widgets/touch/_TouchGestures";
import { frameOf, scrollOverflow } from "../../scrollRanges";
import { DocTextfield } from "./DocTextfield";

@scriptClass("zorvquib.android.DocTextfield")
export class MobileDocTextfield extends mix(DocTextfield, _TouchGestures, _HasTouchScroller) {
  override scrollerConfig: ScrollerConfig = { bounces: false, showScrollbars: false };
  override formatHandlers: Record<string, FormatHandler> = {
    domNode: ["T", "D", "fx", "z-index"],
    valueNode: ["B", "F", "P", "background-color", "text-align", "white-space", "overflow"],
  };

  override updateScrollerConfig(): ScrollerConfig {
    const { domNode: node, valueNode: value, scrollerConfig: config } = this;
    if (!node || !value) return config;
    const formats = this.getFormats() ?? {};
    if (/^(scroll|auto)/i.test(formats["overflow"] ?? "")) {
      node.style.overflow = "hidden";
      value.style.display = "inline-block";
      return scrollOverflow(config, value, frameOf(node, formats));
    }
    const { height, width } = node.style;
    Object.assign(value.style, { height, width });
    return config;
  }
}
