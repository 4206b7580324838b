/** What visualizations ask of the selectors that their elements drive. */
import type { SelectorControl } from "../models/gridData";

/** Whether a selection can be taken back. */
export const allowsAll = (selector?: SelectorControl): boolean => !!selector && String(selector.all) !== "false";
