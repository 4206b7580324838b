/** What a touch on an element means. */
import { dom } from "../widgets/dom";

/** Elements that can be touched carry it, with a code for what they are. */
export const TOUCH_MARK = "clk";

/** The nearest marked element around the touched one, within the widget's own. */
export const findTouched = (target: Node, widgetNode?: Node): { node: HTMLElement; value: string } | undefined =>
  dom.findAncestorByAttr(target, TOUCH_MARK, true, widgetNode) ?? undefined;
