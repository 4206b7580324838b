/** What a rendering of a grid leaves to the next one: a turned phone, or fresh data, must not cost people their place. */
import { type GridData, type GridTitle, type HeaderCell, titleIndex } from "../../models/gridData";

/**
 * The last column that is in view as a whole, by the number of those behind it, and how many pixels are beside it. Other rows may
 * need wider ones, and their headers may stand before them in the same table or in another one.
 */
export interface ColumnInView {
  behind: number;
  beside: number;
}

export interface GridSession {
  /** Names the rows that the grid showed. */
  listing: string;
  /** Names its columns. */
  headers?: string;
  /** Scroll position: pixels from the left, rows from the top. These may be higher in the next rendering. */
  place?: { x: number; y: number; last?: ColumnInView | undefined };
  /** How high each page of its rows is, in rows as well: controls may need more than the data say. */
  pages?: { rowsPerPage: number; heights: number[] } | undefined;
  /** The column that each group shows. */
  columns?: number[] | undefined;
  [more: string]: any;
}

/** Without headers there is an empty list, or none at all. */
const elementsOf = (titles: GridTitle[], cells?: HeaderCell[] | null) =>
  (cells ?? []).map((cell) => titles[titleIndex(cell)!]?.es?.[cell?.idx ?? -1]);
const namesOf = (titles: GridTitle[]) => titles.map(({ id, fid }) => [id, fid]);

/** The same for data with the same rows in the same order, as far as their number and the first one tell. */
export function listingOf({ k, gts, ghs, gvs, rw }: GridData): string {
  const titles = gts?.row ?? [];
  const ids = elementsOf(titles, ghs?.rhs?.items?.[0]?.items).map((element) => element?.id);
  const count = rw?.row?.tc ?? gvs?.items?.length;
  return JSON.stringify([k, count, namesOf(titles), ids]);
}

/** The same for data with the same columns. */
export function headersOf({ k, gts, ghs }: GridData): string {
  const cells = ghs?.chs?.items?.flatMap(({ items }) => items ?? []);
  const names = elementsOf(gts?.col ?? [], cells).map((element) => element?.n);
  return JSON.stringify([k, namesOf(gts?.row ?? []), names]);
}
