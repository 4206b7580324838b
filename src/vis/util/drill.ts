/** Drilling in a visualization of a document: the attributes that it may lead to, and the change that goes out. */

import { plainPixel } from "../../core/density";
import { array } from "../../core/util/array";
import { func } from "../../core/util/func";
import type { Dataset, DatasetAttribute, GridData, GridTitles } from "../../models/gridData";
import type { MenuConfig } from "../../ui/menus/MenuConfig";
import { docModelOf, gridDataOf, xtabModelOf } from "./gridFacts";
import { ENTRY, newMenuConfig } from "./menuConfigs";

/** Pixels of the menu of attributes. */
const MENU_HEIGHT = 350 * plainPixel();
/** What the settings of a document and the definition of a grid say for "the attribute stays". */
const STAYS = 1;
const STAYS_ON_GRID = -1;

type Datasets = Record<string, Dataset> | undefined;

const titlesIn = (titles?: GridTitles) => [...(titles?.row ?? []), ...(titles?.col ?? [])];

export const unitExistInTemplate = (id: string, titles?: GridTitles): boolean =>
  titlesIn(titles).some((title) => title.id === id);

/** The attributes of the visualization's dataset that it does not show. */
export function findDisabledUnits(data: GridData | undefined, model: any): DatasetAttribute[] {
  const datasets: Datasets = model?.docModel?.datasets;
  const attributes = datasets?.[data?.datasetId ?? ""]?.att ?? [];
  return attributes.filter(({ did }) => !unitExistInTemplate(did, data!.gts));
}

/** The attributes to which drill paths of the unit lead. */
export function getDrillCandidates(vis: any, unitId?: string): DatasetAttribute[] {
  const data = gridDataOf(vis);
  const paths = titlesIn(data?.gts).findLast(({ id }) => unitId && id === unitId)?.dp ?? [];
  const datasets: Dataset[] = Object.values(docModelOf(vis)?.datasets ?? {});
  const names = new Set<string | undefined>();
  for (const path of paths) {
    // A dataset may hide the attribute while another one shows it.
    const attributes = datasets.map(({ att }) => att?.[array.find(att, "did", path.id)]);
    const visible = attributes.find((attribute) => attribute && !attribute.hide);
    if (visible) names.add((path.n = visible.n));
  }
  return findDisabledUnits(data, xtabModelOf(vis)).filter(({ n }) => names.has(n));
}

/** Builds the sub-menu of attributes. The handler gets the entry, whose context holds the attribute as `drillUnit`. */
export const getDrillMenuItemsCallback =
  (vis: any, handler: (item: any, menu: any) => unknown, context?: object, unitId?: string) => (): MenuConfig => {
    const config = newMenuConfig({ supportsScroll: true, maxHeight: MENU_HEIGHT });
    for (const drillUnit of getDrillCandidates(vis, unitId)) {
      config.addMenuItem(drillUnit.n ?? "", ENTRY, handler, { drillUnit, ...context });
    }
    return config;
  };

/** Whether the attribute from which the drill starts stays: the document decides, else the grid. */
function keepsParent(docModel: any, model: any): boolean {
  const preference = docModel.prefs?.rtprnt;
  if (preference) return Number.parseInt(preference, 10) === STAYS;
  const onGrid = model.xtab?.defn?.tkp;
  return onGrid == null || Number.parseInt(onGrid, 10) === STAYS_ON_GRID;
}

export interface DrillOptions {
  keepParent?: boolean;
  [name: string]: unknown;
}

/** Drills to what is selected, and keeps only that, as one change, which can be undone where the host offers that. */
export function doDrill(
  vis: any,
  drillData: unknown,
  buildAction: (this: any, drillData: unknown, options: DrillOptions) => any,
  options: DrillOptions = {},
): void {
  const model = xtabModelOf(vis);
  const docModel = docModelOf(vis);
  const update = docModel.getDataService().newUpdate();
  options.keepParent = keepsParent(docModel, model);
  const controller = model.controller ?? docModel.controller;
  const callbacks = [vis.zonesModel?.getUpdateCallback(), controller?._getXtabCallback(vis)];
  update.add(buildAction.call(vis, drillData, options), func.wrapMethods(...callbacks, {}));

  const limits = array.ensureArray(model.getSelectorDataFromTemplateLimit(gridDataOf(vis)?.tpl));
  const selected = { keepOnly: true, data: vis.getContextMenuSelections() };
  update.add(docModel.getKeepOnlyOrExcludeAction(vis.k, [...limits, selected]), {
    success: () => vis.raiseEvent({ name: "regenerateToolbar" }),
  });

  const commands = model.controller?.cmdMgr;
  if (commands) {
    commands.execute({
      execute(this: any) {
        this.submitUpdate(update);
      },
      urInfo: { callback: update.callback },
    });
  } else update.submit();
}
