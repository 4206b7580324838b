/** Reads the visualization properties, whose values are texts. */
import type { HeatMapData } from "./_HasHeatMapData";
import { parseDeletedList } from "./deletedItems";
import { defaultProps } from "./props";
import { VisHeatMapColorTheme } from "./VisHeatMapColorTheme";

const LABEL_SIZES = new Map([
  ["Off", 1],
  ["Proportional", 2],
]);

/** Gives the map its `props` and a new colour theme. */
export function readVisualizationProperties(map: HeatMapData): void {
  const saved = map.model!.vp ?? {};
  const props = (map.props = defaultProps());
  map.userDefinedThresholdForNonFlashMode = map.hasUserThreshold(false);
  map.userDefinedThresholdForFlashMode = map.hasUserThreshold(true);
  map.userDefinedThreshold = map.userDefinedThresholdForNonFlashMode || map.userDefinedThresholdForFlashMode;
  const theme = (map.colorTheme = VisHeatMapColorTheme.newInstance());
  theme.initialize();

  if (saved.dl) props.deletedList = parseDeletedList(saved.dl);
  props.delButtonEnabled = saved.ed === "true";
  props.showMetricValues = saved.mv === "true";
  const metrics = String(saved.ml ?? "").split(",");
  if (metrics.length > 1) [props.sizeMetricID, props.colorMetricID] = metrics;
  props.labelSize = LABEL_SIZES.get(saved.lb) ?? 0;
  if (saved.lg || saved.showLegend) props.showLegend = saved.lg === "true" || saved.showLegend === "true";
  // Writes colours for the range into the properties, which are read after it.
  if (saved.rlp === "false" && saved.abs) theme.convertAbsoluteToBlend(map, saved);
  if (saved.blc) theme.isBlend = saved.blc === "true";
  if (map.userDefinedThreshold) loadSavedColors(map);
  if (saved.la) props.layout = Number.parseInt(saved.la, 10);
}

/** The theme takes the saved colours, as far as there are any, in place of the default ones. */
export function loadSavedColors({ colorTheme, model }: HeatMapData): void {
  const { gradientColors, bandColors } = model!.vp ?? {};
  if (gradientColors) colorTheme.createBlendDataProviderFromString(gradientColors);
  if (bandColors) colorTheme.createBandDataProviderFromString(bandColors);
  colorTheme.useDefault = false;
}
