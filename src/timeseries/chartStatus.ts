/** What the user has chosen in each time series. The phone makes a new widget for every rendering; this lasts longer. */
import { plainPixel } from "../core/density";
import type { GridData } from "../models/gridData";

export interface ChartStatus {
  isLegendBarOpen: boolean;
  /** Pixels that the legend takes from the chart. */
  legendBarWidth: number;
  /** One line is emphasised. */
  isLegendSelected: boolean;
  legendSelectedIndex: number;
  /** Its name, by which it is found in other data. */
  legendSelectedName?: string;
  /** Nobody chose the emphasised line: it was the only one. */
  isSelectedAlone: boolean;
  /** Position of the chosen interval, as text once there is one. */
  currSelectionIdx: number | string;
  /** The window was set by a handle of the slider, and no interval is chosen. */
  usingCustomInterval: boolean;
  /** The window: its first point and the one behind its last. */
  rns?: number;
  rne?: number;
  /** The window that people have chosen: its first point's name, and whether it ends with the data. */
  first?: string;
  isAtEnd?: boolean;
}

/** Project and chart id → status, for the life of the page. */
const chartStates = new Map<string, ChartStatus>();

export function statusOf(chart: string): ChartStatus {
  let status = chartStates.get(chart);
  if (!status) {
    status = {
      isLegendBarOpen: false,
      legendBarWidth: 30 * plainPixel(),
      isLegendSelected: false,
      legendSelectedIndex: -1,
      isSelectedAlone: false,
      currSelectionIdx: -1,
      usingCustomInterval: false,
    };
    chartStates.set(chart, status);
  }
  return status;
}

let charts = 0;

/** For a chart of which nothing is known. */
export const newChartID = (): string => String(charts++);

/** The same for every rendering of a chart: its document, layout and key, or else its message. */
export function chartIDOf(
  { k, mid }: Pick<GridData, "k" | "mid">,
  document?: { oid?: string; currlaykey?: string },
): string | undefined {
  return document ? [document.oid ?? mid, document.currlaykey, k].join("_") : mid;
}
