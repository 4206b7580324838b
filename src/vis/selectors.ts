/** What visualizations ask of the selectors that their elements drive. */
import type { DocumentDefinition, UnitDefinition } from "../models/document";
import type { SelectorControl } from "../models/gridData";

/** Whether a selection can be taken back. */
export const allowsAll = (selector?: SelectorControl): boolean => !!selector && String(selector.all) !== "false";

/** The units of all layouts that have been loaded, by key. Those seen before the one on show count as loaded, too. */
export const loadedUnits = (document?: DocumentDefinition): Record<string, UnitDefinition> =>
  Object.assign({}, ...(document?.layouts ?? []).map(({ loaded, units }) => loaded && units));
