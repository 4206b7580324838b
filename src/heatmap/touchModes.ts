/** What a tap on the map does follows from the report: it selects, or follows a link, or tells about the rectangle. */
import { all } from "../core/registry";
import type { DocumentDefinition } from "../models/document";
import { splitKeys } from "../models/elementIds";
import { isMetricsTitle } from "../models/grid/cells";
import type { GridData, LinkMap } from "../models/gridData";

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
  const units = document?.layouts?.find(({ loaded }) => loaded)?.units ?? {};
  const selectors = row.flatMap((title) => (title.sc && !isMetricsTitle(title) ? title.sc : []));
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

/** The information window that the first row title's selector opens, while the page holds it. */
export function getFirstInfowindow({ gts }: GridData, docModel?: any): { domNode?: HTMLElement } | undefined {
  const [key] = docModel?.getTargetInfoWin?.(gts?.row?.[0]?.sc?.tks) ?? [];
  const window = key && docModel.infoWinByKey?.[key];
  return window && all[`${window.id}_ifw`];
}
