/**
 * The two configurations of a heat map: the saved one has the report's colours and deletions, the default one the default
 * colours and no deletions. Both show the whole map.
 */
import type { HeatMapData } from "./_HasHeatMapData";
import { resetDeletedList } from "./deletedItems";
import { loadSavedColors, type SavedHeatMap } from "./properties";

function useSavedColors(map: HeatMapData): boolean {
  const { colorTheme, model } = map;
  if (!colorTheme.useDefault) return false;
  const { blc }: SavedHeatMap = model!.vp ?? {};
  colorTheme.isBlend = !blc || blc === "true";
  loadSavedColors(map);
  return true;
}

function useDefaultColors({ colorTheme }: HeatMapData): boolean {
  if (colorTheme.useDefault) return false;
  colorTheme.isBlend = true;
  colorTheme.setDefaultDataProvider();
  return true;
}

/** What the editor's tree has expanded and ticked is of the past. */
function forgetStates(map: HeatMapData): void {
  for (const entity of Object.values(map.entitiesWithStates ?? {}).flat()) {
    entity.isExpanded = entity.isSelected = undefined;
  }
  map.entitiesWithStates = map.dialogScrollerPosition = undefined;
}

/** Goes back to a configuration. Answers whether the map has to be drawn anew. */
export function applyConfiguration(map: HeatMapData, isSaved: boolean): boolean {
  if (!isSaved) forgetStates(map);
  let hasChanged = isSaved ? useSavedColors(map) : useDefaultColors(map);
  if (map.scaleFactor !== 1) {
    map.scaleFactor = 1;
    hasChanged = true;
  }
  const { deletedList } = map.props;
  if (resetDeletedList(deletedList, isSaved)) hasChanged = true;
  map.loadDeleteStatus(map.root!, deletedList);
  if (hasChanged) map.colorTheme.tooltipInfo = null;
  return hasChanged;
}
