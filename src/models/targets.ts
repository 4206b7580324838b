/** For which units filters, grids and charts choose, and what. */
import type { DocumentDefinition, UnitDefinition } from "./document";
import { splitKeys, unionKeys } from "./elementIds";
import type { SelectorControl } from "./gridData";

/** The units that follow what is chosen: by themselves, or by a group of the layout. */
export function targetKeysOf({ tks, cgb }: UnitDefinition | SelectorControl, groups?: Record<string, string>): string {
  const keys: string[] = typeof cgb === "string" ? splitKeys(cgb) : Object.values(cgb ?? {});
  return unionKeys(tks, ...keys.map((key) => groups?.[key]));
}

/** Selects all elements again. */
export const ALL_ELEMENTS = "OA:(All)";

/** Whether a chart can take its choice back, which the server has to forbid. */
export const allowsAll = (selector?: SelectorControl): boolean => !!selector && String(selector.all) !== "false";

/** The same where it may be a grid, which the server has to allow it. */
export const surelyAllowsAll = (selector: SelectorControl): boolean => !!selector.all && allowsAll(selector);

/** The units of all layouts that have been loaded, by key. Those seen before the one on show count as loaded, too. */
export const loadedUnits = (document?: DocumentDefinition): Record<string, UnitDefinition> =>
  Object.assign({}, ...(document?.layouts ?? []).map(({ loaded, units }) => loaded && units));

/**
 * What a tap on what is chosen does: it takes the choice back where that is allowed and shows on the page, which is outside
 * of the windows that open for it. Otherwise it opens the window again, if there is one.
 */
export function opensAgain(document: DocumentDefinition | undefined, targets?: string, isAllowed = true): boolean {
  const units = loadedUnits(document);
  const chosenFor = splitKeys(targets).flatMap((key) => (Object.hasOwn(units, key) ? units[key]! : []));
  const windows = new Set(chosenFor.filter(({ ifw }) => ifw));
  const isOnPage = (unit: UnitDefinition): boolean => {
    for (let at: UnitDefinition | undefined = unit; at; at = units[at["pnk"]]) if (windows.has(at)) return false;
    return true;
  };
  return windows.size > 0 && !(isAllowed && chosenFor.some(isOnPage));
}

/** Whether nothing but the window that opens for it shows what is chosen. */
export const showsInWindowOnly = (document: DocumentDefinition | undefined, { tks, ifw }: SelectorControl): boolean =>
  opensAgain(document, unionKeys(`${ifw ?? ""}`, tks));
