/** The groups of layouts: which of them show, and what happens when the page chooses others. */
import type { ManipulationAction } from "../../src/models/doc/service";
import { elementHelper } from "../../src/models/elementIds";
import { type AuthoredLayout, allUnits, groupKeyOf, groupOnShow, groupsOf, levelsOf } from "../reports/authored";
import { slice } from "../reports/pivot";
import { type OpenDocument, stateOf, type Units } from "./openDocument";
import { choosePage, readDesired } from "./reports";
import { TaskError } from "./task";

/** An attribute with the element that shows of it. */
type Group = { key: string; value: string };

/** The units, of which those of the given layouts show that group alone. */
function showGroup(document: OpenDocument, layouts: readonly AuthoredLayout[], { key, value }: Group): Units {
  const keys = new Set(layouts.flatMap(({ sections }) => Array.from(allUnits(sections), ({ k }) => k)));
  return stateOf(document).map((unit) =>
    keys.has(unit.k) ? { ...unit, shape: slice(unit.shape, key, [value]) } : unit,
  );
}

const findLayout = ({ authored }: OpenDocument, layoutKey: string): AuthoredLayout | undefined =>
  authored?.layouts.find(({ k }) => k === layoutKey);

const reportsOf = (document: OpenDocument) => new Map(stateOf(document).map((unit) => [unit.k, unit]));

/** The group that a control of a layout chooses, or those that are named by their attributes. */
function groupsIn({ authored }: OpenDocument, { gbKey, elemId, gbUnits }: ManipulationAction): Group[] {
  if (!gbKey) return gbUnits;
  const layout = authored?.layouts.flatMap(levelsOf).find((one) => groupKeyOf(one) === gbKey);
  if (!layout) throw new TaskError(`The document has no group "${gbKey}".`, 0);
  if (!groupsOf(layout).elms.some(({ v }) => v === elemId)) throw new TaskError(`There is no group "${elemId}".`, 0);
  return [{ key: layout.groupBy!, value: elemId }];
}

/** Shows these groups alone in all layouts that have such ones. */
function showInAll(document: OpenDocument, groups: readonly Group[]): void {
  const layouts = document.authored?.layouts ?? [];
  for (const group of groups) {
    choosePage(document.id, group.value, group.key);
    const grouped = layouts.filter((one) => levelsOf(one).some(({ groupBy }) => groupBy === group.key));
    document.stid = document.states.push(showGroup(document, grouped, group)) - 1;
  }
  for (const layout of layouts) settle(document, layout);
}

/** Where a layout has no such group, or the group above has none like that below it, the first one shows that there is. */
export function settle(document: OpenDocument, layout: AuthoredLayout): void {
  const above: string[] = [];
  for (const level of levelsOf(layout)) {
    const group = groupOnShow(level, reportsOf(document));
    const { elms } = groupsOf(level, above);
    const value = !group || elms.some(({ v }) => v === group) ? group : elms[0]?.v;
    if (!value) continue;
    above.push(value);
    if (value !== group) document.states[document.stid] = showGroup(document, [layout], { key: level.groupBy!, value });
  }
}

/** People choose a group. */
export const changeGroups = (document: OpenDocument, action: ManipulationAction): void =>
  showInAll(document, groupsIn(document, action));

/** The page wants a layout for one element, or for the groups that it names, which may be those on show. */
export function groupFor(document: OpenDocument, { unitKey, groupByIDs, desiredElements }: ManipulationAction): void {
  const layout = findLayout(document, unitKey);
  if (groupByIDs && layout) {
    const [key, , value] = groupByIDs.split("\u001F");
    document.states[document.stid] = showGroup(document, [layout], { key, value });
  }
  if (!desiredElements) return;
  const named = (layout ? levelsOf(layout) : []).map(({ groupBy: key }) => ({
    key: key!,
    value: readDesired(desiredElements, key)!,
  }));
  showInAll(
    document,
    named.filter(({ value }) => value),
  );
}

/** The pages to choose from are those of the layout on show. */
export function tellPages(document: OpenDocument): void {
  const layout = findLayout(document, document.layout);
  const reports = reportsOf(document);
  for (const one of layout ? levelsOf(layout) : [])
    choosePage(document.id, groupOnShow(one, reports) ?? elementHelper.ELEM_ALL_ID, one.groupBy, layout!.k);
}
