/** What a touch on an entity means: records that the model of the grid data turns into selections and links. */
import { isMetricsTitle } from "../models/grid/cells";
import { ACTION, type SelectorControl } from "../models/gridData";
import { ALL_ELEMENTS } from "../models/xtab/_IsDocXtabModel";
import type { SelectedElement, TappedCell } from "../models/xtab/cell";
import type { HeatMapData } from "./_HasHeatMapData";
import { titleElements } from "./entityTree";
import type { HeatMapEntity } from "./HeatMapEntity";

export const allowsAll = (selector?: SelectorControl): boolean =>
  !!selector && selector.all !== "false" && selector.all !== false;

/** Selects the entity's elements in every selector among the row titles, or all elements where that is allowed. */
export function selectionAction(
  map: HeatMapData,
  entity: HeatMapEntity,
  anchor: Element,
  needSelectAll?: boolean,
): TappedCell {
  const { gts, k } = map.model!;
  const scObjList = (gts?.row ?? []).flatMap((title, level): SelectedElement[] => {
    const { sc } = title;
    const [element] = sc && !isMetricsTitle(title) ? titleElements(map, entity.rowIndex, level) : [];
    // Totals can't be selected.
    if (!element?.id || element.id.startsWith("D")) return [];
    return [{ sc: sc!, es: element.n, eid: needSelectAll && allowsAll(sc) ? ALL_ELEMENTS : element.id }];
  });
  return { at: ACTION.selector, k, scObjList, anchor };
}

/** Follows the link of the outermost level that has one, else that of a metric. */
export function linkAction(
  map: HeatMapData & { firstColLinkDrillIndex?: number },
  entity: HeatMapEntity,
): TappedCell | undefined {
  const { gts, k } = map.model!;
  const { row = [], col = [] } = gts ?? {};
  const level = row.slice(0, entity.level + 1).findIndex(({ lm }) => lm?.some((link) => link?.links));
  if (level >= 0) {
    const [_e] = titleElements(map, entity.rowIndex, level);
    return { at: ACTION.link, k, node: { titleInfo: row[level], _e } };
  }
  const mix = map.firstColLinkDrillIndex;
  if (mix === undefined || !col[0]?.lm?.[mix]?.links) return undefined;
  return { at: ACTION.link, k, node: { titleInfo: col[0], mix } };
}
