/** What a report saves for its heat map, and what the map makes of it. */
import { VisHeatMapColorTheme } from "../colors/VisHeatMapColorTheme";
import type { HeatMapData } from "./_HasHeatMapData";
import { type DeletedList, parseDeletedList } from "./deletedItems";

/**
 * What a report saves for its heat map: `vp` of the grid data. All values are texts, flags are "true" or "false", and
 * colours are decimal numbers with red in the high byte. An absent member has its default.
 */
export interface SavedHeatMap {
  /** Ids of the metrics that give size and colour, "size,colour"; "--" is none. By default the first two. */
  ml?: string;
  /** See `Layout`: "0" (the default), "1" or "2". */
  la?: string;
  /** Labels: "On" (the default), "Off", or "Proportional" for some that fill their rectangles. */
  lb?: string;
  /** Labels show metric values beside the names. */
  mv?: string;
  /** The legend shows, unless one is there and neither is "true". */
  lg?: string;
  showLegend?: string;
  /** The info box offers to delete. */
  ed?: string;
  /** The deleted leaves, as XML; see `parseDeletedList`. */
  dl?: string;

  /** Colours blend into each other (the default) instead of standing in bands. */
  blc?: string;
  /** Stops of the blend, "position,colour,…", with positions from 0 to 1. */
  gradientColors?: string;
  /** Bands, "start,end,colour,direction,…". */
  bandColors?: string;
  /** With `rlp` "false": stops and bands at values of a metric, as XML. They take the place of the two above. */
  abs?: string;
  rlp?: string;

  /** By metric id, how its values are summed up; see `Aggregation`. */
  [aggregation: `agf${string}`]: string | undefined;
  /** By metric id, whether the colour range has limits, and its highest and lowest value. */
  [isLimited: `mle${string}`]: string | undefined;
  [highest: `mlma${string}`]: string | undefined;
  [lowest: `mlmi${string}`]: string | undefined;
}

/** What the saved properties say, and what the user changed since. */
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
  /** The editor was open when the map was taken down. */
  isEditing?: boolean;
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
  const saved: SavedHeatMap = map.model!.vp ?? {};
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
  props.labelSize = LABEL_SIZES.get(saved.lb ?? "") ?? 0;
  if (saved.lg || saved.showLegend) props.showLegend = saved.lg === "true" || saved.showLegend === "true";
  // Writes colours for the range into the properties, which are read after it.
  if (saved.rlp === "false" && saved.abs) theme.convertAbsoluteToBlend(map, saved);
  if (saved.blc) theme.isBlend = saved.blc === "true";
  if (map.userDefinedThreshold) loadSavedColors(map);
  if (saved.la) props.layout = Number.parseInt(saved.la, 10);
}

/** The theme takes the saved colours, as far as there are any, in place of the default ones. */
export function loadSavedColors({ colorTheme, model }: HeatMapData): void {
  const { gradientColors, bandColors }: SavedHeatMap = model!.vp ?? {};
  if (gradientColors) colorTheme.createBlendDataProviderFromString(gradientColors);
  if (bandColors) colorTheme.createBandDataProviderFromString(bandColors);
  colorTheme.useDefault = false;
}
