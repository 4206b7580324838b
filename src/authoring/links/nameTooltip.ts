import { plainPixel } from "../../core/density";
import { desc, fillPlaces } from "../../core/locale/descriptors";
import { string } from "../../core/util/string";
import { isCutOff } from "../../widgets/cutOff";
import type { RichTooltip } from "../../widgets/mixins/_HasTooltip";

/** Pixels between a name and its tooltip. */
const DISTANCE = 6 * plainPixel();

/** Tells a name that the element cuts off, and the dataset that it is from. A name that is whole needs only the latter. */
export function nameTooltip(node: HTMLElement, name: string, dataset = ""): RichTooltip | null {
  const isCut = isCutOff(node);
  if (!isCut && !dataset) return null;
  const text = isCut ? desc(14648, "## from ###") : desc(14640, "From ###");
  return {
    content: string.toMarkup(dataset ? fillPlaces(text, undefined, name, dataset) : name),
    cssClass: "qx-regular qx-tooltip-V",
    contentNodeCssClass: "regular-unitlist-tooltips",
    refNode: node,
    top: node.offsetHeight + DISTANCE,
  };
}
