/**
 * What a tap on the map does follows from the report: it selects, or follows a link, or tells about the rectangle. For the
 * first two it makes a record, which the model of the grid data turns into an action.
 */
import type { DocumentDefinition } from "../../models/document";
import { splitKeys } from "../../models/elementIds";
import { ACTION, type GridData, type LinkMap } from "../../models/gridData";
import { ALL_ELEMENTS, allowsAll, loadedUnits } from "../../models/targets";
import type { SelectedElement, TappedCell } from "../../models/xtab/cell";
import type { HeatMapData } from "../data/_HasHeatMapData";
import { selectorOf, titleElements } from "../data/entityTree";
import type { HeatMapEntity } from "../data/HeatMapEntity";

export interface TouchModes {
  /** A row title is a selector. */
  hasSelector: boolean;
  /** A selector selects in a unit that is always on show, outside information windows. */
  hasGridTarget: boolean;
  hasLinkDrill: boolean;
  /** The first row title with links, and the first element with links of the first column title. */
  firstRowLinkDrillIndex?: number;
  firstColLinkDrillIndex?: number;
}

const hasLinks = (link?: LinkMap) => !!link?.links;
const found = (index: number) => (index < 0 ? undefined : index);

export function detectTouchModes({ gts }: GridData, document?: DocumentDefinition): TouchModes {
  const { row = [], col = [] } = gts ?? {};
  const units = loadedUnits(document);
  const selectors = row.flatMap((title) => selectorOf(title) ?? []);
  const targets = selectors.flatMap(({ tks }) => splitKeys(tks));
  const firstRow = found(row.findIndex(({ lm }) => lm?.some(hasLinks)));
  const firstCol = found(col[0]?.es?.findIndex((_, at) => hasLinks(col[0]!.lm?.[at])) ?? -1);
  return {
    hasSelector: selectors.length > 0,
    hasGridTarget: targets.some((key) => Object.hasOwn(units, key) && !units[key]!.ifw),
    hasLinkDrill: firstRow !== undefined || firstCol !== undefined,
    firstRowLinkDrillIndex: firstRow,
    firstColLinkDrillIndex: firstCol,
  };
}

/** Selects the entity's elements in every selector among the row titles, or all elements where that is allowed. */
export function selectionAction(
  map: HeatMapData,
  entity: HeatMapEntity,
  anchor: Element,
  needSelectAll?: boolean,
): TappedCell {
  const { gts, k } = map.model!;
  const scObjList = (gts?.row ?? []).flatMap((title, level): SelectedElement[] => {
    const sc = selectorOf(title);
    const [element] = sc ? titleElements(map, entity.rowIndex, level) : [];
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
