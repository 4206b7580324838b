/** What visualizations ask of the selectors that their elements drive. */
import type { DocumentDefinition, UnitDefinition } from "../models/document";
import type { SelectorControl } from "../models/gridData";

/** Whether a selection can be taken back. */
export const allowsAll = (selector?: SelectorControl): boolean => !!selector && String(selector.all) !== "false";

/** The units of the layout on show, by key. */
export const unitsOnShow = (document?: DocumentDefinition): Record<string, UnitDefinition> =>
  document?.layouts?.find(({ loaded }) => loaded)?.units ?? {};
