/** What a micro chart leaves for the next rendering of its unit. */
import type { ColumnInfo } from "./model/columns";
import type { ExpandedEntry } from "./model/tree";

export interface MicroChartStatus {
  /** Trees: how far they are open, and the ids of the selected nodes by level. */
  expandToLevel?: number;
  expandedEntryArray?: ExpandedEntry[];
  currSelectedObj?: (string | null | undefined)[];

  /** The first row in sight, and the pixels of it that are not. */
  firstRowIdxOnScrn?: number;
  offset?: number;
  /** A share of the width that scrolls sideways. */
  hScrollPos?: number;

  sortedColumn?: Pick<ColumnInfo, "order" | "type" | "sortOrder">;
}
