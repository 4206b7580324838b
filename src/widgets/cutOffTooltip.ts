import { string } from "../core/util/string";
import { isCutOff } from "./cutOff";
import { dom } from "./dom";
import type { RichTooltip } from "./mixins/_HasTooltip";

/** The tooltip with the whole text of an element that has no room for it; nothing when it has. It stands at the end of the text. */
export function cutOffTooltip(node: HTMLElement, text: string): RichTooltip | null {
  if (!isCutOff(node)) return null;
  const { x, y, w } = dom.position(node);
  return {
    cssClass: "qx-regular qx-tooltip-C",
    contentNodeCssClass: "regular-unitlist-tooltips",
    content: string.toMarkup(text),
    posType: "TL",
    left: x + w + 6,
    top: y - 2,
  };
}
