/** The visualization properties, whose values are texts, and what the map makes of them. */
import { VisHeatMapColorTheme } from "../colors/VisHeatMapColorTheme";
import type { HeatMapData } from "./_HasHeatMapData";
import { type DeletedList, parseDeletedList } from "./deletedItems";

/** What the visualization properties say, and what the user changed since. */
export interface HeatMapProps {
  /** Metric ids; absent until the first columns are taken for them. */
  sizeMetricID?: string;
  colorMetricID?: string;
  /** False when the metric has no values, or none was wanted. */
  sizeMetricEnabled: boolean;
  colorMetricEnabled: boolean;
  deletedList: DeletedList;
  /** The info box offers to delete. */
  delButtonEnabled: boolean;
  /** Labels show metric values beside the names. */
  showMetricValues: boolean;
  /** 0 labels, 1 no labels, 2 labels with values fill their rectangles. */
  labelSize: number;
  showLegend: boolean;
  /** The legend runs from low to high. */
  legendAsc: boolean;
  /** See `Layout`. */
  layout: number;
  /** The editor's page shown last. */
  navigatingIndex?: number;
}

export const defaultProps = (): HeatMapProps => ({
  sizeMetricEnabled: true,
  colorMetricEnabled: true,
  deletedList: Object.create(null),
  delButtonEnabled: false,
  showMetricValues: false,
  labelSize: 0,
  showLegend: true,
  legendAsc: true,
  layout: 0,
});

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
