/** What a rendering of a grid leaves to the next one: a turned phone, or fresh data, must not cost people their place. */
import { type GridData, titleIndex } from "../../models/gridData";

export interface GridSession {
  /** Names the rows that the grid showed. */
  listing: string;
  /** Scroll position: pixels from the left, rows from the top. These may be higher in the next rendering. */
  place?: { x: number; y: number };
  /** How high each page of its rows is, in rows as well: controls may need more than the data say. */
  pages?: { rowsPerPage: number; heights: number[] } | undefined;
  /** The column that each group shows. */
  columns?: number[];
  [more: string]: any;
}

/** The same for data with the same rows in the same order, as far as their number and the first one tell. */
export function listingOf({ k, gts, ghs, gvs, rw }: GridData): string {
  const titles = gts?.row ?? [];
  const first = ghs?.rhs?.items?.[0]?.items ?? [];
  const ids = first.map((cell) => titles[titleIndex(cell)!]?.es?.[cell?.idx ?? -1]?.id);
  const count = rw?.row?.tc ?? gvs?.items?.length;
  return JSON.stringify([k, count, titles.map(({ id, fid }) => [id, fid]), ids]);
}
