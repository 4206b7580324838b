import type { DeletedList } from "./deletedItems";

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
