/** Colours that the grid gives its cells. */
import type { GridData, ValueCell } from "../../models/gridData";
import type { HeatMapData } from "../data/_HasHeatMapData";
import { countMetrics } from "../data/metrics";

const COLOR = 2;

/**
 * Visualization properties → whether they came with colour stops. The conversion of absolute colours adds stops to them,
 * which must not count when the widget is rendered again.
 */
const cameWithStops = new WeakMap<object, boolean>();

/** Whether the properties as received have colour stops, or whether the grid has thresholds for the metric that gives the colour at first. */
export function hasUserThreshold(map: HeatMapData, inProperties: boolean): boolean {
  const { vp, th } = map.model!;
  if (inProperties) {
    if (!vp) return false;
    if (!cameWithStops.has(vp)) cameWithStops.set(vp, !!vp.gradientColors);
    return cameWithStops.get(vp)!;
  }
  map.colorMetricIndex = countMetrics(map.model!) > 1 ? 1 : 0;
  return !!th?.[map.colorMetricIndex];
}

/** The style class of the threshold that colours the cell; nothing when none does, empty when its style is not known. */
export function thresholdClass({ css, th }: GridData, cell: ValueCell | undefined, metric: number): string | undefined {
  if (!css || !cell?.ty || Number.parseInt(String(cell.ty), 10) !== COLOR) return undefined;
  const threshold = th?.[metric]?.[Number.parseInt(String(cell.ti), 10)];
  return threshold?.udbg === 1 ? (css[threshold.cni!]?.n ?? "") : undefined;
}
